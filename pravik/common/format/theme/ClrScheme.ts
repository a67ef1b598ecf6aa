import { g_clr_MAX, g_clr_MIN } from '../../base/codes/schemeColors.ts';
import { given, list, long, nested, text } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { formatRecord } from '../base/formatRecord.ts';
import type { PptyPartReader, PptyPartWriter } from '../base/pptyParts.ts';
import { type CUniColor, uniColor } from '../colors/CUniColor.ts';

/** A colour of a scheme's variations. */
export class CVarColor extends formatRecord({ unicolor: uniColor }) {
  override readChild(type: number, reader: PptyPartReader): boolean {
    if (type !== 0) return false;
    this.unicolor = reader.ReadUniColor() ?? undefined;
    return true;
  }

  override writeChildren(writer: PptyPartWriter): void {
    if (this.unicolor) writer.WriteRecord1(0, this.unicolor, (color) => writer.WriteUniColor(color));
  }
}

/** One of the sets of colours that the theme of a diagram offers beside its own. */
export class CVariationClrScheme extends formatRecord({
  varColor: given(list(nested<CVarColor>(() => CVarColor)), () => []),
}) {
  override readChild(type: number, reader: PptyPartReader): boolean {
    if (type !== 0) return false;
    const color = new CVarColor();
    color.fromPPTY(reader);
    this.varColor.push(color);
    return true;
  }

  override writeChildren(writer: PptyPartWriter): void {
    for (const color of this.varColor) this.writeRecord2(writer, 0, color);
  }
}

/** What the theme of a diagram adds to a colour scheme. */
export class CClrSchemeExtLst extends formatRecord({
  background: nested<CVarColor>(() => CVarColor),
  variationClrSchemeLst: given(list(nested<CVariationClrScheme>(() => CVariationClrScheme)), () => []),
  /** The id of a built-in scheme. */
  schemeEnum: long,
}) {}

type SchemeColors = (CUniColor | null | undefined)[];

const schemeColors: FieldKind<SchemeColors> = {
  copy: (colors) => colors.map((color) => color?.createDuplicate()),
  isEqual(first, second) {
    for (let i = g_clr_MIN; i <= g_clr_MAX; i++) {
      const color = first[i];
      if (color ? !color.IsIdentical(second[i]) : second[i]) return false;
    }
    return true;
  },
  write(writer, colors) {
    for (let i = g_clr_MIN; i <= g_clr_MAX; i++) {
      writer.WriteBool(!!colors[i]);
      colors[i]?.Write_ToBinary(writer);
    }
  },
  read(reader) {
    const colors: SchemeColors = [];
    for (let i = g_clr_MIN; i <= g_clr_MAX; i++) {
      if (!reader.GetBool()) continue;
      const color = uniColor.read(reader, colors);
      color.Calculate();
      colors[i] = color;
    }
    return colors;
  },
};

/** The twelve named colours of a theme. */
export class ClrScheme extends formatRecord({
  name: text,
  /** By slot: those that a colour map points at hold no colour of their own. */
  colors: given(schemeColors, () => []),
  clrSchemeExtLst: nested<CClrSchemeExtLst>(() => CClrSchemeExtLst),
}) {
  addColor(index: number, color: CUniColor): void {
    color.Calculate();
    this.colors[index] = color;
  }

  /** Whether the names and the colours are the same; what diagrams add plays no part. */
  isIdentical(other: ClrScheme | null | undefined): boolean {
    return other instanceof ClrScheme && this.name === other.name && schemeColors.isEqual(this.colors, other.colors);
  }
}

export const clrScheme: FieldKind<ClrScheme> = nested<ClrScheme>(() => ClrScheme);
