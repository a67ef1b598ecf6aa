/*
 * Lays out, draws and writes out a root: a sign that grows with what stands beneath it, a line
 * over that content, and an optional degree above the sign's short stroke. prepareArguments notes
 * whether the layout is compact, recalculateSize then measures the sign round the base and works
 * out the offsets, and placing and drawing merely read them. Both arguments must therefore be
 * measured before recalculateSize, and that must run before anything is placed or drawn.
 */
import * as codes from '../../../common/base/codes/equations.ts';
import { historyitem_type_rad } from '../../../common/base/codes/objectTypes.ts';
import { registerObjectClass } from '../../../common/base/ids/objectClasses.ts';
import { g_dKoef_pt_to_mm } from '../../../common/base/units.ts';
import { c_oKweLineDrawingRule } from '../../../common/graphics/constants.ts';
import type { ParagraphContentDrawState } from '../../paragraph/drawing/ParagraphContentDrawState.ts';
import type { CMathContent } from '../content/CMathContent.ts';
import { MathText } from '../input/text/MathText.ts';
import { MathTextAndStyles } from '../input/text/MathTextAndStyles.ts';
import { CMathArgSize } from '../layout/CMathArgSize.ts';
import { drawGrownGlyph, type GrownGlyph, getMathConstant, getMathFont } from '../layout/mathFont.ts';
import { CMathPosition, type CMathRecalculateInfo, CMathSize, type MathPositionInfo } from '../layout/records.ts';
import type { CMathMenuBase } from '../menu/CMathMenuBase.ts';
import { CMathMenuRadical } from '../menu/elementMenus.ts';
import { CMathBase } from './CMathBase.ts';
import { keptFlag, mathProperties, type PlainProperties } from './CMathPr.ts';

const rootSign = 0x221a;

/** The sign of a root: a tick from the font, and a line over what stands under the root. */
class CSignRadical {
  readonly size = new CMathSize();
  /** Under the short stroke on the left there is room for a degree. */
  widthTick = 0;
  /** The room between the line and the content. */
  clearance = 0;
  private rule = 0;
  private glyph: GrownGlyph | null = null;
  private readonly owner: CMathBase;

  constructor(owner: CMathBase) {
    this.owner = owner;
  }

  /**
   * Without a font the earlier sizes and glyph stay as they were, and draw does nothing as long as
   * no glyph has been found.
   */
  recalculateSize(base: CMathSize, isInline: boolean): void {
    const { fontSize } = this.owner;
    const font = getMathFont();
    if (!font) return;
    const scale = fontSize * g_dKoef_pt_to_mm;
    this.rule = getMathConstant('radicalRuleThickness', fontSize);
    const gap = getMathConstant(isInline ? 'radicalVerticalGap' : 'radicalDisplayStyleVerticalGap', fontSize);
    // The height is asked for in units of the font size, hence the division: the sign has to span
    // content, gap and line together.
    this.glyph = font.grow(rootSign, true, (base.height + gap + this.rule) / scale);
    const { top, bottom, right } = this.glyph;
    // With a sign 14 high, a line of 0.5, a gap of 1 and content 10 high, 2.5 is spare beyond the
    // gap. Half of it goes above, so the clearance is 2.25 and 1.25 stays below.
    const height = (top - bottom) * scale;
    // A sign that is too high leaves as much room above the content as below.
    this.clearance = Math.max(gap, (gap + height - this.rule - base.height) / 2);
    this.size.height = Math.max(height, this.clearance + this.rule + base.height);
    this.size.width = right * scale;
    // Counted down from the upper edge of the line, so that sign and base share a baseline.
    this.size.ascent = this.rule + this.clearance + base.ascent;
    this.widthTick = -getMathConstant('radicalKernAfterDegree', fontSize);
  }

  draw({ Graphics }: ParagraphContentDrawState, x: number, top: number, width: number): void {
    if (!this.glyph) return;
    const { fontSize } = this.owner;
    // The glyph is drawn from its baseline; adding its own top brings its upper edge level with
    // the line.
    drawGrownGlyph(this.glyph, Graphics, x, top + this.glyph.top * fontSize * g_dKoef_pt_to_mm, fontSize);
    // The line begins within the sign, so that no seam shows.
    const start = x + this.size.width - this.rule / 2;
    Graphics.drawHorLine(c_oKweLineDrawingRule.Top, top, start, x + this.size.width + width, this.rule);
  }
}

export class CMathRadicalPr extends mathProperties({
  degHide: keptFlag(),
}) {
  get type(): number {
    return this.degHide ? codes.SQUARE_RADICAL : codes.DEGREE_RADICAL;
  }
}

export class CRadical extends CMathBase {
  readonly kind = codes.MATH_RADICAL;
  readonly ClassType = historyitem_type_rad;
  readonly Pr = new CMathRadicalPr();
  signRadical = new CSignRadical(this);
  /** From the top of the element to that of the degree, and from its left edge. */
  gapDegree = 0;
  gapWidth = 0;
  private isInline = false;
  private signTop = 0;

