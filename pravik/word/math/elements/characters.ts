/*
 * Sets a stretching sign, an accent mark or a straight line against a single argument and makes
 * room for it in the element's size. The sign and the mark are operators: ApplyProperties
 * configures them from Pr, recalculateSize fits them to the base's width, placeParts positions
 * them and drawSigns draws them there, so these steps must run in that order. The line needs no
 * operator and is drawn straight from the element's size. Menu edits go through changeProperties,
 * and the text form differs between LaTeX and linear notation in both words and order.
 */
import * as codes from '../../../common/base/codes/equations.ts';
import {
  historyitem_type_acc,
  historyitem_type_bar,
  historyitem_type_groupChr,
} from '../../../common/base/codes/objectTypes.ts';
import { registerObjectClass } from '../../../common/base/ids/objectClasses.ts';
import { mmPerPoint } from '../../../common/base/units.ts';
import { c_oKweLineDrawingRule } from '../../../common/graphics/constants.ts';
import type { ParagraphContentDrawState } from '../../paragraph/drawing/ParagraphContentDrawState.ts';
import type { CMathText } from '../characters/CMathText.ts';
import type { CMathContent } from '../content/CMathContent.ts';
import { getSymbolsToLaTeX, MathLiterals } from '../input/literals/MathLiterals.ts';
import { MathText } from '../input/text/MathText.ts';
import { MathTextAndStyles } from '../input/text/MathTextAndStyles.ts';
import { CMathPosition, type MathPositionInfo } from '../layout/records.ts';
import type { CMathMenuBase } from '../menu/CMathMenuBase.ts';
import { CMathMenuAccent, CMathMenuBar, CMathMenuGroupCharacter } from '../menu/elementMenus.ts';
import {
  c_oKweMathInterfaceBarPos as barPositions,
  c_oKweMathInterfaceGroupCharPos as groupPositions,
} from '../menu/mathInterface.ts';
import { COperator, OPER_ACCENT, OPER_GROUP_CHAR } from '../stretchy/COperator.ts';
import { BRACKET_CURLY_BOTTOM } from '../stretchy/glyphKinds.ts';
import { CMathBase } from './CMathBase.ts';
import { mathProperties, numberOf, optional, type PlainProperties } from './CMathPr.ts';
import { CDenominator, CNumerator } from './fractions.ts';
import { type MathPart, signOf } from './parts.ts';

/** An element with one argument. */
abstract class OneArgument extends CMathBase {
  getBase(): CMathContent {
    return this.Content[0]!;
  }
}

/**
 * The two optional numbers share a flags word in binary, chr as 1 and chrType as 2, so 3 means
 * both follow. For vertJc and pos a number outside the list is ignored and the old value stays.
 */
export class CMathGroupChrPr extends mathProperties({
  chr: optional(),
  chrType: optional(),
  vertJc: numberOf(codes.VJUST_TOP, [codes.VJUST_TOP, codes.VJUST_BOT]),
  pos: numberOf(codes.LOCATION_BOT, [codes.LOCATION_TOP, codes.LOCATION_BOT]),
}) {}

/** What a sign above or below becomes on the other side. */
const otherSide: Readonly<Record<number, readonly [top: number, bottom: number]>> = {
  9180: [9180, 9181],
  9181: [9180, 9181],
  9182: [9182, 9183],
  9183: [9182, 9183],
};

/** A sign that spans its base: a brace over it, an arrow under it. */
export class CGroupCharacter extends OneArgument {
  readonly kind = codes.MATH_GROUP_CHARACTER;
  readonly ClassType = historyitem_type_groupChr;
  readonly Pr = new CMathGroupChrPr();
  operator = new COperator(this, OPER_GROUP_CHAR);
  /** The base, with a gap beside the sign where the baseline runs through that. */
  private laidBase!: MathPart;

  constructor(properties?: PlainProperties) {
    super();
    this.init(properties, 1);
    // Comes after init, since it reads the filled Pr and needs the base to exist.
    this.ApplyProperties();
  }

