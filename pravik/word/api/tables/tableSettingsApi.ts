import { styletype_Table } from '../../../common/base/codes/binary/documentProperties.ts';
import { historydescription_Document_EditTable } from '../../../common/base/codes/historyDescriptions.ts';
import { c_oKweShd } from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { CreateNoFillUniFill, CreateUniFillByUniColor } from '../../../common/format/fills/createFill.ts';
import { CorrectUniColor, type kwe_CColor } from '../../../common/format/interface/kwe_CColor.ts';
import type { PlainShd } from '../../../common/formatting/CDocumentShd.ts';
import { CTableLook } from '../../../common/formatting/table/CTableLook.ts';
import { CTableProp, CTablePropLook } from '../../interface/tableRecords.ts';
import type { CStyles } from '../../styles/CStyles.ts';
import type { CTable } from '../../table/CTable.ts';
import type { AreaBorders } from '../../table/tableSettings.ts';
import { borderFrom, shadingFrom } from '../formatting/paragraphFormattingApi.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';
import { drawTableStyle } from './tableStylePreview.ts';
import { applyTable, readBackground, readCellLooks, readTable } from './wholeTableSettings.ts';

/** A table style to choose. */
export interface TableStylePreview {
  id: string;
  name: string;
  /** The address of its picture. */
  image: string;
}

const lookFlags = ['FirstRow', 'LastRow', 'BandHor', 'FirstCol', 'LastCol', 'BandVer'] as const;
const borderSides = ['Left', 'Top', 'Right', 'Bottom', 'InsideV', 'InsideH'] as const;
const lastPriority = 99;
/** So many pictures are drawn at a time: between two batches people go on working. */
const batchSize = 12;

/** Cells on slides know fills alone, and without one they show that of their style. */
const fillFrom = (color: kwe_CColor | null): PlainShd => ({
  Value: c_oKweShd.Clear,
  Unifill: color ? CreateUniFillByUniColor(CorrectUniColor(color, null)!) : CreateNoFillUniFill(),
});

function lookFrom(given?: CTablePropLook): CTableLook {
  const look = new CTableLook();
  for (const flag of lookFlags) look[flag] = given?.[flag] ?? look[flag];
  return look;
}

/** Settings of the table at the cursor. */
export const tableSettingsApi = methodsOf<kwe_docs_api>()({
  getTargetTable(): CTable | null {
    return this.logicDocument?.onTarget('getCurrentTable') ?? null;
  },

  /** The styles that tables can have. */
  getTableStyles(): CStyles | null {
    return this.logicDocument?.Styles ?? null;
  },

  kwe_getTableProps(): CTableProp | null {
    const table = this.getTargetTable();
    if (!table) return null;
    const record = new CTableProp();
    record.TableLook = new CTablePropLook();
    for (const flag of lookFlags) record.TableLook[flag] = table.Get_TableLook()[flag];
    record.TableStyle = table.Get_Style();
    const { width, height } = table.getCellSize();
    record.ColumnWidth = width;
    record.RowHeight = height;
    readBackground(table, table.areaCells(false), record);
    return record;
  },

  /**
   * All settings of the table at the cursor, for a dialog. Borders and background are those of the selected cells, or of
   * the whole table.
   */
  kwe_getTableSettings(isWhole: boolean): CTableProp | null {
    const table = this.getTargetTable();
    const record = this.kwe_getTableProps();
    if (!table || !record) return null;
    readTable(table, record);
    readCellLooks(table, table.areaCells(isWhole), record);
    return record;
  },

  /** Whether several cells are selected. */
  kwe_hasSelectedCells(): boolean {
    return this.getTargetTable()?.IsCellSelection() ?? false;
  },

  /** Applies what is set in a record, as one step to undo. */
  tblApply(record: CTableProp): void {
    const table = this.getTargetTable();
    if (!table) return;
    this.logicDocument?.edit(historydescription_Document_EditTable, () => {
      const { TableLook, TableStyle, CellsBackground, CellBorders, ColumnWidth, RowHeight } = record;
      if (TableStyle !== undefined || TableLook) table.private_AddPrChange();
      if (TableStyle !== undefined) table.Set_TableStyle(TableStyle);
      if (TableLook) {
        const look = table.Get_TableLook().Copy();
        for (const flag of lookFlags) look[flag] = TableLook[flag] ?? look[flag];
        table.Set_TableLook(look);
      }
      const cells = table.areaCells(!record.CellSelect);
      if (CellsBackground) {
        const color = CellsBackground.Value === 0 ? (CellsBackground.Color ?? null) : null;
        const shading = table.bPresentation ? fillFrom(color) : shadingFrom(color);
        for (const cell of cells) cell.Set_Shd(shading);
      }
      if (CellBorders) {
        const borders: AreaBorders = {};
        for (const side of borderSides) {
          const border = CellBorders[side] && borderFrom(CellBorders[side]);
          // The shades that texts know have no place in the file of a slide.
          if (table.bPresentation) border?.Unifill?.convertToPPTXMods();
          borders[side] = border;
        }
        table.setAreaBorders(cells, borders);
      }
      if (ColumnWidth !== undefined) table.SetColumnWidth(ColumnWidth);
      if (RowHeight !== undefined) table.setRowHeights(RowHeight);
      applyTable(table, record);
    });
  },

  /** The address of a picture of one style in a look; empty where there is no such style. */
  kwe_drawTableStyle(id: string, look?: CTablePropLook): string {
    const { logicDocument: document } = this;
    const styles = this.getTableStyles();
    return document && styles?.Style[id] ? drawTableStyle(document, styles, id, lookFrom(look)) : '';
  },

  /** Draws all table styles in a look, and sends them in batches. A later request ends this one. */
  kwe_generateTableStyles(given?: CTablePropLook): void {
    const document = this.logicDocument;
    const styles = this.getTableStyles();
    if (!document || !styles) return;
    clearTimeout(this.tableStylesTimer);
    const look = lookFrom(given);
    const shown = Object.entries(styles.Style)
      .filter(([, style]) => style.GetType() === styletype_Table && !style.hidden && !style.semiHidden)
      .sort(([, first], [, second]) => (first.uiPriority ?? lastPriority) - (second.uiPriority ?? lastPriority));
    this.sendEvent('kwe_onBeginTableStylesPreview', shown.length);
    const draw = (start: number): void => {
      const batch = shown.slice(start, start + batchSize).map(([id, style]): TableStylePreview => {
        return { id, name: style.GetName() ?? '', image: drawTableStyle(document, styles, id, look) };
      });
      this.sendEvent('kwe_onAddTableStylesPreview', batch);
      const next = start + batchSize;
      if (next < shown.length) this.tableStylesTimer = setTimeout(() => draw(next));
      else this.sendEvent('kwe_onEndTableStylesPreview');
    };
    draw(0);
  },
});
