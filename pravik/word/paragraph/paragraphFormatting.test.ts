/*
 * Checks formatting edits on paragraphs of small documents built in memory: setters, styles,
 * lists, the format painter and clearing. An action usually goes through `edit` together with a
 * reader, and the value the reader gives is compared with the expected one. Some readers look at
 * `Pr`, which holds only what the paragraph sets itself, others at compiled properties, where
 * styles count too; several tests depend on that difference. Ids and history are shared state, so
 * they are set up before a document is built.
 */
import { beforeEach, expect, test } from 'vitest';
import { edit, runsOf, useHistory } from '../../../tests/editing.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { c_oKweMultiLevelNumbering } from '../../common/base/codes/numberingFormats.ts';
import { align_Center, align_Right, tab_Left } from '../../common/base/codes/textFormatting.ts';
import { resetIds } from '../../common/base/globals.ts';
import { CParaTab, CParaTabs } from '../../common/formatting/paragraph/CParaTabs.ts';
import { CTextFormattingPasteData } from '../../common/formatting/text/CTextFormattingPasteData.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CStyles } from '../styles/CStyles.ts';
import type { Paragraph } from './Paragraph.ts';

beforeEach(() => {
  resetIds();
  useHistory();
});

/** A document with the styles of a new one, and a numbered list. */
function documentWithStyles(...texts: string[]): { document: CDocument; paragraphs: Paragraph[]; list: string } {
  const document = doc([200, 200], ...texts.map((text) => p(text)));
  document.Styles = new CStyles();
  const num = document.Numbering.CreateNum();
  num.CreateDefault(c_oKweMultiLevelNumbering.Numbered);
  // The paragraphs existed before these styles did, so whatever was compiled for them has to be
  // worked out again.
  for (const paragraph of document.Content as Paragraph[]) paragraph.RecalcCompiledPr();
  return { document, paragraphs: document.Content as Paragraph[], list: num.Get_Id() };
}

const tabsAt = (...positions: number[]): CParaTabs => {
  const tabs = new CParaTabs();
  for (const position of positions) tabs.Add(new CParaTab(tab_Left, position));
  return tabs;
};

// Each row gives a name, an action, a reader and the expected value. Setting `Left` alone must
// leave `Right` unset, as `Set_Ind` skips missing sides unless it is deleting. The step goes from
// 0 to the next line of the 12.5 mm grid: floor(0.05 / 12.5) + 1 = 1 step. Stops given as 40, 20
// come back in order of position. In the text of runs, `|` parts two runs and a number before a
// colon is a font size.
test.each<[string, (paragraph: Paragraph) => void, (paragraph: Paragraph) => unknown, unknown]>([
  ['alignment', (one) => one.Set_Align(align_Center), ({ Pr }) => Pr.Jc, align_Center],
  ['one indent', (one) => one.Set_Ind({ Left: 5 }), ({ Pr: { Ind } }) => [Ind.Left, Ind.Right], [5, undefined]],
  ['a step of the indent', (one) => one.IncreaseDecreaseIndent(true), ({ Pr }) => Pr.Ind.Left, 12.5],
  ['tabs', (one) => one.Set_Tabs(tabsAt(40, 20)), ({ Pr }) => Pr.Tabs?.Tabs.map(({ Pos }) => Pos), [20, 40]],
  ['spacing', (one) => one.Set_Spacing({ Before: 3 }), ({ Pr }) => Pr.Spacing.Before, 3],
  ['right to left', (one) => one.SetParagraphBidi(true), ({ Pr }) => Pr.Bidi, true],
  ['a bigger font', (one) => one.IncDec_FontSize(true), (one) => runsOf(one), '12:some| text'],
])('sets %s', (_name, action, read, expected) => {
  const [paragraph] = documentWithStyles('some text').paragraphs as [Paragraph];
  // Two letters in, the cursor stands inside "some". With nothing selected, the font row then
  // changes that word alone and splits the run behind it.
  paragraph.Set_ParaContentPos(paragraph.placeAtDistance(2));
  expect(
    edit(
      () => action(paragraph),
      () => read(paragraph),
    ),
  ).toEqual(expected);
});

test('text that was drawn loses the look of a heading with its style', () => {
  const { document, paragraphs } = documentWithStyles('title', 'text');
  const [title, text] = paragraphs as [Paragraph, Paragraph];
  const sizeOf = ({ Content }: Paragraph): unknown => (Content[0] as ParaRun).Get_CompiledPr(false).FontSize;
  const size = sizeOf(text);
  // With tracking on, the paragraph's first change keeps the earlier formatting, which the
  // rejection below brings back.
  document.TrackRevisions = true;
  title.Style_Add(document.Styles!.GetDefaultHeading(0)!);
  // Reading the size here also has it worked out under the heading, so a result wrongly kept from
  // now would show after the rejection.
  expect(sizeOf(title)).not.toBe(size);
  edit(
    () => title.RejectRevisionChanges(undefined, true),
    () => sizeOf(title) === size,
  );
  expect(sizeOf(title)).toBe(size);
  document.TrackRevisions = false;
  title.Style_Add(document.Styles!.GetDefaultHeading(0)!);
  expect(sizeOf(title)).not.toBe(size);
  // The properties go from `text` to `title`: the argument is the one that is changed.
  text.CopyPr(title);
  expect(sizeOf(title)).toBe(size);
});

