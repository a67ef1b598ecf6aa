import { prefixOf } from '#pravik/cell/calculation/newerFunctions.ts';
import { columnIndex, columnName as nameOfColumn } from '#pravik/common/base/columnNames.ts';
import { named } from '#pravik/common/base/named.ts';
import { nameBesideCells, placeBesideCells } from '../../xlsx/cells/references.ts';
import type { OdfPackage } from '../base/OdfPackage.ts';
import { ownFunctions } from './ownFunctions.ts';

/** How far the references of a formula move, for one that was written from another cell. */
export interface Shift {
  rows: number;
  columns: number;
}

const noShift: Shift = { rows: 0, columns: 0 };

/** Columns are counted from 1 on here. */
export const columnNumber = (letters: string): number => columnIndex(letters) + 1;
export const columnName = (number: number): string => nameOfColumn(number - 1);

const cellPattern = /^(\$?)([A-Za-z]{0,3})(\$?)(\d*)$/;

function moved(cell: string, { rows, columns }: Shift): string {
  const parts = cellPattern.exec(cell);
  if (!parts || (rows === 0 && columns === 0)) return cell;
  const [, columnLock = '', letters = '', rowLock = '', digits = ''] = parts;
  const column = letters && !columnLock ? columnName(Math.max(columnNumber(letters) + columns, 1)) : letters;
  const row = digits && !rowLock ? String(Math.max(Number(digits) + rows, 1)) : digits;
  return columnLock + column + rowLock + row;
}

const longestName = 31;

/** The name of a sheet, which is shorter here and lacks some signs: programs refuse others. */
export function sheetName(name: string): string {
  const plain = name.replace(/[[\]*?:/\\]/g, '_');
  if (plain.length <= longestName) return plain;
  // Names that begin in the same way stay different.
  let sum = 0;
  for (let at = 0; at < plain.length; at++) sum = (sum * 31 + plain.charCodeAt(at)) % 46_656;
  return `${plain.slice(0, longestName - 4)}~${sum.toString(36).padStart(3, '0')}`;
}

export function quoteSheet(given: string): string {
  const name = sheetName(given);
  const isPlain = /^[\p{L}_][\p{L}\d_.]*$/u.test(name) && !/^[a-z]{1,3}\d+$/i.test(name);
  return isPlain ? name : `'${name.replaceAll("'", "''")}'`;
}

/** The sheet, which may stand in quotes, and the cell of one end of a reference. */
function splitReference(text: string): { sheet: string; cell: string } {
  let isQuoted = false;
  let dot = -1;
  for (let at = 0; at < text.length; at++) {
    if (text[at] === "'") isQuoted = !isQuoted;
    else if (text[at] === '.' && !isQuoted) dot = at;
  }
  const sheet = text.slice(0, Math.max(dot, 0)).replace(/^\$/, '');
  const plain = sheet.startsWith("'") ? sheet.slice(1, -1).replaceAll("''", "'") : sheet;
  return { sheet: plain, cell: text.slice(dot + 1) };
}

/** The ends of a reference: a colon within quotes belongs to the name of a sheet. */
function splitRange(text: string): string[] {
  const colon = /^((?:[^':]|'[^']*')*):(.*)$/s.exec(text);
  return colon ? [colon[1]!, colon[2]!] : [text];
}

/** Gives the number of another workbook, of which a sheet is read. */
export type BookNumber = (address: string, sheet: string | undefined, name?: string) => number;

/** "Sheet.A1:Sheet.B2" as "Sheet!A1:B2". */
export function referenceToA1(text: string, shift = noShift, numberOf?: BookNumber): string {
  if (text.includes('#REF!')) return '#REF!';
  const other = /^'((?:[^']|'')*)'#(.*)$/s.exec(text);
  if (other) {
    const within = referenceToA1(other[2]!, shift);
    const [, sheet = '', cells = ''] = /^(.*)!([^!]*)$/s.exec(within) ?? [];
    const name = sheet.replace(/^'|'$/g, '').replaceAll("''", "'");
    if (!name || !numberOf) return '#REF!';
    const book = `[${numberOf(other[1]!.replaceAll("''", "'"), name)}]`;
    return `${sheet.startsWith("'") ? `'${book}${sheet.slice(1)}` : book + sheet}!${cells}`;
  }
  const [from, to] = splitRange(text).map(splitReference);
  if (!from) return '#REF!';
  const cells = [from, to].flatMap((end) => (end ? [moved(end.cell, shift)] : [])).join(':');
  if (!from.sheet) return cells;
  const isAcross = to?.sheet && to.sheet !== from.sheet;
  return `${isAcross ? `'${sheetName(from.sheet)}:${sheetName(to.sheet!)}'` : quoteSheet(from.sheet)}!${cells}`;
}

