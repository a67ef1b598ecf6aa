import {
  GraphicFrameChild,
  GraphicObjectType,
  graphicFrameLocks,
  groupLocks,
  pictureLocks,
  ShapeChild,
  shapeLocks,
} from '#pravik/common/base/codes/binary/presentationBinary.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { type Field, group, List, placeOf, placesOf, wrapped } from '../binary/List.ts';
import { ownField } from '../binary/ownField.ts';
import { array, Record } from '../binary/Record.ts';
import { encodeWhole } from '../binary/rest.ts';
import type { Body } from '../binary/state.ts';
import { long } from '../xml/scalars.ts';
import { XmlElement } from '../xml/XmlElement.ts';
import { bodyProperties } from './bodyProperties.ts';
import { pictureOf } from './fills.ts';
import { framedKinds, graphicOf } from './graphicFrame.ts';
import { nonVisual } from './nonVisual.ts';
import { pictureOrObject } from './objectPicture.ts';
import { writeOleInfo } from './oleInfo.ts';
import { frame, groupProperties, shapeProperties, shapeStyle } from './shapeProperties.ts';
import { signatureLine, takeSignatureLine } from './signatureLine.ts';
import { emu } from './units.ts';

// The drawings of text documents: shapes whose text is that of a document, pictures, and groups of both.

/** The number of a text that goes on in other boxes; those tell their places in it too. */
const linkedText = new Record([
  [0, 'id', long],
  [1, 'seq', long],
]);
const linkedBox: Field = {
  ...group('wps:linkedTxbx', ShapeChild.LinkedText, linkedText),
  decode(input, _item, length, into) {
    const place = new XmlElement('wps:linkedTxbx');
    linkedText.decode(input, length, place);
    const first = into.child('wps:txbx');
    if (first) first.set('id', place.get('id')!);
    else into.add(place);
  },
};

/** The text of a shape is written by whoever writes documents. */
const documentText: Field = {
  items: [ShapeChild.DocumentText],
  elements: ['wps:txbx'],
  encode(out, framing, from) {
    const text = from.child('w:txbxContent');
    if (!text || !out.textBox) return;
    const mark = framing.open(out.memory, ShapeChild.DocumentText);
    out.textBox.encode(out, text);
    closeItem(out.memory, mark);
    if (from.get('id')) linkedBox.encode(out, framing, from);
  },
  decode(input, _type, length, into) {
    const text = into.add(new XmlElement('wps:txbx')).add(new XmlElement('w:txbxContent'));
    input.textBox?.decode(input, length, text);
    // A text needs a paragraph to stand in.
    if (text.children.length === 0) text.add(new XmlElement('w:p'));
  },
};

/** Other programs know boxes of one size, and such as are always as large as their text. */
const drawnSize = ownField(
  group(
    'pf:drawnSize',
    ShapeChild.DrawnSize,
    new Record([
      [0, 'pf:cx', emu],
      [1, 'pf:cy', emu],
    ]),
  ),
);

const shapeBody = (locks: string, lockFlags: string): Record =>
  new Record(
    [],
    [
      ...placesOf('wps:cNvPr', locks),
      nonVisual(ShapeChild.NonVisual, { properties: 'wps:cNvPr', locks, lockFlags, flags: shapeLocks }),
      group('wps:spPr', ShapeChild.Properties, shapeProperties),
      group('wps:style', ShapeChild.Style, shapeStyle),
      documentText,
      linkedBox,
      group('wps:bodyPr', ShapeChild.DocumentBodyPr, bodyProperties),
      signatureLine,
      drawnSize,
    ],
  );

const shape = shapeBody('wps:cNvSpPr', 'a:spLocks');
const connector = shapeBody('wps:cNvCnPr', 'a:cxnSpLocks');

/** A connector is a shape that says so by one of its elements, and cannot hold text. */
const isConnector = (from: XmlElement): boolean => from.child('wps:cNvCnPr') !== undefined && !from.child('wps:txbx');

const shapeField: Field = {
  items: [GraphicObjectType.Shape, GraphicObjectType.Connector],
  elements: ['wps:wsp'],
  encode(out, framing, from) {
    const joins = isConnector(from);
    const mark = framing.open(out.memory, joins ? GraphicObjectType.Connector : GraphicObjectType.Shape);
    encodeWhole(out, joins ? connector : shape, from);
    closeItem(out.memory, mark);
  },
  decode(input, type, length, into) {
    const child = into.add(new XmlElement('wps:wsp'));
    (type === GraphicObjectType.Connector ? connector : shape).decode(input, length, child);
    child.obtain('wps:bodyPr');
  },
};

