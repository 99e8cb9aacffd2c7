import { readdirSync, readFileSync } from 'node:fs';
import { join, posix } from 'node:path';
import { pathToFileURL } from 'node:url';
import { root } from './build.js';

// Kto kogo może importować. Ścieżki są liczone od `src/`.

/** Spisy zbierają strony wielu pokoi, więc jako jedyne sięgają do cudzego `web/`. */
const LISTS = [
  'host/web/phone/rooms.ts',
  'host/web/admin/question-kinds.ts',
  'games/quiz/web/screen/scenes.ts',
  'games/quiz/web/screen/question/panels.ts',
  'games/quiz/web/vote/views.ts',
];

/** Te pokoje rysują na cudzych stronach albo pokazują w sobie cudzą grę, więc biorą z `web/` tych sąsiadów. */
const BUILT_ON = {
  'games/ships': ['games/quiz', 'host'],
  'games/photo-voting': ['games/quiz', 'host'],
  'games/party-quiz': ['games/quiz', 'host', 'games/familiada', 'games/ships'],
};

const CORNERS = ['common', 'server', 'web'];

function placeOf(path) {
  const folders = path.split('/').slice(0, -1);
  const room = folders.slice(0, folders[0] === 'games' ? 2 : 1).join('/');
  // Poza kątami leży już tylko kod dla Node: wejścia serwera i program okienkowy.
  return { room, corner: folders.find((folder) => CORNERS.includes(folder)) ?? 'server' };
}

/** Dlaczego `from` nie może importować `to`; nic, gdy może. `typesOnly`: import znika przy budowie. */
export function whyNot(from, to, typesOnly = false) {
  if (to === 'sitemap.ts') return undefined;
  const here = placeOf(from);
  const there = placeOf(to);
  if (here.corner === 'common' && there.corner !== 'common') {
    return 'common/ działa i w Node, i w przeglądarce, więc importuje tylko common/';
  }
  if (there.corner !== 'common' && here.corner !== there.corner) {
    return 'server/ i web/ działają gdzie indziej; to, co wspólne, leży w common/';
  }
  if (here.room === there.room || here.room === '') return undefined;
  if (here.room === 'core') return 'core/ niesie wszystkie pokoje, więc nie zna żadnego';
  if (there.room === 'core') return undefined;
  if (here.room === 'ui') return 'ui/ służy wszystkim pokojom, więc zna tylko core/';
  if (there.room === 'ui' || there.corner === 'common') return undefined;
  if (there.room === '') {
    return here.room === 'desktop' ? undefined : 'to serwer wczytuje pokoje, nie pokój serwer';
  }
  if (there.corner === 'server') {
    return typesOnly
      ? undefined
      : 'serwer sąsiada przychodzi w argumencie z rooms.ts; stąd bierze się tylko jego typ';
  }
  if (LISTS.includes(from)) return undefined;
  if (BUILT_ON[here.room]?.includes(there.room)) return undefined;
  // Wpis do spisu musi znać jego kształt.
  if (typesOnly && LISTS.includes(to)) return undefined;
  return 'z sąsiada bierze się tylko common/; to, co rysują dwa pokoje, leży w ui/';
}

const IMPORT =
  /(?:\b(?:import|export)\s+(type\s)?[^;'"]*?\bfrom\s*|\bimport\s*\(?\s*|\bnew URL\(\s*|\b(?:src|href)=)["'](\.\.?\/[^"'?]+)/g;

/** Zakazane importy w treści pliku `from`, każdy z powodem. */
export function breaches(from, text) {
  return [...text.matchAll(IMPORT)].flatMap(([, type, address]) => {
    const to = posix.join(posix.dirname(from), address);
    const why = to.startsWith('../') ? undefined : whyNot(from, to, Boolean(type));
    return why ? [`src/${from} → src/${to}: ${why}`] : [];
  });
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) {
  const found = readdirSync(join(root, 'src'), { recursive: true })
    .map((file) => file.replaceAll('\\', '/'))
    .filter((file) => /\.(ts|css|html)$/.test(file) && !file.endsWith('.test.ts'))
    .flatMap((file) => breaches(file, readFileSync(join(root, 'src', file), 'utf8')));
  for (const breach of found) console.error(`❌ ${breach}`);
  if (found.length > 0) process.exit(1);
}
