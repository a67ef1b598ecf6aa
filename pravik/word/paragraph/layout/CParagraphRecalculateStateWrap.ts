import { fontslot_ASCII } from '../../../common/base/codes/fontSlots.ts';
import { break_Clear_None, para_PageCount, para_PageNum, para_Text } from '../../../common/base/codes/paraItems.ts';
import {
  document_compatibility_mode_Current,
  document_compatibility_mode_Word15,
} from '../../../common/base/codes/textFormatting.ts';
import { g_oTextMeasurer } from '../../../common/base/globals.ts';
import { GetGraphemeWidth } from '../../../common/fonts/graphemes.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { type BreakRules, softHyphen } from '../../../common/text/lineBreaks.ts';
import { isEastAsian } from '../../../common/text/scripts.ts';
import type { DocumentLayoutSettings, TopContent } from '../../document/documentServices.ts';
import { ParagraphComplexFieldStack } from '../../fields/ParagraphComplexFieldStack.ts';
import type { CRunSpace } from '../../run/elements/CRunSpace.ts';
import type { CRunTab } from '../../run/elements/CRunTab.ts';
import type { CRunText } from '../../run/elements/CRunText.ts';
import type { CRunFootnoteReference } from '../../run/elements/noteReferences.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { SectPr } from '../../sections/SectPr.ts';
import { CParagraphRunElements } from '../CParagraphRunElements.ts';
import { CParagraphContentPos } from '../caret/CParagraphContentPos.ts';
import type { Paragraph } from '../Paragraph.ts';
import { CParagraphRecalculateStateAlign } from './CParagraphRecalculateStateAlign.ts';
import { type CParaLineRange, paralineinfo_AutoHyphen } from './lineRecords.ts';
import { recalcresult_NextLine } from './recalcResult.ts';

/** In twips. */
export const DEFAULT_HYPHENATION_ZONE = 360;
const mmPerTwip = 25.4 / 1440;
const hyphen = 0x2d;
const widestCondensing = 12.5;

/** A part of a line that an object on the page takes. */
export interface WrapObstacle {
  X0: number;
  X1: number;
  Y1: number;
  typeLeft?: number;
  typeRight?: number;
}

/** What stands alone on its line, and places it in a way of its own. */
export interface LineOwner {
  alignLine(line: number, range: CParaLineRange): number;
}

/** A tab that gets its width from the text behind it. */
export class PendingTab {
  /** The kind of its stop; -1 without a tab. */
  Value = -1;
  X = 0;
  TabPos = 0;
  PageXLimit = 0;
  Item: CRunTab | null = null;
  /** Of a decimal stop: where the last digit of the number behind it ends, and what of the text stands before the stop. */
  NumberEnd = -1;
  Point = -1;

  Reset(): void {
    this.Value = -1;
    this.X = 0;
    this.TabPos = 0;
    this.Item = null;
    this.NumberEnd = -1;
    this.Point = -1;
  }
}

/** Sums the widths of a finished range. */
export class CounterState {
  Range: CParaLineRange | null = null;
  /** Spaces that have no word behind them yet: at the end of a line they count for nothing. */
  SpaceLen = 0;
  SpacesCount = 0;
  Word = false;
  Words = 0;
  /** Letters: evenly spread lines are stretched behind them, but for the last one. */
  Letters = 0;
  isLetterLast = false;
  /** Letters in squares: justified lines are stretched behind them too, but for the last one. */
  Squares = 0;
  isSquareLast = false;
  /** The width of the punctuation that can be narrower. */
  AiryWidth = 0;
  /** That of the last mark, if it may stand beyond the edge. */
  hangingWidth = 0;
  lastLetter = 0;
  /** Spaces and letters before the last tab: nothing is spread over them. */
  SpacesSkip = 0;
  LettersSkip = 0;
  ComplexFields = new ParagraphComplexFieldStack();

  Reset(range: CParaLineRange): void {
    this.Range = range;
    this.SpaceLen = 0;
    this.SpacesCount = 0;
    this.Word = false;
    this.Words = 0;
    this.Letters = 0;
    this.isLetterLast = false;
    this.Squares = 0;
    this.isSquareLast = false;
    this.AiryWidth = 0;
    this.hangingWidth = 0;
    this.lastLetter = 0;
    this.SpacesSkip = 0;
    this.LettersSkip = 0;
  }
}

