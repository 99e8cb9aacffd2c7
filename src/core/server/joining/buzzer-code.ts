import type { Frame } from '../room.ts';

/** Kod strony z przyciskami: przez HTTPS, gdy działa, bo tylko tam tablet nie wygasi ekranu. */
export async function buzzerCode(
  { network, joining }: Pick<Frame, 'network' | 'joining'>,
  page: string,
): Promise<{ qrCode?: string; url: string }> {
  const { ip, port, httpsPort } = network;
  const url = httpsPort === null ? `http://${ip}:${port}${page}` : `https://${ip}:${httpsPort}${page}`;
  try {
    return { qrCode: await joining.draw(url, { width: 220, margin: 2 }), url };
  } catch (error) {
    console.error('❌ Błąd generowania QR przycisków:', (error as Error).message);
    return { url };
  }
}
