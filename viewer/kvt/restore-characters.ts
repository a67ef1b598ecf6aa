/*
 * Turns the private character U+F0AD back into the soft hyphen in the bytes of a finished file.
 * The format picks the path: office packages go to `restorePackage`, OpenDocument files have their
 * `content.xml` edited inside the archive, and RTF and text formats are edited as one string. A
 * format without a case gives its bytes back as they came.
 */
import { FORMAT, type FormatCode } from '#pravik/common/base/codes/fileFormats.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { restorePackage } from './prepare-package.ts';
import { SHY, SHY_ALIAS } from './tcvn-text.ts';

/**
 * Keeps a byte order mark in the decoded text, so that encoding the edited text writes it out
 * again.
 */
const decoder = new TextDecoder('utf-8', { ignoreBOM: true });

function edit(bytes: Uint8Array, from: string, to: string): Uint8Array {
  const text = decoder.decode(bytes);
  return text.includes(from) ? new TextEncoder().encode(text.replaceAll(from, to)) : bytes;
}

function editOpenDocument(bytes: Uint8Array): Uint8Array {
  const archive = ZipArchive.open(bytes);
  const content = archive?.getFile('content.xml');
  if (!archive || !content) return bytes;
  archive.addFile('content.xml', edit(content, SHY_ALIAS, SHY));
  return archive.save();
}

const signed16 = (character: string): number => character.charCodeAt(0) - 0x10000;

/**
 * A file that leaves the system, with the private characters of legacy fonts turned back. Only for files made from a
 * document in which there were such characters.
 */
export function restoreCharacters(bytes: Uint8Array, format: FormatCode | undefined): Uint8Array {
  switch (format) {
    case FORMAT.docx:
    case FORMAT.pptx:
      return restorePackage(bytes);
    case FORMAT.odt:
    case FORMAT.odp:
      return editOpenDocument(bytes);
    case FORMAT.rtf:
      return edit(bytes, `\\u${signed16(SHY_ALIAS)}`, `\\u${SHY.charCodeAt(0)}`);
    case FORMAT.txt:
    case FORMAT.html:
    case FORMAT.csv:
      return edit(bytes, SHY_ALIAS, SHY);
    default:
      return bytes;
  }
}
