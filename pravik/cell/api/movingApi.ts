import { c_oKweConfirm, c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { Steps } from '../../common/base/steps.ts';
import { cellsAtOnce } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { copyBlock } from '../clipboard/CopiedBlock.ts';
import { losesHiddenRows, movesAmongRows } from '../clipboard/moveAmongRows.ts';
import { pastedParts } from '../clipboard/pasteBlock.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { MovedFormula } from '../sheet/worksheetMove.ts';
import { isAny } from '../view/listCells.ts';
import type { CutCells } from '../view/MovedFrame.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** A block is moved part by part where a filter hides rows between them: more of these take a while. */
const partsAtOnce = 500;

/** Whether cells have nothing but values of formulas that stand beside them: these would be back at once, and nothing be moved. */
function hasFilledAlone(sheet: Worksheet, range: Range): boolean {
  let hasFilled = false;
  const isOther = (cell: Cell): boolean => {
    if (!cell.hasContent()) return false;
    hasFilled = true;
    return cell.isFormula() || !sheet.workbook.dependencyFormulas.spillAt(cell);
  };
  return !isAny(sheet, range, isOther) && hasFilled;
}

/** Moving and copying blocks of cells. */
export const movingApi = methodsOf<kwe_spreadsheet_api>()({
  /** Asks before cells with content are covered. "kwe_onConfirmAction" gets a callback for the answer. */
  moveCells({ sheet, range }: CutCells, to: Range, isCopy: boolean): void {
    const target = this.view.sheet;
    if (!target || !this.canEdit() || !this.takeTyped()) return;
    if (!isCopy && target === sheet && this.dragPivotItems(range, to)) {
      this.view.movedFrame.showCut(null);
      return;
    }
    const moves = movesAmongRows(sheet, range, target, to, isCopy);
    const places = moves.map((move) => move.to);
    const [place, ...others] = places;
    if (!place) return;
    if (others.length > 0 && isCopy) {
      this.copyShown({ sheet, range }, places);
      return;
    }
    if (others.length > 0 && losesHiddenRows(sheet, range, moves)) {
      this.view.allows(c_oKweError.ID.MovedAmongHidden);
      return;
    }
    const whole = others.reduce((all, one) => all.union(one), place);
    const sources = moves.map(({ from }) => from);
    if (!isCopy && !this.view.allows(sheet.checkContents(sources, true))) return;
    if (!isCopy && hasFilledAlone(sheet, range) && !this.view.allows(c_oKweError.ID.PartOfArray)) return;
    const checks = moves.map((move) => target.checkBlock(sheet, move.from, move.to, isCopy));
    if (!this.view.allows(checks.find((error) => error) ?? 0)) return;
    // All parts of what is moved leave their places.
    const answers = moves.map(({ from, to: own }) => sheet._prepareMoveRange(from, own, target, isCopy ? from : range));
    if (answers.includes(-2) && !this.view.allows(c_oKweError.ID.PastInMergeAreaError)) return;
    let formulas: readonly MovedFormula[] | null = null;
    const put = (): void => {
      const { movedFrame } = this.view;
      this.view.edit(() => {
        this.changeEntries(target, places, () => {
          if (others.length > 0) sheet.moveParts(moves, target);
          else for (const { from, to } of moves) sheet._moveRange(from, to, isCopy, target, formulas);
        });
        if (target !== this.view.sheet) return;
        this.view.fitCells(whole);
        this.view.select(whole);
      });
      // Parts of what was cut have gone to several places, or there was nothing in it.
      if (!isCopy && movedFrame.cut?.sheet === sheet && movedFrame.cut.range.isEqual(range)) movedFrame.showCut(null);
      if (target === this.view.sheet) this.view.reveal(whole);
    };
    const prepare = function* (): Steps {
      formulas = yield* sheet.formulasInSteps(range, to, target);
    };
    const cells = range.getWidth() * range.getHeight();
    const move = (): void => {
      if (!isCopy && cells > cellsAtOnce && others.length === 0) this.pasteInTurns(prepare(), cells, put);
      else this.changeAfterSign(others.length > partsAtOnce, put);
    };
    this.coverCells(answers.includes(-1), move);
  },

  /** Copies of a block what a filter shows, into rows that are shown: as if it came from the clipboard. */
  copyShown({ sheet, range }: CutCells, places: readonly Range[]): void {
    const target = this.view.sheet!;
    const isCovering = places.some(({ r1, c1, r2, c2 }) => target.getRange3(r1, c1, r2, c2).hasContent());
    const { r1, c1 } = places.reduce((first, one) => (one.r1 < first.r1 ? one : first));
    this.coverCells(isCovering, () =>
      this.changeAfterSign(range.getWidth() * range.getHeight() > cellsAtOnce, () => {
        // Totals come as their values.
        sheet.workbook.dependencyFormulas.finishCalculation();
        this.pasteOfBlock(copyBlock(sheet, range), pastedParts.everything, new Range(c1, r1, c1, r1))?.put();
      }),
    );
  },

  /** Makes a change; where it covers content, only if the person wants that. */
  coverCells(isCovering: boolean, change: () => void): void {
    if (!isCovering) change();
    else
      this.sendEvent('kwe_onConfirmAction', c_oKweConfirm.ConfirmReplaceRange, (isWanted: boolean) => {
        if (isWanted) change();
      });
  },
});
