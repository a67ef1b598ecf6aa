import { joinBytes } from '#pravik/common/base/joinBytes.ts';
import { signOfLife } from '#pravik/common/base/signOfLife.ts';
import { encodeXml } from '#pravik/common/xml/entities.ts';

const portion = 0x10000;
/** What XML cannot hold. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: files from outside have them
const forbidden = /[\u0000-\u0008\u000b\u000c\u000e-\u001f\ufffe\uffff]/g;

/** A text without what XML can't hold. */
export const cleanText = (text: string): string => text.replace(forbidden, '');
/** A text as it stands in XML. */
export const xmlText = (text: string): string => encodeXml(cleanText(text));

/** A part that is written piece by piece: nobody holds all of a long one as one text. */
export class TextParts {
  private readonly encoder = new TextEncoder();
  private readonly chunks: Uint8Array[] = [];
  private waiting = '';

  write(xml: string): void {
    signOfLife();
    this.waiting += xml;
    if (this.waiting.length > portion) this.flush();
  }

  /** Puts another part behind this one. */
  append(other: TextParts): void {
    this.flush();
    this.chunks.push(...other.chunks);
    this.waiting = other.waiting;
  }

  private flush(): void {
    this.chunks.push(this.encoder.encode(this.waiting));
    this.waiting = '';
  }

  toBytes(): Uint8Array {
    this.flush();
    return joinBytes(this.chunks);
  }
}
