import { methodsOf } from '../methods.ts';
import type { CMemory } from './CMemory.ts';

/** The bytes of a number in groups of 7 bits, lowest first, where the top bit says that a byte follows. */
function variableLength(value: number): number[] {
  const bytes: number[] = [];
  let rest = value;
  while (rest > 0x7f) {
    bytes.push((rest & 0x7f) | 0x80);
    rest >>>= 7;
  }
  bytes.push(rest);
  return bytes;
}

/** Records of the binary spreadsheet form: type and body size in the variable-length form, then the body. */
export const xlsbWriting = methodsOf<CMemory>()({
  XlsbStartRecord(type: number, expectedSize: number): void {
    this.WriteBuffer(variableLength(type));
    this.recordSizeAt = this.pos;
    this.WriteBuffer(variableLength(expectedSize));
    this.recordBodyAt = this.pos;
  },

  /** Closes the record. When the body is not as long as expected, its size is written anew and the body moves. */
  XlsbEndRecord(): void {
    const size = this.pos - this.recordBodyAt;
    const field = variableLength(size);
    const bodyAt = this.recordSizeAt + field.length;
    if (bodyAt !== this.recordBodyAt) {
      this.CheckSize(field.length);
      this.data.copyWithin(bodyAt, this.recordBodyAt, this.pos);
    }
    this.data.set(field, this.recordSizeAt);
    this.pos = bodyAt + size;
  },
});