  override ApplyProperties(): void {
    // Works only while bProps is marked and then clears the mark, so changed properties take
    // effect only once it is marked again.
    if (!this.RecalcInfo.bProps) return;
    this.RecalcInfo.bProps = false;
    const { chr, chrType, pos, vertJc } = this.Pr;
    this.operator.mergeProperties(
      { chr, type: chrType, loc: pos },
      { type: BRACKET_CURLY_BOTTOM, loc: codes.LOCATION_BOT },
    );
    const isTop = pos === codes.LOCATION_TOP;
    const Frame = isTop ? CDenominator : CNumerator;
    // With pos equal to vertJc the baseline runs through the sign, and the base is wrapped as if
    // it were half of a fraction: below a top sign as a denominator, above a bottom sign as a
    // numerator. The comparison relies on the location and justification codes using the same
    // numbers for top and bottom. The defaults, bottom and top, give the bare base.
    this.laidBase = pos === vertJc ? new Frame(this, this.getBase()) : this.getBase();
  }

  override recalculateSize(): void {
    const base = this.laidBase;
    // The wrapper is made by this element, so it is measured here, before its size is read below.
    // A bare base is expected to have its size already.
    if (base instanceof CNumerator || base instanceof CDenominator) base.recalculateSize();
    // The sign is fitted to the base itself, not to the wrapper with its gap. It can still come
    // out wider, hence the maximum below: base 20 and sign 24 give 24.
    this.operator.fixSize(this.getBase().size.width);
    const { size: sign } = this.operator;
    this.size.width = Math.max(base.size.width, sign.width);
    this.size.height = base.size.height + sign.height;
    this.size.ascent = this.getAscent();
  }

  /** The baseline is that of the base, or it runs through the sign. */
  private getAscent(): number {
    const { pos, vertJc } = this.Pr;
    const [sign, base] = [this.operator.size, this.laidBase.size];
    // Letters beside an arrow stand with their middle at its height.
    const axis = this.ParaMath!.GetShiftCenter(this.fontSize);
    // Take a sign of height 4 and ascent 2, an axis of 1, and a base of height 10 and ascent 7. A
    // sign on top gives 2 + 1 = 3 when the baseline runs through it and 4 + 7 = 11 otherwise. A
    // sign below gives 7 for the base's baseline and 10 + 2 + 1 = 13 for one through the sign.
    if (pos === codes.LOCATION_TOP) return vertJc === codes.VJUST_TOP ? sign.ascent + axis : sign.height + base.ascent;
    return vertJc === codes.VJUST_TOP ? base.ascent : base.height + sign.ascent + axis;
  }

  override placeParts(x: number, top: number, info: MathPositionInfo): void {
    // Both parts are centred in the width without the outer gaps. With 24 inside, a sign of 24
    // starts at x and a base of 20 starts 2 further right.
    const inner = this.size.width - this.GapLeft - this.GapRight;
    const isTop = this.Pr.pos === codes.LOCATION_TOP;
    const [sign, base] = [this.operator.size, this.laidBase.size];
    this.operator.placeTop(x + (inner - sign.width) / 2, isTop ? top : top + base.height);
    this.laidBase.placeTop(x + (inner - base.width) / 2, isTop ? top + sign.height : top, info);
  }

  override drawSigns(state: ParagraphContentDrawState): void {
    this.operator.Draw_Elements(state);
  }

  Can_ChangePos(): boolean {
    return true;
  }

  /**
   * Works on a copy, so the current properties stay as they are until the change is applied. The
   * new vertJc is the opposite of the new pos, which puts the baseline on that of the base, even
   * if it ran through the sign before.
   */
  private_GetInversePr(properties: CMathGroupChrPr): CMathGroupChrPr {
    const next = properties.Copy();
    const isTop = properties.pos === codes.LOCATION_TOP;
    next.pos = isTop ? codes.LOCATION_BOT : codes.LOCATION_TOP;
    next.vertJc = isTop ? codes.VJUST_TOP : codes.VJUST_BOT;
    // A brace on top, 9182, becomes 9183 below. Signs without a pair keep their code, and a
    // missing one stays missing.
    const pair = properties.chr === undefined ? undefined : otherSide[properties.chr];
    if (pair) next.chr = pair[isTop ? 1 : 0];
    return next;
  }

