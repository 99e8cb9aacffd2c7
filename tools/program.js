import { join } from 'node:path';
import { Writable } from 'node:stream';
import { pathToFileURL } from 'node:url';
import { root } from './build.js';

// Wydruk idzie przez proces startowy; `run.js` mówi, po co. Wysłane wiersze dochodzą też tuż przed końcem,
// a błąd znaczy, że nie ma już komu ich pokazać.
for (const name of ['stdout', 'stderr']) {
  const write = (text, _encoding, done) => {
    process.send([name, String(text)], () => {});
    done();
  };
  Object.defineProperty(process, name, { value: new Writable({ decodeStrings: false, write }) });
}

// Program, który przeżyłby zabity proces startowy, trzymałby port 3000.
process.once('disconnect', () => process.emit('SIGTERM') || process.exit(1));
process.channel?.unref();

// Używanie programu nie może zmieniać jego własnego folderu.
process.env.TRAMVELA_APP_PATH ||= root;
const serverAlone = process.argv[2] === 'server';
if (serverAlone) process.env.TRAMVELA_NO_BROWSER ||= '1';
await import(pathToFileURL(join(root, 'build', 'server', serverAlone ? 'main.js' : 'desktop/main.js')).href);
