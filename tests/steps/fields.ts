/*
 * Checks that fields show the same value while changes are only suggested as after they are
 * accepted. `run` opens a text, plays the steps with change tracking on, and reads the field
 * values three times: after an update, after accepting, and after one more update. The values are
 * kept by field object, so a field is compared with itself even if its place has moved.
 */
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { isMarkedRemoved } from '#pravik/word/annotations/textPlaces.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';
import type { CComplexField } from '#pravik/word/fields/CComplexField.ts';
import { p } from '../openedDocument.ts';
import { givenTexts, startEditor } from './textEditor.ts';
import { forgetCopy, type Step, steps, weighted } from './textSteps.ts';

// Somebody suggests changes in a text with sums and references. They say what will be there: once the changes are accepted, they
// say the same.

const names: Readonly<Record<string, number>> = {
  cursor: 30,
  select: 25,
  type: 20,
  enter: 5,
  backspace: 8,
  delete: 12,
  cut: 3,
  copy: 3,
  paste: 4,
  replace: 2,
  case: 1,
  row: 2,
  removeRow: 3,
  look: 1,
  start: 2,
};
export const anyStep = weighted(names);

const text = (words: string): string => `<w:r><w:t xml:space="preserve">${words}</w:t></w:r>`;
const sign = (kind: string): string => `<w:r><w:fldChar w:fldCharType="${kind}"/></w:r>`;
/**
 * The stored result is "?", which an update has to replace with a real value.
 */
const field = (code: string): string =>
  `${sign('begin')}<w:r><w:instrText xml:space="preserve"> ${code} </w:instrText></w:r>${sign('separate')}${text('?')}${sign('end')}`;
/**
 * The number serves as id and as part of the name: `marked(2, ...)` is what `REF mark2` and
 * `=mark2*2` refer to.
 */
const marked = (id: number, content: string): string =>
  `<w:bookmarkStart w:id="${id}" w:name="mark${id}"/>${content}<w:bookmarkEnd w:id="${id}"/>`;
const heading = (content: string): string => `<w:p><w:pPr><w:outlineLvl w:val="0"/></w:pPr>${content}</w:p>`;
const line = (...content: string[]): string => `<w:p>${content.join('')}</w:p>`;
const table = (...rows: string[][]): string => {
  const cells = (row: string[]): string => row.map((cell) => `<w:tc><w:tcPr/>${line(cell)}</w:tc>`).join('');
  const grid = '<w:gridCol w:w="2000"/>'.repeat(rows[0]!.length);
  return `<w:tbl><w:tblPr/><w:tblGrid>${grid}</w:tblGrid>${rows.map((row) => `<w:tr>${cells(row)}</w:tr>`).join('')}</w:tbl>`;
};
/**
 * Before any edit the sum above covers 100, 250 and 31 and so is 381. Other fields depend on
 * headings and on the two bookmarks.
 */
const start = makeDocx({
  body: [
    heading(marked(1, text('First heading'))),
    line(text('Pay '), marked(2, text('1200 EUR')), text(' now.')),
    table(
      [text('one'), text('100'), text('10%')],
      [text('two'), text('250'), text('20%')],
      [text('three'), text('31'), text('30%')],
      [text('all'), field('=SUM(ABOVE)'), field('=B1*C1')],
    ),
    p(''),
    heading(text('Second heading')),
    line(field('STYLEREF 1'), text(' and '), field('REF mark1'), text(' and '), field('REF mark2')),
    line(field('TOC \\o "1-3" \\u \\n')),
    line(field('=mark2*2'), text(' and '), field('IF mark2 = "1200 EUR" "as before" "changed"')),
  ].join(''),
});

/** What fields say that stay. Of a text that goes as a whole, references tell until it has gone, wherever they are repeated. */
function valuesOf(document: CDocument): Map<CComplexField, string> {
  const bookmarks = document.GetBookmarksManager();
  const isThere = (name: string): boolean => {
    const bookmark = bookmarks.GetBookmarkByName(name);
    return bookmark !== null && !isMarkedRemoved(bookmark);
  };
  // If mark1 goes, `REF mark2` is still compared, but `REF mark1` is not, and neither are fields
  // that name no mark, such as the sum or the contents.
  const areAllThere = ['mark1', 'mark2'].every(isThere);
  const isLeft = (field: CComplexField): boolean => {
    const code = field.GetInstructionLine();
    const isHeard = areAllThere || /mark\d/.test(code);
    return !field.isMarkedRemoved() && isHeard && (code.match(/mark\d/g) ?? []).every(isThere);
  };
  return new Map(
    document
      .getAllFields()
      .filter(isLeft)
      .map((one) => [one, one.GetFieldValueText().trim()]),
  );
}

export async function run(given: readonly Step[]): Promise<string | undefined> {
  const editor = await startEditor();
  forgetCopy();
  // Without given texts the remainder below is NaN, the lookup finds nothing, and `start` is
  // opened.
  const [, choice = 0] = given.find(([name]) => name === 'start') ?? [];
  const document = editor.openText(givenTexts[choice % givenTexts.length]?.() ?? start);
  // Whatever the text brings along is accepted first, so that only changes made by the steps are
  // suggestions.
  editor.kwe_AcceptAllChanges();
  editor.kwe_SetLocalTrackRevisions(true);
  for (const [name, ...numbers] of given) if (name !== 'start') steps[name]!(editor, ...numbers);
  editor.kwe_UpdateFields(true);
  const suggested = valuesOf(document);
  editor.kwe_AcceptAllChanges();
  const accepted = valuesOf(document);
  editor.kwe_UpdateFields(true);
  const updated = valuesOf(document);
  for (const [one, said] of suggested) {
    const now = updated.get(one);
    // A field that is gone after accepting is passed over. Otherwise both later readings must
    // equal the first, except that a missing middle one counts as equal.
    if (now === undefined || (now === said && (accepted.get(one) ?? said) === said)) continue;
    return `${one.GetInstructionLine()}: "${said}", accepted "${accepted.get(one)}", updated "${now}"\n${document.GetText()}`;
  }
  return undefined;
}
