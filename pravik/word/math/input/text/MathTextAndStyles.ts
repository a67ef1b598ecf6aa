import { MATH_DELIMITER, MATH_LIMIT } from '../../../../common/base/codes/equations.ts';
import { para_Math_Composition, para_Math_Run } from '../../../../common/base/codes/paraItems.ts';
import { isFunctionName } from '../literals/functionNames.ts';
import { MathLiterals } from '../literals/MathLiterals.ts';
import type { TextStyleSource, TextWriter } from '../model.ts';
import {
  endsNumber,
  isOneLaTeXToken,
  isOneSymbol,
  needsSpaceAfter,
  needsSpaceBefore,
  takesBefore,
  unicodeBrackets,
} from './grouping.ts';
import { MathText } from './MathText.ts';
import type { MathTextAdditionalData } from './MathTextAdditionalData.ts';

/** What a layer of text holds. */
export type TextItem = MathText | MathTextLayer | string;

type Styles = MathTextAdditionalData | TextStyleSource;

/** Marks items of one layer: `pos` is the index behind them. */
export class PosInMathText {
  pos: number;
  length: number;

  constructor(pos: number, length: number) {
    this.pos = pos;
    this.length = length;
  }
}

/** Whether a LaTeX command ends the text, so that a letter behind it would join its name. */
function endsWithCommand(text: string): boolean {
  let i = text.length;
  while (i > 0 && /[A-Za-z]/u.test(text[i - 1]!)) i--;
  return i < text.length && text[i - 1] === '\\' && text[i - 2] !== '\\';
}

/** The brackets that are never seen stand for a missing one where the next would be taken for it. */
const missing: Readonly<Record<string, string>> = { '├': '〖', '┤': '〗' };
const { lBrackets, lrBrackets, rBrackets } = MathLiterals;

function join(isLaTeX: boolean, before: string, after: string): string {
  if (isLaTeX) return /^[A-Za-z]/u.test(after) && endsWithCommand(before) ? ` ${after}` : after;
  const hidden = missing[before.at(-1) ?? ''];
  const [first] = after;
  return hidden && first && [lBrackets, lrBrackets, rBrackets].some((one) => one.SearchU(first))
    ? hidden + after
    : after;
}

/** One layer of an equation's text. */
class MathTextLayer {
  LaTeX = false;
  Positions: PosInMathText[] = [];
  arr: TextItem[] = [];
  oContent: unknown;
  nPos = 0;
  IsBracket = false;
  globalStyle: Styles | undefined;
  IsGetStyleFromFirst = true;
  IsNotWrap = false;
  IsDefaultText: boolean | undefined;
  /** The kind of the element that was added last; undefined behind anything else. */
  private lastElement: number | undefined;

  constructor(isLaTeX?: MathTextLayer | boolean, isDefaultText?: boolean) {
    this.LaTeX = isLaTeX === true;
    this.IsDefaultText = isDefaultText;
  }

  IsLaTeX(): boolean {
    return this.LaTeX;
  }

  IsEmpty(): boolean {
    return this.arr.length === 0;
  }

  /**
   * Writes an argument, a run or an element as one item. An argument is grouped where it would not read back as one:
   * never for the kind 0, always for the kind 2 of LaTeX, and by what it holds for the others.
   */
  Add(
    item: (TextWriter & TextStyleSource) | MathTextLayer,
    isWrap = false,
    bracketKind?: number | boolean,
    isSelectedText?: boolean,
  ): PosInMathText {
    const source = item instanceof MathTextLayer ? undefined : item;
    const layer =
      item instanceof MathTextLayer
        ? item
        : item.GetTextOfElement(new MathTextLayer(this.LaTeX, this.IsDefaultText), isSelectedText);
    const isOperand = bracketKind === 2 || (bracketKind !== 1 && !this.IsEmpty());
    const isElement = source?.Type === para_Math_Composition;
    const isGrouped =
      !isWrap &&
      !this.LaTeX &&
      (this.lastElement === undefined
        ? isElement && endsNumber(this.tail(), layer.GetText())
        : takesBefore(this.lastElement, source?.kind, layer.GetText()));
    if (isGrouped) this.WrapExactElement(layer, '〖', '〗', source);
    else if (!isWrap) this.separate(source, layer.GetText());
    else if (bracketKind !== 0 && !layer.IsNotWrap) this.group(layer, bracketKind, isOperand, source);
    // The empty run that stands between two elements says nothing.
    if (isElement) this.lastElement = isGrouped ? MATH_DELIMITER : (source.kind ?? -1);
    else if (layer.tail() !== '') this.lastElement = undefined;
    return this.push(layer);
  }

