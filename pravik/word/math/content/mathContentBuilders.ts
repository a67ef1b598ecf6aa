/*
 * Adds runs and elements to an argument from given text, and turns the argument back into text.
 * Characters go through fillRun into the last run or into a new one from styledRun. The element
 * builders append an element first and then call the same text and element methods on its
 * arguments, so nested structures grow from the outside inwards. For the way back, items are
 * collected in a MathTextAndStyles. The methods are mixed into CMathContent, so "this" is the
 * argument being filled.
 */
import * as codes from '../../../common/base/codes/equations.ts';
import { editor } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { KweMath } from '../../../common/base/namespaces.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { ParaRun } from '../../run/ParaRun.ts';
import { createMathElement } from '../characters/CMathText.ts';
import type { CMPrp } from '../characters/CMPrp.ts';
import type { CMathBase } from '../elements/CMathBase.ts';
import type { PlainProperties } from '../elements/CMathPr.ts';
import { latexInput, unicodeInput } from '../input/inputKinds.ts';
import type { MathArgument } from '../input/model.ts';
import { MathTextAdditionalData } from '../input/text/MathTextAdditionalData.ts';
import { MathTextAndStyles } from '../input/text/MathTextAndStyles.ts';
import { mayBuild } from '../trackedBuilding.ts';
import type { CMathContent } from './CMathContent.ts';

/**
 * Keyed by the number of integral signs. A plain single integral has no character here, so
 * undefined is passed on as its chr.
 */
const integrals: Readonly<Record<number, readonly [plain: number | undefined, oriented: number]>> = {
  1: [undefined, 0x222e],
  2: [0x222c, 0x222f],
  3: [0x222d, 0x2230],
};
/**
 * Looked up by type - 1, so the order matters: 1 is the sum, 2 the product, 3 the coproduct, 4 the
 * union, 5 the intersection, 6 the logical or, 7 the logical and.
 */
const largeOperators = [0x2211, 0x220f, 0x2210, 0x22c3, 0x22c2, 0x22c1, 0x22c0];