  override Get_InterfaceProps(): CMathMenuBase {
    return new CMathMenuGroupCharacter(this);
  }

  override getMenuFields(): object {
    const isBottom = this.Pr.pos === codes.LOCATION_BOT;
    return { Pos: isBottom ? groupPositions.Bottom : groupPositions.Top, bCanChangePos: this.Can_ChangePos() };
  }

  override Apply_MenuProps(properties: CMathMenuBase): void {
    if (!(properties instanceof CMathMenuGroupCharacter) || properties.Pos === undefined) return;
    const pos = properties.Pos === groupPositions.Top ? codes.LOCATION_TOP : codes.LOCATION_BOT;
    // Nothing happens when the side is the same; flipping then would move the sign away from the
    // side that was asked for.
    if (pos !== this.Pr.pos) this.changeProperties(this.private_GetInversePr(this.Pr).toObject());
  }

  GetTextOfElement(target?: MathTextAndStyles | boolean): MathTextAndStyles {
    const text = new MathTextAndStyles(target);
    // A missing or zero chr falls back on the character that the operator settled on.
    const sign = signOf(this.Pr.chr || this.operator.code);
    const isTop = this.Pr.pos === codes.LOCATION_TOP;
    const base = this.getBase();
    if (!text.IsLaTeX()) {
      text.AddText(new MathText(sign, this), true);
      // Curly braces stand alone before the base. Other signs need a connector saying which side
      // the base is on: an arrow over its base is written as the arrow, then ┬, then the base.
      if (!'⏞⏟'.includes(sign)) text.AddText(new MathText(isTop ? '┬' : '┴', this), true);
      text.Add(base, true);
      return text;
    }
    const word = getSymbolsToLaTeX()[sign] ?? sign;
    // The word tells where the base goes, not the sign: a sign on top has its base below.
    const place = isTop ? '\\below' : '\\above';
    // The three forms differ in grouping: a horizontal bracket takes the base directly as its
    // argument, a horizontal sign puts braces around the whole, and any other sign is written
    // without them.
    if (MathLiterals.hbrack.SearchU(sign)) {
      text.AddText(new MathText(word, this), true);
      text.Add(base, true, 2);
    } else if (MathLiterals.horizontal.SearchU(sign)) {
      text.AddText(new MathText(`{${MathLiterals.horizontal.Unicode[sign] ?? word}${place}`, this), true);
      text.Add(base, true, 1);
      text.AddText(new MathText('}', this), true);
    } else {
      text.AddText(new MathText(`${word}${place}`, this), true);
      text.Add(base, true, 1);
    }
    return text;
  }
}
registerObjectClass(historyitem_type_groupChr, () => new CGroupCharacter());

/**
 * Code points of Unicode combining marks. The hat stands in when no mark is given, the underlines
 * go below the letters, and the double overline has its own LaTeX form.
 */
const hat = 0x302;
const overline = 0x305;
const doubleOverline = 0x33f;
const underline = 0x332;
const doubleUnderline = 0x333;
/** The room between letters and a mark over them, in parts of the font size. */
const markRoom = 0.07;

/**
 * chr stays undefined until one is given, so the binary form does not claim a mark that nobody
 * chose. Code that reads it has to supply the hat itself.
 */
export class CMathAccentPr extends mathProperties({
  chr: optional(),
  chrType: optional(),
}) {}

/** A mark over letters. */
export class CAccent extends OneArgument {
  readonly kind = codes.MATH_ACCENT;
  readonly ClassType = historyitem_type_acc;
  readonly Pr = new CMathAccentPr();
  operator = new COperator(this, OPER_ACCENT);

  constructor(properties?: PlainProperties) {
    super();
    this.init(properties, 1);
    this.ApplyProperties();
  }

