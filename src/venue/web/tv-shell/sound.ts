import { attempt } from '../../../ui/web/attempt.ts';

/** Krótszy dźwięk, np. kafelek samplera, ma zabrzmieć na muzyce. */
const LONGEST_EFFECT_S = 10;

/** Tykanie zegara jest długie i zapętlone, ale muzyką nie jest; film nie jest efektem, choćby trwał chwilę. */
export const isMusic = ({ duration, src, nodeName }: HTMLMediaElement): boolean =>
  nodeName === 'VIDEO' || (duration > LONGEST_EFFECT_S && !src.includes('clock_loop'));

/** Co sala słyszy ze strony: wszystko, wszystko poza muzyką i filmami albo nic. */
export type Heard = 'all' | 'effects' | 'nothing';

/** Wyciszone stąd; film, który strona sama gra bez dźwięku, taki zostaje. */
const silenced = new WeakSet<HTMLMediaElement>();

function settle(media: HTMLMediaElement, heard: Heard) {
  const isSilent = heard === 'nothing' || (heard === 'effects' && isMusic(media));
  if (!isSilent && silenced.delete(media)) media.muted = false;
  if (!isSilent || media.muted) return;
  media.muted = true;
  silenced.add(media);
}

/** Odtwarzacz może powstać później, a ten sam gra raz muzykę, a raz krótki efekt. */
const CHANGES = ['play', 'playing', 'volumechange'];

/** Pilnuje dźwięku strony i ramek w niej; `heard` pyta, co teraz słychać. */
export function followSound(heard: () => Heard): (page: Document | null) => void {
  const changed = ({ target }: Event) => settle(target as HTMLMediaElement, heard());
  return function sync(page) {
    if (!page) return;
    for (const change of CHANGES) page.addEventListener(change, changed, true);
    for (const media of page.querySelectorAll<HTMLMediaElement>('audio, video')) settle(media, heard());
    for (const inner of page.querySelectorAll('iframe')) attempt(() => sync(inner.contentDocument));
  };
}
