/*
 * Boots the TV page: error logging starts first, then one connection is shared by the shell and
 * the welcome view.
 */
import '../../ui/web/client-diagnostics.ts';
import { connect } from '../../ui/web/connection.ts';
import { byId } from '../../ui/web/dom.ts';
import { createKeepAwake } from '../../ui/web/keep-awake.ts';
import { musicPages, tvPages } from '../common/tv-pages.ts';
import { logPageErrors } from './tv-shell/log.ts';
import { openTvShell } from './tv-shell/shell.ts';
import { showWelcome } from './welcome/welcome-view.ts';

logPageErrors();
const connection = connect();
openTvShell(connection, { pages: tvPages, music: musicPages });
showWelcome(connection, byId('view-welcome'));

const screen = createKeepAwake();
screen.on();
// The first click repeats the request, since browsers grant some features only after a user
// gesture.
addEventListener('click', () => screen.on(), { once: true });
