/*
 * Translates drawings in runs and in the page background between XML and binary records. On the
 * way in, places are taken from `w:drawing` or made from the older `w:pict` and `v:background`,
 * and `encodePlace` writes each one, together with the source text of its original where that may
 * be kept. On the way out, that source is looked for first: a whole original goes back as it was,
 * while a mere fallback is set beside the drawing that `decodePlace` rebuilds. What a drawing
 * shows passes through `graphic`, which also keeps contents it has no record for as text. The
 * encoder's map of shape types is shared by the whole document, so a later `w:pict` can use a type
 * defined in an earlier one.
 */
import { c_oSerBackgroundType, c_oSerRunType } from '#pravik/common/base/codes/binary/documentBinary.ts';
import {
  c_oSerDocPr,
  c_oSerEffectExtent,
  c_oSerExtent,
  c_oSerGraphicFramePr,
  c_oSerPoint2D,
  c_oSerPosHV,
  c_oSerSimplePos,
  c_oSerSizeRelHV,
  c_oSerWrapPolygon,
  drawing_Anchor,
  drawing_Inline,
  c_oKweRelativeFromH as H,
  c_oSerWrapSquare as Square,
  c_oSerImageType2 as T,
  c_oSerWrapThroughTight as Tight,
  c_oSerWrapTopBottom as TopBottom,
  c_oKweRelativeFromV as V,
  WRAP_TEXT_SIDE_BOTH_SIDES,
  WRAP_TEXT_SIDE_LARGEST,
  WRAP_TEXT_SIDE_LEFT,
  WRAP_TEXT_SIDE_RIGHT,
} from '#pravik/common/base/codes/binary/documentDrawings.ts';
import { closeItem, type Framing, items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, type Field, group, List, mark, placesOf } from '../../binary/List.ts';
import { ownField } from '../../binary/ownField.ts';
import { within } from '../../binary/Record.ts';
import { encodeWhole } from '../../binary/rest.ts';
import type { Decoder, Encoder } from '../../binary/state.ts';
import { documentDrawings } from '../../drawingml/documentShapes.ts';
import { groupOfCanvas, renamed } from '../../drawingml/lockedCanvas.ts';
import { hyperlink } from '../../drawingml/nonVisual.ts';
import { signatureShape, takeSignatureLine } from '../../drawingml/signatureLine.ts';
import { emu, percentage } from '../../drawingml/units.ts';
import { encodeSource, readSource } from '../../package/source.ts';
import { declareNamespaces, namespaces } from '../../xml/namespaces.ts';
import { choice, long, onOff, type Scalar, text, unsigned } from '../../xml/scalars.ts';
import { XmlElement, xml } from '../../xml/XmlElement.ts';
import type { DocumentEncoder } from '../state.ts';
import { usualShape } from '../strictShapes.ts';
import { styleOfPlace, vmlToDrawings, wrapOfPlace } from '../vml.ts';
import { followPicture } from './followPicture.ts';
import { xAligns, yAligns } from './paragraph.ts';

const relativeFromH = choice({
  character: H.Character,
  column: H.Column,
  insideMargin: H.InsideMargin,
  leftMargin: H.LeftMargin,
  margin: H.Margin,
  outsideMargin: H.OutsideMargin,
  page: H.Page,
  rightMargin: H.RightMargin,
});
const relativeFromV = choice({
  bottomMargin: V.BottomMargin,
  insideMargin: V.InsideMargin,
  line: V.Line,
  margin: V.Margin,
  outsideMargin: V.OutsideMargin,
  page: V.Page,
  paragraph: V.Paragraph,
  topMargin: V.TopMargin,
});

/** An offset, an alignment or a share of the page: of the three elements one stands there. */
function position(relative: Scalar, alignments: Scalar, percentName: string): List {
  // `thousandths` is a constant declared further down. That works because this function is first
  // called in `placeFields`, after the constant has its value.
  const { Align, PosOffsetEmu, PctOffset } = c_oSerPosHV;
  return new List(properties, [
    attribute('relativeFrom', c_oSerPosHV.RelativeFrom, relative),
    letters('wp:align', Align, alignments),
    letters('wp:posOffset', PosOffsetEmu, emu),
    letters(percentName, PctOffset, thousandths),
  ]);
}

