import { reviewtype_Remove } from '../../../common/base/codes/textFormatting.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { CParagraphContentPos } from '../caret/CParagraphContentPos.ts';
import type { Paragraph } from '../Paragraph.ts';
import type { CParagraphSpellChecker } from './CParagraphSpellChecker.ts';
import { isUnchecked, languageOfLetter } from './proofing.ts';

/** How many elements are looked at in one go: a long paragraph must not hold up the editor. */
const elementsInOneGo = 2000;

const apostrophes = "'\u2019";
const isApostrophe = (letter: string): boolean => apostrophes.includes(letter);
/** Signs that can be part of a word beside them: of an abbreviation, of a compound. */
const attached = '.-';
/** Addresses and names of files are no words. */
const address = /:\/\/|^www\.|@[\p{L}\p{N}-]+\.|[\p{L}\p{N}_-]\.\p{Ll}[\p{Ll}\p{N}]/u;

/** Reads the words of a paragraph, run by run. Where it was stopped it goes on the next time. */
export class WordCollector {
  private readonly checker: CParagraphSpellChecker;
  private word = '';
  private prefix = '';
  private start: { run: ParaRun; position: number } | null = null;
  private end: { run: ParaRun; position: number } | null = null;
  /** A floating drawing hangs from the middle of the word, which would take it along: such a word is left alone. */
  private hasAnchor = false;
  private isAtAnchor = false;
  private language = 0;
  private before = '';
  /** What stands between two blanks, and the words in it. */
  private stretch = '';
  private readonly found: Parameters<CParagraphSpellChecker['Add']>[] = [];
  private resumeAt: CParagraphContentPos | null = null;
  private left = 0;

  constructor(checker: CParagraphSpellChecker) {
    this.checker = checker;
  }

  /** False when it was stopped before the end. */
  collect(paragraph: Paragraph, isForceFull: boolean): boolean {
    this.left = isForceFull ? Number.POSITIVE_INFINITY : elementsInOneGo;
    const from = this.resumeAt;
    const isStopped = paragraph.CheckRunContent(
      (run, start, end, path) => {
        const isResumed = from !== null && path?.IsPartOf(from) === true && start > 0;
        const reached = this.handleRun(run, start, end, isResumed);
        if (reached === null) return false;
        this.resumeAt = path!.Copy();
        this.resumeAt.Add(reached);
        return true;
      },
      from,
      null,
      true,
    );
    if (!isStopped) this.endStretch();
    return !isStopped;
  }

  /** Gives the place where it had to stop. */
  private handleRun(run: ParaRun, start: number, end: number, isResumed: boolean): number | null {
    if (run.GetReviewType() === reviewtype_Remove) {
      this.endStretch();
      return null;
    }
    if (!isResumed) run.SpellingMarks = [];
    if (run.Content.length === 0) return null;
    const textPr = run.Get_CompiledPr(false);
    if (isUnchecked(textPr)) {
      this.endStretch();
      return null;
    }
    for (let position = start; position < end; position++) {
      if (this.left-- <= 0) return position;
      this.handleElement(run.Content[position]!, run, position, textPr);
    }
    return null;
  }

  private handleElement(element: CRunElementBase, run: ParaRun, position: number, textPr: CTextPr): void {
    if (element.IsDrawing() && !element.IsInline()) {
      this.isAtAnchor = this.word !== '';
      return;
    }
    // Some blanks are letters to their run.
    const letter = element.IsText() ? String.fromCodePoint(element.GetCodePoint()).trim() : '';
    const isPart = letter !== '' && (!element.IsPunctuation() || isApostrophe(letter));
    if (isPart) {
      const language = this.checker.Paragraph.bFromDocument
        ? languageOfLetter(element.GetCodePoint(), textPr)
        : (textPr.Lang.Val ?? 0);
      if (language !== this.language) this.FlushWord('');
      this.language = language;
      this.start ??= { run, position };
      this.hasAnchor ||= this.isAtAnchor;
      if (this.word === '') this.prefix = this.before === '-' ? '-' : '';
      this.word += letter;
      this.end = { run, position: position + 1 };
    } else this.FlushWord(letter);
    this.before = letter;
    if (letter) this.stretch += letter;
    else this.endStretch();
  }

  private endStretch(): void {
    this.FlushWord('');
    if (!address.test(this.stretch)) for (const word of this.found) this.checker.Add(...word);
    this.found.length = 0;
    this.stretch = '';
  }

  /** The word in hand is complete; `next` is the sign behind it. */
  FlushWord(next: string): void {
    const { start, end, word, prefix } = this;
    if (start && end && !this.hasAnchor) {
      const ending = next && attached.includes(next) ? next : '';
      const hasApostrophe = Array.from(word).some(isApostrophe);
      const { run, position } = start;
      // One at the end marks a genitive, or closes a quotation.
      const isClosed = word.length > 1 && word.endsWith('\u2019');
      const [last, own] = isClosed ? [end.position - 1, word.slice(0, -1)] : [end.position, word];
      this.found.push([run, position, end.run, last, own, this.language, prefix, ending, hasApostrophe]);
    }
    this.word = '';
    this.prefix = '';
    this.hasAnchor = false;
    this.isAtAnchor = false;
    this.start = null;
    this.end = null;
  }
}
