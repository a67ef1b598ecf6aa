import { columnName } from '../../../common/base/columnNames.ts';
import type { Range } from '../../base/Range.ts';
import type { Evaluator } from '../Evaluator.ts';
import { addFunctions, scalars, values } from '../functionTable.ts';
import { columnOf, flatOf, placesOf, placesOfKind } from '../valueIndex.ts';
import {
  compareValues,
  errors,
  FormulaError,
  isMatrix,
  type Matrix,
  Reference,
  type Scalar,
  toBoolean,
  toNumber,
  toText,
  type Value,
} from '../values.ts';
import { wildcard } from './shared.ts';

const sameKind = (first: Scalar, second: Scalar): boolean =>
  typeof first === typeof second && !(second instanceof FormulaError) && second !== null;

/** The place of a value: exactly it, or the last one of a sorted list that is no larger (1) or no smaller (−1). */
export function placeOf(list: readonly Scalar[], wanted: Scalar, kind: number): number {
  const value = wanted ?? 0;
  if (kind === 0) {
    const pattern = typeof value === 'string' && /[*?~]/.test(value) ? wildcard(value) : null;
    if (!pattern) return value instanceof FormulaError ? -1 : (placesOf(list, value)[0] ?? -1);
    return list.findIndex((one) => typeof one === 'string' && pattern.test(one));
  }
  // A list that is not sorted gives what halving it finds, as in other programs.
  const places = placesOfKind(list, typeof value);
  let [first, last] = [0, places.length - 1];
  while (first <= last) {
    const middle = (first + last) >> 1;
    const order = compareValues(list[places[middle]!]!, value);
    if (kind > 0 ? order <= 0 : order >= 0) first = middle + 1;
    else last = middle - 1;
  }
  return places[last] ?? -1;
}

const flip = (matrix: Matrix): (readonly Scalar[])[] => (matrix[0] ?? []).map((_, index) => columnOf(matrix, index));
const whole = (value: Value | undefined, evaluator: Evaluator, usual: number): number =>
  value === undefined ? usual : Math.trunc(toNumber(evaluator.scalar(value)));

const lookUp = (isDown: boolean) =>
  values(3, 4, (evaluator, wanted, table, place, isNear) => {
    const given = evaluator.matrix(table);
    const matrix = isDown ? given : flip(given);
    const kind = isNear === undefined || toBoolean(evaluator.scalar(isNear)) ? 1 : 0;
    const search = (value: Scalar): Scalar => {
      const index = whole(place, evaluator, 1);
      if (index < 1) return errors.value;
      const row = placeOf(columnOf(matrix, 0), value, kind);
      if (row < 0) return errors.na;
      const line = matrix[row]!;
      if (index > line.length) return table instanceof Reference ? null : errors.ref;
      return line[index - 1] ?? 0;
    };
    return evaluator.spread([wanted ?? null], ([value = null]) => search(value));
  });

