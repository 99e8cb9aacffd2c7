import { Socket } from 'node:net';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { root } from './build.js';

// Potoki do procesu startowego; `run.js` mówi, po co.
for (const [fd, name] of [
  [4, 'stdout'],
  [5, 'stderr'],
]) {
  Object.defineProperty(process, name, { value: new Socket({ fd, readable: false, writable: true }) });
}

// Program, który przeżyłby zabity proces startowy, trzymałby port 3000.
process.once('disconnect', () => process.emit('SIGTERM') || process.exit(1));
process.channel?.unref();

// Używanie programu nie może zmieniać jego własnego folderu.
process.env.TRAMVELA_APP_PATH ||= root;
const serverAlone = process.argv[2] === 'server';
if (serverAlone) process.env.TRAMVELA_NO_BROWSER ||= '1';
await import(pathToFileURL(join(root, 'build', 'server', serverAlone ? 'main.js' : 'desktop/main.js')).href);
