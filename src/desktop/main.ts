import '../core/server/diagnostics/safe-stdio.ts';
import { findRuntime } from './runtime/find-runtime.ts';

const found = findRuntime();

if (found.createRuntime) {
  const { startProgram } = await import('./program.ts');
  await startProgram(found.createRuntime);
} else {
  if (found.hasDisplay) console.log(found.missing);
  else process.env.TRAMVELA_NO_BROWSER ||= '1';
  await import('../main.ts');
}
