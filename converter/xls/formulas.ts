/*
 * Turns the tokens of a formula back into the text that people type. A FormulaReader walks the
 * tokens with one cursor and keeps the texts of operands on a stack, while a second cursor behind
 * the tokens supplies the contents of lists in the order in which tokens ask for them. Names and
 * sheets come from the caller's FormulaNames, and relative references count from the base in the
 * settings. Damaged or unknown input raises a RangeError inside, which formulaText turns into
 * undefined; formulaOfObject only reads the lengths in front and passes on.
 */
import { columnName } from '#pravik/common/base/columnNames.ts';
import { columnLimit, rowLimit } from '../xlsx/cells/references.ts';
import type { Cursor } from './Cursor.ts';
import { namedFunction, sheetFunctions, withoutPrefix } from './functionNames.ts';
import type { Place } from './places.ts';

// Formulas are kept as tokens in the order of a calculation: operands, then what is done with them. Each operation takes the
// texts of its operands from a stack and puts back its own; brackets are tokens by themselves.

/** What formulas call by numbers. */
export interface FormulaNames {
  /** What stands before a reference to other sheets. */
  sheetPrefix(reference: number): string;
  ownSheets(first: number, last: number): string;
  /** The same by the numbers that older files have. */
  olderSheetPrefix(number: number): string;
  definedName(number: number): string;
  foreignName(reference: number, number: number): string;
}

const errors: Readonly<Record<number, string | undefined>> = {
  0: '#NULL!',
  7: '#DIV/0!',
  15: '#VALUE!',
  23: '#REF!',
  29: '#NAME?',
  36: '#NUM!',
  42: '#N/A',
};
export const errorName = (code: number): string => errors[code] ?? '#N/A';

/**
 * Token 3 is the first entry of the list, so token 5 is index 2, the multiplication.
 */
const firstOperator = 3;
const operators = ['+', '-', '*', '/', '^', '&', '<', '<=', '=', '>=', '>', '<>', ' ', ',', ':'];

const plainSheet = /^[\p{L}_][\p{L}\p{N}_.]*$/u;
/**
 * Names that could be read as a cell or a truth value need quotes as well: Data stays bare, while
 * Q1, RC and true do not.
 */
const likeCell = /^([a-z]{1,3}\d+|r\d*(c\d*)?|c\d*|true|false)$/i;

/** The prefix of a reference to sheets, in quotes where their names ask for it. */
export function quoteSheets(book: string, ...names: readonly string[]): string {
  const text = book + names.join(':');
  const isPlain = names.every((name) => plainSheet.test(name) && !likeCell.test(name));
  // One pair of quotes goes round everything, as in 'Q1:Q2'!, and an apostrophe within is doubled.
  return isPlain ? `${text}!` : `'${text.replaceAll("'", "''")}'!`;
}

const quoted = (text: string): string => `"${text.replaceAll('"', '""')}"`;

/**
 * References that leave the sheet come in again at the other edge: -1 becomes limit - 1, and limit
 * becomes 0.
 */
const wrap = (index: number, limit: number): number => (index < 0 ? index + limit : index % limit);

interface Point extends Place {
  rowMark: string;
  columnMark: string;
}

export interface FormulaSettings {
  /** The cell from which relative references count. */
  base: Place;
  /** Whether references to other sheets count from it too, as those of names do. */
  isName?: boolean;
}

/** Names count from the first cell. */
export const inName: FormulaSettings = { base: { row: 0, column: 0 }, isName: true };

class FormulaReader {
  private readonly stack: string[] = [];
  private readonly body: Cursor;
  /** Lists of values stand behind the tokens. */
  private readonly values: Cursor;
  private readonly end: number;
  private readonly names: FormulaNames;
  private readonly settings: FormulaSettings;
  /** Blanks and new lines that stand before what comes next, and before brackets that open or close. */
  private readonly blanks: [next: string, opening: string, closing: string] = ['', '', ''];

  constructor(body: Cursor, length: number, names: FormulaNames, settings: FormulaSettings) {
    this.body = body;
    this.end = body.pos + length;
    // Starts where the tokens end and moves on by itself, so each list must be read or passed
    // exactly once and in order.
    this.values = body.at(this.end);
    this.names = names;
    this.settings = settings;
  }

