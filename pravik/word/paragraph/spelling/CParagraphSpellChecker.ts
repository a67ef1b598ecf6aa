import { para_Drawing } from '../../../common/base/codes/paraItems.ts';
import { editor } from '../../../common/base/globals.ts';
import type { LogicDocument } from '../../document/documentServices.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import { CParagraphRunElements } from '../CParagraphRunElements.ts';
import type { CParagraphContentPos } from '../caret/CParagraphContentPos.ts';
import type { Paragraph } from '../Paragraph.ts';
import { CParagraphSpellCheckerElement, clearMarks, type Variants } from './CParagraphSpellCheckerElement.ts';
import { WordCollector } from './WordCollector.ts';

export const IGNORE_UPPERCASE = 1;
export const IGNORE_NUMBERS = 2;

/** What the user has set for all documents. */
export interface SpellCheckSettings {
  isIgnoreWordsInUppercase(): boolean;
  isIgnoreWordsWithNumbers(): boolean;
}

/** The document's part in checking: who waits for an answer, and what is right whatever the dictionaries say. */
export interface SpellCheckManager {
  GetSettings(): SpellCheckSettings;
  /** True when the request is to be sent. */
  AddWaitingParagraph(
    paragraph: Paragraph,
    recalcId: number,
    words: readonly string[],
    languages: readonly number[],
  ): boolean;
  RemoveWaitingParagraph(paragraph: Paragraph): void;
  IsWaitingParagraph(paragraph: Paragraph): boolean;
  IsIgnored(word: string): boolean;
  /** The cursor is in a word of the paragraph that has yet to be checked. */
  AddCurrentParagraph(paragraph: Paragraph): void;
  /** The paragraph has words in a language whose dictionary is not there: it wants to be checked again when it is. */
  AddUnreadParagraph(paragraph: Paragraph, language: number): void;
}

/** What is asked of the spell-check service. */
export interface SpellRequest {
  type: 'spell' | 'suggest';
  ParagraphId: string;
  RecalcId: number;
  ElementId: number;
  usrWords: readonly string[];
  usrLang: readonly number[];
}

interface KnownWord {
  Prefix: string;
  Ending: string;
  /** By language: whether the word is right, or what to write in its place. */
  answers: Map<number, true | Variants>;
}

/** How far back a drop cap's paragraph is looked at for floating drawings. */
const drawingsBefore = 10;

