import { changeObjects, readEntries, WrittenObjects, writeEntries, writeScript, writeText } from './objectTexts.ts';
import type { PdfFile } from './PdfFile.ts';
import { readBytes } from './readBytes.ts';

// The library reads the scripts of fields and does not write them: they are written into the file that it has made, as an
// addition at its end, which is how PDF files are changed. So is what else it leaves out.

/** Scripts by their keys; an empty one takes an old one away. */
export interface NewScripts {
  readonly page: number;
  readonly index: number;
  readonly scripts: readonly (readonly [key: string, script: string])[];
}

/** What a file is to say about itself goes nowhere where it has said nothing so far: then it is written here. */
export function writeInfo(file: PdfFile, info: ReadonlyMap<string, string>): Uint8Array<ArrayBuffer> {
  const bytes = file.write();
  const text = readBytes(bytes);
  const trailer = text.slice(text.lastIndexOf('trailer'));
  if (trailer.includes('/Info')) return bytes;
  const size = Number(/\/Size (\d+)/.exec(trailer)?.[1]);
  const entries = new Map(Array.from(info, ([key, value]) => [key, writeText(value)]));
  return changeObjects(bytes, text, new Map([[size, entries]]), [
    ['Size', String(size + 1)],
    ['Info', `${size} 0 R`],
  ]);
}

/** Writes the file without what was chosen in boxes and groups that are not ticked any more. */
export function writeUnticked(file: PdfFile): Uint8Array<ArrayBuffer> {
  const objects = new WrittenObjects(file.write());
  // The form may have lost the field with its page.
  for (const number of file.unticked) if (objects.whole(`${number} 0 R`)) objects.entriesOf(number).set('V', '/Off');
  return objects.write();
}

/** Writes the file with other scripts in its fields. */
export function writeScripts(file: PdfFile, changes: readonly NewScripts[]): Uint8Array<ArrayBuffer> {
  const objects = new WrittenObjects(file.write());
  for (const { page, index, scripts } of changes) {
    const entries = objects.entriesOf(file.fieldNumber(page, index));
    const actions = readEntries(objects.whole(entries.get('AA') ?? '<<>>'));
    for (const [key, script] of scripts) {
      if (script) actions.set(key, writeScript(script));
      else actions.delete(key);
    }
    if (actions.size) entries.set('AA', writeEntries(actions));
    else entries.delete('AA');
  }
  return objects.write();
}
