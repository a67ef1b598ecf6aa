import { appendObjects } from './appendObjects.ts';
import { findWord, readBytes, wordOf } from './readBytes.ts';
import { unpack } from './unpack.ts';

// What the letters of a font stand for, a table tells. Some have ranges over more than the last byte of their numbers. The
// library takes the rest of such a table for nothing: its text could be seen, but not searched, copied or read aloud.

const [streamWord, endWord] = [wordOf('stream'), wordOf('endstream')];
/** So much before a stream says what it is. */
const headLength = 400;
/** So much of a packed stream is enough to tell a table. */
const startLength = 200;
const mostInBlock = 100;

/** The ranges of one that runs over several bytes, each with what its first letter stands for. */
function splitRange(low: string, high: string, target: string): string[] {
  const [first, last] = [Number.parseInt(low, 16), Number.parseInt(high, 16)];
  const all = target.startsWith('[') ? (target.match(/<[^>]*>/g) ?? []) : null;
  const code = (number: number): string => `<${number.toString(16).padStart(low.length, '0')}>`;
  const ranges: string[] = [];
  for (let from = first; from <= last; from = (from | 0xff) + 1) {
    const to = Math.min(last, from | 0xff);
    const digits = target.replace(/[<>\s]/g, '');
    const letter = (Number.parseInt(digits.slice(-4), 16) + from - first).toString(16).padStart(4, '0');
    const meant = all ? `[${all.slice(from - first, to - first + 1).join('')}]` : `<${digits.slice(0, -4)}${letter}>`;
    ranges.push(`${code(from)}${code(to)}${meant}`);
  }
  return ranges;
}

const range = /<\s*([\da-f]+)\s*>\s*<\s*([\da-f]+)\s*>\s*(<[^>]*>|\[[^\]]*\])/gi;

/** The table with ranges that the library reads. */
const mendTable = (table: string): string =>
  table.replace(/\d+\s+beginbfrange([\s\S]*?)endbfrange/g, (block, content: string) => {
    let isWhole = true;
    const ranges = Array.from(content.matchAll(range), ([all, low = '', high = '', target = '']) => {
      const runsOver = low.length === high.length && low.slice(0, -2).toLowerCase() < high.slice(0, -2).toLowerCase();
      isWhole &&= !runsOver;
      return runsOver ? splitRange(low, high, target) : [all];
    }).flat();
    if (isWhole) return block;
    const blocks = Array.from({ length: Math.ceil(ranges.length / mostInBlock) }, (_, at) =>
      ranges.slice(at * mostInBlock, (at + 1) * mostInBlock),
    );
    return blocks.map((some) => `${some.length} beginbfrange\n${some.join('\n')}\nendbfrange`).join('\n');
  });

/** The file with tables of letters that the library can read; the same one where it can read them as they are. */
export function mendLetterTables(bytes: Uint8Array): Uint8Array {
  const mended = new Map<number, string>();
  for (let at = findWord(streamWord, bytes); at >= 0; at = findWord(streamWord, bytes, at + streamWord.length)) {
    const start = bytes[at + 6] === 13 ? at + 8 : at + 7;
    if (bytes[start - 1] !== 10) continue;
    const head = readBytes(bytes.subarray(Math.max(0, at - headLength), at));
    const [, number, dictionary = ''] = /(\d+)\s+\d+\s+obj\s*(<<(?:(?!endobj)[\s\S])*)$/.exec(head) ?? [];
    if (!number || /\/Subtype|\/ObjStm|\/XRef|\/FunctionType|\/Length1/.test(dictionary)) continue;
    const isPacked = dictionary.includes('/Filter');
    if (isPacked && !/\/(?:FlateDecode|Fl)\b/.test(dictionary)) continue;
    const readText = (part: Uint8Array): string => readBytes(isPacked ? unpack(part) : part);
    if (!/CIDInit|begincmap/.test(readText(bytes.subarray(start, start + startLength)))) continue;
    const end = findWord(endWord, bytes, start);
    const table = readText(bytes.subarray(start, end < 0 ? bytes.length : end));
    const whole = mendTable(table);
    if (whole !== table) mended.set(Number(number), `<</Length ${whole.length}>>\nstream\n${whole}\nendstream`);
  }
  return (mended.size > 0 && appendObjects(bytes, mended)) || bytes;
}
