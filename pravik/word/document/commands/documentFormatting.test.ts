/*
 * Runs editing commands of a document on small texts and compares what they leave behind:
 * alignment, lists, styles, shading, borders, outline, tables, equations and controls. A test
 * builds its document with `open`, from plain paragraphs, or with `openDocument`, from
 * WordprocessingML where it needs cells, controls or styles. It then places the cursor or a
 * selection, which decides what a command works on, and reads the result from the paragraphs, from
 * `getFormatting` or through `listed`. Steps within a test build on each other, and undo brings
 * back the text for the next round, so their order matters. The later tests share one theme: a
 * selection that only reaches the start of the next paragraph.
 */
import { beforeAll, beforeEach, expect, it, test } from 'vitest';
import { useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { openDocument, section, table, p as text } from '../../../../tests/openedDocument.ts';
import { doc, p } from '../../../../tests/wordDocument.ts';
import { border_Single } from '../../../common/base/codes/borders.ts';
import { para_Hyperlink, para_Math } from '../../../common/base/codes/paraItems.ts';
import {
  align_Center,
  align_Justify,
  align_Left,
  align_Right,
  vertalign_SubScript,
  vertalign_SuperScript,
} from '../../../common/base/codes/textFormatting.ts';
import { CDocumentBorder } from '../../../common/formatting/CDocumentBorder.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { CTable } from '../../table/CTable.ts';
import type { CDocument } from '../CDocument.ts';

beforeAll(useFontPack);
// Tests count steps of undo, so the history is set up before each of them and not once, as the
// fonts are.
beforeEach(useHistory);

/**
 * Gives one paragraph for each text, laid out, with the cursor at the start of the first one and
 * nothing selected. Tests rely on that position when they call a command without moving first.
 */
function open(...texts: string[]): CDocument {
  const document = doc([100, 200], ...texts.map((text) => p(text)));
  document.RecalculateAllAtOnce(true);
  document.MoveCursorToStartOfDocument();
  return document;
}

/**
 * The content has to be whole paragraphs, since the control wraps blocks and not a part of a line.
 * The lock goes into the file text as it is given, so it must be a value that WordprocessingML
 * knows.
 */
const control = (content: string, lock = 'unlocked'): string =>
  `<w:sdt><w:sdtPr><w:lock w:val="${lock}"/></w:sdtPr><w:sdtContent>${content}</w:sdtContent></w:sdt>`;

/** The labels of all paragraphs, with their texts. */
const listed = (document: CDocument): string[] => {
  // Commands have just changed the lists, so the layout is brought up to date before the labels
  // are read. The tab between a label and its text is read as a space, which gives "1. one".
  document.RecalculateAllAtOnce(true);
  return (document.Content as Paragraph[]).map((one) => one.GetText({ TabSymbol: ' ' }).trim());
};

it.each([
  ['SwitchText', ['Bold'], 'Bold', true, false],
  ['SwitchVertAlign', [vertalign_SuperScript], 'VertAlign', vertalign_SuperScript, 0],
  ['SwitchVertAlign', [vertalign_SubScript], 'VertAlign', vertalign_SubScript, 0],
] as const)('%s(%s) is taken back by the same command, and each is one step', (command, values, field, on, off) => {
  const document = open('one two', 'three');
  const state = (): unknown => document.getFormatting().get_TextPr()[field];
  // The rows name commands with different parameter types, so the call goes through a common
  // signature.
  const run = (): unknown => (document[command] as (value: unknown) => unknown)(values[0]);
  document.SelectAll();
  run();
  expect(state()).toBe(on);
  run();
  expect(state()).toBe(off);
  // One undo takes back the second switch alone, so the first value is seen again. Were both
  // switches one step, the formatting would be off here. Everything is selected anew so that the
  // state is read over the same text as before.
  document.Document_Undo();
  document.SelectAll();
  expect(state()).toBe(on);
});

test('what differs within the selection is told as unknown', () => {
  const document = open('one', 'two');
  // Only the paragraph with the cursor is centred, so the two differ and the selection has no
  // common alignment.
  document.AlignParagraphs(align_Center);
  document.SelectAll();
  expect(document.getFormatting().get_ParaPr().get_Jc()).toBeUndefined();
  // An alignment that only a part of the selection has doesn't count as set: the switch centres
  // both paragraphs and doesn't take it back from the first.
  document.SwitchAlignment(align_Center);
  expect(document.getFormatting().get_ParaPr().get_Jc()).toBe(align_Center);
});

test('a paragraph tells the spaces that it asks for, whatever it shares with its neighbours, and a level that all have', () => {
  const document = open('one', 'two');
  const [one, two] = document.Content as Paragraph[];
  one!.Set_Spacing({ After: 8 });
  two!.Set_Spacing({ Before: 12, After: 8 });
  two!.SetOutlineLvl(0);
  const told = (): unknown[] => {
    const { Spacing, OutlineLvl } = document.getFormatting().get_ParaPr();
    return [Spacing.Before, Spacing.After, OutlineLvl];
  };
  document.MoveCursorToStartOfDocument();
  // The first paragraph has no space before and no outline level of its own, which is told as 0
  // and 9.
  expect(told()).toEqual([0, 8, 9]);
  document.SelectAll();
  // The spaces before are 0 and 12 and the levels 9 and 0, so both are unknown. The space after is
  // 8 in both and stays known.
  expect(told()).toEqual([undefined, 8, undefined]);
  // Moving without extending ends the selection at its right edge, which puts the cursor into the
  // second paragraph.
  document.MoveCursorRight(false, false);
  expect(told()).toEqual([12, 8, 0]);
});

it.each([
  [
    false,
    [align_Center, align_Left, align_Justify, align_Right],
    [align_Center, align_Center, align_Left, align_Right],
  ],
  [true, [align_Center, align_Right, align_Justify, align_Left], [align_Center, align_Center, align_Right, align_Left]],
])('an alignment that is seen already is taken back (right to left: %s)', (isRtl, after, pressed) => {
  const document = open('one');
  const paragraph = document.Content[0] as Paragraph;
  paragraph.SetParagraphBidi(isRtl);
  // Each press starts from what the last one left. From left to right, centre gives centre, and
  // centre again falls back to left. Left is then seen already, so pressing it gives justify, and
  // right gives right. From right to left the two sides change places, so the fallback is right.
  const seen = pressed.map((alignment) => {
    document.SwitchAlignment(alignment);
    return document.getFormatting().get_ParaPr().get_Jc();
  });
  expect(seen).toEqual(after);
  // Files name the side where the text ends.
  expect(paragraph.Pr.Jc).toBe(align_Right);
});

test('a paragraph below a list goes on with it, and other bullets change all of it', () => {
  const document = open('one', 'two', 'three');
  document.SwitchList('number');
  document.MoveCursorDown();
  // The cursor is in "two", right below the numbered "one", so the paragraph joins that list as
  // its second item and doesn't start again at 1.
  document.SwitchList('number');
  expect(listed(document)).toEqual(['1. one', '2. two', 'three']);
  document.SwitchList('bullet');
  expect(listed(document)).toEqual(['• one', '• two', 'three']);
  // Pressing the same kind again takes only the paragraph with the cursor out of the list, while
  // another kind, as above, changes every item.
  document.SwitchList('bullet');
  expect(listed(document)).toEqual(['• one', 'two', 'three']);
  // Two undos take back the two bullet commands, one step each, and leave the numbers.
  document.Document_Undo();
  document.Document_Undo();
  expect(listed(document)).toEqual(['1. one', '2. two', 'three']);
});

test('a selection in a list becomes a list of its own', () => {
  const document = open('one', 'two', 'three');
  document.SelectAll();
  document.SwitchList('bullet');
  document.RemoveSelection();
  document.MoveCursorToStartOfDocument();
  // The selection makes the difference: with a mere cursor in the list, another kind of label
  // would change all three items.
  document.MoveCursorToEndOfLine(true);
  document.SwitchList('number');
  expect(listed(document)).toEqual(['1. one', '• two', '• three']);
});

test('the outline follows the headings, and leads to them', () => {
  const document = open('before', 'One', 'text', 'Deeper', 'text', 'Two');
  const { DocumentOutline: outline } = document;
  const paragraphs = document.Content as Paragraph[];
  // Pairs of paragraph index and outline level. The paragraphs between them stay plain text and
  // get no entry.
  for (const [index, level] of [
    [1, 0],
    [3, 1],
    [5, 0],
  ] as const)
    paragraphs[index]!.SetOutlineLvl(level);
  outline.SetUse(true);
  const entries = (): string[] => outline.Elements.map(({ Lvl }, index) => `${Lvl} ${outline.GetText(index)}`);
  // The first entry has no text: it stands for what comes before the first heading. Entry numbers
  // therefore differ from paragraph numbers, and entry 2 is "Deeper", paragraph 3.
  expect(entries()).toEqual(['0 ', '0 One', '1 Deeper', '0 Two']);
  outline.GoTo(2);
  document.UpdateDocumentOutlinePosition();
  expect([document.GetCurrentParagraph()?.Index, outline.CurPos]).toEqual([3, 2]);
  // The content of a heading includes the deeper headings below it: "One" reaches from paragraph 1
  // to 4 and ends before "Two", which has the same level.
  outline.SelectContent(1);
  expect([document.Selection.StartPos, document.Selection.EndPos]).toEqual([1, 4]);
  // The entries are numbered 0 to 3, so 4 leads nowhere.
  expect(outline.GoTo(4)).toBe(-1);
  outline.GoTo(1);
  document.EnterText('x');
  // Typing concerns the same heading as its undo. The outline is brought up to date in between, so
  // that what waits afterwards comes from the undo.
  outline.UpdateAll();
  document.Document_Undo();
  expect([...outline.ParagraphsToUpdate.keys()]).toEqual([paragraphs[1]!.Id]);
  outline.SetUse(false);
});

test('a few words take the character style that is linked with a chosen one, and a style chosen again ends other formatting', () => {
  const look =
    '<w:style w:type="character" w:styleId="TitleChar"><w:name w:val="Title Char"/><w:link w:val="Title"/></w:style>';
  const title =
    '<w:style w:type="paragraph" w:styleId="Title"><w:name w:val="Title"/><w:link w:val="TitleChar"/></w:style>';
  const document = openDocument(text('one two'), '', section(), { styles: title + look });
  useHistory();
  document.MoveCursorToStartOfDocument();
  for (let count = 3; count > 0; count--) document.MoveCursorRight(true, false);
  document.ApplyStyle('Title');
  const paragraph = document.Content[0] as Paragraph;
  // One value for each item of the paragraph, the run of its end included; null marks an item that
  // isn't a run.
  const looks = (): unknown[] => paragraph.Content.map((item) => (item.IsRun() ? (item as ParaRun).Pr.RStyle : null));
  const id = document.Styles!.GetStyleIdByName('Title Char');
  // Three steps select "one", which gets a run of its own. The character style goes there, the
  // rest and the paragraph stay without a style, and yet the formatting names the paragraph style
  // that was chosen.
  expect([paragraph.Pr.PStyle, looks()]).toEqual([undefined, [id, undefined, undefined]]);
  expect(document.getFormatting().get_ParaPr().get_StyleName()).toBe('Title');
  // The next word begins where the last one ends.
  document.MoveCursorRight(false, false);
  for (let count = 4; count > 0; count--) document.MoveCursorRight(true, false);
  document.ApplyStyle('Title');
  expect([paragraph.Pr.PStyle, looks().slice(0, 2)]).toEqual([undefined, [id, id]]);
  // Without a selection the style goes to the paragraph. The first call sets it, and the second,
  // with the style there already, clears the character styles from the runs.
  document.RemoveSelection();
  document.ApplyStyle('Title');
  document.ApplyStyle('Title');
  expect([document.Styles!.GetName(paragraph.Pr.PStyle!), looks().some(Boolean)]).toEqual(['Title', false]);
  document.SelectAll();
  // A character style chosen by its own name goes to the runs even when whole paragraphs are
  // selected, and the paragraph keeps its style.
  document.ApplyStyle('Title Char');
  expect([document.Styles!.GetName(paragraph.Pr.PStyle!), looks()[0]]).toEqual(['Title', id]);
});

test.each([
  ['the page', (words: string) => words],
  ['a cell', (words: string) => table(words) + text('')],
  ['a control', (words: string) => `<w:sdt><w:sdtPr/><w:sdtContent>${words}</w:sdtContent></w:sdt>`],
])('a word is shaded by itself on %s', (_name, around) => {
  const document = openDocument(around(text('one two')));
  document.MoveCursorToStartOfDocument();
  for (let count = 3; count > 0; count--) document.MoveCursorRight(true, false);
  // The command goes to whichever content holds the cursor: the page, the cell or the control. As
  // only a word is selected, the shade belongs to its run and not to the paragraph.
  document.onTarget('SetParagraphShd', { Value: 0, Fill: { r: 255, g: 0, b: 0 } } as never);
  const [paragraph] = document.GetAllParagraphs({ All: true });
  const shaded = paragraph!.Content.filter((item) => item.IsRun() && (item as ParaRun).Pr.Shd);
  expect([paragraph!.Pr.Shd, shaded.length]).toEqual([undefined, 1]);
});

test('borders at the cursor are those of the box that its paragraph shares with its neighbours', () => {
  const document = open('one', 'two', 'three', 'four');
  const paragraphs = document.Content as Paragraph[];
  const line = (Size: number): CDocumentBorder => Object.assign(new CDocumentBorder(), { Value: border_Single, Size });
  // Equal borders join the first three paragraphs into one box. The fourth has none and stays
  // outside, so it must keep none when the box changes.
  for (const one of paragraphs.slice(0, 3)) one.SetParagraphBorders({ Left: line(1) });
  paragraphs[1]!.Document_SetThisElementCurrent(false);
  document.onTarget('SetParagraphBorders', { Left: line(2) });
  expect(paragraphs.map(({ Pr }) => Pr.Brd.Left?.Size)).toEqual([2, 2, 2, undefined]);
});

test('a heading that has lost its number, or has that of another list, gets its own back with its style', () => {
  const styles =
    '<w:style w:type="paragraph" w:styleId="Part"><w:name w:val="Part"/><w:pPr><w:numPr><w:numId w:val="1"/></w:numPr></w:pPr></w:style>';
  const numbering =
    '<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num><w:num w:numId="2"><w:abstractNumId w:val="0"/></w:num>';
  // The style brings the list with number 1; what is passed in `look` stands in the paragraph
  // itself and goes before it, as list 2 does for the second heading.
  const heading = (look: string): string =>
    `<w:p><w:pPr><w:pStyle w:val="Part"/>${look}</w:pPr><w:r><w:t>one</w:t></w:r></w:p>`;
  const document = openDocument(
    heading('') + heading('<w:numPr><w:ilvl w:val="0"/><w:numId w:val="2"/></w:numPr>'),
    '',
    section(),
    {
      styles,
      numbering,
    },
  );
  useHistory();
  const paragraph = document.Content[0] as Paragraph;
  const isNumbered = (): boolean => paragraph.GetNumPr()?.IsValid() === true;
  document.MoveCursorToStartOfDocument();
  // At the start of a numbered paragraph, removing backwards takes the number away first.
  document.Remove(-1);
  expect(isNumbered()).toBe(false);
  document.ApplyStyle('Part');
  // The indent must be undefined, not just equal: the paragraph keeps none of its own and follows
  // the style again.
  expect([isNumbered(), paragraph.Pr.Ind.Left]).toEqual([true, undefined]);
  const other = document.Content[1] as Paragraph;
  const isSameList = (): boolean => other.GetNumPr()?.NumId === paragraph.GetNumPr()?.NumId;
  expect(isSameList()).toBe(false);
  other.Document_SetThisElementCurrent(false);
  document.ApplyStyle('Part');
  expect(isSameList()).toBe(true);
});

test('a table in the place of an empty end of a section is as wide as the page, whatever text stands before', () => {
  const document = openDocument(`${text('some words before')}<w:p><w:pPr>${section()}</w:pPr></w:p>${text('')}`);
  useHistory();
  (document.Content[1] as Paragraph).Document_SetThisElementCurrent(false);
  document.AddTable(2, 1);
  const [width] = (document.Content[1] as CTable).TableGrid;
  // 2500 twentieths of a point, at 1440 to the inch and 25.4 mm to the inch, are about 44.1 mm.
  expect(width).toBeCloseTo((2500 * 25.4) / 1440, 1);
});

it('lines that are selected to the start of the next paragraph are meant without that one', () => {
  const document = open('one', 'two', 'three');
  const paragraphs = (): Paragraph[] => document.Content as Paragraph[];
  // Two lines down from the start, the selection ends before the first letter of "three", so it
  // reaches that paragraph without holding any of its text.
  const select = (): void => {
    document.MoveCursorToStartPos(false);
    for (let count = 0; count < 2; count++) document.MoveCursorDown(true);
  };
  select();
  expect(document.GetSelectedText(false)).toBe('one\r\ntwo\r\n');
  // What is typed over them leaves it alone, too.
  document.EnterText('x');
  expect(listed(document)).toEqual(['x', 'three']);
  document.Document_Undo();
  select();
  document.AddNewParagraph();
  document.EnterText('x');
  // Enter leaves one empty paragraph for the two lines and puts the cursor at the start of
  // "three". Enter and the typed letter are two steps, hence two undos.
  expect(listed(document)).toEqual(['', 'xthree']);
  document.Document_Undo();
  document.Document_Undo();
  select();
  expect(document.getTextForTable()).toHaveLength(2);
  document.AlignParagraphs(align_Center);
  document.SwitchList('number');
  // The third paragraph isn't centred. Were it counted, the alignment would differ within the
  // selection and be undefined.
  expect(document.getFormatting().get_ParaPr().get_Jc()).toBe(align_Center);
  expect(paragraphs().map(({ Pr }) => Pr.Jc)).toEqual([align_Center, align_Center, undefined]);
  expect(listed(document)).toEqual(['1. one', '2. two', 'three']);
});

it.each([
  ['a cell', table(text('one') + text('two')), [align_Center, undefined]],
  ['a control', control(text('one') + text('two')), [align_Center, undefined]],
  ['the text before a control', text('one') + control(text('two')), [align_Center, undefined]],
  ['a locked control', control(text('one'), 'contentLocked') + text('two'), [undefined, undefined]],
])('a selected line is meant alone in %s', (_place, body, expected) => {
  // A paragraph always follows, so that the body doesn't end with a table or a control.
  const document = openDocument(body + text('three'));
  document.MoveCursorToStartPos(false);
  document.MoveCursorDown(true);
  document.AlignParagraphs(align_Center);
  const [one, two] = document.GetAllParagraphs({ All: true });
  // The first two paragraphs are looked up wherever they stand, in a cell or a control. Only "one"
  // is centred, and inside the locked control not even that.
  expect([one, two].map((paragraph) => paragraph!.Pr.Jc)).toEqual(expected);
});

test('a table and an equation come right behind the lines that are selected', () => {
  const document = openDocument(text('one') + text('two') + text('three'));
  const select = (): void => {
    document.MoveCursorToStartPos(false);
    for (let count = 0; count < 2; count++) document.MoveCursorDown(true);
  };
  select();
  document.AddTable(1, 1);
  expect(document.Content.map((element) => element.IsTable())).toEqual([false, false, true, false]);
  document.Document_Undo();
  select();
  // With a selection, `AddParaMath` doesn't ask through a control but inserts at once. Two lines
  // of text are too much for one equation, so they stay, and `selectForEquation` moves the cursor
  // to the end of "two", where the equation goes.
  document.AddParaMath();
  const hasEquation = ({ Content }: Paragraph): boolean => Content.some((item) => item.Type === para_Math);
  expect((document.Content as Paragraph[]).map(hasEquation)).toEqual([false, true, false]);
});

test('a selected line above a locked control can be replaced, and a table comes between the two', () => {
  const document = openDocument(text('one') + control(text('two'), 'sdtContentLocked') + text('three'));
  const select = (): void => {
    document.MoveCursorToStartPos(false);
    document.MoveCursorDown(true);
  };
  select();
  document.AddTable(1, 1);
  // In order: "one", the table, the locked control and "three". The table goes before the control,
  // whose content can't be changed.
  expect(document.Content.map((element) => element.IsTable())).toEqual([false, true, false, false]);
  document.Document_Undo();
  select();
  document.EnterText('x');
  // The second element is a control and not a paragraph; it still gives its text, so `listed` can
  // read it.
  expect(listed(document)).toEqual(['x', 'two', 'three']);
});

test('a line that Enter takes the place of leaves no link behind', () => {
  const link = '<w:hyperlink w:anchor="a"><w:r><w:t>there</w:t></w:r></w:hyperlink>';
  const document = openDocument(`<w:p>${link}</w:p>${text('below')}`);
  document.MoveCursorToStartPos(false);
  document.MoveCursorDown(true);
  document.AddNewParagraph();
  // Enter has left the cursor at the start of "below". One step back leads into the emptied line,
  // where typed text would land in the link if it were still there.
  document.MoveCursorLeft(false, false);
  document.EnterText('x');
  const [first] = document.Content as Paragraph[];
  expect(first!.Content.some(({ Type }) => Type === para_Hyperlink)).toBe(false);
  expect(listed(document)).toEqual(['x', 'below']);
});

test.each(['richText', 'text', 'checkBox'] as const)('a control (%s) takes in a selected line alone', (kind) => {
  const document = openDocument(text('one') + text('two'));
  document.MoveCursorToStartPos(false);
  document.MoveCursorDown(true);
  // The text controls hold the selected line without the paragraph below it. A check box shows
  // only its sign.
  expect(document.addControl(kind)?.GetInnerText().trim()).toBe(kind === 'checkBox' ? '☐' : 'one');
  expect(document.Content.at(-1)!.GetText().trim()).toBe('two');
});