  override ApplyProperties(): void {
    if (!this.RecalcInfo.bProps) return;
    this.RecalcInfo.bProps = false;
    // The location is top even for the underlines; isBelow alone decides where the mark is placed.
    this.operator.mergeProperties({ chr: this.Pr.chr ?? hat, loc: codes.LOCATION_TOP }, {});
  }

  private get room(): number {
    return markRoom * this.fontSize * mmPerPoint;
  }

  /** Some marks are lines under the letters. */
  private get isBelow(): boolean {
    return this.Pr.chr === underline || this.Pr.chr === doubleUnderline;
  }

  /**
   * The width is that of the base even when the mark is wider, so a wide mark overhangs. With a
   * base of height 10 and ascent 7, a mark of 2 and room of 0.3, the height is 12.3 and the ascent
   * 9.3, or 7 for a mark below.
   */
  override recalculateSize(): void {
    const { size: base } = this.getBase();
    this.operator.fixSize(base.width);
    const beside = this.operator.size.height + this.room;
    const ascent = base.ascent + (this.isBelow ? 0 : beside);
    Object.assign(this.size, { width: base.width, height: base.height + beside, ascent });
  }

  override placeParts(x: number, top: number, info: MathPositionInfo): void {
    const { size: base } = this.getBase();
    const { chr = hat } = this.Pr;
    // Only small marks follow the slant of a letter. The overline is left out of the range
    // although its code lies within it, so it stays centred over the base.
    const isMark = (chr >= 0x300 && chr <= 0x315 && chr !== overline) || chr === 0x20db;
    const shift = isMark && this.Is_InclineLetter() ? 0.1 * base.ascent : 0;
    // A mark below starts after the base and the room. A mark above starts at the top edge, and
    // the base moves down because size.ascent already includes the mark.
    const markTop = this.isBelow ? top + base.height + this.room : top;
    // The difference is negative for a mark wider than its base, which then sticks out equally on
    // both sides before any shift.
    this.operator.placeTop(x + (base.width - this.operator.size.width) / 2 + shift, markTop);
    this.getBase().setPosition(new CMathPosition(x, top + this.size.ascent), info);
  }

  /** A single letter that leans carries its mark further to the right. */
  private Is_InclineLetter(): boolean {
    const [run, ...others] = this.getBase().Content;
    if (others.length || !run?.IsRun() || run.Content.length !== 1) return false;
    // Run content of a kind without this method counts as upright, so its mark is not shifted.
    return (run.Content[0] as unknown as CMathText).Is_InclineLetter?.(run.mathLook()) ?? false;
  }

  override drawSigns(state: ParagraphContentDrawState): void {
    this.operator.Draw_Elements(state);
  }

  override Get_InterfaceProps(): CMathMenuBase {
    return new CMathMenuAccent(this);
  }

  override getMenuFields(): object {
    return { Accent: this.Pr.chr ?? hat };
  }

  override Apply_MenuProps(properties: CMathMenuBase): void {
    if (properties instanceof CMathMenuAccent && properties.Accent !== undefined)
      this.changeProperties({ chr: properties.Accent });
  }

  GetTextOfElement(target?: MathTextAndStyles | boolean): MathTextAndStyles {
    const text = new MathTextAndStyles(target);
    const code = this.Pr.chr || this.operator.code;
    const mark = signOf(code);
    if (!text.IsLaTeX()) {
      // The base goes first because a combining mark follows the letter it belongs to.
      const base = text.Add(this.getBase(), true);
      const written = text.GetExact(base);
      // Parentheses only say how far a mark goes: those that are seen stand within others.
      if (typeof written === 'object' && /^\(.*\)$/su.test(written.GetText()))
        text.WrapExactElement(base, '〖', '〗', this);
      text.AddText(new MathText(mark, this), true);
      return text;
    }
    // There is no single word for two lines, so two bars are nested and the closing braces are
    // added by hand: x becomes \bar{\bar{x}}. The base is then added with 0 instead of 2, since
    // the braces around it are already written.
    const isDouble = code === doubleOverline;
    const base = text.Add(this.getBase(), true, isDouble ? 0 : 2);
    // A mark without a LaTeX word is written as \hat.
    const word = isDouble ? '\\bar{\\bar{' : ((MathLiterals.accent.Unicode[mark] as string | undefined) ?? '\\hat');
    // The base is already in the text, so the word has to be inserted in front of it.
    text.AddBefore(base, new MathText(word, this));
    if (isDouble) text.AddText(new MathText('}}', this), true);
    return text;
  }
}
registerObjectClass(historyitem_type_acc, () => new CAccent());

