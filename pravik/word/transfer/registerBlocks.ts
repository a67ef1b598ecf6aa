import { para_Hyperlink, para_NewLine, para_Space, para_Tab, para_Text } from '../../common/base/codes/paraItems.ts';
import { g_oTableId } from '../../common/base/globals.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { BlockElement } from '../document/documentServices.ts';
import type { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CTable } from '../table/CTable.ts';
import type { CTableRow } from '../table/CTableRow.ts';

// Text that was read outside of the history becomes part of the document as it is. Each object is written down whole
// when it is registered, so those that it names come before it. A copy would cost several times as much.

const plainElements: ReadonlySet<number> = new Set([para_Text, para_Space, para_Tab, para_NewLine]);

/** Whether an item holds nothing but letters: other things have parts with ids of their own. */
const isPlain = (item: CParagraphContentBase): boolean =>
  item.IsRun()
    ? item.IsParaEndRun() || item.Content.every(({ Type }) => plainElements.has(Type))
    : item.Type === para_Hyperlink && (item as ParaHyperlink).Content.every(isPlain);

function registerItem(item: CParagraphContentBase): void {
  if (item.Type === para_Hyperlink) for (const inner of (item as ParaHyperlink).Content) registerItem(inner);
  g_oTableId.Add(item, item.Id);
}

function registerParagraph(paragraph: Paragraph): void {
  const { TextPr } = paragraph;
  g_oTableId.Add(TextPr, TextPr.Id);
  for (const item of paragraph.Content) registerItem(item);
  g_oTableId.Add(paragraph, paragraph.Id);
  paragraph.Recalc_CompiledPr();
  paragraph.Recalc_RunsCompiledPr();
}

function registerRow(row: CTableRow, table: CTable): CTableRow {
  row.Table = table;
  for (const cell of row.Content) {
    const { Content: text } = cell;
    text.Content = text.Content.map((block) => registerBlock(block as BlockElement, text));
    for (let index = 0; index < text.Content.length; index += 2) text.linkAround(index);
    text.private_ReindexContent();
    g_oTableId.Add(text, text.Id);
    g_oTableId.Add(cell, cell.Id);
    cell.Recalc_CompiledPr();
  }
  g_oTableId.Add(row, row.Id);
  return row;
}

/** Answers the block that belongs to the document now: the given one, or a copy where it has more than text. */
export function registerBlock(block: BlockElement, content: CDocumentContentBase): BlockElement {
  if (block.IsTable()) return (block as CTable).copyWith(content, registerRow);
  const paragraph = block.IsParagraph() ? (block as Paragraph) : null;
  if (!paragraph?.Content.every(isPlain) || paragraph.SectPr) return block.Copy(content, { CopyReviewPr: true });
  registerParagraph(paragraph);
  return paragraph;
}