/** Fills an argument from text, builds elements in it, and gives its text. */
export const mathContentBuilders = methodsOf<CMathContent>()({
  // Text

  fillRun(run: ParaRun, text: string, data?: MathTextAdditionalData): void {
    // The loop goes by code points, so a letter beyond 0xFFFF, two units in the string, still
    // becomes one element. Letters go in at the run's own cursor, which is why Add_Text moves it
    // to the end beforehand.
    for (const letter of text) {
      run.private_AddItemToRun(run.State.ContentPos, createMathElement(letter.codePointAt(0)!));
    }
    if (data) run.SetMathMetaData(data.metaData);
  },

  /** Adds a text at the end: to the last run where its formatting fits, else in a run of its own. */
  Add_Text(
    text: string | null | undefined,
    _paragraph?: unknown,
    mathStyle?: number | null,
    data?: MathTextAdditionalData,
  ): void {
    if (!text) return;
    let last = this.Content.at(-1);
    // An empty run at the end gives way, unless it is the sole item. With a run, a fraction and an
    // empty run, the last goes, the fraction is then at the end, and the text gets a new run
    // behind it.
    if (this.Content.length > 1 && last?.IsRun() && last.Content.length === 0) {
      this.Remove_FromContent(this.Content.length - 1, 1);
      last = this.Content.at(-1);
    }
    if (last?.IsRun()) {
      last.RemoveMathPlaceholder();
      // Text that joins the last run takes on the formatting there; mathStyle has an effect just
      // on a run of its own. The placeholder is gone by now even if the styles turn out to differ.
      if (!data || data.IsStyleEqual(last)) {
        last.MoveCursorToEndPos();
        this.fillRun(last, text, data);
        return;
      }
    }
    this.addStyledRun(text, mathStyle, data);
  },

  /** Adds a text in a run of its own. */
  AddGroupedByStyleText(
    text: string,
    _paragraph?: unknown,
    mathStyle?: number | null,
    data?: MathTextAdditionalData,
  ): void {
    this.addStyledRun(text, mathStyle, data);
  },

  addStyledRun(text: string, mathStyle?: number | null, data?: MathTextAdditionalData): void {
    this.AddToContent(this.Content.length, this.styledRun(text, mathStyle, data), false);
    this.CurPos = this.Content.length;
  },

  // Makes a run that is not yet in any argument. The formatting from data goes in before
  // mathStyle, so that a style asked for explicitly is applied on top of it.
  styledRun(text: string, mathStyle?: number | null, data?: MathTextAdditionalData): ParaRun {
    const run = new ParaRun(null, true);
    this.fillRun(run, text, data);
    if (data) {
      const { reviewType, reviewInfo } = data.reviewData;
      if (data.style) run.SetPr(data.style.Copy());
      // The review type is set when it brings its own information or differs from what the new run
      // already has; otherwise the run is left as it was made.
      if (reviewType !== undefined && (reviewInfo || reviewType !== run.GetReviewType()))
        run.SetReviewTypeWithInfo(reviewType, reviewInfo?.Copy());
      if (data.mathPrp) run.Set_MathPr(data.mathPrp as CMPrp);
    }
    if (mathStyle !== undefined && mathStyle !== null) run.Math_Apply_Style(mathStyle);
    run.Set_RFont_ForMathRun();
    return run;
  },

  // Unlike Add_Text, this doesn't join the text to a run that is already there. CurPos moves on by
  // one for the new item, wherever the position lies; an empty text changes nothing.
  Add_TextOnPos(position: number, text: string, mathStyle?: number | null): void {
    if (!text) return;
    const run = new ParaRun(null, true);
    this.fillRun(run, text);
    run.Set_RFont_ForMathRun();
    if (mathStyle !== undefined && mathStyle !== null) run.Math_Apply_Style(mathStyle);
    this.AddToContent(position, run, false);
    this.CurPos++;
  },

  /** Inserts the pieces of a styled text, each in a run of its own that knows what it stands for. */
  Add_MathStyleText(place: { pos: number }, text: MathTextAndStyles): void {
    // The caller's place moves along with the insertions. From pos 2, three pieces of which one is
    // empty go in at 2 and 3, leave pos at 4 and raise CurPos by 2.
    for (const piece of text.GetPieces()) {
      if (!piece.text) continue;
      const data = piece.additionalMathData?.Copy() ?? new MathTextAdditionalData();
      data.metaData.written = { ...data.metaData.written, text: piece.text, isLaTeX: text.IsLaTeX() };
      this.AddToContent(place.pos++, this.styledRun(piece.text, undefined, data), false);
      this.CurPos++;
    }
  },

  // Elements

  Add_Element<Element extends CMathBase>(element: Element): Element {
    // The element is returned so that a builder can fill its arguments once it stands in the
    // content.
    this.AddToContent(this.Content.length, element, false);
    this.CurPos = this.Content.length;
    return element;
  },

  // A null or empty text leaves its argument as it is, since Add_Text returns at once. The other
  // builders rely on this too.
  Add_Fraction(properties: PlainProperties, numerator?: string | null, denominator?: string | null): CMathBase {
    const fraction = this.Add_Element(new KweMath.Fraction(properties));
    fraction.getNumeratorMathContent().Add_Text(numerator);
    fraction.getDenominatorMathContent().Add_Text(denominator);
    return fraction;
  },

  Add_Script(
    isBoth: boolean,
    properties: PlainProperties,
    base?: string | null,
    upper?: string | null,
    lower?: string | null,
  ): CMathBase {
    if (isBoth) {
      const scripts = this.Add_Element(new KweMath.DegreeSubSup(properties));
      scripts.getBase().Add_Text(base);
      scripts.getUpperIterator().Add_Text(upper);
      scripts.getLowerIterator().Add_Text(lower);
      return scripts;
    }
    const script = this.Add_Element(new KweMath.Degree(properties));
    script.getBase().Add_Text(base);
    // A single script has one iterator, and both texts go there, so a caller normally gives just
    // one of them. Given "2" and "i", the iterator would hold "2i".
    script.getIterator().Add_Text(upper);
    script.getIterator().Add_Text(lower);
    return script;
  },

  // The order of the texts is base, upper, lower, and the integrals and large operators pass
  // theirs straight through. The texts "x", "n", "1" put x in the base, n above and 1 below.
  Add_NAry(properties: PlainProperties, base?: string | null, upper?: string | null, lower?: string | null): CMathBase {
    const nary = this.Add_Element(new KweMath.Nary(properties));
    nary.getBase().Add_Text(base);
    nary.getSubMathContent().Add_Text(lower);
    nary.getSupMathContent().Add_Text(upper);
    return nary;
  },

  Add_Integral(
    dimension: number,
    isOriented: boolean,
    limLoc: number | null,
    supHide: boolean | null,
    subHide: boolean | null,
    ctrPr: CTextPr | null,
    ...texts: (string | null)[]
  ): CMathBase {
    // A dimension outside 1 to 3 falls back to the single integral. Dimension 2 with isOriented
    // gives 0x222f; dimension 5 without it gives undefined.
    const [plain, oriented] = integrals[dimension] ?? integrals[1]!;
    return this.Add_NAry(naryProperties(isOriented ? oriented : plain, limLoc, supHide, subHide, ctrPr), ...texts);
  },

  Add_LargeOperator(
    type: number,
    limLoc: number | null,
    supHide: boolean | null,
    subHide: boolean | null,
    ctrPr: CTextPr | null,
    ...texts: (string | null)[]
  ): CMathBase {
    // A type outside 1 to 7 gives the sum: type 0 looks at index -1 and type 8 at index 7, and
    // both find nothing.
    const chr = largeOperators[type - 1] ?? largeOperators[0];
    return this.Add_NAry(naryProperties(chr, limLoc, supHide, subHide, ctrPr), ...texts);
  },

  Add_Box(properties: PlainProperties, base?: string | null): CMathBase {
    const box = this.Add_Element(new KweMath.Box(properties));
    box.getBase().Add_Text(base);
    return box;
  },

  Add_GroupCharacter(properties: PlainProperties, base?: string | null): CMathBase {
    const group = this.Add_Element(new KweMath.GroupCharacter(properties));
    group.getBase().Add_Text(base);
    return group;
  },

  Add_BoxWithGroupChar(properties: PlainProperties, position: number, chr: number, base?: string | null): CMathBase {
    const box = this.Add_Element(new KweMath.Box(properties));
    // Just one of the two properties is set: the top goes in as pos, any other position as vertJc.
    // The caller gets back the group character, not the box around it.
    const place = position === codes.VJUST_TOP ? { pos: position } : { vertJc: position };
    return box.getBase().Add_GroupCharacter({ ctrPrp: properties['ctrPrp'], chr, ...place }, base);
  },

  Add_Limit(properties: PlainProperties, name?: string | null, limit?: string | null): CMathBase {
    const element = this.Add_Element(new KweMath.Limit(properties));
    // The name is set plain, as names like "lim" stand upright; the limit gets no style of its
    // own.
    element.getFName().Add_Text(name, null, codes.STY_PLAIN);
    element.getIterator().Add_Text(limit);
    return element;
  },

  /** An inverse function: its name has the power -1. */
  Add_Function_1(properties: PlainProperties, name: string, argument?: string | null): CMathBase {
    const func = this.Add_Element(new KweMath.MathFunc(properties));
    // The degree takes over just the control formatting of the function, not its other properties.
    const degree = new KweMath.Degree({ ctrPrp: properties['ctrPrp'], type: codes.DEGREE_SUPERSCRIPT });
    func.getFName().Add_Element(degree);
    degree.getBase().Add_Text(name, null, codes.STY_PLAIN);
    degree.getIterator().Add_Text('-1');
    func.getArgument().Add_Text(argument);
    return func;
  },

  Add_FunctionWithLimit(
    properties: PlainProperties,
    name: string,
    limit?: string | null,
    argument?: string | null,
  ): CMathBase {
    return this.Add_FunctionWithTypeLimit(properties, name, limit, argument, codes.LIMIT_LOW);
  },

  Add_FunctionWithTypeLimit(
    properties: PlainProperties,
    name: string,
    limit: string | null | undefined,
    argument: string | null | undefined,
    type: number,
  ): CMathBase {
    const func = this.Add_Element(new KweMath.MathFunc(properties));
    // The name and its limit form an element inside the function's name argument. With "lim", "n"
    // and "x", the limit element holds lim and n, and x goes to the function's argument.
    func.getFName().Add_Limit({ ctrPrp: properties['ctrPrp'], type }, name, limit);
    func.getArgument().Add_Text(argument);
    return func;
  },

  Add_Matrix(
    ctrPr: CTextPr | null,
    rows: number,
    columns: number,
    plcHide: boolean,
    texts: readonly string[] = [],
  ): CMathBase {
    // One record with a count stands for all the columns, which are therefore centred alike.
    const mcs = [{ count: columns, mcJc: codes.MCJC_CENTER }];
    const matrix = this.Add_Element(new KweMath.Matrix({ ctrPrp: ctrPr, row: rows, mcs, plcHide }));
    // Texts are handed out in the order of the matrix's cells. With three texts for four cells the
    // last cell gets undefined and stays empty; texts beyond the last cell are ignored.
    for (const [index, cell] of matrix.Content.entries()) cell.Add_Text(texts[index]);
    return matrix;
  },

  // The argument as text

  GetTextOfElement(target?: MathTextAndStyles | boolean, isSelectedText = false): MathTextAndStyles {
    const text = new MathTextAndStyles(target);
    const [first, last] = this.selectedRange(isSelectedText);
    // The range includes its last item, hence the + 1 for slice.
    for (const item of this.Content.slice(first, last + 1)) text.Add(item, false, false, isSelectedText);
    return text;
  },

  GetTextContent(isSelectedText = false, isLaTeX = false): { str: string; content: MathTextAndStyles } {
    const content = this.GetTextOfElement(isLaTeX, isSelectedText);
    return { str: content.GetText(), content };
  },

  /** The form of the text in which the argument stands, where a command has made it text. */
  getTextForm(): number | undefined {
    // A single element among the items means that the argument is not plain text. Otherwise the
    // first run that remembers a written form decides between LaTeX and Unicode, and without such
    // a run the result is undefined.
    if (!this.Content.every((item) => item.IsRun())) return undefined;
    const run = this.Content.find((item) => item.IsRun() && item.math_autocorrection?.written) as ParaRun | undefined;
    return run && (run.math_autocorrection!.written!.isLaTeX ? latexInput : unicodeInput);
  },

  /** The text mixes operators, letters and spaces, or several elements: it must be grouped to stay together. */
  haveMixedContent(isLaTeX = false): boolean {
    // Kinds add up across runs, so an operator in one run and a space in the next already count as
    // mixed. In LaTeX the number of elements doesn't matter: the first delimiter or grouped
    // element met settles the answer, unless the runs before it were mixed already.
    const kinds = new Set<string>();
    let elements = 0;
    for (const item of this.Content) {
      if (item.IsRun()) {
        if (item.IsContainMathOperators()) kinds.add('operators');
        if (item.IsContainNormalText()) kinds.add('text');
        if (item.IsContainSpaces()) kinds.add('spaces');
      } else {
        elements++;
        if (isLaTeX && item.kind === codes.MATH_DELIMITER) return false;
        if (isLaTeX && groupedElements.includes(item.kind)) return true;
      }
      if (kinds.size > 1 || (!isLaTeX && elements > 1)) return true;
    }
    return false;
  },

  /** Builds up what was typed, as a part of the command that has typed it. */
  Process_AutoCorrect(_element?: unknown): void {
    // Input type 0 is Unicode, and it is also assumed when there is no editor or it can't tell.
    const isUnicode = (editor?.getMathInputType?.() ?? 0) === 0;
    const build = (content: CMathContent): void =>
      void KweMath.StartAutoCorrectionMath(content as unknown as MathArgument);
    // mayBuild is asked last, once input type and settings allow building. It receives the same
    // function that is run here when it agrees; when it declines, this call builds nothing itself.
    if (isUnicode && KweMath.GetAutoConvertation() && mayBuild(this, build)) build(this);
  },
});

/**
 * Elements that on their own make a LaTeX text need grouping. The constant may stand below the
 * methods because it is read when haveMixedContent is called, not while the object is made.
 */
const groupedElements: readonly number[] = [
  codes.MATH_FRACTION,
  codes.MATH_DEGREE,
  codes.MATH_DEGREESubSup,
  codes.MATH_LIMIT,
  codes.MATH_FUNCTION,
];

/**
 * Null and undefined values are handed on as they are, without defaults being filled in here.
 */
function naryProperties(
  chr: number | undefined,
  limLoc: number | null,
  supHide: boolean | null,
  subHide: boolean | null,
  ctrPrp: CTextPr | null,
): PlainProperties {
  return { ctrPrp, chr, limLoc, supHide, subHide };
}
