/*
 * Turns the text of an equation, Unicode or LaTeX, into runs and elements of the document's model
 * and puts them at an argument's cursor. The input kind picks a parser, and its syntax tree goes
 * to a builder that walks it depth first: an element is added to its target before its parts are
 * built into its own arguments. Styles on the nodes carry formatting along, and where the text was
 * written from an existing element of the same class, that element's properties are taken over
 * too. The builder keeps one flag across the whole walk, whether the last text was upright, so the
 * order in which parts are built matters for how runs are divided. A run that the cursor stands in
 * is split first, and its rest is joined on again at the end.
 */
import * as codes from '../../../common/base/codes/equations.ts';
import { NARY_UndOvr } from '../../../common/base/codes/textFormatting.ts';
import { CMPrp } from '../characters/CMPrp.ts';
import { GetBracketCode } from './brackets.ts';
import { CLaTeXParser } from './CLaTeXParser.ts';
import { CUnicodeParser } from './CUnicodeParser.ts';
import { latexInput } from './inputKinds.ts';
import { MathLiterals } from './literals/MathLiterals.ts';
import {
  equationClasses,
  isMathRun,
  type MathArgument,
  type MathElement,
  type MathRunProperties,
  type TextStyleSource,
} from './model.ts';
import { lookOfPhantom, type PhantomLook, signOfPhantom } from './phantoms.ts';
import type { MathTextAdditionalData } from './text/MathTextAdditionalData.ts';
import type { MathTextAndStyles } from './text/MathTextAndStyles.ts';
import {
  type BracketNode,
  type Content,
  type EquationTree,
  type FunctionLimitNode,
  type GroupCharacterNode,
  given,
  isNode,
  type MathNode,
  type MatrixNode,
  type NaryNode,
  type PhantomNode,
  type ScriptNode,
  Struc,
  type Styles,
  type TextNode,
} from './tree.ts';

/**
 * A run joined from several tokens has a style for each of them; the first one speaks for the
 * whole run. An empty list gives undefined.
 */
const firstStyle = (style: Styles | undefined): MathTextAdditionalData | undefined =>
  Array.isArray(style) ? style[0] : style;

const { LIMIT_LOW, LIMIT_UP, VJUST_TOP } = codes;

/** How a run of ordinary text stands in an equation. */
function ordinaryText(before: MathRunProperties | undefined): MathRunProperties {
  // Starts from the properties the text had, so that whatever else they hold survives; new ones
  // are made only where there were none.
  const properties = (before?.Copy() as CMPrp | undefined) ?? new CMPrp();
  properties.nor = true;
  // An equation run is either ordinary text or has a math style, so an earlier style must not stay
  // beside `nor`.
  properties.sty = undefined;
  return properties;
}

/** A sign above or below; its text does not tell on which line both stand, so that stays as it was. */
function groupProperties(sign: string, pos: number, vertJc: number, style: Styles | undefined): object {
  const before = firstStyle(style)?.metaData.written?.element?.Pr as { chr?: number; pos?: number } | undefined;
  const chr = sign.charCodeAt(0);
  // Leaving `vertJc` out lets `add` keep the earlier element's value, since properties given here
  // would override it. With another sign or another side the old value no longer fits, and it is
  // set anew.
  return before?.chr === chr && before.pos === pos ? { chr, pos } : { chr, pos, vertJc };
}

/** How many columns the matrix had whose sign begins a text. */
function columnsOf(source: TextStyleSource | undefined): number | undefined {
  const { mcs } = (source?.Pr ?? {}) as { mcs?: readonly { count: number }[] };
  // Neighbouring columns can share one entry: counts of 2 and 1 make 3 columns. Without `mcs` the
  // result is undefined, which equals no column count, so the matrix then gets new column
  // properties.
  return mcs?.reduce((sum, { count }) => sum + count, 0);
}

/** Turns syntax trees into runs and elements. */
class TreeBuilder {
  /** Whether the last text was upright: what follows it begins a run of its own. */
  private isUpright = false;
  private readonly paragraph: unknown;

