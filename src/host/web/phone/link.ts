import type { Connection } from '../../../ui/web/connection.ts';
import type { Panel } from './panel.ts';

/** Tyle trwa łączenie, o którym nie trzeba jeszcze mówić. */
const PATIENCE_MS = 4000;

/** Pilnuje połączenia i mówi, co o nim pokazać. Zwraca „Ponów”. */
export function watchLink(connection: Connection, show: (link: Panel['link']) => void): () => void {
  let timer = 0;
  const giveTime = () => {
    clearTimeout(timer);
    timer = window.setTimeout(() => !connection.connected && show('lost'), PATIENCE_MS);
  };
  connection.onConnect(() => show('online'));
  connection.onLost(() => show('lost'));
  giveTime();
  return () => {
    if (connection.connected) return show('online');
    show('trying');
    connection.reconnect();
    giveTime();
  };
}
