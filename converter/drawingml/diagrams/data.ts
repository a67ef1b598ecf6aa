/*
 * Maps the data model of a diagram to records and back: its points, the connections between them,
 * its background and the look of the whole. Points and connections refer to each other by ids that
 * pass through as plain text, and nothing here checks that they match. The helper for attributes
 * and the list of layout variables are shared with the layout definitions. Pictures that wait for
 * a place travel in an extension element of the file, but in a record of their own.
 */
import {
  AnimateLevel,
  AnimateOne,
  ConnectionAttribute,
  DataModelChild,
  DiagramDirection,
  HierarchyBranch,
  PointAttribute,
  PointChild,
  PointType,
  PresentationAttribute,
  PresentationChild,
  ResizeHandles,
  VariableType,
} from '#pravik/common/base/codes/binary/diagramBinary.ts';
import { closeItem } from '#pravik/common/base/memory/itemFraming.ts';
import { type Field, group, value } from '../../binary/List.ts';
import { Record, type RecordAttribute } from '../../binary/Record.ts';
import { namespaces } from '../../xml/namespaces.ts';
import { choice, long, onOff, type Scalar, text } from '../../xml/scalars.ts';
import { XmlElement, xml } from '../../xml/XmlElement.ts';
import { effects } from '../effects.ts';
import { fill } from '../fills.ts';
import { line } from '../lines.ts';
import { shapeProperties, shapeStyle } from '../shapeProperties.ts';
import { textBody } from '../text.ts';
import { emu, percentage } from '../units.ts';

// What a diagram shows: points with texts, and what connects them.

/** The attributes of a record that has the names of files, in the order of their numbers. */
export const attributesOf = <Name extends string>(
  types: Readonly<globalThis.Record<Name, number>>,
  kinds: Readonly<Partial<globalThis.Record<NoInfer<Name>, Scalar>>>,
): RecordAttribute[] =>
  Object.entries<Scalar | undefined>(kinds)
    .map(([name, scalar]) => [types[name as Name], name, scalar!] as const)
    .sort(([first], [second]) => first - second);

/**
 * Typing the names by the keys of this table lets the compiler refuse a variable that has no
 * number.
 */
const V = VariableType;
/**
 * The scalar is spread into a new object, so that each variable has its own absent value and the
 * shared `onOff` and `long` stay as they are.
 */
const variable = (name: keyof typeof V, scalar: Scalar, absent: number): Field =>
  value(`dgm:${name}`, V[name], { ...scalar, absent }, 'val');

/** What a layout lets its user choose. */
export const variables = new Record(null, [
  variable('orgChart', onOff, 0),
  variable('chMax', long, -1),
  variable('chPref', long, -1),
  variable('bulletEnabled', onOff, 0),
  variable('dir', choice(DiagramDirection), DiagramDirection.norm),
  variable('hierBranch', choice(HierarchyBranch), HierarchyBranch.std),
  variable('animOne', choice(AnimateOne), AnimateOne.one),
  variable('animLvl', choice(AnimateLevel), AnimateLevel.none),
  variable('resizeHandles', choice(ResizeHandles), ResizeHandles.rel),
]);

/**
 * Listed by name for the reader; attributesOf sorts the entries by their numbers, so a new one may
 * go anywhere in this list.
 */
const presentation = new Record(
  attributesOf(PresentationAttribute, {
    coherent3DOff: onOff,
    csCatId: text,
    csTypeId: text,
    custAng: long,
    custFlipHor: onOff,
    custFlipVert: onOff,
    custLinFactNeighborX: percentage,
    custLinFactNeighborY: percentage,
    custLinFactX: percentage,
    custLinFactY: percentage,
    custRadScaleInc: percentage,
    custRadScaleRad: percentage,
    custScaleX: percentage,
    custScaleY: percentage,
    custSzX: emu,
    custSzY: emu,
    custT: onOff,
    loCatId: text,
    loTypeId: text,
    phldr: onOff,
    phldrT: text,
    presAssocID: text,
    presName: text,
    presStyleCnt: long,
    presStyleIdx: long,
    presStyleLbl: text,
    qsCatId: text,
    qsTypeId: text,
  }),
  [
    group('dgm:presLayoutVars', PresentationChild.Variables, variables),
    group('dgm:style', PresentationChild.Style, shapeStyle),
  ],
);

/**
 * Written out as triples because the keys of the enum, such as `ConnectionId`, differ from the
 * names in files, such as `cxnId`. attributesOf works only where both are the same.
 */
const point = new Record(
  [
    [PointAttribute.ModelId, 'modelId', text],
    [PointAttribute.Type, 'type', choice(PointType)],
    [PointAttribute.ConnectionId, 'cxnId', text],
  ],
  [
    group('dgm:prSet', PointChild.Properties, presentation),
    group('dgm:spPr', PointChild.Shape, shapeProperties),
    group('dgm:t', PointChild.Text, textBody),
  ],
);

/**
 * A connection holds attributes and no children. Its order numbers are kept as text, so they pass
 * through without being read as numbers.
 */
const connection = new Record(
  attributesOf(ConnectionAttribute, {
    modelId: text,
    type: text,
    destId: text,
    destOrd: text,
    srcId: text,
    srcOrd: text,
    parTransId: text,
    sibTransId: text,
    presId: text,
  }),
);

/** Pictures of items for which the present layout has no place. Only this editor knows them: another layout may show them. */
const pictures = new Record(null, [group('pd:picture', 0, new Record([[0, 'item', text]], [fill(0)]))], true);
/**
 * The namespace of the pictures doubles as the `uri` that marks their extension in the file.
 */
const extension = namespaces['pd']!;
const waitingPictures: Field = {
  items: [DataModelChild.Pictures],
  elements: ['dgm:extLst'],
  // Looks through the extensions for the one that holds the pictures. Without it the list is
  // marked as not taken and no record is written; with it, both the list and that extension are
  // marked as taken.
  encode(out, framing, from) {
    const known = from.children.find((one) => one.peek('pd:pictures'));
    from.isTaken = known !== undefined;
    if (!known) return;
    known.isTaken = from.isValue = true;
    const mark = framing.open(out.memory, DataModelChild.Pictures);
    // Relies on the pictures being the first child of their extension, which is how decode builds
    // it: there they are its only child.
    pictures.encode(out, known.children[0]!);
    closeItem(out.memory, mark);
  },
  decode(input, _item, length, into) {
    const found = new XmlElement('pd:pictures');
    pictures.decode(input, length, found);
    // An empty record leaves no trace: the extension list is asked for only once at least one
    // picture has been read.
    if (found.children.length) into.obtain('dgm:extLst').add(xml('a:ext', { uri: extension }, found));
  },
};

/**
 * Points and connections sit one level deeper than their lists, each as a child of type 0. In the
 * background and the whole, 0 and 1 number different things: a fill or a line first, then the
 * effects.
 */
export const dataModel = new Record(null, [
  group('dgm:ptLst', DataModelChild.Points, new Record(null, [group('dgm:pt', 0, point)], true)),
  group('dgm:cxnLst', DataModelChild.Connections, new Record(null, [group('dgm:cxn', 0, connection)], true)),
  group('dgm:bg', DataModelChild.Background, new Record(null, [fill(0), effects(1)])),
  group('dgm:whole', DataModelChild.Whole, new Record(null, [line(0), effects(1)])),
  waitingPictures,
]);
