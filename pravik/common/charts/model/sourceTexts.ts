import { c_oKweError } from '../../base/codes/editorNotices.ts';
import { CParseResult } from './CParseResult.ts';
import { CCat, CMinusPlus, CNumLit, CStrCache, CTx, CYVal, type SourceCell, type SourceCells } from './data.ts';

// What people write for the name, the values and the categories of a series: cells, or a list such as {1,2,3}.

/** Finds the cells that a text names, or answers why it names none: one of the error numbers. */
export type CellReader = (text: string, isNumber: boolean) => SourceCells | number;

const { DataRangeError, ErrorInFormula, NoSingleRowCol, NoValues } = c_oKweError.ID;

const item = /\s*(?:"((?:[^"]|"")*)"|([^",;{}]*))\s*(,|$)/y;

/** The items of a list, with braces around it or without; null for a text that is none. */
function listOf(text: string): (string | number)[] | null {
  const inner = /^\s*=?\s*\{(.*)\}\s*$/s.exec(text)?.[1] ?? (text.startsWith('=') ? null : text);
  if (!inner?.trim()) return null;
  const found: (string | number)[] = [];
  for (item.lastIndex = 0; ; ) {
    const match = item.exec(inner);
    if (!match) return null;
    const [, quoted, plain = '', end] = match;
    const number = Number(plain);
    if (quoted !== undefined) found.push(quoted.replaceAll('""', '"'));
    else if (plain.trim() && Number.isFinite(number)) found.push(number);
    else return null;
    if (!end) return found;
  }
}

function numbersOf(list: readonly (string | number)[]): CNumLit {
  const numbers = new CNumLit();
  numbers.setFormatCode('General');
  for (const [index, value] of list.entries()) numbers.addNumericPoint(index, Number(value) || 0);
  return numbers;
}
function textsOf(list: readonly (string | number)[]): CStrCache {
  const texts = new CStrCache();
  for (const [index, value] of list.entries()) texts.addStringPoint(index, String(value));
  return texts;
}

/** The values of a series. */
export function readValues(text: string, read: CellReader): CParseResult<CYVal> {
  if (!text.trim()) return CParseResult.failed(NoValues);
  const values = new CYVal();
  const list = listOf(text);
  if (list) {
    values.setNumLit(numbersOf(list));
    return CParseResult.of(values);
  }
  const cells = read(text, true);
  if (typeof cells === 'number') return CParseResult.failed(cells);
  values.fillFromKwe(cells, true);
  return CParseResult.of(values);
}

/** How far error bars reach from each point of a series. */
export function readReach(text: string, read: CellReader): CParseResult<CMinusPlus> {
  const values = readValues(text, read);
  const found = values.getObject();
  if (!found) return CParseResult.failed(values.getError()!);
  const reach = new CMinusPlus();
  if (found.numRef) reach.setNumRef(found.numRef.createDuplicate());
  if (found.numLit) reach.setNumLit(found.numLit.createDuplicate());
  return CParseResult.of(reach);
}

/** Cells that hold names. "Q1" and "FY25" are names themselves, unless such a cell has one. */
function readTexts(text: string, read: CellReader): SourceCells | number {
  const cells = read(text, false);
  const areWords = /^(?:\s*[a-z]{1,3}\d+\s*(?:,|$))+$/i.test(text);
  return areWords && typeof cells === 'object' && !cells.NumCache.some(Boolean) ? DataRangeError : cells;
}

/** The numbers behind some cells; null where one of them has none. */
function placesIn({ NumCache }: SourceCells): SourceCells['NumCache'] | null {
  const isNumber = (cell: SourceCell | null | undefined): boolean => !cell || typeof cell.number === 'number';
  return NumCache.some(Boolean) && NumCache.every(isNumber)
    ? NumCache.map((cell) => cell && { ...cell, val: cell.number! })
    : null;
}

/** The categories of a series, or the first coordinates of its points. */
export function readCategories(text: string, read: CellReader, arePlaces: boolean): CParseResult<CCat> {
  const categories = new CCat();
  const list = listOf(text);
  if (list) {
    if (list.every((one) => typeof one === 'number')) categories.setNumLit(numbersOf(list));
    else categories.setStrLit(textsOf(list));
    return CParseResult.of(categories);
  }
  const cells = readTexts(text, read);
  if (typeof cells === 'number') return CParseResult.failed(cells);
  const places = arePlaces && !cells.lines ? placesIn(cells) : null;
  categories.fillFromKwe(places ? { ...cells, NumCache: places, arePlaces } : cells, true);
  return CParseResult.of(categories);
}

/** The name of a series: a cell, or what somebody calls it. */
export function readName(text: string, read: CellReader): CParseResult<CTx> {
  if (!text.trim()) return CParseResult.failed(DataRangeError);
  const name = new CTx();
  const cells = readTexts(text, read);
  if (typeof cells === 'object') {
    if (cells.lines) return CParseResult.failed(NoSingleRowCol);
    name.fillFromKwe(cells, true);
    return CParseResult.of(name);
  }
  const quoted = /^=\s*"((?:[^"]|"")*)"\s*$/.exec(text)?.[1];
  if (quoted === undefined && text.startsWith('='))
    return CParseResult.failed(cells === DataRangeError ? ErrorInFormula : cells);
  name.setVal(quoted?.replaceAll('""', '"') ?? text);
  return CParseResult.of(name);
}

const listText = (lit: CNumLit | CStrCache): string => {
  const values = Array.from({ length: lit.getPtCount() }, (_, index) => lit.getPtByIndex(index)?.val ?? '');
  const isText = lit instanceof CStrCache;
  return `={${values.map((value) => (isText ? `"${String(value).replaceAll('"', '""')}"` : Number(value))).join(',')}}`;
};

/** The text that people would write for a part of a series. */
export function textOfSource(source: CTx | CYVal | CMinusPlus | CCat | null): string {
  if (!source) return '';
  const formula = source.getFormula();
  if (formula) return `=${formula}`;
  if (source instanceof CTx) return source.val ?? '';
  const lit = source.getLit();
  return lit ? listText(lit) : '';
}
