import { encodeBase64 } from '../base/codecs/Base64.ts';
import { g_oTableId } from '../base/globals.ts';
import { CMemory } from '../base/memory/CMemory.ts';
import { methodsOf } from '../base/methods.ts';
import type { ObjectWithId } from '../base/services.ts';
import type { CHistory } from './CHistory.ts';
import type { CHistoryItem } from './CHistoryPoint.ts';
import { CChangesTableIdDescription } from './changes/CChangesTableId.ts';

export const historyCoEditing = methodsOf<CHistory>()({
  /** Splits the changes of a point that add or remove several items into changes of one item each. */
  ConvertPointItemsToSimpleChanges(pointIndex: number): void {
    const point = this.Points[pointIndex];
    if (!point) return;
    point.Items = point.Items.flatMap((item) => {
      const changes = item.Data?.IsContentChange() ? item.Data.ConvertToSimpleChanges() : [];
      if (changes.length <= 1) return [item];
      return changes.map((Data): CHistoryItem => {
        const Binary = this.private_LogChange(Data);
        return { Class: item.Class, Data, Binary, NeedRecalc: item.NeedRecalc };
      });
    });
  },

  /** Puts the description of a point ahead of its changes, as it is sent. */
  Update_PointInfoItem(
    pointIndex: number,
    StartPoint: number,
    LastPoint: number,
    SumIndex: number,
    DeletedIndex: number | null,
  ): void {
    const point = this.Points[pointIndex];
    if (!point) return;
    const { Items, Description } = point;
    if (Items[0]?.Data?.IsDescriptionChange()) Items.shift();
    const Data = new CChangesTableIdDescription(g_oTableId, {
      FileCheckSum: this.FileCheckSum,
      FileSize: this.FileSize,
      Description,
      ItemsCount: Items.length,
      PointIndex: pointIndex,
      StartPoint,
      LastPoint,
      SumIndex,
      DeletedIndex,
    });
    Items.unshift({ Class: g_oTableId, Data, Binary: this.private_WriteFramedChange(Data), NeedRecalc: false });
  },

  /** Where the cursor stands, as co-authors are told: the run's id and the position in it. */
  Get_DocumentPositionBinary(): string | null {
    const place = this.Document?.Get_CursorLogicPosition?.()?.at(-1);
    if (!place || !('Get_Id' in place.Class)) return null;
    const writer = new CMemory();
    writer.WriteString2((place.Class as ObjectWithId).Get_Id());
    writer.WriteLong(place.Position);
    return encodeBase64(writer.data, 0, writer.pos, true);
  },

  /** The current point makes room in the document up to where the user clicked. */
  Set_Additional_ExtendDocumentToPos(): void {
    const point = this.Points[this.Index];
    if (point) point.Additional.ExtendDocumentToPos = true;
  },
  /** Whether that was the last thing to happen. */
  Is_ExtendDocumentToPos(): boolean {
    return !this.Can_Redo() && this.Points[this.Index]?.Additional.ExtendDocumentToPos === true;
  },
});
