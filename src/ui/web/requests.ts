/** Pytania stron do serwera; odmowa też jest odpowiedzią, bo niesie zdanie dla gospodarza. */

export const getJson = async <T>(address: string): Promise<T> =>
  (await fetch(address, { cache: 'no-store' })).json();

export const post = (address: string, body?: object): Promise<Response> =>
  fetch(address, {
    method: 'POST',
    ...(body && { headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(body) }),
  });

export const postJson = async <T>(address: string, body?: object): Promise<T> =>
  (await post(address, body)).json();
