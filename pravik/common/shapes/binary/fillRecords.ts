import {
  BlipChild,
  BlipFillAttribute,
  BlipFillChild,
  GradientAttribute,
  GradientChild,
  PatternChild,
  TileAttribute,
} from '../../base/codes/binary/presentationBinary.ts';
import { c_oKweFill } from '../../base/codes/drawing.ts';
import { FileStream } from '../../base/memory/FT_Stream2.ts';
import { keepItem, keptOf } from '../../base/records/keptItems.ts';
import type { CUniColor } from '../../format/colors/CUniColor.ts';
import { CAlphaModFix } from '../../format/effects/effects.ts';
import { CBlipFill, CBlipFillStretch, CBlipFillTile } from '../../format/fills/CBlipFill.ts';
import { CSrcRect } from '../../format/fills/CSrcRect.ts';
import { CUniFill } from '../../format/fills/CUniFill.ts';
import {
  CGradFill,
  CGrpFill,
  CGs,
  CNoFill,
  CPattFill,
  CSolidFill,
  type FillKind,
  GradLin,
  GradPath,
} from '../../format/fills/fillKinds.ts';
import { CorrectUniColorAlpha, uniColor } from './colorRecords.ts';
import {
  arrayOf,
  byte,
  type ChildField,
  child,
  converted,
  DrawingRecord,
  flag,
  int32,
  kept,
  keptChild,
  mark,
  oneOf,
  type RecordForm,
  text,
  within,
} from './DrawingRecord.ts';
import { pictureEffect } from './effectRecords.ts';

// Rectangles within pictures and shapes: files count the edges from their own sides, the model from the left and the top

/** Insets as texts, in thousandths of a percent. */
class StoredRect {
  l?: string;
  t?: string;
  r?: string;
  b?: string;
}
const storedRect = new DrawingRecord<StoredRect>(
  () => new StoredRect(),
  [text(0, 'l'), text(1, 't'), text(2, 'r'), text(3, 'b')],
);

const percentOf = (thousandths: string | undefined): number => (Number.parseInt(thousandths ?? '', 10) || 0) / 1000;
const thousandthsOf = (percent: number | undefined): string | undefined =>
  percent === undefined ? undefined : String(Math.round(percent * 1000));
const fromFarSide = (edge: number | undefined): number | undefined => (edge === undefined ? undefined : 100 - edge);

/** The part of a picture that is seen when it fills more or less than the whole shape. */
function visiblePart(before: number, after: number): [before: number, after: number] {
  const size = 100 - before - after;
  return size > 0 ? [(-100 * before) / size, (-100 * after) / size] : [0, 0];
}

function rectOf({ l, t, r, b }: StoredRect, isMain: boolean): CSrcRect | null {
  if ([l, t, r, b].every((inset) => inset === undefined)) return null;
  let [left, right] = [percentOf(l), percentOf(r)];
  let [top, bottom] = [percentOf(t), percentOf(b)];
  if (!isMain) {
    [left, right] = visiblePart(left, right);
    [top, bottom] = visiblePart(top, bottom);
  }
  right = 100 - right;
  bottom = 100 - bottom;
  return new CSrcRect(Math.min(left, right), Math.min(top, bottom), Math.max(left, right), Math.max(top, bottom));
}

function storedRectOf({ l, t, r, b }: CSrcRect): StoredRect {
  const insets = { l, t, r: fromFarSide(r), b: fromFarSide(b) };
  const stored = new StoredRect();
  for (const side of ['l', 't', 'r', 'b'] as const) {
    const inset = thousandthsOf(insets[side]);
    if (inset !== undefined) stored[side] = inset;
  }
  return stored;
}

const edgesOf = ({ l, t, r, b }: { [Side in 'l' | 't' | 'r' | 'b']?: unknown }): string => [l, t, r, b].join();
const ownInsets = keptChild(0);
const filledInsets = keptChild(1);

/**
 * The insets of a file, while the rectangle is the one that they gave: it can have the edges that face each other in turn, or
 * be the part that is seen of a picture which fills another rectangle.
 */
