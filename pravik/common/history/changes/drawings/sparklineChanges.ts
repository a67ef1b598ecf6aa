/*
 * Records changes to a group of sparklines: its whole list as one value, and each of its colours
 * as a drawing property. Two field kinds define how a list and a colour are copied, compared,
 * written and read. A list that comes from a co-author is first moved to the local rows and
 * columns in Redo and then handed to the group. Colours need no such step: their setters,
 * registered when the module loads, assign the field and clear the group's cache.
 */
import {
  historyitem_Sparkline_ChangeData,
  historyitem_Sparkline_ColorAxis,
  historyitem_Sparkline_ColorFirst,
  historyitem_Sparkline_ColorHigh,
  historyitem_Sparkline_ColorLow,
  historyitem_Sparkline_ColorMarkers,
  historyitem_Sparkline_ColorNegative,
  historyitem_Sparkline_ColorSeries,
  historyitem_Sparkline_colorLast,
} from '../../../base/codes/historyItems.ts';
import type { CMemory } from '../../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../../base/memory/FT_Stream2.ts';
import { Kwe, KweCommonExcel } from '../../../base/namespaces.ts';
import type { FieldKind } from '../../../base/records/record.ts';
import { type ChangedObject, registerChange } from '../CChangesBase.ts';
import { CChangesBaseProperty, type Maybe } from '../CChangesBaseProperty.ts';
import { CChangesDrawingsProperty, drawingProperty } from './propertyChanges.ts';

// The spreadsheet's classes lie in a layer above: they are reached through their namespaces, and this is what is asked
// of them.

interface CellRange {
  c1: number;
  r1: number;
  c2: number;
  r2: number;
  getName(): string;
}

interface Sparkline {
  sqRef: CellRange;
  /** The text of the data range, and the range itself once it is parsed. */
  f: string | null;
  _f: CellRange | null;
  setF(text: string | null): void;
  clone(): Sparkline;
}

interface SheetCoEditing {
  getLockOtherRow2(sheetId: string, row: number): number;
  getLockOtherColumn2(sheetId: string, column: number): number;
}

interface SparklineGroup extends ChangedObject {
  worksheet?: {
    Id?: string;
    workbook?: { bCollaborativeChanges: boolean; oApi: { collaborativeEditing?: SheetCoEditing | null } };
  } | null;
  setSparklines(sparklines: Sparkline[]): void;
  cleanCache(): void;
}

interface SheetColor {
  getType(): number;
  Write_ToBinary2(writer: CMemory): void;
  Read_FromBinary2(reader: FT_Stream2): void;
}

interface SpreadsheetClasses {
  sparkline: new () => Sparkline;
  RgbColor: new () => SheetColor;
  ThemeColor: new () => SheetColor & { Read_FromBinary2AndReplace(reader: FT_Stream2): SheetColor };
  UndoRedoDataTypes: { RgbColor: number; ThemeColor: number };
  executeInR1C1Mode<T>(isR1C1: boolean, work: () => T): T;
}

/**
 * Just the namespaces are held here. A class is looked up when it is used, so it may be added
 * after this module has loaded.
 */
const spreadsheet = KweCommonExcel as unknown as SpreadsheetClasses;
const ranges = Kwe as unknown as { Range: new (c1: number, r1: number, c2: number, r2: number) => CellRange };

/** A boolean that says whether a list follows, its length, and for each sparkline its cell and its formula. */
const sparklineList: FieldKind<Sparkline[] | null> = {
  copy: (list) => list?.map((sparkline) => sparkline.clone()) ?? null,
  isEqual: Object.is,
  write(writer, list) {
    // Null and an empty list stay distinct in the bytes: the first is `false` alone, the second
    // `true` and a length of 0.
    writer.WriteBool(list !== null);
    if (!list) return;
    writer.WriteLong(list.length);
    for (const { sqRef, f } of list) {
      writer.WriteLong(sqRef.c1);
      writer.WriteLong(sqRef.r1);
      // A missing formula is written as empty text, so the reader cannot tell the two apart.
      writer.WriteString2(f ?? '');
    }
  },
  read(reader) {
    if (!reader.GetBool()) return null;
    const list: Sparkline[] = [];
    // The end of the stream also stops the loop, so a count larger than the data cannot keep it
    // running; a negative count gives an empty list.
    for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--) {
      const column = reader.GetLong();
      const row = reader.GetLong();
      const sparkline = new spreadsheet.sparkline();
      // A sparkline sits in one cell, and one corner is all that was written: column 2 and row 3
      // become the range 2, 3, 2, 3.
      sparkline.sqRef = new ranges.Range(column, row, column, row);
      sparkline.setF(reader.GetString2());
      list.push(sparkline);
    }
    return list;
  },
};

