import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { long, text } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { CBaseNoIdObject } from '../../format/base/CBaseObject.ts';
import { CColorModifiers } from '../../format/colors/CColorModifiers.ts';
import { CUniColor } from '../../format/colors/CUniColor.ts';

type Item = CUniColor | CColorModifiers;

const full = 100_000;
/** How far the shades of one colour reach: from this much darker to this much lighter. */
const reach = 0.7;

/** A colour as one of several shades of it, from dark to light. */
function shadeOf(base: CUniColor, index: number, count: number): CUniColor {
  const color = base.createDuplicate();
  const place = ((index + 1) / (count + 1)) * 2 * reach - reach;
  const isMiddle = Math.abs(place) < 1e-9;
  if (isMiddle) return color;
  color.Mods ??= new CColorModifiers();
  color.Mods.addMod(place < 0 ? 'shade' : 'tint', Math.round((1 - Math.abs(place)) * full));
  return color;
}

function writeMaybe<T>(writer: CMemory, kind: FieldKind<T>, value: T | null): void {
  writer.WriteBool(value !== null);
  if (value !== null) kind.write(writer, value);
}
const readMaybe = <T>(reader: FT_Stream2, kind: FieldKind<T>): T | null =>
  reader.GetBool() ? kind.read(reader, reader) : null;

/** The colours of series and points: base colours in turn, and the variations that they take when they are used up. */
export class CChartColors extends CBaseNoIdObject {
  id: number | null = null;
  /** How the colours follow each other; "cycle" where nothing is said. */
  meth: string | null = null;
  items: Item[] = [];

  setId(id: number | null): void {
    this.id = id;
  }
  setMeth(method: string | null): void {
    this.meth = method;
  }
  addItem(item: Item): void {
    this.items.push(item);
  }

  getBaseColors(): CUniColor[] {
    return this.items.filter((item): item is CUniColor => item instanceof CUniColor);
  }
  getVariations(): CColorModifiers[] {
    return this.items.filter((item): item is CColorModifiers => item instanceof CColorModifiers);
  }

  /** As many colours as there are series or points. */
  generateColors(count: number): CUniColor[] {
    const colors = this.getBaseColors();
    if (!colors.length) return [];
    const indexes = Array.from({ length: count }, (_, index) => index);
    switch (this.meth || 'cycle') {
      case 'cycle':
        return this.generateCycleColors(colors, this.getVariations(), count);
      case 'withinLinear':
        return indexes.map((index) => shadeOf(colors[0]!, index, count));
      case 'withinLinearReversed':
        return indexes.map((index) => shadeOf(colors[0]!, count - 1 - index, count));
      case 'acrossLinear':
      case 'acrossLinearReversed': {
        const across = indexes.map((index) => {
          const base = Math.floor((index * colors.length) / count);
          const first = Math.ceil((base * count) / colors.length);
          const next = Math.ceil(((base + 1) * count) / colors.length);
          return shadeOf(colors[base]!, index - first, next - first);
        });
        return this.meth === 'acrossLinear' ? across : across.reverse();
      }
      default:
        return [];
    }
  }

  /** The base colours again and again, each time with the next variation in place of what modifies them. */
  generateCycleColors(
    colors: readonly CUniColor[],
    variations: readonly CColorModifiers[],
    count: number,
  ): CUniColor[] {
    return Array.from({ length: count }, (_, index) => {
      const color = colors[index % colors.length]!.createDuplicate();
      const variation = variations[Math.floor(index / colors.length) % variations.length];
      if (variation) color.Mods = variation.createDuplicate();
      return color;
    });
  }

  createDuplicate(): CChartColors {
    const copy = new CChartColors();
    copy.id = this.id;
    copy.meth = this.meth;
    copy.items = this.items.map((item) => item.createDuplicate());
    return copy;
  }

  WriteToBinary(writer: CMemory): void {
    writeMaybe(writer, text, this.meth);
    writeMaybe(writer, long, this.id);
    writer.WriteLong(this.items.length);
    for (const item of this.items) {
      writer.WriteBool(item instanceof CUniColor);
      item.Write_ToBinary(writer);
    }
  }

  ReadFromBinary(reader: FT_Stream2): void {
    this.meth = readMaybe(reader, text);
    this.id = readMaybe(reader, long);
    for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--) {
      const item = reader.GetBool() ? new CUniColor() : new CColorModifiers();
      item.Read_FromBinary(reader);
      this.items.push(item);
    }
  }
}

/** A chart holds its colours as one value: another set takes the place of the old one. */
export const chartColors: FieldKind<CChartColors> = {
  copy: (colors) => colors.createDuplicate(),
  isEqual: Object.is,
  write: (writer, colors) => colors.WriteToBinary(writer),
  read(reader) {
    const colors = new CChartColors();
    colors.ReadFromBinary(reader);
    return colors;
  },
};