  private group(
    layer: MathTextLayer,
    bracketKind: number | boolean | undefined,
    isOperand: boolean,
    source: TextStyleSource | undefined,
  ): void {
    const text = layer.GetText();
    if (this.LaTeX) {
      const isName = this.IsEmpty() && isFunctionName(text);
      if (bracketKind === 2 || !(isName || isOneLaTeXToken(text)))
        this.WrapExactElement(layer, undefined, undefined, source);
      return;
    }
    const brackets = this.needsParentheses(text)
      ? (['(', ')'] as const)
      : unicodeBrackets(text, isOperand, isFunctionName);
    if (brackets) this.WrapExactElement(layer, brackets[0], brackets[1], source);
  }

  /** Some signs take all that follows them, or less than stands together: parentheses say how much. */
  private needsParentheses(text: string): boolean {
    const before = this.tail().at(-1) ?? '';
    // A mark would be taken for one over the bracket.
    return before === '▒' || (MathLiterals.hbrack.SearchU(before) && (!isOneSymbol(text) || /\p{M}$/u.test(text)));
  }

  /** Keeps what stands beside an element out of it: the reader drops that space. */
  private separate(item: TextStyleSource | undefined, text: string): void {
    const isElement = item?.Type === para_Math_Composition;
    if (this.IsEmpty() || text === '' || !(isElement || item?.Type === para_Math_Run)) return;
    const isApart = this.LaTeX
      ? isElement && (item.kind === MATH_LIMIT ? this.tail() !== '' : /\d$/u.test(this.tail()) && /^\d/u.test(text))
      : this.lastElement === undefined
        ? isElement && needsSpaceBefore(this.tail(), item.kind, text)
        : needsSpaceAfter(this.lastElement, text);
    if (!isApart) return;
    const space = new MathText(' ', item);
    // A formatting that is only shared with an element makes no sign of it.
    if (space.additionalMathData) space.additionalMathData.metaData.written = undefined;
    this.push(space);
  }

  /** The text of the last item that has any. */
  private tail(): string {
    for (let i = this.arr.length - 1; i >= 0; i--) {
      const item = this.arr[i]!;
      const text = typeof item === 'string' ? item : item instanceof MathText ? item.text : item.tail();
      if (text !== '') return text;
    }
    return '';
  }

  /** Adds an element that is one operand, whatever its text. */
  AddOperand(element: TextWriter & TextStyleSource): void {
    this.WrapExactElement(this.Add(element), '〖', '〗', element);
    this.lastElement = MATH_DELIMITER;
  }

  /** Adds some of the text of a run. */
  AddPart(text: string, run: TextStyleSource): void {
    this.separate(run, text);
    this.AddText(new MathText(text, run), true);
  }

  /** Adds a piece; equal formatting joins it to the piece before. */
  AddText(piece: MathText | string, isNew = false): PosInMathText {
    const last = this.GetLastContentInLayer();
    if (
      !isNew &&
      last instanceof MathText &&
      piece instanceof MathText &&
      !last.additionalMathData?.metaData.getIsEscapedSlash() &&
      last.IsAdditionalDataEqual(piece.additionalMathData)
    ) {
      last.text += join(this.LaTeX, last.text, piece.text);
      return this.AddPosition(0);
    }
    this.lastElement = undefined;
    return this.push(piece);
  }

