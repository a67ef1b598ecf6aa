/*
 * Describes how frames, shape properties, style references and signature lines lie in records,
 * each as a table of numbered attributes and child records that serves both reading and writing.
 * Small tables are built into larger ones: frames into shape properties, references into shape
 * styles. Lengths and angles are scaled on their way. A few fields have a write of their own,
 * where the file gets something other than what the object holds.
 */
import { c_dScalePPTXSizes } from '../../base/codes/binary/presentationBinary.ts';
import { historyitem_type_Point } from '../../base/codes/objectTypes.ts';
import type { CBaseNoIdObject } from '../../format/base/CBaseObject.ts';
import { CShapeStyle } from '../../format/shape/CShapeStyle.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import { CXfrm } from '../../format/shape/CXfrm.ts';
import { FontRef, StyleRef } from '../../format/theme/StyleRef.ts';
import { CSignatureLine } from '../objects/CSignatureLine.ts';
import { uniColor } from './colorRecords.ts';
import {
  type AttributeField,
  byte,
  type ChildField,
  child,
  DrawingRecord,
  flag,
  int32,
  kept,
  scaled,
  text,
} from './DrawingRecord.ts';
import { effectProperties } from './effectRecords.ts';
import { uniFill } from './fillRecords.ts';
import { readGeometry, writeDefaultRect, writeGeometry } from './geometryRecords.ts';
import { ln } from './lineRecords.ts';

/** Files turn in 60,000ths of a degree. */
const turn = 360 * 60_000;
/**
 * Half a turn, which is pi in memory, becomes 10,800,000 in the file.
 */
const anglePerRadian = turn / (2 * Math.PI);
const size = scaled(c_dScalePPTXSizes);

/**
 * The numbers jump from 3 to 8 because 4 to 7 belong to `inner`, which `plainXfrm` leaves out.
 */
const place: readonly AttributeField<CXfrm>[] = [
  size(0, 'offX'),
  size(1, 'offY'),
  size(2, 'extX'),
  size(3, 'extY'),
  flag(8, 'flipH'),
  flag(9, 'flipV'),
];
const inner: readonly AttributeField<CXfrm>[] = [
  size(4, 'chOffX'),
  size(5, 'chOffY'),
  size(6, 'chExtX'),
  size(7, 'chExtY'),
];
const rotation = scaled(anglePerRadian)<CXfrm>(10, 'rot');
export const xfrm = new DrawingRecord<CXfrm>(() => new CXfrm(), [...place, ...inner, rotation]);
/** That of what has no members. */
export const plainXfrm = new DrawingRecord<CXfrm>(() => new CXfrm(), [...place, rotation]);

/** The rotation as older programs want it: positive, and the other way round in a mirrored frame. */
export function normalRotation({ rot, flipH, flipV }: CXfrm): number {
  // The result lies between 0 and a whole turn of 21,600,000, both included. A quarter turn
  // backwards is -5,400,000 here, and one whole turn is added to give 16,200,000. A rotation of
  // null counts as 0.
  let angle = Math.trunc((rot ?? 0) * anglePerRadian);
  if (angle > turn) angle -= turn * Math.trunc(angle / turn);
  else if (angle < 0) angle += turn * (Math.trunc(-angle / turn) + 1);
  // Mirroring along both axes cancels out, so just a single flip reverses the angle: 5,400,000
  // with `flipH` alone becomes 16,200,000. A flip of null counts as not set.
  return (flipH === true) === (flipV === true) ? angle : turn - angle;
}
export const xfrmRot = new DrawingRecord<CXfrm>(
  () => new CXfrm(),
  [
    ...place,
    ...inner,
    {
      index: 10,
      // The angle is taken as it stands; the reversal for a mirrored frame is not undone here.
      read: (stream, into) => into.setRot(stream.GetLong() / anglePerRadian),
      write(writer, from) {
        // Without this check a missing rotation would be written as 0, or as a whole turn in a
        // mirrored frame.
        if (from.rot !== null) writer._WriteInt1(10, normalRotation(from));
      },
    },
  ],
);

