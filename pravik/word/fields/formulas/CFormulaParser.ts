/*
 * Reads the text of a table formula into a tree of functions and calculates it later. The text is
 * split into tokens, and one method for each level of precedence takes tokens from the shared
 * position and returns a Node; the weakest operators are read first and call the stronger ones.
 * Cells and bookmarks are read only when a Node is run or asked whether it is a percentage.
 * Running them also records the look of the amounts, which the result then copies. Errors travel
 * as FormulaFault and are turned into plain values at the borders, in parse and calculate.
 */
import type { CellFormat, CultureInfo } from '../../../common/numbers/index.ts';
import type { BlockContainer, LogicDocument } from '../../document/documentServices.ts';
import type { CTableCell } from '../../table/cell/CTableCell.ts';
import type { FormulaError } from './formulaErrors.ts';
import { cultureWith } from './numberPicture.ts';
import {
  type Amount,
  amountIn,
  type CellName,
  cellName,
  commonLook,
  type NumberLook,
  noCell,
  type Side,
  TableNumbers,
  writtenLike,
} from './tableNumbers.ts';

export type { FormulaError };

/** A part of a formula: it gives a number or, where cells are named, several. */
interface Node {
  /**
   * Several numbers stay apart so that functions like COUNT or MAX see each of them; operators put
   * them through single, which adds them up.
   */
  (): number | number[];
  /** Its number is one of percents, and is to be written like them. */
  isShare?(): boolean;
  /** It is written in the formula itself. */
  readonly isConstant?: boolean;
}

const isShare = (node: Node): boolean => node.isShare?.() === true;
const withShares = (node: Node, isShare: () => boolean): Node => Object.assign(node, { isShare });

/** Ends a calculation or the reading of a formula. */
class FormulaFault extends Error {
  constructor(readonly fault: FormulaError) {
    super(fault.kind);
  }
}
const fail = (kind: FormulaError['kind'], detail?: string): never => {
  throw new FormulaFault(detail === undefined ? { kind } : { kind, detail });
};

const sum = (values: readonly number[]): number => values.reduce((total, value) => total + value, 0);
const usualDigits = 2;
const noAmount: Amount = { value: 0, isShare: false };

/** Halves go away from zero. What a double holds beyond 15 digits is not meant: 1.005 is a half. */
function rounded(value: number, digits: number): number {
  const shift = 10 ** Math.trunc(Math.abs(digits));
  if (!Number.isFinite(shift) || (digits >= 0 && Number.isInteger(value))) return value;
  // 1.005 * 100 is 100.49999999999999 as a double; 15 digits make it 100.5, which rounds to 101
  // and gives 1.01. With negative digits it divides first: 1250 to -2 digits is 12.5, then 13,
  // then 1300. The sign is put back afterwards because Math.round takes -100.5 to -100.
  const shifted = Number((digits < 0 ? Math.abs(value) / shift : Math.abs(value) * shift).toPrecision(15));
  const whole = Math.round(shifted);
  return Math.sign(value) * (digits < 0 ? whole * shift : whole / shift);
}
const sides: readonly string[] = ['ABOVE', 'BELOW', 'LEFT', 'RIGHT'] satisfies Side[];

/** Functions of all the numbers that they are given. */
const functions: Readonly<Record<string, (values: readonly number[]) => number>> = {
  SUM: sum,
  // Without any numbers the product is 0, not the 1 that the multiplication starts with.
  PRODUCT: (values) => (values.length ? values.reduce((product, value) => product * value, 1) : 0),
  AVERAGE: (values) => (values.length ? sum(values) / values.length : fail('zeroDivide')),
  COUNT: (values) => values.length,
  MAX: (values) => (values.length ? Math.max(...values) : 0),
  MIN: (values) => (values.length ? Math.min(...values) : 0),
  // Functions that take single values pick them by place from the flattened list, and a missing
  // one counts as 0. INT goes down, not towards zero: -2.5 gives -3.
  ABS: ([value = 0]) => Math.abs(value),
  INT: ([value = 0]) => Math.floor(value),
  SIGN: ([value = 0]) => Math.sign(value),
  NOT: ([value = 0]) => Number(value === 0),
  AND: (values) => Number(values.every((value) => value !== 0)),
  OR: (values) => Number(values.some((value) => value !== 0)),
  IF: ([test = 0, yes = 0, no = 0]) => (test !== 0 ? yes : no),
  // The result has the sign of the divisor: MOD of -7 and 3 is -7 - 3 * -3, which is 2.
  MOD: ([value = 0, by = 0]) => (by === 0 ? fail('zeroDivide') : value - by * Math.floor(value / by)),
  ROUND: ([value = 0, digits = 0]) => rounded(value, digits),
};
/** With these, the result is no amount like those that it comes from. */
const tellsOther = /^(?:COUNT|SIGN|INT|NOT|AND|OR|DEFINED|TRUE|FALSE|ROUND|[<>=]+)$/i;
/** Of percents, these give percents. */
const functionsOfShares: readonly string[] = ['SUM', 'AVERAGE', 'MAX', 'MIN', 'ABS'];

