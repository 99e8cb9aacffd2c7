/*
 * Starts the host's phone panel on a connection that tries WebSocket first, keeps the screen
 * awake, asking again at every click or touch, and shows any HTTPS warning in the page; the
 * redirect check runs without being awaited.
 */
import { connect, WEBSOCKET_FIRST } from '../../ui/web/connection.ts';
import { byId } from '../../ui/web/dom.ts';
import { mountBar } from '../../ui/web/host-frame.ts';
import { createKeepAwake } from '../../ui/web/keep-awake.ts';
import { maybeRedirectHttps, warnAboutScreen } from '../../ui/web/move-to-https.ts';
import { openPhonePanel } from './phone/shell.ts';

void maybeRedirectHttps();

openPhonePanel(
  connect({
    ...WEBSOCKET_FIRST,
    reconnectionDelay: 1000,
    reconnectionDelayMax: 5000,
    timeout: 20_000,
  }),
);
mountBar();

const screen = createKeepAwake();
screen.on();
for (const tap of ['click', 'touchstart']) addEventListener(tap, () => screen.on(), { passive: true });
warnAboutScreen(byId('admin-https-warn'));