  read(): string {
    while (this.body.pos < this.end) this.token(this.body.byte());
    // A sound formula leaves exactly one text; none or several mean that tokens and operands do
    // not match.
    if (this.stack.length !== 1) throw new RangeError('a formula is damaged');
    return this.pop();
  }

  /**
   * Blanks that were waiting go in front of the new text. Where they belong elsewhere, the code
   * puts its text on the stack directly.
   */
  private push(text: string): void {
    this.stack.push(this.blank(0) + text);
  }

  /**
   * Taking the blanks clears them, so they appear only once.
   */
  private blank(place: 0 | 1 | 2): string {
    const text = this.blanks[place];
    this.blanks[place] = '';
    return text;
  }

  private pop(): string {
    const text = this.stack.pop();
    // Compared with undefined because an empty text is a real operand, the one of an argument left
    // out.
    if (text === undefined) throw new RangeError('a formula lacks operands');
    return text;
  }

  private arguments(count: number): string[] {
    // Without this check the start for splice would be negative and count from the end, giving
    // fewer arguments than asked for.
    if (count > this.stack.length) throw new RangeError('a function lacks arguments');
    return this.stack.splice(this.stack.length - count, count);
  }

  /**
   * Tokens from 0x20 on are brought to the first of their three forms before the choice: 0x44 and
   * 0x64 are both handled as 0x24. Every case must consume exactly the bytes of its token, or the
   * next byte is mistaken for one.
   */
  private token(token: number): void {
    const { body } = this;
    const operator = operators[token - firstOperator];
    if (operator !== undefined) {
      // The right operand was put down last and so comes off first. With 5, 3 and a minus on the
      // way, this gives 5-3 and not 3-5.
      const right = this.pop();
      this.stack.push(this.pop() + this.blank(0) + operator + right);
      return;
    }
    // Operands have three tokens each: for a reference, a value and a list.
    switch (token < 0x20 ? token : (token & 0x1f) | 0x20) {
      case 0x12:
        this.push(`+${this.pop()}`);
        return;
      case 0x13:
        this.push(`-${this.pop()}`);
        return;
      case 0x14:
        // The sign stands behind its operand, so the waiting blanks go between the two and not in
        // front.
        this.stack.push(`${this.pop()}${this.blank(0)}%`);
        return;
      case 0x15:
        this.push(`${this.blank(1)}(${this.pop()}${this.blank(2)})`);
        return;
      case 0x16:
        // An argument left out still takes its place, which keeps both commas in IF(A1,,2).
        this.push('');
        return;
      case 0x17:
        this.push(quoted(body.text(1)));
        return;
      case 0x19:
        this.attribute();
        return;
      case 0x1c:
        this.push(errorName(body.byte()));
        return;
      case 0x1d:
        this.push(body.byte() ? 'TRUE' : 'FALSE');
        return;
      case 0x1e:
        this.push(String(body.short()));
        return;
      case 0x1f:
        // Large numbers come as 1e+21, and formulas write the E as a capital.
        this.push(String(body.double()).toUpperCase());
        return;
      case 0x20:
        // The token itself has nothing of use; the list is read from behind the tokens.
        body.skip(7);
        this.push(this.list());
        return;
      case 0x21: {
        const { name, count } = sheetFunctions.get(body.short()) ?? {};
        // This token does not say how many arguments there are, so a function without a fixed
        // count in the table cannot be read here.
        if (count === undefined) throw new RangeError('a function is unknown');
        this.push(`${name}(${this.arguments(count).join(',')}${this.blank(2)})`);
        return;
      }
      case 0x22:
        this.call(body.byte() & 0x7f, body.short());
        return;
      case 0x23: {
        const number = body.short();
        body.skip(body.form.isOld ? 12 : 2);
        this.push(this.names.definedName(number));
        return;
      }
      case 0x24:
        this.push(this.cell(false));
        return;
      case 0x25:
        this.push(this.area(false));
        return;
      case 0x26: {
        // Nothing goes on the stack, as the tokens that follow build the text. The cells noted
        // behind the tokens are passed, so that a later list starts at the right place.
        body.skip(6);
        // Some programs do not say behind the tokens which cells these are.
        const count = this.values.left >= 2 ? this.values.short() : 0;
        this.values.skip(count * (body.form.isOld ? 6 : 8));
        return;
      }
      case 0x27:
      case 0x28:
        // These tokens leave no text; only their bytes have to be passed.
        body.skip(6);
        return;
      case 0x29:
      case 0x2e:
      case 0x2f:
        body.skip(2);
        return;
      case 0x2a:
        this.lost(1);
        return;
      case 0x2b:
        this.lost(2);
        return;
      case 0x2c:
        // Here the free parts of a reference are distances from the base, while token 0x24 has
        // plain positions.
        this.push(this.cell(true));
        return;
      case 0x2d:
        this.push(this.area(true));
        return;
      case 0x39:
        this.push(this.foreignName());
        return;
      case 0x3a:
        // The sheets stand before the cell in the file and must be read first. Distances are used
        // only in names.
        this.push(this.sheets() + this.cell(this.settings.isName === true));
        return;
      case 0x3b:
        this.push(this.sheets() + this.area(this.settings.isName === true));
        return;
      case 0x3c:
        // Called only to move past the bytes; its text is dropped.
        this.sheets();
        this.lost(1);
        return;
      case 0x3d:
        this.sheets();
        this.lost(2);
        return;
      default:
        throw new RangeError('a token is unknown');
    }
  }

