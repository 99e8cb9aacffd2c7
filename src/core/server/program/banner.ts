/*
 * Composes the text shown in the terminal once the server is ready: its network address, the pages
 * under it, the quiz folder and, when only localhost was found, a warning that phones will not
 * connect. It just returns the string, and printing is left to the caller.
 */
import type { Network } from '../network/network.ts';
import type { Places } from '../storage/places.ts';

const PAGES: readonly (readonly [icon: string, label: string, address: string])[] = [
  ['🏠', 'Start:', '/start.html'],
  ['🧑‍💼', 'Admin:', '/admin.html'],
  ['📺', 'Ekran TV:', '/Screen.html'],
  ['✏️', 'Edytor:', '/editor.html'],
  ['📱', 'Gracze:', '/gra'],
  ['🎛️', 'Ovra Sampler:', '/ovra-sampler.html'],
  ['🎤', 'Vavedor Erera:', '/razaviv-izora.html'],
  ['🎙️', 'Deziz oruduzi:', '/deziz-oruduzi.html'],
  ['🎵', 'Kolvator:', '/kolvator.html'],
];

const RULE = '═'.repeat(51);
const THIN_RULE = '─'.repeat(49);

/** To, co widzi w terminalu ktoś, kto właśnie uruchomił program. */
export function readyBanner(network: Network, places: Places): string {
  const origin = `http://${network.ip}:${network.port}`;
  // Padding to 15 characters lines the addresses up. The longest label here has 14, so a label of
  // 15 or more would touch its address.
  const pages = PAGES.map(([icon, label, address]) => `${icon} ${label.padEnd(15)}${origin}${address}`);
  const alone =
    network.ip === 'localhost'
      ? [
          RULE,
          '⚠️  UWAGA: Wykryto tylko localhost!',
          'Telefon nie będzie mógł się połączyć.',
          'Upewnij się że komputer i telefon są w tej samej sieci WiFi.',
        ]
      : [];
  const lines = [
    `🚀 ${RULE}`,
    'Tramvela Quiz - System Quizowy',
    RULE,
    `🌐 Sieć lokalna: ${origin}`,
    THIN_RULE,
    ...pages,
    THIN_RULE,
    `📂 Katalog quizzes: ${places.quizzesDir}`,
    ...alone,
    RULE,
  ];
  // The empty strings at both ends become line breaks that separate the banner from its
  // surroundings.
  return ['', ...lines.map((line) => `   ${line}`), ''].join('\n');
}
