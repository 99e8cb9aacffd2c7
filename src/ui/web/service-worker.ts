import { isDesktopWindow } from '../../core/common/desktop-token.ts';

/** Strony gospodarza otwierają się z pamięci podręcznej, gdy sieć zniknie. Okna programu mają własną. */
export function registerPageCache(): void {
  if (isDesktopWindow(navigator.userAgent)) return;
  // Na telefonie przez http nie ma tego wcale, a odmowa niczego nie psuje.
  navigator.serviceWorker?.register('/sw.js', { scope: '/' }).catch(() => {});
}
