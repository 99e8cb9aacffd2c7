import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { build, install, requireNode, root } from './build.js';

requireNode();
if (!(await install())) process.exit(1);
systemPrograms();
must('npm', ['run', '--silent', 'check'], 'Sprawdzenie typów i stylu');
if (!(await build())) process.exit(1);
must('npx', ['vitest', 'run', ...process.argv.slice(2)], 'Przejście testów');

/** Uruchamia polecenie i kończy wszystko, gdy się nie uda. */
function must(command, args, what) {
  const { status, error } = spawnSync(command, args, { cwd: root, stdio: 'inherit' });
  if (status === 0) return;
  console.error(`❌ ${what} nie udało się${error ? `: ${error.message}` : ''}.`);
  process.exit(status || 1);
}

/** Testy otwierają prawdziwą przeglądarkę, także na pulpicie z dwoma ekranami, i mierzą prawdziwy dźwięk. */
function systemPrograms() {
  const runs = (program, ...args) => spawnSync(program, args).status === 0;
  const has = (program) => runs('sh', '-c', `command -v ${program}`);
  const needed = {
    chromium: runs('chromium', '--version'),
    'chromium-headless-shell': runs('chromium-headless-shell', '--version'),
    'webkit2gtk-driver': has('WebKitWebDriver'),
    ffmpeg: runs('ffmpeg', '-version'),
    openssl: runs('openssl', 'version'),
    xvfb: has('Xvfb'),
    openbox: has('openbox'),
    'x11-xserver-utils': has('xrandr'),
    xdotool: has('xdotool'),
    wmctrl: has('wmctrl'),
    lsof: has('lsof'),
    procps: has('ps'),
    'fonts-noto-color-emoji': existsSync('/usr/share/fonts/truetype/noto/NotoColorEmoji.ttf'),
  };
  const missing = Object.keys(needed).filter((name) => !needed[name]);
  if (missing.length === 0) return;
  if (process.getuid?.() !== 0 || !existsSync('/etc/debian_version')) {
    console.error(
      `❌ Do testów brakuje w systemie: ${missing.join(', ')}. Zainstaluj je i uruchom testy ponownie.`,
    );
    process.exit(1);
  }
  console.log(`📦 Instaluję do testów: ${missing.join(', ')}…`);
  process.env.DEBIAN_FRONTEND = 'noninteractive';
  must('apt-get', ['update', '-qq'], 'Pobranie listy pakietów');
  must(
    'apt-get',
    ['install', '-qq', '-y', '--no-install-recommends', ...missing],
    'Zainstalowanie programów',
  );
}
