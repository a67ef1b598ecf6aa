/*
 * Builds a small document with a heading, a table, two list items, a shape, a header and a footer,
 * and returns it in binary form. The long text goes in first, into the paragraphs that exist at
 * that moment; the helpers for lists, shape and page numbers then add their own content to the
 * same document. That order keeps the long text out of what they add.
 */
import { hdrftr_Footer, hdrftr_Header } from '../../common/base/codes/binary/documentProperties.ts';
import { c_oKweMultiLevelNumbering as lists } from '../../common/base/codes/numberingFormats.ts';
import { createShape } from '../../common/shapes/create/createShape.ts';
import { BinaryFileWriter } from '../binary/BinaryFileWriter.ts';
import type { CDocument } from '../document/CDocument.ts';
import { ParaDrawing } from '../drawing/ParaDrawing.ts';
import { CHeaderFooter } from '../headers-footers/CHeaderFooter.ts';
import { CRunPageNum } from '../run/elements/CRunPageNum.ts';
import { ParaRun } from '../run/ParaRun.ts';
import { CTable } from '../table/CTable.ts';

const words = 'What most documents have: words, numbers like 1,234.56 (and brackets), and more than one line of them. ';
/**
 * Put before the words in each filled paragraph, so that letters of both cases and all ten digits
 * occur there at least once.
 */
const letters = 'abcdefghijklmnopqrstuvwxyz ABCDEFGHIJKLMNOPQRSTUVWXYZ 0123456789 ';
/** The fonts that most documents are written in, and their usual sizes. */
const looks = [
  ['Calibri', 11],
  ['Times New Roman', 12],
] as const;

/** Items with a tab, and a word that is bold. */
function addLists(document: CDocument): void {
  for (const kind of [lists.Bullet, lists.Numbered]) {
    const num = document.GetNumbering().CreateNum();
    num.CreateDefault(kind);
    const paragraph = document.createParagraph();
    const [run, bold] = [new ParaRun(paragraph), new ParaRun(paragraph)];
    run.AddText('An item\t');
    bold.AddText('with weight');
    bold.SetBold(true);
    paragraph.AddToContent(0, run);
    paragraph.AddToContent(1, bold);
    paragraph.SetNumPr(num.GetId(), 0);
    // Both items go in at place 1, right after the heading, so the numbered one, added last,
    // stands above the bulleted one.
    document.Internal_Content_Add(1, paragraph);
  }
}

function addShape(document: CDocument): void {
  const [width, height] = [40, 20];
  const paragraph = document.GetFirstParagraph()!;
  const holder = new ParaDrawing(width, height, null, null, document, paragraph);
  const shape = createShape('rect', { x: 0, y: 0, width, height }, true);
  shape.setParent(holder);
  holder.Set_GraphicObject(shape);
  // A drawing stands in the text as an element of a run, so it gets a run of its own, placed
  // before the text of the first paragraph, which is the heading.
  const run = new ParaRun(paragraph);
  run.AddToContent(0, holder);
  paragraph.AddToContent(0, run);
}

function addPageNumber(document: CDocument, type: number): void {
  const margin = new CHeaderFooter(document.HdrFtr, document, null, type);
  document.SectPr.Set_HdrFtr(type === hdrftr_Header, false, false, margin);
  const paragraph = margin.Content.GetFirstParagraph()!;
  const run = new ParaRun(paragraph);
  run.AddToContent(0, new CRunPageNum());
  paragraph.AddToContent(0, run);
}

/** Fills an empty document with some of what most documents have, and gives its binary. */
export function writeSample(document: CDocument): Uint8Array {
  // Both this and the heading go in at place 0. The heading comes second and so ends up above the
  // table.
  document.Internal_Content_Add(0, new CTable(null, document, true, 2, 2, [80, 80]));
  const heading = document.createParagraph();
  document.Internal_Content_Add(0, heading);
  heading.SetParagraphStyle('Heading 1');
  for (const [index, paragraph] of document.GetAllParagraphs({ All: true }).entries()) {
    const run = new ParaRun(paragraph);
    run.AddText(letters + words.repeat(3));
    // The heading keeps the font and size of its style. The others take turns by index: 1 gives
    // Times New Roman at 12, 2 gives Calibri at 11.
    if (paragraph !== heading) {
      const [Name, size] = looks[index % looks.length]!;
      const font = { Name, Index: -1 };
      run.Set_RFonts2({ Ascii: font, HAnsi: font });
      run.SetFontSize(size);
    }
    paragraph.AddToContent(0, run);
  }
  addLists(document);
  addShape(document);
  for (const type of [hdrftr_Header, hdrftr_Footer]) addPageNumber(document, type);
  return new BinaryFileWriter(document).GetResult();
}
