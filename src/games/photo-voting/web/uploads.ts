import { requestJson } from '../../../ui/web/requests.ts';

/** Nazwy zdjęć z biblioteki, od najnowszych, bez miniatur. */
export const listUploads = async (): Promise<string[]> =>
  (await requestJson<{ files: string[] }>('/api/uploads-list')).files;

export const uploadAddress = (name: string): string => `/uploads/${name}`;