export interface LineFootnote {
  FootnoteReference: CRunFootnoteReference;
  Pos: CParagraphContentPos;
}

export interface LineEndnote {
  EndnoteReference: CRunFootnoteReference;
  Pos: CParagraphContentPos;
}

/** The state in which a paragraph and its items break a page of text into lines. */
export class CParagraphRecalculateStateWrap {
  // The page
  Paragraph!: Paragraph;
  Parent: Paragraph['Parent'] = null;
  TopDocument: TopContent | null = null;
  Page = 0;
  PageAbs = 0;
  ColumnAbs = 0;
  InTable = false;
  SectPr: SectPr | null = null;
  TopIndex = -1;
  CondensedSpaces = false;
  /** How narrow the words of the range have made its spaces. */
  private spaceFactor = 1;
  BalanceSBDB = false;
  /** Lines are multiples of it; 0 where they are free. */
  LinePitch = 0;
  /** Lines are as high as their font; else, in drawings, at least 1.2 times as high as their letters are large. */
  hasFontLines = true;
  /** Punctuation of East Asian text may hang over the edge. */
  OverflowPunct = true;
  /** It may be narrower, too, for more letters to fit. */
  CompressPunctuation = false;
  /** Where words end lines, if not where they usually do. */
  BreakRules: BreakRules | null = null;
  autoHyphenation = false;
  autoHyphenLimit = 0;
  hyphenationZone = 0;
  RunRecalcInfoLast: object | null = null;
  RunRecalcInfoBreak: object | null = null;
  ComplexFields = new ParagraphComplexFieldStack();
  readonly alignState = new CParagraphRecalculateStateAlign(this);
  readonly counterState = new CounterState();
  private settings: DocumentLayoutSettings | null = null;

  // Its frame and the place reached
  XStart = 0;
  YStart = 0;
  XLimit = 0;
  YLimit = 0;
  Y = 0;
  /** Where the lines of the page begin. */
  LineY: number[] = [];
  Line = 0;
  Range = 0;
  Ranges: WrapObstacle[] = [];
  RangesCount = 0;
  BaseLineOffset = 0;
  LinePrevBottom = 0;
  RangeY = false;
  /** The line has found no room between the objects on the page, and does without. */
  isOverObjects = false;
  /** The line was lower than guessed: it is laid out once more, with the room that it has then. */
  isLowered = false;
  bMathRangeY = false;
  Fast = false;

  // The line
  RecalcResult = recalcresult_NextLine;
  EmptyLine = true;
  End = false;
  BreakPageLine = false;
  BreakRealPageLine = false;
  BreakLine = false;
  /** Beside which floating objects no text stands behind the break, of `break_Clear_…`. */
  BreakClear: number = break_Clear_None;
  LongWord = false;
  UseFirstLine = false;
  BadLeftTab = false;
  TextOnLine = false;
  /** The formatting of the list label that stands on the line. */
  LabelTextPr: CTextPr | null = null;
  LineTextAscent = 0;
  LineTextHeight = 0;
  LineTextAscent2 = 0;
  LineTextDescent = 0;
  LineAscent = 0;
  LineDescent = 0;
  NewPage = false;
  ForceNewPage = false;
  ForceNewLine = false;
  ForceNewPageAfter = false;
  Footnotes: LineFootnote[] = [];
  Endnotes: LineEndnote[] = [];
  PosEndRun = new CParagraphContentPos();
  MathFirstItem = true;
  /** The equation that has the line for itself. */
  MathNotInline: LineOwner | null = null;

  // The range
  X = 0;
  XEnd = 0;
  XRange = 0;
  SpaceLen = 0;
  WordLen = 0;
  SpacesCount = 0;
  /** What the punctuation behind the last tab can give. */
  Spare = 0;
  Word = false;
  StartWord = false;
  FirstItemOnLine = true;
  NewRange = false;
  LastTab = new PendingTab();
  RangeSpaces: CRunSpace[] = [];
  MoveToLBP = false;
  LineBreakPos = new CParagraphContentPos();
  LineBreakFirst = true;
  UpdateLBP = true;
  LastItem: CRunElementBase | null = null;
  LastItemRun: ParaRun | null = null;
  LastHyphenItem: CRunElementBase | null = null;
  lastAutoHyphen: CRunElementBase | null = null;
  /** Where the line would end behind that element. */
  autoHyphenPos: CParagraphContentPos | null = null;
  /** The place being laid out, kept while the walk descends. */
  private readonly curPos = new CParagraphContentPos();

