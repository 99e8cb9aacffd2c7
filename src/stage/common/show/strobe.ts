/**
 * Finds beats in the bass levels and turns them into a brightness factor for the strobe. A
 * detector remembers the last beat, the last music and the previous bass, so it needs one call per
 * frame with a clock that does not run backwards. flashFactor is stateless and takes the beat as
 * an argument.
 */
export interface BassLevels {
  bass: number;
  bass_att: number;
}

/** Niższy poziom kanału to jeszcze otwarta przesłona. */
export const STROBE_FROM = 8;

export function createBeatDetector() {
  let lastBeatAt = 0;
  let lastMusicAt = 0;
  let previousBass = 1;
  return {
    detectMilkdropBeat({ bass, bass_att }: BassLevels, now: number): boolean {
      // Three seconds without either level above 0.55 count as silence, and no beat is reported
      // then.
      if (bass > 0.55 || bass_att > 0.55) lastMusicAt = now;
      const ready = now - lastMusicAt < 3000 && now - lastBeatAt >= 300;
      const spike = bass > 1.16 && bass - previousBass > 0.04;
      const punch = bass > 1.06 * bass_att && bass > 1.08;
      // This must follow the spike test, which compares with the bass of the previous call; any
      // earlier and the difference would be zero.
      previousBass = bass;
      const beat = ready && (spike || punch);
      if (beat) lastBeatAt = now;
      return beat;
    },
    rest() {
      // Only the bass memory is reset; the 300 ms gap since the last beat still applies.
      previousBass = 1;
    },
  };
}

/** Jasność obrazu: błysk w klatce uderzenia, półmrok między nimi. */
export function flashFactor(shutter: number, beat: boolean, bass: number): number {
  if (shutter < STROBE_FROM) return 1;
  const strength = shutter / 255;
  // With shutter 255 the picture drops to 0.15 between beats, so the floor of 0.12 holds only for
  // levels above that range.
  return beat ? 1 + strength * (1.8 + Math.max(0, (bass - 1) * 0.5)) : Math.max(0.12, 1 - 0.85 * strength);
}
