import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { readValue, writeValue } from './historyValues.ts';
import { getUndoRedoClass, type UndoRedoClass } from './UndoRedoClass.ts';

/** A change in the form in which it travels between co-authors. */
export class UndoRedoItemSerializable {
  constructor(
    public oClass: UndoRedoClass | null = null,
    public nActionType = 0,
    public nSheetId: string | null = null,
    public oData: object | null = null,
    public LocalChange = false,
  ) {}

  Serialize(writer: CMemory): void {
    writer.WriteLong(this.oClass!.getClassType());
    writer.WriteLong(this.nActionType);
    writeValue(writer, this.nSheetId);
    writeValue(writer, this.oData);
  }

  /** A class that this editor does not know leaves the item without one. */
  Deserialize(reader: FT_Stream2): void {
    this.oClass = getUndoRedoClass(reader.GetLong()) ?? null;
    this.nActionType = reader.GetLong();
    this.nSheetId = readValue(reader) as string | null;
    this.oData = readValue(reader) as object | null;
  }
}