  private lost(cells: number): void {
    // A cell is a row of two bytes and a column of one in older files or two in newer ones, as
    // column reads it.
    this.body.skip(cells * (this.body.form.isOld ? 3 : 4));
    this.push('#REF!');
  }

  private attribute(): void {
    const { body } = this;
    const flags = body.byte();
    const data = body.short();
    // A table of jumps follows, with one entry more than data says: 2 means six bytes.
    if (flags & 4) body.skip((data + 1) * 2);
    // A sum of one argument has this short form in the place of a call.
    if (flags & 0x10) this.push(`SUM(${this.pop()}${this.blank(2)})`);
    if (flags & 0x40) {
      // The low byte tells place and sign, the high byte how many: 0x0301 means three new lines
      // before what comes next, 0x0204 two blanks before a closing bracket. Several such tokens
      // add up.
      const place = (data & 0xff) >> 1;
      if (place < 3) this.blanks[place as 0 | 1 | 2] += (data & 1 ? '\n' : ' ').repeat(data >> 8);
    }
  }

  private call(count: number, number: number): void {
    const given = this.arguments(count);
    // A function called by name has that name as its first argument, and count includes it.
    const name = number === namedFunction ? given.shift() : sheetFunctions.get(number)?.name;
    if (!name) throw new RangeError('a function is unknown');
    this.push(`${name.replace(withoutPrefix, '')}(${given.join(',')}${this.blank(2)})`);
  }

  private list(): string {
    const { values } = this;
    const { isOld } = values.form;
    // Newer files store one less than the number of columns and rows. Older ones store the number
    // itself, with 0 for 256 columns.
    const columns = isOld ? values.byte() || 256 : values.byte() + 1;
    const rows = isOld ? values.short() : values.short() + 1;
    const lines: string[] = [];
    for (let row = 0; row < rows; row++) {
      const line: string[] = [];
      for (let column = 0; column < columns; column++) line.push(this.value());
      lines.push(line.join(','));
    }
    return `{${lines.join(';')}}`;
  }

  private value(): string {
    const { values } = this;
    const kind = values.byte();
    if (kind === 1) return String(values.double()).toUpperCase();
    if (kind === 2) return quoted(values.text(values.form.isOld ? 1 : 2));
    const code = values.byte();
    // Kinds other than numbers and texts fill eight bytes too, of which only the first counts.
    values.skip(7);
    if (kind === 4) return code ? 'TRUE' : 'FALSE';
    return kind === 16 ? errorName(code) : '""';
  }

