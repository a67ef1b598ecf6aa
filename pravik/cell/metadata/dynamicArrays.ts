import { historyitem_Workbook_Metadata } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { Range } from '../base/Range.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { UndoRedoData_CellValueData, UndoRedoData_FromTo } from '../history/UndoRedoData.ts';
import { g_oUndoRedoWorkbook } from '../history/undoRedoClasses.ts';
import type { CCellValue } from '../sheet/cells/CCellValue.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { CDynamicArrayProperties, CFutureMetadataBlock, CMetadata, CMetadataBlockExt } from './CMetadata.ts';

const kind = 'XLDAPR';

interface MetadataState {
  readonly metadata: CMetadata | null;
}

g_oUndoRedoWorkbook.register(
  historyitem_Workbook_Metadata,
  (workbook, { from, to }: UndoRedoData_FromTo<MetadataState>, isUndo) => {
    workbook.metadata = (isUndo ? from : to).metadata;
  },
);

function record(from: MetadataState, to: MetadataState): void {
  const data = new UndoRedoData_FromTo<MetadataState>(from, to);
  sheetHistory().Add(g_oUndoRedoWorkbook, historyitem_Workbook_Metadata, null, null, data);
}
/** Tells the history and others of what cells needed that were made beside their sheet, while nothing was recorded. */
export function recordMetadata(workbook: Workbook): void {
  const { metadataBefore: before, metadata } = workbook;
  if (!before || !sheetHistory().Is_On()) return;
  workbook.metadataBefore = null;
  record(before, { metadata });
}

/** The number by which cells tell that their formula fills as many cells as it needs. */
export function dynamicArrayNumber(workbook: Workbook): number {
  recordMetadata(workbook);
  const before = workbook.metadata;
  const last = before?.getLastDynamicArrayPropertiesByType(kind);
  if (last?.index && last.dynamicArrayProperties.fDynamic && !last.dynamicArrayProperties.fCollapsed) return last.index;
  const metadata = before?.clone() ?? new CMetadata();
  const extension = new CMetadataBlockExt();
  extension.dynamicArrayProperties = Object.assign(new CDynamicArrayProperties(), {
    fDynamic: true,
    fCollapsed: false,
  });
  const type = metadata.getOrCreateMetadataType(kind)!;
  const future = metadata.getOrCreateFutureMetadata(kind);
  future.futureMetadataBlocks.push(new CFutureMetadataBlock([extension]));
  const index = metadata.addCellMetadataBlock(type, future);
  workbook.metadata = metadata;
  if (sheetHistory().Is_On()) record({ metadata: before }, { metadata });
  else workbook.metadataBefore ??= { metadata: before };
  return index;
}

/**
 * What a cell gets that has the formula of another one. A formula that works on all values of what it names does so there, too,
 * and fills as many cells as it needs.
 */
export function copiedFormula(
  formula: string,
  value: CCellValue | null,
  { formulaRef, cm }: Pick<UndoRedoData_CellValueData, 'formulaRef' | 'cm'>,
  workbook: Workbook,
  row: number,
  col: number,
): UndoRedoData_CellValueData {
  const isOfAll = formulaRef !== null && (cm !== null || formulaRef.isOneCell());
  if (!isOfAll) return new UndoRedoData_CellValueData(formula, value);
  const own = new Range(col, row, col, row);
  return new UndoRedoData_CellValueData(formula, value, own, null, cm === null ? null : dynamicArrayNumber(workbook));
}
