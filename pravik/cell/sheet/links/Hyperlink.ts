import type { CMemory } from '../../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../../common/base/memory/FT_Stream2.ts';
import type { WorksheetRange } from '../ranges/WorksheetRange.ts';

/** A link of cells: to an address elsewhere, to a place in the workbook, or both. */
export class Hyperlink {
  Ref: WorksheetRange | null = null;
  Hyperlink: string | null = null;
  Location: string | null = null;
  Tooltip: string | null = null;
  /** Somebody followed the link since the workbook was opened. */
  bVisited = false;

  clone(): Hyperlink {
    return Object.assign(new Hyperlink(), this);
  }

  /** Where in this workbook the link leads. Some programs write such places as addresses that begin with "#". */
  get place(): string | null {
    if (!this.Hyperlink) return this.Location;
    return this.Hyperlink.startsWith('#') ? this.Hyperlink.slice(1) : null;
  }

  /**
   * The link with its place as a change leaves it. Places in other files stay, and so does one whose cells are gone: then it is
   * another link all the same, for it leads to something else.
   */
  withPlace(move: (place: string) => string): Hyperlink {
    const { place } = this;
    const next = place && move(place);
    if (!next || next === place) return this;
    if (next.includes('#REF!')) return this.clone();
    return Object.assign(this.clone(), { Hyperlink: null, Location: next });
  }

  /** A link that leads somewhere. */
  isValid(): boolean {
    return Boolean(this.Hyperlink || this.Location);
  }

  isEqual(other: Hyperlink): boolean {
    return this.Hyperlink === other.Hyperlink && this.Location === other.Location && this.Tooltip === other.Tooltip;
  }

  getVisited(): boolean {
    return this.bVisited;
  }

  setVisited(value: boolean): void {
    this.bVisited = value;
  }

  Write_ToBinary2(writer: CMemory): void {
    for (const text of [this.Hyperlink, this.Location, this.Tooltip]) {
      writer.WriteBool(text !== null);
      if (text !== null) writer.WriteString2(text);
    }
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    const read = (): string | null => (reader.GetBool() ? reader.GetString2() : null);
    this.Hyperlink = read();
    this.Location = read();
    this.Tooltip = read();
  }
}
