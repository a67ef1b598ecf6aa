import { isRefused, isWindowsXp, showErrorPanel } from './browsers.ts';

declare global {
  interface Window {
    /** The browser was refused: the page starts no application. */
    stopLoading?: boolean;
  }
}

/** Refuses a browser that is too old; the page then goes no further. */
export function stopOldBrowser(subject: string): void {
  if (!isRefused(navigator.userAgent)) return;
  window.stopLoading = true;
  showErrorPanel(subject);
  document.addEventListener('DOMContentLoaded', () => document.getElementById('loading-mask')?.remove());
}

/** Marks the page on systems whose text needs another size. */
export function markWindowsXp(): void {
  if (isWindowsXp(navigator.userAgent)) setTimeout(() => document.documentElement.classList.add('winxp'));
}
