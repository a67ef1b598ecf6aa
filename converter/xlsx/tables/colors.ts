import { c_oSer_ColorObjectType as T } from '#pravik/common/base/codes/binary/spreadsheetStyles.ts';
import { properties } from '#pravik/common/base/memory/itemFraming.ts';
import { type Field, group } from '../../binary/List.ts';
import type { Body, Encoder } from '../../binary/state.ts';
import type { SpreadsheetEncoder } from '../state.ts';

/** The colours that files name by a number where they bring none of their own. The first eight stand there twice. */
export const standardPalette: readonly number[] = [
  0x000000, 0xffffff, 0xff0000, 0x00ff00, 0x0000ff, 0xffff00, 0xff00ff, 0x00ffff, 0x000000, 0xffffff, 0xff0000,
  0x00ff00, 0x0000ff, 0xffff00, 0xff00ff, 0x00ffff, 0x800000, 0x008000, 0x000080, 0x808000, 0x800080, 0x008080,
  0xc0c0c0, 0x808080, 0x9999ff, 0x993366, 0xffffcc, 0xccffff, 0x660066, 0xff8080, 0x0066cc, 0xccccff, 0x000080,
  0xff00ff, 0xffff00, 0x00ffff, 0x800080, 0x800000, 0x008080, 0x0000ff, 0x00ccff, 0xccffff, 0xccffcc, 0xffff99,
  0x99ccff, 0xff99cc, 0xcc99ff, 0xffcc99, 0x3366ff, 0x33cccc, 0x99cc00, 0xffcc00, 0xff9900, 0xff6600, 0x666699,
  0x969696, 0x003366, 0x339966, 0x003300, 0x333300, 0x993300, 0x993366, 0x333399, 0x333333,
];

export const parseRgb = (text: string): number | undefined =>
  /^#?([\da-f]{2})?[\da-f]{6}$/i.test(text) ? Number.parseInt(text.slice(-6), 16) : undefined;

/** The colour behind all letters, by its number: a ground that has it is no automatic one, which is black. */
const [background, white] = ['65', 0xffffff];
const opaque = 0xff000000;
const automatic = 1;

const paletteOf = (out: Encoder): readonly number[] => (out as SpreadsheetEncoder).palette;

/** Of the ways to name a colour, the binary has the theme's and the plain one. */
export const colorBody: Body = {
  encode(out, from) {
    const { memory } = out;
    const theme = from.get('theme');
    const tint = Number.parseFloat(from.get('tint') ?? '');
    const index = from.get('indexed');
    const named = index === background ? white : paletteOf(out)[Number(index ?? -1)];
    const rgb = parseRgb(from.get('rgb') ?? '') ?? named;
    if (theme !== undefined) properties.byte(memory, T.Theme, Number.parseInt(theme, 10) || 0);
    else if (rgb !== undefined) properties.long(memory, T.Rgb, rgb | opaque);
    else properties.byte(memory, T.Type, automatic);
    if (tint) properties.double(memory, T.Tint, tint);
  },
  decode({ stream }, length, into) {
    properties.read(stream, length, (item) => {
      if (item === T.Theme) into.set('theme', stream.GetUChar());
      else if (item === T.Rgb) into.set('rgb', ((stream.GetLong() | opaque) >>> 0).toString(16).toUpperCase());
      else if (item === T.Tint) into.set('tint', stream.GetDoubleLE());
    });
    if (into.get('theme') === undefined && into.get('rgb') === undefined) into.set('auto', 1);
  },
};

export const color = (name: string | readonly string[], item: number): Field => group(name, item, colorBody);
