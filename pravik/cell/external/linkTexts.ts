import { readableAddress } from '../../common/base/readableAddress.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';
import { ownBook, quoted } from '../calculation/rewriteFormula.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';

// Formulas name another workbook by the number that it has among the links: "[1]Sheet!A1". People see its address and name:
// "'C:\folder\[Book.xlsx]Sheet'!A1". The number 0 means the workbook itself.

const numbered = /^\[(\d+)\](.*)$/;

/** What a formula names before a "!", if that is a link: its number, and the sheet there. */
export function linkIn(name: string): { number: number; sheet: string } | null {
  const [, number, sheet = ''] = numbered.exec(name) ?? [];
  return number === undefined ? null : { number: Number(number), sheet };
}

/** The sheet that a formula names: of the workbook, or of one that it links to. */
export function sheetNamed(workbook: Workbook, name: string): Worksheet | null {
  const link = linkIn(name);
  if (!link) return workbook.getWorksheetByName(name);
  return link.number === 0
    ? workbook.getWorksheetByName(link.sheet)
    : workbook.getExternalWorksheet(link.number, link.sheet);
}

/** The sheet whose names a formula uses behind what stands before a "!"; null for those of the workbook. */
export const ownerOfNames = (name: string | null, own: Worksheet): Worksheet | null =>
  name === ownBook ? null : (name && sheetNamed(own.workbook, name)) || own;

export interface LinkPath {
  /** With the sign at its end. */
  readonly path: string;
  readonly name: string;
}

/** The address of a workbook in two parts. */
export function splitAddress(address: string | null | undefined): LinkPath | null {
  const start = address?.startsWith('file:///') ? 'file:///' : '';
  const rest = (address ?? '').slice(start.length);
  if (!rest) return null;
  const separators = ['/', ':', ...(start || rest.includes(':') ? ['\\'] : [])];
  const end = Math.max(...separators.map((sign) => rest.lastIndexOf(sign))) + 1;
  return { path: start + rest.slice(0, end), name: rest.slice(end) };
}

/** Texts; links, whose address stands before their name in brackets; other sheets in quotes; workbooks without either. */
const links =
  /"(?:[^"]|"")*"|(?:'((?:[^']|'')*)\[((?:[^'[\]]|'')+)\]((?:[^'[\]]|'')*)'|\[([^[\]]+)\]([\p{L}\p{M}\p{N}_.:]*))!|'(?:[^']|'')*'(!?)|([\p{L}\p{M}\p{N}_.]+\.(?:xl\w{1,2}|ods|csv))!/giu;
const isBook = /\.(?:xl\w{1,2}|ods|csv)$/i;

export interface LinkText {
  readonly path: string;
  /** The name of the workbook, or its number. */
  readonly name: string;
  readonly sheet: string;
}

const plain = (text: string): string => text.replaceAll("''", "'");

/** Changes the links in a formula, each with its "!". */
function changeLinks(text: string, change: (link: LinkText, token: string) => string): string {
  return text.replace(
    links,
    (token: string, ...[path, name, sheet, own, ownSheet, end, book]: (string | undefined)[]) => {
      if (own !== undefined) return change({ path: '', name: own, sheet: ownSheet ?? '' }, token);
      if (name !== undefined) return change({ path: plain(path!), name: plain(name), sheet: plain(sheet!) }, token);
      // The address of a workbook alone, before one of its names.
      const address = book ?? (end ? plain(token.slice(1, -2)) : '');
      if (!isBook.test(address)) return token;
      const start = Math.max(address.lastIndexOf('/'), address.lastIndexOf('\\')) + 1;
      return change({ path: address.slice(0, start), name: address.slice(start), sheet: '' }, token);
    },
  );
}

const isNumber = (name: string): boolean => /^\d+$/.test(name);

/** A link as formulas have it, with its "!". */
export const linkText = (number: number | string, sheet: string): string =>
  `${/^[\p{L}_][\p{L}_.]*$/u.test(sheet) || !sheet ? `[${number}]${sheet}` : quoted(`[${number}]${sheet}`)}!`;

