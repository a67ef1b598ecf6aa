import { fieldtype_FORMULA } from '../../../common/base/codes/fieldTypes.ts';
import { para_InstrText } from '../../../common/base/codes/paraItems.ts';
import { reviewtype_Remove } from '../../../common/base/codes/textFormatting.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import type { CChangesBase } from '../../../common/history/changes/CChangesBase.ts';
import { partsBetween } from '../../annotations/textPlaces.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { CTable } from '../../table/CTable.ts';
import type { CTableCell } from '../../table/cell/CTableCell.ts';
import type { CComplexField } from '../CComplexField.ts';
import { placeOfChar } from '../fieldUpdate.ts';
import { TableNumbers } from './tableNumbers.ts';

/** A cell such as B3, or both ends of a block. Functions look like that, too, and bookmarks stand before cells of other tables. */
const cellsInCode =
  /(?<![\p{L}\d_]|[\p{L}\d_] +)[A-Z]{1,2}(?:0|[1-9]\d*)(?: *: *[A-Z]{1,2}(?:0|[1-9]\d*))?(?![\p{L}\d_(])/giu;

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

/** Codes say the same however their letters and blanks are written. */
const plain = (code: string): string => code.replace(/\s/g, '').toUpperCase();

/** The cells that formulas have named, block by block: those that are gone may come back by undo. */
const formerBlocks = new WeakMap<object, readonly (readonly CTableCell[])[]>();

/** Notes which cells formulas name. The answer has them name the same ones, wherever these have come to. */
function holdCellNames(fields: readonly CComplexField[]): () => void {
  const known = fields.flatMap((field) => {
    if (!field.CheckType(fieldtype_FORMULA)) return [];
    const numbers = new TableNumbers(field.GetBeginChar()?.GetParagraph()?.Parent ?? null, '.');
    // Behind the formula, its code says how the number is written.
    const [, formula = '', rest = ''] = /^([^\\]*)(.*)$/s.exec(codeOf(field))!;
    const former = formerBlocks.get(field.BeginChar!) ?? [];
    const blocks = Array.from(formula.matchAll(cellsInCode), ([names], at) => {
      const cells = [...numbers.blockNamed(names), ...(former[at] ?? []).filter((cell) => !numbers.has(cell))];
      const findName = (): string => numbers.nameOfBlock(cells, names.includes(':'));
      return { cells, findName, before: findName() };
    });
    formerBlocks.set(
      field.BeginChar!,
      blocks.map(({ cells }) => cells),
    );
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
      if (plain(next + rest) !== plain(codeOf(field))) field.asValue(() => field.ChangeInstruction(next + rest));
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

/** The lines with codes that changes have written, or have taken away. */
const codedIn = (changes: readonly CChangesBase[]): Set<Paragraph> =>
  new Set(
    changes.flatMap((change) => {
      const { Items: items } = change as { readonly Items?: readonly CRunElementBase[] };
      const isCode = change.IsContentChange() && items?.[0]?.Type === para_InstrText;
      return (isCode && (change.Class as ParaRun).Paragraph) || [];
    }),
  );

const holdLine = (line: Paragraph): (() => void) =>
  holdCellNames(fieldsOf([line]).filter((field) => !field.InstructionCF.length));

/** Whether rows or cells of tables come or go. */
const isOfCells = (change: CChangesBase): boolean =>
  change.IsContentChange() && ('TableGrid' in change.Class || 'CellsInfo' in change.Class);

/**
 * Formulas name the same cells though others change the rows of their table at the same time. Takes the own changes; then those
 * of others, while these stand alone; and at last has each formula name the cells that it names for whoever has written it.
 * Where both have, it is that of the others if the own change of rows has written it anew.
 */
export function holdFormulas(own: readonly CChangesBase[]): (foreign: readonly CChangesBase[]) => () => void {
  const held = new Map(Array.from(codedIn(own), (line) => [line, holdLine(line)]));
  const isOwnOfCells = own.some(isOfCells);
  return (foreign) => {
    if (isOwnOfCells) for (const line of codedIn(foreign)) held.set(line, holdLine(line));
    // What people write into the same code stays side by side.
    else if (!foreign.some(isOfCells)) held.clear();
    return () => {
      for (const follow of held.values()) follow();
    };
  };
}

/**
 * The same while a step is taken back, or made again, with what was mended in it, and with what others have done since. Of a step
 * without cells, the code itself is what the person has changed.
 */
export function holdFormulasWithout(
  step: readonly CChangesBase[],
  mended: readonly CChangesBase[],
  others: readonly CChangesBase[],
): () => void {
  const isStepOfCells = step.some(isOfCells);
  const written = [...(isStepOfCells ? step : mended), ...(isStepOfCells || others.some(isOfCells) ? others : [])];
  const held = Array.from(codedIn(written), holdLine);
  return () => {
    for (const follow of held) follow();
  };
}
