import { CellValueType } from '../../common/numbers/constants.ts';
import { hundredth } from '../../common/numbers/FormatParser.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import type { FormulaNode } from '../dependencies/nodes.ts';
import type { NameSource } from '../dependencies/readingsOf.ts';
import { linkIn, sheetNamed } from '../external/linkTexts.ts';
import { CellRecord, recordFlags, ValueKind, valueFlags } from '../sheet/cells/cellRecord.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { readCell } from './cellScalars.ts';
import type { Total } from './functions/totals.ts';
import { functionOf, many, type ValuesFunction } from './functionTable.ts';
import { namedFormula } from './namedFormula.ts';
import { Endless, Steps } from './Patience.ts';
import { chainOf, givenPrefix, type Node, optionalPrefix, type Pair, parseFormula } from './parse.ts';
import { sheetSpan } from './sheetSpan.ts';
import { tableRange } from './tableRange.ts';
import {
  compareValues,
  errorOf,
  errors,
  Failure,
  FormulaError,
  FunctionValue,
  fail,
  isMatrix,
  type Matrix,
  Places,
  powerOf,
  Reference,
  type Scalar,
  sumOfTwo,
  toNumber,
  toText,
  Union,
  Unsupported,
  type Value,
} from './values.ts';

/**
 * Functions that ask where cells are, or look through them for some: their own cell may be among these. By the places of these
 * cells in the brackets; what they look for, and where they turn, is used like any other value.
 */
const searching = new Map<string, (place: number) => boolean>(
  (
    [
      ['INDEX OFFSET ROW COLUMN ROWS COLUMNS SHEET SHEETS AREAS ISREF ISFORMULA FORMULATEXT', (place) => place === 0],
      ['VLOOKUP HLOOKUP MATCH XMATCH CELL GETPIVOTDATA', (place) => place === 1],
      // What stands there if nothing is found may be left aside.
      ['LOOKUP XLOOKUP', (place) => place >= 1 && place <= 3],
      ['COUNTIF COUNTIFS SUMIF AVERAGEIF', (place) => place % 2 === 0],
      ['SUMIFS AVERAGEIFS MAXIFS MINIFS', (place) => place === 0 || place % 2 === 1],
    ] satisfies [string, (place: number) => boolean][]
  ).flatMap(([names, isSearched]) => names.split(' ').map((name) => [name, isSearched] as const)),
);
/** These ask every cell for its value, so their own one can't be among them. */
const counting = /^(?:COUNT|SUM|AVERAGE|MAX|MIN)IFS?$/;
/** What spreadsheets of the web write in place of their own functions, with the value behind it. */
const placeholder = '__XLUDF.DUMMYFUNCTION';
const mostNames = 32;
/** Functions may call themselves so often. */
const mostCalls = 1000;
/** Names that formulas give have a prefix in files. */
const plainName = (name: string): string => name.toLowerCase().replace(/^_xl(?:pm|op)\./, '');

const operations: Readonly<Record<string, (first: Scalar, second: Scalar) => Scalar>> = {
  '+': (first, second) => sumOfTwo(toNumber(first), toNumber(second)),
  '-': (first, second) => sumOfTwo(toNumber(first), -toNumber(second)),
  '*': (first, second) => toNumber(first) * toNumber(second),
  '/': (first, second) => {
    const [a, b] = [toNumber(first), toNumber(second)];
    // Whole lists are searched by dividing by what fits: to throw as often would take much longer.
    return b === 0 ? errors.div : a / b;
  },
  '^': (first, second) => powerOf(toNumber(first), toNumber(second)),
  '&': (first, second) => toText(first) + toText(second),
  '=': (first, second) => compareValues(first, second) === 0,
  '<>': (first, second) => compareValues(first, second) !== 0,
  '<': (first, second) => compareValues(first, second) < 0,
  '>': (first, second) => compareValues(first, second) > 0,
  '<=': (first, second) => compareValues(first, second) <= 0,
  '>=': (first, second) => compareValues(first, second) >= 0,
};

/** Letters that a cell holds at most. */
const mostLetters = 32_767;
/** Values that one step may read or give: formulas of a few letters can ask for billions. */
const mostValues = 16_000_000;

/** What no cell can hold is an error. */
function checked(value: Scalar): Scalar {
  if (typeof value === 'number' && !Number.isFinite(value)) return errors.num;
  return typeof value === 'string' && value.length > mostLetters ? errors.value : value;
}

