/*
 * Defines the history changes of a table cell's formatting, each holding an old and a new value
 * under its history item code. The single-field changes are built by propertyChange from a code, a
 * kind that handles the binary form, and a setter. Such a setter writes straight into cell.Pr
 * without adding history, then marks the compiled formatting as stale so that the next
 * Get_CompiledPr builds it again. Margins have a binary form of their own, because unset, null and
 * partly set must stay distinct. The change of the whole formatting can absorb later single-field
 * changes into its New value.
 */
import * as items from '../../../common/base/codes/historyItems.ts';
import type { CMemory } from '../../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../../common/base/memory/FT_Stream2.ts';
import { bool, long, nested } from '../../../common/base/records/kinds.ts';
import type { FieldKind } from '../../../common/base/records/record.ts';
import { documentBorder } from '../../../common/formatting/CDocumentBorder.ts';
import { documentShd } from '../../../common/formatting/CDocumentShd.ts';
import { foldFieldChange } from '../../../common/formatting/foldFieldChange.ts';
import { type TrackedFormatting, TrackedFormattingChange } from '../../../common/formatting/TrackedFormattingChange.ts';
import { CTableCellPr } from '../../../common/formatting/table/CTableCellPr.ts';
import { CTableMargins } from '../../../common/formatting/table/CTableMargins.ts';
import { tableMeasurement } from '../../../common/formatting/table/CTableMeasurement.ts';
import { type CChangesBase, registerChange } from '../../../common/history/changes/CChangesBase.ts';
import {
  CChangesBaseProperty,
  type Maybe,
  propertyChange,
} from '../../../common/history/changes/CChangesBaseProperty.ts';
import type { CTableCell } from './CTableCell.ts';

type NumberField = 'GridSpan' | 'VMerge' | 'HMerge' | 'VAlign' | 'TextDirection';

/**
 * Builds the change class for one numeric field, stored as a long. A null value becomes undefined,
 * so the cell has no setting of its own and the compiled formatting shows what the table gives.
 */
const numberChange = (type: number, field: NumberField) =>
  propertyChange(type, long, (cell: CTableCell, value) => {
    cell.Pr[field] = value ?? undefined;
    cell.Recalc_CompiledPr();
  });

export const CChangesTableCellGridSpan = numberChange(items.historyitem_TableCell_GridSpan, 'GridSpan');
export const CChangesTableCellVMerge = numberChange(items.historyitem_TableCell_VMerge, 'VMerge');
export const CChangesTableCellHMerge = numberChange(items.historyitem_TableCell_HMerge, 'HMerge');
export const CChangesTableCellVAlign = numberChange(items.historyitem_TableCell_VAlign, 'VAlign');
export const CChangesTableCellTextDirection = numberChange(items.historyitem_TableCell_TextDirection, 'TextDirection');

export const CChangesTableCellNoWrap = propertyChange(
  items.historyitem_TableCell_NoWrap,
  bool,
  (cell: CTableCell, isNoWrap) => {
    cell.Pr.NoWrap = isNoWrap ?? undefined;
    cell.Recalc_CompiledPr();
  },
);

export const CChangesTableCellShd = propertyChange(
  items.historyitem_TableCell_Shd,
  documentShd,
  (cell: CTableCell, shd) => {
    cell.Pr.Shd = shd ?? undefined;
    cell.Recalc_CompiledPr();
  },
);

export const CChangesTableCellW = propertyChange(
  items.historyitem_TableCell_W,
  tableMeasurement,
  (cell: CTableCell, width) => {
    cell.Pr.TableCellW = width ?? undefined;
    cell.Recalc_CompiledPr();
  },
);

/**
 * Borders lie one level deeper than the other fields, in Pr.TableCellBorders, so setting one side
 * leaves the other three alone.
 */
const borderChange = (type: number, side: 'Left' | 'Right' | 'Top' | 'Bottom') =>
  propertyChange(type, documentBorder, (cell: CTableCell, border) => {
    cell.Pr.TableCellBorders[side] = border ?? undefined;
    cell.Recalc_CompiledPr();
  });

export const CChangesTableCellBorderLeft = borderChange(items.historyitem_TableCell_Border_Left, 'Left');
export const CChangesTableCellBorderRight = borderChange(items.historyitem_TableCell_Border_Right, 'Right');
export const CChangesTableCellBorderTop = borderChange(items.historyitem_TableCell_Border_Top, 'Top');
export const CChangesTableCellBorderBottom = borderChange(items.historyitem_TableCell_Border_Bottom, 'Bottom');

/**
 * The position of a side is its bit offset within a group of four, and the measurements follow in
 * the same order. Writing and reading both depend on it.
 */
const sides = ['Left', 'Top', 'Right', 'Bottom'] as const;
/**
 * Bits 0 to 3 hold the undefined and null states of New and Old. The side bits of New take bits 4
 * to 7 and those of Old bits 8 to 11.
 */
const newSides = 4;
const oldSides = 8;

/** The margins of a cell: none set, none at all, or some of the four sides. */
export class CChangesTableCellMargins extends CChangesBaseProperty<CTableCell, CTableMargins> {
  protected readonly kind: FieldKind<CTableMargins> = nested<CTableMargins>(() => CTableMargins);

