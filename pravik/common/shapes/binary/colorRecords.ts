/*
 * Converts colours to records and back by way of `StoredColor`, a flat holder for the attributes
 * of all kinds. On reading, the record fills the holder and `kindOf` builds the matching colour
 * from it; on writing, `storedOf` flattens the colour first. Modifiers travel as child records in
 * their order. `CorrectUniColorAlpha` stands apart and moves the opacity of a fill into the
 * modifiers of a colour.
 */
import { ColorAttribute } from '../../base/codes/binary/presentationBinary.ts';
import { c_oKweColor } from '../../base/codes/drawing.ts';
import type { KeptItems } from '../../base/records/keptItems.ts';
import { CColorMod, CColorModifiers } from '../../format/colors/CColorModifiers.ts';
import { CreateUniColorOf, type CUniColor } from '../../format/colors/CUniColor.ts';
import {
  type ColorKind,
  CPrstColor,
  CRGBColor,
  CSchemeColor,
  CStyleColor,
  CSysColor,
} from '../../format/colors/colorKinds.ts';
import type { RGBA } from '../../format/colors/FormatRGBAColor.ts';
import { byte, converted, DrawingRecord, int32, text } from './DrawingRecord.ts';

export const colorMod = new DrawingRecord<CColorMod>(() => new CColorMod(), [text(0, 'name'), int32(1, 'val')]);

/** Names may bring the prefix of their namespace along. */
function withoutPrefix(name = ''): string {
  // A colon at the very end has no name behind it, so such a text stays whole.
  const colon = name.indexOf(':');
  return colon < 0 || colon === name.length - 1 ? name : name.slice(colon + 1);
}

/** A colour as a record holds it: its kind, then what the kind needs. */
class StoredColor {
  /**
   * A record that names no kind keeps this value and is read as null.
   */
  kind: number = c_oKweColor.COLOR_TYPE_NONE;
  rgb?: number;
  name?: string;
  slot?: number;
  mods: CColorMod[] = [];
  kept: KeptItems | undefined;
}

/**
 * Red takes the highest byte: 1, 2, 3 becomes 66,051. Alpha has no place here, and `unpacked` sets
 * it to 255.
 */
const packed = ({ R, G, B }: Readonly<RGBA>): number => (R << 16) | (G << 8) | B;
const unpacked = (rgb: number): RGBA => ({ R: (rgb >> 16) & 0xff, G: (rgb >> 8) & 0xff, B: rgb & 0xff, A: 255 });

const automatic = 'auto';

function kindOf({ kind, rgb, name, slot }: StoredColor): ColorKind | null {
  switch (kind) {
    case c_oKweColor.COLOR_TYPE_SRGB: {
      const color = new CRGBColor();
      color.RGBA.take(unpacked(rgb ?? 0));
      return color;
    }
    case c_oKweColor.COLOR_TYPE_SYS: {
      const color = new CSysColor();
      color.id = name;
      // A missing value differs from 0, which is black: without one, the system colour falls back
      // to its default.
      if (rgb === undefined) color.setDefaultColor();
      else color.RGBA.take(unpacked(rgb));
      return color;
    }
    case c_oKweColor.COLOR_TYPE_PRST: {
      const color = new CPrstColor();
      color.id = name;
      return color;
    }
    case c_oKweColor.COLOR_TYPE_SCHEME: {
      const color = new CSchemeColor();
      color.id = slot;
      return color;
    }
    case c_oKweColor.COLOR_TYPE_STYLE: {
      const color = new CStyleColor();
      // The name of a style colour is either this word or a number as text; text that is no number
      // counts as 0.
      if (name === automatic) color.bAuto = true;
      else color.val = Number(name) || 0;
      return color;
    }
    default:
      return null;
  }
}

function storedOf({ color, Mods, kept }: CUniColor): StoredColor {
  const stored = new StoredColor();
  stored.kept = kept;
  // Even without a colour the kept items are passed on.
  if (!color) return stored;
  stored.kind = color.type;
  // This is the colour's own array and not a copy, so writing must not push into it. The extra
  // alpha below goes into a new array instead.
  stored.mods = Mods?.Mods ?? [];
  if (color instanceof CRGBColor || color instanceof CSysColor) {
    // An alpha of 128 becomes the modifier 50,196. An alpha modifier that already exists takes
    // precedence.
    const { A } = color.RGBA;
    stored.rgb = packed(color.RGBA);
    // A colour that is opaque in part itself says so to others by a modifier.
    if (A < 255 && !stored.mods.some(({ name }) => name === 'alpha'))
      stored.mods = [...stored.mods, new CColorMod('alpha', Math.round((A * 100_000) / 255))];
  }
  if (color instanceof CSchemeColor) stored.slot = color.id ?? 0;
  else if (color instanceof CStyleColor) stored.name = color.bAuto ? automatic : String(color.val ?? 0);
  else if (!(color instanceof CRGBColor)) stored.name = color.id ?? '';
  return stored;
}

export const uniColor = converted<StoredColor, CUniColor>(
  new DrawingRecord<StoredColor>(
    () => new StoredColor(),
    [
      byte(ColorAttribute.Kind, 'kind'),
      int32(ColorAttribute.Rgb, 'rgb'),
      text(ColorAttribute.Name, 'name'),
      byte(ColorAttribute.Slot, 'slot'),
    ],
    [
      {
        types: [0],
        read(reader, { mods }) {
          const mod = colorMod.read(reader);
          mod.name = withoutPrefix(mod.name);
          mods.push(mod);
        },
        write(writer, { mods }) {
          for (const mod of mods) writer.WriteRecord1(0, mod, () => colorMod.write(writer, mod));
        },
      },
    ],
  ),
  (stored) => {
    const kind = kindOf(stored);
    if (!kind) return null;
    const color = CreateUniColorOf(kind);
    color.kept = stored.kept;
    if (stored.mods.length) {
      color.Mods = new CColorModifiers();
      color.Mods.Mods = stored.mods;
    }
    // Comes last, when the kind and the modifiers are both in place.
    color.Calculate();
    return color;
  },
  storedOf,
);

/** An opacity that came from a whole number of thousandths gives that number again. */
const rounding = 1e-6;

/** Gives a colour the opacity of its fill, 0 to 255, as its last modifier. */
export function CorrectUniColorAlpha(color: CUniColor | null | undefined, transparent?: number | null): void {
  if (!color) return;
  // The list is created even when no opacity is given; in that case an alpha already present
  // stays.
  color.Mods ??= new CColorModifiers();
  if (transparent === undefined || transparent === null) return;
  const { Mods } = color.Mods;
  const first = Mods.findIndex(({ name }) => name === 'alpha');
  if (first >= 0) Mods.splice(first, 1);
  // Truncation alone would turn 6,999.9999999 into 6,999; the small addend makes it 7,000.
  color.Mods.addMod('alpha', Math.trunc((transparent * 100_000) / 255 + rounding));
}
