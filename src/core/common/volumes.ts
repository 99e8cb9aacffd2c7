/** Jeden poziom dla wszystkich gier i osobny dla muzyki do tańca; oba od 0 do 1. */
export interface VolumeLevels {
  games: number;
  kolvator: number;
}

/**
 * Payload of the events that wrap the volume in an object. The others send a bare number, so
 * sender and listener must agree on the form for each event.
 */
interface Level {
  volume: number;
}

/**
 * Merges these events into the shared interfaces of events.ts, so the type checker knows them
 * wherever those two are used.
 */
declare module './events.ts' {
  interface PageToServer {
    games_volume: (level: Level) => void;
    master_volume: (level: Level) => void;
    /**
     * The channel may be left out, so a handler has to cope without it.
     */
    channel_volume: (level: Level & { channel?: string }) => void;
    kolvator_volume_set: (level: Level) => void;
    kolvator_volume: (volume: number) => void;
    ovra_sampler_volume: (volume: number) => void;
    orvessa_volume: (volume: number) => void;
    spiewaj_dalej_volume: (volume: number) => void;
    bitwa_wokalna_volume: (volume: number) => void;
    games_volume_request: () => void;
    kolvator_volume_request: () => void;
    master_volume_request: () => void;
    volumes_request: () => void;
  }
  interface ServerToPage {
    games_volume: (level: Level) => void;
    quiz_volume: (level: Level) => void;
    ships_solo_volume: (level: Level) => void;
    prezentacja_volume: (level: Level) => void;
    master_volume: (level: Level) => void;
    admin_master_volume: (percent: number) => void;
    familiada_volume: (volume: number) => void;
    ovra_sampler_volume: (volume: number) => void;
    orvessa_volume: (volume: number) => void;
    spiewaj_dalej_volume: (volume: number) => void;
    bitwa_wokalna_volume: (volume: number) => void;
    kolvator_volume: (volume: number) => void;
    kolvator_volume_sync: (volume: number) => void;
    /**
     * Carries both levels in one message, where the events above carry one number each.
     */
    volumes_all: (levels: VolumeLevels) => void;
  }
}
