/*
 * Tests the style commands of a document from end to end: making, changing, renaming, removing and
 * listing styles, with undo. Each document test opens a small laid-out document, selects whole
 * paragraphs, runs commands and compares the looks that result from style and direct formatting
 * together. The history and the editor are global, so open sets them and they are cleared after
 * each test. The last test needs no document and compares text properties directly.
 */
import { afterEach, beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { doc, p } from '../../../../tests/wordDocument.ts';
import { UnderlineKind } from '../../../common/base/codes/binary/documentProperties.ts';
import { setEditor, setHistory } from '../../../common/base/globals.ts';
import type { EditorApi } from '../../../common/base/services.ts';
import { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { CHistory } from '../../../common/history/CHistory.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import { CStyles } from '../../styles/CStyles.ts';
import type { CDocument } from '../CDocument.ts';

beforeAll(useFontPack);
afterEach(() => {
  setHistory(null);
  setEditor(null);
});

/**
 * Styles are set and the text is laid out before the history exists, so undo in a test can't reach
 * back into this preparation.
 */
function open(...texts: string[]): CDocument {
  const document = doc([100, 200], ...texts.map((text) => p(text)));
  document.Styles = new CStyles();
  document.Styles.OnEndDocumentLoad(document);
  document.RecalculateAllAtOnce(true);
  setHistory(new CHistory(document));
  setEditor({ WordControl: { m_oLogicDocument: document }, sendEvent() {} } as unknown as EditorApi);
  return document;
}

/**
 * Selects one paragraph from end to end. The paragraph's selection and the document's have to
 * agree, so the document's range is set by hand to this one index.
 */
function select(document: CDocument, index: number): Paragraph {
  document.RemoveSelection();
  const paragraph = document.Content[index] as Paragraph;
  paragraph.MoveCursorToStartPos(false);
  paragraph.Document_SetThisElementCurrent(false);
  paragraph.SelectAll(1);
  document.Selection.Use = true;
  document.Selection.StartPos = index;
  document.Selection.EndPos = index;
  return paragraph;
}

const styleOf = (document: CDocument, index: number): string | undefined =>
  document.getStyleName([document.Content[index] as Paragraph]);
/**
 * Reads the compiled look, so bold counts whether it comes from the style or from the text itself.
 */
const isBold = (document: CDocument, index: number): boolean =>
  (document.Content[index] as Paragraph).Get_CompiledPr2(false).TextPr.Bold === true;

/** A style of the first paragraph's look, on both. */
function makeStyle(document: CDocument): void {
  select(document, 0);
  document.FormatText({ Bold: true });
  const source = document.onTarget('GetStyleFromFormatting')!;
  source.put_Name('Mine');
  // Gives the new style to the first paragraph, too, as that is still selected; the second gets it
  // by name below.
  document.Add_NewStyle(source);
  select(document, 1);
  document.ApplyStyle('Mine');
}

test('a style is made of formatted text, follows other text, and gets another name, base and follower', () => {
  const document = open('one', 'two', 'three');
  makeStyle(document);
  // The third paragraph was never touched and shows that the new style stays off other text.
  expect([0, 1, 2].map((index) => [styleOf(document, index), isBold(document, index)])).toEqual([
    ['Mine', true],
    ['Mine', true],
    ['Normal', false],
  ]);
  // The linked character style got no name, so it takes that of the style with " Char" added.
  expect(document.getStyleByName('Mine Char')?.TextPr.Bold).toBe(true);

  // The text that the style was made of follows it, too, and so would its number in a list.
  const source = select(document, 1);
  document.FormatText({ Bold: false, Italic: true });
  document.UpdateStyleBySelection('Mine');
  // The italics have passed into the style, so the direct formatting of the text is gone.
  expect(source.TextPr.Value.Italic).toBeUndefined();
  // The first paragraph was not selected, yet it loses its bold because it has the same style.
  expect([isBold(document, 0), document.getStyleByName('Mine Char')?.TextPr.Italic]).toEqual([false, true]);
  // One undo takes back the look of the style, its linked style and the cleaned-up text together.
  document.Document_Undo();
  expect(isBold(document, 0)).toBe(true);

  document.ChangeStyle('Mine', { name: 'Yours', basedOn: 'heading 1', next: 'Normal' });
  expect(document.getStyleState('Yours')).toMatchObject({ basedOn: 'heading 1', next: 'Normal', isBuiltIn: false });
  expect([styleOf(document, 0), document.getStyleByName('Yours Char') !== null]).toEqual(['Yours', true]);
  // A style can't be based on its own heir, and built-in ones keep their names.
  document.ChangeStyle('heading 1', { name: 'Other', basedOn: 'Yours', next: 'Normal' });
  // The style "Yours" is based on "heading 1" by now, so this base would close a circle and is
  // refused.
  expect(document.getStyleState('heading 1')?.basedOn).not.toBe('Yours');
});

test('fields that name a style know its new name', () => {
  const document = open('one', 'two');
  makeStyle(document);
  // The first code writes the name in lower case and must be found all the same. The second has it
  // without quotes, which the new name needs because of its space.
  for (const code of ['TOC \\o "1-2" \\h \\t "mine,3,Normal,4"', 'STYLEREF Mine \\n \\* Upper'])
    document.AddComplexField(code);
  // Picks the fields by the start of their instruction and cuts trailing spaces, so the comparison
  // is about the code alone.
  const codes = (): string[] =>
    document.getAllFields().flatMap((field) => /^(?:TOC|STYLE).*\S/.exec(field.GetInstructionLine().trim()) ?? []);
  const before = codes();
  document.ChangeStyle('Mine', { name: 'My own', basedOn: 'Normal', next: 'Normal' });
  // Sorted, so that the order in which fields are found doesn't matter here.
  expect(codes().sort()).toEqual(['STYLEREF "My own" \\n \\* Upper', 'TOC \\o "1-2" \\h \\t "My own,3,Normal,4"']);
  document.Document_Undo();
  document.RecalculateAllAtOnce(true);
  expect(codes()).toEqual(before);
});

test('nothing refers to a style that is gone; undo brings all of it back', () => {
  const document = open('one', 'two');
  makeStyle(document);
  // The second paragraph is still selected and has the style "Mine", so the style made from it is
  // based on that one.
  const heir = document.onTarget('GetStyleFromFormatting')!;
  heir.put_Name('Heir');
  document.Add_NewStyle(heir);
  expect(document.getStyleState('Heir')?.basedOn).toBe('Mine');
  const [run] = (document.Content[0] as Paragraph).Content;
  // Gives a run the linked character style, so that removing the style has a reference inside the
  // text to deal with as well.
  document.edit(0, () =>
    (run as unknown as { Set_RStyle(id: string): void }).Set_RStyle(document.getStyleByName('Mine Char')!.Id),
  );
  document.Remove_Style('Mine');
  const state = (): unknown[] => [
    styleOf(document, 0),
    styleOf(document, 1),
    document.getStyleState('Heir')?.basedOn,
    document.getStyleByName('Mine Char')?.Name,
    Boolean((run as unknown as { GetRStyle(): string | undefined }).GetRStyle()),
  ];
  // The first paragraph falls back to the default, the heir keeps its paragraph but gets a new
  // base, and the linked style goes together with the run's reference to it.
  expect(state()).toEqual(['Normal', 'Heir', 'Normal', undefined, false]);
  document.Document_Undo();
  expect(state()).toEqual(['Mine', 'Heir', 'Mine', 'Mine Char', true]);
});

test('a built-in style takes the look of other text, and gets its first one back', () => {
  const document = open('one', 'two');
  select(document, 1);
  document.ApplyStyle('heading 1');
  const look = (): unknown => (document.Content[1] as Paragraph).Get_CompiledPr2(false).TextPr.FontSize;
  // Read before the style changes, as the size to come back to at the end.
  const first = look();
  select(document, 0);
  document.FormatText({ FontSize: 31 });
  document.UpdateStyleBySelection('heading 1');
  const heading = document.getStyleState('heading 1');
  // The second paragraph shows 31 through the style alone. Its outline level is still 0 although
  // the look came from plain text, since a heading must remain one.
  expect([
    look(),
    styleOf(document, 0),
    heading?.isChanged,
    (document.Content[1] as Paragraph).GetOutlineLvl(),
  ]).toEqual([31, 'heading 1', true, 0]);
  // For a built-in style removal means a reset, and it is possible here because the style has been
  // changed.
  document.Remove_Style('heading 1');
  expect([look(), document.getStyleState('heading 1')?.isChanged]).toEqual([first, false]);
});

test('headings stand in the list of styles down to the level below those that are used', () => {
  const document = open('one');
  const { Styles: styles } = document;
  const headings = [0, 1, 2].map((level) => styles!.Get(styles!.GetDefaultHeading(level))!);
  // Only the second and third heading are set to stay hidden until used; the first is left as it
  // is.
  for (const heading of headings.slice(1)) Object.assign(heading, { semiHidden: true, unhideWhenUsed: true });
  const listed = (): boolean[] => headings.map((heading) => styles!.isListed(heading));
  // With no heading in use the second is listed already. Using it below brings in the third, and
  // undo takes that away again.
  expect(listed()).toEqual([true, true, false]);
  select(document, 0);
  document.ApplyStyle('heading 2');
  expect(listed()).toEqual([true, true, true]);
  document.Document_Undo();
  expect(listed()).toEqual([true, true, false]);
});

test('a style takes from a text what all of it looks like, and later changes of the style reach every word', () => {
  const document = open('title and more', 'other');
  const paragraph = select(document, 0);
  paragraph.RemoveSelection();
  paragraph.MoveCursorToStartPos(false);
  // Extends the selection by five characters, over the word "title" alone.
  for (let step = 0; step < 'title'.length; step++) paragraph.MoveCursorRight(true, false);
  document.FormatText({ Italic: true, RTL: true });
  select(document, 0);
  document.FormatText({ FontSize: 31 });
  document.ApplyStyle('heading 1');
  document.UpdateStyleBySelection('heading 1');
  const heading = document.getStyleByName('heading 1')!;
  // All of the text has size 31, so the style takes it. Italics and direction belong to one word
  // and stay out.
  expect([heading.TextPr.FontSize, heading.TextPr.Italic, heading.TextPr.RTL]).toEqual([31, undefined, undefined]);
  select(document, 1);
  document.ApplyStyle('heading 1');
  document.FormatText({ FontSize: 20 });
  // The style now changes by way of the other paragraph, without the first being selected.
  document.UpdateStyleBySelection('heading 1');
  // Empty runs have no look that could be seen, so they are left out.
  const looks = paragraph.Content.flatMap((run) =>
    run.IsRun() && run.Content.length ? run.Get_CompiledPr(false) : [],
  );
  // Size 20 in all runs shows that the direct 31 was taken off when the style took it over;
  // otherwise it would still hide the style. The first word keeps its own italics and direction.
  expect(looks.map(({ FontSize, Italic, RTL }) => [FontSize, Italic, RTL])).toEqual([
    [20, true, true],
    [20, false, false],
    [20, false, false],
  ]);
});

test('text that is underlined otherwise than its style stays so', () => {
  const [own, given] = [new CTextPr(), new CTextPr()];
  Object.assign(own, { Underline: true, FontSize: 9, UnderlineKind: UnderlineKind.wave });
  Object.assign(given, { Underline: true, FontSize: 9 });
  // DropGiven alters the object it is called on, so both directions work on copies and compare
  // with the untouched originals.
  const [waved, plain] = [own.Copy(), given.Copy()];
  waved.DropGiven(given);
  plain.DropGiven(own);
  // The equal size is dropped on both sides. The underline stays on both because its kind differs:
  // dropped, it would take on the kind of the style.
  expect([waved, plain].map((one) => [one.FontSize, one.Underline, one.UnderlineKind])).toEqual([
    [undefined, true, UnderlineKind.wave],
    [undefined, true, undefined],
  ]);
});