/** Thousandths of a percent in files, percent in the binary. */
const thousandths: Scalar<number> = {
  width: 'double',
  // What cannot be read as a number counts as 0. A result of 12500 from `percentage` becomes 12.5.
  encode: (value) => (Number(percentage.encode(value)) || 0) / 1000,
  // Rounding removes what binary fractions leave behind: 1.005 * 1000 gives 1004.9999999999999,
  // which is written as 1005.
  decode: (value) => String(Math.round(value * 1000)),
};

/** An element whose value is its text. */
function letters(name: string, item: number, scalar: Scalar): Field {
  // An ordinary attribute field does the conversion. The text of the element is lent to it as an
  // attribute named `text`, which never reaches the file.
  const plain = attribute('text', item, scalar);
  return {
    items: [item],
    elements: [name],
    // White space around the text is cut off before the scalar sees it, as an alignment is looked
    // up by its exact word.
    encode: (out, framing, from) => plain.encode(out, framing, new XmlElement(name, { text: from.text.trim() })),
    // The reverse way: the value is read into a holder that is thrown away, and only its text goes
    // into the new element. Without a value the element is still added, with empty text.
    decode(input, type, length, into) {
      const holder = new XmlElement(name);
      plain.decode(input, type, length, holder);
      const child = into.add(new XmlElement(name));
      child.text = holder.get('text') ?? '';
    },
  };
}

const relativeSize = (relative: Scalar, percent: string): List =>
  new List(properties, [
    attribute('relativeFrom', c_oSerSizeRelHV.RelativeFrom, relative),
    letters(percent, c_oSerSizeRelHV.Pct, thousandths),
  ]);

const extent = new List(properties, [
  attribute('cx', c_oSerExtent.CxEmu, emu),
  attribute('cy', c_oSerExtent.CyEmu, emu),
]);
const effectExtent = new List(properties, [
  attribute('l', c_oSerEffectExtent.LeftEmu, emu),
  attribute('t', c_oSerEffectExtent.TopEmu, emu),
  attribute('r', c_oSerEffectExtent.RightEmu, emu),
  attribute('b', c_oSerEffectExtent.BottomEmu, emu),
]);
const simplePosition = new List(properties, [
  attribute('x', c_oSerSimplePos.XEmu, emu),
  attribute('y', c_oSerSimplePos.YEmu, emu),
]);

const point = new List(properties, [
  attribute('x', c_oSerPoint2D.XEmu, long),
  attribute('y', c_oSerPoint2D.YEmu, long),
]);

/** The points behind the first stand in a list of their own. */
const linesTo: Field = {
  items: [c_oSerWrapPolygon.ALineTo],
  // The whole polygon is handed on, and `lines` picks its `wp:lineTo` children. The list is
  // declared below, which does no harm because it is only touched when the field runs.
  encode(out, framing, from) {
    const opened = framing.open(out.memory, c_oSerWrapPolygon.ALineTo);
    lines.encode(out, from);
    closeItem(out.memory, opened);
  },
  // The extra level exists in the binary alone, so the points go straight into the polygon.
  decode: (input, _item, length, into) => lines.decode(input, length, into),
};
const lines = new List(properties, [group('wp:lineTo', c_oSerWrapPolygon.LineTo, point)], true);
const polygon = new List(properties, [
  ...placesOf('wp:start', 'wp:lineTo'),
  attribute('edited', c_oSerWrapPolygon.Edited, onOff),
  group('wp:start', c_oSerWrapPolygon.Start, point),
  linesTo,
]);

const sides = choice({
  bothSides: WRAP_TEXT_SIDE_BOTH_SIDES,
  largest: WRAP_TEXT_SIDE_LARGEST,
  left: WRAP_TEXT_SIDE_LEFT,
  right: WRAP_TEXT_SIDE_RIGHT,
});
/**
 * Tight and through wrapping have the same contents and share one table, item codes included.
 */
