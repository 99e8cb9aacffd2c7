import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';

// Zwykły JavaScript, bo działa także w świeżym klonie, zanim jest czym czytać TypeScript.

export const root = dirname(dirname(fileURLToPath(import.meta.url)));
const isWindows = process.platform === 'win32';

export function requireNode() {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
  if (major > 20 || (major === 20 && minor >= 19)) return;
  console.error(`❌ Potrzebny jest Node 20.19 albo nowszy, a tu jest ${process.versions.node}.`);
  process.exit(1);
}

/** Uruchamia polecenie i kończy wszystko, gdy się nie uda. */
export function must(command, args, what) {
  // Windows uruchamia to przez powłokę, która rozcięłaby ścieżkę ze spacją.
  const whole = (word) => (isWindows && word.includes(' ') ? `"${word}"` : word);
  const { status, error } = spawnSync(whole(command), args.map(whole), {
    cwd: root,
    stdio: 'inherit',
    shell: isWindows,
  });
  if (status === 0) return;
  console.error(`❌ ${what} nie udało się${error ? `: ${error.message}` : ''}.`);
  process.exit(status || 1);
}

const tool = (name) => join(root, 'node_modules', '.bin', name);

/** Jedno zdanie o tym, co leży w plikach; zmienia się z każdą ich zmianą. */
function fingerprint(paths) {
  const hash = createHash('sha1');
  const add = (path) => {
    const stats = statSync(path, { throwIfNoEntry: false });
    if (stats?.isDirectory()) for (const name of readdirSync(path).sort()) add(join(path, name));
    else hash.update(`${path}:${stats?.size}:${stats?.mtimeMs}\n`);
  };
  for (const path of paths) add(join(root, path));
  return hash.digest('hex');
}

function whenChanged(stampFile, mark, work) {
  const stamp = join(root, stampFile);
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === mark) return;
  work();
  mkdirSync(dirname(stamp), { recursive: true });
  writeFileSync(stamp, mark);
}

export function install() {
  const lock = createHash('sha1')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  whenChanged('node_modules/.zainstalowano', `${lock} ${process.versions.modules}`, () => {
    console.log('📦 Instaluję biblioteki…');
    must('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], 'Zainstalowanie bibliotek');
  });
}

export function build() {
  const sources = [
    'src',
    'package-lock.json',
    'vite.config.ts',
    'vite.server.config.ts',
    'vite.standalone.config.ts',
    'tsconfig.base.json',
  ];
  whenChanged('build/.zbudowano', fingerprint(sources), () => {
    console.log('🔨 Buduję program…');
    must(tool('vite'), ['build', '--logLevel', 'warn', '-c', 'vite.server.config.ts'], 'Zbudowanie serwera');
    // Strony powstają obok i dopiero gotowe zajmują miejsce poprzednich: serwer może właśnie z nich czytać.
    const fresh = join(root, 'build', `pages-${process.pid}`);
    const vite = (...options) =>
      must(tool('vite'), ['build', '--logLevel', 'warn', '--outDir', fresh, ...options], 'Zbudowanie stron');
    vite();
    vite('-c', 'vite.standalone.config.ts');
    const pages = join(root, 'build', 'pages');
    rmSync(`${fresh}-stare`, { recursive: true, force: true });
    if (existsSync(pages)) renameSync(pages, `${fresh}-stare`);
    renameSync(fresh, pages);
    rmSync(`${fresh}-stare`, { recursive: true, force: true });
  });
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) {
  requireNode();
  install();
  build();
}
