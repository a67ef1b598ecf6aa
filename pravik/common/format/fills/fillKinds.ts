import { c_oKweFill } from '../../base/codes/drawing.ts';
import { historyitem_type_GradFill } from '../../base/codes/objectTypes.ts';
import { bare, bool, byte, given, list, long, nested } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { type FormatRecord, formatRecord } from '../base/formatRecord.ts';
import { type CUniColor, uniColor } from '../colors/CUniColor.ts';
import { colorsOfEffects } from '../effects/pictureEffects.ts';
import { CBlipFill } from './CBlipFill.ts';
import { srcRect } from './CSrcRect.ts';

export class CSolidFill extends formatRecord({ color: uniColor }) {
  get type() {
    return c_oKweFill.FILL_TYPE_SOLID;
  }
}

/** No fill at all: what lies behind shows through. */
export class CNoFill extends formatRecord({}) {
  get type() {
    return c_oKweFill.FILL_TYPE_NOFILL;
  }
}

/** The fill of the group that the shape belongs to. */
export class CGrpFill extends formatRecord({}) {
  get type() {
    return c_oKweFill.FILL_TYPE_GRP;
  }
}

/** A colour of a gradient at its place, from 0 to 100000. */
export class CGs extends formatRecord({ color: uniColor, pos: given(long, () => 0) }) {
  /** Stops with different colours, or at different places, have nothing in common that could be shown. */
  override compare(other: this | null | undefined): this | undefined {
    return this.IsIdentical(other) ? this.createDuplicate() : undefined;
  }
}

/** A gradient along a line. The angle is in 60000ths of a degree, clockwise from left to right. */
export class GradLin extends formatRecord({ angle: long, scale: bool }) {
  override compare(other: this | null | undefined): this | undefined {
    const common = super.compare(other);
    if (!common) return undefined;
    common.angle ??= 5_400_000;
    common.scale ??= true;
    return common;
  }
}

/** A gradient from the edges of the shape, or of a circle or rectangle, to the rectangle `rect`. */
export class GradPath extends formatRecord({ path: byte, rect: srcRect }) {
  override compare(other: this | null | undefined): this | undefined {
    return other ? (new GradPath() as this) : undefined;
  }
}

const stops: FieldKind<CGs[]> = list(nested<CGs>(() => CGs));

export class CGradFill extends formatRecord({
  colors: given(bare(stops), () => []),
  lin: nested<GradLin>(() => GradLin),
  path: nested<GradPath>(() => GradPath),
  rotateWithShape: bool,
}) {
  get type() {
    return c_oKweFill.FILL_TYPE_GRAD;
  }

  override getObjectType(): number {
    return historyitem_type_GradFill;
  }

  override compare(other: this | null | undefined): this | undefined {
    if (!(other instanceof CGradFill)) return undefined;
    const common = new CGradFill();
    common.lin = this.lin?.compare(other.lin);
    common.path = this.path?.compare(other.path);
    if (this.colors.length === other.colors.length) {
      for (const [i, stop] of this.colors.entries()) {
        const commonStop = stop.compare(other.colors[i]);
        if (!commonStop) return undefined;
        common.colors.push(commonStop);
      }
    }
    if (this.rotateWithShape === other.rotateWithShape) common.rotateWithShape = this.rotateWithShape;
    return common as this;
  }
}

export class CPattFill extends formatRecord({ ftype: byte, fgClr: uniColor, bgClr: uniColor }) {
  get type() {
    return c_oKweFill.FILL_TYPE_PATT;
  }

  override compare(other: this | null | undefined): this | undefined {
    const common = super.compare(other);
    return common?.fgClr || common?.bgClr ? common : undefined;
  }
}

export type FillKind = CSolidFill | CNoFill | CGrpFill | CGradFill | CPattFill | CBlipFill;

const fillClasses: Readonly<Record<number, new () => FillKind>> = {
  [c_oKweFill.FILL_TYPE_BLIP]: CBlipFill,
  [c_oKweFill.FILL_TYPE_NOFILL]: CNoFill,
  [c_oKweFill.FILL_TYPE_SOLID]: CSolidFill,
  [c_oKweFill.FILL_TYPE_GRAD]: CGradFill,
  [c_oKweFill.FILL_TYPE_PATT]: CPattFill,
  [c_oKweFill.FILL_TYPE_GRP]: CGrpFill,
};

/** A fill of any kind as the field of a record: the number of its kind, then what the kind holds. */
export const fillKind: FieldKind<FillKind> = {
  copy: (fill) => fill.createDuplicate() as FillKind,
  isEqual: (first, second) => (first as FormatRecord).IsIdentical(second),
  common: (first, second) => (first as FormatRecord).compare(second) as FillKind | undefined,
  write(writer, fill) {
    writer.WriteLong(fill.type);
    fill.Write_ToBinary(writer);
  },
  read(reader) {
    const Class = fillClasses[reader.GetLong()];
    const fill = Class && new Class();
    fill?.Read_FromBinary(reader);
    return fill as FillKind;
  },
};

/** The colours that a fill holds, in the order in which its operations reach them. */
export function colorsOf(fill: FillKind | undefined): (CUniColor | undefined)[] {
  switch (fill?.type) {
    case c_oKweFill.FILL_TYPE_SOLID:
      return [fill.color];
    case c_oKweFill.FILL_TYPE_GRAD:
      return fill.colors.map((stop) => stop.color);
    case c_oKweFill.FILL_TYPE_PATT:
      return [fill.bgClr, fill.fgClr];
    case c_oKweFill.FILL_TYPE_BLIP:
      return colorsOfEffects(fill.Effects);
    default:
      return [];
  }
}
