import { FieldNames, renameInScript } from './FieldNames.ts';
import {
  changeObjects,
  findObject,
  objectIn,
  readEntries,
  readItems,
  readText,
  referenceIn,
  WrittenObjects,
  writeEntries,
  writeText,
} from './objectTexts.ts';
import { noteKinds, PdfFile } from './PdfFile.ts';
import { findWord, readBytes, wordOf } from './readBytes.ts';
import type { FieldScripts } from './types.ts';
import { type NewScripts, writeScripts } from './writeScripts.ts';

// The library takes pages of other files as they are: that their fields are in a form has to be told.

export function* fieldNamesIn(file: PdfFile): Generator<string> {
  if (!file.hasForm) return;
  for (let page = 0; page < file.pageCount; page++) for (const { name } of file.getNotes(page).fields) yield name;
}

const looksWanted = wordOf('/NeedAppearances');

/** The keys under which files have the scripts of fields. */
const scriptKeys: Readonly<Record<keyof FieldScripts, string>> = {
  keystroke: 'K',
  format: 'F',
  validate: 'V',
  calculate: 'C',
};

/** A file whose fields are called as they are beside those of the files before it; the same one where they are so already. */
function withNames(file: PdfFile, number: number, names: FieldNames): PdfFile {
  const { pdfium, pageCount } = file;
  const nameOf = (name: string): string => names.nameOf(number, name);
  if (Array.from(fieldNamesIn(file)).every((name) => nameOf(name) === name)) return file;
  const fields = Array.from({ length: pageCount }, (_, page) => file.getNotes(page).fields).flat();
  const scripts = fields.flatMap(({ page, index, scripts: own }): NewScripts[] => {
    const renamed = Object.entries(own).flatMap(([event, script]): [string, string][] => {
      const text = renameInScript(script, nameOf);
      return text === script ? [] : [[scriptKeys[event as keyof FieldScripts], text]];
    });
    return renamed.length ? [{ page, index, scripts: renamed }] : [];
  });
  const objects = new WrittenObjects(file.write());
  const renamed = new Set<number>();
  for (let page = 0; page < pageCount; page++)
    for (const widget of widgetsOn(file, page).values()) {
      let top = widget;
      // In damaged files, fields may be above themselves.
      const seen = new Set<number>();
      for (let at: number | null = widget; at !== null && !seen.has(at); ) {
        const entries = readEntries(objects.whole(`${at} 0 R`));
        if (entries.has('T')) top = at;
        seen.add(at);
        at = referenceIn(entries.get('Parent'));
      }
      const entries = objects.entriesOf(top);
      const name = entries.get('T');
      if (name && !renamed.has(top)) entries.set('T', writeText(nameOf(readText(objects.whole(name)))));
      renamed.add(top);
    }
  file.close();
  const named = new PdfFile(pdfium, objects.write());
  if (!scripts.length) return named;
  const written = new PdfFile(pdfium, writeScripts(named, scripts));
  named.close();
  return written;
}

/** Gives the fields of files that pages come from names beside those of the opened one. */
export function nameFields(own: PdfFile, others: readonly PdfFile[]): PdfFile[] {
  const names = new FieldNames();
  if (others.some(({ hasForm }) => hasForm)) for (const name of fieldNamesIn(own)) names.nameOf(0, name);
  return others.map((file, index) => withNames(file, index + 1, names));
}

const helvetica = '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>';
const newForm = `<</DA(/Helv 0 Tf 0 g)/DR<</Font<</Helv ${helvetica}>>>>>>`;

/** What a field has that several places share. */
export const sharedEntries: readonly string[] = [
  'FT',
  'T',
  'TU',
  'TM',
  'Ff',
  'V',
  'DV',
  'DA',
  'Q',
  'MaxLen',
  'Opt',
  'TI',
  'I',
  'AA',
];
/** Objects in objects: deeper ones lead in a circle. */
const deepest = 6;

