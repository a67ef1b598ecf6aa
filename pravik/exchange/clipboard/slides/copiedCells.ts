/*
 * Turns cells copied from a table on a slide into frames that can stand alone, each a copy of the
 * frame around the current text with the copied table put in.
 */
import { ExecuteNoHistory } from '../../../common/history/ExecuteNoHistory.ts';
import { CGraphicFrame } from '../../../common/shapes/objects/CGraphicFrame.ts';
import { plainCopy } from '../../../common/shapes/objects/objectTransfer.ts';
import { drawingOfText } from '../../../common/shapes/objects/text/drawingTexts.ts';
import type { CDocument } from '../../../word/document/CDocument.ts';
import type { CTable } from '../../../word/table/CTable.ts';
import type { CSelectedContent } from '../../../word/transfer/CSelectedContent.ts';

/** Cells that were copied from a table on a slide, as a table of their own: it looks as theirs. */
export function copiedCells({ Elements }: CSelectedContent, { targetContent }: CDocument): CGraphicFrame[] {
  const frame = targetContent && drawingOfText(targetContent);
  if (!(frame instanceof CGraphicFrame)) return [];
  // Other blocks are dropped, so a selection without tables gives an empty list.
  const tables = Elements.flatMap(({ Element }) => (Element.IsTable() ? [Element as CTable] : []));
  const copy = (table: CTable): CGraphicFrame => {
    const copied = frame.copy(plainCopy()) as CGraphicFrame;
    copied.parent = frame.parent;
    // The table is copied with the content of the new frame as its parent, and laid out after
    // that.
    copied.setGraphicObject(table.Copy(copied.content));
    copied.recalculate();
    return copied;
  };
  return ExecuteNoHistory(() => tables.map(copy), null, []);
}
