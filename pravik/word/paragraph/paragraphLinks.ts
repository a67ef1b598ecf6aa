import { reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { ParagraphPermBase, ParagraphPermEnd, ParagraphPermStart } from '../annotations/permissionMarks.ts';
import type { ParagraphPoint } from '../document/elementCursor.ts';
import type { LinkTarget } from '../fields/LinkTarget.ts';
import { findFieldLink } from '../fields/ParagraphComplexFieldStack.ts';
import { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import type { CParagraphContentPos } from './caret/CParagraphContentPos.ts';
import { findPermittedPosition } from './caret/permittedPositions.ts';
import { allItems } from './items/itemWalks.ts';
import type { Paragraph } from './Paragraph.ts';

/** What the document asks of the text at a place. */
export const paragraphLinks = methodsOf<Paragraph>()({
  paragraphAt(x: number, y: number, page: number): ParagraphPoint {
    return { Paragraph: this, x, y, page };
  },

  /** The link whose text lies under a point: fields can be some, too. */
  findHyperlinkAt(x: number, y: number, page: number): ParaHyperlink | LinkTarget | null {
    const search = this.getSearchPosByXY(x, y, page);
    const position = search.isInText() ? search.getInTextPos() : null;
    if (!position) return null;
    const found = this.GetClassesByPos(position).find((item) => item instanceof ParaHyperlink);
    return (found as ParaHyperlink | undefined) ?? findFieldLink(this.GetComplexFieldsByPos(position));
  },

  /** The ranges around the cursor that only some may edit. */
  permissionsAtCursor(): string[] {
    return this.GetPermRangesByPos(this.Get_ParaContentPos());
  },
  GetPermRangesByPos(position: CParagraphContentPos): string[] {
    const ranges = new Set(this.Parent?.GetPrevElementEndInfo(this)?.PermRanges);
    for (const item of allItems(this.Content)) {
      if (!(item instanceof ParagraphPermBase)) continue;
      if (this.Get_PosByElement(item)!.Compare(position) >= 0) break;
      if (item instanceof ParagraphPermStart) ranges.add(item.rangeId ?? '');
      else ranges.delete(item.rangeId ?? '');
    }
    return [...ranges];
  },

  /** Whether a permitted range ends between a place and the next letter on one side. */
  isEdgeOfPermRange(id: string, position: CParagraphContentPos, isForward: boolean): boolean {
    const Edge = isForward ? ParagraphPermEnd : ParagraphPermStart;
    const [start, end] = isForward ? [position, this.Get_EndPos(false)] : [this.Get_StartPos(), position];
    const parts = this.partsBetween(start, end).filter(({ from, to }) => from < to);
    const next = (isForward ? parts[0] : parts.at(-1))?.run;
    const letter = next && this.Get_PosByElement(next);
    const isBetween = (place: CParagraphContentPos): boolean => {
      const [first, last] = isForward ? [position, letter] : [letter, position];
      return !(first && place.Compare(first) < 0) && !(last && place.Compare(last) > 0);
    };
    return [...allItems(this.Content)].some(
      (item) => item instanceof Edge && item.rangeId === id && isBetween(this.Get_PosByElement(item)!),
    );
  },

  /** A place beside a permitted range is as good as one in it, where no text lies between them. */
  CorrectPosToPermRanges(position: CParagraphContentPos): CParagraphContentPos {
    if (this.GetPermRangesByPos(position).length) return position;
    return findPermittedPosition(this, position, true) ?? findPermittedPosition(this, position, false) ?? position;
  },

  /**
   * Plain text right before the cursor, at most so many units long; it ends at the first thing that is no text. Keyboards
   * correct what they are shown by taking away as many letters: no picture or note may stand among them. Text that is
   * marked as removed is passed over: nobody goes on with it.
   */
  getTextBeforeCursor(length: number): string {
    const run = this.getCurrentRun();
    // An equation has places above and below each other: the letters beside the cursor are those of its run.
    const isMath = run?.IsMathRun() === true;
    const parts = isMath
      ? [{ run, from: 0, to: run.State.ContentPos }]
      : this.partsBetween(this.Get_StartPos(), this.Get_ParaContentPos());
    let text = '';
    for (const part of parts.reverse()) {
      if (part.run.IsMathRun() !== isMath) return text;
      if (part.run.GetReviewType() === reviewtype_Remove) continue;
      for (let at = part.to - 1; at >= part.from; at--) {
        const element = part.run.Content[at]!;
        const isText = element.IsText() || element.IsSpace() || (element.IsMathText() && !element.IsPlaceholder());
        const letter = isText ? String.fromCodePoint(element.GetCodePoint()) : '';
        if (!letter || text.length + letter.length > length) return text;
        text = letter + text;
      }
    }
    return text;
  },

  isBehindRemovedText(): boolean {
    const before = this.partsBetween(this.Get_StartPos(), this.Get_ParaContentPos()).at(-1);
    return before?.run.GetReviewType() === reviewtype_Remove;
  },

  /** The same of the text right behind the cursor; it ends where removed text stands, too. */
  getTextAfterCursor(length: number): string {
    let text = '';
    this.CheckRunContent(
      (run, from, to) => {
        if (to === from) return false;
        if (run.IsMathRun() || run.isHidden() || run.GetReviewType() === reviewtype_Remove) return true;
        for (let at = from; at < to; at++) {
          const element = run.Content[at]!;
          const letter = element.IsText() || element.IsSpace() ? String.fromCodePoint(element.GetCodePoint()) : '';
          if (!letter || text.length + letter.length > length) return true;
          text += letter;
        }
        return false;
      },
      this.Get_ParaContentPos(),
      this.Get_EndPos(false),
    );
    return text;
  },
});
