import { type OfficeRecord, wideText } from '../escher/index.ts';
import { Rec } from './codes.ts';

/** One of the texts that a record holds; an empty one where it has none. */
export function textIn(record: OfficeRecord | undefined, instance?: number): string {
  const found = record?.child(Rec.text, instance);
  return found ? wideText(found.data) : '';
}
