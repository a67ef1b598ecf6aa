/*
 * Registers the functions that search lists, build references and rearrange tables. VLOOKUP,
 * HLOOKUP, MATCH and LOOKUP search through placeOf, XLOOKUP and XMATCH through searchFor; both
 * count places from 0 and give −1 for none, which the callers turn into a position, a cell or an
 * error. Each search is reported to the evaluator with useSearched, whether or not it found
 * something. INDEX and XLOOKUP answer with a reference when they were given one, so that callers
 * can go on working with the cells. SORT and UNIQUE work on rows alone and turn the table before
 * and after for columns.
 */
import { columnName } from '../../../common/base/columnNames.ts';
import { gc_nMaxCol, gc_nMaxRow } from '../../base/limits.ts';
import type { Range } from '../../base/Range.ts';
import { executeInR1C1Mode, toKeptReferences } from '../../base/referenceStyle.ts';
import type { Evaluator } from '../Evaluator.ts';
import { addFunctions, each, eachPlace, lists, scalars, values } from '../functionTable.ts';
import { quoted } from '../rewriteFormula.ts';
import { columnOf, flatOf, placesOf, placesOfKind } from '../valueIndex.ts';
import {
  compareValues,
  errors,
  Failure,
  FormulaError,
  fail,
  type Matrix,
  Reference,
  type Scalar,
  shownDigits,
  toBoolean,
  toNumber,
  toText,
  Union,
  type Value,
} from '../values.ts';
import { refuseLost, wildcard } from './shared.ts';

/**
 * For each array of places, the ends of runs already found, by the index where the search began.
 * The array itself is the key, so an entry helps only while the same array comes back, and it must
 * not change meanwhile. Entries go away with their arrays.
 */
const ends = new WeakMap<readonly number[], Map<number, number>>();

/** Where the equal values end that go on from one. Thousands of searches may come to the same one. */
function lastOfSame(list: readonly Scalar[], places: readonly number[], from: number): number {
  let known = ends.get(places);
  if (!known) ends.set(places, (known = new Map()));
  let last = known.get(from);
  // Both from and the result are indexes into places, not into the list: for the values 5, 7, 7,
  // 7, 9 a start at 1 gives 3.
  if (last === undefined) {
    const value = list[places[from]!]!;
    last = from;
    while (last + 1 < places.length && compareValues(list[places[last + 1]!]!, value) === 0) last++;
    known.set(from, last);
  }
  return last;
}

/** The place of a value: exactly it, or the last one of a sorted list that is no larger (1) or no smaller (−1). */
export function placeOf(list: readonly Scalar[], wanted: Scalar, kind: number): number {
  // An empty wanted value is searched for as 0.
  const value = wanted ?? 0;
  if (value instanceof FormulaError) throw new Failure(value);
  if (kind === 0) {
    // Only a text with a wildcard sign needs a walk through the list; other values are found
    // through placesOf. A pattern is held against texts alone, so "*" passes over numbers and
    // empty cells.
    const pattern = typeof value === 'string' && /[*?~]/.test(value) ? wildcard(value) : null;
    if (!pattern) return placesOf(list, value)[0] ?? -1;
    return list.findIndex((one) => typeof one === 'string' && pattern.test(one));
  }
  // A list that is not sorted gives what halving it finds, as in other programs: these stop at the value itself.
  const places = placesOfKind(list, typeof value);
  // Halves the places that hold the same type as the value, so texts among numbers do not disturb
  // the order. For 25 in 10, 20, 30 with kind 1, the middle 20 moves first to 2, then 30 moves
  // last to 1, and the place of 20 is returned.
  let [first, last] = [0, places.length - 1];
  while (first <= last) {
    const middle = (first + last) >> 1;
    const order = compareValues(list[places[middle]!]!, value);
    // Halving may land anywhere in a run of equal values, so the answer is moved to the end of the
    // run.
    if (order === 0) return places[lastOfSame(list, places, middle)]!;
    if (kind > 0 ? order <= 0 : order >= 0) first = middle + 1;
    else last = middle - 1;
  }
  // When the search moves in front of the first place, or no value has this type, last is −1 and
  // nothing is found.
  return places[last] ?? -1;
}

