/*
 * Measures, places, draws and writes as text three elements that wrap a single argument: a framed
 * one, a plain one and a phantom. The shared base class takes its size from the argument and sets
 * the argument on the element's baseline, and the subclasses override the steps where they differ.
 * Sizes have to be computed before anything is placed or drawn, since placing reads size.ascent
 * and the frame reads gapBrd. Edits from the menu become property changes or change objects, and
 * loading the module registers a factory for each element's object type.
 */
import * as codes from '../../../common/base/codes/equations.ts';
import { historyitem_MathBox_AlnAt, historyitem_MathBox_ForcedBreak } from '../../../common/base/codes/historyItems.ts';
import {
  historyitem_type_borderBox,
  historyitem_type_box,
  historyitem_type_phant,
} from '../../../common/base/codes/objectTypes.ts';
import { registerObjectClass } from '../../../common/base/ids/objectClasses.ts';
import { bool, long } from '../../../common/base/records/kinds.ts';
import { c_oKweLineDrawingRule as rule } from '../../../common/graphics/constants.ts';
import { propertyChange } from '../../../common/history/changes/CChangesBaseProperty.ts';
import type { ParagraphContentDrawState } from '../../paragraph/drawing/ParagraphContentDrawState.ts';
import { CMathBreak } from '../characters/CMPrp.ts';
import { getOperatorKind, OperatorKind } from '../characters/operatorKinds.ts';
import type { CMathContent } from '../content/CMathContent.ts';
import { MathLiterals } from '../input/literals/MathLiterals.ts';
import { signOfPhantom } from '../input/phantoms.ts';
import { MathText } from '../input/text/MathText.ts';
import { MathTextAndStyles } from '../input/text/MathTextAndStyles.ts';
import type { GapKind } from '../layout/CMathGapsInfo.ts';
import { CMathPosition, type MathPositionInfo } from '../layout/records.ts';
import type { CMathMenuBase } from '../menu/CMathMenuBase.ts';
import { CMathMenuBorderBox, CMathMenuBox } from '../menu/elementMenus.ts';
import { c_oMathMenuAction as actions } from '../menu/mathInterface.ts';
import { drawFreely } from '../stretchy/CGlyphOperator.ts';
import { CMathBase } from './CMathBase.ts';
import { flag, keptFlag, type MathField, mathProperties, type PlainProperties } from './CMathPr.ts';

const frameGap = 0.08104587131076388;
/**
 * Multiplied by the font size, like frameGap, so the frame grows with the letters. 0.06 of a point
 * per unit of font size, in millimetres: at size 12 that is 0.72 pt, or 0.254 mm.
 */
const frameWidth = (0.06 * 25.4) / 72;

/** An element with one argument, and room around it. */
abstract class BoxElement extends CMathBase {
  /**
   * Counts on init having been asked for one argument, as the constructors below do. The assertion
   * checks nothing at run time.
   */
  getBase(): CMathContent {
    return this.Content[0]!;
  }

  override recalculateSize(): void {
    this.size.Set(this.getBase().size);
  }

  /**
   * Takes the upper left corner, while setPosition wants the baseline, hence the ascent: top 10
   * and ascent 4 give 14. The ascent is the element's own, so room that a subclass adds above
   * moves the base down without further work here.
   */
  override placeParts(x: number, top: number, info: MathPositionInfo): void {
    this.getBase().setPosition(new CMathPosition(x, top + this.size.ascent), info);
  }

  /**
   * The sign goes in before the base because the text is built in reading order. LaTeX gets the
   * word; the linear form gets the sign and a global style as well.
   */
  protected writeSign(target: MathTextAndStyles | boolean | undefined, sign: string, word: string): MathTextAndStyles {
    const text = new MathTextAndStyles(target);
    const isLaTeX = text.IsLaTeX();
    text.AddText(new MathText(isLaTeX ? word : sign, this), true);
    if (!isLaTeX) text.SetGlobalStyle(this, true);
    text.Add(this.getBase(), true, 2);
    return text;
  }
}

/**
 * All flags start false, which means four visible sides and no strikes. A flag missing from a
 * given object keeps its value, so partial changes are fine. The order here is the order in the
 * binary form, and reordering breaks reading of what was written before.
 */
