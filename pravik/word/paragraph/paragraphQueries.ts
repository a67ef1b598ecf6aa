import { c_oSerProp_pPrType, FontAlignment } from '../../common/base/codes/binary/documentProperties.ts';
import { para_Text } from '../../common/base/codes/paraItems.ts';
import { align_Justify, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { g_oTextMeasurer } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { keptBytes } from '../../common/base/records/keptItems.ts';
import type { ClrMap } from '../../common/format/colors/ClrMap.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { CFramePr } from '../../common/formatting/paragraph/CFramePr.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { NumberingReference } from '../../common/history/layout/RecalcData.ts';
import type { BidiFlow } from '../../common/text/BidiFlow.ts';
import type { Surroundings } from '../../common/text/bidiLevels.ts';
import { FLAG, TYPE } from '../../common/text/KweBidi.ts';
import type { BreakRules } from '../../common/text/lineBreaks.ts';
import type {
  DocumentLayoutSettings,
  DrawingWithText,
  ListLabel,
  ParagraphOptions,
  StyleSource,
  TopContent,
} from '../document/documentServices.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { CComplexFieldStatePos } from '../fields/CComplexFieldStatePos.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { SectPr } from '../sections/SectPr.ts';
import { CParagraphRunElements } from './CParagraphRunElements.ts';
import type { CParagraphContentPos } from './caret/CParagraphContentPos.ts';
import type { EmptyOptions } from './items/CParagraphContentBase.ts';
import { CParagraphRecalculateStateInfo } from './layout/CParagraphRecalculateStateInfo.ts';
import type { Paragraph } from './Paragraph.ts';

const markOnly: EmptyOptions = { SkipEnd: true };

/** How far from a line the letter is looked for that tells how its first or last signs run. */
const farthestLetter = 20;

/** The number of the language, as files and texts have it. */
const korean = 0x0412;

/** What the paragraph knows of itself and of what it stands in. */
export const paragraphQueries = methodsOf<Paragraph>()({
  Get_Theme(): CTheme | null {
    return this.Parent?.Get_Theme() ?? null;
  },

  Get_ColorMap(): ClrMap | null {
    return this.Parent?.Get_ColorMap() ?? null;
  },

  Get_Styles(): StyleSource | null {
    return this.Parent?.Get_Styles()?.styles ?? null;
  },

  GetTopDocumentContent(): TopContent | null {
    return this.Parent?.GetTopDocumentContent() ?? null;
  },

  getDocumentSettings(): DocumentLayoutSettings | null {
    return this.LogicDocument?.getDocumentSettings() ?? null;
  },

  Get_SectPr(): SectPr | null {
    return this.SectPr ?? this.Parent?.Get_SectPr?.(this.Index) ?? null;
  },

  /** The height that the paragraph's lines are multiples of; 0 where they are free. */
  getLinePitch(): number {
    const document = this.LogicDocument;
    // Drawings lie over the grid: their boxes are as high as their text alone asks for.
    if (!this.bFromDocument || this.Parent?.IsDrawingShape()) return 0;
    if (!document?.getLinePitchOf || this.Get_CompiledPr2(false).ParaPr.SnapToGrid === false) return 0;
    if (this.IsTableCellContent() && !document.getDocumentSettings()?.AdjustLineHeightInTable) return 0;
    return document.getLinePitchOf(this);
  },

  /** What a grid puts between the squares of East Asian letters. */
  getCharSpace(): number {
    const space = this.bFromDocument ? this.LogicDocument?.getCharSpaceOf?.(this) : 0;
    if (!space || this.Parent?.IsDrawingShape()) return 0;
    return this.Get_CompiledPr2(false).ParaPr.SnapToGrid === false ? 0 : space;
  },

  /** How what is higher than the letters stands beside them: one of `FontAlignment`. */
  getTextAlignment(): number {
    const { ParaPr } = this.Get_CompiledPr2(false);
    return keptBytes(ParaPr, c_oSerProp_pPrType.TextAlignment)?.[0] ?? FontAlignment.auto;
  },

  /** The rules by which lines end, if they are not the usual ones. */
  getBreakRules(): BreakRules | null {
    const { ParaPr, TextPr } = this.Get_CompiledPr2(false);
    if (!ParaPr.kept) return null;
    const isOff = (rule: number): boolean => keptBytes(ParaPr, rule)?.[0] === 0;
    // In Korean texts, where it is usual, it means the syllables alone, and these are parted anyhow.
    const isInWords = TextPr.Lang.EastAsia !== korean && isOff(c_oSerProp_pPrType.WordWrap);
    const isFree = isOff(c_oSerProp_pPrType.Kinsoku);
    return isInWords || isFree ? { isInWords, isFree } : null;
  },

  IsTableCellContent(): boolean {
    return this.Parent?.IsTableCellContent() ?? false;
  },

  IsLastParagraphInCell(): boolean {
    return this.IsTableCellContent() && this.Next === null;
  },

  /** The mark of the document's last paragraph, or a cell's, cannot be removed. */
  isLastInDocumentOrCell(): boolean {
    return this.Next === null && (this.IsTableCellContent() || this.Parent?.IsDocument() === true);
  },

  IsInFixedForm(): boolean {
    return this.Parent?.IsInFixedForm?.() ?? false;
  },

  isRtlDirection(): boolean {
    return this.Get_CompiledPr2(false).ParaPr.Bidi === true;
  },

  /** Begins to order a part of a line: what stands before and after it belongs to the same text. */
  beginBidiFlow(flow: Pick<BidiFlow<unknown>, 'begin'>, line: number, range: number): void {
    const isWhole = this.Lines.length === 1 && this.Lines[0]!.Ranges.length === 1;
    flow.begin(this.isRtlDirection(), isWhole ? undefined : () => this.lettersBeside(line, range));
  },

  lettersBeside(line: number, range: number): Surroundings {
    const before = new CParagraphRunElements(this.Get_StartRangePos2(line, range), farthestLetter, [para_Text]);
    const after = new CParagraphRunElements(this.Get_EndRangePos2(line, range), farthestLetter, [para_Text]);
    this.GetPrevRunElements(before);
    this.GetNextRunElements(after);
    const classOf = ({ Elements }: CParagraphRunElements, isWanted: (type: number) => boolean): number =>
      Elements.map((element) => element.getBidiType()).find(isWanted) ?? 0;
    const isLetter = (type: number): boolean => (type & FLAG.LETTER) !== 0;
    return [classOf(before, isLetter), classOf(after, (type) => isLetter(type) || type === TYPE.EN)];
  },

  /** Lines that are stretched to both edges may be pressed together as well. */
  IsCondensedSpaces(): boolean {
    if (this.Get_CompiledPr2(false).ParaPr.Jc !== align_Justify) return false;
    return this.LogicDocument?.IsCondensedSpaces?.() ?? false;
  },

  IsBalanceSingleByteDoubleByteWidth(): boolean {
    return this.LogicDocument?.IsBalanceSingleByteDoubleByteWidth?.() ?? false;
  },

  // Emptiness

  IsEmpty(options?: EmptyOptions): boolean {
    const asked = options ? { ...options, SkipEnd: true } : markOnly;
    return this.Content.every((item) => item.IsEmpty(asked));
  },

  Is_Empty(options?: EmptyOptions): boolean {
    return this.IsEmpty(options);
  },

  /** Only text in a frame of its own is not. */
  IsInline(): boolean {
    if (!this.bFromDocument) return true;
    const previous = this.Prev as Paragraph | null;
    const isBareSectionEnd = this.SectPr !== null && previous !== null && this.IsEmpty();
    if (isBareSectionEnd && !(previous.IsParagraph() && previous.Get_SectionPr())) return true;
    if (!this.Parent || !(this.isInDocumentFlow() || this.Parent.IsHdrFtr())) return true;
    const frame = this.Get_CompiledPr2(false).ParaPr.FramePr;
    return !frame || frame.IsInline();
  },

  Is_Inline(): boolean {
    return this.IsInline();
  },

  /** Whether a page or column break ends a line of the paragraph. */
  Check_PageBreak(): boolean {
    return this.CheckRunContent((run) =>
      run.elementsBesideText().some((element) => element.IsPageBreak() || element.IsColumnBreak()),
    );
  },

  mustStartOnNewPage(paraPr: CParaPr): boolean {
    const previous = paraPr.PageBreakBefore && this.isInDocumentFlow() ? (this.getNeighbour(false) as Paragraph) : null;
    if (!previous) return false;
    // A section that begins here has begun a page already, unless it goes on below another one.
    if (previous.IsParagraph() && previous.Get_SectionPr() !== null)
      return previous.GetAbsolutePage(previous.GetPagesCount() - 1) === this.GetAbsolutePage(0);
    return !this.isFirstOnPage(0);
  },

  // Formatting of the text

  Get_FirstTextPr(): CTextPr {
    const first = this.Content[0];
    const ofRun = first?.IsRun() ? first.Get_CompiledTextPr(false) : null;
    if (ofRun) return ofRun;
    const own = this.Get_CompiledPr2(false).TextPr.Copy();
    own.ReplaceThemeFonts(this.Get_Theme()?.themeElements.fontScheme);
    return own;
  },

  Get_FirstTextPr2(): CTextPr {
    for (const item of this.Content) {
      const textPr = item.IsEmpty() ? null : item.Get_CompiledTextPr(false);
      if (textPr) return textPr;
    }
    return this.Get_CompiledPr2(false).TextPr;
  },

  // The label of a list

  HaveNumbering(): boolean {
    if (!this.bFromDocument) return this.hasBullet();
    const numPr = this.Get_CompiledPr2(false).ParaPr.NumPr;
    return numPr?.IsValid() === true;
  },

  /** Empty paragraphs of slides show no bullet. */
  hasBullet(): boolean {
    this.Get_CompiledPr2(false);
    const { Bullet } = this.PresentationPr;
    return Bullet !== null && !Bullet.IsNone() && !this.IsEmpty();
  },

  measureNumbering(): ListLabel | null {
    // A paragraph that has left its list by a tracked change shows the label that it had.
    if (!this.HaveNumbering() && !(this.bFromDocument && this.Pr.PrChange)) return null;
    const theme = this.Get_Theme();
    const { Numbering } = this;
    if (!this.bFromDocument) {
      const textPr = this.Get_FirstTextPr2();
      const { Width } = this.PresentationPr.Bullet!.Measure(g_oTextMeasurer, textPr, this.GetBulletNum(), theme);
      Numbering.WidthNum = Width;
      return { textPr, suffix: 'indent', jc: () => 0 };
    }
    const label = this.LogicDocument?.GetNumberingLabel?.(this) ?? null;
    if (!label?.list) return null;
    const { numbering, counters, numPr, replacedCounters, replacedNumPr } = label.list;
    const { textPr } = label;
    const place = {
      Line: Numbering.Line,
      Range: Numbering.Range,
      Suff: Numbering.WidthSuff,
      Visible: Numbering.WidthVisible,
    };
    Numbering.MeasureLabel(g_oTextMeasurer, numbering, textPr, theme, counters, numPr, replacedCounters, replacedNumPr);
    if (place.Line >= 0) {
      Numbering.WidthSuff = place.Suff;
      Numbering.WidthVisible = place.Visible;
    }
    return label;
  },

  /** The number of a slide's paragraph: those before it at its level that count the same way go before it. */
  GetBulletNum(): number | null {
    const { Level, Bullet } = this.PresentationPr;
    if (!Bullet?.IsNumbered()) return null;
    let number = Bullet.Get_StartAt();
    for (let other = this.Prev as Paragraph | null; other?.IsParagraph(); other = other.Prev as Paragraph | null) {
      other.Get_CompiledPr2(false);
      const { Level: level, Bullet: bullet } = other.PresentationPr;
      if (level > Level) continue;
      const isSameList = bullet?.Get_Type() === Bullet.Get_Type() && bullet.Get_StartAt() === Bullet.Get_StartAt();
      if (level < Level || !isSameList) break;
      if (!other.IsEmpty()) number++;
    }
    return number;
  },

  // Numbers of pages

  GetPageNumberText(page: number): string {
    const absolute = this.GetAbsolutePage(page);
    return this.LogicDocument?.GetPageNumberText?.(absolute) ?? String(absolute + 1);
  },

  GetPageCountOfDocument(): number {
    return this.LogicDocument?.getPageCount?.() ?? 1;
  },

  // Fields around a place

  GetComplexFieldsByPos(position: CParagraphContentPos, _isWithCode = false): CComplexFieldStatePos[] {
    const state = new CParagraphRecalculateStateInfo();
    state.Reset(this.Parent?.GetPrevElementEndInfo(this) ?? null);
    this.CheckRunContent(
      (run: ParaRun, start, end) => {
        const elements = run.elementsBesideText();
        for (let at = start; at < Math.min(end, elements.length); at++) {
          const element = elements[at]!;
          if (element.IsFieldChar()) state.processFieldChar(element as Parameters<typeof state.processFieldChar>[0]);
        }
        return false;
      },
      null,
      position,
    );
    return state.ComplexFields;
  },

  // What goes along with layout

  // Walks of the containers

  GetAllParagraphs(options?: ParagraphOptions, into: Paragraph[] = []): Paragraph[] {
    if (options?.Shapes !== false)
      this.CheckRunContent((run) => {
        for (const element of run.elementsBesideText())
          if (element.IsDrawing()) (element as DrawingWithText).GetAllParagraphs?.(options, into);
        return false;
      });
    const isRemoved = options?.DoNotAddRemoved && this.GetParaEndRun()?.GetReviewType() === reviewtype_Remove;
    if (!isRemoved && (!options || options.All || this.isAskedFor(options))) into.push(this);
    return into;
  },

  isAskedFor({ Numbering, NumPr: asked, Style, StylesId, Selected }: ParagraphOptions): boolean {
    if (Numbering && asked) {
      const own = this.GetNumPr();
      const isOwn = ({ NumId, Lvl }: NumberingReference): boolean =>
        own?.NumId === NumId && ((Lvl ?? undefined) === undefined || own?.Lvl === Lvl);
      if (own && (Array.isArray(asked) ? asked.some(isOwn) : isOwn(asked as NumberingReference))) return true;
    }
    if (Style && this.Pr.PStyle && StylesId?.includes(this.Pr.PStyle)) return true;
    if (Selected && this.Selection.Use) return true;
    return !Numbering && !Style && !Selected;
  },

  FindParagraph(condition: (paragraph: Paragraph) => boolean): Paragraph | null {
    return condition(this) ? this : null;
  },

  GetAllDrawingObjects(into: ParaDrawing[] = []): ParaDrawing[] {
    this.CheckRunContent((run) => {
      for (const element of run.elementsBesideText()) if (element.IsDrawing()) into.push(element as ParaDrawing);
      return false;
    });
    return into;
  },

  GetAllSectPrParagraphs(into: Paragraph[] = []): Paragraph[] {
    if (this.SectPr) into.push(this);
    return into;
  },

  Get_FramePr(): CFramePr | null {
    return this.Get_CompiledPr2(false).ParaPr.FramePr ?? null;
  },

  GetFramePr(): CFramePr | null {
    return this.Get_FramePr();
  },

  /** The list that the paragraph is in, by itself or by its style. */
  GetNumPr(): NumPr | null {
    const numPr = this.bFromDocument ? this.Get_CompiledPr2(false).ParaPr.NumPr : undefined;
    return numPr?.IsValid() ? numPr : null;
  },
});
