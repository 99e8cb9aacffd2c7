/*
 * Applies each received caption state to the page's caption layer, and asks for the current state
 * once the connection is up.
 */
import { mount } from '../../../ui/web/captions/napis2.ts';
import type { Connection } from '../../../ui/web/connection.ts';
import { byId } from '../../../ui/web/dom.ts';
import '../../common/show/events.ts';

/** Napis gospodarza nad całym ekranem. */
export function followCaptions(connection: Connection): void {
  connection.on('napis2', mount(byId('napis2-layer')).apply);
  connection.onConnect(() => connection.send('napis2_get'));
}
