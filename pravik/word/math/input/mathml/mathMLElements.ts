/*
 * Turns the scripts, limits, accents, roots, enclosures and fences of MathML into elements of the
 * equation model. Methods that take the parser read the children of the current element into
 * arguments; the others work on arguments that are already read, so they can pass them on to one
 * another. A base that is an n-ary sign takes its scripts as the limits of one operator. Otherwise
 * an accent falls back to a group character and that to a plain limit, whenever the script is not
 * a sign that the narrower element can hold. Absent children are tolerated, because `fill` skips
 * them and `textOf` gives an empty text.
 */
import * as codes from '../../../../common/base/codes/equations.ts';
import { NARY_SubSup, NARY_UndOvr } from '../../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../../common/base/methods.ts';
import type { StaxParser } from '../../../../common/xml/StaxParser.ts';
import { MathLiterals } from '../literals/MathLiterals.ts';
import { equationClasses, type MathArgument, type MathElement, type MathItem } from '../model.ts';
import type { MathMLReader } from './MathML.ts';

const { nary, accent, hbrack } = MathLiterals;
const { VJUST_TOP, VJUST_BOT, LIMIT_LOW, LIMIT_UP } = codes;

/** Marks that markup writes by signs of their own width. */
const marks: Readonly<Record<string, string>> = Object.fromEntries([
  ...[...'^ˆ'].map((sign) => [sign, '\u0302']),
  ...[...'~˜'].map((sign) => [sign, '\u0303']),
  ...[...'´`˙¨ˇ˘→'].map((sign, i) => [sign, '\u0301\u0300\u0307\u0308\u030c\u0306\u20d7'[i]!]),
  ...[...'ˊˋ˚←ˉ\u0304'].map((sign, i) => [sign, '\u0301\u0300\u030a\u20d6\u0305\u0305'[i]!]),
]);

/** Lines that markup writes by signs which are no brackets. */
const lines: Readonly<Record<string, string | undefined>> = { '‾': '¯', _: '▁' };

const textOf = (content: MathArgument | undefined): string =>
  content ? content.GetTextOfElement(false).GetText().trim() : '';

/**
 * Takes the first UTF-16 unit alone. An absent or empty text gives -1, which is how a delimiter is
 * told that a bracket is missing on one side.
 */
const codeOf = (text: string | undefined): number => (text ? text.charCodeAt(0) : -1);

/**
 * One n-ary symbol anywhere in the text is enough here, while `degreeOf` and `subSupOf` look up
 * the whole text of the base and make ordinary scripts if that fails. Spreading the text keeps
 * surrogate pairs together.
 */
const isNaryText = (text: string): boolean => [...text].some((symbol) => nary.SearchU(symbol));

