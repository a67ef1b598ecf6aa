/*
 * Reads MathML nodes into items of the equation model, with `readMathMLNode` choosing the method
 * by element name and unknown names being read as rows. `readToken` makes runs and notes on the
 * metadata of each `mo` which sign it is. `readRow` uses these notes to pair brackets by means of
 * a stack, and hands each finished stretch to `joined`, which moves items into the arguments of
 * functions and n-ary operators. The metadata entries "operator", "row" and "operand" are thus a
 * contract between these steps, and must be set before `joined` runs.
 */
import {
  MATH_MATRIX,
  NO_BAR_FRACTION,
  SKEWED_FRACTION,
  STY_BI,
  STY_BOLD,
  STY_ITALIC,
  STY_PLAIN,
  VJUST_BOT,
  VJUST_TOP,
} from '../../../../common/base/codes/equations.ts';
import { methodsOf } from '../../../../common/base/methods.ts';
import type { StaxParser } from '../../../../common/xml/StaxParser.ts';
import { MathLiterals } from '../literals/MathLiterals.ts';
import { fontIndexes, getMathFontChars } from '../literals/mathFonts.ts';
import { equationClasses, type MathArgument, type MathItem } from '../model.ts';
import { deepestElement } from './depth.ts';
import type { MathMLReader } from './MathML.ts';

const { lBrackets, rBrackets, lrBrackets, operator, horizontal } = MathLiterals;

/** Variants that are styles of a run, and those whose letters have codes of their own. */
const styles: Readonly<Record<string, number | undefined>> = {
  normal: STY_PLAIN,
  bold: STY_BOLD,
  italic: STY_ITALIC,
  'bold-italic': STY_BI,
};
/**
 * The commands are keys into `fontIndexes`; the index found there picks the letter's form in the
 * table of math font characters.
 */
const fontCommands: Readonly<Record<string, string | undefined>> = {
  'double-struck': '\\mathbb',
  script: '\\mathcal',
  'bold-script': '\\mathbfcal',
  fraktur: '\\mathfrak',
  'bold-fraktur': '\\mathbffrak',
  'sans-serif': '\\mathsf',
  'bold-sans-serif': '\\mathsfbf',
  'sans-serif-italic': '\\mathsfit',
  'sans-serif-bold-italic': '\\mathsfbfit',
  monospace: '\\mathtt',
};

/**
 * Only between these pairs can a line be taken back as an ordinary sign when the closing bracket
 * comes.
 */
const bracketPairs = ['()', '[]', '{}', '⟨⟩'];
const applyFunction = '\u2061';

/** A bracket that was opened in a row, with what stands before it. */
interface OpenFence {
  /**
   * Kept whole, so that a bracket which never finds its partner can go back into the row.
   */
  readonly sign: MathItem;
  readonly text: string;
  readonly before: MathItem[];
}

