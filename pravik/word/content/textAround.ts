import type { BlockElement } from '../document/documentServices.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';

/** The text in which an element stands, outside of all tables and controls: of the document, a header, a note or a shape. */
export function textAround(element: BlockElement): CDocumentContentBase | null {
  let content = element.Parent as CDocumentContentBase | null;
  while (content?.IsTableCellContent() || content?.IsBlockLevelSdtContent()) {
    const holder = content.GetParent() as (BlockElement & { GetTable?(): BlockElement | null }) | null;
    content = ((holder?.GetTable ? holder.GetTable() : holder)?.Parent ?? null) as CDocumentContentBase | null;
  }
  return content;
}
