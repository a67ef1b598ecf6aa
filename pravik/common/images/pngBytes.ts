import { bytesOfLetters } from '../base/codecs/plainBase64.ts';
import type { CGraphicObjectBase } from '../shapes/objects/CGraphicObjectBase.ts';

/** The file that an address holds, with its ending; null for what is no picture that everybody knows. */
export function pictureFile(
  address: string | null | undefined,
): { ending: string; bytes: Uint8Array<ArrayBuffer> } | null {
  const [, kind, data] = /^data:image\/(png|jpeg|gif);base64,(.+)$/.exec(address ?? '') ?? [];
  return kind && data ? { ending: kind === 'jpeg' ? 'jpg' : kind, bytes: bytesOfLetters(atob(data)) } : null;
}

/** The same for PNG files alone. */
export const pngBytes = (address: string | null | undefined): Uint8Array<ArrayBuffer> | null =>
  address?.startsWith('data:image/png;') ? (pictureFile(address)?.bytes ?? null) : null;

/** The drawing as such a file; null for what cannot be seen. */
export const pngOf = (drawing: CGraphicObjectBase | null | undefined): Uint8Array<ArrayBuffer> | null =>
  pngBytes(drawing?.getBase64Img(false, 'image/png'));
