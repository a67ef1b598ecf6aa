import { methodsOf } from '../../common/base/methods.ts';
import { Range } from '../base/Range.ts';
import {
  addComment,
  changeComment,
  commentAt,
  commentsOf,
  removeComment,
  type ShownComment,
  shownComment,
} from '../comments/CellComment.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** A comment in the list of them all. */
export interface ListedComment extends ShownComment {
  readonly sheet: number;
  /** The name of the sheet and that of the cell. */
  readonly place: string;
  readonly row: number;
  readonly col: number;
}

/** Comments on cells. */
export const commentsApi = methodsOf<kwe_spreadsheet_api>()({
  /** What is said of the active cell. */
  kwe_getComment(): ShownComment | null {
    const { sheet } = this.view;
    const comment = sheet && commentAt(sheet, this.view.activeCell.r1, this.view.activeCell.c1);
    return comment && shownComment(sheet, comment);
  },
  /** Comments on the active cell, or answers to who did. */
  kwe_addComment(text: string): void {
    const { r1, c1 } = this.view.activeCell;
    this.changeSheet((sheet) => addComment(sheet, r1, c1, this.DocInfo?.get_UserName() ?? '', text));
  },
  /** Changes one of the things that were said of the active cell: the first one, or an answer. */
  kwe_changeComment(place: number, text: string): void {
    const { r1, c1 } = this.view.activeCell;
    this.changeSheet((sheet) =>
      changeComment(sheet, r1, c1, (thread) => {
        const said = [thread, ...thread.replies][place];
        if (said) said.text = text;
      }),
    );
  },
  kwe_solveComment(isSolved: boolean): void {
    const { r1, c1 } = this.view.activeCell;
    this.changeSheet((sheet) =>
      changeComment(sheet, r1, c1, (thread) => {
        thread.done = isSolved || null;
      }),
    );
  },
  /** Removes what was said of the active cell. */
  kwe_removeComment(): void {
    const { r1, c1 } = this.view.activeCell;
    this.changeSheet((sheet) => removeComment(sheet, r1, c1));
  },
  /** All comments, in the order of the sheets and their rows. */
  kwe_getComments(): ListedComment[] {
    const sheets = this.workbook?.aWorksheets.filter((ws) => !ws.getHidden()) ?? [];
    return sheets.flatMap((ws) =>
      commentsOf(ws)
        .toSorted((one, other) => one.row - other.row || one.col - other.col)
        .map((comment) => {
          const { row, col } = comment;
          const place = `${ws.getName()} ${new Range(col, row, col, row).getName()}`;
          return { ...shownComment(ws, comment), sheet: ws.getIndex(), place, row, col };
        }),
    );
  },
  kwe_showComment({ sheet, row, col }: ListedComment): void {
    const { view } = this;
    if (view.sheet?.getIndex() !== sheet) view.showSheet(sheet);
    const cell = new Range(col, row, col, row);
    view.select(cell);
    view.reveal(cell);
  },
  /** Goes to the next comment, and from the last one to the first. */
  kwe_showNextComment(): void {
    const list = this.kwe_getComments();
    const sheet = this.view.sheet?.getIndex() ?? 0;
    const { r1, c1 } = this.view.activeCell;
    const isBehind = (one: ListedComment): boolean =>
      one.sheet > sheet || (one.sheet === sheet && (one.row > r1 || (one.row === r1 && one.col > c1)));
    const next = list.find(isBehind) ?? list[0];
    if (next) this.kwe_showComment(next);
  },
});
