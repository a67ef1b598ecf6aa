/*
 * Opens small documents in which w:vanish hides text, and checks that layout, numbering, cursor,
 * selection, copies, fields and headings treat it as absent. The mark at a paragraph's end and the
 * text in its runs are hidden separately, and the paragraph vanishes as a whole only when both
 * are. Each test builds its own document from strings of markup, so none depends on what another
 * has done.
 */
import { beforeAll, expect, test } from 'vitest';
import { GetHeadingsByHeadings } from '#pravik/common/graphics/print/headings.ts';
import { CopyProcessor } from '#pravik/exchange/clipboard/CopyProcessor.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import { useFontPack } from './fontPack.ts';
import { openDocument, run, section } from './openedDocument.ts';

// Paragraphs that are hidden as a whole, and text that is.

beforeAll(useFontPack);

const vanish = '<w:vanish/>';
const list = '<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr>';
/**
 * The look of the text follows that of the mark unless it is given: item('gone', vanish) hides
 * both, item('half', vanish, '') only the mark.
 */
const item = (text: string, mark = '', look = mark): string =>
  `<w:p><w:pPr>${list}<w:rPr>${mark}</w:rPr></w:pPr>${run(text, look)}</w:p>`;
/**
 * The items find this through numId 1, and "%1." makes the first of them "1.".
 */
const numbering =
  '<w:abstractNum w:abstractNumId="1"><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="1"/></w:num>';

test('hidden paragraphs take no room and no number, and the cursor passes them', () => {
  const body = item('one') + item('gone', vanish) + item('half', vanish, '') + item('last');
  const document = openDocument(body, '', section(), { numbering });
  const paragraphs = document.Content as Paragraph[];
  const [first, hidden, half] = paragraphs;
  const bounds = paragraphs.map((paragraph) => paragraph.Get_PageBounds(0));
  // Equal lower edges mean that the hidden paragraph has no height.
  expect(bounds[1]!.Bottom).toBeCloseTo(bounds[0]!.Bottom, 3);
  expect(half!.Y).toBeCloseTo(first!.Get_PageBounds(0).Bottom, 3);
  // "half" still counts, as its text is visible; only "gone" has no number, and the next goes on
  // with 2.
  expect(paragraphs.map((paragraph) => paragraph.GetNumberingText())).toEqual(['1.', '', '2.', '3.']);
  document.MoveCursorToStartPos();
  // Three steps pass the letters of "one"; the fourth has to land in paragraph 2, not in the
  // hidden 1.
  for (let steps = 0; steps < 4; steps++) document.MoveCursorRight();
  expect(document.CurPos.ContentPos).toBe(2);
  document.MoveCursorUp();
  expect(document.CurPos.ContentPos).toBe(0);

  // What is typed there shows the paragraph again.
  hidden!.MoveCursorToEndPos();
  // The cursor was moved through the paragraph alone, so the document still has to be told which
  // paragraph receives the typing.
  document.CurPos.ContentPos = 1;
  document.EnterText('!');
  document.RecalculateAllAtOnce(true);
  expect(hidden!.GetNumberingText()).toBe('2.');
  expect(hidden!.Get_PageBounds(0).Bottom).toBeGreaterThan(hidden!.Y + 3);
});

test('hidden text takes no room before what is clicked', () => {
  const document = openDocument(`<w:p>${run('hidden text ', vanish)}${run('seen')}</w:p>`, '', section());
  const paragraph = document.Content[0] as Paragraph;
  const { X, Y } = paragraph;
  // Between the second and the third letter.
  const found = paragraph.getSearchPosByXY(X + 3.6, Y + 1, 0).getPos();
  // Run 1 is the visible one, as the hidden run before it keeps index 0; position 2 in it is after
  // "se".
  expect([found?.Get(0), found?.Get(1)]).toEqual([1, 2]);
});

test('hidden text between words of two directions moves no caret and no selection, and takes no step', () => {
  // The same line is measured without and with the hidden run, so no fixed coordinates are needed.
  const [seen, other] = ['', run('xy ', vanish)].map((hidden) => {
    const document = openDocument(`<w:p>${run('אב ')}${hidden}${run('גד one')}</w:p>`, '', section());
    const paragraph = document.Content[0] as Paragraph;
    document.MoveCursorToStartOfDocument();
    const carets: string[] = [];
    // Notes the starting place too, then one for each step. A step spent within hidden text would
    // make the list longer and the comparison fail.
    do carets.push(paragraph.GetCalculatedCurPosXY().X.toFixed(2));
    while (document.MoveCursorRight());
    document.MoveCursorToStartOfDocument();
    for (let step = 0; step < 4; step++) document.MoveCursorRight(true);
    return [carets, paragraph.getSelectionRects(0).map(({ X, W }) => [X.toFixed(2), W.toFixed(2)])];
  });
  expect(other).toEqual(seen);
});

