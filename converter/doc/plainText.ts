import { codePageOf, likeliestCodePage } from '#pravik/common/textImport/codePages.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { decoderFor, pageOfCharset } from '../package/codePages.ts';
import { DamagedFileError, OldFileError } from '../package/SourcePackage.ts';
import { TargetPackage } from '../package/TargetPackage.ts';
import { takeSummary } from '../properties/summary.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Bytes } from './Bytes.ts';
import { refuseEncrypted } from './FileInformation.ts';
import { readPlaces } from './tables.ts';
import { languageOf } from './values.ts';

const signature = 0xa5dc;
/** The first halves of those of other editions. */
const olderSignatures: readonly number[] = [0xa5, 0xa6];
const wasSavedInHaste = 4;
/** Places in the first block. */
const [languageAt, lettersAt, lengthAt, fontsAt, piecesAt] = [6, 20, 52, 208, 352];
const lettersOfMac = 256;

function paragraphsOf(text: string): XmlElement[] {
  const paragraphs: XmlElement[] = [];
  let content: XmlElement[] = [];
  let letters = '';
  // Of fields the results are shown, not their codes.
  const isCode: boolean[] = [];
  const endLetters = (): void => {
    if (letters) content.push(xml('w:t', { 'xml:space': 'preserve' }, letters));
    letters = '';
  };
  for (const letter of `${text}\r`) {
    const code = letter.charCodeAt(0);
    if (code === 19) isCode.push(true);
    else if (code === 20) isCode[isCode.length - 1] = false;
    else if (code === 21) isCode.pop();
    else if (code === 7 || code === 12 || code === 13) {
      endLetters();
      paragraphs.push(xml('w:p', {}, content.length > 0 ? xml('w:r', {}, content) : undefined));
      content = [];
    } else if (isCode.includes(true)) continue;
    else if (code === 9 || code === 11) {
      endLetters();
      content.push(xml(code === 9 ? 'w:tab' : 'w:br'));
    } else if (code >= 32) letters += letter;
  }
  return paragraphs;
}

/** The bytes of the text: what was saved in haste lies in pieces, whose order stands in a table. */
function textBytes(main: Bytes): Uint8Array {
  const length = main.u32(lengthAt);
  if (!(main.u16(10) & wasSavedInHaste)) return main.part(main.u32(24), length).data;
  const table = main.part(main.u32(piecesAt), main.u32(piecesAt + 4));
  let at = 0;
  while (table.u8(at) === 1 && at < table.length) at += 3 + table.u16(at + 1);
  if (table.u8(at) !== 2) throw new DamagedFileError('the document has lost the order of its text');
  const pieces = readPlaces(table.part(at + 5, table.u32(at + 1)), 8);
  const bytes = new Uint8Array(Math.min(length, main.length));
  for (let i = 0; i < pieces.count && pieces.place(i) < bytes.length; i++) {
    const size = Math.min(pieces.place(i + 1), bytes.length) - pieces.place(i);
    if (size > 0) bytes.set(main.part(pieces.record(i).u32(2), size).data, pieces.place(i));
  }
  return bytes;
}

/** The letters that the text is written in: those of some font, as the language is that of the program alone. */
function codePageOfText(main: Bytes, text: Uint8Array): number {
  const usual =
    main.u16(lettersAt) === lettersOfMac ? 10000 : (codePageOf(languageOf(main.u16(languageAt)) ?? '') ?? 1252);
  const fonts = main.part(main.u32(fontsAt), main.u32(fontsAt + 4));
  const pages = [usual];
  for (let at = 2; at < fonts.length; at += fonts.u8(at) + 1) pages.push(pageOfCharset(fonts.u8(at + 4), usual));
  return likeliestCodePage(text, pages) ?? usual;
}

/** Editions before 97 keep their text in the narrow letters of a language: the text alone is read. */
export function makePlainPackage(
  main: Bytes,
  log: (line: string) => void,
  file?: Parameters<typeof takeSummary>[0],
): Uint8Array {
  if (main.u16(0) !== signature) {
    if (!olderSignatures.includes(main.u16(0) >> 8)) throw new DamagedFileError('the document has lost its beginning');
    throw new OldFileError('the document is of an edition before 97 that cannot be read');
  }
  refuseEncrypted(main);
  log('all but its main text is left out');
  const target = new TargetPackage('/word', () => undefined, log);
  const { filename, contentType, relationType } = Types.mainDocument;
  target.linksOf('/').relate(relationType, filename);
  const bytes = textBytes(main);
  const paragraphs = paragraphsOf(decoderFor(codePageOfText(main, bytes)).decode(bytes));
  target.addXml(filename, contentType, xml('w:document', {}, xml('w:body', {}, paragraphs)));
  if (file) takeSummary(file, target);
  return target.save();
}