  // Equations
  bMath_OneLine = false;
  bMathWordLarge = false;
  bEndRunToContent = false;
  OperGapRight = 0;
  OperGapLeft = 0;
  WrapIndent = 0;
  bContainCompareOper = true;
  bInsideOper = false;
  bOnlyForcedBreak = false;
  bBreakBox = false;
  bNoOneBreakOperator = true;
  bFastRecalculate = false;
  bForcedBreak = false;
  bBreakPosInLWord = true;
  bFirstLine = false;
  bSingleBarFraction = false;
  private mathRestart: object | null = null;

  Reset_Page(paragraph: Paragraph, page: number): void {
    this.Paragraph = paragraph;
    this.Parent = paragraph.Parent;
    this.TopDocument = paragraph.GetTopDocumentContent();
    this.PageAbs = paragraph.GetAbsolutePage(page);
    this.ColumnAbs = paragraph.GetAbsoluteColumn(page);
    this.InTable = paragraph.IsTableCellContent();
    this.SectPr = null;
    this.TopIndex = -1;
    this.CondensedSpaces = paragraph.IsCondensedSpaces();
    this.BalanceSBDB = paragraph.IsBalanceSingleByteDoubleByteWidth();
    this.LinePitch = paragraph.getLinePitch();
    this.hasFontLines = paragraph.bFromDocument || paragraph.getBodyPr()?.fontLines === true;
    this.OverflowPunct = paragraph.Get_CompiledPr2(false).ParaPr.OverflowPunct !== false;
    this.BreakRules = paragraph.getBreakRules();
    this.settings = paragraph.getDocumentSettings();
    this.CompressPunctuation = this.settings?.CompressPunctuation === true;
    this.autoHyphenation = this.settings?.isAutoHyphenation() ?? false;
    this.autoHyphenLimit = this.settings?.getConsecutiveHyphenLimit() ?? 0;
    const zone =
      this.getCompatibilityMode() >= document_compatibility_mode_Word15
        ? DEFAULT_HYPHENATION_ZONE
        : (this.settings?.getHyphenationZone() ?? DEFAULT_HYPHENATION_ZONE);
    this.hyphenationZone = zone * mmPerTwip;
    this.Page = page;
    this.RunRecalcInfoLast = page === 0 ? null : (paragraph.Pages[page - 1]?.EndInfo.RunRecalcInfo ?? null);
    this.RunRecalcInfoBreak = this.RunRecalcInfoLast;
    this.ComplexFields.resetPage(paragraph, page);
    this.alignState.ComplexFields.resetPage(paragraph, page);
    this.counterState.ComplexFields.resetPage(paragraph, page);
    this.LineY = [];
    this.RangeY = false;
    this.isOverObjects = false;
    this.Reset_Ranges();
  }

  Reset_Line(): void {
    this.RecalcResult = recalcresult_NextLine;
    this.EmptyLine = true;
    this.End = false;
    this.BreakPageLine = false;
    this.BreakRealPageLine = false;
    this.BreakLine = false;
    this.BreakClear = break_Clear_None;
    this.LongWord = false;
    this.UseFirstLine = false;
    this.BadLeftTab = false;
    this.TextOnLine = false;
    this.LabelTextPr = null;
    this.LineTextAscent = 0;
    this.LineTextHeight = 0;
    this.LineTextAscent2 = 0;
    this.LineTextDescent = 0;
    this.LineAscent = 0;
    this.LineDescent = 0;
    this.NewPage = false;
    this.ForceNewPage = false;
    this.ForceNewLine = false;
    this.ForceNewPageAfter = false;
    this.Footnotes = [];
    this.Endnotes = [];
    this.MathFirstItem = true;
    this.MathNotInline = null;
    this.resetMath();
    // Lines of earlier pages leave gaps, for which a longer array would take memory.
    const end = Math.max(0, this.Line + 1);
    if (this.LineY.length > end) this.LineY.length = end;
    if (this.Line >= 0) this.LineY[this.Line] = this.Y;
  }

