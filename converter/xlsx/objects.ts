import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { SourceLinks, TargetLinks } from '../binary/state.ts';
import { idOf, shapesIn } from '../drawingml/olderPictures.ts';
import { encodeSource } from '../package/source.ts';
import { XmlElement, xml } from '../xml/XmlElement.ts';
import { placesInGroups, type SheetSizes } from './groupedObjects.ts';
import {
  anchorNumbers,
  firstShape,
  freeShape,
  markObject,
  numberOf,
  olderBehaviour,
  olderPlace,
  shapeId,
  takeAttribute,
  takePicture,
} from './legacyDrawing.ts';
import {
  addAlignment,
  olderControl,
  olderKinds,
  olderLines,
  olderLooks,
  olderSelections,
  olderText,
} from './olderControls.ts';
import { gatherSignatureLines } from './signatureLines.ts';

// A form control stands in four places of a file: in the sheet, in a part with its values, in the older drawing language, and
// hidden among the drawings, where its text is. The binary has one record for it, for which all of this is brought together.

/** Sheets and drawings name the children of an anchor otherwise. */
function renamed(element: XmlElement | undefined, name: string): XmlElement | undefined {
  if (!element) return undefined;
  const copy = new XmlElement(name);
  copy.attributes.push(...element.attributes);
  copy.children = element.children;
  copy.text = element.text;
  return copy;
}

/** The shape of the older language for which a drawing stands; most drawings stand for themselves. */
export function standsFor(drawing: XmlElement): string | undefined {
  return drawing.children[0]?.peek('xdr:cNvPr', 'a:extLst', 'a:ext', 'a14:compatExt')?.get('spid');
}

/** The drawings that stand for shapes of the older language, by those. */
function findStandIns(anchors: readonly XmlElement[]): Map<string, XmlElement> {
  const found = new Map<string, XmlElement>();
  for (const drawing of anchors.flatMap(({ children }) => children)) {
    const shape = drawing.name === 'xdr:sp' ? standsFor(drawing) : undefined;
    if (shape) found.set(shape, drawing);
  }
  return found;
}

/**
 * Drawings, controls and objects of other programs lie one above the other in the order of the part that has all of them.
 * Controls count what lies beneath them; objects are drawings like others, and count no controls.
 */
function tellPlaces(
  anchors: readonly XmlElement[],
  controls: ReadonlyMap<string, XmlElement>,
  objects: ReadonlyMap<string, XmlElement>,
): void {
  let [place, drawings] = [0, 0];
  for (const anchor of anchors) {
    const shape = anchor.children.map(standsFor).find((one) => one !== undefined);
    const control = shape === undefined ? undefined : controls.get(shape);
    const object = shape === undefined ? undefined : objects.get(shape);
    control?.set('place', place);
    object?.set('place', drawings);
    if (control || object || shape === undefined) place++;
    if (object || shape === undefined) drawings++;
  }
}

const placesOfStandIns = new WeakMap<XmlElement, number>();
const objectStandIns = new WeakSet<XmlElement>();
/** The drawings of a sheet with those that stand for its objects and its controls, the lowest first. */
export function withStandIns(drawings: readonly XmlElement[], standIns: readonly XmlElement[]): XmlElement[] {
  const all = [...drawings];
  const placeOf = (one: XmlElement): number => placesOfStandIns.get(one) ?? Number.POSITIVE_INFINITY;
  // Those that lie above all have no difference, and stay in their order.
  const ordered = standIns.toSorted((one, other) => placeOf(one) - placeOf(other) || 0);
  // The controls count the objects, too.
  for (const isObject of [true, false])
    for (const standIn of ordered)
      if (objectStandIns.has(standIn) === isObject) all.splice(Math.min(placeOf(standIn), all.length), 0, standIn);
  return all;
}

