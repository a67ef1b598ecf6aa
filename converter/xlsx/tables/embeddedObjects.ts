/*
 * Turns an object or control of a sheet into the binary record of a drawing and back. For writing,
 * a temporary anchor is put together from the settings of the element or from its older shape;
 * `record` encodes it, and the element itself follows as source text. Reading gathers the same
 * anchor first, then restores the source with its new place, or without one leaves a bare picture
 * or makes a new element. Until that is decided the picture is known by its file name, and a
 * relationship is asked for only where one is used.
 */
import {
  GraphicObjectType,
  OleObjectChild,
  pictureLocks,
} from '#pravik/common/base/codes/binary/presentationBinary.ts';
import { c_oSer_DrawingType as T } from '#pravik/common/base/codes/binary/spreadsheetDrawings.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { type Field, group, List, placeOf } from '../../binary/List.ts';
import { Record } from '../../binary/Record.ts';
import { encodeWhole } from '../../binary/rest.ts';
import { inPart, type SourceLinks, type TargetLinks } from '../../binary/state.ts';
import { pictureOf } from '../../drawingml/fills.ts';
import { nonVisual } from '../../drawingml/nonVisual.ts';
import { findOlderPicture } from '../../drawingml/olderPictures.ts';
import { type ReadObject, readOleInfo, renamed, writeOleInfo } from '../../drawingml/oleInfo.ts';
import { shapeProperties, shapeStyle } from '../../drawingml/shapeProperties.ts';
import { drawingIn } from '../../drawingml/shapeTree.ts';
import { encodeSource, readSource } from '../../package/source.ts';
import { XmlElement, xml } from '../../xml/XmlElement.ts';
import { placeInGroup } from '../groupedObjects.ts';
import { olderPlace, shapeId, takeAttribute } from '../legacyDrawing.ts';
import { behaviourOf, settingsIn, settingsNames } from '../objects.ts';
import { clientData, places } from './drawings.ts';

// Objects and controls of other programs on sheets. A file names them in the sheet, with their place and the picture that
// shows them; the record is that of a drawing.

const name = 'oleObject';
const shownPicture = 'xdr:pic';

const picture = new Record(null, [
  placeOf('xdr:nvPicPr'),
  nonVisual(0, {
    holder: 'xdr:nvPicPr',
    properties: 'xdr:cNvPr',
    locks: 'xdr:cNvPicPr',
    lockFlags: 'a:picLocks',
    flags: pictureLocks,
  }),
  pictureOf('xdr:blipFill', 1),
  group('xdr:spPr', 2, shapeProperties),
  group('xdr:style', 3, shapeStyle),
]);

/**
 * The settings of a sheet give no more than the relationship id of the picture, while `picture`
 * encodes a whole element. This builds the least one around the id: a rectangle that the image
 * fills.
 */
const pictureNamed = (id: string): XmlElement =>
  xml(
    shownPicture,
    {},
    xml('xdr:nvPicPr', {}, new XmlElement('xdr:cNvPr', { id: 0, name: '' }), new XmlElement('xdr:cNvPicPr')),
    xml('xdr:blipFill', {}, xml('a:blip', { 'r:embed': id }), xml('a:stretch', {}, new XmlElement('a:fillRect'))),
    xml('xdr:spPr', {}, xml('a:prstGeom', { prst: 'rect' }, new XmlElement('a:avLst'))),
  );

