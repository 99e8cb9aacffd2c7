/** `npm run bench`, a z nazwą po `--` jeden z pozostałych pomiarów. */
const measures: Record<string, () => Promise<void>> = {
  // Each entry imports its module when called, so a run loads only the measurement it was asked
  // for.
  crowd: async () => (await import('./bench/crowd.ts')).compareCrowds(),
  // The name sits at index 1, so the rest starts at 2: `air quiz 200` passes `quiz` and `200`.
  air: async () => (await import('./bench/air/air.ts')).measureAir(process.argv.slice(2)),
  start: async () => (await import('./bench/start.ts')).measureStart(),
  phone: async () => (await import('./bench/first-load.ts')).measureFirstLoad(),
  tv: async () => (await import('./bench/tv.ts')).measureTv(),
  stage: async () => {
    // The two stage measurements run one after the other, so they do not compete for the
    // processor.
    await (await import('./bench/art-net.ts')).measureArtNet();
    await (await import('./bench/slides.ts')).measureSlides();
  },
  arcade: async () => (await import('./bench/arcade.ts')).measureArcade(),
  photos: async () => (await import('./bench/photos.ts')).measurePhotos(),
  evening: async () => (await import('./bench/evening.ts')).measureEvening(),
  night: async () => (await import('./bench/night.ts')).measureNight(),
  music: async () => (await import('./bench/music.ts')).measureMusic(),
  pranks: async () => (await import('./bench/pranks.ts')).measurePranks(process.argv.slice(2)),
};

/** Procesy, które pomiar uruchamia obok siebie. */
const roles: Record<string, () => Promise<void>> = {
  phones: async () => (await import('./bench/phones.ts')).runPhones(),
  prankster: async () => (await import('./bench/pranks.ts')).runPrankster(),
  link: async () => (await import('./bench/air/link.ts')).runLink(),
  program: async () => (await import('./bench/servers.ts')).programServer(),
  bare: async () => (await import('./bench/servers.ts')).bareServer(),
};

const name = process.argv[1] ?? 'crowd';
/**
 * `process.send` exists only in a process started with a message channel, so a child picks from
 * `roles` and a run from the terminal picks from `measures`.
 */
const run = (process.send ? roles : measures)[name];
if (!run) {
  console.error(`❌ Nie ma pomiaru „${name}”. Są: ${Object.keys(measures).join(', ')}.`);
  process.exit(1);
}
// A child exits when its parent goes away, so an interrupted measurement leaves no helpers
// running.
if (process.send) process.once('disconnect', () => process.exit());
// A role may return at once and live on through its listeners and timers, which is why only a
// measurement is ended below.
await run();
// Biblioteka, która udaje konsolę świateł, zostawia po sobie zegar.
if (!process.send) process.exit();
