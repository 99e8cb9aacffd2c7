/*
 * Looks for the tunnel client in a fixed order and returns the first path that exists, so a
 * delivered copy wins over one installed in the system.
 */
import { existsSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import type { Env } from '../core.ts';
import type { Places } from '../storage/places.ts';

const CLIENT = process.platform === 'win32' ? 'cloudflared.exe' : 'cloudflared';

/** Klient tunelu: dostarczony z programem albo zainstalowany w systemie. */
export function findTunnelClient(env: Env, { appDir }: Places): string {
  const delivered = join(env.TRAMVELA_RESOURCES_PATH || dirname(appDir), CLIENT);
  // Without the filter, an empty PATH would yield one empty folder and look in the working
  // directory.
  const installed = (env.PATH ?? env.Path ?? '').split(delimiter).filter(Boolean);
  const places = [delivered, join(appDir, 'bin', CLIENT), ...installed.map((folder) => join(folder, CLIENT))];
  const found = places.find((path) => existsSync(path));
  if (!found) throw new Error(`Nie znaleziono pliku cloudflared. Sprawdzono: ${delivered}`);
  return found;
}
