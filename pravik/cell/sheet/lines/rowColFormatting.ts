import {
  historyitem_RowCol_SetCellStyle,
  historyitem_RowCol_SetFont,
} from '../../../common/base/codes/spreadsheetHistoryItems.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { sheetHistory } from '../../history/SpreadsheetHistory.ts';
import type { CCellStyle } from '../../styles/CCellStyles.ts';
import type { CellXfs } from '../../styles/CellXfs.ts';
import type { Font } from '../../styles/Font.ts';
import { Num } from '../../styles/Num.ts';
import type { FormatChange, Formatted } from '../../styles/StyleManager.ts';
import {
  type FormatSetterMethods,
  formatSetterList,
  isSameFont,
  isSameLook,
  putCellStyle,
  type RowColFormatSetter,
} from '../cells/formatSetters.ts';
import type { Worksheet } from '../Worksheet.ts';

/** What this file asks of a row or column. */
interface RowOrCol extends Formatted, FormatSetterMethods<RowColFormatSetter> {
  readonly ws: Worksheet;
  /** What it looks like without a format of its own. */
  readonly usualXfs: CellXfs | null;
  addHistory(type: number, before: unknown, after: unknown, undoRedoClass?: undefined, oldStyle?: CellXfs | null): void;
  setFont(font: Font | null): void;
  setNumFormat(code: string): void;
  setStyle(xfs: CellXfs | null): void;
}
type AnySetter = (item: Formatted, value: unknown) => FormatChange;

/** Lets a change start from what the row or column looks like. Answers the format that it had of its own. */
function begin(item: RowOrCol): CellXfs | null {
  const { xfs, usualXfs } = item;
  if (!xfs && usualXfs) item.setStyleInternal(usualXfs);
  return xfs;
}

const copyOf = (value: unknown): unknown => (value as { clone(): unknown } | null)?.clone() ?? null;

const setters = Object.fromEntries(
  formatSetterList
    .filter(([, { rowCol }]) => rowCol !== undefined)
    .map(([name, info]) => [
      name,
      function (this: RowOrCol, value: unknown): void {
        const { rowCol, isCopied } = info;
        const xfs = begin(this);
        const { oldVal, newVal } = (this.ws.workbook.oStyleManager[name] as AnySetter)(this, value);
        const isSame = isSameLook(info, oldVal, newVal, () => !this.ws.sheetMergedStyles.hasAny);
        // What says nothing new makes no other format, of which nobody would hear.
        if (isSame) this.setStyleInternal(xfs);
        if (!sheetHistory().Is_On() || isSame) return;
        if (isCopied) this.addHistory(rowCol!, copyOf(oldVal), copyOf(newVal), undefined, xfs);
        else this.addHistory(rowCol!, oldVal, newVal, undefined, xfs);
      },
    ]),
) as FormatSetterMethods<RowColFormatSetter>;

const others = methodsOf<RowOrCol>()({
  /** Gives all of it another look. On a protected sheet, people may fill in the same cells as before. */
  setLook(xfs: CellXfs | null): void {
    const { ws, usualXfs } = this;
    const { oStyleManager } = ws.workbook;
    this.setStyle(ws.getSheetProtection() ? oStyleManager.openLike(xfs, this.xfs ?? usualXfs) : xfs);
  },

  setNumFormat(code: string): void {
    this.setNum(new Num({ f: code }));
  },

  setFont(font: Font | null): void {
    const xfs = begin(this);
    const { oldVal, newVal } = this.ws.workbook.oStyleManager.setFont(this, font);
    if (isSameFont(oldVal, newVal, () => !this.ws.sheetMergedStyles.hasAny)) this.setStyleInternal(xfs);
    else if (sheetHistory().Is_On())
      this.addHistory(historyitem_RowCol_SetFont, copyOf(oldVal), copyOf(newVal), undefined, xfs);
  },

  setCellStyle(name: string | null): CCellStyle | null {
    const xfs = begin(this);
    return putCellStyle(this, xfs, name, (before) =>
      this.addHistory(historyitem_RowCol_SetCellStyle, before, name, undefined, xfs),
    );
  },
});

/** What rows and columns have in common with cells. */
export const rowColFormatting = { ...setters, ...others };