/** How a search goes: exactly (0), to the next smaller (−1) or larger (1) value, or by a pattern (2); from the end, too. */
interface Search {
  readonly kind: number;
  readonly isBackward: boolean;
}
const searchOf = (evaluator: Evaluator, kind: Value | undefined, direction: Value | undefined): Search => {
  // Only the sign of the direction counts, so 2 searches like 1 and −2 like −1. A kind outside −1
  // to 2 fails.
  const search = { kind: whole(kind, evaluator, 0), isBackward: whole(direction, evaluator, 1) < 0 };
  return search.kind >= -1 && search.kind <= 2 ? search : fail('value');
};
/** The place of a value in a list of any order; −1 where there is none. */
function searchFor(list: readonly Scalar[], value: Scalar, { kind, isBackward }: Search): number {
  if (value instanceof FormulaError) throw new Failure(value);
  // A pattern needs a text; any other value with kind 2 goes on to the exact search.
  if (kind === 2 && typeof value === 'string') {
    const pattern = wildcard(value);
    const isLike = (one: Scalar): boolean => typeof one === 'string' && pattern.test(one);
    return isBackward ? list.findLastIndex(isLike) : list.findIndex(isLike);
  }
  // An exact match wins over a near one, from whichever end the search starts.
  const exact = placesOf(list, value).at(isBackward ? -1 : 0) ?? -1;
  if (exact >= 0 || Math.abs(kind) !== 1) return exact;
  let best = -1;
  for (const place of placesOfKind(list, typeof value)) {
    // Multiplying by kind lets one loop serve both directions. For 25 in 10, 20, 30 with kind −1,
    // 10 and 20 come out positive and may be taken, while 30 is skipped; 20 then replaces 10
    // because it lies nearer.
    const order = compareValues(list[place]!, value) * kind;
    if (order <= 0) continue;
    const nearer = best < 0 ? -1 : compareValues(list[place]!, list[best]!) * kind;
    // Of equal candidates the first one stays, or the last one when searching from the end.
    if (nearer < 0 || (nearer === 0 && isBackward)) best = place;
  }
  return best;
}

const flip = (matrix: Matrix): (readonly Scalar[])[] => (matrix[0] ?? []).map((_, index) => columnOf(matrix, index));
/**
 * The usual value stands in for undefined only; anything else is cut towards zero, so 2.9 becomes
 * 2.
 */
const whole = (value: Value | undefined, evaluator: Evaluator, usual: number): number =>
  value === undefined ? usual : Math.trunc(toNumber(evaluator.scalar(value)));

const first = (place: number): boolean => place === 0;

/** The rows of a list, or its columns where the formula wants to work on these. */
function turned(evaluator: Evaluator, list: Value | undefined, byColumn: Value | undefined): Matrix {
  // Turning twice with the same choice restores the first layout, which SORT and UNIQUE rely on
  // for their results.
  const rows = evaluator.whole(list);
  return byColumn !== undefined && toBoolean(evaluator.scalar(byColumn)) ? flip(rows) : rows;
}

/** Errors come behind all values, and empty cells behind these, whatever the direction. */
export function sortOrder(first: Scalar, second: Scalar, direction: number): number {
  // Different ranks decide before the direction is applied, so a descending sort cannot bring
  // empty cells to the front. Two errors or two empty cells count as equal.
  const rank = (value: Scalar): number => (value === null ? 2 : value instanceof FormulaError ? 1 : 0);
  const difference = rank(first) - rank(second);
  return difference || rank(first) > 0 ? difference : compareValues(first, second) * Math.sign(direction);
}

