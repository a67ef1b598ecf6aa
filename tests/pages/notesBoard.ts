/*
 * Builds a document of four long paragraphs with footnotes, endnotes, headers and footers, lays it
 * out, and draws its small pages three to a row on one large page. Short marks in plain strings
 * stand for the special parts: `write` turns them into note references, `furniture` into page
 * numbers. Margins, headers and footers are set before the layout, since they decide how much text
 * a page holds. The switch for even and odd headers is global, so it stays on through layout and
 * drawing and is turned off at the end.
 */
import { hdrftr_Footer, hdrftr_Header } from '#pravik/common/base/codes/binary/documentProperties.ts';
import {
  align_Center,
  align_Justify,
  align_Right,
  vertalign_SuperScript,
} from '#pravik/common/base/codes/textFormatting.ts';
import { g_fontManager, setEvenAndOddHeaders } from '#pravik/common/base/globals.ts';
import type { CGraphicsBase } from '#pravik/common/graphics/CGraphicsBase.ts';
import { CMatrix } from '#pravik/common/graphics/CMatrix.ts';
import { CGraphics } from '#pravik/common/graphics/canvas/CGraphics.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';
import { CHeaderFooter } from '#pravik/word/headers-footers/CHeaderFooter.ts';
import type { CFootEndnote } from '#pravik/word/notes/CFootEndnote.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import { CRunPageNum, CRunPagesCount } from '#pravik/word/run/elements/CRunPageNum.ts';
import { CRunEndnoteReference, CRunFootnoteReference } from '#pravik/word/run/elements/noteReferences.ts';
import { doc, p } from '../wordDocument.ts';
import { useFonts } from './fonts.ts';

const mm = 25.4 / 96;
const [width, height] = [100, 130];
const gap = 6;
const perRow = 3;
const lorem =
  'Headers and footers stand on every page, and notes at its end: the text leaves them the room that they need. What is too long goes on below a longer line on the next page. ';

/** Adds the numbers and the text of a note: `[foot:text]` and `[end:text]`. */
const write =
  (text: string) =>
  (paragraph: Paragraph): void => {
    const document = paragraph.LogicDocument as CDocument;
    paragraph.Pr.Jc = align_Justify;
    // The group in the pattern makes `split` keep the marks: "a[foot:b]c" gives "a", "[foot:b]"
    // and "c". A note's text therefore can't contain "]".
    for (const part of text.split(/(\[[^\]]*\])/)) {
      const run = paragraph.createRun();
      // A part that is no mark matches nothing, and the empty array leaves `kind` undefined, so it
      // goes in as plain text.
      const [, kind, note] = /^\[(\w+):(.*)\]$/.exec(part) ?? [];
      if (kind) {
        run.Pr.VertAlign = vertalign_SuperScript;
        const content = kind === 'foot' ? document.Footnotes.CreateFootnote() : document.Endnotes.CreateEndnote();
        fillNote(content, kind === 'foot', note!);
        run.AddToContent(0, new (kind === 'foot' ? CRunFootnoteReference : CRunEndnoteReference)(content));
      } else run.AddText(part);
      // One place before the end, so that the paragraph's last element stays last and the runs
      // keep the order of the text.
      paragraph.AddToContent(paragraph.Content.length - 1, run);
    }
  };

function fillNote(note: CFootEndnote, isFootnote: boolean, text: string): void {
  if (isFootnote) note.AddDefaultFootnoteContent();
  else note.AddDefaultEndnoteContent();
  // The default content has to be there already: its first element is the note's mark, which is
  // raised like the reference in the text, and the note's own text goes in behind it at place 2.
  const paragraph = note.GetFirstParagraph()!;
  const mark = paragraph.Content[0]!;
  if (mark.IsRun()) mark.Pr.VertAlign = vertalign_SuperScript;
  const run = paragraph.createRun();
  run.AddText(text);
  paragraph.AddToContent(2, run);
  // Comes after the text is added, so that mark and text get the same size.
  for (const item of paragraph.Content) if (item.IsRun()) item.Pr.FontSize = 8;
}

