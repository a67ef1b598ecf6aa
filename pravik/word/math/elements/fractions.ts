/*
 * Lays out, draws and edits fractions in four forms: stacked with or without a bar, skewed and
 * linear. Stacked forms wrap the arguments in frames that add a gap towards the middle, while the
 * slashed forms place the arguments directly and reserve the width dW between them. Sizing has to
 * come first, since placing and drawing reuse the frame heights, dW and the total size it leaves
 * behind. The type in Pr selects the branch in each of these steps and is changed from the menu
 * through a history change. The frames also have closer spacing for limits and group characters.
 */
import * as codes from '../../../common/base/codes/equations.ts';
import { historyitem_MathFraction_Type } from '../../../common/base/codes/historyItems.ts';
import { historyitem_type_frac } from '../../../common/base/codes/objectTypes.ts';
import { g_oTextMeasurer } from '../../../common/base/globals.ts';
import { registerObjectClass } from '../../../common/base/ids/objectClasses.ts';
import { long } from '../../../common/base/records/kinds.ts';
import { c_oKweLineDrawingRule } from '../../../common/graphics/constants.ts';
import type { ParagraphContentDrawState } from '../../paragraph/drawing/ParagraphContentDrawState.ts';
import { placeholderCode } from '../characters/CMathText.ts';
import { OperatorKind } from '../characters/operatorKinds.ts';
import type { CMathContent } from '../content/CMathContent.ts';
import { MathText } from '../input/text/MathText.ts';
import { MathTextAndStyles } from '../input/text/MathTextAndStyles.ts';
import type { CMathArgSize } from '../layout/CMathArgSize.ts';
import type { GapKind } from '../layout/CMathGapsInfo.ts';
import { getMathLineHeight, mathFontName } from '../layout/mathFont.ts';
import { CMathPosition, type CMathRecalculateInfo, type MathPositionInfo } from '../layout/records.ts';
import { getMathSettings } from '../mathSettings.ts';
import type { CMathMenuBase } from '../menu/CMathMenuBase.ts';
import { CMathMenuFraction } from '../menu/elementMenus.ts';
import { c_oKweMathInterfaceFraction as menuTypes } from '../menu/mathInterface.ts';
import { drawFreely } from '../stretchy/CGlyphOperator.ts';
import { CMathBase } from './CMathBase.ts';
import { mathProperties, numberOf, type PlainProperties } from './CMathPr.ts';
import { elementPropertyChange } from './elementChanges.ts';
import { MathFrame, type MathPart } from './parts.ts';

/**
 * An inch is 25.4 mm and 96 pixels.
 */
const mmPerPixel = 25.4 / 96;
/**
 * A share of the font size: at size 36 the basic slash room is about 5.01.
 */
const slashGap = 5.011235894097222 / 36;

/** An argument with the gap to a line or a sign that stands above it or below. */
abstract class GapFrame extends MathFrame {
  protected readonly parts: readonly [MathPart];
  readonly owner: CMathBase;
  gap = 0;

  constructor(owner: CMathBase, argument: MathPart) {
    super();
    this.owner = owner;
    this.parts = [argument];
  }

  getElement(): MathPart {
    return this.parts[0];
  }

  protected lineHeight(): number {
    return getMathLineHeight(this.owner.fontSize);
  }
}

/** An argument above something. */
export class CNumerator extends GapFrame {
  recalculateSize(): void {
    const { size } = this.parts[0];
    const height = this.lineHeight();
    const { kind } = this.owner;
    // Limits and group characters sit closer: both divisors are larger than for other owners, so
    // the wanted and the least gap both shrink.
    const isClose = kind === codes.MATH_LIMIT || kind === codes.MATH_GROUP_CHARACTER;
    const [wanted, least] = isClose ? [height / 4.14, height / 13.8] : [height / 3.05, height / 9.77];
    // The argument's own descent uses up part of the wanted distance. For a line height of 14 in a
    // fraction, wanted is 4.59 and least 1.43: a descent of 2 leaves a gap of 2.59, while a
    // descent of 4 would leave 0.59 and so gets 1.43.
    this.gap = Math.max(wanted - size.descent, least);
    this.size.width = size.width;
    this.size.height = size.height + this.gap;
    // The gap lies below the argument, so it adds to the height but not to the ascent, and
    // placeTop passes the top on unchanged.
    this.size.ascent = size.ascent;
  }

  placeTop(x: number, top: number, info: MathPositionInfo): void {
    this.parts[0].placeTop(x, top, info);
  }
}