/** What an object is, with its picture. */
const object: Field = {
  items: [GraphicObjectType.Ole],
  elements: Object.keys(settingsNames),
  encode(out, framing, from) {
    const mark = framing.open(out.memory, GraphicObjectType.Ole);
    writeOleInfo(out, {
      program: from.get('progId'),
      isIcon: from.get('dvAspect') === 'DVASPECT_ICON',
      // What a control is stays with its element.
      id: from.name === name ? from.get('r:id') : undefined,
    });
    const shown = from.child(shownPicture);
    if (shown) encodeWhole(out, picture, shown);
    else {
      // With no picture of its own, the object is shown by its older shape, found by the shapeId
      // that embeddedObject copied here. That picture is encoded with the links that came with it,
      // as its ids are not those of the current part.
      const older = findOlderPicture(out, 'xdr', shapeId(Number(from.get('shapeId'))));
      if (older) inPart<SourceLinks, void>(out, older.links, () => encodeWhole(out, picture, older.picture));
    }
    closeItem(out.memory, mark);
  },
  decode(input, _type, length, into) {
    const { stream } = input;
    const start = stream.cur;
    let info: ReadObject | undefined;
    // The item is read twice. This pass takes only the info, and the stream then goes back to the
    // start so that `picture` can decode the same bytes.
    items.read(stream, length, (item, size) => {
      if (item === OleObjectChild.Info) info = readOleInfo(input, size);
    });
    stream.Seek2(start);
    const shown = into.add(
      new XmlElement(name, {
        progId: info?.program,
        dvAspect: info?.isIcon ? 'DVASPECT_ICON' : undefined,
        name: info?.name,
        part: info?.part,
      }),
    );
    // Whether a file needs the picture is seen later: until then, its name stands for it.
    const names: TargetLinks = Object.assign(Object.create(input.part) as TargetLinks, {
      picture: (own: string) => ['r:embed', own] as const,
    });
    const drawn = shown.add(new XmlElement(shownPicture));
    inPart(input, names, () => picture.decode(input, length, drawn));
  },
};

const record = new List(items, [...places, drawingIn(T.pptxDrawing, new List(items, [object])), clientData]);
const ends = ['from', 'to'] as const;

/**
 * Writes the anchor of the settings from the place of a drawing. Attributes of the earlier anchor
 * stay as they were if they mean the same behaviour. Otherwise twoCell sets both flags, oneCell
 * only moveWithCells, and absolute neither.
 */
function writePlace(place: XmlElement, before: XmlElement | undefined): XmlElement {
  const anchor = new XmlElement('anchor');
  const editAs = place.get('editAs') ?? 'twoCell';
  if (before && behaviourOf(before) === editAs) anchor.attributes.push(...before.attributes);
  else {
    if (editAs !== 'absolute') anchor.set('moveWithCells', 1);
    if (editAs === 'twoCell') anchor.set('sizeWithCells', 1);
  }
  // An end keeps the name it had, with or without the prefix, and falls back to its old cells if
  // the new place has none.
  for (const end of ends) {
    const old = before?.child(end) ?? before?.child(`xdr:${end}`);
    const children = place.child(`xdr:${end}`)?.children ?? old?.children ?? [];
    anchor.add(new XmlElement(old?.name ?? end)).children = children;
  }
  return anchor;
}

/** What a sheet says of an object or a control: its picture and its place, which is the anchor of a drawing. */
export const settingsOf = (picture: string, place: XmlElement, kind = name): XmlElement => {
  const print = place.child('xdr:clientData')?.get('fPrintsWithSheet');
  return xml(settingsNames[kind]!, { defaultSize: 0, print, 'r:id': picture }, writePlace(place, undefined));
};

/**
 * An object: its place and its picture, and the element by which its program finds it again. One that no file had yet comes
 * back with the name of its picture, and one that has lost its data as that picture.
 */