const throughOrTight = new List(properties, [
  attribute('wrapText', Tight.WrapText, sides),
  attribute('distL', Tight.DistLEmu, emu),
  attribute('distR', Tight.DistREmu, emu),
  group('wp:wrapPolygon', Tight.WrapPolygon, polygon),
]);
const square = new List(properties, [
  attribute('wrapText', Square.WrapText, sides),
  attribute('distT', Square.DistTEmu, emu),
  attribute('distB', Square.DistBEmu, emu),
  attribute('distL', Square.DistLEmu, emu),
  attribute('distR', Square.DistREmu, emu),
  group('wp:effectExtent', Square.EffectExtent, effectExtent),
]);
const topAndBottom = new List(properties, [
  attribute('distT', TopBottom.DistTEmu, emu),
  attribute('distB', TopBottom.DistBEmu, emu),
  group('wp:effectExtent', TopBottom.EffectExtent, effectExtent),
]);

const documentProperties = new List(items, [
  attribute('id', c_oSerDocPr.Id, unsigned),
  attribute('name', c_oSerDocPr.Name, text),
  attribute('descr', c_oSerDocPr.Descr, text),
  attribute('hidden', c_oSerDocPr.Hidden, onOff),
  attribute('title', c_oSerDocPr.Title, text),
  ownField(attribute('pf:form', c_oSerDocPr.Form, onOff)),
  group('a:hlinkClick', c_oSerDocPr.HlinkClick, within(0, hyperlink)),
  group('a:hlinkHover', c_oSerDocPr.HlinkHover, within(1, hyperlink)),
]);

const Locks = c_oSerGraphicFramePr;
const frameLocks = new List(properties, [
  attribute('noChangeAspect', Locks.NoChangeAspect, onOff),
  attribute('noDrilldown', Locks.NoDrilldown, onOff),
  attribute('noGrp', Locks.NoGrp, onOff),
  attribute('noMove', Locks.NoMove, onOff),
  attribute('noResize', Locks.NoResize, onOff),
  attribute('noSelect', Locks.NoSelect, onOff),
]);
const frameProperties: Field = {
  items: [T.GraphicFramePr],
  elements: ['wp:cNvGraphicFramePr'],
  // Only the locks are recorded. An element without them writes no item and so does not come back
  // when decoding.
  encode(out, framing, from) {
    const locks = from.child('a:graphicFrameLocks');
    if (locks) group('a:graphicFrameLocks', T.GraphicFramePr, frameLocks).encode(out, framing, locks);
  },
  // Rebuilds both levels, the properties and the locks within them, from the one item.
  decode: (input, _item, length, into) =>
    frameLocks.decode(input, length, into.obtain('wp:cNvGraphicFramePr').add(new XmlElement('a:graphicFrameLocks'))),
};

const uris: Readonly<Record<string, string>> = {
  'wps:wsp': namespaces['wps']!,
  'wpg:wgp': namespaces['wpg']!,
  'pic:pic': namespaces['pic']!,
};

const corner = { x: 0, y: 0 };
/**
 * These contents are wrapped in a frame by `inRecord`; the decoder of `graphic` takes the frame
 * off again.
 */
const framed = new Set(['c:chart', 'cx:chart', 'dgm:relIds']);

/**
 * What the records call otherwise: a chart is a frame, and a canvas a group whose members have the size of the page, with its
 * ground as the first of them.
 */
