import { toBase64 } from '../base/codecs/plainBase64.ts';
import { g_image_loader } from '../base/globals.ts';
import { readAtOnce } from './readAtOnce.ts';

/** What was made in this task: a copy needs each picture for the editors and for other programs. */
const made = new Map<string, string>();

/** The bytes of a picture that the page has, as a data address; null where they can't be had. */
export function dataAddressOf(id: string): string | null {
  const url = g_image_loader?.getFullImageSrc2(id) ?? '';
  const known = made.get(url);
  if (known) return known;
  const picture = readAtOnce(url);
  if (!picture) return null;
  const address = `data:${picture.type};base64,${toBase64(picture.bytes)}`;
  if (made.size === 0) setTimeout(() => made.clear(), 0);
  made.set(url, address);
  return address;
}