/** Functions that go by other names. */
const functionNames: Readonly<Record<string, string>> = named({
  ...{ FORMULA: 'FORMULATEXT', CHISQDIST: 'CHISQ.DIST', CHISQINV: 'CHISQ.INV', FDIST: 'F.DIST', FINV: 'F.INV' },
  ...{ B: 'BINOM.DIST.RANGE', SKEWP: 'SKEW.P' },
  ...{ 'ORG.LIBREOFFICE.RAND.NV': 'RAND', 'ORG.LIBREOFFICE.RANDBETWEEN.NV': 'RANDBETWEEN' },
  ...{ ISOWEEKNUM: 'WEEKOFYEAR', 'ORG.LIBREOFFICE.WEEKNUM_OOO': 'WEEKOFYEAR' },
});

/** What stands before the names of functions that the standard does not have, or once did not have. */
const foreign =
  /^(LEGACY\.|COM\.MICROSOFT\.|ORG\.(OPENOFFICE|LIBREOFFICE)\.|COM\.SUN\.STAR\.SHEET\.ADDIN\.ANALYSIS\.GET)/;

function functionName(name: string): string {
  const upper = name.toUpperCase();
  const known = functionNames[upper] ?? upper.replace(foreign, '');
  return prefixOf(known) + known;
}

const question = /[<=>]|^\s*(?:TRUE|FALSE|AND|OR|XOR|NOT|EXACT|IS(?!PMT|O)[A-Z]+)\s*$/;

/** Whether a formula says if something is true, by what stands outside of all brackets. */
export function isQuestion(formula: string): boolean {
  let outer = formula.replace(/"(?:[^"]|"")*"|'(?:[^']|'')*'|\[[^\]]*\]|\{[^}]*\}/g, '');
  for (let before = ''; before !== outer; ) {
    before = outer;
    outer = outer.replace(/\([^()]*\)/g, '');
  }
  return question.test(outer);
}

/** Some scripts write cells without brackets. Beyond these columns, a word is a name. */
const columnsOfOlderFiles = 1024;
const mayBeCell = /^[A-Za-z]{3}\d+$/;
const isCalled = (text: string, end: number): boolean => /^\s*\(/.test(text.slice(end));

/** Where "#Notes.A1" leads, or the name of cells, or that of a sheet. */
export function placeOfLink(address: string, { sheetNames }: Pick<OdfPackage, 'sheetNames'>): string {
  const place = address.slice(1);
  const sheet = place.replace(/^\$?'((?:[^']|'')*)'$/, (_all, name: string) => name.replaceAll("''", "'"));
  if (sheetNames.has(sheet)) return `${quoteSheet(sheet)}!A1`;
  return placeBesideCells(referenceToA1(place), columnsOfOlderFiles);
}

/** Ranges of data can have names that are no names there. */
export const rangeName = (name: string): string => nameBesideCells(name.replace(/[^\p{L}\p{M}\p{N}_.\\?]/gu, '_'));

