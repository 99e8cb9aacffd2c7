/*
 * Runs the contest in which the room shouts for one spouse and then the other, and the louder side
 * wins. follow takes in each new state, starts or ends the timer and keeps the meter in line with
 * it. Every tick stores the loudest reading of the live side and asks for a redraw, and view shows
 * the results. Peaks stay in memory until the question number changes.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { clamp01 } from '../../../../core/common/numbers.ts';
import { fmtDb } from '../../../../ui/common/sound-level.ts';
import { isSeen, onTvChange } from '../../../../ui/web/on-tv.ts';
import { type NoiseContest, PERSONS, type Person, ROLE_NAME, ROLE_OF } from '../../common/couple.ts';
import type { OnoPublicState } from '../../common/couple-view.ts';
import type { DbMeter } from './db-meter.ts';
import { secondsLeft } from './scene.ts';

const READ_MS = 100;

export interface Contest {
  follow(state: OnoPublicState): void;
  view(): TemplateResult;
}

/** Głos sali: wynikiem strony jest jej najgłośniejsza chwila. Zna go tylko ten ekran. */
export function createNoiseContest(meter: DbMeter, serverNow: () => number, redraw: () => void): Contest {
  let aud: NoiseContest | undefined;
  let question = 0;
  let results: Partial<Record<Person, number>> = {};
  let reading: number | undefined;
  let loop: number | undefined;

  // A side is live up to and including aud.until by the server's clock, so measuring ends on time
  // even if no new state arrives.
  const liveSide = () => (aud && serverNow() <= aud.until ? aud.step : null);

  /** Pomiar może trwać, gdy kamera pokazuje salę; poza nim zasłonięta gra nie słucha. */
  const mayListen = () => isSeen() || Boolean(liveSide());

  function syncMeter() {
    if (!mayListen()) meter.stop();
    else if (aud) void meter.start();
  }
  onTvChange(syncMeter);

  function audTick() {
    if (!mayListen()) meter.stop();
    // Miernik uśrednia, więc słucha też przed pomiarem: inaczej strona zaczęłaby od cudzego krzyku.
    reading = meter.read();
    // With no step chosen yet, the reading is taken but neither stored nor drawn.
    if (!aud?.step) return;
    const side = liveSide();
    if (side && reading !== undefined) results[side] = Math.max(results[side] ?? 0, reading);
    redraw();
  }

  function follow({ number, lifeline }: OnoPublicState) {
    // Zapisy mają numer 0, więc następna para też zaczyna od pustej tablicy.
    if (number !== question) results = {};
    question = number;
    // Set before syncMeter, which consults aud through liveSide to decide whether the meter may
    // run.
    aud = lifeline?.type === 'aud' ? lifeline.aud : undefined;
    syncMeter();
    if (aud) {
      // States arrive repeatedly during a contest; ??= keeps the timer already running instead of
      // stacking another. Resetting loop to undefined below is what allows the next one to start.
      loop ??= window.setInterval(audTick, READ_MS);
    } else {
      clearInterval(loop);
      loop = undefined;
    }
  }

  function winner(): Person | undefined {
    // No winner is named while a side is live or before both have a result. A tie goes to A: 88
    // against 88 gives 'A'.
    if (liveSide() || results.A === undefined || results.B === undefined) return undefined;
    return results.A >= results.B ? 'A' : 'B';
  }

  function side(person: Person) {
    const live = person === liveSide();
    const won = person === winner();
    // The live side shows the present level, which rises and falls; once its time is over the
    // stored peak takes its place.
    const level = live ? reading : results[person];
    // The bar spans 40 to 110: a level of 75 fills half of it, 40 or less leaves it empty, and
    // anything above 110 stays full.
    const fill = clamp01(((level ?? 0) - 40) / 70);
    return html`
      <div class="side ${live ? 'live' : ''} ${won ? 'won' : ''}">
        <p>${person}: ${ROLE_NAME[ROLE_OF[person]]}</p>
        <output class="figure">${level === undefined ? '—' : fmtDb(level)}</output>
        <div class="meter"><i style="transform: scaleX(${fill})"></i></div>
        <b>${live ? `GŁOŚNIEJ! ${secondsLeft(aud?.until ?? 0, serverNow())} s` : nothing}${won ? 'SALA WYBIERA!' : nothing}</b>
      </div>`;
  }

  // A meter still starting is not reported as missing, so the notice does not flash while the
  // microphone is being opened.
  const isDeaf = () => aud?.step && !meter.ok && !meter.starting;
  const view = () => html`
    <div class="contest">
      <h2>📣 Głos sali${isDeaf() ? ' — brak mikrofonu w komputerze' : ''}</h2>
      ${PERSONS.map(side)}
    </div>`;

  return { follow, view };
}