function inRecord(drawn: XmlElement, size: XmlElement | undefined): XmlElement {
  // A drawing without an extent gets a size of 0 by 0 instead of failing.
  const extent = { cx: size?.get('cx') ?? '0', cy: size?.get('cy') ?? '0' };
  // Builds a transform at the corner with the size of the drawing. Further elements, such as the
  // inner measures of a group, follow after these two.
  const frame = (name: string, ...inner: readonly XmlElement[]): XmlElement =>
    xml(name, {}, xml('a:off', corner), xml('a:ext', extent), inner);
  if (framed.has(drawn.name)) {
    return xml('wpg:graphicFrame', {}, frame('wpg:xfrm'), xml('a:graphic', {}, xml('a:graphicData', {}, drawn)));
  }
  if (drawn.name === 'lc:lockedCanvas') return groupOfCanvas(drawn);
  if (drawn.name !== 'wpc:wpc') return drawn;
  // Inner and outer size are the same, so members keep their places: in a canvas 3000000 wide, a
  // shape at 500000 stays at 500000.
  const inside = frame('a:xfrm', xml('a:chOff', corner), xml('a:chExt', extent));
  // The children of both elements, such as a fill and a line, become properties of one rectangle.
  // If both are empty or absent, no rectangle is made.
  const ground = [...(drawn.child('wpc:bg')?.children ?? []), ...(drawn.child('wpc:whole')?.children ?? [])];
  const outline = xml('a:prstGeom', { prst: 'rect' }, xml('a:avLst'));
  // These two are no shapes, and what they say is already in the ground.
  const members = drawn.children.filter(({ name }) => name !== 'wpc:bg' && name !== 'wpc:whole');
  // The order of the members is the order of painting, so the ground has to come first to lie
  // behind the others. A group within the canvas is renamed, because only the outermost one is
  // called `wpg:wgp`.
  return xml(
    'wpg:wgp',
    {},
    xml('wpg:grpSpPr', {}, inside),
    ground.length > 0
      ? xml('wps:wsp', {}, xml('wps:cNvSpPr'), xml('wps:spPr', {}, frame('a:xfrm'), outline, ground), xml('wps:bodyPr'))
      : undefined,
    members.map((member) => (member.name === 'wpg:wgp' ? renamed(member, 'wpg:grpSp') : member)),
  );
}

/**
 * The drawing itself: three records around each other, the innermost that of its kind. What has no such record is kept
 * as the file has it.
 */
const graphic: Field = {
  items: [T.PptxData, T.Source],
  // Only the first child of `a:graphicData` is looked at. It is put into its usual form before
  // `inRecord` compares names, and the extent comes from the place around it.
  encode(out, framing, from) {
    const data = from.find('a:graphic', 'a:graphicData');
    const [shown] = data?.children ?? [];
    const drawn = shown && inRecord(usualShape(shown), from.child('wp:extent'));
    if (!drawn || !documentDrawings.elements.includes(drawn.name)) {
      // The whole `a:graphicData` is kept, not just its child, so that its `uri` survives as well.
      if (data) framing.text(out.memory, T.Source, encodeSource(out.part, data));
      return;
    }
    // Opened from the outside in and closed in reverse, since each record lies wholly within the
    // one before. The types 0 and 1 are not checked when decoding, which goes by depth alone.
    const opened = framing.open(out.memory, T.PptxData);
    const outer = items.open(out.memory, 0);
    const inner = items.open(out.memory, 1);
    documentDrawings.encodeChild(out, drawn);
    closeItem(out.memory, inner);
    closeItem(out.memory, outer);
    closeItem(out.memory, opened);
  },
  decode(input, item, length, into) {
    const data = new XmlElement('a:graphicData');
    if (item === T.Source) {
      const source = readSource(input.part, input.stream.GetString2LE(length), input.prefixes);
      // Kept source normally has `a:graphicData` as its root and then replaces the content of
      // `a:graphic` as it is. Any other root is treated like a decoded shape and gets a new
      // `a:graphicData` below.
      if (source?.name === data.name) {
        into.obtain('a:graphic').children = [source];
        return;
      }
      if (source) data.add(source);
    } else {
      items.read(input.stream, length, (_outer, size) =>
        items.read(input.stream, size, (_inner, rest) => documentDrawings.decode(input, rest, data)),
      );
    }
    const drawn = data.children[0];
    // Nothing readable means no `a:graphic`, which `decodePlace` in turn takes as a sign that
    // there is no drawing.
    if (!drawn) return;
    // A frame already contains an `a:graphic` of its own, so that one is moved up and the wrapper
    // is dropped with its transform.
    if (drawn.name === 'wpg:graphicFrame') {
      into.children.push(...drawn.all('a:graphic'));
      return;
    }
    // Names outside the table get the namespace of their prefix, the part before the colon; an
    // unknown prefix leaves the `uri` empty.
    data.set('uri', uris[drawn.name] ?? namespaces[drawn.name.split(':')[0]!] ?? '');
    into.obtain('a:graphic').children = [data];
  },
};