/** A stored formula with links as people see them. The workbook itself goes by its title. */
export function showLinks(workbook: Workbook, text: string): string {
  if (!mayHaveLinks(text)) return text;
  const title = workbook.title ?? '';
  const ownName = isBook.test(title) && !/[[\]]/.test(title) ? `${quoted(title)}!` : null;
  return changeLinks(text, ({ path, name, sheet }, token) => {
    if (name === '0' && !path && !sheet) return ownName ?? token;
    const known = path || !isNumber(name) ? null : workbook.getExternalLink(name);
    const link = known && splitAddress(known.Id);
    if (!link) return token;
    const [place, book, own] = [readableAddress(link.path), readableAddress(link.name), sheet].map((one) =>
      one.replaceAll("'", "''"),
    );
    // A name without a sheet stands behind the address alone, where that has no brackets of its own.
    return `'${place}${own || place!.includes('[') ? `[${book}]${own}` : book}'!`;
  });
}

/** The other way round. Null from `find` leaves a link as it is. */
export const keepLinks = (text: string, find: (link: LinkText) => number | null): string =>
  /[[']|\.\w+!/.test(text)
    ? changeLinks(text, (link, token) => {
        if (!link.path && isNumber(link.name)) return token;
        const number = find(link);
        if (number === null) return token;
        return number === 0 && link.sheet ? `${quoted(link.sheet)}!` : linkText(number, link.sheet);
      })
    : text;

/** Whether somebody typed the address or name of another workbook, which only cells and names can have. */
export function hasAddresses(text: string): boolean {
  let isFound = false;
  keepLinks(text, () => {
    isFound = true;
    return null;
  });
  return isFound;
}

/** Whether a formula has a number in brackets, as all links have: columns of tables stand in brackets, too. */
export const mayHaveLinks = (text: string): boolean => text.includes('[') && /\[\d+\]/.test(text);

/** The links in a formula, with the sheet that each one names. */
export function linkedSheetsIn(text: string): { number: number; sheet: string }[] {
  const found: { number: number; sheet: string }[] = [];
  if (mayHaveLinks(text))
    changeLinks(text, ({ path, name, sheet }, token) => {
      if (!path && isNumber(name)) found.push({ number: Number(name), sheet });
      return token;
    });
  return found;
}
export const linksIn = (text: string): number[] => linkedSheetsIn(text).map(({ number }) => number);

/** The names of other workbooks that a formula uses. */
export function linkedNamesIn(text: string): { number: number; sheet: string; name: string }[] {
  const found: { number: number; sheet: string; name: string }[] = [];
  const mark = '\u0000';
  const links: { number: number; sheet: string }[] = [];
  const parts = changeLinks(text, ({ path, name, sheet }, token) => {
    if (path || !isNumber(name)) return token;
    links.push({ number: Number(name), sheet });
    return mark;
  }).split(mark);
  for (const [place, link] of links.entries()) {
    const [name] = /^[\p{L}_\\][\p{L}\p{M}\p{N}_.?\\]*(?![\p{L}\p{M}\p{N}_.(![:])/u.exec(parts[place + 1]!) ?? [];
    if (name && !g_oRangeCache.getKweRange(name)) found.push({ ...link, name });
  }
  return found;
}

/** What a link names, as far as a formula has it behind the "!". */
const named = /(?:#REF!|[\p{L}\p{M}\p{N}_.$\\?]+(?::[\p{L}\p{M}\p{N}_.$]+)?|'(?:[^']|'')*')/uy;

/** Gives links other numbers. What names one without a number (null) becomes an error. */
export function renumberLinks(text: string, numberOf: (number: number) => number | null): string {
  if (!text.includes('[')) return text;
  const lost = '\u0000';
  const changed = changeLinks(text, ({ path, name, sheet }, token) => {
    if (path || !isNumber(name)) return token;
    const number = numberOf(Number(name));
    if (number === null) return lost;
    return number === Number(name) ? token : linkText(number, sheet);
  });
  if (!changed.includes(lost)) return changed;
  return changed
    .split(lost)
    .map((part, place) => {
      if (place === 0) return part;
      named.lastIndex = 0;
      return `#REF!${part.slice(named.exec(part)?.[0].length ?? 0)}`;
    })
    .join('');
}
