import { formOf, reach } from '../requests.ts';

/** Quiz z obrazami i dźwiękami w jednym archiwum; składa je i rozpakowuje serwer. */
export async function exportPackage(quiz: unknown): Promise<Blob> {
  const response = await reach('/api/editor/export-package', { method: 'POST', body: quiz });
  if (!response.ok) throw new Error(await response.text());
  return response.blob();
}

export async function importPackage(file: File): Promise<unknown> {
  const response = await reach('/api/editor/import-package', { method: 'POST', body: formOf({ file }) });
  const reply = await response.json();
  if (!response.ok) throw new Error(reply.error ?? 'Błąd importu');
  return reply.data;
}
