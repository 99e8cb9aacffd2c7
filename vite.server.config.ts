import { defineConfig } from 'vite';

/** Serwer i program okienkowy w kilku plikach: samo szukanie pięciuset modułów było połową startu. */
export default defineConfig({
  publicDir: false,
  build: {
    ssr: true,
    target: 'node20',
    outDir: 'build/server',
    // Leży tam dziennik programu, a działający serwer może właśnie doczytywać swoje części.
    emptyOutDir: false,
    // Wątki dostają funkcje jako tekst, a dziennik ma pokazywać prawdziwe nazwy.
    minify: false,
    sourcemap: true,
    reportCompressedSize: false,
    rolldownOptions: {
      input: {
        main: 'src/main.ts',
        'game-server': 'src/game-server.ts',
        'desktop/main': 'src/desktop/main.ts',
        // Po swoim miejscu poznaje, gdzie pisać dziennik i czym uruchomić się ponownie.
        'desktop/program': 'src/desktop/program.ts',
      },
      output: { chunkFileNames: 'parts/[name].js' },
    },
  },
});
