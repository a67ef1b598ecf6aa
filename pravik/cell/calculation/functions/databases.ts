import type { Evaluator } from '../Evaluator.ts';
import { addFunctions, functionOf, values } from '../functionTable.ts';
import { errors, fail, type Matrix, Reference, type Scalar, Unsupported, type Value } from '../values.ts';
import { criterion, refuseLost } from './shared.ts';

// Functions over the rows of a list that meet conditions. These stand in a range of their own, below the names of columns:
// those of one row hold together, and any row will do.

const nameOf = (value: Scalar): string =>
  String(value ?? '')
    .trim()
    .toLowerCase();

function columnOf([names = []]: Matrix, field: Scalar): number {
  if (typeof field === 'number') return Math.trunc(field) - 1;
  return names.findIndex((name) => nameOf(name) === nameOf(field));
}

type Test = (line: readonly Scalar[], index: number) => boolean;

function rowsWith(evaluator: Evaluator, list: Matrix, conditions: Value | undefined): Matrix {
  refuseLost(conditions);
  const [names = [], ...rows] = evaluator.matrix(conditions);
  const columns = names.map((name) => (name === null ? -1 : columnOf(list, String(name))));
  const tests = rows.map((row, place) =>
    row.flatMap((wanted, index): Test[] => {
      const column = columns[index]!;
      if (wanted === null || wanted === '') return [];
      // Below another name, a formula that is written for the first row says which ones are meant.
      if (column < 0 && conditions instanceof Reference) {
        const { ws, range } = conditions;
        const holdsAt = evaluator.repeated(ws, range.r1 + 1 + place, range.c1 + index);
        return holdsAt ? [(_line, at) => holdsAt(at) === true] : [];
      }
      if (column < 0) return [];
      // A plain text means all that begins with it.
      const isPlain = typeof wanted === 'string' && !/^[<>=]/.test(wanted);
      const holds = criterion(isPlain ? `${wanted}*` : wanted);
      const isNumber = isPlain && Number.isFinite(Number(wanted)) ? criterion(wanted) : null;
      return [(line: readonly Scalar[]) => holds(line[column] ?? null) || isNumber?.(line[column] ?? null) === true];
    }),
  );
  return list.slice(1).filter((line, at) => tests.some((all) => all.every((holds) => holds(line, at))));
}

/** What a column holds in the rows that meet the conditions; nothing where the formula names no column, or the column 0. */
const selected = (
  evaluator: Evaluator,
  list: Value | undefined,
  field: Value | undefined,
  conditions: Value | undefined,
): Scalar[] | null => {
  refuseLost(list);
  const all = evaluator.matrix(list);
  const rows = rowsWith(evaluator, all, conditions);
  const given = field === undefined ? null : evaluator.scalar(field);
  if (given === null || given === 0) return null;
  const column = columnOf(all, given);
  return column < 0 || column >= (all[0]?.length ?? 0) ? fail('value') : rows.map((row) => row[column] ?? null);
};

const over = (name: string) =>
  values(3, 3, (evaluator, list, field, conditions) => {
    const found = selected(evaluator, list, field, conditions);
    const entry = functionOf(name);
    if (!entry || !('values' in entry)) throw new Unsupported(name);
    return found ? entry.values(evaluator, [[found.filter((one) => one !== null)]]) : errors.value;
  });
/** Without a column, whole rows are counted. */
const counted = (name: string) =>
  values(3, 3, (evaluator, list, field, conditions) => {
    const found = selected(evaluator, list, field, conditions);
    if (!found) return rowsWith(evaluator, evaluator.matrix(list), conditions).length;
    return found.filter((value) => (name === 'COUNT' ? typeof value === 'number' : value !== null)).length;
  });

addFunctions({
  DSUM: over('SUM'),
  DAVERAGE: over('AVERAGE'),
  DCOUNT: counted('COUNT'),
  DCOUNTA: counted('COUNTA'),
  DMAX: over('MAX'),
  DMIN: over('MIN'),
  DPRODUCT: over('PRODUCT'),
  DSTDEV: over('STDEV.S'),
  DSTDEVP: over('STDEV.P'),
  DVAR: over('VAR.S'),
  DVARP: over('VAR.P'),
  DGET: values(3, 3, (evaluator, list, field, conditions) => {
    const found = selected(evaluator, list, field, conditions) ?? [];
    return found.length === 1 ? found[0]! : found.length ? errors.num : errors.value;
  }),
});
