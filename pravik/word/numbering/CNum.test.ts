/*
 * Tests lists together with their definitions in an open test document: own levels and first
 * numbers, undo, label texts, measuring and drawing, transfer in binary, and links with styles.
 * Before each test a fresh list with the default levels 1., 1.1. and so on is put into num, and a
 * fresh measurer into measurer, which the helpers read when called. The fake measurer and page
 * write down font slots and positions, so that the measured and the drawn label can be compared.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { styletype_Numbering } from '../../common/base/codes/binary/documentProperties.ts';
import {
  c_oKweNumberingFormat as formats,
  c_oKweMultiLevelNumbering as lists,
} from '../../common/base/codes/numberingFormats.ts';
import { vertalign_SuperScript } from '../../common/base/codes/textFormatting.ts';
import { g_oIdCounter, g_oTableId, setTextMeasurer } from '../../common/base/globals.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import type { CTextMeasurer } from '../../common/fonts/CTextMeasurer.ts';
import { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { CStyle } from '../styles/CStyle.ts';
import { closeTestDocument, openTestDocument, TestParagraph } from '../styles/testing/document.ts';
import type { CNum } from './CNum.ts';
import type { CNumberingLvl } from './CNumberingLvl.ts';

let opened: ReturnType<typeof openTestDocument>;
let num: CNum;

/** A millimetre for each character, at full size. */
class Measurer {
  /**
   * The size set last with SetFontSlot; it is the width of each character measured after it.
   */
  factor = 1;
  slots: number[] = [];
  SetTextPr(): void {}
  SetFontSlot(slot: number, factor = 1): void {
    this.factor = factor;
    // Kept in order, to be compared with the slots that Page collects while drawing.
    this.slots.push(slot);
  }
  MeasureCode(): { Width: number } {
    return { Width: this.factor };
  }
  SetFontInternal(): void {}
  GetFontBySymbol(): { Font: null } {
    return { Font: null };
  }
  GetAscender(): number {
    return 3 * this.factor;
  }
}

class Page extends CGraphicsBase {
  drawn: [number, string][] = [];
  slots: number[] = [];
  override SetFontSlot(slot: number): void {
    this.slots.push(slot);
  }
  override FillTextCode(x: number, _y: number, code: number): void {
    this.drawn.push([x, String.fromCodePoint(code)]);
  }
  /**
   * Joins the characters in the order of drawing, not by their x.
   */
  get text(): string {
    return this.drawn.map(([, text]) => text).join('');
  }
}

let measurer: Measurer;
const measure = (level: number, values: number[], textPr: CTextPr) =>
  num.Measure(measurer as unknown as CTextMeasurer, level, values, textPr);

function draw(level: number, values: number[], isRtl = false, textPr = new CTextPr()): Page {
  const page = new Page();
  // Drawing begins at x = 10, which a test has to take off again to get a width.
  num.Draw(10, 0, page, level, values, textPr, null, isRtl);
  return page;
}

const level = (index: number): CNumberingLvl => num.GetLvl(index)!;

beforeEach(() => {
  opened = openTestDocument(false);
  // Made after the document has been opened, since the list belongs to that document's numbering.
  num = opened.numbering.CreateNum();
  num.CreateDefault(lists.MultiLevel_1_11_111);
  measurer = new Measurer();
  setTextMeasurer(measurer as unknown as CTextMeasurer);
});
afterEach(closeTestDocument);

test('changes of a level with its own first number keep that; only a new start takes its place', () => {
  // Level 1 gets a definition of its own and counts from 5; the three changes after it must leave
  // that 5 alone.
  num.SetLvlOverride(level(1).Copy(), 1, 5);
  num.ApplyTextPr(1, Object.assign(new CTextPr(), { Bold: true }));
  num.SetLvlSuff(1, 2);
  num.SetLvl(level(1).Copy(), 1);
  expect([num.GetStartOverride(1), level(1).TextPr.Bold, level(1).Suff]).toEqual([5, true, 2]);
  num.SetLvlStart(1, 7);
  // -1 means that there is no separate first number any more: the 7 now stands in the level
  // itself.
  expect([num.GetStartOverride(1), level(1).Start]).toEqual([-1, 7]);
  // The shared definition still starts at 1, so the change stayed with this list.
  expect(num.GetAbstractNum()!.GetLvl(1)!.Start).toBe(1);
});

