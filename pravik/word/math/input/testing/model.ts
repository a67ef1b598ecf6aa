/*
 * Models an equation as plain nested lists, so that code which builds, edits or reads equations
 * can work on it without layout. Runs hold code points, arguments hold runs and elements, and
 * elements hold a row of arguments, so the tree alternates between arguments and elements down to
 * its runs. Text leaves it by two paths: GetTextOfElement() walks the tree in linear or LaTeX
 * form, with the concrete elements filling in write(), while shown() gives a short form that is
 * easy to compare. useTestModel() has to run before other code looks the classes up in KweMath.
 */
import * as codes from '../../../../common/base/codes/equations.ts';
import { para_Math_Composition, para_Math_Content, para_Math_Run } from '../../../../common/base/codes/paraItems.ts';
import { KweMath } from '../../../../common/base/namespaces.ts';
import { CTextPr } from '../../../../common/formatting/text/CTextPr.ts';
import { isFunctionName } from '../literals/functionNames.ts';
import { getSymbolsToLaTeX, MathLiterals } from '../literals/MathLiterals.ts';
import type { Equation, MathArgument, MathElement, MathItem, MathRun, MathRunProperties } from '../model.ts';
import type { MathMetaData } from '../text/MathMetaData.ts';
import { MathText } from '../text/MathText.ts';
import type { MathTextAdditionalData } from '../text/MathTextAdditionalData.ts';
import { MathTextAndStyles } from '../text/MathTextAndStyles.ts';

// A light equation model: lists of runs and elements that write themselves as text, with nothing to lay out or draw.

type Target = MathTextAndStyles | boolean | undefined;

export class TestRun implements MathRun {
  readonly Type = para_Math_Run;
  /**
   * One item for a code point, not for a UTF-16 unit, so a letter outside the basic plane counts
   * as one place for every index and for the cursor.
   */
  Content: { value: number; Type: number }[] = [];
  State = { ContentPos: 0 };
  Pr = new CTextPr();
  mathStyle: number | undefined;
  MathPrp: MathRunProperties | undefined;
  math_autocorrection: MathMetaData | undefined;

  /** What was set on the run, by name. */
  readonly set: Record<string, unknown> = {};

  constructor(text = '') {
    this.AddText(text, 0);
    this.MoveCursorToEndPos();
  }

  get text(): string {
    return this.Content.map(({ value }) => String.fromCodePoint(value)).join('');
  }

  /**
   * Spreading the string splits it by code points. A cursor at or behind the index moves along
   * with the text: with the cursor at 2, three characters put in at 2 take it to 5, while the same
   * characters put in at 3 leave it at 2.
   */
  AddText(text: string, index: number): void {
    const characters = [...text].map((symbol) => ({ value: symbol.codePointAt(0)!, Type: 0 }));
    this.Content.splice(index, 0, ...characters);
    if (this.State.ContentPos >= index) this.State.ContentPos += characters.length;
  }

  /**
   * A cursor behind the removed part moves back by the count, but never before the index. Removing
   * 3 items at 1 takes a cursor from 5 to 2, and one from 2 to 1, because 2 - 3 would fall below
   * the index.
   */
  RemoveFromContent(index: number, count: number): void {
    this.Content.splice(index, count);
    if (this.State.ContentPos > index) this.State.ContentPos = Math.max(index, this.State.ContentPos - count);
  }

  private_AddItemToRun(index: number, character: { value: number | null }): void {
    this.AddText(String.fromCodePoint(character.value!), index);
  }

  /**
   * The setters from here on draw nothing: they record the last value under a short name in `set`,
   * where it can be looked up afterwards.
   */
  Set_Color(color: { r: number; g: number; b: number }): void {
    this.set['color'] = [color.r, color.g, color.b];
  }

  SetFontSize(points: number): void {
    this.set['size'] = points;
  }

  Set_MathForcedBreak(isInsert: boolean): void {
    this.set['break'] = isInsert;
  }

  MoveCursorToEndPos(): void {
    this.State.ContentPos = this.Content.length;
  }

  /**
   * Each symbol becomes a MathText of its own that points back to this run. In LaTeX a symbol with
   * a known command is written as that command, and one without falls through to itself.
   */
  GetTextOfElement(target: Target): MathTextAndStyles {
    const text = new MathTextAndStyles(target);
    for (const { value } of this.Content) {
      const symbol = String.fromCodePoint(value);
      text.AddText(new MathText((text.IsLaTeX() && getSymbolsToLaTeX()[symbol]) || symbol, this));
    }
    return text;
  }
}

