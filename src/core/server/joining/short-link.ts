import { randomInt } from 'node:crypto';
import type { OutsideServices } from './outside-services.ts';

/** Cztery cyfry dla gościa, który nie może zeskanować kodu. */
export const generateSessionCode = (): string => String(randomInt(1000, 10_000));

/** Krótki adres do wpisania ręcznie; `null`, gdy żaden skracacz nie odpowiedział. */
export async function shortenUrl(
  longUrl: string,
  [first, second]: OutsideServices['shorteners'],
  limitMs: number,
): Promise<string | null> {
  const address = encodeURIComponent(longUrl);
  return (
    (await askShortener(first, `/create.php?format=simple&url=${address}`, limitMs)) ??
    (await askShortener(second, `/api-create.php?url=${address}`, limitMs))
  );
}

async function askShortener(service: string, path: string, limitMs: number): Promise<string | null> {
  try {
    const question = new URL(path, service);
    const reply = await fetch(question, { signal: AbortSignal.timeout(limitMs) });
    const answer = (await reply.text()).trim();
    // Wi-Fi na sali potrafi odpowiedzieć na wszystko własną stroną logowania.
    return answer.startsWith(`https://${question.host}/`) ? answer : null;
  } catch {
    return null;
  }
}

/** Zgłasza kod sesji stronie dołączania w internecie. Bez niej tunel działa tak samo. */
export async function registerSession(joinPage: string, code: string, redirectUrl: string): Promise<void> {
  try {
    const reply = await fetch(new URL('/api/register-game-session', joinPage), {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ code, redirectUrl }),
    });
    console.log('🌐 Rejestracja sesji:', (await reply.text()).slice(0, 60));
  } catch (error) {
    const { cause, message } = error as Error;
    console.warn('Blad rejestracji sesji:', cause instanceof Error ? cause.message : message);
  }
}
