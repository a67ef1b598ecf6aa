/*
 * Converts slide frames that embed an object between XML and binary. Encoding looks for a picture
 * of the object, inside it or among the older drawings. With one, it writes an Ole item that holds
 * the object's info, its XML without the looks of the picture, and a drawing record with those
 * looks and the frame's place; without one, the frame is written like any other. Decoding joins
 * the pieces again, or makes a new object where no XML was kept. A separate field keeps objects
 * that have no picture.
 */
import {
  GraphicObjectType,
  graphicFrameLocks,
  OleObjectChild,
} from '#pravik/common/base/codes/binary/presentationBinary.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { type Field, group, placesOf } from '../binary/List.ts';
import { Record } from '../binary/Record.ts';
import { encodeWhole } from '../binary/rest.ts';
import { type Body, type Encoder, inPart, type SourceLinks, type TargetLinks } from '../binary/state.ts';
import { pictureOf } from '../drawingml/fills.ts';
import { nonVisual } from '../drawingml/nonVisual.ts';
import { findOlderPicture } from '../drawingml/olderPictures.ts';
import { type ReadObject, readOleInfo, renamed, writeOleInfo } from '../drawingml/oleInfo.ts';
import { shapeProperties, shapeStyle } from '../drawingml/shapeProperties.ts';
import { keptElements, readSource } from '../package/source.ts';
import { onOff } from '../xml/scalars.ts';
import { XmlElement, xml } from '../xml/XmlElement.ts';

const name = 'p:oleObj';
const picture = 'p:pic';
const frame = 'p:graphicFrame';
const alternatives = 'mc:AlternateContent';
const oleAddress = 'http://schemas.openxmlformats.org/presentationml/2006/ole';

const source = keptElements(OleObjectChild.Source, name, alternatives);
/** What the frame of an object and the picture in it say of a drawing. */
const looks = ['p:blipFill', 'p:spPr', 'p:style'] as const;
const record = new Record(null, [
  ...placesOf('p:nvGraphicFramePr', ...looks),
  nonVisual(0, {
    holder: 'p:nvGraphicFramePr',
    properties: 'p:cNvPr',
    locks: 'p:cNvGraphicFramePr',
    lockFlags: 'a:graphicFrameLocks',
    flags: graphicFrameLocks,
    onSlide: 'p:nvPr',
  }),
  pictureOf(looks[0], 1),
  group(looks[1], 2, shapeProperties),
  group(looks[2], 3, shapeStyle),
]);

/** The object with what stands in its place for older programs, whose picture of it lies in a part of its own. */
function withOlderForm(object: XmlElement, older: XmlElement): XmlElement {
  // Only the choices are taken over: the old fallback gives way to the object as it stands now, so
  // the object is not there twice.
  const choices = older.children.filter((choice) => choice.name === 'mc:Choice');
  return xml(alternatives, {}, choices, xml('mc:Fallback', {}, object));
}

/** An object without a picture is nothing that anybody could see: its frame keeps it as it is. */
export function unseenObject(type: number): Field {
  const kept = keptElements(type, name, alternatives);
  return {
    ...kept,
    elements: [name],
    encode(out, framing, from) {
      kept.encode(out, framing, from.alternatives ? withOlderForm(from, from.alternatives) : from);
      from.alternatives = undefined;
    },
    decode(input, item, length, into) {
      const holder = new XmlElement(name);
      kept.decode(input, item, length, holder);
      const [element] = holder.children;
      // Both forms end as a p:oleObj child: a kept alternative hangs on an empty one as its
      // instead. Nothing is added when nothing was kept.
      if (element?.name === name) into.add(element);
      else if (element) into.add(new XmlElement(name)).instead = element;
    },
  };
}

/** The place of a frame, as drawings of other kinds have it. */
function placedLooks(shown: XmlElement, place: XmlElement | undefined): XmlElement[] {
  return looks.flatMap((look) => {
    const own = shown.child(look);
    if (look !== 'p:spPr') return own ?? [];
    const properties = new XmlElement(look);
    properties.attributes.push(...(own?.attributes ?? []));
    // The place comes from the frame, and the picture's own a:xfrm is dropped below even when the
    // frame has none. A picture without p:spPr still gets one, to carry the place.
    if (place) properties.add(xml('a:xfrm', {}, place.children)).attributes.push(...place.attributes);
    properties.children.push(...(own?.children ?? []).filter((child) => child.name !== 'a:xfrm'));
    return properties;
  });
}

