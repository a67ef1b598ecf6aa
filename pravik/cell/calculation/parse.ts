import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { columnIndex } from '../../common/base/columnNames.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { FixedBound, Range } from '../base/Range.ts';
import { scanCell, scanned } from '../base/scanCell.ts';
import { errorOf, FormulaError, type Scalar } from './values.ts';

/** A part of a formula. A reference without a sheet means the sheet of the formula. */
export type Node =
  | { kind: 'value'; value: Scalar }
  | { kind: 'array'; rows: Scalar[][] }
  /** What is written with a "$" is `fixed`, as `FixedBound` has it. */
  | { kind: 'range'; sheet: string | null; range: Range; fixed: number }
  | { kind: 'name'; sheet: string | null; name: string }
  | { kind: 'table'; name: string; parts: string }
  | { kind: 'call'; name: string; args: (Node | null)[] }
  | { kind: 'sign'; sign: string; value: Node }
  | { kind: 'pair'; sign: string; first: Node; second: Node }
  /** What a formula makes is called at once. */
  | { kind: 'apply'; target: Node; args: (Node | null)[] }
  /** Several references in brackets, as one argument. */
  | { kind: 'union'; parts: Node[] };

const {
  FrmlParenthesesCorrectCount: brackets,
  FrmlOperandExpected: operand,
  ErrorInFormula: unreadable,
} = c_oKweError.ID;

class FaultError {
  constructor(readonly error: number) {}
}
const fault = (error: number): never => {
  throw new FaultError(error);
};