/** Scripts, limits, marks, roots and brackets. */
export const mathMLElements = methodsOf<MathMLReader>()({
  /** Brackets that stand in the text around other items. */
  proceedMathMLImplicitDelimiter(items: readonly MathItem[], opening?: string, closing?: string): MathItem[] {
    const properties = { begChr: codeOf(opening), endChr: codeOf(closing), sepChr: codeOf(',') };
    return [this.delimiterOf(properties, [this.contentOf(items)])];
  },

  delimiterOf(properties: object, sections: readonly MathArgument[]): MathElement {
    // A fence without children still gets one column, so its brackets have a place to stand
    // around. The loop below expects one argument in `Content` for each column.
    const column = Math.max(1, sections.length);
    const shp = codes.DELIMITER_SHAPE_MATCH;
    const delimiter = new equationClasses.Delimiter({ ...properties, column, shp });
    for (const [i, section] of sections.entries()) this.fill(delimiter.Content[i], section);
    return delimiter;
  },

  /** The fence element: each child is a section. */
  handleDelimiter(reader: StaxParser): MathElement {
    const { open, close, separators } = this.GetAttributes(reader);
    // An absent or empty attribute means the default bracket, but one of blanks alone is trimmed
    // to nothing and becomes -1, a side without a bracket. Of several separators the first counts:
    // ";," gives ";".
    const begChr = codeOf((open || '(').trim());
    const endChr = codeOf((close || ')').trim());
    const sepChr = codeOf((separators || ',').trim()[0]);
    return this.delimiterOf({ begChr, endChr, sepChr }, this.readChildren(reader));
  },

  handleRadical(reader: StaxParser, isRoot: boolean): MathElement {
    const children = isRoot ? this.readChildren(reader) : [this.readMathMLContentOnLevel(reader)];
    // Markup names the base first and the degree second, whereas `Content` holds the degree first,
    // hence the crossed order below. A root with some other number of children puts them one after
    // another into the base and leaves the degree empty.
    const isWithDegree = isRoot && children.length === 2;
    const radical = new equationClasses.Radical({ degHide: !isRoot });
    const [degree, base] = radical.Content;
    if (isWithDegree) this.fill(degree, children[1]);
    for (const child of isWithDegree ? children.slice(0, 1) : children) this.fill(base, child);
    return radical;
  },

  /** A frame, or the root or bar that the notation asks for. */
  handleEnclosed(reader: StaxParser): MathElement {
    const { notation = '' } = this.GetAttributes(reader);
    if (notation === 'radical') return this.handleRadical(reader, false);
    // The whole attribute is the key, so a list such as "top bottom" finds nothing and becomes a
    // frame. The test is against undefined because a location code of 0 would be a valid result.
    const bar = { top: codes.LOCATION_TOP, bottom: codes.LOCATION_BOT }[notation];
    if (bar === undefined) return this.handleBorderBox(reader);
    const element = new equationClasses.Bar({ pos: bar });
    this.fill(element.getBase!(), this.readMathMLContentOnLevel(reader));
    return element;
  },

  handlePhantom(reader: StaxParser): MathElement {
    const phantom = new equationClasses.Phantom({ show: false });
    this.fill(phantom.getBase!(), this.readMathMLContentOnLevel(reader));
    return phantom;
  },

  handleBorderBox(reader: StaxParser): MathElement {
    const box = new equationClasses.BorderBox({});
    this.fill(box.getBase!(), this.readMathMLContentOnLevel(reader));
    return box;
  },

  /** A script over or under its base: a mark, a bracket or a limit. The type says where the base's middle lies. */
  handleAccent(reader: StaxParser, type: number): MathItem[] {
    const children = this.readChildren(reader);
    const [base, script] = children;
    // Limits on an n-ary sign must not become an accent. VJUST_TOP means that the base is on top,
    // so the script is a lower one and `degreeOf` is told that it is a subscript.
    if (isNaryText(textOf(base))) {
      if (children.length > 2) return this.subSupOf(children);
      return this.degreeOf(children, type === VJUST_TOP);
    }
    const text = textOf(script);
    const isOver = type === VJUST_BOT;
    // A sign that is already an accent is used as it is; the table of marks is asked only for
    // scripts over the base. So "^" over x becomes U+0302 and makes an accent, while "^" that the
    // accent list lacks goes on to `handleGroupChr` when it stands under x. A missing script gives
    // an accent without `chr`, which leaves the sign to the model.
    const mark = accent.SearchU(text) ? text : isOver ? marks[text] : undefined;
    if (script && (mark?.length !== 1 || !accent.SearchU(mark))) {
      // The constants change sides here: `type` says where the base lies, but the group character
      // wants the place of the sign. A script over its base comes in as VJUST_BOT and is passed on
      // as VJUST_TOP.
      return [this.handleGroupChr(isOver ? VJUST_TOP : VJUST_BOT, children)];
    }
    const element = new equationClasses.Accent(mark ? { chr: codeOf(mark) } : {});
    this.fill(element.getBase!(), base);
    return [element];
  },

  handleGroupChr(type: number, children: readonly MathArgument[]): MathElement {
    const [base, script] = children;
    const written = textOf(script);
    const text = lines[written] ?? written;
    // Just a single sign from the bracket list can be a group character. With "lim" over "x→0" the
    // script has three characters, so the pair becomes a lower limit.
    if (script && (text.length !== 1 || !hbrack.SearchU(text))) {
      return this.handleLimit(type === VJUST_TOP ? LIMIT_UP : LIMIT_LOW, children);
    }
    const properties = { pos: type, ...(type === VJUST_TOP ? { vertJc: VJUST_BOT } : {}), chr: codeOf(text) };
    const group = new equationClasses.GroupCharacter(properties);
    this.fill(group.getBase!(), base);
    return group;
  },

  handleLimit(type: number, children: readonly MathArgument[]): MathElement {
    const limit = new equationClasses.Limit({ type });
    this.fill(limit.getFName!(), children[0]);
    this.fill(limit.getIterator!(), children[1]);
    return limit;
  },

  handleUnderOver(reader: StaxParser): MathItem[] {
    const children = this.readChildren(reader);
    const [base, under, over] = children;
    // Checked before the base is wrapped below, since an n-ary sign needs both scripts as its own
    // limits.
    if (isNaryText(textOf(base))) return this.subSupOf(children);
    if (!base) return [];
    if (!under || !over) return [this.handleGroupChr(VJUST_BOT, children)];
    // The lower script is applied first and the result is wrapped as the base of the upper one.
    // Each side therefore chooses by itself between group character and limit: a brace below and a
    // word above give a limit around a group character.
    const inner = this.contentOf([this.handleGroupChr(VJUST_BOT, [base, under])]);
    return [this.handleGroupChr(VJUST_TOP, [inner, over])];
  },

  handleDegree(reader: StaxParser, isSub: boolean): MathItem[] {
    return this.degreeOf(this.readChildren(reader), isSub);
  },

  /** One script of a base. */
  degreeOf(children: readonly MathArgument[], isSub: boolean): MathItem[] {
    const [base, script] = children;
    if (!base) return [];
    // The flags hide the limit that isn't there: a subscript alone hides the upper place, a
    // superscript alone the lower one.
    if (nary.SearchU(textOf(base))) return [this.handleNaryFromSubSup(children, isSub, !isSub)];
    const degree = new equationClasses.Degree({ type: isSub ? codes.DEGREE_SUBSCRIPT : codes.DEGREE_SUPERSCRIPT });
    this.fill(degree.getBase!(), base);
    this.fill(degree.getIterator!(), script);
    return [degree];
  },

  handleSubSup(reader: StaxParser): MathItem[] {
    return this.subSupOf(this.readChildren(reader));
  },

  /** Both scripts of a base, the lower one first. */
  subSupOf(children: readonly MathArgument[], type: number = codes.DEGREE_SubSup): MathItem[] {
    const [base, lower, upper] = children;
    if (!base) return [];
    // An n-ary base wins over `type`, which matters only for the ordinary scripts below.
    if (nary.SearchU(textOf(base))) return [this.handleNaryFromSubSup(children, false, false)];
    const scripts = new equationClasses.DegreeSubSup({ type });
    this.fill(scripts.getBase!(), base);
    this.fill(scripts.getLowerIterator!(), lower);
    this.fill(scripts.getUpperIterator!(), upper);
    return [scripts];
  },

  /** An operator with limits. What it runs over follows it in the row. */
  handleNaryFromSubSup(children: readonly MathArgument[], isSubOnly: boolean, isSupOnly: boolean): MathElement {
    const [base, first, second] = children;
    // Without this mark on the base the limits go under and over the sign. Callers have made sure
    // that there is a base.
    const isMovable = this.metadataOf(base!)['movablelimits'] === 'true';
    const limLoc = isMovable ? NARY_SubSup : NARY_UndOvr;
    const properties = { chr: codeOf(textOf(base)), limLoc, supHide: isSubOnly, subHide: isSupOnly };
    const element = new equationClasses.Nary(properties);
    // A lone superscript arrives as `first`, since it is the second child of its element. For "∑"
    // with just an upper n, the lower place gets nothing, n goes to the upper one and `subHide` is
    // true.
    this.fill(element.getSubMathContent!(), isSupOnly ? undefined : first);
    this.fill(element.getSupMathContent!(), isSupOnly ? first : second);
    // Tells `joined` that the base is still empty, so that the items which follow in the row are
    // moved into it.
    this.metadataOf(element)['operand'] = 'missing';
    return element;
  },

  /** Scripts on both sides of a base: those before it stand behind a mark of their own. */
  handleMultiScripts(reader: StaxParser): MathItem[] {
    const depth = reader.GetDepth();
    const after: MathArgument[] = [];
    const before: MathArgument[] = [];
    // The base and the scripts behind it go to `after`; from the `mprescripts` mark on, reading
    // goes to `before`. With X, a, b, the mark, c, d the result is X with lower a and upper b,
    // wrapped by an element with c and d in front. One pair is used on each side, though further
    // scripts are read as well.
    let list = after;
    while (reader.ReadNextSiblingNode(depth)) {
      if (reader.GetNameNoNS() === 'mprescripts') list = before;
      else list.push(this.readMathMLContent(reader));
    }
    const [base, lower, upper] = after;
    if (!base) return [];
    const items = lower ? this.subSupOf([base, lower, ...(upper ? [upper] : [])]) : [...base.Content];
    if (!before.length) return items;
    return this.subSupOf([this.contentOf(items), ...before.slice(0, 2)], codes.DEGREE_PreSubSup);
  },
});