/** The error that a formula has for its result; whatever else went wrong is thrown on. */
function errorIn(error: unknown): FormulaError {
  if (error instanceof Failure) return error.error;
  // A text became longer than any can be.
  if (error instanceof RangeError) return errors.value;
  throw error;
}

function attempt(apply: (values: Scalar[]) => Scalar, values: Scalar[]): Scalar {
  try {
    return checked(apply(values));
  } catch (error) {
    return errorIn(error);
  }
}

const flagsOf = (kind: number, type: CellValueType): number => recordFlags(kind, type, false) & valueFlags;
const numberFlags = flagsOf(ValueKind.number, CellValueType.Number);
const errorFlags = flagsOf(ValueKind.text, CellValueType.Error);

const mostRead = 2_000_000;
/** So many empty rows or columns at the end of a range are worked out like others. */
const mostEmpty = 1000;

/** Values by their places. Below those that are kept, all rows are the same: ranges may go far beyond the last cell. */
interface Grid {
  readonly rows: Matrix;
  readonly height: number;
  readonly width: number;
  readonly below: readonly Scalar[];
}
/** Of results that go on below what is kept of them: how far, and with what. */
const restOf = new WeakMap<Matrix, Pick<Grid, 'height' | 'below'>>();
/** What a function of many values passes over. */
const isIdle = (value: Scalar): boolean => !value || typeof value === 'object';

interface KeptTotal {
  readonly total: Total;
  readonly cells: Reference;
}
interface KeptRows {
  readonly rows: Matrix;
  readonly cells: Reference;
}

/** The values of ranges that formulas have read before, for as long as none of their cells changes. */
export class ReadCells {
  private readonly known = new Map<string, KeptRows>();
  private count = 0;
  /** The last total of cells with the same columns and first row: running totals go on with it. */
  readonly totals = new Map<string, KeptTotal>();

  get(key: string): Matrix | undefined {
    return this.known.get(key)?.rows;
  }

  keep(key: string, rows: Matrix, cells: Reference): void {
    this.count += rows.length * (rows[0]?.length ?? 0);
    if (this.count > mostRead) {
      this.known.clear();
      this.count = 0;
    } else this.known.set(key, { rows, cells });
  }

  /** Some cells change: only what was read of others stays. */
  forget(isChanged: (cells: Reference) => boolean): void {
    for (const kept of [this.known, this.totals])
      for (const [key, { cells }] of kept) if (isChanged(cells)) kept.delete(key);
  }
}

/** The formula has to come again: it reads one that isn't ready. */
export class Postponed {
  constructor(readonly awaited: FormulaNode) {}
}

/** Works out the formula of one cell. */
export class Evaluator {
  private names = 0;
  private calls = 0;
  private readonly steps: Steps;
  /** Is told of the cells that the formula comes to use, but for those through which a function only searches. */
  onUse: ((cells: Reference) => void) | null = null;
  /** The cells that the formula has found without naming them. */
  readonly found: Reference[] = [];
  /** Where the cell leads, if the formula says so. */
  link: string | null = null;
  /** What the formula itself calls by a name, in small letters. */
  private bound: ReadonlyMap<string, Value | undefined> = new Map();

  constructor(
    readonly ws: Worksheet,
    readonly row: number,
    readonly col: number,
    private readonly nameSource: NameSource,
    private readonly read: ReadCells,
    /** The formula fills several cells: every operation works on all of its values. */
    public isArray = false,
    /** Finds a formula among some cells that is still to be worked out. */
    private readonly findWaiting?: (ws: Worksheet, range: Range) => FormulaNode | null,
    /** Milliseconds that the formula may take. */
    longest?: number,
  ) {
    this.steps = new Steps(longest);
  }

  run(node: Node): Value {
    try {
      return this.evaluate(node);
    } catch (error) {
      return errorIn(error);
    }
  }

  /** Counts steps of the formula, which ends here where it takes too many. */
  take(steps: number): void {
    this.steps.take(steps);
  }

  /** Lets a formula make so many values, or gives it up. */
  takeRoom(height: number, width: number): void {
    if (!(height * width <= mostValues)) throw new Endless('');
    this.take(height * width);
  }

