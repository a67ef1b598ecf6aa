/*
 * Lays out, draws and writes out as text an operator with a lower limit, an upper limit and the
 * argument that it runs over. ApplyProperties decides where the limits go, then builds a new sign
 * and a frame that arranges it with the limits that are not hidden; the argument stays outside
 * that frame. Measuring goes from the inside out, sign, frame, whole element, and placing and
 * drawing rely on the sizes found there. Menu choices become changes passed to apply, and the
 * frame follows them when ApplyProperties runs again.
 */
import * as codes from '../../../common/base/codes/equations.ts';
import {
  historyitem_MathNary_LimLoc,
  historyitem_MathNary_LowerLimit,
  historyitem_MathNary_UpperLimit,
} from '../../../common/base/codes/historyItems.ts';
import { historyitem_type_nary } from '../../../common/base/codes/objectTypes.ts';
import { NARY_SubSup, NARY_UndOvr } from '../../../common/base/codes/textFormatting.ts';
import { registerObjectClass } from '../../../common/base/ids/objectClasses.ts';
import { bool, long } from '../../../common/base/records/kinds.ts';
import { g_dKoef_pt_to_mm, mmPerPoint } from '../../../common/base/units.ts';
import type { ParagraphContentDrawState } from '../../paragraph/drawing/ParagraphContentDrawState.ts';
import { OperatorKind } from '../characters/operatorKinds.ts';
import type { CMathContent } from '../content/CMathContent.ts';
import { getSymbolsToLaTeX } from '../input/literals/MathLiterals.ts';
import { MathText } from '../input/text/MathText.ts';
import { MathTextAndStyles } from '../input/text/MathTextAndStyles.ts';
import type { CMathArgSize } from '../layout/CMathArgSize.ts';
import type { GapKind } from '../layout/CMathGapsInfo.ts';
import { drawGrownGlyph, type GrownGlyph, getMathFont } from '../layout/mathFont.ts';
import { CMathPosition, type CMathRecalculateInfo, CMathSize, type MathPositionInfo } from '../layout/records.ts';
import { getMathSettings } from '../mathSettings.ts';
import type { CMathMenuBase } from '../menu/CMathMenuBase.ts';
import { CMathMenuNary } from '../menu/elementMenus.ts';
import { c_oKweMathInterfaceNaryLimitLocation as menuLocations } from '../menu/mathInterface.ts';
import { CMathBase } from './CMathBase.ts';
import { flag, mathProperties, optional, type PlainProperties } from './CMathPr.ts';
import { elementPropertyChange } from './elementChanges.ts';
import { joinHeights, MathFrame, type MathPart, StackFrame, signOf } from './parts.ts';
import { CDegreeBase, CIterators, type ScriptBase } from './scripts.ts';

const mmPerPixel = 25.4 / 96;
/**
 * A sixth of a point for each point of font size: at size 12 the room is 2 points, about 0.7 mm.
 */
const thin = mmPerPoint / 6;
const integral = 0x222b;
/** The least height of a large operator, in parts of the font size. */
const displayHeight = 1.8;

/**
 * Both bounds are left out, so the signs from 0x222B to 0x2233 count as integrals.
 */
const isIntegral = (code: number): boolean => code > 0x222a && code < 0x2234;

/** The operator's sign, large or as in a line of text. */
class CNaryOperator implements MathPart, ScriptBase {
  readonly size = new CMathSize();
  readonly isText = false;
  /**
   * In millimetres, and zero until recalculateSize has run, so the sign has to be measured before
   * a frame fits scripts to it.
   */
  lean = 0;
  /**
   * The upper left corner of the sign, relative to the line position that is added on drawing.
   */
  private readonly pos = new CMathPosition();
  private readonly owner: CMathBase;
  private readonly code: number;
  private readonly isInline: boolean;
  private glyph: GrownGlyph | null = null;

  constructor(owner: CMathBase, code: number, isInline: boolean) {
    this.owner = owner;
    this.code = code;
    this.isInline = isInline;
  }

  /** The sign stands with its middle on the axis, and may grow with the argument. */
  recalculateSize(wanted: number): void {
    // Without a font the size stays as it was, and as long as no glyph has been found nothing is
    // drawn.
    const font = getMathFont();
    if (!font) return;
    const { fontSize } = this.owner;
    const scale = fontSize * g_dKoef_pt_to_mm;
    // The height wanted comes in millimetres and is turned into parts of the font size. At size 10
    // the scale is about 3.5 mm, so an argument 10.5 mm high asks for 3, while a wanted height of
    // 0 falls back to 1.8. An inline sign ignores the argument.
    this.glyph = this.isInline
      ? font.plain(this.code)
      : font.grow(this.code, true, Math.max(displayHeight, wanted / scale));
    const { advance, top, bottom } = this.glyph;
    this.lean = font.leanOf(this.glyph) * scale;
    this.size.width = advance * scale;
    this.size.height = (top - bottom) * scale;
    // Puts the middle of the sign above the baseline by the centre shift: with a height of 6 and a
    // shift of 1 the ascent is 4, which leaves 2 below.
    this.size.ascent = this.size.height / 2 + this.owner.ParaMath!.GetShiftCenter(fontSize);
  }

