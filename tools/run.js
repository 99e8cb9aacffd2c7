import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build, install, requireNode, root } from './build.js';

requireNode();
install();
build();

// Używanie programu nie może zmieniać jego własnego folderu.
process.env.TRAMVELA_APP_PATH ||= root;
if (process.argv[2] === 'server') process.env.TRAMVELA_NO_BROWSER ||= '1';
await import(pathToFileURL(join(root, 'build', 'server', 'main.js')).href);