export class CMathBorderBoxPr extends mathProperties({
  hideBot: keptFlag(),
  hideLeft: keptFlag(),
  hideRight: keptFlag(),
  hideTop: keptFlag(),
  strikeBLTR: keptFlag(),
  strikeH: keptFlag(),
  strikeTLBR: keptFlag(),
  strikeV: keptFlag(),
}) {}

/** A frame around its base, and lines through it. */
export class CBorderBox extends BoxElement {
  readonly kind = codes.MATH_BORDER_BOX;
  readonly ClassType = historyitem_type_borderBox;
  readonly Pr = new CMathBorderBoxPr();
  /** The distance of the frame from the base. */
  gapBrd = 0;

  constructor(properties?: PlainProperties) {
    super();
    // Has to wait until super() has returned: Pr is a field of this class and does not exist while
    // the base constructor runs.
    this.init(properties, 1);
  }

  override getGapKind(): GapKind {
    return { operator: OperatorKind.Default, isEdged: true };
  }

  /**
   * A hidden side takes no gap. With a gap of 0.8, a base 20 wide and only the left side hidden,
   * the width is 20.8. The bottom gap enters the height alone, while the top gap also lowers the
   * baseline.
   */
  override recalculateSize(): void {
    const { hideTop, hideBot, hideLeft, hideRight } = this.Pr;
    // Kept on the element because placeParts needs the same gap later.
    this.gapBrd = this.fontSize * frameGap;
    const gapFor = (isHidden: boolean): number => (isHidden ? 0 : this.gapBrd);
    const { width, height, ascent } = this.getBase().size;
    this.size.width = width + gapFor(hideLeft) + gapFor(hideRight);
    this.size.height = height + gapFor(hideTop) + gapFor(hideBot);
    this.size.ascent = ascent + gapFor(hideTop);
  }

  override placeParts(x: number, top: number, info: MathPositionInfo): void {
    // Only x is shifted. The top gap is already within size.ascent, which the base class adds, so
    // adding it here would count it twice.
    super.placeParts(x + (this.Pr.hideLeft ? 0 : this.gapBrd), top, info);
  }

  override drawSigns({ Graphics }: ParagraphContentDrawState, x: number, top: number): void {
    const { hideTop, hideBot, hideLeft, hideRight, strikeH, strikeV, strikeTLBR, strikeBLTR } = this.Pr;
    const width = frameWidth * this.fontSize;
    // The outer gaps are taken off, so the right edge is that of the frame and not of the space
    // beside it.
    const right = x + this.size.width - this.GapLeft - this.GapRight;
    const bottom = top + this.size.height;
    if (!hideTop) Graphics.drawHorLine(rule.Top, top, x, right, width);
    if (!hideBot) Graphics.drawHorLine(rule.Bottom, bottom, x, right, width);
    if (!hideLeft) Graphics.drawVerLine(rule.Left, x, top, bottom, width);
    if (!hideRight) Graphics.drawVerLine(rule.Right, right, top, bottom, width);
    if (strikeH) Graphics.drawHorLine(rule.Center, (top + bottom) / 2, x, right, width);
    if (strikeV) Graphics.drawVerLine(rule.Center, (x + right) / 2, top, bottom, width);
    // Draws from the left edge to the right one, given the heights at both ends: top to bottom
    // falls, bottom to top rises.
    const strike = (from: number, to: number): void =>
      drawFreely(Graphics, () => {
        // How wide the pen is depends on the grid at this moment.
        Graphics.p_width(width * 1000);
        Graphics._m(x, from);
        Graphics._l(right, to);
        Graphics.ds();
      });
    if (strikeTLBR) strike(top, bottom);
    if (strikeBLTR) strike(bottom, top);
  }

  override Get_InterfaceProps(): CMathMenuBase {
    return new CMathMenuBorderBox(this);
  }

  /**
   * The menu speaks of hiding where the properties speak of striking, so the four strikes are
   * inverted. HideTopRTL pairs with strikeBLTR because top right to bottom left is the same
   * diagonal.
   */
  override getMenuFields(): object {
    const { Pr } = this;
    return {
      ...{ HideTop: Pr.hideTop, HideBottom: Pr.hideBot, HideLeft: Pr.hideLeft, HideRight: Pr.hideRight },
      ...{ HideHor: !Pr.strikeH, HideVer: !Pr.strikeV, HideTopLTR: !Pr.strikeTLBR, HideTopRTL: !Pr.strikeBLTR },
    };
  }

