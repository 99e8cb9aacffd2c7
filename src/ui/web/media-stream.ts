/*
 * Stops every track of a stream; without one, does nothing.
 */
import { attempt } from './attempt.ts';

export function stopTracks(stream: MediaStream | undefined): void {
  for (const track of stream?.getTracks() ?? []) {
    track.onended = null;
    attempt(() => track.stop());
  }
}
