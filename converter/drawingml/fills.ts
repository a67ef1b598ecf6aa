/*
 * Converts the fills of drawings between XML and records: none, solid, gradient, picture, pattern
 * and that of the group. Each kind has a record of its own, and fillKinds chooses among them by
 * element name when writing and by item number when reading. Other files take a fill as a child
 * record through fill, or a picture under another element name through pictureOf. Both ways share
 * pictureFill, so a change to it affects fills of shapes and pictures alike.
 */
import {
  BlipChild,
  BlipFillAttribute,
  BlipFillChild,
  GradientAttribute,
  GradientChild,
  PatternChild,
  TileAttribute,
} from '#pravik/common/base/codes/binary/presentationBinary.ts';
import {
  c_oKweFill,
  c_oKweRectAlignType,
  c_oKweTileFlip,
  EFFECT_TYPE_ALPHABILEVEL,
  EFFECT_TYPE_ALPHACEILING,
  EFFECT_TYPE_ALPHAFLOOR,
  EFFECT_TYPE_ALPHAINV,
  EFFECT_TYPE_ALPHAMODFIX,
  EFFECT_TYPE_ALPHAREPL,
  EFFECT_TYPE_BILEVEL,
  EFFECT_TYPE_CLRCHANGE,
  EFFECT_TYPE_CLRREPL,
  EFFECT_TYPE_DUOTONE,
  EFFECT_TYPE_GRAYSCL,
  EFFECT_TYPE_LUM,
  GradPathKind,
  patternNames,
} from '#pravik/common/base/codes/drawing.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '#pravik/common/format/base/ppty.ts';
import { type Field, group, List, wrapped } from '../binary/List.ts';
import { array, Record, type RecordAttribute, readAttributeBlock } from '../binary/Record.ts';
import { encodeWhole } from '../binary/rest.ts';
import type { Body, Decoder } from '../binary/state.ts';
import { choice, long, onOff } from '../xml/scalars.ts';
import { XmlElement, xml } from '../xml/XmlElement.ts';
import { color, coloredElement } from './colors.ts';
import { emu, percentage, percentageText } from './units.ts';

/**
 * Tiles and gradients use the same names for flipping.
 */
const flips = choice(c_oKweTileFlip);
/**
 * The place in this list is the number of the attribute: l is 0, t is 1, r is 2 and b is 3.
 * Another order would swap the edges of existing data.
 */
const edges: readonly RecordAttribute[] = ['l', 't', 'r', 'b'].map((name, index) => [index, name, percentageText]);
/**
 * Serves for the crop of a picture, the area it is stretched over, and the rectangles of
 * gradients.
 */
const rectangle = new Record(edges);

/** What is done to the colours of a picture. */
const pictureEffects = new List(items, [
  group('a:alphaBiLevel', EFFECT_TYPE_ALPHABILEVEL, new Record([[0, 'thresh', percentage]])),
  group('a:alphaCeiling', EFFECT_TYPE_ALPHACEILING, new Record([])),
  group('a:alphaFloor', EFFECT_TYPE_ALPHAFLOOR, new Record([])),
  group('a:alphaInv', EFFECT_TYPE_ALPHAINV, new Record([], [color(0)])),
  group('a:alphaModFix', EFFECT_TYPE_ALPHAMODFIX, new Record([[0, 'amt', percentage]])),
  group('a:alphaRepl', EFFECT_TYPE_ALPHAREPL, new Record([[0, 'a', percentage]])),
  group('a:biLevel', EFFECT_TYPE_BILEVEL, new Record([[0, 'thresh', percentage]])),
  group(
    'a:clrChange',
    EFFECT_TYPE_CLRCHANGE,
    new Record([[0, 'useA', onOff]], [coloredElement('a:clrFrom', 0), coloredElement('a:clrTo', 1)]),
  ),
  group('a:clrRepl', EFFECT_TYPE_CLRREPL, new Record([], [color(0)])),
  group('a:duotone', EFFECT_TYPE_DUOTONE, new Record([], [color(0)])),
  group('a:grayscl', EFFECT_TYPE_GRAYSCL, new Record([])),
  group(
    'a:lum',
    EFFECT_TYPE_LUM,
    new Record([
      [0, 'bright', percentage],
      [1, 'contrast', percentage],
    ]),
  ),
]);

