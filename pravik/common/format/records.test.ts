/*
 * Puts random records of the exported format classes through copying, the binary form of the
 * history and merging, and expects equal records back. The classes are picked from the exports by
 * their prototype, so a newly exported record class is tested without being listed here. Each
 * record gets its content by reading random bytes with its own reader.
 */
import { beforeAll, expect, test } from 'vitest';
import { CMemory } from '../base/memory/CMemory.ts';
import { FT_Stream2 } from '../base/memory/FT_Stream2.ts';
import { KweFormat } from '../base/namespaces.ts';
import { FormatRecord } from './base/formatRecord.ts';
import { CBaseEffect } from './effects/CBaseEffect.ts';
import * as format from './exports.ts';
import '../index.ts';
import '../../word/index.ts';

type RecordClass = new () => FormatRecord;

const classes = Object.entries(format).filter(
  (entry): entry is [string, RecordClass] =>
    typeof entry[1] === 'function' && entry[1].prototype instanceof FormatRecord && !/^CBase/.test(entry[0]),
);

/** The same numbers in every run. */
function randomNumbers(seed: number): () => number {
  let state = seed;
  return () => {
    // The mask keeps the state within 31 bits, so the result runs from 0 up to, but not including,
    // 1.
    state = (state * 1_103_515_245 + 12_345) & 0x7fff_ffff;
    return state / 0x8000_0000;
  };
}

/** A record with random fields: what its reader makes of random data, in which small numbers are frequent. */
function randomRecord(Class: RecordClass, random: () => number): FormatRecord {
  // About six bytes in ten are 0, the others lie between 1 and 30.
  const data = Uint8Array.from({ length: 400 }, () => (random() < 0.6 ? 0 : 1 + Math.floor(random() * 30)));
  const record = new Class();
  record.Read_FromBinary(new FT_Stream2(data));
  // A tab stop that clears another one does so anew in each merge.
  if (record instanceof format.TextListStyle) for (const level of record.levels) if (level) level.Tabs = undefined;
  return record;
}

function throughHistory(record: FormatRecord): FormatRecord {
  const memory = new CMemory();
  record.Write_ToBinary(memory);
  const reader = new FT_Stream2(memory.GetData());
  // An effect writes its type before its fields, so the type has to be taken off before the fields
  // are read.
  if (record instanceof CBaseEffect) expect(reader.GetLong()).toBe(record.Type);
  const read = new (record.constructor as RecordClass)();
  read.Read_FromBinary(reader);
  // Reader and writer must agree on the length, or whatever follows a record would be read from
  // the wrong place.
  expect(reader.cur).toBe(memory.GetCurPosition());
  return read;
}

// Stand-ins for records of the layers above.
beforeAll(() => Object.assign(KweFormat, { Scene3d: format.CSrcRect, Sp3d: format.CSrcRect }));

test.each(classes)('%s survives its copy, its history form and merging', (name, Class) => {
  // The seed depends on the class name alone, so a failure comes back in each run.
  const random = randomNumbers(name.length * 7919 + name.charCodeAt(2));
  for (let i = 0; i < 60; i++) {
    const record = randomRecord(Class, random);
    expect(record.createDuplicate().IsIdentical(record)).toBe(true);
    expect(throughHistory(record).IsIdentical(record)).toBe(true);
    const merged = randomRecord(Class, random);
    merged.merge(record);
    const again = merged.createDuplicate();
    // Merging the same record a second time must change nothing.
    again.merge(record);
    expect(again.IsIdentical(merged)).toBe(true);
    const common = record.compare(merged);
    if (common) expect(throughHistory(common).IsIdentical(common)).toBe(true);
  }
});