/** A choice that holds unless the formula says otherwise. A comma with nothing behind it says so. */
const isOn = (evaluator: Evaluator, given: readonly (Value | undefined)[], place: number): boolean =>
  given.length <= place || toBoolean(evaluator.scalar(given[place]));

/**
 * The search across is done as a search down on the flipped table. Places found in it must be
 * swapped back before they are reported as row and column of the real table.
 */
const lookUp = (isDown: boolean) =>
  values(3, 4, (evaluator, ...given) => {
    const [wanted, table, place] = given;
    refuseLost(table);
    const cells = evaluator.matrix(table);
    const matrix = isDown ? cells : flip(cells);
    const { height, width } = evaluator.sizeOf(table);
    // The limit is the size of the table, not of the cells read, so a column inside the table but
    // beyond these cells gives an empty value instead of errors.ref.
    const last = isDown ? width : height;
    const kind = isOn(evaluator, given, 3) ? 1 : 0;
    const search = (value: Scalar, column: Scalar): Scalar => {
      const index = Math.trunc(toNumber(column));
      if (index < 1) return errors.value;
      if (index > last) return errors.ref;
      const row = placeOf(columnOf(matrix, 0), value, kind);
      // The evaluator is told of the searched first column or row alone, not of the whole table,
      // and before a miss returns.
      if (table instanceof Reference)
        evaluator.useSearched(evaluator.reference(table, 0, 0, isDown ? null : 1, isDown ? 1 : null), row);
      if (row < 0) return errors.na;
      if (isDown) evaluator.useFound(table, row, index - 1);
      else evaluator.useFound(table, index - 1, row);
      return matrix[row]![index - 1] ?? null;
    };
    return evaluator.spread([wanted ?? null, place ?? null], ([value = null, column = null]) => search(value, column));
  });

