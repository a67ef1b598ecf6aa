/*
 * Carries objects embedded in a run between the `w:object` element and a record that holds two
 * things: a drawing that shows the object, and the source text of the element for what the drawing
 * can't tell. Decoding restores the element from the text, then brings it up to date from the
 * drawing, which may have another picture, size or place by now. Without a usable text, or without
 * its picture, an element is built from the drawing. The same bytes of the drawing are read
 * several times, so the helpers and `decode` have to keep the stream position in order.
 */
import { c_oSerRunType } from '#pravik/common/base/codes/binary/documentBinary.ts';
import { c_oSerImageType2, drawing_Anchor, drawing_Inline } from '#pravik/common/base/codes/binary/documentDrawings.ts';
import { GraphicObjectType, OleObjectChild } from '#pravik/common/base/codes/binary/presentationBinary.ts';
import { closeItem, items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import type { Field } from '../../binary/List.ts';
import { type Decoder, inPart, type TargetLinks } from '../../binary/state.ts';
import { type ReadObject, readOleInfo, renamed } from '../../drawingml/oleInfo.ts';
import { encodeSource, readSource } from '../../package/source.ts';
import { XmlElement, xml } from '../../xml/XmlElement.ts';
import { styleOfPlace, vmlToDrawings, wrapOfPlace } from '../vml.ts';
import { decodePlace, drawingPlace, encodePlace } from './drawings.ts';

const name = 'o:OLEObject';

/** The record of the object, in those of the drawing that shows it. */
function readInfo(input: Decoder, length: number): ReadObject | undefined {
  // Looks for the one record and ignores the rest of the drawing. The result stays undefined where
  // the drawing has no such data, and callers treat that as an object without new information.
  const { stream } = input;
  const start = stream.cur;
  let info: ReadObject | undefined;
  const inner = (size: number, take: (item: number, length: number) => void): void => items.read(stream, size, take);
  properties.read(stream, length, (item, size) => {
    if (item !== c_oSerImageType2.PptxData) return;
    // The two outer levels are opened whatever their types are; the type is checked only at the
    // third, where it must be `Ole`.
    inner(size, (_outer, whole) =>
      inner(whole, (_inner, rest) =>
        inner(rest, (type, own) => {
          if (type !== GraphicObjectType.Ole) return;
          inner(own, (child, last) => {
            if (child === OleObjectChild.Info) info = readOleInfo(input, last);
          });
        }),
      ),
    );
  });
  // Back to the start, because the next helper reads the same drawing again from its first byte.
  stream.Seek2(start);
  return info;
}

/** Where the object stands now. */
function readPlace(input: Decoder, length: number): XmlElement {
  const { stream } = input;
  const start = stream.cur;
  // A drawing without a type item counts as inline.
  let kind: number = drawing_Inline;
  properties.read(stream, length, (item) => {
    if (item === c_oSerImageType2.Type) kind = stream.GetUChar();
  });
  stream.Seek2(start);
  // The kind has to be known before the element is made, as it decides the name. That is why the
  // properties are read twice: once for the type, once for the place itself.
  const place = new XmlElement(kind === drawing_Anchor ? 'wp:anchor' : 'wp:inline');
  drawingPlace.decode(input, length, place);
  stream.Seek2(start);
  return place;
}

/** The name of the picture that the drawing shows now. Its relationships are not made yet. */
function readPicture(input: Decoder, length: number): string | undefined {
  const { stream, part } = input;
  const start = stream.cur;
  let shown: string | undefined;
  const links: TargetLinks = Object.create(part, {
    picture: {
      value: (name: string) => {
        shown ??= name;
        return ['r:embed', ''];
      },
    },
  });
  inPart(input, links, () => decodePlace(input, length));
  stream.Seek2(start);
  return shown;
}

/**
 * Pictures are compared without folder and extension: `media/image1.emf` and `media/image1.png`
 * both give `image1`, so the same picture in another format counts as unchanged.
 */
const stem = (path: string): string => path.slice(path.lastIndexOf('/') + 1).replace(/\.\w+$/, '');

/** The text of a kept object; it has no picture any more where another one has taken its place. */
const withPicture = (source: string, shown: string | undefined): string =>
  source.replace(/<v:imagedata\b[^>]*? r:id="([^"]*)"[^>]*\/>/, (whole, kept: string) =>
    shown === undefined || stem(kept) === stem(shown) ? whole : '<v:imagedata o:title=""/>',
  );

/**
 * The first picture among the shapes directly in the object, or undefined where no shape has one.
 */
const pictureOf = (object: XmlElement): XmlElement | undefined =>
  object.children.flatMap((shape) => shape.child('v:imagedata') ?? [])[0];