test('other programs get no hidden text with a copy', () => {
  // "secret" stands within a word, and "gone" is a whole paragraph, which must not even leave an
  // empty line.
  const body = `<w:p>${run('one')}${run('secret', vanish)}${run('line')}</w:p>${item('gone', vanish)}<w:p>${run('last')}</w:p>`;
  const document = openDocument(body, '', section(), { numbering });
  document.SelectAll();
  const copy = new CopyProcessor(document);
  expect(copy.getText().trim()).toBe('oneline\r\nlast');
  // With each tag turned into a bar, only tags may stand between the two texts, so a list number
  // left over from "gone" would fail as well.
  expect(copy.getHtml('').replaceAll(/<[^>]*>/g, '|')).toMatch(/^\|+oneline\|+last\|+$/);
});

/** What people see of a paragraph. */
function shownOf(paragraph: Paragraph): string {
  const shown: string[] = [];
  // Answering false lets the walk go on to the next run.
  paragraph.CheckRunContent((one) => {
    if (!one.isHidden()) shown.push(one.GetText());
    return false;
  });
  return shown.join('').trim();
}
/**
 * The look goes on each run, the field signs included, so vanish hides the field entirely. "old"
 * is a result that only an update replaces.
 */
const field = (code: string, look = ''): string => {
  const pr = `<w:rPr>${look}</w:rPr>`;
  const sign = (kind: string): string => `<w:r>${pr}<w:fldChar w:fldCharType="${kind}"/></w:r>`;
  return `<w:p>${sign('begin')}<w:r>${pr}<w:instrText>${code}</w:instrText></w:r>${sign('separate')}${run('old', look)}${sign('end')}</w:p>`;
};
/**
 * Two more ways to be hidden: through a character style, Gone, and through a paragraph style,
 * Secret.
 */
const styles = `<w:style w:type="paragraph" w:styleId="H"><w:name w:val="heading 1"/><w:pPr><w:outlineLvl w:val="0"/></w:pPr></w:style><w:style w:type="character" w:styleId="Gone"><w:name w:val="Gone"/><w:rPr>${vanish}</w:rPr></w:style><w:style w:type="paragraph" w:styleId="Secret"><w:name w:val="Secret"/><w:rPr>${vanish}</w:rPr></w:style>`;

test.each(['REF there', 'REF there \\* MERGEFORMAT'])(
  'what is hidden in a text stays so in references to it, however often these are renewed: %s',
  (code) => {
    // "secret" is hidden only by its paragraph's style, which the paragraph with the reference
    // lacks; "seen" switches that off for itself.
    const source = `<w:bookmarkStart w:id="1" w:name="there"/>${run('secret')}${run('seen', '<w:vanish w:val="0"/>')}<w:bookmarkEnd w:id="1"/>`;
    const body = `<w:p><w:pPr><w:pStyle w:val="Secret"/></w:pPr>${source}</w:p>${field(code)}`;
    const document = openDocument(body, '', section(), { styles });
    // The second renewal starts from the result of the first.
    for (let times = 0; times < 2; times++) document.UpdateFields();
    expect(shownOf(document.Content[1] as Paragraph)).toBe('seen');
  },
);

test('tables of contents and of figures, and what leads through a PDF, list nothing that is hidden', () => {
  const heading = (text: string): string => `<w:p><w:pPr><w:pStyle w:val="H"/></w:pPr>${text}</w:p>`;
  const headings = heading(run('One') + run('note', '<w:rStyle w:val="Gone"/>')) + heading(run('Solutions', vanish));
  const body =
    field('TOC \\o "1-1"') + field('TOC \\c Figure') + headings + field('SEQ Figure') + field('SEQ Figure', vanish);
  const document = openDocument(body, '', section(), { styles });
  document.UpdateFields();
  // "One1" is the heading with its page number, "11" the figure's number with its page. The third
  // text is the heading itself, which also shows that each table has just one entry: a second
  // would push it further down.
  expect((document.Content as Paragraph[]).slice(0, 3).map(shownOf)).toEqual(['One1', '11', 'One']);
  expect(GetHeadingsByHeadings(document).map(({ desc }) => desc)).toEqual(['One']);
});
