import { listOf } from '../../../core/common/read.ts';
import type { Connection } from '../../../ui/web/connection.ts';
import type { ListStatePayload } from '../../common/events.ts';
import { apiOf, MUSIC_GAMES, type MusicGameInfo, phonePageOf } from '../../common/games.ts';
import { bankName } from '../../common/names.ts';
import { askQuietly } from '../ask.ts';
import { hear, isIndex, tell } from '../messages.ts';
import { createBankSwitcher } from './bank-switcher.ts';
import {
  createPadFrame,
  fetchSampler,
  loadPad,
  padId,
  releaseAndBlankIframe,
  releaseIframeMedia,
  rememberSamplerTab,
  samplerTabs,
} from './pad-frame.ts';

/** Pulpit otwartej gry w ramce i przełącznik jej banków. `gameChanged`: numer gry ze studia, a dla listy pusty. */
export function createEmbeddedPad(connection: Connection, gameChanged: (gameId: string) => void) {
  const frame = createPadFrame('Panel');
  const pad = () => frame.contentWindow;
  const switcher = createBankSwitcher(60, setBank);
  let game: MusicGameInfo | undefined;

  /** Zawsze numer banku, nigdy krok: ramka słyszy o zmianie dwa razy, od panelu i od serwera. */
  function setBank(index: number) {
    if (!game || game.prefix === 'orvessa') return;
    connection.send(`${game.prefix}_set_bank`, { index });
    tell(pad(), `${game.prefix}_set_bank`, { index });
    if (game.mode === 'sampler') rememberSamplerTab(index);
  }

  /** Jeden bank nie potrzebuje przełącznika. */
  const showBanks = (index: unknown, names: string[]) => switcher.show(index, names.length > 1 ? names : []);

  async function bootstrap() {
    const opened = game;
    if (opened?.mode === 'sampler') {
      const reply = await fetchSampler();
      if (!reply || game !== opened) return;
      showBanks(switcher.index, samplerTabs(reply.config));
      tell(pad(), 'tramvela_sampler_bootstrap', { ...reply, targetTabIndex: switcher.index });
    } else if (opened && opened.mode !== 'orvessa') {
      const reply = await askQuietly<ListStatePayload>('GET', `${apiOf(opened)}/config`);
      if (!reply || game !== opened) return;
      showBanks(reply.activeBankIndex, reply.config?.banks?.map(bankName) ?? []);
      tell(pad(), `${opened.prefix}_bootstrap`, { ...reply, targetBankIndex: switcher.index });
    }
  }

  /** Pulpit podaje też nazwy banków, bo zapis w edytorze zmienia je w trakcie gry. */
  function followPad({ index, banks, gameId }: { index?: unknown; banks?: unknown; gameId?: unknown }) {
    if (!isIndex(index)) return;
    if (typeof gameId === 'string') gameChanged(gameId);
    showBanks(index, listOf(banks).map(String));
    if (game?.mode === 'sampler') rememberSamplerTab(index);
  }

  frame.addEventListener('load', bootstrap);
  hear(pad, 'tramvela_sampler_iframe_ready', bootstrap);
  for (const source of ['tramvela_sampler', MUSIC_GAMES.spiewaj.prefix, MUSIC_GAMES.kolvator.prefix]) {
    hear(pad, `${source}_bank_tab`, followPad);
  }

  return {
    frame,
    switcher: switcher.element,
    id: () => padId(frame),
    loadMusicPanelIframe(next: MusicGameInfo) {
      game = next;
      releaseIframeMedia(frame);
      loadPad(frame, phonePageOf(next));
    },
    blank() {
      game = undefined;
      releaseAndBlankIframe(frame);
      switcher.show(0, []);
    },
  };
}