/** An argument below something. */
export class CDenominator extends GapFrame {
  recalculateSize(): void {
    const { size } = this.parts[0];
    const height = this.lineHeight();
    // Only the ascent beyond a fixed share of the font size counts against the gap. It can be
    // negative for a low argument, which then gets more than the wanted distance.
    const above = size.ascent - (4.939 * this.owner.fontSize) / 36;
    const { kind } = this.owner;
    const isClose = kind === codes.MATH_LIMIT || kind === codes.MATH_GROUP_CHARACTER;
    const [wanted, least] = isClose ? [height / 2.6, height / 10] : [height / 2.03, height / 6.1];
    this.gap = Math.max(wanted - above, least);
    this.size.width = size.width;
    this.size.height = size.height + this.gap;
    // Here the gap lies above the argument. It is part of the ascent, and placeTop must move the
    // argument down by the same amount.
    this.size.ascent = size.ascent + this.gap;
  }

  placeTop(x: number, top: number, info: MathPositionInfo): void {
    this.parts[0].placeTop(x, top + this.gap, info);
  }
}

export class CMathFractionPr extends mathProperties({
  type: numberOf(codes.BAR_FRACTION),
}) {}

/**
 * Sets the type field of Pr by name and then runs the element's usual follow-up for a property
 * change.
 */
export const CChangesMathFractionType = elementPropertyChange(historyitem_MathFraction_Type, long, 'type');

/**
 * Apply_MenuProps also searches this table backwards, so no two fraction types may share a menu
 * type.
 */
const menuTypeOf: Readonly<Record<number, number>> = {
  [codes.BAR_FRACTION]: menuTypes.Bar,
  [codes.SKEWED_FRACTION]: menuTypes.Skewed,
  [codes.LINEAR_FRACTION]: menuTypes.Linear,
  [codes.NO_BAR_FRACTION]: menuTypes.NoBar,
};
/**
 * Both lists are indexed directly by Pr.type, so their order must follow the numbers of the
 * fraction types.
 */
const signs = ['/', '⁄', '∕', '¦'];
const words = ['\\frac', '\\sfrac', '\\ldiv', '\\atop'];

export class CFraction extends CMathBase {
  readonly kind = codes.MATH_FRACTION;
  readonly ClassType = historyitem_type_frac;
  readonly Pr = new CMathFractionPr();
  Numerator!: CNumerator;
  Denominator!: CDenominator;
  /** The room that a slash takes. */
  dW = 0;

  constructor(properties?: PlainProperties) {
    super();
    // Has to wait until super() has returned, because the fields of this class, Pr among them, are
    // set up only then.
    this.init(properties, 2);
  }

  getNumerator(): CMathContent {
    return this.Content[0]!;
  }
  getDenominator(): CMathContent {
    return this.Content[1]!;
  }
  getNumeratorMathContent(): CMathContent {
    return this.getNumerator();
  }
  getDenominatorMathContent(): CMathContent {
    return this.getDenominator();
  }

  override fillContent(): void {
    // The list can be incomplete while arguments are being added or removed. The frames hold on to
    // their arguments, so they are made anew once both are there.
    if (this.Content.length < 2) return;
    this.Numerator = new CNumerator(this, this.getNumerator());
    this.Denominator = new CDenominator(this, this.getDenominator());
  }

  override getGapKind(): GapKind {
    return { operator: OperatorKind.Default, isEdged: this.Pr.type === codes.BAR_FRACTION };
  }

  private get isStacked(): boolean {
    return this.Pr.type === codes.BAR_FRACTION || this.Pr.type === codes.NO_BAR_FRACTION;
  }

  private isReduced(info: CMathRecalculateInfo): boolean {
    const isInner = info.bSmallFraction || info.bDecreasedComp;
    // Two separate reasons: a stacked fraction in inline mode, or a fraction inside another when
    // the document asks for small ones. Skewed and linear fractions are not reduced for being
    // inline.
    return (info.bInline && this.isStacked) || (isInner && getMathSettings(this.Paragraph).smallFrac);
  }

  override settleSize(info: CMathRecalculateInfo): void {
    // Inside a part already marked as decreased, the size drops even when the small fraction
    // setting is off.
    this.ArgSize.SetValue(this.isReduced(info) || info.bDecreasedComp ? -1 : 0);
  }