function encodeObject(out: Encoder, from: XmlElement, object: XmlElement): boolean {
  const own = object.child(picture);
  const older = own ? undefined : findOlderPicture(out, 'p', object.get('spid'));
  const shown = own ?? older?.picture;
  // Must come before the item is opened: false makes the caller write the frame the usual way,
  // which works only while nothing has been written.
  if (!shown) return false;
  const mark = items.open(out.memory, GraphicObjectType.Ole);
  writeOleInfo(out, {
    program: object.get('progId'),
    isIcon: onOff.encode(object.get('showAsIcon') ?? '0') === 1,
    id: object.get('r:id'),
  });
  const rest = new XmlElement(name);
  rest.attributes.push(...object.attributes);
  rest.children = object.children.filter((child) => child !== own);
  // What the looks do not cover, such as p:nvPicPr, stays with the source in a p:pic of its own,
  // and decoding sets the looks back in behind its first child. An older picture leaves no p:pic
  // here.
  const others = own?.children.filter((child) => !(looks as readonly string[]).includes(child.name));
  if (others) rest.add(xml(picture, {}, others));
  source.encode(out, items, object.alternatives ? withOlderForm(rest, object.alternatives) : rest);
  object.alternatives = undefined;
  const whole = new XmlElement(frame);
  whole.attributes.push(...from.attributes);
  // The source stands for a:graphic, and p:xfrm moves into p:spPr as a:xfrm.
  const elsewhere = from.children.filter((child) => child.name !== 'a:graphic' && child.name !== 'p:xfrm');
  whole.children = [...elsewhere, ...placedLooks(shown, from.child('p:xfrm'))];
  // The relationship ids of an older picture count in the part it was found in, so its looks are
  // written with the links of that part.
  inPart<SourceLinks, void>(out, older?.links ?? out.part, () => encodeWhole(out, record, whole));
  closeItem(out.memory, mark);
  return true;
}

/** The object as a file has it, without what shows it. */
function newObject(
  links: TargetLinks,
  { program, isIcon, part }: ReadObject,
  size: XmlElement | undefined,
): XmlElement {
  const attributes = {
    name: program ?? 'Object',
    showAsIcon: isIcon ? 1 : undefined,
    'r:id': part && links.kept(part),
    imgW: size?.get('cx'),
    imgH: size?.get('cy'),
    progId: program,
  };
  return xml(name, attributes, xml('p:embed'));
}

/** A frame that shows an embedded object, among those of all kinds. */
export const frameWithObject = (body: Body): Field => {
  const usual = group(frame, GraphicObjectType.GraphicFrame, body);
  return {
    items: [GraphicObjectType.GraphicFrame, GraphicObjectType.Ole],
    elements: [frame],
    encode(out, framing, from) {
      const object = from.alternatives ? undefined : from.peek('a:graphic', 'a:graphicData', name);
      if (!object || !encodeObject(out, from, object)) usual.encode(out, framing, from);
    },
    decode(input, type, length, into) {
      if (type === GraphicObjectType.GraphicFrame) {
        usual.decode(input, type, length, into);
        return;
      }
      const { stream } = input;
      const start = stream.cur;
      let info: ReadObject | undefined;
      let text = '';
      items.read(stream, length, (item, size) => {
        if (item === OleObjectChild.Info) info = readOleInfo(input, size);
        else if (item === OleObjectChild.Source) text = stream.GetString2LE(size);
      });
      // The same bytes are read twice: the first pass fetches the info and the source, which
      // renamed needs together, and the second lets the record read the looks and the frame's
      // properties.
      stream.Seek2(start);
      const whole = new XmlElement(frame);
      record.decode(input, length, whole);
      const shown = looks.flatMap((look) => whole.child(look) ?? []);
      const place = whole.find('p:spPr', 'a:xfrm');
      const kept = text && info ? readSource(input.part, renamed(text, info)) : undefined;
      const older = kept?.name === alternatives ? kept : undefined;
      // With alternatives, the object is the one inside their fallback, so the picture added to it
      // below also reaches older, which is what gets written.
      const object =
        (older ? older.find('mc:Fallback', name) : kept) ??
        newObject(
          input.part,
          info ?? { program: undefined, isIcon: false, name: undefined, part: undefined },
          place?.child('a:ext'),
        );
      const about = xml('p:nvPicPr', {}, xml('p:cNvPr', { id: 0, name: '' }), xml('p:cNvPicPr'), xml('p:nvPr'));
      const pic = object.child(picture) ?? object.add(xml(picture, {}, about));
      // Index 1 is right behind p:nvPicPr: a picture that holds this alone becomes p:nvPicPr,
      // p:blipFill, p:spPr, p:style.
      pic.children.splice(1, 0, ...shown);
      const data = xml('a:graphicData', { uri: oleAddress }, older ?? object);
      const result = into.add(new XmlElement(frame));
      result.attributes.push(...whole.attributes);
      // The first child that is no look is taken for p:nvGraphicFramePr. In the result p:xfrm and
      // a:graphic follow it, and the rest comes last.
      const [properties, ...others] = whole.children.filter((child) => !shown.includes(child));
      const xfrm = xml('p:xfrm', {}, place?.children);
      xfrm.attributes.push(...(place?.attributes ?? []));
      result.children = [properties!, xfrm, xml('a:graphic', {}, data), ...others];
    },
  };
};
