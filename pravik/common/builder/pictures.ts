import { Base64 } from '../base/codecs/Base64.ts';
import { g_oDocumentUrls } from '../base/globals.ts';
import { keepPicture } from '../images/uploadImages.ts';
import { loadPicture, logError } from './run.ts';

const dataAddress = /^data:([\w.+-]+\/[\w.+-]+);base64,([\w+/=\s]+)$/;

/**
 * The picture that a script names: one that it brings along itself, or one of the document. No script makes the editor
 * ask a server.
 */
export function pictureOf(address: string): string | null {
  const [, type = '', data = ''] = dataAddress.exec(address) ?? [];
  if (data) {
    const url = keepPicture(new Uint8Array(Base64.decode(data.replaceAll(/\s/g, ''))), type)?.url;
    if (!url) {
      logError(`No picture could be made of this ${type}.`);
      return null;
    }
    loadPicture(url);
    return g_oDocumentUrls.getImageLocal(url) ?? url;
  }
  if (g_oDocumentUrls.getImageUrl(address)) return address;
  logError('A picture needs to be a data: address, or one that the document has: no other is ever loaded.');
  return null;
}
