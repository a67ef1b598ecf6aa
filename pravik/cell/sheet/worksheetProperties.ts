/*
 * Changes the sheet's name, tab colour, visibility, view flags, scroll position and frozen panes,
 * and records these changes for undo. The setters share one path: read the old value, return early
 * if the new one is the same, store it, hand before and after to `addHistory`, then notify through
 * the workbook's handlers where something outside must react. Some of them open a history point
 * themselves, while `setFrozen` and `setTopLeftCell` leave that to the caller. During undo and
 * redo the setters run again, and `isReplaying` holds back part of the events. Merges and
 * hyperlinks are recorded through the same `addHistory`.
 */
import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CellBase } from '../base/CellBase.ts';
import { g_nSheetNameMaxLength, gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { type PlaceChange, RenamedSheet } from '../belongings/cellChange.ts';
import { followCells } from '../belongings/followers.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { UndoRedoData_FromTo } from '../history/UndoRedoData.ts';
import { g_oUndoRedoWorksheet } from '../history/undoRedoClasses.ts';
import type { Color } from '../styles/colors.ts';
import type { Hyperlink } from './links/Hyperlink.ts';
import type { RangeDataElement } from './ranges/RangeDataManager.ts';
import { kwe_CPane } from './SheetViewSettings.ts';
import type { Worksheet } from './Worksheet.ts';

type ViewFlag = 'showGridLines' | 'showRowColHeaders' | 'showZeros' | 'showFormulas' | 'rightToLeft';

/** What an unset flag of a view means. */
const usualFlags: Readonly<Record<ViewFlag, boolean>> = {
  showGridLines: true,
  showRowColHeaders: true,
  showZeros: true,
  showFormulas: false,
  rightToLeft: false,
};

/**
 * Made anew at each call, because ranges can be changed in place, as `followFrozen` relies on.
 */
const wholeSheet = (): Range => new Range(0, 0, gc_nMaxCol0, gc_nMaxRow0);

export const worksheetProperties = methodsOf<Worksheet>()({
  /** Records a change of the sheet. */
  addHistory(type: number, before: unknown, after: unknown, range: Range | null = null): void {
    const data = new UndoRedoData_FromTo(before, after);
    sheetHistory().Add(g_oUndoRedoWorksheet, type, this.getId(), range, data);
  },

  // True while undo or redo runs. Setters ask it before raising some events; `addHistory` does not
  // look at it.
  isReplaying(): boolean {
    return this.workbook.bUndoChanges || this.workbook.bRedoChanges;
  },

  // A name that is too long is refused with a console error and no exception, so a caller can't
  // tell this from success.
  setName(name: string): void {
    if (name.length > g_nSheetNameMaxLength) {
      console.error(new Error('The sheet name must be less than 31 characters.'));
      return;
    }
    const { workbook, sName } = this;
    if (name === sName) return;
    const graph = workbook.dependencyFormulas;
    sheetHistory().Create_NewPoint();
    // Prepared while the sheet still has its old name; `changeSheet` finishes the work once
    // `sName` holds the new one. Keep the assignment between the two.
    const prepared = graph.prepareChangeSheet(this.getId(), { rename: { from: sName, to: name } });
    this.sName = name;
    sheetHistory().RecordAsOne(items.historyitem_Worksheet_Rename, () => {
      graph.changeSheet(prepared);
      this.addHistory(items.historyitem_Worksheet_Rename, sName, name);
      followCells(workbook, new RenamedSheet(sName, name));
    });
    graph.calcTree();
    if (!this.isReplaying()) workbook.handlers?.trigger('updateCellWatches');
    workbook.handlers?.trigger('changeDocument', 'sheetRename', this.getIndex(), name, this.getId());
  },

  setTabColor(color: Color | null): void {
    // A missing colour gives undefined on both sides, so clearing a tab that has none ends here
    // without a history point.
    if (this.sheetPr?.TabColor?.getHash() === color?.getHash()) return;
    sheetHistory().Create_NewPoint();
    const sheetPr = this.getSheetPr();
    this.addHistory(items.historyitem_Worksheet_SetTabColor, sheetPr.TabColor, color);
    sheetPr.TabColor = color;
    if (!this.isReplaying()) this.workbook.handlers?.trigger('kwe_onUpdateTabColor', this.getIndex());
  },

  setHidden(isHidden: boolean): void {
    const { workbook } = this;
    const old = this.getHidden();
    // Set even if `getHidden()` already agrees, and before another sheet is looked for below.
    this.bHidden = isHidden;
    if (old === isHidden) return;
    // Hiding anew makes a sheet plainly hidden; undo and redo leave the stronger state alone.
    if (isHidden && !this.isReplaying()) this.isVeryHidden = false;
    // Must be read before `setActive` below, since undo has to lead back to this sheet.
    const active = workbook.getActiveWs();
    let next: Worksheet | null = null;
    // Hiding the active sheet moves on to a visible one, if there is any. Showing a sheet that
    // isn't active activates it, except when the change comes from a collaborator.
    if (isHidden && active === this) next = workbook.findSheetNoHidden(this.getIndex());
    else if (!isHidden && active !== this && !workbook.bCollaborativeChanges) next = this;
    if (next) {
      workbook.setActive(next.getIndex());
      if (!this.isReplaying()) workbook.handlers?.trigger('undoRedoHideSheet', next.getIndex());
    }
    const history = sheetHistory();
    history.Create_NewPoint();
    this.addHistory(items.historyitem_Worksheet_Hide, old, isHidden);
    if (!next || next === active || !active) return;
    // If sheet 0 is active and hiding it activates sheet 1, undo returns to sheet 0 and redo goes
    // to sheet 1.
    history.SetSheetUndo(active.getId());
    history.SetSheetRedo(next.getId());
  },

  /** Changes how the sheet is shown. */
  setViewFlag(name: ViewFlag, value: boolean, type: number, isWhole = false, addToHistory = true): void {
    const view = this.getSheetView();
    // An unset flag counts as its usual value: with `showZeros` unset, setting true changes
    // nothing, while setting false stores false. Setting true after that stores null again.
    const old = view[name] ?? usualFlags[name];
    if (old === value) return;
    const { workbook } = this;
    // Files don't say what is usual.
    view[name] = value === usualFlags[name] ? null : value;
    if (addToHistory) {
      sheetHistory().Create_NewPoint();
      // History gets the plain booleans, not the null that may be stored.
      this.addHistory(type, old, value, isWhole ? wholeSheet() : null);
    }
    workbook.handlers?.trigger('changeSheetViewSettings', this.getId(), type);
    // Flags for the whole sheet raise their event during undo and redo too and are quiet only for
    // collaborators' changes; the others are quiet during undo and redo.
    const isQuiet = isWhole ? workbook.bCollaborativeChanges : this.isReplaying();
    if (isQuiet) return;
    const event = name === 'showFormulas' ? 'kwe_onUpdateFormulasViewSettings' : 'kwe_onUpdateSheetViewSettings';
    workbook.handlers?.trigger(event);
  },

  setDisplayGridlines(value: boolean): void {
    this.setViewFlag('showGridLines', value, items.historyitem_Worksheet_SetDisplayGridlines);
  },

  setDisplayHeadings(value: boolean): void {
    this.setViewFlag('showRowColHeaders', value, items.historyitem_Worksheet_SetDisplayHeadings);
  },

  setShowZeros(value: boolean): void {
    this.setViewFlag('showZeros', value, items.historyitem_Worksheet_SetShowZeros);
  },

  setShowFormulas(value: boolean): void {
    this.setViewFlag('showFormulas', value, items.historyitem_Worksheet_SetShowFormulas, true);
  },

  setRightToLeft(value: boolean, addToHistory = true): void {
    this.setViewFlag('rightToLeft', value, items.historyitem_Worksheet_SetRightToLeft, true, addToHistory);
  },

  /** The cell from which on a view shows these; null where it shows the sheet from its first one, or has frozen panes. */
  generateTopLeftCellFromRange(range: Range | null): CellBase | null {
    const { row, col } = this.getFrozen();
    if (!range || (range.r1 === 0 && range.c1 === 0) || (row > 0 && col > 0)) return null;
    // A frozen direction starts at 0. With two frozen rows, no frozen columns and a range from row
    // 10, column 3, the result is row 0, column 3.
    return new CellBase(row > 0 ? 0 : range.r1, col > 0 ? 0 : range.c1);
  },
  setTopLeftCell(val: CellBase | null, addToHistory = false): void {
    const view = this.getSheetView();
    const old = view.topLeftCell;
    // The first test covers null on both sides, the second equal cells that are different objects.
    // Null in place of a cell passes both and clears it.
    if (old === val || (old && val?.isEqual(old))) return;
    view.topLeftCell = val;
    if (addToHistory) this.addHistory(items.historyitem_Worksheet_SetTopLeftCell, old, val);
  },

  /** Shows the sheet plainly, or its pages: a member of `SheetViewKind`. Answers whether that is new. */
  setSheetViewType(val: number, addToHistory = true): boolean {
    const view = this.getSheetView();
    const old = view.view;
    if (old === val) return false;
    view.view = val;
    if (addToHistory) {
      sheetHistory().Create_NewPoint();
      this.addHistory(items.historyitem_Worksheet_SetSheetViewType, old, val);
    }
    // Sent during undo and redo as well, unlike the events of most view flags.
    this.workbook.handlers?.trigger('kwe_updateSheetViewType', this.getIndex());
    return true;
  },

  /** How many rows and columns stand still while the others scroll. */
  getFrozen(): { row: number; col: number } {
    // The zero-based index of the first scrolling row equals the number of frozen ones: index 2
    // means rows 0 and 1 stand still.
    const cell = this.getSheetView().pane?.topLeftFrozenCell;
    return { row: cell?.getRow0() ?? 0, col: cell?.getCol0() ?? 0 };
  },

  freezePanes(row: number, col: number): void {
    const before = this.getFrozen();
    // The point is opened only for a real change, so that no empty step is left to undo.
    if (before.row !== row || before.col !== col) sheetHistory().Create_NewPoint();
    this.setFrozen(row, col);
  },

  // Opens no history point, so `followFrozen` can use it as part of a larger change. Zero for both
  // removes the pane.
  setFrozen(row: number, col: number): void {
    const before = this.getFrozen();
    if (before.row === row && before.col === col) return;
    const view = this.getSheetView();
    view.pane = row > 0 || col > 0 ? kwe_CPane.frozenAt(row, col) : null;
    // The scroll position is dropped with the old pane, and the record below holds only the row
    // and column counts.
    view.topLeftCell = null;
    this.addHistory(items.historyitem_Worksheet_FreezePanes, before, { row, col });
  },

  /** Rows and columns that come among those that stand still do so, too; those that go leave the others there. */
  followFrozen(change: PlaceChange): void {
    const { row, col } = this.getFrozen();
    if (!row && !col) return;
    const [rows, cols] = [new Range(0, 0, gc_nMaxCol0, row - 1), new Range(0, 0, col - 1, gc_nMaxRow0)];
    // `move` changes the range in place and answers false if nothing of it is left. With 3 frozen
    // rows the range is 0 to 2; if it grows to 0 to 4, 5 rows are frozen. A count of 0 would give
    // a range ending at -1, so it is never moved.
    this.setFrozen(row && change.move(rows) ? rows.r2 + 1 : 0, col && change.move(cols) ? cols.c2 + 1 : 0);
  },

  /** Whether the cells are protected against changes. */
  getSheetProtection(): boolean {
    return this.sheetProtection?.sheet === true;
  },
});

/**
 * Copied, so that moving the element's box later doesn't alter what was recorded.
 */
const boxOf = (element: RangeDataElement<unknown> | null): Range | null => element?.bbox.clone() ?? null;

/**
 * Null `before` means a new merge, null `after` a removed one. At least one must be given, or
 * reading the box throws.
 */
export function recordMergeChange(
  ws: Worksheet,
  before: RangeDataElement<null> | null,
  after: RangeDataElement<null> | null,
): void {
  const range = after?.bbox ?? before!.bbox;
  ws.addHistory(items.historyitem_Worksheet_ChangeMerge, boxOf(before), boxOf(after), range);
}

export function recordHyperlinkChange(
  ws: Worksheet,
  before: RangeDataElement<Hyperlink> | null,
  after: RangeDataElement<Hyperlink> | null,
): void {
  // Only the box is copied here; the `Hyperlink` is passed on as the same object.
  const stateOf = (element: RangeDataElement<Hyperlink> | null) =>
    element && { bbox: element.bbox.clone(), data: element.data };
  const range = after?.bbox ?? before!.bbox;
  ws.addHistory(items.historyitem_Worksheet_ChangeHyperlink, stateOf(before), stateOf(after), range);
}
