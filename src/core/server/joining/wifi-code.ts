const escapeField = (text: string) => text.replace(/[\\;,: ]/g, '\\$&');

/** Tekst, który telefon czyta z kodu Wi-Fi. Bez hasła sieć jest otwarta, cokolwiek mówi `wifiType`. */
export function wifiString(ssid: string, password = '', wifiType = ''): string {
  const name = escapeField(ssid.trim());
  const secret = escapeField(password.trim());
  return secret ? `WIFI:T:${wifiType || 'WPA2'};S:${name};P:${secret};;` : `WIFI:T:nopass;S:${name};;`;
}

/** Ten sam tekst do logu. */
export const withoutPassword = (text: string): string => text.replace(/;P:.*/s, ';P:***;;');
