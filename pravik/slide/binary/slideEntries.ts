import { arrayOf, DrawingRecord, int32 } from '../../common/shapes/binary/DrawingRecord.ts';

/** A place in a list of the file. */
export interface Place {
  place: number | null;
}
export const place = new DrawingRecord<Place>(() => ({ place: null }), [int32(0, 'place')]);

/**
 * The places of a slide's layout and of its notes, the number by which sections of the file know it, and the place by which
 * links do.
 */
export interface SlideEntry {
  layout: number | null;
  notes: number | null;
  id: number | null;
  link: number | null;
}
const entry = new DrawingRecord<SlideEntry>(
  () => ({ layout: null, notes: null, id: null, link: null }),
  [int32(0, 'layout'), int32(1, 'notes'), int32(2, 'id'), int32(3, 'link')],
);
const list = arrayOf(entry);

export const slideEntries = new DrawingRecord<{ entries: SlideEntry[] }>(() => ({ entries: [] }), null, [
  {
    types: [0],
    read(reader, into) {
      into.entries = list.read(reader) ?? [];
    },
    write: (writer, { entries }) => writer.WriteRecord1(0, entries, (values) => list.write(writer, values)),
  },
]);
