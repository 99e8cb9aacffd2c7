/*
 * Shows the account page in an iframe inside a dialog, loading it afresh at each opening.
 */
import { html, type TemplateResult } from 'lit';
import { byId } from '../../../ui/web/dom.ts';
import { modal, showModal } from './modal.ts';

const ID = 'account-page-modal';

export function openAccountPage(fragment = ''): void {
  const frame = document.querySelector(`#${ID} iframe`) as HTMLIFrameElement;
  // Przez pustą stronę, bo sama zmiana końcówki adresu nie wczytałaby konta od nowa.
  frame.src = 'about:blank';
  // Listens once, or the account page's own load would set the address again.
  frame.addEventListener('load', () => frame.setAttribute('src', `/moje-konto.html?popup=1${fragment}`), {
    once: true,
  });
  showModal(ID);
}

export const closeAccountPage = (): void => byId<HTMLDialogElement>(ID).close();

export const accountWindow = (): TemplateResult =>
  modal({ id: ID, title: 'Moje konto', body: html`<iframe title="Moje konto"></iframe>` });

// Lets code that cannot import this module call both.
Object.assign(window, { openAccountPage, closeAccountPage });
