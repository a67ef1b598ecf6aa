/*
 * Runs setFormValues against a plain array of two forms that share the key "city". The mocked
 * engine hands out that array and changes it in place, so the test reads from it what each form
 * was given.
 */
import { expect, test, vi } from 'vitest';

const forms = [
  { key: 'city', type: 'text', value: '' },
  { key: 'city', type: 'dropDownList', value: '', options: [{ value: 'r', label: 'Rome' }] },
];
const SetAllFormsData = async (entries: readonly object[]): Promise<boolean> => {
  // Entries are put in by position, not by key: one that no form takes has to be left out before,
  // or `forms[2]` is undefined here and Object.assign throws.
  for (const [index, entry] of entries.entries()) Object.assign(forms[index]!, entry);
  return true;
};
vi.mock('./conversion.ts', () => ({ convert: vi.fn() }));
vi.mock('./saving.ts', () => ({ savedFile: vi.fn() }));
vi.mock('./host.ts', () => ({ emit: vi.fn(), hasHost: () => true }));
vi.mock('./notes.ts', () => ({ showNote: vi.fn() }));
vi.mock('./state.ts', () => ({ log: vi.fn(), open: { doc: { docType: 'word' } } }));
vi.mock('./editor-frame.ts', () => ({ editorApi: () => ({ GetAllFormsData: () => forms, SetAllFormsData }) }));
const { setFormValues } = await import('./submitting.ts');

test('a value is for the form of its key and kind; one that no such form takes is told of', async () => {
  const answer = await setFormValues([
    { key: 'city', type: 'text', value: 'Old Town' },
    { key: 'city', type: 'dropDownList', value: 'r' },
    { key: 'city', type: 'picture', value: 'lost' },
  ]);
  expect([answer, forms.map(({ value }) => value)]).toEqual([
    { isFilled: true, unknown: ['city'] },
    ['Old Town', 'Rome'],
  ]);
});
