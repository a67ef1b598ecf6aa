/*
 * Checks the records of character, paragraph and table formatting, along with their colours,
 * shadings, fonts and tracked changes. The first half fills five record classes with sample values
 * chosen by a seeded sequence, and holds all of them to the same rules for copying, the binary
 * history form, merging and comparing. The rest fixes single rules with small, hand-made records.
 * Helpers at the top build those records and send them through memory and back. The distinction
 * that matters throughout is between undefined, which means not set, and null, false or 0, which
 * are values of their own.
 */
import { beforeEach, describe, expect, onTestFinished, test } from 'vitest';
import { fontslot_ASCII, fontslot_CS, fontslot_EastAsia, fontslot_HAnsi } from '../base/codes/fontSlots.ts';
import {
  align_Left,
  align_Right,
  BREAK_AFTER,
  c_oKweShd,
  document_compatibility_mode_Word15,
  highlight_None,
  linerule_Auto,
  linerule_Exact,
  tab_Clear,
  tab_Left,
  tab_Right,
  tblwidth_Mm,
  tblwidth_Pct,
  vertalign_SuperScript,
} from '../base/codes/textFormatting.ts';
import { setEditor, setTextMeasurer } from '../base/globals.ts';
import { CMemory } from '../base/memory/CMemory.ts';
import { FT_Stream2 } from '../base/memory/FT_Stream2.ts';
import type { WordValue } from '../base/records/wordRecord.ts';
import type { CTextMeasurer } from '../fonts/CTextMeasurer.ts';
import { FormatRGBAColor } from '../format/colors/FormatRGBAColor.ts';
import type { CUniFill } from '../format/fills/CUniFill.ts';
import { CreateSolidFillRGB } from '../format/fills/createFill.ts';
import type { CSolidFill } from '../format/fills/fillKinds.ts';
import { CreatePenFromParams } from '../format/lines/CLn.ts';
import { FontScheme } from '../format/theme/FontScheme.ts';
import { CDocumentBorder } from './CDocumentBorder.ts';
import { CDocumentColor } from './CDocumentColor.ts';
import { CDocumentShd } from './CDocumentShd.ts';
import { MathPr } from './MathPr.ts';
import { CFramePr } from './paragraph/CFramePr.ts';
import { CParaInd } from './paragraph/CParaInd.ts';
import { CParaPr } from './paragraph/CParaPr.ts';
import { CParaTab, CParaTabs } from './paragraph/CParaTabs.ts';
import { NumPr } from './paragraph/NumPr.ts';
import { ParaSpacing } from './paragraph/ParaSpacing.ts';
import { isOfCurrentUser, ReviewInfo } from './ReviewInfo.ts';
import { CTableCellPr } from './table/CTableCellPr.ts';
import { CTableMargins } from './table/CTableMargins.ts';
import { CTableMeasurement } from './table/CTableMeasurement.ts';
import { CTablePr } from './table/CTablePr.ts';
import { CTableRowHeight } from './table/CTableRowHeight.ts';
import { CTableRowPr } from './table/CTableRowPr.ts';
import { CRFonts } from './text/CRFonts.ts';
import { CTextPr } from './text/CTextPr.ts';
import { fontNamed } from './text/FontReference.ts';

/** A record of a class with some fields set. */
const having = <T extends object>(Class: new () => T, values: Partial<T>): T => Object.assign(new Class(), values);

/**
 * The bytes of the history form alone, without anything around them, so that tests can compare
 * them exactly.
 */
function written(record: WordValue): Uint8Array {
  const memory = new CMemory();
  record.Write_ToBinary(memory);
  return memory.GetData();
}

/**
 * Makes an empty record of the same class through its constructor and fills it from the bytes.
 * What the writer leaves out therefore shows up as a difference from the original.
 */
function readBack<T extends WordValue>(record: T): T {
  const copy = new (record.constructor as new () => T)();
  copy.Read_FromBinary(new FT_Stream2(written(record)));
  return copy;
}

/**
 * The flags at the start of a record, read as little-endian. The offset is passed on because the
 * bytes may be a view that begins further into a larger buffer.
 */
const firstLong = (bytes: Uint8Array): number => new DataView(bytes.buffer, bytes.byteOffset).getInt32(0, true);

/** A solid fill whose colour is not computed yet: computed colours do not travel. */
function fill(r: number): CUniFill {
  const solid = CreateSolidFillRGB(r, 1, 2);
  (solid.fill as CSolidFill).color!.RGBA = new FormatRGBAColor();
  return solid;
}

