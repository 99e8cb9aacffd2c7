/** Nazwy zdjęć z biblioteki, od najnowszych, bez miniatur. */
export async function listUploads(): Promise<string[]> {
  const reply = await fetch('/api/uploads-list');
  if (!reply.ok) throw new Error(`HTTP ${reply.status}`);
  return (await reply.json()).files;
}

export const uploadAddress = (name: string): string => `/uploads/${name}`;
