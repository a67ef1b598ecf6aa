/*
 * Carries child records through as raw bytes with their type, in the order they were read; writing
 * picks only the types of its own field, so several fields can share one list.
 */
import type { KeptRecord } from '../../common/shapes/binary/CKeptFrame.ts';
import { type ChildField, recordEnd } from '../../common/shapes/binary/DrawingRecord.ts';

/** Child records that nothing here interprets: they go back as they came. */
export const keptRecords = (...types: readonly number[]): ChildField<{ records: readonly KeptRecord[] }> => ({
  types,
  read({ stream }, into, type) {
    const end = recordEnd(stream);
    into.records = [...into.records, { type, bytes: stream.data.slice(stream.cur, end) }];
    // Slicing doesn't move the stream, so it is set past the record here.
    stream.Seek2(end);
  },
  write(writer, { records }) {
    for (const { type, bytes } of records)
      if (types.includes(type)) writer.WriteRecord1(type, bytes, (kept) => writer.WriteBuffer(kept));
  },
});
