import { deviceOf } from './access/device.ts';
import { sendGathered } from './broadcast.ts';
import type { GameIo, GameSocket } from './core.ts';
import type { Counted } from './heard-taps.ts';

export const REST_MS = {
  /** Tyle palec jest jeszcze w drodze do przycisku, który właśnie zmienił znaczenie. */
  finger: 1000,
  /** Ruch, który się nie kończy, nie odbiera panelom głosu na zawsze. */
  endless: 5000,
};

/** Strona odpowiada na to w `connection.ts`, więc po odpowiedzi widać na niej wszystko, co wyszło wcześniej. */
function whenSeen(panel: GameSocket, seen: () => void) {
  (panel as unknown as { emit(event: string, reply: () => void): void }).emit('moved', seen);
}

/** Wykonuje ruch albo go pomija, gdy ten panel nie widział poprzedniego. `false` z obsługi: nic się nie stało. */
export type Move = (panel: GameSocket, make: () => Counted) => Counted;

/**
 * Ruch prowadzi grę dalej, wstecz albo do wyjścia, więc liczy się tylko od tego, kto widział poprzedni. Po każdym
 * panele dostają `moved`, a wiadomości nie zmieniają kolejności: co przyszło przed odpowiedzią, dotknięto przy
 * starym obrazie. Strona, która nie podaje znaku urządzenia, na `moved` nie odpowiada i rusza zawsze.
 */
export function createMoves(io: GameIo) {
  const returning = new WeakSet<GameSocket>();
  const answers = (socket: GameSocket) => !socket.data.page && deviceOf(socket) !== '';
  const isPanel = (socket: GameSocket) => socket.data.isOperator && answers(socket);

  return {
    /**
     * Panel wrócił z obrazem sprzed przerwy. Stan gry dostaje po swoim zgłoszeniu, a ono wyprzedza pierwszą
     * odpowiedź. Po drugim `moved` strona daje się dotknąć, także niesparowana: dopiero wtedy odsyła do parowania.
     */
    greet(panel: GameSocket) {
      if (!answers(panel)) return;
      returning.add(panel);
      whenSeen(panel, () => whenSeen(panel, () => returning.delete(panel)));
    },

    /** Ruchy jednego pokoju. */
    inRoom(): Move {
      const restsUntil = new WeakMap<GameSocket, number>();
      let latest = 0;

      return (mover, make) => {
        if (returning.has(mover) || performance.now() < (restsUntil.get(mover) ?? 0)) return false;
        const outcome = make();
        if (outcome === false) return false;
        const move = ++latest;
        const panels = [...io.sockets.sockets.values()].filter(isPanel);
        const rest = (panel: GameSocket, ms: number) =>
          void (move === latest && restsUntil.set(panel, performance.now() + ms));
        for (const panel of panels) rest(panel, REST_MS.endless);

        function tell() {
          sendGathered();
          for (const panel of panels) {
            // Łącze prowadzącego milczy nieraz dłużej, a jego stuknięcie i tak dotrze, do innej już chwili gry.
            rest(panel, Number.POSITIVE_INFINITY);
            // Panel w ramce i telefon wokół niego to jeden palec.
            const isOther = deviceOf(mover) !== '' && deviceOf(mover) !== deviceOf(panel);
            whenSeen(panel, () => rest(panel, isOther ? REST_MS.finger : 0));
          }
        }
        if (!(outcome instanceof Promise)) return void tell();
        return (outcome as Promise<unknown>).finally(tell) as typeof outcome;
      };
    },
  };
}
