/*
 * Reads and writes drawings in text as lists of numbered items, each list holding both directions
 * for its fields. `drawingItems` joins the lists and works on a DrawingParts, which wraps one
 * ParaDrawing and holds what can be settled only after all items are read; `readDrawing` does that
 * settling. On the way out `writeDrawing` chooses between a plain drawing and an embedded object,
 * and `writeDrawingItem` writes the items and lets `writeOriginal` decide whether the source text
 * goes along. That choice compares bytes with those from `rememberLook`, which therefore has to
 * run before the drawing changes.
 */
import { c_oSerRunType } from '../../common/base/codes/binary/documentBinary.ts';
import {
  c_oKweRelativeFromH,
  c_oKweRelativeFromV,
  c_oSerDocPr as DocPr,
  drawing_Anchor,
  c_oSerEffectExtent as Effect,
  c_oSerExtent as Extent,
  c_oSerGraphicFramePr as Locks,
  c_oSerPoint2D as Point,
  c_oSerWrapPolygon as Polygon,
  c_oSerPosHV as Position,
  c_oSerSimplePos as Simple,
  c_oSerSizeRelHV as Size,
  c_oSerWrapSquare as Square,
  c_oSerImageType2 as T,
  c_oSerWrapThroughTight as Tight,
  WRAPPING_TYPE_NONE,
  WRAPPING_TYPE_SQUARE,
  WRAPPING_TYPE_THROUGH,
  WRAPPING_TYPE_TIGHT,
  WRAPPING_TYPE_TOP_AND_BOTTOM,
} from '../../common/base/codes/binary/documentDrawings.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { isSameBytes } from '../../common/base/memory/isSameBytes.ts';
import { closeItem, type Framing, items, properties } from '../../common/base/memory/itemFraming.ts';
import type { KeptItems } from '../../common/base/records/keptItems.ts';
import { CXfrm } from '../../common/format/shape/CXfrm.ts';
import { fUpdateLocksValue, LOCKS_MASKS } from '../../common/format/shape/locks.ts';
import type { CNvPr } from '../../common/format/shape/nonVisual.ts';
import { CKeptFrame } from '../../common/shapes/binary/CKeptFrame.ts';
import { pptx_content_loader } from '../../common/shapes/binary/pptx_content_loader.ts';
import { pptx_content_writer } from '../../common/shapes/binary/pptx_content_writer.ts';
import { CImageShape } from '../../common/shapes/objects/CImageShape.ts';
import { COleObject } from '../../common/shapes/objects/COleObject.ts';
import type { RelativeSize } from '../../common/shapes/objects/objectFrame.ts';
import { CPolygonPoint, type CWrapPolygon } from '../drawing/CWrapPolygon.ts';
import type { PositionRule } from '../drawing/drawingChanges.ts';
import { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import {
  byte,
  double,
  emu,
  flag,
  type ItemField,
  type ItemInput,
  ItemList,
  type ItemOutput,
  inner,
  inside,
  long,
  part,
  readOnly,
  text,
} from './ItemList.ts';

// The place of drawings in text. What they show is a record of presentations within.

/** The place that a rule gives: an alignment, a share of the page, or a distance. */
const position = new ItemList<PositionRule>(properties, [
  byte(Position.RelativeFrom, 'RelativeFrom'),
  {
    items: [Position.Align, Position.PctOffset, Position.PosOffsetEmu, Position.PosOffset],
    // One value serves all four items, and the two flags tell its meaning: a code for an
    // alignment, a percentage, or millimetres. An offset of -36000 EMU gives -1; the older double
    // form is taken as it is.
    read({ stream }, into, item) {
      into.Align = item === Position.Align;
      into.Percent = item === Position.PctOffset;
      into.Value = into.Align
        ? stream.GetUChar()
        : item === Position.PosOffsetEmu
          ? stream.GetLong() / 36_000
          : stream.GetDoubleLE();
    },
    // Writes exactly one of the items, and an alignment goes before a share. Distances are written
    // in EMU alone, so -1 becomes -36000.
    write({ memory }, framing, { Align, Percent, Value }) {
      if (Align) framing.byte(memory, Position.Align, Value);
      else if (Percent) framing.double(memory, Position.PctOffset, Value);
      else framing.long(memory, Position.PosOffsetEmu, Math.round(Value * 36_000));
    },
  },
]);

/**
 * Two items can fill each side, one in EMU and one as a double, and both end in the same field.
 */
const extent = new ItemList<{ W: number; H: number }>(properties, [
  emu(Extent.CxEmu, 'W'),
  emu(Extent.CyEmu, 'H'),
  readOnly(double(Extent.Cx, 'W')),
  readOnly(double(Extent.Cy, 'H')),
]);
const effectExtent = new ItemList<{ L: number; T: number; R: number; B: number }>(properties, [
  emu(Effect.LeftEmu, 'L'),
  emu(Effect.TopEmu, 'T'),
  emu(Effect.RightEmu, 'R'),
  emu(Effect.BottomEmu, 'B'),
  readOnly(double(Effect.Left, 'L')),
  readOnly(double(Effect.Top, 'T')),
  readOnly(double(Effect.Right, 'R')),
  readOnly(double(Effect.Bottom, 'B')),
]);

/** Where a drawing that counts from the corner of the page stands; no rules hold for it. */
const simplePosition = new ItemList<{ X: number; Y: number }>(properties, [
  emu(Simple.XEmu, 'X'),
  emu(Simple.YEmu, 'Y'),
  readOnly(double(Simple.X, 'X')),
  readOnly(double(Simple.Y, 'Y')),
]);

const relativeSize = new ItemList<RelativeSize>(properties, [
  byte(Size.RelativeFrom, 'RelativeFrom'),
  {
    items: [Size.Pct],
    // The item holds a percentage and the field a share of one: 25.7 is read as 0.257 and written
    // as 25.7 again.
    read({ stream }, into) {
      into.Percent = stream.GetDoubleLE() / 100;
    },
    // Files know thousandths of a percent.
    write: ({ memory }, framing, { Percent }) => framing.double(memory, Size.Pct, Math.round(Percent * 1e5) / 1e3),
  },
]);

// Text around drawings

const point = new ItemList<{ x: number; y: number }>(properties, [
  long(Point.XEmu, 'x'),
  long(Point.YEmu, 'y'),
  {
    items: [Point.X, Point.Y],
    // Points are kept in whole EMU, so a double in millimetres is multiplied and cut towards zero:
    // 0.5 gives 18000.
    read({ stream }, into, item) {
      into[item === Point.X ? 'x' : 'y'] = Math.trunc(stream.GetDoubleLE() * 36_000);
    },
    // The two fields above write the coordinates already; writing here would store them twice.
    write() {},
  },
]);

/** The first point stands apart from the others, which are lines from one to the next. */
const polygon = new ItemList<CWrapPolygon>(properties, [
  {
    items: [Polygon.Edited],
    read: ({ stream }, into) => into.setEdited(stream.GetBool()),
    write: ({ memory }, framing, { edited }) => framing.byte(memory, Polygon.Edited, Number(edited)),
  },
  {
    items: [Polygon.Start, Polygon.ALineTo],
    // Start and lines are separate items that add to one array. The start is put in front, so it
    // comes first even if the lines were read before it. The array is copied and set as a whole,
    // which keeps the points that an earlier item brought.
    read(input, into, item, length) {
      const points = [...into.relativeArrPoints];
      if (item === Polygon.Start) points.unshift(point.read(input, length, new CPolygonPoint()));
      else
        properties.read(input.stream, length, (_item, size) => {
          points.push(point.read(input, size, new CPolygonPoint()));
        });
      into.setArrRelPoints(points);
    },
    // Writes the points that `getWrittenPoints` gives, which need not be those that were read: a
    // polygon without points is saved with an outline. The list of lines is written even when it
    // is empty.
    write(out, framing, wrapPolygon) {
      const [first, ...others] = wrapPolygon.getWrittenPoints();
      const write = (type: number, one: { x: number; y: number }): void => {
        const mark = framing.open(out.memory, type);
        point.write(out, one);
        closeItem(out.memory, mark);
      };
      if (first) write(Polygon.Start, first);
      const mark = framing.open(out.memory, Polygon.ALineTo);
      for (const one of others) write(Polygon.LineTo, one);
      closeItem(out.memory, mark);
    },
  },
]);

/**
 * The item number is a parameter because square wrapping and the two kinds with an outline have
 * their own numbers for the same value.
 */
const wrapSide = (item: number): ItemField<ParaDrawing> => ({
  items: [item],
  read: ({ stream }, { wrappingPolygon }) => wrappingPolygon.setWrapSide(stream.GetUChar()),
  write: ({ memory }, framing, { wrappingPolygon }) => framing.byte(memory, item, wrappingPolygon.wrapSide),
});
const outline: ItemField<ParaDrawing> = {
  items: [Tight.WrapPolygon],
  // Fills the polygon that the drawing already has instead of giving it a new one.
  read: (input, { wrappingPolygon }, _item, length) => void polygon.read(input, length, wrappingPolygon),
  write(out, framing, { wrappingPolygon }) {
    const mark = framing.open(out.memory, Tight.WrapPolygon);
    polygon.write(out, wrappingPolygon);
    closeItem(out.memory, mark);
  },
};
/** What text does at a drawing: the item tells the way, its list the rest. */
const wraps = (
  [
    [T.WrapNone, WRAPPING_TYPE_NONE],
    [T.WrapSquare, WRAPPING_TYPE_SQUARE, wrapSide(Square.WrapText)],
    [T.WrapTight, WRAPPING_TYPE_TIGHT, wrapSide(Tight.WrapText), outline],
    [T.WrapThrough, WRAPPING_TYPE_THROUGH, wrapSide(Tight.WrapText), outline],
    [T.WrapTopAndBottom, WRAPPING_TYPE_TOP_AND_BOTTOM],
  ] as const
).map(
  ([item, type, ...fields]) => [item, type, new ItemList<ParaDrawing>(properties, fields, { within: item })] as const,
);
const wrapping: ItemField<ParaDrawing> = {
  items: wraps.map(([item]) => item),
  // The search cannot fail, since the items of this field are taken from the same table.
  read(input, into, item, length) {
    const [, type, list] = wraps.find((wrap) => wrap[0] === item)!;
    into.wrappingType = type;
    list.read(input, length, into);
  },
  // A drawing in the line of text has no wrapping, so nothing is written for it. A wrapping type
  // that the table does not know is written as its first row, no wrapping.
  write(out, framing, from) {
    if (from.Get_DrawingType() !== drawing_Anchor) return;
    const [item, , list] = wraps.find(([, type]) => type === from.wrappingType) ?? wraps[0]!;
    const mark = framing.open(out.memory, item);
    list.write(out, from);
    closeItem(out.memory, mark);
  },
};

// What a drawing is called, and what may not be done with it

const link = (item: number, type: number, name: 'hlinkClick' | 'hlinkHover'): ItemField<CNvPr> => ({
  items: [item],
  // An empty item, or one that gives no link, leaves the property as it was.
  read({ stream, result }, into, _item, length) {
    const found = length > 0 ? pptx_content_loader.ReadHyperlink(result.textReader, stream) : null;
    if (found) into[name] = found;
  },
  write({ memory }, framing, { [name]: value }) {
    if (!value) return;
    const mark = framing.open(memory, item);
    pptx_content_writer.WriteHyperlink(memory, value, type);
    closeItem(memory, mark);
  },
});
const documentProperties = new ItemList<ParaDrawing>(
  items,
  [
    // Files tell a number and a name of each.
    {
      ...inside<ParaDrawing, CNvPr>(({ docPr }) => docPr, [long(DocPr.Id, 'id')])[0]!,
      // Reading takes the id as it stands, but the number written comes from `params`, which gives
      // one for each drawing it is asked about.
      write: ({ memory, params }, framing, drawing) => framing.long(memory, DocPr.Id, params.numberOfDrawing(drawing)),
    },
    {
      ...inside<ParaDrawing, CNvPr>(({ docPr }) => docPr, [text(DocPr.Name, 'name')])[0]!,
      // The first name that is not empty wins: that of the drawing, that of the object, then the
      // name of the object's type.
      write: ({ memory }, framing, { docPr, GraphicObj }) =>
        framing.text(
          memory,
          DocPr.Name,
          docPr.name || GraphicObj?.getCNvProps()?.name || GraphicObj?.getTypeName() || '',
        ),
    },
    ...inside<ParaDrawing, CNvPr>(
      ({ docPr }) => docPr,
      [
        flag(DocPr.Hidden, 'isHidden'),
        text(DocPr.Title, 'title'),
        text(DocPr.Descr, 'descr'),
        link(DocPr.HlinkClick, 0, 'hlinkClick'),
        link(DocPr.HlinkHover, 1, 'hlinkHover'),
      ],
    ),
    {
      ...flag<ParaDrawing>(DocPr.Form, 'Form'),
      write({ memory }, framing, { Form }) {
        if (Form) framing.byte(memory, DocPr.Form, 1);
      },
    },
  ],
  { within: T.DocPr },
);

const lock = (item: number, mask: number): ItemField<{ locks: number }> => ({
  items: [item],
  read({ stream }, into) {
    into.locks = fUpdateLocksValue(into.locks, mask, stream.GetBool());
  },
  // A lock takes two bits: `mask` says that it is given, the next higher bit says its value. With
  // a mask of 1, locks of 0 write nothing, 1 writes a 0 and 3 writes a 1. So a lock that is
  // switched off stays apart from one never mentioned.
  write({ memory }, framing, { locks }) {
    if (locks & mask) framing.byte(memory, item, locks & (mask << 1) ? 1 : 0);
  },
});
const frameLocks = new ItemList<{ locks: number }>(
  properties,
  [
    lock(Locks.NoChangeAspect, LOCKS_MASKS.noChangeAspect),
    lock(Locks.NoDrilldown, LOCKS_MASKS.noDrilldown),
    lock(Locks.NoGrp, LOCKS_MASKS.noGrp),
    lock(Locks.NoMove, LOCKS_MASKS.noMove),
    lock(Locks.NoResize, LOCKS_MASKS.noResize),
    lock(Locks.NoSelect, LOCKS_MASKS.noSelect),
  ],
  { within: T.GraphicFramePr },
);

/** A drawing while its items are read: some say something of what comes later. */
class DrawingParts {
  /**
   * Starts from the locks of the object when writing. When reading there is no object yet, so it
   * starts at 0 and `readDrawing` hands the result on.
   */
  locks: number;
  /** The drawing stands where `simple` says, whatever its rules. */
  isSimple = false;
  simple = { X: 0, Y: 0 };

  constructor(readonly drawing: ParaDrawing) {
    this.locks = drawing.GraphicObj?.locks ?? 0;
  }

  /**
   * Passes through to the drawing, which outlives this wrapper; items kept here would otherwise be
   * lost after reading.
   */
  get kept(): KeptItems | undefined {
    return this.drawing.kept;
  }
  set kept(kept: KeptItems | undefined) {
    this.drawing.kept = kept;
  }
}

/** The object itself; what no record tells in full is an element of the file, which is kept as a text. */
const object: ItemField<ParaDrawing> = {
  items: [T.PptxData, T.Source],
  // Only an object that could be read joins `result.drawings`. A source text makes no object here,
  // as the extent for its frame may still be to come.
  read({ stream, result }, into, item, length) {
    if (item === T.Source) into.Source = stream.GetString2LE(length);
    else {
      const drawing = pptx_content_loader.ReadGraphicObject(stream, result.textReader);
      into.Set_GraphicObject(drawing);
      if (drawing) result.drawings.push(drawing);
    }
  },
  // A kept frame is written as its source text, since the frame itself is just an empty box. Other
  // objects that have a Source, such as embedded ones, are written as drawings here, and
  // `writeDrawing` puts their text beside them.
  write({ memory, params }, framing, { GraphicObj, Source }) {
    if (GraphicObj instanceof CKeptFrame && Source !== null) {
      framing.text(memory, T.Source, Source);
      return;
    }
    if (!GraphicObj) return;
    const mark = framing.open(memory, T.PptxData);
    pptx_content_writer.WriteDrawing(memory, GraphicObj, params.writeText);
    closeItem(memory, mark);
  },
};

/**
 * The offset is zero because the drawing holds the place in the text; the frame gives only the
 * size.
 */
function boxOf({ W, H }: ParaDrawing['Extent']): CXfrm {
  const xfrm = new CXfrm();
  xfrm.setOffX(0);
  xfrm.setOffY(0);
  xfrm.setExtX(W);
  xfrm.setExtY(H);
  return xfrm;
}

function emptyFrame(extent: ParaDrawing['Extent']): CKeptFrame {
  const frame = new CKeptFrame();
  frame.checkEmptySpPrAndXfrm(boxOf(extent));
  frame.setBDeleted(false);
  return frame;
}

const drawingItems = new ItemList<DrawingParts>(properties, [
  ...inside<DrawingParts, ParaDrawing>(
    ({ drawing }) => drawing,
    [
      byte(T.Type, 'DrawingType'),
      ...inside<ParaDrawing, ParaDrawing['Distance']>(
        ({ Distance }) => Distance,
        [emu(T.DistLEmu, 'L'), emu(T.DistTEmu, 'T'), emu(T.DistREmu, 'R'), emu(T.DistBEmu, 'B')],
      ),
      flag(T.AllowOverlap, 'AllowOverlap'),
      flag(T.BehindDoc, 'behindDoc'),
      flag(T.LayoutInCell, 'LayoutInCell'),
      long(T.RelativeHeight, 'RelativeHeight'),
      inner(T.Extent, 'Extent', extent, () => ({ W: 0, H: 0 })),
      inner(T.EffectExtent, 'EffectExtent', effectExtent, () => ({ L: 0, T: 0, R: 0, B: 0 })),
      part(T.PositionH, ({ PositionH }) => PositionH, position),
      part(T.PositionV, ({ PositionV }) => PositionV, position),
      wrapping,
      part(T.DocPr, (drawing) => drawing, documentProperties),
      inner(T.SizeRelH, 'SizeRelH', relativeSize, () => ({ RelativeFrom: c_oKweRelativeFromH.Page, Percent: 0 })),
      inner(T.SizeRelV, 'SizeRelV', relativeSize, () => ({ RelativeFrom: c_oKweRelativeFromV.Page, Percent: 0 })),
    ],
  ),
  {
    items: [T.Original, T.Former],
    // An Original gets no look yet, so `rememberLook` takes one later. A Former gets an empty
    // look, which `rememberLook` leaves alone and no written drawing equals, so it can never be
    // saved as an Original again.
    read({ stream }, { drawing }, item, length) {
      // What has been moved is never again what it was.
      const look = item === T.Former ? new Uint8Array() : null;
      drawing.Original = { source: stream.GetString2LE(length), look, picture: null };
    },
    // `writeOriginal` writes these two once the other items are there to compare. Writing them
    // here would also put the source into every look.
    write() {},
  },
  ...inside<DrawingParts, ParaDrawing['plainPlace']>(
    ({ drawing }) => drawing.plainPlace,
    [readOnly(emu(T.PlainH, 'H')), readOnly(emu(T.PlainV, 'V'))],
  ),
  readOnly(flag(T.BSimplePos, 'isSimple')),
  readOnly(part(T.SimplePos, ({ simple }) => simple, simplePosition)),
  part(T.GraphicFramePr, (parts) => parts, frameLocks),
  ...inside<DrawingParts, ParaDrawing>(({ drawing }) => drawing, [object]),
]);

/** Reads the items of a drawing; nothing for one that shows nothing. */
export function readDrawing(input: ItemInput, length: number, paragraph: Paragraph | null): ParaDrawing | null {
  const document = input.result.logicDocument;
  const drawing = new ParaDrawing(0, 0, null, document?.DrawingDocument ?? null, null, paragraph);
  // The rest of the function relies on all items being read, since their order in the stream is
  // not fixed here.
  const { locks, isSimple, simple } = drawingItems.read(input, length, new DrawingParts(drawing));
  // A drawing known only by its source text gets an empty frame of its own extent, so that it
  // takes up its room.
  if (drawing.Source !== null) drawing.Set_GraphicObject(emptyFrame(drawing.Extent));
  const { GraphicObj } = drawing;
  if (!GraphicObj) return null;
  GraphicObj.setParent(drawing);
  // Scripts tell the size of a drawing once, in the text.
  const isUnsized = GraphicObj.spPr && !GraphicObj.spPr.xfrm && !GraphicObj.isGroup();
  // Only a missing frame is filled in, and groups are left out. An extent without width is no size
  // and changes nothing.
  if (isUnsized && drawing.Extent.W > 0) GraphicObj.spPr!.setXfrm(boxOf(drawing.Extent));
  // Locks from the record of the object stay; those of the drawing are added bit by bit.
  if (locks) GraphicObj.setLocks((GraphicObj.locks ?? 0) | locks);
  // Comes after the reading so that it replaces the rules whichever was read first. From here on
  // the simple place is an ordinary distance from the page and is saved as one.
  if (isSimple) {
    drawing.Set_PositionH(c_oKweRelativeFromH.Page, false, simple.X);
    drawing.Set_PositionV(c_oKweRelativeFromV.Page, false, simple.Y);
  }
  if (drawing.Original) input.result.translated.push(drawing);
  return drawing;
}

/** Remembers what a drawing is like before anybody can change it. */
export function rememberLook(out: ItemOutput, drawing: ParaDrawing): void {
  const original = drawing.Original!;
  // A look that is there already stays, which keeps the empty one of a Former. The picture is
  // taken anew each time.
  original.look ??= lookOf(out, drawing);
  original.picture = pictureOf(out, drawing);
}

/**
 * Runs the same item list as a real saving, but into a memory of its own and within `writeAlone`.
 * The source text and the plain place are not part of the result, so neither can make two looks
 * differ. The slice is a copy of just the bytes written.
 */
function lookOf({ params }: ItemOutput, drawing: ParaDrawing): Uint8Array {
  const memory = new CMemory();
  params.writeAlone(() => drawingItems.write({ memory, params }, new DrawingParts(drawing)));
  return memory.GetData().slice(0, memory.pos);
}

/** A picture without its frame, where it stands for what others know better. */
function pictureOf({ params }: ItemOutput, { GraphicObj, Original }: ParaDrawing): Uint8Array | null {
  const spPr = GraphicObj instanceof CImageShape ? GraphicObj.spPr : null;
  // Only pictures whose source is a choice between alternatives are compared in this way; for
  // others a changed look means that the source is dropped.
  if (!spPr || !Original?.source.startsWith('<mc:AlternateContent')) return null;
  const memory = new CMemory();
  const { xfrm } = spPr;
  // Without the frame, moving or resizing the picture leaves these bytes the same. The field is
  // set directly and put back in `finally`, so the picture has its frame again even if writing
  // throws.
  spPr.xfrm = null;
  try {
    pptx_content_writer.WriteDrawing(memory, GraphicObj!, params.writeText);
  } finally {
    spPr.xfrm = xfrm;
  }
  return memory.GetData().slice(0, memory.pos);
}

/** What the drawing came from goes with it for as long as it says the same. */
function writeOriginal(out: ItemOutput, drawing: ParaDrawing, written: Uint8Array, hasChanges: boolean): void {
  // There are three outcomes. The same look writes the source as Original. A changed look with the
  // same picture writes it as Former, for instance after a resize. If both differ, nothing is
  // written and the source ends with this saving.
  const { source, look, picture } = drawing.Original!;
  // Every saving numbers tracked changes anew.
  if (look && (isSameBytes(written, look) || (hasChanges && isSameBytes(lookOf(out, drawing), look))))
    properties.text(out.memory, T.Original, source);
  else if (picture && isSameBytes(pictureOf(out, drawing)!, picture)) properties.text(out.memory, T.Former, source);
}

/** An embedded object: what its program reads again, and the drawing that shows it. */
export function readObject(input: ItemInput, length: number, paragraph: Paragraph): ParaDrawing | null {
  let drawing: ParaDrawing | null = null;
  let source: string | null = null;
  // The text and the drawing may come in either order, so they are put together only after the
  // loop.
  items.read(input.stream, length, (item, size) => {
    if (item === c_oSerRunType.Content) source = input.stream.GetString2LE(size);
    else if (item === c_oSerRunType.pptxDrawing) drawing = readDrawing(input, size, paragraph);
  });
  if (!drawing) return null;
  // The casts are needed because the compiler does not see the assignment inside the callback and
  // takes `drawing` for null.
  const { GraphicObj } = drawing as ParaDrawing;
  // Set only after `readDrawing` is done, which would otherwise take the text for an unknown
  // drawing and replace the object by an empty frame.
  (drawing as ParaDrawing).Source = source;
  if (GraphicObj instanceof COleObject) (drawing as ParaDrawing).Set_ParaMath(GraphicObj.m_oMathObject);
  return drawing;
}

/** Writes a drawing alone, without what a run says of it. */
export function writeDrawingItem(out: ItemOutput, framing: Framing, item: number, drawing: ParaDrawing): void {
  const { memory, params } = out;
  const mark = framing.open(memory, item);
  // If this counter has moved after the items are written, the drawing holds tracked changes, and
  // new numbers alone can make its bytes differ.
  const firstChange = params.trackRevisionId;
  drawingItems.write(out, new DrawingParts(drawing));
  if (drawing.Original && params.hasKeptParts) {
    // Covers the content of this item so far. It has to be taken before the source and the plain
    // place are added, because a look holds neither.
    const written = memory.GetData().subarray(mark, memory.pos);
    writeOriginal(out, drawing, written, params.trackRevisionId !== firstChange);
  }
  // The place from the layout goes last and in EMU, 2 mm as 72000. A direction that has no place
  // is left out.
  if (params.hasLayout) {
    const { H, V } = drawing.getPlainPlace();
    if (H !== undefined) properties.long(memory, T.PlainH, Math.round(H * 36_000));
    if (V !== undefined) properties.long(memory, T.PlainV, Math.round(V * 36_000));
  }
  closeItem(memory, mark);
}

/** Writes a drawing as an item of its run. */
export function writeDrawing(out: ItemOutput, drawing: ParaDrawing): void {
  const { memory } = out;
  const write = (): void => writeDrawingItem(out, items, c_oSerRunType.pptxDrawing, drawing);
  const { GraphicObj, Source } = drawing;
  // A kept frame is written alone although it has a Source, because the `object` field puts that
  // text inside the drawing. An embedded object is wrapped even when its Source is null.
  if (GraphicObj instanceof CKeptFrame || (Source === null && !(GraphicObj instanceof COleObject))) {
    write();
    return;
  }
  // The wrapper holds the two items that `readObject` looks for: the text for the program, if
  // there is one, and the drawing.
  const mark = items.open(memory, c_oSerRunType.Object);
  if (Source !== null) items.text(memory, c_oSerRunType.Content, Source);
  write();
  closeItem(memory, mark);
}
