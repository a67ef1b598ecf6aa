/*
 * Defines the changes that carry a drawing's properties through the history and to other editors.
 * A FieldKind says how a value is copied, compared, written and read, and each change adds how the
 * value is put into the drawing. Distance and the two position rules have classes of their own
 * that write both values without flags; the others are made by propertyChange from a code, a kind
 * and a setting function. Setting a value does not lay out the text: the drawing's
 * Refresh_RecalcData decides that by the Type of the change.
 */
import { drawing_Inline, WRAPPING_TYPE_NONE } from '../../common/base/codes/binary/documentDrawings.ts';
import * as items from '../../common/base/codes/historyItems.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { bool, byte, long } from '../../common/base/records/kinds.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import type { ObjectWithId } from '../../common/base/services.ts';
import { registerChange } from '../../common/history/changes/CChangesBase.ts';
import { CChangesBaseProperty, type Maybe, propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import { objectById } from '../../common/history/changes/objectKinds.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { RelativeSize } from '../../common/shapes/objects/objectFrame.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaDrawing } from './ParaDrawing.ts';

/** A rule that places a drawing: an alignment, or an offset in millimetres or per cent. */
export interface PositionRule {
  /**
   * A code of c_oKweRelativeFromH in the rule across, and of c_oKweRelativeFromV in the rule down.
   */
  RelativeFrom: number;
  Align: boolean;
  /**
   * With Align this is the code of an alignment; otherwise it is an offset, whose unit depends on
   * Percent.
   */
  Value: number;
  Percent: boolean;
}

/**
 * The change uses full names where the drawing's Distance has L, T, R and B, so values have to be
 * translated between the two.
 */
export interface TextDistance {
  Left: number;
  Top: number;
  Right: number;
  Bottom: number;
}

/** A pair of values that is always there, and so travels without flags. */
abstract class CChangesFullValue<Value> extends CChangesBaseProperty<ParaDrawing, Value> {
  /**
   * Both values must be there: the casts hide a missing one from the type checker, and the kinds
   * used here would throw on it.
   */
  override WriteToBinary(writer: CMemory): void {
    this.kind.write(writer, this.New as Value);
    this.kind.write(writer, this.Old as Value);
  }
  override ReadFromBinary(reader: FT_Stream2): void {
    // The new value comes first, as it was written. In the other order, undoing and redoing would
    // change places.
    this.New = this.kind.read(reader, this);
    this.Old = this.kind.read(reader, this);
  }
}

/**
 * The order of the names is also the order of the numbers in the binary form, so it must be the
 * same for whoever writes and whoever reads.
 */
const sides = ['Left', 'Top', 'Right', 'Bottom'] as const;
const distance: FieldKind<TextDistance> = {
  copy: (value) => ({ ...value }),
  // The comparison is exact, with no tolerance for rounding.
  isEqual: (first, second) => sides.every((side) => first[side] === second[side]),
  write(writer, value) {
    for (const side of sides) writer.WriteDouble(value[side]);
  },
  read: (reader) => Object.fromEntries(sides.map((side) => [side, reader.GetDouble()])) as unknown as TextDistance,
};

export class CChangesParaDrawingDistance extends CChangesFullValue<TextDistance> {
  protected readonly kind = distance;
  protected private_SetValue(value: Maybe<TextDistance>): void {
    // A new object is built, so the drawing and the change never share one. A missing value leaves
    // the distances as they are.
    if (value) this.Class.Distance = { L: value.Left, T: value.Top, R: value.Right, B: value.Bottom };
  }
}
registerChange(items.historyitem_Drawing_Distance, CChangesParaDrawingDistance);

/** Alignments are whole numbers. */
const positionRule: FieldKind<PositionRule> = {
  copy: (value) => ({ ...value }),
  isEqual: (first, second) =>
    first.RelativeFrom === second.RelativeFrom &&
    first.Align === second.Align &&
    first.Value === second.Value &&
    first.Percent === second.Percent,
  // Align has to go before Value, because the reader learns from it which form the number has. An
  // alignment is written as a long, an offset such as 12.7 as a double, which keeps its fraction.
  write(writer, { RelativeFrom, Align, Value, Percent }) {
    writer.WriteLong(RelativeFrom);
    writer.WriteBool(Align);
    if (Align) writer.WriteLong(Value);
    else writer.WriteDouble(Value);
    // A rule without Percent is written as false.
    writer.WriteBool(Percent === true);
  },
  read(reader) {
    const RelativeFrom = reader.GetLong();
    const Align = reader.GetBool();
    // Taking the wrong form here would also shift all that is read after it.
    const Value = Align ? reader.GetLong() : reader.GetDouble();
    return { RelativeFrom, Align, Value, Percent: reader.GetBool() };
  },
};

export class CChangesParaDrawingPositionH extends CChangesFullValue<PositionRule> {
  protected readonly kind = positionRule;
  protected private_SetValue(value: Maybe<PositionRule>): void {
    // Assigning into the rule that is there, instead of replacing it, keeps UseAlign, which
    // PositionRule does not have. Without a value nothing is assigned.
    Object.assign(this.Class.PositionH, value);
  }
}
registerChange(items.historyitem_Drawing_SetPositionH, CChangesParaDrawingPositionH);

export class CChangesParaDrawingPositionV extends CChangesFullValue<PositionRule> {
  protected readonly kind = positionRule;
  protected private_SetValue(value: Maybe<PositionRule>): void {
    Object.assign(this.Class.PositionV, value);
  }
}
registerChange(items.historyitem_Drawing_SetPositionV, CChangesParaDrawingPositionV);

