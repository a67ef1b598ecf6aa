import { newGuid } from '../../common/base/ids/newGuid.ts';
import { fieldNamesIn, listFields } from './adoptFields.ts';
import { FieldNames, nameInFile } from './FieldNames.ts';
import { readEntries, referenceIn, WrittenObjects, writeEntries, writeScript, writeText } from './objectTexts.ts';
import { noteFlags, PdfFile } from './PdfFile.ts';
import type { NewFieldKind, PlacedField } from './types.ts';

// Fields that people have drawn onto pages. The library makes them one by one and gives them their looks; their names, groups
// and scripts are written into the file that it has made.

/** What the library makes of each kind. A place for a signature begins as a text. */
const madeKinds: Readonly<Record<NewFieldKind, number>> = {
  ...{ check: 2, radio: 3, combo: 4, list: 5, text: 6, date: 6, signature: 6 },
};
/** The library's number for the font. */
const helvetica = 4;
/** How large letters are where there is room for several lines. Elsewhere they are as large as the field lets them. */
const linesSize = 11;
const mkColors = { line: 0, ground: 1 } as const;
const flags = { required: 1 << 1, multiline: 1 << 12, staysOn: 1 << 14 } as const;

/** A new field, and the numbers of its objects: what it is, and where it stands. */
export interface MadeField {
  readonly field: PlacedField;
  readonly page: number;
  readonly number: number;
  readonly widget: number;
  /** How far it is turned against its page, in degrees. */
  readonly angle: number;
}

export function addField(file: PdfFile, page: number, field: PlacedField): MadeField {
  const { pdfium, form } = file;
  const { api } = pdfium;
  const [shown, frame] = [file.page(page), file.frame(page)];
  if (!shown || !frame) throw new Error('a field could not be added');
  const { kind, rect, options, line, ground } = field;
  const made = pdfium.using((memory): MadeField => {
    const note = api.EPDFPage_CreateFormField(shown, form, madeKinds[kind], memory.text(newGuid()));
    if (!note) throw new Error('a field could not be added');
    api.FPDFAnnot_SetRect(note, memory.floats(...frame.ownRect(rect)));
    api.FPDFAnnot_SetFlags(note, noteFlags.printed);
    // That gives the form the font, too.
    api.EPDFAnnot_SetDefaultAppearance(note, helvetica, linesSize, 0, 0, 0);
    if (!field.hasLines) {
      const letters = file.stringOf(note, 'DA').replace(` ${linesSize} Tf`, ' 0 Tf');
      api.FPDFAnnot_SetStringValue(note, 'DA', memory.text(letters));
    }
    if (line) api.EPDFAnnot_SetMKColor(note, mkColors.line, ...line);
    if (ground) api.EPDFAnnot_SetMKColor(note, mkColors.ground, ...ground);
    const texts = memory.integers(options.map((option) => memory.text(option)));
    if (options.length) api.EPDFAnnot_SetFormFieldOptions(form, note, texts, options.length);
    api.EPDFAnnot_GenerateFormFieldAP(note);
    const number = api.EPDFAnnot_GetFormFieldObjectNumber(form, note);
    const widget = api.EPDFAnnot_GetObjectNumber(note);
    api.FPDFPage_CloseAnnot(note);
    return { field, page, number, widget, angle: frame.angle };
  });
  file.closePage(page);
  return made;
}

/** What a field is beside what the library has made of it. */
function describe(entries: Map<string, string>, { kind, name, hasLines, isRequired, dateFormat }: PlacedField): void {
  const own =
    (isRequired ? flags.required : 0) | (hasLines ? flags.multiline : 0) | (kind === 'radio' ? flags.staysOn : 0);
  if (own) entries.set('Ff', String(Number(entries.get('Ff') ?? 0) | own));
  entries.set('TU', writeText(name));
  if (kind === 'signature') entries.set('FT', '/Sig');
  if (kind !== 'date') return;
  const given = JSON.stringify(dateFormat);
  entries.set(
    'AA',
    `<</K ${writeScript(`AFDate_KeystrokeEx(${given});`)}/F ${writeScript(`AFDate_FormatEx(${given});`)}>>`,
  );
}

/** Gives the new fields their names, beside those of the file, and has radio buttons of one name exclude each other. */
export function nameNewFields(file: PdfFile, made: readonly MadeField[]): PdfFile {
  const names = new FieldNames();
  for (const name of new Set(fieldNamesIn(file))) names.nameOf(0, name);
  const objects = new WrittenObjects(file.write());
  const groups = new Map<string, MadeField[]>();
  for (const [index, one] of made.entries()) {
    const { kind, name, answer } = one.field;
    // Radio buttons that stand for the same are on copies of a page.
    const isLike = ({ field }: MadeField): boolean => field.name === name && field.answer === answer;
    const copy = kind === 'radio' ? 1 + made.slice(0, index).filter(isLike).length : -1 - index;
    const own = names.nameOf(copy, nameInFile(name));
    groups.set(own, [...(groups.get(own) ?? []), one]);
  }
  const joined = new Set<number>();
  for (const [name, [first, ...others]] of groups) {
    const entries = objects.entriesOf(first!.number);
    describe(entries, first!.field);
    entries.set('T', writeText(name));
    if (first!.field.kind !== 'radio') continue;
    const members = [first!, ...others];
    entries.set('Kids', `[${members.map(({ widget }) => `${widget} 0 R`).join(' ')}]`);
    entries.set('Opt', `[${members.map(({ field }) => writeText(field.answer)).join(' ')}]`);
    for (const [index, { widget, number }] of members.entries()) {
      const place = objects.entriesOf(widget);
      place.set('Parent', `${first!.number} 0 R`);
      const looks = readEntries(place.get('AP')!);
      const states = readEntries(looks.get('N')!);
      const [on] = [...states.keys()].filter((state) => state !== 'Off');
      states.set(String(index), states.get(on!)!);
      states.delete(on!);
      looks.set('N', writeEntries(states));
      place.set('AP', writeEntries(looks));
      if (number !== first!.number) joined.add(number);
    }
  }
  for (const { widget, angle } of made) {
    const place = objects.entriesOf(widget);
    if (angle) place.set('MK', writeEntries(readEntries(place.get('MK') ?? '<<>>').set('R', String(angle))));
  }
  listFields(objects, (named) => named.filter((field) => !joined.has(referenceIn(field)!)));
  const named = new PdfFile(file.pdfium, objects.write());
  // What has a direction is drawn anew.
  const turned = new Set(made.flatMap(({ angle, widget }) => (angle ? [widget] : [])));
  for (const page of new Set(made.map((one) => one.page)))
    if (turned.size)
      named.eachNote(page, (note) => {
        const { api } = file.pdfium;
        if (turned.has(api.EPDFAnnot_GetObjectNumber(note))) api.EPDFAnnot_GenerateFormFieldAP(note);
      });
  return named;
}