  constructor(paragraph: unknown) {
    this.paragraph = paragraph;
  }

  /**
   * Takes every form that content can have: nothing, a bare string, a list or a node. A missing
   * part, such as the index of a square root, leaves its argument as the element made it.
   */
  build(content: Content | undefined, target: MathArgument): void {
    if (content === undefined) return;
    if (typeof content === 'string') this.text({ type: Struc.char, value: content }, target);
    else if (Array.isArray(content)) for (const part of content) this.build(part, target);
    else if (isNode(content)) this.SelectObject(content, target);
  }

  /**
   * Adds one run. `isName` marks a function's name, which is upright without any formatting that
   * says so.
   */
  private text(node: TextNode, target: MathArgument, isName = false): void {
    // Works on a copy because `written` and `mathPrp` are overwritten below, while the node keeps
    // its style.
    const data = firstStyle(node.style)?.Copy();
    const metaData = data?.metaData;
    const isOrdinary = metaData?.getIsText() ?? false;
    // Letters of an equation that was text in between are upright or not as they were.
    const isUpright = (isName && !metaData?.written?.isLetters) || metaData?.getIsMathRm() || isOrdinary;
    // Must stay behind the test of `isLetters` above, which still needs to know what the text was
    // written from.
    if (metaData) metaData.written = undefined;
    if (isOrdinary) data!.mathPrp = ordinaryText(data!.mathPrp);
    // Formatting is handed over only where the run has to differ from its neighbours. In
    // 'x\\text{if }y' the 'y' has nothing special itself, but it follows upright text and would
    // otherwise risk running on in it.
    const isOwn = data && (data.style || isUpright || this.isUpright || metaData?.getIsEscapedSlash());
    // Ordinary text is upright through `nor` already; only names and letters in \\mathrm need the
    // plain style.
    const mathStyle = isUpright && !isOrdinary ? codes.STY_PLAIN : undefined;
    target.Add_Text(node.value, this.paragraph, mathStyle, isOwn ? data : undefined);
    this.isUpright = isUpright;
  }

  /** Adds an element that is formatted like the token that made it. */
  private add(
    target: MathArgument,
    Class: Exclude<keyof typeof equationClasses, 'MathContent' | 'ParaMath'>,
    properties: object,
    style?: Styles,
  ): MathElement {
    // The style can be missing, as for parts that no token stands for; the element is then made
    // from `properties` alone.
    const data = firstStyle(style);
    const ctrPrp = data?.style?.Copy();
    const source = data?.metaData.written?.element;
    // An earlier element counts only if it has the class being built. A fraction's properties
    // would mean nothing to a radical, for instance when the text was edited in between.
    const before = source instanceof equationClasses[Class] ? source : undefined;
    // The order decides: what the text says wins over what the earlier element had, and the rest
    // is kept.
    const wanted = before ? { ...before.getPropsForWrite?.(), ...properties } : properties;
    const element = new equationClasses[Class](ctrPrp ? { ...wanted, ctrPrp } : wanted);
    // Arguments are matched by index, so where the new element has fewer of them, as a matrix that
    // lost a row, the surplus is skipped.
    for (const [index, argument] of before?.Content.entries() ?? []) element.Content[index]?.takeLook?.(argument);
    // Without review information the type is passed on only if an earlier element was found.
    const { reviewType, reviewInfo } = data?.reviewData ?? {};
    // What is built of text that was there is new all the same.
    if (reviewType !== undefined && (reviewInfo || before)) element.SetReviewTypeWithInfo?.(reviewType, reviewInfo);
    // The element now parts the text, so what comes next can't run on in an upright run before it.
    this.isUpright = false;
    return target.Add_Element(element);
  }