test('a first number alone leaves the definition in force; nothing at all records nothing', () => {
  // A new point in the history, so that only the calls below could fill it.
  opened.history.Create_NewPoint(0);
  num.SetLvlOverride(null, 3, -1);
  // 9 is past the last level, 8, and the text '1' in the next call isn't a number; neither may
  // leave a record.
  num.SetLvlStart(9, 4);
  num.SetLvlStart('1' as unknown as number, 4);
  expect(opened.history.Is_LastPointEmpty()).toBe(true);
  num.SetLvlOverride(null, 3, 4);
  // Without a level of its own the list returns the level of the shared definition, and only the 4
  // belongs to the list.
  expect([num.GetStartOverride(3), level(3)]).toEqual([4, num.GetAbstractNum()!.GetLvl(3)]);
  expect(num.Copy()!.LvlOverride).toEqual([]);
  opened.history.Undo();
  expect(num.GetStartOverride(3)).toBe(-1);
});

test('the paragraphs of a changed level compile anew, after undo too', () => {
  const first = new TestParagraph({ NumPr: new NumPr(num.Id, 0) });
  const second = new TestParagraph({ NumPr: new NumPr(num.Id, 1) });
  opened.paragraphs.push(first, second);
  opened.history.Create_NewPoint(0);
  num.SetLvlByFormat(1, formats.UpperRoman, '%2)');
  // Only the paragraph at level 1 compiles; the one at level 0 isn't touched.
  expect([first.calls, second.calls]).toEqual([[], ['compile']]);
  // %2 takes the second value, 4, which is IV in Roman numerals; the first value doesn't appear in
  // this text.
  expect(num.GetText(1, [1, 4])).toBe('IV)');
  opened.history.Undo();
  expect(num.GetText(1, [1, 4])).toBe('1.4.');
  opened.history.Redo();
  expect(num.GetText(1, [1, 4])).toBe('IV)');
  // One each for the change, the undo and the redo.
  expect(second.calls.filter((call) => call === 'compile')).toHaveLength(3);
});

test('all levels move together', () => {
  num.ShiftLeftInd(20);
  expect(level(0).ParaPr.Ind.Left).toBeCloseTo(20);
  // Level 0 goes to 20, and level 1 keeps its distance of 7.62 from it.
  expect(level(1).ParaPr.Ind.Left).toBeCloseTo(20 + 7.62);
});

test('legal numbering shows higher levels as digits, and in plain text all', () => {
  num.SetLvlByFormat(0, formats.UpperRoman, '%1.');
  num.SetLvlByFormat(1, formats.LowerLetter, '%1.%2.');
  expect([num.GetText(1, [1, 1]), draw(1, [1, 1]).text]).toEqual(['I.a.', 'I.a.']);
  const legal = level(1).Copy();
  legal.IsLgl = true;
  num.SetLvl(legal, 1);
  expect([num.GetText(1, [1, 1]), draw(1, [1, 1]).text]).toEqual(['1.1.', '1.a.']);
  expect(num.GetText(1, [1, 1], true)).toBe('1.1');
  // There is no value for level 1 here, so %2 leaves nothing behind and both full stops remain.
  expect(num.GetText(1, [2])).toBe('2..');
});

