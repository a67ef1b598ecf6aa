import { numbered } from './numbered.ts';

/** A drawing of a sheet, and one within a chart: where it stands, and itself. */
export const c_oSer_DrawingType = numbered('From', 'To', 'Ext', 'pptxDrawing');