const comparisons: Readonly<Record<string, (one: number, other: number) => boolean>> = {
  '=': (one, other) => one === other,
  '<>': (one, other) => one !== other,
  '<=': (one, other) => one <= other,
  '>=': (one, other) => one >= other,
  '<': (one, other) => one < other,
  '>': (one, other) => one > other,
};

/** A formula that is ready to be calculated. */
export class ParseQueue {
  format: CellFormat | null = null;
  /** Whose signs the format shows. */
  culture: CultureInfo | null = null;
  resultS: string | null = null;

  constructor(
    private readonly root: Node,
    private readonly decimal: string,
    private readonly findLook: () => NumberLook | undefined,
  ) {}

  /** An amount of money that is greater than all known ones is written as usual in the language of the text. */
  private withThousands(look: NumberLook): NumberLook {
    if (look.group !== null || !look.isMoney) return look;
    const { culture } = this;
    // The culture of the text serves only if its decimal sign is that of the amounts. Otherwise
    // its group sign could be the very sign that the amounts use for decimals, as with a comma in
    // both roles.
    const known = culture?.NumberDecimalSeparator === look.decimal ? culture : cultureWith(look.decimal, null);
    return { ...look, group: known.NumberGroupSeparator };
  }

  /** Gives an error, or leaves the result. */
  calculate(_document?: LogicDocument | null): FormulaError | null {
    this.resultS = null;
    try {
      const isPercent = isShare(this.root);
      // The root has to run before findLook is asked below, since running it is what finds the
      // look. A share is held as a fraction: 0.2 becomes 20 here and gets its % sign when it is
      // written without a format.
      const value = single(this.root()) * (isPercent ? 100 : 1);
      const usual = { decimal: this.decimal, group: '', digits: 0 };
      const step = this.culture?.NumberGroupSizes[1] ?? 3;
      // The look's own step, if it has one, replaces that of the culture, so the order of the
      // spread matters.
      const look = { step, ...this.withThousands((isPercent ? undefined : this.findLook()) ?? usual) };
      this.resultS = this.format
        ? this.format.formatToWord(value, undefined, this.culture)
        : writtenLike(look, rounded(value, Math.max(usualDigits, look.digits))) + (isPercent ? '%' : '');
      return null;
    } catch (error) {
      if (error instanceof FormulaFault) return error.fault;
      throw error;
    }
  }
}

/**
 * Where one number is needed, a range counts as its sum: with 1 and 2 in the cells, A1:A2*2 gives
 * 6.
 */
const single = (value: number | number[]): number => (typeof value === 'number' ? value : sum(value));

/** Reads the formulas of tables: numbers, cells, the four directions, bookmarks and functions. */
export class CFormulaParser {
  parseQueue: ParseQueue | null = null;
  error: FormulaError | null = null;
  private tokens: string[] = [];
  private at = 0;
  private numbers!: TableNumbers;
  private content: BlockContainer | null = null;
  /** Whether it finds numbers by the names of texts. */
  hasNames = false;
  /** That of the amounts that were found last. */
  private look: NumberLook | undefined = undefined;

  constructor(
    private readonly listSeparator: string,
    private readonly decimal: string,
  ) {}

  /**
   * Expects the formula without its leading equals sign, which would be a syntax error here.
   * Afterwards either parseQueue or error is set; for an empty formula both stay null, so callers
   * have to expect that too.
   */
  parse(formula: string, content: BlockContainer | null): void {
    this.parseQueue = null;
    this.error = null;
    this.hasNames = false;
    this.content = content;
    this.numbers = new TableNumbers(content, this.decimal);
    try {
      this.tokens = this.split(formula);
      this.at = 0;
      if (this.tokens.length === 0) return;
      const root = this.comparison();
      if (this.at < this.tokens.length) fail('syntax', this.tokens[this.at]);
      // One such token anywhere is enough to drop the look: a COUNT of amounts of money is a plain
      // number, not money.
      const isAmount = !this.tokens.some((token) => tellsOther.test(token));
      this.parseQueue = new ParseQueue(root, this.decimal, () => (isAmount ? this.look : undefined));
    } catch (error) {
      if (!(error instanceof FormulaFault)) throw error;
      this.error = error.fault;
    }
  }

