import {
  c_oKweCellAnchorType,
  c_oSer_DrawingClientDataType,
  c_oSer_DrawingExtType,
  c_oSer_DrawingFromToType,
  c_oSer_DrawingPosType,
  c_oSer_DrawingType as T,
} from '#pravik/common/base/codes/binary/spreadsheetDrawings.ts';
import { c_oSerWorksheetsTypes as W } from '#pravik/common/base/codes/binary/spreadsheetSheet.ts';
import { closeItem, items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, type Field, group, List, placesOf } from '../../binary/List.ts';
import { inPart, type SourceLinks, type TargetLinks } from '../../binary/state.ts';
import { numeral } from '../../drawingml/charts/members.ts';
import { finishEquations } from '../../drawingml/equationsInDrawings.ts';
import { framedKinds, graphicOf, withAlternative } from '../../drawingml/graphicFrame.ts';
import { drawingIn, shapeTree } from '../../drawingml/shapeTree.ts';
import { signatureElement, takeSignatureLine } from '../../drawingml/signatureLine.ts';
import { millimetres } from '../../drawingml/units.ts';
import { keptElements } from '../../package/source.ts';
import { choice, onOff, unsigned } from '../../xml/scalars.ts';
import { XmlElement, xml } from '../../xml/XmlElement.ts';
import { standsFor } from '../objects.ts';
import { olderSignatureLine, signatureList } from '../signatureLines.ts';
import type { SpreadsheetDecoder } from '../state.ts';
import { attributesOf } from './fields.ts';
import { framedSlicers } from './slicers.ts';

// Drawings on sheets: they are fixed to cells, or have a place of their own.

const cell = new List(properties, [
  numeral('xdr:col', c_oSer_DrawingFromToType.Col, unsigned),
  numeral('xdr:colOff', c_oSer_DrawingFromToType.ColOff, millimetres),
  numeral('xdr:row', c_oSer_DrawingFromToType.Row, unsigned),
  numeral('xdr:rowOff', c_oSer_DrawingFromToType.RowOff, millimetres),
]);
const position = new List(properties, [
  attribute('x', c_oSer_DrawingPosType.X, millimetres),
  attribute('y', c_oSer_DrawingPosType.Y, millimetres),
]);
const size = new List(properties, [
  attribute('cx', c_oSer_DrawingExtType.Cx, millimetres),
  attribute('cy', c_oSer_DrawingExtType.Cy, millimetres),
]);
export const clientData = group(
  'xdr:clientData',
  T.ClientData,
  new List(properties, attributesOf(c_oSer_DrawingClientDataType, { fLocksWithSheet: onOff, fPrintsWithSheet: onOff })),
);

/** How a drawing goes along with its cells. */
const behaviour = choice({
  twoCell: c_oKweCellAnchorType.cellanchorTwoCell,
  oneCell: c_oKweCellAnchorType.cellanchorOneCell,
  absolute: c_oKweCellAnchorType.cellanchorAbsolute,
});

export const sheetDrawings = shapeTree('xdr', [graphicOf([...framedKinds, ...framedSlicers])]).objects;

export const places = [
  attribute('editAs', T.EditAs, behaviour),
  group('xdr:from', T.From, cell),
  group('xdr:to', T.To, cell),
  group('xdr:pos', T.Pos, position),
  group('xdr:ext', T.Ext, size),
];
/** The place of a drawing alone. */
export const anchorPlace = new List(items, places);
/** Drawings that nobody here can show. */
const keptDrawings: readonly string[] = ['xdr:contentPart', 'mc:AlternateContent'];
const anchor = new List(items, [
  ...places,
  ...placesOf(...sheetDrawings.elements),
  drawingIn(T.pptxDrawing, sheetDrawings),
  keptElements(T.Source, ...keptDrawings),
  clientData,
]);

const anchors = ['xdr:twoCellAnchor', 'xdr:oneCellAnchor', 'xdr:absoluteAnchor'];

/** What programs show that do not know an extension: an anchor needs something in it. */
const emptyShape = (): XmlElement =>
  xml(
    'xdr:sp',
    { macro: '', textlink: '' },
    xml('xdr:nvSpPr', {}, new XmlElement('xdr:cNvPr', { id: 0, name: '' }), new XmlElement('xdr:cNvSpPr')),
    xml('xdr:spPr', {}, new XmlElement('a:prstGeom', { prst: 'rect' })),
  );

/** The parts that an anchor has tell its kind. */
function nameAnchor(read: XmlElement): XmlElement | undefined {
  const has = (name: string): boolean => read.child(name) !== undefined;
  const kind = has('xdr:from') ? (has('xdr:to') ? 0 : 1) : 2;
  const parts = [
    ['xdr:from', 'xdr:to'],
    ['xdr:from', 'xdr:ext'],
    ['xdr:pos', 'xdr:ext'],
  ][kind]!;
  const drawing = read.children.find(
    ({ name }) => sheetDrawings.elements.includes(name) || keptDrawings.includes(name),
  );
  if (!drawing || !parts.every(has)) return undefined;
  const result = new XmlElement(anchors[kind]!, { editAs: kind === 0 ? read.get('editAs') : undefined });
  result.children = [...parts.map((name) => read.child(name)!), withAlternative(drawing, emptyShape)];
  result.add(read.child('xdr:clientData') ?? new XmlElement('xdr:clientData'));
  finishEquations(result);
  return result;
}

/** Pictures are named in place of a relationship to them. */
const picturesByName = (part: TargetLinks): TargetLinks =>
  Object.assign(Object.create(part) as TargetLinks, { picture: (own: string) => ['r:embed', own] as const });

/** Files know lines for signatures among the older shapes of the sheet alone. */
function dropSignatureLines(drawing: XmlElement): void {
  for (const member of drawing.children)
    if (member.name === 'xdr:grpSp') dropSignatureLines(member);
    else if (member.name === 'xdr:sp') takeSignatureLine(member);
}

/** The lines for signatures of a sheet, which its reader has found among the older shapes. */
export const signatureLines: Field = {
  items: [],
  elements: [signatureList],
  encode(out, framing, from) {
    const named = Object.assign(Object.create(out.part) as SourceLinks, { picture: (own: string) => own });
    const list = new List(items, [drawingAnchors(W.Drawing)], true);
    const mark = framing.open(out.memory, W.Drawings);
    inPart<SourceLinks, void>(out, named, () => list.encode(out, from));
    closeItem(out.memory, mark);
  },
  decode: () => undefined,
};

/** The drawings of a sheet, by the kinds of their places. */
export const drawingAnchors = (item: number): Field => ({
  items: [item],
  elements: anchors,
  encode(out, framing, from) {
    // What stands for a control is told with it.
    if (!from.children.some(standsFor)) group(anchors, item, anchor).encode(out, framing, from);
  },
  decode(input, _item, length, into) {
    const { stream } = input;
    const start = stream.cur;
    const read = new XmlElement(anchors[0]!);
    anchor.decode(input, length, read);
    if (read.peek('xdr:sp', signatureElement) && read.child('xdr:from') && read.child('xdr:to')) {
      // The picture belongs to another part, which will ask for it by its name.
      const byName = new XmlElement(anchors[0]!);
      stream.Seek2(start);
      inPart(input, picturesByName(input.part), () => anchor.decode(input, length, byName));
      (input as SpreadsheetDecoder).olderShapes.push(...olderSignatureLine(byName));
      return;
    }
    dropSignatureLines(read);
    const named = nameAnchor(read);
    if (named) into.add(named);
  },
});
