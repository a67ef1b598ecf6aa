/*
 * Translates colours, borders, shading and highlights between the attributes of files and the
 * items of the binary, both ways. The field that color builds is shared by borders and shading,
 * which differ only in the names of its attributes. The fields from highlight and ground depend on
 * each other: a marker colour that files have no name for is left as a w:shd with a mark of its
 * own, by which ground knows it again when the file is read, or turns it into a highlight when the
 * text has shading besides.
 */
import {
  allBorderKinds,
  border_Nil,
  c_oSer_ColorThemeType,
  c_oSerBordersType,
  c_oSerBorderType,
  c_oSerShdType,
  EThemeColor,
} from '#pravik/common/base/codes/binary/documentProperties.ts';
import { c_oKweShd } from '#pravik/common/base/codes/textFormatting.ts';
import { closeItem, properties } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, type Field, group, List } from '../../binary/List.ts';
import { choice, long, onOff, points, type Scalar } from '../../xml/scalars.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';

/**
 * The names that files use, derived from those of the editor's codes.
 */
const themeColors: Readonly<Record<string, number>> = Object.fromEntries(
  Object.entries(EThemeColor).map(([name, number]) => {
    // Cuts off as many letters as the prefix has, whatever they are, and makes the next one small:
    // a rest of "Accent1" becomes "accent1". A name no longer than the prefix would fail at
    // word[0].
    const word = name.slice('themecolor'.length);
    return [word[0]!.toLowerCase() + word.slice(1), number];
  }),
);
export const themeColor = choice(themeColors);

