import { methodsOf } from '../../common/base/methods.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import { endsOfWords } from '../../common/text/partsOfLine.ts';
import { isIdeographic } from '../../common/text/scripts.ts';
import { isRunKept } from '../document/forms/findControl.ts';
import { noteOf } from '../run/elements/noteReferences.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CParagraphRunElements } from './CParagraphRunElements.ts';
import type { CParagraphContentPos } from './caret/CParagraphContentPos.ts';
import type { Paragraph } from './Paragraph.ts';
import { CParagraphSearchPos, endsWord, type Letters } from './search/CParagraphSearchPos.ts';

/** A word has so many letters at most, as far as dictionaries know them. */
const farthestWord = 50;

/** A word or a sentence; never empty. */
export interface TextRange {
  Start: CParagraphContentPos;
  End: CParagraphContentPos;
}

/** The word and the sentence at the cursor. */
export const paragraphWords = methodsOf<Paragraph>()({
  GetCurrentWord(direction = 0): string {
    return this.readRange(this.partOfRange(this.private_GetCurrentWordParaPos(), direction));
  },

  ReplaceCurrentWord(direction: number, text: string): boolean {
    return this.replaceRange(this.partOfRange(this.private_GetCurrentWordParaPos(), direction), text);
  },

  GetCurrentSentence(direction = 0): string {
    return this.readRange(this.partOfRange(this.private_GetCurrentSentenceParaPos(), direction));
  },

  ReplaceCurrentSentence(direction: number, text: string): boolean {
    return this.replaceRange(this.partOfRange(this.private_GetCurrentSentenceParaPos(), direction), text);
  },

  readRange(range: TextRange | null): string {
    return range && !this.Selection.Use ? this.textOfRange(range.Start, range.End) : '';
  },

  replaceRange(range: TextRange | null, text: string): boolean {
    if (!range || this.Selection.Use || this.isRangeKept(range.Start, range.End)) return false;
    return this.private_ReplaceSubstring(text, range.Start, range.End);
  },

  /** A locked control holds some of the text: all of it stays. People hear why. */
  isRangeKept(start: CParagraphContentPos, end: CParagraphContentPos): boolean {
    const isKept = this.partsBetween(start, end).some(({ run }) => isRunKept(run));
    if (isKept) this.LogicDocument?.tellLocked?.();
    return isKept;
  },

  /** All of it (0), the part before the cursor (-1) or the part behind it (1). */
  partOfRange(range: TextRange | null, direction: number): TextRange | null {
    if (!range || !direction) return range;
    const { Start, End } = range;
    const cursor = this.Get_ParaContentPos();
    const middle = cursor.Compare(Start) < 0 ? Start : cursor;
    return direction < 0 ? { Start, End: middle } : { Start: middle, End };
  },

  /** The cursor belongs to the word that it touches, not to the punctuation beside it. */
  private_GetCurrentWordParaPos(): TextRange | null {
    const cursor = this.Get_ParaContentPos();
    let before = this.GetPrevRunElement(cursor);
    let after = this.GetNextRunElement(cursor);
    const isAtMark = before?.IsText() && after?.IsText() && before.IsPunctuation() !== after.IsPunctuation();
    // Some marks are a part of the word, as in "89.50".
    if (isAtMark && this.wordAround(cursor, false).start.Compare(cursor) >= 0) {
      if (after!.IsPunctuation()) after = null;
      else before = null;
    }
    if (before?.IsText() && after?.IsText() && endsWord(before, after, this.wordEndsAround(cursor))) before = null;
    let Start = cursor;
    let End = cursor;
    if (after?.IsText()) {
      const search = new CParagraphSearchPos();
      search.SetTrimSpaces(true);
      this.Get_WordEndPos(search, cursor);
      End = search.Found && search.UpdatePos ? search.Pos : this.Get_EndPos(false);
    }
    if (before?.IsText()) {
      const search = new CParagraphSearchPos();
      this.Get_WordStartPos(search, cursor);
      Start = search.Found && search.UpdatePos ? search.Pos : this.Get_StartPos();
    }
    return this.isSamePlace(Start, End) ? null : { Start, End };
  },

  /** The letters near a place behind which a word ends where ideographs meet others: lines may end behind any of these. */
  wordEndsAround(place: CParagraphContentPos): Letters {
    const [before, after] = [true, false].map((isReverse) => {
      const collector = new CParagraphRunElements(place, farthestWord, null, isReverse);
      if (isReverse) this.GetPrevRunElements(collector);
      else this.GetNextRunElements(collector);
      return collector.Elements;
    }) as [CRunElementBase[], CRunElementBase[]];
    const elements = [...before.reverse(), ...after];
    const isSquare = (one?: CRunElementBase): boolean => one?.IsText() === true && isIdeographic(one.GetCodePoint());
    if (!elements.some(isSquare)) return new Set();
    const signs = elements.map((one) => (one.IsText() ? String.fromCodePoint(one.GetCodePoint()) : ' '));
    const ends = endsOfWords(signs.join(''));
    let end = 0;
    return new Set(
      elements.filter((one, index) => {
        end += signs[index]!.length;
        return ends.has(end) && (isSquare(one) || isSquare(elements[index + 1]));
      }),
    );
  },

  /** The word around a cursor that has letters on both sides. */
  wordAroundCursor(): TextRange | null {
    const cursor = this.Get_ParaContentPos();
    const [before, after] = [this.GetPrevRunElement(cursor), this.GetNextRunElement(cursor)];
    const isLetter = (element: typeof before): element is NonNullable<typeof before> =>
      element?.IsText() === true && !element.IsPunctuation();
    const isInside = isLetter(before) && isLetter(after) && !endsWord(before, after, this.wordEndsAround(cursor));
    return isInside ? this.private_GetCurrentWordParaPos() : null;
  },

  private_GetCurrentSentenceParaPos(): TextRange | null {
    const cursor = this.Get_ParaContentPos();
    let Start = this.Get_StartPos();
    let End = this.Get_EndPos(false);
    const at = (path: CParagraphContentPos, position: number): CParagraphContentPos => {
      const place = path.Copy();
      place.Add(position);
      return place;
    };
    const find = (
      start: CParagraphContentPos | null,
      end: CParagraphContentPos | null,
      isForward: boolean,
      isWanted: 'IsSentenceEndMark' | 'IsText',
      take: (path: CParagraphContentPos, position: number) => void,
    ): void => {
      this.CheckRunContent(
        (run, from, to, path) => {
          for (let index = isForward ? from : to - 1; index >= from && index < to; index += isForward ? 1 : -1) {
            if (!run.Content[index]![isWanted]()) continue;
            take(path!, index);
            return true;
          }
          return false;
        },
        start,
        end,
        true,
        isForward,
      );
    };
    find(null, cursor, false, 'IsSentenceEndMark', (path, index) => (Start = at(path, index + 1)));
    find(cursor, null, true, 'IsSentenceEndMark', (path, index) => (End = at(path, index + 1)));
    find(Start, End, true, 'IsText', (path, index) => (Start = at(path, index)));
    return this.isSamePlace(Start, End) ? null : { Start, End };
  },

  /** Writes a text in the place of another; it takes the formatting of the run in which that begins. */
  private_ReplaceSubstring(text: string, start: CParagraphContentPos, end: CParagraphContentPos): boolean {
    const at = start.Get(start.GetDepth());
    const run = this.GetClassByPos(start);
    if (!run?.IsRun()) return false;
    this.TurnOffCorrectContent();
    for (const piece of this.replaceableParts(start, end)) {
      this.selectRange(piece.Start, piece.End);
      this.Remove(1, false, false, true, false);
      this.RemoveSelection();
    }
    this.TurnOnCorrectContent();
    if (this.GetClassByPos(start) === run && run.Content.length >= at) return this.writeInto(run, text, at);
    // The run went with its text: the cursor has found another place.
    const cursor = this.Get_ParaContentPos();
    const other = this.GetClassByPos(cursor);
    return other?.IsRun() === true && this.writeInto(other, text, cursor.Get(cursor.GetDepth()));
  },

  /**
   * What another text can take the place of: all but pictures and references to notes, which no text tells. The last piece
   * comes first, so that the others stay where they are while it goes.
   */
  replaceableParts(start: CParagraphContentPos, end: CParagraphContentPos): TextRange[] {
    const elements = this.partsBetween(start, end).flatMap(({ run, from, to }) => run.Content.slice(from, to));
    const kept = elements.flatMap((element, index) => (element.IsDrawing() || noteOf(element) ? [index] : []));
    if (!kept.length) return [{ Start: start, End: end }];
    const first = this.distanceOf(start);
    const edges = [...kept, elements.length];
    const pieces = edges.map((edge, index) => [index ? edges[index - 1]! + 1 : 0, edge] as const);
    return pieces
      .filter(([from, to]) => to > from)
      .map(([from, to]) => ({
        Start: from ? this.placeAtDistance(first + from, true) : start,
        End: this.placeAtDistance(first + to),
      }))
      .reverse();
  },

  writeInto(run: ParaRun, text: string, at: number): boolean {
    run.State.ContentPos = at;
    // While changes are tracked, a new text has a run of its own.
    const own = run.private_CheckTrackRevisionsBeforeAdd(null) ?? run;
    own.State.ContentPos = own.AddText(text, own.State.ContentPos);
    own.SetThisElementCurrentInParagraph();
    return true;
  },

  /** How many elements stand before a place: it stays the same while formatting splits the runs. */
  distanceOf(position: CParagraphContentPos): number {
    let count = 0;
    this.CheckRunContent(
      (_run, from, to) => {
        count += to - from;
        return false;
      },
      null,
      position,
    );
    return count;
  },

  /** The place at a distance from the start; between two runs, the end of the first or the start of the next. */
  placeAtDistance(distance: number, isAtNext = false): CParagraphContentPos {
    let left = distance;
    let place = this.Get_EndPos(false);
    this.CheckRunContent(
      (run, _from, _to, path) => {
        const { length } = run.Content;
        if (left > length || (isAtNext && left === length)) {
          left -= length;
          return false;
        }
        place = path!.Copy();
        place.Add(left);
        return true;
      },
      null,
      null,
      true,
    );
    return place;
  },
});