/** Only newer programs know places that are a share of the page: others are given one in lengths. */
function withPlainPlace(place: XmlElement, offset: number): XmlElement {
  // Both places are measured from the same thing; they differ only in how the distance is given.
  const plain = xml(place.name, { relativeFrom: place.get('relativeFrom') }, xml('wp:posOffset', {}, String(offset)));
  return xml('mc:AlternateContent', {}, xml('mc:Choice', { Requires: 'wp14' }, place), xml('mc:Fallback', {}, plain));
}

/**
 * Handles the length that stands in for a share of the page. Decoding needs the position itself to
 * be in the element already, as it only adds to it.
 */
const plainPlace = (name: string, item: number): Field => ({
  items: [item],
  isLast: true,
  encode(out, framing, from) {
    // `chosenOf` leads from the position back to the alternate contents it was taken from, where
    // the fallback holds the plain offset.
    const plain = from.peek(name)?.chosenOf?.peek('mc:Fallback', name, 'wp:posOffset');
    const offset = plain && emu.encode(plain.text.trim());
    // Compared with undefined, because an offset of 0 is a real place and must be written.
    if (offset !== undefined) framing.long(out.memory, item, offset);
  },
  decode({ stream }, _item, _length, into) {
    const place = into.peek(name);
    // The pair is only remembered here. `placedDrawing` puts it into the file, and only for a
    // position that really holds a share.
    if (place) place.chosenOf = withPlainPlace(place, stream.GetLong());
  },
});

/**
 * Shared by `drawing` and `drawingPlace`, so both read and write a place in the same way.
 */
const placeFields: readonly Field[] = [
  attribute('distT', T.DistTEmu, emu),
  attribute('distB', T.DistBEmu, emu),
  attribute('distL', T.DistLEmu, emu),
  attribute('distR', T.DistREmu, emu),
  attribute('simplePos', T.BSimplePos, onOff),
  attribute('relativeHeight', T.RelativeHeight, long),
  attribute('behindDoc', T.BehindDoc, onOff),
  attribute('locked', T.Locked, onOff),
  attribute('layoutInCell', T.LayoutInCell, onOff),
  attribute('allowOverlap', T.AllowOverlap, onOff),
  attribute('hidden', T.Hidden, onOff),
  group('wp:simplePos', T.SimplePos, simplePosition),
  group('wp:positionH', T.PositionH, position(relativeFromH, xAligns, 'wp14:pctPosHOffset')),
  group('wp:positionV', T.PositionV, position(relativeFromV, yAligns, 'wp14:pctPosVOffset')),
  plainPlace('wp:positionH', T.PlainH),
  plainPlace('wp:positionV', T.PlainV),
  group('wp:extent', T.Extent, extent),
  group('wp:effectExtent', T.EffectExtent, effectExtent),
  mark('wp:wrapNone', T.WrapNone),
  group('wp:wrapSquare', T.WrapSquare, square),
  group('wp:wrapTight', T.WrapTight, throughOrTight),
  group('wp:wrapThrough', T.WrapThrough, throughOrTight),
  group('wp:wrapTopAndBottom', T.WrapTopAndBottom, topAndBottom),
];
const drawing = new List(properties, [
  ...placeFields,
  group('wp:docPr', T.DocPr, documentProperties),
  ...placesOf('wp:cNvGraphicFramePr', 'a:graphic'),
  frameProperties,
  graphic,
  group('wp14:sizeRelH', T.SizeRelH, relativeSize(relativeFromH, 'wp14:pctWidth')),
  group('wp14:sizeRelV', T.SizeRelV, relativeSize(relativeFromV, 'wp14:pctHeight')),
]);
/** Where a drawing stands, whatever it shows. */
export const drawingPlace = new List(properties, placeFields);

/**
 * Serves as a filter, too: children of `w:drawing` whose names are not in here are passed over.
 * This needs both codes to be other than 0.
 */
const kinds: Readonly<Record<string, number>> = { 'wp:inline': drawing_Inline, 'wp:anchor': drawing_Anchor };

/**
 * The name of the place must be one of `kinds`. `framing` concerns only the outer item, which the
 * background frames differently; what is inside is always framed as properties.
 */
export function encodePlace(
  out: Encoder,
  item: number,
  place: XmlElement,
  original?: string,
  framing: Framing = items,
): void {
  const opened = framing.open(out.memory, item);
  properties.byte(out.memory, T.Type, kinds[place.name]!);
  encodeWhole(out, drawing, place);
  // An original that is missing or empty writes no item, and decoding then rebuilds the drawing
  // from its records.
  if (original) properties.text(out.memory, T.Original, original);
  closeItem(out.memory, opened);
}

