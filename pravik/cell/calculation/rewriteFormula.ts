import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { FixedBound, type Range } from '../base/Range.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';

/**
 * Texts, what stands in brackets, cells of other workbooks ("[1]Sheet!A1") and of several sheets ("Jan:Mar!A1") stay as they
 * are; cells may have a sheet before them.
 */
const references =
  /"(?:[^"]|"")*"|\[[^[\]]*\][\p{L}\p{M}\p{N}_.:]*!(?:[\p{L}\p{M}\p{N}_.$]+(?::[\w$]+)?)?|\[[^\]]*\]|(?<![\p{L}\p{M}\p{N}_.$!])(?!\$?[A-Z]{1,3}\$?\d+:)[\p{L}_][\p{L}\p{M}\p{N}_.]*:[\p{L}_][\p{L}\p{M}\p{N}_.]*![\w$]+(?::[\w$]+)?|(?<![\p{L}\p{M}\p{N}_.$])(?:('(?:[^']|'')+'|[\p{L}_][\p{L}\p{M}\p{N}_.]*)!)?(\$?[A-Z]{1,3}\$?[1-9]\d{0,6}(?::\$?[A-Z]{1,3}\$?[1-9]\d{0,6})?|\$?[A-Z]{1,3}:\$?[A-Z]{1,3}|\$?\d+:\$?\d+)(?![\p{L}\p{M}\p{N}_.(!])/giu;
/** The same in a formula that has nothing but cells, numbers, signs and words of plain letters. */
const plainReferences =
  /(?<![\w.$])(?:\$?[A-Z]{1,3}\$?[1-9]\d{0,6}(?::\$?[A-Z]{1,3}\$?[1-9]\d{0,6})?|\$?[A-Z]{1,3}:\$?[A-Z]{1,3}|\$?\d+:\$?\d+)(?![\w.(])/gi;
const isPlain = /^[\w.$:;,+\-*/^&=<>%() ]*$/;
/**
 * The number of another workbook belongs to the name of its sheet. Errors such as "#VALUE!" name none, and cells may go up to
 * one whose sheet is named again: "Jan!A1:Jan!A9".
 */
const sheets =
  /"(?:[^"]|"")*"|#\p{L}+!|('(?:[^']|'')+'|(?:\[[^[\]]*\][\p{L}\p{M}\p{N}_.]*|(?<![\p{L}\p{M}\p{N}_.$!])[\p{L}_][\p{L}\p{M}\p{N}_.]*)(?::[\p{L}\p{M}\p{N}_.]+)?)!/gu;
const sheetReferences =
  /"(?:[^"]|"")*"|('(?:[^']|'')+'|\[[^[\]]*\][\p{L}\p{M}\p{N}_.:]*|[\p{L}_][\p{L}\p{M}\p{N}_.]*(?::[\p{L}_][\p{L}\p{M}\p{N}_.]*)?)!(?:#REF!|[\p{L}\p{M}\p{N}_.$\\?]+(?::[\p{L}\p{M}\p{N}_.$]+(?![\p{L}\p{M}\p{N}_.$!]))?)/gu;
/** Neither blanks nor signs, and nothing that reads as a cell, be it by letters or by numbers. */
const plainName = /^(?![A-Z]{1,3}\d+$|R\d*(?:C\d*)?$|C\d*$)[\p{L}_][\p{L}\d_.]*$/iu;

const nameOf = (word: string): string => (word.startsWith("'") ? word.slice(1, -1).replaceAll("''", "'") : word);
/** A sheet's name as formulas have it. */
export const quoted = (name: string): string => (plainName.test(name) ? name : `'${name.replaceAll("'", "''")}'`);
/** What is named on the sheets from one to another. */
const spans =
  /"(?:[^"]|"")*"|('(?:[^'[:]|'')+:(?:[^'[:]|'')+'|(?<!\])[\p{L}_][\p{L}\p{M}\p{N}_.]*:[\p{L}_][\p{L}\p{M}\p{N}_.]*)!([\p{L}\p{M}\p{N}_.$\\?]+(?::[\p{L}\p{M}\p{N}_.$]+)?)/gu;