/** A value without references to other objects; null where it has one that can't stand in it. */
function whole(text: string, value: string, depth = 0): string | null {
  if (value.startsWith('(')) return value;
  let isWhole = depth < deepest;
  const plain = value.replace(/\((?:[^\\()]|\\[\s\S])*\)|(\d+)\s+\d+\s+R/g, (part, number?: string) => {
    const object = number && isWhole ? objectIn(text, Number(number)) : part;
    const inner = number && isWhole ? whole(text, object, depth + 1) : part;
    isWhole &&= inner !== null;
    return inner ?? '';
  });
  return isWhole ? plain : null;
}

/** A field on a page that came from another file, by the numbers of its object here and there. */
export interface AddedField {
  readonly page: number;
  readonly number: number;
  readonly from: PdfFile;
  readonly origin: number | undefined;
}

/** The numbers of the objects of fields, by their places on a page. */
function widgetsOn(file: PdfFile, page: number): Map<number, number> {
  const numbers = new Map<number, number>();
  file.eachNote(page, (note, place, kind) => {
    const number = kind === noteKinds.widget ? file.pdfium.api.EPDFAnnot_GetObjectNumber(note) : 0;
    if (number > 0) numbers.set(place, number);
  });
  return numbers;
}

/** The fields of a page that has just come. */
export function fieldsFrom(from: PdfFile, index: number, file: PdfFile, page: number): AddedField[] {
  const before = widgetsOn(from, index);
  return Array.from(widgetsOn(file, page), ([place, number]) => ({ page, number, from, origin: before.get(place) }));
}

/** The library begins a form for the font of notes that it draws, and leaves out the list of fields that every form has. */
export function completeForm(file: PdfFile): PdfFile {
  const bytes = file.write();
  const text = readBytes(bytes);
  const root = Number(/\/Root (\d+)/.exec(text.slice(text.lastIndexOf('trailer')))?.[1]);
  const catalogue = readEntries(objectIn(text, root));
  const known = catalogue.get('AcroForm');
  const number = referenceIn(known);
  const form = readEntries(number === null ? (known ?? newForm) : objectIn(text, number));
  if (form.has('Fields')) return file;
  form.set('Fields', '[]');
  if (number === null) catalogue.set('AcroForm', writeEntries(form));
  const changes = new Map([number === null ? [root, catalogue] : [number, form]]);
  return new PdfFile(file.pdfium, changeObjects(bytes, text, changes));
}

function changeForm(objects: WrittenObjects, change: (form: Map<string, string>) => void): void {
  const catalogue = objects.entriesOf(objects.numberIn('Root'));
  const known = catalogue.get('AcroForm');
  const own = referenceIn(known);
  const form = own === null ? readEntries(known ?? newForm) : objects.entriesOf(own);
  change(form);
  if (own === null) catalogue.set('AcroForm', writeEntries(form));
}

/** Changes which fields the form of a file names: all that it has, or those that are worked out, in their order. */
export function listFields(
  objects: WrittenObjects,
  change: (named: readonly string[]) => readonly string[],
  key: 'Fields' | 'CO' = 'Fields',
): void {
  changeForm(objects, (form) => {
    const named = objects.whole(form.get(key)).match(/\d+\s+\d+\s+R/g) ?? [];
    form.set(key, `[${change(named).join(' ')}]`);
  });
}

/**
 * Some forms are signed by the maker of another program, which then lets people do more with them. Once such a file is written
 * anew, that program refuses to do anything with it, until it lacks that signature.
 */
export function dropUsageRights(file: PdfFile): PdfFile {
  const objects = new WrittenObjects(file.write());
  const catalogue = objects.entriesOf(objects.numberIn('Root'));
  const rights = readEntries(objects.whole(catalogue.get('Perms')) || '<<>>');
  for (const key of ['UR', 'UR3']) rights.delete(key);
  if (rights.size) catalogue.set('Perms', writeEntries(rights));
  else catalogue.delete('Perms');
  return new PdfFile(file.pdfium, objects.write());
}

/**
 * Some forms have all their values a second time, with a look of its own that other programs show in place of the pages: once
 * something is filled in, that says what was there before.
 */