/** The element of an older program, with the kinds of shapes that it names. */
function withShapeTypes(out: Encoder, pict: XmlElement): XmlElement {
  // The map belongs to the encoder and grows from one drawing to the next, so the result depends
  // on drawings being encoded in the order of the document.
  const { shapeTypes } = out as DocumentEncoder;
  const missing = new Set<string>();
  const visit = (element: XmlElement): void => {
    // Stored with the leading '#' because shapes refer to their type that way: the id `t1` is
    // found under `#t1`.
    if (element.name === 'v:shapetype') shapeTypes.set(`#${element.get('id')}`, element);
    const type = element.name === 'v:shape' ? element.get('type') : undefined;
    if (type) missing.add(type);
    for (const child of element.children) visit(child);
  };
  // The visit has to come first: it fills the map as well as the set that the next lines work
  // with.
  visit(pict);
  for (const type of pict.all('v:shapetype')) missing.delete(`#${type.get('id')}`);
  // A new element is built so that the tree of the file keeps its children as they were; the
  // children themselves are shared, not copied. Types that were never seen add nothing, and the
  // found ones go in front of the shapes that use them.
  const whole = new XmlElement(pict.name);
  whole.attributes.push(...pict.attributes);
  whole.children = [...[...missing].flatMap((type) => shapeTypes.get(type) ?? []), ...pict.children];
  return whole;
}

const fallbackName = 'mc:Fallback';

/** What other programs show in place of a drawing. */
function fallbackOf(out: Encoder, alternatives: XmlElement | undefined): XmlElement | undefined {
  // An absent fallback and an empty one are treated alike.
  const shown = alternatives?.peek(fallbackName)?.children ?? [];
  if (shown.length === 0) return undefined;
  // A `w:pict` gets its types added because it is stored on its own, away from the drawing that
  // defined them.
  return xml(
    fallbackName,
    {},
    shown.map((child) => (child.name === 'w:pict' ? withShapeTypes(out, child) : child)),
  );
}

/** The alternate contents of which nobody here knows more than what a drawing shows, such as the strokes of a pen. */
function alternativesOf(out: Encoder, { alternatives }: XmlElement): XmlElement | undefined {
  // All choices are kept, and the fallback is completed by `fallbackOf`. Without alternate
  // contents the result is undefined, and callers turn to their next source.
  return alternatives && xml(alternatives.name, {}, alternatives.all('mc:Choice'), fallbackOf(out, alternatives) ?? []);
}

function decodeOriginal(input: Decoder, length: number, kind = T.Original): XmlElement | undefined {
  const { stream } = input;
  // The same bytes are decoded again by `decodePlace`, so the position is noted here and restored
  // after the search.
  const start = stream.cur;
  let text = '';
  properties.read(stream, length, (item, size) => {
    if (item === kind) text = stream.GetString2LE(size);
  });
  stream.Seek2(start);
  // Empty text counts as no original.
  return text ? readSource(input.part, text, input.prefixes) : undefined;
}

/** An anchor says everything about its place, an inline drawing only how far text keeps away from it. */
const anchorDefaults = {
  simplePos: 0,
  relativeHeight: 0,
  behindDoc: 0,
  locked: 0,
  layoutInCell: 1,
  allowOverlap: 1,
};
/**
 * `hidden` has no default but still belongs to anchors only, so it is added by hand.
 */
const anchorOnly = new Set([...Object.keys(anchorDefaults), 'hidden']);
/**
 * Matches names such as `wp:positionH`, `wp:wrapSquare` and `wp14:sizeRelV`, but not `wp:extent`
 * or `wp:docPr`, which both kinds have.
 */
const anchorChildren = /^wp:(simplePos|position|wrap)|^wp14:sizeRel/;

/**
 * Goes over the properties twice: once for the kind, which decides the element to fill, and once
 * for everything else. A record that names no kind is read as inline.
 */
