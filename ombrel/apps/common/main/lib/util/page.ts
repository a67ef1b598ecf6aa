import { readUrl } from '#pravik/common/base/readUrl.ts';

interface PrefixedDocument {
  webkitFullscreenElement?: Element | null;
  webkitExitFullscreen?(): void;
}

/** Leaves the full screen if the page fills it. */
export function cancelFullscreen(): void {
  const page = document as Document & PrefixedDocument;
  if (!page.fullscreenElement && !page.webkitFullscreenElement) return;
  if (page.exitFullscreen) void page.exitFullscreen();
  else page.webkitExitFullscreen?.();
}

/**
 * The element of "#id": in the whole page, or else in elements that are not part of the page yet. One of those can itself
 * be the sought one.
 */
export function findById(id: string, parent?: Element | Iterable<Element>): HTMLElement | null {
  const name = id.slice(1);
  const found = document.getElementById(name);
  if (found || !parent) return found;
  const selector = `#${CSS.escape(name)}`;
  if (parent instanceof Element) return parent.querySelector<HTMLElement>(selector);
  for (const node of parent) {
    const inside = node.querySelector<HTMLElement>(selector);
    if (inside) return inside;
    if (node.id === name) return node as HTMLElement;
  }
  return null;
}

/** The address of a file of the editor, with what the embedding viewer appends to all of them. */
const fileAddress = (url: string): string => url + (window.Quelt_urlArgs ?? '');

/** Reads a JSON file of the editor; the callback gets "error" when there is none. */
export async function loadConfig(url: string, callback: (content: unknown) => void): Promise<void> {
  let content: unknown;
  try {
    const response = await fetch(fileAddress(url));
    content = response.ok ? await response.json() : 'error';
  } catch {
    content = 'error';
  }
  callback(content);
}

/**
 * Runs the embedder's customisation scripts, one after the other, before anything else goes on. Only the editor's own site
 * and the origins that its configuration trusts can give scripts: they run with all rights of the editor.
 */
export function applyCustomizationPlugins(
  plugins: readonly string[] | null | undefined,
  trustedOrigins: readonly string[] = [],
): void {
  for (const address of plugins ?? []) {
    const url = address ? readUrl(address, location.href) : null;
    if (!url || (url.origin !== location.origin && !trustedOrigins.includes(url.origin))) continue;
    try {
      const request = new XMLHttpRequest();
      request.open('GET', url, false);
      request.send();
      if (request.status !== 200) continue;
      const script = document.createElement('script');
      script.textContent = request.responseText;
      document.head.append(script);
      script.remove();
    } catch (error) {
      // The editor works without the embedder's additions.
      console.warn(`The customisation script ${url} did not load: ${error}`);
    }
  }
}

/** A length that the style sheet gives the interface, in whole pixels; 0 without one. */
export const readPixels = (property: string): number =>
  Number.parseInt(getComputedStyle(document.body).getPropertyValue(property), 10) || 0;
