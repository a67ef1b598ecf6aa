/*
 * Holds the line and font styles of a diagram's theme and moves them between records and the
 * binary stream. Numbers are read as unsigned, so a stored -1 comes back as 4294967295. Reading
 * and writing must agree on the numbers of child records and attributes, since those alone tell
 * what follows in the stream.
 */
import { given, long, nested } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { AttributeRecord } from '../base/AttributeRecord.ts';
import { formatRecord } from '../base/formatRecord.ts';
import type { PptyReader, PptyWriter } from '../base/ppty.ts';
import type { PptyPartReader, PptyPartWriter } from '../base/pptyParts.ts';
import { type CUniColor, uniColor } from '../colors/CUniColor.ts';

// The styles of lines and of texts that the theme of a diagram adds.

const unsigned: FieldKind<number> = { ...long, read: (reader) => reader.GetLong() >>> 0 };

/** Rounding, the two ends, the pattern. */
class LineEx extends formatRecord(
  { rndg: unsigned, start: unsigned, startSize: unsigned, end: unsigned, endSize: unsigned, pattern: unsigned },
  AttributeRecord,
) {}

/** The look of a line drawn by hand. */
class Sketch extends formatRecord(
  { lnAmp: unsigned, fillAmp: unsigned, lnWeight: unsigned, numPts: unsigned },
  AttributeRecord,
) {}

export class CLineStyle extends formatRecord({
  lineEx: given(
    nested<LineEx>(() => LineEx),
    () => new LineEx(),
  ),
  sketch: given(
    nested<Sketch>(() => Sketch),
    () => new Sketch(),
  ),
}) {
  override readChild(type: number, reader: PptyReader): boolean {
    // The child's number is its place in this list: 0 is lineEx, 1 is sketch, the same numbers
    // that writeChildren uses. Another number finds nothing, so the method returns false without
    // reading.
    const record = [this.lineEx, this.sketch][type];
    record?.fromPPTY(reader);
    return record !== undefined;
  }

  override writeChildren(writer: PptyWriter): void {
    this.writeRecord2(writer, 0, this.lineEx);
    // An empty sketch is left out, while lineEx is written even when nothing in it is set.
    if (this.sketch.hasValue()) this.writeRecord2(writer, 1, this.sketch);
  }
}

class FontPropsObject extends formatRecord({ color: uniColor }) {}

/** The colour and the kind of a text. */
export class CFontProps extends formatRecord({
  style: unsigned,
  fontPropsObject: given(
    nested<FontPropsObject>(() => FontPropsObject),
    () => new FontPropsObject(),
  ),
}) {
  /** With `saveFormatting` the copy's colour is the computed one and no longer asks a theme. */
  override createDuplicate(saveFormatting = false): this {
    const copy = super.createDuplicate();
    const color: CUniColor | undefined = this.fontPropsObject.color;
    // The copy must hold its own fontPropsObject here, or this would also replace the source's
    // colour. Without a colour it stays undefined.
    if (saveFormatting) copy.fontPropsObject.color = color?.saveSourceFormatting();
    return copy;
  }

  /**
   * The index is not looked at, as the style is the one attribute that privateWriteAttributes
   * writes.
   */
  override readAttribute(_index: number, { stream }: PptyReader): void {
    this.style = stream.GetULong();
  }

  override readChild(type: number, reader: PptyPartReader): boolean {
    if (type !== 0) return false;
    // A null from the reader becomes undefined, the form an unset colour has here.
    this.fontPropsObject.color = reader.ReadUniColor() ?? undefined;
    return true;
  }

  override privateWriteAttributes(writer: PptyWriter): void {
    writer._WriteUInt2(0, this.style);
  }

  override writeChildren(writer: PptyPartWriter): void {
    const { color } = this.fontPropsObject;
    // Without a colour no record 0 is written, so reading it back leaves the colour unset.
    if (color) writer.WriteRecord1(0, color, (value) => writer.WriteUniColor(value));
  }
}
