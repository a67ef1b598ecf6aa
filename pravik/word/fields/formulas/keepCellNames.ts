import { fieldtype_FORMULA } from '../../../common/base/codes/fieldTypes.ts';
import { para_InstrText } from '../../../common/base/codes/paraItems.ts';
import { reviewtype_Remove } from '../../../common/base/codes/textFormatting.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import type { CChangesBase } from '../../../common/history/changes/CChangesBase.ts';
import { partsBetween } from '../../annotations/textPlaces.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { CTable } from '../../table/CTable.ts';
import type { CComplexField } from '../CComplexField.ts';
import { placeOfChar } from '../fieldUpdate.ts';
import { TableNumbers } from './tableNumbers.ts';

/** A cell such as B3, or both ends of a block. Functions look like that, too, and bookmarks stand before cells of other tables. */
const cellsInCode = /(?<![\p{L}\d_]|[\p{L}\d_] +)[A-Z]{1,2}[1-9]\d*(?: *: *[A-Z]{1,2}[1-9]\d*)?(?![\p{L}\d_(])/giu;

/** The code as it stands in the text: fields learn of changes by the next layout only. */
function codeOf(field: CComplexField): string {
  const start = placeOfChar(field.BeginChar, true);
  const end = placeOfChar(field.SeparateChar ?? field.EndChar, false);
  const parts = start && end ? partsBetween(start, end).flatMap((found) => found.parts) : [];
  const letters = parts
    .filter(({ run }) => run.GetReviewType() !== reviewtype_Remove)
    .flatMap(({ run, from, to }) => run.Content.slice(from, to));
  if (letters.some((letter) => letter.IsFieldChar())) return field.codeInBraces();
  return letters.map((letter) => String.fromCodePoint(letter.GetCodePoint())).join('');
}

/** Notes which cells formulas name. The answer has them name the same ones, wherever these have come to. */
function holdCellNames(fields: readonly CComplexField[]): () => void {
  const known = fields.flatMap((field) => {
    if (!field.CheckType(fieldtype_FORMULA)) return [];
    const numbers = new TableNumbers(field.GetBeginChar()?.GetParagraph()?.Parent ?? null, '.');
    // Behind the formula, its code says how the number is written.
    const [, formula = '', rest = ''] = /^([^\\]*)(.*)$/s.exec(codeOf(field))!;
    const blocks = Array.from(formula.matchAll(cellsInCode), ([names]) => {
      const cells = numbers.blockNamed(names);
      const findName = (): string => numbers.nameOfBlock(cells, names.includes(':'));
      return { findName, before: findName() };
    });
    return blocks.length ? [{ field, formula, rest, blocks }] : [];
  });
  return () => {
    for (const { field, formula, rest, blocks } of known) {
      if (!field.isInText()) continue;
      let at = 0;
      const next = formula.replace(cellsInCode, (names) => {
        const { findName, before } = blocks[at++]!;
        const name = findName();
        return name === before ? names : name;
      });
      if (next + rest !== codeOf(field)) field.asValue(() => field.ChangeInstruction(next + rest));
    }
  };
}

/** Formulas go on naming the same cells while rows and columns of their tables come and go. */
export function keepCellNames<Result>(fields: readonly CComplexField[], change: () => Result): Result {
  const follow = holdCellNames(fields);
  const result = change();
  follow();
  return result;
}

const fieldsOf = (paragraphs: readonly Paragraph[]): CComplexField[] => [
  ...new Set(paragraphs.flatMap((paragraph) => paragraph.GetAllFields())),
];

/** The same for a change within one table. */
export const keepNamesIn = <Result>(table: CTable, change: () => Result): Result =>
  keepCellNames(fieldsOf(table.GetAllParagraphs({ All: true })), change);

/** The lines in which changes have written codes. */
const codedIn = (changes: readonly CChangesBase[]): Set<Paragraph> =>
  new Set(
    changes.flatMap((change) => {
      const { Items: items } = change as { readonly Items?: readonly CRunElementBase[] };
      const isCode = change.IsContentChange() && change.IsAdd() && items?.[0]?.Type === para_InstrText;
      return (isCode && (change.Class as ParaRun).Paragraph) || [];
    }),
  );

/**
 * Two people change the rows of a table at the same time, and each has written its formulas anew. Takes the own changes; then
 * those of others, while these stand alone; and at last has the formulas name the cells that they name there.
 */
export function holdFormulas(own: readonly CChangesBase[]): (foreign: readonly CChangesBase[]) => () => void {
  const changed = new Set(own.flatMap((change) => (change.IsContentChange() ? (change.Class as object) : [])));
  const written = [...codedIn(own)].filter(({ Parent }) => {
    const { table } = new TableNumbers(Parent, '.');
    return table !== null && [table, ...table.Content].some((part) => changed.has(part));
  });
  return (foreign) => {
    const theirs = written.length ? codedIn(foreign) : new Set();
    const fields = fieldsOf(written.filter((one) => theirs.has(one)));
    return holdCellNames(fields.filter((field) => !field.InstructionCF.length));
  };
}
