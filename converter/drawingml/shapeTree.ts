import {
  GraphicObjectType,
  graphicFrameLocks,
  groupLocks,
  pictureLocks,
  ShapeChild,
  shapeLocks,
} from '#pravik/common/base/codes/binary/presentationBinary.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { type Field, group, List, placeOf, wrapped } from '../binary/List.ts';
import { array, Record, readValue, writeValue } from '../binary/Record.ts';
import type { Body } from '../binary/state.ts';
import { onOff, type Scalar, text } from '../xml/scalars.ts';
import { pictureOf } from './fills.ts';
import { mediaPicture } from './mediaPicture.ts';
import { nonVisual } from './nonVisual.ts';
import { pictureOrObject } from './objectPicture.ts';
import { frame, groupProperties, shapeProperties, shapeStyle } from './shapeProperties.ts';
import { signatureLine } from './signatureLine.ts';
import { textBody } from './text.ts';

export interface ShapeTree {
  /** Every kind of drawing, by its element. */
  objects: List;
  /** The records of a group: that of a slide's whole tree too. */
  group: Body;
}

/** An attribute with a record of its own: its value behind a number, without a block around both. */
const bareRecord = (type: number, name: string, scalar: Scalar): Field => ({
  items: [type],
  encode({ memory }, framing, from) {
    const value = from.get(name);
    const encoded = value === undefined ? undefined : scalar.encode(value);
    if (encoded === undefined) return;
    const mark = framing.open(memory, type);
    memory.WriteByte(0);
    writeValue(memory, scalar, encoded);
    closeItem(memory, mark);
  },
  decode({ stream }, _type, _length, into) {
    stream.Skip2(1);
    const value = readValue(stream, scalar);
    if (value !== undefined) into.set(name, value);
  },
});

/** An attribute that has a record of its own, left out where it says nothing. */
function ownRecord(type: number, name: string): Field {
  const record = new Record([[0, name, text]]);
  return {
    items: [type],
    encode(out, framing, from) {
      if (!from.get(name)) return;
      const mark = framing.open(out.memory, type);
      record.encode(out, from);
      closeItem(out.memory, mark);
    },
    decode: (input, _type, length, into) => record.decode(input, length, into),
  };
}

/**
 * The drawings of slides, sheets and diagrams. They are the same under names with other prefixes. What a graphic frame
 * holds is the caller's: `graphicOf(framedKinds)`, and tables on slides.
 */
export function shapeTree(
  prefix: string,
  frameContent: readonly Field[] = [],
  frameField = (body: Body): Field => group(`${prefix}:graphicFrame`, GraphicObjectType.GraphicFrame, body),
): ShapeTree {
  const isSlide = prefix === 'p';
  const named = (name: string): string => `${prefix}:${name}`;
  const about = (kind: string, locks: string, lockFlags: string, flags: readonly string[]): Field =>
    nonVisual(0, {
      holder: named(`nv${kind}Pr`),
      properties: named('cNvPr'),
      locks: named(locks),
      lockFlags,
      flags,
      ...(isSlide && { onSlide: named('nvPr') }),
    });
  // On sheets, a click can start a macro, and a shape can show the text of a cell.
  const macro = prefix === 'xdr' ? [ownRecord(ShapeChild.Macro, 'macro')] : [];
  const textLink = prefix === 'xdr' ? [ownRecord(ShapeChild.TextLink, 'textlink')] : [];
  const looks = [
    group(named('spPr'), ShapeChild.Properties, shapeProperties),
    group(named('style'), ShapeChild.Style, shapeStyle),
  ];

  const shape = new Record(
    [[0, 'useBgFill', onOff]],
    [
      placeOf(named('nvSpPr')),
      about('Sp', 'cNvSpPr', 'a:spLocks', shapeLocks),
      ...looks,
      group(named('txBody'), ShapeChild.TextBody, textBody),
      // The point of a diagram that a shape shows.
      ...(prefix === 'dsp'
        ? [frame(ShapeChild.TextFrame, named('txXfrm')), bareRecord(ShapeChild.ModelId, 'modelId', text)]
        : []),
      // On protected sheets, people may write into some shapes all the same.
      ...(prefix === 'xdr' ? [signatureLine, bareRecord(ShapeChild.TextLock, 'fLocksText', onOff)] : []),
      ...macro,
      ...textLink,
    ],
  );
  const connector = new Record(null, [
    placeOf(named('nvCxnSpPr')),
    about('CxnSp', 'cNvCxnSpPr', 'a:cxnSpLocks', shapeLocks),
    ...looks,
    ...macro,
  ]);
  const picture = new Record(null, [
    placeOf(named('nvPicPr')),
    about('Pic', 'cNvPicPr', 'a:picLocks', pictureLocks),
    pictureOf(named('blipFill'), 1),
    group(named('spPr'), 2, shapeProperties),
    group(named('style'), 3, shapeStyle),
    ...macro,
  ]);
  const graphicFrame = new Record(
    [],
    [
      placeOf(named('nvGraphicFramePr')),
      about('GraphicFrame', 'cNvGraphicFramePr', 'a:graphicFrameLocks', graphicFrameLocks),
      frame(1, named('xfrm')),
      ...frameContent,
      ...macro,
    ],
  );
  const groupBody: Body = {
    framing: items,
    encode: (out, from) => groupRecord.encode(out, from),
    decode: (input, length, into) => groupRecord.decode(input, length, into),
  };
  const objects = new List(
    items,
    [
      group(named('sp'), GraphicObjectType.Shape, shape),
      group(named('cxnSp'), GraphicObjectType.Connector, connector),
      isSlide
        ? mediaPicture(named('pic'), [named('nvPicPr'), named('nvPr')], picture)
        : pictureOrObject(named('pic'), [named('nvPicPr'), named('cNvPr')], picture),
      frameField(graphicFrame),
      group(named('grpSp'), GraphicObjectType.Group, groupBody),
    ],
    true,
  );
  const groupRecord = new Record(null, [
    placeOf(named('nvGrpSpPr')),
    about('GrpSp', 'cNvGrpSpPr', 'a:grpSpLocks', groupLocks),
    group(named('grpSpPr'), 1, groupProperties),
    placeOf(...objects.elements),
    array(2, new List(items, [wrapped(0, objects)], true)),
    ...macro,
  ]);
  return { objects, group: groupBody };
}

/** A drawing by itself: two records around that of its kind. */
export const drawingIn = (item: number, objects: List): Field =>
  wrapped(item, new List(items, [wrapped(0, new List(items, [wrapped(1, objects)]))]));
