/*
 * Plays one track at a time on a given audio element, with volume, fade-out, progress and end
 * reports. `play` and `stop` each raise `turn`, and late callbacks compare it with their own
 * number before touching anything. `clip` holds the current track and is cleared as soon as a stop
 * begins, while `hardAbort` brings the element back to a silent, empty state.
 */
import { clamp01 } from '../../../core/common/numbers.ts';
import { attempt } from '../../../ui/web/attempt.ts';
import { AudioNormalize, clampDigitalOutputLinear } from '../../../ui/web/audio-levels.ts';
import { SILENT_CLIP } from '../../../ui/web/sound-player.ts';
import { isGain, type MusicTilePlayPayload, type StopRequest } from '../../common/play.ts';

const FADE_MS = 1000;
const FADE_STEP_MS = 50;
const PROGRESS_GAP_MS = 80;

interface Options {
  audio: HTMLAudioElement;
  onEnded(trackId: string, failed: boolean): void;
  onProgress?(trackId: string, progress: number): void;
}

interface Clip {
  trackId?: string;
  /** Poziom kafelka razy mnożnik pliku. */
  level: number;
}

/** Gra samą głośnością elementu: graf Web Audio psuł dźwięk w oknach programu. */
function create({ audio, onEnded, onProgress }: Options) {
  let master = 1;
  let clip: Clip | undefined;
  /** Rośnie z każdym graniem i zatrzymaniem; spóźniona odpowiedź przeglądarki poznaje po nim, że jest nieaktualna. */
  let turn = 0;
  let fade = 0;

  function applyLevel() {
    // During a fade `clip` is already undefined, so a new master level cannot make the dying sound
    // jump up.
    if (clip) audio.volume = clampDigitalOutputLinear(master * clip.level);
  }

  /** Bez `load()`: zamyka ono i otwiera wyjście dźwięku, co słychać w głośnikach. */
  function hardAbort() {
    clearInterval(fade);
    clip = undefined;
    // Handlers are removed before the pause and the loss of `src`, so that the teardown itself is
    // not reported as an ending or an error.
    Object.assign(audio, { onended: null, onerror: null, ontimeupdate: null, volume: 0 });
    attempt(() => audio.pause());
    audio.removeAttribute('src');
  }

  function finish(ended: Clip | undefined, failed = false) {
    // The clip comes in as a parameter because `hardAbort` clears the shared one. Clips without a
    // `trackId` end unreported.
    hardAbort();
    if (ended?.trackId !== undefined) onEnded(ended.trackId, failed);
  }

  function reportProgress(trackId: string) {
    let reportedAt = Number.NEGATIVE_INFINITY;
    audio.ontimeupdate = ({ timeStamp }) => {
      // After a report at 1000 ms, an event at 1050 is dropped and one at 1080 goes out. An
      // unknown or endless duration gives no fraction, so nothing is reported.
      if (!clip || !Number.isFinite(audio.duration) || timeStamp - reportedAt < PROGRESS_GAP_MS) return;
      reportedAt = timeStamp;
      onProgress?.(trackId, Math.min(1, audio.currentTime / audio.duration));
    };
  }

  async function play(request: Partial<MusicTilePlayPayload> | string) {
    const { url, itemVolume, loop, trackId, normalizedGain } =
      typeof request === 'string' ? { url: request } : request;
    // An empty request leaves the current sound playing, since `turn` has not been raised yet.
    if (!url) return;
    const mine = ++turn;
    hardAbort();
    const gain = normalizedGain ?? (await AudioNormalize.getNormalizedGainForUrl(url));
    // Another `play` or a `stop` may have come during the gain lookup; this request then gives
    // way.
    if (turn !== mine) return;

    // A missing volume counts as 1 and a negative one as 0. With volume 0.5, an accepted gain of
    // 1.2 and master 0.8, `level` is 0.6 and 0.48 goes to the clamp.
    const own = Number.isFinite(itemVolume) ? Math.max(0, itemVolume as number) : 1;
    clip = { trackId, level: own * (isGain(gain) ? gain : 1) };
    const fail = (reason: unknown) => {
      // One failure can arrive both as `onerror` and as a rejected `play()`. The first clears
      // `clip`, so the second is ignored.
      if (turn !== mine || !clip) return;
      console.warn('Audio:', url, reason);
      finish(clip, true);
    };
    audio.onended = () => turn === mine && finish(clip);
    audio.onerror = () => fail(audio.error?.message);
    if (trackId !== undefined) reportProgress(trackId);
    audio.loop = Boolean(loop);
    audio.src = url;
    applyLevel();
    audio.play().catch(fail);
  }

  function stop({ immediate, fadeOut }: StopRequest = {}) {
    turn++;
    if (immediate) return hardAbort();
    const fading = clip;
    // Utwór, który jeszcze nie ruszył, nie ma czego wyciszać.
    if (audio.paused || audio.readyState < audio.HAVE_FUTURE_DATA || fadeOut === false) return finish(fading);
    clip = undefined;
    clearInterval(fade);
    const [from, since] = [audio.volume, performance.now()];
    fade = window.setInterval(() => {
      // The level follows elapsed time, not the number of ticks, so late timers do not lengthen
      // the fade: from 0.8, after 250 ms, it is 0.6.
      const left = 1 - (performance.now() - since) / FADE_MS;
      if (left > 0) audio.volume = from * left;
      else finish(fading);
    }, FADE_STEP_MS);
  }

  return {
    play,
    stop,
    setMaster(level: unknown) {
      // Numeric text is accepted, so '0.4' gives 0.4; a value that is not a finite number gives 1.
      master = Number.isFinite(Number(level)) ? clamp01(Number(level)) : 1;
      applyLevel();
    },
    /** Wołane w geście człowieka: potem przeglądarka pozwala grać bez niego. */
    unlock() {
      if (clip || !audio.paused) return;
      Object.assign(audio, { volume: 0, loop: false, src: SILENT_CLIP });
      // Odmowa znaczy tyle, że prawdziwy dźwięk ruszył przed ciszą.
      audio.play().catch(() => {});
    },
    get currentTrackId() {
      return clip?.trackId ?? null;
    },
    get master() {
      return master;
    },
  };
}

export const MusicTilePlayer = { create };
