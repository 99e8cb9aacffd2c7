import { Worker } from 'node:worker_threads';

export interface Watchdog {
  /** Serwer żyje; `latest` to jego ostatnie zdarzenia, na wypadek gdyby zaraz zamilkł. */
  beat(latest: string): void;
  stop(): void;
}

interface Orders {
  logFile: string;
  heartbeat: Int32Array;
  checkEveryMs: number;
  silenceMs: number;
}

/**
 * Praca wątku, który działa także wtedy, gdy serwer stoi. Wątek dostaje ją jako tekst, bo tak rusza
 * i ze źródeł, i z gotowego programu; dlatego nie może sięgać do niczego spoza siebie.
 */
function watch(): void {
  const { appendFileSync } = process.getBuiltinModule('node:fs');
  const { execFile } = process.getBuiltinModule('node:child_process');
  const { parentPort, workerData } = process.getBuiltinModule('node:worker_threads');
  const { logFile, heartbeat, checkEveryMs, silenceMs } = workerData as Orders;

  let latest = '';
  let lastBeat = Atomics.load(heartbeat, 0);
  let lastBeatAt = performance.now();
  let reported = false;

  const write = (text: string) => {
    try {
      appendFileSync(logFile, `${new Date().toISOString()} ${text}\n`);
    } catch {
      // Brak miejsca na dysku nie może zatrzymać strażnika.
    }
  };

  const saveStacks = () => {
    const file = logFile.replace(/\.log$/, `-stos-${Date.now()}.txt`);
    execFile('/usr/bin/sample', [String(process.pid), '3', '-file', file], () =>
      write(`stos zapisany: ${file}`),
    );
  };

  parentPort?.on('message', (text: string) => {
    latest = text;
  });

  setInterval(() => {
    const beat = Atomics.load(heartbeat, 0);
    const silence = performance.now() - lastBeatAt;
    if (beat !== lastBeat) {
      if (reported) write(`ODWIESZONY po ${Math.round(silence / 1000)} s`);
      lastBeat = beat;
      lastBeatAt = performance.now();
      reported = false;
    } else if (!reported && silence > silenceMs) {
      reported = true;
      write(`ZAWIESZONY: serwer nie odpowiada od ${silenceMs / 1000} s. Ostatnie: ${latest}`);
      if (process.platform === 'darwin') saveStacks();
    }
  }, checkEveryMs);
}

export function startWatchdog(
  logFile: string,
  onUnavailable: (error: Error) => void,
  { checkEveryMs, silenceMs } = { checkEveryMs: 1000, silenceMs: 4000 },
): Watchdog {
  const heartbeat = new Int32Array(new SharedArrayBuffer(8));
  const orders: Orders = { logFile, heartbeat, checkEveryMs, silenceMs };
  let thread: Worker;
  try {
    thread = new Worker(`(${watch})()`, { eval: true, workerData: orders });
  } catch (error) {
    onUnavailable(error as Error);
    return { beat() {}, stop() {} };
  }
  thread.on('error', onUnavailable);
  thread.unref();

  let sent = '';
  return {
    beat(latest) {
      Atomics.add(heartbeat, 0, 1);
      if (latest === sent) return;
      sent = latest;
      thread.postMessage(latest);
    },
    stop: () => void thread.terminate(),
  };
}
