/*
 * Wraps paragraphs, runs, links, tables, rows and cells in small objects that tell their kind and
 * give their children by index. Blocks are wrapped from the top down: a table wraps its rows and
 * cells, a paragraph its items, and a link its own items in turn. What has no wrapper here becomes
 * a shared placeholder, so it still takes up its index. The entry point wraps either the selection
 * or, without one, the whole document.
 */
import type { CDocument } from '../../word/document/CDocument.ts';
import type { BlockElement } from '../../word/document/documentServices.ts';
import type { ParaHyperlink } from '../../word/fields/ParaHyperlink.ts';
import type { CParagraphContentBase } from '../../word/paragraph/items/CParagraphContentBase.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import type { CTable } from '../../word/table/CTable.ts';
import type { CTableRow } from '../../word/table/CTableRow.ts';
import type { CTableCell } from '../../word/table/cell/CTableCell.ts';
import { para_Hyperlink } from '../base/codes/paraItems.ts';

// The elements of a document as scripts see them: each says what it is, and gives what it holds in order.

interface Holder {
  GetElementsCount(): number;
  GetElement(index: number): ApiElement | null;
}
export interface ApiParagraph extends Holder {
  GetClassType(): 'paragraph';
  readonly Paragraph: Paragraph;
  GetNext(): ApiParagraph | null;
}
export interface ApiHyperlink extends Holder {
  GetClassType(): 'hyperlink';
  GetLinkedText(): string;
}
export interface ApiRun {
  GetClassType(): 'run';
  readonly Run: ParaRun;
}
export interface ApiTable extends Holder {
  GetClassType(): 'table';
}
export interface ApiTableRow extends Holder {
  GetClassType(): 'tableRow';
}
export interface ApiTableCell {
  GetClassType(): 'tableCell';
  GetRowIndex(): number;
  GetContent(): Holder;
}
export type ApiElement =
  ApiParagraph | ApiHyperlink | ApiRun | ApiTable | ApiTableRow | ApiTableCell | { GetClassType(): 'other' };

/**
 * The list is fixed when the wrapper is made: items added to the document later do not show. An
 * index outside the list gives null.
 */
const holder = (elements: readonly (ApiElement | null)[]): Holder => ({
  GetElementsCount: () => elements.length,
  GetElement: (index) => elements[index] ?? null,
});

const other: ApiElement = { GetClassType: () => 'other' };

export const runElement = (Run: ParaRun): ApiRun => ({ GetClassType: () => 'run', Run });

/**
 * Links call this again for their content, so runs inside a link are wrapped like those outside
 * it.
 */
function itemElement(item: CParagraphContentBase): ApiElement {
  if (item.IsRun()) return runElement(item as ParaRun);
  if (item.Type !== para_Hyperlink) return other;
  const link = item as ParaHyperlink;
  return {
    ...holder(link.Content.map(itemElement)),
    GetClassType: () => 'hyperlink',
    // The address wins over the anchor: with an empty Value and the Anchor "top" the text is
    // "#top". With neither, the empty Anchor itself is answered, without a lone "#".
    GetLinkedText: () => link.Value || (link.Anchor && `#${link.Anchor}`),
  };
}

export const paragraphElement = (paragraph: Paragraph): ApiParagraph => ({
  ...holder(paragraph.Content.map(itemElement)),
  GetClassType: () => 'paragraph',
  Paragraph: paragraph,
  // The neighbour is wrapped only when asked for, and anew at each call, so wrappers can't be
  // compared by identity. A table that follows gives null, not the paragraph behind it.
  GetNext: () => (paragraph.Next?.IsParagraph() ? paragraphElement(paragraph.Next as Paragraph) : null),
});

const cellElement = (cell: CTableCell): ApiTableCell => ({
  GetClassType: () => 'tableCell',
  GetRowIndex: () => cell.GetRowIndex(),
  // The blocks of a cell are wrapped at each call, unlike rows and cells, which are wrapped along
  // with their table.
  GetContent: () => holder(cell.Content.Content.map((block) => blockElement(block))),
});
const rowElement = (row: CTableRow): ApiTableRow => ({
  ...holder(row.Content.map(cellElement)),
  GetClassType: () => 'tableRow',
});

export function blockElement(block: BlockElement): ApiElement {
  if (block.IsParagraph()) return paragraphElement(block as Paragraph);
  if (!block.IsTable()) return other;
  return { ...holder((block as CTable).Content.map(rowElement)), GetClassType: () => 'table' };
}

/** What is selected, or else the whole document. */
export function chosenElements(document: CDocument): ApiElement[] {
  // A selection that is in use but empty counts as none, so the whole document is taken.
  const isSelected = document.IsSelectionUse() && !document.IsSelectionEmpty();
  if (!isSelected) return document.Content.map((block) => blockElement(block));
  const content = document.getTargetContent();
  return document.getNumberedContent().Elements.map(({ Element }) => {
    // The parent is set before wrapping, so that the selected elements belong to the content they
    // were taken from when wrappers ask them about it.
    Element.Set_Parent(content);
    return blockElement(Element);
  });
}
