import { createHash, randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { readList } from '../../../core/common/read.ts';
import { readSecret, writeSecret } from '../account/account-files.ts';

export const DAILY_TOKENS = 200;

export interface LocalAccount {
  email: string;
  salt: string;
  hash: string;
  /** Skrót tokenu urządzenia; pusty po wylogowaniu. */
  device: string;
  /** Dzień, z którego jest saldo. */
  day: string;
  tokens: number;
}

const stretch = promisify<string, string, number, Buffer>(scrypt);
const digest = (token: string) => createHash('sha256').update(token).digest('hex');
const today = () => new Date().toDateString();

/** Konta założone na tym komputerze. Ani hasło, ani token nie leżą w tym pliku wprost. */
export function createLocalAccounts(folder: string) {
  const path = join(folder, 'local-accounts.json');
  const all = () => (readList(readSecret(path).accounts) ?? []) as LocalAccount[];
  const others = (email: string) => all().filter((account) => account.email !== email);

  function find(fits: (account: LocalAccount) => boolean): LocalAccount | undefined {
    const account = all().find(fits);
    return account && account.day !== today() ? { ...account, day: today(), tokens: DAILY_TOKENS } : account;
  }

  function save(account: LocalAccount): LocalAccount {
    writeSecret(path, { accounts: [...others(account.email), account] });
    return account;
  }

  const named = (email: string) => find((account) => account.email === email);

  return {
    named,
    save,
    holding: (token = '') => find(({ device }) => device === digest(token)),
    remove: ({ email }: LocalAccount) => writeSecret(path, { accounts: others(email) }),

    /** Zakłada konto, którego nie ma; `undefined`, gdy hasło nie pasuje. */
    async signIn(email: string, password: string) {
      const salt = named(email)?.salt ?? randomBytes(16).toString('hex');
      const hash = await stretch(password, salt, 32);
      const known = named(email);
      if (known && !timingSafeEqual(hash, Buffer.from(known.hash, 'hex'))) return undefined;
      const deviceToken = randomBytes(32).toString('hex');
      const account = known ?? {
        email,
        salt,
        hash: hash.toString('hex'),
        day: today(),
        tokens: DAILY_TOKENS,
      };
      return { account: save({ ...account, device: digest(deviceToken) }), deviceToken, created: !known };
    },
  };
}
