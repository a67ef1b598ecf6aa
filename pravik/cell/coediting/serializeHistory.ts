import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { g_oTableId } from '../../common/base/globals.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import type { Belongings, KeptState } from '../belongings/followers.ts';
import { UndoRedoData_FromTo } from '../history/UndoRedoData.ts';
import { UndoRedoItemSerializable } from '../history/UndoRedoItemSerializable.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { patchOfBelongings } from './belongingsChanges.ts';
import { type Change, withData } from './changes.ts';
import { isSound } from './isSound.ts';
import { patchOfKept } from './keptChanges.ts';
import { bytesOfLinks, type Links, linksOf } from './travelValues.ts';

// The form in which changes travel. It has values in place of the objects of this workbook.

const lengthField = 4;

/** The change with its values in place of objects of this workbook. */
function withValues(change: Change): Change {
  const { nActionType, nSheetId, oData } = change;
  switch (nActionType) {
    case items.historyitem_Worksheet_ChangeBelongings: {
      // A later step may have removed the sheet.
      const ws = g_oTableId.Get_ById<Worksheet>(nSheetId!);
      return ws ? withData(change, patchOfBelongings(ws, oData as UndoRedoData_FromTo<Belongings>)) : change;
    }
    case items.historyitem_Workbook_ChangeKept: {
      const { from, to } = oData as UndoRedoData_FromTo<KeptState>;
      return withData(change, { kept: patchOfKept(from.items, to.items, true) });
    }
    case items.historyitem_Workbook_ChangeExternalReference: {
      const { to } = oData as UndoRedoData_FromTo<{ links: Links['externalReferences'] }>;
      return withData(change, { bytes: bytesOfLinks({ externalReferences: to.links }) });
    }
    case items.historyitem_Worksheet_ChangeFilter:
    case items.historyitem_Worksheet_RenameTableColumns:
    case items.historyitem_Worksheet_ChangeMerge:
    case items.historyitem_Worksheet_ChangeHyperlink:
      return change;
  }
  return oData instanceof UndoRedoData_FromTo ? withData(change, new UndoRedoData_FromTo(null, oData.to)) : change;
}

function withObjects(change: Change): Change {
  if (change.nActionType !== items.historyitem_Workbook_ChangeExternalReference) return change;
  const { bytes } = change.oData as { bytes: Uint8Array };
  return withData(change, new UndoRedoData_FromTo(null, { links: linksOf(bytes) }));
}

/**
 * Writes a change: bytes behind their 32-bit length. What a step was before others is made on another ground than it tells of:
 * there, only what it has changed of the names counts.
 */
export function _SerializeHistoryItem(memory: CMemory, change: Change, isFormer = false): Uint8Array {
  const isWhole = isFormer && change.nActionType === items.historyitem_Workbook_DefinedNamesChange;
  const own = isWhole ? change : withValues(change);
  memory.Seek(0);
  memory.WriteWithLen(own, own.Serialize);
  return memory.GetDataUint8();
}

export function SerializeHistory(changes: readonly Change[], areFormer = false): Uint8Array[] {
  const memory = new CMemory();
  return changes.map((change) => _SerializeHistoryItem(memory, change, areFormer));
}

/** Reads changes that have come. One that nobody can read is left out, as it is everywhere. */
export const _DeserializeUndoRedoElems = (changes: readonly Uint8Array[]): Change[] =>
  changes.flatMap((bytes) => {
    try {
      const item = new UndoRedoItemSerializable();
      item.Deserialize(new FT_Stream2(bytes.subarray(lengthField)));
      return item.oClass && isSound(item) ? withObjects(item) : [];
    } catch (error) {
      console.error('A change of somebody else could not be read', error);
      return [];
    }
  });
