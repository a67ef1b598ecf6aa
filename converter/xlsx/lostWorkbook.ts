import type { SourcePackage } from '../package/SourcePackage.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';

/** The names that a file notes of its sheets for programs that show no more than that. */
function notedNames(file: SourcePackage): string[] {
  const part = file.parts.getPart('/docProps/app.xml');
  const titles = part && file.readRoot(part)?.find('ep:TitlesOfParts', 'vt:vector');
  return titles?.children.map(({ text }) => text) ?? [];
}

/** A workbook of the sheets that are still there. */
export function makeWorkbook(idsOf: (kind: string) => readonly string[], file: SourcePackage): XmlElement | undefined {
  const ids = ['worksheet', 'chartsheet', 'dialogsheet', 'xlMacrosheet'].flatMap(idsOf);
  if (ids.length === 0) return undefined;
  const noted = notedNames(file);
  const sheets = ids.map((id, index) => {
    const name = (noted.length >= ids.length && noted[index]) || `Sheet${index + 1}`;
    return xml('sheet', { name, sheetId: index + 1, 'r:id': id });
  });
  return xml('workbook', {}, xml('sheets', {}, sheets));
}
