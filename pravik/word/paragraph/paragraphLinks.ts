import { reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { ParagraphPermBase, ParagraphPermEnd, ParagraphPermStart } from '../annotations/permissionMarks.ts';
import type { ParagraphPoint } from '../document/elementCursor.ts';
import type { LinkTarget } from '../fields/LinkTarget.ts';
import { findFieldLink } from '../fields/ParagraphComplexFieldStack.ts';
import { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CParagraphContentPos } from './caret/CParagraphContentPos.ts';
import { findPermittedPosition } from './caret/permittedPositions.ts';
import type { RunCheck } from './items/CParagraphContentBase.ts';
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
    return position ? this.linkOfPlace(position) : null;
  },

  linkOfPlace(position: CParagraphContentPos): ParaHyperlink | LinkTarget | null {
    const found = this.GetClassesByPos(position).find((item) => item instanceof ParaHyperlink);
    return (found as ParaHyperlink | undefined) ?? findFieldLink(this.GetComplexFieldsByPos(position));
  },

  /** Who comes to a link by keys stands before it, and not in it. */
  linkBehindCursor(): ParaHyperlink | LinkTarget | null {
    let place: CParagraphContentPos | null = null;
    const take: RunCheck = (run, from, to) => {
      const at = run.Content.slice(from, to).findIndex((element) => element.IsText() || element.IsDrawing());
      if (at < 0) return false;
      place = this.Get_PosByElement(run);
      place?.Add(from + at);
      return true;
    };
    this.CheckRunContent(take, this.Get_ParaContentPos(), this.Get_EndPos(false));
    return place && this.linkOfPlace(place);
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
    return this.textBeside(length, false).text;
  },

  /** The same of the text right behind the cursor. */
  getTextAfterCursor(length: number): string {
    return this.textBeside(length, true).text;
  },

  /** Whether a space follows in which one types on as before it: behind the end of a field, or in another look, one doesn't. */
  goesOnWithSpace(): boolean {
    const run = this.getCurrentRun();
    const { text, run: next } = this.textBeside(1, true);
    if (!run || !next || text !== ' ') return false;
    const holder = run.GetParent();
    // Nobody sees in which language a text was typed.
    const look = next.Pr.Copy();
    look.Lang = run.Pr.Lang;
    if (next.GetParent() !== holder || !look.Is_Equal(run.Pr)) return false;
    const between = holder?.Content.slice(run.GetPosInParent(), next.GetPosInParent()) ?? [];
    return between.every((item) => item.IsRun());
  },

  /** Passes so much of that text, back by less than nothing. Keyboards stop amid letters that share a glyph, too. */
  moveCursorAlongText(length: number): void {
    const { run, at } = this.textBeside(Math.abs(length), length > 0);
    const place = this.Get_PosByElement(run);
    if (!place) return;
    place.Add(at);
    this.placeCursor(place);
  },

  /** The text on one side of the cursor, and where it ends. */
  textBeside(length: number, isForward: boolean): { text: string; run: ParaRun | null; at: number } {
    const current = this.getCurrentRun();
    const isMath = current?.IsMathRun() === true;
    const cursor = this.Get_ParaContentPos();
    const parts = isForward
      ? this.partsBetween(cursor, this.Get_EndPos(false))
      : this.partsBetween(this.Get_StartPos(), cursor).reverse();
    const beside: ReturnType<Paragraph['textBeside']> = { text: '', run: null, at: 0 };
    for (const { run, from, to } of parts) {
      // An equation has places above and below each other: the letters beside the cursor are those of its run.
      if (isMath && run !== current) continue;
      if (run.IsMathRun() !== isMath || (isForward && run.isHidden())) break;
      if (run.GetReviewType() === reviewtype_Remove) continue;
      for (let passed = 0; passed < to - from; passed++) {
        const element = run.Content[isForward ? from + passed : to - 1 - passed]!;
        const isText = element.IsText() || element.IsSpace() || (element.IsMathText() && !element.IsPlaceholder());
        const letter = isText ? String.fromCodePoint(element.GetCodePoint()) : '';
        if (!letter || beside.text.length + letter.length > length) return beside;
        beside.text = isForward ? beside.text + letter : letter + beside.text;
        beside.run = run;
        beside.at = isForward ? from + passed + 1 : to - 1 - passed;
      }
    }
    return beside;
  },

  /** Goes back over text that is marked as removed, be it only the mark of a letter, to the letter that people see. */
  leaveRemovedText(): void {
    const parts = this.partsBetween(this.Get_StartPos(), this.Get_ParaContentPos());
    const seen = parts.findLast(({ run }) => run.GetReviewType() !== reviewtype_Remove);
    const place = seen && seen !== parts.at(-1) && this.Get_PosByElement(seen.run);
    if (!place) return;
    place.Add(seen.to);
    this.placeCursor(place);
  },
});
