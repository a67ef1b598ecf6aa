import type { FieldKind } from '../../base/records/record.ts';

/** The space between the cells of a table. Null says that there is none, which is not the same as saying nothing. */
export const cellSpacing: FieldKind<number | null> = {
  isPlain: true,
  isNullable: true,
  writesNull: true,
  copy: (value) => value,
  isEqual: Object.is,
  write(writer, value) {
    writer.WriteBool(value === null);
    if (value !== null) writer.WriteDouble(value);
  },
  read: (reader) => (reader.GetBool() ? null : reader.GetDouble()),
};
