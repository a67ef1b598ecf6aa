import { linkIn } from '../external/linkTexts.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';

/** The sheets from one to another, as "First:Last" names them; null for the name of a single sheet. */
export function sheetSpan(workbook: Workbook, name: string | null): Worksheet[] | null {
  const link = name?.startsWith('[') && name.includes(':') ? linkIn(name) : null;
  if (link?.number) {
    const ws = workbook.getExternalWorksheet(link.number, link.sheet.split(':')[0]!);
    return ws && sheetSpan(ws.workbook, link.sheet);
  }
  const [first, last, more] = name?.includes('[') ? [] : (name?.split(':') ?? []);
  if (first === undefined || last === undefined || more !== undefined) return null;
  const ends = [first, last].map((one) => workbook.getWorksheetByName(one)?.getIndex() ?? -1);
  if (ends.includes(-1)) return null;
  return workbook.aWorksheets.slice(Math.min(...ends), Math.max(...ends) + 1);
}