export function decodePlace(input: Decoder, length: number): XmlElement | undefined {
  const { stream } = input;
  const start = stream.cur;
  let kind: number = drawing_Inline;
  properties.read(stream, length, (item) => {
    if (item === T.Type) kind = stream.GetUChar();
  });
  stream.Seek2(start);
  const isAnchor = kind === drawing_Anchor;
  // An anchor starts out with the defaults, so attributes that the binary leaves out still stand
  // in the file.
  const place = isAnchor ? new XmlElement('wp:anchor', anchorDefaults) : new XmlElement('wp:inline');
  drawing.decode(input, length, place);
  // A place that shows nothing is dropped altogether, and callers then add no drawing from it.
  if (!place.child('a:graphic')) return undefined;
  if (isAnchor) {
    // The format wants this element as the first child of an anchor, hence the front and not the
    // end.
    if (!place.child('wp:simplePos')) place.children.unshift(xml('wp:simplePos', { x: 0, y: 0 }));
  } else {
    // Attributes lie in one flat array, name and value in turn, so only even places are names.
    // From `distT, 0, locked, 0` an inline drawing keeps `distT, 0`.
    const kept = place.attributes.flatMap((name, at, all) =>
      at % 2 === 0 && !anchorOnly.has(name) ? [name, all[at + 1]!] : [],
    );
    place.attributes.splice(0, place.attributes.length, ...kept);
    // The binary may hold a position or wrapping for an inline drawing as well; the format has no
    // room for them there.
    place.children = place.children.filter(({ name }) => !anchorChildren.test(name));
  }
  return place;
}

/** The extension of the format that programs must know for what they find in a drawing. */
const extensions: Readonly<Record<string, string>> = { wps: 'wps', wpg: 'wpg', cx: 'cx1' };

/** A line for a signature is one in the older language alone. */
function signatureIn(place: XmlElement): XmlElement | undefined {
  const shape = place.find('a:graphic', 'a:graphicData', 'wps:wsp');
  const line = takeSignatureLine(shape);
  if (!line) return undefined;
  const about = place.child('wp:docPr');
  // A line was found, so the shape exists. Its picture, if it has one, is passed on by its
  // relationship id.
  const picture = shape!.find('wps:spPr', 'a:blipFill', 'a:blip')?.get('r:embed');
  const data = picture ? xml('v:imagedata', { 'r:id': picture, 'o:title': '' }) : undefined;
  // Without document properties the number in the id falls back to 1.
  const names = { id: `_x0000_i${about?.get('id') ?? 1}`, alt: about?.get('descr'), style: styleOfPlace(place) };
  return xml('w:pict', {}, signatureShape(line, names, data, wrapOfPlace(place)));
}

/** A drawing for a run. Programs that do not know an extension are told to pass it over. */
export function placedDrawing(place: XmlElement, fallback?: XmlElement): XmlElement {
  // Changes the place it is given. The remembered alternate contents are used where there are any;
  // a share without them gets a plain offset of 0 as its fallback.
  place.children = place.children.map((child) => {
    const isShare = child.children.some(({ name }) => name.startsWith('wp14:pctPos'));
    return isShare ? (child.chosenOf ?? withPlainPlace(child, 0)) : child;
  });
  const drawing = xml('w:drawing', {}, place);
  // The prefix of the shown element decides: `wps:wsp` gives `wps` and needs an extension,
  // `pic:pic` gives `pic` and goes out as a plain `w:drawing`.
  const prefix = place.find('a:graphic', 'a:graphicData')?.children[0]?.name.split(':')[0] ?? '';
  const needed = extensions[prefix];
  if (!needed) return drawing;
  // For `cx` the required name is `cx1`, another prefix than that of the content, so both are
  // declared on the choice.
  const declared = prefix === needed ? {} : declareNamespaces(prefix, needed);
  const choice = xml('mc:Choice', { ...declared, Requires: needed }, drawing);
  return xml('mc:AlternateContent', {}, choice, fallback && [fallback]);
}

/** Boxes that one text runs through find each other in one language only. */
const isLinked = (element: XmlElement): boolean =>
  element.name === 'wps:txbx' || element.name === 'wps:linkedTxbx'
    ? element.get('id') !== undefined
    : element.children.some(isLinked);

/**
 * A signature line is tried first and then replaces the whole drawing, its fallback included.
 */
