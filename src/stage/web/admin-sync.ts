import { toast } from '../../ui/web/toast.ts';

const SHOWN_MS = 2800;
let shown: HTMLElement | undefined;

/** Mówi gospodarzowi, że to samo ustawienie ruszył ktoś na innym urządzeniu. */
export function notifyAdminSync(label: string, value = ''): void {
  const detail = value.replace(/\s+/g, ' ').trim().slice(0, 90);
  shown?.remove();
  shown = toast(`${label} — zmieniono na innym urządzeniu${detail && `: ${detail}`}`, SHOWN_MS);
}

export const adminChangeIsRemote = (
  ownId: string | undefined,
  { originId }: { originId?: string },
): boolean => Boolean(originId && ownId && originId !== ownId);
