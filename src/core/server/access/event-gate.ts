import '../../common/admin-auth.ts';
import type { PageToServer } from '../../common/events.ts';
import { readRecord } from '../../common/read.ts';
import type { GameSocket } from '../core.ts';
import type { PairingLog } from './pairing-log.ts';

/** Zdarzenia, które przyjmujemy tylko od gospodarza. Bez `$` na końcu wzór łapie też dłuższe nazwy. */
const HOST_ONLY_EVENTS = [
  /^admin_/,
  /^wyborczy_admin_/,
  /^wyborczy_(podium|dogrywka)_/,
  /^hnc_(?!vote$|join_phone$|join_screen$)/,
  /^retro_(?!tournament_(ready|round_over|ships|games)$|audio$)/,
  /^(screen_switch|reset_game|reveal_answer|show_final|select_question|select_golden_question|add_points|welcome_update|napis2_update|tv_qr_toggle|wifi_settings_save|wifi_settings_get|guest_party_end|familiada_request_qr_admin|games_volume|master_volume|channel_volume|play_sound|stop_sound|quiz_set_bg_viz|midi_map_send|orvessa_toggle)$/,
  /^music_audio_(load|overlay|unload)$/,
  /^music_mode_screen$/,
  /^(editor|party_editor)_/,
  /^milionerzy_(load|start|next|reveal|reset|show_answers|show_question|set_camera|set_bg_viz|set_wrong_mode|access_show|get_files|wifi_qr)$/,
  /^familiada_(end_game|load_file|reset_buttons|screen_reset|set_mode|set_team_names|stop_all|stop_music|toggle_color_sides|volume|get_files)$/,
  /^party_(adjust|award|end_question|fam_jingle|familiada_(award|reset|reveal|select)|fast_list|hide|load_quiz|next_letter|pass_question|quiz_select|reset|run_|set_|show|swap|ships_(end|show|switch_team))/,
  /^kolo_(save_fields|select_bank|spin|next)$/,
  /^prezentacja_(deruzede|fluid_bg|go|load|loop|next|overlay|pause|photo|play|prev)$/,
  /^dmx_show_(bank_(delete|load|playback|save)|logo_|preset_|style_update|text_update)/,
  /^(kolvator|ovra_sampler|spiewaj_dalej|bitwa_wokalna)_(play|stop|set_bank|bank_delta|volume_set|toggle|kolvator_toggle)$/,
  // Pulpit dostaje tytuły, które sala dopiero zgaduje.
  /^(kolvator|ovra_sampler|orvessa|spiewaj_dalej|bitwa_wokalna)_join_phone$/,
  /^audio_monitor_/,
  /^ships_solo_(init|reset|end|aim|shot)$/,
  /^camera_(frame|webrtc)$/,
  /^retro_tournament_(games|ships)$/,
  /^booth_live_(start|stop|toggle|update_settings)$/,
  /^(ovra_sampler|orvessa|spiewaj_dalej|bitwa_wokalna|ships_solo|kolvator)_volume$/,
  /^retro_audio$/,
  // Wygaszałby pokaz świateł każdemu, kto jest w Wi-Fi.
  /^dmx_tv_simulate$/,
];

type RoleEvent = {
  [E in keyof PageToServer]: PageToServer[E] extends (claim: infer Claim) => void
    ? 'admin' extends (Claim extends { role: infer Role } ? Role : never)
      ? E
      : never
    : never;
}[keyof PageToServer];

/** Zgłoszenia, w których gość mógłby podać się za prowadzącego. Brakujące nazwie kompilator. */
const ROLE_EVENTS: Readonly<Record<RoleEvent, 'role'>> = {
  dek_register: 'role',
  register_milionerzy: 'role',
  pnm_register: 'role',
  register_familiada: 'role',
  zg_register: 'role',
};

export const isHostOnlyEvent = (event: string): boolean =>
  HOST_ONLY_EVENTS.some((pattern) => pattern.test(event));

/** Stoi przed wszystkimi zdarzeniami połączenia. */
export function guardEvents(socket: GameSocket, log: PairingLog): void {
  function refuse(event: string) {
    log.logPairingReject(socket, event);
    socket.emit('admin_auth_required', {
      event,
      reason: socket.handshake.auth.adminKey ? 'bad_key' : 'no_key',
    });
  }

  socket.use((packet, next) => {
    if (socket.data.isOperator) return next();
    const event = String(packet[0] ?? '');
    const claim = Object.hasOwn(ROLE_EVENTS, event) ? readRecord(packet[1]) : undefined;
    if (claim?.role === 'admin') {
      packet[1] = { ...claim, role: 'guest' };
      refuse(event);
    } else if (isHostOnlyEvent(event)) {
      refuse(event);
      return;
    }
    next();
  });
}