export class CMathBarPr extends mathProperties({
  pos: numberOf(codes.LOCATION_BOT, [codes.LOCATION_TOP, codes.LOCATION_BOT]),
}) {}

/**
 * In millimetres per unit of font size: at size 12 the line is about 0.25 mm thick.
 */
const barThickness = (0.08 * 25.4) / 96;
/**
 * Unlike the thickness, this is still in points and is converted in room.
 */
const barGap = 0.11;

/** A line over its base, or under it. */
export class CBar extends OneArgument {
  readonly kind = codes.MATH_BAR;
  readonly ClassType = historyitem_type_bar;
  readonly Pr = new CMathBarPr();

  constructor(properties?: PlainProperties) {
    super();
    this.init(properties, 1);
  }

  private get isTop(): boolean {
    return this.Pr.pos === codes.LOCATION_TOP;
  }

  private get room(): number {
    // Covers the line and the gap between it and the base, so neither falls outside the element's
    // size.
    return (barThickness + barGap * mmPerPoint) * this.fontSize;
  }

  override recalculateSize(): void {
    const { width, height, ascent } = this.getBase().size;
    // The height grows on either side, but only a line on top lowers the baseline. That also moves
    // the base down in placeParts, which needs no case of its own.
    Object.assign(this.size, { width, height: height + this.room, ascent: ascent + (this.isTop ? this.room : 0) });
  }

  override placeParts(x: number, top: number, info: MathPositionInfo): void {
    this.getBase().setPosition(new CMathPosition(x, top + this.size.ascent), info);
  }

  override drawSigns({ Graphics }: ParagraphContentDrawState, x: number, top: number): void {
    const width = barThickness * this.fontSize;
    // The line is placed by its upper edge. Below the base it starts one thickness above the
    // bottom, so it ends within the element: height 12 and thickness 0.25 put it at 11.75.
    const y = this.isTop ? top : top + this.size.height - width;
    // Uses the width of the base, so the line does not run into the outer gaps.
    Graphics.drawHorLine(c_oKweLineDrawingRule.Top, y, x, x + this.getBase().size.width, width);
  }

  override Get_InterfaceProps(): CMathMenuBase {
    return new CMathMenuBar(this);
  }

  override getMenuFields(): object {
    return { Pos: this.isTop ? barPositions.Top : barPositions.Bottom };
  }

  override Apply_MenuProps(properties: CMathMenuBase): void {
    // A position other than Top counts as the bottom, and an undefined one changes nothing.
    if (properties instanceof CMathMenuBar && properties.Pos !== undefined)
      this.changeProperties({ pos: properties.Pos === barPositions.Top ? codes.LOCATION_TOP : codes.LOCATION_BOT });
  }

  GetTextOfElement(target?: MathTextAndStyles | boolean): MathTextAndStyles {
    const text = new MathTextAndStyles(target);
    const isLaTeX = text.IsLaTeX();
    // The sign comes before the base in both notations, unlike an accent in linear form, which
    // follows it.
    const sign = this.isTop ? (isLaTeX ? '\\overline' : '¯') : isLaTeX ? '\\underline' : '▁';
    text.AddText(new MathText(sign, this), true);
    text.Add(this.getBase(), true, isLaTeX ? 2 : undefined);
    return text;
  }
}
registerObjectClass(historyitem_type_bar, () => new CBar());
