import { methodsOf } from '../../../common/base/methods.ts';
import { g_dKoef_pt_to_mm } from '../../../common/base/units.ts';
import { shapingGeneration } from '../../../common/fonts/shapedWords.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import type { CChangesBase } from '../../../common/history/changes/CChangesBase.ts';
import { firstUnspaced, needsDictionary } from '../../../common/text/lineBreaks.ts';
import { endsOfWords } from '../../../common/text/partsOfLine.ts';
import { isAlphabetic, isIdeographic } from '../../../common/text/scripts.ts';
import type { CSdtTextFormPr } from '../../forms/formRecords.ts';
import { paragraphTextShaper } from '../../run/CParagraphTextShaper.ts';
import type { CRunText } from '../../run/elements/CRunText.ts';
import { type FittedText, fitLetters, noteFittedText } from '../../run/fittedText.ts';
import { isLetterBlock, shareBlock } from '../../run/letterBlocks.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import { CParagraphContentPos } from '../caret/CParagraphContentPos.ts';
import type { CParagraphContentBase } from '../items/CParagraphContentBase.ts';
import type { Paragraph } from '../Paragraph.ts';

/** So much narrower is text that fills its cell: it must not break. */
const leastFree = 0.01;
/** The space between scripts, as a share of the font size. */
const gapOfScripts = 0.25;
/** A paragraph of more elements gets its glyphs in parts. */
const longText = 20_000;
const partLength = 4000;
/** A part goes on for so many letters to end with a word. */
const longestWord = 500;

/**
 * A text of a page or less is turned into glyphs at once. One of a thousand pages would keep the user waiting: there, the
 * layout asks for the next part as soon as it comes to a letter without a glyph.
 */
export interface GlyphParts {
  /** The page of the paragraph that is being laid out. */
  page: number;
  /** The first element without a glyph, and its place; null behind the last part. */
  next: CRunElementBase | null;
  place: CParagraphContentPos | null;
}

type Place = CParagraphContentPos | null;

/** From the first place that has changed to one behind all that was added. */
export interface ChangedText {
  readonly first: CParagraphContentPos;
  readonly last: CParagraphContentPos;
}

