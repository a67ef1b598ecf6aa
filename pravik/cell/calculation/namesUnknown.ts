import { linkIn, linksIn } from '../external/linkTexts.ts';
import type { TablePart } from '../tables/TablePart.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { functionOf } from './functionTable.ts';
import { sheetsIn } from './rewriteFormula.ts';
import { sheetSpan } from './sheetSpan.ts';

/** Texts, names of sheets, and cells: what can't be a name that somebody defined. */
const others =
  /"(?:[^"]|"")*"|(?:'(?:[^'[]|'')*\[(?:[^']|'')+'|\[[^[\]]*\][\p{L}\p{M}\p{N}_.:]*)![\p{L}\p{M}\p{N}_.$:?\\]*|'(?:[^']|'')+'!|[\p{L}_][\p{L}\p{M}\p{N}_.]*:[\p{L}_][\p{L}\p{M}\p{N}_.]*!|\[[^\]]*\]|#[\p{L}\d/]+[!?]?|(?<![\p{L}\p{M}\p{N}_.\\$])(?:\$?[A-Z]{1,3}\$?[1-9]\d{0,6}|\$?[A-Z]{1,3}:\$?[A-Z]{1,3})(?![\p{L}\p{M}\p{N}_.(])/giu;
const words = /(?<![\p{L}\p{M}\p{N}_.\\])([\p{L}_\\][\p{L}\p{M}\p{N}_.\\?]*)(?![\p{L}\p{M}\p{N}_.\\?(!])/gu;

/** Names that a formula gives to its own values, and those of functions. */
const ownName = /^_xl(?:pm|op|eta)\./i;

/**
 * Whether a formula names a sheet, a table or a name that a workbook lacks, and that doesn't come with it either. What another
 * workbook calls a sheet or a table is not the one with that name here.
 */
export function namesUnknown(
  text: string,
  workbook: Workbook,
  coming: readonly TablePart[] = [],
  isOfOther = false,
): boolean {
  if (linksIn(text).some((number) => number > 0 && !workbook.getExternalLink(number))) return true;
  const isOwn = (name: string): boolean =>
    workbook.getWorksheetByName(name) !== null || sheetSpan(workbook, name) !== null;
  const isSheet = (name: string): boolean => linkIn(name) !== null || (!isOfOther && isOwn(name));
  if (!sheetsIn(text).every(isSheet)) return true;
  const known = new Set(['true', 'false']);
  for (const { Name } of workbook.dependencyFormulas.defNames) known.add(Name.toLowerCase());
  const tables = isOfOther ? [] : workbook.aWorksheets.flatMap(({ TableParts }) => TableParts);
  for (const { DisplayName } of [...tables, ...coming]) if (DisplayName) known.add(DisplayName.toLowerCase());
  return Array.from(text.replace(others, ' ').matchAll(words)).some(
    ([, word]) => !ownName.test(word!) && !known.has(word!.toLowerCase()),
  );
}

const quoted = /"(?:[^"]|"")*"|'(?:[^']|'')*'/g;
const calls = /(?<![\p{L}\p{M}\p{N}_.\\!])(?:_xl(?:fn|ws)\.)*([\p{L}_\\][\p{L}\p{M}\p{N}_.]*)\(/gu;

/** Whether a formula names anything that there isn't, functions included: all that it says is an error. */
export function isMeaningless(text: string, workbook: Workbook): boolean {
  if (namesUnknown(text, workbook)) return true;
  const named = new Set(workbook.dependencyFormulas.defNames.map(({ Name }) => Name.toLowerCase()));
  return Array.from(text.replace(quoted, ' ').matchAll(calls)).some(
    ([, name]) => !ownName.test(name!) && !functionOf(name!.toUpperCase()) && !named.has(name!.toLowerCase()),
  );
}
