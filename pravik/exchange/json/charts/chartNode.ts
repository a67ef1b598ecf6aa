import type { CPartObject } from '../../../common/format/base/partObject.ts';
import type { CTextBody } from '../../../common/shapes/objects/text/CTextBody.ts';
import { type Codec, isObject, listOf, type NodeCodec, node, orNull, type Row } from '../base/node.ts';

/** A value that only some parts of a kind have. */
export const unlessUnset = <T>(row: Row<T>): Row<T> => ({ ...row, isPlain: false });

/** A part of a chart: its keys stand in the order of the alphabet, and values that are unset are null. */
export const chartNode = <T extends object>(
  make: () => T,
  rows: readonly Row<NoInfer<T>>[],
  constant: Readonly<Record<string, unknown>> = {},
): NodeCodec<T> =>
  node(
    make,
    rows
      .map((row) => (row.isPlain ? orNull(row) : row))
      .sort((one, other) => (one.key.toLowerCase() < other.key.toLowerCase() ? -1 : 1)),
    constant,
  );

/** A list of parts, which a part takes one after the other. */
export const partsOf =
  <T extends CPartObject>() =>
  <Name extends keyof T & string, Item extends CPartObject>(
    key: string,
    name: T[Name] extends readonly CPartObject[] ? Name : never,
    codec: Codec<Item>,
  ): Row<T> => ({
    key,
    write: (from, writer) => (from[name as Name] as unknown as Item[]).map((item) => codec.write(item, writer)),
    read(json, into, reader) {
      for (const one of listOf(json)) {
        const item = codec.read(one, reader);
        if (item) into.addPart(name, item);
      }
    },
  });

/** The text of a part, or how its text looks. */
export const textBody: Codec<CTextBody> = {
  write: (body, writer) => writer?.SerTxPr(body),
  read: (json, reader) => (isObject(json) && reader ? reader.TxPrFromJSON(json, null) : undefined),
};
