import { para_Kept } from '../../common/base/codes/paraItems.ts';
import { reviewtype_Add, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { editor } from '../../common/base/globals.ts';
import { isSamePerson, type ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CSearchSettings } from '../../common/search/CSearchSettings.ts';
import { isTextFixed } from '../../common/shapes/objects/text/drawingTexts.ts';
import { SoughtText, withAccent } from '../../common/text/SoughtText.ts';
import { countSigns, firstSigns } from '../../common/text/signs.ts';
import { isOfCapitals, withCapitalsOf } from '../../common/text/textCase.ts';
import { wholeNumbersIn, wholeWordsIn } from '../../common/text/wholeWords.ts';
import { CRunAutoCorrect } from '../autocorrect/CRunAutoCorrect.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CComplexField } from '../fields/CComplexField.ts';
import { placeOfChar } from '../fields/fieldUpdate.ts';
import type { ParaFieldChar } from '../fields/ParaFieldChar.ts';
import { ParagraphComplexFieldStack } from '../fields/ParagraphComplexFieldStack.ts';
import type { CFootEndnote } from '../notes/CFootEndnote.ts';
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { RunPart } from '../paragraph/paragraphEditing.ts';
import type { CParagraphSearchElement } from '../paragraph/search/CParagraphSearchElement.ts';
import type { CRunKept } from '../run/elements/CRunKept.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CSearchPatternEngine, searchCode, withNamedSigns } from './CSearchPatternEngine.ts';
import { heightsOf } from './letterHeights.ts';

/** Milliseconds of one slice of the work for the list of results, and between two slices. */
const sliceTime = 20;

/** Tells of letters from one place to another whether they are whole words, or whole in another way. */
function wholeOf(
  letters: readonly { code: number | undefined }[],
  wholeIn: typeof wholeWordsIn,
): (start: number, end: number) => boolean {
  const signs = letters.map(({ code = -1 }) => (code < 0 ? ' ' : String.fromCodePoint(code)));
  const places = [0];
  for (const [at, { length }] of signs.entries()) places.push(places[at]! + length);
  const isWhole = wholeIn(signs.join(''));
  return (start, end) => isWhole(places[start]!, places[end]!);
}

/** A letter of a paragraph with its place. */
interface FoundLetter {
  readonly code: number | undefined;
  readonly run: ParaRun;
  readonly index: number;
  /** This field shows it, in the place of its stored value. */
  readonly drawnBy: CComplexField | null;
  /** Somebody has removed it while changes were tracked. */
  readonly isRemoved: boolean;
  /** How many letters its element has: they come and go together. */
  readonly together: number;
  /** What stands in small letters above its element. */
  readonly reading: string;
  /** It is one of those. */
  readonly isAbove: boolean;
  /** What stands behind it unseen. */
  readonly chars: { readonly char: ParaFieldChar; readonly run: ParaRun; readonly index: number }[];
}

type Place = Pick<FoundLetter, 'run' | 'index'>;

/** What floats over the page is no part of the text that it hangs from, though it may hang from the middle of a word. */
const isAnchor = (element: CRunElementBase): boolean => element.IsDrawing() && !element.IsInline();

/** What a field shows itself. In headers and footers that is another number on each page. */
function shownLetters(char: ParaFieldChar, paragraph: Paragraph): readonly (number | undefined)[] | null {
  const drawn = char.getDrawnLetters();
  const text = drawn || paragraph.Parent?.IsHdrFtr() ? null : char.getShownText();
  return text ? Array.from(text, (sign) => sign.codePointAt(0)!) : drawn;
}

/** What an element is to a search, letter by letter: letters with their reading above them are one element. */
function codesOf(element: CRunElementBase, run: ParaRun): readonly (number | undefined)[] {
  const text = element.Type === para_Kept ? (element as CRunKept).GetText() : '';
  if (text) return Array.from(text, (sign) => sign.codePointAt(0));
  const code = searchCode(element);
  return [code && run.usualCode(code)];
}

/** Whether a result ends within an element, which nobody can part. */
const isTorn = (match: readonly FoundLetter[]): boolean =>
  match.some(
    ({ together, run, index }) =>
      together > 1 && match.filter((other) => other.run === run && other.index === index).length < together,
  );

/** The text as people see it: the code of a field is no part of it, and what the field says belongs to the text around. */
function lettersOf(paragraph: Paragraph): FoundLetter[] {
  const letters: FoundLetter[] = [];
  const fields = new ParagraphComplexFieldStack();
  fields.resetPage(paragraph, 0);
  paragraph.CheckRunContent((run) => {
    if (run.IsParaEndRun()) return false;
    const isRemoved = run.GetReviewType() === reviewtype_Remove;
    for (const [index, element] of run.Content.entries()) {
      if (isAnchor(element)) continue;
      const isShown = fields.checkRunElement(element);
      const char = element.IsFieldChar() ? (element as ParaFieldChar) : null;
      const drawn = isShown && char && shownLetters(char, paragraph);
      const drawnBy = drawn ? char!.GetComplexField() : null;
      if (!drawn && char && !char.IsVisual()) {
        letters.at(-1)?.chars.push({ char, run, index });
        continue;
      }
      const codes = drawn || (isShown ? codesOf(element, run) : []);
      const together = codes.length;
      const reading = isShown && element.Type === para_Kept ? (element as CRunKept).getReading() : '';
      for (const code of codes)
        letters.push({ code, run, index, drawnBy, isRemoved, together, reading, isAbove: false, chars: [] });
    }
    return false;
  });
  return letters;
}

const elementOf = ({ run, index }: Place): CRunElementBase => run.Content[index]!;

/** The same text as who can't read some of its letters reads it, from those above them. */
const readAloud = (letters: readonly FoundLetter[]): FoundLetter[] =>
  letters.flatMap((letter, at) => {
    const { reading } = letter;
    const before = letters[at - 1];
    if (!reading) return letter;
    if (before && elementOf(before) === elementOf(letter)) return [];
    return Array.from(reading, (sign) => ({ ...letter, code: sign.codePointAt(0), isAbove: true }));
  });

/** A result that holds the beginning of a field and all that it says holds the whole field. */
function withFieldEnd(found: readonly FoundLetter[]): Place {
  const last = found.at(-1)!;
  const begun = new Set(found.slice(0, -1).flatMap(({ chars }) => chars.map(({ char }) => char.GetComplexField())));
  return last.chars.findLast(({ char }) => char.IsEnd() && begun.has(char.GetComplexField())) ?? last;
}

const textOf = (letters: readonly FoundLetter[]): string =>
  letters.map(({ code = -1 }) => (code < 0 ? '\0' : String.fromCodePoint(code))).join('');

const capitalized = /^\p{Lu}[^\p{Lu}]*\p{Ll}/u;

function positionOf(paragraph: Paragraph, { run, index }: Place): CParagraphContentPos {
  const path = paragraph.Get_PosByElement(run)!;
  path.Add(index);
  return path;
}

/** The stretches of a part between what floats. */
function withoutAnchors({ run, from, to }: RunPart): RunPart[] {
  const anchors = run.Content.slice(from, to).flatMap((element, at) => (isAnchor(element) ? from + at : []));
  const starts = [from, ...anchors.map((at) => at + 1)];
  return starts.map((start, at) => ({ run, from: start, to: anchors[at] ?? to }));
}

/**
 * The parts of a stretch, without what floats over the page, and without what somebody has removed: that stays for whoever
 * rejects the removal.
 */
function stretchesLeft(paragraph: Paragraph, from: CParagraphContentPos, to: CParagraphContentPos): RunPart[][] {
  const stretches: RunPart[][] = [[]];
  for (const part of paragraph.partsBetween(from, to)) {
    if (part.run.GetReviewType() === reviewtype_Remove) {
      stretches.push([]);
      continue;
    }
    for (const [index, between] of withoutAnchors(part).entries()) {
      if (index > 0) stretches.push([]);
      if (between.to > between.from) stretches.at(-1)!.push(between);
    }
  }
  return stretches.filter(({ length }) => length);
}

/** Who has added all of a text while changes were tracked, and when. */
function addedBy(runs: readonly ParaRun[]): ReviewInfo | undefined {
  const [info] = runs.map((run) => run.GetReviewInfo());
  const isOfSame = (run: ParaRun): boolean =>
    run.GetReviewType() === reviewtype_Add && isSamePerson(run.GetReviewInfo()!, info!);
  return runs.every(isOfSame) ? info : undefined;
}

const edgesOf = (paragraph: Paragraph, parts: readonly RunPart[]): [CParagraphContentPos, CParagraphContentPos] => [
  positionOf(paragraph, { run: parts[0]!.run, index: parts[0]!.from }),
  positionOf(paragraph, { run: parts.at(-1)!.run, index: parts.at(-1)!.to }),
];

/** Whether a field begins, is parted or ends in a stretch, or right behind it. */
function isAtField(paragraph: Paragraph, from: CParagraphContentPos, to: CParagraphContentPos): boolean {
  const isField = ({ run, from: first, to: end }: RunPart): boolean =>
    run.Content.slice(first, end).some((element) => element.IsFieldChar());
  let next: CRunElementBase | undefined;
  paragraph.CheckRunContent((run, start, end) => {
    if (start < end) next = run.Content[start];
    return next !== undefined;
  }, to);
  return next?.IsFieldChar() === true || paragraph.partsBetween(from, to).some(isField);
}

/**
 * What is to be replaced by what. Fields whose text stays are left alone: a reference to a clause still follows that clause
 * when "clause 3.1" becomes "section 3.1".
 */
function exceptFields(paragraph: Paragraph, from: CParagraphContentPos, to: CParagraphContentPos, text: string) {
  // All letters of a paragraph are read for a few fields only.
  if (!isAtField(paragraph, from, to)) return { text, from, to };
  const parts = paragraph.partsBetween(from, to);
  const found = lettersOf(paragraph).filter(({ run, index }) =>
    parts.some((part) => part.run === run && part.from <= index && index < part.to),
  );
  const place = (at: Place): CParagraphContentPos => positionOf(paragraph, at);
  const chars = found.flatMap((letter, at) => letter.chars.map((one) => ({ ...one, at })));
  const begin = chars.find(({ char, at }) => char.IsBegin() && at < found.length - 1);
  const rest = begin && textOf(found.slice(begin.at + 1));
  if (rest && text.endsWith(rest)) return { text: text.slice(0, -rest.length), from, to: place(begin) };
  const end = chars.findLast(({ char }) => char.IsEnd());
  const kept = end && textOf(found.slice(0, end.at + 1));
  if (kept && text.startsWith(kept))
    return { text: text.slice(kept.length), from: place({ run: end.run, index: end.index + 1 }), to };
  return { text, from, to };
}

/** Where a result stands in a paragraph. */
interface ResultPart {
  readonly paragraph: Paragraph;
  readonly place: CParagraphSearchElement;
}

/**
 * What comes into each part of a result. As many letters as there were stand large before the others; null for a text that
 * has no letters for them.
 */
function textsFor(parts: readonly ResultPart[], text: string): string[] | null {
  if (parts.length < 2) return [text];
  const [{ paragraph, place }] = parts as [ResultPart];
  const large = firstSigns(text, countSigns(paragraph.textOfRange(place.StartPos, place.EndPos, false)));
  return /^[\p{L}\p{M}\p{N}]+$/u.test(large) ? [large, text.slice(large.length)] : null;
}

/** A text around a result: what stands before it, the result itself, and what follows. */
export type TextAround = [before: string, found: string, after: string];

/** Finds a text in the whole document and keeps the results by their ids. */
export class CDocumentSearch {
  readonly LogicDocument: CDocument;
  Text = '';
  MatchCase = false;
  Word = false;
  private areNumbersWhole = false;
  private sought = new SoughtText('');
  readonly Pattern = new CSearchPatternEngine();
  readonly InsertPattern = new CSearchPatternEngine();
  /** Where a match can go on after a letter that does not fit. */
  Prefix = new Int32Array(0);
  Id = 0;
  Count = 0;
  Elements: Record<string, Paragraph> = {};
  /** The paragraphs of large letters with which some of the results begin. */
  private dropCaps: Record<string, Paragraph> = {};
  ReplacedId: string[] = [];
  /**
   * The results that nothing can take the place of: what fields show themselves, what is removed already, and parts of what
   * has one reading.
   */
  private readonly fixedIds = new Set<string>();
  /** Somewhere it is written like "Smith": where it has capitals alone, it is no shortened name. */
  private isUsualWord = false;
  CurId = -1;
  Direction = true;
  /** A new layout drops the results: the text may be another one. */
  ClearOnRecalc = true;
  Selection = false;
  Footnotes: readonly CFootEndnote[] = [];
  Endnotes: readonly CFootEndnote[] = [];
  TextAroundId = -1;
  TextAroundTimer: ReturnType<typeof setTimeout> | null = null;
  /** The texts have to be gathered again. */
  TextAroundUpdate = true;
  TextAroundEmpty = true;
  TextArround: Record<string, TextAround> = {};

  constructor(document: CDocument) {
    this.LogicDocument = document;
  }

  // What is searched for

  Compare({ Text, MatchCase, WholeWords, WholeNumbers }: CSearchSettings): boolean {
    if (this.Text !== Text || this.MatchCase !== MatchCase) return false;
    return this.Word === WholeWords && this.areNumbersWhole === WholeNumbers;
  }

  Set({ Text, MatchCase, WholeWords, WholeNumbers }: CSearchSettings): void {
    Object.assign(this, { Text, MatchCase, Word: WholeWords });
    this.areNumbersWhole = WholeNumbers;
    this.sought = new SoughtText(withNamedSigns(Text));
    this.Pattern.Set(this.sought.text, MatchCase);
    this.private_CalculatePrefix();
  }

  Clear(): void {
    this.stopTextAround();
    this.TextAroundUpdate = true;
    for (const paragraph of new Set([...Object.values(this.Elements), ...Object.values(this.dropCaps)]))
      paragraph.ClearSearchResults();
    this.fixedIds.clear();
    this.isUsualWord = false;
    Object.assign(this, { Text: '', Id: 0, Count: 0, Elements: {}, ReplacedId: [], CurId: -1, TextArround: {} });
    Object.assign(this, { Footnotes: [], Endnotes: [], dropCaps: {} });
  }

  private_CalculatePrefix(): void {
    const { Pattern } = this;
    const length = Pattern.GetLength();
    this.Prefix = new Int32Array(length);
    for (let position = 1; position < length; position++) {
      let matched = this.Prefix[position - 1]!;
      while (matched > 0 && !Pattern.Get(position).IsMatch(Pattern.Get(matched))) matched = this.Prefix[matched - 1]!;
      this.Prefix[position] = Pattern.Get(position).IsMatch(Pattern.Get(matched)) ? matched + 1 : matched;
    }
  }
  GetPrefix(index: number): number {
    return this.Prefix[index] ?? 0;
  }

  GetDirection(): boolean {
    return this.Direction;
  }
  SetDirection(isForward: boolean): void {
    this.Direction = isForward;
  }
  SetFootnotes(notes: readonly CFootEndnote[]): void {
    this.Footnotes = notes;
  }
  GetFootnotes(): readonly CFootEndnote[] {
    return this.Footnotes;
  }
  SetEndnotes(notes: readonly CFootEndnote[]): void {
    this.Endnotes = notes;
  }
  GetEndnotes(): readonly CFootEndnote[] {
    return this.Endnotes;
  }
  /** The paragraphs with results, each once. */
  GetElementsMap(): Set<Paragraph> {
    return new Set(Object.values(this.Elements));
  }

  // Finding

  /**
   * Finds the text in one paragraph: as it is, where somebody has removed a part of it, also as it was, and as letters above
   * it say that it is read. The first word may begin with letters that stand large in a paragraph of their own.
   */
  searchParagraph(paragraph: Paragraph, type: number, dropCap: Paragraph | null = null): void {
    if (this.Pattern.GetLength() === 0) return;
    const letters = dropCap ? [...lettersOf(dropCap), ...lettersOf(paragraph)] : lettersOf(paragraph);
    const left = letters.filter(({ isRemoved }) => !isRemoved);
    const found = this.matchesIn(left);
    const addOthers = (others: readonly FoundLetter[], isMeant: (letter: FoundLetter) => boolean): void => {
      const taken = new Set(found.flat().map(elementOf));
      const places = new Map(letters.map((letter, index) => [elementOf(letter), index]));
      const placeOf = ([first]: readonly FoundLetter[]): number => places.get(elementOf(first!))!;
      for (const match of this.matchesIn(others))
        if (match.some(isMeant) && !match.some((letter) => taken.has(elementOf(letter)))) found.push(match);
      found.sort((one, other) => placeOf(one) - placeOf(other));
    };
    if (left.length < letters.length) addOthers(letters, ({ isRemoved }) => isRemoved);
    if (left.some(({ reading }) => reading)) addOthers(readAloud(left), ({ isAbove }) => isAbove);
    for (const match of found) {
      const isFixed = match.some(({ drawnBy, isAbove }) => drawnBy || isAbove);
      if (isFixed || match.every(({ isRemoved }) => isRemoved) || isTorn(match)) this.fixedIds.add(String(this.Id));
      this.addResult(match, type);
    }
  }

  /** Whether a text that stands in no paragraph holds what is searched for. */
  isIn(text: string): boolean {
    return this.matchesIn(Array.from(text, (sign) => ({ code: sign.codePointAt(0) }))).length > 0;
  }

  private matchesIn<Letter extends Pick<FoundLetter, 'code'>>(all: readonly Letter[]): Letter[][] {
    const { Pattern } = this;
    const length = Pattern.GetLength();
    const letters = this.soughtLetters(all);
    const wholeIn = this.Word ? wholeWordsIn : this.areNumbersWhole ? wholeNumbersIn : null;
    const isWhole = wholeIn && wholeOf(letters, wholeIn);
    const found: Letter[][] = [];
    let matched = 0;
    for (const [at, { code }] of letters.entries()) {
      if (code === undefined) {
        matched = 0;
        continue;
      }
      while (matched > 0 && !Pattern.Check(matched, code)) matched = this.GetPrefix(matched - 1);
      if (Pattern.Check(matched, code)) matched++;
      if (matched < length) continue;
      const isFound = !isWhole || isWhole(at + 1 - length, at + 1);
      // The end of what is no whole word may begin one.
      matched = isFound ? 0 : this.GetPrefix(matched - 1);
      if (!isFound) continue;
      // What counts for nothing belongs to the letter before it.
      found.push(all.slice(letters[at - length + 1]!.place, letters[at + 1]?.place));
    }
    return found;
  }

  /** The letters of a paragraph as they count for the text that is searched for, with their places among all. */
  private soughtLetters(all: readonly Pick<FoundLetter, 'code'>[]): { code: number | undefined; place: number }[] {
    const letters: { code: number | undefined; place: number }[] = [];
    for (const [place, { code }] of all.entries()) {
      if (code === undefined || code < 0xa0) letters.push({ code, place });
      else if (!this.sought.isPassed(code)) {
        const before = letters.at(-1);
        const composed = before?.code ? withAccent(before.code, code) : null;
        if (composed === null) letters.push({ code: this.sought.typed(code), place });
        else before!.code = composed;
      }
    }
    return letters;
  }

  private addResult(found: readonly FoundLetter[], type: number): void {
    const id = String(this.Id++);
    const paragraph = found.at(-1)!.run.Paragraph!;
    const { Paragraph: dropCap } = found[0]!.run;
    if (dropCap === paragraph) this.addPart(id, paragraph, found, type);
    else {
      const rest = found.findIndex(({ run }) => run.Paragraph === paragraph);
      this.addPart(id, dropCap!, found.slice(0, rest), type);
      this.addPart(id, paragraph, found.slice(rest), type);
      this.dropCaps[id] = dropCap!;
    }
    this.Elements[id] = paragraph;
    this.isUsualWord ||= capitalized.test(textOf(found));
    this.Count++;
  }

  private addPart(id: string, paragraph: Paragraph, found: readonly FoundLetter[], type: number): void {
    const first = found[0]!;
    const { run, index } = withFieldEnd(found);
    // A letter that a field shows itself is as much as the whole field.
    const start = placeOfChar(first.drawnBy?.GetBeginChar() ?? null, false)?.path ?? positionOf(paragraph, first);
    const end =
      placeOfChar(found.at(-1)!.drawnBy?.GetEndChar() ?? null, true)?.path ??
      positionOf(paragraph, { run, index: index + 1 });
    paragraph.AddSearchResult(id, start, end, type);
  }

  /** Where a result stands: in one paragraph, or first in that of the large letters before it. */
  partsOf(id: string): ResultPart[] {
    return [this.dropCaps[id], this.Elements[id]].flatMap((paragraph) => {
      const place = paragraph?.SearchResults[id];
      return place ? { paragraph: paragraph!, place } : [];
    });
  }

  // Going from result to result

  Select(id: string, isUpdatingStates = true): void {
    if (!this.Elements[id]) return;
    // Large letters before a paragraph are marked with the others, but nobody can write over both at once.
    const part = this.partsOf(id).at(-1);
    if (part) this.selectPart(part, isUpdatingStates);
    this.SetCurrent(Number(id));
  }

  private selectPart({ paragraph, place }: ResultPart, isUpdatingStates: boolean): void {
    this.CurId = Number(place.Id);
    this.LogicDocument.RemoveSelection();
    Object.assign(paragraph.Selection, { Use: true, Start: false });
    paragraph.Set_SelectionContentPos(place.StartPos, place.EndPos);
    paragraph.Set_ParaContentPos(place.StartPos, false, -1, -1);
    paragraph.Document_SetThisElementCurrent(isUpdatingStates);
  }

  SetCurrent(id: number): void {
    this.CurId = id;
    const ids = Object.keys(this.Elements);
    editor?.sendEvent('kwe_onSetSearchCurrent', id < 0 ? -1 : ids.indexOf(String(id)), this.Count);
  }

  // Replacing

  /** Puts another text in the place of a result, in its formatting. */
  Replace(text: string, id: string, isUpdatingStates = true): boolean {
    const parts = this.partsOf(id);
    const content = parts[0]?.paragraph.Parent;
    const isFixed = this.fixedIds.has(id) || (content && isTextFixed(content as CDocumentContentBase));
    if (parts.length === 0 || isFixed) return false;
    const texts = textsFor(parts, this.asFound(parts, text));
    if (!texts) return false;
    const written = parts.map(({ paragraph, place }, index) => {
      const { text: changed, from, to } = exceptFields(paragraph, place.StartPos, place.EndPos, texts[index]!);
      Object.assign(place, { StartPos: from, EndPos: to });
      return changed;
    });
    if (parts.some((part) => this.isClosed(part, isUpdatingStates))) return false;
    delete this.Elements[id];
    delete this.dropCaps[id];
    this.Count--;
    this.TextAroundUpdate = true;
    this.ReplacedId.push(id);
    this.LogicDocument.correctedLinks.follow(parts.at(-1)!.paragraph, () => {
      for (const [index, part] of parts.entries()) this.replacePart(part, written[index]!);
    });
    return true;
  }

  /** Goes to a part of a result, and tells whether its text has to stay. */
  private isClosed(part: ResultPart, isUpdatingStates: boolean): boolean {
    const { LogicDocument: document } = this;
    this.selectPart(part, isUpdatingStates);
    // What a control asks for is no text of the document.
    const isPrompt = document.getControlsAtCursor().some((control) => control.IsPlaceHolder());
    return isPrompt || document.isTextLocked() || document.isEdgeLocked();
  }

  private replacePart({ paragraph, place }: ResultPart, text: string): void {
    paragraph.RemoveSearchResult(place.Id);
    this.InsertPattern.Set(text);
    const elements = this.InsertPattern.toElements();
    const stretches = stretchesLeft(paragraph, place.StartPos, place.EndPos);
    const parts = stretches.flat();
    const before = parts.map(({ run }) => run);
    const { HighLight, HighlightColor, Vanish } = before[0]?.Pr ?? {};
    const isHidden = before.length > 0 && before.every((run) => run.isHidden());
    const added = addedBy(before);
    const heights = heightsOf(parts, elements);
    // The new text comes where the first of them was.
    for (const [index, stretch] of [...stretches.entries()].reverse()) {
      paragraph.selectRange(...edgesOf(paragraph, stretch));
      paragraph.Remove(1, false, false, index === 0 && elements.length > 0);
    }
    paragraph.RemoveSelection();
    const written = new Set<ParaRun>();
    for (const [index, element] of elements.entries()) {
      if (heights) paragraph.writeAtHeight(heights[index]);
      paragraph.Add(element);
      if (element.IsText()) paragraph.runAsWritten(element.GetCodePoint());
      const run = paragraph.getCurrentRun();
      if (run) written.add(run);
    }
    // What people type beside marked or hidden text is neither, and is no part of what others have added. What comes in the
    // place of a text is what that was, and the text beside it stays what it is.
    const isNew = (element: CRunElementBase): boolean => elements.includes(element);
    for (const run of written) {
      const isOther = run !== before[0];
      const own = isOther ? run.cutOut(run.Content.findIndex(isNew), run.Content.findLastIndex(isNew) + 1) : run;
      own.Set_HighLight(HighLight);
      own.SetHighlightColor(HighlightColor);
      if (isHidden) own.SetVanish(Vanish);
      if (added && !own.isTracked()) own.SetReviewTypeWithInfo(reviewtype_Add, added.Copy());
    }
  }

  /** The new text with the signs and, unless the case matters, the capitals of a result. */
  private asFound(parts: readonly ResultPart[], text: string): string {
    const read = (paragraph: Paragraph, from: CParagraphContentPos, to: CParagraphContentPos): string =>
      paragraph
        .partsBetween(from, to)
        .map((part) => part.run.textOfPart(part.from, part.to))
        .join('');
    const textAround = ({ paragraph, place: { StartPos, EndPos } }: ResultPart): string =>
      read(paragraph, paragraph.Get_StartPos(), StartPos) + read(paragraph, EndPos, paragraph.Get_EndPos(false));
    // Its capitals are its own where others have none.
    const isShortened = (): boolean => !this.isUsualWord && !isOfCapitals(parts.map(textAround).join(''));
    const found = parts.map(({ paragraph, place }) => read(paragraph, place.StartPos, place.EndPos)).join('');
    const [{ paragraph, place }] = parts as [ResultPart];
    const [first] = paragraph.partsBetween(place.StartPos, place.EndPos);
    const language = first?.run.Get_CompiledPr(false).Lang.Val;
    const cased = this.MatchCase ? text : withCapitalsOf(found, this.Text, text, isShortened, language);
    const written = this.sought.withSignsOf(found, cased);
    const quotes = this.sought.newQuotes(found, written);
    if (!first || quotes.length === 0) return written;
    return new CRunAutoCorrect(first.run, first.from, this.LogicDocument).withCurved(quotes, written);
  }

  // The texts around the results, for a list of them

  StartTextAround(): void {
    if (!this.TextAroundUpdate && this.TextAroundTimer === null) {
      this.SendAllTextAround();
      return;
    }
    this.stopTextAround();
    this.TextAroundUpdate = false;
    this.TextArround = {};
    this.TextAroundId = 0;
    this.TextAroundEmpty = true;
    editor?.sendEvent('kwe_onStartTextAroundSearch');
    this.ContinueGetTextAround();
  }

  private stopTextAround(): void {
    if (this.TextAroundTimer !== null) clearTimeout(this.TextAroundTimer);
    this.TextAroundTimer = null;
    this.TextAroundId = -1;
  }

  ContinueGetTextAround(): void {
    const start = performance.now();
    const pack: [string, TextAround][] = [];
    while (performance.now() - start < sliceTime && this.TextAroundId < this.Id) {
      const id = String(this.TextAroundId++);
      const around = this.Elements[id]?.GetTextAroundSearchResult(id);
      if (!around) continue;
      const text: TextAround = [around[0], around[1] || this.Text, around[2]];
      this.TextArround[id] = text;
      pack.push([id, text]);
    }
    if (pack.length) this.TextAroundEmpty = false;
    editor?.sendEvent('kwe_onGetTextAroundSearchPack', pack);
    if (this.TextAroundId < this.Id) {
      this.TextAroundTimer = setTimeout(() => this.ContinueGetTextAround(), sliceTime);
      return;
    }
    this.stopTextAround();
    editor?.sendEvent('kwe_onEndTextAroundSearch');
  }

  SendAllTextAround(): void {
    if (this.TextAroundTimer !== null) return;
    const pack = Object.entries(this.TextArround).filter(([id]) => this.Elements[id]);
    editor?.sendEvent('kwe_onStartTextAroundSearch');
    editor?.sendEvent('kwe_onGetTextAroundSearchPack', pack);
    editor?.sendEvent('kwe_onEndTextAroundSearch');
  }
}