  private push(item: TextItem): PosInMathText {
    this.arr.push(item);
    this.Increase();
    return this.AddPosition(1);
  }

  private Increase(): void {
    this.nPos++;
  }

  private AddPosition(length: number, at?: number): PosInMathText {
    if (at !== undefined) {
      const place = this.Positions.findIndex(({ pos }) => pos > at);
      if (place >= 0) {
        const position = new PosInMathText(at, length);
        this.Positions.splice(place, 0, position);
        return position;
      }
    }
    const position = new PosInMathText(this.nPos, length);
    if (!this.Get_Position(this.nPos)) this.Positions.push(position);
    return position;
  }

  /** The position that is registered at the end, if it is that one: positions are kept in order. */
  private Get_Position(pos: number): PosInMathText | undefined {
    const last = this.Positions.at(-1);
    return last?.pos === pos ? last : undefined;
  }

  private GetArrPos(isMoved: (pos: number) => boolean): PosInMathText[] {
    return this.Positions.filter(({ pos }) => isMoved(pos));
  }

  private ChangePositions(positions: Iterable<PosInMathText>): void {
    for (const position of positions) position.pos++;
  }

  private itemFor(position: PosInMathText, content: TextItem, isNotCopyStyle: boolean): MathText | MathTextLayer {
    if (typeof content !== 'string') return content;
    const marked = this.GetExact(position);
    const isStyled = marked instanceof MathText && !isNotCopyStyle;
    return new MathText(content, isStyled ? marked.additionalMathData : undefined);
  }

  /** Inserts right behind the marked items. */
  AddAfter(position: PosInMathText, content: TextItem, isNotCopyStyle = false): PosInMathText {
    const moved = this.GetArrPos((pos) => pos > position.pos);
    this.arr.splice(position.pos, 0, this.itemFor(position, content, isNotCopyStyle));
    this.Increase();
    this.ChangePositions(moved);
    return this.AddPosition(1, position.pos + 1);
  }

  /** Inserts right before the marked items. */
  AddBefore(position: PosInMathText, content?: TextItem | null, isNotCopyStyle = false): PosInMathText | undefined {
    if (content === undefined || content === null) return undefined;
    const moved = new Set(this.GetArrPos((pos) => pos >= position.pos)).add(position);
    const at = position.pos - position.length;
    this.arr.splice(at, 0, this.itemFor(position, content, isNotCopyStyle));
    this.Increase();
    this.ChangePositions(moved);
    return this.AddPosition(1, at + 1);
  }

  /** Puts brackets around one item: those given, or the format's own. */
  WrapExactElement(
    target: PosInMathText | MathTextLayer,
    opening?: MathText | string,
    closing?: MathText | string,
    source?: Styles,
  ): void {
    const layer = target instanceof MathTextLayer ? target : this.layerAt(target);
    if (!layer) return;
    const styles = this.LaTeX && opening && closing ? source : (this.globalStyle ?? source);
    const piece = (text: MathText | string): MathText => (text instanceof MathText ? text : new MathText(text, styles));
    const [open, close] = this.LaTeX ? ['{', '}'] : ['(', ')'];
    if (opening && closing) layer.Wrap(piece(opening), piece(closing));
    else layer.Wrap(piece(open!), piece(close!));
  }

  private layerAt(position: PosInMathText): MathTextLayer | undefined {
    const item = this.GetExact(position);
    if (item === undefined || item instanceof MathTextLayer) return item;
    return (this.arr[position.pos - 1] = this.ConvertTextToMathTextAndStyles(item));
  }

  private ConvertTextToMathTextAndStyles(piece: MathText | string): MathTextLayer {
    const layer = new MathTextLayer(this.LaTeX);
    layer.push(piece);
    return layer;
  }

