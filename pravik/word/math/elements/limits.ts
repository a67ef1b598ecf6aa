/*
 * Lays out and writes as text two elements that each keep two arguments in Content, the first
 * being the name or base. One sets a limit above or below its base and leaves the geometry to a
 * stack, which is built again by fillContent when the type changes. The other sets a name and its
 * argument side by side on a common baseline and lets the argument be parted over several lines.
 * The arguments have to be measured before recalculateSize, and placeParts relies on the sizes
 * that it leaves behind.
 */
import * as codes from '../../../common/base/codes/equations.ts';
import { historyitem_type_func, historyitem_type_lim } from '../../../common/base/codes/objectTypes.ts';
import { registerObjectClass } from '../../../common/base/ids/objectClasses.ts';
import { mmPerPoint } from '../../../common/base/units.ts';
import { OperatorKind } from '../characters/operatorKinds.ts';
import type { CMathContent } from '../content/CMathContent.ts';
import { isFunctionName } from '../input/literals/functionNames.ts';
import { MathText } from '../input/text/MathText.ts';
import { MathTextAndStyles } from '../input/text/MathTextAndStyles.ts';
import type { CMathArgSize } from '../layout/CMathArgSize.ts';
import type { GapKind } from '../layout/CMathGapsInfo.ts';
import { type CMathRecalculateInfo, CMathSize, type MathPositionInfo } from '../layout/records.ts';
import type { CMathMenuBase } from '../menu/CMathMenuBase.ts';
import { CMathMenuLimit } from '../menu/elementMenus.ts';
import { c_oKweMathInterfaceLimitPos as menuPositions } from '../menu/mathInterface.ts';
import { CMathBase } from './CMathBase.ts';
import { mathProperties, numberOf, type PlainProperties } from './CMathPr.ts';
import { CDenominator } from './fractions.ts';
import { joinHeights, type MathPart, StackFrame } from './parts.ts';

/** A sixth of the font size in points, as millimetres. */
const thin = mmPerPoint / 6;

/** A limit under its base, or above it. */
export class CLimitPrimary extends StackFrame {
  /**
   * The two parts from top to bottom, so a limit above comes before its base. baselinePart is the
   * index of the base in this list, as the whole stack shares the baseline of the base.
   */
  protected readonly parts: readonly MathPart[];
  protected readonly baselinePart: number;
  private readonly owner: CMathBase;
  private readonly lower: CDenominator | null;

  constructor(owner: CMathBase, type: number, name: CMathContent, limit: CMathContent) {
    super();
    this.owner = owner;
    // Only LIMIT_UP puts the limit on top; any other type is taken as a limit below.
    this.lower = type === codes.LIMIT_UP ? null : new CDenominator(owner, limit);
    this.parts = this.lower ? [name, this.lower] : [limit, name];
    this.baselinePart = this.lower ? 0 : 1;
  }

  /**
   * The single distance between the two parts. At a font size of 10 a limit above stands 0.6 from
   * its base, while for a limit below no distance is added here.
   */
  protected gaps(): readonly number[] {
    return [this.lower ? 0 : 0.06 * this.owner.fontSize];
  }

  /**
   * The wrapper around a lower limit has a size of its own, which has to be up to date before the
   * stack is measured from its parts.
   */
  override recalculateSize(): void {
    this.lower?.recalculateSize();
    super.recalculateSize();
  }
}

export class CMathLimitPr extends mathProperties({
  type: numberOf(codes.LIMIT_LOW),
}) {}

export class CLimit extends CMathBase {
  readonly kind = codes.MATH_LIMIT;
  readonly ClassType = historyitem_type_lim;
  readonly Pr = new CMathLimitPr();
  /**
   * Has no value until fillContent has run with both arguments in place, so measuring and placing
   * must come after that.
   */
  private frame!: CLimitPrimary;

  constructor(properties?: PlainProperties) {
    // The field initialisers of this class, Pr among them, run when super() returns. That is why
    // init is called here, after it.
    super();
    this.init(properties, 2);
  }

  /**
   * Also runs after a change of properties, which is how a new type gets a frame with the other
   * order of parts. With fewer than two arguments the old frame stays.
   */
  override fillContent(): void {
    if (this.Content.length > 1)
      this.frame = new CLimitPrimary(this, this.Pr.type, this.getFName(), this.getIterator());
  }

  getFName(): CMathContent {
    return this.Content[0]!;
  }
  getIterator(): CMathContent {
    return this.Content[1]!;
  }

  /**
   * The base keeps the size handed down, and the limit is set a step smaller.
   */
  override prepareArguments(argSize: CMathArgSize, info: CMathRecalculateInfo): void {
    this.prepareArgument(this.getFName(), argSize, info);
    this.prepareReduced(this.getIterator(), argSize, info);
  }

  /**
   * The size is copied without side gaps; recalculateAllSize adds these afterwards.
   */
  override recalculateSize(): void {
    this.frame.recalculateSize();
    this.size.Set(this.frame.size);
  }

  override placeParts(x: number, top: number, info: MathPositionInfo): void {
    this.frame.placeTop(x, top, info);
  }

  override Get_InterfaceProps(): CMathMenuBase {
    return new CMathMenuLimit(this);
  }

  override getMenuFields(): object {
    return { Pos: this.Pr.type === codes.LIMIT_UP ? menuPositions.Top : menuPositions.Bottom };
  }

