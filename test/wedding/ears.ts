/*
 * Lets a test ask what the television is playing and whether it is recording. A script injected
 * into every frame wraps media playback, audio graph connections and microphone access, and
 * remembers each object that passes through. heardHere then filters those objects down to the ones
 * active at this moment, and heardOn gathers the answers by view from the top page.
 */
import type { Page } from 'playwright-core';

declare global {
  interface Window {
    heardHere?(): string[];
  }
}

/** Biegnie w każdej ramce przed jej skryptami: odtwarzacza spoza strony ani mikrofonu nie da się potem odszukać. */
function listenInPage() {
  // A set, because the same element may be started many times and should be listed once.
  const players = new Set<HTMLMediaElement>();
  const speakers = new Map<BaseAudioContext, AnalyserNode>();
  const microphones: MediaStreamTrack[] = [];

  const { play } = HTMLMediaElement.prototype;
  HTMLMediaElement.prototype.play = function () {
    players.add(this);
    return play.call(this);
  };
  const connect: (this: AudioNode, to: AudioNode) => AudioNode = AudioNode.prototype.connect;
  Object.assign(AudioNode.prototype, {
    connect(this: AudioNode, ...to: [AudioNode]) {
      // Whatever connects to the speakers is also fed to an analyser, one per context, and the
      // real connection follows unchanged. Offline contexts are left out, since they render to a
      // buffer and make no sound.
      if (to[0] instanceof AudioDestinationNode && this.context instanceof AudioContext) {
        const speaker = speakers.get(this.context) ?? this.context.createAnalyser();
        speakers.set(this.context, speaker);
        connect.call(this, speaker);
      }
      return connect.apply(this, to);
    },
  });
  const { mediaDevices } = navigator;
  // Browsers hide mediaDevices on insecure pages; open is then undefined and nothing is wrapped.
  const open = mediaDevices?.getUserMedia.bind(mediaDevices);
  if (open) {
    mediaDevices.getUserMedia = async (wanted) => {
      const stream = await open(wanted);
      microphones.push(...stream.getAudioTracks());
      return stream;
    };
  }

  function isLoud(speaker: AnalyserNode) {
    const samples = new Float32Array(speaker.fftSize);
    speaker.getFloatTimeDomainData(samples);
    // A running context with silent output does not count: at least one sample must exceed 0.001
    // in either direction.
    return speaker.context.state === 'running' && samples.some((sample) => Math.abs(sample) > 0.001);
  }
  // Paused, muted and zero-volume players are dropped. The greedy pattern strips everything up to
  // the last slash, so /sounds/intro.mp3 is reported as intro.mp3.
  window.heardHere = () => [
    ...[...players]
      .filter(({ paused, muted, volume, src }) => !paused && !muted && volume > 0 && !src.startsWith('data:'))
      .map(({ src }) => src.replace(/^.*\//, '')),
    ...[...speakers.values()].filter(isLoud).map(() => 'syntezator'),
    ...microphones.filter(({ readyState }) => readyState === 'live').map(() => 'mikrofon'),
  ];
}

/** Działa od następnego wczytania strony. */
export const giveEars = (tv: Page) => tv.addInitScript(listenInPage);

/** Co gra i co słucha na telewizorze, pod nazwą widoku, z którego ramki. */
export const heardOn = (tv: Page): Promise<Record<string, string[]>> =>
  tv.evaluate(() => {
    // Sounds from nested frames are credited to the outermost one. A frame whose document cannot
    // be reached contributes an empty list.
    const inFrame = ({ contentDocument: page }: HTMLIFrameElement): string[] => [
      ...(page?.defaultView?.heardHere?.() ?? []),
      ...[...(page?.querySelectorAll('iframe') ?? [])].flatMap(inFrame),
    ];
    const frames = [...document.querySelectorAll('iframe')];
    const all = frames.map((frame) => [frame.id.replace('iframe-', ''), inFrame(frame)] as const);
    // Silent views are left out completely, so a caller looking up a view has to expect undefined.
    return Object.fromEntries(all.filter(([, heard]) => heard.length > 0));
  });
