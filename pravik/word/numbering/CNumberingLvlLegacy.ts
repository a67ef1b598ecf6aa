/*
 * Declares a record of one flag and two numbers, each of which the constructor may leave
 * undefined.
 */
import { bool, long } from '../../common/base/records/kinds.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import { wordRecord } from '../../common/base/records/wordRecord.ts';

/**
 * `>>> 0` reads the same 32 bits without a sign, so a stored -1 comes back as 4294967295.
 */
const unsignedLong: FieldKind<number> = { ...long, read: (reader) => reader.GetLong() >>> 0 };

/** How old documents space a list label. */
export class CNumberingLvlLegacy extends wordRecord({ Legacy: bool, Indent: long, Space: unsignedLong }) {
  constructor(Legacy?: boolean, Indent?: number, Space?: number) {
    super();
    this.Legacy = Legacy;
    this.Indent = Indent;
    this.Space = Space;
  }
}
