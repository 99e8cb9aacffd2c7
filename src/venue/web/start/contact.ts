/*
 * Builds the contact window and turns its form into an error report sent by the user's own mail
 * program. Submitting gathers the description and device details, and the resulting mailto address
 * is opened; nothing is posted to the server.
 */
import { html, type TemplateResult } from 'lit';
import { modal } from './modal.ts';

/** Dokąd gospodarz pisze o pomoc. */
const SUPPORT = { name: 'Zespół Tramvela Quiz', address: 'pomoc@tramvela.example' };

/**
 * Passed in as data, so the letter can be built without a browser and with a fixed date.
 */
interface Device {
  now: Date;
  url: string;
  browser: string;
  screen: [width: number, height: number];
  viewport: [width: number, height: number];
}

/** List z opisem i tym, o co pomoc i tak by zapytała. */
export function errorReportMail(
  description: string,
  { now, url, browser, screen, viewport }: Device,
): string {
  // A description of spaces alone counts as none, and its line is then left out.
  const told = description.trim();
  const body = [
    '——— Raport błędów Tramvela ———',
    `Data: ${now.toLocaleString('pl-PL')}`,
    `URL: ${url}`,
    `Przeglądarka: ${browser}`,
    `Ekran: ${screen.join('x')}, viewport: ${viewport.join('x')}`,
    ...(told ? ['', `Opis: ${told}`] : []),
    '',
    '—'.repeat(15),
  ].join('\n');
  const subject = `Tramvela – Raport błędów (${now.toLocaleDateString('pl-PL')})`;
  // Encoding keeps characters such as &, # and line breaks inside the body instead of ending it
  // early.
  return `mailto:${SUPPORT.address}?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(body)}`;
}

function sendReport(event: Event) {
  // Stops the normal form submission, which would reload the page.
  event.preventDefault();
  const description = new FormData(event.currentTarget as HTMLFormElement).get('description');
  location.href = errorReportMail(String(description), {
    now: new Date(),
    url: location.href,
    browser: navigator.userAgent,
    screen: [screen.width, screen.height],
    viewport: [innerWidth, innerHeight],
  });
}

export const contactWindow = (): TemplateResult =>
  modal({
    id: 'contact',
    title: 'Kontakt',
    body: html`
      <p>Email: <a href="mailto:${SUPPORT.address}">${SUPPORT.address}</a><br>${SUPPORT.name}</p>
      <hr>
      <h3>📤 Wyślij raport o błędach</h3>
      <p>Opisz problem (np. co się nie udało, na jakim urządzeniu). Do maila zostaną dołączone informacje o systemie i przeglądarce.</p>
      <form class="field" @submit=${sendReport}>
        <textarea name="description" rows="3" placeholder="Opis problemu (opcjonalnie)…" aria-label="Opis problemu"></textarea>
        <button class="button main">Wyślij raport na ${SUPPORT.address}</button>
      </form>`,
  });
