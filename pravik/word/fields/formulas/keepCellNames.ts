import { fieldtype_FORMULA } from '../../../common/base/codes/fieldTypes.ts';
import { para_InstrText } from '../../../common/base/codes/paraItems.ts';
import { reviewtype_Remove } from '../../../common/base/codes/textFormatting.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import type { CChangesBase } from '../../../common/history/changes/CChangesBase.ts';
import type { CChangesContentBase } from '../../../common/history/changes/CChangesContentBase.ts';
import { partsBetween } from '../../annotations/textPlaces.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { CTable } from '../../table/CTable.ts';
import type { CTableRow } from '../../table/CTableRow.ts';
import type { CTableCell } from '../../table/cell/CTableCell.ts';
import type { CComplexField } from '../CComplexField.ts';
import { placeOfChar } from '../fieldUpdate.ts';
import type { ParaFieldChar } from '../ParaFieldChar.ts';
import { TableNumbers } from './tableNumbers.ts';

/**
 * A cell such as B3, or both ends of a block, of columns or of rows. Functions look like that, too, and bookmarks stand before
 * cells of other tables.
 */
export const cellsInCode =
  /(?<![\p{L}\d_]|[\p{L}\d_] +|: *)(?:[A-Z]{1,2}(?:0|[1-9]\d*)(?: *: *[A-Z]{1,2}(?:0|[1-9]\d*))?|[A-Z]{1,2} *: *[A-Z]{1,2}|\d+ *: *\d+)(?![\p{L}\d_(])/giu;

/** The code as it stands in the text: fields learn of changes by the next layout only. Older forms have it in their settings. */
export function codeOf(field: CComplexField): string {
  const ofForm = field.calculationOfForm();
  if (ofForm !== null) return ofForm;
  const start = placeOfChar(field.BeginChar, true);
  const end = placeOfChar(field.SeparateChar ?? field.EndChar, false);
  const parts = start && end ? partsBetween(start, end).flatMap((found) => found.parts) : [];
  const letters = parts
    .filter(({ run }) => run.GetReviewType() !== reviewtype_Remove)
    .flatMap(({ run, from, to }) => run.Content.slice(from, to));
  if (letters.some((letter) => letter.IsFieldChar())) return field.codeInBraces();
  return letters.map((letter) => String.fromCodePoint(letter.GetCodePoint())).join('');
}

/** The formula in a code, and how its number is written. */
export function partsOf(code: string): readonly [formula: string, look: string] {
  const [, formula = '', look = ''] = /^([^\\]*)(.*)$/s.exec(code)!;
  return [formula, look];
}

/** Codes say the same however their letters and blanks are written. */
const plain = (code: string): string => code.replace(/\s/g, '').toUpperCase();

/** The cells that formulas have named, block by block: those that are gone may come back by undo. */
const formerBlocks = new WeakMap<object, readonly (readonly CTableCell[])[]>();

/** The cells of rows that were cut, and those that have come back in their place; for who rejects that, the other way round, too. */
const returned = new WeakMap<CTableCell, CTableCell>();

const isMarkedRemoved = (row: CTableRow): boolean => row.GetReviewType() === reviewtype_Remove;

/** Rows that were cut are in the text again as others, unless somebody has undone that, or has pasted them before. */
export function returnCells(former: readonly CTableRow[], rows: readonly CTableRow[]): void {
  const isThere = (row: CTableRow | null | undefined): boolean =>
    !!row && row.Table.Content[row.Index] === row && !isMarkedRemoved(row);
  if (former.some((row) => isThere(row) || isThere(returned.get(row.Content[0]!)?.Row))) return;
  for (const [at, { Content }] of former.entries())
    for (const [index, cell] of Content.entries()) {
      const next = rows[at]?.Content[index];
      if (next) returned.set(cell, next).set(next, cell);
    }
}

/** Finds what has come back of a block since now. Of a list, it belongs to that only beside or among the others. */
function watchReturn(
  block: readonly CTableCell[],
  isList: boolean,
  numbers: TableNumbers,
): (added: readonly CTableRow[]) => CTableCell[] {
  const known = block.map((cell) => returned.get(cell));
  return (added) => {
    const back = block.flatMap((cell, at) => {
      const next = returned.get(cell);
      const isGone = !numbers.has(cell) || isMarkedRemoved(cell.Row!) || cell.Content.IsEmpty();
      return next && isGone && numbers.has(next) && (next !== known[at] || added.includes(next.Row!)) ? next : [];
    });
    if (!isList || !back.length) return back;
    const places = [...block.filter((cell) => numbers.has(cell)), ...back].map(({ Row }) => Row!.Index);
    const rows = new Set([...places, ...added.map(({ Index }) => Index)]);
    for (let row = Math.min(...places); row < Math.max(...places); row++) if (!rows.has(row)) return [];
    return back;
  };
}

/** Whether a cell holds a total of a list, as a copy of the one below does: that is no entry of it. */
function isTotalOf(cell: CTableCell, list: readonly CTableCell[]): boolean {
  return formulasIn(cell.Content.GetAllParagraphs({ All: true })).some((field) => {
    const numbers = new TableNumbers(field.GetBeginChar()?.GetParagraph()?.Parent ?? null, '.');
    return Array.from(partsOf(codeOf(field))[0].matchAll(cellsInCode)).some(([names]) => {
      const named = new Set(names.includes(':') ? numbers.blockNamed(names) : []);
      return list.every((one) => named.has(one));
    });
  });
}

/** Those of a former block that are gone, unless somebody has made the formula name other cells since. */
function goneFrom(former: readonly CTableCell[], named: readonly CTableCell[], numbers: TableNumbers): CTableCell[] {
  const gone = new Set(former.filter((cell) => !numbers.has(cell)));
  if (!gone.size) return [];
  const now = new Set(named);
  const isSame = gone.size < former.length ? former.every((cell) => gone.has(cell) || now.has(cell)) : !now.size;
  return isSame ? [...gone] : [];
}

export function formulasIn(paragraphs: readonly Paragraph[]): CComplexField[] {
  for (const paragraph of paragraphs) paragraph.readNewFields();
  const fields = new Set(paragraphs.flatMap((paragraph) => paragraph.GetAllFields()));
  return [...fields].filter((field) => field.CheckType(fieldtype_FORMULA));
}

interface HeldFormula {
  readonly code: string;
  /** Has it name the same cells again, wherever these have come to, and those of new rows that its list has got. */
  follow(added?: readonly CTableRow[]): void;
}
type HeldFormulas = Map<CComplexField, HeldFormula>;

/** Notes which cells the formulas in some paragraphs name. */
function holdIn(paragraphs: readonly Paragraph[]): HeldFormulas {
  const held: HeldFormulas = new Map();
  for (const field of formulasIn(paragraphs)) {
    const numbers = new TableNumbers(field.GetBeginChar()?.GetParagraph()?.Parent ?? null, '.');
    const code = codeOf(field);
    const [formula, rest] = partsOf(code);
    const former = formerBlocks.get(field.BeginChar!) ?? [];
    const isHere = numbers.isInTable();
    const separator = field.LogicDocument?.GetListSeparator?.() ?? ',';
    const blocks = Array.from(formula.matchAll(cellsInCode), ([names], at) => {
      const known = former[at] ?? [];
      const named = numbers.blockNamed(names);
      // Of one that is away with its row, the names are those of then.
      const cells = isHere ? [...named, ...goneFrom(known, named, numbers)] : known;
      const isList = isHere && numbers.isListAbove(named, names);
      const isRange = names.includes(':');
      const findBack = watchReturn(cells, isRange, numbers);
      const findName = (added: readonly CTableRow[] = []): string => {
        const next = isList ? numbers.nextInList(named, added).filter((cell) => !isTotalOf(cell, named)) : [];
        const back = findBack(added);
        const left = back.length && !isRange ? back : [...cells, ...next, ...back];
        return numbers.nameOfBlock(left, names, separator);
      };
      return { cells, findName, before: isHere || !cells.length ? findName() : '' };
    });
    formerBlocks.set(
      field.BeginChar!,
      blocks.map(({ cells }) => cells),
    );
    if (!blocks.length) continue;
    const follow = (added?: readonly CTableRow[]): void => {
      if (!field.isInText()) return;
      let at = 0;
      const next = formula.replace(cellsInCode, (names) => {
        const { findName, before } = blocks[at++]!;
        const name = findName(added);
        return name === before ? names : name;
      });
      if (plain(next + rest) !== plain(codeOf(field))) field.renameInCode(next + rest);
    };
    held.set(field, { code, follow });
  }
  return held;
}

/**
 * Formulas in a table go on naming the same cells while rows and columns come and go. A total counts new rows between its list and
 * itself, too.
 */
export function keepNamesIn<Result>(table: CTable, change: () => Result): Result {
  const held = holdIn(table.GetAllParagraphs({ All: true }));
  const known = new Set(table.Content.filter((row) => !isMarkedRemoved(row)));
  const result = change();
  const added = table.Content.filter((row) => !known.has(row) && !isMarkedRemoved(row));
  // Whoever rejects another code gets the former one, with its own names.
  for (const [field, { code, follow }] of held) if (codeOf(field) === code) follow(added);
  return result;
}

/** The lines with codes that changes have written, or have taken away. */
export const codedIn = (changes: readonly CChangesBase[]): Paragraph[] =>
  changes.flatMap((change) => {
    const [item] = (change as { readonly Items?: readonly CRunElementBase[] }).Items ?? [];
    const isCode = item?.Type === para_InstrText || (item?.IsFieldChar?.() && (item as ParaFieldChar).GetFFData());
    return (change.IsContentChange() && isCode && (change.Class as ParaRun).Paragraph) || [];
  });

/** Whether rows or cells of tables come or go. */
const isOfCells = (change: CChangesBase): boolean =>
  change.IsContentChange() && ('TableGrid' in change.Class || 'CellsInfo' in change.Class);

/** The lines in the tables of which changes have moved cells, and in those cells themselves. */
function linesAround(changes: readonly CChangesBase[]): Paragraph[] {
  const tables = new Set<CTable>();
  const cells = new Set<CTableCell>();
  for (const change of changes.filter(isOfCells)) {
    const { Class: moved, Items: items } = change as unknown as CChangesContentBase<
      CTable | CTableRow,
      CTableRow | CTableCell
    >;
    tables.add('TableGrid' in moved ? moved : moved.Table);
    for (const item of items) for (const cell of 'CellsInfo' in item ? item.Content : [item]) cells.add(cell);
  }
  return [...tables, ...Array.from(cells, ({ Content }) => Content)].flatMap((one) =>
    one.GetAllParagraphs({ All: true }),
  );
}

/** Among several people, codes with fields in them stay as they are: others may change these. */
function holdAmongOthers(lines: readonly Paragraph[]): HeldFormulas {
  const held = holdIn([...new Set(lines)]);
  for (const field of held.keys()) if (field.InstructionCF.length) held.delete(field);
  return held;
}

/**
 * Formulas name the same cells though others change the rows of their table at the same time. Takes the own changes; then those
 * of others, while these stand alone; and at last has each formula name the cells that it names for whoever has written it.
 * Where both have, it is that of the others if the own change of rows has written it anew.
 */
export function holdFormulas(own: readonly CChangesBase[]): (foreign: readonly CChangesBase[]) => () => void {
  const held = holdAmongOthers(codedIn(own));
  const isOwnOfCells = own.some(isOfCells);
  return (foreign) => {
    if (isOwnOfCells) for (const [field, formula] of holdAmongOthers(codedIn(foreign))) held.set(field, formula);
    // What people write into the same code stays side by side.
    else if (!foreign.some(isOfCells)) held.clear();
    return () => {
      for (const { follow } of held.values()) follow();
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
  const lines = step.some(isOfCells)
    ? linesAround(step)
    : codedIn([...mended, ...(others.some(isOfCells) ? others : [])]);
  const held = holdAmongOthers(lines);
  return () => {
    for (const { follow } of held.values()) follow();
  };
}