test('a heading takes its style, and what is set by hand goes', () => {
  const { document, paragraphs } = documentWithStyles('title');
  const [paragraph] = paragraphs as [Paragraph];
  const heading = document.Styles!.GetDefaultHeading(0)!;
  paragraph.Set_Align(align_Right);
  // The first two values are the paragraph's own; the size is compiled, since it comes from the
  // style and not from the paragraph.
  const read = (): unknown => [paragraph.Pr.PStyle, paragraph.Pr.Jc, paragraph.Get_CompiledPr().TextPr.FontSize! > 12];
  expect(edit(() => paragraph.Style_Add(heading), read)).toEqual([heading, undefined, true]);
  expect(edit(() => paragraph.Clear_Formatting(), read)).toEqual([undefined, undefined, false]);
});

test('joining a list, its levels and its label', () => {
  const { document, paragraphs, list } = documentWithStyles('one', 'two', 'three');
  const labels = (): string[] => {
    // Dropping the counted values makes the labels be counted afresh after each edit.
    document.listValues = null;
    return paragraphs.map((paragraph) => paragraph.GetNumberingTextWithSuffix({ TabSymbol: ' ' }));
  };
  const join = (): void => {
    for (const paragraph of paragraphs) paragraph.SetNumPr(list, 0);
  };
  expect(edit(join, labels)).toEqual(['1. ', '2. ', '3. ']);
  // In a list, the indent step changes the level instead of `Ind`. The second paragraph becomes
  // "a." one level down, and the third moves up from "3." to "2." because the first level now
  // counts one paragraph fewer.
  expect(edit(() => paragraphs[1]!.IncreaseDecreaseIndent(true), labels)).toEqual(['1. ', 'a. ', '2. ']);
  expect(
    edit(
      () => paragraphs[0]!.RemoveNumPr(),
      () => labels()[0],
    ),
  ).toBe('');
});

test('the format painter takes over everything, lists and styles too', () => {
  const { paragraphs, list } = documentWithStyles('source', 'target');
  const [source, target] = paragraphs as [Paragraph, Paragraph];
  source.Set_Align(align_Center);
  source.SetNumPr(list, 1);
  // The source has no left indent of its own, so this one must end up unset: painting replaces the
  // target's own formatting and doesn't merge into it.
  target.Set_Ind({ Left: 30 });
  target.SelectAll();
  const data = new CTextFormattingPasteData(source.GetDirectTextPr(), source.GetDirectParaPr());
  const read = (): unknown => [target.Pr.Jc, target.Pr.NumPr?.Lvl, target.Pr.Ind.Left];
  expect(edit(() => target.PasteFormatting(data), read)).toEqual([align_Center, 1, undefined]);
});

test('the format painter brings the tab stops of a style with it', () => {
  const { document, paragraphs } = documentWithStyles('source', 'like it', 'other');
  const style = document.Styles!.Get(document.Styles!.Get_Default_Header())!;
  style.Set_ParaPr({ Tabs: tabsAt(20, 40) });
  const [source, like, other] = paragraphs as [Paragraph, Paragraph, Paragraph];
  // `like` shares the source's style and `other` starts without it, yet both must show the same
  // stops.
  for (const one of [source, like]) one.SetPStyle(style.Id);
  for (const places of [
    [20, 40],
    [40, 60],
  ]) {
    // `Set_Tabs` stores only what differs from the style's 20 and 40. For 20, 40 nothing is left
    // to store; for 40, 60 the paragraph keeps a stop at 60 and a clearing one at 20. Painting has
    // to carry over the stops that are shown, not just these.
    source.Set_Tabs(tabsAt(...places));
    for (const target of [like, other]) {
      target.PasteFormatting(new CTextFormattingPasteData(null, source.GetDirectParaPr()));
      expect(target.Get_CompiledPr2().ParaPr.Tabs?.Tabs.map(({ Pos }) => Pos)).toEqual(places);
    }
  }
});

test('without a selection, a paragraph is cleared with all of its text, and text with the word at the cursor', () => {
  const clear = (isWithParagraph: boolean): string => {
    const [paragraph] = documentWithStyles('some text').paragraphs as [Paragraph];
    (paragraph.Content[0] as ParaRun).SetFontSize(20);
    paragraph.Set_ParaContentPos(paragraph.placeAtDistance(2));
    const act = (): void => paragraph.ClearParagraphFormatting(isWithParagraph);
    return edit(act, () => runsOf(paragraph)) as string;
  };
  // Clearing with the paragraph resets the whole text. Without it only "some", the word around the
  // cursor, loses size 20, and " text" keeps it in a run of its own.
  expect([clear(true), clear(false)]).toEqual(['some text', 'some|20: text']);
});

test('text from right to left stays so when its formatting is cleared or painted over', () => {
  const [source, target] = documentWithStyles('source', 'target').paragraphs as [Paragraph, Paragraph];
  const run = target.Content[0] as ParaRun;
  run.SetRTL(true);
  run.SetBold(true);
  target.SelectAll();
  target.PasteFormatting(new CTextFormattingPasteData(source.GetDirectTextPr(), source.GetDirectParaPr()));
  target.ClearParagraphFormatting();
  // Bold is a look and goes, while `RTL` tells how the text runs and has to outlast both the
  // painting and the clearing.
  expect([run.Pr.RTL, run.Pr.Bold]).toEqual([true, undefined]);
});
