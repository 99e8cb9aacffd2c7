/*
 * Shows how far the evening out of loudness has got and asks the server again while work remains.
 * refreshLoudness keeps the newest status and sets the next timer, and view words that status
 * through describe.
 */
import { html, nothing } from 'lit';
import type { LoudnessStatus } from '../../../core/common/mastered.ts';
import { counted } from '../../../core/common/polish.ts';
import type { MusicGamesReply } from '../../common/studio.ts';
import { askQuietly } from '../ask.ts';

const POLL_MS = 3000;

function describe({
  total,
  ready,
  pending,
  ffmpegMissing,
  damaged,
}: LoudnessStatus): [look: string, text: string] {
  if (ffmpegMissing) {
    const cause = 'brak programu ffmpeg na tym komputerze (Homebrew: brew install ffmpeg)';
    return ['alarm', `🔇 Wyrównanie głośności nie działa: ${cause}. Utwory grają w oryginale.`];
  }
  if (total === 0) return ['muted', '🔊 Wyrównanie głośności: brak plików do sprawdzenia.'];
  const songs = counted(total, 'utworu', 'utworów', 'utworów');
  // Must come before the two results below: with 4 of 5 ready, one damaged and none pending, the
  // damaged file is named instead of the advice to save.
  if (damaged.length > 0 && pending === 0) {
    const advice = 'Odsłuchaj i dodaj jeszcze raz';
    return [
      'alarm',
      `⚠️ Głośność wyrównana: ${ready} z ${songs}. Nie da się odczytać: ${damaged.join(', ')}. ${advice}.`,
    ];
  }
  if (ready >= total) return ['ok', `✅ Głośność wyrównana: ${ready} z ${songs}.`];
  const stalled = pending === 0 ? ' (zapisz, żeby dokończyć)' : '';
  return ['wait', `⏳ Wyrównuję głośność: ${ready} z ${songs} gotowe${stalled}…`];
}

/** Ile utworów ma już kopię o wspólnej głośności; pyta tylko, dopóki kopie powstają. */
export function createLoudnessLine(redraw: () => void) {
  let status: LoudnessStatus | undefined;
  let timer = 0;

  async function refreshLoudness() {
    const reply = await askQuietly<MusicGamesReply>('GET', '/api/music-games');
    // Without a reply the last known status stays on the page.
    if (!reply) return;
    status = reply.loudness;
    // A save may call this while a timer is waiting. Clearing it keeps one chain of questions
    // instead of two.
    clearTimeout(timer);
    const isWorking = !status.ffmpegMissing && status.ready < status.total && status.pending > 0;
    if (isWorking) timer = window.setTimeout(refreshLoudness, POLL_MS);
    redraw();
  }

  function view() {
    if (!status) return nothing;
    const [look, text] = describe(status);
    return html`<p class="small ${look}" role="status">${text}</p>`;
  }

  return { refreshLoudness, view };
}
