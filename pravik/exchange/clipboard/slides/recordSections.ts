/*
 * Builds and reads sections whose records share one form: the writer puts each value into a record
 * of type 0, and the reader adds what it reads to a list.
 */
import type { CBinaryFileWriter } from '../../../common/shapes/binary/CBinaryFileWriter.ts';
import type { RecordForm } from '../../../common/shapes/binary/DrawingRecord.ts';
import type { PayloadSection, RecordReader } from './slidePayload.ts';

export const recordSection = <T>(name: string, values: readonly T[], form: RecordForm<T>): PayloadSection => ({
  name,
  records: values.map(
    (value) => (writer: CBinaryFileWriter) => writer.WriteRecord1(0, value, () => form.write(writer, value)),
  ),
});
export const recordReader =
  <T>(into: T[], form: RecordForm<T>): RecordReader =>
  (loader) => {
    // Passes over the type byte.
    loader.stream.Skip2(1);
    const value = form.read(loader);
    if (value) into.push(value);
  };
