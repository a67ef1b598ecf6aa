import { numbered } from './numbered.ts';

/**
 * A drawing of a sheet, and one within a chart: where it stands, and itself. `pptxDrawing` holds a record of drawings of
 * type 0, that one of type 1, and that the drawing in the record of its kind; charts stand in graphic frames like others.
 */
export const c_oSer_DrawingType = numbered(
  'From',
  'To',
  'Ext',
  'pptxDrawing',
  // The rest is of sheets alone: an upper left corner, a byte of `c_oKweCellAnchorType`, and what protection and print do.
  'Pos',
  'EditAs',
  'ClientData',
  // A chart alone, without a frame of drawings: `Chart2` holds its items. No writer of files makes it.
  'GraphicFrame',
  'Chart2',
  // A drawing that no record tells, or the embedded object whose picture the drawing is: XML in UTF-16.
  'Source',
  // Four bytes: how many drawings lie beneath an embedded object. Without it, all do.
  'Place',
);

/** Properties: a cell, counted from 0 on, and millimetres from its upper left corner. */
export const c_oSer_DrawingFromToType = numbered('Col', 'ColOff', 'Row', 'RowOff');
/** Properties: millimetres. */
export const c_oSer_DrawingPosType = numbered('X', 'Y');
export const c_oSer_DrawingExtType = numbered('Cx', 'Cy');
/** Properties. */
export const c_oSer_DrawingClientDataType = numbered('fLocksWithSheet', 'fPrintsWithSheet');
export const c_oKweCellAnchorType = numbered('cellanchorAbsolute', 'cellanchorOneCell', 'cellanchorTwoCell');
