/*
 * Checks how a presentation bullet turns its settings and the paragraph's first text into a label,
 * and how that label is measured, drawn and copied. Text measuring and number formatting are
 * stubbed: each character is 2 wide, and a number is written as the name of its format followed by
 * the value, so expected widths and strings can be worked out by hand. The stub measurer remembers
 * the last formatting set on it, and the tests share that memory, so a test that checks it sets it
 * first.
 */
import { beforeAll, describe, expect, test } from 'vitest';
import {
  numbering_presentationnumfrmt_AlphaLcParenBoth,
  numbering_presentationnumfrmt_ArabicParenR,
  numbering_presentationnumfrmt_ArabicPeriod,
  numbering_presentationnumfrmt_Blip,
  numbering_presentationnumfrmt_Char,
  numbering_presentationnumfrmt_RomanUcPeriod,
} from '../../base/codes/bullets.ts';
import { c_oKweNumberingFormat, c_oKweNumberingLevel } from '../../base/codes/numberingFormats.ts';
import { setImageLoader, setTextMeasurer } from '../../base/globals.ts';
import { KweCommon } from '../../base/namespaces.ts';
import type { CTextMeasurer } from '../../fonts/CTextMeasurer.ts';
import { CreateSolidFillRGB } from '../../format/fills/createFill.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { CGlobalImageLoader } from '../../images/CGlobalImageLoader.ts';
import { CDocumentColor } from '../CDocumentColor.ts';
import { CTextPr } from '../text/CTextPr.ts';
import { convertFromKweTypeToPresentation, IsPrNumberingSameType } from './autoNumbering.ts';
import { CPresentationBullet } from './CPresentationBullet.ts';

beforeAll(() => {
  // Turns the table round, from format number to name, so that a failing label shows which format
  // was chosen.
  const names = Object.fromEntries(Object.entries(c_oKweNumberingFormat).map(([name, format]) => [format, name]));
  // The bullet looks this function up in the namespace at each call, so putting it there before
  // the tests run is enough.
  Object.assign(KweCommon, { IntToNumberFormat: (value: number, format: number) => `${names[format]} ${value}` });
});

const bulletOf = (values: Partial<CPresentationBullet>): CPresentationBullet =>
  Object.assign(new CPresentationBullet(), values);

/**
 * Bold, underline and the colour are set on purpose: the tests see from them what a label takes
 * over from its text and what it drops. What is passed in `values` wins over them.
 */
function firstText(values: object = {}): CTextPr {
  const textPr = new CTextPr();
  textPr.InitDefault();
  return Object.assign(
    textPr,
    { FontSize: 20, Color: new CDocumentColor(1, 2, 3), Bold: true, Underline: true },
    values,
  );
}

const circled = '①'.codePointAt(0)!;
const other = { GetFamilyName: () => 'Other' };

/** All characters have the same width. Circles are in a font of their own. */
let measured: object | null = null;
const measurer = {
  GetTextPr: () => measured,
  // Keeps the very object it is given, so that a test can tell by identity whether the earlier
  // formatting was put back.
  SetTextPr: (textPr: object) => {
    measured = textPr;
  },
  SetFontSlot() {},
  SetFontInternal() {},
  GetAscender: () => 0,
  // Only the circled one gets a font of its own; null for the others means that they stay in the
  // font already set.
  GetFontBySymbol: (code: number) => ({ Font: code === circled ? other : null, CodePoint: code }),
  m_oManager: { m_pFont: null },
  m_oLastFont: { SetUpSize: 20, SetUpStyle: 0 },
  MeasureCode: () => ({ Width: 2, Height: 0, Ascent: 0 }),
} as unknown as CTextMeasurer;
setTextMeasurer(measurer);

