/*
 * Holds the application's title and the caption for the panel of cells.
 */
import { texts } from '../../../../common/main/lib/util/Locale.ts';

export const sheetTexts = texts('SSE.Controllers.Main', {
  titleText: 'Quorvane Spreadsheet Editor',
});

export const cellPaneTexts = texts('SSE.Views.CellPanel', { textCells: 'Cells' });
