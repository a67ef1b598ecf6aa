import {
  c_oSerBorderType as Border,
  border_Nil,
  c_oSerShdType as Shd,
  c_oSerBordersType as Sides,
  c_oSer_ColorThemeType as Theme,
} from '../../common/base/codes/binary/documentProperties.ts';
import { border_None, border_Single } from '../../common/base/codes/borders.ts';
import { c_oKweShd } from '../../common/base/codes/textFormatting.ts';
import { closeItem, properties } from '../../common/base/memory/itemFraming.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import { type BorderKind, CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import type { CDocumentShd } from '../../common/formatting/CDocumentShd.ts';
import { computeFillColor } from '../../common/formatting/themeColors.ts';
import { CreateThemeUnifill, readThemeUnifill } from '../styles/CreateThemeUnifill.ts';
import type { DocSaveParams } from './DocSaveParams.ts';
import { converted, double, fewer, type ItemField, type ItemInput, ItemList, inner, readOnly } from './ItemList.ts';

const noModifier = 255;

export const colorOf = (value: number): CDocumentColor =>
  new CDocumentColor((value >> 16) & 255, (value >> 8) & 255, value & 255, false);
const numberOf = ({ r, g, b }: CDocumentColor): number => (r << 16) | (g << 8) | b;

/**
 * What a fill of the theme comes to. Without the theme it is what it was when it was drawn; black, which it is before, says no
 * more than an automatic colour.
 */
function themeColorOf(fill: CUniFill, { themeOwner: owner }: DocSaveParams): CDocumentColor | undefined {
  if (owner) return computeFillColor(fill, owner.Get_Theme(), owner.Get_ColorMap());
  const { R, G, B } = fill.getRGBAColor();
  return R || G || B ? new CDocumentColor(R, G, B) : undefined;
}

export const plainColor = converted<CDocumentColor>({
  wire: 'long',
  read: colorOf,
  write: (color) => (color.Auto ? undefined : numberOf(color)),
});

/** A colour in two items: the plain one, and the colour of the theme that goes before it. */
export const color = <T>(
  item: number,
  themeItem: number,
  get: (from: T) => { color: CDocumentColor | null | undefined; fill: CUniFill | null | undefined },
  set: (into: T, color: CDocumentColor | undefined, fill: CUniFill | undefined) => void,
): ItemField<T> => ({
  items: [item, themeItem],
  read({ stream }, into, type, length) {
    if (type === item) {
      set(into, colorOf(stream.GetLong()), undefined);
      return;
    }
    const parts: Record<number, number> = {};
    properties.read(stream, length, (kind) => {
      parts[kind] = stream.GetUChar();
    });
    if (parts[Theme.Auto]) set(into, new CDocumentColor(0, 0, 0, true), undefined);
    const given = (value: number | undefined): number | null => (value === noModifier ? null : (value ?? null));
    const fill = CreateThemeUnifill(parts[Theme.Color], given(parts[Theme.Tint]), given(parts[Theme.Shade]));
    if (fill) set(into, undefined, fill);
  },
  write({ memory, params }, framing, from) {
    const { color: own, fill } = get(from);
    const theme = fill?.fill ? readThemeUnifill(fill) : null;
    // People choose colours beyond the theme, too, and not every program knows the theme: what is drawn is what counts.
    const isCurrent = own && !params.hasNewColors;
    const plain = !fill?.fill ? own : !theme ? computeFillColor(fill) : isCurrent ? own : themeColorOf(fill, params);
    if (plain && !plain.Auto) framing.long(memory, item, numberOf(plain));
    if (!theme && !plain?.Auto) return;
    const mark = framing.open(memory, themeItem);
    if (plain?.Auto) properties.byte(memory, Theme.Auto, 1);
    if (theme) {
      properties.byte(memory, Theme.Color, theme.color);
      if (theme.tint !== undefined) properties.byte(memory, Theme.Tint, theme.tint);
      if (theme.shade !== undefined) properties.byte(memory, Theme.Shade, theme.shade);
    }
    closeItem(memory, mark);
  },
});

const lineValue = fewer<BorderKind>(
  (code) => (code > 0 ? border_Single : border_None),
  (kind) => (kind === border_None ? border_Nil : border_Single),
);

/** The kind of a line. No line may be written in two ways; of other kinds the model knows all. */
export function lineKind(number: number): ItemField<CDocumentBorder> {
  const none = lineValue<CDocumentBorder>('long', number, 'Value');
  return {
    items: [number],
    read(input, into, item, length) {
      const { cur } = input.stream;
      const code = input.stream.GetLong();
      input.stream.Seek2(cur);
      if (code > 0) into.setValue(code);
      else none.read(input, into, item, length);
    },
    write(out, framing, from) {
      if (from.Value === border_Single && from.Kind) framing.long(out.memory, number, from.Kind);
      else none.write(out, framing, from);
    },
  };
}