function shownShape(standIn: XmlElement | undefined): XmlElement | undefined {
  if (!standIn) return undefined;
  const about = standIn.find('xdr:nvSpPr', 'xdr:cNvPr');
  const visible = new XmlElement('xdr:cNvPr', { id: about?.get('id'), name: about?.get('name') });
  const shape = new XmlElement('xdr:sp');
  shape.children = [
    xml('xdr:nvSpPr', {}, visible, new XmlElement('xdr:cNvSpPr')),
    ...standIn.children.filter(({ name }) => name !== 'xdr:nvSpPr'),
  ];
  return xml('shape', {}, shape);
}

/** Some files have the text of a control in the older language alone. */
function withOlderText(shown: XmlElement | undefined, older: XmlElement | undefined): XmlElement | undefined {
  if (!shown) return older && olderLooks(older);
  const text = shown.peek('xdr:sp', 'xdr:txBody') ? undefined : older && olderText(older);
  if (text) shown.child('xdr:sp')!.add(text);
  return shown;
}

export const shapeOf = (object: XmlElement): string => shapeId(Number(object.get('shapeId')));
const isTrue = (text: string | undefined): boolean => text === '1' || text === 'true';

/** How the place of a control or an object follows its cells. */
export const behaviourOf = (anchor: XmlElement): string =>
  isTrue(anchor.get('sizeWithCells')) ? 'twoCell' : isTrue(anchor.get('moveWithCells')) ? 'oneCell' : 'absolute';

/** The child with what a file says of a control or an object in the sheet itself, which older programs can't read. */
export const settingsNames: Readonly<Record<string, string | undefined>> = {
  control: 'controlPr',
  oleObject: 'objectPr',
};
export const settingsIn = (object: XmlElement): XmlElement | undefined =>
  object.child(settingsNames[object.name] ?? '');

/** Leaves some shapes out, wherever in a group they stand, and groups that hold no others. */
const withoutShapes = (shapes: readonly XmlElement[], gone: ReadonlyMap<string, unknown>): XmlElement[] =>
  shapes.filter((shape) => {
    if (gone.has(idOf(shape))) return false;
    if (shape.name !== 'v:group') return true;
    const left = withoutShapes(shape.children, gone);
    const isWhole = left.length === shape.children.length;
    shape.children = left;
    return isWhole || left.some(({ name }) => name.startsWith('v:'));
  });

/**
 * Brings the form controls of a sheet together under its root, and what is left of its shapes in the older language, as
 * text. Controls of other programs are objects of these: their pictures show them, and without one they stay as they are.
 */