  evaluate(node: Node): Value {
    this.steps.take(1);
    switch (node.kind) {
      case 'value':
        return node.value;
      case 'array':
        return node.rows;
      case 'range': {
        const span = sheetSpan(this.ws.workbook, node.sheet);
        if (span) return new Union(span.map((ws) => this.use(this.known(ws, node.range))));
        return this.use(this.known(this.sheet(node.sheet), node.range));
      }
      case 'name':
        return this.evaluateName(node.name, node.sheet);
      case 'table':
        return this.use(tableRange(this.ws.workbook, node.name, node.parts, this.row) ?? fail('ref'));
      case 'sign':
        return this.spread([this.evaluate(node.value)], ([value = null]) => {
          if (node.sign === '+') return value;
          return node.sign === '%' ? hundredth(toNumber(value)) : -toNumber(value);
        });
      case 'pair': {
        if (node.sign === ':' || node.sign === ' ')
          return this.join(node.sign, this.evaluate(node.first), this.evaluate(node.second));
        // Most have two values.
        if (node.first.kind !== 'pair') return this.operate(this.evaluate(node.first), node);
        const { start, links } = chainOf(node);
        let value = this.evaluate(start);
        for (const link of links) value = this.operate(value, link);
        return value;
      }
      case 'call':
        return this.call(node.name, node.args);
      case 'apply':
        return this.apply(this.evaluate(node.target), node.args);
      case 'union':
        return this.unite(node.parts.map((part) => this.evaluate(part)));
    }
  }

  private operate(first: Value, { sign, second }: Pair): Value {
    this.steps.take(1);
    const operation = operations[sign]!;
    return this.spread([first, this.evaluate(second)], (values) => operation(values[0]!, values[1]!));
  }

  private use(cells: Reference): Reference {
    this.onUse?.(cells);
    return cells;
  }

  /** Uses the formula's own cell where that is among some others. */
  private useOwn(values: readonly (Value | undefined)[]): void {
    const { ws, row, col } = this;
    const isOwn = (value: Value | undefined): boolean =>
      value instanceof Reference && value.ws === ws && value.range.contains(col, row);
    if (values.some(isOwn)) this.use(new Reference(ws, new Range(col, row, col, row)));
  }

  /** A search has ended at one of the cells that it went through. */
  useFound(cells: Value | undefined, row: number, col: number): void {
    if (this.onUse && cells instanceof Reference) this.onUse(this.reference(cells, row, col, 1, 1));
  }

  /** A search has gone through a row or column: it uses the cell that it has found, or all where there is none (−1). */
  useSearched(cells: Value | undefined, place: number): void {
    if (!(cells instanceof Reference)) return;
    if (place < 0) this.use(cells);
    else if (cells.range.r1 === cells.range.r2) this.useFound(cells, 0, place);
    else this.useFound(cells, place, 0);
  }

  private unite(values: readonly Value[]): Union {
    return new Union(
      values.flatMap((value) =>
        value instanceof Union ? value.parts : value instanceof Reference ? value : fail('value'),
      ),
    );
  }

  private call(name: string, given: readonly (Node | null)[]): Value {
    const entry = functionOf(name);
    // A function of any number of values takes several references for as many.
    const hasUnion = entry?.most === many && given.some((arg) => arg?.kind === 'union');
    const args = hasUnion ? given.flatMap((arg) => (arg?.kind === 'union' ? arg.parts : arg)) : given;
    if (!entry) {
      if (name === placeholder) return errors.name;
      const isKnown = this.isBound(name) || this.nameSource(name, this.ws) !== undefined;
      if (isKnown) return this.apply(this.evaluateName(name, null), args);
      throw new Unsupported(name);
    }
    if (args.length < entry.least || args.length > entry.most) return fail('value');
    if ('lazy' in entry) return entry.lazy(this, args);
    const { isArray, onUse } = this;
    const isSearched = onUse ? searching.get(name) : undefined;
    const values = args.map((arg, place) => {
      // What means one value stays one.
      this.isArray = isArray || (entry.isArray === true && !entry.takesOne?.(place));
      if (isSearched) this.onUse = isSearched(place) ? null : onUse;
      return arg ? this.evaluate(arg) : undefined;
    });
    this.isArray = isArray;
    this.onUse = onUse;
    if (isSearched && counting.test(name)) this.useOwn(values);
    if ('values' in entry) return this.callForEach(entry, values);
    return this.spread(
      values.map((value) => value ?? null),
      entry.scalars,
    );
  }