  override Apply_MenuProps(menu: CMathMenuBase): void {
    if (!(menu instanceof CMathMenuBorderBox)) return;
    // Undefined has to stay undefined: a bare negation would make it true and switch on a strike
    // nobody asked for.
    const not = (value: boolean | undefined): boolean | undefined => (value === undefined ? undefined : !value);
    const wanted = {
      ...{ hideTop: menu.HideTop, hideBot: menu.HideBottom, hideLeft: menu.HideLeft, hideRight: menu.HideRight },
      ...{ strikeH: not(menu.HideHor), strikeV: not(menu.HideVer) },
      ...{ strikeTLBR: not(menu.HideTopLTR), strikeBLTR: not(menu.HideTopRTL) },
    };
    // Only what the menu states is passed on. A menu with just HideHor false yields { strikeH:
    // true }.
    this.changeProperties(Object.fromEntries(Object.entries(wanted).filter(([, value]) => value !== undefined)));
  }

  GetTextOfElement(target?: MathTextAndStyles | boolean): MathTextAndStyles {
    return this.writeSign(target, '▭', '\\rect');
  }
}
registerObjectClass(historyitem_type_borderBox, () => new CBorderBox());

const breakRecord: MathField<CMathBreak | undefined> = {
  kind: {
    copy: (value) => value?.Copy(),
    // Two missing breaks are equal by identity; a missing first against a present second gives
    // false through the fallback.
    isEqual: (first, second) => first === second || (first?.Is_Equal(second) ?? false),
    // The value is present here, because CMathPr writes an optional property only when it is set
    // and notes that in the flags word.
    write: (writer, value) => value!.Write_ToBinary(writer),
    read(reader) {
      const value = new CMathBreak();
      value.Read_FromBinary(reader);
      return value;
    },
  },
  initial: undefined,
  // A missing or empty value gives undefined, which leaves the current break in place. Removing
  // one therefore goes through raw_ForcedBreak. A given break is rebuilt as a new object, so the
  // two do not share state.
  take(value) {
    if (!value) return undefined;
    const made = new CMathBreak();
    made.Set_FromObject(value as object);
    return made;
  },
  isOptional: true,
};

/**
 * In binary a flags word comes first, 1 with a break and 0 without, then the break, then the four
 * flags in this order. Unlike keptFlag, these flags turn false when a given object lacks them, so
 * a partial object resets them. For opEmu null also counts as on.
 */
export class CMathBoxPr extends mathProperties({
  brk: breakRecord,
  aln: flag(),
  diff: flag(),
  noBreak: flag(),
  opEmu: { ...flag(), take: (value: unknown) => value === true || value === 1 || value === null },
}) {
  Get_AlnAt(): number | undefined {
    return this.brk?.Get_AlnAt();
  }

  Displace_Break(isForward: boolean): void {
    this.brk?.Displace(isForward);
  }
}

/**
 * Without a break there is nothing to align and only the notification runs.
 */
export const CChangesMathBoxAlnAt = propertyChange(historyitem_MathBox_AlnAt, long, (box: CBox, alnAt) => {
  box.Pr.brk?.Apply_AlnAt(alnAt);
  box.afterPropertyChange();
});

export const CChangesMathBoxForcedBreak = propertyChange(historyitem_MathBox_ForcedBreak, bool, (box: CBox, isBreak) =>
  box.raw_ForcedBreak(isBreak === true),
);

/** Holds its base together; it may stand for an operator. */
export class CBox extends BoxElement {
  readonly kind = codes.MATH_BOX;
  readonly ClassType = historyitem_type_box;
  readonly Pr = new CMathBoxPr();

  constructor(properties?: PlainProperties) {
    super();
    this.init(properties, 1);
  }

  /** An operator in a box stands apart as it would without one; any other box that acts as one does like a relation. */
  override getGapKind(): GapKind {
    if (!this.Pr.opEmu) return { operator: OperatorKind.Default };
    const [run, ...others] = this.getBase().Content;
    // Only a base of exactly one run with one character yields a code; anything else gives 0. A
    // box around "+" is judged as "+", while one around "ab" is not judged by its letters.
    const code = others.length === 0 && run?.IsRun() && run.Content.length === 1 ? run.Content[0]!.GetCodePoint() : 0;
    const kind = getOperatorKind(code);
    return { operator: kind === OperatorKind.Default ? OperatorKind.Equal : kind };
  }

