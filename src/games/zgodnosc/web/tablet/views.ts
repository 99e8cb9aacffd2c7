/*
 * Builds the lit templates for a game tablet: the role picker, and the screens for a watcher, for
 * one of the Pair and for a guest team. The last three choose their content from view.phase and
 * end in a waiting or welcome screen when no branch matches. Nothing here keeps state: what is
 * drawn comes from the arguments, and taps leave through Actions, so a screen changes only when
 * the caller renders again with new data.
 */
import { html, type TemplateResult } from 'lit';
import { placeOf } from '../../../../core/common/places.ts';
import { byScore } from '../../../../core/common/teams.ts';
import { forgetsNote } from '../../../../ui/web/tablet/forgets.ts';
import { linkButton } from '../../../../ui/web/tablet/team-tablet.ts';
import { ROLES, type Role } from '../../common/answers.ts';
import { type Bet, GAME_TITLE } from '../../common/game.ts';
import type { OwnTeam, Player, TabletView } from '../../common/views.ts';
import { bigSign, choice, finalScore, HEART, note, pairView, questionText, revealed } from './pieces.ts';

/**
 * Most members are handlers, run on the tap itself. leave differs: it is called while the template
 * is being built and returns the handler, so passing it uncalled would leave the button without
 * its question.
 */
export interface Actions {
  join(role: Role): void;
  /** Obsługa przycisku, który najpierw pyta. */
  leave(question: string): () => void;
  openTeamForm(): void;
  onlyWatch(): void;
  bet(value: Bet): void;
}

export function rolePick(
  { names, roleName, taken }: TabletView,
  error: string,
  joining: Role | undefined,
  actions: Actions,
): TemplateResult {
  // The saving label wins over the taken one, so a tablet that has just asked for a role keeps
  // reading "Zapisuję…" even if the view already marks that role as taken.
  const roleButton = (role: Role) =>
    choice({
      role,
      label: names[role],
      small: joining === role ? 'Zapisuję…' : taken[role] ? `${roleName[role]} · zajęte` : roleName[role],
      off: taken[role],
      press: () => actions.join(role),
    });
  // A non-empty forgetsNote replaces the promise that the tablet will remember the choice. The
  // alert paragraph stays in the page and is merely hidden while error is empty.
  return html`
    <h1>Kim jesteś?</h1>
    ${forgetsNote || note('Wybierz raz — tablet zapamięta.')}
    <div class="choices roles">
      ${ROLES.map(roleButton)}
      ${choice({ label: '👥 Drużyna gości', small: 'obstawiacie, czy Para będzie zgodna', press: actions.openTeamForm })}
    </div>
    <p class="alarm" role="alert" ?hidden=${!error}>${error}</p>
    ${linkButton('Tylko podgląd', actions.onlyWatch)}`;
}

export function spectator(view: TabletView): TemplateResult {
  if (view.phase === 'reveal') return revealed(view);
  if (view.phase === 'final') return finalScore(view);
  if (view.phase === 'question') {
    return html`${questionText(view)}${pairView(view)}${note('Para odpowiada na swoich tabletach — patrz na ekran!')}`;
  }
  return html`${bigSign(HEART)}<h1>${GAME_TITLE}</h1>${note(`${view.names.groom} i ${view.names.bride} — patrz na ekran!`)}`;
}

/** Tablet Pary między pytaniami. */
export function playerView(view: TabletView, me: Player, { leave }: Actions): TemplateResult {
  // The question phase has no branch here, so a caller passing it would get the greeting below;
  // the answering screen has to be chosen before this call.
  if (view.phase === 'reveal')
    return html`${revealed(view)}${note(`Zgodność: ${view.matches} / ${view.asked}`)}`;
  if (view.phase === 'final') return finalScore(view, ' odpowiedzi');
  return html`
    ${bigSign(HEART)}
    <h1>Cześć, ${me.name}!</h1>
    <p class="note">Za chwilę pierwsze pytanie.<br>Odpowiadaj szczerze — ${me.partnerName} nie widzi Twojego ekranu.</p>
    ${linkButton('Zmień osobę', leave('Zwolnić rolę na tym tablecie?'))}`;
}

/**
 * A null bet means the team can still choose. Once it is 'same', for example, both buttons are off
 * and the first one is marked as chosen, which is how one touch becomes final.
 */
function betting(view: TabletView, { bet }: OwnTeam, actions: Actions) {
  const button = (value: Bet, label: string, small: string) =>
    choice({ label, small, chosen: bet === value, off: bet !== null, press: () => actions.bet(value) });
  // Built even before a bet exists, when it would wrongly name the second option; the check on bet
  // at the end of the template keeps it off the screen until then.
  const placed = `✓ Obstawione: ${bet === 'same' ? '💞 Zgodni' : '⚡ Różne zdania'}. Patrzcie na ekran!`;
  return html`
    <p class="kicker">Jak odpowie Para?</p>
    ${questionText(view)}
    <div class="choices">${button('same', '💞 ZGODNI', 'wskażą to samo')}${button('diff', '⚡ RÓŻNE', 'każde co innego')}</div>
    ${note(bet ? placed : 'Jeden dotyk — potem nie można zmienić.')}`;
}

function betResult(view: TabletView, team: OwnTeam) {
  // The hit and the gain are read from the team's row in the shared list, matched by id. Without
  // such a row the team sees the text for a miss or a missing bet.
  const row = view.teams.find(({ id }) => id === team.id);
  const missed = team.bet ? 'Pudło!' : 'Bez typu';
  return html`
    ${questionText(view)}
    <p class="verdict ${row?.ok ? 'wait' : 'muted'}">${row?.ok ? `🎯 Trafiliście! +${row.gain}` : missed}</p>
    <p>Para: <b>${view.reveal?.match ? '💞 zgodni' : '⚡ różne zdania'}</b></p>
    ${pairView(view)}`;
}

function teamFinal({ teams, percent }: TabletView, team: OwnTeam) {
  // Both sides are narrowed to something with a score, the one field the comparison reads. A falsy
  // place becomes 1, which also brings the trophy.
  const place = placeOf<{ score: number }>(team, byScore(teams), ({ score }) => score) || 1;
  return html`
    ${bigSign(place === 1 ? '🏆' : HEART)}
    <p class="huge">${team.score} pkt</p>
    ${note(`${place}. miejsce · Para: ${percent}% zgodności`)}`;
}

export function teamView(view: TabletView, team: OwnTeam, actions: Actions): TemplateResult {
  if (view.phase === 'question') return betting(view, team, actions);
  if (view.phase === 'reveal') return betResult(view, team);
  if (view.phase === 'final') return teamFinal(view, team);
  // Renaming opens the same form as joining does in the role picker, so that form has to cope with
  // a team that already exists.
  return html`
    ${bigSign('👥')}
    <h1>${team.name}</h1>
    ${note(`Za chwilę pytanie. Obstawiajcie, czy ${view.names.groom} i ${view.names.bride} odpowiedzą tak samo.`)}
    <p>
      ${linkButton('Zmień nazwę', actions.openTeamForm)}
      ${linkButton('Opuść drużynę', actions.leave('Opuścić drużynę na tym tablecie?'))}
    </p>`;
}