/** Gives the shape of a kept object its new size and place, if it has any. */
function follow(object: XmlElement, place: XmlElement): void {
  // The former place is worked out from the kept shape itself, so that old and new can be compared
  // in the same terms.
  const [before] = vmlToDrawings(object);
  const shape = object.children.find(({ name: kind }) => kind === 'v:shape' || kind === 'v:rect');
  if (!before || !shape) return;
  const style = styleOfPlace(place);
  const wrap = wrapOfPlace(place);
  // An object that was not moved or resized keeps its style exactly as it was written. Of the
  // wrapping, only the type is compared.
  if (style === styleOfPlace(before) && wrap?.get('type') === wrapOfPlace(before)?.get('type')) return;
  shape.set('style', style);
  shape.children = [...shape.children.filter((child) => child.name !== 'w10:wrap'), ...(wrap ? [wrap] : [])];
}

/** The object as a file has it: the older language of drawings is the only one that knows any. */
function newObject(input: Decoder, length: number, info: ReadObject | undefined): XmlElement | undefined {
  // Without a place or a picture in it there is nothing to show, and no object is made.
  const place = decodePlace(input, length);
  const shown = place?.find('a:graphic', 'a:graphicData', 'pic:pic', 'pic:blipFill', 'a:blip');
  if (!place || !shown) return undefined;
  const number = place.find('wp:docPr')?.get('id') ?? '1';
  // The shape and the `ShapeID` of the object must share this id, since that ties them together. A
  // drawing with number 7 gives `_x0000_o7`, and the object id `_7`.
  const id = `_x0000_o${number}`;
  const data = xml('v:imagedata', { 'r:id': shown.get('r:embed') ?? shown.get('r:link'), 'o:title': '' });
  const shape = xml('v:shape', { id, style: styleOfPlace(place) }, data, wrapOfPlace(place));
  // Where the embedded data is not known or not kept, the object element is left out below and
  // only its picture remains.
  const part = info?.part && input.part.kept(info.part);
  const object = xml(name, {
    Type: 'Embed',
    ProgID: info?.program,
    ShapeID: id,
    DrawAspect: info?.isIcon ? 'Icon' : 'Content',
    ObjectID: `_${number}`,
    'r:id': part,
  });
  return xml('w:object', {}, shape, part ? object : undefined);
}

/** Embedded objects in runs. */
export const embeddedObjects: Field = {
  items: [c_oSerRunType.Object],
  elements: ['w:object'],
  encode(out, framing, from) {
    const opened = framing.open(out.memory, c_oSerRunType.Object);
    const [place] = vmlToDrawings(from);
    const object = from.child(name);
    const data = place?.find('a:graphic', 'a:graphicData');
    // The picture is wrapped in an element with the attributes of the object, so that the drawing
    // record tells of the object too. It is a new element: `from` is still needed unchanged for
    // the source text.
    if (data && object && data.child('pic:pic')) {
      const whole = new XmlElement(name);
      whole.attributes.push(...object.attributes);
      whole.children = data.children;
      data.children = [whole];
    }
    if (place) encodePlace(out, c_oSerRunType.pptxDrawing, place);
    // What no record tells, such as the picture in the form that its program wants.
    items.text(out.memory, c_oSerRunType.Content, encodeSource(out.part, from));
    closeItem(out.memory, opened);
  },
  decode(input, _item, length, into) {
    const { stream } = input;
    let text = '';
    let drawing: { readonly start: number; readonly size: number } | undefined;
    items.read(stream, length, (part, size) => {
      if (part === c_oSerRunType.Content) text = stream.GetString2LE(size);
      else if (part === c_oSerRunType.pptxDrawing) drawing = { start: stream.cur, size };
    });
    // The drawing stands before the text in the record, but the text is needed first. So the items
    // are only located here, and the work starts when both are known.
    const end = stream.cur;
    let info: ReadObject | undefined;
    if (drawing) {
      stream.Seek2(drawing.start);
      info = readInfo(input, drawing.size);
      text &&= withPicture(text, readPicture(input, drawing.size));
    }
    const source = text ? readSource(input.part, info ? renamed(text, info) : text, input.prefixes) : undefined;
    if (source && drawing) follow(source, readPlace(input, drawing.size));
    // What came from another document has left its pictures there, but for the one that is seen; and that may be new.
    const lost = source && pictureOf(source);
    // `withPicture` leaves a picture element without `r:id` when another picture has taken its
    // place, and this is how that is noticed. An object that has no picture element at all is not
    // lost.
    const isLost = lost !== undefined && lost.get('r:id') === undefined;
    const made = drawing && (!source || isLost) ? newObject(input, drawing.size, info) : undefined;
    const id = isLost && made ? pictureOf(made)?.get('r:id') : undefined;
    // Only the reference is taken from the new object; the rest of the kept one stays.
    if (id) lost!.set('r:id', id);
    const object = source ?? made;
    // The readers above have moved the position about. Whoever reads on expects it behind this
    // record.
    stream.Seek2(end);
    if (object) into.add(object);
  },
};
