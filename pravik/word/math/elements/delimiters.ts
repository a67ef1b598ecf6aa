/*
 * Lays out, draws and edits brackets around one or more formula arguments, with one shared sign
 * standing between the arguments. The properties in Pr choose three stretchy operators, and
 * ApplyProperties passes them on only while RecalcInfo.bProps is raised. Sizing then takes the
 * joined height of the arguments, stretches the operators to it and adds up the widths; placing
 * and drawing read those sizes, so they have to come later. The menu methods go the other way,
 * turning dialog fields into changes of Pr or of the argument list. The element can also be
 * written as LaTeX or as linear text.
 */
import * as codes from '../../../common/base/codes/equations.ts';
import { historyitem_type_delimiter } from '../../../common/base/codes/objectTypes.ts';
import { registerObjectClass } from '../../../common/base/ids/objectClasses.ts';
import { g_dKoef_pt_to_mm } from '../../../common/base/units.ts';
import type { ParagraphContentDrawState } from '../../paragraph/drawing/ParagraphContentDrawState.ts';
import type { CMathContent, MathItem } from '../content/CMathContent.ts';
import { MathText } from '../input/text/MathText.ts';
import { MathTextAndStyles } from '../input/text/MathTextAndStyles.ts';
import { CMathSize, type MathPositionInfo } from '../layout/records.ts';
import type { CMathMenuBase } from '../menu/CMathMenuBase.ts';
import { CMathMenuDelimiter } from '../menu/elementMenus.ts';
import { c_oMathMenuAction as menuActions } from '../menu/mathInterface.ts';
import {
  COperator,
  LOCATION_LEFT,
  LOCATION_RIGHT,
  LOCATION_SEP,
  OPER_DELIMITER,
  OPER_SEPARATOR,
} from '../stretchy/COperator.ts';
import * as kinds from '../stretchy/glyphKinds.ts';
import { CMathBase } from './CMathBase.ts';
import { keptFlag, mathProperties, numberOf, optional, type PlainProperties } from './CMathPr.ts';
import { joinHeights, type MathPart, signOf } from './parts.ts';

/** Brackets may be a little shorter than what they enclose: by a part of it, but no more than a part of the font size. */
const shortest = 0.9;
const uncovered = 0.13;
const opening = 0x28;
const closing = 0x29;
const bar = 0x7c;

/**
 * An undefined separator character counts as a vertical bar when the text is written, while -1 is
 * the code this file uses for a sign that is hidden. The column property mirrors the number of
 * arguments and is rewritten from Content.
 */
export class CMathDelimiterPr extends mathProperties({
  begChr: optional(),
  begChrType: optional(),
  endChr: optional(),
  endChrType: optional(),
  sepChr: optional(),
  sepChrType: optional(),
  shp: numberOf(codes.DELIMITER_SHAPE_CENTERED, [codes.DELIMITER_SHAPE_MATCH, codes.DELIMITER_SHAPE_CENTERED]),
  grow: keptFlag(true),
  column: numberOf(1),
}) {}

/** By how much the characters of a pair of brackets differ. */
const pairSteps: Readonly<Record<number, number>> = {
  [kinds.PARENTHESIS_LEFT]: 1,
  [kinds.BRACKET_ANGLE_LEFT]: 1,
  [kinds.HALF_SQUARE_LEFT]: 1,
  [kinds.HALF_SQUARE_LEFT_UPPER]: 1,
  [kinds.WHITE_SQUARE_LEFT]: 1,
  [kinds.BRACKET_CURLY_LEFT]: 2,
  [kinds.BRACKET_SQUARE_LEFT]: 2,
};

/** Brackets around one argument or several, with a sign between them. */
export class CDelimiter extends CMathBase {
  readonly kind = codes.MATH_DELIMITER;
  readonly ClassType = historyitem_type_delimiter;
  readonly Pr = new CMathDelimiterPr();
  begOper = new COperator(this, OPER_DELIMITER);
  endOper = new COperator(this, OPER_DELIMITER);
  /** Stands between all arguments. */
  sepOper = new COperator(this, OPER_SEPARATOR);
  /** The height that the brackets cover. */
  GeneralMetrics = new CMathSize();

