/*
 * Walks the paragraph's runs in order and turns what is otherwise shown by look alone into named
 * stretches of its text. Three things are carried along the walk: the text collected so far, the
 * stack of complex fields, and the set of comments open at that point. Each piece of a run is
 * judged by their state when it is read, so pieces must be read before the state changes.
 */
import { para_Comment, para_FieldChar, para_Hyperlink } from '../../common/base/codes/paraItems.ts';
import { reviewtype_Add, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { say, type TextMark } from '../../common/view/speech/descriptions.ts';
import type { CComment } from '../annotations/CComment.ts';
import type { ParaComment } from '../annotations/ParaComment.ts';
import { ParagraphComplexFieldStack } from '../fields/ParagraphComplexFieldStack.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { allItems, holdsItems } from './items/itemWalks.ts';
import type { Paragraph } from './Paragraph.ts';
import { partCollector, type TextSigns } from './textRecords.ts';

/**
 * A review type without an entry here gives undefined, and the text then gets no mark for
 * tracking.
 */
const trackedNames: Readonly<Record<number, string>> = {
  [reviewtype_Remove]: 'Deletion',
  [reviewtype_Add]: 'Insertion',
};

/** What colors and lines tell of the text, for those who don't see it. */
export const paragraphReading = methodsOf<Paragraph>()({
  /** Links, commented text and tracked changes. Places are those in the text that `textBetween` gives. */
  getTextMarks(signs: TextSigns): TextMark[] {
    const marks: TextMark[] = [];
    const fields = new ParagraphComplexFieldStack();
    fields.resetPage(this, 0);
    // Comments opened before this paragraph count from its first character, though their start
    // marks are not in it.
    const comments = new Set(this.GetEndInfoByPage(-1)?.Comments);
    const collector = partCollector(signs);
    // Joins a mark to an equal one that ends where it starts: a link over 0–5 and then 5–9 becomes
    // one mark over 0–9.
    const add = (name: string, start: number, end: number, note = ''): void => {
      const index = marks.findLastIndex((mark) => mark.name === name && mark.note === note && mark.end === start);
      if (index < 0) marks.push({ name, note, start, end });
      else marks[index] = { ...marks[index]!, end };
    };
    const read = (run: ParaRun, from: number, to: number): void => {
      // The collector's length before and after a piece gives that piece's place in the text.
      const start = collector.Text!.length;
      run.addTextOf(run.Content.slice(from, to), collector);
      const end = collector.Text!.length;
      // A piece that adds no text would leave a mark of no length.
      if (start === end) return;
      const tracked = trackedNames[run.GetReviewType()];
      if (tracked) add(say(tracked), start, end);
      const isLink = fields.getLink() ?? this.holdersOf(run).some(({ Type }) => Type === para_Hyperlink);
      if (isLink) add(say('Link'), start, end);
      for (const id of comments) {
        const comment = this.LogicDocument?.GetCommentsManager?.()?.GetById(id) as CComment | null | undefined;
        if (!comment || comment.IsSolved()) continue;
        add(
          say('Commented text'),
          start,
          end,
          `${say('Comment')}, ${comment.GetUserName()}: ${comment.GetData().GetText()}`,
        );
      }
    };
    for (const item of allItems(this.Content)) {
      if (item.Type === para_Comment) {
        const mark = item as ParaComment;
        if (mark.IsCommentStart()) comments.add(mark.GetCommentId());
        else comments.delete(mark.GetCommentId());
      } else if (!holdsItems(item))
        item.CheckRunContent((run, from, to) => {
          // A field character is read with the text before it and changes the stack only
          // afterwards. With one at index 3 of a run from 0 to 8, the pieces are 0–4 and 4–8.
          let start = from;
          for (let at = from; at < to; at++) {
            if (run.Content[at]!.Type !== para_FieldChar) continue;
            read(run, start, at + 1);
            fields.checkRunElement(run.Content[at]!);
            start = at + 1;
          }
          read(run, start, to);
          return false;
        });
    }
    return marks;
  },
});