  /** Amounts that are found once the formula is calculated. */
  private nodeOf(read: () => readonly Amount[]): Node {
    // Read once and shared by the value and the question about percentages. Calculating the same
    // ParseQueue again therefore gives the old amounts; new texts in the cells need a new parse.
    let known: readonly Amount[] | undefined;
    const find = (): readonly Amount[] => {
      known ??= read();
      return known;
    };
    return withShares(
      () => {
        const amounts = find();
        this.look = commonLook([this.look, ...amounts.map(({ look }) => look)]);
        return amounts.map(({ value }) => value);
      },
      () => {
        const amounts = find();
        return amounts.length > 0 && amounts.every((one) => one.isShare);
      },
    );
  }

  /** The cells whose texts the last calculation has read. */
  get cells(): ReadonlySet<CTableCell> {
    return this.numbers.cells;
  }

  private split(formula: string): string[] {
    const literal = (text: string): string => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
    const [separator, decimal] = [literal(this.listSeparator), literal(this.decimal)];
    // Longer signs stand before shorter ones, or <= would be read as < and =. The sticky flag
    // makes each match start where the last one ended, so nothing is skipped unseen. With a
    // decimal comma, 1,5;2 gives 1,5 and ; and 2.
    const token = new RegExp(
      // A semicolon can't mean anything else, and many people have no other. Behind a cell, a comma can't either.
      `\\s*(\\d+(?:${decimal}\\d*)?|${decimal}\\d+|[\\p{L}_][\\p{L}\\p{M}\\d_]*|<>|<=|>=|${separator}|[-+*/^%=<>():;,])`,
      'uy',
    );
    const tokens: string[] = [];
    const text = formula.trimEnd();
    while (token.lastIndex < text.length) {
      const start = token.lastIndex;
      const found = token.exec(text);
      // A failed match sets lastIndex back to 0, which is why the start was kept. The error names
      // the first character that isn't blank.
      if (!found) return fail('syntax', text.slice(start).trim()[0]);
      tokens.push(found[1]!);
    }
    return tokens;
  }

  private take(...expected: string[]): string | null {
    const token = this.tokens[this.at];
    if (token === undefined || !expected.includes(token)) return null;
    this.at++;
    return token;
  }

  /**
   * Takes one comparison at most. In 1<2<3 the second sign is left over, and parse reports it as a
   * syntax error.
   */
  private comparison(): Node {
    const left = this.additive();
    const sign = this.take('=', '<>', '<=', '>=', '<', '>');
    if (!sign) return left;
    const right = this.additive();
    return () => Number(comparisons[sign]!(single(left()), single(right())));
  }

  private additive(): Node {
    let left = this.product();
    for (let sign = this.take('+', '-'); sign; sign = this.take('+', '-')) {
      // The functions below run much later and need constants of their own. If they used left,
      // which is assigned anew, a sum would call itself without end. The loop groups from the
      // left: 10-3-2 is 5.
      const [one, other, factor] = [left, this.product(), sign === '+' ? 1 : -1];
      left = withShares(
        () => single(one()) + factor * single(other()),
        () => isShare(one) && isShare(other),
      );
    }
    return left;
  }

  private product(): Node {
    let left = this.power();
    for (let sign = this.take('*', '/'); sign; sign = this.take('*', '/')) {
      const [one, other, isProduct] = [left, this.power(), sign === '*'];
      const calculate = (): number => {
        const by = single(other());
        return isProduct ? single(one()) * by : by === 0 ? fail('zeroDivide') : single(one()) / by;
      };
      // Twice 10% is 20%, and 10% of another cell an amount.
      left = withShares(calculate, () =>
        other.isConstant ? isShare(one) : isProduct && one.isConstant === true && isShare(other),
      );
    }
    return left;
  }

  /**
   * Powers group from the right, so 2^3^2 is 2^9, or 512. A sign binds closer than the power: -2^2
   * is 4.
   */
  private power(): Node {
    const base = this.unary();
    if (!this.take('^')) return base;
    const exponent = this.power();
    return () => single(base()) ** single(exponent());
  }

  private unary(): Node {
    const sign = this.take('-', '+');
    const value = sign ? this.unary() : this.value();
    if (sign === '-') {
      const negative = withShares(
        () => -single(value()),
        () => isShare(value),
      );
      return Object.assign(negative, { isConstant: value.isConstant });
    }
    // A percentage written in the formula is just a number, neither constant nor share. So D4*19%
    // stays an amount: 20 gives 3.8, not 380%.
    return this.take('%') ? () => single(value()) / 100 : value;
  }

