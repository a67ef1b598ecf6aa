import { decodeXml } from '../../../common/xml/entities.ts';
import { CacheDate, type CacheValue, kindAndText, readValue } from './cacheValues.ts';

// A cache holds a record for each row of its source, and there may be some hundred thousand. They are read into columns in one
// walk over the bytes, without a tree.

/** One field of all records. */
export class CacheColumn {
  /** The places of the values among the shared items of the field; -1 for one that stands in the record itself. */
  items: Int32Array | null = null;
  /** Numbers that stand in the records; NaN where there is none. */
  numbers: Float64Array | null = null;
  /** All else that stands in the records. */
  readonly others = new Map<number, CacheValue>();

  constructor(readonly count: number) {}

  setItem(record: number, item: number): void {
    this.items ??= new Int32Array(this.count).fill(-1);
    this.items[record] = item;
  }
  setValue(record: number, value: CacheValue): void {
    if (typeof value === 'number') {
      this.numbers ??= new Float64Array(this.count).fill(Number.NaN);
      this.numbers[record] = value;
    } else if (value !== null) this.others.set(record, value);
  }
  valueAt(record: number, shared: readonly CacheValue[]): CacheValue {
    const item = this.items?.[record] ?? -1;
    if (item >= 0) return shared[item] ?? null;
    const number = this.numbers?.[record];
    return number === undefined || Number.isNaN(number) ? (this.others.get(record) ?? null) : number;
  }
}

const [opening, closing, slash, quote, single, blank, equals] = [0x3c, 0x3e, 0x2f, 0x22, 0x27, 0x20, 0x3d];
const [letterR, letterV, letterX, letterN] = [0x72, 0x76, 0x78, 0x6e];
const utf8 = new TextDecoder();

/** A whole number, or one with a few digits behind the point, without a text in between; NaN for all else. */
function plainNumber(bytes: Uint8Array, from: number, to: number): number {
  let at = from;
  const isNegative = bytes[at] === 0x2d;
  if (isNegative) at++;
  if (to - at > 15 || at === to) return Number.NaN;
  let digits = 0;
  let scale = 0;
  for (; at < to; at++) {
    const code = bytes[at]!;
    if (code === 0x2e && scale === 0) scale = 1;
    else if (code >= 0x30 && code <= 0x39) {
      digits = digits * 10 + code - 0x30;
      scale *= 10;
    } else return Number.NaN;
  }
  const value = scale > 1 ? digits / scale : digits;
  return isNegative ? -value : value;
}

const numberIn = (bytes: Uint8Array, from: number, to: number): number => {
  const plain = plainNumber(bytes, from, to);
  return Number.isNaN(plain) ? Number(utf8.decode(bytes.subarray(from, to))) || 0 : plain;
};

/** How many records there are. */
function countRecords(bytes: Uint8Array): number {
  let count = 0;
  for (let at = bytes.indexOf(opening); at >= 0; at = bytes.indexOf(opening, at + 1)) {
    const next = bytes[at + 2];
    if (bytes[at + 1] === letterR && (next === closing || next === slash || next === blank)) count++;
  }
  return count;
}

/** Reads records of which each has a value for each field. */
export function readRecords(bytes: Uint8Array, fields: number): { count: number; columns: CacheColumn[] } {
  const count = countRecords(bytes);
  const columns = Array.from({ length: fields }, () => new CacheColumn(count));
  let record = -1;
  let field = 0;
  /** How far the walk is within a value: some have elements of their own. */
  let depth = 0;
  const { length } = bytes;
  let at = bytes.indexOf(opening);
  while (at >= 0 && at < length) {
    const first = bytes[at + 1]!;
    let end = at + 2;
    if (first === slash) {
      end = bytes.indexOf(closing, at);
      if (depth > 0) depth--;
    } else {
      let valueStart = -1;
      let valueEnd = -1;
      // The values of attributes may hold any sign.
      for (; end < length && bytes[end] !== closing; end++) {
        const sign = bytes[end];
        if (sign !== quote && sign !== single) continue;
        const stop = bytes.indexOf(sign, end + 1);
        if (stop < 0) return { count, columns };
        if (bytes[end - 1] === equals && bytes[end - 2] === letterV && bytes[end - 3] === blank) {
          valueStart = end + 1;
          valueEnd = stop;
        }
        end = stop;
      }
      const isClosed = bytes[end - 1] === slash;
      const second = bytes[at + 2];
      const isShort = second === blank || second === slash || second === closing;
      if (depth === 0 && isShort && first === letterR) {
        record++;
        field = 0;
      } else if (depth === 0 && isShort && record >= 0) {
        const column = columns[field++];
        if (column && valueStart >= 0) {
          if (first === letterX) column.setItem(record, numberIn(bytes, valueStart, valueEnd));
          else if (first === letterN) column.setValue(record, numberIn(bytes, valueStart, valueEnd));
          else {
            const text = decodeXml(utf8.decode(bytes.subarray(valueStart, valueEnd)));
            column.setValue(record, readValue(String.fromCharCode(first), text));
          }
        }
        if (!isClosed) depth = 1;
      } else if (depth > 0 && !isClosed) depth++;
    }
    if (end < 0) break;
    at = bytes.indexOf(opening, end);
  }
  return { count, columns };
}

const escapes: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };
const escaped = (text: string): string =>
  text.replace(/[&<>"\t\n\r]/g, (sign) => escapes[sign] ?? `&#${sign.charCodeAt(0)};`);

/** The part of a file with all records. */
export function writeRecords(count: number, columns: readonly CacheColumn[]): Uint8Array {
  const parts: string[] = [`<pivotCacheRecords count="${count}">`];
  for (let record = 0; record < count; record++) {
    let row = '<r>';
    for (const column of columns) {
      const item = column.items?.[record] ?? -1;
      if (item >= 0) row += `<x v="${item}"/>`;
      else {
        const [kind, text] = kindAndText(column.valueAt(record, []));
        row += text === null ? `<${kind}/>` : `<${kind} v="${escaped(text)}"/>`;
      }
    }
    parts.push(`${row}</r>`);
  }
  parts.push('</pivotCacheRecords>');
  return new TextEncoder().encode(parts.join(''));
}

/** What a value counts for in sums: a number; NaN for what isn't one. */
export function measureOf(value: CacheValue): number {
  if (typeof value === 'number') return value;
  return value instanceof CacheDate ? value.serial : Number.NaN;
}
