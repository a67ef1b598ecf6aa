import { type Range, referenceType } from '../../base/Range.ts';
import { g_oRangeCache } from '../../base/rangeCache.ts';
import { quoted } from '../../calculation/rewriteFormula.ts';
import type { Worksheet } from '../Worksheet.ts';

/** Cells by the numbers of their rows and columns: "R2C3", "R1C1:R4C2". */
const numbered = /^R(\d{1,7})C(\d{1,5})(?::R(\d{1,7})C(\d{1,5}))?$/i;
const quotedSheet = /^'(?:[^']|'')*'$/;

function rangeOf(text: string): Range | null {
  const numbers = numbered.exec(text)?.slice(1).map(Number);
  if (!numbers) return g_oRangeCache.getKweRange(text);
  const [r1, c1, r2, c2] = numbers as [number, number, number, number];
  const first = g_oRangeCache.getKweRange('A1')!;
  first.assign(c1 - 1, r1 - 1, (c2 || c1) - 1, (r2 || r1) - 1, true);
  return first;
}

export interface LinkPlace {
  readonly sheet: Worksheet;
  readonly range: Range;
}

/** A place as links keep it: cells with their sheet, a name as it is. */
export function locationOf(ws: Worksheet, text: string): string {
  const wanted = text.trim();
  if (!rangeOf(wanted.slice(wanted.lastIndexOf('!') + 1))) return wanted;
  const place = findPlace(ws, wanted);
  return place ? `${quoted(place.sheet.getName())}!${place.range.getName(referenceType.R)}` : wanted;
}

/** The cells that a text names for a sheet: with another sheet before them or not, by a defined name, or as a table. */
export function findPlace(ws: Worksheet, text: string): LinkPlace | null {
  const { workbook } = ws;
  const wanted = text.replace(/^[#=]/, '').trim();
  const end = wanted.lastIndexOf('!');
  const prefix = wanted.slice(0, Math.max(0, end));
  const sheetName = quotedSheet.test(prefix) ? prefix.slice(1, -1).replaceAll("''", "'") : prefix;
  const sheet = end < 0 ? ws : workbook.getWorksheetByName(sheetName);
  if (!sheet) return null;
  const name = wanted.slice(end + 1);
  const range = rangeOf(name);
  if (range) return { sheet, range };
  const isNamed = (other: string | null): boolean => other?.toLowerCase() === name.toLowerCase();
  const known = workbook.dependencyFormulas.defNames.filter(({ Name }) => isNamed(Name));
  const own = known.find(({ LocalSheetId }) => LocalSheetId === sheet.getId());
  const defined = own ?? known.find(({ LocalSheetId }) => LocalSheetId === null);
  // A name may stand for another one, but not for ever.
  if (defined) return isNamed(defined.Ref) || !defined.Ref.includes('!') ? null : findPlace(sheet, defined.Ref);
  for (const other of workbook.aWorksheets) {
    const table = other.TableParts.find(({ DisplayName }) => isNamed(DisplayName));
    if (table?.Ref) return { sheet: other, range: table.Ref.clone() };
  }
  return null;
}