export const paragraphGlyphs = methodsOf<Paragraph>()({
  /** Sees to it that a page finds its glyphs. */
  preparePage(page: number): void {
    const isFirst = this.Check_FirstPage(page);
    const isFresh = this.shapedGeneration === shapingGeneration;
    if (isFirst && !isFresh) this.glyphParts = this.isLongText() ? { page, next: null, place: null } : null;
    const { glyphParts: parts } = this;
    if (!parts) {
      if (!isFirst) return;
      this.ShapeText();
      this.HyphenateText();
      return;
    }
    const isGoingOn = isFresh && !isFirst && page === parts.page + 1;
    parts.page = page;
    if (isGoingOn) return;
    this.shapedGeneration = shapingGeneration;
    const line = isFirst ? -1 : this.Pages[page - 1]!.EndLine;
    parts.place = line < 0 ? null : this.findWordBefore(this.GetLineEndPos(line));
    this.shapeNextPart();
  },

  /** The first page whose lines changes can have moved. */
  findChangedPage(changes: readonly CChangesBase[]): number {
    const lineOf = (change: CChangesBase): number => {
      const changed = change.GetClass() as unknown as CParagraphContentBase | Paragraph;
      const at = (change as { GetMinPos?(): number }).GetMinPos?.() ?? 0;
      if (changed === this) return this.findLineBefore(at, 0);
      const path = this.Get_PosByElement(changed as CParagraphContentBase);
      return path ? this.findLineBefore(path.Get(0), path.Depth === 1 ? at : 0) : 0;
    };
    const line = changes.reduce((least, change) => Math.min(least, least && lineOf(change)), Number.POSITIVE_INFINITY);
    const page = Math.max(0, this.getPageByLine(line));
    // The first words of a page may find room on the page before, and lines follow each other there.
    return page > 0 && line - this.Pages[page]!.StartLine < 2 ? page - 1 : page;
  },

  /** The line of the last element before a place in one of the items. */
  findLineBefore(index: number, offset: number): number {
    for (let item = index, at = offset; item >= 0; item--, at = this.lengthOfRun(item)) {
      if (at === 0 || !(this.Content[item]!.StartLine >= 0)) continue;
      const place = new CParagraphContentPos();
      place.Update(item, 0);
      place.Update(at - 1, 1);
      return this.Get_ParaPosByContentPos(place).Line;
    }
    return 0;
  },

  lengthOfRun(index: number): number {
    const item = this.Content[index];
    return item?.IsRun() ? item.Content.length : 0;
  },

  /** Where text has changed, from the first place to behind the last one; null where only more than a letter tells. */
  findChangedText(changes: readonly CChangesBase[]): ChangedText | null {
    let found: ChangedText | null = null;
    const added = changes.reduce(
      (sum, change) => sum + ((change as { Items?: readonly object[] }).Items?.length ?? 0),
      0,
    );
    for (const change of changes) {
      const path = this.Get_PosByElement(change.GetClass() as unknown as CParagraphContentBase);
      const at = (change as { GetMinPos?(): number }).GetMinPos?.();
      if (!path || at === undefined) return null;
      const [first, last] = [path.Copy(), path];
      first.Add(at);
      last.Add(at + added);
      found = {
        first: found && found.first.Compare(first) <= 0 ? found.first : first,
        last: found && found.last.Compare(last) >= 0 ? found.last : last,
      };
    }
    return found;
  },

  isLongText(): boolean {
    let length = 0;
    return this.CheckRunContent(({ Content }) => {
      length += Content.length;
      return length > longText;
    });
  },

  /** Where the word around a place begins in its run. */
  findWordBefore(place: CParagraphContentPos): CParagraphContentPos {
    const start = place.Copy();
    this.CheckRunContent(
      ({ Content }, at) => {
        let first = at;
        while (first > 0 && at - first < longestWord && Content[first - 1]!.IsText()) first--;
        start.Update(first, start.GetDepth());
        return true;
      },
      place,
      null,
    );
    return start;
  },

  /** Gives glyphs to some thousand elements more, up to the end of a word. */
  shapeNextPart(): void {
    const parts = this.glyphParts!;
    const start = parts.place;
    let left = partLength;
    let before: CRunElementBase | null = null;
    parts.next = null;
    parts.place = null;
    this.CheckRunContent(
      (run, from, to, current) => {
        const skipped = Math.min(left, to - from);
        left -= skipped;
        let at = from + skipped;
        if (skipped > 0) before = run.Content[at - 1]!;
        if (left > 0 || run.IsMathRun()) return false;
        for (let count = 0; at < to && count < longestWord && isWithinWord(before, run.Content[at]!); count++)
          before = run.Content[at++]!;
        if (at >= to) return false;
        parts.next = run.Content[at]!;
        parts.place = current!.Copy();
        parts.place.Add(at);
        return true;
      },
      start,
      null,
      true,
    );
    this.shapeBetween(start, parts.place);
    this.HyphenateText(start, parts.place);
  },

  /** Text that is as it was, in the fonts that there were, has its glyphs already. */
  ShapeText(): void {
    if (this.shapedGeneration === shapingGeneration && !this.glyphParts) return;
    this.shapedGeneration = shapingGeneration;
    this.glyphParts = null;
    this.shapeBetween(null, null);
  },

  shapeBetween(start: Place, end: Place): void {
    paragraphTextShaper.Reset();
    let needsWords = false;
    let hasIdeographs = false;
    const combs = new Map<ParaRun, CSdtTextFormPr>();
    const fitted: FittedText[] = [];
    const blocks: ParaRun[] = [];
    this.CheckRunContent(
      (run, from, to) => {
        paragraphTextShaper.HandleRun(run, from, to);
        const comb = run.getComb();
        if (comb) combs.set(run, comb);
        if (run.pressed) run.pressed = undefined;
        // Of a text that comes in parts, nobody wants to see the whole at once.
        if (!this.glyphParts) noteFittedText(fitted, run);
        if (!this.glyphParts && isLetterBlock(run.Get_CompiledPr(false))) blocks.push(run);
        for (let at = from; at < to; at++) {
          const element = run.Content[at]!;
          const letter = element.IsText() ? element.GetCodePoint() : 0;
          if (letter < firstUnspaced) continue;
          needsWords ||= needsDictionary(letter);
          hasIdeographs ||= isIdeographic(letter);
        }
        return false;
      },
      start,
      end,
    );
    paragraphTextShaper.FlushWord();
    if (needsWords) this.findWords(start, end);
    if (hasIdeographs && this.bFromDocument) this.partScripts(start, end);
    for (const [run, comb] of combs) run.layCells(comb);
    for (const run of blocks) shareBlock(run.Content, run.Get_CompiledPr(false));
    for (const { runs, width } of fitted) fitLetters(runs, width);
  },

  /** Makes the whole text as wide as that, with its indents: some cells want it so. */
  fitToWidth(width: number): void {
    this.shapedGeneration = -1;
    this.ShapeText();
    const { Left = 0, Right = 0, FirstLine = 0 } = this.Get_CompiledPr2(false).ParaPr.Ind;
    const runs: ParaRun[] = [];
    this.CheckRunContent((run) => {
      if (!run.isHidden()) runs.push(run);
      return false;
    });
    fitLetters(runs, width - Left - Right - FirstLine - leastFree);
    this.isFitted = true;
  },

  /** The letters have their own widths again. */
  forgetFit(): void {
    if (!this.isFitted) return;
    this.isFitted = false;
    this.shapedGeneration = -1;
  },

  /** Leaves some space between ideographs and the letters or digits beside them. */
  partScripts(start: Place, end: Place): void {
    const { AutoSpaceDE = true, AutoSpaceDN = true } = this.Get_CompiledPr2(false).ParaPr;
    const isParted = (one: CRunText, other: CRunText): boolean => {
      if (!isIdeographic(one.Value)) return false;
      return other.IsDigit() ? AutoSpaceDN : AutoSpaceDE && isAlphabetic(other.Value);
    };
    let before: CRunText | null = null;
    this.CheckRunContent(
      (run, from, to) => {
        const isBlock = isLetterBlock(run.Get_CompiledPr(false));
        for (let at = from; at < to; at++) {
          const element = run.Content[at]!;
          const text = element.IsText() && !isBlock ? (element as CRunText) : null;
          if (text && before && (isParted(text, before) || isParted(before, text)))
            before.Widen(gapOfScripts * before.GetFontSize() * g_dKoef_pt_to_mm);
          // Fields and marks stand between the letters, but show nothing there.
          if (text || element.GetWidth() > 0) before = text;
        }
        return false;
      },
      start,
      end,
    );
  },

  /** Shapes a part of the text as if nothing stood beside it, for a word that is broken in the middle. */
  ShapeTextInRange(start: CParagraphContentPos, end: CParagraphContentPos): void {
    this.shapedGeneration = -1;
    paragraphTextShaper.Reset(true);
    this.CheckRunContent(
      (run, from, to) => {
        paragraphTextShaper.HandleRun(run, from, to);
        return false;
      },
      start,
      end,
    );
    paragraphTextShaper.FlushWord();
    paragraphTextShaper.Temporary = false;
  },

  /** Marks the ends of words in scripts that are written without spaces. */
  findWords(start: Place, end: Place): void {
    const letters = new Map<number, CRunText>();
    let text = '';
    this.CheckRunContent(
      (run, from, to) => {
        for (let at = from; at < to; at++) {
          const element = run.Content[at]!;
          if (element.IsText()) {
            text += String.fromCodePoint(element.GetCodePoint());
            letters.set(text.length, element as CRunText);
          } else if (element.IsSpace() || element.IsTab() || element.IsBreak()) text += ' ';
        }
        return false;
      },
      start,
      end,
    );
    const ends = endsOfWords(text);
    // Where a word ended while it was typed, it may go on now.
    for (const [end, letter] of letters) if (needsDictionary(letter.Value)) letter.SetSpaceAfter(ends.has(end));
  },
});

/** Whether the glyph of an element may depend on the one before it. */
function isWithinWord(before: CRunElementBase | null, element: CRunElementBase): boolean {
  if (!element.IsText()) return false;
  return !before?.IsText() || !isIdeographic(before.GetCodePoint()) || !isIdeographic(element.GetCodePoint());
}
