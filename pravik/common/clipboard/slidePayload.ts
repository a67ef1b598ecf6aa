/*
 * Writes selected paragraphs as base64 text and reads them back as new paragraphs of a given
 * content. Writer and reader must agree field by field: two strings, two sizes, a flag, a count of
 * sections, the section's name, then the paragraphs. The reader passes over the strings and sizes,
 * and answers null when the flag, the count or the name is not what it expects.
 */
import type { CDocumentContentBase } from '../../word/content/CDocumentContentBase.ts';
import type { CDocument } from '../../word/document/CDocument.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { CSelectedContent } from '../../word/transfer/CSelectedContent.ts';
import { CSelectedElement } from '../../word/transfer/CSelectedElement.ts';
import { Base64, encodeBase64 } from '../base/codecs/Base64.ts';
import { ExecuteNoHistory } from '../history/ExecuteNoHistory.ts';
import { BinaryPPTYLoader } from '../shapes/binary/BinaryPPTYLoader.ts';
import { CBinaryFileWriter } from '../shapes/binary/CBinaryFileWriter.ts';
import { paragraph as paragraphRecord } from '../shapes/binary/textRecords.ts';

// Text of slides on its way to other slides: a head, then contents that are sections with a name each.

const textSection = 'DocContent';
/** Fractions travel as whole numbers. */
const fixedPoint = 100_000;

interface SlideSize {
  readonly Width?: number;
  readonly Height?: number;
}

export function writeSlidePayload({ Elements }: CSelectedContent, document: CDocument): string {
  const writer = new CBinaryFileWriter();
  const { Width = 0, Height = 0 } = document as SlideSize;
  writer.WriteString2(document.Id);
  writer.WriteString2(document.Get_Theme().name ?? '');
  // A width of 25.4 is written as 2540000, as ULong holds no fractions.
  writer.WriteULong(Math.round(Width * fixedPoint));
  writer.WriteULong(Math.round(Height * fixedPoint));
  writer.WriteBool(true);
  writer.WriteULong(1);
  writer.WriteString2(textSection);
  // Blocks other than paragraphs are left out, and the count below is of what remains.
  const paragraphs = Elements.filter(({ Element }) => Element.IsParagraph());
  // The count is scaled like the sizes: 3 paragraphs are written as 300000, and the reader divides
  // by the same number.
  writer.WriteULong(paragraphs.length * fixedPoint);
  for (const { Element, SelectedAll } of paragraphs)
    writer.WriteRecord1(SelectedAll ? 1 : 0, Element as Paragraph, (value) => paragraphRecord.write(writer, value));
  return encodeBase64(writer.GetData(), 0, writer.pos, true);
}

/** The paragraphs for a text; null for what is no such data. */
export function readSlidePayload(data: string, content: CDocumentContentBase): CSelectedElement[] | null {
  const at = data.indexOf(';');
  const length = Number.parseInt(data.slice(0, at), 10);
  // The length in front counts bytes, and base64 takes four letters for three bytes, so a length
  // above that of the text can't be right. Without a semicolon, or with one at the start, at is
  // below 1.
  if (at < 1 || !(length > 0) || length > data.length) return null;
  const loader = new BinaryPPTYLoader();
  const { stream } = loader;
  stream.data = Base64.decode(data, false, length, at + 1);
  stream.size = length;
  stream.cur = stream.pos = 0;
  stream.GetString2();
  stream.GetString2();
  // The 8 bytes are the width and height, four bytes each.
  stream.Skip2(8);
  if (!stream.GetBool() || stream.GetULong() === 0 || stream.GetString2() !== textSection) return null;
  const elements: CSelectedElement[] = [];
  const read = (): void => {
    // The loop ends at the count or at the end of the data, whichever comes first, so a count that
    // is too high doesn't read on past the end.
    for (let count = stream.GetULong() / fixedPoint; count > 0 && stream.cur < length; count--) {
      // The mark comes before the paragraph's record, in the order in which WriteRecord1 got them.
      const isWhole = stream.GetUChar() === 1;
      elements.push(new CSelectedElement(paragraphRecord.readInto(loader, content.createParagraph()), isWhole));
    }
  };
  ExecuteNoHistory(read, null, []);
  return elements.length ? elements : null;
}
