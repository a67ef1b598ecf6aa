/*
 * Describes the effects of drawings as tables of numbers, names and scalars, which Record uses
 * both to write and to read them. Each effect has a fixed slot in the list, and within it a record
 * marked with the kind of the effect. The numbers are those of the binary form, so a changed one
 * makes existing data read wrongly.
 */
import {
  c_oKweBlendModeType,
  c_oKweRectAlignType,
  EFFECT_TYPE_BLUR,
  EFFECT_TYPE_FILLOVERLAY,
  EFFECT_TYPE_GLOW,
  EFFECT_TYPE_INNERSHDW,
  EFFECT_TYPE_OUTERSHDW,
  EFFECT_TYPE_PRSTSHDW,
  EFFECT_TYPE_REFLECTION,
  EFFECT_TYPE_SOFTEDGE,
} from '#pravik/common/base/codes/drawing.ts';
import { type Field, group } from '../binary/List.ts';
import { Record, type RecordAttribute, within } from '../binary/Record.ts';
import type { Body } from '../binary/state.ts';
import { choice, long, onOff, type Scalar } from '../xml/scalars.ts';
import { color } from './colors.ts';
import { fill } from './fills.ts';
import { emu, percentage } from './units.ts';

/**
 * Shared by the outer shadow and the reflection.
 */
const align = choice(c_oKweRectAlignType);
const blend = choice({
  over: c_oKweBlendModeType.Over,
  mult: c_oKweBlendModeType.Mult,
  screen: c_oKweBlendModeType.Screen,
  darken: c_oKweBlendModeType.Darken,
  lighten: c_oKweBlendModeType.Lighten,
});

/** The preset shadows are numbered from 1 in their names. */
const presetShadow: Scalar<number> = {
  width: 'byte',
  // So shdw14 gives 14. A name of another form, or the number 0, gives undefined rather than a
  // number that names no shadow.
  encode: (name) => Number(/^shdw(\d+)$/.exec(name)?.[1] ?? 0) || undefined,
  decode: (number) => `shdw${number}`,
};

/**
 * Attributes of one scalar with numbers in a row: from 6, sx and sy get 6 and 7. A name put in
 * between would shift those after it, and could meet the number that follows the row.
 */
const numbered = (from: number, names: readonly string[], scalar: Scalar): RecordAttribute[] =>
  names.map((name, index) => [from + index, name, scalar]);

/**
 * Two numbers are at work here: the slot says where the effect stands in the list, the kind says
 * what the record inside is.
 */
const single = (name: string, slot: number, kind: number, record: Body): Field =>
  group(name, slot, within(kind, record));

/** The list of effects: each has a place of its own. */
export const effectList = new Record(null, [
  single(
    'a:blur',
    0,
    EFFECT_TYPE_BLUR,
    new Record([
      [0, 'rad', emu],
      [1, 'grow', onOff],
    ]),
  ),
  single('a:fillOverlay', 1, EFFECT_TYPE_FILLOVERLAY, new Record([[0, 'blend', blend]], [fill(0)])),
  single('a:glow', 2, EFFECT_TYPE_GLOW, new Record([[0, 'rad', emu]], [color(0)])),
  single(
    'a:innerShdw',
    3,
    EFFECT_TYPE_INNERSHDW,
    new Record(numbered(0, ['dir', 'dist', 'blurRad'], long), [color(0)]),
  ),
  single(
    'a:outerShdw',
    4,
    EFFECT_TYPE_OUTERSHDW,
    new Record(
      [
        [0, 'algn', align],
        ...numbered(1, ['blurRad', 'dir', 'dist', 'kx', 'ky'], long),
        ...numbered(6, ['sx', 'sy'], percentage),
        [8, 'rotWithShape', onOff],
      ],
      [color(0)],
    ),
  ),
  single(
    'a:prstShdw',
    5,
    EFFECT_TYPE_PRSTSHDW,
    new Record([...numbered(0, ['dir', 'dist'], long), [2, 'prst', presetShadow]], [color(0)]),
  ),
  single(
    'a:reflection',
    6,
    EFFECT_TYPE_REFLECTION,
    new Record([
      [0, 'algn', align],
      [1, 'blurRad', long],
      ...numbered(2, ['stA', 'endA', 'stPos', 'endPos'], percentage),
      ...numbered(6, ['dir', 'fadeDir', 'dist', 'kx', 'ky'], long),
      ...numbered(11, ['sx', 'sy'], percentage),
      [13, 'rotWithShape', onOff],
    ]),
  ),
  single('a:softEdge', 7, EFFECT_TYPE_SOFTEDGE, new Record([[0, 'rad', emu]])),
]);

/** The effects of a drawing. The number of the list tells it from a container of effects. */
export const effects = (type: number): Field => group('a:effectLst', type, within(1, effectList));
