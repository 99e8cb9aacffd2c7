import { runnerImport } from 'vite';

// „node tools/make.js sounds" albo „pictures", a dalej ewentualnie nazwy plików do zrobienia.
const [what] = process.argv.splice(2, 1);
if (what !== 'sounds' && what !== 'pictures') {
  console.error('Co zrobić? node tools/make.js sounds|pictures [nazwa…]');
  process.exit(1);
}
await runnerImport(`./tools/${what}/make.ts`);
