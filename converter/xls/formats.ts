/*
 * Reads fonts and cell formats into plain objects and later puts exact colours into them.
 * readFormat knows two layouts, chosen by the form of the file, and both end in the same
 * CellFormat with colours as numbers. extendFormat then finds a format by its index and changes it
 * in place, so it may run only when the list holds the formats it refers to. The fields are packed
 * in bits, and every reader depends on reading them in the order of the file.
 */
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Cursor } from './Cursor.ts';
import type { ColorAttributes, Colors } from './colors.ts';

/** A colour's number, or what a newer program says of it. */
export type FormatColor = number | ColorAttributes;

export interface Font {
  name: string;
  /** In twentieths of a point. */
  size: number;
  isItalic: boolean;
  isStruck: boolean;
  isOutlined: boolean;
  hasShadow: boolean;
  color: FormatColor;
  weight: number;
  /** 1 above the line, 2 below. */
  offset: number;
  underline: number;
  family: number;
  charset: number;
}

export const automaticColor = 0x7fff;

export function readFont(body: Cursor): Font {
  const size = body.short();
  const flags = body.short();
  const color = body.short();
  const weight = body.short();
  const offset = body.short();
  const underline = body.byte();
  // A byte of 2 stays 2, and 0x22 becomes 2 as well.
  const kind = body.byte();
  // Some programs give the operating system's own value, which has the family in its upper half.
  const family = kind < 16 ? kind : kind >> 4;
  const charset = body.byte();
  body.skip(1);
  return {
    ...{ name: body.text(1), size, color, weight, offset, underline, family, charset },
    isItalic: (flags & 2) !== 0,
    isStruck: (flags & 8) !== 0,
    isOutlined: (flags & 16) !== 0,
    hasShadow: (flags & 32) !== 0,
  };
}

export interface Side {
  style: number;
  color: FormatColor;
}

/** The format of cells, or of a named style. */
export interface CellFormat {
  font: number;
  numberFormat: number;
  isLocked: boolean;
  isHidden: boolean;
  isStyle: boolean;
  /** The format of the style that a cell's format belongs to. */
  parent: number;
  horizontal: number;
  vertical: number;
  isWrapped: boolean;
  rotation: number;
  indent: number;
  isShrunk: boolean;
  readingOrder: number;
  left: Side;
  right: Side;
  top: Side;
  bottom: Side;
  diagonal: Side;
  /** 1 down, 2 up, 3 both. */
  diagonals: number;
  pattern: number;
  foreground: FormatColor;
  background: FormatColor;
  textColor?: ColorAttributes;
  /** What newer programs fill a cell with in the place of a pattern. */
  gradient?: XmlElement;
}

/** How older files turn texts: not at all, one letter below the other, up, down. */
const oldRotations = [0, 255, 90, 180];

/**
 * Cuts a line to four bits and a colour to seven, so callers may pass shifted fields with other
 * bits still above them.
 */
const side = (style: number, color: number): Side => ({ style: style & 15, color: color & 0x7f });

