import type { Connection } from '../../../ui/web/connection.ts';
import type { Panel } from './panel.ts';

/** Pilnuje połączenia i mówi, co o nim pokazać. Zwraca „Ponów”. */
export function watchLink(connection: Connection, show: (link: Panel['link']) => void): () => void {
  connection.onConnect(() => show('online'));
  connection.onLost(() => show('lost'));
  connection.onFailed(() => show('lost'));
  return () => {
    if (connection.connected) return show('online');
    show('trying');
    connection.reconnect();
  };
}
