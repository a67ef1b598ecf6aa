/*
 * Opens small documents from markup, runs list commands on them as a user would, and compares the
 * labels, styles and indents that come out. The documents start from the same three lists, and a
 * test adds the paragraphs, and styles where needed, that make its case. Commands work where the
 * cursor is, so moveTo comes before them, and shown recalculates the document before it reads the
 * labels. Where a test puts its document into the global editor, that is taken out again after the
 * test.
 */
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p, section } from '../../../tests/openedDocument.ts';
import { setEditor } from '../../common/base/globals.ts';
import type { EditorApi } from '../../common/base/services.ts';
import { CTextFormattingPasteData } from '../../common/formatting/text/CTextFormattingPasteData.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CNum } from './CNum.ts';
import { GetNumberingObjectByDeprecatedTypes } from './listDescriptions.ts';

beforeAll(useFontPack);
beforeEach(useHistory);
afterEach(() => setEditor(null));

/**
 * The indents are the same at every level, 360 twips to the left with the label hanging by as
 * much, so a paragraph's level can't be told from its indent. What is passed as more stands before
 * the text of the label, such as the link to a style.
 */
const level = (index: number, text: string, more = ''): string =>
  `<w:lvl w:ilvl="${index}"><w:start w:val="1"/><w:numFmt w:val="decimal"/>${more}<w:lvlText w:val="${text}"/><w:pPr><w:ind w:left="360" w:hanging="360"/></w:pPr></w:lvl>`;
/**
 * The style says which list and level number it, list 1 by default. This is the other half of the
 * link that a level makes with w:pStyle.
 */
const heading = (index: number, list = '<w:numId w:val="1"/>'): string =>
  `<w:style w:type="paragraph" w:styleId="Heading${index + 1}"><w:name w:val="heading ${index + 1}"/><w:pPr><w:numPr><w:ilvl w:val="${index}"/>${list}</w:numPr></w:pPr></w:style>`;
const definition = (id: number, levels: string): string =>
  `<w:abstractNum w:abstractNumId="${id}">${levels}</w:abstractNum>`;
/**
 * A list has the same number as its definition, so item(2) leads to definition 2.
 */
const list = (id: number): string => `<w:num w:numId="${id}"><w:abstractNumId w:val="${id}"/></w:num>`;
const linked = (index: number): string => `<w:pStyle w:val="Heading${index + 1}"/>`;
const item = (numId: number, index = 0): string =>
  `<w:numPr><w:ilvl w:val="${index}"/><w:numId w:val="${numId}"/></w:numPr>`;

/** Headings are numbered by list 1; 2 is another list, and 3 one that only says that it numbers headings. */
function open(body: string, styles = ''): CDocument {
  // Lists 1 and 3 have equal levels that both name the heading styles, but those styles name list
  // 1. The link of list 3 is therefore one-sided.
  const headings = level(0, '%1', linked(0)) + level(1, '%1.%2', linked(1));
  return openDocument(body, '', section(), {
    styles: heading(0) + heading(1) + styles,
    numbering:
      definition(1, headings) +
      definition(2, level(0, '%1)') + level(1, '%2)')) +
      definition(3, headings) +
      [1, 2, 3].map(list).join(''),
  });
}

function moveTo(document: CDocument, index: number): Paragraph {
  document.RemoveSelection();
  const paragraph = document.Content[index] as Paragraph;
  paragraph.MoveCursorToStartPos(false);
  paragraph.Document_SetThisElementCurrent(false);
  return paragraph;
}

function beInEditor(document: CDocument): void {
  // Has nothing to tell anybody; it is there for code that reports to the editor.
  const sendEvent = (): void => undefined;
  setEditor({ WordControl: { m_oLogicDocument: document }, sendEvent } as unknown as EditorApi);
}

/**
 * Compiled indents, in millimetres, include what comes from the list and the style and not just
 * what the paragraph says itself.
 */
const leftsOf = (document: CDocument): number[] =>
  (document.Content as Paragraph[]).map((one) => one.Get_CompiledPr2().ParaPr.Ind.Left!);

const shown = (document: CDocument): string[] => {
  document.RecalculateAllAtOnce(true);
  return (document.Content as Paragraph[]).map((one) => {
    // A paragraph without a style shows a dash, and one without a number has nothing before the
    // space, so plain text gives ' -'.
    const style = document.Styles!.Get(one.Pr.PStyle)?.GetName();
    return `${one.GetNumberingText()} ${style ?? '-'}`;
  });
};