/** Reads rows and single nodes. */
export const mathMLNodes = methodsOf<MathMLReader>()({
  /** The text of a run that is one sign. */
  signOf(item: MathItem | undefined): string {
    return item ? (this.metadataOf(item)['operator'] ?? '') : '';
  },

  /**
   * The items of all children. Brackets that match become delimiters, a function takes its argument, and an operator with
   * limits what stands behind it.
   */
  readRow(reader: StaxParser): MathItem[] {
    const depth = reader.GetDepth();
    const fences: OpenFence[] = [];
    let items: MathItem[] = [];
    for (let at = 0; reader.ReadNextSiblingNode(depth); at++) {
      // Written as text so that the first child gives "0", which is truthy, unlike the number 0.
      // An empty text means that the item did not come from an `mrow`.
      const row = reader.GetNameNoNS() === 'mrow' ? `${at}` : '';
      for (const item of this.readMathMLNode(reader)) {
        this.metadataOf(item)['row'] = row;
        const sign = this.signOf(item);
        const isStretchy = this.metadataOf(item)['stretchy'] !== 'false';
        const isLine = sign !== '' && lrBrackets.SearchU(sign);
        // A line closes only if the innermost open fence is the same line and something stands
        // between them. In "||y||" the second line follows directly on the first, so it opens a
        // fence of its own, and the two behind y close them from the inside out.
        const closes = isLine ? fences.at(-1)?.text === sign && items.length > 0 : rBrackets.SearchU(sign);
        if (isStretchy && closes && fences.length) {
          // "(A|B)": the line is none of the two brackets.
          const opening = fences.findLastIndex(({ text }) => !lrBrackets.SearchU(text));
          // For "(A|B)" the stack holds "(" and "|" when ")" arrives. The pair "()" is known, so
          // the line is popped and the items become A, |, B before "(" itself is closed. Without
          // an opening bracket the index is -1, and the blank makes the lookup fail.
          const isLineBetween = !isLine && bracketPairs.includes((fences[opening]?.text ?? ' ') + sign);
          while (isLineBetween && fences.length > opening + 1) {
            const line = fences.pop()!;
            items = [...line.before, line.sign, ...items];
          }
          const { before, text } = fences.pop()!;
          const delimiter = this.proceedMathMLImplicitDelimiter(this.joined(items), text, sign);
          items = before;
          items.push(...delimiter);
        } else if (isStretchy && (isLine || lBrackets.SearchU(sign))) {
          fences.push({ sign: item, text: sign, before: items });
          // A new list is needed, as the fence now owns the old one.
          items = [];
        } else {
          items.push(item);
        }
      }
    }
    // Fences that were never closed are undone from the innermost outwards, each sign going back
    // in front of its items. A matrix alone behind the bracket is instead wrapped in a delimiter
    // with no closing side.
    while (fences.length) {
      const { before, sign, text } = fences.pop()!;
      // The cases of a function have a brace on one side.
      const isTable = items.length === 1 && items[0]!.kind === MATH_MATRIX;
      for (const item of isTable ? this.proceedMathMLImplicitDelimiter(items, text) : [sign, ...items])
        before.push(item);
      items = before;
    }
    return this.joined(items);
  },

  /** Puts arguments where they belong: behind a function's name and behind an operator with limits. */
  joined(items: readonly MathItem[]): MathItem[] {
    const result: MathItem[] = [];
    let operand: MathArgument | undefined;
    /** A function takes one item, an operator everything up to the next sign. What stands in a row goes together. */
    let isOfFunction = false;
    let isFull = false;
    let takenRow = '';
    /** Brackets in the argument of a function that are still open: "ln(x)". */
    let open = 0;
    const depthOf = (text: string): number => (lBrackets.SearchU(text) ? 1 : rBrackets.SearchU(text) ? -1 : 0);
    for (const [i, item] of items.entries()) {
      const sign = this.signOf(item);
      const row = this.metadataOf(item)['row'] ?? '';
      // Items go on into the argument while a bracket in it is open or while they come from the
      // same `mrow` as its first item. This comes before the test of `isFull`, which would
      // otherwise cut such a group after one item.
      if (operand && (open > 0 || (row && row === takenRow))) {
        operand.ConcatToContent(operand.Content.length, [item]);
        if (open > 0) open += depthOf(sign);
        continue;
      }
      if (isFull) operand = undefined;
      isFull = false;
      takenRow = '';
      if (sign === applyFunction) {
        // The sign itself is never shown. It is dropped without effect inside an argument that is
        // being filled, at the start, or at the end of the items.
        if (operand || !result.length || i + 1 === items.length) continue;
        const func = new equationClasses.MathFunc({});
        // The name was already placed as an ordinary item, so it is taken back out of the result.
        func.getFName!().ConcatToContent(0, [result.pop()!]);
        result.push(func);
        operand = func.getArgument!();
        isOfFunction = true;
        continue;
      }
      // A sign directly in the row ends the argument: in "∑ x + 1" the operator gets x, while "+"
      // and 1 follow it. Signs out of an `mrow` stay with their group.
      if (!row && (operator.SearchU(sign) || horizontal.SearchU(sign))) operand = undefined;
      if (operand) {
        operand.ConcatToContent(operand.Content.length, [item]);
        takenRow = row;
        isFull = isOfFunction;
        const isClosed = items.slice(i + 1).some((next) => depthOf(this.signOf(next)) < 0);
        // For "ln(x)" the "(" sets the count to 1, x leaves it and ")" brings it to 0, so the
        // three items go together. Without a closing bracket later on, nothing is counted, or the
        // open one would swallow the rest.
        if (isOfFunction && isClosed) open = Math.max(0, depthOf(sign));
      } else result.push(item);
      isOfFunction = false;
      if (this.metadataOf(item)['operand'] === 'missing' && 'getBase' in item) {
        // The operator may itself have gone into an argument just now. Switching to its base makes
        // "∑∑x" nest: the second sign lies in the first, and x in the second.
        operand = item.getBase?.();
        isFull = false;
      }
    }
    return result;
  },

  /** The items that an element makes. */
  readMathMLNode(reader: StaxParser): MathItem[] {
    const name = reader.GetNameNoNS();
    // Nested elements are read through this method again, so the check bounds the recursion.
    if (reader.GetDepth() > deepestElement) return this.textItems(reader);
    switch (name) {
      case 'mi':
      case 'mn':
      case 'mo':
      case 'mtext':
      case 'ms':
        return this.readToken(reader, name);
      case 'mspace':
        return [this.runOf(' ')];
      case 'mfrac':
        return [this.handleFraction(reader)];
      case 'msqrt':
        return [this.handleRadical(reader, false)];
      case 'mroot':
        return [this.handleRadical(reader, true)];
      case 'mfenced':
        return [this.handleDelimiter(reader)];
      case 'mphantom':
        return [this.handlePhantom(reader)];
      case 'menclose':
        return [this.handleEnclosed(reader)];
      case 'msub':
      case 'msup':
        return this.handleDegree(reader, name === 'msub');
      case 'msubsup':
        return this.handleSubSup(reader);
      case 'mmultiscripts':
        return this.handleMultiScripts(reader);
      case 'mover':
        return this.handleAccent(reader, VJUST_BOT);
      case 'munder':
        return this.handleAccent(reader, VJUST_TOP);
      case 'munderover':
        return this.handleUnderOver(reader);
      case 'mtable':
        return this.handleTable(reader);
      case 'semantics':
      case 'maction':
        return this.readFirst(reader);
      case 'annotation':
      case 'annotation-xml':
      case 'none':
      case 'mprescripts':
        return [];
      // `mrow`, `mstyle` and unknown names alike: their children are read, so no content is lost
      // with the wrapper.
      default:
        return this.readRow(reader);
    }
  },

  textItems(reader: StaxParser): MathItem[] {
    const text = this.textOfToken(reader);
    return text ? [this.runOf(text)] : [];
  },

  /** The first child alone: the others say the same in other words. */
  readFirst(reader: StaxParser): MathItem[] {
    const depth = reader.GetDepth();
    const items = reader.ReadNextSiblingNode(depth) ? this.readMathMLNode(reader) : [];
    // The body is empty on purpose: the loop takes the reader past the remaining children.
    while (reader.ReadNextSiblingNode(depth));
    return items;
  },

  readToken(reader: StaxParser, name: string): MathItem[] {
    const attributes = this.GetAttributes(reader);
    const text = this.textOfToken(reader);
    if (text === '') return [];
    // Several letters in one `mi` are a name and stand upright, as in "sin". A single "x" gets no
    // variant, and "x1" is no word because of its digit.
    const isWord = name === 'mtext' || name === 'ms' || (name === 'mi' && /^\p{L}{2,}$/u.test(text));
    const variant = attributes['mathvariant'] ?? (isWord ? 'normal' : '');
    const font = fontIndexes.get(fontCommands[variant] ?? '') ?? -1;
    // A symbol without a form in that font stays as it is.
    const styled = font < 0 ? text : [...text].map((symbol) => getMathFontChars()[symbol]?.[font] ?? symbol).join('');
    const item = this.runOf(styled, styles[variant]);
    const items: MathItem[] = [];
    // The call gets the run and the still empty list; what it puts there is what this method
    // returns.
    this.proceedMathMLDefaultAttributes(attributes, items, item);
    if (name !== 'mo') return items;
    const data = this.metadataOf(item);
    // The text as written, before any change of font, since the bracket and operator lists are
    // searched with it.
    data['operator'] = text;
    if (attributes['movablelimits']) data['movablelimits'] = attributes['movablelimits'];
    if (attributes['id']) this.mathMLData['mo-id'].set(attributes['id'], item);
    if (attributes['linebreak'] === 'newline') {
      const indenttarget = attributes['indenttarget'];
      // Nothing is broken yet: the run is only noted, together with a target that may be
      // undefined.
      this.mathMLData['mo-linebreak-todo'].set(item, { element: item, indenttarget });
    }
    return items;
  },

  handleFraction(reader: StaxParser): MathItem {
    const { linethickness = '', bevelled } = this.GetAttributes(reader);
    // "0pt" parses to 0 and drops the bar, even if the fraction is bevelled too. An absent value
    // or a word such as "thin" gives NaN and keeps it.
    const isBare = Number.parseFloat(linethickness) === 0;
    const type = isBare ? NO_BAR_FRACTION : bevelled === 'true' ? SKEWED_FRACTION : undefined;
    const fraction = new equationClasses.Fraction(type === undefined ? {} : { type });
    const [up, down] = this.readChildren(reader);
    this.fill(fraction.Content[0], up);
    this.fill(fraction.Content[1], down);
    return fraction;
  },

  /** Moves what was read into an argument. */
  fill(target: MathArgument | undefined, source: MathArgument | undefined): void {
    // Appends behind what the target holds, which lets `handleRadical` fill one base from several
    // children. The list is new but the items are the same objects, so a source should not be used
    // again afterwards.
    if (target && source) target.ConcatToContent(target.Content.length, [...source.Content]);
  },
});
