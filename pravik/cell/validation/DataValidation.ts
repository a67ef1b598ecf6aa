/*
 * Reads the validations of a sheet from the bytes that the sheet keeps, finds the one for a cell,
 * and writes a changed list back into those bytes. The kept items are the only lasting state:
 * lists are read from them once and remembered for that very object. A change therefore never
 * edits a list or record in place, but makes new kept items, which are read anew when next asked
 * for. Formulas are relative to the corner of a validation's ranges, so they are rewritten when
 * that corner moves.
 */
import {
  EDataValidationErrorStyle,
  EDataValidationOperator,
  EDataValidationType,
  c_oSer_DataValidation as V,
} from '../../common/base/codes/binary/spreadsheetRules.ts';
import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { closeItem, items, properties } from '../../common/base/memory/itemFraming.ts';
import { type KeptItems, keptOf } from '../../common/base/records/keptItems.ts';
import { DocReadResult } from '../../word/binary/DocReadResult.ts';
import { DocSaveParams } from '../../word/binary/DocSaveParams.ts';
import { byte, flag, ItemList, text } from '../../word/binary/ItemList.ts';
import { cornerOf, type Range } from '../base/Range.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import { changeBelongings } from '../belongings/followers.ts';
import { changeItems } from '../belongings/itemBytes.ts';
import { sqRef } from '../binary/sqRef.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

/** What may stand in some cells, and what people hear of it. */
export class CDataValidation {
  /**
   * Their common corner is the cell that the formulas are written for, so changing them alone can
   * change what the formulas mean.
   */
  ranges: Range[] = [];
  type: number = EDataValidationType.None;
  operator: number = EDataValidationOperator.Between;
  /** Formulas, as they apply to the first cell. Lists may be texts: "a,b". */
  formula1: string | null = null;
  /**
   * The other limit, needed where the operator is Between or NotBetween.
   */
  formula2: string | null = null;
  /**
   * Null counts as allowed: an empty entry is refused only where this is false.
   */
  allowBlank: boolean | null = null;
  /** Set where a list has no button. */
  showDropDown: boolean | null = null;
  showInputMessage: boolean | null = null;
  promptTitle: string | null = null;
  prompt: string | null = null;
  /**
   * Unless this is true, entries are not checked at all.
   */
  showErrorMessage: boolean | null = null;
  errorStyle: number = EDataValidationErrorStyle.Stop;
  errorTitle: string | null = null;
  error: string | null = null;

  /** The same for other cells. */
  withRanges(ranges: Range[]): CDataValidation {
    // Formulas are copied as they are. Where the corner differs, startingAt has to be used
    // instead.
    return Object.assign(new CDataValidation(), this, { ranges });
  }
}

/**
 * Serves both reading and writing, so a property missing here would be lost as soon as a sheet's
 * list is written again.
 */
const validationItems = new ItemList<CDataValidation>(properties, [
  byte(V.Type, 'type'),
  byte(V.ErrorStyle, 'errorStyle'),
  byte(V.Operator, 'operator'),
  flag(V.AllowBlank, 'allowBlank'),
  flag(V.ShowDropDown, 'showDropDown'),
  flag(V.ShowInputMessage, 'showInputMessage'),
  flag(V.ShowErrorMessage, 'showErrorMessage'),
  text(V.ErrorTitle, 'errorTitle'),
  text(V.Error, 'error'),
  text(V.PromptTitle, 'promptTitle'),
  text(V.Promt, 'prompt'),
  sqRef(V.SqRef, 'ranges'),
  text(V.Formula1, 'formula1'),
  text(V.Formula2, 'formula2'),
]);

/** The record of a sheet holds its validations as the file has them: it follows cells by itself, and is read when it is new. */
const known = new WeakMap<KeptItems, readonly CDataValidation[]>();

export const validationsOf = (ws: Worksheet): readonly CDataValidation[] => validationsIn(keptOf(ws));
/**
 * The answer is remembered by the identity of the kept items, so these must be replaced, not
 * changed, or the old list would go on being returned. A sheet without a record gets an empty
 * list, which is remembered too.
 */