addFunctions({
  VLOOKUP: lookUp(true),
  HLOOKUP: lookUp(false),
  MATCH: values(2, 3, (evaluator, wanted, list, kind) => {
    const all = flatOf(evaluator.matrix(list));
    const sort = Math.sign(whole(kind, evaluator, 1));
    return evaluator.spread([wanted ?? null], ([value = null]) => {
      const place = placeOf(all, value, sort);
      return place < 0 ? errors.na : place + 1;
    });
  }),
  LOOKUP: values(
    2,
    3,
    (evaluator, wanted, list, results) => {
      const given = evaluator.matrix(list);
      const isWide = (given[0]?.length ?? 0) > given.length;
      const sorted = isWide ? flip(given) : given;
      const place = placeOf(columnOf(sorted, 0), evaluator.scalar(wanted), 1);
      if (place < 0) return errors.na;
      if (results === undefined) return sorted[place]!.at(-1) ?? 0;
      return evaluator.matrix(results).flat()[place] ?? 0;
    },
    true,
  ),
  XLOOKUP: values(3, 6, (evaluator, wanted, list, results, missing, kind) => {
    const all = evaluator.matrix(list);
    const isWide = all.length === 1;
    const flat = all.flat();
    const value = evaluator.scalar(wanted);
    let place = placeOf(flat, value, 0);
    const near = whole(kind, evaluator, 0);
    if (place < 0 && Math.abs(near) === 1) {
      for (const [index, one] of flat.entries()) {
        if (!sameKind(value, one)) continue;
        const isOnSide = near > 0 ? compareValues(one, value) > 0 : compareValues(one, value) < 0;
        const isNearer =
          place < 0 || (near > 0 ? compareValues(one, flat[place]!) < 0 : compareValues(one, flat[place]!) > 0);
        if (isOnSide && isNearer) place = index;
      }
    }
    if (place < 0) return missing === undefined ? errors.na : missing;
    const found = evaluator.matrix(results);
    const line = isWide ? found.map((row) => [row[place] ?? 0]) : [(found[place] ?? []).map((one) => one ?? 0)];
    return line.length === 1 && line[0]!.length === 1 ? line[0]![0]! : line;
  }),
  INDEX: values(2, 4, (evaluator, table, row, col) => {
    const isFlat =
      table instanceof Reference
        ? table.range.r1 === table.range.r2
        : isMatrix(table ?? null) && (table as Matrix).length === 1;
    let [r, c] = [whole(row, evaluator, 0), whole(col, evaluator, 0)];
    if (isFlat && col === undefined) [r, c] = [1, r];
    if (table instanceof Reference) {
      const { range } = table;
      if (r > range.r2 - range.r1 + 1 || c > range.c2 - range.c1 + 1 || r < 0 || c < 0) return errors.ref;
      return evaluator.reference(
        table,
        Math.max(0, r - 1),
        Math.max(0, c - 1),
        r ? 1 : null,
        c || range.c1 === range.c2 ? 1 : null,
      );
    }
    const matrix = evaluator.matrix(table);
    if (r && c) return matrix[r - 1]?.[c - 1] ?? errors.ref;
    if (r) return matrix[0]!.length === 1 ? (matrix[r - 1]?.[0] ?? errors.ref) : [matrix[r - 1] ?? [errors.ref]];
    return c ? columnOf(matrix, c - 1).map((value) => [value]) : matrix;
  }),
  OFFSET: values(3, 5, (evaluator, base, rows, cols, height, width) =>
    evaluator.reference(
      base,
      whole(rows, evaluator, 0),
      whole(cols, evaluator, 0),
      height === undefined ? null : whole(height, evaluator, 1),
      width === undefined ? null : whole(width, evaluator, 1),
    ),
  ),
  INDIRECT: values(1, 2, (evaluator, text) => evaluator.namedBy(toText(evaluator.scalar(text)))),
  /** Of several cells the one beside the formula. */
  SINGLE: values(1, 1, (evaluator, value) => evaluator.scalar(value)),
  /** All cells that the formula of one fills. */
  ANCHORARRAY: values(1, 1, (_evaluator, value) => {
    if (!(value instanceof Reference) || !value.range.isOneCell()) return errors.ref;
    const { ws, range } = value;
    let filled: Range | null = null;
    ws._getCellNoEmpty(range.r1, range.c1, (cell) => {
      const formula = cell?.formulaParsed;
      if (formula?.getCm() !== null && formula?.checkFirstCellArray(cell!)) filled = formula.getArrayFormulaRef();
    });
    return filled ? new Reference(ws, filled) : errors.ref;
  }),
  ROW: values(0, 1, (evaluator, value) => {
    if (!(value instanceof Reference)) return evaluator.row + 1;
    const { r1, r2 } = value.range;
    return evaluator.isArray && r2 > r1 ? Array.from({ length: r2 - r1 + 1 }, (_, index) => [r1 + index + 1]) : r1 + 1;
  }),
  COLUMN: values(0, 1, (evaluator, value) => {
    if (!(value instanceof Reference)) return evaluator.col + 1;
    const { c1, c2 } = value.range;
    return evaluator.isArray && c2 > c1 ? [Array.from({ length: c2 - c1 + 1 }, (_, index) => c1 + index + 1)] : c1 + 1;
  }),
  ROWS: values(1, 1, (evaluator, value) =>
    value instanceof Reference ? value.range.r2 - value.range.r1 + 1 : evaluator.matrix(value).length,
  ),
  COLUMNS: values(1, 1, (evaluator, value) =>
    value instanceof Reference ? value.range.c2 - value.range.c1 + 1 : (evaluator.matrix(value)[0]?.length ?? 0),
  ),
  TRANSPOSE: values(1, 1, (evaluator, value) => flip(evaluator.matrix(value)), true),
  ADDRESS: scalars(2, 5, (row = null, col = null, kind = 1, _isA1 = true, sheet) => {
    const type = toNumber(kind);
    const name = `${type === 1 || type === 3 ? '$' : ''}${columnName(toNumber(col) - 1)}${type <= 2 ? '$' : ''}${toNumber(row)}`;
    return sheet === undefined ? name : `${toText(sheet)}!${name}`;
  }),
  HYPERLINK: scalars(1, 2, (address = null, shown) => shown ?? address),
  FILTER: values(
    2,
    3,
    (evaluator, table, test, missing) => {
      const [rows, flags] = [evaluator.matrix(table), evaluator.matrix(test)];
      const kept =
        flags.length === 1 && rows.length > 1
          ? rows.map((row) => row.filter((_, index) => toBoolean(flags[0]![index] ?? null)))
          : rows.filter((_, index) => toBoolean(flags[index]?.[0] ?? null));
      return kept.length && kept[0]!.length ? kept : (missing ?? errors.calc);
    },
    true,
  ),
  UNIQUE: values(
    1,
    3,
    (evaluator, table) => {
      const seen = new Set<string>();
      return evaluator.matrix(table).filter((row) => {
        const key = JSON.stringify(row).toLowerCase();
        return !seen.has(key) && seen.add(key);
      });
    },
    true,
  ),
  SORT: values(
    1,
    4,
    (evaluator, table, by, order) => {
      const index = whole(by, evaluator, 1) - 1;
      const direction = whole(order, evaluator, 1);
      return evaluator.matrix(table).toSorted((a, b) => direction * compareValues(a[index] ?? null, b[index] ?? null));
    },
    true,
  ),
  // Several ranges in brackets are not worked out here: such a formula keeps the result that it came with.
  AREAS: values(1, 1, (_evaluator, range) => (range instanceof Reference ? 1 : errors.value)),
});
