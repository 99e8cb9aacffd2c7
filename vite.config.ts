import { basename, resolve } from 'node:path';
import { build, defineConfig, type Plugin } from 'vite';
import { GUEST_PAGE_META } from './src/core/common/guest-page.ts';
import { guestPages, phonePanels, sitemap } from './src/sitemap.ts';

/** Każda strona trafia dokładnie pod adres, który ma w spisie, a nie tam, gdzie leży jej źródło. */
function pagesAtTheirAddresses(): Plugin {
  return {
    name: 'strony-pod-adresami',
    enforce: 'post',
    generateBundle(_options, bundle) {
      for (const [address, source] of Object.entries(sitemap)) {
        const page = bundle[source];
        if (page?.type !== 'asset') throw new Error(`Nie zbudowano strony ${source}`);
        this.emitFile({ type: 'asset', fileName: address.slice(1), source: page.source });
      }
      for (const source of Object.values(sitemap)) delete bundle[source];
    },
  };
}

/** Strona gościa zna swój adres ze spisu i przedstawia się nim serwerowi. */
function guestPagesNamed(): Plugin {
  return {
    name: 'strony-gosci',
    transformIndexHtml: (_html, { path }) =>
      Object.entries(guestPages)
        .filter(([, source]) => path === `/${source}`)
        .map(([content]) => ({ tag: 'meta', attrs: { name: GUEST_PAGE_META, content }, injectTo: 'head' })),
  };
}

const BROWSERS = ['chrome81', 'safari15'];

/** Skrypt, który strona ma w sobie jako tekst, więc musi być całością, bez importów. */
async function oneScript(source: string): Promise<string> {
  const entry = resolve(import.meta.dirname, source);
  const [built] = [
    await build({
      configFile: false,
      publicDir: false,
      logLevel: 'warn',
      build: { write: false, target: BROWSERS, lib: { entry, name: 'tramvela', formats: ['iife'] } },
    }),
  ].flat();
  if (!built || !('output' in built)) throw new Error(`Nie zbudowano skryptu ${source}`);
  return built.output[0].code;
}

/**
 * Strona, która urwała się przed końcem swojego pierwszego skryptu. Musi być krótki: działa już,
 * gdy dojdzie kilkaset bajtów.
 */
const TORN_HEAD =
  '{let n=0,d=document;setInterval(()=>{let l=d.documentElement.outerHTML.length;d.body||l>n?n=l:fetch("/api/ping").then(()=>location.reload(),()=>{})},5e3)}';

const STYLE_LINK = /<link rel="stylesheet"[^>]* href="\/(assets\/[^"]+)">/g;

/** Urwane łącze nie może zostawić gościa ani prowadzącego przed białą albo martwą stroną. */
function phonePagesSurviveBreaks(): Plugin {
  const script = oneScript('src/ui/web/page-start.ts');
  const sources = Object.values({ ...guestPages, ...phonePanels });
  return {
    name: 'telefony-na-slabym-laczu',
    enforce: 'post',
    async transformIndexHtml(_html, { path }) {
      if (!sources.includes(path.slice(1))) return [];
      return [
        { tag: 'script', children: TORN_HEAD, injectTo: 'head-prepend' },
        { tag: 'script', children: (await script).trim(), injectTo: 'head-prepend' },
        { tag: 'i', attrs: { id: 'page-end', hidden: true }, injectTo: 'body' },
      ];
    },
    // Styl w osobnym pliku, który nie dojedzie, zostawia biały ekran.
    generateBundle(_options, bundle) {
      for (const source of sources) {
        const page = bundle[source];
        if (page?.type !== 'asset') throw new Error(`Nie zbudowano strony ${source}`);
        page.source = String(page.source).replace(STYLE_LINK, (_link, file) => {
          const style = bundle[file];
          if (style?.type !== 'asset') throw new Error(`Nie zbudowano stylu ${file}`);
          return `<style>${String(style.source).trim()}</style>`;
        });
      }
    },
  };
}

/** Własne wczytywanie późnych modułów w miejscu tego, które dokłada Vite; nazwy wybiera Vite. */
function lateImportsSurviveBreaks(): Plugin {
  const own = JSON.stringify(resolve(import.meta.dirname, 'src/ui/web/late-import.ts'));
  const helper = `
    import { lateImport } from ${own};
    export const __vitePreload = lateImport;
    export const __vitePreloadThunk = (...late) => lateImport(...late).then((pick) => pick && pick());`;
  return {
    name: 'pozne-moduly-na-slabym-laczu',
    enforce: 'pre',
    load: (id) => (id === '\0vite/preload-helper.js' ? helper : undefined),
  };
}

