import {
  historyitem_Cell_ChangeValue,
  historyitem_Worksheet_ChangeHyperlink,
} from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { registerUndoRedoClass, type UndoRedoClass } from '../history/UndoRedoClass.ts';
import {
  UndoRedoData_CellSimpleData,
  UndoRedoData_CellValueData,
  UndoRedoData_FromTo,
} from '../history/UndoRedoData.ts';
import { UndoRedoItemSerializable } from '../history/UndoRedoItemSerializable.ts';
import { g_oUndoRedoCell, g_oUndoRedoWorksheet } from '../history/undoRedoClasses.ts';
import { type Change, linkIn } from './changes.ts';

// Before the changes of a step stands what the step is.

export const StepHead = { Changes: 1, Reversal: 2, Lists: 3, Lost: 4, Former: 5 } as const;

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
  /** Styles of tables, which name such formats. */
  readonly styles?: readonly Uint8Array[];
}

/** What a step was before the step `of`, which its author didn't know. */
export interface FormerHead {
  readonly of: string;
  readonly changes: readonly Uint8Array[];
}

/** A change has lost its place to another step, before which it is as it stands here. */
export interface LostChange {
  readonly of: string;
  readonly change: Change;
}

/**
 * A formula named cells that somebody else was removing at that moment, or a link led there. Here is what it was and where,
 * before the step that removed them: once that is taken back, it means them again.
 */
export type LostMeaning = LostChange;
export const lostIn = ({ nSheetId, oData }: Change): LostMeaning => {
  const { nRow, nCol, oOldVal: of, oNewVal } = oData as UndoRedoData_CellSimpleData<unknown>;
  const isFormula = oNewVal instanceof UndoRedoData_CellValueData;
  return {
    of: String(of),
    change: isFormula
      ? new UndoRedoItemSerializable(
          g_oUndoRedoCell,
          historyitem_Cell_ChangeValue,
          nSheetId,
          new UndoRedoData_CellSimpleData<unknown>(nRow, nCol, null, oNewVal),
        )
      : new UndoRedoItemSerializable(
          g_oUndoRedoWorksheet,
          historyitem_Worksheet_ChangeHyperlink,
          nSheetId,
          new UndoRedoData_FromTo(null, oNewVal),
        ),
  };
};
export const headOfLost = ({ of, change }: LostMeaning): Change => {
  const link = linkIn(change);
  const { nRow, nCol, oNewVal } = link
    ? { nRow: link.bbox.r1, nCol: link.bbox.c1, oNewVal: link }
    : (change.oData as UndoRedoData_CellSimpleData<unknown>);
  const data = new UndoRedoData_CellSimpleData<unknown>(nRow, nCol, of, oNewVal);
  return new UndoRedoItemSerializable(g_oStepHeads, StepHead.Lost, change.nSheetId, data);
};

/** Heads are read by those who share the workbook, and are no changes themselves. */
class StepHeads implements UndoRedoClass {
  getClassType(): number {
    return 7;
  }
  Undo(): void {}
  Redo(): void {}
}
export const g_oStepHeads = registerUndoRedoClass(new StepHeads());

export const headOf = (
  type: number,
  data: ChangesHead | ReversalHead | ListsHead | FormerHead,
): UndoRedoItemSerializable => new UndoRedoItemSerializable(g_oStepHeads, type, null, data);