test('labels that come from another list leave the headings to theirs', () => {
  const document = open(p('Title', linked(0)) + p('a', item(2)) + p('between', '') + p('new', ''));
  moveTo(document, 1);
  document.SwitchList('bullet');
  const title = moveTo(document, 0);
  document.SwitchList('bullet');
  // The heading has changed its label, yet its level still names its style.
  expect(title.getNumberingLevel(title.GetNumPr())!.GetPStyle()).toBe(title.Pr.PStyle);
  document.SwitchList('number');
  const other = moveTo(document, 1);
  document.SwitchList('number');
  expect(other.getNumberingLevel(other.GetNumPr())!.GetPStyle()).toBeUndefined();
  moveTo(document, 3);
  document.SwitchList('number');
  // Going down a level and back must not turn the new item into a heading, though a heading is
  // numbered the same way by now.
  document.SetListLevel(1);
  document.SetListLevel(0);
  expect(shown(document)).toEqual(['1. heading 1', '1. -', ' -', '1. -']);
});

// A plain line starts a list of its own, and the next chapter is still 2. With the outline level
// of a chapter it joins their list as 2, and the next chapter becomes 3.
test.each([
  ['', ['1 heading 1', '1. -', '2 heading 1']],
  ['<w:outlineLvl w:val="0"/>', ['1 heading 1', '2 -', '3 heading 1']],
])('between chapters, a line with the properties "%s" gets the number %j', (properties, expected) => {
  // The heading styles made above have no outline level, so the chapter states it itself.
  const chapter = p('Title', `${linked(0)}<w:outlineLvl w:val="0"/>`);
  const document = open(chapter + p('line', properties) + chapter);
  moveTo(document, 1);
  document.SwitchList('number');
  expect(shown(document)).toEqual(expected);
});

test('a paragraph takes the style of its new level only where that has its numbers from there', () => {
  const document = open(p('Title', linked(0)) + p('a', item(3)));
  moveTo(document, 0);
  document.SetListLevel(1);
  moveTo(document, 1);
  document.SetListLevel(1);
  expect(shown(document)).toEqual(['1.1 heading 2', '1.1 -']);
});

test.each([
  ['an item with indents of its own', p('a', item(2)) + p('b', `${item(2)}<w:ind w:left="900" w:hanging="200"/>`)],
  // The level of the heading names no style, the next one does.
  ['a heading', p('Title', linked(0)) + p('Part', `<w:pStyle w:val="Heading3"/><w:jc w:val="center"/>`)],
])('%s is back to what it was when it comes back to its level', (_what, body) => {
  // Written out because heading(2) would put the style at level 2. Here it is at level 0 of list
  // 1, which names Heading1 instead.
  const third = `<w:style w:type="paragraph" w:styleId="Heading3"><w:name w:val="heading 3"/><w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr></w:pPr></w:style>`;
  const document = open(body, third);
  const { Pr } = moveTo(document, 1);
  // A copy, so that later changes of the paragraph can't reach what it is compared with.
  const before = Pr.Copy();
  // Two steps in and one out leave the paragraph one step deeper, where it must still differ. The
  // last step below brings it back.
  for (const isDeeper of [true, true, false]) document.StepIndent(isDeeper);
  expect((document.Content[1] as Paragraph).Pr.Is_Equal(before)).toBe(false);
  document.StepIndent(false);
  expect((document.Content[1] as Paragraph).Pr.Is_Equal(before)).toBe(true);
});

test('a suggestion that was accepted is not back when an item comes back to its level', () => {
  const change = '<w:pPrChange w:id="1" w:author="Ann"><w:pPr/></w:pPrChange>';
  const document = open(p('a', item(2)) + p('b', `${item(2)}<w:jc w:val="center"/>${change}`));
  const suggested = moveTo(document, 1);
  document.StepIndent(true);
  // Accepted while the item is deeper: what is remembered from before the first step still holds
  // the suggestion, and coming back must not restore that part.
  document.AcceptRevisionChanges(undefined, true);
  document.StepIndent(false);
  expect([suggested.Pr.HavePrChange(), suggested.GetNumPr()!.Lvl]).toEqual([false, 0]);
});

// The third paragraph joins the list above it at the deeper level, as 1.2. The last one comes
// after a plain paragraph and starts again at 1, not at 1.1.
test('a new list that looks as the last one begins with the highest level of that', () => {
  const document = open(
    p('Title', item(3)) + p('deeper', item(3, 1)) + p('joined', '') + p('between', '') + p('new', ''),
  );
  moveTo(document, 2);
  document.SwitchList('number');
  moveTo(document, 4);
  document.SwitchList('number');
  expect(shown(document)).toEqual(['1 -', '1.1 -', '1.2 -', ' -', '1 -']);
});

test('numbers take the place of pictures', () => {
  const document = open(p('a', item(2)));
  const paragraph = moveTo(document, 0);
  const num = document.GetNumbering().GetNum(paragraph.GetNumPr()!.NumId!)!;
  const pictured = num.GetLvl(0)!.Copy();
  pictured.SetImage('star.png');
  // The list has no level of its own here, so the picture goes into its definition.
  num.SetLvl(pictured, 0);
  // Asks for numbers without saying which label, and that alone has to remove the picture.
  document.SetList({ Type: 'number' });
  expect(num.GetLvl(0)!.IsImageBullet()).toBe(false);
});

