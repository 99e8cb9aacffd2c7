import { reach, requestJson } from '../../ui/web/requests.ts';
import type { PresentationConfig } from '../common/presentation.ts';
import { prezGpuLabel } from '../common/presentation-names.ts';

/** Pytania edytora i panelu o pliki prezentacji. */

export const configAddress = (name: string): string =>
  `/api/prezentacje/config?name=${encodeURIComponent(name)}`;

export async function fetchNames(): Promise<string[]> {
  return (await requestJson<{ list: string[] }>('/api/prezentacje/list')).list;
}

/** `undefined`, gdy z jakiegokolwiek powodu nie da się jej dostać. */
export const fetchConfig = (name: string): Promise<PresentationConfig | undefined> =>
  fetch(configAddress(name), { cache: 'no-store' })
    .then((reply) => (reply.ok ? reply.json() : undefined))
    .catch(() => undefined);

/** Z nazwą prezentacji plik trafia do jej folderu, bez niej do wspólnej biblioteki. Oddaje jego adres. */
export async function uploadFile(file: File, failure: string, name?: string): Promise<string> {
  const form = new FormData();
  if (name) form.append('name', name);
  form.append('file', file);
  const address = name ? '/api/prezentacje/upload' : '/upload';
  const reply = await reach(address, { method: 'POST', body: form });
  const { filepath, error } = await reply.json().catch(() => ({}));
  if (!filepath) throw new Error(error || (reply.status === 413 ? 'Plik jest większy niż 2 GB.' : failure));
  return filepath;
}

export const nameOptions = (first: string, names: readonly string[]): [string, string][] => [
  ['', first],
  ...names.map((name): [string, string] => [name, prezGpuLabel(name)]),
];
