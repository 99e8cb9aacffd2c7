/*
 * Lets the host put one game on the TV, either from the catalogue or from a NES file on disk. A
 * choice first switches the screen to the arcade and then sends the game itself. Screen events
 * from the server flow back through follow, which updates the highlighted box and the status line.
 * Everything is drawn by one view function from a few local variables, so a change shows after the
 * next render.
 */
import { html, render } from 'lit';
import type { Connection } from '../../../../ui/web/connection.ts';
import { toast } from '../../../../ui/web/toast.ts';
import {
  type Players,
  RETRO_GAMES,
  type RetroGame,
  ROM_MAX_BYTES,
  ROM_MIN_BYTES,
} from '../../common/catalog.ts';
import '../../common/events.ts';
import type { RetroTournament } from '../../common/tournament/record.ts';

const LABELS: Record<Players, string> = { 1: '1 gracz', 2: '2 graczy' };

const base64Of = (file: File) =>
  new Promise<string>((done, failed) => {
    const reader = new FileReader();
    // A data URL looks like "data:...;base64,AAAA"; the part after the last comma is the content
    // itself.
    reader.onload = () => done(String(reader.result).split(',').pop() ?? '');
    reader.onerror = () => failed(reader.error);
    reader.readAsDataURL(file);
  });

export function setupRetroClassic(root: HTMLElement, connection: Connection): void {
  // Holds a catalogue id, or 'rom' for the host's own file; view and onTv compare against both
  // kinds.
  let current: string | undefined;
  /** Dla ilu osób jest gra, która stoi na telewizorze. */
  let playing: Players | undefined;
  let rom = '';
  let message = '';

  function say(text: string) {
    // A message that is not empty takes precedence over the game on the TV in the status line.
    message = text;
    render(view(), root);
  }

  function onTv(players: Players) {
    // 'rom' matches no catalogue entry, so the title is undefined and the text for an own game is
    // used.
    const title = RETRO_GAMES.find(({ id }) => id === current)?.title;
    return `${title ? `Na ekranie: ${title}` : 'Własna gra NES'} · ${LABELS[players]}`;
  }

  /** Najpierw plansza automatu: dzięki niej także ta sama gra zaczyna się od nowa. */
  function clearTv(): boolean {
    if (!connection.mayTakeTv()) return false;
    const sent = connection.send('screen_switch', { mode: 'retro' });
    if (!sent) toast('Brak połączenia z serwerem.');
    return sent;
  }

  function play({ id }: RetroGame, players: Players) {
    // The game is sent only after the switch went out, so a refused takeover or a lost connection
    // leaves the choice without effect.
    if (clearTv()) connection.send('retro_select_game', { gameId: id, players });
  }

  async function chooseFile({ currentTarget }: Event) {
    const file = (currentTarget as HTMLInputElement).files?.[0];
    if (!file) return;
    // Forgets the earlier file before any check, so after a rejected or unreadable pick the play
    // buttons ask for a file instead of sending the old one.
    rom = '';
    // Serwer pominąłby taki plik po cichu, a bardzo duży zerwałby połączenie.
    if (file.size > ROM_MAX_BYTES)
      return say(`Plik ${file.name} jest za duży: gra NES może mieć najwyżej 1 MB.`);
    if (file.size < ROM_MIN_BYTES) return say(`Plik ${file.name} jest za mały, żeby był grą NES.`);
    try {
      rom = await base64Of(file);
      say(`Plik gotowy: ${file.name}`);
    } catch {
      say(`Nie udało się odczytać pliku ${file.name}.`);
    }
  }

  function playRom(players: Players) {
    if (!rom) return say('Najpierw wybierz plik .nes z dysku.');
    if (clearTv()) connection.send('retro_load_rom', { base64: rom, players });
  }

  const gameBox = (game: RetroGame) => html`
    <li class="rg-box" aria-current=${game.id === current}>
      <b>${game.title}</b>
      <p class="muted small">${game.blurb}</p>
      <div class="beside">
        ${game.modes.map(
          (players) =>
            html`<button type="button" class="button" @click=${() => play(game, players)}>${LABELS[players]}</button>`,
        )}
      </div>
    </li>`;

  const view = () => html`
    <p class="small">Jedna gra na TV. Wybierz tytuł i liczbę graczy albo wgraj własny plik NES.</p>
    <p class="muted small">🔊 Dźwięk gier ustawiasz zwykłym suwakiem głośności gier.</p>
    <ul id="rg-list">${RETRO_GAMES.map(gameBox)}</ul>
    <div class="rg-box" aria-current=${current === 'rom'}>
      <b>Własny plik NES</b>
      <p class="muted small">Tylko gra z dysku. Nic nie pobieramy. Dźwięk startuje wyciszony.</p>
      <label class="button">Wybierz plik z dysku<input id="rg-rom-file" type="file" accept=".nes,application/octet-stream" @change=${chooseFile}></label>
      <div class="beside">
        <button id="rg-rom-1" type="button" class="button" @click=${() => playRom(1)}>${LABELS[1]}</button>
        <button id="rg-rom-2" type="button" class="button" @click=${() => playRom(2)}>${LABELS[2]}</button>
      </div>
    </div>
    <p id="rg-status" role="status">${message || (playing ? onTv(playing) : 'Wybierz grę')}</p>`;

  /** Grę mógł włączyć drugi panel. */
  function follow(gameId: string | undefined, players: Players | undefined, tournament?: RetroTournament) {
    // A message without a game id keeps the last highlighted box.
    current = gameId ?? current;
    // During an active tournament the status line must not name a single game.
    playing = tournament?.active ? undefined : players;
    // A running game clears the message so that its title can show; otherwise the last message,
    // such as the ready file, stays.
    say(playing ? '' : message);
  }
  connection.on('screen_switch', ({ retroGameId, play, players, retroTournament }) =>
    follow(retroGameId, play ? players : undefined, retroTournament),
  );
  // A state can carry a player count while nothing is being played, so the count passes only in
  // retro mode with a game running.
  connection.on('screen_state', ({ mode, retroGameId, retroPlaying, retroPlayers, retroTournament }) =>
    follow(retroGameId, mode === 'retro' && retroPlaying ? retroPlayers : undefined, retroTournament),
  );
  render(view(), root);
}
