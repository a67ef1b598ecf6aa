import { DrawingRecord } from './codes.ts';
import { LittleReader } from './LittleReader.ts';

const headerSize = 8;
const containerVersion = 15;
/** Drawings, their groups and shapes hold records, also where a program has written another version. */
const holdsRecords = (type: number, version: number): boolean =>
  version === containerVersion || (type >= DrawingRecord.allDrawings && type <= DrawingRecord.rules);

/** A record of a drawing or of a presentation: a header of eight bytes, then data or further records. */
export class OfficeRecord {
  readonly type: number;
  readonly version: number;
  readonly instance: number;
  readonly data: Uint8Array;
  /** How many of its bytes are missing. */
  private readonly missing: number;
  private content?: readonly OfficeRecord[];

  constructor(type: number, version: number, instance: number, data: Uint8Array, length = data.length) {
    this.type = type;
    this.version = version;
    this.instance = instance;
    this.data = data;
    this.missing = length - data.length;
  }

  /** Whether it ends early, or what it holds does. */
  get isCutOff(): boolean {
    return this.missing > 0 || (this.children.at(-1)?.isCutOff ?? false);
  }

  get children(): readonly OfficeRecord[] {
    this.content ??= holdsRecords(this.type, this.version) ? readRecords(this.data) : [];
    return this.content;
  }

  child(type: number, instance?: number): OfficeRecord | undefined {
    return this.children.find((record) => record.type === type && (instance ?? record.instance) === record.instance);
  }

  all(type: number): OfficeRecord[] {
    return this.children.filter((record) => record.type === type);
  }

  reader(): LittleReader {
    return new LittleReader(this.data);
  }
}

/** The record that starts at a place; one that is cut off keeps what is there. */
export function readRecord(bytes: Uint8Array, at = 0): OfficeRecord | undefined {
  if (at < 0 || at + headerSize > bytes.length) return undefined;
  const reader = new LittleReader(bytes, at);
  const head = reader.u16();
  const type = reader.u16();
  const start = at + headerSize;
  const length = reader.u32();
  return new OfficeRecord(type, head & 15, head >> 4, bytes.subarray(start, start + length), length);
}

export function readRecords(bytes: Uint8Array): OfficeRecord[] {
  const records: OfficeRecord[] = [];
  let at = 0;
  for (let record = readRecord(bytes); record; record = readRecord(bytes, at)) {
    records.push(record);
    at += headerSize + record.data.length;
  }
  return records;
}