  private foreignName(): string {
    const { body, names } = this;
    if (!body.form.isOld) {
      const reference = body.short();
      const number = body.short();
      body.skip(2);
      return names.foreignName(reference, number);
    }
    // A negative number marks a name of the same workbook. All bytes are read before the others
    // are refused, and then the whole formula is given up.
    const isOwn = body.signedShort() < 0;
    body.skip(8);
    const number = body.short();
    body.skip(12);
    if (!isOwn) throw new RangeError('a name of another file');
    return names.definedName(number);
  }

  private sheets(): string {
    const { body, names } = this;
    if (!body.form.isOld) return names.sheetPrefix(body.short());
    // Older files have fourteen bytes here, all consumed before the choice, so that the cell is
    // next in either case.
    const number = body.signedShort();
    body.skip(8);
    const first = body.short();
    const last = body.short();
    return number < 0 ? names.ownSheets(first, last) : names.olderSheetPrefix(number);
  }

  private cell(isOffset: boolean): string {
    const { body } = this;
    const row = body.short();
    const { rowMark, columnMark, ...place } = this.point(row, this.column(), isOffset);
    return columnMark + columnName(place.column) + rowMark + (place.row + 1);
  }

  private area(isOffset: boolean): string {
    const { body } = this;
    // Both rows stand before both columns, so the corners cannot be read one after the other with
    // cell.
    const firstRow = body.short();
    const lastRow = body.short();
    const first = this.point(firstRow, this.column(), isOffset);
    const last = this.point(lastRow, this.column(), isOffset);
    const columns = [first, last].map((point) => point.columnMark + columnName(point.column));
    const rows = [first, last].map((point) => point.rowMark + (point.row + 1));
    // Whole columns and rows stay whole in a sheet that has more of them.
    if (first.row === 0 && last.row === (body.form.isOld ? 0x3fff : 0xffff)) return columns.join(':');
    // Rows 2 to 4 across all 256 columns become $2:$4, if fixed, and not $A$2:$IV$4.
    if (first.column === 0 && last.column === 0xff) return rows.join(':');
    return `${columns[0]}${rows[0]}:${columns[1]}${rows[1]}`;
  }

  private column(): number {
    return this.body.form.isOld ? this.body.byte() : this.body.short();
  }

  private point(rowField: number, columnField: number, isOffset: boolean): Point {
    const { isOld } = this.body.form;
    const { base } = this.settings;
    // Older files keep both marks in the two top bits of the row, which leaves fourteen for the
    // row itself; newer ones keep them with the column.
    const flags = isOld ? rowField : columnField;
    const isRowFree = (flags & 0x8000) !== 0;
    const isColumnFree = (flags & 0x4000) !== 0;
    let row = isOld ? rowField & 0x3fff : rowField;
    let column = columnField & 0xff;
    if (isOffset && isRowFree) {
      const unused = isOld ? 18 : 16;
      // The two shifts carry the sign: 0x3fff in an older file is -1, so from base row 5 it means
      // row 4. Rows of newer files do the same with sixteen bits.
      row = wrap(base.row + ((row << unused) >> unused), rowLimit);
    }
    // A column distance has eight bits, so 0xfe is two to the left.
    if (isOffset && isColumnFree) column = wrap(base.column + ((column << 24) >> 24), columnLimit);
    return { row, column, rowMark: isRowFree ? '' : '$', columnMark: isColumnFree ? '' : '$' };
  }
}

/** The text of the formula at the cursor; nothing for one that cannot be told. */
export function formulaText(
  body: Cursor,
  length: number,
  names: FormulaNames,
  settings: FormulaSettings,
): string | undefined {
  if (length === 0) return undefined;
  try {
    return new FormulaReader(body, length, names, settings).read();
  } catch (error) {
    // Only a RangeError counts as a formula that cannot be told; any other error goes on to the
    // caller.
    if (error instanceof RangeError) return undefined;
    throw error;
  }
}

/** A formula of something that lies over the cells: behind its length, which begins with its own length. */
export function formulaOfObject(part: Cursor, names: FormulaNames): string | undefined {
  // The outer length comes first, and zero means that there is no formula. The inner one has its
  // top bit masked off, and four unused bytes stand between it and the tokens.
  if (part.short() === 0) return undefined;
  const length = part.short() & 0x7fff;
  part.skip(4);
  return formulaText(part, length, names, { base: { row: 0, column: 0 } });
}