  private SelectObject(node: MathNode, target: MathArgument): void {
    switch (node.type) {
      case Struc.char:
      case Struc.other:
        this.text(node, target);
        break;
      case Struc.minus:
        // The sign becomes a text of its own in front of the value; there is no element for a
        // minus.
        this.text({ type: Struc.char, value: '-', ...given({ style: node.style }) }, target);
        this.build(node.value, target);
        break;
      case Struc.frac: {
        const fraction = this.add(target, 'Fraction', { type: node.fracType }, node.style);
        this.build(node.up, fraction.Content[0]!);
        this.build(node.down, fraction.Content[1]!);
        break;
      }
      case Struc.bracket_block:
        this.bracket(node, target);
        break;
      case Struc.nary:
        this.nary(node, target);
        break;
      case Struc.accent: {
        // The mark is a bare string or a text node. Its first character becomes the code: the
        // circumflex U+0302 gives 770.
        const mark = typeof node.value === 'string' ? node.value : node.value.value!;
        const accent = this.add(target, 'Accent', { chr: mark.charCodeAt(0) }, node.style);
        this.build(node.base, accent.getBase!());
        break;
      }
      case Struc.sub_sub:
        this.scripts(node, target);
        break;
      case Struc.pre_script: {
        const scripts = this.add(target, 'DegreeSubSup', { type: codes.DEGREE_PreSubSup }, node.style);
        this.build(node.value, scripts.getBase!());
        this.build(node.down, scripts.getLowerIterator!());
        this.build(node.up, scripts.getUpperIterator!());
        break;
      }
      case Struc.group_character:
        this.groupCharacter(node, target);
        break;
      case Struc.horizontal: {
        // The arrow stands on the baseline, whatever side its text is on.
        const pos = node.VJUSTType === LIMIT_LOW ? codes.LOCATION_TOP : codes.LOCATION_BOT;
        // `pos` is passed as `vertJc` too, which is what `groupCharacter` does for arrows.
        const { value } = node.hBrack as TextNode;
        const properties = groupProperties(value, pos, pos, node.style);
        this.build(node.value, this.add(target, 'GroupCharacter', properties, node.style).getBase!());
        break;
      }
      case Struc.limit: {
        const limit = this.add(target, 'Limit', { type: node.isBelow }, node.style);
        this.build(node.base, limit.getFName!());
        this.build(node.value, limit.getIterator!());
        break;
      }
      case Struc.func: {
        const func = this.add(target, 'MathFunc', {}, node.style);
        this.name(node.value, func.getFName!());
        this.build(node.third, func.getArgument!());
        break;
      }
      case Struc.func_lim:
        this.limitFunction(node, target);
        break;
      case Struc.radical: {
        const isSquare = node.index === undefined;
        const radical = this.add(target, 'Radical', { degHide: isSquare }, node.style);
        this.build(node.index, radical.Content[0]!);
        this.build(node.value, radical.Content[1]!);
        break;
      }
      case Struc.box:
        this.build(node.value, this.add(target, 'Box', {}, node.style).getBase!());
        break;
      case Struc.rect:
        this.build(node.value, this.add(target, 'BorderBox', {}, node.style).getBase!());
        break;
      case Struc.phantom:
        this.phantom(node, target);
        break;
      case Struc.matrix:
      case Struc.array:
        this.matrix(node, target);
        break;
    }
  }

  /** A function's name is upright, also where it carries scripts. */
  private name(content: Content, target: MathArgument): void {
    // Only a plain text or the base of scripts is treated as a name. Anything else, such as a
    // limit, is built like other content and has to bring its own formatting.
    if (isNode(content) && content.type === Struc.char) this.text(content, target, true);
    else if (isNode(content) && content.type === Struc.sub_sub) this.scripts(content, target, true);
    else this.build(content, target);
  }

  private scripts({ value, up, down, style }: ScriptNode, target: MathArgument, isName = false): void {
    const base = (argument: MathArgument): void => (isName ? this.name(value, argument) : this.build(value, argument));
    if (up !== undefined && down !== undefined) {
      const scripts = this.add(target, 'DegreeSubSup', { type: codes.DEGREE_SubSup }, style);
      base(scripts.getBase!());
      this.build(down, scripts.getLowerIterator!());
      this.build(up, scripts.getUpperIterator!());
      return;
    }
    // At most one script is left here. With neither, the element is a subscript whose place stays
    // empty.
    const type = up === undefined ? codes.DEGREE_SUBSCRIPT : codes.DEGREE_SUPERSCRIPT;
    const degree = this.add(target, 'Degree', { type }, style);
    base(degree.getBase!());
    this.build(up ?? down, degree.getIterator!());
  }

