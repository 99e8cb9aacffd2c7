import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { fileURLToPath, pathToFileURL } from 'node:url';

// Zwykły JavaScript, bo działa także w świeżym klonie, zanim jest czym czytać TypeScript.

export const root = dirname(dirname(fileURLToPath(import.meta.url)));

const libraries = join(root, 'node_modules');
/** npm potrafi skończyć bez błędu i bez bibliotek; ten plik zapisuje na samym końcu. */
const wholeLibraries = join(libraries, '.package-lock.json');
const installedStamp = join(libraries, '.zainstalowano');
const oldLibraries = join(root, 'build', 'stare-biblioteki');
const builtStamp = join(root, 'build', '.zbudowano');
const turn = join(root, 'build', '.kolejka');
/** Po tylu sekundach bez znaku życia nawet żywy numer procesu należy już do kogoś innego. */
const SILENT_S = 60;

export function requireNode() {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
  // W pominiętych wersjach nie działa Vite.
  if (major > 22 || (major === 22 && minor >= 12) || (major === 20 && minor >= 19)) return;
  console.error(`❌ Potrzebny jest Node 20.19, 22.12 albo nowszy, a tu jest ${process.versions.node}.`);
  console.error('   Zainstaluj nowy ze strony nodejs.org i uruchom program jeszcze raz.');
  process.exit(1);
}

const read = (path) => (existsSync(path) ? readFileSync(path, 'utf8') : '');
const remove = (path) => rmSync(path, { recursive: true, force: true, maxRetries: 10 });

/** Windows nie przeniesie folderu, dopóki skaner wirusów czyta w nim choć jeden plik. */
function move(from, to) {
  for (const giveUpAt = Date.now() + 5000; ; ) {
    try {
      return renameSync(from, to);
    } catch (error) {
      if (!['EPERM', 'EACCES', 'EBUSY'].includes(error.code) || Date.now() > giveUpAt) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 100);
    }
  }
}

/** Drugi start w tym samym folderze czeka, aż pierwszy skończy: pisaliby po tych samych plikach. */
async function inTurn(work) {
  try {
    mkdirSync(dirname(turn), { recursive: true });
    while (!takeTurn()) await pause(200);
  } catch ({ code }) {
    const reason =
      code === 'ENOSPC' ? 'na dysku nie ma miejsca' : `nie może pisać w swoim folderze (${code})`;
    console.error(`❌ Program się nie zaktualizował: ${reason}.`);
    return false;
  }
  const alive = setInterval(() => utimesSync(turn, new Date(), new Date()), 1000);
  try {
    return await work();
  } finally {
    clearInterval(alive);
    remove(turn);
  }
}

function takeTurn() {
  try {
    writeFileSync(turn, `${process.pid}`, { flag: 'wx' });
    return true;
  } catch (error) {
    const taken = error.code === 'EEXIST';
    // Na pełnym dysku plik powstaje pusty i następny start czekałby na nikogo.
    if (!taken) {
      remove(turn);
      throw error;
    }
    if (isAbandoned(turn)) removeAbandoned();
    return false;
  }
}

/** Inny start mógł go tymczasem usunąć i sam zająć kolejkę, więc liczy się to, co naprawdę zeszło z miejsca. */
function removeAbandoned() {
  const aside = `${turn}-${process.pid}`;
  try {
    move(turn, aside);
  } catch (error) {
    if (error.code === 'ENOENT') return;
    throw error;
  }
  if (isAbandoned(aside)) remove(aside);
  else move(aside, turn);
}

/** Kto pracował, mógł zostać zabity w połowie. */
function isAbandoned(path) {
  const stats = statSync(path, { throwIfNoEntry: false });
  if (!stats) return false;
  if (Date.now() - stats.mtimeMs > SILENT_S * 1000) return true;
  const owner = Number(read(path));
  // Plik powstaje chwilę przed swoją treścią.
  if (!owner) return false;
  try {
    process.kill(owner, 0);
    return false;
  } catch (error) {
    return error.code === 'ESRCH';
  }
}

/** Kropki mówią, że praca trwa. Zwraca, czemu się nie udała; pusty tekst znaczy, że się udała. */
async function announced(title, work) {
  process.stdout.write(title);
  const dots = setInterval(() => process.stdout.write('.'), 1000);
  try {
    return await work();
  } catch (error) {
    return error.message;
  } finally {
    clearInterval(dots);
    process.stdout.write('\n');
  }
}

function run(command, args, { shell = false, longestMs } = {}) {
  return new Promise((done) => {
    const child = spawn(command, args, { cwd: root, shell, stdio: ['ignore', 'pipe', 'pipe'] });
    const streams = [child.stdout, child.stderr];
    let output = '';
    const add = (text) => {
      output += text;
    };
    for (const stream of streams) stream.setEncoding('utf8').on('data', add);
    child.on('error', ({ message }) => add(message));
    const late =
      longestMs &&
      setTimeout(() => {
        add('ETIMEDOUT');
        // Ginie tylko powłoka. To, co uruchomiła, skończy się samo, a bez strumieni nikt na to nie czeka.
        for (const stream of streams) stream.destroy();
        child.kill();
      }, longestMs);
    child.on('close', (code) => {
      clearTimeout(late);
      const ok = code === 0;
      done({ ok, output: output.trim() || (ok ? '' : `${command} skończył z kodem ${code}.`) });
    });
  });
}