  private Wrap(opening: MathText, closing: MathText): void {
    this.arr.unshift(opening);
    this.Increase();
    this.ChangePositions(this.Positions);
    this.push(closing);
  }

  GetExact(position: PosInMathText): TextItem | undefined {
    return this.arr[position.pos - 1];
  }

  private GetLastContentInLayer(): TextItem | undefined {
    return this.arr.at(-1);
  }

  /** The formatting of the first piece; the fallback once after `SetNotGetStyleFromFirst`. */
  GetStyleFromFirst(fallback?: MathTextAdditionalData): MathTextAdditionalData | undefined {
    if (!this.IsGetStyleFromFirst) {
      this.IsGetStyleFromFirst = true;
      return fallback;
    }
    for (const item of this.arr) {
      if (item instanceof MathTextLayer) {
        if (!item.IsEmpty()) return item.GetStyleFromFirst();
      } else {
        return typeof item === 'string' ? undefined : item.additionalMathData;
      }
    }
    return undefined;
  }

  SetNotGetStyleFromFirst(): void {
    this.IsGetStyleFromFirst = false;
  }

  /** The formatting of brackets that the text adds. With the flag, one that is set already stays. */
  SetGlobalStyle(source: Styles, isKeptIfSet = false): void {
    if (!isKeptIfSet || !this.globalStyle) this.globalStyle = source;
  }

  ResetGlobalStyle(): void {
    this.globalStyle = undefined;
  }

  SetNotWrap(): void {
    this.IsNotWrap = true;
  }

  GetFirstPos(): PosInMathText | undefined {
    return this.IsEmpty() ? undefined : new PosInMathText(1, 1);
  }

  GetFirstStyle(): MathTextAdditionalData | undefined {
    return this.pieces()[0]?.additionalMathData;
  }

  DelLastSpace(): void {
    const at = this.arr.length - 1;
    const last = this.arr[at];
    if (last instanceof MathTextLayer) last.DelLastSpace();
    else if (last instanceof MathText) last.text = last.text.replace(/ $/u, '');
    else if (last !== undefined) this.arr[at] = last.replace(/ $/u, '');
  }

  /** The pieces in text order. A plain string becomes one without formatting. */
  private pieces(result: MathText[] = []): MathText[] {
    for (const item of this.arr) {
      if (item instanceof MathTextLayer) item.pieces(result);
      else result.push(typeof item === 'string' ? new MathText(item) : item);
    }
    return result;
  }

  /** The pieces in text order, with the spaces that keep the words of LaTeX apart. */
  GetPieces(): MathText[] {
    let before = '';
    return this.pieces().map((piece) => {
      const text = join(this.LaTeX, before, piece.text);
      if (text !== '') before = text;
      return new MathText(text, piece.additionalMathData);
    });
  }

  GetText(): string {
    const texts: string[] = [];
    for (const { text } of this.pieces()) {
      if (text !== '') texts.push(join(this.LaTeX, texts.at(-1) ?? '', text));
    }
    return texts.join('');
  }

  /** The pieces, those of equal formatting in a row as one. */
  Flat(): MathText[] {
    const merged: MathText[] = [];
    for (const piece of this.pieces()) {
      const last = merged.at(-1);
      const text = join(this.LaTeX, last?.text ?? '', piece.text);
      if (last?.IsAdditionalDataEqual(piece.additionalMathData)) last.text += text;
      else {
        piece.text = text;
        merged.push(piece);
      }
    }
    return merged;
  }
}

/**
 * Collects the text of an equation, Unicode or LaTeX, as a tree of pieces that keep their formatting. Every element opens
 * one on what it is given: an accumulator that is handed down goes on as it is, and only a flag starts a new one.
 */
export const MathTextAndStyles = new Proxy(MathTextLayer, {
  construct: (Layer, [target, isDefaultText]) => (target instanceof Layer ? target : new Layer(target, isDefaultText)),
});
export type MathTextAndStyles = MathTextLayer;
