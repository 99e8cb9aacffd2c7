import { createHash } from 'node:crypto';
import { mkdirSync, rmSync } from 'node:fs';
import { connect, createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** Tyle mieści nazwa gniazda na macOS. */
const LONGEST = 100;

function socketPath(userDataDir: string): string {
  const mark = createHash('sha1').update(userDataDir).digest('hex').slice(0, 12);
  if (process.platform === 'win32') return `\\\\.\\pipe\\tramvela-${mark}`;
  const near = join(userDataDir, 'program.sock');
  return Buffer.byteLength(near) < LONGEST ? near : join(tmpdir(), `tramvela-${mark}.sock`);
}

/**
 * Jedna kopia na folder danych: pierwsza słucha, a następna oddaje jej `greeting` i dostaje fałsz.
 * Gniazdo po kopii, która padła, nikogo nie blokuje.
 */
export async function takeInstanceLock(
  userDataDir: string,
  greeting: unknown,
  greeted: (greeting: unknown) => void,
): Promise<boolean> {
  const path = socketPath(userDataDir);
  mkdirSync(userDataDir, { recursive: true });
  for (let attempt = 0; attempt < 5; attempt++) {
    const server = await listen(path, greeted);
    if (!server) {
      if (await greetFirst(path, greeting)) return false;
      if (process.platform !== 'win32') rmSync(path, { force: true });
      continue;
    }
    server.unref();
    process.once('exit', () => {
      if (process.platform !== 'win32') rmSync(path, { force: true });
    });
    return true;
  }
  throw new Error(`Nie można założyć ${path}`);
}

function greetFirst(path: string, greeting: unknown): Promise<boolean> {
  return new Promise((done) => {
    const socket = connect(path);
    socket.on('connect', () => socket.end(JSON.stringify(greeting)));
    socket.on('error', () => done(false));
    // Pierwsza kopia potwierdza zamknięciem; zajęta też jest pierwszą kopią.
    socket.on('close', (failed) => done(!failed));
    socket.setTimeout(5000, () => done(true));
    socket.resume();
  });
}

function listen(path: string, greeted: (greeting: unknown) => void): Promise<Server | null> {
  return new Promise((done) => {
    const server = createServer({ allowHalfOpen: true }, (socket) => {
      let text = '';
      socket.setEncoding('utf8');
      socket.on('error', () => {});
      socket.on('data', (chunk: string) => {
        text += chunk;
        if (text.length > 20_000) socket.destroy();
      });
      socket.on('end', () => {
        socket.end();
        try {
          greeted(JSON.parse(text));
        } catch {
          // Ktoś tylko sprawdzał, czy program działa.
        }
      });
    });
    server.on('error', () => done(null));
    server.listen(path, () => done(server));
  });
}
