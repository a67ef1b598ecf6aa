/*
 * Lays out and writes out a base with one script or with a pair, which stands behind the base or
 * before it. scriptBaseOf reduces the measured base to its size, its lean and whether it ends in
 * letters; a frame fits its scripts to that, and ScriptElement joins both sizes and later places
 * them on one baseline. Fitting must therefore come before placing. In the menu, moving a pair to
 * the other side changes a property, while another number or kind of script builds a new element
 * and moves the items there.
 */
import * as codes from '../../../common/base/codes/equations.ts';
import { historyitem_MathDegree_SubSupType } from '../../../common/base/codes/historyItems.ts';
import { historyitem_type_deg, historyitem_type_deg_subsup } from '../../../common/base/codes/objectTypes.ts';
import { registerObjectClass } from '../../../common/base/ids/objectClasses.ts';
import { long } from '../../../common/base/records/kinds.ts';
import type { CMathBaseText } from '../characters/CMathText.ts';
import type { CMathContent, MathItem } from '../content/CMathContent.ts';
import { MathText } from '../input/text/MathText.ts';
import { MathTextAndStyles } from '../input/text/MathTextAndStyles.ts';
import type { CMathArgSize } from '../layout/CMathArgSize.ts';
import { getMathConstant } from '../layout/mathFont.ts';
import type { CMathRecalculateInfo, CMathSize, MathPositionInfo } from '../layout/records.ts';
import type { CMathMenuBase } from '../menu/CMathMenuBase.ts';
import { CMathMenuScript } from '../menu/elementMenus.ts';
import { c_oKweMathInterfaceScript as menuTypes } from '../menu/mathInterface.ts';
import { CMathBase } from './CMathBase.ts';
import { flag, mathProperties, numberOf, type PlainProperties } from './CMathPr.ts';
import { elementPropertyChange } from './elementChanges.ts';
import { joinHeights, MathFrame, type MathPart } from './parts.ts';

/** The base of scripts: an argument, or the sign of a large operator. */
export interface ScriptBase {
  readonly size: CMathSize;
  /** Letters: scripts stand at heights of their own beside them, and at the edges of anything else. */
  readonly isText: boolean;
  /** By how much the last letter leans: a subscript moves under it. */
  readonly lean: number;
}

/**
 * Empty runs at the end are skipped, so they do not hide the letter before them. Where the last
 * filled item is a nested element or a run of another font size, or there is no such item, isText
 * is false and lean is 0.
 */
export function scriptBaseOf(content: CMathContent, fontSize: number): ScriptBase {
  const last = content.Content.findLast((item) => !item.IsRun() || item.Content.length > 0);
  const isText = last?.IsRun() === true && Math.abs(last.Math_GetFontSize() - fontSize) < 0.01;
  const letter = isText ? (last.Content.at(-1) as unknown as CMathBaseText) : null;
  return { size: content.size, isText, lean: letter?.lean ?? 0 };
}

/** How far the upper edge of a subscript lies below the baseline; negative above it. */
function getSubscriptTop(base: ScriptBase, script: CMathSize, owner: CMathBase): number {
  const axis = owner.ParaMath!.GetShiftCenter(owner.fontSize);
  const { ascent, height } = base.size;
  // Beside a box the script's baseline goes one axis below the lower edge, but its top rises at
  // most 1.5 axes above the baseline of the base. With ascent 6, height 10, axis 2 and a script
  // ascent of 3, the larger of 9 and 3 less 6 gives 3.
  if (!base.isText) return Math.max(height + axis - script.ascent, ascent - 1.5 * axis) - ascent;
  const letter = 0.64 * owner.ParaMath!.GetPlh(owner.fontSize);
  const lowered = 0.9 * axis;
  // The script's baseline sinks by lowered, unless the script would then reach above three
  // quarters of the letter height; its top is pinned at that mark instead. With letter 4, lowered
  // 1.8 and a script ascent of 2.5, top is 3.3 below the letter's top.
  const top = script.ascent - lowered > 0.75 * letter ? 0.25 * letter : letter + lowered - script.ascent;
  // Turns the distance into one from the baseline. An ascent of 5 gives 3.3 + 1 - 5 = -0.7, and so
  // does an ascent of 8, so tall letters do not move their subscripts.
  return top + Math.max(0, ascent - letter) - ascent;
}

