import { FormatRecord } from './formatRecord.ts';
import type { PptyReader, PptyWriter } from './ppty.ts';

/** A value record of unsigned numbers, which a presentation record holds as attributes in the order of the table. */
export class AttributeRecord extends FormatRecord {
  override readAttribute(index: number, { stream }: PptyReader): void {
    const value = stream.GetULong();
    const field = this.code.fields[index];
    if (field) (this as unknown as Record<string, number>)[field[0]] = value;
  }

  override privateWriteAttributes(writer: PptyWriter): void {
    for (const [index, [name]] of this.code.fields.entries()) {
      writer._WriteUInt2(index, (this as unknown as Record<string, number | undefined>)[name]);
    }
  }

  hasValue(): boolean {
    return this.code.fields.some(([name]) => (this as unknown as Record<string, unknown>)[name] !== undefined);
  }
}
