import { getJson } from './requests.ts';

const RETRY_MS = 3000;

/**
 * Kod QR idzie za adresem ze stanu: po nowym albumie albo tunelu stary prowadziłby donikąd.
 * Zwraca funkcję, której podaje się ten adres z każdego stanu.
 */
export function followCode(route: string, field: string, show: (picture: string) => void) {
  let wanted: string | undefined;
  let asked = 0;

  async function load(turn: number) {
    if (turn !== asked) return;
    const reply = await getJson<Record<string, string | undefined>>(route).catch(() => undefined);
    const picture = reply?.[field];
    if (!picture) setTimeout(load, RETRY_MS, turn);
    else if (turn === asked) show(picture);
  }

  return (address = '') => {
    if (address === wanted) return;
    wanted = address;
    void load(++asked);
  };
}
