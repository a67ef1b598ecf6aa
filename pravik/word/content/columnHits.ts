import type { DocumentPageColumn } from '../document/DocumentPage.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';

/** The column nearest to a place across the page; what is empty gives way to the column on its left. */
function columnAt(columns: readonly DocumentPageColumn[], x: number, first: number, last: number): number {
  let end = last;
  while (end > first && columns[end]!.Empty) end--;
  for (let column = first; column < end; column++)
    if (x < (columns[column]!.XLimit + columns[column + 1]!.X) / 2) return column;
  return end;
}

/** The element under a point of a page with columns. */
export function elementAtPoint(content: CDocumentContentBase, x: number, y: number, page: number): number {
  const record = content.Pages[page]!;
  for (const paragraph of record.EndSectionParas as CDocumentContentBase['Content']) {
    const { Left, Right, Top, Bottom } = paragraph.Get_PageBounds(0);
    if (x > Left && x < Right && y > Top && y < Bottom) return paragraph.Index;
  }
  const { Sections } = record;
  const section = Sections.find((_, index) => index === Sections.length - 1 || y < Sections[index + 1]!.Y)!;
  const { Pos, EndPos } = section.Columns[columnAt(section.Columns, x, 0, section.Columns.length - 1)]!;
  for (let index = Pos; index < EndPos; index++)
    if (y < content.Content[index + 1]!.Get_PageBounds(0).Top) return index;
  return EndPos;
}

/** Which part of an element stands at a place across the page: one that runs on has a part in each column. */
export function elementPartAtPoint(content: CDocumentContentBase, position: number, x: number, page: number): number {
  const element = content.Content[position];
  const section = content.Pages[page]?.Sections.find(({ Pos, EndPos }) => Pos <= position && position <= EndPos);
  if (!element || !section) return 0;
  const count = section.Columns.length;
  const passed = (page - element.GetRelativeStartPage()) * count;
  const start = element.GetStartColumn();
  const last = Math.min(start + element.GetPagesCount() - 1 - passed, count - 1);
  const column = columnAt(section.Columns, x, passed > 0 ? 0 : start, Math.max(last, 0));
  return element.GetElementPageIndex(page, column, count, section.Index);
}
