/*
 * Converts the look of shapes and groups, and their references into the theme, between drawing
 * elements and binary records. Frames take a detour: the coordinates of four child elements are
 * gathered on a temporary flat element, which a plain record then writes, and decoding goes the
 * same way back. Geometry, fills, lines, effects and 3-D come from neighbouring modules and get
 * their item numbers here.
 */
import { fntStyleInd_major, fntStyleInd_minor, fntStyleInd_none } from '#pravik/common/format/theme/StyleRef.ts';
import { type Field, group, keptPlaces } from '../binary/List.ts';
import { Record } from '../binary/Record.ts';
import type { Body } from '../binary/state.ts';
import { choice, long, onOff, type Scalar } from '../xml/scalars.ts';
import { XmlElement } from '../xml/XmlElement.ts';
import { color } from './colors.ts';
import { effects } from './effects.ts';
import { fill } from './fills.ts';
import { geometry } from './geometry.ts';
import { line } from './lines.ts';
import { scene3d, shape3d } from './space.ts';
import { emu } from './units.ts';

/**
 * The order fixes the binary numbers: the entry at index n takes 2n and 2n + 1, so `a:ext` at
 * index 1 has cx as 2 and cy as 3. Moving an entry changes the format.
 */
const frameAttributes = [
  ['a:off', 'x', 'y'],
  ['a:ext', 'cx', 'cy'],
  ['a:chOff', 'x', 'y'],
  ['a:chExt', 'cx', 'cy'],
] as const;

/**
 * The four entries above use up 0 to 7, so the flips and the rotation start at 8. A fifth entry
 * would collide with them.
 */
const flatFrame = new Record([
  ...frameAttributes.flatMap(([name, x, y], index) => [
    [index * 2, name + x, emu] as const,
    [index * 2 + 1, name + y, emu] as const,
  ]),
  [8, 'flipH', onOff],
  [9, 'flipV', onOff],
  [10, 'rot', long],
]);

/** Where a drawing lies and how large it is: in a file four elements, in the record one block of attributes. */
const frameBody: Body = {
  encode(out, from) {
    const flat = new XmlElement(from.name);
    flat.attributes.push(...from.attributes);
    for (const [name, ...coordinates] of frameAttributes) {
      const child = from.child(name);
      for (const coordinate of coordinates) {
        const value = child?.get(coordinate);
        // Names and values alternate in the array. The joined name, such as `a:offx`, keeps the x
        // of `a:off` apart from that of `a:chOff`. A missing coordinate is left out, not written
        // as 0.
        if (value !== undefined) flat.attributes.push(name + coordinate, value);
      }
    }
    flatFrame.encode(out, flat);
  },
  decode(input, length, into) {
    const flat = new XmlElement(into.name);
    flatFrame.decode(input, length, flat);
    for (const name of ['rot', 'flipH', 'flipV']) {
      const value = flat.get(name);
      if (value !== undefined) into.set(name, value);
    }
    for (const [name, x, y] of frameAttributes) {
      const first = flat.get(name + x);
      const second = flat.get(name + y);
      // One coordinate is enough to create the element, and the other becomes 0: cx alone gives an
      // `a:ext` with cy 0. With neither, there is no element.
      if (first !== undefined || second !== undefined) {
        into.add(new XmlElement(name, { [x]: first ?? '0', [y]: second ?? '0' }));
      }
    }
  },
};

export const frame = (type: number, name = 'a:xfrm'): Field => group(name, type, frameBody);

export const colorModes: Scalar<number> = choice({
  auto: 0,
  black: 1,
  blackGray: 2,
  blackWhite: 3,
  clr: 4,
  gray: 5,
  grayWhite: 6,
  hidden: 7,
  invGray: 8,
  ltGray: 9,
  white: 10,
});

/** What a shape looks like. */
export const shapeProperties = new Record(
  [[0, 'bwMode', colorModes]],
  [frame(0), geometry(1), fill(2), line(3), effects(4), scene3d(5), shape3d(6)],
);

/** A group can get a frame that the file did not have: it stands before all that is kept. */
export const groupProperties = new Record(
  [[0, 'bwMode', colorModes]],
  [frame(0), fill(1), ...keptPlaces('a:effectLst', 'a:effectDag', 'a:scene3d')],
);

const fontIndexes = choice({ major: fntStyleInd_major, minor: fntStyleInd_minor, none: fntStyleInd_none });

/**
 * Both kinds of reference have an index and a colour; they differ in whether the index is a number
 * or one of the words for theme fonts.
 */
const referenceOf = (scalar: Scalar): Record => new Record([[0, 'idx', scalar]], [color(0)]);
export const styleReference = referenceOf(long);
export const fontReference = referenceOf(fontIndexes);

/** Which styles of the theme a shape uses. */
export const shapeStyle = new Record(null, [
  group('a:lnRef', 0, styleReference),
  group('a:fillRef', 1, styleReference),
  group('a:effectRef', 2, styleReference),
  group('a:fontRef', 3, fontReference),
]);
