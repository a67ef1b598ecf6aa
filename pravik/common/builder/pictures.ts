import { Base64 } from '../base/codecs/Base64.ts';
import { g_oDocumentUrls } from '../base/globals.ts';
import { keepPicture } from '../images/uploadImages.ts';
import { loadPicture } from './run.ts';

const dataAddress = /^data:([\w.+-]+\/[\w.+-]+);base64,([\w+/=\s]+)$/;

/**
 * The picture that a script names: one that it brings along itself, or one of the document. No script makes the editor
 * ask a server.
 */
export function pictureOf(address: string): string | null {
  const [, type = '', data = ''] = dataAddress.exec(address) ?? [];
  if (data) {
    const url = keepPicture(new Uint8Array(Base64.decode(data.replaceAll(/\s/g, ''))), type)?.url;
    if (!url) return null;
    loadPicture(url);
    return g_oDocumentUrls.getImageLocal(url) ?? url;
  }
  return g_oDocumentUrls.getImageUrl(address) ? address : null;
}
