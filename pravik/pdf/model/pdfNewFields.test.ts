/*
 * Checks fields that are drawn onto pages by what comes back after work on them. Small PDFs are
 * built in memory, and fields are put in through the document's own calls. Most tests then save
 * and open the bytes again, so that names, values and places are read from the file and not from
 * the drawings; the last one pastes into a second document instead.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { PasteProcessor } from '../../exchange/clipboard/PasteProcessor.ts';
import { SlideDrawingsCopier } from '../../exchange/clipboard/slides/SlideDrawingsCopier.ts';
import { formFieldsOn, placedField } from '../drawings/formFields.ts';
import type { NewField } from '../library/types.ts';
import { madeDocument } from '../testing/madePdf.ts';
import { openPdf, savePdf } from '../testing/openedPdf.ts';
import type { CPDFDoc } from './CPDFDoc.ts';

beforeAll(useFontPack);

const fieldOf = (kind: NewField['kind'], name: string, more: Partial<NewField> = {}): NewField => ({
  ...{ kind, name, answer: '', options: [], isRequired: false, hasLines: false },
  ...more,
});
const add = (document: CPDFDoc, ...fields: readonly NewField[]): void => {
  for (const field of fields) {
    // With a field selected, putField relabels that one instead of adding another, so each round
    // has to start with nothing selected.
    document.pdfPages[document.CurPage]!.graphicObjects.resetSelection();
    document.putField(field);
  }
};
/**
 * Already in the file under the name that "Tel." gets there, "Tel_". The drawn field therefore has
 * to move on to "Tel. 2", which reads back as "Tel_ 2".
 */
const known =
  '<< /Type /Annot /Subtype /Widget /FT /Tx /T (Tel_) /V (123) /Rect [72 100 272 120] /DA (/Helv 12 Tf 0 g) /F 4 >>';

test.each([0, 90, 180, 270])('fields that people draw can be filled in; the page is turned by %d', async (turn) => {
  const bytes = madeDocument([{ entries: `/Rotate ${turn}`, annotations: [known] }]);
  const document = await openPdf(bytes);
  add(
    document,
    fieldOf('text', 'Größe — я', { isRequired: true }),
    fieldOf('text', 'Tel.'),
    fieldOf('date', 'Day'),
    fieldOf('check', 'Yes?'),
    fieldOf('radio', 'Color', { answer: 'Grün' }),
    fieldOf('radio', 'Color', { answer: 'я' }),
    fieldOf('combo', 'Land', { options: ['Österreich', 'Chile'] }),
    fieldOf('list', 'Fruit', { options: ['Apple', 'Pear'] }),
    fieldOf('signature', 'Signed'),
  );
  const saved = await savePdf(document, bytes);
  const filled = await openPdf(saved);
  // The first text is the known field; the nine drawn ones follow in their order, and the date
  // comes back as a text.
  expect(filled.fields.map(({ kind }) => kind).join(' ')).toBe(
    'text text text text check radio radio combo list signature',
  );
  // They stand where they were drawn.
  const drawn = placedField(formFieldsOn(document.pdfPages[0]!)[0]!).rect;
  const { rect } = filled.GetAllWidgets('Größe — я')[0]!.record!;
  // One decimal leaves room for the rounding of numbers on their way through the file.
  expect(rect.map((side) => side.toFixed(1))).toEqual(drawn.map((side) => side.toFixed(1)));
  const values = {
    'Größe — я': 'Ärger',
    'Tel_ 2': '456',
    Day: '5/6/2025',
    'Yes?': true,
    Color: 'я',
    Land: 'Chile',
    Fruit: 'Pear',
  };
  filled.setFormsData(Object.entries(values).map(([key, value]) => ({ key, value })));
  const again = (await openPdf(await savePdf(filled, saved))).getFormsData();
  // The known field keeps its 123 beside the new values. The signature is missing, as getFormsData
  // leaves out kinds that hosts have no type for.
  expect(Object.fromEntries(again.map(({ key, value }) => [key, value]))).toEqual({ Tel_: '123', ...values });
});