const border = (Size: number): CDocumentBorder => having(CDocumentBorder, { Size, Value: 1 });
const shading = (r: number): CDocumentShd => {
  const shd = new CDocumentShd();
  shd.Set_FromObject({ Value: c_oKweShd.Clear, Fill: { r, g: 1, b: 2 }, Unifill: fill(r) });
  return shd;
};
const fonts = (name: string): CRFonts => having(CRFonts, { Ascii: fontNamed(name), CSTheme: 'minorBidi' });
const tabs = (...positions: number[]): CParaTabs => {
  const list = new CParaTabs();
  for (const position of positions) list.Add(new CParaTab(tab_Left, position));
  return list;
};
/**
 * Sets one side only, so that a merge of two different sides shows whether the other side
 * survives.
 */
const margins = (side: 'Left' | 'Top'): CTableMargins =>
  having(CTableMargins, { [side]: new CTableMeasurement(tblwidth_Mm, 2) });
const info = (UserId: string): ReviewInfo => having(ReviewInfo, { UserId, DateTime: 5 });

/**
 * The values that each field may take. Leaving a field unset is not listed here, because `random`
 * adds that possibility itself.
 */
type Samples = Record<string, readonly unknown[]>;

/**
 * False is listed beside true because it is a set value: it must win over an inherited true in a
 * merge, where undefined would not.
 */
const flags = (...names: string[]): Samples => Object.fromEntries(names.map((name) => [name, [true, false]]));

const textSamples: Samples = {
  ...flags(
    'Bold',
    'Italic',
    'Strikeout',
    'Underline',
    'DStrikeout',
    'Caps',
    'SmallCaps',
    'BoldCS',
    'CS',
    'RTL',
    'Vanish',
  ),
  FontSize: [10, 12.5],
  FontSizeCS: [11, 7],
  FontFamily: [fontNamed('Arial'), fontNamed('Symbol')],
  Color: [new CDocumentColor(1, 2, 3), new CDocumentColor(0, 0, 0, true)],
  HighLight: [highlight_None, new CDocumentColor(255, 255, 0)],
  VertAlign: [vertalign_SuperScript],
  RStyle: ['12', 'x'],
  Spacing: [-0.5],
  RFonts: [fonts('Arial'), fonts('Batang')],
  Shd: [shading(7), new CDocumentShd()],
  TextFill: [fill(9)],
  TextOutline: [CreatePenFromParams(fill(1), 0, 0, 0, 0, 1)],
  HighlightColor: [null],
  FontScale: [0.9],
};

const paragraphSamples: Samples = {
  ...flags('Bidi', 'ContextualSpacing', 'KeepLines', 'KeepNext', 'PageBreakBefore', 'WidowControl'),
  Jc: [align_Left, align_Right],
  Shd: [shading(3)],
  Tabs: [tabs(10, 30), tabs(20)],
  NumPr: [new NumPr('5', 1), new NumPr('0')],
  PStyle: ['Heading1'],
  FramePr: [having(CFramePr, { W: 10, Wrap: 1 })],
  OutlineLvl: [0, 3],
  DefaultRunPr: [having(CTextPr, { Bold: true })],
  Lvl: [0, 2],
  DefaultTab: [12.7],
};

const tableSamples: Samples = {
  TableStyleColBandSize: [2],
  Jc: [align_Left, align_Right],
  Shd: [shading(1)],
  TableCellSpacing: [null, 2],
  TableInd: [-1],
  TableW: [new CTableMeasurement(tblwidth_Pct, 50)],
  TableLayout: [0, 1],
  TableCaption: ['', 'Sales'],
};

const rowSamples: Samples = {
  ...flags('CantSplit', 'TableHeader'),
  GridAfter: [0, 2],
  GridBefore: [1],
  Jc: [align_Left, align_Right],
  TableCellSpacing: [null, 2],
  Height: [new CTableRowHeight(10, linerule_Exact)],
  WAfter: [new CTableMeasurement(tblwidth_Mm, 3)],
};

const cellSamples: Samples = {
  GridSpan: [1, 3],
  Shd: [shading(2)],
  TableCellMar: [null, margins('Left'), margins('Top')],
  TableCellW: [new CTableMeasurement(tblwidth_Mm, 30)],
  VAlign: [0, 2],
  VMerge: [1, 2],
  NoWrap: [true, false],
};