/**
 * What is filled or outlined without an outline of its own is a rectangle to others. Points of diagrams have no frame, and
 * placeholders have that of their layout.
 */
const geometry = (isNeeded: boolean): ChildField<CSpPr> => ({
  types: [1],
  // The geometry gets the frame as it is at this moment, so the record of the frame has to be read
  // before this one.
  read: (reader, into) => into.setGeometry(readGeometry(reader, into.xfrm)),
  write(writer, { geometry: own, Fill, ln: line, parent }) {
    const owner = parent as (CBaseNoIdObject & { isPlaceholder?(): boolean }) | null;
    const isPoint = owner?.getObjectType?.() === historyitem_type_Point;
    // A geometry of its own is written in any case. Otherwise all the conditions must hold: a
    // shape with just a filled line gets the rectangle, while the same shape as a placeholder, or
    // a part of a chart, gets no record.
    if (!own && (!isNeeded || isPoint || owner?.isPlaceholder?.() || !(Fill?.fill || line?.Fill?.fill))) return;
    writer.StartRecord(1);
    if (own) writeGeometry(writer, own);
    else writeDefaultRect(writer);
    writer.EndRecord();
  },
});

/**
 * The flag matters for writing alone: it decides whether a missing outline may be replaced by the
 * rectangle. Both variants read the same.
 */
const spPrOf = (isWithOutline: boolean): DrawingRecord<CSpPr> =>
  new DrawingRecord<CSpPr>(
    () => new CSpPr(),
    [byte(0, 'bwMode')],
    [
      child(0, 'xfrm', xfrm),
      geometry(isWithOutline),
      child(2, 'Fill', uniFill, true),
      child(3, 'ln', ln),
      child(4, 'effectProps', effectProperties),
    ],
  );
export const spPr = spPrOf(true);
/** That of a part of a chart: its outline follows from the chart. */
export const partSpPr = spPrOf(false);

/**
 * Number 1 is the fill here but the geometry in `spPr`, so the two tables cannot stand in for each
 * other.
 */
export const grpSpPr = new DrawingRecord<CSpPr>(
  () => new CSpPr(),
  [byte(0, 'bwMode')],
  [child(0, 'xfrm', xfrm), child(1, 'Fill', uniFill)],
);

export const styleRef = new DrawingRecord<StyleRef>(
  () => new StyleRef(),
  [int32(0, 'idx')],
  [child(0, 'Color', uniColor)],
);
/**
 * The index takes one byte here and four in `styleRef`, so a font reference needs a table of its
 * own.
 */
export const fontRef = new DrawingRecord<FontRef>(() => new FontRef(), [byte(0, 'idx')], [child(0, 'Color', uniColor)]);

export const shapeStyle = new DrawingRecord<CShapeStyle>(() => new CShapeStyle(), null, [
  child(0, 'lnRef', styleRef),
  child(1, 'fillRef', styleRef),
  child(2, 'effectRef', styleRef),
  child(3, 'fontRef', fontRef),
]);

/** What the program of a signature knows besides: who provides it, and that it is one. */
const fixed = (
  index: number,
  kind: 'flag' | 'byte' | 'text',
  value: boolean | number | string,
): AttributeField<CSignatureLine> => ({
  ...kept(kind, index),
  // What the object holds is ignored in favour of the fixed value. The type of that value picks
  // the call, while `kind` governs reading, so the two have to agree.
  write(writer) {
    if (typeof value === 'string') writer._WriteString1(index, value);
    else if (typeof value === 'number') writer._WriteUChar1(index, value);
    else writer._WriteBool1(index, value);
  },
});
export const signatureLine = new DrawingRecord<CSignatureLine>(
  () => new CSignatureLine(),
  [
    kept('text', 0),
    kept('flag', 1),
    fixed(2, 'byte', 1),
    text(3, 'id'),
    fixed(4, 'flag', true),
    fixed(5, 'text', '{00000000-0000-0000-0000-000000000000}'),
    flag(6, 'showDate'),
    text(7, 'instructions'),
    kept('flag', 8),
    kept('text', 9),
    text(10, 'signer'),
    text(11, 'signer2'),
    text(12, 'email'),
  ],
);