export class TestArgument implements MathArgument {
  readonly Type = para_Math_Content;
  Content: MathItem[] = [];
  CurPos = 0;
  CtrPrp = new CTextPr();
  isSelected = false;

  /**
   * No text at all leaves the argument without items, while an empty string gives it one empty
   * run. IsPlaceholder() holds for both.
   */
  constructor(text?: string) {
    if (text !== undefined) this.Content.push(new TestRun(text));
  }

  /**
   * Text joins the last run if no data is given or the styles agree, and then the run keeps its
   * own mathStyle and properties. Otherwise a new run is made. Empty text returns early, so
   * neither the content nor CurPos changes.
   */
  Add_Text(text: string, _paragraph?: unknown, mathStyle?: number, data?: MathTextAdditionalData): void {
    if (!text) return;
    const last = this.Content.at(-1);
    if (last instanceof TestRun && (!data || data.IsStyleEqual(last))) last.AddText(text, last.Content.length);
    else this.Content.push(this.newRun(text, mathStyle, data));
    // This is one past the last item, not the index of it. Correct_Content() and
    // Correct_ContentPos() bring it back into range.
    this.CurPos = this.Content.length;
  }

  /**
   * Without data the run keeps the fresh CTextPr from its constructor. With data, the style, math
   * properties and metadata are taken by reference, so they stay shared with whoever passed them.
   */
  private newRun(text: string, mathStyle?: number, data?: MathTextAdditionalData): TestRun {
    const run = new TestRun(text);
    run.mathStyle = mathStyle;
    if (data?.style) run.Pr = data.style;
    run.MathPrp = data?.mathPrp;
    run.math_autocorrection = data?.metaData;
    return run;
  }

  Add_TextOnPos(position: number, text: string, mathStyle?: number): void {
    this.Content.splice(position, 0, this.newRun(text, mathStyle));
    this.CurPos++;
  }

  Add_Element(element: MathElement): MathElement {
    this.Content.push(element);
    this.CurPos = this.Content.length;
    return element;
  }

  /**
   * Cuts the content at the cursor of the run at this position and hands back what stood behind
   * it. With the run "abcd", its cursor at 2 and a fraction after it, "ab" stays and the result is
   * "cd" and the fraction. If the item is no run, or its cursor is at the end, only the items
   * behind it are returned.
   */
  SplitContentByPos(position: number): MathItem[] {
    const run = this.Content[position];
    const behind = this.Content.splice(position + 1);
    if (!(run instanceof TestRun) || run.State.ContentPos >= run.Content.length) return behind;
    const tail = new TestRun();
    // Content is assigned directly rather than through AddText(), so the cursor of the tail stays
    // at 0, its start.
    tail.Content = run.Content.splice(run.State.ContentPos);
    return [tail, ...behind];
  }

  ConcatToContent(position: number, items: readonly MathItem[]): void {
    this.Content.splice(position, 0, ...items);
  }

  Remove_FromContent(position: number, count: number): void {
    this.Content.splice(position, count);
    if (this.CurPos >= this.Content.length) this.CurPos = Math.max(0, this.Content.length - 1);
  }

  /**
   * Appends to what the other argument already holds, without clearing it. Runs are made anew from
   * their text and mathStyle alone; elements copy themselves, which leads back here for their
   * arguments.
   */
  CopyTo(other: TestArgument): void {
    for (const item of this.Content) {
      if (item instanceof TestRun) other.Content.push(other.newRun(item.text, item.mathStyle));
      else other.Content.push((item as TestElement).Copy());
    }
  }

