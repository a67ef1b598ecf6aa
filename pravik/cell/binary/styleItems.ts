/*
 * Describes how fonts, borders, fills, alignments, number formats, protection and whole cell
 * formats are stored, as lists of fields that serve reading and writing alike. Small lists are
 * nested into larger ones: colours go into fonts, border sides and fills, and alignment and
 * protection go into xfItems and dxfItems. Most fields only pair a code with a property; those
 * with a read and write of their own handle values that can be stored in more than one way or
 * should be left out.
 */
import {
  c_oSerAligmentTypes as AlignItem,
  c_oSerBorderTypes as BorderItem,
  c_oSer_ColorObjectType as ColorItem,
  c_oSer_Dxf as DxfItem,
  c_oSerFillTypes as FillItem,
  c_oSerFontTypes as FontItem,
  c_oSerNumFmtTypes as NumItem,
  c_oSerProtectionTypes as ProtectionItem,
  c_oSerBorderPropTypes as SideItem,
  c_oSer_CellStyle as StyleItem,
  c_oSerXfsTypes as XfItem,
} from '../../common/base/codes/binary/spreadsheetStyles.ts';
import { c_oKweBorderStyles, HorizontalAlignmentCode } from '../../common/base/codes/cellFormatting.ts';
import {
  align_Center,
  align_CenterContinuous,
  align_Justify,
  align_Left,
  align_Right,
} from '../../common/base/codes/textFormatting.ts';
import { closeItem, items, properties } from '../../common/base/memory/itemFraming.ts';
import type { KeptItems } from '../../common/base/records/keptItems.ts';
import {
  byte,
  converted,
  double,
  flag,
  type ItemField,
  ItemList,
  inner,
  long,
  text,
} from '../../word/binary/ItemList.ts';
import { Align } from '../styles/Align.ts';
import { type Border, BorderProp } from '../styles/Border.ts';
import type { CCellStyle } from '../styles/CCellStyles.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import { type Color, g_oColorManager, ThemeColor, tintedColor } from '../styles/colors.ts';
import { type Fill, GradientFill, GradientStop, PatternFill } from '../styles/Fill.ts';
import { Font } from '../styles/Font.ts';

// Formats in the binary of a spreadsheet: each list says both how it is read and how it is written.

type ColorNames<T> = { [Name in keyof T]-?: [NonNullable<T[Name]>] extends [Color] ? Name : never }[keyof T];

/**
 * The top byte that color adds in writing, since reading strips it. 0xff336699 is read as 0x336699
 * and written with the top byte ff again.
 */
const opaque = 0xff00_0000;

/** A flag that is written only where it is set. */
export const mark = converted<boolean>({
  wire: 'byte',
  // Any byte but 0 counts as set. A stored 0 is read as false, which the write below leaves out,
  // so it does not come back as an item.
  read: (value) => value !== 0,
  write: (value) => (value ? 1 : undefined),
});

/** A colour: of the theme, or a value of its own. */
export const color = <T>(item: number, name: ColorNames<T>): ItemField<T> => ({
  items: [item],
  read({ stream }, into, _item, length) {
    // The parts may come in any order, so they are gathered first and the choice is made after the
    // last one.
    let theme: number | null = null;
    let tint: number | null = null;
    let rgb: number | null = null;
    properties.read(stream, length, (property) => {
      if (property === ColorItem.Theme) theme = stream.GetUChar();
      else if (property === ColorItem.Tint) tint = stream.GetDoubleLE();
      else if (property === ColorItem.Rgb) rgb = stream.GetULong() & 0xff_ffff;
    });
    // A theme wins over a value of its own when both are there. The tests are against null and not
    // for truth, so theme 0 and black, which is 0, still count as colours.
    const value =
      theme !== null ? g_oColorManager.getThemeColor(theme, tint) : rgb === null ? null : tintedColor(rgb, tint);
    // With neither a theme nor a value the field is left as it was.
    if (value) into[name] = value as T[ColorNames<T>];
  },
  write({ memory }, framing, from) {
    const value = from[name] as Color | null;
    if (!value) return;
    // Here mark is the place of the opened item and hides the exported field maker of that name.
    const mark = framing.open(memory, item);
    // A theme colour is stored by its theme and tint, not by the rgb it shows, so it can still
    // follow the theme after loading.
    if (value instanceof ThemeColor) {
      if (value.theme !== null) properties.byte(memory, ColorItem.Theme, value.theme);
      if (value.tint !== null) properties.double(memory, ColorItem.Tint, value.tint);
    } else properties.long(memory, ColorItem.Rgb, value.rgb | opaque);
    closeItem(memory, mark);
  },
});

export const fontItems = new ItemList<Font>(properties, [
  flag(FontItem.Bold, 'b'),
  color(FontItem.Color, 'c'),
  flag(FontItem.Italic, 'i'),
  text(FontItem.RFont, 'fn'),
  byte(FontItem.Scheme, 'scheme'),
  flag(FontItem.Strike, 's'),
  double(FontItem.Sz, 'fs'),
  byte(FontItem.Underline, 'u'),
  byte(FontItem.VertAlign, 'va'),
]);