export const isSameSheet = (first: string, second: string): boolean => first.toLowerCase() === second.toLowerCase();

/** Names belong to no sheet. They follow cells where they have a "$"; the rest counts from the cell that uses them. */
export function moveFixed(range: Range, move: (range: Range) => boolean): boolean {
  const isFixed = (bounds: number): boolean => (range.fixed & bounds) === bounds;
  const [areRows, areCols] = [isFixed(FixedBound.r1 | FixedBound.r2), isFixed(FixedBound.c1 | FixedBound.c2)];
  if (areRows === areCols) return areRows ? move(range) : true;
  const line = range.clone();
  if (areRows) [line.c1, line.c2] = [0, gc_nMaxCol0];
  else [line.r1, line.r2] = [0, gc_nMaxRow0];
  if (!move(line)) return false;
  if (areRows) [range.r1, range.r2] = [line.r1, line.r2];
  else [range.c1, range.c2] = [line.c1, line.c2];
  return true;
}

/** Changes the references of a formula to one sheet; those of which nothing remains become errors. */
export function moveReferences(text: string, own: string, sheet: string, move: (range: Range) => boolean): string {
  const follow = (token: string, prefix?: string, place?: string): string => {
    if (!place || !isSameSheet(prefix === undefined ? own : nameOf(prefix), sheet)) return token;
    const range = g_oRangeCache.getKweRange(place);
    if (!range) return token;
    const { c1, r1, c2, r2 } = range;
    const isLeft = own === '' ? moveFixed(range, move) : move(range);
    if (isLeft && range.c1 === c1 && range.r1 === r1 && range.c2 === c2 && range.r2 === r2) return token;
    return (prefix === undefined ? '' : `${prefix}!`) + (isLeft ? range.getName() : '#REF!');
  };
  if (!isPlain.test(text)) return text.replace(references, follow);
  return isSameSheet(own, sheet) ? text.replace(plainReferences, (place) => follow(place, undefined, place)) : text;
}

