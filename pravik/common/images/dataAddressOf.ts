import { toBase64 } from '../base/codecs/plainBase64.ts';
import { g_image_loader } from '../base/globals.ts';

/** The bytes of a picture that the page has, as a data address; null where they can't be had. */
export function dataAddressOf(id: string): string | null {
  const url = g_image_loader?.getFullImageSrc2(id) ?? '';
  if (!url.startsWith('blob:') || typeof XMLHttpRequest === 'undefined') return null;
  const request = new XMLHttpRequest();
  // Whoever writes a drawing waits for it; the bytes lie in the page.
  request.open('GET', url, false);
  request.overrideMimeType('text/plain; charset=x-user-defined');
  try {
    request.send();
  } catch {
    return null;
  }
  const bytes = Uint8Array.from(request.responseText, (letter) => letter.charCodeAt(0) & 255);
  const type = request.getResponseHeader('Content-Type') ?? 'application/octet-stream';
  return `data:${type};base64,${toBase64(bytes)}`;
}