export const CChangesParaDrawingGraphicObject = propertyChange(
  items.historyitem_Drawing_SetGraphicObject,
  objectById<CGraphicObjectBase>(),
  (drawing: ParaDrawing, object) => {
    // Without an object the drawing is left empty, and measureObject then gives it no width and no
    // height.
    drawing.GraphicObj = object ?? null;
    object?.handleUpdateExtents();
  },
);

/**
 * Percent is a fraction in spite of its name, as getRelativeExtent multiplies by it directly: 0.5
 * of a page 210 wide gives 105. A share of 0 counts there as no relative size.
 */
const relativeSize: FieldKind<RelativeSize> = {
  copy: (value) => ({ ...value }),
  isEqual: (first, second) => first.RelativeFrom === second.RelativeFrom && first.Percent === second.Percent,
  write(writer, { RelativeFrom, Percent }) {
    writer.WriteLong(RelativeFrom);
    writer.WriteDouble(Percent);
  },
  // The fields of the literal are evaluated from left to right, so their order here must stay that
  // of the writer.
  read: (reader) => ({ RelativeFrom: reader.GetLong(), Percent: reader.GetDouble() }),
};

/**
 * Makes a kind for a record of plain numbers. The order of the names fixes the binary form: 'W',
 * 'H' on one side and 'H', 'W' on the other would swap width and height.
 */
const numbers = <Name extends string>(...names: Name[]): FieldKind<Record<Name, number>> => ({
  copy: (value) => ({ ...value }),
  isEqual: (first, second) => names.every((name) => first[name] === second[name]),
  write(writer, value) {
    for (const name of names) writer.WriteDouble(value[name]);
  },
  read: (reader) => Object.fromEntries(names.map((name) => [name, reader.GetDouble()])) as Record<Name, number>,
});

/** The changes of one property each, by the name of its field. */
export const drawingChanges = {
  DrawingType: propertyChange(items.historyitem_Drawing_SetDrawingType, byte, (drawing: ParaDrawing, type) => {
    // Without a value the drawing goes back to what a new one starts with.
    drawing.DrawingType = type ?? drawing_Inline;
  }),
  wrappingType: propertyChange(items.historyitem_Drawing_WrappingType, byte, (drawing: ParaDrawing, type) => {
    drawing.wrappingType = type ?? WRAPPING_TYPE_NONE;
  }),
  behindDoc: propertyChange(items.historyitem_Drawing_SetBehindDoc, bool, (drawing: ParaDrawing, isBehind) => {
    drawing.behindDoc = isBehind === true;
  }),
  AllowOverlap: propertyChange(items.historyitem_Drawing_SetAllowOverlap, bool, (drawing: ParaDrawing, isAllowed) => {
    drawing.AllowOverlap = isAllowed === true;
  }),
  RelativeHeight: propertyChange(items.historyitem_Drawing_SetRelativeHeight, long, (drawing: ParaDrawing, height) => {
    drawing.RelativeHeight = height ?? 0;
  }),
  SizeRelH: propertyChange(items.historyitem_Drawing_SetSizeRelH, relativeSize, (drawing: ParaDrawing, size) => {
    // Null ends the relative width. Once both relative sizes are null, measureObject can go by
    // Extent again.
    drawing.SizeRelH = size ?? null;
  }),
  SizeRelV: propertyChange(items.historyitem_Drawing_SetSizeRelV, relativeSize, (drawing: ParaDrawing, size) => {
    drawing.SizeRelV = size ?? null;
  }),
  Extent: propertyChange(items.historyitem_Drawing_SetExtent, numbers('W', 'H'), (drawing: ParaDrawing, extent) => {
    // Extent is never null in a drawing, and other methods read W and H from it unchecked, so a
    // missing value changes nothing.
    if (extent) drawing.Extent = extent;
  }),
  EffectExtent: propertyChange(
    items.historyitem_Drawing_SetEffectExtent,
    numbers('L', 'T', 'R', 'B'),
    (drawing: ParaDrawing, extent) => {
      // Handled like Extent: measureObject adds all four sides to the frame without asking whether
      // they are there.
      if (extent) drawing.EffectExtent = extent;
    },
  ),
  ParaMath: propertyChange(
    items.historyitem_Drawing_SetParaMath,
    objectById<ObjectWithId>(),
    (drawing: ParaDrawing, equation) => {
      // The object is found by its id and typed only as something with an id; the cast states that
      // it is an equation, and nothing checks it at run time.
      drawing.ParaMath = (equation as ParaDrawing['ParaMath']) ?? null;
    },
  ),
  Form: propertyChange(items.historyitem_Drawing_SetForm, bool, (drawing: ParaDrawing, isForm) => {
    drawing.Form = isForm === true;
  }),
  LayoutInCell: propertyChange(items.historyitem_Drawing_SetLayoutInCell, bool, (drawing: ParaDrawing, isInCell) => {
    drawing.LayoutInCell = isInCell === true;
  }),
  Parent: propertyChange(
    items.historyitem_Drawing_SetParent,
    objectById<Paragraph>(),
    (drawing: ParaDrawing, paragraph) => {
      // Only the field is set. The document and its layer of drawings are looked up by
      // takeDocument, which is a step of its own.
      drawing.Parent = paragraph ?? null;
    },
  ),
};