const sideItems = new ItemList<BorderProp>(properties, [
  color(SideItem.Color, 'c'),
  {
    items: [SideItem.Style],
    // The style is handed to setStyle instead of being put straight into s.
    read: ({ stream }, into) => into.setStyle(stream.GetUChar()),
    write({ memory }, framing, { s }) {
      // A side without a style gets no style item; its colour, if it has one, is still written by
      // the field above.
      if (s !== c_oKweBorderStyles.None) framing.byte(memory, SideItem.Style, s);
    },
  },
]);
const side = (item: number, name: 'l' | 't' | 'r' | 'b' | 'd' | 'ih' | 'iv'): ItemField<Border> =>
  inner<Border, BorderProp>(item, name, sideItems, () => new BorderProp());

/**
 * The file speaks of start and end where the record has l and r. The two diagonal flags use mark,
 * so a border without diagonals has no items for them.
 */
export const borderItems = new ItemList<Border>(items, [
  side(BorderItem.Bottom, 'b'),
  side(BorderItem.Diagonal, 'd'),
  side(BorderItem.End, 'r'),
  side(BorderItem.Horizontal, 'ih'),
  side(BorderItem.Start, 'l'),
  side(BorderItem.Top, 't'),
  side(BorderItem.Vertical, 'iv'),
  mark(BorderItem.DiagonalDown, 'dd'),
  mark(BorderItem.DiagonalUp, 'du'),
]);

const patternItems = new ItemList<PatternFill>(items, [
  byte(FillItem.PatternType, 'patternType'),
  color(FillItem.PatternFgColor, 'fgColor'),
  color(FillItem.PatternBgColor, 'bgColor'),
]);
const stopItems = new ItemList<GradientStop>(items, [
  double(FillItem.GradientStopPosition, 'position'),
  color(FillItem.GradientStopColor, 'color'),
]);
const gradientItems = new ItemList<GradientFill>(items, [
  byte(FillItem.GradientType, 'type'),
  double(FillItem.GradientLeft, 'left'),
  double(FillItem.GradientTop, 'top'),
  double(FillItem.GradientRight, 'right'),
  double(FillItem.GradientBottom, 'bottom'),
  double(FillItem.GradientDegree, 'degree'),
  {
    items: [FillItem.GradientStop],
    // Stops are pushed onto the list that the fill already has, so the GradientFill must be a new
    // one, as fillItems makes it.
    read: (input, into, _item, length) => void into.stop.push(stopItems.read(input, length, new GradientStop())),
    write(out, framing, { stop }) {
      // The stops stand directly among the other items of the gradient, with no item around them
      // all. Their order is that of the array.
      for (const entry of stop) {
        const mark = framing.open(out.memory, FillItem.GradientStop);
        stopItems.write(out, entry);
        closeItem(out.memory, mark);
      }
    },
  },
]);
export const fillItems = new ItemList<Fill>(items, [
  inner<Fill, PatternFill>(FillItem.Pattern, 'patternFill', patternItems, () => new PatternFill()),
  inner<Fill, GradientFill>(FillItem.Gradient, 'gradientFill', gradientItems, () => new GradientFill()),
]);

/** The alignments by their codes in files; the last code of each is the one that is written. */
const alignments: readonly (readonly [code: number, align: number])[] = [
  [HorizontalAlignmentCode.CenterContinuous, align_Center],
  [HorizontalAlignmentCode.Center, align_Center],
  [HorizontalAlignmentCode.Distributed, align_Justify],
  [HorizontalAlignmentCode.Fill, align_Justify],
  [HorizontalAlignmentCode.Justify, align_Justify],
  [HorizontalAlignmentCode.Left, align_Left],
  [HorizontalAlignmentCode.Right, align_Right],
  [HorizontalAlignmentCode.AcrossSelection, align_CenterContinuous],
];
/**
 * From code to alignment. Several codes may lead to the same alignment, so this direction loses
 * detail that horCode has to keep.
 */
const alignmentOf = new Map(alignments);
/**
 * From alignment to code. A later pair replaces an earlier one in a Map, so align_Justify, listed
 * with Distributed, Fill and Justify, ends at Justify. Reordering the table would change what is
 * written.
 */
const codeOf = new Map(alignments.map(([code, align]) => [align, code]));

const horizontal: ItemField<Align> = {
  items: [AlignItem.Horizontal],
  read({ stream }, into) {
    const code = stream.GetUChar();
    // An unknown code leaves the alignment null, and nothing is written for it later.
    into.hor = alignmentOf.get(code) ?? null;
    // Remembers a code that would otherwise be written as another. Distributed is read as
    // align_Justify, whose usual code is Justify, so Distributed is kept here.
    if (into.hor !== null && codeOf.get(into.hor) !== code) into.horCode = code;
  },
  write({ memory }, framing, { hor, horCode }) {
    if (hor === null) return;
    // The kept code is used only while it still means the present alignment. If Distributed was
    // read and the cell was then set to align_Left, the kept code no longer fits and Left is
    // written.
    const code = horCode !== null && alignmentOf.get(horCode) === hor ? horCode : codeOf.get(hor);
    if (code !== undefined) framing.byte(memory, AlignItem.Horizontal, code);
  },
};
const indent = converted<number>({
  wire: 'long',
  // A negative indent is read as 0, so -3 becomes 0; writing takes the value as it is.
  read: (value: number) => Math.max(value, 0),
  write: (value) => value,
});

