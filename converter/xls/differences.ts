/*
 * Reads what a conditional format changes in a cell and builds a dxf element from it.
 * readDifference takes the bit field first, then lets one reader after another move the same
 * cursor past its own block, so the order of the calls is the order of the bytes. The blocks come
 * as number, font, border, fill, while the element lists font, number, fill, border.
 */
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Cursor } from './Cursor.ts';
import type { Styles } from './Styles.ts';

// What a condition changes in a cell. Bits say which parts are there, and which of their fields mean nothing.

const fontSize = 118;
const automatic = 0x7fff;
const firstOwnFormat = 164;

type Given = (bit: number) => boolean;

/**
 * An own format brings its code along and gets the number 164 each time; any other is a number
 * whose code the styles must know, or nothing is written.
 */
function readNumber(body: Cursor, styles: Styles, isOwn: boolean): XmlElement | undefined {
  if (isOwn) {
    body.skip(2);
    return xml('numFmt', { numFmtId: firstOwnFormat, formatCode: body.text() });
  }
  body.skip(1);
  const numFmtId = body.byte();
  const formatCode = styles.numberFormat(numFmtId);
  return formatCode ? xml('numFmt', { numFmtId, formatCode }) : undefined;
}

function readFont(body: Cursor, styles: Styles): XmlElement | undefined {
  const field = (at: number): Cursor => body.at(start + at);
  const start = body.pos;
  // The whole block is passed at once. The fields are then read by their offsets through cursors
  // of their own, so body already stands at the next part.
  body.take(fontSize);
  const unused = field(88).long();
  const [height, look, color] = [field(64).long(), field(68).long(), field(80).long()];
  // Switching off is a change too, so it is written as val 0 and not left out.
  const toggle = (name: string, isOn: boolean): XmlElement => xml(name, isOn ? {} : { val: 0 });
  const parts = [
    field(100).long() === 0 && toggle('b', field(72).short() >= 600),
    !(unused & 2) && toggle('i', (look & 2) !== 0),
    !(unused & 0x80) && toggle('strike', (look & 0x80) !== 0),
    field(96).long() === 0 && styles.underline(field(76).byte()),
    height !== 0xffff_ffff && xml('sz', { val: height / 20 }),
    color < automatic && styles.indexedColor('color', color),
  ].filter((part) => part !== false);
  return parts.length ? xml('font', {}, parts) : undefined;
}

function readBorder(body: Cursor, styles: Styles, isGiven: Given): XmlElement | undefined {
  const [first, second] = [body.long(), body.long()];
  const sides = [
    ['left', 10, first, first >>> 16],
    ['right', 11, first >>> 4, first >>> 23],
    ['top', 12, first >>> 8, second],
    ['bottom', 13, first >>> 12, second >>> 7],
  ] as const;
  const parts = sides.flatMap(([name, bit, line, color]) => {
    if (!isGiven(bit)) return [];
    const style = line & 15;
    // A side that is given but has no line becomes an empty element, which is not the same as a
    // side left out.
    return style ? xml(name, { style: styles.lineName(style) }, styles.indexedColor('color', color & 0x7f)) : xml(name);
  });
  return parts.length ? xml('border', {}, parts) : undefined;
}

function readFill(body: Cursor, styles: Styles, isGiven: Given): XmlElement | undefined {
  const field = body.long();
  const colors = [
    isGiven(17) && styles.indexedColor('fgColor', (field >>> 16) & 0x7f),
    isGiven(18) && styles.indexedColor('bgColor', (field >>> 23) & 0x7f),
  ].filter((color) => color !== false);
  // A field of 0x000a0400 holds pattern 1 in the six bits from bit 10 and the foreground 10 in the
  // seven from bit 16.
  const patternType = isGiven(16) ? styles.patternName((field >>> 10) & 0x3f) : undefined;
  if (!patternType && colors.length === 0) return undefined;
  return xml('fill', {}, xml('patternFill', { patternType }, colors));
}

export function readDifference(body: Cursor, styles: Styles): XmlElement {
  const [parts, more] = [body.long(), body.short()];
  const has = (bit: number): boolean => ((parts >>> bit) & 1) !== 0;
  // For the lower bits the sense is turned round: a set bit says that the field means nothing.
  const isGiven = (bit: number): boolean => !has(bit);
  const number = has(25) ? readNumber(body, styles, (more & 1) !== 0) : undefined;
  const font = has(26) ? readFont(body, styles) : undefined;
  // These bytes are not used, but the border is read from the wrong place unless they are passed.
  if (has(27)) body.skip(8);
  const border = has(28) ? readBorder(body, styles, isGiven) : undefined;
  const fill = has(29) ? readFill(body, styles, isGiven) : undefined;
  if (has(30)) body.skip(2);
  // The number was read even if bit 19 drops it here, because its bytes had to be consumed.
  return xml('dxf', {}, font, isGiven(19) ? number : undefined, fill, border);
}