/** The same of a superscript. */
function getSuperscriptTop(base: ScriptBase, content: CMathContent, owner: CMathBase): number {
  const { size: script } = content;
  // Primes stand high by themselves.
  if (content.isOfPrimes()) return -Math.max(script.ascent, base.isText ? 0 : base.size.ascent);
  const constant = (name: Parameters<typeof getMathConstant>[0]): number => getMathConstant(name, owner.fontSize);
  const usual = constant('superscriptShiftUp');
  const atEdge = base.size.ascent - constant('superscriptBaselineDropMax');
  // Scripts of letters in a row have one height, whatever the letters reach.
  const raised = base.isText ? usual : Math.max(usual, atEdge);
  // The second term keeps the script's lower edge at least superscriptBottomMin above the
  // baseline, however deep it reaches. With raised 5, a descent and a minimum of 0.5 each and an
  // ascent of 2, the result is -7.
  return -(Math.max(raised, script.descent + constant('superscriptBottomMin')) + script.ascent);
}

/** One script, as it stands beside its base: its ascent counts from the baseline of the base. */
export class CDegreeBase extends MathFrame {
  protected readonly parts: readonly [CMathContent];
  private readonly owner: CMathBase;
  private readonly isUpper: boolean;
  private shift = 0;

  constructor(owner: CMathBase, script: CMathContent, type: number) {
    super();
    this.owner = owner;
    this.parts = [script];
    this.isUpper = type === codes.DEGREE_SUPERSCRIPT;
  }

  /**
   * Does the measuring in place of recalculateSize, since the height of a script depends on its
   * base. The script itself must have been measured before.
   */
  fit(base: ScriptBase): void {
    const script = this.parts[0].size;
    const top = this.isUpper
      ? getSuperscriptTop(base, this.parts[0], this.owner)
      : getSubscriptTop(base, script, this.owner);
    this.shift = this.isUpper ? 0 : -base.lean;
    // top counts downwards and ascent upwards, hence the sign; a subscript that starts below the
    // baseline has a negative ascent.
    this.size.ascent = -top;
    this.size.height = script.height;
    this.size.width = this.shift + script.width + getMathConstant('spaceAfterScript', this.owner.fontSize);
  }

  recalculateSize(): void {}

  placeTop(x: number, top: number, info: MathPositionInfo): void {
    this.parts[0].placeTop(x + this.shift, top, info);
  }
}

/** A subscript and a superscript, one over the other. */
export class CIterators extends MathFrame {
  /**
   * Upper first, whereas the arguments of CDegreeSubSup run base, lower, upper.
   */
  protected readonly parts: readonly [upper: CMathContent, lower: CMathContent];
  private readonly owner: CMathBase;
  private readonly isBefore: boolean;
  /**
   * The gap between the two scripts, which can be negative under primes.
   */
  private dH = 0;
  private lean = 0;

  constructor(owner: CMathBase, upper: CMathContent, lower: CMathContent, isBefore: boolean) {
    super();
    this.owner = owner;
    this.parts = [upper, lower];
    this.isBefore = isBefore;
  }