export function dropSecondForm(file: PdfFile): PdfFile {
  const objects = new WrittenObjects(file.write());
  changeForm(objects, (form) => form.delete('XFA'));
  objects.entriesOf(objects.numberIn('Root')).delete('NeedsRendering');
  return new PdfFile(file.pdfium, objects.write());
}

/**
 * Some forms ask whoever opens them to make the look of their fields anew. Many programs would show what was filled in without
 * its format then: the fields keep the look that they have here.
 */
export function keepLooks(file: PdfFile): PdfFile {
  if (findWord(looksWanted, file.write()) < 0) return file;
  // Those that have none get one as their page is opened.
  for (let page = 0; page < file.pageCount; page++) file.page(page);
  file.closePages();
  const objects = new WrittenObjects(file.write());
  changeForm(objects, (form) => form.delete('NeedAppearances'));
  return new PdfFile(file.pdfium, objects.write());
}

/** The numbers of the fields that a file works out, in their order. */
function workedOutIn(file: PdfFile): (number | null)[] {
  const objects = new WrittenObjects(file.write());
  const form = objects.whole(objects.entriesOf(objects.numberIn('Root')).get('AcroForm'));
  return readItems(objects.whole(form && readEntries(form).get('CO'))).map(referenceIn);
}

/** Those that are still there. */
export function fieldsLeft(file: PdfFile, added: readonly AddedField[]): AddedField[] {
  const left = new Set(
    [...new Set(added.map(({ page }) => page))].flatMap((page) => [...widgetsOn(file, page).values()]),
  );
  return added.filter(({ number }) => left.has(number));
}

/**
 * Adds fields to the form of the file, with what their own file has above their places. Where something was blacked out,
 * nobody needs to know what they held at first.
 */
export function addToForm(file: PdfFile, added: readonly AddedField[], isBlackened: boolean): PdfFile {
  const found = fieldsLeft(file, added);
  if (!found.length) return file;
  const objects = new WrittenObjects(file.write());
  let next = objects.numberIn('Size');
  const tops: number[] = [];
  const texts = new Map(Array.from(new Set(found.map(({ from }) => from)), (from) => [from, readBytes(from.write())]));
  const made = new Map<string, number>();
  /** Puts a field below what it has above it in its own file. */
  const place = (number: number, from: PdfFile, origin: number | undefined): void => {
    const source = texts.get(from)!;
    const above = origin === undefined ? null : referenceIn(readEntries(objectIn(source, origin)).get('Parent'));
    const aboveText = above === null ? '' : findObject(source, above);
    if (above === null || !aboveText) {
      tops.push(number);
      return;
    }
    const key = `${[...texts.keys()].indexOf(from)} ${above}`;
    let parent = made.get(key);
    if (parent === undefined) {
      parent = next++;
      made.set(key, parent);
      const known = readEntries(aboveText);
      const entries = sharedEntries.flatMap((name): [string, string][] => {
        const isWanted = known.has(name) && !(isBlackened && name === 'DV');
        const isUnticked = name === 'V' && from.unticked.has(above);
        const value = isWanted && !isUnticked ? whole(source, known.get(name)!) : null;
        return value === null ? [] : [[name, value]];
      });
      objects.set(parent, new Map([...entries, ['Kids', '[]']]));
      place(parent, from, above);
    }
    const entries = objects.entriesOf(parent);
    entries.set('Kids', `${entries.get('Kids')!.slice(0, -1)} ${number} 0 R]`);
    objects.entriesOf(number).set('Parent', `${parent} 0 R`);
  };
  for (const { number, from, origin } of found) place(number, from, origin);
  listFields(objects, (named) => [...named, ...tops.map((number) => `${number} 0 R`)]);
  const workedOut = [...texts.keys()].flatMap((from, at) =>
    workedOutIn(from).flatMap((origin) => {
      const own = found.find((field) => field.from === from && field.origin === origin)?.number;
      return own ?? made.get(`${at} ${origin}`) ?? [];
    }),
  );
  if (workedOut.length) listFields(objects, (named) => [...named, ...workedOut.map((number) => `${number} 0 R`)], 'CO');
  return new PdfFile(file.pdfium, objects.write([['Size', String(next)]]));
}
