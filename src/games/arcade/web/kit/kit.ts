import { html, nothing, render } from 'lit';
import { withComma } from '../../../../core/common/polish.ts';
import { byId } from '../../../../ui/web/dom.ts';
import { type Cabinet, createCabinet } from '../../common/kit/cabinet.ts';
import type { RetroGameApi, RetroGameOptions } from '../../common/kit/game.ts';
import { keepBest, readBest } from './best-of-day.ts';
import { watchControls } from './controls.ts';
import { flags } from './flags.ts';
import { marquee, type Title } from './lettering.ts';
import { post } from './messages.ts';
import type { Ctx } from './paint.ts';
import { paintBanner, paintEffects } from './paint-effects.ts';
import { RetroSfx } from './sfx.ts';
import { type Backdrop, createSurface } from './surface.ts';

/** Obraz jednej gry na polu 1600 × 900; `now` w milisekundach. */
export interface Pictures<State> extends Backdrop {
  title(api: RetroGameApi): Title;
  /** Co widać za szyldem, zanim ktoś zagra. */
  attract?(ctx: Ctx, now: number): void;
  draw(ctx: Ctx, state: State, api: RetroGameApi, now: number): void;
  /** Wyniki i napisy, których iskry nie zasłaniają. */
  overlay?(ctx: Ctx, state: State, api: RetroGameApi, now: number): void;
}

const figure = (kind: string, label: string, value: number) =>
  html`<p class=${kind}>${label}<b>${withComma(value || 0)}</b></p>`;

const resultCard = ({ api: { versus, score, theirs }, best }: Cabinet<unknown>) => html`
  <section class="retro-result lamps">
    ${versus ? [figure('blue', 'Niebieski', score), figure('red', 'Czerwony', theirs)] : figure('own', 'Twój wynik', score)}
    ${figure('best', 'Najlepszy wynik dzisiaj', best)}
  </section>`;

/** Uruchamia grę na tej stronie; toczy się, dopóki ramka jej nie zdejmie. */
export function create<State>(game: RetroGameOptions<State>, pictures: Pictures<State>): void {
  const controls = watchControls();
  const beginFrame = createSurface(byId<HTMLCanvasElement>('c'), pictures);
  const hud = byId('hud');
  // W małym oknie pokazu nikt by tej linijki nie przeczytał; ma ono własny podpis.
  hud.hidden = Boolean(flags.demo);
  const cabinet = createCabinet(game, flags, {
    chance: Math.random,
    sfx: RetroSfx,
    best: readBest(game.id),
    keepBest: (score) => keepBest(game.id, score),
    report: (message) => parent !== window && post(parent, message),
  });

  function paint(now: number) {
    const { state, api } = cabinet;
    const ctx = beginFrame(api.fx.shaking, state !== undefined);
    if (state === undefined) {
      pictures.attract?.(ctx, now);
      marquee(ctx, pictures.title(api), now);
      return;
    }
    pictures.draw(ctx, state, api, now);
    paintEffects(ctx, api.fx);
    // Spod karty wyniku wystawałyby połówki liter.
    if (cabinet.showsCard) return;
    pictures.overlay?.(ctx, state, api, now);
    paintBanner(ctx, api.fx);
  }

  function frame(now: number) {
    // Najpierw, żeby jeden błąd w grze nie zatrzymał obrazu na resztę wieczoru.
    requestAnimationFrame(frame);
    cabinet.frame(now, controls);
    paint(now);
    render(cabinet.showsCard ? resultCard(cabinet) : nothing, document.body);
    const line = cabinet.hud;
    if (hud.textContent !== line) hud.textContent = line;
  }
  requestAnimationFrame(frame);
}