  resetRange(range: CParaLineRange): void {
    this.X = range.X;
    this.XRange = range.X;
    this.XEnd = range.XEnd;
    this.SpaceLen = 0;
    this.WordLen = 0;
    this.SpacesCount = 0;
    this.Spare = 0;
    this.Word = false;
    this.StartWord = false;
    this.FirstItemOnLine = true;
    this.NewRange = false;
    this.BreakLine = false;
    this.LastTab.Reset();
    this.RangeSpaces = [];
    this.spaceFactor = 1;
    this.MoveToLBP = false;
    this.LineBreakPos.Reset();
    this.LineBreakFirst = true;
    this.UpdateLBP = true;
    this.LastItem = null;
    this.LastItemRun = null;
    this.LastHyphenItem = null;
    this.lastAutoHyphen = null;
    this.autoHyphenPos = null;
    this.resetMath();
  }

  private resetMath(): void {
    this.PosEndRun.Reset();
    this.bMath_OneLine = false;
    this.bMathWordLarge = false;
    this.bEndRunToContent = false;
    this.OperGapRight = 0;
    this.OperGapLeft = 0;
    this.WrapIndent = 0;
    this.bContainCompareOper = true;
    this.bInsideOper = false;
    this.bOnlyForcedBreak = false;
    this.bBreakBox = false;
    this.bNoOneBreakOperator = true;
    this.bFastRecalculate = false;
    this.bForcedBreak = false;
    this.bBreakPosInLWord = true;
  }

  /** The line is tried again without the objects that stood in its way. */
  Reset_Ranges(): void {
    this.Ranges = [];
    this.RangesCount = 0;
    this.isLowered = false;
  }

  /** An item ends the line, whatever ranges are left on it. */
  isForceLineBreak(): boolean {
    return this.ForceNewLine || this.BreakLine || this.BreakPageLine;
  }

  IsFastRecalculate(): boolean {
    return this.Fast;
  }
  GetPageAbs(): number {
    return this.PageAbs;
  }
  GetColumnAbs(): number {
    return this.ColumnAbs;
  }
  isAutoHyphenation(): boolean {
    return this.autoHyphenation;
  }
  getDocumentSettings(): DocumentLayoutSettings | null {
    return this.settings;
  }
  getCompatibilityMode(): number {
    return this.settings?.getCompatibilityMode() ?? document_compatibility_mode_Current;
  }
  GetSectPr(): SectPr | null {
    this.SectPr ??= this.Paragraph.Get_SectPr();
    return this.SectPr;
  }

  SetMathRecalcInfoObject(equation: object | null): void {
    this.mathRestart = equation;
  }
  GetMathRecalcInfoObject(): object | null {
    return this.mathRestart;
  }
  ResetMathRecalcInfo(): void {
    this.mathRestart = null;
  }

  // Places

  Update_CurPos(position: number, depth: number): void {
    this.curPos.Update(position, depth);
  }

  /** The place in hand, down to an offset in the run that is being laid out. */
  getCurPos(offset: number): CParagraphContentPos {
    const place = this.curPos.Copy();
    place.Add(offset);
    return place;
  }

  /** The line may end before an offset of the run in hand. */
  Set_LineBreakPos(offset: number): void {
    this.LineBreakPos.Set(this.curPos);
    this.LineBreakPos.Add(offset);
    this.LineBreakFirst = false;
  }

  // Notes on the line

  GetFootnoteReferencesCount(reference?: CRunFootnoteReference | null, isAllowCustom = false): number {
    let count = 0;
    for (const { FootnoteReference } of this.Footnotes) {
      if (FootnoteReference === reference) break;
      if (isAllowCustom || !FootnoteReference.IsCustomMarkFollows()) count++;
    }
    return count;
  }

  GetEndnoteReferenceCount(): number {
    return this.Endnotes.length;
  }