  private bracket({ left, right, value, counter, separator, style }: BracketNode, target: MathArgument): void {
    // Brackets that are never seen only hold their content together.
    if (left === '〖' && right === '〗' && counter === 1) {
      this.build(value, target);
      return;
    }
    // For these separators `sepChr` is left out, so the delimiter's own default applies.
    const isLine = separator === undefined || separator === 'ⓜ' || separator === '│';
    const properties = {
      column: counter,
      begChr: GetBracketCode(left, counter),
      endChr: GetBracketCode(right, counter),
      ...(isLine ? {} : { sepChr: separator.charCodeAt(0) }),
    };
    const delimiter = this.add(target, 'Delimiter', properties, style?.startStyle);
    // Only with several sections is the value a list of sections. With one it may be an array as
    // well, the parts of that single section, so it is wrapped; otherwise 'a' and a fraction
    // behind it would be spread over two sections.
    const sections = counter > 1 ? (value as Content[]) : [value];
    for (const [i, section] of sections.entries()) this.build(section, delimiter.Content[i]!);
  }

  private nary({ value, up, down, third, isLimits, style }: NaryNode, target: MathArgument): void {
    const properties = {
      chr: value.charCodeAt(0),
      supHide: up === undefined,
      subHide: down === undefined,
      ...(isLimits ? { limLoc: NARY_UndOvr } : {}),
    };
    const nary = this.add(target, 'Nary', properties, style);
    this.build(down, nary.getSubMathContent!());
    this.build(up, nary.getSupMathContent!());
    this.build(third, nary.getBase!());
  }

  /** Puts limits around what `build` adds, the lower one inside. */
  private limits(
    { up, down }: { up?: Content; down?: Content },
    target: MathArgument,
    style: Styles | undefined,
    build: (target: MathArgument) => void,
  ): void {
    // Each limit that is added becomes the place for the next one. With both given, the upper
    // limit is added to the target, the lower one into its base, and the content itself into the
    // base of the lower one. With none, the content goes straight into the target.
    let inner = target;
    for (const [part, type] of [[up, LIMIT_UP] as const, [down, LIMIT_LOW] as const]) {
      if (part === undefined) continue;
      const limit = this.add(inner, 'Limit', { type }, style);
      this.build(part, limit.getIterator!());
      inner = limit.getFName!();
    }
    build(inner);
  }

  private limitFunction(node: FunctionLimitNode, target: MathArgument): void {
    const func = this.add(target, 'MathFunc', {}, node.style);
    // The limits stand inside the function's name, so the argument behind them belongs to the
    // function and not to the limit.
    this.limits(node, func.getFName!(), node.style, (name) => this.text(node.value, name, true));
    this.build(node.third, func.getArgument!());
  }

  private groupCharacter(node: GroupCharacterNode, target: MathArgument): void {
    const { hBrack, isBelow, style } = node;
    const sign = hBrack.data!;
    const pos = isBelow === VJUST_TOP ? codes.LOCATION_TOP : codes.LOCATION_BOT;
    const isArrow = MathLiterals.horizontal.SearchU(sign);
    this.limits(node, target, style, (inner) => {
      const vertJc = isArrow ? pos : codes.VJUST_BOT - pos;
      // These two signs are bars, an element of their own that needs only its side; any other sign
      // is a group character.
      const element = '¯▁'.includes(sign)
        ? this.add(inner, 'Bar', { pos }, style)
        : this.add(inner, 'GroupCharacter', groupProperties(sign, pos, vertJc, style), style);
      this.build(node.value, element.getBase!());
    });
  }

