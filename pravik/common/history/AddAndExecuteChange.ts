import { History } from '../base/globals.ts';
import type { CChangesBase } from './changes/CChangesBase.ts';

/** Records a change and makes it at once. */
export function AddAndExecuteChange(change: CChangesBase): void {
  History.Add(change);
  if (History.Positions) History.Positions.makeFollowed(change);
  else change.Redo();
}
