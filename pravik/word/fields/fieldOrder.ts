import {
  fieldtype_FORMULA,
  fieldtype_PAGEREF,
  fieldtype_REF,
  fieldtype_TOC,
} from '../../common/base/codes/fieldTypes.ts';
import type { CTable } from '../table/CTable.ts';
import type { CTableCell } from '../table/cell/CTableCell.ts';
import type { CComplexField } from './CComplexField.ts';
import { CFieldInstructionFORMULA } from './instructions/CFieldInstructionFORMULA.ts';
import { FieldInstructionREF } from './instructions/referenceInstructions.ts';

/**
 * Fields that repeat what others say come after those, wherever they stand: references after the numbers of captions,
 * tables after both. And tables move the pages that references to pages name.
 */
const repeating = [fieldtype_REF, fieldtype_TOC, fieldtype_PAGEREF];
const names = /[\p{L}_][\p{L}\p{M}\d_]*/gu;

interface Plan {
  /** After which of the repeating ones it comes. */
  turn: number;
  /** What it reads. */
  readonly sources: readonly CComplexField[];
}

class FieldOrder {
  private readonly plans = new Map<CComplexField, Plan>();
  private readonly inTables = new Map<CTable, readonly CComplexField[]>();

  /** A field that leads back to itself comes when its turn is. */
  planOf(field: CComplexField): Plan {
    const known = this.plans.get(field);
    if (known) return known;
    const type = field.GetInstruction()?.GetType() ?? -1;
    const plan = { turn: repeating.indexOf(type), sources: [...field.InstructionCF, ...this.sourcesOf(field)] };
    this.plans.set(field, plan);
    for (const source of plan.sources) plan.turn = Math.max(plan.turn, this.planOf(source).turn);
    return plan;
  }

  private sourcesOf(field: CComplexField): readonly CComplexField[] {
    const instruction = field.GetInstruction();
    if (instruction instanceof FieldInstructionREF)
      return instruction.repeatsText() ? [...field.fieldsInBookmark(instruction.GetBookmarkName())] : [];
    if (!(instruction instanceof CFieldInstructionFORMULA)) return [];
    const named = (instruction.Formula.match(names) ?? []).flatMap((name) => [...field.fieldsInBookmark(name)]);
    return [...named, ...this.numbersBeside(field)];
  }

  /** Formulas of a table go by their places, after whatever else gives it numbers. */
  private numbersBeside(field: CComplexField): readonly CComplexField[] {
    const content = field.BeginChar?.GetParagraph()?.Parent;
    const cell = content?.IsTableCellContent() ? (content.GetParent?.() as CTableCell | null) : null;
    const table = cell?.GetTable();
    if (!table) return [];
    let fields = this.inTables.get(table);
    if (!fields) {
      const all = table.GetAllParagraphs({ All: true }, []).flatMap((paragraph) => paragraph.GetAllFields(false));
      fields = [...new Set(all)].filter((one) => !one.CheckType(fieldtype_FORMULA));
      this.inTables.set(table, fields);
    }
    return fields;
  }
}

/**
 * The fields, each once and with those in their codes, in the order in which one update is enough for all. Each has what it
 * reads beside it.
 */
export function withSources(fields: readonly CComplexField[]): Map<CComplexField, readonly CComplexField[]> {
  const withInner = (field: CComplexField): CComplexField[] => [...field.InstructionCF.flatMap(withInner), field];
  const waiting = new Set(fields.flatMap(withInner));
  const order = new FieldOrder();
  const ordered = new Map<CComplexField, readonly CComplexField[]>();
  const add = (field: CComplexField): void => {
    if (!waiting.delete(field)) return;
    const { sources } = order.planOf(field);
    for (const source of sources) add(source);
    ordered.set(field, sources);
  };
  for (const field of [...waiting].sort((one, two) => order.planOf(one).turn - order.planOf(two).turn)) add(field);
  return ordered;
}

export const inOrderOfUpdate = (fields: readonly CComplexField[]): CComplexField[] => [...withSources(fields).keys()];