const patterns = {
  blank: /\s+/y,
  number: /(?:\d+\.?\d*|\.\d+)(?:E[+-]?\d+)?/iy,
  text: /"((?:[^"]|"")*)"/y,
  error: /#(?:N\/A|GETTING_DATA|[A-Z0-9_/]+[!?])/iy,
  // Names mean the sheet that uses them with it.
  own: /!(?=\$?(?:[A-Z]{1,3}\$?[\d:]|\d+:))/iy,
  // Several sheets have a colon between them, another workbook stands in brackets.
  sheet: /(?:'((?:[^']|'')+)'|((?:\[[^[\]]+\])?[\p{L}\p{M}\p{N}_.]+(?::[\p{L}\p{M}\p{N}_.]+)?|\[[^[\]]+\]))!/uy,
  cells: /(\$?)([A-Z]{1,3})(\$?)([1-9]\d{0,6})(?::(\$?)([A-Z]{1,3})(\$?)([1-9]\d{0,6}))?(?![\p{L}\p{M}\p{N}_.(])/iuy,
  columns: /(\$?)([A-Z]{1,3}):(\$?)([A-Z]{1,3})(?![\p{L}\p{M}\p{N}_.(])/iuy,
  rows: /(\$?)([1-9]\d{0,6}):(\$?)([1-9]\d{0,6})(?![\p{L}\p{M}\p{N}_.(])/uy,
  call: /([\p{L}_][\p{L}\p{M}\p{N}_.]*)\(/uy,
  name: /[\p{L}_\\][\p{L}\p{M}\p{N}_.?\\]*/uy,
  /** A parameter of a function that may be left out. */
  optional: /\[([\p{L}_\\][\p{L}\p{M}\p{N}_.?\\]*)\](?=\s*,)/uy,
} as const;
const pairs: ReadonlySet<string> = new Set(['<=', '>=', '<>']);
const signs: ReadonlySet<string> = new Set('-+*/^&=<>%(),;{}:');
/** Behind one of these, a cell has come to its end, and is no part of a range or a name. */
const plainEnds: ReadonlySet<string> = new Set('-+*/^&=<>%),; ');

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
  ' ': 6,
  ':': 7,
};
type Corners = readonly [c1: number, r1: number, c2: number, r2: number];
/** People may name the end first. */
export function rangeNode(sheet: string | null, corners: Corners, fixed: number): Extract<Node, { kind: 'range' }> {
  const range = new Range(...corners);
  const [c1, r1, c2, r2] = corners;
  if (c1 <= c2 && r1 <= r2) return { kind: 'range', sheet, range, fixed };
  range.fixed = fixed;
  const inOrder = range.normalize(true).fixed;
  range.fixed = 0;
  return { kind: 'range', sheet, range, fixed: inOrder };
}
const { c1: firstColumn, r1: firstRow, c2: lastColumn, r2: lastRow } = FixedBound;

const isReference = (node: Node): boolean =>
  ['range', 'name', 'table', 'call', 'apply', 'union'].includes(node.kind) ||
  (node.kind === 'pair' && (node.sign === ' ' || node.sign === ':'));
/** The same where the cells may be gone. */
const isCells = (node: Node): boolean =>
  isReference(node) || (node.kind === 'value' && node.value instanceof FormulaError);

export type Pair = Extract<Node, { kind: 'pair' }>;
/**
 * A calculation as the value that it begins with and what is done to that, one after the other: formulas may add up thousands
 * of values, more than a walk could go down into.
 */
export function chainOf(node: Pair): { start: Node; links: Pair[] } {
  const links = [node];
  let start = node.first;
  while (start.kind === 'pair' && start.sign !== ':' && start.sign !== ' ') {
    links.push(start);
    start = start.first;
  }
  return { start, links: links.reverse() };
}
/** What a part of a formula is made of. */
export function partsOf(node: Node): readonly (Node | null)[] {
  switch (node.kind) {
    case 'call':
      return node.args;
    case 'apply':
      return [node.target, ...node.args];
    case 'sign':
      return [node.value];
    case 'union':
      return node.parts;
    case 'pair': {
      const { start, links } = chainOf(node);
      return [start, ...links.map(({ second }) => second)];
    }
    default:
      return [];
  }
}
/** Letters of a text within a formula. */
const g_nFormulaStringMaxLength = 255;
/** What files write before a parameter that may be left out; people put it in brackets. */
export const optionalPrefix = '_xlop.';
/** What files write before the name of a function that is given to another. */
export const givenPrefix = '_xleta.';
const prefixes = /^(?:_XLFN\.|_XLWS\.|_XLUDF\.)+/;

// Far more than formulas may have. Whoever walks through their parts goes as deep as they do.
const mostNested = 256;
const mostInRow = 5000;

class Parser {
  private at = 0;
  private depth = 0;
  /** What somebody has left out, or written in short or in small letters: how many from a place on become something else. */
  private readonly edits: [at: number, length: number, text: string][] = [];

  /** Whether the rows of a list that somebody has written differ in length: files may say so, people may not. */
  isUneven = false;

  private readonly hasSheets: boolean;

  constructor(private readonly text: string) {
    this.hasSheets = text.includes('!');
  }

  parse(): Node {
    let node = this.expression(0);
    // A name may stand for several ranges.
    if (isReference(node) && this.sign() === ',') node = { kind: 'union', parts: this.further(node) };
    this.skip();
    if (this.at < this.text.length) fault(this.text[this.at] === ')' ? brackets : unreadable);
    return node;
  }

  /** The text as files have it. */
  get mended(): string {
    return this.edits
      .toSorted(([first, length], [second, length2]) => first - second || length - length2)
      .reduceRight((text, [at, length, own]) => text.slice(0, at) + own + text.slice(at + length), this.text);
  }

  /** No file may have a longer text within a formula: it becomes several that are joined. */
  private split(text: string, at: number): void {
    let [length, place] = [0, at + 1];
    for (const [letter] of text.matchAll(/""|[\s\S]/gu)) {
      const added = letter === '""' ? 1 : letter.length;
      if (length + added > g_nFormulaStringMaxLength) {
        this.edits.push([place, 0, '"&"']);
        length = 0;
      }
      length += added;
      place += letter.length;
    }
    if (this.edits.at(-1)?.[2] === '"&"') this.edits.push([at, 0, '('], [place + 1, 0, ')']);
  }

  /** A sign that stands for a function around an operand. */
  private wrap(name: string, value: Node, start: number, isBefore: boolean): Node {
    const end = this.text.slice(0, this.at).trimEnd().length;
    this.edits.push([start, isBefore ? 1 : 0, `_xlfn.${name}(`], isBefore ? [end, 0, ')'] : [end - 1, 1, ')']);
    return { kind: 'call', name, args: [value] };
  }

  private take(kind: keyof typeof patterns): RegExpExecArray | null {
    const pattern = patterns[kind];
    pattern.lastIndex = this.at;
    const match = pattern.exec(this.text);
    if (match) this.at = pattern.lastIndex;
    return match;
  }

  private inCapitals(word: string, at: number): void {
    const capitals = word.toUpperCase();
    if (capitals !== word) this.edits.push([at, word.length, capitals]);
  }

  private skip(): void {
    const code = this.text.charCodeAt(this.at);
    // Most of a formula stands without blanks.
    if (code <= 0x20 || code >= 0x80) this.take('blank');
  }
  private get isBehindBlank(): boolean {
    const code = this.text.charCodeAt(this.at - 1);
    return code <= 0x20 || (code >= 0x80 && /\s/.test(this.text.charAt(this.at - 1)));
  }

  private sign(): string {
    this.skip();
    const letter = this.text.charAt(this.at);
    if (letter === '<' || letter === '>') {
      const pair = this.text.slice(this.at, this.at + 2);
      return pairs.has(pair) ? pair : letter;
    }
    return signs.has(letter) ? letter : '';
  }

  private expect(sign: string): void {
    if (this.sign() === sign) this.at += sign.length;
    else if (sign === ')' && this.at === this.text.length) this.edits.push([this.at, 0, sign]);
    else fault(this.at === this.text.length ? brackets : unreadable);
  }

  private expression(strength: number): Node {
    if (++this.depth > mostNested) fault(unreadable);
    const node = this.row(strength);
    this.depth--;
    return node;
  }

  /** Values with signs between them that bind more tightly than the one before. */
  private row(strength: number): Node {
    this.skip();
    const start = this.at;
    let first = this.operand();
    // All that a formula has put beside its cell.
    if (this.text[this.at] === '#' && (first.kind === 'range' || first.kind === 'name')) {
      this.at++;
      first = this.wrap('ANCHORARRAY', first, start, false);
    }
    for (let count = 0; ; count++) {
      if (count > mostInRow) fault(unreadable);
      this.skip();
      // What binds more tightly may have come to the blank first.
      const isApart = this.isBehindBlank;
      const sign = this.sign();
      const isCalled = sign === '(' && !isApart && (first.kind === 'call' || first.kind === 'apply');
      if (isCalled) {
        this.at++;
        first = { kind: 'apply', target: first, args: this.arguments() };
        continue;
      }
      if (isApart && isCells(first) && /[\p{L}_$'(#]/u.test(this.text[this.at] ?? '')) {
        if (strengths[' ']! <= strength) return first;
        first = { kind: 'pair', sign: ' ', first, second: this.expression(strengths[' ']!) };
        continue;
      }
      if (sign === '(') {
        // "2(3)" means a product.
        if (strengths['*']! <= strength) return first;
        this.edits.push([this.at, 0, '*']);
        first = { kind: 'pair', sign: '*', first, second: this.expression(strengths['*']!) };
        continue;
      }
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
    if (this.text[this.at] === '@') {
      // Of several cells the one beside the formula.
      const start = this.at++;
      return this.wrap('SINGLE', this.expression(strengths['^']!), start, true);
    }
    if (sign === '(') {
      this.at++;
      const parts = this.further(this.expression(0));
      this.expect(')');
      return parts.length > 1 ? { kind: 'union', parts } : parts[0]!;
    }
    if (sign === '{') return this.array();
    const first = this.text[this.at];
    const text = first === '"' ? this.take('text') : null;
    if (text) {
      if (text[1]!.length > g_nFormulaStringMaxLength) this.split(text[1]!, text.index);
      return { kind: 'value', value: text[1]!.replaceAll('""', '"') };
    }
    const error = first === '#' ? this.take('error') : null;
    if (error) {
      // What is left of a reference to a sheet that is gone may stand behind.
      if (/^#REF!$/i.test(error[0])) this.range(null);
      return { kind: 'value', value: errorOf(error[0].toUpperCase()) };
    }
    const sheet = this.hasSheets ? this.take('sheet') : null;
    if (!sheet && this.hasSheets) this.take('own');
    const name = sheet ? (sheet[1]?.replaceAll("''", "'") ?? sheet[2]!) : null;
    const range = this.range(name);
    if (range) return range;
    if (!sheet) {
      const number = this.take('number');
      if (number) return { kind: 'value', value: Number(number[0]) };
      const call = this.take('call');
      if (call) return { kind: 'call', name: call[1]!.toUpperCase().replace(prefixes, ''), args: this.arguments() };
    }
    const optional = this.take('optional');
    if (optional) return { kind: 'name', sheet: null, name: `${optionalPrefix}${optional[1]!}` };
    const word = this.take('name')?.[0];
    if (!word) {
      if (sheet && this.take('error')) return { kind: 'value', value: errorOf('#REF!') };
      return fault(operand);
    }
    // Tables and functions of other workbooks: nobody here knows them.
    if (name?.startsWith('[') && this.text[this.at] === '(') {
      this.at++;
      return { kind: 'call', name: `${name}!${word}`, args: this.arguments() };
    }
    if (this.text[this.at] === '[') {
      const parts = this.brackets();
      return name?.startsWith('[')
        ? { kind: 'call', name: `${name}!${word}`, args: [] }
        : { kind: 'table', name: word, parts };
    }
    const upper = word.toUpperCase();
    if (upper === 'TRUE' || upper === 'FALSE') {
      this.inCapitals(word, this.at - word.length);
      return { kind: 'value', value: upper === 'TRUE' };
    }
    return { kind: 'name', sheet: name, name: word };
  }

  /** The parts that commas set apart. */
  private further(first: Node): Node[] {
    const parts = [first];
    while (this.sign() === ',') {
      this.at++;
      parts.push(this.expression(0));
    }
    return parts;
  }

  private range(sheet: string | null): Node | null {
    const end = scanCell(this.text, this.at);
    // Behind a single cell, most formulas have a sign or nothing.
    if (end !== 0 && (end === this.text.length || plainEnds.has(this.text.charAt(end)))) {
      this.at = end;
      const { row, col, fixed } = scanned;
      return { kind: 'range', sheet, range: new Range(col, row, col, row), fixed };
    }
    const cells = this.take('cells');
    if (cells) {
      this.inCapitals(cells[0], cells.index);
      const [, sign1, column, sign2, row, sign3 = sign1, column2 = column, sign4 = sign2, row2 = row] = cells;
      return rangeNode(
        sheet,
        [columnIndex(column!), Number(row) - 1, columnIndex(column2!), Number(row2) - 1],
        (sign1 ? firstColumn : 0) | (sign2 ? firstRow : 0) | (sign3 ? lastColumn : 0) | (sign4 ? lastRow : 0),
      );
    }
    const columns = this.take('columns');
    if (columns) {
      this.inCapitals(columns[0], columns.index);
      const [, sign1, column, sign2, column2] = columns;
      const fixed = firstRow | lastRow | (sign1 ? firstColumn : 0) | (sign2 ? lastColumn : 0);
      return rangeNode(sheet, [columnIndex(column!), 0, columnIndex(column2!), gc_nMaxRow0], fixed);
    }
    const rows = this.take('rows');
    if (!rows) return null;
    const [, sign1, row, sign2, row2] = rows;
    const fixed = firstColumn | lastColumn | (sign1 ? firstRow : 0) | (sign2 ? lastRow : 0);
    return rangeNode(sheet, [0, Number(row) - 1, gc_nMaxCol0, Number(row2) - 1], fixed);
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
      if (this.sign() !== ',') {
        this.expect(')');
        return args;
      }
      this.at++;
    }
  }

  private array(): Node {
    this.expect('{');
    const rows: Scalar[][] = [[]];
    for (;;) {
      const isNegative = this.sign() === '-';
      if (isNegative) this.at++;
      // They hold values alone, no others of their kind.
      if (this.sign() === '{') fault(unreadable);
      const known = this.edits.length;
      const node = this.operand();
      // Nothing can be joined here.
      if (node.kind === 'value' && typeof node.value === 'string') this.edits.length = known;
      if (node.kind !== 'value') return fault(unreadable);
      rows.at(-1)!.push(isNegative ? -Number(node.value) : node.value);
      const sign = this.sign();
      this.at += sign.length;
      if (sign === '}') {
        this.isUneven ||= rows.some((row) => row.length !== rows[0]!.length);
        return { kind: 'array', rows };
      }
      if (sign === ';') rows.push([]);
      else if (sign !== ',') fault(brackets);
    }
  }

  /** What stands in brackets behind the name of a table. */
  private brackets(): string {
    const start = this.at;
    let depth = 0;
    do {
      const letter = this.text[this.at++];
      if (letter === undefined) return fault(brackets);
      if (letter === "'") this.at++;
      else if (letter === '[') depth++;
      else if (letter === ']') depth--;
    } while (depth > 0);
    return this.text.slice(start + 1, this.at - 1);
  }
}

const parsed = new Map<string, Node | null>();
const mostParsed = 200_000;

/** The parts of a formula's text that nobody needs again; null for one that cannot be read. */
export function parseOnce(text: string): Node | null {
  try {
    return new Parser(text).parse();
  } catch (error) {
    if (!(error instanceof FaultError)) throw error;
    return null;
  }
}

/** The same for texts that come again. */
export function parseFormula(text: string): Node | null {
  let node = parsed.get(text);
  if (node !== undefined) return node;
  node = parseOnce(text);
  if (parsed.size > mostParsed) parsed.clear();
  parsed.set(text, node);
  return node;
}

/** A formula with the signs that somebody has left out at its end or between brackets, or the error that it has. */
export function mendFormula(text: string): { text: string; node: Node } | number {
  const parser = new Parser(text);
  try {
    const node = parser.parse();
    return parser.isUneven ? unreadable : { text: parser.mended, node };
  } catch (error) {
    if (!(error instanceof FaultError)) throw error;
    return error.error;
  }
}