  constructor(properties?: PlainProperties) {
    super();
    // Runs after super() because Pr and the three operators are field initialisers, which exist
    // only once the base constructor has returned. A column of 0 or a missing one still gives one
    // argument.
    this.init(properties, Math.max(1, (properties?.['column'] as number | undefined) ?? 1));
    // Taken back from the real Content before ApplyProperties, which reads it to decide whether
    // there is a separator at all.
    this.Pr.column = this.Content.length;
    this.ApplyProperties();
  }

  /**
   * Also called by ElementContentChange after an argument is added or removed, so the count in Pr
   * follows the list by that route too.
   */
  override fillContent(): void {
    this.Pr.column = this.Content.length;
    // The sign between arguments comes with the second one.
    this.RecalcInfo.bProps = true;
  }

  /** An argument comes behind the one with the cursor, or that one goes. */
  private changeArguments(action: number): void {
    // The action is a set of bit flags. Insertion wins if both flags are set, and deletion is
    // ignored for the last remaining argument, so the brackets keep something to enclose.
    const index = this.State.ContentPos;
    if (action & menuActions.InsertArgument) this.AddToContent(index + 1, this.createArgument());
    else if (action & menuActions.DeleteArgument && this.Content.length > 1) this.RemoveFromContent(index, 1);
    else return;
    this.fillContent();
  }

  getBase(index = 0): CMathContent {
    return this.Content[index]!;
  }

  override ApplyProperties(): void {
    // The signs are chosen again only when the flag is up. Code that writes to Pr directly has to
    // raise it, or the operators keep their former characters.
    if (!this.RecalcInfo.bProps) return;
    this.RecalcInfo.bProps = false;
    const { begChr, begChrType, endChr, endChrType, sepChr, sepChrType, grow, column } = this.Pr;
    this.begOper.mergeProperties(
      { chr: begChr, type: begChrType, grow, loc: LOCATION_LEFT },
      { type: kinds.PARENTHESIS_LEFT, chr: opening },
    );
    this.endOper.mergeProperties(
      { chr: endChr, type: endChrType, grow, loc: LOCATION_RIGHT },
      { type: kinds.PARENTHESIS_RIGHT, chr: closing },
    );
    // With a single argument the separator gets -1 whatever sepChr says, because it takes part in
    // the joined height below even when it is not drawn. The real sepChr stays in Pr and returns
    // with a second argument.
    this.sepOper.mergeProperties(
      { chr: column === 1 ? -1 : sepChr, type: sepChrType, grow, loc: LOCATION_SEP },
      { type: kinds.DELIMITER_LINE, chr: bar },
    );
  }

  /** Makes the signs as high as the content, in equal parts above and below the axis. */
  private RecalculateGeneralSize({ ascent, descent }: { ascent: number; descent: number }): void {
    const axis = this.ParaMath!.GetShiftCenter(this.fontSize);
    const isMatching = this.Pr.shp === codes.DELIMITER_SHAPE_MATCH;
    // Matching signs take the height of the content; centred ones need twice its larger reach from
    // the axis. With ascent 6, descent 2 and axis 1, matching wants 8, while centred wants 2 *
    // max(5, 3) = 10.
    const wanted = isMatching ? ascent + descent : 2 * Math.max(ascent - axis, descent + axis);
    // The larger result wins, so the shortfall is the smaller of the two allowances. If the font
    // part comes to 0.46, a wanted height of 10 gives max(9, 9.54) = 9.54, and a height of 3 gives
    // max(2.7, 2.54) = 2.7.
    const covered = Math.max(wanted * shortest, wanted - uncovered * this.fontSize * g_dKoef_pt_to_mm);
    // Without grow the operators are asked for a height of 0, so the height of the content has no
    // influence on them.
    const stretch = this.Pr.grow ? covered : 0;
    const content = new CMathSize(0, ascent + descent, ascent);
    for (const operator of [this.begOper, this.endOper, this.sepOper]) {
      // The size has to be fixed first, since the ascent on the next line is worked out from the
      // operator's height.
      operator.fixSize(stretch);
      operator.size.ascent = this.GetAscentOperator(operator, content, axis);
    }
    // The content takes part again because the brackets may be shorter than it is. Measuring the
    // signs alone could cut off the top or bottom of the arguments.
    const { ascent: whole, H } = joinHeights({ size: content }, this.begOper, this.endOper, this.sepOper);
    Object.assign(this.GeneralMetrics, { ascent: whole, height: H });
  }

