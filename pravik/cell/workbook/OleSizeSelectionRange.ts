import { c_oSerWorkbookTypes as T } from '../../common/base/codes/binary/spreadsheetWorkbook.ts';
import { historyitem_OleSizeSelectionSetRange } from '../../common/base/codes/historyItems.ts';
import { historyitem_type_OleSizeSelection } from '../../common/base/codes/objectTypes.ts';
import { editor, g_oIdCounter, g_oTableId } from '../../common/base/globals.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { long } from '../../common/base/records/kinds.ts';
import { formatRecord } from '../../common/format/base/formatRecord.ts';
import { CChangesDrawingsObjectNoId, drawingProperty } from '../../common/history/changes/drawings/propertyChanges.ts';
import { Range } from '../base/Range.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';
import { readText, writeText } from '../belongings/itemBytes.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { SelectionRange } from '../sheet/ranges/SelectionRange.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from './Workbook.ts';

// A workbook that stands in another document shows some of its cells there. Their range is kept as the file has it.

/** The cells that the document around shows; null where the file doesn't say. */
export function oleSizeOf(workbook: Workbook): Range | null {
  const kept = keptOf(workbook).find(({ item }) => item === T.OleSize);
  return (kept && g_oRangeCache.getRangesFromSqRef(readText(kept.bytes))[0]?.clone()) ?? null;
}
function setOleSize(workbook: Workbook, range: Range): void {
  const others = keptOf(workbook).filter(({ item }) => item !== T.OleSize);
  workbook.kept = [...others, { item: T.OleSize, bytes: writeText(range.getName()) }];
}

/** A range as changes carry it. */
class ChosenRange extends formatRecord({ c1: long, r1: long, c2: long, r2: long }) {
  static of({ c1, r1, c2, r2 }: Range): ChosenRange {
    return Object.assign(new ChosenRange(), { c1, r1, c2, r2 });
  }
}

drawingProperty(
  historyitem_OleSizeSelectionSetRange,
  CChangesDrawingsObjectNoId,
  (selection: OleSizeSelectionRange, value) => {
    const { c1 = 0, r1 = 0, c2 = 0, r2 = 0 } = value as ChosenRange;
    selection.take(new Range(c1, r1, c2, r2));
  },
  () => ChosenRange,
);

/** The choice of these cells: all that somebody tries out on the way is one step to undo. */
export class OleSizeSelectionRange extends SelectionRange {
  readonly Id = g_oIdCounter.Get_NewId();
  readonly classType = historyitem_type_OleSizeSelection;
  readonly api = editor;
  init = false;
  localHistory: Range[] = [];
  currentHistoryIndex = -1;

  constructor(worksheet: Worksheet, range: Range | null = null) {
    super(worksheet);
    if (range) this.assign2(range);
    g_oTableId.Add(this, this.Id);
  }
  Get_Id(): string {
    return this.Id;
  }

  take(range: Range): void {
    this.assign2(range);
    setOleSize(this.worksheet!.workbook, range);
  }

  getFirstFromLocalHistory(): Range | null {
    return this.localHistory[0] ?? null;
  }
  getLastFromLocalHistory(): Range | null {
    return this.localHistory[this.currentHistoryIndex] ?? null;
  }
  resetHistory(): void {
    this.localHistory = [];
    this.currentHistoryIndex = -1;
  }
  /** Remembers the range of now. The first one is there again even where it is the same. */
  addPointToLocalHistory(isFirst = false): void {
    const range = this.getLast().clone();
    if (!isFirst && this.getLastFromLocalHistory()?.isEqual(range)) return;
    this.localHistory.length = this.currentHistoryIndex + 1;
    this.currentHistoryIndex = this.localHistory.push(range) - 1;
  }

  addToGlobalHistory(): void {
    const [before, after] = [this.getFirstFromLocalHistory(), this.getLastFromLocalHistory()];
    if (!before || !after) return;
    this.resetHistory();
    this.addPointToLocalHistory(true);
    const history = sheetHistory();
    history.Create_NewPoint();
    const [from, to] = [ChosenRange.of(before), ChosenRange.of(after)];
    history.Add(new CChangesDrawingsObjectNoId(this, historyitem_OleSizeSelectionSetRange, from, to));
    this.take(after);
  }
}
