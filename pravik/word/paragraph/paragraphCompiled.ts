import {
  c_oSerProp_pPrType,
  styletype_Character,
  styletype_Paragraph,
} from '../../common/base/codes/binary/documentProperties.ts';
import {
  align_Left,
  linerule_AtLeast,
  linerule_Auto,
  linerule_Exact,
  tab_Decimal,
} from '../../common/base/codes/textFormatting.ts';
import { g_oIdCounter } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { isKeptOn } from '../../common/base/records/keptItems.ts';
import { CorrectMMToTwips, g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import type { CompiledPair } from '../../common/formatting/CompiledPair.ts';
import { g_oDocumentDefaultParaPr, g_oDocumentDefaultTextPr } from '../../common/formatting/defaults.ts';
import { CParaBorders, type CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { CParaTabs } from '../../common/formatting/paragraph/CParaTabs.ts';
import { measureCounted } from '../../common/formatting/paragraph/countedLengths.ts';
import { mirroredAlignment } from '../../common/formatting/paragraph/mirroredAlignment.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { isBareRun } from '../fields/CPresentationField.ts';
import { isTextHidden } from '../run/hiddenText.ts';
import { noteDecimalPoint } from '../run/lineFilling.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { g_textPrCache } from '../run/TextPrCache.ts';
import { PendingTab } from './layout/CParagraphRecalculateStateWrap.ts';
import type { Paragraph } from './Paragraph.ts';

/** The automatic space between paragraphs, and the one of older documents. */
const automaticSpacing = 14 * g_dKoef_pt_to_mm;
const fixedAutomaticSpacing = 5 * g_dKoef_pt_to_mm;

/** The line in which spaces are counted on pages without a grid. */
const usualLine = 12 * g_dKoef_pt_to_mm;

const indentSides = ['Left', 'Right', 'FirstLine'] as const;
const boxSides = ['Top', 'Bottom', 'Left', 'Right', 'Between'] as const;

function defaultPair(): CompiledPair {
  const ParaPr = g_oDocumentDefaultParaPr.Copy();
  ParaPr.StyleTabs = new CParaTabs();
  ParaPr.StyleNumPr = undefined;
  return { ParaPr, TextPr: g_oDocumentDefaultTextPr.Copy() };
}

/** Text that shrinks to fit its shape has closer lines than it says. */
function withCloserLines(paraPr: CParaPr): CParaPr {
  const { LnSpcReduction, Spacing } = paraPr;
  if (!LnSpcReduction || Spacing.LineRule !== linerule_Auto) return paraPr;
  const laid = paraPr.Copy();
  laid.Spacing.Line = (Spacing.Line ?? 1) - LnSpcReduction;
  return laid;
}

export const paragraphCompiled = methodsOf<Paragraph>()({
  /** The formatting with everything set. With `isCopy` false it is the paragraph's own record, which nobody may change. */
  Get_CompiledPr2(isCopy = true): CompiledPair {
    this.private_CompileParaPr();
    const pair = this.CompiledPr.Pr!;
    if (this.CompiledPr.NeedJoin) {
      this.CompiledPr.NeedJoin = false;
      this.joinSpacing(pair.ParaPr);
    }
    return isCopy ? { ParaPr: pair.ParaPr.Copy(), TextPr: pair.TextPr.Copy() } : pair;
  },

  Get_CompiledPr(): CompiledPair {
    return this.Get_CompiledPr2(true);
  },

  getCompiledPr(): CompiledPair {
    return this.Get_CompiledPr2(false);
  },

  isMarkHidden(): boolean {
    const Vanish = this.TextPr.Value.Vanish ?? this.Get_CompiledPr2(false).TextPr.Vanish;
    return this.bFromDocument && isTextHidden({ Vanish });
  },

  /** Nothing of the paragraph is to be seen, nor its mark. The mark of a cell, a section or the document always is. */
  isHidden(): boolean {
    return this.isMarkHidden() && !this.isLastInDocumentOrCell() && !this.Get_SectionPr() && !this.hasVisibleText();
  },

  hasVisibleText(): boolean {
    return this.CheckRunContent(
      (run) => run.Content.some((element) => !element.IsParaEnd()) && !isTextHidden(run.getCompiledPr()),
    );
  },

  /** The formatting as it holds on a page: some indents are those inside and outside of an open book. */
  getParaPrOfPage(page: number): CParaPr {
    const { ParaPr } = this.Get_CompiledPr2(false);
    const isLeftHand = isKeptOn(ParaPr, c_oSerProp_pPrType.MirrorIndents) && this.isOnLeftHand(page);
    if (!isLeftHand) return ParaPr;
    const mirrored = ParaPr.Copy();
    mirrored.Ind.Left = ParaPr.Ind.Right;
    mirrored.Ind.Right = ParaPr.Ind.Left;
    return mirrored;
  },

  /** The formatting that lines are laid out by: a hidden paragraph takes no room. */
  getLaidParaPr(page = 0): CParaPr {
    const ParaPr = withCloserLines(this.getParaPrOfPage(page));
    const isHidden = this.isHidden();
    const indent = isHidden ? null : this.indentOfNumber(ParaPr);
    if (!isHidden && indent === null && this.runInAt === null) return ParaPr;
    const laid = ParaPr.Copy();
    if (this.runInAt !== null && !isHidden) {
      laid.Ind.FirstLine = this.runInAt - this.X - (ParaPr.Ind.Left ?? 0);
      laid.Spacing.Before = 0;
      laid.PageBreakBefore = false;
      return laid;
    }
    if (indent !== null) {
      laid.Ind.FirstLine = indent;
      return laid;
    }
    laid.SetSpacing(-1, linerule_Exact, 0, 0, false, false);
    laid.PageBreakBefore = false;
    laid.Brd = new CParaBorders();
    return laid;
  },

  /** In a cell, a number goes to a decimal stop by itself: nobody can type a tab there. */
  indentOfNumber({ Tabs, Jc, Bidi, Ind: { Left = 0, FirstLine = 0 } }: CParaPr): number | null {
    const stop = Tabs?.GetNext(Left);
    if (stop?.Value !== tab_Decimal || Jc !== align_Left || Bidi || !this.IsTableCellContent()) return null;
    const state = { LastTab: new PendingTab(), X: 0, SpaceLen: 0, WordLen: 0 };
    const isTabbed = this.CheckRunContent((run) => {
      if (run.IsMathRun()) return false;
      run.Recalculate_MeasureContent();
      const textPr = run.getCompiledPr();
      return run.Content.some((element) => {
        if (element.IsText()) noteDecimalPoint(state, element, textPr.Lang.Val);
        // The number that a field shows comes with the layout.
        state.WordLen += element.IsParaEnd() || element.IsFieldChar() ? 0 : element.GetWidthForColumns(textPr);
        return element.IsTab();
      });
    });
    const { Point, NumberEnd } = state.LastTab;
    const indent = stop.Pos! - Left - (Point >= 0 ? Point : NumberEnd >= 0 ? NumberEnd : state.WordLen);
    return isTabbed || indent <= FirstLine ? null : indent;
  },

  GetCompiledParaPr(isCopy = false): CParaPr {
    return this.Get_CompiledPr2(isCopy).ParaPr;
  },

  IsParaPrCompiled(): boolean {
    return !this.CompiledPr.NeedRecalc;
  },

  private_CompileParaPr(): void {
    const { CompiledPr } = this;
    if (!CompiledPr.NeedRecalc) return;
    if (!this.Parent || g_oIdCounter.m_bLoad || g_oIdCounter.m_bRead) {
      CompiledPr.Pr ??= defaultPair();
      return;
    }
    const pair = this.Internal_CompileParaPr2();
    if (CompiledPr.Pr) g_textPrCache.remove(CompiledPr.Pr.TextPr);
    pair.TextPr = g_textPrCache.add(pair.TextPr);
    CompiledPr.Pr = pair;
    CompiledPr.Before = pair.ParaPr.Spacing.Before ?? 0;
    CompiledPr.After = pair.ParaPr.Spacing.After ?? 0;
    CompiledPr.NeedJoin = this.bFromDocument;
    if (!this.bFromDocument) {
      const { PresentationPr } = this;
      PresentationPr.Level = this.Pr.Lvl ?? 0;
      PresentationPr.Bullet = pair.ParaPr.Get_PresentationBullet(this.Get_Theme(), this.Get_ColorMap());
      this.Numbering.Bullet = PresentationPr.Bullet;
      pair.ParaPr.Lvl = PresentationPr.Level;
    }
    CompiledPr.NeedRecalc = false;
  },

  /** Document defaults, the style with those that it is based on, the list level, then the paragraph's own formatting. */
  Internal_CompileParaPr2(): CompiledPair {
    if (!this.bFromDocument) return this.Internal_CompiledParaPrPresentation();
    const pair = this.compileWith(this.Pr);
    if (!pair) return defaultPair();
    const { ParaPr } = pair;
    measureCounted(
      ParaPr,
      this.Pr,
      () => (this.firstLetterSize() ?? pair.TextPr.FontSize ?? 0) * g_dKoef_pt_to_mm,
      () => this.LogicDocument?.getLinePitchOf?.(this) || usualLine,
    );
    // Files hold whole twips: lines are as long as they will be when the file is opened again.
    const { Ind } = ParaPr;
    for (const side of indentSides) if (Ind[side]) Ind[side] = CorrectMMToTwips(Ind[side]);
    if (this.Pr.NumPr?.IsZero()) ParaPr.NumPr = undefined;
    if (this.Pr.PStyle) ParaPr.PStyle = this.Pr.PStyle;
    if (this.isAlignmentMirrored(ParaPr.Bidi)) ParaPr.Jc = mirroredAlignment(ParaPr.Jc);
    this.LogicDocument?.fitParagraph?.(this, ParaPr);
    return pair;
  },

  /** The same up to a formatting that the paragraph has, or could have, as its own. */
  compileWith(own: CParaPr): CompiledPair | null {
    const parent = this.Parent!;
    const source = parent.Get_Styles();
    if (!source) return null;
    const { styles } = source;
    const pair = styles.Get_Pr(
      own.PStyle ?? styles.GetDefaultParagraph(),
      styletype_Paragraph,
      parent.Get_TableStyleForPara(),
      parent.Get_ShapeStyleForPara(),
    );
    const { ParaPr } = pair;
    ParaPr.StyleTabs = ParaPr.Tabs?.Copy() ?? new CParaTabs();
    ParaPr.StyleNumPr = ParaPr.NumPr?.Copy();
    // The level of a list that comes with the style lies under the style's own indents already.
    const level = own.NumPr?.IsValid() ? this.LogicDocument?.GetNumberingLevel?.(own.NumPr, own.PStyle) : null;
    if (level) ParaPr.Merge(level);
    ParaPr.Merge(own);
    return pair;
  },

  /** Whether a formatting in the place of the paragraph's own says the same in other words. */
  isFormattedLike(other: CParaPr): boolean {
    const usualStyle = this.Get_Styles()?.GetDefaultParagraph();
    const styleOf = ({ PStyle }: CParaPr): string | null | undefined => PStyle ?? usualStyle;
    if (styleOf(this.Pr) !== styleOf(other)) return false;
    const [own, version] = [this.compileWith(this.Pr), this.compileWith(other)].map((pair) => pair?.ParaPr);
    if (!own || !version) return false;
    for (const one of [own, version]) one.PStyle = undefined;
    return own.Is_Equal(version);
  },

  /** Of the first text, where it has a size of its own. */
  firstLetterSize(): number | undefined {
    const run = this.Content.find((item) => item.IsRun() && item.Content.some((element) => element.IsText()));
    return (run as ParaRun | undefined)?.Pr.FontSize;
  },

  /**
   * The space between two paragraphs is the larger of what each asks for, and none between paragraphs of one style that
   * want it so. Older documents may add both. Neighbours with the same borders share one box.
   */
  joinSpacing(paraPr: CParaPr): void {
    const previous = this.getNeighbour(false) as Paragraph | null;
    const next = this.getNeighbour(true) as Paragraph | null;
    const { Spacing, Brd } = paraPr;
    const usualStyle = this.Get_Styles()?.GetDefaultParagraph();
    const isAlike = (other: Paragraph | null): boolean =>
      other?.IsParagraph() === true && (other.Pr.PStyle ?? usualStyle) === (this.Pr.PStyle ?? usualStyle);
    Spacing.Before = this.ownSpacing(false);
    Spacing.After = this.ownSpacing(true);
    if (previous?.IsParagraph()) {
      const isSum = this.LogicDocument?.getDocumentSettings()?.DoNotUseHTMLParagraphAutoSpacing;
      // What the paragraph before leaves out itself takes nothing from the space here.
      const after = previous.ownSpacing(true);
      const isLeftOut = previous.CompiledPr.Pr?.ParaPr.ContextualSpacing === true && isAlike(previous);
      const theirs = isSum || isLeftOut ? 0 : after;
      const isJoined = paraPr.ContextualSpacing === true && isAlike(previous);
      Spacing.Before = isJoined ? 0 : Math.max(0, Spacing.Before - theirs);
    }
    if (paraPr.ContextualSpacing && isAlike(next)) Spacing.After = 0;
    Brd.First = !this.sharesBox(previous);
    Brd.Last = !this.sharesBox(next);
  },

  /** The space that the paragraph itself asks for before it, or after it, whatever stands there. */
  ownSpacing(isAfter: boolean): number {
    this.private_CompileParaPr();
    const { Pr, Before, After } = this.CompiledPr;
    const { BeforeAutoSpacing, AfterAutoSpacing } = Pr?.ParaPr.Spacing ?? {};
    const isAutomatic = isAfter ? AfterAutoSpacing : BeforeAutoSpacing;
    if (isAutomatic) return this.automaticSpacing(this.getNeighbour(isAfter) as Paragraph | null);
    return isAfter ? After : Before;
  },

  /** The space that web pages put between a paragraph and its neighbour: none at the edges of a text and within a list. */
  automaticSpacing(neighbour: Paragraph | null): number {
    if (!neighbour) return 0;
    if (this.LogicDocument?.getDocumentSettings()?.DoNotUseHTMLParagraphAutoSpacing) return fixedAutomaticSpacing;
    return this.isListed() && neighbour.IsParagraph() && neighbour.isListed() ? 0 : automaticSpacing;
  },

  isListed(): boolean {
    this.private_CompileParaPr();
    return this.CompiledPr.Pr?.ParaPr.NumPr?.IsValid() === true;
  },

  /** Whether one box is drawn around the paragraph and a neighbour. */
  sharesBox(neighbour: Paragraph | null): boolean {
    if (!neighbour?.IsParagraph()) return false;
    for (const paragraph of [this, neighbour]) paragraph.private_CompileParaPr();
    const own = this.CompiledPr.Pr!.ParaPr;
    const isBordered = boxSides.some((side) => own.Brd[side] && !own.Brd[side].IsNone());
    return isBordered && this.private_CompareBorderSettings(own, neighbour.CompiledPr.Pr!.ParaPr);
  },

  /** The paragraphs around which one box is drawn, this one among them. */
  getParagraphsInBox(): Paragraph[] {
    const boxed: Paragraph[] = [this];
    const borders = (paragraph: Paragraph): CParaPr['Brd'] => paragraph.Get_CompiledPr2(false).ParaPr.Brd;
    while (!borders(boxed[0]!).First) boxed.unshift(boxed[0]!.getNeighbour(false) as Paragraph);
    while (!borders(boxed.at(-1)!).Last) boxed.push(boxed.at(-1)!.getNeighbour(true) as Paragraph);
    return boxed;
  },

  /** Text that runs right to left begins at the right: documents, unlike slides, then call that side left. */
  isAlignmentMirrored(isRtl?: boolean): boolean {
    return isRtl === true && (this.bFromDocument || this.LogicDocument?.IsDocumentEditor() === true);
  },

  /** Text of drawings has a style for each level of its lists. */
  Internal_CompiledParaPrPresentation(givenLevel?: number, isWithoutOwn = false): CompiledPair {
    const level = givenLevel ?? this.Pr.Lvl ?? 0;
    const parent = this.Parent!;
    const source = parent.Get_Styles(level);
    if (!source) return defaultPair();
    const pair = source.styles.Get_Pr(source.lastId, styletype_Paragraph, null);
    const { ParaPr, TextPr } = pair;
    TextPr.Merge(parent.Get_TableStyleForPara()?.TextPr);
    ParaPr.StyleTabs = ParaPr.Tabs?.Copy() ?? new CParaTabs();
    if (!isWithoutOwn) {
      ParaPr.Merge(this.Pr);
      TextPr.Merge(this.Pr.DefaultRunPr);
    }
    if (TextPr.Color) TextPr.Color.Auto = false;
    if (this.isAlignmentMirrored(ParaPr.Bidi)) ParaPr.Jc = mirroredAlignment(ParaPr.Jc);
    return pair;
  },

  RecalcCompiledPr(_isWithNumbering?: boolean): void {
    this.shapedGeneration = -1;
    this.CompiledPr.NeedRecalc = true;
    for (const neighbour of [this.getNeighbour(false), this.getNeighbour(true)] as (Paragraph | null)[])
      if (neighbour?.IsParagraph()) neighbour.CompiledPr.NeedRecalc = true;
  },

  Recalc_CompiledPr(): void {
    this.RecalcCompiledPr();
  },

  Recalc_RunsCompiledPr(): void {
    for (const item of this.Content) item.Recalc_RunsCompiledPr();
  },

  /** What the interface shows as the paragraph's formatting. */
  GetCalculatedParaPr(): CParaPr {
    const paraPr = this.Get_CompiledPr2(false).ParaPr.Copy();
    Object.assign(paraPr, { Locked: this.Lock.Is_Locked() });
    if (this.bFromDocument) {
      paraPr.PStyle ??= this.Get_Styles()?.GetDefaultParagraph() ?? undefined;
      // Neighbours share their spaces only where lines are laid out.
      Object.assign(paraPr.Spacing, { Before: this.ownSpacing(false), After: this.ownSpacing(true) });
    }
    if (paraPr.OutlineLvl !== undefined && this.Pr.OutlineLvl === undefined)
      Object.assign(paraPr, { OutlineLvlStyle: true });
    const { FramePr } = paraPr;
    if (FramePr?.H !== undefined) FramePr.HRule ??= linerule_AtLeast;
    return paraPr;
  },

  /** What is said of the paragraph mark. In drawings, an empty line is as high as the letters that would be typed there. */
  getEndLook(): CTextPr {
    const { Value } = this.TextPr;
    if (this.bFromDocument || !Value.Is_Empty() || !this.Content.slice(0, -1).every(isBareRun)) return Value;
    return (this.Content.at(-2) as ParaRun | undefined)?.Pr ?? Value;
  },

  /** The formatting in which the paragraph mark is measured and shown. */
  GetParaEndCompiledPr(): CTextPr {
    const textPr = this.Get_CompiledPr2(false).TextPr.Copy();
    const look = this.getEndLook();
    const { RStyle } = look;
    const styles = this.bFromDocument ? this.Get_Styles() : null;
    if (styles && RStyle && RStyle !== styles.GetDefaultHyperlink())
      textPr.MergeStyle(styles.Get_Pr(RStyle, styletype_Character).TextPr, styles.Default?.TextPr);
    textPr.Merge(look);
    const theme = this.Get_Theme();
    if (theme) textPr.ReplaceThemeFonts(theme.themeElements.fontScheme);
    textPr.CheckFontScale();
    const scale = this.getLayoutFontSizeCoefficient();
    if (scale !== 1) {
      textPr.FontSize! *= scale;
      textPr.FontSizeCS! *= scale;
    }
    return textPr;
  },

  getLayoutFontSizeCoefficient(): number {
    return this.LogicDocument?.getLayoutFontSizeCoefficient?.(this) ?? 1;
  },

  /** Texts of the document itself in which this is the same have the same fonts; null where there is more than letters. */
  getFontsKey(): string | null {
    if (!this.Parent?.IsDocument()) return null;
    const looks = new Set([this.TextPr.Value.getFontsKey()]);
    for (const item of this.Content) {
      if (!item.IsRun() || !(item.unread || item.IsParaEndRun())) return null;
      looks.add(item.Pr.getFontsKey());
    }
    return [this.Pr.PStyle, ...looks].join('\n');
  },

  Document_CreateFontMap(fonts: Record<string, unknown>): void {
    const { FontMap } = this;
    if (FontMap.NeedRecalc) {
      FontMap.Map = {};
      const theme = this.Get_Theme();
      if (theme) {
        const { TextPr: textPr } = this.Get_CompiledPr2(false);
        const { Value: own } = this.TextPr;
        const map = FontMap.Map as Parameters<CTextPr['Document_CreateFontMap']>[0];
        textPr.Document_CreateFontMap(map, theme.themeElements.fontScheme);
        if (!own.Is_Empty()) {
          const marked = textPr.Copy();
          marked.Merge(own);
          marked.Document_CreateFontMap(map, theme.themeElements.fontScheme);
        }
      }
      for (const item of this.Content) item.Create_FontMap(FontMap.Map);
      FontMap.NeedRecalc = false;
    }
    Object.assign(fonts, FontMap.Map);
  },

  Document_Get_AllFontNames(names: Record<string, unknown>): void {
    this.TextPr.Value.Document_Get_AllFontNames(names);
    this.Pr.Bullet?.Get_AllFontNames?.(names);
    this.Pr.DefaultRunPr?.Document_Get_AllFontNames(names);
    for (const item of this.Content) item.Get_AllFontNames(names);
  },
});