const inFile = (place: XmlElement, fallback?: XmlElement): XmlElement =>
  signatureIn(place) ?? placedDrawing(place, fallback);

/** Drawings in runs. Older files hold them in another language, which is translated. */
export const drawingFields: readonly Field[] = [
  {
    items: [c_oSerRunType.pptxDrawing],
    elements: ['w:drawing'],
    encode(out, _framing, from) {
      const places = from.children.filter(({ name }) => kinds[name]);
      // Full alternate contents win over a mere fallback, since decoding puts them back unchanged.
      const original = alternativesOf(out, from) ?? fallbackOf(out, from.chosenOf);
      // One source cannot stand for several drawings, as it would come back once for each. Linked
      // boxes are left out because a kept one would no longer find its partners.
      const isKept = original && places.length === 1 && !isLinked(places[0]!);
      const source = isKept ? encodeSource(out.part, original) : undefined;
      for (const place of places) encodePlace(out, c_oSerRunType.pptxDrawing, place, source);
    },
    decode(input, _item, length, into) {
      // An original whose root is `mc:Fallback` only goes along with the rebuilt drawing; any
      // other root replaces it, and the records are not decoded.
      const original = decodeOriginal(input, length);
      const fallback = original?.name === fallbackName ? original : undefined;
      // Looked for only where no original is kept. `followPicture` may make the result from it; if
      // it gives nothing, the rebuilt drawing is used.
      const former = original ? undefined : decodeOriginal(input, length, T.Former);
      const place = original && !fallback ? undefined : decodePlace(input, length);
      if (place) {
        const shown = inFile(place, fallback);
        into.add((former && followPicture(former, place, shown)) ?? shown);
      } else if (original && !fallback) into.add(original);
    },
  },
  {
    items: [],
    elements: ['w:pict'],
    encode(out, _framing, from) {
      // Done even if nothing can be drawn later, because it also records the shape types for
      // drawings that follow.
      const whole = withShapeTypes(out, from);
      // Taken from the completed element, so the stored source does not depend on types defined
      // elsewhere in the document.
      const original = encodeSource(out.part, alternativesOf(out, from) ?? whole);
      const places = vmlToDrawings(whole, (out as DocumentEncoder).linkedTexts);
      // What nobody can draw stays as it is.
      from.isTaken = places.length > 0;
      const isKept = places.length === 1 && !isLinked(places[0]!);
      for (const place of places) encodePlace(out, c_oSerRunType.pptxDrawing, place, isKept ? original : undefined);
    },
    // This field lists no items: older drawings are written under the same item as newer ones and
    // are read back by the field above.
    decode: () => undefined,
  },
];

/** What lies beneath the text of all pages. Older programs say it in another language, which is translated. */
export const backgroundDrawing: Field = {
  items: [c_oSerBackgroundType.pptxDrawing],
  elements: ['w:drawing', 'v:background'],
  encode(out, framing, from) {
    const isOlder = from.name === 'v:background';
    // A background has no shape of its own, so a rectangle without an outline lends it one that
    // `vmlToDrawings` can translate.
    const shape = new XmlElement('v:rect', { style: 'position:absolute;width:600pt;height:800pt', stroked: 'f' });
    shape.attributes.push(...from.attributes);
    shape.children = from.children;
    // Only the first place counts; further ones are passed over.
    const [place] = isOlder ? vmlToDrawings(xml('w:pict', {}, shape)) : from.children.filter(({ name }) => kinds[name]);
    // Tells whether the element was dealt with; it stays false where no place came out.
    from.isTaken = place !== undefined;
    // The source is that of the element in the file, not of the rectangle made for the
    // translation.
    const original = isOlder ? encodeSource(out.part, from) : undefined;
    if (place) encodePlace(out, c_oSerBackgroundType.pptxDrawing, place, original, framing);
  },
  // A kept original goes back as it is. Otherwise the place is put directly into `w:drawing`,
  // without the alternate contents that drawings in runs may get.
  decode(input, _item, length, into) {
    const original = decodeOriginal(input, length);
    const place = original ? undefined : decodePlace(input, length);
    if (original) into.add(original);
    else if (place) into.add(xml('w:drawing', {}, place));
  },
};
