import { formulaEngine } from '../../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import type { CT_PivotCacheDefinition } from '../cache/CT_PivotCacheDefinition.ts';

// Some fields stand in no record: a formula works them out from others, of which it reads the sums in each cell of a report.

/** Texts, and names of fields: in quotes, or words without a bracket behind them. */
const tokens =
  /"(?:[^"]|"")*"|'((?:[^']|'')*)'|(?<![\p{L}\p{N}_.])([\p{L}_\\][\p{L}\p{M}\p{N}_.\\]*)(?![\p{L}\p{M}\p{N}_.\\]|\s*\()/gu;
const isConstant = (word: string): boolean => /^(?:true|false)$/i.test(word);
const nameOf = (field: number): string => `_field${field}`;

interface FieldFormula {
  /** With names of ours for the fields, or items. */
  readonly text: string;
  /** What it reads, by their places. */
  readonly sources: readonly number[];
}

/** Gives what a formula names names of ours; null where that isn't known, which `placeOf` answers with -1. */
export function readNames(
  formula: string,
  nameOf: (place: number) => string,
  placeOf: (name: string) => number,
): FieldFormula | null {
  const sources = new Set<number>();
  const text = formula.replace(tokens, (token, quoted?: string, word?: string) => {
    const name = quoted?.replaceAll("''", "'") ?? word;
    if (name === undefined || (word && isConstant(word))) return token;
    const place = placeOf(name);
    sources.add(place);
    return nameOf(place);
  });
  return text && !sources.has(-1) ? { text, sources: [...sources] } : null;
}

/** The formula of a field; null for one that names what is no field. */
const formulaOf = ({ fields }: CT_PivotCacheDefinition, field: number): FieldFormula | null =>
  readNames(fields[field]?.formula ?? '', nameOf, (name) =>
    fields.findIndex((one) => one.name.toLowerCase() === name.toLowerCase() && (one.isInRecords || one.isCalculated)),
  );

/** The columns of the source from which a field is worked out, itself or by others; null where that can't be done. */
export function columnsBehind(
  cache: CT_PivotCacheDefinition,
  field: number,
  above: readonly number[] = [],
): number[] | null {
  if (!cache.fields[field]?.isCalculated) return [field];
  const formula = above.includes(field) || !formulaEngine.functionOf ? null : formulaOf(cache, field);
  const columns = formula?.sources.map((source) => columnsBehind(cache, source, [...above, field])) ?? [null];
  return columns.some((list) => list === null) ? null : [...new Set(columns.flatMap((list) => list!))];
}

/** Works such fields out: a number, or the name of an error. */
export class FieldFormulas {
  private readonly known = new Map<number, (sumOf: (column: number) => number | string) => number | string>();

  constructor(
    private readonly cache: CT_PivotCacheDefinition,
    private readonly ws: Worksheet,
  ) {}

  valueOf(field: number, sumOf: (column: number) => number | string): number | string {
    if (!this.cache.fields[field]?.isCalculated) return sumOf(field);
    let run = this.known.get(field);
    if (!run) {
      const { text, sources } = formulaOf(this.cache, field)!;
      const calculate = formulaEngine.functionOf!(text, sources.map(nameOf), this.ws);
      run = (sums) => {
        const values = sources.map((source) => this.valueOf(source, sums));
        return values.find((value) => typeof value === 'string') ?? calculate(values as number[]);
      };
      this.known.set(field, run);
    }
    return run(sumOf);
  }
}
