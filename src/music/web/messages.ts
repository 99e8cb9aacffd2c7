import type { UnknownRecord } from '../../core/common/read.ts';

/** Panel na telefonie i pulpit w jego ramce mówią do siebie wprost, bo przez serwer jest wolniej. */

export const tell = (other: Window | null | undefined, type: string, fields?: object): void => {
  if (other !== window) other?.postMessage({ type, ...fields }, location.origin);
};

export function hear(
  from: () => Window | null | undefined,
  type: string,
  handler: (fields: UnknownRecord) => void,
): void {
  addEventListener('message', ({ origin, source, data }) => {
    if (origin === location.origin && source === from() && data?.type === type) handler(data);
  });
}

export const isIndex = (index: unknown): index is number => Number.isFinite(index);
