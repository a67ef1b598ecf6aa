import { CMemory } from '#pravik/common/base/memory/CMemory.ts';

/** The value of a hexadecimal digit; -1 for other letters. */
function digitOf(code: number): number {
  if (code >= 0x30 && code <= 0x39) return code - 0x30;
  const letter = code | 0x20;
  return letter >= 0x61 && letter <= 0x66 ? letter - 0x57 : -1;
}

/** The bytes of a picture or an object. They stand in the file as digits, millions of them, or as they are. */
export class EmbeddedData {
  private readonly memory = new CMemory();
  private firstDigit = -1;

  addLetters(codes: Uint8Array): void {
    for (const code of codes) {
      const digit = digitOf(code);
      if (digit < 0) continue;
      if (this.firstDigit < 0) this.firstDigit = digit;
      else {
        this.memory.WriteByte(16 * this.firstDigit + digit);
        this.firstDigit = -1;
      }
    }
  }

  /** Takes bytes in place of all that came before. */
  replace(bytes: Uint8Array): void {
    this.memory.Seek(0);
    this.memory.WriteBuffer(bytes, 0, bytes.length);
  }

  getBytes(): Uint8Array {
    return this.memory.GetDataUint8();
  }
}