describe('the label', () => {
  test.each([
    ['a character', { m_nType: numbering_presentationnumfrmt_Char, m_sChar: '•' }, '•'],
    ['no character', { m_nType: numbering_presentationnumfrmt_Char }, ''],
    ['a number', { m_nType: numbering_presentationnumfrmt_ArabicPeriod }, 'Decimal 4.'],
    ['a letter', { m_nType: numbering_presentationnumfrmt_AlphaLcParenBoth }, '(LowerLetter 4)'],
  ])('of %s', (_name, values, expected) => {
    // For the number, the stub gives `Decimal 4` and the scheme of the bullet adds the period; the
    // letter's scheme adds both brackets instead.
    expect(bulletOf(values).GetDrawingText(4)).toBe(expected);
  });

  test('is measured in its own formatting and leaves that of the measurer', () => {
    const before = firstText();
    measured = before;
    const bullet = bulletOf({ m_nType: numbering_presentationnumfrmt_Char, m_sChar: '→•' });
    // Two characters of width 2 make 4.
    expect(bullet.Measure(measurer, firstText(), null)).toEqual({ Width: 4 });
    expect(measured).toBe(before);
    // Without a character the label is an empty string, which has no first character to choose a
    // font slot by; the width must still be 0.
    expect(bulletOf({ m_nType: numbering_presentationnumfrmt_Char }).Measure(measurer, firstText(), null).Width).toBe(
      0,
    );
  });

  test.each([
    ['of a text from right to left stands so, too', '12)', true, '(12'],
    ['has signs that its font lacks from another one', '①)', false, '[Other]①)'],
  ])('%s', (_name, m_sChar, isRtl, expected) => {
    // Collects font changes, in square brackets, and characters in the order they are drawn, so
    // one string shows both.
    let drawn = '';
    const graphics = {
      SetTextPr() {},
      SetFontSlot() {},
      SetFont: ({ FontFamily }: { FontFamily: { Name: string } }) => (drawn += `[${FontFamily.Name}]`),
      b_color1() {},
      FillTextCode: (_x: number, _y: number, code: number) => (drawn += String.fromCodePoint(code)),
    } as unknown as CGraphicsBase;
    const bullet = bulletOf({ m_nType: numbering_presentationnumfrmt_Char, m_sChar });
    bullet.Measure(measurer, firstText(), null);
    // Draws what the call before it measured; without that call nothing would be drawn. From right
    // to left, `12)` keeps the order of its digits, while the bracket goes to the left and is
    // mirrored.
    bullet.Draw(0, 0, graphics, null, null, isRtl);
    expect(drawn).toBe(expected);
  });

  test('of a picture keeps its shape', () => {
    const record = { ready: { width: 100, height: 50 } };
    const loader = Object.assign(new CGlobalImageLoader(null), { map_image_index: { 'a.png': record } });
    setImageLoader(loader as unknown as CGlobalImageLoader);
    const bullet = bulletOf({ m_nType: numbering_presentationnumfrmt_Blip, m_sSrc: 'a.png' });
    const wide = bullet.Measure(measurer, firstText(), null).Width;
    // The same record stays in the loader, so the next measuring sees a square picture. The height
    // depends on the font size alone, so the width falls from twice the height to once the height.
    record.ready.width = 50;
    expect(wide).toBeCloseTo(2 * bullet.Measure(measurer, firstText(), null).Width);
  });
});

test('a bullet is neither bold nor underlined, a number is bold with its text', () => {
  const bullet = bulletOf({ m_nType: numbering_presentationnumfrmt_Char, m_sChar: '•' });
  bullet.MergeTextPr(firstText());
  // The size is a share of 1 by default: 1 × 20 = 20.
  expect(bullet.m_oTextPr).toMatchObject({ Bold: false, Underline: false, FontSize: 20 });
  const { R, G, B } = bullet.m_oTextPr!.Unifill!.getRGBAColor();
  expect([R, G, B]).toEqual([1, 2, 3]);
  // Here the size is no share but 12 points, so the text's 20 plays no part.
  const number = bulletOf({ m_nType: numbering_presentationnumfrmt_ArabicPeriod, m_bSizePct: false, m_dSize: 12 });
  number.MergeTextPr(firstText());
  expect(number.m_oTextPr).toMatchObject({ Bold: true, Underline: false, FontSize: 12 });
});

test('a colour and a font of its own survive a copy', () => {
  // Both flags must be copied along with the values: if either were lost, the merge would take the
  // colour or the font of the text instead.
  const own = bulletOf({
    m_bColorTx: false,
    Unifill: CreateSolidFillRGB(9, 8, 7),
    m_bFontTx: false,
    m_sFont: 'Wingdings',
  });
  const copy = own.Copy();
  copy.MergeTextPr(firstText());
  expect(copy.m_oTextPr?.Unifill?.getRGBAColor()).toMatchObject({ R: 9, G: 8, B: 7 });
  expect(copy.m_oTextPr?.RFonts.Ascii?.Name).toBe('Wingdings');
  // The fill is a duplicate, so changing the copy's fill leaves the original's alone.
  expect(copy.Unifill).not.toBe(own.Unifill);
});

test('schemes belong to families, and kinds of lists to schemes', () => {
  expect(
    IsPrNumberingSameType(numbering_presentationnumfrmt_ArabicPeriod, numbering_presentationnumfrmt_ArabicParenR),
  ).toBe(true);
  expect(
    IsPrNumberingSameType(numbering_presentationnumfrmt_ArabicPeriod, numbering_presentationnumfrmt_RomanUcPeriod),
  ).toBe(false);
  expect(convertFromKweTypeToPresentation(c_oKweNumberingLevel.UpperRomanDot_Right)).toBe(
    numbering_presentationnumfrmt_RomanUcPeriod,
  );
  // A plain bullet has no numbering scheme to be converted to.
  expect(convertFromKweTypeToPresentation(c_oKweNumberingLevel.Bullet)).toBeUndefined();
});