/** The same sequence for the same seed. */
function numbersFrom(seed: number): (count: number) => number {
  // The state must not be 0, or it would stay 0 for good. The product stays below about 1.04e14,
  // well within the integers that a number holds exactly, so the sequence is the same everywhere.
  let state = seed;
  return (count) => {
    state = (state * 48_271) % 2_147_483_647;
    return state % count;
  };
}

type Tracked = CTextPr | CParaPr | CTablePr | CTableRowPr | CTableCellPr;

function random<T extends Tracked>(Class: new () => T, samples: Samples, seed: number): T {
  // The seeds in use, 1 to 160, become 7919 to 1267040: never 0, and below the modulus.
  const next = numbersFrom(seed * 7919);
  const record = new Class();
  for (const [name, values] of Object.entries(samples)) {
    // The index runs over twice the length, and the upper half finds nothing. A field with one
    // sample is set on 0 and left unset on 1, so about half of the fields stay empty. A sample of
    // null passes the check below and is set.
    const value = values[next(values.length * 2)];
    if (value !== undefined) Object.assign(record, { [name]: value });
  }
  // Borders sit inside an object that the record already has, so they cannot be set by name like
  // the samples. One border is enough to take that nested part through each test.
  if (record instanceof CParaPr) record.Brd.Top = next(2) ? border(1) : undefined;
  if (record instanceof CTablePr) record.TableBorders.InsideV = next(2) ? border(2) : undefined;
  // About one record in three has a tracked change. The change and its author are set together,
  // because a change without an author is not written and would be missing after reading back.
  if (next(3) === 0) Object.assign(record, { PrChange: new Class(), ReviewInfo: info('u1') });
  // The sample objects are shared by all seeds. The copy cuts the record loose from them, so a
  // merge in one round cannot alter the values of the next. The argument keeps the tracked change,
  // which a plain copy drops.
  return record.Copy(true) as T;
}

describe.each([
  ['characters', CTextPr, textSamples],
  ['a paragraph', CParaPr, paragraphSamples],
  ['a table', CTablePr, tableSamples],
  ['a row', CTableRowPr, rowSamples],
  ['a cell', CTableCellPr, cellSamples],
] as const)('the formatting of %s', (_name, Class, samples) => {
  // The same seed gives equal records that are separate objects.
  const make = (seed: number): Tracked => random<Tracked>(Class, samples, seed);
  const seeds = Array.from({ length: 60 }, (_, i) => i + 1);

  test('survives copy and history form, shares nothing with a copy', () => {
    for (const seed of seeds) {
      const record = make(seed);
      expect(readBack(record)).toEqual(record);
      const copy = record.Copy(true);
      expect(copy).toEqual(record);
      // Only objects directly in a field are compared by identity; equal content was established
      // just before.
      for (const [field, value] of Object.entries(record)) {
        if (typeof value === 'object' && value) expect(copy[field as keyof Tracked], field).not.toBe(value);
      }
      expect(record.Copy().HavePrChange()).toBe(false);
    }
  });

  test('takes in a merge what the other sets, and keeps in a comparison what both have', () => {
    for (const seed of seeds) {
      // Seeds 100 apart give the second record its own choice of fields, so both overlapping and
      // separate fields occur.
      const [own, other] = [make(seed), make(seed + 100)];
      const merged = own.Copy(true);
      // The class is a union here, and no single type fits the parameter of all five methods,
      // hence the cast.
      merged.Merge(other as never);
      const common = own.Copy();
      common.Compare(other as never);
      // Fields that merge part by part are left out, as neither record need have the merged value.
      // `foldedFields` is declared further down, which works because test bodies run after the
      // whole module has been evaluated.
      for (const field of Object.keys(samples).filter((name) => !foldedFields.has(name)) as (keyof Tracked)[]) {
        // Only undefined lets the own value stand. A null in the other record, as for cell
        // spacing, replaces it.
        expect(merged[field], field).toEqual(other[field] === undefined ? own[field] : other[field]);
        // Compares content, since equal values in the two records are different objects. Where
        // they differ, a comparison leaves the field undefined.
        const isSame = JSON.stringify(own[field]) === JSON.stringify(other[field]);
        expect(common[field], field).toEqual(isSame ? own[field] : undefined);
      }
      // Merging takes over formatting only; the history of the record that is merged into stays as
      // it was.
      expect(merged.PrChange).toEqual(own.PrChange);
    }
  });

  test('is empty until something is set, and equal to its like', () => {
    expect(new Class().Is_Empty()).toBe(true);
    expect(new Class().Is_Equal(new Class() as never)).toBe(true);
    expect(make(5).Is_Equal(make(5) as never)).toBe(true);
  });
});