  override prepareArguments(argSize: CMathArgSize, info: CMathRecalculateInfo): void {
    // Works on a copy, so the decrease reaches the arguments but not the caller's size.
    const own = argSize.Copy();
    // Must be asked before the flags below are raised. Once bSmallFraction is true, isReduced
    // would take this fraction for an inner one.
    if (this.isReduced(info)) own.Decrease();
    const { bDecreasedComp, bSmallFraction } = info;
    // A linear fraction leaves this flag as it came, so a fraction inside it is not made smaller
    // on its account.
    if (this.Pr.type !== codes.LINEAR_FRACTION) info.bDecreasedComp = true;
    info.bSmallFraction = true;
    for (const argument of this.Content) this.prepareArgument(argument, own, info);
    // The info object is shared with whatever is prepared next, so both flags go back to their
    // former values.
    Object.assign(info, { bDecreasedComp, bSmallFraction });
  }

  override recalculateSize(): void {
    const axis = this.ParaMath!.GetShiftCenter(this.fontSize);
    const [over, under] = [this.getNumerator().size, this.getDenominator().size];
    const slash = slashGap * this.fontSize;
    switch (this.Pr.type) {
      case codes.SKEWED_FRACTION:
        this.dW = slash;
        this.size.height = over.height + under.height;
        // Puts the border between the two arguments on the axis: the upper one ends there and the
        // lower one begins.
        this.size.ascent = over.height + axis;
        break;
      case codes.LINEAR_FRACTION: {
        const height = over.ascent + under.descent;
        const steps = [4.942252165543792, 7.913378248315688, 9.884504331087584];
        // The taller the parts, the wider the slash. At font size 36 slash is 5.01 and the limits
        // are about 24.8, 39.7 and 49.5, so a height of 30 takes factor 2 and dW is 10.02. Beyond
        // the last limit findIndex gives -1, the lookup is undefined and 3.4 applies.
        this.dW = slash * ([1, 2, 2.8][steps.findIndex((step) => height < step * slash)] ?? 3.4);
        this.size.ascent = Math.max(over.ascent, under.ascent);
        this.size.height = this.size.ascent + Math.max(over.descent, under.descent);
        break;
      }
      default: {
        // The frames work out their gaps from the current argument sizes, so they must be
        // recalculated before their heights are read.
        this.Numerator.recalculateSize();
        this.Denominator.recalculateSize();
        this.size.width = Math.max(this.widthOf(this.getNumerator()), this.widthOf(this.getDenominator()));
        this.size.height = this.Numerator.size.height + this.Denominator.size.height;
        // The lower edge of the numerator's frame falls on the axis, which is where the bar goes.
        this.size.ascent = this.Numerator.size.height + axis;
        // Leaves early because the width of stacked parts is the wider of the two, not their sum
        // with dW.
        return;
      }
    }
    this.size.width = over.width + this.dW + under.width;
  }

  /** A bar reaches beyond that of a fraction over it or under it. */
  private widthOf(argument: CMathContent): number {
    // Empty runs are left out, so a nested fraction still counts as the only item when such runs
    // surround it.
    const elements = argument.Content.filter((item) => !item.IsRun() || item.Content.length > 0);
    const [only] = elements;
    const isFraction = elements.length === 1 && only instanceof CFraction && only.Pr.type === codes.BAR_FRACTION;
    if (!isFraction) return argument.size.width;
    // The measurer is shared, so the font has to be set right before measuring. The extra is a
    // quarter of the placeholder's width.
    g_oTextMeasurer.SetFontInternal(mathFontName, this.fontSize, 0);
    return argument.size.width + 0.25 * g_oTextMeasurer.MeasureCode(placeholderCode).Width;
  }

  override placeParts(x: number, top: number, info: MathPositionInfo): void {
    const [over, under] = [this.getNumerator(), this.getDenominator()];
    if (this.isStacked) {
      // The stored width includes the side gaps here, while x already stands behind the left one.
      // For an inner width of 20, a numerator 12 wide starts 4 further in.
      const inner = this.size.width - this.GapLeft - this.GapRight;
      this.Numerator.placeTop(x + (inner - over.size.width) / 2, top, info);
      this.Denominator.placeTop(x + (inner - under.size.width) / 2, top + this.Numerator.size.height, info);
      return;
    }
    const isLinear = this.Pr.type === codes.LINEAR_FRACTION;
    // setPosition takes a baseline, not a top edge. Linear parts share one baseline; in the skewed
    // form the second part hangs below the full height of the first.
    const overLine = top + (isLinear ? this.size.ascent : over.size.ascent);
    const underLine = top + (isLinear ? this.size.ascent : over.size.height + under.size.ascent);
    over.setPosition(new CMathPosition(x, overLine), info);
    under.setPosition(new CMathPosition(x + over.size.width + this.dW, underLine), info);
  }

