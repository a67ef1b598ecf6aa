/*
 * Turns the word processor's model into small read-only wrappers that scripts can walk.
 * chosenElements is the entry: it takes the selection or the whole body and passes each block to
 * blockElements, which recurses through content controls, while itemElements does the same for
 * what stands inside a paragraph. Paragraphs, links, tables and rows gather their children when
 * they are wrapped, so a wrapper keeps that list even if the model changes later. Texts, spans and
 * what a cell holds are read from the model at each call.
 */
import { para_Hyperlink, para_InlineLevelSdt, para_Math } from '../../common/base/codes/paraItems.ts';
import type { CBlockLevelSdt } from '../../word/controls/CBlockLevelSdt.ts';
import type { CInlineLevelSdt } from '../../word/controls/CInlineLevelSdt.ts';
import type { CDocument } from '../../word/document/CDocument.ts';
import type { BlockElement } from '../../word/document/documentServices.ts';
import type { ParaHyperlink } from '../../word/fields/ParaHyperlink.ts';
import type { ParaMath } from '../../word/math/ParaMath.ts';
import type { CParagraphContentBase } from '../../word/paragraph/items/CParagraphContentBase.ts';
import { isBlockToGo } from '../../word/paragraph/joinedParagraphs.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import type { CTable } from '../../word/table/CTable.ts';
import type { CTableRow } from '../../word/table/CTableRow.ts';
import type { CTableCell } from '../../word/table/cell/CTableCell.ts';

// The elements of a document as scripts see them: each says what it is, and gives what it holds in order. What stands in a
// content control stands in the text like anything else.

interface Holder {
  GetElementsCount(): number;
  GetElement(index: number): ApiElement | null;
}
export interface ApiParagraph extends Holder {
  GetClassType(): 'paragraph';
  readonly Paragraph: Paragraph;
  /**
   * Null as soon as the very next block is no paragraph, for example a table, even if paragraphs
   * follow behind it.
   */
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
export interface ApiEquation {
  GetClassType(): 'equation';
  /** As it can be typed. */
  GetText(): string;
}
export interface ApiTable extends Holder {
  GetClassType(): 'table';
}
export interface ApiTableRow extends Holder {
  GetClassType(): 'tableRow';
  /** How many columns are free before its first cell. */
  GetColumnsBefore(): number;
}
export interface ApiTableCell {
  GetClassType(): 'tableCell';
  /** How many columns and rows were merged into it. */
  GetSpan(): { readonly columns: number; readonly rows: number };
  GetRowIndex(): number;
  GetContent(): Holder;
}
export type ApiElement = ApiParagraph | ApiHyperlink | ApiRun | ApiEquation | ApiTable | ApiTableRow | ApiTableCell;

/**
 * An index outside the list gives null instead of undefined: with two elements, GetElement(2) is
 * null.
 */
const holder = (elements: readonly ApiElement[]): Holder => ({
  GetElementsCount: () => elements.length,
  GetElement: (index) => elements[index] ?? null,
});

export const runElement = (Run: ParaRun): ApiRun => ({ GetClassType: () => 'run', Run });

/**
 * Gives a list because one item can become none, one or several elements. An inline content
 * control dissolves into what it holds, and kinds that scripts have no element for vanish, so
 * indexes here needn't match those in the paragraph's Content.
 */
function itemElements(item: CParagraphContentBase): ApiElement[] {
  if (item.IsRun()) return [runElement(item as ParaRun)];
  if (item.Type === para_InlineLevelSdt) return (item as CInlineLevelSdt).Content.flatMap(itemElements);
  if (item.Type === para_Math)
    return [{ GetClassType: () => 'equation', GetText: () => (item as ParaMath).GetSelectedText(true) ?? '' }];
  if (item.Type !== para_Hyperlink) return [];
  const link = item as ParaHyperlink;
  return [
    {
      ...holder(link.Content.flatMap(itemElements)),
      GetClassType: () => 'hyperlink',
      GetLinkedText: () => link.url,
    },
  ];
}

export const paragraphElement = (paragraph: Paragraph): ApiParagraph => ({
  ...holder(paragraph.Content.flatMap(itemElements)),
  GetClassType: () => 'paragraph',
  Paragraph: paragraph,
  GetNext: () => (paragraph.Next?.IsParagraph() ? paragraphElement(paragraph.Next as Paragraph) : null),
});

/**
 * The row is needed besides the cell: the vertical merge is counted by the table, from the cell's
 * and the row's index.
 */
const cellElement = (cell: CTableCell, row: CTableRow): ApiTableCell => ({
  GetClassType: () => 'tableCell',
  GetSpan: () => ({ columns: cell.GetGridSpan(), rows: row.Table.GetVMergeCount(cell.Index, row.Index) }),
  GetRowIndex: () => cell.GetRowIndex(),
  GetContent: () => holder(cell.Content.Content.flatMap(blockElements)),
});
/**
 * Cells merged into another are dropped, so positions shift: if the first of three cells is merged
 * away, element 0 is the cell with Index 1. GetSpan of the cell that stays tells about the rest.
 */
const rowElement = (row: CTableRow): ApiTableRow => ({
  ...holder(row.Content.filter((cell) => !cell.IsMergedCell()).map((cell) => cellElement(cell, row))),
  GetClassType: () => 'tableRow',
  GetColumnsBefore: () => row.columnsBefore,
});

/**
 * The hidden test comes before all others, so a hidden content control takes everything in it
 * along. A control that is shown adds its blocks to the list of its surroundings.
 */
export function blockElements(block: BlockElement): ApiElement[] {
  if (block.isHidden() || isBlockToGo(block)) return [];
  if (block.IsParagraph()) return [paragraphElement(block as Paragraph)];
  if (block.IsBlockLevelSdt()) return (block as CBlockLevelSdt).Content.Content.flatMap(blockElements);
  if (!block.IsTable()) return [];
  // Rows are not filtered as cells are: a row whose cells are all merged away still has its
  // element, with a count of 0, and row numbers match the table.
  return [{ ...holder((block as CTable).Content.map(rowElement)), GetClassType: () => 'table' }];
}

/** What is selected, or else the whole document. */
export function chosenElements(document: CDocument): ApiElement[] {
  // A selection that is in use but empty counts as none, and the whole document is taken.
  const isSelected = document.IsSelectionUse() && !document.IsSelectionEmpty();
  if (!isSelected) return document.Content.flatMap(blockElements);
  const content = document.getTargetContent();
  return document.getNumberedContent().Elements.flatMap(({ Element }) => {
    // The parent is set before wrapping, since blockElements at once asks the block whether it is
    // hidden and walks its content.
    Element.Set_Parent(content);
    return blockElements(Element);
  });
}
