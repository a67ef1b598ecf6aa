import { columnIndex } from '../base/columnNames.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { errorOf, type Scalar, Unsupported } from './values.ts';

/** A part of a formula. A reference without a sheet means the sheet of the formula. */
export type Node =
  | { kind: 'value'; value: Scalar }
  | { kind: 'array'; rows: Scalar[][] }
  | { kind: 'range'; sheet: string | null; range: Range }
  | { kind: 'name'; sheet: string | null; name: string }
  | { kind: 'table'; name: string; parts: string }
  | { kind: 'call'; name: string; args: (Node | null)[] }
  | { kind: 'sign'; sign: string; value: Node }
  | { kind: 'pair'; sign: string; first: Node; second: Node };

const patterns = {
  blank: /\s+/y,
  number: /(?:\d+\.?\d*|\.\d+)(?:E[+-]?\d+)?/iy,
  text: /"((?:[^"]|"")*)"/y,
  error: /#(?:NULL!|DIV\/0!|VALUE!|REF!|NAME\?|NUM!|N\/A|GETTING_DATA|SPILL!|CALC!)/iy,
  sheet: /(?:'((?:[^']|'')+)'|([\p{L}\w.]+))!/uy,
  cells: /\$?([A-Z]{1,3})\$?([1-9]\d{0,6})(?::\$?([A-Z]{1,3})\$?([1-9]\d{0,6}))?(?![\p{L}\w.(])/iuy,
  columns: /\$?([A-Z]{1,3}):\$?([A-Z]{1,3})(?![\p{L}\w.(])/iuy,
  rows: /\$?([1-9]\d{0,6}):\$?([1-9]\d{0,6})(?![\p{L}\w.(])/uy,
  call: /([\p{L}_][\p{L}\w.]*)\(/uy,
  name: /[\p{L}_\\][\p{L}\w.?\\]*/uy,
  sign: /<=|>=|<>|[-+*/^&=<>%(),;{}:]/y,
} as const;

/** How tightly the signs between two values bind. */
const strengths: Readonly<Record<string, number>> = {
  '=': 1,
  '<': 1,
  '>': 1,
  '<=': 1,
  '>=': 1,
  '<>': 1,
  '&': 2,
  '+': 3,
  '-': 3,
  '*': 4,
  '/': 4,
  '^': 5,
};
const prefixes = /^(?:_XLFN\.|_XLWS\.|_XLUDF\.)+/;

class Parser {
  private at = 0;

  constructor(private readonly text: string) {}

  parse(): Node {
    const node = this.expression(0);
    this.skip();
    if (this.at < this.text.length) throw new Unsupported(this.text.slice(this.at));
    return node;
  }

  private take(kind: keyof typeof patterns): RegExpExecArray | null {
    const pattern = patterns[kind];
    pattern.lastIndex = this.at;
    const match = pattern.exec(this.text);
    if (match) this.at = pattern.lastIndex;
    return match;
  }

  private skip(): void {
    this.take('blank');
  }

  private sign(): string {
    this.skip();
    patterns.sign.lastIndex = this.at;
    return patterns.sign.exec(this.text)?.[0] ?? '';
  }

  private expect(sign: string): void {
    if (this.sign() !== sign) throw new Unsupported(this.text.slice(this.at));
    this.at += sign.length;
  }

  private expression(strength: number): Node {
    let first = this.operand();
    for (;;) {
      const sign = this.sign();
      if (sign === '%') {
        this.at++;
        first = { kind: 'sign', sign, value: first };
        continue;
      }
      const own = strengths[sign] ?? 0;
      if (own <= strength) return first;
      this.at += sign.length;
      first = { kind: 'pair', sign, first, second: this.expression(own) };
    }
  }

  private operand(): Node {
    const sign = this.sign();
    if (sign === '-' || sign === '+') {
      this.at++;
      // A sign before a value binds more tightly than a power.
      return { kind: 'sign', sign, value: this.expression(strengths['^']!) };
    }
    if (sign === '(') {
      this.at++;
      const inner = this.expression(0);
      this.expect(')');
      return inner;
    }
    if (sign === '{') return this.array();
    const text = this.take('text');
    if (text) return { kind: 'value', value: text[1]!.replaceAll('""', '"') };
    const error = this.take('error');
    if (error) return { kind: 'value', value: errorOf(error[0].toUpperCase()) };
    const sheet = this.take('sheet');
    const name = sheet ? (sheet[1]?.replaceAll("''", "'") ?? sheet[2]!) : null;
    if (name?.includes('[')) throw new Unsupported(name);
    const range = this.range();
    if (range) return { kind: 'range', sheet: name, range };
    if (!sheet) {
      const number = this.take('number');
      if (number) return { kind: 'value', value: Number(number[0]) };
      const call = this.take('call');
      if (call) return { kind: 'call', name: call[1]!.toUpperCase().replace(prefixes, ''), args: this.arguments() };
    }
    const word = this.take('name')?.[0];
    if (!word) {
      if (sheet && this.take('error')) return { kind: 'value', value: errorOf('#REF!') };
      throw new Unsupported(this.text.slice(this.at));
    }
    if (this.text[this.at] === '[') return { kind: 'table', name: word, parts: this.brackets() };
    const upper = word.toUpperCase();
    if (upper === 'TRUE' || upper === 'FALSE') return { kind: 'value', value: upper === 'TRUE' };
    return { kind: 'name', sheet: name, name: word };
  }

  private range(): Range | null {
    const cells = this.take('cells');
    if (cells) {
      const [, column, row, column2 = column, row2 = row] = cells;
      const [c1, c2] = [columnIndex(column!), columnIndex(column2!)];
      const [r1, r2] = [Number(row) - 1, Number(row2) - 1];
      return new Range(Math.min(c1, c2), Math.min(r1, r2), Math.max(c1, c2), Math.max(r1, r2));
    }
    const columns = this.take('columns');
    if (columns) return new Range(columnIndex(columns[1]!), 0, columnIndex(columns[2]!), gc_nMaxRow0);
    const rows = this.take('rows');
    return rows ? new Range(0, Number(rows[1]) - 1, gc_nMaxCol0, Number(rows[2]) - 1) : null;
  }

  private arguments(): (Node | null)[] {
    const args: (Node | null)[] = [];
    if (this.sign() === ')') {
      this.at++;
      return args;
    }
    for (;;) {
      const sign = this.sign();
      args.push(sign === ',' || sign === ')' ? null : this.expression(0));
      if (this.sign() === ')') break;
      this.expect(',');
    }
    this.at++;
    return args;
  }

  private array(): Node {
    this.expect('{');
    const rows: Scalar[][] = [[]];
    for (;;) {
      const isNegative = this.sign() === '-';
      if (isNegative) this.at++;
      const node = this.operand();
      if (node.kind !== 'value') throw new Unsupported('{');
      rows.at(-1)!.push(isNegative ? -Number(node.value) : node.value);
      const sign = this.sign();
      this.at += sign.length;
      if (sign === '}') return { kind: 'array', rows };
      if (sign === ';') rows.push([]);
      else if (sign !== ',') throw new Unsupported('{');
    }
  }

  /** What stands in brackets behind the name of a table. */
  private brackets(): string {
    const start = this.at;
    let depth = 0;
    do {
      const letter = this.text[this.at++];
      if (letter === undefined) throw new Unsupported('[');
      if (letter === "'") this.at++;
      else if (letter === '[') depth++;
      else if (letter === ']') depth--;
    } while (depth > 0);
    return this.text.slice(start + 1, this.at - 1);
  }
}

const parsed = new Map<string, Node | null>();
const mostParsed = 200_000;

/** The parts of a formula's text; null for one that cannot be worked out here. */
export function parseFormula(text: string): Node | null {
  let node = parsed.get(text);
  if (node !== undefined) return node;
  try {
    node = new Parser(text).parse();
  } catch (error) {
    if (!(error instanceof Unsupported)) throw error;
    node = null;
  }
  if (parsed.size > mostParsed) parsed.clear();
  parsed.set(text, node);
  return node;
}