/** Text in which `#` is the number of the page and `$` that of all pages. */
function furniture(document: CDocument, type: number, text: string, align: number): CHeaderFooter {
  const shown = new CHeaderFooter(document.HdrFtr, document, null, type);
  const paragraph = shown.Content.GetFirstParagraph()!;
  paragraph.Pr.Jc = align;
  const run = paragraph.createRun();
  // "Page # of $" comes apart as "Page ", "#", " of ", "$" and an empty string, which the last
  // condition skips.
  for (const part of text.split(/([#$\n])/)) {
    // Counted anew for each part, because a piece of text can add many elements to the run.
    const position = run.Content.length;
    if (part === '#') run.AddToContent(position, new CRunPageNum());
    else if (part === '$') run.AddToContent(position, new CRunPagesCount());
    else if (part) run.AddText(part, position);
  }
  run.Pr.Bold = true;
  paragraph.AddToContent(0, run);
  return shown;
}

/** Pages with headers, footers, footnotes and endnotes. */
export async function notesBoard(page: (width: number, height: number) => CGraphicsBase): Promise<void> {
  await useFonts(['Times New Roman', 'Calibri', 'Arial'], lorem);
  const document = doc(
    [width, height],
    p('', write(`${lorem}[foot:The first note.]${lorem}[foot:${lorem}] ${lorem}`)),
    p('', write(`${lorem.repeat(2)}[end:An endnote.]${lorem}[foot:${lorem.repeat(10)}] ${lorem.repeat(3)}`)),
    p('', write(`${lorem}[foot:A note behind the long one.] ${lorem.repeat(4)}[end:${lorem}] ${lorem}`)),
    p('', write(`${lorem.repeat(3)}[end:The last endnote.]`)),
  );
  const { SectPr: sectPr } = document;
  setEvenAndOddHeaders(true);
  sectPr.SetPageMargins(12, 18, 12, 18);
  sectPr.SetPageMarginHeader(7);
  sectPr.SetPageMarginFooter(7);
  // Gives the first page a header of its own, here the tall one; the default and even headers
  // serve the pages after it.
  sectPr.Set_TitlePage(true);
  const tall =
    'A tall header on the first page\nneeds more room than the margin:\nthe text begins below\nits last line';
  sectPr.Set_Header_First(furniture(document, hdrftr_Header, tall, align_Center));
  sectPr.Set_Header_Default(furniture(document, hdrftr_Header, 'Odd page', align_Right));
  sectPr.Set_Header_Even(furniture(document, hdrftr_Header, 'Even page', 1));
  sectPr.Set_Footer_Default(furniture(document, hdrftr_Footer, 'Page # of $', align_Center));
  sectPr.Set_Footer_Even(furniture(document, hdrftr_Footer, 'Page # of $', align_Center));
  // The number of pages is known only after this, and the rows below are counted from it.
  document.RecalculateAllAtOnce(true);

  const rows = Math.ceil(document.Pages.length / perRow);
  // The sum is in millimetres, while `page` expects pixels. Seven pages would need three rows: 3 ×
  // 106 + 6 = 324 mm across and 3 × 136 + 6 = 414 mm down.
  const graphics = page(((width + gap) * perRow + gap) / mm, ((height + gap) * rows + gap) / mm);
  if (graphics instanceof CGraphics) graphics.m_oFontManager = g_fontManager;
  document.Pages.forEach((_, index) => {
    const place = new CMatrix();
    // Index 4 is the second page of the second row, at 6 + 106 = 112 and 6 + 136 = 142 mm.
    place.tx = gap + (index % perRow) * (width + gap);
    place.ty = gap + Math.floor(index / perRow) * (height + gap);
    graphics.transform3(place);
    // The grey outline uses the page's own transform and is drawn first, so the page's content
    // lies over it.
    graphics.p_color(160, 160, 160, 255);
    graphics.p_width(250);
    graphics.rect(0, 0, width, height);
    graphics.ds();
    document.DrawPage(index, graphics);
  });
  setEvenAndOddHeaders(false);
}
