import { readEntries, readItems, readText, referenceIn, WrittenObjects } from './objectTexts.ts';
import type { PdfFile } from './PdfFile.ts';

/** Fields stand in fields: deeper ones lead in a circle. */
const deepest = 20;

/**
 * What a file has for the words that people choose from in some fields of a page or more: a price beside "Adults". The library
 * tells only the words.
 */
export function optionCodes(file: PdfFile, places: readonly (readonly [page: number, index: number])[]): string[][] {
  const objects = new WrittenObjects(file.write());
  const optionsOf = (field: number, depth = 0): string => {
    const entries = readEntries(objects.whole(`${field} 0 R`));
    const above = referenceIn(entries.get('Parent'));
    if (entries.has('Opt') || above === null || depth > deepest) return objects.whole(entries.get('Opt'));
    return optionsOf(above, depth + 1);
  };
  return places.map(([page, index]) =>
    readItems(optionsOf(file.fieldNumber(page, index))).map((option) => {
      const one = objects.whole(option);
      return readText(one.startsWith('[') ? objects.whole(readItems(one)[0]) : one);
    }),
  );
}
