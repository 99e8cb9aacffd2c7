/*
 * Starts the show page: one connection feeds both the light show and the captions, and leaving the
 * page tears the show down.
 */
import { connect } from '../../../ui/web/connection.ts';
import { markDrawn } from '../../../ui/web/on-tv.ts';
import { followCaptions } from '../captions/caption-layer.ts';
import { TramvelaDmxText } from './dmx-text.ts';
import { TramvelaMilkdropDmxShow } from './milkdrop-dmx-show.ts';

const socket = connect();
const show = TramvelaMilkdropDmxShow.create({ socket });
followCaptions(socket);
// Names inside a module are not visible to other scripts, hence `window`.
Object.assign(window, { TramvelaDmxText, TramvelaMilkdropDmxShow, releaseTramvelaStage: show.teardown });
for (const leaving of ['pagehide', 'beforeunload']) addEventListener(leaving, show.teardown);
// Pierwsza klatka motywu rysuje się dopiero po starcie.
void show.start().then(() => requestAnimationFrame(() => requestAnimationFrame(markDrawn)));