const token =
  /'(?:[^']|'')*'(?:(?:#(?:\$\$|'(?:[^']|'')*'\.\$\$)?|\.\$\$)[\p{L}_][\p{L}\p{M}\p{N}_.]*)?|"(?:[^"]|"")*"|#(?:N\/A|[A-Z\d/]+[!?])|\[(?:'[^']*'|[^\]'])*\]|[\p{L}_][\p{L}\p{M}\p{N}_.]*(?=\s*\()|[\p{L}_\\$][\p{L}\p{M}\p{N}_.$]*(\[)?|[\s\S]/gu;

/** What some functions take for granted there, by the number of their arguments, and must be told here. */
const usualArguments = named<Readonly<Record<number, string>>>({
  ...{ ROUND: { 1: '0' }, ROUNDUP: { 1: '0' }, ROUNDDOWN: { 1: '0' }, CEILING: { 1: '1' }, FLOOR: { 1: '1' } },
  ...{ IF: { 1: 'TRUE' }, POISSON: { 2: 'TRUE' }, EXPONDIST: { 2: 'TRUE' }, NORMDIST: { 3: 'TRUE' } },
  ...{ GAMMADIST: { 3: 'TRUE' }, WEIBULL: { 3: 'TRUE' }, 'CHISQ.DIST': { 2: 'TRUE' }, 'F.DIST': { 3: 'TRUE' } },
  ...{ LOGNORMDIST: { 1: '0,1', 2: '1' }, LOGINV: { 1: '0,1', 2: '1' } },
});

/** Cells that are named by a text: their sheet ends with a dot there. */
const namedCells = (inner: string): string =>
  inner.replace(/"(?:[^"]|"")*"/g, (text) =>
    text.replace(/(["':])\$(?=[^"$:.]*\.)/g, '$1').replace(/\.(?=\$?[A-Z]{1,3}(?:\$?\d|[:"])|")/gi, '!'),
  );

/** Names that a formula gives to values are marked here. */
function namedValues(inner: string, args: readonly string[]): string {
  const names = new Set(args.filter((_, at) => at % 2 === 0 && at + 1 < args.length).map((name) => name.trim()));
  return inner.replace(/"(?:[^"]|"")*"|'[^']*'|[\p{L}_][\p{L}\p{M}\p{N}_.]*(?![\p{L}\p{M}\p{N}_.(])/gu, (word) =>
    names.has(word) ? `_xlpm.${word}` : word,
  );
}

/** No program takes a longer one, and some calls take more room here: one within another could grow without an end. */
const longestFormula = 8192;

const mendedNames = new Set(['INDIRECT', 'LET', ...Object.keys(usualArguments), ...Object.keys(ownFunctions)]);
/** Most formulas have none of them: a quick look tells. */
const mayNeedMending = new RegExp(`(?:${[...mendedNames].join('|')})\\(`);

/** Mends calls that mean something else here, or say too little. */
function mendCalls(formula: string): string {
  if (formula.length > longestFormula || !mayNeedMending.test(formula)) return formula;
  const calls = Array.from(formula.matchAll(/"(?:[^"]|"")*"|'[^']*'|([A-Z][A-Z\d.]*)\(/g)).filter(([, name]) =>
    mendedNames.has(name ?? ''),
  );
  let mended = formula;
  // Calls within others come behind their beginning: they are mended first.
  for (const { 0: call, 1: name = '', index } of calls.reverse()) {
    const start = index + call.length;
    let [depth, end] = [1, start];
    const args = [''];
    for (const [part] of mended.slice(start).matchAll(/"(?:[^"]|"")*"|'[^']*'|[\s\S]/g)) {
      if (part === '(' || part === '{') depth++;
      else if (part === ')' || part === '}') depth--;
      if (depth === 0) break;
      if (part === ',' && depth === 1) args.push('');
      else args[args.length - 1] += part;
      end += part.length;
    }
    const [before, inner, after] = [mended.slice(0, start), mended.slice(start, end), mended.slice(end)];
    const missing = inner.trim() ? usualArguments[name]?.[args.length] : undefined;
    const own = ownFunctions[name]?.(...args);
    if (own && mended.length + own.length < longestFormula) mended = mended.slice(0, index) + own + after.slice(1);
    else if (name === 'INDIRECT') mended = before + namedCells(inner) + after;
    else if (name === 'LET') mended = before + namedValues(inner, args) + after;
    else if (missing) mended = `${before}${inner},${missing}${after}`;
    // Rounding that is told what to do with negative numbers goes by a name of its own.
    else if (args.length === 3 && /^(CEILING|FLOOR)$/.test(name))
      mended = `${mended.slice(0, index)}_xlfn.${name}.MATH(${inner}${after}`;
  }
  return mended;
}