/** Fields that a merge takes part by part. */
const foldedFields = new Set(['RFonts', 'Tabs', 'NumPr', 'DefaultRunPr']);

describe('characters', () => {
  test('a plain colour takes the place of an inherited colour of the theme', () => {
    const textPr = having(CTextPr, { Unifill: CreateSolidFillRGB(1, 2, 3) });
    textPr.Merge(having(CTextPr, { Color: new CDocumentColor(255, 0, 0) }));
    expect([textPr.Color?.r, textPr.Unifill]).toEqual([255, undefined]);
  });

  test('what an object lacks can stand for taking it away', () => {
    // With the second argument true, fields that the object does not mention are marked for
    // removal instead of just being left unset.
    const removal = new CTextPr();
    removal.Set_FromObject({ Italic: true, RFonts: { Ascii: { Name: 'Arial' } } }, true);
    const textPr = new CTextPr();
    textPr.Set_FromObject({ Bold: true, FontSize: 12, RFonts: { Ascii: { Name: 'X' }, CS: { Name: 'X' } } });
    // Bold and FontSize go because the removal does not name them, while Italic is set. The same
    // holds inside the fonts: Ascii is replaced and CS disappears.
    textPr.Apply(removal);
    expect(textPr).toMatchObject({ Bold: undefined, Italic: true, FontSize: undefined });
    expect([textPr.RFonts.Ascii?.Name, textPr.RFonts.CS]).toEqual(['Arial', undefined]);
  });

  test('shrunk sizes are whole points', () => {
    const textPr = having(CTextPr, { FontSize: 11, FontSizeCS: 3, FontScale: 0.5 });
    // Half of 11 is 5.5 and half of 3 is 1.5; these end as 6 and 2. The sizes from before are kept
    // in the two Orig fields.
    textPr.CheckFontScale();
    expect(textPr).toMatchObject({ FontSize: 6, FontSizeCS: 2, FontSizeOrig: 11, FontSizeCSOrig: 3 });
    // At this scale both results lie far below one point, and 1 is the smallest size that is
    // expected.
    Object.assign(textPr, { FontScale: 0.01 }).CheckFontScale();
    expect([textPr.FontSize, textPr.FontSizeCS]).toEqual([1, 1]);
  });

  test('fonts of the theme give way to their names', () => {
    const scheme = new FontScheme();
    scheme.minorFont.setLatin('Calibri');
    scheme.majorFont.setLatin('Cambria');
    const textPr = new CTextPr();
    // Covers three ways to name a font: a theme slot, a theme name written as a plain name, and an
    // ordinary name. The first is listed as '+mn-lt', the second as it stands.
    textPr.Set_FromObject({ RFonts: { AsciiTheme: 'minorHAnsi', HAnsi: { Name: '+mj-lt' }, CS: { Name: 'Arial' } } });
    const names = {};
    textPr.Document_Get_AllFontNames(names);
    expect(Object.keys(names)).toEqual(['+mn-lt', '+mj-lt', 'Arial']);
    // Afterwards the slot that referred to the theme has the name 'Calibri' and no theme
    // reference, while Arial stays untouched.
    textPr.ReplaceThemeFonts(scheme);
    const { Ascii, HAnsi, CS, AsciiTheme } = textPr.RFonts;
    expect([Ascii?.Name, HAnsi?.Name, CS?.Name, AsciiTheme]).toEqual(['Calibri', 'Cambria', 'Arial', undefined]);
  });

  test('the line fits the tallest of the fonts in use', () => {
    const faces: Record<string, [height: number, ascender: number, descender: number]> = {
      Low: [10, 8, -2],
      Deep: [12, 10, -4],
      Airy: [20, 9, -3],
    };
    let face = faces.Low!;
    setTextMeasurer({
      SetFontInternal: (name: string) => {
        face = faces[name]!;
      },
      GetHeight: () => face[0],
      GetAscender: () => face[1],
      GetDescender: () => face[2],
    } as unknown as CTextMeasurer);
    const textPr = new CTextPr();
    textPr.Set_FromObject({ RFonts: { Ascii: { Name: 'Low' }, HAnsi: { Name: 'Deep' }, CS: { Name: 'Airy' } } });
    const metrics = (slots: number): object => ({ ...textPr.GetTextMetrics(slots) });
    // Deep has the greatest height, 12, and the deepest descender, 4. That leaves 8 for the
    // ascent, although its own ascender is 10, and nothing for the gap.
    expect(metrics(fontslot_ASCII | fontslot_HAnsi)).toEqual({ Height: 12, Ascent: 8, Descent: 4, LineGap: 0 });
    // Here 9 and 3 fit into the height of 20, and the remaining 8 becomes the gap.
    expect(metrics(fontslot_CS)).toEqual({ Height: 20, Ascent: 9, Descent: 3, LineGap: 8 });
    // No font was given for this slot, so there is nothing to measure and all values are 0.
    expect(metrics(fontslot_EastAsia)).toEqual({ Height: 0, Ascent: 0, Descent: 0, LineGap: 0 });
  });

  test('records count as equal when the second has what the first sets', () => {
    const [textPr, sized] = [having(CTextPr, { Bold: true }), having(CTextPr, { Bold: true, FontSize: 10 })];
    // The two arguments are compared, not the record that the method is called on. The relation
    // runs one way: `sized` has the Bold of `textPr`, but `textPr` lacks the FontSize of `sized`.
    expect([textPr.isEqual(textPr, sized), textPr.isEqual(sized, textPr), textPr.isEqual(null, sized)]).toEqual([
      true,
      false,
      false,
    ]);
    // Sizes are compared with a tolerance: a difference of 0.0005 counts as equal, one of 0.01
    // does not.
    expect(textPr.isEqual(sized, having(CTextPr, { Bold: true, FontSize: 10.0005 }))).toBe(true);
    expect(textPr.isEqual(sized, having(CTextPr, { Bold: true, FontSize: 10.01 }))).toBe(false);
  });

  test('each face and size is listed once', () => {
    const textPr = having(CTextPr, { Bold: true, FontSize: 12, BoldCS: false, FontSizeCS: 14 });
    textPr.RFonts.SetAll('Arial');
    const map = {};
    textPr.Document_CreateFontMap(map, new FontScheme());
    // Keys are made of name, style and size, and two of them also end in the script they serve.
    // Bold and size 12 give `1_12`. The complex entry reads BoldCS and FontSizeCS instead, which
    // gives `0_14`.
    expect(map).toEqual({
      Arial_1_12: { Name: 'Arial', Style: 1, Size: 12 },
      Arial_1_12_eastAsian: { Name: 'Arial', Style: 1, Size: 12, only: 'eastAsian' },
      Arial_0_14_complex: { Name: 'Arial', Style: 0, Size: 14, only: 'complex' },
    });
  });
});

