import { BinaryFileWriter } from '../binary/BinaryFileWriter.ts';
import type { CDocument } from '../document/CDocument.ts';
import { ParaRun } from '../run/ParaRun.ts';
import { CTable } from '../table/CTable.ts';

const words = 'What most documents have: words, numbers like 1,234.56 (and brackets), and more than one line of them. ';
const letters = 'abcdefghijklmnopqrstuvwxyz ABCDEFGHIJKLMNOPQRSTUVWXYZ 0123456789 ';
/** The fonts that most documents are written in, and their usual sizes. */
const looks = [
  ['Calibri', 11],
  ['Times New Roman', 12],
] as const;

/** Fills an empty document with some of what most documents have, and gives its binary. */
export function writeSample(document: CDocument): Uint8Array {
  document.Internal_Content_Add(0, new CTable(null, document, true, 2, 2, [80, 80]));
  const heading = document.createParagraph();
  document.Internal_Content_Add(0, heading);
  heading.SetParagraphStyle('Heading 1');
  for (const [index, paragraph] of document.GetAllParagraphs({ All: true }).entries()) {
    const run = new ParaRun(paragraph);
    run.AddText(letters + words.repeat(3));
    if (paragraph !== heading) {
      const [Name, size] = looks[index % looks.length]!;
      const font = { Name, Index: -1 };
      run.Set_RFonts2({ Ascii: font, HAnsi: font });
      run.SetFontSize(size);
    }
    paragraph.AddToContent(0, run);
  }
  return new BinaryFileWriter(document).GetResult();
}
