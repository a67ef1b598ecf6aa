import { decodeText, guessCodePage } from '#pravik/common/textImport/codePages.ts';

/** So many bytes from the first one that is no plain letter tell the encoding. */
const sampleSize = 0x10000;

function decode(bytes: Uint8Array, label: string, fatal = false, stream = false): string | undefined {
  try {
    return new TextDecoder(label, { fatal }).decode(bytes, { stream });
  } catch {
    // It has other letters, or nobody knows such ones.
    return undefined;
  }
}

/** Letters of Japanese mails and their pages: without the eighth bit, each could be read as others. */
const shifted = /^(cs)?iso-?2022/i;

/**
 * A text that should be Unicode, or say what it is in. Some programs write the letters of their system, and say nothing or
 * something else: what can be read as Unicode is that.
 * @param named the letters that it names
 * @param onLoss called where some of its letters are damaged
 */
export function decodeLetters(bytes: Uint8Array, named: string | undefined, onLoss?: () => void): string {
  const [first, second] = bytes;
  // The mark of letters of two bytes, or the first sign of a tag in them.
  if ((first === 0xff && second === 0xfe) || (first === 0x3c && second === 0)) return decode(bytes, 'utf-16le')!;
  if ((first === 0xfe && second === 0xff) || (first === 0 && second === 0x3c)) return decode(bytes, 'utf-16be')!;
  const japanese = named && shifted.test(named) ? decode(bytes, named, true) : undefined;
  if (japanese !== undefined) return japanese;
  // A part that is cut off can end within a letter.
  const whole = decode(bytes, 'utf-8', true) ?? decode(bytes, 'utf-8', true, true);
  if (whole !== undefined) return whole;
  const own = named && !/^utf|^unicode/i.test(named) ? decode(bytes, named) : undefined;
  if (own !== undefined) return own;
  const text = decode(bytes, 'utf-8')!;
  if (/[^\0-\x7f\ufffd]/.test(text)) {
    onLoss?.();
    return text;
  }
  const start = bytes.findIndex((byte) => byte > 0x7f);
  return decodeText(bytes, guessCodePage(bytes.subarray(start, start + sampleSize), '').codePage);
}