  placeTop(x: number, top: number): void {
    this.pos.Set({ x, y: top });
  }

  Draw_Elements(state: ParagraphContentDrawState): void {
    if (!this.glyph) return;
    const { x, y } = this.owner.ParaMath!.GetLinePosition(state.Line, state.Range);
    const { fontSize } = this.owner;
    // The stored place is the upper edge, but the glyph is drawn from its own baseline, which lies
    // lower by the glyph's top.
    const baseline = y + this.pos.y + this.glyph.top * fontSize * g_dKoef_pt_to_mm;
    drawGrownGlyph(this.glyph, state.Graphics, x + this.pos.x, baseline, fontSize);
  }
}

/** An operator with limits above and below. */
class CNaryUndOvr extends StackFrame {
  protected readonly parts: readonly MathPart[];
  protected readonly baselinePart: number;
  private readonly owner: CMathBase;
  private readonly lower: CMathContent | null;

  constructor(owner: CMathBase, sign: MathPart, upper: CMathContent | null, lower: CMathContent | null) {
    super();
    this.owner = owner;
    this.lower = lower;
    // From top to bottom; a hidden limit comes as null and takes no place in the stack.
    this.parts = [upper, sign, lower].filter((part) => part !== null);
    // The index of the sign in parts, which moves up by one when an upper limit stands before it.
    this.baselinePart = upper ? 1 : 0;
  }

  protected gaps(): readonly number[] {
    const { fontSize } = this.owner;
    const least = 0.1 * fontSize * mmPerPixel;
    const lowered = 0.23 * fontSize;
    const ascent = this.lower?.size.ascent ?? 0;
    // Keeps the baseline of the lower limit at least 0.23 of the font size below the sign, and the
    // gap no smaller than the least one. At size 10 these are 2.3 and about 0.26: an ascent of 1.8
    // gives a gap of 0.5, an ascent of 2.2 gives 0.26.
    const below = lowered > ascent + least ? lowered - ascent : least;
    return this.baselinePart === 1 ? [0.25 * fontSize * mmPerPixel, below] : [below];
  }
}

/** An operator with its limits beside it. */
class NaryScripts extends MathFrame {
  protected readonly parts: readonly [CNaryOperator, CDegreeBase | CIterators];

  constructor(sign: CNaryOperator, scripts: CDegreeBase | CIterators) {
    super();
    this.parts = [sign, scripts];
  }

  recalculateSize(): void {
    const [sign, scripts] = this.parts;
    // The sign has been measured by the element already; the scripts are fitted to it before their
    // size is read below.
    scripts.fit(sign);
    const { ascent, H } = joinHeights(sign, scripts);
    Object.assign(this.size, { width: sign.size.width + scripts.size.width, ascent, height: H });
  }

  placeTop(x: number, top: number, info: MathPositionInfo): void {
    const [sign, scripts] = this.parts;
    // Sign and scripts share one baseline, so each upper edge lies its own ascent above it.
    const baseline = top + this.size.ascent;
    sign.placeTop(x, baseline - sign.size.ascent);
    scripts.placeTop(x + sign.size.width, baseline - scripts.size.ascent, info);
  }
}

/**
 * A missing chr or limLoc has a meaning of its own: CNary then takes the integral sign, or the
 * place that the math settings give.
 */
export class CMathNaryPr extends mathProperties({
  chr: optional(),
  chrType: optional(),
  limLoc: {
    ...optional(),
    // Any other value counts as not given, which leaves the choice to the settings.
    take: (value: unknown) => (value === NARY_UndOvr || value === NARY_SubSup ? (value as number) : undefined),
  },
  grow: flag(),
  subHide: flag(),
  supHide: flag(),
}) {}

export const CChangesMathNaryLimLoc = elementPropertyChange(historyitem_MathNary_LimLoc, long, 'limLoc');
export const CChangesMathNaryUpperLimit = elementPropertyChange(historyitem_MathNary_UpperLimit, bool, 'supHide');
export const CChangesMathNaryLowerLimit = elementPropertyChange(historyitem_MathNary_LowerLimit, bool, 'subHide');