  fit(base: ScriptBase): void {
    const [upper, lower] = this.parts;
    const { fontSize } = this.owner;
    const above = getSuperscriptTop(base, upper, this.owner);
    const below = getSubscriptTop(base, lower.size, this.owner);
    // Below a prime there is nothing down to its baseline.
    const least = upper.isOfPrimes() ? -upper.size.height / 2 : getMathConstant('subSuperscriptGapMin', fontSize);
    // Both scripts stay where they would stand alone if that leaves room enough. With above -5, an
    // upper script 3 high and below -0.5 the gap is 1.5; were the least gap 2, the lower script
    // would move down by 0.5, as the ascent stays tied to the upper one.
    this.dH = Math.max(below - above - upper.size.height, least);
    this.lean = this.isBefore ? 0 : base.lean;
    const space = getMathConstant('spaceAfterScript', fontSize);
    // The lower script starts further left by the lean, so it also ends that much earlier.
    this.size.width = Math.max(upper.size.width, lower.size.width - this.lean) + space;
    this.size.height = upper.size.height + this.dH + lower.size.height;
    this.size.ascent = -above;
  }

  recalculateSize(): void {}

  /** Before their base scripts end in one line, behind it they begin in one. */
  placeTop(x: number, top: number, info: MathPositionInfo): void {
    const [upper, lower] = this.parts;
    // The space after the scripts is left out here, so before a base it falls between the scripts
    // and the base.
    const widest = Math.max(upper.size.width, lower.size.width);
    const offset = (part: MathPart): number => (this.isBefore ? widest - part.size.width : 0);
    upper.placeTop(x + offset(upper), top, info);
    lower.placeTop(x + offset(lower) - this.lean, top + upper.size.height + this.dH, info);
  }
}

/** An element whose base may spread over lines: its scripts stay where the base begins or ends. */
abstract class ScriptElement extends CMathBase {
  getBase(): CMathContent {
    return this.Content[0]!;
  }

  override getBreakArgument(): number {
    return 0;
  }

  override prepareArguments(argSize: CMathArgSize, info: CMathRecalculateInfo): void {
    this.Content.forEach((argument, index) => {
      if (index === 0) this.prepareArgument(argument, argSize, info);
      else this.prepareReduced(argument, argSize, info);
    });
  }

  /**
   * Fits the scripts to the base and returns their frame. It has to be the frame that getEdge
   * hands out, because placeParts relies on the sizes set here.
   */
  protected abstract fitScripts(base: ScriptBase): MathPart;
  abstract getLowerIterator(): CMathContent;
  abstract getUpperIterator(): CMathContent;
  abstract override getMenuFields(): { ScriptType: number };

  /** With another number of scripts it is another element: those that stay move there. */
  override Get_DeletedItemsThroughInterface(properties: CMathMenuBase): MathItem[] | null {
    const wanted = properties instanceof CMathMenuScript ? properties.ScriptType : undefined;
    const { ScriptType: now } = this.getMenuFields();
    const hasBoth = (type: number): boolean => type === menuTypes.SubSup || type === menuTypes.PreSubSup;
    // Null means that no new element is needed: nothing was chosen, the choice is the present one,
    // or a pair changes sides, which CDegreeSubSup does in Apply_MenuProps. The items are taken
    // out below, so these checks come first.
    if (wanted === undefined || wanted === now || (hasBoth(wanted) && hasBoth(now))) return null;
    const base = this.getBase().takeItems();
    if (wanted === menuTypes.None) return base;
    const ctrPrp = this.CtrPrp.Copy();
    const made = hasBoth(wanted)
      ? new CDegreeSubSup({ ctrPrp, type: wanted === menuTypes.SubSup ? codes.DEGREE_SubSup : codes.DEGREE_PreSubSup })
      : new CDegree({ ctrPrp, type: wanted === menuTypes.Sup ? codes.DEGREE_SUPERSCRIPT : codes.DEGREE_SUBSCRIPT });
    made.getBase().Concat_ToEnd(base);
    // Picks the script that survives: from a pair, Sub keeps the lower one and Sup the upper one,
    // and the other is not carried over.
    const isLower = now === menuTypes.Sub || (hasBoth(now) && wanted === menuTypes.Sub);
    const kept = isLower ? this.getLowerIterator() : this.getUpperIterator();
    // In a new pair a subscript stays lower and a superscript stays upper. Between Sub and Sup the
    // one script changes its place, so x_1 becomes x^1.
    const target =
      wanted === menuTypes.Sub || (hasBoth(wanted) && isLower) ? made.getLowerIterator() : made.getUpperIterator();
    target.Concat_ToEnd(kept.takeItems());
    return [made];
  }