/**
 * The uri of the extension in which a picture names its SVG drawing by asvg:svgBlip.
 */
const drawingOfLines = '{96DAC541-7B7A-43D3-8B79-37D633B846F1}';

/** The picture itself: the name under which the editor finds it. */
const image: Field = {
  items: [BlipChild.Image],
  // An embedded picture goes before a linked one when both are named. With no id, or none that the
  // part knows, an empty name is written, so the item has the same form in each case.
  encode({ memory, part }, framing, from) {
    const id = from.get('r:embed') ?? from.get('r:link');
    const name = id === undefined ? undefined : part.picture(id);
    const mark = framing.open(memory, BlipChild.Image);
    // A block with a single attribute: the start mark, the number 0, the name and the end mark.
    // The decoder below reads it by that number, so both must change together.
    memory.WriteByte(g_nodeAttributeStart);
    memory.WriteByte(0);
    memory.WriteString2(name ?? '');
    memory.WriteByte(g_nodeAttributeEnd);
    closeItem(memory, mark);
  },
  // The answer tells whether the attribute was read here: true for number 0, false for others. The
  // name is taken from the stream before it is tested, so that an empty one is passed over as well
  // and merely sets no attribute.
  decode({ stream, part }, _type, length, into) {
    readAttributeBlock(stream, stream.cur + length, (index) => {
      if (index !== 0) return false;
      const name = stream.GetString2();
      if (!name) return true;
      // The part decides both the attribute and its value, so a picture may come back as embedded
      // or as linked.
      into.set(...part.picture(name));
      // Not each part can look up drawings. Where one is found, it is added as an extension beside
      // the ordinary picture, which stays.
      const drawing = part.drawing?.(name);
      if (drawing)
        into.obtain('a:extLst').add(xml('a:ext', { uri: drawingOfLines }, xml('asvg:svgBlip', { 'r:embed': drawing })));
      return true;
    });
  },
};

/**
 * The effects are in an array whose items each wrap one effect under the number 0, while the name
 * of the image is an item beside it.
 */
export const blip = new Record(
  [],
  [array(BlipChild.Effects, new List(items, [wrapped(0, pictureEffects)], true)), image],
);

/**
 * Offsets are lengths and scales are percentages, so their scalars must not be exchanged.
 */
const tile = new Record([
  [TileAttribute.OffsetX, 'tx', emu],
  [TileAttribute.OffsetY, 'ty', emu],
  [TileAttribute.ScaleX, 'sx', percentage],
  [TileAttribute.ScaleY, 'sy', percentage],
  [TileAttribute.Flip, 'flip', flips],
  [TileAttribute.Align, 'algn', choice(c_oKweRectAlignType)],
]);

/** Cropped pictures fill their frames, which other programs want to be told. */
class PictureFill extends Record {
  /**
   * The children must be read first, as only then is it known whether the fill is tiled or
   * stretched. If it is neither, an a:stretch with an empty a:fillRect is added: a fill with only
   * a:blip and a:srcRect ends with three children.
   */
  override decode(input: Decoder, length: number, into: XmlElement): void {
    super.decode(input, length, into);
    const isTold = into.children.some(({ name }) => name === 'a:tile' || name === 'a:stretch');
    if (!isTold) into.add(xml('a:stretch', {}, xml('a:fillRect')));
  }
}

/** What a picture fill holds, under whichever name it stands. */
const pictureFill = new PictureFill(
  [
    [BlipFillAttribute.Dpi, 'dpi', long],
    [BlipFillAttribute.RotateWithShape, 'rotWithShape', onOff],
  ],
  [
    group('a:blip', BlipFillChild.Blip, blip),
    group('a:srcRect', BlipFillChild.SourceRect, rectangle),
    group('a:tile', BlipFillChild.Tile, tile),
    group('a:stretch', BlipFillChild.Stretch, new Record(null, [group('a:fillRect', 0, rectangle)])),
  ],
);

