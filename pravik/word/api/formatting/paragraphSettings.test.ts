/*
 * Checks how changes to paragraph settings reach a text document or the text in a slide's shape.
 * The tests put a cursor or selection in place, pass a partly filled record through paraApply,
 * then read the result back from the paragraphs or from getFormatting, the merged view of what is
 * selected. Edits build on one another within a test, so the order of its calls matters. Undo
 * steps are checked where one command touches several paragraphs or the whole layout.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { p as filed, openDocument, section } from '../../../../tests/openedDocument.ts';
import { box, openSlide, p as slideText } from '../../../../tests/openedSlide.ts';
import { doc, p } from '../../../../tests/wordDocument.ts';
import {
  numbering_presentationnumfrmt_ArabicPeriod as arabic,
  numbering_presentationnumfrmt_Char as char,
} from '../../../common/base/codes/bullets.ts';
import { tab_Left, tab_Right } from '../../../common/base/codes/textFormatting.ts';
import { setHistory } from '../../../common/base/globals.ts';
import { CBullet } from '../../../common/format/bullets/CBullet.ts';
import { CreateKweColorByIndex, kwe_CColor } from '../../../common/format/interface/kwe_CColor.ts';
import { CHistory } from '../../../common/history/CHistory.ts';
import '../../../common/index.ts';
import type { CDocument } from '../../document/CDocument.ts';
import { docpostype_DrawingObjects } from '../../document/elementTypes.ts';
import '../../index.ts';
import { kwe_CParagraphProperty, kwe_CParagraphTabs } from '../../interface/paragraphRecords.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';
import { paragraphFormattingApi } from './paragraphFormattingApi.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

/** Applies what the dialog of paragraphs has changed. */
function apply(logicDocument: CDocument, changed: Partial<kwe_CParagraphProperty>): void {
  // Fields that are not in the argument keep the values the constructor gives them, so a test
  // alters just the settings it names.
  const record = Object.assign(new kwe_CParagraphProperty(), changed);
  paragraphFormattingApi.paraApply.call({ logicDocument } as kwe_docs_api, record);
}

const tabs = (isAdded: boolean, ...places: number[]): kwe_CParagraphTabs =>
  Object.assign(new kwe_CParagraphTabs(), {
    Tabs: places.map((Pos) => ({ Pos, Value: tab_Left, Leader: 0 })),
    IsAdded: isAdded,
  });

test('tab stops come to those of each paragraph, or in their place', () => {
  const document = doc([100, 200], p('one\ttwo'), p('three'));
  document.RecalculateAllAtOnce(true);
  const places = (): unknown[] =>
    document.GetAllParagraphs({ All: true }).map((one) => one.Pr.Tabs?.Tabs.map(({ Pos }) => Pos));
  // With a bare cursor the next change reaches the first paragraph only, which makes the two
  // paragraphs differ.
  document.MoveCursorToStartOfDocument();
  apply(document, { Tabs: tabs(false, 30) });
  document.SelectAll();
  // One paragraph has a stop at 30 and the other has none, so there is no common value to show.
  expect(document.getFormatting().get_ParaPr().get_Tabs()).toBeUndefined();
  // Added stops join what is there: 10 goes before 30 in the first paragraph and stands alone in
  // the second.
  apply(document, { Tabs: tabs(true, 10) });
  expect(places()).toEqual([[10, 30], [10]]);
  // An empty list that is not added replaces the old stops with none, in both paragraphs.
  apply(document, { Tabs: tabs(false) });
  expect(places()).toEqual([[], []]);
  // A single undo brings back the stops of both paragraphs, as the command was one step.
  document.Document_Undo();
  expect(places()).toEqual([[10, 30], [10]]);
});

test('a stop of the style gets another alignment in a paragraph, and the others stay those of the style', () => {
  // Positions in the file are twentieths of a point: 567 is 28.35 points, about 10 mm, and 1134
  // about 20 mm. That is why the check below rounds.
  const styles =
    '<w:style w:type="paragraph" w:default="1" w:styleId="a"><w:name w:val="Normal"/><w:pPr><w:tabs><w:tab w:val="left" w:pos="567"/><w:tab w:val="left" w:leader="dot" w:pos="1134"/></w:tabs></w:pPr></w:style>';
  const document = openDocument(filed('text', ''), '', section(), { styles });
  setHistory(new CHistory(document));
  document.MoveCursorToStartOfDocument();
  const shown = document.getFormatting().get_ParaPr().get_Tabs()!;
  const [first, second] = shown.Tabs;
  // Both stops are handed back, as a dialog would do, though only the alignment of the first
  // differs from the style.
  apply(document, { Tabs: Object.assign(shown, { Tabs: [{ ...first!, Value: tab_Right }, second!] }) });
  const { Pr } = document.Content[0] as Paragraph;
  // The paragraph stores just the stop that differs. A copy of the second would cut it off from
  // later changes to the style.
  expect(Pr.Tabs?.Tabs.map(({ Value, Pos }) => [Value, Math.round(Pos!)])).toEqual([[tab_Right, 10]]);
  const now = document.getFormatting().get_ParaPr().get_Tabs()?.Tabs;
  expect(now?.map(({ Value, Leader }) => [Value, Leader])).toEqual([
    [tab_Right, 0],
    [tab_Left, 1],
  ]);
});