function ownInsetsOf(rect: CSrcRect, isMain = true): StoredRect | undefined {
  const bytes = keptOf(rect).find(({ item }) => item === (isMain ? ownInsets : filledInsets))?.bytes;
  if (!bytes) return undefined;
  const stored = new StoredRect();
  storedRect.readAttributes(new FileStream(bytes), bytes.length, stored);
  const before = rectOf(stored, isMain);
  return before && edgesOf(before) === edgesOf(rect) ? stored : undefined;
}

const mainRect: RecordForm<CSrcRect> = {
  read(reader) {
    const { stream } = reader;
    const body = stream.cur + 4;
    const stored = storedRect.read(reader);
    const rect = rectOf(stored, true);
    if (rect && edgesOf(storedRectOf(rect)) !== edgesOf(stored))
      keepItem(rect, ownInsets, stream.data.slice(body, stream.cur));
    return rect;
  },
  write: (writer, rect) => storedRect.write(writer, ownInsetsOf(rect) ?? storedRectOf(rect)),
};
/** A rectangle; that which a picture fills can come out as the part of the picture that is seen. */
export const rectangle = (isMain: boolean): RecordForm<CSrcRect> =>
  isMain ? mainRect : converted(storedRect, (stored) => rectOf(stored, false), storedRectOf);

// Pictures

const image = new DrawingRecord<{ id?: string }>(() => ({}), [text(0, 'id')]);

/** The picture itself with what is done to its colours. Its id goes through the steps of reader and writer. */
export const blip = new DrawingRecord<CBlipFill>(
  () => new CBlipFill(),
  [],
  [
    child(BlipChild.Effects, 'Effects', arrayOf(pictureEffect)),
    {
      types: [BlipChild.Image],
      read: (reader, into) => reader.initAfterBlipFill(image.read(reader).id ?? '', into),
      write(writer, { RasterImageId }) {
        const id = writer.prepareRasterImageIdForWrite(RasterImageId ?? '');
        writer.WriteRecord1(BlipChild.Image, { id }, (value) => image.write(writer, value));
      },
    },
  ],
  1,
);

const tile = new DrawingRecord<CBlipFillTile>(
  () => new CBlipFillTile(),
  [
    int32(TileAttribute.OffsetX, 'tx'),
    int32(TileAttribute.OffsetY, 'ty'),
    int32(TileAttribute.ScaleX, 'sx'),
    int32(TileAttribute.ScaleY, 'sy'),
    byte(TileAttribute.Flip, 'flip'),
    byte(TileAttribute.Align, 'algn'),
  ],
);

/** Where a picture says which part of it is seen, the rectangle that it fills stays apart from that. */
const stretch: ChildField<CBlipFill> = {
  types: [BlipFillChild.Stretch],
  read(reader, into) {
    into.stretch = new CBlipFillStretch();
    const { stream } = reader;
    // The rectangle is all that the record holds, behind its type and two lengths.
    const body = stream.cur + 9;
    const insets = within(0, storedRect).read(reader);
    const rect = insets && rectOf(insets, true);
    if (!rect || rect.isFullRect()) return;
    if (into.srcRect) into.stretch.fillRect = rect;
    else {
      into.srcRect = rectOf(insets, false)!;
      keepItem(into.srcRect, filledInsets, stream.data.slice(body, stream.cur));
    }
  },
  write(writer, { stretch: filled, srcRect }) {
    if (!filled) return;
    const own = srcRect && ownInsetsOf(srcRect, false);
    writer.WriteRecord1(BlipFillChild.Stretch, filled, ({ fillRect }) =>
      writer.WriteRecord1(0, fillRect ?? new CSrcRect(), (rect) =>
        storedRect.write(writer, own ?? ownInsetsOf(rect) ?? storedRectOf(rect)),
      ),
    );
  },
};

const sourceRect = child<CBlipFill, CSrcRect>(BlipFillChild.SourceRect, 'srcRect', mainRect);

const blipFill = new DrawingRecord<CBlipFill>(
  () => new CBlipFill(),
  [kept('int32', BlipFillAttribute.Dpi), flag(BlipFillAttribute.RotateWithShape, 'rotWithShape')],
  [
    {
      types: [BlipFillChild.Blip],
      read: (reader, into) => void blip.readInto(reader, into),
      write: (writer, from) => writer.WriteRecord1(BlipFillChild.Blip, from, (fill) => blip.write(writer, fill)),
    },
    {
      ...sourceRect,
      write(writer, from) {
        const isFilled = from.stretch && from.srcRect && ownInsetsOf(from.srcRect, false);
        if (!isFilled) sourceRect.write(writer, from);
      },
    },
    child(BlipFillChild.Tile, 'tile', tile),
    stretch,
  ],
);