export function gatherObjects(links: SourceLinks, root: XmlElement, sizes: SheetSizes): void {
  const anchors = links.open(root.child('drawing')?.get('r:id') ?? '')?.readRoot()?.children ?? [];
  const standIns = findStandIns(anchors);
  const legacy = root.child('legacyDrawing');
  const part = legacy && links.open(legacy.get('r:id') ?? '');
  const shapes = part?.readRoot();
  const allShapes = shapes ? shapesIn(shapes) : [];
  const olderShapes = new Map(allShapes.map(({ shape }) => [idOf(shape), shape]));
  const grouped = placesInGroups(allShapes, sizes);
  const taken = new Map<string, XmlElement>();
  const list = new XmlElement('formControls');
  const controls = root.child('controls')?.children ?? [];
  const others = controls.filter((control) => {
    const values = links.open(control.get('r:id') ?? '')?.readRoot();
    if (values?.name !== 'x14:formControlPr') return true;
    const shape = shapeOf(control);
    const settings = settingsIn(control);
    const anchor = settings?.child('anchor');
    const record = new XmlElement('control', { name: control.get('name') });
    record.attributes.push(...(settings?.attributes ?? []), ...values.attributes);
    record.children.push(...values.children);
    const ends = (['from', 'to'] as const).flatMap(
      (end) => renamed(anchor?.child(end) ?? anchor?.child(`xdr:${end}`), `xdr:${end}`) ?? [],
    );
    const older = olderShapes.get(shape);
    if (older) addAlignment(record, older);
    // The older language alone may tell the place.
    if (ends.length === 0) ends.push(...(grouped(shape)?.children ?? (older ? olderPlace(older) : [])));
    record.add(xml('anchor', { editAs: anchor ? behaviourOf(anchor) : 'absolute' }, ends));
    const shown = withOlderText(shownShape(standIns.get(shape)), older);
    if (shown) record.add(shown);
    list.add(record);
    taken.set(shape, record);
    return false;
  });
  const shown = others.filter((control) => {
    const shape = olderShapes.get(shapeOf(control));
    const hasPicture = settingsIn(control)?.get('r:id') ?? shape?.child('v:imagedata');
    return hasPicture && !/visibility:\s*hidden/.test(shape?.get('style') ?? '');
  });
  if (shown.length > 0) root.obtain('oleObjects').children.push(...shown);
  const objects = root.child('oleObjects')?.children ?? [];
  for (const object of objects) {
    const place = settingsIn(object)?.child('anchor') ? undefined : grouped(shapeOf(object));
    if (place) object.add(place);
  }
  tellPlaces(anchors, taken, new Map(objects.map((object) => [shapeOf(object), object])));
  root.children = root.children.filter(({ name }) => name !== 'controls');
  const hidden = others.filter((control) => !shown.includes(control));
  if (hidden.length > 0) root.add(xml('controls', {}, hidden));
  const told = new Set(others.map(shapeOf));
  const rest = shapes?.children.filter((shape) => {
    const id = idOf(shape);
    const record = taken.has(id) || told.has(id) ? undefined : olderControl(shape);
    if (record) list.add(record);
    return !record;
  });
  if (list.children.length > 0) root.add(list);
  root.children = root.children.filter((child) => child !== legacy);
  if (!part || !shapes || !rest) return;
  shapes.children = withoutShapes(rest, taken);
  for (const object of objects) markObject(olderShapes.get(shapeOf(object)));
  const signatures = gatherSignatureLines(part.links, shapes);
  if (signatures) root.add(signatures);
  root.add(xml('legacyDrawing', {}, encodeSource(part.links, shapes)));
}

/** What a file says of a control in the sheet itself; the rest stands in its part. */
const sheetAttributes = new Set([
  ...['altText', 'autoFill', 'autoLine', 'autoPict', 'cf', 'dde', 'defaultSize', 'disabled', 'linkedCell'],
  ...['listFillRange', 'locked', 'macro', 'print', 'recalcAlways', 'uiObject'],
]);

const controlShape = '_x0000_t201';
const stateNumbers: Readonly<Record<string, number | undefined>> = { Checked: 1, Mixed: 2 };

function legacyShape(record: XmlElement, id: string, anchor: XmlElement): XmlElement {
  const kind = record.get('objectType') ?? 'Button';
  const data = xml('x:ClientData', { ObjectType: olderKinds[kind] ?? kind }, olderBehaviour(anchor.get('editAs')));
  const add = (name: string, value: string | number | undefined): void => {
    if (value !== undefined) data.add(xml(name, {}, String(value)));
  };
  add('x:Anchor', anchorNumbers(anchor).join(', '));
  if (record.get('print') === '0') add('x:PrintObject', 'False');
  add('x:FmlaMacro', record.get('macro'));
  for (const way of ['HAlign', 'VAlign'])
    add(
      `x:Text${way}`,
      record.get(`text${way}`)?.replace(/^./, (first) => first.toUpperCase()),
    );
  add('x:Checked', stateNumbers[record.get('checked') ?? '']);
  add('x:FmlaLink', record.get('fmlaLink'));
  for (const name of ['val', 'min', 'max', 'inc', 'page', 'dx']) {
    add(`x:${name[0]!.toUpperCase()}${name.slice(1)}`, record.get(name));
  }
  add('x:FmlaRange', record.get('fmlaRange'));
  add('x:Sel', record.get('sel'));
  const selection = record.get('seltype');
  add('x:SelType', Object.entries(olderSelections).find(([, own]) => own === selection)?.[0]);
  add('x:MultiSel', record.get('multiSel'));
  add('x:DropLines', record.get('dropLines'));
  for (const name of ['firstButton', 'horiz', 'disabled'])
    if (record.get(name) === '1') add(`x:${name[0]!.toUpperCase()}${name.slice(1)}`, '');
  const shown = record.find('shape', 'xdr:sp');
  const color = shown?.find('xdr:spPr', 'a:solidFill', 'a:srgbClr')?.get('val');
  return xml(
    'v:shape',
    {
      id,
      type: `#${controlShape}`,
      style: 'position:absolute;z-index:1;mso-wrap-style:tight',
      ...(color ? { fillcolor: `#${color}` } : { filled: 'f' }),
      stroked: 'f',
      'o:insetmode': 'auto',
    },
    xml('v:textbox', { style: 'mso-direction-alt:auto', 'o:singleclick': 'f' }, olderLines(shown?.child('xdr:txBody'))),
    data,
  );
}