export function validationsIn(kept: KeptItems): readonly CDataValidation[] {
  let list = known.get(kept);
  if (list) return list;
  const read: CDataValidation[] = [];
  const record = kept.find(({ item }) => item === SheetItem.DataValidations);
  if (record) {
    const stream = new FT_Stream2(record.bytes);
    const input = { stream, result: new DocReadResult() };
    // Two levels of items: the record holds a list among other parts, and the list holds the
    // entries. Other parts are passed over here, but withValidations keeps them.
    items.read(stream, record.bytes.length, (part, length) => {
      if (part !== V.DataValidations) return;
      items.read(stream, length, (entry, size) => {
        if (entry === V.DataValidation) read.push(validationItems.read(input, size, new CDataValidation()));
      });
    });
  }
  list = read;
  known.set(kept, list);
  return list;
}

/**
 * Where ranges overlap, the first validation in the list wins. Note that contains takes the column
 * before the row.
 */
export const validationAt = (ws: Worksheet, row: number, col: number): CDataValidation | null =>
  validationsOf(ws).find((one) => one.ranges.some((range) => range.contains(col, row))) ?? null;

function bytesOf(list: readonly CDataValidation[]): Uint8Array {
  const memory = new CMemory(true);
  memory.Init(256);
  const out = { memory, params: new DocSaveParams() };
  for (const one of list) {
    const place = items.open(memory, V.DataValidation);
    validationItems.write(out, one);
    closeItem(memory, place);
  }
  return memory.GetDataUint8().slice();
}

/** What a sheet keeps with other validations. */
export function withValidations(kept: KeptItems, list: readonly CDataValidation[]): KeptItems {
  const isRecord = ({ item }: KeptItems[number]): boolean => item === SheetItem.DataValidations;
  const others = kept.filter((one) => !isRecord(one));
  // Without validations the whole record goes. If there was none, the very same object is
  // returned, by which setValidations knows that nothing has changed.
  if (list.length === 0) return others.length < kept.length ? others : kept;
  const memory = new CMemory(true);
  memory.Init(256);
  // These bytes are used only for a sheet that had no record. In an existing one, just the list is
  // exchanged and its other parts stay.
  items.bytes(memory, V.DataValidations, bytesOf(list));
  const before = kept.find(isRecord);
  const bytes = before
    ? changeItems(before.bytes, items, (part, value) => (part === V.DataValidations ? bytesOf(list) : value))
    : memory.GetDataUint8().slice();
  const record = { item: SheetItem.DataValidations, bytes };
  // A changed record stays at its position among the items; a new one goes to the end.
  return before ? kept.map((one) => (one === before ? record : one)) : [...kept, record];
}

/** Gives a sheet other validations. */
function setValidations(ws: Worksheet, list: readonly CDataValidation[]): void {
  const kept = withValidations(keptOf(ws), list);
  // The assignment runs inside changeBelongings, not directly, and is left out where the kept
  // items are the same object.
  if (kept !== keptOf(ws)) changeBelongings(ws, () => void (ws.kept = kept));
}

/** Formulas speak of the first row and column: of others in other words. */
export function startingAt(validation: CDataValidation, ranges: Range[]): CDataValidation {
  // With =A1>0 on A1:A10, a move to A4:A10 shifts references by 3 rows and gives =A4>0, so that A4
  // is judged as before. Formulas that are null or empty stay so.
  const [from, to] = [cornerOf(validation.ranges), cornerOf(ranges)];
  const moved = (formula: string | null): string | null =>
    formula && shiftReferences(formula, to.row - from.row, to.col - from.col, true);
  const { formula1, formula2 } = validation;
  return Object.assign(validation.withRanges(ranges), { formula1: moved(formula1), formula2: moved(formula2) });
}

/** Lets some cells have a validation, or none; others keep theirs. */
export function setValidation(ws: Worksheet, cells: readonly Range[], validation: CDataValidation | null): void {
  // Takes the cells away from every validation, one range after another: each piece still left is
  // replaced by what the next range leaves of it. Taking A1:A3 from A1:A10 leaves A4:A10, whose
  // formulas are then rewritten for A4. A validation with no cells left is dropped.
  const others = validationsOf(ws).flatMap((one) => {
    const left = cells.reduce((rest, range) => rest.flatMap((part) => range.difference(part)), one.ranges);
    return left.length ? startingAt(one, left) : [];
  });
  // The new one may stand last, as no other covers its cells any more. Its formulas are taken as
  // they are, so they must already be written for the corner of these cells. The ranges are cloned
  // so that the list doesn't share them with the caller.
  setValidations(ws, validation ? [...others, validation.withRanges(cells.map((range) => range.clone()))] : others);
}
