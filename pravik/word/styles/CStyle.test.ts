/*
 * Checks a single style through its binary form, undo and redo, its comparisons, its ready-made
 * looks and its reach into paragraphs. A fresh document is opened before each test and closed
 * after it; the helpers read `opened` when they are called, so they work on the current one.
 * Styles that others must find by id go into its sheet through `added`, while the rest stand
 * alone. The binary tests write a style or a change into memory and read it back from a stream.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { EThemeColor, styletype_Paragraph } from '../../common/base/codes/binary/documentProperties.ts';
import { border_None, border_Single } from '../../common/base/codes/borders.ts';
import { historyitem_Style_Name } from '../../common/base/codes/historyItems.ts';
import { align_Center, c_oKweShd, c_oKweTOFStylesType } from '../../common/base/codes/textFormatting.ts';
import { g_oTableId } from '../../common/base/globals.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import { createChange } from '../../common/history/changes/CChangesBase.ts';
import { CreateThemeUnifill } from './CreateThemeUnifill.ts';
import { CStyle } from './CStyle.ts';
import { conditionalParts } from './conditionalParts.ts';
import { CChangesStyleName } from './styleChanges.ts';
import { closeTestDocument, openTestDocument, TestParagraph } from './testing/document.ts';

let opened: ReturnType<typeof openTestDocument>;
beforeEach(() => {
  opened = openTestDocument(false);
});
afterEach(closeTestDocument);

function added(name: string, basedOn?: string): CStyle {
  const style = new CStyle(name, basedOn);
  opened.styles.Add(style);
  return style;
}

/**
 * The stream begins with the class number that Write_ToBinary2 puts first. Read_Class_FromBinary
 * takes it from there, but Read_FromBinary2 starts at the id.
 */
const written = (style: CStyle): FT_Stream2 => {
  const writer = new CMemory();
  style.Write_ToBinary2(writer);
  return new FT_Stream2(writer.GetData().slice());
};

test('a style travels whole, unset and null apart; one without parts leaves those of its reader', () => {
  const style = new CStyle('Mine', null, undefined, styletype_Paragraph);
  style.Set_TextPr({ Bold: true, FontSize: 9 });
  style.Set_TableFirstRow({ TextPr: { Italic: true }, TableCellPr: { GridSpan: 2 } });
  // Assigned past the setters, three flags cover the three states of the leading byte: undefined
  // writes 0, null writes 1, and false writes 2 with the value behind it.
  Object.assign(style, { uiPriority: null, qFormat: undefined, hidden: false });
  const read = g_oTableId.Read_Class_FromBinary(written(style)) as CStyle;
  // Is_Equal takes null and undefined for the same, so their difference has to be checked field by
  // field.
  expect([read.Name, read.BasedOn, read.Next]).toEqual(['Mine', null, undefined]);
  expect([read.uiPriority, read.qFormat, read.hidden]).toEqual([null, undefined, false]);
  expect(read.Is_Equal(style)).toBe(true);
  const plain = new CStyle('Plain', null, null, null, true);
  expect(conditionalParts.every((part) => plain[part] === undefined)).toBe(true);
  const stream = written(plain);
  // Skips the class number; otherwise it would be read as the beginning of the id.
  stream.GetLong();
  read.Read_FromBinary2(stream);
  // The flag for parts is false in this stream, so reading returns before
  // InitConditionalTableStyles and the italic first row of 'Mine' survives under the new name.
  expect([read.Name, read.TableFirstRow!.TextPr.Italic]).toEqual(['Plain', true]);
});

test('every setter is undone and redone', () => {
  const style = added('a');
  const original = style.Copy();
  opened.history.Create_NewPoint(0);
  const other = new CStyle('b', style.Id, 'next', 4);
  other.SetFromObject({ QFormat: true, UiPriority: 3, Hidden: true, SemiHidden: true, UnhideWhenUsed: true });
  other.SetFromObject({ TextPr: { Bold: true }, ParaPr: { KeepNext: true }, TablePr: { TableInd: 1 } });
  other.SetFromObject({ TableRowPr: { CantSplit: true }, TableCellPr: { NoWrap: true } });
  // The length of its name gives a part its size, 13 for TableFirstRow and 11 for TableBRCell, so
  // parts with names of different lengths cannot be mixed up unnoticed.
  for (const part of conditionalParts) other[`Set_${part}`]({ TextPr: { FontSize: part.length } });
  // A second point keeps the filling of `other` out of the Undo below, which must take back just
  // what Set does.
  opened.history.Create_NewPoint(0);
  style.Set(other);
  expect(style.Is_Equal(other)).toBe(true);
  opened.history.Undo();
  expect(style.Is_Equal(original)).toBe(true);
  opened.history.Redo();
  expect(style.Is_Equal(other)).toBe(true);
});

// The leading number tells which names are missing: 4 for an unset old one, 1 for an unset new
// one, 10 where both are null. Strings follow for the names that are there.
test.each([
  [undefined, 'n', [4, 'n']],
  [null, null, [10]],
  ['o', undefined, [1, 'o']],
])('the change of a name from %j to %j', (Old, New, expected) => {
  const writer = new CMemory();
  const style = new CStyle();
  new CChangesStyleName(style, Old, New).WriteToBinary(writer);
  const reader = new FT_Stream2(writer.GetData().slice());
  expect([reader.GetLong(), ...expected.slice(1).map(() => reader.GetString2())]).toEqual(expected);
  expect(reader.cur).toBe(reader.size);
  // The change writes no class number of its own, so createChange is told the class and reading
  // starts again at the flags.
  reader.Seek2(0);
  const read = createChange(historyitem_Style_Name, style)!;
  read.ReadFromBinary(reader);
  expect(read).toMatchObject({ Old, New });
});

