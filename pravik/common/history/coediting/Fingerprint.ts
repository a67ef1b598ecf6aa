import type { CMemory } from '../../base/memory/CMemory.ts';
import { crc32 } from '../../base/zip/crc32.ts';

/** By which people who work in one document know whether they have the same. It is that of all that is written, in however many parts. */
export class Fingerprint<Memory extends CMemory = CMemory> {
  private value = 0;

  constructor(readonly memory: Memory) {}

  /** The next part is what this writes. */
  add(write: () => unknown): void {
    const { memory } = this;
    memory.pos = 0;
    write();
    this.value = crc32(memory.data.subarray(0, memory.pos), this.value);
  }

  get text(): string {
    return this.value.toString(16);
  }
}