  /** Where a function takes one value and is given many, it answers for each. */
  private callForEach(entry: ValuesFunction, given: (Value | undefined)[]): Value {
    if (!entry.takesOne) return this.answer(entry, given);
    const places = given.flatMap((value, place) =>
      value instanceof Places || (value !== undefined && entry.takesOne?.(place) && this.isMany(value)) ? place : [],
    );
    if (places.length === 0) return this.answer(entry, given);
    // Cells take part by their numbers.
    const cells: Value[] = [];
    const numbered = ({ rows }: Places): Matrix => rows.map((row) => row.map((value) => cells.push(value) - 1));
    const lists = places.map((place) => {
      const value = given[place]!;
      return value instanceof Places ? numbered(value) : value;
    });
    const found: Value[] = [];
    const answers = this.spread(lists, (one) => {
      const values = [...given];
      for (const [index, place] of places.entries()) {
        const value = one[index] ?? null;
        values[place] = given[place] instanceof Places && typeof value === 'number' ? cells[value] : value;
      }
      const answer = this.answer(entry, values);
      if (entry.givesCells) return found.push(answer) - 1;
      // There is room for one of the cells that each answer has.
      return this.scalar(answer instanceof Reference ? this.reference(answer, 0, 0, 1, 1) : answer);
    });
    if (!entry.givesCells || !isMatrix(answers)) return answers;
    const rows = answers.map((row) => row.map((answer) => (typeof answer === 'number' ? found[answer]! : answer)));
    return rows.length === 1 && rows[0]!.length === 1 ? rows[0]![0]! : new Places(rows);
  }

  private answer(entry: ValuesFunction, given: (Value | undefined)[]): Value {
    const value = entry.values(this, given);
    return value instanceof Reference ? this.use(value) : value;
  }

  private apply(target: Value, args: readonly (Node | null)[]): Value {
    if (!(target instanceof FunctionValue)) return fail('value');
    return target.call(args.map((arg) => (arg ? this.evaluate(arg) : undefined)));
  }

  isBound(name: string): boolean {
    return this.bound.has(plainName(name));
  }
  isOmitted(name: string): boolean {
    return this.bound.get(plainName(name)) === undefined;
  }
  /** Works out something in which names mean the given values. */
  withNames<Result>(names: Iterable<readonly [string, Value | undefined]>, run: () => Result): Result {
    const before = this.bound;
    this.bound = new Map([...before, ...Array.from(names, ([name, value]) => [plainName(name), value] as const)]);
    try {
      return run();
    } finally {
      this.bound = before;
    }
  }
  /** A function of these parameters. It knows the names that are known where it is made. */
  makeFunction(parameters: readonly string[], body: Node): FunctionValue {
    const { bound } = this;
    const least = parameters.filter((name) => !name.startsWith(optionalPrefix)).length;
    return new FunctionValue((args) => {
      if (args.length > parameters.length || args.length < least) return fail('value');
      if (++this.calls > mostCalls) return fail('num');
      const [before, { isArray }] = [this.bound, this];
      this.bound = bound;
      // Its operations work on all values that it is given.
      this.isArray = true;
      try {
        return this.withNames(
          parameters.map((name, index) => [name, args[index]] as const),
          () => this.evaluate(body),
        );
      } finally {
        this.bound = before;
        this.isArray = isArray;
        this.calls--;
      }
    });
  }

  /** A function of the program where one that the formula makes may stand: "BYROW(A1:B9,SUM)". */
  private givenFunction(name: string): FunctionValue {
    const entry = functionOf(name.toUpperCase());
    if (!entry || 'lazy' in entry) throw new Unsupported(name);
    return new FunctionValue((args) => {
      if (args.length < entry.least || args.length > entry.most) return fail('value');
      if ('values' in entry) return this.callForEach(entry, [...args]);
      return this.spread(
        args.map((value) => value ?? null),
        entry.scalars,
      );
    });
  }

  /** A formula keeps its value where nothing is known of what it reads. A new one has none until all of that is read. */
  private known(ws: Worksheet, range: Range): Reference {
    const link = ws.workbook.linkOwner?.reference;
    if (link?.isKnown(ws.getName(), range) === false) throw new Unsupported('');
    if (link?.hasUnread(ws.getName(), range)) fail('ref');
    return new Reference(ws, range);
  }

