import { fontslot_ASCII, fontslot_CS, fontslot_EastAsia, fontslot_HAnsi } from '../../base/codes/fontSlots.ts';
import { fonthint_Default } from '../../base/codes/textFormatting.ts';
import { long, text } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { wordRecord } from '../../base/records/wordRecord.ts';
import { fntStyleInd_major } from '../../format/theme/StyleRef.ts';
import { groupOf } from '../groupOf.ts';
import { fontNamed, fontReference } from './FontReference.ts';

/** The slots, each with the key of a theme font that can stand in its place. */
export const fontSlots = [
  ['Ascii', 'AsciiTheme', fontslot_ASCII],
  ['EastAsia', 'EastAsiaTheme', fontslot_EastAsia],
  ['HAnsi', 'HAnsiTheme', fontslot_HAnsi],
  ['CS', 'CSTheme', fontslot_CS],
] as const;

const fontFields = [...fontSlots.flatMap(([slot, theme]) => [slot, theme] as const), 'Hint'] as const;

const defaultFont = 'Times New Roman';

/**
 * The fonts of a text: one for each class of characters. A slot holds the name of a font or the key of a theme font,
 * never both.
 */
export class CRFonts extends wordRecord({
  Ascii: fontReference,
  EastAsia: fontReference,
  HAnsi: fontReference,
  CS: fontReference,
  /** Which slot takes characters that several could take: a `fonthint_` number. */
  Hint: long,
  AsciiTheme: text,
  EastAsiaTheme: text,
  HAnsiTheme: text,
  CSTheme: text,
}) {
  InitDefault(): void {
    this.SetAll(defaultFont);
  }

  /** What people choose for a text: its East Asian letters keep their font. */
  static chosen(name: string): CRFonts {
    const fonts = new CRFonts();
    for (const slot of ['Ascii', 'HAnsi', 'CS'] as const) fonts[slot] = fontNamed(name);
    return fonts;
  }

  SetAll(name: string, index = -1): void {
    for (const [slot, theme] of fontSlots) {
      this[slot] = fontNamed(name, index);
      this[theme] = undefined;
    }
    this.Hint = fonthint_Default;
  }

  /** Points all slots at the fonts of the theme's headings or of its other text: a `fntStyleInd_` number. */
  SetFontStyle(style: number): void {
    const prefix = style === fntStyleInd_major ? '+mj-' : '+mn-';
    const [latin, eastAsian, complex] = ['lt', 'ea', 'cs'].map((script) => fontNamed(prefix + script));
    this.Set_FromObject({ Ascii: latin, EastAsia: eastAsian, HAnsi: latin, CS: complex });
  }

  HaveThemeFonts(): boolean {
    return Boolean(this.AsciiTheme || this.EastAsiaTheme || this.HAnsiTheme || this.CSTheme);
  }

  /** A theme font takes the place of a named one and a named one that of a theme font; an empty name does neither. */
  override Merge(other: this | null | undefined): void {
    if (!other) return;
    for (const [slot, theme] of fontSlots) {
      const font = other[slot];
      if (other[theme]) {
        this[theme] = other[theme];
        this[slot] = undefined;
      } else if (font?.Name) {
        this[slot] = fontNamed(font.Name, font.Index);
        this[theme] = undefined;
      }
    }
    if (other.Hint) this.Hint = other.Hint;
  }

  /** The same, and a font that is null in the other record goes. */
  Apply(other: this): void {
    for (const name of fontFields) {
      if (other[name] === null) this[name] = undefined;
    }
    this.Merge(other);
  }

  /** Slots that differ stay, without a name. */
  override Compare(other: this): this {
    for (const [slot, theme] of fontSlots) {
      if (!isSameFont(this[slot], other[slot])) this[slot] = fontNamed(undefined);
      if (this[theme] !== other[theme]) this[theme] = undefined;
    }
    return this;
  }

  IsEqualSlot(other: this, fontSlot: number): boolean {
    const known = fontSlots.find(([, , number]) => number === fontSlot);
    if (!known) return this.IsEqual(other);
    const [slot, theme] = known;
    return isSameFont(this[slot], other[slot]) && (this[theme] ?? undefined) === (other[theme] ?? undefined);
  }
}

type Font = CRFonts['Ascii'] | null;

const isSameFont = (first: Font, second: Font): boolean =>
  first && second ? fontReference.isEqual(first, second) : !first && !second;

export const rFonts: FieldKind<CRFonts> = groupOf(() => CRFonts);
