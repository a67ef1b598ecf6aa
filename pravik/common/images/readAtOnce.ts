import { bytesOfLetters } from '../base/codecs/plainBase64.ts';

/** What lies under an address of the page's own, while whoever asks waits; null where it can't be had. */
export function readAtOnce(url: string): { readonly bytes: Uint8Array<ArrayBuffer>; readonly type: string } | null {
  if (!url.startsWith('blob:') || typeof XMLHttpRequest === 'undefined') return null;
  const request = new XMLHttpRequest();
  request.open('GET', url, false);
  request.overrideMimeType('text/plain; charset=x-user-defined');
  try {
    request.send();
  } catch {
    return null;
  }
  const bytes = bytesOfLetters(request.responseText);
  return { bytes, type: request.getResponseHeader('Content-Type') ?? 'application/octet-stream' };
}