  /**
   * A menu object without Pos leaves the type alone. A Pos that equals the present one is dropped
   * by changeProperties, so it makes no entry in the history.
   */
  override Apply_MenuProps(properties: CMathMenuBase): void {
    if (properties instanceof CMathMenuLimit && properties.Pos !== undefined)
      this.changeProperties({ type: properties.Pos === menuPositions.Top ? codes.LIMIT_UP : codes.LIMIT_LOW });
  }

  GetTextOfElement(target?: MathTextAndStyles | boolean): MathTextAndStyles {
    const text = new MathTextAndStyles(target);
    const isLaTeX = text.IsLaTeX();
    const isUp = this.Pr.type === codes.LIMIT_UP;
    if (isLaTeX) text.ResetGlobalStyle();
    const base = text.Add(this.getFName(), true, isLaTeX ? 1 : undefined);
    // The sign is put directly behind the base and before the limit is added, so the text reads
    // base, sign, limit. A limit below gives ┬, or \below in LaTeX.
    text.AddAfter(base, new MathText(isLaTeX ? (isUp ? '\\above' : '\\below') : isUp ? '┴' : '┬', this));
    text.Add(this.getIterator(), true, isLaTeX ? 2 : undefined);
    return text;
  }
}
registerObjectClass(historyitem_type_lim, () => new CLimit());

export class CMathFuncPr extends mathProperties({}) {}

/** A function's name and what it is applied to. */
export class CMathFunc extends CMathBase {
  readonly kind = codes.MATH_FUNCTION;
  readonly ClassType = historyitem_type_func;
  readonly Pr = new CMathFuncPr();
  /** The name with the room behind it. */
  private readonly edge = new CMathSize();

  constructor(properties?: PlainProperties) {
    super();
    this.init(properties, 2);
  }

  getFName(): CMathContent {
    return this.Content[0]!;
  }
  getArgument(): CMathContent {
    return this.Content[1]!;
  }

  override getGapKind(): GapKind {
    return { operator: OperatorKind.Default, isApartLeft: true, isApartRight: true };
  }

  /** A bracket stands close to the name. */
  private isBeforeBracket(): boolean {
    // Empty runs are passed over, since they show nothing between name and bracket. An argument
    // with nothing else in it counts as having no bracket. In a run only "(" counts, whereas a
    // delimiter element counts whatever its signs are.
    const first = this.getArgument().Content.find((item) => !item.IsRun() || item.Content.length > 0);
    if (!first) return false;
    return first.IsRun() ? first.Content[0]!.GetCodePoint() === 0x28 : first.kind === codes.MATH_DELIMITER;
  }

  /** Everything that was typed behind the name may stand in the argument. */
  override getBreakArgument(): number {
    // The index in Content of the argument that Recalculate_Range may part. The name is kept whole
    // and goes to the first line as the leading edge.
    return 1;
  }

  /**
   * Only the leading side has an edge. Its size is the name's with the room behind it, while
   * placing and drawing go straight to the name.
   */
  override getEdge(isEnd: boolean): MathPart | null {
    if (isEnd) return null;
    const name = this.getFName();
    return {
      size: this.edge,
      placeTop: (x, top, info) => name.placeTop(x, top, info),
      Draw_Elements: (state) => name.Draw_Elements(state),
    };
  }

  override recalculateSize(): void {
    const [name, argument] = [this.getFName(), this.getArgument()];
    // The width is taken afresh from the name each time, otherwise the room would grow with every
    // measuring. It is added to the copy, so the name's own size stays as it was. At a font size
    // of 12 the room is 12 / 6 = 2 points, about 0.71 mm.
    this.edge.Set(name.size);
    if (!this.isBeforeBracket()) this.edge.width += thin * this.fontSize;
    const { ascent, H } = joinHeights(name, argument);
    this.size.width = this.edge.width + argument.size.width;
    this.size.ascent = ascent;
    this.size.height = H;
  }

  override placeParts(x: number, top: number, info: MathPositionInfo): void {
    const [name, argument] = [this.getFName(), this.getArgument()];
    // Both parts hang from one baseline. With a common ascent of 5 and a name ascent of 3, the
    // name starts 2 below the top.
    const baseline = top + this.size.ascent;
    name.placeTop(x, baseline - name.size.ascent, info);
    argument.placeTop(x + this.edge.width, baseline - argument.size.ascent, info);
  }

  GetTextOfElement(target?: MathTextAndStyles | boolean): MathTextAndStyles {
    const text = new MathTextAndStyles(target);
    const isLaTeX = text.IsLaTeX();
    text.SetGlobalStyle(this);
    const name = text.Add(this.getFName(), true, 0);
    // The name is written a second time, on its own, to find out what it is called. Scripts and
    // limits are cut off first: "sin^2" is looked up as "sin", and the backslash then goes before
    // the whole name.
    const written = this.getFName().GetTextOfElement(isLaTeX).GetText();
    if (isLaTeX && isFunctionName(written.split(/_|\^|\\below|\\above/u)[0]!))
      text.AddBefore(name, new MathText('\\', this));
    else if (isLaTeX && this.getFName().Content.every((item) => item.IsRun()))
      text.WrapExactElement(name, new MathText('\\operatorname{', this), new MathText('}', this));
    const argument = text.Add(this.getArgument(), true, isLaTeX ? 2 : 1);
    // U+2061 is the invisible sign for function application. It marks in linear text where the
    // name ends and the argument begins.
    if (!isLaTeX) text.AddBefore(argument, new MathText('\u2061', this));
    return text;
  }
}
registerObjectClass(historyitem_type_func, () => new CMathFunc());