  /**
   * Rebuilds the list so that an element has a run on both sides and needless empty runs go. Two
   * fractions in a row become run, fraction, run, fraction, run; an empty run before "a" leaves
   * just "a"; an empty list ends with one empty run. Neighbouring runs that both have text stay
   * apart.
   */
  Correct_Content(isWithInner = false): void {
    if (isWithInner) for (const item of this.Content) if (item instanceof TestElement) item.correct();
    const items = this.Content;
    this.Content = [];
    // The undefined at the end acts like one more element: it makes the loop add a closing run if
    // the last item is not a run, and is not pushed itself.
    for (const item of [...items, undefined]) {
      const last = this.Content.at(-1);
      const isRun = item instanceof TestRun;
      if (!isRun && !(last instanceof TestRun) && (item || last || !this.Content.length))
        this.Content.push(new TestRun());
      if (isRun && last instanceof TestRun && !last.Content.length) this.Content.pop();
      // `last` was read before the pop above, so of two empty runs in a row neither is kept here.
      // The next element or the closing undefined then puts a single new one in their place.
      if (item && !(isRun && !item.Content.length && last instanceof TestRun)) this.Content.push(item);
    }
    this.CurPos = Math.min(this.CurPos, this.Content.length - 1);
  }

  Correct_ContentPos(): void {
    this.CurPos = Math.min(this.CurPos, this.Content.length - 1);
  }

  /**
   * If the last item is an element, the position stops at that element and does not go into its
   * arguments.
   */
  MoveCursorToEndPos(): void {
    this.CurPos = Math.max(0, this.Content.length - 1);
    const last = this.Content.at(-1);
    if (last instanceof TestRun) last.MoveCursorToEndPos();
  }

  /**
   * An argument without items counts as a placeholder too, since every() holds for an empty list.
   * One element is enough to make it false, even if all of its own arguments are empty.
   */
  IsPlaceholder(): boolean {
    return this.Content.every((item) => item instanceof TestRun && !item.Content.length);
  }

  selectInOwner(): void {}
  closeText(): void {}

  SelectAll(): void {
    this.isSelected = true;
  }

  GetTextOfElement(target: Target): MathTextAndStyles {
    const text = new MathTextAndStyles(target);
    for (const item of this.Content) text.Add(item, false, false);
    return text;
  }

  /** The model as a short text: elements by their names, with their arguments in brackets. */
  shown(): string {
    return this.Content.map((item) => (item instanceof TestRun ? item.text : (item as TestElement).shown())).join('');
  }
}

type Properties = Readonly<Record<string, unknown>> & { readonly content?: readonly TestArgument[] };

/**
 * A missing code gives the default and -1 stands for no sign at all: sign(undefined, 0x28) is "(",
 * sign(-1, 0x28) is "". The -1 has to be caught first, because String.fromCharCode(-1) would give
 * the character U+FFFF.
 */
const sign = (code: unknown, otherwise: number): string =>
  code === -1 ? '' : String.fromCharCode((code as number | undefined) ?? otherwise);

/** Every element: its arguments in order, its text by its kind. */
export abstract class TestElement implements MathElement {
  readonly Type = para_Math_Composition;
  abstract readonly kind: number;
  readonly Content: TestArgument[];
  readonly CtrPrp: CTextPr;
  readonly properties: Properties;
  /**
   * `declare` keeps this from becoming a real class field; the constructor puts the value there
   * with Object.assign.
   */
  declare readonly Pr: MathElement['Pr'];

  constructor(properties: object, count: number) {
    this.properties = properties as Properties;
    this.CtrPrp = (this.properties['ctrPrp'] as CTextPr | undefined) ?? new CTextPr();
    const { content = [] } = this.properties;
    // Arguments that were passed in are used as they are, not copied, and the missing places get
    // empty ones. With a count of 3 and one argument given, the element holds that one and two new
    // ones.
    this.Content = Array.from({ length: Math.max(count, content.length) }, (_, i) => content[i] ?? new TestArgument());
    Object.assign(this, { Pr: properties });
  }

  /**
   * Together with Correct_Content(true) this walks the whole tree below the element.
   */
  correct(): void {
    for (const argument of this.Content) argument.Correct_Content(true);
  }

  /**
   * Builds the same class from the same properties, but with an empty `content`; otherwise the
   * constructor would take over the original's arguments and both elements would share them. The
   * count has to follow from the remaining properties, so that each argument finds its place in
   * the copy.
   */
  Copy(): TestElement {
    const copy = new (this.constructor as new (properties: object) => TestElement)({ ...this.properties, content: [] });
    for (const [i, argument] of this.Content.entries()) argument.CopyTo(copy.Content[i]!);
    return copy;
  }

  protected at(index: number): TestArgument {
    return this.Content[index]!;
  }

  protected piece(text: string): MathText {
    return new MathText(text, this);
  }