// Gradients and patterns

const stop = new DrawingRecord<CGs>(() => new CGs(), [int32(0, 'pos')], [child(0, 'color', uniColor)]);
const linear = new DrawingRecord<GradLin>(() => new GradLin(), [int32(0, 'angle'), flag(1, 'scale')]);
const path = new DrawingRecord<GradPath>(() => new GradPath(), [byte(0, 'path')], [child(0, 'rect', mainRect)]);
const gradient = new DrawingRecord<CGradFill>(
  () => new CGradFill(),
  [kept('byte', GradientAttribute.Flip), flag(GradientAttribute.RotateWithShape, 'rotateWithShape')],
  [
    child(GradientChild.Stops, 'colors', arrayOf(stop)),
    child(GradientChild.Linear, 'lin', linear),
    child(GradientChild.Path, 'path', path),
  ],
);

const pattern = new DrawingRecord<CPattFill>(
  () => new CPattFill(),
  [byte(0, 'ftype')],
  [child(PatternChild.Foreground, 'fgClr', uniColor), child(PatternChild.Background, 'bgClr', uniColor)],
);

const solid = new DrawingRecord<CSolidFill>(() => new CSolidFill(), null, [child(0, 'color', uniColor)]);

const kinds: Readonly<Record<number, RecordForm<FillKind>>> = {
  [c_oKweFill.FILL_TYPE_BLIP]: blipFill as unknown as RecordForm<FillKind>,
  [c_oKweFill.FILL_TYPE_NOFILL]: mark<FillKind>(() => new CNoFill()),
  [c_oKweFill.FILL_TYPE_SOLID]: solid as unknown as RecordForm<FillKind>,
  [c_oKweFill.FILL_TYPE_GRAD]: gradient as unknown as RecordForm<FillKind>,
  [c_oKweFill.FILL_TYPE_PATT]: pattern as unknown as RecordForm<FillKind>,
  [c_oKweFill.FILL_TYPE_GRP]: mark<FillKind>(() => new CGrpFill()),
};

/** Whether a colour says already how opaque it is, 0 to 255. */
function isOfOpacity(color: CUniColor | undefined, opacity: number): boolean {
  const alpha = color?.Mods?.Mods.find(({ name }) => name === 'alpha')?.val;
  return alpha !== undefined && Math.abs((alpha * 255) / 100_000 - opacity) < 1e-6;
}

/** The opacity of a fill travels with its colours, that of a picture as an effect. */
function withOpacity(uniFill: CUniFill): FillKind {
  const { fill: own, transparent } = uniFill;
  if (transparent === undefined) return own!;
  const fill = own!.createDuplicate() as FillKind;
  const give = (...colors: (CUniColor | undefined)[]): void => {
    for (const color of colors) if (!isOfOpacity(color, transparent)) CorrectUniColorAlpha(color, transparent);
  };
  if (fill instanceof CSolidFill) give(fill.color);
  else if (fill instanceof CPattFill) give(fill.fgClr, fill.bgClr);
  else if (fill instanceof CGradFill) give(...fill.colors.map(({ color }) => color));
  else if (fill instanceof CBlipFill) {
    const effect = new CAlphaModFix();
    effect.amt = Math.trunc((transparent * 100_000) / 255 + 1e-6);
    const at = fill.Effects.findLastIndex((one) => one instanceof CAlphaModFix);
    fill.Effects = at < 0 ? [...fill.Effects, effect] : fill.Effects.with(at, effect);
  }
  return fill;
}

const anyKind = oneOf<FillKind>(kinds, ({ type }) => type);

/** A fill of any kind. A record without a kind says nothing. */
export const uniFill: RecordForm<CUniFill> = {
  read(reader) {
    const fill = anyKind.read(reader);
    if (!fill) return null;
    const result = new CUniFill();
    result.fill = fill;
    result.checkTransparent();
    return result;
  },
  write(writer, value) {
    if (value.fill) anyKind.write(writer, withOpacity(value));
  },
};