describe('fonts', () => {
  test('a theme font and a named one take each other’s place, an empty name takes none', () => {
    const own = fonts('Arial');
    // The empty name leaves Arial in place. Naming a CS font also clears the theme reference that
    // `fonts` had put in CSTheme, as a slot has one or the other.
    own.Merge(having(CRFonts, { Ascii: fontNamed(''), CS: fontNamed('Mangal') }));
    expect(own).toMatchObject({ Ascii: { Name: 'Arial' }, CS: { Name: 'Mangal' }, CSTheme: undefined });
    // When one record brings both for the same slot, the theme reference wins and the name is
    // dropped.
    own.Merge(having(CRFonts, { AsciiTheme: 'minorHAnsi', Ascii: fontNamed('Batang') }));
    expect(own).toMatchObject({ Ascii: undefined, AsciiTheme: 'minorHAnsi' });
  });

  test('a slot that differs stays without a name', () => {
    const own = fonts('Arial');
    own.Hint = 2;
    own.Compare(fonts('Batang'));
    // The differing slot does not become undefined but a font without a name, with index -1. Hint
    // survives although the other record has none, and CSTheme survives because both have it.
    expect(own).toMatchObject({ Ascii: { Name: undefined, Index: -1 }, Hint: 2, CSTheme: 'minorBidi' });
  });

  test('the history form has a bit for each field', () => {
    // Two fields are set, and 260 is 256 + 4: one bit for each.
    expect(firstLong(written(having(CRFonts, { HAnsi: fontNamed('A'), CSTheme: 'b' })))).toBe(260);
  });
});

