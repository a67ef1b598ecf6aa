import { KweFormat } from '../../base/namespaces.ts';
import { type NestedRecord, nested } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import type { PptyReader, PptyWriter } from './ppty.ts';

/** A value record whose class lies in a layer above, as the records below see it. */
export type UpperRecord = NestedRecord & {
  fromPPTY(reader: PptyReader): void;
  toPPTY(writer: PptyWriter): void;
};

/** A class of the namespace by its name: the layer above has put it there when an editor started. */
export function upperClass(name: string): new () => UpperRecord {
  const Class: unknown = Reflect.get(KweFormat, name);
  if (typeof Class !== 'function') throw new Error(`KweFormat has no class ${name}`);
  return Class as new () => UpperRecord;
}

export const upperRecord = (name: string): FieldKind<UpperRecord> => nested<UpperRecord>(() => upperClass(name));