/** What the older language tells of an object that is new: programs look for its picture there. */
function shapeOfObject(object: XmlElement, file: string, number: number): XmlElement {
  const anchor = renamed(settingsIn(object)?.child('anchor'), 'anchor')!;
  anchor.children = anchor.children.flatMap((end) => renamed(end, `xdr:${end.name}`) ?? []);
  const data = xml(
    'x:ClientData',
    { ObjectType: 'Pict' },
    xml('x:Anchor', {}, anchorNumbers(anchor).join(', ')),
    xml('x:CF', {}, 'Pict'),
    new XmlElement('x:AutoPict'),
  );
  const picture = new XmlElement('v:imagedata', { picture: file });
  const style = 'position:absolute;z-index:1';
  const type = object.name === 'control' ? controlShape : '_x0000_t75';
  return xml('v:shape', { id: shapeId(number), type: `#${type}`, style }, picture, data);
}

/** The list of drawings tells what lies beneath an object. */
function addObjectStandIn({ standIns }: ControlParts, object: XmlElement, place: number): void {
  const shape = Number(object.get('shapeId'));
  const anchor = settingsIn(object)?.child('anchor');
  if (!anchor || !shape) return;
  const ends = ['from', 'to'].flatMap(
    (end) => renamed(anchor.child(end) ?? anchor.child(`xdr:${end}`), `xdr:${end}`) ?? [],
  );
  const drawing = standIn(object, shape, `Object ${shape}`, xml('anchor', { editAs: behaviourOf(anchor) }, ends));
  placesOfStandIns.set(drawing, place);
  objectStandIns.add(drawing);
  standIns.push(drawing);
}

/** Adds what objects need besides their elements in the sheet. Other shapes of the older language have the numbers in `taken`. */
export function spreadObjects(parts: ControlParts, objects: readonly XmlElement[], taken: Iterable<number> = []): void {
  let number = freeShape([...taken, ...parts.shapes.map(numberOf)]);
  for (const object of objects) {
    // One that has lost its data is a picture.
    if (!settingsNames[object.name]) parts.standIns.push(object);
    else {
      const picture = takePicture(object);
      const place = takeAttribute(object, 'place');
      if (picture) {
        if (object.name === 'control' && parts.shapes.length === 0) parts.shapes.push(controlShapeType());
        object.set('shapeId', number);
        parts.shapes.push(shapeOfObject(object, picture, number++));
      }
      if (place !== undefined) addObjectStandIn(parts, object, Number(place));
      (object.name === 'control' ? parts.controls : parts.objects).push(object);
    }
  }
}

const controlShapeType = (): XmlElement =>
  xml(
    'v:shapetype',
    { id: controlShape, coordsize: '21600,21600', 'o:spt': 201, path: 'm,l,21600r21600,l21600,xe' },
    xml('v:stroke', { joinstyle: 'miter' }),
    xml('v:path', { shadowok: 'f', 'o:extrusionok': 'f', strokeok: 'f', fillok: 'f', 'o:connecttype': 'rect' }),
    xml('o:lock', { 'v:ext': 'edit', shapetype: 't' }),
  );

export interface ControlParts {
  /** The elements of the sheet. */
  controls: XmlElement[];
  /** Objects of other programs. */
  objects: XmlElement[];
  /** Shapes of the older language. */
  shapes: XmlElement[];
  /** The drawings that stand for them. */
  standIns: XmlElement[];
}

