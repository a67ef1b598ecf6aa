import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { Addable } from '../paragraph/paragraphEditing.ts';

/**
 * What commands ask of the drawing layer while the cursor is in a drawing. Commands that only hand their values on go by
 * their names.
 */
export interface DrawingEditor {
  isSelectedText?(): boolean;
  getMajorParaDrawing?(): ParaDrawing | null;
  remove?(
    direction: number,
    isRemoveWholeElement: boolean,
    isOnlySelection: boolean,
    isOnAddText: boolean,
    isWord: boolean,
  ): boolean;
  paragraphAdd?(item: Addable, isRecalculate: boolean): void;
  canAddComment?(): boolean;
  getParagraphTextPrCopy?(): object | null;
  getParagraphParaPrCopy?(): object | null;
}

/** The commands of the drawing layer that take the values of the text's own. */
export type DrawingCommand =
  | 'paragraphClearFormatting'
  | 'setParagraphAlign'
  | 'setParagraphSpacing'
  | 'setParagraphIndent'
  | 'setParagraphShd'
  | 'setParagraphStyle'
  | 'setParagraphTabs'
  | 'setParagraphContextualSpacing'
  | 'setParagraphKeepLines'
  | 'setParagraphKeepNext'
  | 'setParagraphWidowControl'
  | 'setParagraphBorders'
  | 'paragraphIncDecFontSize'
  | 'paragraphIncDecIndent'
  | 'pasteFormatting'
  | 'cursorMoveToCell'
  | 'cursorMoveStartOfLine'
  | 'cursorMoveEndOfLine'
  | 'selectAll'
  | 'getSelectedElementsInfo'
  | 'startSelectionFromCurPos'
  | 'tableAddRow'
  | 'tableAddCol'
  | 'tableRemoveRow'
  | 'tableRemoveCol'
  | 'tableRemoveCells'
  | 'tableRemoveTable'
  | 'tableSelect'
  | 'tableCheckMerge'
  | 'tableMergeCells'
  | 'tableSplitCell'
  | 'distributeTableCells'
  | 'setTableProps'
  | 'setProps'
  | 'hyperlinkAdd'
  | 'hyperlinkModify'
  | 'hyperlinkRemove'
  | 'hyperlinkCanAdd'
  | 'hyperlinkCheck';
