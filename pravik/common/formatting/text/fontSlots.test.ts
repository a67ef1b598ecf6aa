/*
 * Checks which font slot a character is set in, and what the font calculator reports for a
 * selection. The first table runs single characters through GetFontSlotByTextPr as one formatting
 * object changes step by step. The second builds a stub selection with selectionOf, lets
 * CFontCalculator fill an empty CTextPr from it, and compares bold, size and font. The last test
 * calls the calculator's handling of unknown slots directly.
 */
import { expect, test } from 'vitest';
import {
  fontslot_ASCII as ascii,
  fontslot_CS as complex,
  fontslot_EastAsia as eastAsia,
  fontslot_None,
  fontslot_Unknown,
  fontslot_HAnsi as hAnsi,
} from '../../base/codes/fontSlots.ts';
import { fonthint_EastAsia } from '../../base/codes/textFormatting.ts';
import { CFontCalculator, type FontContent } from './CFontCalculator.ts';
import { CTextPr } from './CTextPr.ts';
import { GetFontSlotByTextPr } from './GetFontSlotByTextPr.ts';

const chinese = 2052;
const japanese = 1041;

// A character, then its slot: by itself, with the East Asian hint, and with that hint in Chinese text.
test.each([
  ['A', ascii, ascii, ascii],
  ['5', ascii, ascii, ascii],
  [' ', ascii, ascii, ascii],
  ['£', hAnsi, hAnsi, hAnsi],
  ['¡', hAnsi, eastAsia, eastAsia],
  ['§', hAnsi, eastAsia, eastAsia],
  ['×', hAnsi, eastAsia, eastAsia],
  ['é', hAnsi, hAnsi, eastAsia],
  ['ñ', hAnsi, hAnsi, hAnsi],
  ['ü', hAnsi, hAnsi, eastAsia],
  ['ā', hAnsi, hAnsi, eastAsia],
  ['ʼ', hAnsi, eastAsia, eastAsia],
  ['Ω', hAnsi, eastAsia, eastAsia],
  ['Ж', hAnsi, eastAsia, eastAsia],
  ['“', hAnsi, eastAsia, eastAsia],
  ['…', hAnsi, eastAsia, eastAsia],
  ['€', hAnsi, eastAsia, eastAsia],
  ['→', hAnsi, eastAsia, eastAsia],
  ['①', hAnsi, eastAsia, eastAsia],
  ['ẽ', hAnsi, hAnsi, eastAsia],
  ['ก', hAnsi, hAnsi, hAnsi],
  ['अ', hAnsi, hAnsi, hAnsi],
  ['א', ascii, ascii, ascii],
  ['ع', ascii, ascii, ascii],
  ['ﻊ', ascii, ascii, ascii],
  ['中', eastAsia, eastAsia, eastAsia],
  ['𠮷', eastAsia, eastAsia, eastAsia],
  ['あ', eastAsia, eastAsia, eastAsia],
  ['ア', eastAsia, eastAsia, eastAsia],
  ['한', eastAsia, eastAsia, eastAsia],
  ['ᄒ', eastAsia, eastAsia, eastAsia],
  ['、', eastAsia, eastAsia, eastAsia],
  ['Ａ', eastAsia, eastAsia, eastAsia],
  ['\ue000', hAnsi, eastAsia, eastAsia],
  ['ﬁ', hAnsi, eastAsia, eastAsia],
])('%s is set in its slot', (character, plain, hinted, inChinese) => {
  // Reads a surrogate pair whole: '𠮷' gives 0x20BB7, where charCodeAt would give only its first
  // half, 0xD842.
  const codePoint = character.codePointAt(0)!;
  const slotIn = (textPr: CTextPr): number => GetFontSlotByTextPr(codePoint, textPr);
  const textPr = new CTextPr();
  textPr.InitDefault();
  expect(slotIn(textPr)).toBe(plain);
  // The steps build on each other, so their order matters: the hint set here still holds in the
  // Chinese and RTL checks below.
  textPr.RFonts.Hint = fonthint_EastAsia;
  textPr.Lang.EastAsia = japanese;
  expect(slotIn(textPr)).toBe(hinted);
  textPr.Lang.EastAsia = chinese;
  expect(slotIn(textPr)).toBe(inChinese);
  // Right-to-left text wins over hint and language: even '中' moves to the complex slot.
  textPr.RTL = true;
  expect(slotIn(textPr)).toBe(complex);
  // Object.assign changes and returns the same object, so this shows that CS is enough with RTL
  // off.
  expect(slotIn(Object.assign(textPr, { RTL: false, CS: true }))).toBe(complex);
});

/** A selected paragraph of runs, each with its slots and its formatting. */
function selectionOf(...runs: readonly (readonly [slots: number, values: object])[]): FontContent {
  const formatted = runs.map(([slots, values]) => {
    const textPr = new CTextPr();
    // Defaults come first, so that a row names only what matters to it: the size 10 expected of
    // the differing runs is set by neither.
    textPr.InitDefault();
    Object.assign(textPr, values);
    return {
      getCompiledPr: () => textPr,
      GetFontSlotInRange: () => slots,
      GetFontSlotByPosition: () => slots,
    };
  });
  const paragraph = {
    IsSelectionUse: () => true,
    Get_ParaContentPos: () => ({ Compare: () => 0 }) as never,
    // Stops at the first run whose check returns true; until then each run is offered with the
    // range 0 to 1.
    CheckRunContent: (check: (run: (typeof formatted)[number], start: number, end: number) => boolean) =>
      formatted.some((run) => check(run, 0, 1)),
    GetNumberingTextPr: () => new CTextPr(),
    GetParaEndCompiledPr: () => new CTextPr(),
  };
  return {
    IsNumberingSelection: () => false,
    IsSelectionUse: () => true,
    IsSelectionEmpty: () => false,
    GetSelectedParagraphs: () => [paragraph],
    GetCurrentParagraph: () => paragraph,
  };
}

// Each row gives runs as slots and overrides, then the expected bold and size. Bold true beside
// false yields undefined, while the equal sizes stay 10.
test.each([
  [
    'text decides over spaces',
    [
      [fontslot_Unknown, { Bold: true }],
      [ascii, { FontSize: 14 }],
    ],
    [false, 14],
  ],
  ['spaces decide where there is nothing else', [[fontslot_Unknown, { Bold: true, FontSize: 9 }]], [true, 9]],
  [
    'what differs is left open',
    [
      [ascii, { Bold: true }],
      [hAnsi, { Bold: false }],
    ],
    [undefined, 10],
  ],
  ['complex script has its own size', [[complex, { FontSizeCS: 18, BoldCS: true }]], [true, 18]],
] as const)('of a selection, %s', (_name, runs, expected) => {
  const shown = new CTextPr();
  new CFontCalculator().Calculate(selectionOf(...runs), shown);
  expect([shown.Bold, shown.FontSize]).toEqual(expected);
  // No row changes the fonts, so the default family must come through whichever slot decided.
  expect(shown.FontFamily).toEqual({ Name: 'Times New Roman', Index: -1 });
});

test('a complex slot is known even where the characters leave it open', () => {
  const calculator = new CFontCalculator();
  // Slots are bit flags, so one value can hold unknown and complex together; the known bit decides
  // and no bold value is set aside.
  expect(calculator.CheckUnknownFontSlot(fontslot_Unknown | complex, new CTextPr())).toBe(complex);
  expect(calculator.BoldUnknown).toBeNull();
  expect(calculator.CheckUnknownFontSlot(fontslot_Unknown, new CTextPr())).toBe(fontslot_None);
});
