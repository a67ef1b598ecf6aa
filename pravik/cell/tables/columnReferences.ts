import type { Worksheet } from '../sheet/Worksheet.ts';
import type { TablePart } from './TablePart.ts';

// Formulas name columns of tables in brackets behind the table's name: Sales[Amount], Sales[[#This Row],[Amount]].

/** Texts and names of sheets stay as they are. Within brackets, "'" makes a plain sign of the next one. */
const structured =
  /"(?:[^"]|"")*"|'(?:[^']|'')*'(?=!)|([\p{L}_\\][\p{L}\p{M}\p{N}_.\\]*)\[((?:'.|[^\][']|\[(?:'.|[^\]['])*\])*)\]/gsu;
/** What follows the name of a table where the row is meant in which the formula stands. */
const ownRow = /^(?:@|#This Row$|\[#This Row\])/i;
const inBrackets = /\[((?:'.|[^\]['])*)\]/gs;
const plainName = /^(?! )[\p{L}\p{N}_ .]+(?<! )$/u;

const written = (name: string): string => name.replace(/[[\]#'@]/g, "'$&");
const read = (text: string): string => text.replace(/'(.)/gs, '$1');

/** The tables of which a formula reads the row that it stands in. */
export const tablesBeside = (formula: string): string[] =>
  formula.includes('[')
    ? Array.from(formula.matchAll(structured)).flatMap(([, owner, parts = '']) =>
        owner && ownRow.test(parts) ? [owner] : [],
      )
    : [];

/** Whether a copied formula would read some row of a table from a sheet where nobody sees which one. */
export const losesRow = (formula: string, target: Worksheet, coming: readonly TablePart[] = []): boolean =>
  tablesBeside(formula).some(
    (name) => !target.getTableByName(name) && !coming.some(({ DisplayName }) => DisplayName === name),
  );

/** Gives columns of a table other names in a formula. The old names are in small letters. */
export function renameColumns(formula: string, table: string, names: ReadonlyMap<string, string>): string {
  const wanted = table.toLowerCase();
  const renamed = (text: string): string | undefined =>
    text.startsWith('#') ? undefined : names.get(read(text).toLowerCase());
  return formula.replace(structured, (token: string, owner?: string, parts = '') => {
    if (owner?.toLowerCase() !== wanted) return token;
    let hasInner = false;
    const changed = parts.replace(inBrackets, (part: string, text: string) => {
      hasInner = true;
      const name = renamed(text);
      return name === undefined ? part : `[${written(name)}]`;
    });
    // A plain name that stands alone needs no brackets of its own.
    if (hasInner)
      return `${owner}[${changed.replace(/^\[(.*)\]$/s, (all: string, text: string) => (plainName.test(text) ? text : all))}]`;
    const [, row = '', text = ''] = /^(@?)(.*)$/s.exec(parts) ?? [];
    const name = renamed(text);
    if (name === undefined) return token;
    return `${owner}[${row}${columnInBrackets(name)}]`;
  });
}

const between = /\[((?:'.|[^\]['])*)\]\s*:\s*\[((?:'.|[^\]['])*)\]/s;

/**
 * References to columns that a table has no longer become errors, and those to several columns name what is left of them.
 * `columns` are those before, and the names of what is gone are in small letters.
 */
export function dropColumns(
  formula: string,
  table: string,
  columns: readonly string[],
  names: ReadonlySet<string>,
): string {
  const wanted = table.toLowerCase();
  const known = columns.map((name) => name.toLowerCase());
  return formula.replace(structured, (token: string, owner?: string, parts = '') => {
    if (owner?.toLowerCase() !== wanted) return token;
    const ends = between.exec(parts);
    if (ends) {
      const places = ends.slice(1).map((text) => known.indexOf(read(text).toLowerCase()));
      const [from, to] = [Math.min(...places), Math.max(...places)];
      const left = columns.slice(from, to + 1).filter((name) => !names.has(name.toLowerCase()));
      const [first, last] = [left[0], left.at(-1)];
      if (from < 0 || (first === columns[from] && last === columns[to])) return token;
      if (first === undefined || last === undefined) return '#REF!';
      if (first === last && ends[0] === parts) return `${owner}[${columnInBrackets(first)}]`;
      const now = first === last ? `[${written(first)}]` : `[${written(first)}]:[${written(last)}]`;
      return `${owner}[${parts.replace(between, () => now)}]`;
    }
    const inner = Array.from(parts.matchAll(inBrackets), ([, text = '']) => text);
    const named = inner.length ? inner.filter((text) => !text.startsWith('#')) : [parts.replace(/^@/, '')];
    return named.some((text) => names.has(read(text).toLowerCase())) ? '#REF!' : token;
  });
}

/**
 * A formula that was drawn so many columns sideways. A column that it names becomes the next one, and the last the first; several
 * columns stay the same where nothing else is said of them.
 */
export function shiftColumns(
  formula: string,
  by: number,
  columnsOf: (table: string) => readonly string[] | null,
): string {
  if (by === 0) return formula;
  return formula.replace(structured, (token: string, owner?: string, parts = '') => {
    const names = owner ? columnsOf(owner) : null;
    if (!names?.length) return token;
    const next = (text: string): string | null => {
      const place = names.findIndex((name) => name.toLowerCase() === read(text).toLowerCase());
      return place < 0 ? null : names[(((place + by) % names.length) + names.length) % names.length]!;
    };
    const inner = Array.from(parts.matchAll(inBrackets), ([, text = '']) => text);
    if (inner.length === 0) {
      const [, row = '', text = ''] = /^(@?)(.*)$/s.exec(parts) ?? [];
      const name = next(text);
      return name === null ? token : `${owner}[${row}${columnInBrackets(name)}]`;
    }
    if (inner.length > 1 && !inner.some((text) => text.startsWith('#'))) return token;
    const moved = parts.replace(inBrackets, (part: string, text: string) => {
      const name = text.startsWith('#') ? null : next(text);
      return name === null ? part : `[${written(name)}]`;
    });
    return `${owner}[${moved}]`;
  });
}

/** A column's name as it stands in the brackets behind its table. */
export const columnInBrackets = (name: string): string => (plainName.test(name) ? name : `[${written(name)}]`);

/** Puts something else in the place of a table and its parts. What the answer is null for stays. */
export function replaceTables(formula: string, table: string, replace: (parts: string) => string | null): string {
  const wanted = table.toLowerCase();
  const withParts = formula.replace(structured, (token: string, owner?: string, parts = '') =>
    owner?.toLowerCase() === wanted ? (replace(parts) ?? token) : token,
  );
  return withParts.replace(words, (word) => (word.toLowerCase() === wanted ? (replace('') ?? word) : word));
}

/** Texts, names of sheets and what stands in brackets stay as they are; tables are words without a bracket behind them. */
const words =
  /"(?:[^"]|"")*"|'(?:[^']|'')*'(?=!)|\[(?:'.|[^\][']|\[(?:'.|[^\]['])*\])*\]|[\p{L}_\\][\p{L}\p{M}\p{N}_.\\]*(?![\p{L}\p{M}\p{N}_.(!])/gsu;

/** Puts other tables in a formula. The old names are in small letters. */
export const renameTables = (formula: string, names: ReadonlyMap<string, string>): string =>
  names.size ? formula.replace(words, (word) => names.get(word.toLowerCase()) ?? word) : formula;
