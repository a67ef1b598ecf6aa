import type { CChangesBase } from '../../../common/history/changes/CChangesBase.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { CTable } from '../../table/CTable.ts';
import type { CTableRow } from '../../table/CTableRow.ts';
import type { CTableCell } from '../../table/cell/CTableCell.ts';
import type { CComplexField } from '../CComplexField.ts';
import { CFieldInstructionFORMULA } from '../instructions/CFieldInstructionFORMULA.ts';

/** Cells with other texts, tables with other cells, and formulas that say something else. */
type Places = Set<object>;

interface Formula {
  /** What it says, if it comes to that: then it follows what it counts. */
  readonly value: string | null;
  readonly instruction: CFieldInstructionFORMULA;
  readonly cell: CTableCell | null;
}

/** A table within a cell is a part of its text. */
function addCellsAround(changed: object, places: Places): void {
  if (!('GetDocumentPositionFromObject' in changed)) return;
  const around = (changed as Paragraph).GetDocumentPositionFromObject().map(({ Class }) => Class as object);
  for (const one of [...around, changed]) {
    const { Parent: owner } = one as { readonly Parent?: Partial<CTableCell> | null };
    if (owner?.IsCell?.()) places.add(owner);
  }
}

/** The table that has got other cells, or other places for them. */
function tableChangedBy(changed: object): CTable | null {
  if ('TableGrid' in changed) return changed as CTable;
  if ('CellsInfo' in changed) return (changed as CTableRow).Table;
  return 'IsCell' in changed ? (changed as CTableCell).GetTable() : null;
}

function placesOf(changes: readonly CChangesBase[]): Places {
  const places: Places = new Set();
  for (const changed of new Set(changes.map(({ Class }) => Class as object))) {
    const table = tableChangedBy(changed);
    if (table) places.add(table);
    addCellsAround(table ?? changed, places);
  }
  return places;
}

/** Programs fill up their numbers with blanks of different kinds. */
const plain = (value: string): string => value.replace(/\s/g, '');

/** Whether a formula counts one of these. */
function counts({ instruction: { sources } }: Formula, places: Places): boolean {
  if (sources.hasNames) return true;
  for (const place of places) if (sources.cells.has(place as CTableCell)) return true;
  return false;
}

/** Whether people may have changed what a formula says, or which cells it counts. */
const isWithin = ({ cell }: Formula, places: Places): boolean =>
  cell !== null && (places.has(cell) || places.has(cell.GetTable()!));

/**
 * The formulas of a document. Those that are up to date follow what people change. What another program has worked out in its own
 * way, or somebody has typed over, stays until people ask for it.
 */
export class TableTotals {
  /** Nothing is known of those that nobody has looked at since they came, or since others have changed them. */
  private readonly formulas = new Map<CComplexField, Formula | null>();

  /** Layout has come to a formula. */
  note(field: CComplexField): void {
    if (!this.formulas.has(field)) this.formulas.set(field, null);
  }

  get isEmpty(): boolean {
    return this.formulas.size === 0;
  }

  /** Whether a formula said what it comes to when somebody looked last. */
  wasUpToDate(field: CComplexField): boolean {
    return typeof this.formulas.get(field)?.value === 'string';
  }

  /** Looks which ones are up to date. Once something has changed, nobody can tell any more. */
  readNew(): void {
    for (const [field, known] of this.formulas) if (!known) this.read(field);
  }

  private read(field: CComplexField): Formula | null {
    const result = field.CalculateValue();
    const shown = field.GetFieldValueText();
    const instruction = field.GetInstruction();
    if (!(instruction instanceof CFieldInstructionFORMULA) || !field.isInText()) {
      this.formulas.delete(field);
      return null;
    }
    const owner = field.GetBeginChar()?.GetParagraph()?.Parent;
    const cell = owner?.IsTableCellContent() ? (owner.GetParent?.() as CTableCell) : null;
    const formula = { value: result !== undefined && plain(result) === plain(shown) ? shown : null, instruction, cell };
    this.formulas.set(field, formula);
    return formula;
  }

  /** Undo, or somebody else, has changed formulas along with what they count. */
  forget(changes: readonly CChangesBase[]): void {
    if (this.isEmpty) return;
    const places = placesOf(changes);
    for (const [field, known] of this.formulas)
      if (known && (isWithin(known, places) || counts(known, places))) this.formulas.set(field, null);
  }

  /** Updates formulas that count what was changed, or count each other, where they may follow that. */
  follow(changes: readonly CChangesBase[], mayFollow: (field: CComplexField, wasUpToDate: boolean) => boolean): void {
    const changed = placesOf(changes);
    let places = changed;
    // Each round brings at least one to its end, unless they go round in circles.
    for (let left = this.formulas.size; places.size && left > 0; left--) {
      const next: Places = new Set();
      for (const [field, known] of this.formulas) {
        const isOwn = known !== null && places === changed && isWithin(known, places);
        if (!known || !(isOwn || counts(known, places) || counts(known, next))) continue;
        const before = field.GetFieldValueText();
        const formula = this.read(field);
        if (!formula || formula.value !== null || !mayFollow(field, known.value === before)) continue;
        // One that counts itself would grow each time.
        if (formula.cell && formula.instruction.sources.cells.has(formula.cell)) continue;
        if (!field.Update(false, false)) continue;
        this.formulas.set(field, { ...formula, value: field.GetFieldValueText() });
        next.add(field);
        addCellsAround(field.GetBeginChar()!.GetParagraph()!, next);
      }
      places = next;
    }
  }
}
