/*
 * Pins the exact set of Socket.IO event names that a guest's connection listens to. The test spies
 * on the `on` method of server-side sockets, starts a server, connects one guest and compares the
 * registered names with the flattened values of `OPEN_EVENTS`. The group names there are labels
 * for the reader and take no part in the comparison. A handler missing from the list fails the
 * test, and so does a listed name that nothing registers.
 */
import { Socket } from 'socket.io';
import { expect, test, vi } from 'vitest';
import { startTestServer } from './server.ts';

/**
 * Wszystko, co może wysłać każdy w Wi-Fi. Nowa nazwa tutaj to decyzja;
 * polecenie gospodarza rejestruje się przez `onHost` i na tę listę nie trafia.
 */
const OPEN_EVENTS: Record<string, string[]> = {
  gniazdo: ['disconnect', 'error'],
  rama: [
    'guest_hub_join',
    'guest_party_get',
    'screen_join',
    'set_game_mode',
    'wifi_signal',
    'camera_webrtc_tv',
  ],
  głośności: ['games_volume_request', 'kolvator_volume_request', 'master_volume_request', 'volumes_request'],
  kody: [
    'request_qr',
    'request_qr_admin',
    'request_qr_admin_pwa',
    'request_qr_local',
    'request_qr_wifi',
    'tv_qr_get',
  ],
  milionerzy: [
    'register_milionerzy',
    'milionerzy_set_mode',
    'milionerzy_request_state',
    'milionerzy_request_qr_player',
    'milionerzy_answer',
    'milionerzy_walk_away',
    'milm_hello',
    'milm_join',
    'milm_answer',
    'milm_walk',
    'milm_lifeline',
    'milm_get',
    'ono_hello',
    'ono_join',
    'ono_answer',
    'ono_get',
  ],
  'zdjęcia i przeboje': ['booth_live_join', 'guest_photos_join', 'party_hits_join'],
  'kody dla tabletów': ['dek_request_access', 'milionerzy_request_access', 'pnm_request_access'],
  prezentacje: [
    'prezentacja_join',
    'prezentacja_milkdrop_get',
    'prezentacja_milkdrop_report',
    'prezentacja_video_ended',
  ],
  'światła i napisy': [
    'napis2_get',
    'dmx_tv_join',
    'dmx_show_bank_get',
    'dmx_show_style_get',
    'dmx_show_text_get',
    'dmx_show_info_report',
    'midi_map_list',
  ],
  muzyka: [
    ...['ovra_sampler', 'orvessa', 'spiewaj_dalej', 'bitwa_wokalna', 'kolvator'].flatMap((game) =>
      ['join_screen', 'ended'].map((event) => `${game}_${event}`),
    ),
    ...['ovra_sampler', 'orvessa', 'spiewaj_dalej', 'bitwa_wokalna'].map((game) => `${game}_progress`),
    'ovra_sampler_kolvator_ended',
    'join_audio_monitor',
  ],
  'głosowania na zdjęcia': [
    'hnc_join_phone',
    'hnc_join_screen',
    'hnc_vote',
    'wyborczy_get_state',
    'wyborczy_join_voters',
    'wyborczy_vote',
  ],
  turniej: ['retro_tournament_ready', 'retro_tournament_round_over'],
  dekady: ['dek_register', 'dek_games_get', 'dek_audio_ended', 'dek_hello', 'dek_join', 'dek_answer'],
  'test zgodności': ['zg_register', 'zg_hello', 'zg_join', 'zg_leave', 'zg_team_join', 'zg_bet', 'zg_answer'],
  statki: ['ships_shot', 'ships_solo_get_state'],
  'postaw na milion': ['pnm_register', 'pnm_get', 'pnm_hello', 'pnm_join', 'pnm_bet', 'pnm_ready'],
  familiada: [
    'register_familiada',
    'familiada_button_press',
    'familiada_intro_state',
    'familiada_request_state',
    'familiada_request_team_names',
  ],
  'party quiz': ['party_button_press', 'party_intro_music_auto_stopped', 'party_request_qr_buttons'],
  quiz: [
    'player_device',
    'player_join_team',
    'register_player',
    'request_qr_codes_on_phones',
    'request_state',
    'send_answer',
  ],
};

test('połączenie gościa słucha tylko zdarzeń z listy', async () => {
  // The spy still calls the real `on`, so handlers work as usual. It has to be in place before the
  // guest connects, because it records only registrations made after it.
  const listening = vi.spyOn(Socket.prototype, 'on');
  const server = await startTestServer();
  await server.guest();
  // The first argument of each call is the event name; the set folds together a name that several
  // handlers share.
  const heard = new Set(listening.mock.calls.map(([event]) => event));
  // Closing before the assertion means that a mismatch doesn't leave the server running.
  await server.close();
  // Sorting takes the order of registration out of the comparison. The list side isn't
  // deduplicated, so a name written twice in `OPEN_EVENTS` fails too. Names built in a loop count
  // like the rest: `kolvator` yields `kolvator_join_screen` and `kolvator_ended`, but no
  // `kolvator_progress`.
  expect([...heard].sort()).toEqual(Object.values(OPEN_EVENTS).flat().sort());
});