describe('colours and shadings', () => {
  // Three digits are doubled, so 'f80' reads as ff8800, which is 255, 136, 0. Text that gives no
  // colour, whether of the wrong length or not hexadecimal, leaves 9, 9, 9 as they were and turns
  // Auto on.
  test.each([
    ['FF0000', [255, 0, 0, false]],
    ['f80', [255, 136, 0, false]],
    ['red', [255, 0, 0, false]],
    ['none', [9, 9, 9, true]],
    ['auto', [9, 9, 9, true]],
    ['12', [9, 9, 9, true]],
    ['zzzzzz', [9, 9, 9, true]],
  ])('the text %s is a colour', (text, expected) => {
    const color = new CDocumentColor(9, 9, 9);
    color.SetFromHexColor(text);
    expect([color.r, color.g, color.b, color.Auto]).toEqual(expected);
  });

  test('a highlight has a name where its colour is exactly that', () => {
    // The automatic flag plays no part in the name, only the three components do.
    expect(new CDocumentColor(0, 0, 0, true).ToHighlightColor()).toBe('black');
    expect(new CDocumentColor(0, 139, 139).ToHighlightColor()).toBe('darkCyan');
    // One step away from black is no longer a name, and the answer is empty text instead of the
    // nearest name.
    expect(new CDocumentColor(1, 0, 0).ToHighlightColor()).toBe('');
  });

  test('no shading is one byte', () => {
    expect(written(new CDocumentShd())).toHaveLength(1);
    expect(readBack(shading(4))).toEqual(shading(4));
  });

  // In the mixture a quarter of the pattern colour lies over the ground. Black over 200, 100, 0
  // leaves three quarters of each: 150, 75, 0.
  test.each([
    ['the ground of a clear one', { Value: c_oKweShd.Clear, Color: [255, 255, 255], Fill: [200, 0, 0] }, [200, 0, 0]],
    ['its only colour', { Value: c_oKweShd.Clear, Color: [1, 2, 3] }, [1, 2, 3]],
    ['the pattern of a solid one', { Value: c_oKweShd.Solid, Color: [1, 2, 3], Fill: [9, 9, 9] }, [1, 2, 3]],
    ['a mixture', { Value: c_oKweShd.Pct25, Color: [0, 0, 0], Fill: [200, 100, 0] }, [150, 75, 0]],
  ])('a shading shows %s', (_name, { Value, ...colors }, expected) => {
    const shd = new CDocumentShd();
    // Turns the short triples of the table into objects with r, g and b, as `Set_FromObject` takes
    // them.
    const plain = Object.entries(colors).map(([name, [r, g, b]]) => [name, { r, g, b }]);
    shd.Set_FromObject({ Value, ...Object.fromEntries(plain) });
    const color = shd.GetSimpleColor()!;
    expect([color.r, color.g, color.b]).toEqual(expected);
  });

  test('a shading with an automatic ground hides nothing, and black text stays black on it', () => {
    const shd = new CDocumentShd();
    shd.Set_FromObject({ Value: c_oKweShd.Clear, Fill: { r: 0, g: 0, b: 0, Auto: true } });
    // An automatic ground gives no colour at all, although its components spell black; whatever
    // lies beneath keeps showing.
    expect(shd.GetSimpleColor()).toBeUndefined();
  });

  test('a solid shading in the automatic colour is black', () => {
    const shd = new CDocumentShd();
    const automatic = { r: 0, g: 0, b: 0, Auto: true };
    shd.Set_FromObject({ Value: c_oKweShd.Solid, Color: automatic, Fill: automatic });
    // In contrast to a clear shading, a solid one has to show something, so the automatic colour
    // becomes a real black without the Auto flag.
    expect(shd.GetSimpleColor()).toEqual(new CDocumentColor(0, 0, 0));
  });

  test('a border space beyond 31 points starts again', () => {
    const paraPr = new CParaPr();
    paraPr.InitDefault();
    // The results are remainders of 32: 31 stays, 32 becomes 0 and 40 becomes 8. One paragraph is
    // reused, so each value replaces the one before.
    const points = [4, 31, 32, 40].map((value) => {
      paraPr.Brd.Top!.setSpaceInPoint(value);
      paraPr.CheckBorderSpaces();
      return paraPr.Brd.Top!.getSpaceInPoint();
    });
    expect(points).toEqual([4, 31, 0, 8]);
  });
});