addFunctions({
  VLOOKUP: lookUp(true),
  HLOOKUP: lookUp(false),
  MATCH: values(2, 3, (evaluator, ...given) => {
    const [wanted, list, kind] = given;
    refuseLost(list);
    const { height, width } = evaluator.sizeOf(list);
    // The list must be a single row or column, since a position in a block would be ambiguous.
    if (height > 1 && width > 1) return errors.na;
    const all = flatOf(evaluator.matrix(list));
    // Any number is reduced to −1, 0 or 1. The count of arguments tells a third place left empty,
    // which means 0, from one left out, which means 1.
    const sort = Math.sign(whole(kind, evaluator, given.length > 2 ? 0 : 1));
    return evaluator.spread([wanted ?? null], ([value = null]) => {
      const place = placeOf(all, value, sort);
      evaluator.useSearched(list, place);
      if (place >= 0) return place + 1;
      // What an endless list goes on with may be what is wanted: "MATCH(FALSE,A:A<>"",0)".
      return sort === 0 && placeOf(evaluator.tailOf(list).below, value, 0) === 0 ? all.length + 1 : errors.na;
    });
  }),
  LOOKUP: each(
    first,
    values(
      2,
      3,
      (evaluator, wanted, list, results) => {
        refuseLost(list, results);
        const given = evaluator.matrix(list);
        // A table wider than it is tall is searched along its first row, any other, square ones
        // included, down its first column.
        const isWide = (given[0]?.length ?? 0) > given.length;
        const sorted = isWide ? flip(given) : given;
        const place = placeOf(columnOf(sorted, 0), evaluator.scalar(wanted), 1);
        evaluator.useSearched(list, place);
        if (place < 0) return errors.na;
        // Without separate results the answer comes from the last column of the table, or from its
        // last row if it was flipped.
        if (results === undefined) return sorted[place]!.at(-1) ?? null;
        return flatOf(evaluator.matrix(results))[place] ?? null;
      },
      true,
    ),
  ),
  XLOOKUP: each(
    first,
    values(3, 6, (evaluator, wanted, list, results, missing, kind, direction) => {
      refuseLost(list, results);
      const [looked, found] = [evaluator.sizeOf(list), evaluator.sizeOf(results)];
      // A list of one cell counts as tall. Results must match the list along its length but may be
      // wider across it: with a list of 5 rows, results of 5 rows and 3 columns give a row of
      // three.
      const isWide = looked.height === 1 && looked.width > 1;
      if (isWide ? looked.width !== found.width : looked.width !== 1 || looked.height !== found.height)
        return errors.value;
      const value = evaluator.scalar(wanted);
      const place = searchFor(flatOf(evaluator.matrix(list)), value, searchOf(evaluator, kind, direction));
      evaluator.useSearched(list, place);
      // Only undefined leads to errors.na here; any other replacement is handed back as it is.
      if (place < 0) return missing === undefined ? errors.na : missing;
      if (results instanceof Reference)
        return evaluator.reference(
          results,
          isWide ? 0 : place,
          isWide ? place : 0,
          isWide ? null : 1,
          isWide ? 1 : null,
        );
      const rows = evaluator.matrix(results);
      return isWide ? rows.map((row) => [row[place] ?? null]) : [rows[place] ?? [null]];
    }),
  ),
  XMATCH: each(
    first,
    values(2, 4, (evaluator, wanted, list, kind, direction) => {
      refuseLost(list);
      const search = searchOf(evaluator, kind, direction);
      const place = searchFor(flatOf(evaluator.matrix(list)), evaluator.scalar(wanted), search);
      evaluator.useSearched(list, place);
      return place < 0 ? errors.na : place + 1;
    }),
  ),
  INDEX: each(
    (place) => place === 1 || place === 2,
    lists(2, 4, (evaluator, given, row, col, area) => {
      // Areas count from 1. What is not a union has just one area, so another number gives
      // errors.ref.
      const part = whole(area, evaluator, 1);
      const table = given instanceof Union ? given.parts[part - 1] : part === 1 ? given : undefined;
      if (table === undefined) return errors.ref;
      const { height, width } = evaluator.sizeOf(table);
      let [r, c] = [whole(row, evaluator, 0), whole(col, evaluator, 0)];
      // In a table of one row a lone number counts columns: INDEX(A1:E1,3) becomes row 1, column
      // 3.
      if (height === 1 && col === undefined) [r, c] = [1, r];
      if (r < 0 || c < 0) return errors.value;
      if (r > height || c > width) return errors.ref;
      const isOneCol = c > 0 || width === 1;
      // A row or column of 0 asks for all of them. It starts at offset 0 and passes null instead
      // of a length of 1.
      if (table instanceof Reference)
        return evaluator.reference(table, Math.max(0, r - 1), Math.max(0, c - 1), r ? 1 : null, isOneCol ? 1 : null);
      const rows = evaluator.whole(table);
      const chosen = r ? [rows[r - 1] ?? []] : rows;
      // One row and one column give a plain value; all other choices stay a matrix, even if it has
      // a single row.
      if (r && isOneCol) return chosen[0]![Math.max(0, c - 1)] ?? null;
      return c ? chosen.map((line) => [line[c - 1] ?? null]) : chosen;
    }),
  ),
  OFFSET: eachPlace(
    (place) => place > 0,
    values(3, 5, (evaluator, base, rows, cols, height, width) =>
      evaluator.reference(
        base,
        whole(rows, evaluator, 0),
        whole(cols, evaluator, 0),
        height === undefined ? null : whole(height, evaluator, 1),
        width === undefined ? null : whole(width, evaluator, 1),
      ),
    ),
  ),
  INDIRECT: eachPlace(
    first,
    values(1, 2, (evaluator, ...given) => {
      const text = toText(evaluator.scalar(given[0])).trim();
      if (isOn(evaluator, given, 1)) return evaluator.namedBy(text);
      // Only the rewriting of the text runs in R1C1 mode; namedBy gets the rewritten text outside
      // it.
      return evaluator.namedBy(executeInR1C1Mode(true, () => toKeptReferences(text, evaluator)));
    }),
  ),
  /** Of several cells the one beside the formula. */
  SINGLE: values(1, 1, (evaluator, value) => evaluator.scalar(value)),
  /** All cells that the formula of one fills. */
  ANCHORARRAY: values(1, 1, (_evaluator, value) => {
    if (!(value instanceof Reference) || !value.range.isOneCell()) return errors.ref;
    const { ws, range } = value;
    // Stays null, and so ends in errors.ref, unless the callback finds a formula for which
    // checkFirstCellArray holds.
    let filled: Range | null = null;
    ws._getCellNoEmpty(range.r1, range.c1, (cell) => {
      const formula = cell?.formulaParsed;
      // Without a formula the first test passes, as undefined is not null, and it is the second
      // one that stops.
      if (formula?.getCm() !== null && formula?.checkFirstCellArray(cell!)) filled = formula.getArrayFormulaRef();
    });
    return filled ? new Reference(ws, filled) : errors.ref;
  }),
  ROW: values(0, 1, (evaluator, value) => {
    if (value === undefined) return evaluator.row + 1;
    refuseLost(value);
    if (!(value instanceof Reference)) return errors.value;
    const { r1, r2 } = value.range;
    // Rows count from 0 inside and from 1 outside. A range with r1 = 1 and r2 = 3 gives 2, 3 and 4
    // below each other when arrays are wanted, otherwise just 2.
    return evaluator.isArray && r2 > r1 ? Array.from({ length: r2 - r1 + 1 }, (_, index) => [r1 + index + 1]) : r1 + 1;
  }),
  COLUMN: values(0, 1, (evaluator, value) => {
    if (value === undefined) return evaluator.col + 1;
    refuseLost(value);
    if (!(value instanceof Reference)) return errors.value;
    const { c1, c2 } = value.range;
    // As for ROW, but the numbers stand side by side in one row.
    return evaluator.isArray && c2 > c1 ? [Array.from({ length: c2 - c1 + 1 }, (_, index) => c1 + index + 1)] : c1 + 1;
  }),
  ROWS: values(1, 1, (evaluator, value) => {
    refuseLost(value);
    return evaluator.sizeOf(value).height;
  }),
  COLUMNS: values(1, 1, (evaluator, value) => {
    refuseLost(value);
    return evaluator.sizeOf(value).width;
  }),
  TRANSPOSE: values(1, 1, (evaluator, value) => flip(evaluator.whole(value)), true),
  ADDRESS: scalars(2, 5, (row = null, col = null, given, isLettered, sheet) => {
    const [r, c, kind] = [row, col, given ?? 1].map((value) => Math.trunc(toNumber(value))) as [number, number, number];
    if (r < 1 || c < 1 || r > gc_nMaxRow || c > gc_nMaxCol || kind < 1 || kind > 4) return errors.value;
    // Kind 1 fixes both parts, 2 the row, 3 the column and 4 neither, so ADDRESS(3,2,2) gives B$3.
    const [isFixedRow, isFixedCol] = [kind <= 2, kind % 2 === 1];
    const name = toBoolean(isLettered ?? true)
      ? `${isFixedCol ? '$' : ''}${columnName(c - 1)}${isFixedRow ? '$' : ''}${r}`
      : `R${isFixedRow ? r : `[${r}]`}C${isFixedCol ? c : `[${c}]`}`;
    // An empty sheet name still gets its exclamation mark, while a missing one leaves the plain
    // address.
    const place = sheet === undefined ? '' : toText(sheet);
    return sheet === undefined ? name : `${place && quoted(place)}!${name}`;
  }),
  HYPERLINK: each(
    () => true,
    values(1, 2, (evaluator, ...given) => {
      const [address = null, shown] = given.map((value) => evaluator.scalar(value));
      // The link is left on the evaluator as a side effect, and the cell shows the second argument
      // or else the address. An address that is an error sets no link.
      if (!(address instanceof FormulaError)) evaluator.link = toText(address);
      return shown ?? address;
    }),
  ),
  FILTER: values(
    2,
    3,
    (evaluator, table, test, missing) => {
      const [size, tested] = [evaluator.sizeOf(table), evaluator.sizeOf(test)];
      // A test of one column as tall as the table picks rows; otherwise it must be one row as wide
      // as the table and picks columns.
      const isDown = tested.width === 1 && tested.height === size.height;
      if (!isDown && (tested.height !== 1 || tested.width !== size.width)) return errors.value;
      const [rows, flags] = [evaluator.whole(table), evaluator.whole(test)];
      const kept = isDown
        ? rows.filter((_, index) => toBoolean(flags[index]?.[0] ?? null))
        : rows.map((row) => row.filter((_, index) => toBoolean(flags[0]![index] ?? null)));
      // Picking no column leaves rows without cells, so the first row's length is checked as well
      // as the count of rows.
      return kept.length && kept[0]!.length ? kept : (missing ?? errors.calc);
    },
    true,
  ),
  UNIQUE: values(
    1,
    3,
    (evaluator, table, byColumn, isOnce) => {
      const counts = new Map<string, number>();
      // Rows are compared by a text key: numbers go through shownDigits, JSON keeps 1 and "1"
      // apart, and upper and lower case count as the same.
      const shown = (value: Scalar): Scalar => (typeof value === 'number' ? shownDigits(value) : value);
      const keyOf = (row: readonly Scalar[]): string => JSON.stringify(row.map(shown)).toLowerCase();
      const rows = turned(evaluator, table, byColumn);
      // All rows are counted before any is chosen, since whether a row occurs once is known only
      // at the end.
      for (const row of rows) counts.set(keyOf(row), (counts.get(keyOf(row)) ?? 0) + 1);
      const isSingle = isOnce !== undefined && toBoolean(evaluator.scalar(isOnce));
      const kept = rows.filter((row) => {
        const count = counts.get(keyOf(row));
        // Removing the count at the first sight of a row makes later copies find nothing: a, b, a
        // gives a, b. When only single rows are wanted the counts must stay, and the same list
        // gives b.
        if (!isSingle) counts.delete(keyOf(row));
        return isSingle ? count === 1 : count !== undefined;
      });
      return kept.length ? turned(evaluator, kept, byColumn) : errors.calc;
    },
    true,
  ),
  SORT: values(
    1,
    4,
    (evaluator, table, by, order, byColumn) => {
      const rows = turned(evaluator, table, byColumn);
      // Left out, both the columns and the directions become [1]: by the first column, ascending.
      const numbers = (value: Value | undefined): number[] =>
        value === undefined ? [1] : flatOf(evaluator.matrix(value)).map((one) => Math.trunc(toNumber(one)));
      const [columns, directions] = [numbers(by), numbers(order)];
      if (columns.some((column) => column < 1 || column > (rows[0]?.length ?? 0))) return errors.value;
      if (directions.some((direction) => Math.abs(direction) !== 1)) return errors.value;
      // A copy is sorted, so the rows from the evaluator stay in order, and rows that compare
      // equal keep their sequence.
      const sorted = rows.toSorted((a, b) => {
        for (const [index, column] of columns.entries()) {
          // The last direction serves for all further columns: with columns 1, 2, 3 and directions
          // 1, −1, both 2 and 3 run downwards.
          const direction = directions[index] ?? directions.at(-1)!;
          const difference = sortOrder(a[column - 1] ?? null, b[column - 1] ?? null, direction);
          if (difference) return difference;
        }
        return 0;
      });
      return turned(evaluator, sorted, byColumn);
    },
    true,
  ),
  AREAS: values(1, 1, (_evaluator, range) => {
    refuseLost(range);
    // A union counts its parts as they are, so overlapping or repeated ones count separately.
    return range instanceof Union ? range.parts.length : range instanceof Reference ? 1 : errors.value;
  }),
});
