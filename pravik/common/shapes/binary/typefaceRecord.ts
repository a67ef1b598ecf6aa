import { DrawingRecord, kept, type RecordForm, text } from './DrawingRecord.ts';

const record = new DrawingRecord<{ name?: string }>(
  () => ({}),
  [kept('text', 0), kept('text', 1), kept('text', 2), text(3, 'name')],
);

/** Names that stand for the fonts of the theme. */
const isReference = (name: string): boolean => name.startsWith('+mj') || name.startsWith('+mn');

/** A font by its name. */
export const typeface: RecordForm<string> = {
  read: (reader) => record.read(reader).name ?? '',
  write(writer, name) {
    if (name && !isReference(name)) writer.font_map[name] = true;
    record.write(writer, { name });
  },
};