  override recalculateSize(): void {
    const base = this.getBase();
    const scripts = this.fitScripts(scriptBaseOf(base, this.fontSize));
    const { ascent, H } = joinHeights(base, scripts);
    this.size.width = base.size.width + scripts.size.width;
    this.size.ascent = ascent;
    this.size.height = H;
  }

  override placeParts(x: number, top: number, info: MathPositionInfo): void {
    const base = this.getBase();
    const baseline = top + this.size.ascent;
    // One of the two is null, depending on the side of the scripts, so the base starts either at x
    // or behind the frame.
    const [before, behind] = [this.getEdge(false), this.getEdge(true)];
    before?.placeTop(x, baseline - before.size.ascent, info);
    const start = x + (before?.size.width ?? 0);
    base.placeTop(start, baseline - base.size.ascent, info);
    behind?.placeTop(start + base.size.width, baseline - behind.size.ascent, info);
  }
}

export class CMathDegreePr extends mathProperties({
  type: numberOf(codes.DEGREE_SUPERSCRIPT),
}) {}

/** A base with one script. */
export class CDegree extends ScriptElement {
  readonly kind = codes.MATH_DEGREE;
  readonly ClassType = historyitem_type_deg;
  readonly Pr = new CMathDegreePr();
  private script!: CDegreeBase;

  constructor(properties?: PlainProperties) {
    super();
    this.init(properties, 2);
  }

  /**
   * The frame holds on to the script argument, so it can be made only once that argument is there.
   */
  override fillContent(): void {
    if (this.Content.length > 1) this.script = new CDegreeBase(this, this.getIterator(), this.Pr.type);
  }

  getIterator(): CMathContent {
    return this.Content[1]!;
  }
  /**
   * Upper and lower are the same argument here, so ScriptElement can ask for either without
   * knowing which kind of element it has.
   */
  getUpperIterator(): CMathContent {
    return this.getIterator();
  }
  getLowerIterator(): CMathContent {
    return this.getIterator();
  }

  protected fitScripts(base: ScriptBase): MathPart {
    this.script.fit(base);
    return this.script;
  }

  override getEdge(isEnd: boolean): MathPart | null {
    return isEnd ? this.script : null;
  }

  override Get_InterfaceProps(): CMathMenuBase {
    return new CMathMenuScript(this);
  }

  override getMenuFields(): { ScriptType: number } {
    return { ScriptType: this.Pr.type === codes.DEGREE_SUPERSCRIPT ? menuTypes.Sup : menuTypes.Sub };
  }

  GetTextOfElement(target?: MathTextAndStyles | boolean): MathTextAndStyles {
    const text = new MathTextAndStyles(target);
    const bracketKind = text.IsLaTeX() ? 1 : undefined;
    if (text.IsLaTeX()) text.SetNotWrap();
    text.Add(this.getBase(), true, bracketKind);
    text.AddText(new MathText(this.Pr.type === codes.DEGREE_SUPERSCRIPT ? '^' : '_', this));
    text.SetGlobalStyle(this);
    text.Add(this.getIterator(), true, bracketKind);
    return text;
  }
}
registerObjectClass(historyitem_type_deg, () => new CDegree());

export class CMathDegreeSubSupPr extends mathProperties({
  type: numberOf(codes.DEGREE_SubSup),
  /** Both scripts begin in one line, whatever the base leans. */
  alnScr: flag(),
}) {}