describe('paragraphs', () => {
  test('a space before is a length or a percentage', () => {
    const spacing = having(ParaSpacing, { Before: 5 });
    // The percentage sets the length to 0 instead of undefined, so no inherited length is added to
    // it. A later length removes the percentage again.
    spacing.Merge(having(ParaSpacing, { BeforePct: 50 }));
    expect([spacing.Before, spacing.BeforePct]).toEqual([0, 50]);
    spacing.Merge(having(ParaSpacing, { Before: 3 }));
    expect([spacing.Before, spacing.BeforePct]).toEqual([3, undefined]);
    const form = having(ParaSpacing, { Line: 1, LineRule: linerule_Auto, AfterAutoSpacing: true });
    // Bits follow the order in which the fields are declared: Line is 1, LineRule is 2 and
    // AfterAutoSpacing, the fifth, is 16, which adds up to 19.
    expect(firstLong(written(form))).toBe(19);
  });

  test('paragraphs whose lines hang out differently can begin at one place', () => {
    const start = (...indents: [Left: number, FirstLine: number][]): number | undefined => {
      const [first, ...others] = indents.map(([Left, FirstLine]) => having(CParaInd, { Left, FirstLine }));
      // Each comparison works on the result of the one before, so the order of the indents matters
      // for what is still known.
      return others.reduce((common, other) => common.Compare(other), first!).GetStart();
    };
    // A hanging first line begins at 20 - 10 and 15 - 5, both 10. The third begins at 10 as well:
    // its first line is pushed in by 7, which does not move the left edge.
    expect(start([20, -10], [15, -5], [10, 7])).toBe(10);
    expect(start([20, -10], [20, 0])).toBeUndefined();
    // Once two starts have differed, 10 and 20, a third paragraph that agrees with the second does
    // not bring a common start back.
    expect(start([20, -10], [20, 0], [20, 0])).toBeUndefined();
  });

  test('tab stops stay in order, and a clearing one takes an inherited one away', () => {
    const own = tabs(30, 10);
    const other = new CParaTabs();
    // Set directly as a list, clearing stops included. The first lies 0.0005 away from the own
    // stop at 10 and still clears it, as positions are matched with a tolerance. The one at 50
    // finds nothing to clear and stays in the list.
    other.Tabs = [new CParaTab(tab_Clear, 10.0005), new CParaTab(tab_Right, 20), new CParaTab(tab_Clear, 50)];
    own.Merge(other);
    expect(own.Tabs.map(({ Pos, Value }) => [Pos, Value])).toEqual([
      [20, tab_Right],
      [30, tab_Left],
      [50, tab_Clear],
    ]);
    // -1 stands for a position that has no stop.
    expect([own.Get_Value(20), own.Get_Value(25)]).toEqual([tab_Right, -1]);
  });

  test('borders are known by two names', () => {
    const paraPr = new CParaPr();
    paraPr.Set_FromObject({ Borders: { Top: { Value: 1, Size: 2, Color: { r: 1, g: 2, b: 3 } } }, KeepNext: true });
    expect(paraPr).toMatchObject({ KeepNext: true, Brd: { Top: { Value: 1, Size: 2, Color: { r: 1, Auto: false } } } });
  });

  test('a frame counts when it is somewhere else or has a size', () => {
    const frame = having(CFramePr, { W: 0, H: 0 });
    expect(frame.IsInline()).toBe(true);
    // This changes `frame` itself, so its height is 20 from here on.
    expect(Object.assign(frame, { H: 20 }).IsInline()).toBe(false);
    // Even a frame with a height does not keep a paragraph from counting as empty, whereas a
    // changed border flag, below, does.
    expect(having(CParaPr, { FramePr: frame }).Is_Empty()).toBe(true);
    const first = new CParaPr();
    first.Brd.First = true;
    expect(first.Is_Empty()).toBe(false);
  });

  test('a tracked change tells what is different now', () => {
    const paraPr = having(CParaPr, { Jc: align_Left, KeepNext: true });
    paraPr.Ind.Left = 5;
    // Without a tracked change there is nothing to compare with, so the difference is empty
    // although fields are set.
    expect(paraPr.GetDiffPrChange().Is_Empty()).toBe(true);
    // Takes down the formatting as it is now. Left and KeepNext were set before and do not appear
    // in the difference; only Jc and Ind.Right, set afterwards, do.
    paraPr.AddPrChange();
    paraPr.Jc = align_Right;
    paraPr.Ind.Right = 7;
    const expected = having(CParaPr, { Jc: align_Right });
    expected.Ind.Right = 7;
    expect(paraPr.GetDiffPrChange()).toEqual(expected);
  });

  test('the settings of equations keep the document’s own spacing in a merge', () => {
    const own = having(MathPr, { interSp: 1, lMargin: 2 });
    // Only interSp keeps its own value, 1. The margin is overwritten as usual, and fields that
    // were not set are taken over.
    own.Merge(having(MathPr, { interSp: 5, lMargin: 6, brkBin: BREAK_AFTER, mathFont: fontNamed('M') }));
    expect(own).toMatchObject({ interSp: 1, lMargin: 6, brkBin: BREAK_AFTER });
    expect(readBack(own)).toEqual(own);
  });
});