  /** Where a sign stands: its middle on the axis, or its parts as those of the content. */
  GetAscentOperator(operator: COperator, content: CMathSize, axis: number): number {
    const { height } = operator.size;
    // A sign without height must not count. The centred formula would otherwise give it an ascent
    // equal to the axis.
    if (height === 0) return 0;
    if (this.Pr.shp === codes.DELIMITER_SHAPE_CENTERED) return height / 2 + axis;
    // Divides the sign at the axis in the same proportion as the content. For content of ascent 6
    // and height 8 with axis 1, a sign of height 8 gets 5 / 8 * 8 + 1 = 6, where centring would
    // give 8 / 2 + 1 = 5.
    return ((content.ascent - axis) / content.height) * height + axis;
  }

  override recalculateSize(): void {
    const metrics = joinHeights(...this.Content);
    // Comes before the widths are added up, because the stretch chosen here settles which sizes
    // the operators have.
    this.RecalculateGeneralSize(metrics);
    const widths = this.Content.reduce((sum, { size }) => sum + size.width, 0);
    // One operator serves all the gaps, so its width counts once less than there are arguments.
    // Arguments of 10 and 20, brackets of 3 and a separator of 2 make 10 + 20 + 6 + 2 = 38.
    const separators = (this.Content.length - 1) * this.sepOper.size.width;
    this.size.width = widths + this.begOper.size.width + this.endOper.size.width + separators;
    this.size.ascent = this.GeneralMetrics.ascent;
    this.size.height = this.GeneralMetrics.height;
  }

  /**
   * Gives the index of the sole argument. With several arguments the answer is -1, which is no
   * index in Content.
   */
  override getBreakArgument(): number {
    return this.Content.length === 1 ? 0 : -1;
  }

  override getEdge(isEnd: boolean): MathPart | null {
    return isEnd ? this.endOper : this.begOper;
  }

  override placeParts(x: number, top: number, info: MathPositionInfo): void {
    // All parts share this baseline, so the top of a part is found by subtracting its own ascent.
    const baseline = top + this.size.ascent;
    let at = x;
    const place = (part: MathPart): void => {
      part.placeTop(at, baseline - part.size.ascent, info);
      at += part.size.width;
    };
    place(this.begOper);
    this.Content.forEach((argument, index) => {
      // The single separator is placed just once, before the second argument. Room is still left
      // before the later ones, and drawSigns repeats the sign there.
      if (index === 1) this.sepOper.placeTop(at, baseline - this.sepOper.size.ascent);
      if (index > 0) at += this.sepOper.size.width;
      place(argument);
    });
    place(this.endOper);
  }

  override drawSigns(state: ParagraphContentDrawState): void {
    const { x, y } = this.ParaMath!.GetLinePosition(state.Line, state.Range);
    this.begOper.draw(x, y, state);
    this.endOper.draw(x, y, state);
    // The shift counts from where placeParts put the separator, so it must grow by the same
    // widths. With arguments of 10, 20 and 5 and a separator of 2, the sign is drawn at 0 and at 2
    // + 20 = 22.
    let shift = 0;
    for (const argument of this.Content.slice(1)) {
      this.sepOper.draw(x + shift, y, state);
      shift += this.sepOper.size.width + argument.size.width;
    }
  }

  // The menu

  override Get_InterfaceProps(): CMathMenuBase {
    return new CMathMenuDelimiter(this);
  }

  override getMenuFields(): object {
    return {
      HideBegOper: this.begOper.Is_Empty(),
      HideEndOper: this.endOper.Is_Empty(),
      Grow: this.Pr.grow,
      MatchBrackets: this.Pr.shp === codes.DELIMITER_SHAPE_MATCH,
      bSingleArgument: this.Pr.column === 1,
    };
  }

