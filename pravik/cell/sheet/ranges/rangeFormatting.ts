import { align_Distributed, align_Left, align_Right } from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { sheetHistory } from '../../history/SpreadsheetHistory.ts';
import type { CellXfs } from '../../styles/CellXfs.ts';
import { g_oDefaultFormat } from '../../styles/defaultFormat.ts';
import type { Font } from '../../styles/Font.ts';
import type { Cell } from '../cells/Cell.ts';
import { type FormatSetter, type FormatSetterMethods, formatSetterList } from '../cells/formatSetters.ts';
import type { Col } from '../lines/Col.ts';
import type { Row } from '../lines/Row.ts';
import type { WorksheetRange } from './WorksheetRange.ts';

/** Texts in the middle have no side to stand away from. */
const indentedSides: readonly (number | null)[] = [align_Left, align_Right, align_Distributed];
const mostIndent = 250;

type Item = Row | Col | Cell;
type Setters = Record<FormatSetter, (value: unknown) => void>;

/** Those of a range do more than to set the same in every cell. */
type OwnSetter = 'setBorder' | 'setIndent';
const ownSetters: readonly string[] = ['setBorder', 'setIndent'] satisfies OwnSetter[];

/** The setters of cells for a whole range, as one step of the history. */
const setters = Object.fromEntries(
  formatSetterList
    .filter(([name]) => !ownSetters.includes(name))
    .map(([name, { rowCol }]) => [
      name,
      function (this: WorksheetRange, value: unknown): void {
        this.changeFormat((item) => (item as unknown as Setters)[name](value), rowCol !== undefined);
      },
    ]),
) as FormatSetterMethods<Exclude<FormatSetter, OwnSetter>>;

const others = methodsOf<WorksheetRange>()({
  /** Makes several changes one step of the history. Formulas are worked out when all are done. */
  changeAsOne(change: () => void): void {
    const history = sheetHistory();
    const { dependencyFormulas: graph } = this.worksheet.workbook;
    history.Create_NewPoint();
    history.StartTransaction();
    graph.lockRecal();
    try {
      change();
    } finally {
      graph.unlockRecal();
      graph.calcTree();
      history.EndTransaction();
    }
  },

  /** Changes the format of whatever the range consists of. */
  changeFormat(set: (item: Item) => void, hasRowsAndCols = true): void {
    const setRowCol = hasRowsAndCols ? set : null;
    this.changeAsOne(() => {
      this.prepareFormat();
      this._setProperty(setRowCol, setRowCol, set);
    });
  },

  /** A negative indent is none that a cell could have. */
  setIndent(value: number | null): void {
    if (value === null || value >= 0) this.changeFormat((item) => item.setIndent(value));
  },

  /** Moves texts by a step away from the side that they stand at, which is the left one where none is chosen, or back. */
  stepIndent(isMore: boolean): void {
    this.changeFormat((item) => {
      const { hor, indent } = item.xfs?.align ?? g_oDefaultFormat.Align;
      if (isMore && !indentedSides.includes(hor)) item.setAlignHorizontal(align_Left);
      item.setIndent(Math.max(0, Math.min(mostIndent, (indent ?? 0) + (isMore ? 1 : -1))));
    });
  },

  setNumFormat(code: string): void {
    this.changeFormat((item) => item.setNumFormat(code));
  },

  setFont(font: Font | null): void {
    this.changeFormat((item) => item.setFont(font));
  },

  setStyle(xfs: CellXfs | null): void {
    if (xfs) this.changeFormat((item) => item.setStyle(xfs));
  },

  setCellStyle(name: string): void {
    this.changeFormat((item) => void item.setCellStyle(name));
  },
});

export const rangeFormatting = { ...setters, ...others };
