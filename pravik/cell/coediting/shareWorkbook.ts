/*
 * Ties the editing session to what the person has on screen. It builds one CSheetEditing from the
 * history, the workbook and callbacks that reach into the view and the api. Changes that come go
 * through takeChanges to take, which notes what is selected and typed, runs them, and then lets
 * selections, held cells and the typed text follow the resulting moves. Whatever finds no place
 * any more is told through events, some with a callback that can insert the lost text elsewhere.
 */
import type { SharedChanges } from '../../common/api/Sharing.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import type { EditorMessage } from '../../common/history/coediting/sessionMessages.ts';
import type { kwe_spreadsheet_api } from '../api/kwe_spreadsheet_api.ts';
import { followDrawings } from '../drawings/followDrawings.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { CSheetEditing } from './CSheetEditing.ts';
import type { Moves } from './Moves.ts';
import { type PlaceOf, watchTables } from './watchTables.ts';

/** From now on others change the workbook, too. */
export function shareWorkbook(
  api: kwe_spreadsheet_api,
  workbook: Workbook,
  tell: (message: EditorMessage) => void,
): SharedChanges {
  const { view } = api;
  const history = sheetHistory();
  const tellPlaceGone = (member: string | undefined, lost = ''): void =>
    api.sendEvent('kwe_onPlaceRemoved', member, (more = '') => view.editor.insert(lost + more));
  const take = (run: () => Moves, member?: string): PlaceOf => {
    // These are read before run, because afterwards the old active cell is looked up among the
    // moves.
    const { sheet: shown, activeCell } = view;
    const { place: typed } = view.editor;
    // The lengths of the tables have to be noted before run too, or rows that come with it could
    // not be told from old ones.
    const tables = typed && watchTables(workbook);
    const moves = run();
    // A range that has gone to another sheet counts as gone here: the result is null.
    const placeOf: PlaceOf = (sheet, range) => {
      const place = moves.placeOf(sheet.getId(), range);
      return place?.sheetId === sheet.getId() ? place.range : null;
    };
    if (!moves.isEmpty) {
      // What is selected stays so, where it is now.
      for (const sheet of workbook.aWorksheets) sheet.selectionRange.follow((range) => placeOf(sheet, range));
      for (const held of workbook.heldCells) held.follow((range) => placeOf(held.sheet, range));
    }
    // The moves come first and the tables second, since grow expects a text that names cells where
    // they are now.
    const textOf = (text: string): string =>
      typed && tables ? tables.grow(moves.cellFormula(text, typed.sheet.getId(), typed.cell), typed, placeOf) : text;
    const lost = view.editor.followChanges(placeOf, textOf, member);
    // The person may have another cell for it.
    if (lost !== null) api.sendEvent('kwe_onTextRemoved', member, lost ? () => view.editor.insert(lost) : null);
    // The place is gone if the typed text was lost, or if something moved and the active cell of
    // the shown sheet has no place left.
    if (lost !== null || (!moves.isEmpty && shown && !placeOf(shown, activeCell)))
      tellPlaceGone(member, lost ?? undefined);
    for (const sheet of workbook.aWorksheets) if (sheet.getActiveNamedSheetViewId()) sheet.showNamedSheetView();
    return placeOf;
  };
  return new CSheetEditing(
    history,
    workbook,
    {
      // An open step, a held view or waiting changes that need rest keep back all changes. Writing
      // a formula, picking or answering a question keeps back only those of others.
      canTakeChanges(areOfOthers) {
        const isWriting = view.editor.isInFormula || !view.objectRender.texts.canTakeChanges();
        const isChoosing = isWriting || api.picking !== null || api.isAsking();
        return !history.isInStep && !view.isHolding && !api.waitingChanges.needsRest && !(areOfOthers && isChoosing);
      },
      // Drawings follow after the cells have been dealt with, and the api hears of the change
      // last.
      takeChanges(run, member) {
        view.takeChanges(() => take(run, member));
        if (!followDrawings(view.objectRender)) {
          api.sendEvent('kwe_onTextRemoved', member);
          tellPlaceGone(member);
        }
        api.onOthersChanged();
      },
      followOthers: (own) => view.objectRender.followOthers(own),
      tellOverruled: (member, useOwn, words) => api.sendEvent('kwe_onOverruled', member, useOwn, words),
      tellRemoved: (member) => api.sendEvent('kwe_onRemoved', member),
      tellNothingLeft: (member) => api.sendEvent('kwe_onNothingLeft', member),
      tellLocked: (member) => api.sendEvent('kwe_onLocked', member),
      tellForbidden: () => api.onRefusal(c_oKweError.ID.EditProtectedRange),
      showLocks: () => view.requestOverlay(),
      write: (words) => view.editor.insert(words),
      getTypedText: () => view.editor.typedText,
      dropTypedText: () => void view.editor.close(false),
    },
    tell,
  );
}
