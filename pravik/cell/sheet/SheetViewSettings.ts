import { c_oKwePaneState, SheetViewKind } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import type { CellBase } from '../base/CellBase.ts';
import { CellAddress } from '../base/CellBase.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';
import type { Color } from '../styles/colors.ts';

/** The panes of a sheet. Only frozen ones are kept apart; a window that was merely split shows as one. */
export class kwe_CPane {
  state: string | null = null;
  /** The first cell that is seen behind those that stand still. */
  topLeftCell: string | null = null;
  xSplit = 0;
  ySplit = 0;
  /** The first cell that scrolls: its column and row are how many stand still. */
  topLeftFrozenCell: CellAddress | null = null;

  static frozenAt(row: number, col: number): kwe_CPane {
    return Object.assign(new kwe_CPane(), {
      state: c_oKwePaneState.Frozen,
      xSplit: col,
      ySplit: row,
      topLeftFrozenCell: new CellAddress(row, col, 0),
    });
  }

  isInit(): boolean {
    return this.topLeftFrozenCell !== null;
  }

  /**
   * Works out the frozen cell from what the file says: how many rows and columns stand still, from the first one on that was seen
   * when somebody froze them. What is before that does so here, too, and isn't lost to people.
   */
  init(first: CellBase | null): void {
    const isFrozen = this.state === c_oKwePaneState.Frozen || this.state === c_oKwePaneState.FrozenSplit;
    const endOf = (count: number, before = 0): number => (count > 0 ? Math.trunc(count) + before : 0);
    if (isFrozen && (this.xSplit > 0 || this.ySplit > 0))
      this.topLeftFrozenCell = new CellAddress(endOf(this.ySplit, first?.row), endOf(this.xSplit, first?.col), 0);
  }

  clone(): kwe_CPane {
    return Object.assign(new kwe_CPane(), this);
  }
}

/** How a sheet is shown. */
export class kwe_CSheetViewSettings {
  showGridLines: boolean | null = null;
  showRowColHeaders: boolean | null = null;
  showZeros: boolean | null = null;
  showFormulas: boolean | null = null;
  rightToLeft: boolean | null = null;
  tabSelected: boolean | null = null;
  zoomScale: number | null = null;
  /** A `SheetViewKind`. */
  view: number = SheetViewKind.normal;
  topLeftCell: CellBase | null = null;
  pane: kwe_CPane | null = null;

  kwe_getShowGridLines(): boolean {
    return this.showGridLines !== false;
  }

  kwe_getShowRowColHeaders(): boolean {
    return this.showRowColHeaders !== false;
  }

  kwe_getShowZeros(): boolean {
    return this.showZeros !== false;
  }

  kwe_getShowFormulas(): boolean {
    return this.showFormulas === true;
  }

  kwe_getRightToLeft(): boolean {
    return this.rightToLeft === true;
  }

  kwe_getIsFreezePane(): boolean {
    return this.pane?.isInit() ?? false;
  }

  clone(): kwe_CSheetViewSettings {
    return Object.assign(new kwe_CSheetViewSettings(), this, { pane: this.pane?.clone() ?? null });
  }
}

/** The properties of a sheet. What a file doesn't say is null. */
export class kwe_CSheetPr {
  CodeName: string | null = null;
  EnableFormatConditionsCalculation: boolean | null = null;
  FilterMode: boolean | null = null;
  Published: boolean | null = null;
  SyncHorizontal: boolean | null = null;
  SyncRef: string | null = null;
  SyncVertical: boolean | null = null;
  TransitionEntry: boolean | null = null;
  TransitionEvaluation: boolean | null = null;
  TabColor: Color | null = null;
  AutoPageBreaks: boolean | null = null;
  FitToPage: boolean | null = null;
  ApplyStyles: boolean | null = null;
  ShowOutlineSymbols: boolean | null = null;
  SummaryBelow: boolean | null = null;
  SummaryRight: boolean | null = null;

  clone(): kwe_CSheetPr {
    return Object.assign(new kwe_CSheetPr(), this);
  }
}

/** A cell by its name; null for other texts. */
export function cellOfName(text: string): CellBase | null {
  const address = g_oRangeCache.getKweRange(text);
  return address ? address.getFirstCell() : null;
}