test('a label is measured as it is drawn: in the same fonts, with capitals and raised', () => {
  num.SetLvlByFormat(0, formats.ChineseCounting, 'é %1)');
  const textPr = new CTextPr();
  textPr.SmallCaps = true;
  textPr.VertAlign = vertalign_SuperScript;
  const { Width, Ascent } = measure(0, [21], textPr);
  // The first slot set while measuring has no counterpart in the drawing and is left out.
  const measured = measurer.slots.slice(1);
  const page = draw(0, [21], false, textPr);
  expect(page.text).toBe('É 二十一)');
  expect(measured).toEqual(page.slots);
  expect(new Set(measured).size).toBe(3);
  // The label has six characters: the small é drawn as a capital takes 0.65 * 0.8 = 0.52, the
  // other five take 0.65 each, 3.25, which makes 3.77.
  expect(Width).toBeCloseTo(0.65 * 0.8 + 0.65 * 5);
  // The last character's x plus its width of 0.65, less the start at 10, must give the measured
  // width.
  expect(page.drawn.at(-1)![0] + 0.65 - 10).toBeCloseTo(Width);
  // The full raised size counts, 3 * 0.65 = 1.95, not the smaller one of the small capital.
  expect(Ascent).toBeCloseTo(3 * 0.65);
});

test('in a paragraph from right to left the label runs so too, and its brackets turn', () => {
  num.SetLvlByFormat(0, formats.Decimal, '(%1)-');
  // The label (12)- is drawn from its far end, with the brackets turned so that they still enclose
  // the number. The digits of 12 keep their order.
  expect(draw(0, [12], true).text).toBe('-(12)');
  num.SetLvlByFormat(0, formats.Hebrew1, '%1(');
  // Hebrew letters, unlike digits, are drawn in reverse order too, and the opening bracket comes
  // first as a closing one.
  expect(draw(0, [11], true).text).toBe(')אי');
});

test('lists and definitions travel whole', () => {
  num.SetLvlOverride(level(2).Copy(), 2, 8);
  const abstractNum = num.GetAbstractNum()!;
  abstractNum.SetNsid(77);
  const writer = new CMemory();
  // The definition goes first, so that it has been read by the time the list that refers to it
  // follows.
  abstractNum.Write_ToBinary2(writer);
  num.Write_ToBinary2(writer);
  const bytes = writer.GetData().slice();
  // A second document becomes the current one, so the list found in its numbering must come from
  // the bytes.
  const { numbering } = openTestDocument(false);
  const reader = new FT_Stream2(bytes);
  g_oTableId.Read_Class_FromBinary(reader);
  g_oTableId.Read_Class_FromBinary(reader);
  const read = numbering.GetNum(num.Id)!;
  expect(read.GetAbstractNum()!.isEqual(abstractNum)).toBe(true);
  expect([read.GetStartOverride(2), numbering.AbstractNumByNsid[77]]).toEqual([8, read.GetAbstractNum()]);
  // Reading must not leave the id counter in its reading state.
  expect(g_oIdCounter.m_bRead).toBe(false);
});

test('a list that names a numbering style has the levels of the list behind it', () => {
  const style = new CStyle('Articles', null, null, styletype_Numbering);
  opened.styles.Add(style);
  style.SetNumPr(num.Id);
  const other = opened.numbering.CreateNum();
  // The way is now from other to the style, and from there to num and its definition.
  other.GetAbstractNum()!.SetNumStyleLink(style.Id);
  expect(other.GetText(1, [2, 3])).toBe('2.3.');
  other.SetLvlByFormat(1, formats.Decimal, '%2)');
  // The edit made through other lands in the definition of num, so both lists show it.
  expect([num, other].map((list) => list.GetText(1, [2, 3]))).toEqual(['3)', '3)']);
});

test('a level that numbers a style lets go of the one before', () => {
  const { styles, document } = opened;
  const [first, second] = ['one', 'two'].map((name) => new CStyle(name));
  for (const style of [first!, second!]) styles.Add(style);
  num.LinkWithStyle(1, first!.Id, styles);
  num.LinkWithStyle(1, second!.Id, styles);
  // Linking the second style takes the numbering away from the first, so that the level has one
  // style and not two.
  expect([first!.ParaPr.NumPr, second!.ParaPr.NumPr]).toEqual([undefined, new NumPr(num.Id, 1)]);
  expect(level(1).PStyle).toBe(second!.Id);
  expect(document.changedStyles).toContain(second!.Id);
});