/**
 * A stop is a position with one colour.
 */
const stop = new List(items, [group('a:gs', 0, new Record([[0, 'pos', percentage]], [color(0)]))], true);

/**
 * Writes as the plain array does, but reading needs an element around the stops, which the array
 * does not make.
 */
const stops: Field = (() => {
  const list = array(GradientChild.Stops, stop);
  return {
    ...list,
    elements: ['a:gsLst'],
    decode(input, item, length, into) {
      // The stops are collected apart first, so that a gradient without any gets no empty a:gsLst.
      const holder = new XmlElement('a:gsLst');
      list.decode(input, item, length, holder);
      if (holder.children.length > 0) into.add(holder);
    },
  };
})();

/**
 * The rectangle is where the path of colours ends, given by its distances from the edges.
 */
const path = new Record([[0, 'path', choice(GradPathKind)]], [group('a:fillToRect', 0, rectangle)]);

const gradient = new Record(
  [
    [GradientAttribute.Flip, 'flip', flips],
    [GradientAttribute.RotateWithShape, 'rotWithShape', onOff],
  ],
  [
    stops,
    group(
      'a:lin',
      GradientChild.Linear,
      new Record([
        [0, 'ang', long],
        [1, 'scaled', onOff],
      ]),
    ),
    group('a:path', GradientChild.Path, path),
    group('a:tileRect', GradientChild.TileRect, rectangle),
  ],
);

/**
 * A pattern is stored as its place in patternNames, the first being 0. The order of that list is
 * therefore part of the binary form.
 */
const patterns = choice(Object.fromEntries(patternNames.map((name, number) => [name, number])));
const pattern = new Record(
  [[0, 'prst', patterns]],
  [coloredElement('a:fgClr', PatternChild.Foreground), coloredElement('a:bgClr', PatternChild.Background)],
);

/**
 * For fills that have nothing to tell beyond their kind: the item number alone is enough to make
 * the element again.
 */
const empty: Body = { encode: () => undefined, decode: () => undefined };

/**
 * The item number is the kind of fill, and the element made on reading follows from it.
 */
export const fillKinds = new List(items, [
  group('a:noFill', c_oKweFill.FILL_TYPE_NOFILL, empty),
  group('a:solidFill', c_oKweFill.FILL_TYPE_SOLID, new Record(null, [color(0)])),
  group('a:gradFill', c_oKweFill.FILL_TYPE_GRAD, gradient),
  group('a:blipFill', c_oKweFill.FILL_TYPE_BLIP, pictureFill),
  group('a:pattFill', c_oKweFill.FILL_TYPE_PATT, pattern),
  group('a:grpFill', c_oKweFill.FILL_TYPE_GRP, empty),
]);

/** A fill as a child record, of whichever kind. */
export const fill = (type: number): Field => wrapped(type, fillKinds);

/**
 * A picture fill that has no element of its own, and so names no elements. It stands within a
 * record whose element already is the holder, such as pic:blipFill.
 */
const nested: Field = {
  items: [c_oKweFill.FILL_TYPE_BLIP],
  // What is encoded is the holder itself, not a child of it: its a:blip and a:srcRect go straight
  // into the nested item.
  encode(out, framing, from) {
    const mark = framing.open(out.memory, c_oKweFill.FILL_TYPE_BLIP);
    encodeWhole(out, pictureFill, from);
    closeItem(out.memory, mark);
  },
  // Reads into the holder likewise, so the missing a:stretch is added for pictures as it is for
  // fills.
  decode: (input, _type, length, into) => pictureFill.decode(input, length, into),
};

/** The picture of a picture, which is a fill under a name of its own. */
export const pictureOf = (name: string, type: number): Field => group(name, type, new Record(null, [nested]));