  /**
   * init waits until super() has returned, because Pr and signRadical get their values after that.
   */
  constructor(properties?: PlainProperties) {
    super();
    this.init(properties, 2);
  }

  getDegree(): CMathContent {
    return this.Content[0]!;
  }
  getBase(): CMathContent {
    return this.Content[1]!;
  }

  override Is_ContentUse(argument: CMathContent): boolean {
    return argument === this.getBase() || (argument === this.getDegree() && !this.Pr.degHide);
  }

  /** The degree has one size, however large the root is. */
  override prepareArguments(argSize: CMathArgSize, info: CMathRecalculateInfo): void {
    // Kept for recalculateSize, which gets no info of its own.
    this.isInline = info.bInline || info.bDecreasedComp;
    this.prepareArgument(this.getBase(), argSize, info);
    info.reduced(() => this.prepareArgument(this.getDegree(), new CMathArgSize(-2), info));
  }

  /** How far the sign stands to the right of the element's left edge. */
  private get signShift(): number {
    // What fits over the tick costs no width: with a gap of 1, a degree 3 wide and a tick of 2.5
    // the sign moves right by 1.5, and with a degree 1 wide it does not move.
    return this.Pr.degHide ? 0 : Math.max(0, this.gapWidth + this.getDegree().size.width - this.signRadical.widthTick);
  }

  override recalculateSize(): void {
    const { size: base } = this.getBase();
    // The sign refills this same object in the next call, so the reference shows the new values
    // afterwards.
    const { size: sign } = this.signRadical;
    this.signRadical.recalculateSize(base, this.isInline);
    const above = getMathConstant('radicalExtraAscender', this.fontSize) / 2;
    this.signTop = above;
    if (!this.Pr.degHide) {
      const degree = this.getDegree().size;
      // The degree's lower edge stands 55% of the sign's height above its foot. With above 0.2, a
      // sign 10 high and a degree 6 high, top is -1.3, so the sign drops to 1.5 and the degree
      // starts at 0. A degree 3 high gives 1.7 and leaves the sign in place.
      const raised = 0.55 * sign.height;
      this.gapWidth = getMathConstant('radicalKernBeforeDegree', this.fontSize);
      const top = above + sign.height - raised - degree.height;
      this.signTop += Math.max(0, -top);
      this.gapDegree = Math.max(0, top);
    }
    // signShift reads gapWidth and widthTick, so this sum has to follow both.
    this.size.width = this.signShift + sign.width + base.width + above;
    this.size.ascent = this.signTop + sign.ascent;
    this.size.height = this.signTop + Math.max(sign.height, sign.ascent + base.descent);
  }

  override placeParts(x: number, top: number, info: MathPositionInfo): void {
    if (!this.Pr.degHide) this.getDegree().placeTop(x + this.gapWidth, top + this.gapDegree, info);
    const start = x + this.signShift + this.signRadical.size.width;
    this.getBase().setPosition(new CMathPosition(start, top + this.size.ascent), info);
  }

  override drawSigns(state: ParagraphContentDrawState, x: number, top: number): void {
    this.signRadical.draw(state, x + this.signShift, top + this.signTop, this.getBase().size.width);
  }

  override Get_InterfaceProps(): CMathMenuBase {
    return new CMathMenuRadical(this);
  }

  override getMenuFields(): object {
    // For a degree with content the field is undefined, the value that Apply_MenuProps passes
    // over.
    return { HideDegree: this.getDegree().IsPlaceholder() ? this.Pr.degHide : undefined };
  }

  override Apply_MenuProps(properties: CMathMenuBase): void {
    if (properties instanceof CMathMenuRadical && properties.HideDegree !== undefined)
      this.changeProperties({ degHide: properties.HideDegree });
  }

  /**
   * A degree that is still a placeholder is written like a hidden one, as a square root. In linear
   * form one pair of brackets holds degree and base, as in √(3&x), hence the closing bracket added
   * by hand.
   */
  GetTextOfElement(target?: MathTextAndStyles | boolean): MathTextAndStyles {
    const text = new MathTextAndStyles(target);
    const isLaTeX = text.IsLaTeX();
    const piece = (sign: string): MathText => new MathText(sign, this);
    if (this.Pr.degHide || this.getDegree().IsPlaceholder()) {
      text.AddText(piece(isLaTeX ? '\\sqrt' : '√'), true);
      text.Add(this.getBase(), true, 2);
      return text;
    }
    text.AddText(piece(isLaTeX ? '\\sqrt[' : '√('));
    text.Add(this.getDegree(), true, 0);
    text.AddText(piece(isLaTeX ? ']' : '&'));
    text.Add(this.getBase(), true, isLaTeX ? 2 : 0);
    if (!isLaTeX) text.AddText(piece(')'));
    return text;
  }
}
registerObjectClass(historyitem_type_rad, () => new CRadical());
