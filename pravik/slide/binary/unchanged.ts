import { keepItem, keptOf } from '../../common/base/records/keptItems.ts';
import { CBinaryFileWriter } from '../../common/shapes/binary/CBinaryFileWriter.ts';
import type { RecordForm } from '../../common/shapes/binary/DrawingRecord.ts';

// Above the numbers of what records and lists keep.
const cameAs = 1 << 20;
const readAs = cameAs + 1;

function bytesOf<Value>(form: RecordForm<Value>, value: Value): Uint8Array {
  const writer = new CBinaryFileWriter();
  form.write(writer, value);
  return writer.GetDataUint8();
}

/** A record that files write in more ways than one: it goes back as it came until something in it has changed. */
export const unchanged = <Value extends object>(form: RecordForm<Value>): RecordForm<Value> => ({
  read(reader) {
    const { stream } = reader;
    const body = stream.cur + 4;
    const value = form.read(reader);
    if (!value) return null;
    const bytes = stream.data.slice(body, stream.cur);
    const own = bytesOf(form, value);
    keepItem(value, cameAs, bytes);
    keepItem(value, readAs, own);
    return value;
  },
  write(writer, value) {
    const bytes = bytesOf(form, value);
    const find = (wanted: number): Uint8Array | undefined => keptOf(value).find(({ item }) => item === wanted)?.bytes;
    const before = find(readAs);
    const isSame = before?.length === bytes.length && before.every((one, index) => one === bytes[index]);
    writer.WriteBuffer(isSame ? find(cameAs)! : bytes);
  },
});
