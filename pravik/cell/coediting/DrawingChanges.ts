/*
 * Collects changes of drawings in the order they come, until `make` redoes them and adds each to
 * the sheet's history, or `leaveOut` drops them unmade.
 */
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { DrawingBase } from '../drawings/DrawingBase.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';

/** Changes of drawings that are made once more, right before the change of what the sheet keeps of these. */
export class DrawingChanges {
  private waiting: CChangesBase[] = [];

  add(change: CChangesBase): void {
    this.waiting.push(change);
  }
  leaveOut(): void {
    this.waiting = [];
  }
  make(): void {
    const history = sheetHistory();
    const anchors = new Set<DrawingBase>();
    for (const change of this.waiting) {
      // History is off during the redo, so that only the change itself is recorded, by the `Add`
      // below.
      history.TurnOff();
      change.Redo();
      history.TurnOn();
      history.Add(change);
      change.RefreshRecalcData();
      const { drawingBase } = change.Class as Partial<CGraphicObjectBase>;
      if (drawingBase instanceof DrawingBase) anchors.add(drawingBase);
    }
    // Once for each anchor, however many changes its drawing had, and only after the last of them
    // is made.
    for (const anchor of anchors) anchor.readCells();
    this.waiting = [];
  }
}
