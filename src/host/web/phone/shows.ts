import type { ScreenMode } from '../../../core/common/views.ts';
import { alertOnFailure, getJson, postChecked } from '../../../ui/web/requests.ts';

/** Pokaz, który serwer włącza i wyłącza; wyłącza go dopiero kafelek pokazu, który jest na telewizorze. */
export interface Show<State> {
  mode: ScreenMode;
  name: string;
  api: string;
  startBody?: object;
  /** Pokazy, które gasną, gdy ten wchodzi na telewizor. */
  replaces: readonly ScreenMode[];
  apply(state: State): void;
}

export interface AddedShow<State> {
  /** Każdy stan z serwera: dla kafelka i dla karty. */
  sync(state: State): void;
  /** Czyta stan od nowa; bez odpowiedzi zostaje poprzedni. */
  refresh(): Promise<void>;
  /** Polecenie, które odpowiada stanem. */
  command<More>(name: string, body: object | undefined, fallback: string): Promise<State & More>;
  takeTv(): void;
}

export type Shows = ReturnType<typeof createShows>;

export function createShows(switchTv: (mode: ScreenMode) => void, onTv: () => ScreenMode | undefined) {
  const running = new Map<ScreenMode, boolean>();
  const controls = new Map<ScreenMode, Record<'putOnTv' | 'switchOff' | 'stop', () => Promise<unknown>>>();

  /** Telewizor na to nie czeka, a pokaz, który nie zgasł, zostaje ze świecącym kafelkiem. */
  function stop(modes: readonly ScreenMode[] = [...controls.keys()]) {
    for (const mode of modes.filter((one) => running.get(one))) {
      controls.get(mode)?.stop().catch(console.warn);
    }
  }

  function add<State extends { active: boolean }>(show: Show<State>): AddedShow<State> {
    function sync(state: State) {
      running.set(show.mode, state.active);
      show.apply(state);
    }
    async function command<More>(name: string, body: object | undefined, fallback: string) {
      const reply = await postChecked<State & More>(`${show.api}/${name}`, body, fallback);
      sync(reply);
      return reply;
    }
    function takeTv() {
      switchTv(show.mode);
      stop(show.replaces);
    }
    const stopShow = () => command('stop', undefined, 'Stop failed');
    const orAlert = (work: () => Promise<unknown>) => () => alertOnFailure(`${show.name}: `, work);
    running.set(show.mode, false);
    controls.set(show.mode, {
      // Działający pokaz po prostu wraca na telewizor.
      putOnTv: orAlert(async () => {
        if (!running.get(show.mode)) await command('start', show.startBody ?? {}, 'Start failed');
        takeTv();
      }),
      switchOff: orAlert(async () => {
        await stopShow();
        switchTv('prezentacja');
      }),
      stop: stopShow,
    });
    return {
      sync,
      command,
      takeTv,
      refresh: () => getJson<State>(`${show.api}/status`).then(sync, console.warn),
    };
  }

  return {
    add,
    stop,
    switchTv,
    /** Po wyczyszczonym pokazie; gry, która jest teraz na telewizorze, nie rusza. */
    leaveTv: (mode: ScreenMode) => onTv() === mode && switchTv('prezentacja'),
    has: (mode: ScreenMode) => controls.has(mode),
    putOnTv: (mode: ScreenMode) => void controls.get(mode)?.putOnTv(),
    switchOff: (mode: ScreenMode) => void controls.get(mode)?.switchOff(),
  };
}
