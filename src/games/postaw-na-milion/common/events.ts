import type { MilionerzyAccessPayload } from '../../../core/common/tablet-access.ts';
import '../../../core/common/lobby.ts';
import type { PnmSettings } from './game.ts';
import type { PnmFileEntry } from './set.ts';
import type { PnmAdminState, PnmPersonalState } from './views.ts';

export interface PnmFilesList {
  files: PnmFileEntry[];
  current: string;
}

declare module '../../../core/common/events.ts' {
  interface PageToServer {
    pnm_register: (page: { role: 'admin' | 'screen' }) => void;
    pnm_get: () => void;
    pnm_request_access: () => void;
    pnm_bet: (table: { bets: number[]; token: string; round?: number }) => void;
    pnm_ready: (table: { on: boolean; token: string; round?: number }) => void;
    pnm_files: () => void;
    pnm_load: (set: { file: string }) => void;
    pnm_settings: (settings: Partial<PnmSettings>) => void;
    pnm_open: () => void;
    pnm_host_play: (team: { name: string }) => void;
    pnm_host_bet: (table: { bets: number[] }) => void;
    pnm_start: () => void;
    pnm_pick: (category: { index: number }) => void;
    pnm_go: () => void;
    pnm_lock: () => void;
    pnm_reveal: () => void;
    pnm_next: () => void;
    pnm_end: () => void;
    pnm_kick: (player: { id: string }) => void;
    pnm_reset: () => void;
  }
  interface ServerToPage {
    pnm_access: (access: MilionerzyAccessPayload) => void;
    pnm_state: (state: PnmAdminState) => void;
    pnm_me: (state: PnmPersonalState) => void;
    pnm_files_list: (list: PnmFilesList) => void;
    pnm_info: (text: string) => void;
  }
}
