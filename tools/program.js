import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { root } from './build.js';

// Program, który przeżyłby zabity proces startowy, trzymałby port 3000.
process.once('disconnect', () => process.kill(process.pid, 'SIGTERM'));
process.channel?.unref();

// Używanie programu nie może zmieniać jego własnego folderu.
process.env.TRAMVELA_APP_PATH ||= root;
const serverAlone = process.argv[2] === 'server';
if (serverAlone) process.env.TRAMVELA_NO_BROWSER ||= '1';
await import(pathToFileURL(join(root, 'build', 'server', serverAlone ? 'main.js' : 'desktop/main.js')).href);
