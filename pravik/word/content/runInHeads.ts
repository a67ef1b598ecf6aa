import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';

// Where the mark of a paragraph is hidden, the next one goes on behind its text. Contracts set their headings so: these stand
// in the line of the text, and are paragraphs of their own for the table of contents.

/** With less room than this, the text begins below. */
const leastRoom = 15;

interface PlaceBehind {
  readonly x: number;
  readonly top: number;
  readonly baseLine: number;
}

const isText = (element: CDocumentContentElementBase): element is Paragraph => element.IsParagraph();
const isFromRight = (paragraph: Paragraph): boolean => paragraph.Get_CompiledPr2(false).ParaPr.Bidi === true;

/** Where an element begins behind the text before it; null for one that begins below. */
export function placeBehindHead(
  head: CDocumentContentElementBase,
  element: CDocumentContentElementBase,
): PlaceBehind | null {
  if (!isText(head) || !isText(element) || !head.isMarkHidden() || !head.IsInline()) return null;
  if (head.IsEmpty() || head.isHidden() || head.Get_SectionPr() || element.HaveNumbering()) return null;
  if (isFromRight(head) || isFromRight(element)) return null;
  const { X, Y, W, BaseLine, XLimit } = head.GetLastRangeVisibleBounds();
  const x = X + W - (head.GetParaEndRun()?.Content.at(-1)?.GetWidthVisible() ?? 0);
  return XLimit - x < leastRoom ? null : { x, top: Y, baseLine: Y + BaseLine };
}

/** Brings the first line of a paragraph down to that of the higher letters before it. */
export function alignWithHead(element: CDocumentContentElementBase, { baseLine }: PlaceBehind): void {
  const { Pages, Lines } = element as Paragraph;
  const [page, line] = [Pages[0], Lines[0]];
  const by = page && line && page.EndLine >= 0 ? baseLine - page.Y - line.Y : 0;
  if (by > 0) element.Shift(0, 0, by);
}