/** Moves a range of a co-author's sheet to where its cells are in this one. */
function moveToLocalGrid(range: CellRange, sheetId: string, coEditing: SheetCoEditing): void {
  range.r1 = coEditing.getLockOtherRow2(sheetId, range.r1);
  range.r2 = coEditing.getLockOtherRow2(sheetId, range.r2);
  range.c1 = coEditing.getLockOtherColumn2(sheetId, range.c1);
  range.c2 = coEditing.getLockOtherColumn2(sheetId, range.c2);
}

/** The sparklines of a group, as a whole. */
export class CChangesSparklinesChangeData extends CChangesBaseProperty<SparklineGroup, Sparkline[] | null> {
  protected readonly kind = sparklineList;

  /**
   * Null and undefined both leave the group with an empty list.
   */
  protected private_SetValue(list: Maybe<Sparkline[]>): void {
    // The group may change its sparklines later, and the record must not.
    this.Class.setSparklines(list?.map((sparkline) => sparkline.clone()) ?? []);
  }

  override Redo(): void {
    const { worksheet } = this.Class;
    const coEditing = worksheet?.workbook?.oApi.collaborativeEditing;
    // The ranges stay as they are unless the workbook is applying co-authors' changes and the
    // sheet's id and the co-editing object are at hand.
    if (worksheet?.workbook?.bCollaborativeChanges && coEditing && worksheet.Id) {
      // The ranges of `New` are moved in place, which has to happen before super.Redo passes the
      // list on to the group.
      for (const sparkline of this.New ?? []) {
        moveToLocalGrid(sparkline.sqRef, worksheet.Id, coEditing);
        const { _f } = sparkline;
        // Without a parsed data range there is nothing to move, and the formula keeps its text.
        if (!_f) continue;
        moveToLocalGrid(_f, worksheet.Id, coEditing);
        // The text must follow the moved range, or `f` and `_f` would name different cells. R1C1
        // mode is off while the name is made, so the notation is fixed.
        sparkline.f = spreadsheet.executeInR1C1Mode(false, () => _f.getName());
      }
    }
    super.Redo();
  }
}
registerChange(historyitem_Sparkline_ChangeData, CChangesSparklinesChangeData);

/** A boolean that says whether a colour follows, its type, and the colour. One of an unknown type is none. */
const sheetColor: FieldKind<SheetColor | null> = {
  // Record and group share one colour object, so a colour should be replaced and not altered in
  // place. Comparison is by identity too: two objects with equal channels count as different.
  copy: (color) => color,
  isEqual: Object.is,
  write(writer, color) {
    writer.WriteBool(color !== null);
    if (!color) return;
    // The type goes first because the reader picks the class by it.
    writer.WriteLong(color.getType());
    color.Write_ToBinary2(writer);
  },
  read(reader) {
    if (!reader.GetBool()) return null;
    const type = reader.GetLong();
    if (type === spreadsheet.UndoRedoDataTypes.ThemeColor) {
      // The result of the call is what counts here, as it can be another object than the one that
      // did the reading.
      return new spreadsheet.ThemeColor().Read_FromBinary2AndReplace(reader);
    }
    if (type !== spreadsheet.UndoRedoDataTypes.RgbColor) return null;
    const color = new spreadsheet.RgbColor();
    color.Read_FromBinary2(reader);
    return color;
  },
};

/** One colour of a sparkline group. */
export class CChangesDrawingsExcelColor extends CChangesDrawingsProperty<SheetColor | null> {
  protected readonly kind = sheetColor;
}

/**
 * Field names of the group, each with the number under which its change travels.
 */
const colors: Record<string, number> = {
  colorSeries: historyitem_Sparkline_ColorSeries,
  colorNegative: historyitem_Sparkline_ColorNegative,
  colorAxis: historyitem_Sparkline_ColorAxis,
  colorMarkers: historyitem_Sparkline_ColorMarkers,
  colorFirst: historyitem_Sparkline_ColorFirst,
  colorLast: historyitem_Sparkline_colorLast,
  colorHigh: historyitem_Sparkline_ColorHigh,
  colorLow: historyitem_Sparkline_ColorLow,
};
for (const [field, type] of Object.entries(colors)) {
  drawingProperty(type, CChangesDrawingsExcelColor, (group: SparklineGroup, color) => {
    Object.assign(group, { [field]: color ?? null });
    // Clearing comes after the assignment, so what is cached next is built with the new colour.
    group.cleanCache();
  });
}
