import { c_oKweConfirm, c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { Steps } from '../../common/base/steps.ts';
import { cellsAtOnce } from '../base/limits.ts';
import type { Range } from '../base/Range.ts';
import type { MovedFormula } from '../sheet/worksheetMove.ts';
import type { CutCells } from '../view/MovedFrame.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** Moving and copying blocks of cells. */
export const movingApi = methodsOf<kwe_spreadsheet_api>()({
  /** Asks before cells with content are covered. "kwe_onConfirmAction" gets a callback for the answer. */
  moveCells({ sheet, range }: CutCells, to: Range, isCopy: boolean): void {
    const target = this.view.sheet;
    if (!target || !this.canEdit()) return;
    if (!isCopy && target === sheet && this.dragPivotItems(range, to)) return;
    if (!isCopy && !this.view.allows(sheet.checkContents([range], true))) return;
    if (!this.view.allows(target.checkBlock(sheet, range, to, isCopy))) return;
    const answer = sheet._prepareMoveRange(range, to, target);
    if (answer === -2 && !this.view.allows(c_oKweError.ID.PastInMergeAreaError)) return;
    let formulas: readonly MovedFormula[] | null = null;
    const put = (): void => {
      this.view.edit(() => {
        sheet._moveRange(range, to, isCopy, target, formulas);
        if (target !== this.view.sheet) return;
        this.view.fitCells(to);
        this.view.select(to);
      });
      if (target === this.view.sheet) this.view.reveal(to);
    };
    const prepare = function* (): Steps {
      formulas = yield* sheet.formulasInSteps(range, to, target);
    };
    const cells = range.getWidth() * range.getHeight();
    const move = (): void => {
      if (isCopy || cells <= cellsAtOnce) put();
      else this.pasteInTurns(prepare(), cells, put);
    };
    if (answer === 0) move();
    else
      this.sendEvent('kwe_onConfirmAction', c_oKweConfirm.ConfirmReplaceRange, (isWanted: boolean) => {
        if (isWanted) move();
      });
  },
});