export const alignItems = new ItemList<Align>(properties, [
  horizontal,
  indent(AlignItem.Indent, 'indent'),
  long(AlignItem.ReadingOrder, 'readingOrder'),
  long(AlignItem.RelativeIndent, 'RelativeIndent'),
  flag(AlignItem.ShrinkToFit, 'shrink'),
  long(AlignItem.TextRotation, 'angle'),
  byte(AlignItem.Vertical, 'ver'),
  flag(AlignItem.WrapText, 'wrap'),
]);

/** A number format as a file has it. */
export interface OpenNum {
  f: string | null;
  id: number | null;
}
/**
 * Both parts are nullable: a format may come with its code, its id or both.
 */
export const numItems = new ItemList<OpenNum>(properties, [
  text(NumItem.FormatCode, 'f'),
  long(NumItem.NumFmtId, 'id'),
]);

/** What says whether a cell is protected. */
interface Protection {
  locked: boolean | null;
  hidden: boolean | null;
}
/**
 * The record is the format that holds the flags, not an object of its own, so the option tells
 * which item these codes belong to.
 */
const protectionItems = new ItemList<Protection>(
  properties,
  [flag(ProtectionItem.Hidden, 'hidden'), flag(ProtectionItem.Locked, 'locked')],
  { within: XfItem.Protection },
);

/** Reads into the record itself what stands in a list of its own. */
const protection = <T extends Protection>(item: number): ItemField<T> => ({
  items: [item],
  read: (input, into, _item, length) => void protectionItems.read(input, length, into),
  write(out, framing, from) {
    // Null means that nothing was said. A single false is enough to have the item written, since
    // it differs from saying nothing.
    if (from.locked === null && from.hidden === null) return;
    const mark = framing.open(out.memory, item);
    protectionItems.write(out, from);
    closeItem(out.memory, mark);
  },
});

/** A cell's format as a file has it: with the places of its parts. */
export class OpenXf {
  ApplyAlignment: boolean | null = null;
  ApplyBorder: boolean | null = null;
  ApplyFill: boolean | null = null;
  ApplyFont: boolean | null = null;
  ApplyNumberFormat: boolean | null = null;
  applyProtection: boolean | null = null;
  borderid: number | null = null;
  fillid: number | null = null;
  fontid: number | null = null;
  numid: number | null = null;
  QuotePrefix: boolean | null = null;
  align: Align | null = null;
  PivotButton: boolean | null = null;
  XfId: number | null = null;
  locked: boolean | null = null;
  hidden: boolean | null = null;
  kept: KeptItems | undefined;
}

/**
 * Alignment is the only part that is stored in full within the format; fonts, fills, borders and
 * number formats are given by their ids.
 */
export const xfItems = new ItemList<OpenXf>(properties, [
  flag(XfItem.ApplyAlignment, 'ApplyAlignment'),
  flag(XfItem.ApplyBorder, 'ApplyBorder'),
  flag(XfItem.ApplyFill, 'ApplyFill'),
  flag(XfItem.ApplyFont, 'ApplyFont'),
  flag(XfItem.ApplyNumberFormat, 'ApplyNumberFormat'),
  flag(XfItem.ApplyProtection, 'applyProtection'),
  long(XfItem.BorderId, 'borderid'),
  long(XfItem.FillId, 'fillid'),
  long(XfItem.FontId, 'fontid'),
  long(XfItem.NumFmtId, 'numid'),
  flag(XfItem.QuotePrefix, 'QuotePrefix'),
  flag(XfItem.PivotButton, 'PivotButton'),
  long(XfItem.XfId, 'XfId'),
  inner<OpenXf, Align>(XfItem.Aligment, 'align', alignItems, () => new Align()),
  protection(XfItem.Protection),
]);

export const cellStyleItems = new ItemList<CCellStyle>(items, [
  long(StyleItem.BuiltinId, 'BuiltinId'),
  flag(StyleItem.CustomBuiltin, 'CustomBuiltin'),
  flag(StyleItem.Hidden, 'Hidden'),
  long(StyleItem.ILevel, 'ILevel'),
  text(StyleItem.Name, 'Name'),
  long(StyleItem.XfId, 'XfId'),
]);

/** The parts of a differential format that are read as they stand; number formats and borders need more care. */
export const dxfItems = new ItemList<CellXfs>(
  items,
  [
    inner<CellXfs, Align>(DxfItem.Alignment, 'align', alignItems, () => new Align()),
    inner<CellXfs, Font>(DxfItem.Font, 'font', fontItems, () => new Font()),
    protection(DxfItem.Protection),
  ],
  { elsewhere: [DxfItem.Border, DxfItem.Fill, DxfItem.NumFmt] },
);