test('the first paragraph moves its list where the indents are those of a style, too', () => {
  const indented = `<w:style w:type="paragraph" w:styleId="Item"><w:name w:val="Item"/><w:pPr>${item(2)}<w:ind w:left="720" w:hanging="360"/></w:pPr></w:style>`;
  const document = open(['a', 'b'].map((text) => p(text, '<w:pStyle w:val="Item"/>')).join(''), indented);
  const [before] = leftsOf(document);
  moveTo(document, 0);
  document.StepIndent(true);
  const [first, second] = leftsOf(document);
  // More than a millimetre, so that a rounding difference doesn't pass for a step. The second item
  // must have moved along with the first.
  expect([first! > before! + 1, second]).toEqual([true, first]);
});

test('a list that begins anew keeps its look while another one by the same definition changes', () => {
  const document = open(['a', 'b', 'c'].map((text) => p(text, item(2))).join('') + p('Title', linked(0)));
  beInEditor(document);
  moveTo(document, 1);
  // From the second item on there is a row of its own, so the labels are 1), 1), 2) before the
  // bullet is set, and the bullet reaches the first item alone.
  document.StartNumbering(1);
  moveTo(document, 0);
  document.SwitchList('bullet');
  expect(shown(document)).toEqual(['· -', '1) -', '2) -', '1 heading 1']);
  document.StepIndent(true);
  const lefts = leftsOf(document);
  // The heading is in another list with the same indent of 360 twips, so it shows where the second
  // item stood before the step.
  expect([lefts[0]! > lefts[1]!, lefts[1]]).toEqual([true, lefts[3]]);
  moveTo(document, 2);
  document.SwitchList('bullet');
  moveTo(document, 0);
  document.SwitchList('number');
  expect(shown(document)).toEqual(['1. -', '· -', '· -', '1 heading 1']);
});

// The fourth item's list has no first number of its own and goes on with the row before it, so
// items two to four change together. The first and the last are in the list that doesn't begin
// anew, and change as a pair.
test.each([
  [0, ['· -', '1) -', '2) -', '3) -', '· -']],
  [1, ['1) -', '· -', '· -', '· -', '4) -']],
  [3, ['1) -', '· -', '· -', '· -', '4) -']],
])('a list that goes on counting from one that begins anew changes with it (at line %i)', (place, labels) => {
  const document = open(['a', 'b', 'c', 'd', 'e'].map((text) => p(text, item(2))).join(''));
  beInEditor(document);
  const paragraphs = document.Content as Paragraph[];
  const numbering = document.GetNumbering();
  const first = numbering.GetNum(paragraphs[0]!.GetNumPr()!.NumId!)!;
  const anew = first.CreateRestarted(0, 1)!;
  // A third list by the same definition, without a first number of its own. The constructor
  // doesn't enter it in the numbering, so AddNum has to follow.
  const next = new CNum(numbering, first.AbstractNumId);
  numbering.AddNum(next);
  // The entries count from 0 and the paragraphs from 1, since the first and the last item keep
  // their list.
  for (const [index, { Id }] of [anew, anew, next].entries()) paragraphs[index + 1]!.SetNumPr(Id, 0);
  // The last item gets 4) and not 2), because lists by one definition count on from each other.
  expect(shown(document)).toEqual(['1) -', '1) -', '2) -', '3) -', '4) -']);
  moveTo(document, place);
  document.SwitchList('bullet');
  expect(shown(document)).toEqual(labels);
});

// A new first number below the highest level makes no row of its own, and where several levels
// number styles all lists by the definition look alike. So the new label also reaches the items
// after the restart: there 5 becomes E and the next one F.
test.each([
  ['below the highest level', 2, [0, 1, 0, 1], 3, ['A. -', '1) -', 'B. -', '5) -']],
  ['among levels that number several styles', 3, [0, 0, 0, 0], 2, ['A. -', 'B. -', 'E. -', 'F. -']],
])('numbers that begin anew %s look as the others', (_where, id, levels, place, labels) => {
  const document = open(levels.map((one) => p('item', item(id, one))).join(''));
  beInEditor(document);
  moveTo(document, place);
  document.StartNumbering(5);
  moveTo(document, 0);
  document.SetList(GetNumberingObjectByDeprecatedTypes(1, 4));
  expect(shown(document)).toEqual(labels);
  const before = leftsOf(document);
  document.StepIndent(true);
  // The way each item has moved; the others must have gone as far as the first.
  const [step, ...steps] = leftsOf(document).map((left, index) => left - before[index]!);
  expect(step).toBeGreaterThan(1);
  for (const one of steps) expect(one).toBeCloseTo(step!);
});

