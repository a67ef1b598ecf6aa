import { fontslot_ASCII, fontslot_CS, fontslot_EastAsia, fontslot_HAnsi } from '../../base/codes/fontSlots.ts';
import { fonthint_EastAsia } from '../../base/codes/textFormatting.ts';

/** What the choice of a slot reads of character properties. */
export interface SlotTextPr {
  CS?: boolean | undefined;
  RTL?: boolean | undefined;
  RFonts?: { Hint?: number | undefined } | undefined;
  Lang?: { EastAsia?: number | undefined } | undefined;
}

// Signs that Western and East Asian fonts both have are Western by themselves. The hint of the text makes them East
// Asian, some of them only in Chinese, whose older character sets had them.
const shared = 32;
const sharedInChinese = 64;

// The classes of the characters by ranges: the last code of each range in hexadecimal, then its class. Hebrew, Arabic and
// their like are set as Latin text is, unless their text is marked as complex script or right to left.
const classes = { a: fontslot_ASCII, h: fontslot_HAnsi, e: fontslot_EastAsia, s: shared, c: sharedInChinese } as const;
const ranges = `
7F a A0 h A1 s A3 h A4 s A6 h A8 s A9 h AA s AC h AD s AE h AF s B4 s B5 h BA s BB h BF s
D6 h D7 s DF h E1 c E7 h EA c EB h ED c F1 h F3 c F6 h F7 s F8 h FA c FB h FC c FF h
2AF c 4FF s 58F h 7BF a 10FF h 11FF e 1DFF h 1EFF c 1FFF h 27BF s 2E7F h A4CF e A95F h A97F e ABFF h D7FF e DFFF e
F8FF s FAFF e FB1C s FDFF a FE0F h FE1F e FE2F h FE6F e FEFE a FEFF h FFEF e FFFF h`;

function readClasses(): Uint8Array {
  const table = new Uint8Array(0x10000);
  let from = 0;
  for (const [, last, name] of ranges.matchAll(/([\dA-F]+) ([a-z])/g)) {
    const end = Number.parseInt(last!, 16) + 1;
    table.fill(classes[name as keyof typeof classes], from, end);
    from = end;
  }
  return table;
}

const table = readClasses();

/** The lower ten bits of a language id are the language without its country. */
const isChinese = (languageId = 0): boolean => (languageId & 0x3ff) === 4;

/** The font slot in which a character is set. */
export function GetFontSlotByTextPr(codePoint: number, textPr: SlotTextPr): number {
  if (textPr.CS || textPr.RTL) return fontslot_CS;
  const slot = codePoint < 0x10000 ? table[codePoint]! : fontslot_EastAsia;
  if (slot < shared) return slot;
  const isEastAsian =
    textPr.RFonts?.Hint === fonthint_EastAsia && (slot === shared || isChinese(textPr.Lang?.EastAsia));
  return isEastAsian ? fontslot_EastAsia : fontslot_HAnsi;
}