/** A sum, a product, an integral and their like, with limits and with what they run over. */
export class CNary extends CMathBase {
  readonly kind = codes.MATH_NARY;
  readonly ClassType = historyitem_type_nary;
  readonly Pr = new CMathNaryPr();
  /**
   * Set by ApplyProperties, together with Base, so that has to run before anything is measured,
   * placed or drawn.
   */
  private sign!: CNaryOperator;
  /** The sign with its limits. */
  private Base!: MathPart & { recalculateSize?(wanted: number): void };
  /**
   * The place of the limits for which the present frame was built; ApplyProperties compares it to
   * see whether a new one is needed.
   */
  private CurrentLimLoc = -1;
  private isInline = false;
  /**
   * One object for the element's whole life, refilled on each measuring, so a part handed out by
   * getEdge sees the current size.
   */
  private readonly edge = new CMathSize();

  constructor(properties?: PlainProperties) {
    super();
    // Three arguments in a fixed order: lower limit, upper limit, then what the operator runs
    // over. The getters below, getBreakArgument and the text output all count on it.
    this.init(properties, 3);
  }

  getLowerIterator(): CMathContent {
    return this.Content[0]!;
  }
  getUpperIterator(): CMathContent {
    return this.Content[1]!;
  }
  getBase(): CMathContent {
    return this.Content[2]!;
  }
  getSubMathContent(): CMathContent {
    return this.getLowerIterator();
  }
  getSupMathContent(): CMathContent {
    return this.getUpperIterator();
  }

  private get code(): number {
    return this.Pr.chr ?? integral;
  }

  /**
   * A hidden limit stays in Content with what it holds, and is only reported as not in use.
   */
  override Is_ContentUse(argument: CMathContent): boolean {
    if (argument === this.getLowerIterator()) return !this.Pr.subHide;
    return argument === this.getUpperIterator() ? !this.Pr.supHide : argument === this.getBase();
  }

  override getGapKind(): GapKind {
    return { operator: OperatorKind.Default, isApartLeft: true };
  }

  /**
   * The element's own choice wins over the settings: without one, a sum (0x2211) follows naryLim
   * and a contour integral (0x222E) follows intLim. ApplyProperties passes this by for inline and
   * reduced signs.
   */
  private_GetLimLoc(): number {
    const { intLim, naryLim } = getMathSettings(this.Paragraph);
    return this.Pr.limLoc ?? (isIntegral(this.code) ? intLim : naryLim);
  }

  /** In a line of text, and in reduced parts, the sign is a letter among others, with limits beside it. */
  override ApplyProperties(info: CMathRecalculateInfo): void {
    const isInline = info.bInline || info.bDecreasedComp;
    const location = isInline ? NARY_SubSup : this.private_GetLimLoc();
    // The flag is needed beside the two comparisons, since a new sign or a limit hidden or shown
    // changes neither of them.
    if (!this.RecalcInfo.bProps && isInline === this.isInline && location === this.CurrentLimLoc) return;
    this.RecalcInfo.bProps = false;
    this.isInline = isInline;
    this.CurrentLimLoc = location;
    // Must come before fillBase, which builds the frame around this very sign.
    this.sign = new CNaryOperator(this, this.code, isInline);
    this.fillBase(location);
  }

  private fillBase(location: number): void {
    const { subHide, supHide } = this.Pr;
    const lower = subHide ? null : this.getLowerIterator();
    const upper = supHide ? null : this.getUpperIterator();
    // With no limit to arrange, the sign is its own frame; recalculateSize tests for this so as
    // not to measure it a second time without a wanted height.
    if (!lower && !upper) this.Base = this.sign;
    else if (location === NARY_UndOvr) this.Base = new CNaryUndOvr(this, this.sign, upper, lower);
    else if (lower && upper) this.Base = new NaryScripts(this.sign, new CIterators(this, upper, lower, false));
    else {
      // Exactly one limit is left here, so the upper one, if present, decides the kind of script
      // and the other case is the lower one.
      const type = upper ? codes.DEGREE_SUPERSCRIPT : codes.DEGREE_SUBSCRIPT;
      this.Base = new NaryScripts(this.sign, new CDegreeBase(this, (upper ?? lower)!, type));
    }
  }

  /**
   * Hidden limits are prepared as well, although no frame holds them.
   */
  override prepareArguments(argSize: CMathArgSize, info: CMathRecalculateInfo): void {
    this.prepareReduced(this.getLowerIterator(), argSize, info);
    this.prepareReduced(this.getUpperIterator(), argSize, info);
    this.prepareArgument(this.getBase(), argSize, info);
  }

  override getBreakArgument(): number {
    return 2;
  }

  /** The sign with its limits, and the room behind it. */
  override getEdge(isEnd: boolean): MathPart | null {
    // Nothing stands behind the argument, so there is no closing part.
    if (isEnd) return null;
    return {
      size: this.edge,
      // Base is looked up at each call, so the part still works after ApplyProperties has put
      // another frame in place.
      placeTop: (x, top, info) => this.Base.placeTop(x, top, info),
      Draw_Elements: (state) => this.Base.Draw_Elements(state),
    };
  }