/** Gives each control the number that its file had for it, unless another shape has that. */
function numbersOf(records: readonly XmlElement[], others: ReadonlySet<number>): number[] {
  const taken = new Set(others);
  const own = records.map((record) => {
    const id = Number(record.find('shape', 'xdr:sp', 'xdr:nvSpPr', 'xdr:cNvPr')?.get('id'));
    if (!(id >= firstShape) || taken.has(id)) return null;
    taken.add(id);
    return id;
  });
  let next = freeShape(taken);
  return own.map((id) => id ?? next++);
}

/** What happens to a control with its cells, as sheets say it. */
const behaviours: Readonly<Record<string, Readonly<Record<string, number>> | undefined>> = {
  twoCell: { moveWithCells: 1, sizeWithCells: 1 },
  oneCell: { moveWithCells: 1 },
};

const formControls = new WeakSet<XmlElement>();
/** Whether a control in a sheet is one of the sheet's own, and none of another program. */
export const isFormControl = (control: XmlElement): boolean => formControls.has(control);

/** The way back: everything that a file needs for the controls. Other shapes of the older language have the numbers in `taken`. */
export function spreadControls(
  links: TargetLinks,
  records: readonly XmlElement[],
  taken: ReadonlySet<number> = new Set(),
): ControlParts {
  const parts: ControlParts = { controls: [], objects: [], shapes: [], standIns: [] };
  const numbers = numbersOf(records, taken);
  for (const [index, record] of records.entries()) {
    const anchor = record.child('anchor');
    if (!anchor?.child('xdr:from') || !anchor.child('xdr:to')) continue;
    const number = numbers[index]!;
    const id = shapeId(number);
    const values = new XmlElement('x14:formControlPr');
    const settings = new XmlElement('controlPr');
    for (let i = 0; i < record.attributes.length; i += 2) {
      const name = record.attributes[i]!;
      if (name !== 'name' && name !== 'place')
        (sheetAttributes.has(name) ? settings : values).set(name, record.attributes[i + 1]!);
    }
    values.children = record.all('x14:itemLst');
    const ends = ['from', 'to'].flatMap((end) => renamed(anchor.child(`xdr:${end}`), end) ?? []);
    settings.add(xml('anchor', behaviours[anchor.get('editAs') ?? 'twoCell'], ends));
    const name = record.get('name');
    const relation = links.add(Types.controlProperties, () => values);
    const control = xml('control', { shapeId: number, 'r:id': relation, name }, settings);
    formControls.add(control);
    parts.controls.push(control);
    if (parts.shapes.length === 0) parts.shapes.push(controlShapeType());
    parts.shapes.push(legacyShape(record, id, anchor));
    const drawing = standIn(record, number, name ?? `Control ${index + 1}`, anchor);
    const place = record.get('place');
    if (place !== undefined) placesOfStandIns.set(drawing, Number(place));
    parts.standIns.push(drawing);
  }
  return parts;
}

function standIn(record: XmlElement, number: number, name: string, anchor: XmlElement): XmlElement {
  const link = xml('a14:compatExt', { spid: shapeId(number) });
  const extension = xml('a:extLst', {}, xml('a:ext', { uri: '{63B3BB69-23CF-44E3-9099-C40C66FF867C}' }, link));
  const about = xml(
    'xdr:nvSpPr',
    {},
    xml('xdr:cNvPr', { id: number, name, hidden: 1 }, extension),
    new XmlElement('xdr:cNvSpPr'),
  );
  const looks = record.find('shape', 'xdr:sp')?.children.filter((child) => child.name !== 'xdr:nvSpPr');
  const shape = xml('xdr:sp', { macro: '', textlink: '' }, about, looks ?? [new XmlElement('xdr:spPr')]);
  const place = xml(
    'xdr:twoCellAnchor',
    { editAs: anchor.get('editAs') },
    anchor.child('xdr:from'),
    anchor.child('xdr:to'),
    shape,
    new XmlElement('xdr:clientData'),
  );
  return xml('mc:AlternateContent', {}, xml('mc:Choice', { Requires: 'a14' }, place));
}