/** A name in quotes, maybe one of another workbook, or of a sheet. */
function nameToA1(text: string, numberOf: BookNumber | undefined): string {
  const [, other, sheet = '', named] = /^'((?:[^']|'')*)'#'((?:[^']|'')*)'\.\$\$(.*)$/s.exec(text) ?? [];
  if (other !== undefined) {
    const [address, from] = [other, sheet].map((one) => one.replaceAll("''", "'")) as [string, string];
    return numberOf ? `'[${numberOf(address, from, named)}]${sheet}'!${named}` : '#REF!';
  }
  const ofSheet = /^'(.*)'\.\$\$(.*)$/s.exec(text);
  if (ofSheet) return `${quoteSheet(ofSheet[1]!.replaceAll("''", "'"))}!${nameBesideCells(ofSheet[2]!)}`;
  const [, book = '', name] = /^'(.*)'(?:#(?:\$\$)?([^']*))?$/s.exec(text) ?? [];
  if (name === undefined) return rangeName(book.replaceAll("''", "'"));
  return numberOf ? `[${numberOf(book.replaceAll("''", "'"), undefined, name)}]!${name}` : '#REF!';
}

/** A formula as the open standard writes it, without its equals sign. */
export function formulaToA1(formula: string, shift = noShift, numberOf?: BookNumber): string {
  const [, prefix = '', text = formula] = /^(?:(\w+):)?=?([\s\S]*)$/.exec(formula) ?? [];
  if (prefix === 'msoxl') return text;
  let result = '';
  let arrays = 0;
  /** Columns of tables stand in brackets that are no references. */
  let brackets = 0;
  for (const { 0: part, 1: opensTable, index } of text.matchAll(token)) {
    if (brackets > 0) {
      if (part.startsWith('[') && part.length > 1) result += part;
      else {
        brackets += part === '[' ? 1 : part === ']' ? -1 : 0;
        result += part === ';' ? ',' : part;
      }
    } else if (opensTable) {
      brackets = 1;
      result += part;
    } else if (part.startsWith('"')) result += part;
    else if (part.startsWith("'")) result += nameToA1(part, numberOf);
    else if (part.startsWith('[')) result += referenceToA1(part.slice(1, -1), shift, numberOf);
    else if (part === '{' || part === '}') {
      arrays += part === '{' ? 1 : -1;
      result += part;
    } else if (mayBeCell.test(part) && !isCalled(text, index + part.length))
      result += nameBesideCells(part, columnsOfOlderFiles);
    else if (part === ';') result += ',';
    else if (part === '|' && arrays > 0) result += ';';
    else if (part === '~') result += ',';
    else if (part === '!') result += ' ';
    else
      result += part.replace(
        /^(?:\$?(.+)\.)?\$\$(.*)/,
        (_all, sheet: string | undefined, name: string) =>
          (sheet ? `${quoteSheet(sheet)}!` : '') + nameBesideCells(name),
      );
  }
  const named = result.replace(/[\p{L}_][\p{L}\p{M}\p{N}_.]*(?=\()|"(?:[^"]|"")*"|'[^']*'/gu, (name) =>
    /^["']/.test(name) ? name : functionName(name),
  );
  return mendCalls(named);
}
