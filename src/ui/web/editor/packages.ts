import { formOf } from '../requests.ts';
import { NO_CONNECTION } from './server-media.ts';

const reach = (path: string, options: RequestInit) =>
  fetch(path, { method: 'POST', ...options }).catch(() => {
    throw new Error(NO_CONNECTION);
  });

/** Quiz z obrazami i dźwiękami w jednym archiwum; składa je i rozpakowuje serwer. */
export async function exportPackage(quiz: unknown): Promise<Blob> {
  const response = await reach('/api/editor/export-package', {
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(quiz),
  });
  if (!response.ok) throw new Error(await response.text());
  return response.blob();
}

export async function importPackage(file: File): Promise<unknown> {
  const response = await reach('/api/editor/import-package', { body: formOf({ file }) });
  const reply = await response.json();
  if (!response.ok) throw new Error(reply.error ?? 'Błąd importu');
  return reply.data;
}