export const CChangesMathDegreeSubSupType = elementPropertyChange(historyitem_MathDegree_SubSupType, long, 'type');

/** A base with two scripts, behind it or before it. */
export class CDegreeSubSup extends ScriptElement {
  readonly kind = codes.MATH_DEGREESubSup;
  readonly ClassType = historyitem_type_deg_subsup;
  readonly Pr = new CMathDegreeSubSupPr();
  private iters!: CIterators;

  constructor(properties?: PlainProperties) {
    super();
    this.init(properties, 3);
  }

  private get isBefore(): boolean {
    return this.Pr.type === codes.DEGREE_PreSubSup;
  }

  override fillContent(): void {
    if (this.Content.length < 3) return;
    this.iters = new CIterators(this, this.getUpperIterator(), this.getLowerIterator(), this.isBefore);
  }

  getLowerIterator(): CMathContent {
    return this.Content[1]!;
  }
  getUpperIterator(): CMathContent {
    return this.Content[2]!;
  }

  protected fitScripts(base: ScriptBase): MathPart {
    // The lean is taken from a copy, so the base's own record stays as it was and the lower script
    // is not moved left.
    this.iters.fit(this.Pr.alnScr ? { ...base, lean: 0 } : base);
    return this.iters;
  }

  override getEdge(isEnd: boolean): MathPart | null {
    // With isBefore true the frame is the answer for the start and null for the end; with false it
    // is the other way round.
    return isEnd === this.isBefore ? null : this.iters;
  }

  override Get_InterfaceProps(): CMathMenuBase {
    return new CMathMenuScript(this);
  }

  override getMenuFields(): { ScriptType: number } {
    return { ScriptType: this.isBefore ? menuTypes.PreSubSup : menuTypes.SubSup };
  }

  override Apply_MenuProps(properties: CMathMenuBase): void {
    if (!(properties instanceof CMathMenuScript)) return;
    const { ScriptType } = properties;
    // One script or none takes another element, which Get_DeletedItemsThroughInterface deals with,
    // so such a choice is passed over.
    if (ScriptType !== menuTypes.PreSubSup && ScriptType !== menuTypes.SubSup) return;
    const type = ScriptType === menuTypes.PreSubSup ? codes.DEGREE_PreSubSup : codes.DEGREE_SubSup;
    if (type !== this.Pr.type) this.apply(new CChangesMathDegreeSubSupType(this, this.Pr.type, type));
  }

  GetTextOfElement(target?: MathTextAndStyles | boolean): MathTextAndStyles {
    const text = new MathTextAndStyles(target);
    const isLaTeX = text.IsLaTeX();
    const piece = (sign: string): MathText => new MathText(sign, this);
    const [base, lower, upper] = [this.getBase(), this.getLowerIterator(), this.getUpperIterator()];
    if (this.isBefore) {
      // The scripts go in first, and what Add returns for them is used to put the signs round them
      // afterwards. Lower 1, upper 2 and base x give (_1^2)x, or {_1^2}x in LaTeX.
      const [first, second] = [lower, upper].map((script) => text.Add(script, true, isLaTeX ? undefined : 2));
      text.Add(base, true, 1);
      text.AddBefore(first!, piece(isLaTeX ? '{_' : '(_'));
      text.AddAfter(first!, piece('^'));
      text.AddAfter(second!, piece(isLaTeX ? '}' : ')'));
      return text;
    }
    if (isLaTeX) text.SetNotWrap();
    text.Add(base, true, 1);
    // The lower script is written first, as in x_1^2.
    for (const [sign, script] of [['_', lower] as const, ['^', upper] as const]) {
      text.AddText(piece(sign));
      text.SetGlobalStyle(script);
      text.Add(script, true, isLaTeX ? 1 : undefined);
    }
    return text;
  }
}
registerObjectClass(historyitem_type_deg_subsup, () => new CDegreeSubSup());