  private sheet(name: string | null): Worksheet {
    if (name === null) return this.ws;
    const found = sheetNamed(this.ws.workbook, name);
    // Several sheets, or another workbook.
    if (!found && /[[:]/.test(name)) throw new Unsupported(name);
    return found ?? fail('ref');
  }

  private evaluateName(name: string, sheet: string | null): Value {
    if (sheet === null && this.isBound(name)) return this.bound.get(plainName(name)) ?? null;
    if (name.startsWith(givenPrefix)) return this.givenFunction(name.slice(givenPrefix.length));
    const link = sheet === null ? null : linkIn(sheet);
    if (link?.number) return this.evaluateLinkedName(name, link.number, link.sheet);
    const text = this.nameSource(name, link?.sheet === '' ? null : this.sheet(link?.sheet ?? sheet));
    if (text === undefined) {
      const table = tableRange(this.ws.workbook, name, '', this.row);
      return table ?? fail('name');
    }
    const node = namedFormula(text, this.row, this.col);
    if (!node) throw new Unsupported(name);
    if (++this.names > mostNames) return fail('ref');
    const value = this.evaluate(node);
    this.names--;
    return value;
  }

  /** A name of another workbook stands for its cells. */
  private evaluateLinkedName(name: string, number: number, sheet: string): Value {
    const { workbook } = this.ws;
    const linked = workbook.getExternalLink(number)?.getName(name, sheet, workbook);
    const node = linked && parseFormula(linked.formula);
    if (!node) throw new Unsupported(name);
    const nameOf: NameSource = (other) =>
      linked.ws.workbook.dependencyFormulas.defNames.find(({ Name }) => Name.toLowerCase() === other.toLowerCase())
        ?.Ref;
    if (++this.names > mostNames) return fail('ref');
    const evaluator = new Evaluator(linked.ws, this.row, this.col, nameOf, this.read, this.isArray);
    evaluator.names = this.names;
    const value = evaluator.evaluate(node);
    this.names--;
    return value;
  }

  /** What the formula of a cell would give so many rows further down. */
  repeated(ws: Worksheet, row: number, col: number): ((rows: number) => Scalar) | null {
    let formula = '';
    ws._getCellNoEmpty(row, col, (cell) => {
      if (cell?.isFormula()) formula = cell.getFormula();
    });
    if (!formula) return null;
    const evaluator = new Evaluator(ws, row, col, this.nameSource, this.read, this.isArray);
    return (rows) => {
      this.take(formula.length);
      const node = parseFormula(shiftReferences(formula, rows, 0));
      return node && evaluator.scalar(evaluator.run(node));
    };
  }

  /** The cells from one reference to the other, or those in both. */
  private join(sign: ':' | ' ', first: Value, second: Value): Value {
    const error = [first, second].find((value) => value instanceof FormulaError);
    if (error) return error;
    if (!(first instanceof Reference) || !(second instanceof Reference) || first.ws !== second.ws) return fail('value');
    if (sign === ':') return new Reference(first.ws, first.range.union(second.range));
    const common = first.range.intersection(second.range);
    return common ? new Reference(first.ws, common) : fail('nil');
  }

  /** One value of what may be many: of cells, the one beside the formula. */
  scalar(value: Value | undefined): Scalar {
    if (value === undefined) return null;
    if (value instanceof FunctionValue) return errors.calc;
    if (value instanceof Union) return errors.value;
    if (value instanceof Places) return this.scalar(value.rows[0]?.[0]);
    if (isMatrix(value)) return value[0]?.[0] ?? null;
    if (!(value instanceof Reference)) return value;
    const { ws, range } = value;
    const row = range.r1 === range.r2 ? range.r1 : this.row;
    const col = range.c1 === range.c2 ? range.c1 : this.col;
    return range.contains(col, row) ? readCell(ws, row, col) : errors.value;
  }

  /** The value of one cell among several places; more cells have none there. */
  private only(value: Value): Scalar {
    return value instanceof Reference && !value.range.isOneCell() ? errors.value : this.scalar(value);
  }

  /** All values of cells, without the empty ones at the end; of a result, also without those there that add nothing to a sum. */
  matrix(value: Value | undefined): Matrix {
    if (value === undefined) return [[null]];
    if (value instanceof FunctionValue) return [[errors.calc]];
    if (value instanceof Union) return value.parts.flatMap((part) => this.matrix(part));
    if (value instanceof Places) return value.rows.map((row) => row.map((one) => this.only(one)));
    if (isMatrix(value)) return this.extended(value);
    if (!(value instanceof Reference)) return [[value]];
    const { ws, range } = value;
    const key = `${ws.getId()} ${range.r1} ${range.c1} ${range.r2} ${range.c2}`;
    const read = this.read.get(key);
    if (read) return read;
    const last = Math.min(range.r2, Math.max(range.r1, ws.getRowsCount() - 1));
    const end = Math.min(range.c2, Math.max(range.c1, ws.getColsCount() - 1));
    this.takeRoom(last - range.r1 + 1, end - range.c1 + 1);
    const rows: Scalar[][] = [];
    const width = end - range.c1 + 1;
    for (let row = range.r1; row <= last; row++) {
      // A list that grows has room for many more: memory would take most of the time.
      const values = new Array<Scalar>(width);
      for (let col = 0; col < width; col++) values[col] = readCell(ws, row, range.c1 + col);
      rows.push(values);
    }
    this.read.keep(key, rows, value);
    return rows;
  }

  /** The total of some cells, which goes on where that of fewer rows has ended. */
  keepTotal(cells: Reference, add: (known: Total | null, rest: Reference) => Total): Total {
    const { ws, range } = cells;
    const { r1, c1, r2, c2 } = range;
    const key = `${ws.getId()} ${r1} ${c1} ${c2}`;
    const known = this.read.totals.get(key);
    const end = known?.cells.range.r2 ?? Number.POSITIVE_INFINITY;
    if (known && end === r2) return known.total;
    const isLonger = known !== undefined && end < r2;
    const rest = isLonger ? new Reference(ws, new Range(c1, end + 1, c2, r2)) : cells;
    const total = add(isLonger ? known.total : null, rest);
    if (isLonger || !known) this.read.totals.set(key, { total, cells });
    return total;
  }

  /** Hands over the numbers and errors among cells, straight from the sheet. */
  eachNumber({ ws, range }: Reference, callback: (value: number | FormulaError) => void): void {
    const stores = Array.from({ length: Math.min(range.c2, ws.getColsCount() - 1) - range.c1 + 1 }, (_, place) =>
      ws.getColDataNoEmpty(range.c1 + place),
    );
    const last = Math.min(range.r2, ws.getRowsCount() - 1);
    for (let row = range.r1; row <= last; row++)
      for (const store of stores) {
        if (!store?.hasIndex(row)) continue;
        const flags = (store.getInt32(row, 0) >>> 24) & valueFlags;
        if (flags === numberFlags) callback(store.getFloat64(row, CellRecord.value));
        else if (flags === errorFlags)
          callback(errorOf(String(ws.workbook.sharedStrings.get(store.getInt32(row, CellRecord.value)))));
      }
  }

  /** A result with the rows that are the same below what is kept of it, unless whoever reads it would pass over them. */
  private extended(rows: Matrix): Matrix {
    const rest = restOf.get(rows);
    if (!rest || rest.below.every(isIdle)) return rows;
    this.takeRoom(rest.height, rest.below.length);
    return [...rows, ...new Array<readonly Scalar[]>(rest.height - rows.length).fill(rest.below)];
  }

  /** The row that a result goes on with below those that are kept of it, and how often. */
  tailOf(value: Value | undefined): { readonly below: readonly Scalar[]; readonly times: number } {
    const rest = Array.isArray(value) ? restOf.get(value) : undefined;
    return rest ? { below: rest.below, times: rest.height - (value as Matrix).length } : { below: [], times: 0 };
  }

  private gridOf(value: Value): Grid {
    const rows = isMatrix(value) ? value : this.matrix(value);
    if (value instanceof Reference) return { rows, ...this.sizeOf(value), below: [] };
    const { height, below } = restOf.get(rows) ?? { height: rows.length, below: [] };
    return { rows, height, width: rows[0]?.length ?? 0, below };
  }

  /** How many rows and columns a value has, the empty ones at its end included. */
  sizeOf(value: Value | undefined): { readonly height: number; readonly width: number } {
    if (!(value instanceof Reference)) return this.gridOf(value ?? null);
    const { r1, c1, r2, c2 } = value.range;
    return { height: r2 - r1 + 1, width: c2 - c1 + 1 };
  }

  /** All values of cells or of a result, with the empty ones at the end, as far as there are not too many. */
  whole(value: Value | undefined, most = mostEmpty): Matrix {
    const { rows, height, width, below } = this.gridOf(value ?? null);
    const isWide = width - (rows[0]?.length ?? 0) <= most;
    if (height - rows.length > most || !isWide) return this.matrix(value);
    if (height === rows.length && width === (rows[0]?.length ?? 0)) return rows;
    this.takeRoom(height, width);
    return Array.from({ length: height }, (_, row) => {
      const line = rows[row] ?? below;
      return Array.from({ length: width }, (__, col) => line[col] ?? null);
    });
  }

  isMany(value: Value): boolean {
    return (
      isMatrix(value) ||
      value instanceof Places ||
      (this.isArray && value instanceof Reference && !value.range.isOneCell())
    );
  }

  /** Applies a function of single values: to one of each, or to all where the formula works on many. */
  spread(values: readonly Value[], apply: (values: Scalar[]) => Scalar): Value {
    if (!values.some((value) => this.isMany(value)))
      return attempt(
        apply,
        values.map((value) => this.scalar(value)),
      );
    const grids = values.map((value) => this.gridOf(value));
    const height = Math.max(...grids.map((grid) => grid.height));
    const kept = Math.max(...grids.map(({ rows }) => rows.length));
    const keptWidth = Math.max(...grids.map(({ rows }) => rows[0]?.length ?? 0));
    const wholeWidth = Math.max(...grids.map((grid) => grid.width));
    const width = wholeWidth - keptWidth > mostEmpty ? keptWidth : wholeWidth;
    const at = (grid: Grid, row: number, col: number): Scalar => {
      const r = grid.height === 1 ? 0 : row;
      const c = grid.width === 1 ? 0 : col;
      if (r >= grid.height || c >= grid.width) return errors.na;
      return (grid.rows[r] ?? grid.below)[c] ?? null;
    };
    // Each formula that works on a long list comes here for all of its cells, so that nothing is made but the results.
    const one = new Array<Scalar>(grids.length);
    const line = (row: number): Scalar[] => {
      const results = new Array<Scalar>(width);
      for (let col = 0; col < width; col++) {
        this.steps.take(1);
        for (let place = 0; place < grids.length; place++) one[place] = at(grids[place]!, row, col);
        results[col] = attempt(apply, one);
      }
      return results;
    };
    const lines = (count: number): Scalar[][] => {
      this.takeRoom(count, width);
      const rows: Scalar[][] = [];
      for (let row = 0; row < count; row++) rows.push(line(row));
      return rows;
    };
    if (height - kept <= mostEmpty || grids.some((grid) => grid.height > kept && grid.height < height))
      return lines(height);
    const below = line(kept);
    const rows = lines(kept);
    // An error is the result of whatever adds them up.
    if (below.some((value) => value instanceof FormulaError)) rows.push(below);
    restOf.set(rows, { height, below });
    return rows;
  }

  /** The cells of a reference that was moved and sized. */
  reference(
    value: Value | undefined,
    rows: number,
    cols: number,
    height: number | null,
    width: number | null,
  ): Reference {
    if (value instanceof FormulaError) throw new Failure(value);
    if (!(value instanceof Reference)) return fail('value');
    const { ws, range } = value;
    // Below 0, the cells lie above the first one, or to its left.
    const ends = (start: number, size: number): [number, number] =>
      size < 0 ? [start + size + 1, start] : [start, start + size - 1];
    const [r1, r2] = ends(range.r1 + rows, height ?? range.r2 - range.r1 + 1);
    const [c1, c2] = ends(range.c1 + cols, width ?? range.c2 - range.c1 + 1);
    if (r1 < 0 || c1 < 0 || r2 < r1 || c2 < c1 || r2 > gc_nMaxRow0 || c2 > gc_nMaxCol0) return fail('ref');
    return this.checkReady(new Reference(ws, new Range(c1, r1, c2, r2)));
  }

  /** Cells that the formula doesn't name may have formulas that are still to be worked out. */
  private checkReady(reference: Reference): Reference {
    this.found.push(reference);
    const awaited = this.findWaiting?.(reference.ws, reference.range);
    if (awaited) throw new Postponed(awaited);
    return reference;
  }

  /** What a text names, as INDIRECT reads it. */
  namedBy(text: string): Value {
    const node = parseFormula(text.trim());
    const value = node && ['range', 'name', 'table'].includes(node.kind) ? this.run(node) : fail('ref');
    if (value === errors.name) return fail('ref');
    return value instanceof Reference ? this.checkReady(value) : value;
  }
}