/** A colour as red, green and blue in one number. */
export const rgb: Scalar<number> = {
  width: 'long',
  // Six hexadecimal digits with or without "#"; anything else, "auto" among it, gives undefined,
  // and color relies on that.
  encode: (value) => (/^#?[\da-f]{6}$/i.test(value) ? Number.parseInt(value.replace('#', ''), 16) : undefined),
  // Bits above the lowest 24 are dropped, and zeros in front are kept: 255 becomes "0000FF".
  decode: (value) => (value & 0xffffff).toString(16).toUpperCase().padStart(6, '0'),
};

/**
 * Stands for a tint or shade that changes nothing; such a one is neither written to the binary nor
 * set in the file.
 */
const noModifier = 255;
/**
 * Reads two hexadecimal digits: "99" gives 153. Missing or unreadable values and those from "FF"
 * on give noModifier.
 */
const modifier = (value: string | undefined): number => {
  const number = value === undefined ? Number.NaN : Number.parseInt(value, 16);
  return number >= 0 && number < 255 ? number : noModifier;
};

/** The attributes of one colour: itself, and the colour of the theme that goes before it, with its tint and shade. */
export interface ColorNames {
  /**
   * These are attribute names, not colours: one element can carry two colours, as shading does
   * with its front and its fill.
   */
  value: string;
  theme: string;
  tint: string;
  shade: string;
}

const usualNames: ColorNames = {
  value: 'w:color',
  theme: 'w:themeColor',
  tint: 'w:themeTint',
  shade: 'w:themeShade',
};

/** A colour stands in two items: the plain one, and what the theme has to do with it. */
export function color(item: number, themeItem: number, names: ColorNames = usualNames): Field {
  // Auto is a flag within the theme's item, since the plain item has room for a number alone.
  const { Auto, Color, Tint, Shade } = c_oSer_ColorThemeType;
  return {
    items: [item, themeItem],
    encode({ memory }, framing, from) {
      // "auto" has no number, so it writes no plain item and is kept by the flag below instead.
      const raw = from.get(names.value);
      const plain = raw === undefined ? undefined : rgb.encode(raw);
      if (plain !== undefined) framing.long(memory, item, plain);
      const theme = themeColor.encode(from.get(names.theme) ?? '');
      // The second item is needed for a theme colour or for "auto"; a plain "FF0000" is complete
      // with the first.
      if (theme === undefined && raw !== 'auto') return;
      const mark = framing.open(memory, themeItem);
      if (raw === 'auto') properties.byte(memory, Auto, 1);
      if (theme !== undefined) {
        properties.byte(memory, Color, theme);
        // A tint or shade is looked at only beside a theme colour; with a plain one it is dropped.
        const tint = modifier(from.get(names.tint));
        const shade = modifier(from.get(names.shade));
        if (tint !== noModifier) properties.byte(memory, Tint, tint);
        if (shade !== noModifier) properties.byte(memory, Shade, shade);
      }
      closeItem(memory, mark);
    },
    decode({ stream }, type, length, into) {
      // The plain colour overwrites an "auto" that the theme's item may have put there, so either
      // order of the two items works.
      if (type === item) {
        into.set(names.value, rgb.decode(stream.GetLong())!);
        return;
      }
      // Files want a plain colour beside that of the theme.
      if (into.get(names.value) === undefined) into.set(names.value, 'auto');
      properties.read(stream, length, (part) => {
        // Read before the part is looked at, so that the stream moves on for the Auto flag too.
        // That needs no branch: "auto" was set above if no plain colour came before.
        const value = stream.GetUChar();
        if (part === Color) into.set(names.theme, themeColor.decode(value) ?? 'none');
        else if (part === Tint || part === Shade) {
          // Two digits even for small numbers: 5 becomes "05".
          const digits = value.toString(16).toUpperCase().padStart(2, '0');
          if (value !== noModifier) into.set(part === Tint ? names.tint : names.shade, digits);
        }
      });
    },
  };
}

/** A kind that nobody knows is a line. */
export const borderKind: Scalar<number> = {
  width: 'long',
  // "nil" is no entry of the list and has a number of its own. Other names are written as their
  // index there, so the order of allBorderKinds is part of the format.
  encode(value) {
    if (value === 'nil') return border_Nil;
    const kind = allBorderKinds.indexOf(value);
    return kind < 0 ? 1 : kind;
  },
  // Any negative number is "nil"; one beyond the end of the list falls back to "single".
  decode: (value) => (value < 0 ? 'nil' : (allBorderKinds[value] ?? 'single')),
};

/**
 * One list serves the sides of whatever has borders.
 */
export const border = new List(properties, [
  attribute('w:val', c_oSerBorderType.ValueType, borderKind),
  color(c_oSerBorderType.Color, c_oSerBorderType.ColorTheme),
  attribute('w:sz', c_oSerBorderType.Size8Point, long),
  attribute('w:space', c_oSerBorderType.SpacePoint, points),
  attribute('w:shadow', c_oSerBorderType.Shadow, onOff),
  attribute('w:frame', c_oSerBorderType.Frame, onOff),
]);

const sides = c_oSerBordersType;
/**
 * The function borders looks its names up here without a check: a name without an entry would put
 * undefined into the list.
 */
const sideFields: Readonly<Record<string, Field>> = {
  top: group('w:top', sides.top, border),
  left: group(['w:left', 'w:start'], sides.left, border),
  bottom: group('w:bottom', sides.bottom, border),
  right: group(['w:right', 'w:end'], sides.right, border),
  insideH: group('w:insideH', sides.insideH, border),
  insideV: group('w:insideV', sides.insideV, border),
  between: group('w:between', sides.between, border),
  bar: group('w:bar', sides.bar, border),
  tl2br: group('w:tl2br', sides.tl2br, border),
  tr2bl: group('w:tr2bl', sides.tr2bl, border),
};

/** The borders of a thing, with its sides in the order that files want. */
export const borders = (...names: readonly string[]): List =>
  new List(
    properties,
    names.map((name) => sideFields[name]!),
  );

/**
 * Here the names have no prefix to cut off; only the first letter becomes small.
 */
const shadingKinds = Object.fromEntries(
  Object.entries(c_oKweShd).map(([name, kind]) => [name[0]!.toLowerCase() + name.slice(1), kind]),
);

/**
 * Both colours of a shading stand on one element, so the fill needs its own set of attribute
 * names.
 */
export const shading = new List(properties, [
  attribute('w:val', c_oSerShdType.Value, choice(shadingKinds)),
  color(c_oSerShdType.Color, c_oSerShdType.ColorTheme),
  color(c_oSerShdType.Fill, c_oSerShdType.FillTheme, {
    value: 'w:fill',
    theme: 'w:themeFill',
    tint: 'w:themeFillTint',
    shade: 'w:themeFillShade',
  }),
]);

/**
 * The numbers matter exactly: encoding writes them, and decoding calls a colour a highlight only
 * if it equals one of them.
 */
const highlights: Readonly<Record<string, number>> = {
  black: 0x000000,
  blue: 0x0000ff,
  cyan: 0x00ffff,
  green: 0x00ff00,
  magenta: 0xff00ff,
  red: 0xff0000,
  yellow: 0xffff00,
  white: 0xffffff,
  darkBlue: 0x00008b,
  darkCyan: 0x008b8b,
  darkGreen: 0x006400,
  darkMagenta: 0x800080,
  darkRed: 0x8b0000,
  darkYellow: 0x808000,
  darkGray: 0xa9a9a9,
  lightGray: 0xd3d3d3,
};

/**
 * The sum of the squared differences of red, green and blue; the root is left out, as only
 * comparisons are made. From FFA500 to yellow it is 90 squared, 8100, and to red 165 squared,
 * 27225.
 */
function distance(first: number, second: number): number {
  let sum = 0;
  for (const shift of [0, 8, 16]) sum += (((first >> shift) & 255) - ((second >> shift) & 255)) ** 2;
  return sum;
}

/** Says of a ground that it is the colour of a marker. */
const markedGround = 'pf:marker';

/**
 * Starts with the first name and changes only for a smaller distance, so the earlier of two
 * equally near ones stays. A colour from the table has distance 0 to itself and is found exactly.
 */
const setNearest = (child: XmlElement, wanted: number): void =>
  child.set(
    'w:val',
    Object.keys(highlights).reduce((best, name) =>
      distance(highlights[name]!, wanted) < distance(highlights[best]!, wanted) ? name : best,
    ),
  );

/** Files highlight in sixteen colours: any other one is the ground of the text there. */
export function highlight(item: number, noneItem: number): Field {
  return {
    items: [item, noneItem],
    elements: ['w:highlight'],
    // A missing or unknown name writes nothing; hasOwn keeps inherited names of objects from
    // passing for colours.
    encode({ memory }, framing, from) {
      const name = from.get('w:val') ?? '';
      if (name === 'none') framing.byte(memory, noneItem, 1);
      else if (Object.hasOwn(highlights, name)) framing.long(memory, item, highlights[name]!);
    },
    decode({ stream, prefixes }, type, _length, into: XmlElement) {
      const color = type === noneItem ? undefined : stream.GetLong();
      if (color === undefined) into.obtain('w:highlight').set('w:val', 'none');
      else if (Object.values(highlights).includes(color)) setNearest(into.obtain('w:highlight'), color);
      else {
        // The marked attribute below has this prefix, which the file must therefore declare.
        prefixes?.add('pf');
        const fill = rgb.decode(color)!;
        into.add(xml('w:shd', { 'w:val': 'clear', 'w:color': 'auto', 'w:fill': fill, [markedGround]: 1 }));
      }
    },
  };
}

/** The ground of text. Where it has one of its own, a marker gets the nearest colour that files know. */
export function ground(item: number, markerItem: number): Field {
  // Shading without the mark goes through this field unchanged, in both directions.
  const plain = group('w:shd', item, shading);
  return {
    ...plain,
    encode(out, framing, from) {
      // A marked ground goes back into the marker's item as a number, not as shading: FFA500 is
      // written as 0xFFA500. With no mark, or a fill that is no colour, the result is undefined
      // and the element is treated as usual shading.
      const marker = from.get(markedGround) && rgb.encode(from.get('w:fill') ?? '');
      if (marker === undefined) plain.encode(out, framing, from);
      else framing.long(out.memory, markerItem, Number(marker));
    },
    decode(input, type, length, into) {
      // A w:shd that is there already came from a marker read before. It has to make way, since
      // the text can have one ground only: a marker of FFA500 becomes the highlight yellow, and
      // then the text's own shading is read.
      const at = into.children.findIndex(({ name }) => name === 'w:shd');
      const [marked] = at < 0 ? [] : into.children.splice(at, 1);
      if (marked) setNearest(into.obtain('w:highlight'), Number(rgb.encode(marked.get('w:fill')!)));
      plain.decode(input, type, length, into);
    },
  };
}