  override getOperatorBreak(): 'possible' | 'forced' | null {
    if (!this.Pr.opEmu) return null;
    // The break is forced only outside inline formulas; inline, the same box merely offers a place
    // to break.
    return this.Pr.brk && !this.ParaMath!.Is_Inline() ? 'forced' : 'possible';
  }

  raw_ForcedBreak(isBreak: boolean): void {
    // A new break replaces the old one together with its alignment.
    this.Pr.brk = isBreak ? new CMathBreak() : undefined;
    this.afterPropertyChange();
  }

  override Can_InsertForcedBreak(): boolean {
    // A box without a ParaMath is treated as inline, so no break can be inserted.
    return this.Pr.opEmu && !this.Pr.brk && !(this.ParaMath?.Is_Inline() ?? true);
  }

  /**
   * Does not ask about inline, so a break can still be removed where it has no effect.
   */
  override Can_DeleteForcedBreak(): boolean {
    return this.Pr.opEmu && this.Pr.brk !== undefined;
  }

  override Get_AlignBrk(): number | null {
    return this.Pr.brk?.Get_AlignBrk() ?? null;
  }

  override Displace_BreakOperator(isForward: boolean, _isBreakBefore: boolean, operators: number): boolean {
    const old = this.Pr.Get_AlnAt();
    // A missing alignment counts as 0. With 2 operators, a break at 2 goes no further forward.
    if (!this.Pr.brk || (isForward && (old ?? 0) >= operators)) return true;
    // The move is tried on a copy, so Pr keeps the old value until the change is applied, and no
    // change is made when nothing moved.
    const next = this.Pr.brk.Copy();
    next.Displace(isForward);
    if (next.Get_AlnAt() !== old) this.apply(new CChangesMathBoxAlnAt(this, old, next.Get_AlnAt()) as never);
    return true;
  }

  override Get_InterfaceProps(): CMathMenuBase {
    return new CMathMenuBox(this);
  }

  /**
   * Action is a set of bits. Each change carries the old and the new state, in that order.
   */
  override Apply_MenuProps({ Action }: CMathMenuBase): void {
    if (Action & actions.InsertForcedBreak && this.Can_InsertForcedBreak())
      this.apply(new CChangesMathBoxForcedBreak(this, false, true) as never);
    if (Action & actions.DeleteForcedBreak && this.Can_DeleteForcedBreak())
      this.apply(new CChangesMathBoxForcedBreak(this, true, false) as never);
  }

  GetTextOfElement(target?: MathTextAndStyles | boolean): MathTextAndStyles {
    return this.writeSign(target, '□', '\\box');
  }
}
registerObjectClass(historyitem_type_box, () => new CBox());

/**
 * A flag missing from a given object is switched off, show included, so a phantom made without
 * properties hides its base.
 */
export class CMathPhantomPr extends mathProperties({
  show: flag(),
  transp: flag(),
  zeroAsc: flag(),
  zeroDesc: flag(),
  zeroWid: flag(),
}) {}

/** Takes the room of its base without showing it, or shows it without taking some of the room. */
export class CPhantom extends BoxElement {
  readonly kind = codes.MATH_PHANTOM;
  readonly ClassType = historyitem_type_phant;
  readonly Pr = new CMathPhantomPr();

  constructor(properties?: PlainProperties) {
    super();
    this.init(properties, 1);
  }

  /**
   * The height is built from the element's own ascent, so zeroed parts drop out of it: ascent 5
   * and descent 2 with zeroDesc give 5. The base keeps its real size and may reach outside this
   * room.
   */
  override recalculateSize(): void {
    const { width, ascent, descent } = this.getBase().size;
    const { zeroAsc, zeroDesc, zeroWid } = this.Pr;
    this.size.width = zeroWid ? 0 : width;
    this.size.ascent = zeroAsc ? 0 : ascent;
    this.size.height = this.size.ascent + (zeroDesc ? 0 : descent);
  }

  override drawArguments(state: ParagraphContentDrawState): void {
    // Only drawing depends on show; the room stays as measured.
    if (this.Pr.show) super.drawArguments(state);
  }

  GetTextOfElement(target?: MathTextAndStyles | boolean): MathTextAndStyles {
    // The sign doubles as the key to the LaTeX word, so each sign that signOfPhantom returns needs
    // an entry in that table.
    const sign = signOfPhantom(this.Pr);
    return this.writeSign(target, sign, MathLiterals.phantom.Unicode[sign] as string);
  }
}
registerObjectClass(historyitem_type_phant, () => new CPhantom());
