import { attempt } from '../../../ui/web/attempt.ts';
import { memory } from '../../../ui/web/memory.ts';
import { apiOf, MUSIC_GAMES } from '../../common/games.ts';
import { bankName } from '../../common/names.ts';
import { type SamplerPhoneView, samplerBanks } from '../../common/tiles.ts';
import { askQuietly } from '../ask.ts';

declare global {
  interface Window {
    releaseAndBlankIframe?: typeof releaseAndBlankIframe;
    rememberSamplerTab?: typeof rememberSamplerTab;
  }
}

const SAMPLER_TAB = 'tramvela_sampler_tab';

/** `replace`, bo wpis w historii zamieniałby przycisk „wstecz” w telefonie na poprzedni albo pusty pulpit. */
const go = (frame: HTMLIFrameElement, address: string) =>
  frame.contentWindow?.location.replace(new URL(address, location.href));

/** Za każdym razem inny adres, żeby ramka wczytała pulpit od nowa. */
export const loadPad = (frame: HTMLIFrameElement, path: string): void =>
  go(frame, `${path}${path.includes('?') ? '&' : '?'}_tvl=${Date.now()}`);

export const createPadFrame = (title: string): HTMLIFrameElement =>
  Object.assign(document.createElement('iframe'), { title, allow: 'fullscreen' });

/** Pod tym numerem serwer zna pulpit, który się zamyka. */
export const padId = (frame: HTMLIFrameElement): string => frame.contentWindow?.tramvelaConnection?.id ?? '';

/** Pulpity nie mają własnych odtwarzaczy, więc do zwolnienia jest tylko połączenie. */
export function releaseIframeMedia(frame: HTMLIFrameElement): void {
  attempt(() => frame.contentWindow?.releaseTramvelaStage?.());
}

/** Nigdy pusty adres: wczytałby do ramki cały panel. */
export function releaseAndBlankIframe(frame: HTMLIFrameElement): void {
  releaseIframeMedia(frame);
  go(frame, 'about:blank');
}

export const rememberSamplerTab = (index: number): void => memory.write(SAMPLER_TAB, String(index));
export const rememberedSamplerTab = (): string => memory.read(SAMPLER_TAB);

export interface SamplerReply {
  config: SamplerPhoneView;
  active: boolean;
}

export const fetchSampler = (): Promise<SamplerReply | undefined> =>
  askQuietly('GET', `${apiOf(MUSIC_GAMES.sampler)}/config?shape=phone`);

export const samplerTabs = (config: SamplerPhoneView): string[] => samplerBanks(config).map(bankName);

Object.assign(window, { releaseAndBlankIframe, rememberSamplerTab });
