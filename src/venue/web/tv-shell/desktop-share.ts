/*
 * Captures the laptop's desktop and plays it in the TV's video element, with a hint text for
 * waiting and failure. A start first stops the previous share, then asks the laptop program for
 * permission, and only then asks the browser for the capture. Both waits can outlast the view, so
 * each is followed by a comparison with `generation`.
 */
import { stopTracks } from '../../../ui/web/media-stream.ts';
import { logError } from './log.ts';

export interface DesktopShare {
  startDesktopShare(): Promise<void>;
  stopDesktopShare(): void;
}

interface Permission {
  ok?: boolean;
  /** Podaje go tylko macOS; bez zgody kolejna prośba otwierałaby w kółko ustawienia systemu. */
  status?: string;
  who?: string;
}

const CAPTURE: DisplayMediaStreamOptions = {
  audio: false,
  video: {
    width: { ideal: 1280, max: 1280 },
    height: { ideal: 720, max: 720 },
    frameRate: { ideal: 15, max: 20 },
  },
};

/** Pulpit laptopa na telewizorze. Który ekran, wybiera program na laptopie. */
export function createDesktopShare(video: HTMLVideoElement, hint: HTMLElement): DesktopShare {
  let stream: MediaStream | undefined;
  /** Zgoda potrafi przyjść długo po tym, jak telewizor pokazuje już co innego. */
  let generation = 0;

  function say(text: string) {
    hint.textContent = text;
    hint.hidden = false;
  }

  function stopDesktopShare() {
    // Makes every start still waiting for a reply out of date.
    generation++;
    stopTracks(stream);
    stream = undefined;
    video.srcObject = null;
    hint.hidden = false;
  }

  async function startDesktopShare() {
    stopDesktopShare();
    // Read after the stop above, which raises the number; read earlier, it would never match.
    const mine = generation;
    if (!navigator.mediaDevices?.getDisplayMedia) {
      say('Tryb szkoleniowy działa w aplikacji Tramvela na komputerze.');
      return;
    }
    say('Zezwól na laptopie (Pozwól) — komunikat jest na głównym ekranie, nie na TV.');
    const permission = await askLaptop();
    // If this start got number 1 and a stop raised it to 2, the late reply ends here.
    if (mine !== generation) return;
    // No reply at all passes this check; only a reported status without `ok` ends the attempt.
    if (permission?.status && !permission.ok) {
      const who = permission.who ? ` dla: ${permission.who}` : '';
      say(`Brak zgody macOS na nagrywanie ekranu${who} — szczegóły na laptopie.`);
      return;
    }
    try {
      const captured = await navigator.mediaDevices.getDisplayMedia(CAPTURE);
      // Nobody else holds this late stream, so it must be stopped here or the capture would go on.
      if (mine !== generation) return stopTracks(captured);
      stream = captured;
      video.srcObject = captured;
      const [screen] = captured.getVideoTracks();
      // Fires when sharing ends from outside, for example through the browser's own control, and
      // brings the hint back.
      if (screen) screen.onended = stopDesktopShare;
      video.play().catch(() => {});
      hint.hidden = true;
    } catch (error) {
      logError('desktop-share', (error as Error).message);
      if (mine === generation) say('Nie udało się pokazać pulpitu. Uruchom Tramvela Quiz na komputerze.');
    }
  }

  return { startDesktopShare, stopDesktopShare };
}

async function askLaptop(): Promise<Permission | undefined> {
  try {
    const response = await fetch('/api/deskhost/prepare-desktop-share', { method: 'POST' });
    return await response.json();
  } catch {
    // Program na laptopie nie odpowiada: o zgodę zapyta sama przeglądarka.
    return undefined;
  }
}
