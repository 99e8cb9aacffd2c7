/*
 * Decides at start-up whether the game server can have its port. Each pass probes the port: if it
 * is free or held by the same version, the matter is settled; otherwise the owning process is
 * looked up and the host is asked. After an attempt to end the owner, or a plain retry, the loop
 * probes afresh, so the next step rests on the port's present state and not on what the box said.
 */
import { get, type IncomingMessage } from 'node:http';
import { createServer } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import { readRecord } from '../../core/common/read.ts';
import type { Shell } from '../shell.ts';
import type { HostWindows } from '../windows/host-windows.ts';
import { findPort3000Owner, type PortOwner } from './port-owner.ts';

export type PortDecision = 'free' | 'attach' | 'quit';

/**
 * `tramvela` is true only if a version came back; otherwise `version` is empty.
 */
export type PortProbe = { busy: false } | { busy: true; tramvela: boolean; version: string };

const MAX_PASSES = 20;
const LONGEST_REPLY = 4000;
/** Pod takimi nazwami działa serwer gry; nowszy Node na Linuksie przedstawia się wątkiem. */
const OUR_PROGRAMS = /tramvela|node|mainthread/i;

export async function probePort3000(port = 3000): Promise<PortProbe> {
  if (!(await isTaken(port))) return { busy: false };
  // Refused, timed-out and malformed answers all become an empty version.
  const version = await askVersion(port).catch(() => '');
  return { busy: true, tramvela: version !== '', version };
}

/** Inny błąd niż zajęty port zgłosi sam serwer, gdy ruszy. */
function isTaken(port: number): Promise<boolean> {
  return new Promise((done) => {
    const probe = createServer();
    probe.once('error', (error: NodeJS.ErrnoException) => done(error.code === 'EADDRINUSE'));
    // The probe is closed before the answer is given, or it would hold the port itself.
    probe.listen(port, '0.0.0.0', () => probe.close(() => done(false)));
  });
}

async function askVersion(port: number): Promise<string> {
  const reply = await new Promise<IncomingMessage>((done, failed) => {
    const call = get({ host: '127.0.0.1', port, path: '/api/version', agent: false, timeout: 2500 }, done);
    // The event only reports that the socket went idle; destroying the call is what makes the
    // promise reject.
    call.on('timeout', () => call.destroy(new Error('timeout')));
    call.on('error', failed);
  });
  let body = '';
  reply.setEncoding('utf8');
  for await (const part of reply) {
    body += part;
    // A steady drip of data does not trip the idle timeout, so the length is capped as well.
    if (body.length > LONGEST_REPLY) return '';
  }
  const version = readRecord(JSON.parse(body))?.version;
  return reply.statusCode === 200 && version ? String(version) : '';
}

/** Na porcie 3000 łączą się telefony, więc o zajęty port trzeba zapytać gospodarza. */
export async function resolvePortConflict(
  shell: Shell,
  windows: Pick<HostWindows, 'loadingWindow'>,
  port = 3000,
): Promise<PortDecision> {
  const { logToFile, runtime } = shell;
  for (let pass = 0; pass < MAX_PASSES; pass++) {
    const probe = await probePort3000(port);
    if (!probe.busy) return 'free';
    // Compared as exact text: with 1.8.7 here, a server at 1.8.5 or 1.9.0 leads to a question.
    if (probe.tramvela && probe.version === runtime.program.version) return 'attach';

    const found = await findPort3000Owner(port);
    // This process itself must not be offered for ending.
    const owner = found?.pid === process.pid ? null : found;
    logToFile(
      `⚠️ Port 3000 zajęty: tramvela=${probe.tramvela} wersja=${probe.version || '-'} ` +
        `proces=${owner ? `${owner.pid} ${owner.name}` : '?'}`,
    );
    windows.loadingWindow()?.hide();
    const answer = await askHost(shell, probe, owner);
    if (answer === 'quit') return 'quit';
    if (answer === 'end' && owner) await endOwner(owner, port, logToFile);
    windows.loadingWindow()?.show();
  }
  return 'quit';
}

async function askHost(
  { runtime, logFile }: Shell,
  { tramvela, version }: { tramvela: boolean; version: string },
  owner: PortOwner | null,
): Promise<'end' | 'again' | 'quit'> {
  const name = owner?.name.split(/[\\/]/).at(-1);
  const message = tramvela
    ? `Działa już inna wersja Tramvela Quiz (${version}).`
    : `Port 3000 zajmuje inny program${name ? `: ${name}` : ''}.`;
  const advice = tramvela
    ? `Ta wersja to ${runtime.program.version}. Dwie naraz nie mogą działać, bo obie używają portu 3000 (na nim łączą się telefony). Często to stara wersja po aktualizacji albo kopia „Beta” – zamknij ją (ikona w pasku menu / Docku → Zakończ).`
    : 'Tramvela Quiz potrzebuje portu 3000, bo na nim łączą się telefony gości. Zamknij ten program albo uruchom ponownie komputer.';
  // Ending is offered only for a process that was found and that either gave a version or has a
  // matching name; for others two buttons remain.
  const canEnd = owner && (tramvela || OUR_PROGRAMS.test(owner.name));
  // Result and label travel together because the positions shift: quitting is index 2 with the
  // first button present and 1 without it.
  const choices = [
    ...(canEnd ? [['end', 'Zamknij tamten i uruchom ten'] as const] : []),
    ['again', 'Spróbuj ponownie'] as const,
    ['quit', 'Zakończ'] as const,
  ];
  const chosen = await runtime.system.messageBox({
    kind: 'warning',
    title: 'Tramvela Quiz – port zajęty',
    message,
    detail: `${advice}\n\nLog startu: ${logFile}`,
    buttons: choices.map(([, label]) => label),
    defaultButton: 0,
    cancelButton: choices.length - 1,
  });
  return choices[chosen]?.[0] ?? 'quit';
}

/** Okienko mogło stać otwarte długo, a numer procesu dostaje potem kto inny. */
async function endOwner(owner: PortOwner, port: number, logToFile: Shell['logToFile']): Promise<void> {
  const now = await findPort3000Owner(port);
  // Both have to match, since a reused number may belong to a different program.
  if (now?.pid !== owner.pid || now.name !== owner.name) {
    logToFile(`⚠️ Port 3000 nie należy już do PID ${owner.pid} – niczego nie zamykam`);
    return;
  }
  try {
    process.kill(owner.pid, 'SIGTERM');
    logToFile(`🛑 Wysłano SIGTERM do PID ${owner.pid}`);
  } catch (error) {
    logToFile(`⚠️ Nie udało się zamknąć PID ${owner.pid}: ${(error as Error).message}`);
    return;
  }
  // Waits up to 20 times 300 ms, about 6 seconds. If the port is still taken then, the next pass
  // simply asks again.
  for (let attempt = 0; attempt < 20; attempt++) {
    await wait(300);
    if (!(await isTaken(port))) return;
  }
}