// In PDF, the state name Off means that no button is chosen, so an answer of the same spelling
// must be stored in another way.
test('a button that stands for "Off" is chosen, saved and cleared as any other', async () => {
  const bytes = madeDocument([{}]);
  const document = await openPdf(bytes);
  add(document, ...['On', 'Off'].map((answer) => fieldOf('radio', 'Light', { answer, isRequired: true })));
  let saved = await savePdf(document, bytes);
  let chosen = saved;
  // Each round goes on from the file of the last, so choosing, switching and clearing all start
  // from a saved state.
  for (const value of ['Off', 'On', 'Off', '']) {
    const filled = await openPdf(saved);
    // Either button would do: fillField sets the value on all widgets of the name.
    filled.fillField(filled.fields[1]!, value);
    saved = await savePdf(filled, saved);
    if (value) chosen = saved;
    const again = await openPdf(saved);
    // The field is required, so it counts as missing only after the round that clears it.
    expect([again.getFormsData()[0]!.value, again.getMissingField() === null]).toEqual([value, value !== '']);
  }
  // Other programs read there what was chosen.
  const chosenIn = (file: Uint8Array): unknown => new TextDecoder('latin1').decode(file).match(/\/V\s*\/\w+/g);
  // Cleared, the group holds the reserved name; the choice of the answer "Off" is kept as /V/1
  // below, so the two can't be confused.
  expect(chosenIn(saved)).toEqual(['/V/Off']);
  const joined = await openPdf(bytes);
  await joined.insertFile(chosen);
  joined.setFormsData([{ key: 'Light', value: '' }]);
  expect([chosenIn(chosen), chosenIn(await savePdf(joined, bytes))]).toEqual([['/V/1'], null]);
});

test('a field is named, copied and taken away as one step each, and copies of a page have their own', async () => {
  const bytes = madeDocument([{}]);
  const document = await openPdf(bytes);
  const names = (): string[] => document.pdfPages.flatMap(({ cSld }) => cSld.spTree.map((shape) => shape.getOwnName()));
  add(document, fieldOf('text', 'Name'), fieldOf('radio', 'Color', { answer: 'Red' }));
  add(document, fieldOf('radio', 'Color', { answer: 'Blue' }));
  const [first] = document.pdfPages[0]!.cSld.spTree;
  // The original still holds "Name", so addToSlide labels the copy "Name 2".
  document.addToSlide(() => [first!.copy()]);
  expect(names()).toEqual(['Name', 'Color', 'Color', 'Name 2']);
  // The copy is still selected, so this renames it and adds nothing; the two undos then take back
  // the renaming and the copying.
  document.putField(fieldOf('text', 'Surname'));
  expect(names().at(-1)).toBe('Surname');
  document.Document_Undo();
  document.Document_Undo();
  expect(names()).toEqual(['Name', 'Color', 'Color']);
  document.duplicateSlide(0);
  const saved = await openPdf(await savePdf(document, bytes));
  // Both copied buttons get the same new name and so stay one group, apart from the first page's.
  // Trimming drops the space that is left where a field has no export value.
  expect(saved.fields.map((field) => `${field.GetFullName()} ${field.record!.exportValue}`.trim())).toEqual([
    ...['Name', 'Color Red', 'Color Blue'],
    ...['Name_2', 'Color_2 Red', 'Color_2 Blue'],
  ]);
});

test('a field that is copied into another file is a field there', async () => {
  const bytes = madeDocument([{}]);
  const source = await openPdf(bytes);
  const field = fieldOf('combo', 'Land', { options: ['Chile'], isRequired: true });
  add(source, field);
  const copier = new SlideDrawingsCopier(source, source.getGraphicController(0)!);
  const data = copier.getInternal().replace(/^[a-z]+Data;/i, '');
  const logicDocument = await openPdf(bytes);
  // Stands in for the loading of fonts and images and pastes at once, so the results can be
  // checked without waiting.
  const pre_Paste = (_fonts: unknown, _images: unknown, paste: () => void): void => paste();
  const processor = new PasteProcessor({ logicDocument, pre_Paste } as never, logicDocument);
  processor.pasteSlideData(data);
  // The second paste meets the field of the first and has to take the next free name, while all
  // else about it stays the same.
  processor.pasteSlideData(data);
  expect(formFieldsOn(logicDocument.pdfPages[0]!).map(({ formField }) => formField)).toEqual([
    field,
    { ...field, name: 'Land 2' },
  ]);
});