/** How wide a line is and how far it stands off: the borders of pages have other numbers for the same. */
export const borderSizes = (size: number, space: number): ItemField<CDocumentBorder>[] => [
  {
    items: [size],
    read: ({ stream }, into) => into.setSizeIn8Point(stream.GetLong()),
    write: ({ memory }, framing, from) => framing.long(memory, size, from.getSizeIn8Point()),
  },
  {
    items: [space],
    read: ({ stream }, into) => into.setSpaceInPoint(stream.GetLong()),
    write: ({ memory }, framing, from) => framing.long(memory, space, from.getSpaceInPoint()),
  },
];

export const borderColor = (plainItem: number, themeItem: number): ItemField<CDocumentBorder> =>
  color(
    plainItem,
    themeItem,
    ({ Color, Unifill }) => ({ color: Color, fill: Unifill }),
    (into, plain, fill) => {
      if (plain) into.Color = plain;
      if (fill) into.Unifill = fill;
    },
  );

export const borderItems = new ItemList<CDocumentBorder>(properties, [
  borderColor(Border.Color, Border.ColorTheme),
  ...borderSizes(Border.Size8Point, Border.SpacePoint),
  lineKind(Border.ValueType),
  // Older files have millimetres, and fewer kinds of lines.
  readOnly(double<CDocumentBorder>(Border.Size, 'Size')),
  readOnly(double<CDocumentBorder>(Border.Space, 'Space')),
  {
    items: [Border.Value],
    read: ({ stream }, into) => {
      into.Value = stream.GetUChar() === border_None ? border_None : border_Single;
    },
    write() {},
  },
]);

type SideName =
  'Left' | 'Top' | 'Right' | 'Bottom' | 'InsideV' | 'InsideH' | 'Between' | 'Bar' | `${'Falling' | 'Rising'}Diagonal`;
const sideItems: Readonly<Record<SideName, number>> = {
  Left: Sides.left,
  Top: Sides.top,
  Right: Sides.right,
  Bottom: Sides.bottom,
  InsideV: Sides.insideV,
  InsideH: Sides.insideH,
  Between: Sides.between,
  Bar: Sides.bar,
  FallingDiagonal: Sides.tl2br,
  RisingDiagonal: Sides.tr2bl,
};

/** The borders of a thing, of the sides that it has. */
export const borders = <T extends Partial<Record<SideName, CDocumentBorder | null | undefined>>>(
  ...names: readonly (SideName & keyof T)[]
): ItemList<T> =>
  new ItemList<T>(
    properties,
    names.map((name) =>
      inner<T, CDocumentBorder>(sideItems[name], name as never, borderItems, () => new CDocumentBorder()),
    ),
  );

const isFirstColor = (color: CDocumentColor | undefined): boolean => color?.Auto === false && numberOf(color) === 0;

/** A colour without a pattern fills the whole area. */
class ShadingList extends ItemList<CDocumentShd> {
  override read(input: ItemInput, length: number, into: CDocumentShd): CDocumentShd {
    const { stream } = input;
    const start = stream.cur;
    super.read(input, length, into);
    const end = stream.cur;
    stream.Seek2(start);
    let hasKind = false;
    properties.read(stream, length, (item) => {
      if (item === Shd.Value) hasKind = true;
    });
    stream.Seek2(end);
    if (!hasKind && length > 0) into.Value = c_oKweShd.Clear;
    return into;
  }
}

export const shadingItems = new ShadingList(properties, [
  {
    items: [Shd.Value],
    read: ({ stream }, into) => {
      into.Value = stream.GetUChar() as typeof into.Value;
    },
    write: ({ memory }, framing, from) => framing.byte(memory, Shd.Value, from.Value),
  },
  color(
    Shd.Color,
    Shd.ColorTheme,
    // What shades nothing may or may not have the colour that every shading begins with: both are the same.
    (from) => ({ color: from.IsNil() && isFirstColor(from.Color) ? undefined : from.Color, fill: from.Unifill }),
    (into, plain, fill) => {
      if (plain) into.Color = plain;
      if (fill) into.Unifill = fill;
    },
  ),
  color(
    Shd.Fill,
    Shd.FillTheme,
    ({ Fill, ThemeFill }) => ({ color: Fill, fill: ThemeFill }),
    (into, plain, fill) => {
      if (plain) into.Fill = plain;
      if (fill) into.ThemeFill = fill;
    },
  ),
]);

/** The same for records with a plain colour and a fill that goes before it. */
export const ownColor = <
  T extends { Color?: CDocumentColor | null | undefined; Unifill?: CUniFill | null | undefined },
>(
  item: number,
  themeItem: number,
  fillOf = ({ Unifill }: T): T['Unifill'] => Unifill,
): ItemField<T> =>
  color(
    item,
    themeItem,
    (from) => ({ color: from.Color, fill: fillOf(from) }),
    (into, plain, fill) => {
      if (plain) into.Color = plain;
      if (fill) into.Unifill = fill;
    },
  );