/** iPhone pokazuje wciśnięty przycisk (`:active`) tylko na stronie, która słucha dotknięć. */
function pressesShownOnIphone(): Plugin {
  const children = "document.addEventListener('touchstart',function(){},{passive:true})";
  return {
    name: 'dotyk-na-iphonie',
    transformIndexHtml: () => [{ tag: 'script', children, injectTo: 'head' }],
  };
}

/** `/sw.js` pod stałym adresem i spis plików, bez których zapamiętane strony byłyby puste. */
function pageCache(): Plugin {
  return {
    name: 'pamiec-stron',
    enforce: 'post',
    buildStart() {
      this.emitFile({
        type: 'chunk',
        id: resolve(import.meta.dirname, 'src/venue/web/sw.ts'),
        fileName: 'sw.js',
      });
    },
    generateBundle(_options, bundle) {
      const worker = bundle['sw.js'];
      if (worker?.type !== 'chunk') throw new Error('Nie zbudowano /sw.js');
      const files = ['/Screen.html', '/admin.html', '/vote.html', '/editor.html'].flatMap((address) => {
        const page = bundle[sitemap[address] ?? ''];
        return page?.type === 'asset' ? (String(page.source).match(/\/assets\/[\w.-]+/g) ?? []) : [];
      });
      worker.code = worker.code.replace('PAGE_FILES', () => JSON.stringify([...new Set(files)]));
    },
  };
}

const AHEAD_OF_PAGES = [
  'src/desktop/runtime/browser/web/window-side.ts',
  'src/desktop/web/preload-audio-sink.ts',
  'src/desktop/web/preload-kolvator.ts',
  'src/desktop/web/preload-screen.ts',
];

/** Program okienkowy wstawia te skrypty przed stronę. */
function scriptsAheadOfPages(): Plugin {
  return {
    name: 'skrypty-przed-strona',
    async generateBundle() {
      for (const source of AHEAD_OF_PAGES) {
        const fileName = `desktop/${basename(source, '.ts')}.js`;
        this.emitFile({ type: 'asset', fileName, source: await oneScript(source) });
      }
    },
  };
}

/** Na Windows ścieżki mają ukośnik w drugą stronę. */
const modules = (...paths: string[]) => new RegExp(`/(${paths.join('|')})\\.ts$`.replaceAll('/', '[\\\\/]'));

/**
 * Osobno każdy z tych drobiazgów byłby jednym żądaniem więcej, a w zatłoczonym Wi-Fi to one trwają, nie bajty.
 * Tylko moduły, które przy wczytaniu niczego nie robią: dostają je także strony, które o nie nie prosiły.
 */
const SMALL_PIECES = [
  { name: 'lit', test: /node_modules[\\/](lit|lit-html|lit-element|@lit)[\\/]/ },
  {
    name: 'basics',
    test: modules(
      'core/common/(read|numbers|polish|places)',
      'ui/common/media-address',
      'ui/web/(dom|memory|countdown|full-screen|fresh-screen|server-clock|https-trust|dead-connections|toast|tap)',
      'ui/web/tablet/suspense',
    ),
  },
  {
    name: 'quiz-rules',
    test: modules(
      'common/(profanity|profanity-words)',
      'games/quiz/common/(correct-answers|question-lines|figures|estimation-axis|title|state)',
      'games/photo-voting/common/hnc',
    ),
  },
];

export default defineConfig({
  plugins: [
    guestPagesNamed(),
    phonePagesSurviveBreaks(),
    lateImportsSurviveBreaks(),
    pressesShownOnIphone(),
    pageCache(),
    pagesAtTheirAddresses(),
    scriptsAheadOfPages(),
  ],
  publicDir: false,
  build: {
    outDir: 'build/pages',
    emptyOutDir: true,
    // Tablety w salach mają przeglądarki sprzed lat.
    target: BROWSERS,
    assetsInlineLimit: 0,
    modulePreload: { polyfill: false },
    reportCompressedSize: false,
    chunkSizeWarningLimit: 2000,
    rolldownOptions: {
      checks: { bundlerTimings: false },
      output: { codeSplitting: { groups: SMALL_PIECES } },
      input: [...new Set(Object.values(sitemap))].map((source) => resolve(import.meta.dirname, source)),
    },
  },
});