describe('tables', () => {
  let row: CTableRowPr;
  beforeEach(() => {
    row = new CTableRowPr();
  });

  test('no cell spacing is a value of its own', () => {
    row.TableCellSpacing = null;
    // The first four bytes are the flags, where 16 is a single bit, and one byte is all that the
    // null needs after them. Without it, a null could not be told from a spacing that was never
    // set.
    expect([...written(row)]).toEqual([16, 0, 0, 0, 1]);
    expect(readBack(row).TableCellSpacing).toBeNull();
    const spaced = having(CTableRowPr, { TableCellSpacing: 2 });
    expect(spaced.Is_Equal(new CTableRowPr())).toBe(false);
    // A record without spacing leaves the 2 alone, while the null in `row` replaces it.
    spaced.Merge(new CTableRowPr());
    expect(spaced.TableCellSpacing).toBe(2);
    spaced.Merge(row);
    expect(spaced.TableCellSpacing).toBeNull();
  });

  test('a tracked change travels only with who made it', () => {
    row.PrChange = new CTableRowPr();
    // The flags are all 0: a change whose author is unknown is left out without an error.
    expect([...written(row)]).toEqual([0, 0, 0, 0]);
    row.ReviewInfo = info('u2');
    // 1024 is a single bit, so the change and its author travel under one flag.
    expect(firstLong(written(row))).toBe(1024);
    expect(readBack(row).ReviewInfo?.UserId).toBe('u2');
  });

  test('margins of a cell replace others as a whole', () => {
    const cell = having(CTableCellPr, { TableCellMar: margins('Top') });
    // The margin at the top is gone afterwards: sides are not merged one by one.
    cell.Merge(having(CTableCellPr, { TableCellMar: margins('Left') }));
    expect(cell.TableCellMar).toEqual(margins('Left'));
    cell.Merge(new CTableCellPr());
    expect(cell.TableCellMar).not.toBeNull();
    const without = having(CTableCellPr, { TableCellMar: null });
    // A null is a choice of its own here, so the record is neither empty nor equal to a new one.
    expect([without.Is_Empty(), without.Is_Equal(new CTableCellPr())]).toEqual([false, false]);
    cell.Merge(without);
    expect(cell.TableCellMar).toBeNull();
  });

  test('newer documents have wider cell margins', () => {
    const tablePr = new CTablePr();
    tablePr.InitDefault();
    // With four digits, a difference of less than 0.00005 is accepted.
    expect(tablePr.TableCellMar.Left?.W).toBeCloseTo(0.1764, 4);
    // Called again on the same record, this has to replace the margins of the first call.
    tablePr.InitDefault(document_compatibility_mode_Word15);
    expect(tablePr.TableCellMar.Left?.W).toBe(1.9);
    const other = tablePr.Copy();
    other.TableCaption = 'x';
    other.Shd = shading(1);
    // Caption and shading take no part in this comparison, so equality here does not mean that
    // every field agrees.
    expect(other.Is_Equal(tablePr)).toBe(true);
  });
});

test('who removed an added text still knows who added it', () => {
  const review = ReviewInfo.createAdd();
  review.UserId = 'author';
  // Has to come before the user changes, since it keeps the details as they are at that moment.
  // Afterwards the record belongs to 'editor', and the earlier one still names 'author'.
  review.SavePrev(review.getType());
  review.UserId = 'editor';
  expect(readBack(review).GetPrevAdded()?.GetUserId()).toBe('author');
  // A record that never saved an earlier state answers null.
  expect(info('a').GetPrevAdded()).toBeNull();
});

// The id decides whenever there is one: 'b' is somebody else even under the same name. Only with
// an empty id does the name count.
test.each([
  ['a', 'Ann', true],
  ['b', 'Ann', false],
  ['', 'Ann', true],
  ['', 'Ben', false],
])('a change by "%s", %s, is my own: %s', (id, name, isMine) => {
  const api = { DocInfo: { get_UserId: () => 'a', get_UserName: () => 'Ann' } };
  setEditor(api as unknown as Parameters<typeof setEditor>[0]);
  // Registered before the expectation, so the global editor is taken away even when that fails,
  // and later tests do not inherit it.
  onTestFinished(() => setEditor(null));
  expect(isOfCurrentUser({ UserId: id, UserName: name })).toBe(isMine);
});
