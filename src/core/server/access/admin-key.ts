/*
 * Keeps one random key per data directory and checks presented values against it. The first call
 * reads the file or, failing that, makes and saves a key. Later calls use the copy in memory, so a
 * file changed meanwhile goes unnoticed.
 */
import { randomBytes, timingSafeEqual } from 'node:crypto';
import { join } from 'node:path';
import { readRecord } from '../../common/read.ts';
import { readJson, writeJsonSync } from '../storage/json-file.ts';

export interface AdminKeyFile {
  key: string;
  created: string;
}

export interface AdminKey {
  getAdminKey(): string;
  adminKeyMatches(presented: unknown): boolean;
}

const ADMIN_KEY_FILE = 'admin-key.json';

function acceptKey(value: unknown): string | undefined {
  const key = readRecord(value)?.key;
  return typeof key === 'string' && /^[0-9a-f]{32,64}$/.test(key) ? key : undefined;
}

/** Klucz, którym sparowany telefon dowodzi, że należy do gospodarza. */
export function createAdminKey(dataDir: string): AdminKey {
  const path = join(dataDir, ADMIN_KEY_FILE);
  let adminKeyCache = '';

  function getAdminKey(): string {
    adminKeyCache ||= readJson(path, acceptKey) ?? makeKey();
    return adminKeyCache;
  }

  function makeKey(): string {
    const file: AdminKeyFile = { key: randomBytes(16).toString('hex'), created: new Date().toISOString() };
    // A failed write is only logged: the key works until the process ends, but the next start
    // finds no saved copy of it.
    try {
      writeJsonSync(path, file, { ownerOnly: true, indent: 0 });
    } catch (error) {
      console.warn('⚠️ admin-key.json:', (error as Error).message);
    }
    return file.key;
  }

  function adminKeyMatches(presented: unknown): boolean {
    // Anything but a string becomes an empty buffer, and length 0 cannot equal the key's 32 or
    // more.
    const given = Buffer.from(typeof presented === 'string' ? presented : '', 'utf8');
    const key = Buffer.from(getAdminKey(), 'utf8');
    return given.length === key.length && timingSafeEqual(given, key);
  }

  return { getAdminKey, adminKeyMatches };
}
