/*
 * Times copying and comparing of a character format declared through wordRecord, with a
 * handwritten class of the same thirteen fields as the yardstick for copying. Both sides hold the
 * same three values and a CSlots, so their copy figures can be set side by side. The records are
 * built once at load, outside the measured functions.
 */
import { bench, describe } from 'vitest';
import { bool, double, given, long, nested, text } from './kinds.ts';
import { wordRecord } from './wordRecord.ts';

// Layout copies and compares character formats all the time: declared records must cost what plain code costs.

class CSlots extends wordRecord({ Ascii: text, EastAsia: text, HAnsi: text, CS: text, Hint: long }) {}

const flags = { Bold: bool, Italic: bool, Caps: bool, SmallCaps: bool, Strikeout: bool, Underline: bool, RTL: bool };
const sizes = { FontSize: double, FontSizeCS: double, Spacing: double, Position: double };
class CDeclared extends wordRecord({
  ...flags,
  ...sizes,
  RStyle: text,
  RFonts: given(
    nested<CSlots>(() => CSlots),
    () => new CSlots(),
  ),
}) {}

/**
 * Has to keep the same fields as CDeclared: one added to a single side would make the copy figures
 * incomparable.
 */
class CPlain {
  Bold: boolean | undefined = undefined;
  Italic: boolean | undefined = undefined;
  Caps: boolean | undefined = undefined;
  SmallCaps: boolean | undefined = undefined;
  Strikeout: boolean | undefined = undefined;
  Underline: boolean | undefined = undefined;
  RTL: boolean | undefined = undefined;
  FontSize: number | undefined = undefined;
  FontSizeCS: number | undefined = undefined;
  Spacing: number | undefined = undefined;
  Position: number | undefined = undefined;
  RStyle: string | undefined = undefined;
  RFonts = new CSlots();

  Copy(): CPlain {
    const copy = new CPlain();
    copy.Bold = this.Bold;
    copy.Italic = this.Italic;
    copy.Caps = this.Caps;
    copy.SmallCaps = this.SmallCaps;
    copy.Strikeout = this.Strikeout;
    copy.Underline = this.Underline;
    copy.RTL = this.RTL;
    copy.FontSize = this.FontSize;
    copy.FontSizeCS = this.FontSizeCS;
    copy.Spacing = this.Spacing;
    copy.Position = this.Position;
    copy.RStyle = this.RStyle;
    // CSlots is itself a declared record, so the plain side runs declared code for this part too.
    copy.RFonts = this.RFonts.Copy();
    return copy;
  }
}

const values = { Bold: true, FontSize: 12, RStyle: 'x' };
const declared = Object.assign(new CDeclared(), values);
/**
 * Equal to `declared` but with an RFonts of its own, so neither an early difference nor a shared
 * nested object cuts the comparison short.
 */
const second = declared.Copy();
const plain = Object.assign(new CPlain(), values);

describe('copy a character format', () => {
  bench('declared record', () => void declared.Copy());
  bench('plain code', () => void plain.Copy());
});

describe('compare a character format', () => {
  bench('declared record', () => void declared.Is_Equal(second));
});