test('paragraph formatting that stays the same records nothing, but its list learns of the style', () => {
  const style = added('Listed');
  const num = opened.numbering.CreateNum();
  const ParaPr = { NumPr: new NumPr(num.Id, 2) };
  style.Set_ParaPr(ParaPr, true);
  // The tie holds from both sides: the style names level 2 of the list, and that level names the
  // style.
  expect([style.ParaPr.NumPr, num.GetLvl(2)!.PStyle]).toEqual([ParaPr.NumPr, style.Id]);
  opened.history.Create_NewPoint(0);
  style.Set_ParaPr(ParaPr);
  expect(opened.history.Is_LastPointEmpty()).toBe(true);
});

test('the grid has thin lines, and the bands take the borders of paragraphs away', () => {
  const fill = CreateThemeUnifill(EThemeColor.themecolorAccent2)!;
  const [grid, light, bands] = [new CStyle(), new CStyle(), new CStyle()];
  grid.Create_TableGrid();
  light.Create_TableGrid_Light(fill);
  bands.Create_Table_Plain_4(fill);
  for (const style of [grid, light]) {
    const { TableBorders, TableCellMar, TableInd } = style.TablePr;
    expect([style.uiPriority, TableInd, TableCellMar.Left!.W]).toEqual([59, 0, 1.9]);
    // An inch has 25.4 mm or 72 points, so this is half a point, about 0.176 mm.
    expect(TableBorders.InsideV).toMatchObject({ Value: border_Single, Size: 25.4 / 144 });
    expect(style.ParaPr.Spacing.After).toBe(0);
  }
  const borderFill = light.TablePr.TableBorders.Top!.Unifill!;
  expect(borderFill.IsIdentical(fill)).toBe(true);
  // The border has a fill of its own; with a shared one, a later change to the caller's fill would
  // show in the style.
  expect(borderFill).not.toBe(fill);
  // An explicit none differs from an unset border, which would let a line of the base style
  // through.
  expect(bands.ParaPr.Brd.Between).toMatchObject({ Value: border_None, Size: 0 });
  expect(bands.TableFirstRow!.TextPr).toMatchObject({ Bold: true, Color: { r: 64, g: 64, b: 64 } });
  // The getter makes an empty part where there is none, so its mere presence proves nothing and
  // the contents are checked.
  const band = bands.TableBand1Vert!;
  expect([band.TextPr.RFonts.Ascii!.Name, band.TextPr.FontSize, band.TextPr.Bold]).toEqual(['Arial', 11, undefined]);
  expect(band.TableCellPr.Shd!.Value).toBe(c_oKweShd.Clear);
  expect(band.TableCellPr.Shd!.ThemeFill!.IsIdentical(fill)).toBe(true);
});

test('tables of figures without a kind look formal', () => {
  const [none, formal, centred] = [null, c_oKweTOFStylesType.Formal, c_oKweTOFStylesType.Centered].map((kind) => {
    const style = new CStyle();
    style.CreateTOF(kind);
    return style;
  });
  expect(none!.IsEqual(formal!)).toBe(true);
  expect([centred!.ParaPr.Jc, centred!.TextPr.Bold, formal!.ParaPr.Jc]).toEqual([align_Center, true, undefined]);
});

test('lines that slides keep in the whole-table part go to the table', () => {
  const style = new CStyle();
  const [top, inside] = [new CDocumentBorder(), new CDocumentBorder()];
  style.TablePr.TableBorders.InsideH = inside;
  // Asking for the whole-table part creates it; without it, wholeToTablePr returns at once.
  style.TableWholeTable!.TableCellPr.TableCellBorders.Top = top;
  style.wholeToTablePr();
  // The whole-table part has no InsideH of its own, so the line already on the table stays.
  expect(style.TablePr.TableBorders).toMatchObject({ Top: top, InsideH: inside, Left: undefined });
  expect(style.TableWholeTable!.TableCellPr.TableCellBorders.Top).toBeUndefined();
});

test('the loose comparison leaves names of other programs and unset flags alone', () => {
  const [first, second] = [new CStyle('List Bullet 2'), new CStyle('listbullet2')];
  second.hidden = undefined;
  // In simple form 'List Bullet 2' becomes 'listbullet2'. The unset flag equals the null one in
  // either call, so the name alone decides.
  expect([first.isEqual(second), first.isEqual(second, true)]).toEqual([false, true]);
  second.TextPr.Bold = true;
  first.TextPr.Bold = false;
  expect(first.isEqual(second, true)).toBe(false);
});

test('a changed style reaches the paragraphs of its heirs; the default one reaches all', () => {
  const { styles, paragraphs, document, history } = opened;
  const base = added('base');
  const heir = added('heir', base.Id);
  const normal = added('Normal');
  styles.UpdateDefaultStyleLinks();
  paragraphs.push(new TestParagraph({ PStyle: heir.Id }), new TestParagraph({ PStyle: normal.Id }));
  // RecalculateRelatedParagraphs finds its paragraphs through History, which therefore needs the
  // document.
  (history as { Document: unknown }).Document = document;
  base.RecalculateRelatedParagraphs();
  expect(paragraphs.map(({ calls }) => calls.length)).toEqual([1, 0]);
  expect(document.changedStyles).toEqual([base.Id, heir.Id]);
  expect(base.GetRelatedParagraphs()).toEqual([paragraphs[0]]);
  // For the default style relatedStyles gives null, which stands for all paragraphs. The second
  // one had no calls before, so the list shows the exact order: its own formatting first, then
  // that of its runs.
  normal.Process_EndLoad({ StyleUpdate: true });
  expect(paragraphs[1]!.calls).toEqual(['compile', 'runs']);
});
