import { type XmlElement, xml } from '../xml/XmlElement.ts';

const name = '_xlnm._FilterDatabase';

/**
 * Names the cells that sheets are filtered by. Programs that know a filter by its name alone would hide the rows without
 * letting anybody show them again.
 */
export function nameFilters(
  workbook: XmlElement,
  sheets: readonly { readonly name: string; readonly filter: string | undefined }[],
): void {
  for (const [localSheetId, sheet] of sheets.entries()) {
    if (!sheet.filter) continue;
    const names = workbook.obtain('definedNames');
    const isOwn = (one: XmlElement): boolean =>
      one.get('name')?.toLowerCase() === name.toLowerCase() && one.get('localSheetId') === String(localSheetId);
    const own = names.children.find(isOwn) ?? names.add(xml('definedName', { name, localSheetId, hidden: 1 }));
    const cells = sheet.filter.replace(/([A-Z]+)(\d+)/g, '$$$1$$$2');
    own.text = `'${sheet.name.replaceAll("'", "''")}'!${cells}`;
  }
}
