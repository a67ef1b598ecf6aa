import type { OfficeRecord } from '../escher/index.ts';
import { Rec } from './codes.ts';

// Where a disk has lost a sector, a file has zeros in its place.

const texts: readonly number[] = [Rec.wideText, Rec.narrowText];
/** One zero may end a text. */
const isHollow = ({ data }: OfficeRecord): boolean =>
  data.some((byte, at) => byte === 0 && data[at + 1] === 0 && data[at + 2] === 0 && data[at + 3] === 0);

/** Whether something within a record is gone: no kind of records has the number 0. */
export function hasHole(whole: OfficeRecord | undefined): boolean {
  const records = whole ? [whole] : [];
  for (const record of records) {
    if (record.type === 0 || (texts.includes(record.type) && isHollow(record))) return true;
    for (const child of record.children) records.push(child);
  }
  return false;
}
