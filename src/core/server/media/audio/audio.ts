/*
 * Assembles the audio services around one `AudioPlaces` and one `Ffmpeg`, and hands them out as a
 * single object whose type is inferred from it.
 */
import type { Core } from '../../core.ts';
import { createMediaAliases } from '../media-aliases.ts';
import { createAudioPlaces } from './audio-places.ts';
import { conversionRoutes } from './conversion.ts';
import { createFfmpeg } from './ffmpeg.ts';
import { createLoudness } from './loudness.ts';
import { createNormalisationQueue } from './normalisation-queue.ts';

/** Wszystko, czego gry muzyczne potrzebują, żeby znaleźć, zmierzyć i wyrównać utwór. */
export function createAudio(core: Pick<Core, 'places' | 'onClose'>) {
  const places = createAudioPlaces(core);
  // Loudness, normalisation and conversion must receive this same instance; separate ones would
  // not share whatever state it keeps.
  const ffmpeg = createFfmpeg(core);
  return {
    places,
    aliases: createMediaAliases(),
    loudness: createLoudness(ffmpeg),
    normalisation: createNormalisationQueue(core, places, ffmpeg),
    conversion: conversionRoutes(ffmpeg),
  };
}
export type Audio = ReturnType<typeof createAudio>;