  /**
   * The target settles the form, and the new text is then asked which one it is, so write() gets a
   * plain flag and subclasses need not look at the target.
   */
  GetTextOfElement(target: Target): MathTextAndStyles {
    const text = new MathTextAndStyles(target);
    this.write(text, text.IsLaTeX());
    return text;
  }

  /** A command with its arguments in braces, or a sign with them. */
  protected writeParts(text: MathTextAndStyles, ...parts: (string | TestArgument)[]): void {
    for (const part of parts) {
      if (typeof part === 'string') text.AddText(this.piece(part), true);
      else text.Add(part, true, 2);
    }
  }

  protected abstract write(text: MathTextAndStyles, isLaTeX: boolean): void;

  protected name(): string {
    return this.constructor.name;
  }

  /**
   * A fraction of 1 and 2 reads "frac/[1|2]". Kinds that don't override name() appear under their
   * class name, such as "Box[x]".
   */
  shown(): string {
    return `${this.name()}[${this.Content.map((argument) => argument.shown()).join('|')}]`;
  }
}

/**
 * Both lists are indexed by the same `type`, so their order must stay in step: type 3 is "¦" in
 * linear form and "\binom" in LaTeX. A missing type counts as 0.
 */
const fractionSigns = ['/', '⁄', '∕', '¦'];
const fractionWords = ['\\frac', '\\sfrac', '\\ldiv', '\\binom'];

class Fraction extends TestElement {
  readonly kind = codes.MATH_FRACTION;
  constructor(properties: object) {
    super(properties, 2);
  }
  write(text: MathTextAndStyles, isLaTeX: boolean): void {
    const type = (this.properties['type'] as number) ?? 0;
    if (isLaTeX) this.writeParts(text, fractionWords[type]!, this.at(0), this.at(1));
    else this.writeParts(text, this.at(0), fractionSigns[type]!, this.at(1));
  }
  protected override name(): string {
    return `frac${fractionSigns[(this.properties['type'] as number) ?? 0]}`;
  }
}

class Degree extends TestElement {
  readonly kind = codes.MATH_DEGREE;
  constructor(properties: object) {
    super(properties, 2);
  }
  getBase = (): TestArgument => this.at(0);
  getIterator = (): TestArgument => this.at(1);
  write(text: MathTextAndStyles, isLaTeX: boolean): void {
    const kind = isLaTeX ? 1 : undefined;
    if (isLaTeX) text.SetNotWrap();
    text.Add(this.at(0), true, kind);
    text.AddText(this.piece(this.sign()));
    text.SetGlobalStyle(this);
    text.Add(this.at(1), true, kind);
  }
  private sign(): string {
    // Anything but a superscript, a missing type included, is written as a subscript.
    return this.properties['type'] === codes.DEGREE_SUPERSCRIPT ? '^' : '_';
  }
  protected override name(): string {
    return this.sign();
  }
}

class DegreeSubSup extends TestElement {
  readonly kind = codes.MATH_DEGREESubSup;
  constructor(properties: object) {
    super(properties, 3);
  }
  getBase = (): TestArgument => this.at(0);
  getLowerIterator = (): TestArgument => this.at(1);
  getUpperIterator = (): TestArgument => this.at(2);
  write(text: MathTextAndStyles, isLaTeX: boolean): void {
    // Scripts that stand before the base are written first, and their signs are put around them
    // afterwards by means of the values that Add() returned. Scripts 1 and 2 before x come out in
    // the order "(_", 1, "^", 2, ")", x, with braces instead of round brackets in LaTeX.
    if (this.properties['type'] === codes.DEGREE_PreSubSup) {
      const lower = text.Add(this.at(1), true);
      const upper = text.Add(this.at(2), true);
      text.Add(this.at(0), true, false);
      text.AddBefore(lower, this.piece(isLaTeX ? '{_' : '(_'));
      text.AddAfter(lower, this.piece('^'));
      text.AddAfter(upper, this.piece(isLaTeX ? '}' : ')'));
      return;
    }
    if (isLaTeX) text.SetNotWrap();
    text.Add(this.at(0), true, 1);
    text.AddText(this.piece('_'));
    text.Add(this.at(1), true, isLaTeX ? 1 : undefined);
    text.AddText(this.piece('^'));
    text.Add(this.at(2), true, isLaTeX ? 1 : undefined);
  }
  protected override name(): string {
    return this.properties['type'] === codes.DEGREE_PreSubSup ? 'pre' : '_^';
  }
}

