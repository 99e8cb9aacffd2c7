import { resolve } from 'node:path';
import { defineConfig, type Plugin } from 'vite';
import { sitemap } from './src/sitemap.ts';

const ADDRESS = '/editor-standalone.html';
const SOURCE = sitemap[ADDRESS] ?? '';

const TYPES: Readonly<Record<string, string>> = {
  woff2: 'font/woff2',
  svg: 'image/svg+xml',
  png: 'image/png',
};

/** Strona z całą zawartością w jednym pliku: otwiera się z dysku i z pendrive'a, gdzie nie ma serwera. */
function everythingInOneFile(): Plugin {
  return {
    name: 'wszystko-w-jednym-pliku',
    enforce: 'post',
    generateBundle(_options, bundle) {
      const files = Object.values(bundle);
      const text = (source: string | Uint8Array) => Buffer.from(source).toString();
      const asData = (file: string) => {
        const found = bundle[file];
        if (found?.type !== 'asset') throw new Error(`Nie ma pliku ${file}`);
        const type = TYPES[file.split('.').pop() ?? ''];
        return `data:${type};base64,${Buffer.from(found.source).toString('base64')}`;
      };
      const scripts = files.flatMap((file) => (file.type === 'chunk' ? file.code : []));
      if (scripts.length !== 1) throw new Error(`Skrypt miał być jeden, a jest ich ${scripts.length}`);
      const styles = files
        .flatMap((file) => (file.type === 'asset' && file.fileName.endsWith('.css') ? text(file.source) : []))
        .join('\n')
        .replace(/url\(["']?\/?(assets\/[^"')?#]+)[^)]*\)/g, (_, file: string) => `url(${asData(file)})`);
      const page = bundle[SOURCE];
      if (page?.type !== 'asset') throw new Error(`Nie zbudowano strony ${SOURCE}`);
      const script = (scripts[0] ?? '').replace(/<\/script/gi, '<\\/script');
      const html = text(page.source)
        .replace(/\s*<link rel="(stylesheet|modulepreload)"[^>]*>/g, '')
        .replace(/\s*<script type="module"[^>]*><\/script>/g, '')
        .replace('</head>', () => `<style>${styles}</style>\n  </head>`)
        .replace('</body>', () => `<script type="module">${script}</script>\n  </body>`);
      for (const name of Object.keys(bundle)) delete bundle[name];
      this.emitFile({ type: 'asset', fileName: ADDRESS.slice(1), source: html });
    },
  };
}

export default defineConfig({
  plugins: [everythingInOneFile()],
  publicDir: false,
  build: {
    outDir: 'build/pages',
    // Obok leżą już strony z serwera.
    emptyOutDir: false,
    cssCodeSplit: false,
    assetsInlineLimit: 0,
    modulePreload: false,
    reportCompressedSize: false,
    chunkSizeWarningLimit: 2000,
    rolldownOptions: {
      input: resolve(import.meta.dirname, SOURCE),
      output: { codeSplitting: false },
    },
  },
});