  private value(): Node {
    const token = this.tokens[this.at++];
    if (token === undefined) return fail('syntax');
    if (token === '(') {
      const inner = this.comparison();
      if (!this.take(')')) fail('syntax', ')');
      return inner;
    }
    const isNumber = /^\d/.test(token) || (token.length > 1 && token.startsWith(this.decimal));
    // Digits before a colon are the start of a range of rows, as in 2:3, and go on to reference.
    if (isNumber && this.tokens[this.at] !== ':') {
      const number = Number(token.replace(this.decimal, '.'));
      return Object.assign(() => number, { isConstant: true });
    }
    if (!/^[\p{L}\d_]/u.test(token)) return fail('syntax', token);
    const name = token.toUpperCase();
    if (this.tokens[this.at] === '(') return this.call(name);
    return this.reference(name, token);
  }

  /** Tells whether there is such a bookmark, or whether a calculation has a result. */
  private defined(): Node {
    const start = this.at;
    try {
      const value = this.comparison();
      if (!this.take(')')) fail('syntax', ')');
      return () => {
        try {
          value();
          return 1;
        } catch (error) {
          if (error instanceof FormulaFault) return 0;
          throw error;
        }
      };
    } catch (error) {
      if (!(error instanceof FormulaFault) || error.fault.kind === 'syntax') throw error;
    }
    // Reading stopped somewhere inside the brackets, so it goes back and skips to the closing one.
    // The depth starts at 1 because call has already passed the opening bracket. Syntax errors
    // were thrown on above: only names or cells that can't be found make this 0.
    this.at = start;
    for (let depth = 1; depth > 0; this.at++) {
      const token = this.tokens[this.at] ?? fail('syntax', ')');
      depth += token === '(' ? 1 : token === ')' ? -1 : 0;
    }
    return () => 0;
  }

  private call(name: string): Node {
    this.at++;
    if (name === 'DEFINED') return this.defined();
    const run = Object.hasOwn(functions, name) ? functions[name]! : fail('syntax', name);
    const values: Node[] = [];
    while (!this.take(')')) {
      values.push(this.comparison());
      // Each argument needs a separator or the closing bracket behind it. A separator right before
      // that bracket is let through.
      if (!this.take(this.listSeparator, ';', ',') && this.tokens[this.at] !== ')')
        fail('syntax', this.tokens[this.at] ?? ')');
    }
    return withShares(
      () => run(values.flatMap((value) => value())),
      () => functionsOfShares.includes(name) && values.length > 0 && values.every(isShare),
    );
  }

  private reference(name: string, written: string): Node {
    const { numbers } = this;
    if (name === 'TRUE' || name === 'FALSE') return () => Number(name === 'TRUE');
    if (sides.includes(name)) {
      if (!numbers.table) fail('notInTable');
      return this.nodeOf(() => numbers.besides(name as Side));
    }
    const from = cellName(name);
    // A name without a row is a cell only before a colon, as in A:B. Anywhere else it is looked up
    // as a bookmark.
    const isCell = from !== null && (from.row !== null || this.tokens[this.at] === ':');
    if (!isCell) return this.bookmark(written);
    if (!numbers.table) fail('notInTable');
    let to: CellName | null = from;
    if (this.take(':')) to = cellName((this.tokens[this.at++] ?? '').toUpperCase());
    if (!to || from.row === -1 || to.row === -1) return fail('noCell', name);
    // It says already what it will say once that is accepted.
    if (numbers.areRemoved(from, to)) return fail('noCell', noCell);
    const end = to;
    return this.nodeOf(() => numbers.between(from, end));
  }

  /** A bookmark stands for the number in its text. */
  private bookmark(name: string): Node {
    const next = this.tokens[this.at] ?? '';
    if (/^[\p{L}\d_]/u.test(next)) fail('syntax', next);
    // Set before the lookup, so it holds even if the bookmark doesn't exist yet. TableTotals then
    // counts the formula as touched by every change.
    this.hasNames = true;
    const bookmarks = this.content?.GetLogicDocument()?.GetBookmarksManager?.();
    const bookmark = bookmarks?.GetBookmarkByName(name) ?? fail('unknownName', name);
    // That the bookmark exists is checked while reading, but its text is read only on calculating.
    // A text without a number counts as 0.
    return this.nodeOf(() => [amountIn(bookmarks!.GetBookmarkText(bookmark), this.decimal) ?? noAmount]);
  }
}