  /** The number of a reference that follows others on its line; -1 for the first one. */
  GetEndnoteReferenceNumber(reference: CRunFootnoteReference): number {
    const first = this.Endnotes[0]?.EndnoteReference;
    if (!first || first === reference) return -1;
    let count = 0;
    for (const { EndnoteReference } of this.Endnotes) {
      if (EndnoteReference === reference) break;
      if (!EndnoteReference.IsCustomMarkFollows()) count++;
    }
    // A first one with a mark of its own shows no number: the next one has it.
    return first.Number + (first.IsCustomMarkFollows() ? 1 : 0) + count;
  }

  // Spaces and words

  IsBalanceSingleByteDoubleByteWidth(run: ParaRun, position: number): boolean {
    if (!this.BalanceSBDB) return false;
    const place = this.Paragraph.Get_PosByElement(run);
    if (!place) return true;
    const isWestern = ([next]: readonly CRunElementBase[]): boolean =>
      next?.Type === para_PageNum ||
      next?.Type === para_PageCount ||
      (next?.Type === para_Text && !isEastAsian(next.GetCodePoint()));
    place.Add(position);
    const before = new CParagraphRunElements(place, 1, null);
    before.skipsFields = true;
    this.Paragraph.GetPrevRunElements(before);
    if (!isWestern(before.GetElements())) return true;
    const behind = place.Copy();
    behind.Update(position + 1, behind.GetDepth());
    const after = new CParagraphRunElements(behind, 1, null);
    after.skipsFields = true;
    this.Paragraph.GetNextRunElements(after);
    return !isWestern(after.GetElements());
  }

  /** Makes room for an element by narrower spaces, if they give enough. */
  tryCondenseSpaces(x: number, xLimit: number, width: number): boolean {
    if (!this.CondensedSpaces) return false;
    const factor = 1 - (0.25 * Math.min(width, widestCondensing)) / widestCondensing;
    const spaces = this.RangeSpaces.reduce((sum, space) => sum + space.GetOriginWidth(), 0);
    const isEnough = x - spaces * (1 - factor) + width < xLimit;
    // Where this word has no room, the spaces stay as narrow as those before it need them.
    if (isEnough) this.spaceFactor = factor;
    for (const space of this.RangeSpaces) space.SetCondensedWidth(this.spaceFactor);
    return isEnough;
  }

  IsLastElementInWord(run: ParaRun, position: number): boolean {
    const element = run.GetElement(position);
    if (!element) return false;
    if (element.IsSpaceAfter()) return true;
    const { Parent } = run;
    let index = run.GetPosInParent();
    if (!Parent || index < 0) return false;
    let next = run.GetElement(position + 1);
    while (!next && index < Parent.Content.length - 1) {
      const item = Parent.Content[++index]!;
      if (!item.IsRun()) return true;
      next = item.GetElement(0);
    }
    return !next?.IsText();
  }

  /** Ends the line within the word that does not fit, if the room that is left is worth it. */
  divideWord(): boolean {
    const { lastAutoHyphen: element, autoHyphenPos: position, autoHyphenLimit: limit } = this;
    if (!element || !position) return false;
    // Where somebody has marked the place, no setting counts.
    if (element.GetCodePoint() !== softHyphen) {
      if (!this.FirstItemOnLine && this.XEnd - this.X <= this.hyphenationZone) return false;
      const { Lines } = this.Paragraph;
      let before = 0;
      while (before < limit && (Lines[this.Line - 1 - before]?.Info ?? 0) & paralineinfo_AutoHyphen) before++;
      if (limit > 0 && before >= limit) return false;
    }
    (element as CRunText).SetTemporaryHyphenAfter(true);
    this.LastHyphenItem = element;
    this.LineBreakPos.Set(position);
    this.LineBreakFirst = false;
    this.EmptyLine = false;
    return true;
  }

  /** The width of the hyphen that a word broken behind an element would get. */
  getAutoHyphenWidth(element: CRunElementBase | null, run: ParaRun): number {
    if (!element?.IsText() || !element.isHyphenAfter()) return 0;
    if (!this.autoHyphenation && element.GetCodePoint() !== softHyphen) return 0;
    const textPr = run.Get_CompiledPr(false);
    const { Name, Style } = textPr.GetFontInfo(fontslot_ASCII);
    return GetGraphemeWidth(g_oTextMeasurer.GetGraphemeByUnicode(hyphen, Name, Style)) * textPr.FontSize!;
  }
}