class Radical extends TestElement {
  readonly kind = codes.MATH_RADICAL;
  constructor(properties: object) {
    super(properties, 2);
  }
  write(text: MathTextAndStyles, isLaTeX: boolean): void {
    const [degree, base] = [this.at(0), this.at(1)];
    // The degree comes first in Content, before the base. An empty one is left out, giving "√" and
    // the base; with a degree of 3 the linear form opens its own bracket and reads "√(", 3, "&",
    // x, ")".
    if (degree.IsPlaceholder()) {
      this.writeParts(text, isLaTeX ? '\\sqrt' : '√', base);
      return;
    }
    text.AddText(this.piece(isLaTeX ? '\\sqrt[' : '√('));
    text.Add(degree, true, 0);
    text.AddText(this.piece(isLaTeX ? ']' : '&'));
    text.Add(base, true, isLaTeX ? 2 : 0);
    if (!isLaTeX) text.AddText(this.piece(')'));
  }
  protected override name(): string {
    return '√';
  }
}

class Nary extends TestElement {
  readonly kind = codes.MATH_NARY;
  constructor(properties: object) {
    super(properties, 3);
  }
  getBase = (): TestArgument => this.at(0);
  getSubMathContent = (): TestArgument => this.at(1);
  getSupMathContent = (): TestArgument => this.at(2);
  write(text: MathTextAndStyles, isLaTeX: boolean): void {
    const chr = sign(this.properties['chr'], 0x222b);
    text.AddText(this.piece(isLaTeX ? getSymbolsToLaTeX()[chr]! : chr));
    // Each entry ties a mark to the property that hides it and to the index of its argument, lower
    // limit first. A hide property that isn't set means that the limit is written, even if it is
    // empty.
    for (const [mark, hide, part] of [['_', 'subHide', 1] as const, ['^', 'supHide', 2] as const]) {
      if (this.properties[hide]) continue;
      text.AddText(this.piece(mark), true);
      text.Add(this.at(part), true, isLaTeX ? 1 : undefined);
    }
    if (!isLaTeX) text.AddText(this.piece('▒'), true);
    text.Add(this.at(0), true, 2);
  }
  protected override name(): string {
    return sign(this.properties['chr'], 0x222b);
  }
}

class Delimiter extends TestElement {
  readonly kind = codes.MATH_DELIMITER;
  constructor(properties: object) {
    // The number of sections is read from the parameter, as `this` can't be used before super()
    // has returned.
    super(properties, ((properties as Properties)['column'] as number) ?? 1);
  }
  private signs(): [string, string, string] {
    const { begChr, endChr, sepChr } = this.properties;
    return [sign(begChr, 0x28), sign(endChr, 0x29), sign(sepChr, 0x7c)];
  }
  write(text: MathTextAndStyles, isLaTeX: boolean): void {
    const [open, close, separator] = this.signs();
    // LaTeX needs a dot where a bracket is absent and a backslash before a brace. An opening brace
    // with an endChr of -1 gives "\left\{" and "\right."; the linear form of the same pair is "├{"
    // and "┤".
    const escaped = (bracket: string): string => (bracket ? bracket.replace(/[{}]/u, '\\$&') : '.');
    const isPlain = open === '(' && close === ')';
    text.AddText(this.piece(isLaTeX ? `\\left${escaped(open)}` : isPlain ? '(' : `├${open}`));
    for (const [i, argument] of this.Content.entries()) {
      // In the linear form a bar between sections is written as "ⓜ", while other separators stand
      // as they are.
      const between = separator === '|' ? 'ⓜ' : separator;
      if (i > 0) text.AddText(this.piece(isLaTeX ? `\\middle${separator}` : between), true);
      text.Add(argument, true, 0);
    }
    text.AddText(this.piece(isLaTeX ? `\\right${escaped(close)}` : isPlain ? ')' : `┤${close}`), true);
  }
  protected override name(): string {
    const [open, close] = this.signs();
    return `⟮${open || '.'}${close || '.'}⟯`;
  }
}

abstract class OneArgument extends TestElement {
  constructor(properties: object) {
    super(properties, 1);
  }
  getBase = (): TestArgument => this.at(0);
}