  override recalculateSize(): void {
    const argument = this.getBase();
    // Reads the argument's height, so the argument must have its size by now. Only an integral
    // with grow set follows it; a sum gets 0 and keeps the display height.
    this.sign.recalculateSize(this.Pr.grow && isIntegral(this.code) ? argument.size.height : 0);
    if (this.Base !== this.sign) (this.Base as MathFrame).recalculateSize();
    this.edge.Set(this.Base.size);
    // Widens the copy alone: the frame keeps its own size, and the room lies between it and the
    // argument.
    this.edge.width += thin * this.fontSize;
    const { ascent, H } = joinHeights(this.Base, argument);
    this.size.width = this.edge.width + argument.size.width;
    this.size.ascent = ascent;
    this.size.height = H;
  }

  override placeParts(x: number, top: number, info: MathPositionInfo): void {
    const argument = this.getBase();
    const baseline = top + this.size.ascent;
    this.Base.placeTop(x, baseline - this.Base.size.ascent, info);
    // With an edge 8 wide and x at 20, the argument begins at 28.
    argument.placeTop(x + this.edge.width, baseline - argument.size.ascent, info);
  }

  override drawArguments(state: ParagraphContentDrawState): void {
    // The sign draws its limits.
    this.Base.Draw_Elements(state);
    this.getBase().Draw_Elements(state);
  }

  override Get_InterfaceProps(): CMathMenuBase {
    return new CMathMenuNary(this);
  }

  override getMenuFields(): object {
    const { supHide, subHide } = this.Pr;
    // A limit that holds something reports undefined instead of its flag, and Apply_MenuProps
    // takes undefined as nothing to change.
    return {
      HideUpper: this.getUpperIterator().IsPlaceholder() ? supHide : undefined,
      HideLower: this.getLowerIterator().IsPlaceholder() ? subHide : undefined,
      bCanChangeLimLoc: this.ParaMath ? !this.ParaMath.Is_Inline() : false,
      LimLoc: this.private_GetLimLoc() === NARY_SubSup ? menuLocations.SubSup : menuLocations.UndOvr,
    };
  }

  override Apply_MenuProps(properties: CMathMenuBase): void {
    if (!(properties instanceof CMathMenuNary)) return;
    const { LimLoc, HideUpper, HideLower } = properties;
    const { limLoc, supHide, subHide } = this.Pr;
    if (LimLoc !== undefined && !this.ParaMath?.Is_Inline()) {
      const next = LimLoc === menuLocations.SubSup ? NARY_SubSup : NARY_UndOvr;
      // Compares with the stored value, not with the place in effect: choosing what the settings
      // already give still records it, and from then on the settings no longer decide for this
      // element.
      if (next !== limLoc) this.apply(new CChangesMathNaryLimLoc(this, limLoc, next));
    }
    // An unchanged flag makes no change, which keeps empty steps out of the history.
    if (HideUpper !== undefined && HideUpper !== supHide)
      this.apply(new CChangesMathNaryUpperLimit(this, supHide, HideUpper));
    if (HideLower !== undefined && HideLower !== subHide)
      this.apply(new CChangesMathNaryLowerLimit(this, subHide, HideLower));
  }

  /**
   * A sum from i to n over x comes out in the order ∑, _, i, ^, n, ▒, x. LaTeX leaves out the ▒,
   * and a hidden limit goes together with its mark.
   */
  GetTextOfElement(target?: MathTextAndStyles | boolean): MathTextAndStyles {
    const text = new MathTextAndStyles(target);
    const isLaTeX = text.IsLaTeX();
    const sign = signOf(this.code);
    const piece = (mark: string): MathText => new MathText(mark, this);
    // A sign without a LaTeX name in the table is written as it is.
    text.AddText(piece((isLaTeX && getSymbolsToLaTeX()[sign]) || sign));
    const limits = [
      ['_', this.Pr.subHide, this.getLowerIterator()],
      ['^', this.Pr.supHide, this.getUpperIterator()],
    ] as const;
    for (const [mark, isHidden, limit] of limits) {
      if (isHidden) continue;
      text.AddText(piece(mark), true);
      text.Add(limit, true, isLaTeX ? 1 : undefined);
    }
    // Parts the argument from the limits, and is written even when both limits are hidden.
    if (!isLaTeX) text.AddText(piece('▒'), true);
    text.Add(this.getBase(), true, 2);
    return text;
  }

  /** An operator with limits that markup gives as scripts. */
  static fromMathMLSubSup(properties: PlainProperties, subHide: boolean, supHide: boolean): CNary {
    // The two flags come last, so they win over flags of the same name in the properties.
    return new CNary({ ...properties, subHide, supHide });
  }
}
// Made without properties, the element counts as an integral until a chr is set.
registerObjectClass(historyitem_type_nary, () => new CNary());
