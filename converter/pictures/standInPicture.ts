import { EmfRecord, EmfWriter, fontLook, ints, textBlock, unitsOfPoint as unit } from './metafile/EmfWriter.ts';

// Some programs keep the pictures of embedded documents in a form of their own. A small drawing of what such a document
// begins with stands in their place, as a metafile, which all office programs show.

const letterHeight = 10 * unit;
const lineHeight = Math.round(13 * unit);
const room = Math.round(4 * unit);
/** More of a line than any such picture shows. */
const mostLetters = 500;

/** @param lines what the document begins with, each line with its cells; sizes are points */
export function standInPicture(lines: readonly (readonly string[])[], width: number, height: number): Uint8Array {
  const [right, bottom] = [Math.max(Math.round(width * unit), 100), Math.max(Math.round(height * unit), 100)];
  const columns = lines.reduce((most, cells) => Math.max(most, cells.length), 1);
  const picture = new EmfWriter();
  picture.add(EmfRecord.backgroundMode, ints(1));
  picture.add(EmfRecord.rectangle, ints(0, 0, right - 1, bottom - 1));
  picture.add(EmfRecord.clip, ints(0, 0, right, bottom));
  picture.select(EmfRecord.font, fontLook('Arial', letterHeight));
  for (const [row, cells] of lines.entries())
    for (const [column, cell] of cells.entries()) {
      const top = room + row * lineHeight;
      if (!cell || top > bottom) continue;
      const left = room + Math.round((column * (right - room)) / columns);
      picture.add(EmfRecord.text, ...textBlock(cell.slice(0, mostLetters), left, top));
    }
  return picture.finish(right, bottom);
}
