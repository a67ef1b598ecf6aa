/*
 * Checks that one text flows through a chain of linked boxes, and that the chain survives saving,
 * undo, removal and copying. The helpers build documents whose boxes have room for a known number
 * of lines. From these, shown finishes the layout and reports each box as a page, counted from 0,
 * with the letters seen there, such as 0:ab; linksOf reads the tags that tie the boxes together in
 * the saved file.
 */
import { beforeAll, expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { p, section } from '../../../tests/openedDocument.ts';
import { filesOf, open, save, textOf } from '../../../tests/savedDocument.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import { LinkedBoxes } from '../../common/shapes/objects/text/LinkedBoxes.ts';
import type { CDocument } from '../document/CDocument.ts';

beforeAll(useFontPack);

/** A box in a line, with room for some lines of 10 points. */
const box = (lines: number, text: string): string => {
  // A line of 10 points is 127,000 EMU high, so two lines give 255,000. The extra 1000 is slack of
  // less than a tenth of a point.
  const size = `cx="1270000" cy="${lines * 127_000 + 1000}"`;
  const shape = `<wps:wsp><wps:cNvSpPr txBox="1"/><wps:spPr><a:xfrm><a:off x="0" y="0"/><a:ext ${size}/></a:xfrm><a:prstGeom prst="rect"/></wps:spPr>${text}<wps:bodyPr lIns="0" tIns="0" rIns="0" bIns="0"/></wps:wsp>`;
  return `<w:p><w:r><w:drawing><wp:inline><wp:extent ${size}/><wp:docPr id="1" name="b"/><a:graphic><a:graphicData uri="http://schemas.microsoft.com/office/word/2010/wordprocessingShape">${shape}</a:graphicData></a:graphic></wp:inline></w:drawing></w:r></w:p>`;
};
const letters = ['a', 'b', 'c', 'd', 'e', 'f', 'g'];
const story = letters.map((text) => p(text)).join('');
/**
 * The shared id ties the boxes together, and seq orders those after the first. The page break puts
 * the third box on page 1.
 */
const bodyOf = (text: string): string =>
  [
    box(2, `<wps:txbx id="7"><w:txbxContent>${text}</w:txbxContent></wps:txbx>`),
    box(3, '<wps:linkedTxbx id="7" seq="1"/>'),
    '<w:p><w:r><w:br w:type="page"/></w:r></w:p>',
    box(1, '<wps:linkedTxbx id="7" seq="2"/>'),
  ].join('');
const body = bodyOf(story);

/** The same as older programs say it. */
const olderBox = (id: string, lines: number, text: string, next = ''): string =>
  `<w:p><w:r><w:pict><v:rect id="${id}" style="width:100pt;height:${lines * 10 + 1}pt" stroked="f"><v:textbox inset="0,0,0,0" style="mso-next-textbox:${next}"><w:txbxContent>${text}</w:txbxContent></v:textbox></v:rect></w:pict></w:r></w:p>`;
/**
 * Each box names the next one by its id, and the last names none.
 */
const olderBody = olderBox('a', 2, story, '#b') + olderBox('b', 3, '', '#c') + olderBox('c', 2, '');

const boxesOf = (document: CDocument): CShape[] =>
  document.GetAllDrawingObjects().map(({ GraphicObj }) => GraphicObj as unknown as CShape);

/** What each box shows, with its page. */
function shown(document: CDocument): string[] {
  // Layout runs in steps, and the later boxes can only be asked for their part once it is
  // complete.
  while (document.FullRecalc.Continue) document.step();
  return boxesOf(document).map((one) => {
    one.recalculate();
    const text = one.getShownText()!;
    // The boxes share one text, and each shows one page of it. This is the index of that page
    // within the text; GetAbsolutePage below turns it into the page of the document.
    const page = one.linked!.pageOf(one);
    const { Pos, EndPos } = text.Pages[page]!;
    // EndPos itself belongs to the page, hence the 1. A paragraph in the range may still have no
    // line here, and is left out.
    const seen = text.Content.slice(Pos, EndPos + 1)
      .filter((paragraph) => !paragraph.IsEmptyPage(text.private_GetElementPageIndex(paragraph.Index, page)))
      .map((paragraph) => paragraph.GetText().trim());
    return `${text.GetAbsolutePage(page)}:${seen.join('')}`;
  });
}
const linksOf = (document: CDocument): string[] =>
  textOf(filesOf(document), 'word/document.xml').match(/<wps:(?:txbx|linkedTxbx)[^>]*>/g)!;

test('a text runs through its boxes, wherever they stand, also when some of them go', () => {
  const document = open(makeDocx({ body: body + section() }));
  // The last box has room for one line but shows both f and g: what no further box can take stays
  // with it.
  const all = ['0:ab', '0:cde', '1:fg'];
  expect(shown(document)).toEqual(all);
  const links = ['<wps:txbx id="7">', '<wps:linkedTxbx id="7" seq="1"/>', '<wps:linkedTxbx id="7" seq="2"/>'];
  expect(linksOf(document)).toEqual(links);
  expect(shown(open(save(document)))).toEqual(all);

  const [first, second] = boxesOf(document);
  // Where the second box stands, its own lines are pressed.
  const text = first!.getDocContent()!;
  // Page 1 of the text is the part in the second box, and c is its first letter. As neither box is
  // turned, the matrix of the first leads there too.
  const { X, Y } = text.Pages[1]!;
  expect(first!.transformText.TransformPointY(X, Y)).toBeCloseTo(second!.transform.ty, 1);
  text.MoveCursorToXY(X + 1, Y + 1, false, true, 0);
  expect(text.GetCurrentParagraph()!.GetText().trim()).toBe('c');

  // The removal runs inside edit, and the calls of Document_Undo below take it back as a whole.
  const remove = (shape: CShape): void =>
    void document.edit(0, () => (shape.parent as unknown as { Remove_FromDocument(): void }).Remove_FromDocument());
  remove(second!);
  // The text skips the gap: c, d and e move on to the third box, across the page break.
  expect(shown(document)).toEqual(['0:ab', '1:cdefg']);
  document.Document_Undo();
  expect(shown(document)).toEqual(all);
  // The next one takes the text of the first.
  remove(first!);
  expect(shown(document)).toEqual(['0:abc', '1:defg']);
  // The links that remain are numbered afresh: the former seq 1 is now saved as the txbx, and the
  // former seq 2 as seq 1.
  expect(linksOf(document)).toEqual(links.slice(0, 2));
  document.Document_Undo();
  expect(shown(document)).toEqual(all);
});

test('boxes that older programs have linked are linked, and saved as those of today', () => {
  const document = open(makeDocx({ body: olderBody + section() }));
  // Without a page break all three boxes stand on page 0, and the last has room for both f and g.
  const all = ['0:ab', '0:cde', '0:fg'];
  expect(shown(document)).toEqual(all);
  expect(linksOf(document)).toHaveLength(3);
  expect(shown(open(save(document)))).toEqual(all);
});

test('linked boxes have a place before their text is laid out: drawings in it ask for that', () => {
  const [box] = boxesOf(open(makeDocx({ body: olderBody + section() })));
  // A new chain has no laid out pages to choose a matrix by, so the box must answer with its own
  // transformText, the very same object.
  new LinkedBoxes().add(box!, 0);
  expect(box!.Get_ParentTextTransform()).toBe(box!.transformText);
});

test('copies that are made together are linked to each other', () => {
  const document = open(makeDocx({ body: bodyOf(letters.map((text) => p(text, '')).join('')) + section() }));
  document.SelectAll();
  const selected = document.GetSelectedContent();
  const last = document.GetLastParagraph()!;
  document.edit(0, () => selected.Insert({ Paragraph: last, ContentPos: last.Get_EndPos(false) }));
  // These paragraphs take more height than those of story, so the first box holds only a. The
  // first two copies follow on page 1, and the copied page break sends the third to page 2.
  const copied = ['0:a', '0:bc', '1:defg', '1:a', '1:bc', '2:defg'];
  expect(shown(document)).toEqual(copied);
  // Six tags with two ids: the copies form a chain of their own instead of joining the one they
  // were taken from.
  expect(new Set(linksOf(document).map((link) => /id="\d+"/.exec(link)![0])).size).toBe(2);
  document.Document_Undo();
  expect(shown(document)).toEqual(copied.slice(0, 3));
  document.Document_Redo();
  expect(shown(document)).toEqual(copied);
  expect(shown(open(save(document)))).toEqual(copied);
});

test('a box that is turned otherwise shows its part of the text as it stands there', () => {
  // The lookahead allows no other a:xfrm before seq="1", so the second box is turned and not the
  // first. The value 5400000 is 90 degrees, at 60,000 to the degree.
  const xml = body.replace(/<a:xfrm>(?=(?:(?!<a:xfrm>).)*seq="1")/s, '<a:xfrm rot="5400000">');
  const document = open(makeDocx({ body: xml + section() }));
  // Called for the layout alone: the pages and matrices read below depend on it.
  shown(document);
  const [first, second] = boxesOf(document);
  const text = first!.getDocContent()!;
  const { X, Y } = text.Pages[1]!;
  const matrix = first!.Get_ParentTextTransform(1);
  const at = (x: number, y: number): number[] => [matrix.TransformPointX(x, y), matrix.TransformPointY(x, y)];
  const [corner, below] = [at(X, Y), at(X, Y + 5)];
  expect(corner[0]).toBeCloseTo(second!.transformText.tx, 3);
  // After a quarter turn clockwise, down in the text is left on the page: going down by 5 lowers x
  // by 5 and leaves y as it was.
  expect([corner[0]! - below[0]!, corner[1]! - below[1]!].map(Math.round)).toEqual([5, 0]);
  // A point of the page leads to the same place.
  const page = first!.linked!.pageAt([(corner[0]! + below[0]!) / 2, corner[1]! + 1, 0]);
  expect(page).toBe(1);
  // What is selected of it is seen there, too.
  text.SelectAll();
  const turns = text.Pages.map((_, own) => text.getSelectionRects(own)[0]!.Transform?.shy);
  // An upright matrix has 0 for shy and the quarter turn gives 1, so the selection is turned in
  // the middle box only.
  expect(turns.map(Math.round as (turn?: number) => number)).toEqual([0, 1, 0]);
});