  /**
   * Null is kept as null here, while the setters above turn it into undefined.
   */
  protected private_SetValue(margins: Maybe<CTableMargins>): void {
    this.Class.Pr.TableCellMar = margins;
    this.Class.Recalc_CompiledPr();
  }

  override WriteToBinary(writer: CMemory): void {
    // Sets a bit for each side present, or a single state bit when there is no object. With New
    // null and Old having only Left and Right, the flags are 2 | 256 | 1024 = 1282.
    const flagsOf = (value: Maybe<CTableMargins>, state: number, first: number): number =>
      value
        ? sides.reduce((flags, side, bit) => flags | (value[side] ? 1 << (first + bit) : 0), 0)
        : value === null
          ? 2 << state
          : 1 << state;
    writer.WriteLong(flagsOf(this.New, 0, newSides) | flagsOf(this.Old, 2, oldSides));
    // A missing side writes nothing, so the flags have to come first to tell the reader which
    // measurements follow.
    for (const value of [this.New, this.Old]) for (const side of sides) value?.[side]?.Write_ToBinary(writer);
  }

  override ReadFromBinary(reader: FT_Stream2): void {
    const flags = reader.GetLong();
    const read = (state: number, first: number): Maybe<CTableMargins> => {
      if (flags & (1 << state)) return undefined;
      if (flags & (2 << state)) return null;
      // Without a state bit the value was an object, even if no side bit is set, so empty margins
      // come back as an object and not as undefined.
      const margins = new CTableMargins();
      sides.forEach((side, bit) => {
        if (flags & (1 << (first + bit))) margins[side] = tableMeasurement.read(reader, margins);
      });
      return margins;
    };
    // The measurements of New precede those of Old in the stream, so these two reads cannot change
    // places.
    this.New = read(0, newSides);
    this.Old = read(2, oldSides);
  }
}
registerChange(items.historyitem_TableCell_Margins, CChangesTableCellMargins);

const PrChange = propertyChange(
  items.historyitem_TableCell_Pr,
  nested<CTableCellPr>(() => CTableCellPr),
  (cell: CTableCell, pr) => {
    // The cell keeps a formatting object even when the value is missing, since other code reads
    // fields of cell.Pr without a check.
    cell.Pr = pr ?? new CTableCellPr();
    cell.Recalc_CompiledPr();
    // The replaced formatting may bring another span or another tracked change, so the grid and
    // the revisions are renewed as in Set_Pr.
    cell.private_UpdateTableGrid();
    cell.updateTrackRevisions();
  },
);

/** All formatting of a cell; takes up later changes of its fields. */
export class CChangesTableCellPr extends PrChange {
  override Merge(later: CChangesBase): boolean {
    // Borders are folded here because their target is a side within TableCellBorders and not a
    // direct field of the formatting. A border change of another cell fails the Class test and
    // goes on to foldFieldChange.
    const side = borderFields[later.Type];
    if (side && (later.Class as object) === this.Class) {
      // A missing New means empty formatting, so an object is made to receive the border.
      this.New ??= new CTableCellPr();
      this.New.TableCellBorders[side] = (later as InstanceType<typeof CChangesTableCellBorderLeft>).New ?? undefined;
      return true;
    }
    return foldFieldChange<CTableCellPr>(this, later, this.Type, fields, () => new CTableCellPr());
  }
}
registerChange(items.historyitem_TableCell_Pr, CChangesTableCellPr);

const borderFields: Readonly<Partial<Record<number, 'Left' | 'Right' | 'Top' | 'Bottom'>>> = {
  [items.historyitem_TableCell_Border_Left]: 'Left',
  [items.historyitem_TableCell_Border_Right]: 'Right',
  [items.historyitem_TableCell_Border_Top]: 'Top',
  [items.historyitem_TableCell_Border_Bottom]: 'Bottom',
};

/**
 * Maps the item codes to the direct fields of CTableCellPr that Merge can fold. Like borderFields,
 * it is read only when Merge runs, so it may stand below the class.
 */
const fields = {
  [items.historyitem_TableCell_GridSpan]: 'GridSpan',
  [items.historyitem_TableCell_Margins]: 'TableCellMar',
  [items.historyitem_TableCell_Shd]: 'Shd',
  [items.historyitem_TableCell_VMerge]: 'VMerge',
  [items.historyitem_TableCell_VAlign]: 'VAlign',
  [items.historyitem_TableCell_W]: 'TableCellW',
  [items.historyitem_TableCell_TextDirection]: 'TextDirection',
  [items.historyitem_TableCell_NoWrap]: 'NoWrap',
  [items.historyitem_TableCell_HMerge]: 'HMerge',
} as const;

/** Starts or drops the tracked change of a cell's formatting. */
export class CChangesTableCellPrChange extends TrackedFormattingChange<CTableCell, CTableCellPr> {
  protected create(): CTableCellPr {
    return new CTableCellPr();
  }

  protected set({ PrChange: before, ReviewInfo: info }: TrackedFormatting<CTableCellPr>): void {
    // Only the record of the earlier formatting is exchanged. The formatting in force stays, so
    // nothing is compiled again.
    this.Class.Pr.SetPrChange(before, info);
    this.Class.updateTrackRevisions();
  }
}
registerChange(items.historyitem_TableCell_PrChange, CChangesTableCellPrChange);
