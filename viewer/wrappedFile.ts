import { bytesOfLetters, fromBase64 } from '#pravik/common/base/codecs/plainBase64.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';

// Programs that take files for texts change them on their way. Where nothing is lost by that, it is undone.

/** How packages begin, and the files of older programs, as bytes and as letters: nothing that people write does. */
const heads = ['PK\x03\x04', '\xd0\xcf\x11\xe0', '\xc3\x90\xc3\x8f\x11\xc3\xa0'];
const lettersOf = (bytes: Uint8Array): string => new TextDecoder('latin1').decode(bytes);

/** Mails and addresses carry letters in place of bytes. */
const encoded = /^\s*(data:[^,]{0,200};base64,)?(?=UEsDB|0M8R4KGxGu|JVBERi0)/;
function fromLetters(bytes: Uint8Array): Uint8Array<ArrayBuffer> | null {
  const start = encoded.exec(lettersOf(bytes.subarray(0, 300)))?.[0];
  return start === undefined ? null : fromBase64(lettersOf(bytes.subarray(start.length)));
}

/** Scripts take each byte for a letter, which is longer in today's encoding. */
function fromLongLetters(bytes: Uint8Array): Uint8Array<ArrayBuffer> | null {
  try {
    const text = new TextDecoder('utf-8', { fatal: true }).decode(bytes);
    return text.length < bytes.length && !/[^\0-\xff]/.test(text) ? bytesOfLetters(text) : null;
  } catch {
    return null;
  }
}

const [lineFeed, carriageReturn] = [10, 13];
/** So many signs for the end of a line have another one before them in no packed file. */
const leastLines = 8;

/** Transfers as text put that other one there. */
function withoutReturns(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> | null {
  let count = 0;
  for (let at = bytes.indexOf(lineFeed); at >= 0; at = bytes.indexOf(lineFeed, at + 1)) {
    if (bytes[at - 1] !== carriageReturn) return null;
    count++;
  }
  if (count < leastLines) return null;
  return bytes.filter((byte, at) => byte !== carriageReturn || bytes[at + 1] !== lineFeed);
}

const longestPreface = 4096;
/** They can hold others as they are. */
const holdsFiles = /^\s*(%PDF|\{\\rtf)/;

/** Servers put a warning before a file, or an empty line. */
function withoutPreface(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> | null {
  const text = lettersOf(bytes.subarray(0, longestPreface));
  const start = heads.map((head) => text.indexOf(head)).find((at) => at > 0);
  if (start === undefined || holdsFiles.test(text)) return null;
  const isText = bytes.subarray(0, start).every((byte) => byte > 8);
  return isText ? bytes.slice(start) : null;
}

/** A file as it was before its way here. */
export function unwrapFile(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
  const start = lettersOf(bytes.subarray(0, 8));
  const hasHead = heads.some((head) => start.startsWith(head));
  if (!hasHead) return fromLetters(bytes) ?? withoutPreface(bytes) ?? bytes;
  const unwrapped = fromLongLetters(bytes) ?? withoutReturns(bytes);
  // A package that keeps texts unpacked can look as if it had been changed.
  return unwrapped && !ZipArchive.hasDirectory(bytes) ? unwrapped : bytes;
}