class GroupCharacter extends OneArgument {
  readonly kind = codes.MATH_GROUP_CHARACTER;
  write(text: MathTextAndStyles, isLaTeX: boolean): void {
    const chr = sign(this.properties['chr'], 0x23df);
    const isTop = this.properties['pos'] === codes.LOCATION_TOP;
    if (isLaTeX && MathLiterals.horizontal.SearchU(chr)) {
      // A sign on top has the argument below it, hence "\below" here and "┬" in the linear form;
      // otherwise it is "\above" and "┴".
      const word = `{${MathLiterals.horizontal.Unicode[chr]}${isTop ? '\\below' : '\\above'}`;
      this.writeParts(text, word, this.at(0), '}');
    } else if (isLaTeX) {
      this.writeParts(text, getSymbolsToLaTeX()[chr]!, this.at(0));
    } else {
      text.AddText(this.piece(chr), true);
      // The two braces take no mark. An empty sign takes none either, because includes('') is
      // true.
      if (!'⏞⏟'.includes(chr)) text.AddText(this.piece(isTop ? '┬' : '┴'), true);
      text.Add(this.at(0), true);
    }
  }
  protected override name(): string {
    return `${sign(this.properties['chr'], 0x23df)}${this.properties['pos'] === codes.LOCATION_TOP ? '↑' : '↓'}`;
  }
}

class Accent extends OneArgument {
  readonly kind = codes.MATH_ACCENT;
  write(text: MathTextAndStyles, isLaTeX: boolean): void {
    const mark = sign(this.properties['chr'], 0x302);
    // The linear form has the mark after its base, LaTeX has the command before it. The base is
    // added first in both cases, and LaTeX then inserts in front of it.
    const base = text.Add(this.at(0), true, isLaTeX ? 2 : undefined);
    if (isLaTeX) text.AddBefore(base, this.piece(MathLiterals.accent.Unicode[mark] as string));
    else text.AddText(this.piece(mark), true);
  }
  protected override name(): string {
    // The code is shown in hexadecimal, as a combining mark would merge with its neighbour: 0x302
    // gives "acc302".
    return `acc${(this.properties['chr'] as number).toString(16)}`;
  }
}

class Box extends OneArgument {
  readonly kind = codes.MATH_BOX;
  write(text: MathTextAndStyles, isLaTeX: boolean): void {
    this.writeParts(text, isLaTeX ? '\\box' : '□', this.at(0));
  }
}

class BorderBox extends OneArgument {
  readonly kind = codes.MATH_BORDER_BOX;
  write(text: MathTextAndStyles, isLaTeX: boolean): void {
    this.writeParts(text, isLaTeX ? '\\rect' : '▭', this.at(0));
  }
}

class Phantom extends OneArgument {
  readonly kind = codes.MATH_PHANTOM;
  write(text: MathTextAndStyles, isLaTeX: boolean): void {
    this.writeParts(text, isLaTeX ? '\\phantom' : '⟡', this.at(0));
  }
}

class Bar extends OneArgument {
  readonly kind = codes.MATH_BAR;
  write(text: MathTextAndStyles, isLaTeX: boolean): void {
    // Any position other than the top, a missing one included, means a line below.
    const isTop = this.properties['pos'] === codes.LOCATION_TOP;
    this.writeParts(text, isLaTeX ? (isTop ? '\\overline' : '\\underline') : isTop ? '¯' : '▁', this.at(0));
  }
}

class Limit extends TestElement {
  readonly kind = codes.MATH_LIMIT;
  constructor(properties: object) {
    super(properties, 2);
  }
  getFName = (): TestArgument => this.at(0);
  getIterator = (): TestArgument => this.at(1);
  write(text: MathTextAndStyles, isLaTeX: boolean): void {
    const isUp = this.properties['type'] === codes.LIMIT_UP;
    const base = text.Add(this.at(0), !isLaTeX);
    text.AddAfter(base, this.piece(isLaTeX ? (isUp ? '\\above' : '\\below') : isUp ? '┴' : '┬'));
    text.Add(this.at(1), true, isLaTeX ? 2 : undefined);
  }
  protected override name(): string {
    return this.properties['type'] === codes.LIMIT_UP ? '┴' : '┬';
  }
}