export const embeddedObject = (item: number): Field => ({
  items: [item],
  elements: Object.keys(settingsNames),
  encode(out, framing, from) {
    const settings = settingsIn(from);
    const anchor = settings?.child('anchor');
    const place = new XmlElement('xdr:twoCellAnchor', { editAs: anchor ? behaviourOf(anchor) : 'twoCell' });
    for (const end of ends) {
      // Both spellings of the ends occur in settings, while `record` knows the prefixed one alone.
      const found = anchor?.child(end) ?? anchor?.child(`xdr:${end}`);
      if (found) place.add(new XmlElement(`xdr:${end}`)).children = found.children;
    }
    const shown = settings?.get('r:id');
    // The older shape is looked up only if the settings lack the anchor or the picture. Its place
    // is used just where there is no anchor, and a place kept for a grouped object goes before the
    // shape's own.
    const older = anchor && shown ? undefined : findOlderPicture(out, 'xdr', shapeId(Number(from.get('shapeId'))));
    const grouped = from.child(placeInGroup);
    // The file has it otherwise.
    if (grouped) from.children = from.children.filter((child) => child !== grouped);
    if (older && !anchor) place.children.push(...(grouped?.children ?? olderPlace(older.shape)));
    if (shown || older) {
      // The copy carries the attributes that `object` reads, such as progId and shapeId. If the
      // settings name no picture it stays without a child, and `object` finds the older one
      // itself.
      const drawn = place.add(new XmlElement(from.name));
      drawn.attributes.push(...from.attributes);
      if (shown) drawn.add(pictureNamed(shown));
    }
    const isPrinted = settings?.get('print') ?? older?.shape.find('x:ClientData', 'x:PrintObject')?.text;
    // Only a clear no is written: "0" and "False" match, while "1" or a missing value adds no
    // client data.
    if (/^(?:0|f)/i.test(isPrinted ?? '')) place.add(new XmlElement('xdr:clientData', { fPrintsWithSheet: 0 }));
    const beneath = takeAttribute(from, 'place');
    const mark = framing.open(out.memory, item);
    record.encode(out, place);
    // These two items stand beside those of `record` within the same frame; decode picks them out
    // by number before it hands the rest on.
    if (beneath !== undefined) items.long(out.memory, T.Place, Number(beneath));
    items.text(out.memory, T.Source, encodeSource(out.part, from));
    closeItem(out.memory, mark);
  },
  decode(input, _item, length, into) {
    const place = new XmlElement('xdr:twoCellAnchor');
    let text = '';
    let beneath: number | undefined;
    items.read(input.stream, length, (part, size) => {
      if (part === T.Source) text = input.stream.GetString2LE(size);
      else if (part === T.Place) beneath = input.stream.GetLong();
      else record.decodeItem(input, part, size, place);
    });
    const shown = place.child(name);
    const part = shown?.get('part');
    const source = text && readSource(input.part, renamed(text, { ...about(shown), part }));
    const drawn = shown?.child(shownPicture);
    const blip = drawn?.find('xdr:blipFill', 'a:blip');
    const file = blip?.get('r:embed');
    const settings = source ? settingsIn(source) : undefined;
    if (source) {
      const before = settings?.child('anchor');
      // The new anchor takes the position of the old one, so the order of the children stays.
      // Settings that have no anchor are left alone.
      if (settings && before)
        settings.children = settings.children.map((child) => (child === before ? writePlace(place, before) : child));
      // Older files tell the place among their shapes alone, where it may be another by now.
      else if (!settings && file) source.add(settingsOf(input.part.picture(file)[1], place, source.name));
      if (beneath !== undefined) source.set('place', beneath);
      into.add(source);
      return;
    }
    // From here on there is no source, so the picture is the least that is needed; without it
    // nothing is added.
    if (!drawn || !blip || !file) return;
    // `picture` gives a pair of attribute name and value, of which the second is the relationship
    // id.
    const id = input.part.picture(file)[1];
    const data = part && input.part.kept(part);
    if (!data) {
      // The blip held the file name up to now. The picture stays in the sheet as a drawing of its
      // own, so it needs the real id.
      blip.set('r:embed', id);
      const lost = into.add(new XmlElement('xdr:twoCellAnchor', { editAs: place.get('editAs') }));
      lost.children = [...place.children.filter((child) => child !== shown), drawn, new XmlElement('xdr:clientData')];
      return;
    }
    const { program, isIcon } = about(shown);
    // The id of the picture goes into the settings, its file name onto the element itself.
    into.add(
      xml(
        name,
        {
          progId: program,
          dvAspect: isIcon ? 'DVASPECT_ICON' : undefined,
          'r:id': data,
          picture: file,
          place: beneath,
        },
        settingsOf(id, place),
      ),
    );
  },
});

/**
 * Reads back what `object` has put on its element. It sets dvAspect for icons alone, so the
 * presence of the attribute is enough.
 */
const about = (shown: XmlElement | undefined): Omit<ReadObject, 'part'> => ({
  program: shown?.get('progId'),
  isIcon: shown?.get('dvAspect') !== undefined,
  name: shown?.get('name'),
});