/** Functions take all cells that they are given together: one range more or less is the same to them. Ends before an argument. */
const beforeArgument =
  /(?<![\p{L}\p{N}_.])(?:SUM|SUMSQ|PRODUCT|COUNTA?|AVERAGEA?|MEDIAN|MAXA?|MINA?|STDEV(?:\.[SP]|PA?|A)?|VARP?A?|VAR\.[SP])\((?:[^()"]*,)?\s*$/iu;

/** Puts several ranges in the place of one, where a function takes them together; null leaves it. */
export function splitReferences(
  text: string,
  own: string,
  sheet: string,
  split: (range: Range) => readonly Range[] | null,
): string {
  return text.replace(
    references,
    (token: string, prefix: string | undefined, place: string | undefined, at: number) => {
      if (!place?.includes(':') || !isSameSheet(prefix === undefined ? own : nameOf(prefix), sheet)) return token;
      const isArgument = beforeArgument.test(text.slice(0, at)) && /^\s*[,)]/.test(text.slice(at + token.length));
      const range = isArgument ? g_oRangeCache.getKweRange(place) : null;
      const parts = range && split(range);
      return parts?.map((part) => (prefix === undefined ? '' : `${prefix}!`) + part.getName()).join(',') ?? token;
    },
  );
}

/** Cells as a formula names them. */
export interface NamedCells {
  readonly range: Range;
  readonly sheet: string;
  /** Their sheet is named where that isn't needed, too. */
  readonly isNamed?: boolean;
}

/**
 * Changes references together with their sheets. The text belongs to one sheet, and is written for one: there, that sheet
 * needs no name. What the function leaves alone goes on naming the same cells; null is an error.
 */
export function changeReferences(
  text: string,
  own: string,
  home: string,
  change: (range: Range, sheet: string) => NamedCells | null | undefined,
): string {
  return text.replace(references, (token: string, prefix?: string, place?: string) => {
    const known = place === undefined ? null : g_oRangeCache.getKweRange(place);
    if (!place || !known) return token;
    const sheet = prefix === undefined ? own : nameOf(prefix);
    const changed = change(known, sheet);
    if (changed === null) return '#REF!';
    if (!changed) return prefix !== undefined || isSameSheet(own, home) ? token : `${quoted(own)}!${place}`;
    const isBare = prefix === undefined && !changed.isNamed && isSameSheet(changed.sheet, home);
    return (isBare ? '' : `${quoted(changed.sheet)}!`) + changed.range.getName();
  });
}

/** The names of the sheets that a formula names. */
export const sheetsIn = (text: string): string[] =>
  Array.from(text.matchAll(sheets), ([, word]) => word).flatMap((word) => (word ? nameOf(word) : []));

/** The place in a workbook to which a formula leads, as its text has it. */
const linkedPlace = /(?<=\bHYPERLINK\(\s*"#)(?:[^"]|"")*(?=")/gi;

/** In a copy of the sheet, references to several sheets go on meaning those that there were. */
export const renameSheet = (text: string, from: string, to: string, isCopy = false): string =>
  renameIn(text, from, to, isCopy).replace(linkedPlace, (place) =>
    renameIn(place.replaceAll('""', '"'), from, to, isCopy).replaceAll('"', '""'),
  );

const renameIn = (text: string, from: string, to: string, isCopy: boolean): string =>
  text.replace(sheets, (token: string, word?: string) => {
    // Sheets from one to another have both names.
    const ends = word ? nameOf(word).split(':') : [];
    if (!ends.some((name) => isSameSheet(name, from)) || (isCopy && ends.length > 1)) return token;
    return `${quoted(ends.map((name) => (isSameSheet(name, from) ? to : name)).join(':'))}!`;
  });

/** Changes which sheets references from one to another begin and end with; null: nothing of them is left. */
function changeSpans(
  text: string,
  order: readonly string[],
  change: (first: number, last: number) => readonly [first: number, last: number] | null,
): string {
  return text.replace(spans, (token: string, word?: string, place?: string) => {
    const ends = word ? nameOf(word).split(':') : [];
    const [first = -1, last = -1] = ends.map((name) => order.findIndex((one) => isSameSheet(one, name)));
    if (first < 0 || last < 0) return token;
    const changed = change(first, last);
    if (!changed) return '#REF!';
    if (changed[0] === first && changed[1] === last) return token;
    return `${quoted(Array.from(new Set(changed), (index) => order[index]).join(':'))}!${place}`;
  });
}

/** Whether a formula names cells on several sheets, a given one among them, that are such ones there. */
export function isAnyInSpans(
  text: string,
  sheet: string,
  order: readonly string[],
  isMeant: (range: Range) => boolean,
): boolean {
  const index = order.findIndex((one) => isSameSheet(one, sheet));
  for (const [, word, place] of text.matchAll(spans)) {
    const names = word ? nameOf(word).split(':') : [];
    const ends = names.map((name) => order.findIndex((one) => isSameSheet(one, name)));
    const range = place && !ends.includes(-1) ? g_oRangeCache.getKweRange(place) : null;
    if (range && index >= Math.min(...ends) && index <= Math.max(...ends) && isMeant(range)) return true;
  }
  return false;
}

/**
 * References to a sheet that goes become errors. Those to several sheets end with the next one, by the order in which these were
 * before.
 */
export const dropSheet = (text: string, sheet: string, order: readonly string[] = [sheet]): string => {
  const gone = order.findIndex((name) => isSameSheet(name, sheet));
  const left = changeSpans(text, order, (first, last) => {
    const step = Math.sign(last - first);
    if (first !== gone && last !== gone) return [first, last];
    return step === 0 ? null : first === gone ? [first + step, last] : [first, last - step];
  });
  return left.replace(sheetReferences, (token: string, word?: string) =>
    word &&
    nameOf(word)
      .split(':')
      .some((name) => isSameSheet(name, sheet))
      ? '#REF!'
      : token,
  );
};

/** A sheet goes to another place among them. Where it was the end of several sheets and leaves them, its neighbour is. */
export const moveSheet = (text: string, order: readonly string[], from: number, to: number): string =>
  changeSpans(text, order, (first, last) => {
    const [low, high] = [Math.min(first, last), Math.max(first, last)];
    let ends: [number, number] = [low, high];
    if (low < high && from === low && to > high) ends = [low + 1, high];
    else if (low < high && from === high && to <= low) ends = [low, high - 1];
    return first <= last ? ends : [ends[1], ends[0]];
  });

const names =
  /"(?:[^"]|"")*"|(?:'(?:[^'[]|'')*\[(?:[^']|'')*'|\[[^[\]]*\][\p{L}\p{M}\p{N}_.]*)![\p{L}\p{M}\p{N}_.?\\]*|'(?:[^']|'')*'|\[[^\]]*\]|(?<![\p{L}\p{M}\p{N}_.$\\])[\p{L}_\\][\p{L}\p{M}\p{N}_.?\\]*(?![\p{L}\p{M}\p{N}_.(![])/gu;
/** How formulas call the workbook that they are in. */
export const ownBook = '[0]';
/** The words of a formula that may be names of cells or values, in small letters. */
export const namesIn = (text: string): string[] =>
  Array.from(text.matchAll(names), ([word]) => word.replace(`${ownBook}!`, '').toLowerCase()).filter(
    (word) => !/^['"[]/.test(word),
  );
/** The sheet before a name. */
const sheetBefore = /('(?:[^']|'')+'|[\p{L}_][\p{L}\p{M}\p{N}_.]*)!$/u;
/** Which sheet stands before a word of a formula; "" for the workbook, null for none. */
function sheetNamed(text: string, word: string, place: number): string | null {
  if (word.startsWith(`${ownBook}!`)) return '';
  const before = text[place - 1] === '!' ? sheetBefore.exec(text.slice(0, place))?.[1] : undefined;
  return before === undefined ? null : nameOf(before);
}
/** Whether a formula has a name that is meant. `isMeant` hears it in small letters, and the sheet before it as for `renameNames`. */
export const usesName = (text: string, isMeant: (name: string, sheet: string | null) => boolean): boolean =>
  Array.from(text.matchAll(names)).some(({ 0: word, index }) =>
    namesIn(word).some((name) => isMeant(name, sheetNamed(text, word, index))),
  );
/**
 * Changes the name that a formula uses for cells or a value. Texts, sheets and columns of tables may be called so, too, and names
 * of other sheets: `isMeant` hears which sheet stands before it; "" for the workbook, null for none. Where `isTaken`, the sheet
 * has another one that is called so already: there, the name is said to be the workbook's.
 */
export function renameNames(
  text: string,
  from: string,
  to: string,
  isMeant: (sheet: string | null) => boolean,
  isTaken: (sheet: string | null) => boolean,
): string {
  let renamed = '';
  let end = 0;
  for (const { 0: word, index } of text.matchAll(names)) {
    const isOfBook = word.startsWith(`${ownBook}!`);
    if (word.slice(isOfBook ? ownBook.length + 1 : 0).toLowerCase() !== from.toLowerCase()) continue;
    const sheet = sheetNamed(text, word, index);
    if (!isMeant(sheet)) continue;
    const before = text.slice(end, index);
    const needsBook = !isOfBook && isTaken(sheet);
    renamed += needsBook ? before.replace(sheetBefore, '') : before;
    renamed += (isOfBook || needsBook ? `${ownBook}!` : '') + to;
    end = index + word.length;
  }
  return renamed + text.slice(end);
}

/** Names the sheet to which some names belong, or their workbook, for a formula that leaves it. */
export const withSheetOfNames = (text: string, own: ReadonlySet<string>, sheet: string): string =>
  text.replace(names, (word: string, place: number) =>
    own.has(word.toLowerCase()) && text[place - 1] !== '!'
      ? `${sheet === ownBook ? sheet : quoted(sheet)}!${word}`
      : word,
  );

/** Of names that are said to be the workbook's, a sheet has some for itself now. */
export const takeNamesOfBook = (text: string, own: ReadonlySet<string>, sheet: string): string => {
  const prefix = `${ownBook}!`;
  if (!text.includes(prefix)) return text;
  return text.replace(names, (word: string) => {
    const name = word.startsWith(prefix) ? word.slice(prefix.length) : '';
    return own.has(name.toLowerCase()) ? `${quoted(sheet)}!${name}` : word;
  });
};
