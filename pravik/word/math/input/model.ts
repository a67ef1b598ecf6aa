import { para_Math_Run } from '../../../common/base/codes/paraItems.ts';
import { KweMath } from '../../../common/base/namespaces.ts';
import type { CDocumentColor } from '../../../common/formatting/CDocumentColor.ts';
import type { ReviewInfo } from '../../../common/formatting/ReviewInfo.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import type { MathMetaData } from './text/MathMetaData.ts';
import type { MathTextAdditionalData } from './text/MathTextAdditionalData.ts';
import type { MathTextAndStyles } from './text/MathTextAndStyles.ts';

// What the reading and writing of typed equations asks of the equation model.

/** The properties of a math run that its text keeps. */
export interface MathRunProperties {
  aln?: boolean | undefined;
  brk?: object | undefined;
  lit?: boolean | undefined;
  nor?: boolean | undefined;
  scr?: number | undefined;
  sty?: number | undefined;
  Copy(): MathRunProperties;
}

/** A run, an argument or an element whose formatting a text takes. */
export interface TextStyleSource {
  readonly Type: number;
  /** An element's kind: a `MATH_` number. */
  readonly kind?: number;
  /** A run's text properties, or an element's own. */
  readonly Pr?: object;
  readonly CtrPrp?: CTextPr;
  readonly TextPrControlLetter?: CTextPr;
  readonly MathPrp?: MathRunProperties;
  readonly math_autocorrection?: MathMetaData | null;
  readonly Content?: readonly TextStyleSource[];
  GetCtrPrp?(): CTextPr;
  GetReviewType?(): number;
  GetReviewInfo?(): ReviewInfo | undefined;
}

/** What writes itself as text. */
export interface TextWriter {
  GetTextOfElement(target: MathTextAndStyles | boolean | undefined, isSelectedText?: boolean): MathTextAndStyles;
}

/** A character of a math run. */
export interface MathCharacter {
  readonly value: number | null;
}

export interface MathRun extends TextStyleSource, TextWriter {
  readonly Content: readonly (MathCharacter & TextStyleSource)[];
  readonly State: { ContentPos: number };
  AddText(text: string, index: number): void;
  RemoveFromContent(index: number, count: number, isUpdatePositions?: boolean): void;
  private_AddItemToRun(index: number, character: MathCharacter): void;
  MoveCursorToEndPos(): void;
  Set_Color?(color: CDocumentColor): void;
  Set_HighLight?(color: CDocumentColor): void;
  SetFontSize?(points: number): void;
  Set_MathForcedBreak?(isInsert: boolean, alignAt?: number): void;
}

/** An equation element. Each kind has the arguments that its getters name. */
export interface MathElement extends TextStyleSource, TextWriter {
  readonly Pr: { readonly type?: number };
  readonly Content: readonly MathArgument[];
  getBase?(): MathArgument;
  getIterator?(): MathArgument;
  getLowerIterator?(): MathArgument;
  getUpperIterator?(): MathArgument;
  getSubMathContent?(): MathArgument;
  getSupMathContent?(): MathArgument;
  getFName?(): MathArgument;
  getArgument?(): MathArgument;
  getContentElement?(row: number, column: number): MathArgument;
  getElement?(row: number): MathArgument;
  SetReviewTypeWithInfo?(type: number, info?: ReviewInfo): void;
  Set_Color?(color: CDocumentColor): void;
  Set_HighLight?(color: CDocumentColor): void;
  SetFontSize?(points: number): void;
  Set_MathForcedBreak?(isInsert: boolean, alignAt?: number): void;
  getPropsForWrite?(): Record<string, unknown>;
}

export type MathItem = MathRun | MathElement;

/** An argument of an element, or the root of an equation: runs and elements in order. */
export interface MathArgument extends TextStyleSource, TextWriter {
  readonly Content: readonly MathItem[];
  CurPos: number;
  readonly Paragraph?: unknown;
  Add_Text(text: string, paragraph?: unknown, mathStyle?: number, additionalData?: MathTextAdditionalData): void;
  Add_TextOnPos(position: number, text: string, mathStyle?: number): void;
  Add_Element(element: MathElement): MathElement;
  SplitContentByPos(position: number, isCurPos: boolean): MathItem[];
  ConcatToContent(position: number, items: readonly MathItem[]): void;
  Remove_FromContent(position: number, count: number): void;
  CopyTo(other: MathArgument, isSelected?: boolean): void;
  Correct_Content(isWithInner?: boolean): void;
  Correct_ContentPos(direction: number): void;
  MoveCursorToEndPos(): void;
  IsPlaceholder(): boolean;
  /** The elements around hold the selection that lies here. */
  selectInOwner(): void;
  SelectAll(direction?: number): void;
  /** The text before the cursor is complete: what is typed next is none. */
  closeText(): void;
  /** Takes the size and the formatting of another argument. */
  takeLook?(other: MathArgument): void;
}

/** A whole equation. */
export interface Equation {
  readonly Root: MathArgument;
  SetParagraph(paragraph: null): void;
  ApplyTextPr(properties: CTextPr, isIncreaseFontSize?: undefined, isApplyToAll?: boolean): void;
  /** Takes what the `math` element says of the whole. */
  getGlobalAttributes?(attributes: Readonly<Record<string, string>>): void;
}

type ElementClass = new (properties: object) => MathElement;

/** The classes of the equation model, which it offers through the namespace `KweMath`. */
export interface EquationClasses {
  readonly ParaMath: new () => Equation;
  readonly MathContent: new () => MathArgument;
  readonly Fraction: ElementClass;
  readonly Degree: ElementClass;
  readonly DegreeSubSup: ElementClass;
  readonly Radical: ElementClass;
  readonly Nary: ElementClass;
  readonly Delimiter: ElementClass;
  readonly GroupCharacter: ElementClass;
  readonly Accent: ElementClass;
  readonly BorderBox: ElementClass;
  readonly Phantom: ElementClass;
  readonly Box: ElementClass;
  readonly Bar: ElementClass;
  readonly Limit: ElementClass;
  readonly MathFunc: ElementClass;
  readonly Matrix: ElementClass;
  readonly EqArray: ElementClass;
}

export const equationClasses = KweMath as unknown as EquationClasses;

export const isMathRun = (item: { readonly Type: number } | undefined): item is MathRun => item?.Type === para_Math_Run;