export function readFormat(body: Cursor): CellFormat {
  const font = body.short();
  const numberFormat = body.short();
  // The three lowest bits are switches, and the upper twelve are the number of the parent: 0xfff5
  // is a locked style with parent 0xfff.
  const kind = body.short();
  const alignment = body.byte();
  // In newer files the whole byte is the rotation; in older ones only its two lowest bits are, as
  // an index into oldRotations.
  const turn = body.byte();
  const common = {
    ...{ font, numberFormat },
    isLocked: (kind & 1) !== 0,
    isHidden: (kind & 2) !== 0,
    isStyle: (kind & 4) !== 0,
    parent: kind >> 4,
    horizontal: alignment & 7,
    isWrapped: (alignment & 8) !== 0,
    vertical: (alignment >> 4) & 7,
  };
  if (body.form.isOld) {
    // Lines have three bits here, so they are masked before side, which would let a fourth one
    // through. A value of 0x1041 in below means pattern 1, a bottom line of 1 and the colour 8 for
    // it.
    const area = body.short();
    const below = body.short();
    const sides = body.short();
    const colors = body.short();
    return {
      ...common,
      rotation: oldRotations[turn & 3]!,
      ...{ indent: 0, isShrunk: false, readingOrder: 0 },
      left: side((sides >> 3) & 7, colors),
      right: side((sides >> 6) & 7, colors >> 7),
      top: side(sides & 7, sides >> 9),
      bottom: side((below >> 6) & 7, below >> 9),
      diagonal: side(0, 0),
      diagonals: 0,
      pattern: below & 0x3f,
      foreground: area & 0x7f,
      background: (area >> 7) & 0x7f,
    };
  }
  const more = body.short();
  // The four lines fill the lowest sixteen bits, then come the colours of left and right, and the
  // two topmost bits tell the diagonals.
  const sides = body.long();
  // Holds the colours of top, bottom and diagonal, the diagonal's line and, in the six topmost
  // bits, the pattern. That one has no mask, so the shift must be the unsigned one, or a set top
  // bit would make it negative.
  const others = body.long();
  const area = body.short();
  return {
    ...common,
    rotation: turn,
    indent: more & 15,
    isShrunk: (more & 16) !== 0,
    readingOrder: (more >> 6) & 3,
    left: side(sides, sides >>> 16),
    right: side(sides >>> 4, sides >>> 23),
    top: side(sides >>> 8, others),
    bottom: side(sides >>> 12, others >>> 7),
    diagonal: side(others >>> 21, others >>> 14),
    diagonals: sides >>> 30,
    pattern: others >>> 26,
    foreground: area & 0x7f,
    background: (area >> 7) & 0x7f,
  };
}

/** Newer programs say their colours exactly in a record behind all formats. */
export function extendFormat(body: Cursor, formats: readonly CellFormat[], colors: Colors): void {
  body.skip(14);
  const format = formats[body.short()];
  body.skip(2);
  const count = body.short();
  // An index without a format ends the work before anything is changed.
  if (!format) return;
  for (let i = 0; i < count; i++) {
    // The length of a part counts from here and includes its kind and the length itself.
    const start = body.pos;
    const kind = body.short();
    const length = body.short();
    if ((kind >= 4 && kind <= 11 && kind !== 6) || kind === 13) {
      const color = colors.readFull(body);
      // Without a usable colour the number from the format's own record stays.
      if (color) setColor(format, kind, color);
    } else if (kind === 6) format.gradient = readGradient(body, colors);
    else if (kind === 15) format.indent = body.short();
    // Goes to the next part however much of this one was read. At least the four bytes of the head
    // are passed, so a length of 0 cannot hold the cursor in place.
    body.pos = start + Math.max(length, 4);
  }
}

function readGradient(body: Cursor, colors: Colors): XmlElement {
  const isPath = body.long() === 1;
  // All five numbers are in the file for both types; a path uses the last four, a linear gradient
  // only the first.
  const [degree, left, right, top, bottom] = [
    body.double(),
    body.double(),
    body.double(),
    body.double(),
    body.double(),
  ];
  const count = body.long();
  // A stop takes 22 bytes, so a count above the bytes that are left is impossible. It is refused
  // before a list of that size is made.
  if (count > body.left) throw new RangeError('a gradient is damaged');
  const stops = Array.from({ length: count }, () => {
    const [kind, parts, position] = [body.short(), body.take(4), body.double()];
    // The shade stands behind the position, so it is read only now, after the other three. A
    // colour that cannot be told becomes automatic.
    return xml('stop', { position }, xml('color', colors.shaded(kind, parts, body.double()) ?? { auto: 1 }));
  });
  return xml('gradientFill', isPath ? { type: 'path', left, right, top, bottom } : { degree }, stops);
}

function setColor(format: CellFormat, kind: number, color: ColorAttributes): void {
  // The order is that of kinds 7 to 11, so kind 9 finds the left side at index 2. The sides belong
  // to the format, and setting a colour changes it directly.
  const sides = [format.top, format.bottom, format.left, format.right, format.diagonal];
  if (kind === 4) format.foreground = color;
  else if (kind === 5) format.background = color;
  else if (kind === 13) format.textColor = color;
  else if (sides[kind - 7]) sides[kind - 7]!.color = color;
}