const npm = (command, longestMs) =>
  run(`npm ${command} --loglevel=error --no-update-notifier`, [], { shell: true, longestMs });

/** Bez internetu `npm ci` ponawia próby przez kilka minut. */
async function isOnline() {
  const { ok, output } = await npm('ping --fetch-retries=0', 20_000);
  return ok || !/\b(ENOTFOUND|EAI_AGAIN|ECONN\w+|E\w+UNREACH|ETIMEDOUT)\b/.test(output);
}

/** Czego potrzebuje program, niezależnie od jego numeru wersji i od końców wierszy w pliku. */
function neededLibraries() {
  const { '': _program, ...packages } = JSON.parse(read(join(root, 'package-lock.json'))).packages;
  const hash = createHash('sha1').update(JSON.stringify(packages)).digest('hex');
  return `${hash} ${process.platform} ${process.arch}`;
}

const isInstalled = () => read(installedStamp) === neededLibraries();

/** Fałsz: nie udało się, ale biblioteki, które były, wróciły na miejsce. */
export const install = async () => isInstalled() || inTurn(installNow);

async function installNow() {
  if (isInstalled()) return true;
  const problem = await announced('📦 Pobieram biblioteki z internetu, to potrwa około minuty', async () => {
    // Po przerwanej próbie całe biblioteki leżą odłożone, a na ich miejscu jest połowa nowych.
    if (existsSync(libraries) && (existsSync(installedStamp) || !existsSync(oldLibraries))) {
      remove(oldLibraries);
      move(libraries, oldLibraries);
    }
    const reason = await download();
    if (!reason) {
      writeFileSync(installedStamp, neededLibraries());
      remove(oldLibraries);
    } else if (existsSync(oldLibraries)) {
      remove(libraries);
      move(oldLibraries, libraries);
    }
    return reason;
  });
  if (!problem) return true;
  console.error(`❌ Biblioteki się nie zainstalowały: ${problem}`);
  console.error('   Połącz komputer z internetem i uruchom program jeszcze raz.');
  return false;
}

async function download() {
  let problem = '';
  // Za drugim razem bez pamięci podręcznej, bo to ona bywa winna.
  for (const cache of ['--prefer-offline', '--prefer-online']) {
    const online = await isOnline();
    const mode = online ? cache : '--offline';
    const { ok, output } = await npm(`ci --include=dev --no-audit --no-fund ${mode}`);
    if (ok && existsSync(wholeLibraries)) return '';
    if (!online) return 'nie ma internetu.';
    problem = output || 'npm skończył przed czasem.';
  }
  return problem;
}

/** Biblioteki, z których nie da się zbudować programu, następny start pobierze od nowa. */
export const forgetLibraries = () => remove(installedStamp);

/** Czy jest co uruchomić, gdy nowej wersji brakuje bibliotek, a impreza trwa. */
export const hasPreviousVersion = () => existsSync(builtStamp) && existsSync(wholeLibraries);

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

const SOURCES = [
  'src',
  'package-lock.json',
  'vite.config.ts',
  'vite.server.config.ts',
  'vite.standalone.config.ts',
  'tsconfig.base.json',
];

const isBuilt = (sources = fingerprint(SOURCES)) => read(builtStamp) === sources;

export const build = async () => isBuilt() || inTurn(buildNow);

async function buildNow() {
  const sources = fingerprint(SOURCES);
  if (isBuilt(sources)) return true;
  const problem = await announced('🔨 Buduję program', async () => {
    remove(builtStamp);
    // Strony powstają obok i dopiero gotowe zajmują miejsce poprzednich: serwer może właśnie z nich czytać.
    const fresh = join(root, 'build', 'nowe-strony');
    const old = join(root, 'build', 'stare-strony');
    for (const leftover of [fresh, old]) remove(leftover);
    const vite = join(libraries, 'vite', 'bin', 'vite.js');
    for (const options of [
      ['-c', 'vite.server.config.ts'],
      ['--outDir', fresh],
      ['--outDir', fresh, '-c', 'vite.standalone.config.ts'],
    ]) {
      const { ok, output } = await run(process.execPath, [vite, 'build', '--logLevel', 'warn', ...options]);
      if (!ok) return output;
      if (output) console.warn(`\n${output}`);
    }
    const pages = join(root, 'build', 'pages');
    if (existsSync(pages)) move(pages, old);
    move(fresh, pages);
    remove(old);
    writeFileSync(builtStamp, sources);
    return '';
  });
  if (problem) console.error(`❌ Program się nie zbudował: ${problem}`);
  return !problem;
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) {
  requireNode();
  process.exitCode = (await install()) && (await build()) ? 0 : 1;
}
