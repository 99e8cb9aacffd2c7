/**
 * Routes the sound of audio and video elements to the real device behind the default output. A
 * lookup stores the device id in `sink`, which is then applied to elements in the document, to
 * ones added later and, through a replaced `play`, to any element just before it starts. A device
 * change repeats the lookup, and a global flag keeps the installation to one per page.
 */
declare global {
  var __tramvelaSinkInstalled: boolean | undefined;
}

/**
 * Na głośniku Bluetooth „domyślne" wyjście bywa nieme: każdy element z dźwiękiem dostaje to urządzenie,
 * które naprawdę za nim stoi. Web Audio zostaje w spokoju, bo analiza mikrofonu nie może iść na głośniki.
 */
export function installTramvelaOutputSink() {
  if (globalThis.__tramvelaSinkInstalled) return;
  globalThis.__tramvelaSinkInstalled = true;

  const devices = navigator.mediaDevices as MediaDevices | undefined;
  let sink = '';
  let sinkLabel = '';
  let lookup: Promise<string> | null = null;

  const needsSink = (media: HTMLMediaElement) =>
    Boolean(sink) && typeof media.setSinkId === 'function' && media.sinkId !== sink;
  const apply = async (media: HTMLMediaElement) => {
    // A refused device is ignored, so playback still starts on the output the element had.
    if (needsSink(media)) await media.setSinkId(sink).catch(() => {});
  };
  const applyToAll = () => {
    for (const media of document.querySelectorAll<HTMLMediaElement>('audio, video')) void apply(media);
  };

  // The original is kept before the replacement, which would otherwise call itself forever.
  const play = HTMLMediaElement.prototype.play;
  HTMLMediaElement.prototype.play = function (this: HTMLMediaElement, ...args) {
    return needsSink(this) ? apply(this).then(() => play.apply(this, args)) : play.apply(this, args);
  };

  async function findOutput(): Promise<string> {
    const outputs = ((await devices?.enumerateDevices?.()) ?? []).filter(
      ({ kind }) => kind === 'audiooutput',
    );
    // The default entry shares its `groupId` with the real device: if `default` and `abc` are both
    // in group `g1`, the result is `abc`.
    const group = outputs.find(({ deviceId }) => deviceId === 'default')?.groupId;
    const real = outputs.find(
      ({ deviceId, groupId }) =>
        group && groupId === group && !['', 'default', 'communications'].includes(deviceId),
    );
    if (real) sinkLabel = real.label;
    return real?.deviceId ?? '';
  }

  function refresh(): Promise<string> {
    // Calls made during a running lookup share its promise.
    lookup ??= findOutput()
      .catch(() => '')
      .then((found) => {
        lookup = null;
        // An empty result keeps the previous device.
        if (found && found !== sink) {
          sink = found;
          console.log(`[Tramvela] wyjście audio: ${sinkLabel || sink.slice(0, 12)}`);
        }
        applyToAll();
        return sink;
      });
    return lookup;
  }

  function watchDocument() {
    new MutationObserver(applyToAll).observe(document.documentElement, { childList: true, subtree: true });
    applyToAll();
  }

  devices?.addEventListener?.('devicechange', () => void refresh());
  // A preload can run before the root element exists, and there is nothing to observe until then.
  if (document.documentElement) watchDocument();
  else addEventListener('DOMContentLoaded', watchDocument, { once: true });
  void refresh();
}
