import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';

/** Nothing of the paragraph is selected, not even its end: the selection only comes to its start. */
const isOnlyReached = (element: CDocumentContentElementBase | undefined): boolean => {
  if (element?.IsBlockLevelSdt()) {
    const [first, ...others] = element.getSelectedParagraphs();
    return !others.length && isOnlyReached(first);
  }
  if (!element?.IsParagraph()) return false;
  const paragraph = element as Paragraph;
  const isSelected = paragraph.ApplyToAll || !paragraph.Selection.Use || paragraph.Selection_CheckParaEnd();
  const isEmpty = paragraph.IsSelectionEmpty(false) && paragraph.IsSelectionFromStart();
  return !isSelected && (isEmpty || paragraph.isBehindAnchorsOnly(paragraph.getSelectedRange()[1]));
};

/** Who selects whole lines with the keys ends at the start of the next paragraph, and doesn't mean that one. */
export const withoutReachedEnd = <Element extends CDocumentContentElementBase>(
  selected: readonly Element[],
): readonly Element[] => (selected.length > 1 && isOnlyReached(selected.at(-1)) ? selected.slice(0, -1) : selected);