  override Apply_MenuProps(properties: CMathMenuBase): void {
    if (!(properties instanceof CMathMenuDelimiter)) return;
    // Arguments change before the signs. A field left undefined in the menu object leaves its
    // property alone.
    this.changeArguments(properties.Action);
    const { HideBegOper, HideEndOper, Grow, MatchBrackets } = properties;
    // Compared with the present state first. Setting a bracket that is already visible would
    // replace its character with one derived from the opposite side.
    if (HideBegOper !== undefined && HideBegOper !== this.begOper.Is_Empty())
      this.changeProperties({ begChr: this.private_GetLeftOperator(HideBegOper) });
    if (HideEndOper !== undefined && HideEndOper !== this.endOper.Is_Empty())
      this.changeProperties({ endChr: this.private_GetRightOperator(HideEndOper) });
    if (Grow !== undefined) this.changeProperties({ grow: Grow });
    if (MatchBrackets === undefined) return;
    this.changeProperties({ shp: MatchBrackets ? codes.DELIMITER_SHAPE_MATCH : codes.DELIMITER_SHAPE_CENTERED });
  }

  /**
   * Restores a hidden left bracket to pair with the right one, or as a parenthesis if both are
   * hidden. The table is keyed by left kinds, hence the step back by one. A right square bracket,
   * 0x5d, gives 0x5d - 2 = 0x5b; kinds absent from the table give the same character on both
   * sides.
   */
  private_GetLeftOperator(isHidden: boolean): number {
    if (isHidden) return -1;
    if (this.endOper.Is_Empty()) return opening;
    // Each right bracket's kind follows that of the left one.
    return this.endOper.Get_CodeChr() - (pairSteps[(this.endOper.Get_Type() ?? 0) - 1] ?? 0);
  }

  /**
   * The mirror of the left case: here the kind is already a left one, so it is looked up directly
   * and the step is added. A curly bracket 0x7b gives 0x7d.
   */
  private_GetRightOperator(isHidden: boolean): number {
    if (isHidden) return -1;
    if (this.begOper.Is_Empty()) return closing;
    return this.begOper.Get_CodeChr() + (pairSteps[this.begOper.Get_Type() ?? -1] ?? 0);
  }

  /** Without brackets the arguments stand there, with spaces between them. */
  override Get_DeletedItemsThroughInterface({ Action }: CMathMenuBase): MathItem[] | null {
    // Null means that this action does not dissolve the element.
    if (!(Action & menuActions.RemoveBrackets)) return null;
    return this.Content.flatMap((argument, index) => {
      const items = argument.takeItems();
      if (index === 0) return items;
      // The space needs a run of its own to stand among the items. Arguments a, b and c come out
      // as a, space, b, space, c.
      const space = argument.createMathRun(this);
      space.AddText(' ');
      return [space, ...items];
    });
  }

  GetTextOfElement(target?: MathTextAndStyles | boolean): MathTextAndStyles {
    const text = new MathTextAndStyles(target);
    const isLaTeX = text.IsLaTeX();
    const piece = (sign: string): MathText => new MathText(sign, this);
    const [open, close] = [signOf(this.begOper.code), signOf(this.endOper.code)];
    const separator = signOf(this.Pr.sepChr ?? bar);
    // LaTeX needs a delimiter after \left and \right, and a full stop is its empty one. Curly
    // brackets group there, so they need a backslash to be shown.
    const escaped = (bracket: string): string => (bracket ? bracket.replace(/[{}]/u, '\\$&') : '.');
    const isPlain = open === '(' && close === ')';
    // In linear text plain parentheses stand for themselves only as a pair. Other combinations,
    // even with one side hidden, carry the marks ├ and ┤, so square brackets open with ├[ and
    // close with ┤].
    text.AddText(piece(isLaTeX ? `\\left${escaped(open)}` : isPlain ? '(' : `├${open}`));
    this.Content.forEach((argument, index) => {
      // In linear text a bar between arguments is written as ⓜ; LaTeX keeps the bar itself after
      // \middle.
      const between = separator === '|' ? 'ⓜ' : separator;
      if (index > 0) text.AddText(piece(isLaTeX ? `\\middle${separator}` : between), true);
      text.Add(argument, true, 0);
    });
    text.AddText(piece(isLaTeX ? `\\right${escaped(close)}` : isPlain ? ')' : `┤${close}`), true);
    return text;
  }
}
// Built without properties, the element starts with one argument.
registerObjectClass(historyitem_type_delimiter, () => new CDelimiter());
