import { fontslot_ASCII } from '../../common/base/codes/fontSlots.ts';
import {
  historydescription_Document_AutoCorrectCommon,
  historydescription_Document_AutoCorrectFirstLetterOfSentence,
  historydescription_Document_AutoCorrectHyphensWithDash,
  historydescription_Document_AutoCorrectSmartQuotes,
} from '../../common/base/codes/historyDescriptions.ts';
import { changestype_Paragraph_Content } from '../../common/base/codes/lockChecks.ts';
import { para_Hyperlink, para_Text } from '../../common/base/codes/paraItems.ts';
import { CollaborativeEditing, editor, g_oTextMeasurer, History } from '../../common/base/globals.ts';
import { addressInWord, c_oKweUrlType, getUrlType, prepareUrl } from '../../common/base/urlTypes.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { TextStepCode } from '../../common/history/textSteps.ts';
import {
  getQuotes,
  hasFrenchSpaces,
  hasNoShortWords,
  hasStraightApostrophe,
  isSmallBehindSalutation,
} from '../../common/language/quotes.ts';
import { cultureOf } from '../../common/numbers/culture.ts';
import { isMonthBehindDay } from '../../common/numbers/typedDates.ts';
import { withOwnDot } from '../../common/text/dottedLetters.ts';
import { isSquare } from '../../common/text/scripts.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { LogicDocument } from '../document/documentServices.ts';
import { CParagraphRunElements } from '../paragraph/CParagraphRunElements.ts';
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { isUnchecked } from '../paragraph/spelling/proofing.ts';
import * as flags from '../run/elements/autocorrectFlags.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { leaveList, startList } from './lists.ts';
import { keepCursor, placeOf, replaceSigns } from './signs.ts';

/** How far back corrections look: no marker, word or address is longer. */
const g_nMaxElements = 300;
/** Two spaces end a sentence when they were typed as one gesture, in milliseconds. */
const doubleSpaceTime = 500;

const englishUnitedStates = 1033;
const codes = {
  space: 0x20,
  quote: 0x22,
  apostrophe: 0x27,
  hyphen: 0x2d,
  period: 0x2e,
  noBreakSpace: 0xa0,
  dash: 0x2014,
} as const;

/** Behind these a quote opens. */
const opening = /^[\s\p{Ps}\p{Pi}\p{Pd}/„‚«‹¿¡]$/u;
/** What stands for anything that is no character. */
const noText = '\ufffc';
/**
 * French quotes have a blank inside. A question or a shout that is quoted ends no sentence for sure: "Where?" he asked. Nor
 * does an ellipsis. What begins with another sign is a name or a mark: "@anna", "#news", "/s/".
 */