  override drawSigns(state: ParagraphContentDrawState, x: number, top: number): void {
    if (this.isStacked) this.drawBarFraction(state, x, top);
    else this.drawLinearFraction(state, x, top);
  }

  private drawBarFraction({ Graphics }: ParagraphContentDrawState, x: number, top: number): void {
    // The form without a bar shares the stacked layout but has nothing to draw.
    if (this.Pr.type !== codes.BAR_FRACTION) return;
    // The thickness grows with the font: size 12 gives 12 * 0.2646 * 0.08, about 0.25 mm.
    const width = this.fontSize * mmPerPixel * 0.08;
    const end = x + this.size.width - this.GapLeft - this.GapRight;
    // Starts one thickness above the end of the numerator's frame, so the bar takes its room from
    // the gap there.
    Graphics.drawHorLine(c_oKweLineDrawingRule.Top, top + this.Numerator.size.height - width, x, end, width);
  }

  private drawLinearFraction(state: ParagraphContentDrawState, x: number, top: number): void {
    const { width } = this.getNumerator().size;
    // Keeps a tenth of dW free on both sides. With dW 10, the slash runs from 9 at the top to 1 at
    // the bottom, counted from the numerator's end.
    const inset = 0.1 * this.dW;
    this.drawFractionalLine(state, x + width + this.dW - inset, top, x + width + inset, top + this.size.height);
  }

  /** A slash, as the outline of a line. */
  private drawFractionalLine(
    { Graphics }: ParagraphContentDrawState,
    x1: number,
    y1: number,
    x2: number,
    y2: number,
  ): void {
    const half = (this.fontSize * 0.0211) / 2;
    const length = Math.hypot(x1 - x2, y2 - y1);
    // The vector (dx, dy) is perpendicular to the slash and half its thickness long. For a run of
    // 3 and a drop of 4 the length is 5, which gives 0.8 and 0.6 of that half.
    const dx = ((y2 - y1) / length) * half;
    const dy = ((x1 - x2) / length) * half;
    drawFreely(Graphics, () => {
      // The corners go round in order, two at the upper end and two at the lower, so the outline
      // does not cross itself.
      Graphics._m(x1 - dx, y1 - dy);
      Graphics._l(x1 + dx, y1 + dy);
      Graphics._l(x2 + dx, y2 + dy);
      Graphics._l(x2 - dx, y2 - dy);
      Graphics._z();
      Graphics.df();
    });
  }

  override Get_InterfaceProps(): CMathMenuBase {
    return new CMathMenuFraction(this);
  }

  override getMenuFields(): object {
    return { FractionType: menuTypeOf[this.Pr.type] ?? menuTypes.Bar };
  }

  override Apply_MenuProps(properties: CMathMenuBase): void {
    if (!(properties instanceof CMathMenuFraction) || properties.FractionType === undefined) return;
    const { FractionType } = properties;
    // Object keys are strings, hence the conversion back to a number. A menu type that is not in
    // the table keeps the present type.
    const found = Object.entries(menuTypeOf).find(([, type]) => type === FractionType);
    const type = found ? Number(found[0]) : this.Pr.type;
    // Choosing the same type again makes no change, so none is recorded for it.
    if (type !== this.Pr.type) this.apply(new CChangesMathFractionType(this, this.Pr.type, type));
  }

  GetTextOfElement(target?: MathTextAndStyles | boolean): MathTextAndStyles {
    const text = new MathTextAndStyles(target);
    const isLaTeX = text.IsLaTeX();
    const sign = new MathText((isLaTeX ? words : signs)[this.Pr.type]!, this);
    // LaTeX has no command for a fraction without a bar, only a word between its parts.
    const isInfix = !isLaTeX || this.Pr.type === codes.NO_BAR_FRACTION;
    // This pair of conditions holds only for the form without a bar in LaTeX. Braces keep \atop
    // from reaching beyond the fraction, as in {a\atop b}.
    if (isInfix && isLaTeX) text.AddText(new MathText('{', this), true);
    // A LaTeX command such as \frac comes before both parts, while linear text puts its sign
    // between them, as in a/b.
    if (!isInfix) text.AddText(sign, true);
    text.Add(this.getNumerator(), true, 2);
    if (isInfix) text.AddText(sign, true);
    text.Add(this.getDenominator(), true, 2);
    if (isInfix && isLaTeX) text.AddText(new MathText('}', this), true);
    return text;
  }
}
registerObjectClass(historyitem_type_frac, () => new CFraction());
