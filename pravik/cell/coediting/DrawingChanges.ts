import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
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
    for (const change of this.waiting) {
      history.TurnOff();
      change.Redo();
      history.TurnOn();
      history.Add(change);
    }
    this.waiting = [];
  }
}
