import { readText } from './objectTexts.ts';
import { PdfFile } from './PdfFile.ts';
import type { Pointer } from './pdfium.ts';
import { readBytes } from './readBytes.ts';
import { infoKeys } from './types.ts';

// A document can say elsewhere what was blacked out on its pages: in its title, in the list of its headings, and in what is
// read aloud.

const removed = '…';

/** What elements of the text's structure say in place of their letters. */
const spoken = /\/(?:ActualText|Alt|E|T) ?\(((?:[^\\()]|\\[\s\S])*)\)/g;
const shortestWord = 4;

/** Puts blanks over entries of the catalogue: what only they lead to isn't written any more. */
function cutEntries(bytes: Uint8Array<ArrayBuffer>, text: string, keys: Iterable<string>): void {
  for (const key of keys)
    for (const { index, 0: entry } of text.matchAll(new RegExp(`/${key} \\d+ \\d+ R`, 'g')))
      bytes.fill(32, index, index + entry.length);
}

/** Whether the structure of the text says what was blacked out. */
function isSpoken(text: string, phrases: readonly string[]): boolean {
  const words = phrases.flatMap((phrase) => phrase.split(/\s+/)).filter(({ length }) => length >= shortestWord);
  for (const [, escaped = ''] of text.matchAll(spoken)) {
    const read = readText(`(${escaped})`);
    if (words.some((word) => read.includes(word))) return true;
  }
  return false;
}

/** Answers the file without them, in a place of its own. */
export function forgetPhrases(file: PdfFile, phrases: readonly string[]): PdfFile {
  const { pdfium, document } = file;
  const { api } = pdfium;
  const isTold = (text: string): boolean => phrases.some((phrase) => text.includes(phrase));
  const without = (text: string): string => phrases.reduce((left, phrase) => left.replaceAll(phrase, removed), text);

  const visitHeadings = (parent: Pointer, depth: number): void => {
    let heading = api.FPDFBookmark_GetFirstChild(document, parent);
    // A damaged list may lead back to its start.
    for (let count = 0; heading && count < 10_000 && depth < 20; count++) {
      const title = pdfium.textOf((buffer, size) => api.FPDFBookmark_GetTitle(heading, buffer, size));
      const item = heading;
      if (isTold(title)) pdfium.using((memory) => api.EPDFBookmark_SetTitle(item, memory.text(without(title))));
      visitHeadings(heading, depth + 1);
      heading = api.FPDFBookmark_GetNextSibling(document, heading);
    }
  };
  visitHeadings(0, 0);

  const cut = new Set<string>();
  const info = file.getInfo();
  for (const key of infoKeys) {
    if (!isTold(info[key])) continue;
    file.setInfo(key, without(info[key]));
    // The same stands in another form there.
    cut.add('Metadata');
  }

  const bytes = file.write();
  const text = readBytes(bytes);
  if (text.includes('/StructTreeRoot') && isSpoken(text, phrases)) cut.add('StructTreeRoot');
  cutEntries(bytes, text, cut);
  // Read again, nothing is known of what has come and gone meanwhile.
  return new PdfFile(pdfium, bytes);
}
