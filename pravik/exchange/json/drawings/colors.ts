/*
 * Carries a colour to JSON and back as a base of one of five kinds plus the list of modifiers
 * applied to it. The type code of the base chooses its word on writing, and that word chooses the
 * node on reading. The modifiers also stand as a codec of their own, for lists that hold them
 * without a base.
 */
import { c_oKweColor } from '../../../common/base/codes/drawing.ts';
import { schemeColorNames } from '../../../common/base/codes/schemeColors.ts';
import { CColorMod, CColorModifiers } from '../../../common/format/colors/CColorModifiers.ts';
import { CUniColor } from '../../../common/format/colors/CUniColor.ts';
import {
  type ColorKind,
  CPrstColor,
  CRGBColor,
  CSchemeColor,
  CStyleColor,
  CSysColor,
} from '../../../common/format/colors/colorKinds.ts';
import { type Codec, flag, list, node, number, places, type Row, rowsOf, text, union } from '../base/node.ts';

/** The parts of a colour as files have them: six hexadecimal digits. */
const digits: Row<CRGBColor | CSysColor> = {
  key: 'val',
  // Red 0, green 0, blue 255 gives "FF" in base 16, and the padding makes it "0000FF"; without it,
  // leading zero parts would be lost and reading would refuse the text. Alpha is not written.
  write: ({ RGBA: { R, G, B } }) => ((R << 16) | (G << 8) | B).toString(16).toUpperCase().padStart(6, '0'),
  read(json, { RGBA }) {
    // The pattern comes first because parseInt alone would accept a text that merely starts with
    // hexadecimal digits. Anything else leaves the record's colour as it was.
    const value = typeof json === 'string' && /^[\da-f]{6}$/i.test(json) ? Number.parseInt(json, 16) : undefined;
    // "1A2B3C" becomes 26, 43 and 60. Red needs no mask, since six digits fill no more than 24
    // bits. Alpha is taken over from the record, as the digits don't carry it.
    if (value !== undefined) RGBA.take({ R: value >> 16, G: (value >> 8) & 255, B: value & 255, A: RGBA.A });
  },
};

const named = rowsOf<CPrstColor>();
const system = rowsOf<CSysColor>();
const scheme = rowsOf<CSchemeColor>();
const ofStyle = rowsOf<CStyleColor>();

const kindNames: Readonly<Record<number, string | undefined>> = {
  [c_oKweColor.COLOR_TYPE_SRGB]: 'srgbClr',
  [c_oKweColor.COLOR_TYPE_PRST]: 'prstClr',
  [c_oKweColor.COLOR_TYPE_SYS]: 'sysClr',
  [c_oKweColor.COLOR_TYPE_SCHEME]: 'schemeClr',
  [c_oKweColor.COLOR_TYPE_STYLE]: 'styleClr',
};

/**
 * A system colour keeps both its name, under "id", and its digits, under "val".
 */
const colorKind = union<ColorKind>(
  {
    srgbClr: node(() => new CRGBColor(), [digits]),
    prstClr: node(() => new CPrstColor(), [named('val', 'id', text)]),
    sysClr: node(() => new CSysColor(), [system('id', 'id', text), digits]),
    schemeClr: node(() => new CSchemeColor(), [scheme('val', 'id', places(schemeColorNames))]),
    styleClr: node(() => new CStyleColor(), [ofStyle('auto', 'bAuto', flag), ofStyle('val', 'val', number)]),
  },
  ({ type }) => kindNames[type],
);

const mod = rowsOf<CColorMod>();
const mods = list(node(() => new CColorMod(), [mod('name', 'name', text), mod('val', 'val', number)]));
export const modifiers: Codec<CColorModifiers> = {
  write: ({ Mods }, writer) => mods.write(Mods, writer),
  // Never gives undefined: a missing list becomes an empty one, so callers can rely on getting a
  // set of modifiers.
  read(json, reader) {
    const result = new CColorModifiers();
    result.Mods = mods.read(json, reader) ?? [];
    return result;
  },
};

const color = rowsOf<CUniColor>();
/** A colour with the steps that lead from where it starts to what is shown. */
export const colorNode = node(
  () => new CUniColor(),
  [color('color', 'color', colorKind), color('mods', 'Mods', modifiers)],
  { type: 'uniColor' },
);