/** Abbreviations may have a small ending: "NATO's". */
function isAbbreviation(word: string): boolean {
  const stem = word.replace(/['\u2019]\p{Ll}+$/u, '');
  return stem === stem.toUpperCase() && stem !== stem.toLowerCase();
}
/** Also raised ones: those of "m²". */
const digit = /[\p{Nd}\p{No}]/u;
const isNumber = /^\p{Nd}+$/u;

/** The document that has the text checked. What stands on a slide knows of none otherwise. */
export const spellingDocument = ({ LogicDocument: own }: Paragraph): LogicDocument | null =>
  own ?? ((editor?.WordControl?.m_oLogicDocument ?? null) as LogicDocument | null);

/** The spelling of a paragraph. Only words that are wrong, unknown or being written stay in its list. */
export class CParagraphSpellChecker {
  readonly Paragraph: Paragraph;
  Elements: CParagraphSpellCheckerElement[] = [];
  /** Earlier answers: most words are there again the next time. */
  private Words = new Map<string, KnownWord>();
  /**
   * The pass that answers belong to; -1 before the first. It is the number of the layout or a higher one: words may be read
   * again, or sent again, before the next layout.
   */
  RecalcId = -1;
  Flags = 0;
  private collector: WordCollector | null = null;
  /** Where marks are drawn, as far as anybody knows. */
  private shownMarks = '';

  constructor(paragraph: Paragraph) {
    this.Paragraph = paragraph;
  }

  private get manager(): SpellCheckManager | null {
    return spellingDocument(this.Paragraph)?.GetSpellCheckManager?.() ?? null;
  }

  UpdateSettings(settings: SpellCheckSettings): void {
    this.Flags =
      (settings.isIgnoreWordsInUppercase() ? IGNORE_UPPERCASE : 0) |
      (settings.isIgnoreWordsWithNumbers() ? IGNORE_NUMBERS : 0);
  }

  GetElementsCount(): number {
    return this.Elements.length;
  }
  GetElement(index: number): CParagraphSpellCheckerElement | null {
    return this.Elements[index] ?? null;
  }

  // Words

  /** Reads the words; false when it was stopped, to go on with the next call. */
  Collect(isForceFull: boolean): boolean {
    if (!this.collector) {
      this.shownMarks = this.placesOfMarks();
      // Answers to come are about words that may not be there any more.
      if (this.RecalcId !== -1) this.RecalcId++;
      this.Elements = [];
      this.collector = new WordCollector(this);
    }
    if (!this.collector.collect(this.Paragraph, isForceFull)) return false;
    this.collector = null;
    this.OnEndCollectingElements();
    return true;
  }

  /** The text has changed: a pass that was stopped begins anew. */
  OnContentChange(): void {
    this.collector = null;
  }

  Add(
    startRun: ParaRun,
    startPosition: number,
    endRun: ParaRun,
    endPosition: number,
    found: string,
    lang: number,
    prefix = '',
    ending = '',
    hasApostrophe = false,
  ): void {
    const isCutAtStart = found.length > 1 && found.startsWith("'");
    const isCutAtEnd = found.endsWith("'");
    const word = found.slice(isCutAtStart ? 1 : 0, isCutAtEnd ? -1 : undefined);
    if (!this.HaveDictionary(lang) || !this.IsNeedCheckWord(word)) return;
    this.Elements.push(
      new CParagraphSpellCheckerElement(
        startRun,
        startPosition + (isCutAtStart ? 1 : 0),
        endRun,
        endPosition - (isCutAtEnd ? 1 : 0),
        word,
        lang,
        prefix,
        ending,
        hasApostrophe,
      ),
    );
  }

  HaveDictionary(lang: number): boolean {
    const isThere = editor?.SpellCheckApi?.checkDictionary?.(lang) ?? true;
    if (!isThere) this.manager?.AddUnreadParagraph(this.Paragraph, lang);
    return isThere;
  }

  IsNeedCheckWord(word: string): boolean {
    if (word.length <= 1 || (this.Flags & IGNORE_UPPERCASE && isAbbreviation(word))) return false;
    return !(this.Flags & IGNORE_NUMBERS ? digit : isNumber).test(word);
  }

  OnEndCollectingElements(): void {
    for (const element of this.Elements) {
      const known = this.Words.get(element.Word);
      if (!known) continue;
      const answer = known.answers.get(element.Lang);
      if (answer === undefined || known.Prefix !== element.Prefix || known.Ending !== element.Ending)
        element.SetUndefined();
      else if (answer === true) element.SetCorrect();
      else element.SetWrong(answer);
    }
    this.private_UpdateWordsList();
  }

  private_UpdateWordsList(): void {
    this.Words = new Map();
    for (const element of this.Elements.toReversed()) {
      const { Word, Lang, Prefix, Ending } = element;
      if (element.IsUndefined() || (element.IsCorrect() && element.IsCurrent())) continue;
      const known = this.Words.get(Word) ?? { Prefix, Ending, answers: new Map() };
      this.Words.set(Word, known);
      if (!known.answers.has(Lang)) known.answers.set(Lang, element.IsCorrect() ? true : element.GetVariants());
    }
    this.private_ClearMarksForCorrectWords();
  }

  private_ClearMarksForCorrectWords(): void {
    const isDone = (element: CParagraphSpellCheckerElement): boolean => element.IsCorrect() && !element.IsCurrent();
    clearMarks(this.Elements.filter(isDone));
    this.Elements = this.Elements.filter((element) => !isDone(element));
  }

  /** The first letter of the first word stands in a paragraph of its own. */
  CheckDropCap(): void {
    const [first] = this.Elements;
    const start = first?.GetStartPos();
    if (!start || first!.IsCorrect() || !this.Paragraph.getDropCap()) return;
    const collector = new CParagraphRunElements(start, drawingsBefore);
    this.Paragraph.GetPrevRunElements(collector);
    if (collector.Elements.every((element) => element.Type === para_Drawing && !element.IsInline()))
      first!.SetCorrect();
  }

  // Requests and answers

  Check(recalcId?: number, isCheckCurrentWord = false): void {
    const cursor = isCheckCurrentWord ? null : this.GetCurrentPositionInParagraph();
    const words: string[] = [];
    const languages: number[] = [];
    for (const element of this.Elements) {
      element.ResetCurrent();
      if (!this.HaveDictionary(element.Lang) || !this.IsNeedCheckWord(element.Word)) element.SetCorrect();
      else if (element.IsUndefined() && cursor && element.CheckPositionInside(cursor)) {
        element.SetCurrent();
        this.manager?.AddCurrentParagraph(this.Paragraph);
      }
      if (!element.IsUndefined() || element.IsCurrent()) continue;
      for (const form of element.forms()) {
        words.push(form);
        languages.push(element.Lang);
      }
    }
    if (recalcId !== undefined || words.length > 0) this.RecalcId = Math.max(recalcId ?? 0, this.RecalcId + 1);
    const isSent =
      words.length > 0 && this.manager?.AddWaitingParagraph(this.Paragraph, this.RecalcId, words, languages) === true;
    if (isSent) this.send('spell', 0, words, languages);
    else this.private_ClearMarksForCorrectWords();
  }

  private send(
    type: SpellRequest['type'],
    ElementId: number,
    usrWords: readonly string[],
    usrLang: readonly number[],
  ): void {
    const { Id: ParagraphId } = this.Paragraph;
    editor?.SpellCheckApi?.spellCheck({ type, ParagraphId, RecalcId: this.RecalcId, ElementId, usrWords, usrLang });
  }

  /** The cursor, when it is in this paragraph and a word may be in the making there. */
  GetCurrentPositionInParagraph(): CParagraphContentPos | null {
    const { Paragraph: paragraph } = this;
    return !paragraph.Selection.Use && paragraph.IsThisElementCurrent() ? paragraph.Get_ParaContentPos() : null;
  }

  SpellCheckResponse(recalcId: number, answers: readonly boolean[]): void {
    this.manager?.RemoveWaitingParagraph(this.Paragraph);
    if (recalcId !== this.RecalcId) return;
    this.shownMarks = this.placesOfMarks();
    let index = 0;
    for (const element of this.Elements) {
      if (!element.IsUndefined() || element.IsCurrent()) continue;
      const count = element.forms().length;
      const isRight = this.manager?.IsIgnored(element.Word) || answers.slice(index, index + count).includes(true);
      if (isRight) element.SetCorrect();
      else element.SetWrong();
      index += count;
    }
    this.private_UpdateWordsList();
    this.private_UpdateParagraphState();
    // Who wanted suggestions meanwhile asks now.
    editor?.sendEvent('kwe_onSpellCheckVariantsFound');
  }

  /** Draws the paragraph anew if its marks are not where they were. */
  private_UpdateParagraphState(): void {
    const places = this.placesOfMarks();
    if (places === this.shownMarks) return;
    this.shownMarks = places;
    this.Paragraph.ReDraw();
  }

  private placesOfMarks(): string {
    return this.Elements.filter((element) => element.StartMark.isMisspelled())
      .map(
        ({ StartMark, EndMark }) => `${StartMark.run.Id} ${StartMark.getPos()} ${EndMark.run.Id} ${EndMark.getPos()}`,
      )
      .join();
  }

  /** The user says that a word is right. */
  Accept(word: string): void {
    this.shownMarks = this.placesOfMarks();
    for (const element of this.Elements) if (element.IsWrong() && element.Word === word) element.SetCorrect();
    this.private_UpdateWordsList();
    this.private_UpdateParagraphState();
    // The words behind it have other places in the list: answers to come would reach the wrong ones.
    this.Check(this.RecalcId);
  }

  /** Takes all marks away. */
  Clear(): void {
    this.shownMarks = this.placesOfMarks();
    clearMarks(this.Elements);
    this.Elements = [];
    this.collector = null;
    this.RecalcId++;
    this.private_UpdateParagraphState();
  }

  CheckVariants(element: CParagraphSpellCheckerElement): void {
    const index = this.Elements.indexOf(element);
    const isKnown = !element.IsWrong() || element.GetVariants() !== null || !this.HaveDictionary(element.Lang);
    if (index < 0 || isKnown || this.manager?.IsWaitingParagraph(this.Paragraph)) return;
    this.send('suggest', index, [element.Word], [element.Lang]);
  }

  SuggestResponse(recalcId: number, index: number, variants: readonly string[]): void {
    const element = recalcId === this.RecalcId ? this.Elements[index] : undefined;
    element?.SetVariants(variants);
    const answers = element && this.Words.get(element.Word)?.answers;
    if (answers?.has(element!.Lang)) answers.set(element!.Lang, variants);
    // Who waits for those of a word that was read again meanwhile asks once more.
    editor?.sendEvent('kwe_onSpellCheckVariantsFound');
  }

  /** The one misspelled word in a stretch of text. */
  GetElementByRange(start: CParagraphContentPos, end: CParagraphContentPos): CParagraphSpellCheckerElement | null {
    const found = this.Elements.filter((element) => element.IsWrong() && element.CheckIntersection(start, end));
    return found.length === 1 ? found[0]! : null;
  }
}