test('a paragraph that is shaded in a colour of the theme takes another one, which follows the theme, too', () => {
  const grey = '<w:shd w:val="clear" w:color="auto" w:fill="D9D9D9" w:themeFill="background1" w:themeFillShade="D9"/>';
  const document = openDocument(filed('text', grey), '', section());
  document.MoveCursorToStartOfDocument();
  const shown = (): unknown => {
    // Without a shade the fields come out undefined, so the comparison fails with a clear
    // difference instead of an exception.
    const { r, g, b, value } = document.getFormatting().get_ParaPr().get_Shade() ?? {};
    return [r, g, b, value];
  };
  expect(shown()).toEqual([0xd9, 0xd9, 0xd9, 2]);
  apply(document, { Shade: new kwe_CColor(255, 0, 0) });
  // A plain colour has no place in the palette, so its value is null and the former link to the
  // theme is gone.
  expect(shown()).toEqual([255, 0, 0, null]);
  const accent = 24;
  apply(document, { Shade: CreateKweColorByIndex(accent) });
  expect(shown()).toEqual([0x4f, 0x81, 0xbd, accent]);
});

test('the usual distance of tab stops is that of the whole document, which is laid out anew', () => {
  const document = doc([100, 200], p('one'), p('a\tb'), p('c'), p('d\te'));
  document.RecalculateAllAtOnce(true);
  document.MoveCursorToStartOfDocument();
  const widths = (): number[] => {
    // Layout may go on in steps after a change, so widths read before the loop ends could still be
    // the old ones.
    while (document.FullRecalc.Continue) document.step();
    return (document.Content as Paragraph[]).map(({ Lines }) => Math.round(Lines[0]!.Ranges[0]!.W));
  };
  const before = widths();
  // The cursor is in a paragraph without a tab, yet the lines with tabs elsewhere must move.
  apply(document, { DefaultTab: 40 });
  // The tab after "a" now runs to 40, and the letter behind it adds about 2, which gives 42. Lines
  // without tabs keep 5 and 2.
  expect([before, widths()]).toEqual([
    [5, 14, 2, 14],
    [5, 42, 2, 42],
  ]);
  document.Document_Undo();
  expect(widths()).toEqual(before);
});

test('parts of a bullet change alone, and numbers do not keep the font of signs', () => {
  const presentation = openSlide(box(slideText('one', '', '') + slideText('two', '', '')));
  const content = presentation.Slides[0]!.cSld.spTree[0]!.getDocContent()!;
  // Commands must act on the text inside the shape, so its content becomes the target before
  // anything is selected.
  presentation.enterContent(content, docpostype_DrawingObjects);
  content.SelectAll();
  // Every call starts from an empty bullet that carries one edit; what it leaves unset has to
  // survive from the calls before.
  const change = (edit: (bullet: CBullet) => void): unknown => {
    const bullet = new CBullet();
    edit(bullet);
    apply(presentation, { Bullet: bullet });
    const { m_nType, m_sChar, m_bFontTx, m_dSize, m_nStartAt } = content
      .GetFirstParagraph()!
      .Get_PresentationNumbering()!;
    return [m_nType, m_sChar, m_bFontTx, m_dSize, m_nStartAt];
  };
  // Sets the starting state for the checks below: a sign with a font of its own.
  change((bullet) => bullet.fillBulletFromCharAndFont('v', 'Wingdings'));
  // The size is given in percent and kept as a factor: 150 becomes 1.5, while sign and font stay.
  expect(change((bullet) => bullet.kwe_putSize(150))).toEqual([char, 'v', false, 1.5, null]);
  // A number drops the sign and takes the font of the text, since digits in a font of symbols
  // would be unreadable; the size stays 1.5.
  expect(change((bullet) => bullet.kwe_putListType(1, arabic))).toEqual([arabic, null, true, 1.5, null]);
  expect(change((bullet) => bullet.kwe_putNumStartAt(4))).toEqual([arabic, null, true, 1.5, 4]);
  // The start must also show in the merged formatting, not just in the first paragraph that change
  // reads.
  expect(presentation.getFormatting().get_ParaPr().get_Bullet()?.bulletType?.startAt).toBe(4);
});
