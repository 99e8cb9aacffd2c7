/**
 * Nazwa, która na żadnym systemie nie wyprowadzi poza uploads
 * ani nie podmieni plików, które serwer trzyma tam dla siebie (z kropką na początku).
 */
export const isSafeName = (name: string): boolean => name !== '' && !/^\.|^[a-z]:|\\/i.test(name);