const sentenceEnd = /(?:^|(?:\.[\p{Pe}\p{Pf}"'”’]*|[!?]\p{Pe}*)\s+)(?:[\p{Ps}\p{Pi}¡¿*"'„‚“‘][\u00a0\u202f]?)*$/u;
/** What takes up an unfinished sentence goes on in small letters: "...and then?" */
const ellipsis = /(?:…|\.\.)\s*$/u;
const word = /^\p{Ll}[\p{Ll}\p{M}'’-]*$/u;
/** Signs of quantities and units mean something else as capitals, or nothing: "n = 5", "mm of steel". */
const sign = /^(?:[b-dfghjl-npqrtx]|[ckmnpµ][gm]|[mnµ][ls])$/u;
const initial = /^\p{Lu}\.$/u;
/** What numbers a clause, up to the sign that ends it: "(a)", "bb)", "iv.". */
const clauseLabel = /^(?:(\p{Ll})\1*|[ivx]{2,5})[.)]/u;
const greek = 0x408;
/** Words of which one letter each is written, before whatever comes behind them. */
const shortenedWords = /(?<!\p{L})\p{L}\.\s\p{L}\.\s+\P{L}*$/u;

const textOf = (elements: readonly CRunElementBase[]): string =>
  elements
    .map((element) => {
      if (element.IsTab() || element.IsBreak()) return '\t';
      return element.IsText() || element.IsSpace() ? String.fromCodePoint(element.GetCodePoint()) : noText;
    })
    .join('');

/** One check of what stands before a character that was typed just now. Each correction is a step of its own to undo. */
export class CRunAutoCorrect {
  Run: ParaRun;
  Document: CDocument | null = null;
  Paragraph: Paragraph | null = null;
  ContentPos: CParagraphContentPos | null = null;
  Lang = englishUnitedStates;
  RunItem: CRunElementBase | null = null;
  HistoryActions = 1;
  Result = flags.AUTOCORRECT_FLAGS_NONE;
  Flags = flags.AUTOCORRECT_FLAGS_NONE;
  RunElementsBefore: CParagraphRunElements | null = null;
  Text = '';
  AsYouType = false;

  constructor(
    run: ParaRun,
    public Pos: number,
    /** Text on slides does not know its document. */
    document: LogicDocument | null = run.Paragraph?.LogicDocument ?? null,
  ) {
    this.Run = run;
    this.Init(document);
  }

  Init(document: LogicDocument | null): void {
    this.Lang = this.Run.Get_CompiledPr(false).Lang.Val ?? englishUnitedStates;
    this.Paragraph = this.Run.Paragraph ?? null;
    if (!document || !this.Paragraph) return;
    this.Document = document as unknown as CDocument;
    this.RunItem = this.Run.Content[this.Pos] ?? null;
    this.private_UpdatePos();
  }

  /** Many programs mark ordinary text, too, as not to be checked. Code has letters of one width besides. */
  isCode(): boolean {
    const textPr = this.Run.Get_CompiledPr(false);
    if (!isUnchecked(textPr)) return false;
    g_oTextMeasurer.SetTextPr(textPr, this.Paragraph?.Get_Theme());
    g_oTextMeasurer.SetFontSlot(fontslot_ASCII);
    return g_oTextMeasurer.Measure('i').Width === g_oTextMeasurer.Measure('m').Width;
  }

  /** Tries the corrections that the typed character asks for; answers which were made. */
  Process(wanted = this.RunItem?.GetAutoCorrectFlags() ?? flags.AUTOCORRECT_FLAGS_NONE): number {
    this.Flags = wanted;
    const { Document: document } = this;
    // Code means what it says: a curly quote or a dash would break it.
    if (!document || this.isCode()) return this.Result;
    const isBlank = !this.RunItem?.IsText();
    const steps: readonly [flag: number, correct: () => boolean][] = isBlank
      ? [
          [
            flags.AUTOCORRECT_FLAGS_NUMBERING,
            () => this.private_CollectTextBefore() && this.private_ProcessNumbering(),
          ],
          [flags.AUTOCORRECT_FLAGS_NO_LIST, () => this.private_CollectTextBefore() && this.processNoList()],
          [flags.AUTOCORRECT_FLAGS_DOUBLE_SPACE_WITH_PERIOD, () => this.private_ProcessDoubleSpaceWithPeriod()],
          [flags.AUTOCORRECT_FLAGS_HYPERLINK, () => this.processLink()],
          [flags.AUTOCORRECT_FLAGS_FIRST_LETTER_SENTENCE, () => this.processFirstLetter()],
          [flags.AUTOCORRECT_FLAGS_FRENCH_PUNCTUATION, () => this.processFrenchSpace()],
        ]
      : [
          [flags.AUTOCORRECT_FLAGS_SMART_QUOTES, () => this.private_ProcessSmartQuotesAutoCorrect()],
          [flags.AUTOCORRECT_FLAGS_HYPHEN_WITH_DASH, () => this.private_ProcessHyphenWithDashAutoCorrect()],
          [flags.AUTOCORRECT_FLAGS_FRENCH_PUNCTUATION, () => this.processFrenchSpace()],
        ];
    for (const [flag, correct] of steps) {
      this.private_UpdatePos();
      if (!this.RunItem) break;
      if (wanted & flag && correct()) this.Result |= flag;
    }
    return this.Result;
  }

  /** The typed character may have moved with the text around it. */
  private_UpdatePos(): void {
    const place = this.Paragraph && placeOf(this.Paragraph, this.RunItem);
    const position = place && this.Paragraph!.GetPosByElement(place.Run);
    if (!place || !position) {
      this.RunItem = null;
      this.ContentPos = null;
      return;
    }
    ({ Run: this.Run, Pos: this.Pos } = place);
    position.Add(place.Pos);
    this.ContentPos = position;
  }

  /**
   * The elements before the typed one in the order of the text, within the same holder unless they may stand across its
   * edge, and up to an equation.
   */
  private before(count: number, types?: readonly number[], isAcross = false): CParagraphRunElements {
    const collector = new CParagraphRunElements(this.ContentPos!, count, types);
    collector.SetBreakOnBadType(true);
    collector.SetBreakOnDifferentClass(!isAcross);
    collector.SetBreakOnMath(true);
    collector.isLastingOnly = true;
    this.Paragraph!.GetPrevRunElements(collector);
    collector.Elements.reverse();
    return collector;
  }

  /** The text before the typed character. Where it does not reach back to the paragraph's start, something else comes first. */
  private textBefore(): { text: string; elements: readonly CRunElementBase[] } {
    const collector = this.before(g_nMaxElements);
    const isWhole = collector.IsEnd() || !this.Paragraph!.GetPrevRunElement(this.ContentPos!);
    return { text: (isWhole ? '' : noText) + textOf(collector.Elements), elements: collector.Elements };
  }

  private_CollectTextBefore(): boolean {
    const collector = this.before(g_nMaxElements, [para_Text]);
    this.RunElementsBefore = collector.Elements.length ? collector : null;
    this.Text = textOf(collector.Elements);
    return this.RunElementsBefore !== null;
  }

  private_CheckAsYouType(): void {
    const [element] = this.before(1, [para_Text]).Elements;
    this.AsYouType = element !== undefined && this.isJustTyped(element);
  }

  private isJustTyped(element: CRunElementBase, time?: number): boolean {
    return History.CheckAsYouTypeAutoCorrect?.(element, this.HistoryActions, time) ?? false;
  }

  private private_IsDocumentLocked(): boolean {
    const document: LogicDocument = this.Document!;
    return document.Document_Is_SelectionLocked?.(changestype_Paragraph_Content) ?? false;
  }

  /** Answers false where somebody took the same correction back, or a co-author holds the text. */
  private isFree(signs: readonly CRunElementBase[]): boolean {
    return !this.Document!.correctedSigns.has(this.Paragraph!, signs) && !this.private_IsDocumentLocked();
  }

  private correct(description: TextStepCode, signs: readonly CRunElementBase[], change: () => void): boolean {
    if (!signs.length || !this.isFree(signs) || !this.Document!.edit(description, change)) return false;
    this.Document!.correctedSigns.add(this.Paragraph!, signs);
    return true;
  }

  private replace(
    description: TextStepCode,
    signs: readonly CRunElementBase[],
    codePoints: readonly number[],
  ): boolean {
    return this.correct(description, signs, () => replaceSigns(this.Paragraph!, signs, codePoints));
  }

  // The corrections

  private_ProcessDoubleSpaceWithPeriod(): boolean {
    if (!this.Document!.IsAutoCorrectDoubleSpaceWithPeriod() || !this.RunItem?.IsSpace()) return false;
    // The sentence may end with a link.
    const [letter, space] = this.before(2, undefined, true).Elements;
    if (!letter || !space?.IsSpace() || !this.isJustTyped(space, doubleSpaceTime)) return false;
    if (this.isOwnPeriod(letter, space)) return this.removeOwnPeriod(letter);
    if (!this.canEndWithPeriod(letter)) return false;
    const typed = this.RunItem;
    // The period takes the place of the first space.
    return this.correct(historydescription_Document_AutoCorrectHyphensWithDash, [space, typed], () =>
      replaceSigns(this.Paragraph!, [space], [codes.period]),
    );
  }

  /** Whether a period and the space behind it stand for two typed ones. */
  private isOwnPeriod(sign: CRunElementBase, space: CRunElementBase): boolean {
    const isPeriod = sign.IsText() && sign.GetCodePoint() === codes.period;
    return isPeriod && this.Document!.correctedSigns.has(this.Paragraph!, [space]);
  }

  /** Who types more than two spaces puts something in its place with them, and ends no sentence. */
  private removeOwnPeriod(period: CRunElementBase): boolean {
    if (this.private_IsDocumentLocked()) return false;
    return this.Document!.edit(historydescription_Document_AutoCorrectHyphensWithDash, () =>
      replaceSigns(this.Paragraph!, [period], [codes.space]),
    );
  }

  /** An address may end with any sign, and the sentence with the address. */
  private canEndWithPeriod(letter: CRunElementBase): boolean {
    if (private_CheckPrevSymbolForDoubleSpaceWithDot(letter)) return true;
    if (!letter.IsText() || !/^[/=_~#&+-]$/.test(String.fromCodePoint(letter.GetCodePoint()))) return false;
    const place = placeOf(this.Paragraph!, letter);
    return place !== null && this.Paragraph!.holdersOf(place.Run).some(({ Type }) => Type === para_Hyperlink);
  }

  /** What a quote or an apostrophe is written as behind a text; null where it stays straight. */
  private curved(quote: number, text: string): { codePoints: readonly number[]; hasSpaceBefore: boolean } | null {
    const isDouble = quote === codes.quote;
    if (!this.Document!.IsAutoCorrectSmartQuotes()) return null;
    if (!isDouble && hasStraightApostrophe(this.Lang)) return null;
    const quotes = getQuotes(this.Lang);
    const [open, close, openInner, closeInner] = quotes;
    const [first, last] = isDouble ? [open, close] : [openInner, closeInner];
    const isPending = first !== last && text.lastIndexOf(first) > text.lastIndexOf(last);
    const hasSpaces = isDouble && this.Document!.IsAutoCorrectFrenchSpaces() && hasFrenchSpaces(this.Lang);
    // An article may end with an apostrophe: dell’«uso».
    const isBehindArticle = isDouble && !isPending && /\p{L}’$/u.test(text);
    let isOpen = isBehindArticle || private_IsOpenQuoteAfter(text, quotes, isPending);
    // A quote does not open right behind a dash that ends what is quoted, nor within quotes that have blanks inside.
    if (isPending && (hasSpaces || (isOpen && /\p{Pd}$/u.test(text)))) isOpen = false;
    // What closes nothing is an apostrophe.
    const sign = (isOpen ? first : isDouble || isPending ? last : '’').codePointAt(0)!;
    const blank = hasSpaces && (isOpen || !/\u00a0$/.test(text)) ? [codes.noBreakSpace] : [];
    return { codePoints: isOpen ? [sign, ...blank] : [...blank, sign], hasSpaceBefore: hasSpaces && !isOpen };
  }

  /** A text with those of its quotes as they would be typed here. */
  withCurved(quotes: readonly string[], text: string): string {
    if (!this.Document || !this.ContentPos || this.isCode()) return text;
    let { text: before } = this.textBefore();
    // What stands behind a "^" is a code: a blank of some kind, or a dash.
    return text.replace(/\^.|[^^]|\^$/gsu, (part) => {
      const curved = quotes.includes(part) ? this.curved(part.codePointAt(0)!, before) : null;
      const written = curved ? String.fromCodePoint(...curved.codePoints) : part;
      before += written.length > 1 && written.startsWith('^') ? ' ' : written;
      return written;
    });
  }

  private_ProcessSmartQuotesAutoCorrect(): boolean {
    const code = this.RunItem!.GetCodePoint();
    if (code !== codes.quote && code !== codes.apostrophe) return false;
    const { text, elements } = this.textBefore();
    const curved = this.curved(code, text);
    if (!curved) return false;
    const previous = elements.at(-1);
    const signs = [this.RunItem!];
    if (curved.hasSpaceBefore && previous?.IsSpace()) signs.unshift(previous);
    return this.replace(historydescription_Document_AutoCorrectSmartQuotes, signs, curved.codePoints);
  }

  private_ProcessHyphenWithDashAutoCorrect(): boolean {
    const isHyphen = (element?: CRunElementBase | null): boolean =>
      element?.IsText() === true && element.GetCodePoint() === codes.hyphen;
    if (!this.Document!.IsAutoCorrectHyphensWithDash() || !isHyphen(this.RunItem)) return false;
    const [hyphen] = this.before(1).Elements;
    if (!hyphen || !isHyphen(hyphen)) return false;
    return this.replace(historydescription_Document_AutoCorrectHyphensWithDash, [hyphen, this.RunItem!], [codes.dash]);
  }

  private_ProcessNumbering(): boolean {
    const { Document: document, Paragraph: paragraph, RunElementsBefore: collector } = this;
    if (!document || !paragraph || !collector?.IsEnd() || (this.Run.Parent as object) !== paragraph) return false;
    // A marker that stood there before is text.
    this.private_CheckAsYouType();
    if (!this.AsYouType) return false;
    // "i. A." signs a German letter.
    if (this.Text === 'i.' && this.isException(this.Text)) return false;
    const signs = [...collector.Elements, this.RunItem!];
    const indents = { ...paragraph.Pr.Ind };
    if (!this.isFree(signs) || !startList(document, paragraph, this.Text, signs)) return false;
    document.correctedSigns.addMarker(paragraph, signs, { text: this.Text, indents });
    return true;
  }

  /**
   * Only the word behind a marker tells that it begins no list. The number of a day such as "1. Mai" would change with the
   * lines above, "* * *" parts scenes, and "I. M. Smith" is a name.
   */
  private processNoList(): boolean {
    const { Document: document, Paragraph: paragraph, RunElementsBefore: collector } = this;
    const marker = document!.correctedSigns.markerIn(paragraph!);
    if (!marker || !collector!.IsEnd()) return false;
    const { Text: text, Lang: language } = this;
    const isDay = /^\d+\.$/.test(marker.text) && isMonthBehindDay(text.replace(/[,:;]$/, ''), cultureOf(language));
    const isName = initial.test(marker.text) && initial.test(text);
    if (!isDay && !isName && text !== marker.text) return false;
    const { Elements: signs } = collector!;
    const [first] = signs;
    const leave = leaveList(document!, paragraph!, marker.indents);
    if (!leave) return false;
    return this.correct(historydescription_Document_AutoCorrectCommon, signs, () => {
      leave();
      const codePoints = Array.from(`${marker.text} `, (letter) => letter.codePointAt(0)!);
      replaceSigns(paragraph!, [first!], [...codePoints, first!.GetCodePoint()!]);
    });
  }

  /** An address before a blank becomes a link. */
  private processLink(): boolean {
    if (!this.Document!.IsAutoCorrectHyperlinks() || !this.private_CollectTextBefore()) return false;
    const address = addressInWord(this.Text);
    const type = getUrlType(address);
    if (type === c_oKweUrlType.Invalid) return false;
    const { Elements: elements } = this.RunElementsBefore!;
    const start = [...this.Text.slice(0, this.Text.indexOf(address))].length;
    const signs = elements.slice(start, start + [...address].length);
    const paragraph = this.Paragraph!;
    const [from, to] = [signs[0]!, signs.at(-1)!].map((sign, isEnd) => {
      const { Run, Pos } = placeOf(paragraph, sign)!;
      const position = paragraph.GetPosByElement(Run)!;
      position.Add(Pos + isEnd);
      return position;
    });
    const none = (): null => null;
    const settings = {
      get_Value: () => prepareUrl(address, type),
      get_ToolTip: none,
      get_Bookmark: none,
      get_Text: none,
    };
    if (paragraph.GetClassesByPos(from!).some((item) => item.Type === para_Hyperlink)) return false;
    return this.correct(historydescription_Document_AutoCorrectCommon, signs, () =>
      keepCursor(paragraph, () => {
        paragraph.selectRange(from!, to!);
        paragraph.AddHyperlink(settings);
        return signs.at(-1);
      }),
    );
  }

  /** The first word of a sentence gets its capital once it is written. */
  private processFirstLetter(): boolean {
    const isInCell = this.Paragraph!.Parent?.IsTableCellContent() ?? false;
    const { text, elements } = this.textBefore();
    const written = /(\S*?)[\p{P}\s]*$/u.exec(text.replace(/\s+$/, ''))?.[1] ?? '';
    const start = text.lastIndexOf(written);
    const plain = written.replace(/^[\p{P}]+/u, '');
    const before = text.slice(0, start + written.length - plain.length);
    if (!word.test(plain) || !sentenceEnd.test(before) || ellipsis.test(before)) return false;
    if (clauseLabel.test(text.slice(before.length) + textOf([this.RunItem!]))) return false;
    const isFirst = !/[\p{L}\p{N}]/u.test(before);
    const isOn =
      isInCell && isFirst
        ? this.Document!.IsAutoCorrectFirstLetterOfCells()
        : this.Document!.IsAutoCorrectFirstLetterOfSentences();
    if (!isOn || this.isBehindException(before)) return false;
    // In a cell, a letter is hardly ever a word, but for "I": "a in mm".
    const isQuantity = isInCell && isFirst && /^[a-hj-z]$/.test(plain) && hasNoShortWords(this.Lang);
    if (isQuantity || sign.test(plain)) return false;
    if (isFirst && this.goesOnHere()) return false;
    const letter = elements.at(-[...text.slice(before.length)].length)!;
    // Two who write behind one word would both give it a capital.
    if (CollaborativeEditing && (History.stepOf?.(letter) ?? -1) < 0) return false;
    const code = letter.GetCodePoint();
    const capital = Array.from(String.fromCodePoint(code).toUpperCase(), (sign) => sign.codePointAt(0)!);
    return this.replace(
      historydescription_Document_AutoCorrectFirstLetterOfSentence,
      [letter],
      capital.map((sign) => withOwnDot(code, sign, this.Lang)),
    );
  }

  /** Whether the sentence of the last paragraph with text goes on in this one: that of a salutation, or of a list. */
  private goesOnHere(): boolean {
    let previous = this.Paragraph!.Get_DocumentPrev();
    while (previous?.IsParagraph() && !previous.GetText({ Numbering: false }).trim())
      previous = previous.Get_DocumentPrev();
    if (!previous?.IsParagraph()) return false;
    const text = previous.GetText({ Numbering: false }).trim();
    if (isSmallBehindSalutation(this.Lang) && text.endsWith(',')) return true;
    const [own, other] = [this.Paragraph!.GetNumPr(), (previous as Paragraph).GetNumPr()];
    if (!own || own.NumId !== other?.NumId) return false;
    const depth = (own.Lvl ?? 0) - (other?.Lvl ?? 0);
    return depth > 0 ? /[,;:]$/.test(text) : depth === 0 && /^\p{Ll}|[,;]$/u.test(text);
  }

  private isBehindException(before: string): boolean {
    const [, written = '', closing] =
      /(?<!\S)(\S*[\p{L}\p{M}\p{N}])\.([\p{Pe}\p{Pf}"'”’]*)\s+\P{L}*$/u.exec(before) ?? [];
    const shortened = written.replace(/^\p{P}+/u, '');
    // What has periods inside, as "d.h.", ends no sentence either, nor do initials and ordinal numbers, which no bracket follows.
    if (shortened.includes('.')) return true;
    if (!closing && (/^\p{Lu}$|^\d{1,2}$/u.test(shortened) || shortenedWords.test(before))) return true;
    return this.isException(shortened.slice(shortened.lastIndexOf('/') + 1));
  }

  /** Whether a word is a shortened one in this language, or in the only one that has its letters. */
  private isException(text: string): boolean {
    const language = /^\p{Script=Greek}/u.test(text) ? greek : this.Lang;
    return editor?.autoCorrection?.exceptions.isException(text, language) ?? false;
  }

  /** French text has a blank before these signs, where no line breaks. */
  private processFrenchSpace(): boolean {
    if (!this.Document!.IsAutoCorrectFrenchSpaces() || !hasFrenchSpaces(this.Lang)) return false;
    const { text, elements } = this.textBefore();
    const previous = elements.at(-1);
    if (this.RunItem!.IsText()) {
      // Typed with a blank: that one must not break.
      const isMark = /^[!?:;]$/.test(String.fromCodePoint(this.RunItem!.GetCodePoint()));
      if (!isMark || !previous?.IsSpace() || !/\S\s$/.test(text)) return false;
      return this.replace(historydescription_Document_AutoCorrectCommon, [previous], [codes.noBreakSpace]);
    }
    // Typed without one, which shows when the word ends: until then it may be a time or an address.
    // A quote or a bracket may have closed behind it.
    const marks = /[\p{L}\p{N}\p{Pe}\p{Pf}]([!?:;]+(?:\u00a0?[\p{Pe}\p{Pf}])*)$/u.exec(text)?.[1];
    const mark = marks && elements.at(-marks.length);
    if (!mark) return false;
    return this.replace(
      historydescription_Document_AutoCorrectCommon,
      [mark],
      [codes.noBreakSpace, mark.GetCodePoint()],
    );
  }
}

function private_IsOpenQuoteAfter(
  text: string,
  [open, close, openInner, closeInner]: ReturnType<typeof getQuotes>,
  isPending: boolean,
): boolean {
  const last = [...text].at(-1);
  if (last === undefined) return true;
  // Languages close quotes with what others open them with.
  const isOpening = last === open || last === openInner;
  const isClosing = last === close || last === closeInner;
  if (isOpening !== isClosing) return isOpening;
  if (opening.test(last)) return true;
  // Where no blanks part the words, only the quotes themselves tell.
  return last !== noText && isSquare(last.codePointAt(0)!) && !isPending;
}

/** A period can end what letters, numbers and closing signs end. */
const private_CheckPrevSymbolForDoubleSpaceWithDot = (element: CRunElementBase): boolean =>
  element.IsText() && /^[\p{L}\p{M}\p{N}\p{Pe}\p{Pf}"'%]$/u.test(String.fromCodePoint(element.GetCodePoint()));
