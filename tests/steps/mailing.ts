/*
 * Plays editing steps by changing authors on a small letter with tracking switched on, then merges
 * the letter in two ways. Once all recipients go in together while the changes are still open, and
 * once each goes in alone after all changes have been accepted. Both results are reduced to plain
 * text and must be equal. The edited letter is saved once and opened anew for each merge, so that
 * accepting changes for one cannot reach another.
 */
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { fieldtype_SEQ } from '#pravik/common/base/codes/fieldTypes.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';
import { p, table } from '../openedDocument.ts';
import { binaryOf, fileOf, givenTexts, startEditor } from './textEditor.ts';
import { forgetCopy, type Step, steps, weighted } from './textSteps.ts';
import { differenceOfBytes } from './texts.ts';

// Several people suggest changes in a letter to many. Each recipient gets the one that he would get alone, and from a text in
// which all changes have been accepted. The letter itself stays as it is.

const names: Readonly<Record<string, number>> = {
  cursor: 30,
  select: 25,
  type: 20,
  enter: 6,
  backspace: 6,
  delete: 10,
  cut: 3,
  copy: 4,
  paste: 6,
  replace: 2,
  list: 3,
  style: 2,
  table: 1,
  row: 2,
  removeRow: 2,
  merge: 1,
  note: 3,
  bookmark: 3,
  field: 3,
  control: 3,
  link: 2,
  section: 1,
  header: 1,
  headerEnd: 2,
  undo: 2,
  author: 5,
};
export const anyStep = weighted(names);

const field = (code: string): string => `<w:fldSimple w:instr=" ${code} "><w:r><w:t>?</w:t></w:r></w:fldSimple>`;
/**
 * The field goes in before the paragraph's end, so it follows the text in the same paragraph.
 */
const line = (text: string, code: string): string => p(text).replace('</w:p>', `${field(code)}</w:p>`);
const start = makeDocx({
  body: [
    line('Dear ', 'MERGEFIELD name'),
    p('please pay the sum that stands here'),
    table(line('in all ', 'MERGEFIELD sum')),
    line('You are ', 'IF &quot;x&quot; = &quot;x&quot; &quot;right&quot; &quot;wrong&quot;'),
    p('Yours'),
  ].join(''),
});
const recipients = [
  ['Ann', '100'],
  ['Ben', '200'],
  ['Cem', ''],
];
const authors = ['Ann', 'Ben', 'Cem'];

function textOf(document: CDocument): string {
  // Sequences count on from letter to letter.
  for (const field of document.getAllFields())
    if (field.CheckType(fieldtype_SEQ)) field.replaceValue([field.valueRun('#')]);
  // Paragraphs without text drop out, so only those that say something are compared.
  return document
    .GetAllParagraphs({ All: true })
    .map((paragraph) => paragraph.GetText({ ParaSeparator: '' }).trim())
    .filter(Boolean)
    .join('/');
}

export async function run(given: readonly Step[]): Promise<string | undefined> {
  const editor = await startEditor();
  forgetCopy();
  const document = editor.openText(givenTexts[0]?.() ?? start);
  editor.kwe_SetLocalTrackRevisions(true);
  // A change of author is handled here and not by a step: 7 gives 7 % 3 = 1, so Ben suggests from
  // then on.
  for (const [name, ...numbers] of given)
    if (name === 'author') editor.kwe_setUserName(authors[numbers[0] % authors.length]!);
    else steps[name]!(editor, ...numbers);
  const file = fileOf(binaryOf(document));
  const mail = (to: readonly (readonly string[])[], isAccepted: boolean): string => {
    const letter = editor.openText(file);
    if (isAccepted) editor.kwe_AcceptAllChanges();
    // Taken after accepting, so that only what the merge does to the letter can show as a
    // difference.
    const before = binaryOf(letter);
    editor.kwe_SetMailMergeData([['name', 'sum'], ...to]);
    const letters = editor.Get_MailMergedDocument()!;
    const other = differenceOfBytes(before, binaryOf(letter));
    if (other) throw new Error(`the letter has changed: ${other}`);
    return textOf(editor.openText(fileOf(letters)));
  };
  const all = mail(recipients, false);
  // A letter without text must leave no separator: 'a', '' and 'b' give 'a/b', as in the merge of
  // all.
  const alone = recipients
    .map((one) => mail([one], true))
    .filter(Boolean)
    .join('/');
  return all === alone ? undefined : `letters: ${all}\n---\n${alone}`;
}