const pictureNames = {
  holder: 'pic:nvPicPr',
  properties: 'pic:cNvPr',
  locks: 'pic:cNvPicPr',
  lockFlags: 'a:picLocks',
  flags: pictureLocks,
};

const picture = new Record(null, [
  placeOf('pic:nvPicPr'),
  nonVisual(0, pictureNames),
  pictureOf('pic:blipFill', 1),
  group('pic:spPr', 2, shapeProperties),
  group(['pic:style', 'a:style'], 3, shapeStyle),
]);

const pictureField = pictureOrObject('pic:pic', ['pic:nvPicPr', 'pic:cNvPr'], picture);

/** An embedded object around the picture that shows it. It comes back as that picture: the object is the caller's. */
const objectField: Field = {
  items: [],
  elements: ['o:OLEObject'],
  encode(out, framing, from) {
    const mark = framing.open(out.memory, GraphicObjectType.Ole);
    writeOleInfo(out, {
      program: from.get('ProgID'),
      isIcon: from.get('DrawAspect') === 'Icon',
      id: from.get('r:id'),
    });
    const shown = from.child('pic:pic');
    if (shown) encodeWhole(out, picture, shown);
    closeItem(out.memory, mark);
  },
  decode: () => undefined,
};

const frameNames = {
  properties: 'wpg:cNvPr',
  locks: 'wpg:cNvFrPr',
  lockFlags: 'a:graphicFrameLocks',
  flags: graphicFrameLocks,
};
const frameBody = new Record(
  [],
  [
    ...placesOf(frameNames.properties, frameNames.locks),
    nonVisual(GraphicFrameChild.NonVisual, frameNames),
    frame(GraphicFrameChild.Frame, 'wpg:xfrm'),
    graphicOf(framedKinds),
  ],
);

/** A frame is worth keeping with what it shows only. */
const frameField: Field = {
  items: [GraphicObjectType.GraphicFrame],
  elements: ['wpg:graphicFrame'],
  encode(out, framing, from) {
    const data = from.find('a:graphic', 'a:graphicData');
    // What nobody here shows stays as it came.
    from.isTaken =
      data?.children.some(({ name }) => framedKinds.some(({ elements }) => elements?.includes(name))) ?? false;
    if (!from.isTaken) return;
    const mark = framing.open(out.memory, GraphicObjectType.GraphicFrame);
    encodeWhole(out, frameBody, from);
    closeItem(out.memory, mark);
  },
  decode(input, _type, length, into) {
    const child = new XmlElement('wpg:graphicFrame');
    frameBody.decode(input, length, child);
    if (child.child('a:graphic')) into.add(child);
  },
};

const groupBody: Body = {
  framing: items,
  encode: (out, from) => groupRecord.encode(out, from),
  decode: (input, length, into) => groupRecord.decode(input, length, into),
};

/** The members of a group are for nobody to sign: files have such lines by themselves. */
const memberField: Field = {
  ...shapeField,
  decode(input, type, length, into) {
    shapeField.decode(input, type, length, into);
    takeSignatureLine(into.children.at(-1));
  },
};

/** What stands in a group. */
const members = new List(
  items,
  [memberField, pictureField, frameField, group('wpg:grpSp', GraphicObjectType.Group, groupBody)],
  true,
);

const groupRecord = new Record(null, [
  ...placesOf('wpg:cNvPr', 'wpg:cNvGrpSpPr'),
  nonVisual(0, { properties: 'wpg:cNvPr', locks: 'wpg:cNvGrpSpPr', lockFlags: 'a:grpSpLocks', flags: groupLocks }),
  group('wpg:grpSpPr', 1, groupProperties),
  placeOf(...members.elements),
  array(2, new List(items, [wrapped(0, members)], true)),
]);

/** A drawing of a text document, by its element. */
export const documentDrawings = new List(items, [
  shapeField,
  pictureField,
  frameField,
  objectField,
  group(['wpg:wgp', 'wpc:wpc'], GraphicObjectType.Group, groupBody),
]);
