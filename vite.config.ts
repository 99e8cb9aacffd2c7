import { resolve } from 'node:path';
import { defineConfig, type Plugin } from 'vite';
import { sitemap } from './src/sitemap.ts';

/** Każda strona trafia dokładnie pod adres, który ma w spisie, a nie tam, gdzie leży jej źródło. */
function pagesAtTheirAddresses(): Plugin {
  return {
    name: 'strony-pod-adresami',
    enforce: 'post',
    generateBundle(_options, bundle) {
      for (const [address, source] of Object.entries(sitemap)) {
        const page = bundle[source];
        if (page?.type !== 'asset') throw new Error(`Nie zbudowano strony ${source}`);
        delete bundle[source];
        this.emitFile({ type: 'asset', fileName: address.slice(1), source: page.source });
      }
    },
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
        return page?.type === 'asset' ? (String(page.source).match(/\/assets\/[^"]+/g) ?? []) : [];
      });
      worker.code = worker.code.replace('PAGE_FILES', () => JSON.stringify([...new Set(files)]));
    },
  };
}

export default defineConfig({
  plugins: [pageCache(), pagesAtTheirAddresses()],
  publicDir: false,
  build: {
    outDir: 'build/pages',
    emptyOutDir: true,
    // Tablety w salach mają przeglądarki sprzed lat.
    target: ['chrome81', 'safari15'],
    assetsInlineLimit: 0,
    modulePreload: { polyfill: false },
    reportCompressedSize: false,
    chunkSizeWarningLimit: 2000,
    rolldownOptions: {
      input: [...new Set(Object.values(sitemap))].map((source) => resolve(import.meta.dirname, source)),
    },
  },
});
