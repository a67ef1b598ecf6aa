import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';

/** Takes the cursor to a mark in the text; false for one that stands in no document. */
export function moveCursorToItem(item: CParagraphContentBase): boolean {
  const paragraph = item.GetParagraph();
  const document = paragraph?.LogicDocument;
  const position = document ? paragraph.Get_PosByElement(item) : null;
  if (!position) return false;
  document!.RemoveSelection?.();
  paragraph!.Set_ParaContentPos(position, false, -1, -1, true);
  paragraph!.Document_SetThisElementCurrent(true);
  return true;
}

/** Selects the text between two marks, which must stand in the same text; false when they do not. */
export function selectBetweenItems(start: CParagraphContentBase | null, end: CParagraphContentBase | null): boolean {
  const [first, last] = [start?.GetParagraph(), end?.GetParagraph()];
  const content = first?.Parent?.GetTopDocumentContent();
  if (!first?.Parent || !last?.Parent || !content || content !== last.Parent.GetTopDocumentContent()) return false;
  if (!moveCursorToItem(start!)) return false;
  const from = content.GetContentPosition!(false);
  moveCursorToItem(end!);
  content.SetSelectionByContentPositions!(from, content.GetContentPosition!(false));
  first.LogicDocument!.UpdateSelection?.();
  first.LogicDocument!.UpdateInterface?.();
  return true;
}
