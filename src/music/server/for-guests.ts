/*
 * Builds a map from event name to the function that prepares the guests' copy: state messages
 * shrink to `active`, play messages keep their fields.
 */
import type { GuestCopies } from '../../core/server/access/who-gets-what.ts';
import type { Frame } from '../../core/server/room.ts';
import { MUSIC_GAMES } from '../common/games.ts';

/** Telewizor bez praw gospodarza tylko gra: list z tytułami i ścieżkami nie potrzebuje. */
export function musicForGuests({ audio: { aliases } }: Frame): GuestCopies {
  const state = ({ active }: { active: boolean }) => ({ active });
  const play = <Sound extends { url: string }>(sound: Sound) => ({
    ...sound,
    url: aliases.aliasOf(sound.url),
  });
  const copies: GuestCopies = { ovra_sampler_kolvator_play: play };
  for (const { prefix } of Object.values(MUSIC_GAMES)) {
    copies[`${prefix}_state`] = state;
    copies[`${prefix}_play`] = play;
  }
  return copies;
}