class MathFunc extends TestElement {
  readonly kind = codes.MATH_FUNCTION;
  constructor(properties: object) {
    super(properties, 2);
  }
  getFName = (): TestArgument => this.at(0);
  getArgument = (): TestArgument => this.at(1);
  write(text: MathTextAndStyles, isLaTeX: boolean): void {
    const name = text.Add(this.at(0), true, 0);
    // The name is written a second time on its own, just to look at its text. Only the part before
    // the first script or limit is compared, so "sin^2" is tested as "sin" and gets its backslash.
    const written = this.at(0).GetTextOfElement(isLaTeX).GetText();
    if (isLaTeX && isFunctionName(written.split(/_|\^|\\below|\\above/u)[0]!)) text.AddBefore(name, this.piece('\\'));
    const argument = text.Add(this.at(1), true, isLaTeX ? 2 : 1);
    // U+2061 is the invisible function application sign, which marks in linear text where the
    // argument begins.
    if (!isLaTeX) text.AddBefore(argument, this.piece('\u2061'));
  }
  protected override name(): string {
    return 'func';
  }
}

class Matrix extends TestElement {
  readonly kind = codes.MATH_MATRIX;
  readonly columns: number;
  constructor(properties: object) {
    const { row, mcs } = properties as { row: number; mcs: { count: number }[] };
    // Columns are summed over the groups in `mcs`: counts of 2 and 1 make 3 columns, and with 2
    // rows the element gets 6 arguments. The sum is kept in a local first, because super() needs
    // it before the field can be set.
    const columns = mcs.reduce((sum, { count }) => sum + count, 0);
    super(properties, row * columns);
    this.columns = columns;
  }
  /**
   * Cells lie row after row, so with 3 columns the cell at row 1, column 2 is argument 5. Both
   * indexes count from 0.
   */
  getContentElement = (row: number, column: number): TestArgument => this.at(row * this.columns + column);
  getPropsForWrite = (): object => this.Pr;
  write(text: MathTextAndStyles, isLaTeX: boolean): void {
    text.AddText(this.piece(isLaTeX ? '\\begin{matrix}' : '■('));
    for (const [i, cell] of this.Content.entries()) {
      const isNewRow = i % this.columns === 0;
      // The separator goes before a cell, so the first has none. Four cells in two columns give
      // "a&b@c&d" in linear form, where LaTeX has "\\" in place of "@".
      if (i > 0) text.AddText(this.piece(isNewRow ? (isLaTeX ? '\\\\' : '@') : '&'), true);
      text.Add(cell, true, 0);
    }
    text.AddText(this.piece(isLaTeX ? '\\\\\\end{matrix}' : ')'), true);
  }
  protected override name(): string {
    return `matrix${this.columns}`;
  }
}

class EqArray extends TestElement {
  readonly kind = codes.MATH_EQ_ARRAY;
  constructor(properties: object) {
    super(properties, (properties as { row: number }).row);
  }
  getElement = (row: number): TestArgument => this.at(row);
  write(text: MathTextAndStyles, isLaTeX: boolean): void {
    text.AddText(this.piece(isLaTeX ? '\\array{' : '█('));
    for (const [i, row] of this.Content.entries()) {
      if (i > 0) text.AddText(this.piece(isLaTeX ? '\\\\' : '@'), true);
      text.Add(row, true, 0);
    }
    text.AddText(this.piece(isLaTeX ? '}' : ')'), true);
  }
}

class ParaMath implements Equation {
  readonly Root = new TestArgument();
  SetParagraph(): void {}
  /**
   * Reaches only the runs directly in the root, not those inside elements, and they all share the
   * one properties object afterwards.
   */
  ApplyTextPr(properties: CTextPr): void {
    for (const item of this.Root.Content) if (item instanceof TestRun) item.Pr = properties;
  }
}

/** Puts the stand-ins where the real classes will be found. */
export function useTestModel(): void {
  // This changes the shared namespace in place, and nothing here puts earlier classes back.
  // MathContent is the name under which TestArgument is found.
  Object.assign(KweMath, {
    ...{ MathContent: TestArgument, Fraction, Degree, DegreeSubSup, Radical, Nary, Delimiter, GroupCharacter },
    ...{ Accent, BorderBox, Phantom, Box, Bar, Limit, MathFunc, Matrix, EqArray, ParaMath },
  });
}