  private phantom({ sign, value, style }: PhantomNode, target: MathArgument): void {
    const source = firstStyle(style)?.metaData.written?.element?.Pr as PhantomLook | undefined;
    // The earlier element can be of any kind, so `zeroWid` tells first whether its properties are
    // those of a phantom. If its sign is still the same, nothing is set and `add` keeps its exact
    // look, of which the sign may show only a part.
    const isSame = source !== undefined && 'zeroWid' in source && signOfPhantom(source) === sign;
    this.build(value, this.add(target, 'Phantom', isSame ? {} : lookOfPhantom(sign), style).getBase!());
  }

  private matrix(node: MatrixNode, target: MathArgument): void {
    const { head } = node.style;
    // A row that is no list of cells counts as empty but still takes its place, so the number of
    // rows stays right.
    const rows = node.value.map((row) => (Array.isArray(row) ? row : []));
    if (node.type === Struc.array) {
      const array = this.add(target, 'EqArray', { row: rows.length }, head);
      for (const [i, cells] of rows.entries()) this.arrayRow(cells, array.getElement!(i));
      return;
    }
    const brackets = node.strMatrixType ?? '';
    const isCases = brackets === '{';
    let inner = target;
    if (brackets) {
      // The first and the last character are the two sides, so a single character serves for both;
      // '{' is the exception and stays open on the right.
      const begChr = GetBracketCode(brackets[0]);
      const endChr = isCases ? -1 : GetBracketCode(brackets.at(-1));
      inner = this.add(target, 'Delimiter', { column: 1, begChr, endChr }, head).Content[0]!;
    }
    // The longest row sets the width: rows of 2 and 1 cells give 2 columns, and the missing cell
    // stays empty. At least one column is kept even if no row has a cell.
    const count = Math.max(1, ...rows.map((cells) => cells.length));
    const mcs = [{ count, mcJc: isCases ? codes.MCJC_LEFT : codes.MCJC_CENTER }];
    const columns = columnsOf(firstStyle(head)?.metaData.written?.element);
    // With an unchanged number of columns `mcs` is left out, so that an earlier alignment of the
    // columns survives in `add`.
    const properties = columns === count ? { row: rows.length } : { row: rows.length, mcs };
    const matrix = this.add(inner, 'Matrix', properties, head);
    for (const [i, cells] of rows.entries()) {
      for (const [k, cell] of cells.entries()) this.build(cell, matrix.getContentElement!(i, k));
    }
  }

  /** The rows of an array of equations are aligned where ampersands stand. */
  private arrayRow(cells: readonly Content[], row: MathArgument): void {
    // Three cells become one row 'a&b&c': the ampersands are text of the row, not borders between
    // arguments.
    for (const [i, cell] of cells.entries()) {
      if (i > 0) this.text({ type: Struc.char, value: '&' }, row);
      this.build(cell, row);
    }
  }
}

/** Builds a syntax tree, or a plain text, into an argument at its cursor. */
export function ConvertTokens(tokens: EquationTree | Content, target: MathArgument): void {
  // Only a run has to be split; at any other content there is nothing to put back. With 'abcd' and
  // the cursor at 2, 'ab' stays in the target and 'cd' is held here.
  const behind = isMathRun(target.Content[target.CurPos]) ? target.SplitContentByPos(target.CurPos, true) : [];
  // The part before the cursor is now the last content, and the equation has to follow it.
  if (behind.length) target.CurPos = target.Content.length - 1;
  // Strings are handled first also because `in` throws on a string.
  if (typeof tokens === 'string') target.Add_Text(tokens, target.Paragraph);
  else new TreeBuilder(target.Paragraph).build('body' in tokens ? tokens.body : tokens, target);
  if (!behind.length) return;
  // The cursor goes to the end while the equation is still last, before the held part is joined on
  // behind it.
  target.MoveCursorToEndPos();
  target.ConcatToContent(target.Content.length, behind);
}

/** Reads a text as an equation and builds it into an argument at its cursor. */
export function GetConvertContent(inputKind: number, text: string | MathTextAndStyles, target: MathArgument): void {
  // Every call gets a new parser, because a parser keeps its position and flags in its fields. Any
  // kind other than LaTeX is read as Unicode.
  const parser = inputKind === latexInput ? new CLaTeXParser() : new CUnicodeParser();
  ConvertTokens(parser.Parse(text), target);
}
