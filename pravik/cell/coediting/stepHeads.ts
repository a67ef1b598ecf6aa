import { registerUndoRedoClass, type UndoRedoClass } from '../history/UndoRedoClass.ts';
import { UndoRedoItemSerializable } from '../history/UndoRedoItemSerializable.ts';

// Before the changes of a step stands what the step is.

export const StepHead = { Changes: 1, Reversal: 2, Lists: 3 } as const;

/** The number of a step among those of its author. */
export interface ChangesHead {
  readonly id: number;
}
/** The step takes another one back, or brings it back: everybody works out what that means now. */
export interface ReversalHead extends ChangesHead {
  readonly of: string;
  readonly isRedo: boolean;
}
/** What has come to lists that everybody has, before the steps that need it. */
export interface ListsHead {
  readonly formats: readonly Uint8Array[];
  readonly people: Uint8Array;
}

/** Heads are read by those who share the workbook, and are no changes themselves. */
class StepHeads implements UndoRedoClass {
  getClassType(): number {
    return 7;
  }
  Undo(): void {}
  Redo(): void {}
}
export const g_oStepHeads = registerUndoRedoClass(new StepHeads());

export const headOf = (type: number, data: ChangesHead | ReversalHead | ListsHead): UndoRedoItemSerializable =>
  new UndoRedoItemSerializable(g_oStepHeads, type, null, data);