test.each([
  ['numbers', 1, 7],
  ['bullets', 0, 2],
])('another label, of %s, leaves the text of an inner level where it stands', (_kind, type, subtype) => {
  const document = open(p('a', item(2)) + p('b', item(2, 1)));
  beInEditor(document);
  const before = leftsOf(document);
  moveTo(document, 1);
  document.SetList(GetNumberingObjectByDeprecatedTypes(type, subtype));
  // Makes sure that the command did something; otherwise equal indents would prove nothing.
  expect(shown(document)[1]).not.toBe('1) -');
  expect(leftsOf(document)).toEqual(before);
});

// In millimetres. The label begins at the sum of both, at 0, 12.7 and 0, and the text at Left,
// which is at most 2.54 further on.
test.each([
  [0, 0],
  [0, 12.7],
  [2.54, -2.54],
])('another label begins where the old one did where the text, at %d, leaves it no room', (Left, FirstLine) => {
  const document = open(p('a', item(2)));
  beInEditor(document);
  const paragraph = moveTo(document, 0);
  // The indents are changed in the level and not in the paragraph, so the new label has to take
  // them over from there.
  Object.assign(paragraph.getNumberingLevel(paragraph.GetNumPr())!.GetParaPr().Ind, { Left, FirstLine });
  document.SetList(GetNumberingObjectByDeprecatedTypes(1, 1));
  expect(shown(document)).toEqual(['1. -']);
  expect(paragraph.Get_CompiledPr2().ParaPr.Ind).toMatchObject({ Left, FirstLine });
});

// Indents in twips; the list itself has 360, and a step 720.
test.each([
  ['move with it, too', [360, 360, null], [1080, 1080, 1080]],
  ['keep their distance', [null, 900], [1080, 1620]],
  ['go where it is already, too', [-360, 360, null], [360, 360, 360]],
])('items of a list that have indents of their own %s', (_what, own, expected) => {
  // With null the item has no indent of its own and follows the list.
  const indent = (left: number | null): string => (left === null ? '' : `<w:ind w:left="${left}" w:hanging="360"/>`);
  const document = open(own.map((left) => p('a', item(2) + indent(left))).join(''));
  beInEditor(document);
  moveTo(document, 0);
  document.StepIndent(true);
  // Back from millimetres to twips, 1440 to an inch of 25.4. In the second case 360 and 900 both
  // grow by 720, to 1080 and 1620; in the third the first item goes from -360 to 360, where the
  // list already is.
  expect(leftsOf(document).map((left) => Math.round((left / 25.4) * 1440))).toEqual(expected);
});

test('items painted like one of a list further down count in their own list, and that one begins where it did', () => {
  const document = open(['a', 'b', 'c', 'd'].map((text) => p(text, item(2))).join('') + p('e', item(2, 1)));
  beInEditor(document);
  moveTo(document, 2);
  document.StartNumbering(1);
  const { Pr } = document.Content[4] as Paragraph;
  moveTo(document, 1);
  document.ApplyFormatting(new CTextFormattingPasteData(null, Pr.Copy()));
  // The second item takes the inner level but stays in the list of the first, where it is 1); at
  // the highest level it would be 2). The third still begins at 1).
  expect(shown(document)).toEqual(['1) -', '1) -', '1) -', '2) -', '1) -']);
  expect(leftsOf(document)[1]).toBe(leftsOf(document)[4]);
});

test('items painted like one of a list further down get its label where that is another one', () => {
  const document = open(['a', 'b', 'c'].map((text) => p(text, item(2))).join(''));
  beInEditor(document);
  moveTo(document, 2);
  document.StartNumbering(1);
  // The new row gets bullets while the first two items keep numbers. The lists now look different,
  // so the painted item must take the bullet as well.
  document.SwitchList('bullet');
  const { Pr } = document.Content[2] as Paragraph;
  moveTo(document, 1);
  document.ApplyFormatting(new CTextFormattingPasteData(null, Pr.Copy()));
  expect(shown(document)).toEqual(['1) -', '· -', '· -']);
});

test('headings whose numbers begin anew go on doing so when their level or their style changes', () => {
  const document = open(['a', 'b', 'c', 'd'].map((text) => p(text, linked(0))).join(''));
  // Without the restart the third and fourth would be 3 and 4. The same labels are expected after
  // the style is updated and again after the level has gone down and back.
  const headings = ['1 heading 1', '2 heading 1', '1 heading 1', '2 heading 1'];
  moveTo(document, 2);
  document.StartNumbering(1);
  document.UpdateStyleBySelection('heading 1');
  expect(shown(document)).toEqual(headings);
  document.SetListLevel(1);
  document.SetListLevel(0);
  expect(shown(document)).toEqual(headings);
});
