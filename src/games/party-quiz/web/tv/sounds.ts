/*
 * Plays the sounds requested by party events: Familiada clips, general quiz effects and the
 * two-part sound of a ship shot. Familiada players are created on first use and kept in a shared
 * map, so volume changes and the final screen can reach them later.
 */
import { clampDigitalOutputLinear } from '../../../../ui/web/audio-levels.ts';
import type { Tv } from '../../../quiz/web/screen/scene.ts';
import { playExplosion, playSplash, playWhoosh } from '../../../ships/web/sea/sounds.ts';
import type { PartyFamSound } from '../../common/events.ts';
import { hush, partyNow } from './party.ts';

const FLIGHT_MS = 130;

const partyFamSounds = new Map<PartyFamSound, HTMLAudioElement>();

function updatePartyFamSoundVolumes({ sound }: Tv) {
  for (const [name, player] of partyFamSounds) {
    // At a games volume of 0.5, the jingle is set to 0.225 and the other clips to 0.425.
    player.volume = clampDigitalOutputLinear((name === 'jingle' ? 0.45 : 0.85) * sound.gamesVolume);
  }
}

export function stopPartyCompetingAudioForFinal(tv: Tv): void {
  hush(tv);
  for (const [name, player] of partyFamSounds) if (name !== 'outro') player.pause();
}

export const stopOutro = (): void => partyFamSounds.get('outro')?.pause();

function playPartyFamSound(name: PartyFamSound, tv: Tv) {
  const fanfare = partyFamSounds.get('win_round');
  // Punkty przyznane przy zamykaniu pytania mają swoją fanfarę, a następne pytanie nie ma jeszcze dżingla.
  if (name === 'jingle' && fanfare?.paused === false) {
    // The award is checked when the fanfare ends, not when the jingle is requested. A repeated
    // request replaces the handler, so the jingle starts once; pausing the fanfare fires no ended
    // event, so the jingle doesn't start then.
    fanfare.onended = () => void (partyNow().questionAwarded && playPartyFamSound(name, tv));
    return;
  }
  if (name === 'outro') stopPartyCompetingAudioForFinal(tv);
  const player =
    partyFamSounds.get(name) ?? document.body.appendChild(new Audio(`/familiada/sounds/${name}.mp3`));
  partyFamSounds.set(name, player);
  updatePartyFamSoundVolumes(tv);
  // Players are reused, so a repeated sound must be rewound to start from the beginning.
  player.currentTime = 0;
  // Drops a jingle still waiting from an earlier run of this clip.
  player.onended = null;
  // Przeglądarka, której nikt nie dotknął, odmawia; gra toczy się wtedy po cichu.
  player.play().catch(() => undefined);
}

export function playPartySounds(tv: Tv): void {
  const { connection, sound } = tv;
  sound.onVolume(() => updatePartyFamSoundVolumes(tv));
  connection.on('party_fam_sound', (name) => playPartyFamSound(name, tv));
  connection.on('party_quiz_sound', (name) => sound.playSFX(name || 'correct_answer'));
  connection.on('party_ships_sound', ({ type }) => {
    playWhoosh(sound.gamesVolume);
    // The splash or explosion follows the whoosh by 130 ms, and the last argument hands it the
    // volume from the moment of the shot.
    setTimeout(type === 'hit' ? playExplosion : playSplash, FLIGHT_MS, sound.gamesVolume);
  });
}
