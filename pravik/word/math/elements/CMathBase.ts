import { para_Math_Composition } from '../../../common/base/codes/paraItems.ts';
import { reviewtype_Common } from '../../../common/base/codes/textFormatting.ts';
import { editor, g_oTableId } from '../../../common/base/globals.ts';
import type { CMemory } from '../../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../../common/base/memory/FT_Stream2.ts';
import { addMethods, type MethodsBeyond } from '../../../common/base/methods.ts';
import { ReviewInfo } from '../../../common/formatting/ReviewInfo.ts';
import { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import type { ParagraphContentDrawState } from '../../paragraph/drawing/ParagraphContentDrawState.ts';
import { CParagraphContentWithParagraphLikeContent } from '../../paragraph/items/CParagraphContentWithParagraphLikeContent.ts';
import type { ContainerChangeClass } from '../../paragraph/items/containerChanges.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { CopyOptions } from '../../run/copyOptions.ts';
import { OperatorKind } from '../characters/operatorKinds.ts';
import { CMathContent, type MathItem } from '../content/CMathContent.ts';
import type { MathTextAndStyles } from '../input/text/MathTextAndStyles.ts';
import { CMathArgSize } from '../layout/CMathArgSize.ts';
import type { GapKind, ObjectWithGaps } from '../layout/CMathGapsInfo.ts';
import {
  CMathBounds,
  CMathPosition,
  type CMathRecalculateInfo,
  CMathSize,
  type MathPositionInfo,
} from '../layout/records.ts';
import { CMathMenuBase } from '../menu/CMathMenuBase.ts';
import type { ParaMath } from '../ParaMath.ts';
import type { CMathPr, PlainProperties } from './CMathPr.ts';
import { CChangesMathBaseAddItems, CChangesMathBaseRemoveItems } from './elementChanges.ts';
import { mathBaseCursor } from './mathBaseCursor.ts';
import { mathBaseFormatting } from './mathBaseFormatting.ts';
import { mathBaseLayout } from './mathBaseLayout.ts';
import { mathBaseMenu } from './mathBaseMenu.ts';
import { mathBaseReview } from './mathBaseReview.ts';
import type { MathPart } from './parts.ts';

const groups = [mathBaseLayout, mathBaseFormatting, mathBaseCursor, mathBaseMenu, mathBaseReview] as const;

export interface CMathBase extends MethodsBeyond<CParagraphContentWithParagraphLikeContent, typeof groups> {}

/** An element of an equation: a fraction, a root, brackets. Its arguments are its content. */
export abstract class CMathBase extends CParagraphContentWithParagraphLikeContent implements ObjectWithGaps {
  readonly Type = para_Math_Composition;
  /** A `MATH_` number. */
  abstract readonly kind: number;
  /** The number under which the element travels. */
  abstract readonly ClassType: number;
  abstract readonly Pr: CMathPr;
  declare Content: CMathContent[];
  ParaMath: ParaMath | null = null;
  /** The formatting of the element's own signs. */
  CtrPrp = new CTextPr();
  CompiledCtrPrp: CTextPr | null = null;
  /** The size of the signs in points, as the equation has it here. */
  fontSize = 0;
  ArgSize = new CMathArgSize();
  size = new CMathSize();
  /** The upper left corner, from the start of the equation on its line. */
  pos = new CMathPosition();
  Bounds = new CMathBounds();
  bOneLine = true;
  GapLeft = 0;
  GapRight = 0;
  /** The properties have changed: what follows from them must be made anew. */
  RecalcInfo = { bCtrPrp: true, bProps: true };
  ReviewInfo: ReviewInfo | undefined = undefined;

  constructor() {
    super();
    const document = editor?.WordControl?.m_oLogicDocument as { IsTrackRevisions?(): boolean } | null | undefined;
    if (!editor?.isPresentationEditor && document?.IsTrackRevisions?.()) {
      this.ReviewInfo = ReviewInfo.createAdd();
      this.ReviewInfo.Update();
    }
  }

  /** Ends the construction: takes the properties and so many arguments, of which some may be given. */
  protected init(properties: PlainProperties | undefined, count: number): void {
    if (properties) {
      this.Pr.Set_FromObject(properties);
      if (properties['ctrPrp'] instanceof CTextPr) this.CtrPrp = properties['ctrPrp'];
    }
    this.Pr.ctrPr.SetRPr(this.CtrPrp);
    const given = (properties?.['content'] as CMathContent[] | undefined) ?? [];
    this.Content = Array.from(
      { length: Math.max(count, given.length) },
      (_, index) => given[index] ?? new CMathContent(),
    );
    for (const argument of this.Content) this.adoptArgument(argument);
    this.fillContent();
    this.register();
  }

  adoptArgument(argument: CMathContent): void {
    argument.ParentElement = this;
    argument.Parent = this;
    argument.bRoot = false;
  }

  /** Another argument, with nothing in it. */
  protected createArgument(): CMathContent {
    const argument = this.Content[0]!.createLike();
    this.adoptArgument(argument);
    argument.SetParagraph(this.Paragraph);
    argument.Set_ParaMath(this.ParaMath);
    argument.Correct_Content();
    return argument;
  }

  /** Called whenever the arguments have changed, for what is made of them. */
  fillContent(): void {}

  createLike(): CMathBase {
    return new (this.constructor as new (properties?: PlainProperties) => CMathBase)(this.propertiesForCopy());
  }

  protected propertiesForCopy(): PlainProperties {
    return { ...this.Pr.toObject(), ctrPrp: this.CtrPrp.Copy() };
  }

  /** The element comes whole, whatever of it is selected. */
  override Copy(_isSelected?: boolean, options?: CopyOptions): CMathBase {
    const copy = this.createLike();
    if (options?.CopyReviewPr && this.ReviewInfo) copy.SetReviewTypeWithInfo(this.GetReviewType(), this.ReviewInfo);
    this.Content.forEach((argument, index) => {
      const target = copy.Content[index];
      if (target) argument.CopyTo(target, false, options);
    });
    return copy;
  }

  override contentChange(isAdd: boolean): ContainerChangeClass {
    return isAdd ? CChangesMathBaseAddItems : CChangesMathBaseRemoveItems;
  }

  override SetParagraph(paragraph: Paragraph | null): void {
    this.Paragraph = paragraph;
    for (const argument of this.Content) argument.SetParagraph(paragraph);
  }

  Set_ParaMath(equation: ParaMath | null): void {
    this.ParaMath = equation;
    for (const argument of this.Content) argument.Set_ParaMath(equation);
  }

  /** Nothing but an element is as it is: it counts even with empty arguments. */
  override IsEmpty(): boolean {
    return false;
  }

  override isRemovedWhole(): boolean {
    return true;
  }

  override CorrectContent(): void {
    this.Correct_Content(true);
  }

  Correct_Content(isWithInner = true): void {
    if (isWithInner) for (const argument of this.Content) argument.Correct_Content(true);
  }

  override Recalc_RunsCompiledPr(): void {
    this.RecalcInfo.bCtrPrp = true;
    for (const argument of this.Content) argument.Recalc_RunsCompiledPr();
  }

  // What kinds of elements decide, beginning with their layout

  /** Chooses the element's own step in size. */
  settleSize(_info: CMathRecalculateInfo): void {}

  /** Makes what follows from the properties. */
  ApplyProperties(_info?: CMathRecalculateInfo): void {}

  /** Tells the arguments how large they are. */
  prepareArguments(argSize: CMathArgSize, info: CMathRecalculateInfo): void {
    for (const argument of this.Content) this.prepareArgument(argument, argSize, info);
  }

  /** Finds the size from the sizes of the arguments, without the gaps around the element. */
  abstract recalculateSize(): void;

  /** Places signs and arguments, from the upper left corner of what the gaps surround. */
  abstract placeParts(x: number, top: number, info: MathPositionInfo): void;

  /** The argument that may spread over lines; -1 for none. */
  getBreakArgument(): number {
    return -1;
  }

  /** Whether it stands for an operator, at which a line may end, or ends in any case. */
  getOperatorBreak(): 'possible' | 'forced' | null {
    return null;
  }

  /** What stands before that argument, or behind it. */
  getEdge(_isEnd: boolean): MathPart | null {
    return null;
  }

  /** Draws lines and signs, from the upper left corner on the page. */
  drawSigns(_state: ParagraphContentDrawState, _x: number, _top: number): void {}

  drawArguments(state: ParagraphContentDrawState): void {
    for (const argument of this.Content) if (this.Is_ContentUse(argument)) argument.Draw_Elements(state);
  }

  /** A hidden degree or limit is not shown. */
  Is_ContentUse(argument: CMathContent): boolean {
    return this.Content.includes(argument);
  }

  getGapKind(): GapKind {
    return { operator: OperatorKind.Default };
  }

  // The menu

  Get_InterfaceProps(): CMathMenuBase {
    return new CMathMenuBase(this);
  }

  getMenuFields(): object {
    return {};
  }

  Apply_MenuProps(_properties: CMathMenuBase): void {}

  /** What takes the place of the element when the interface removes it. */
  Get_DeletedItemsThroughInterface(_properties: CMathMenuBase): MathItem[] | null {
    return null;
  }

  Can_ModifyArgSize(): boolean {
    return true;
  }

  Can_InsertForcedBreak(): boolean {
    return false;
  }

  Can_DeleteForcedBreak(): boolean {
    return false;
  }

  Get_AlignBrk(line: number, isBreakBefore: boolean): number | null {
    const index = this.getBreakArgument();
    return this.bOneLine || index < 0 ? null : this.Content[index]!.Get_AlignBrk(line, isBreakBefore);
  }

  Displace_BreakOperator(isForward: boolean, isBreakBefore: boolean, operators: number): boolean {
    return this.Content[this.State.ContentPos]?.Displace_BreakOperator(isForward, isBreakBefore, operators) ?? true;
  }

  // Text and files

  abstract GetTextOfElement(target?: MathTextAndStyles | boolean, isSelectedText?: boolean): MathTextAndStyles;

  getPropsForWrite(): Record<string, unknown> {
    return this.Pr.toObject();
  }

  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(this.ClassType);
    writer.WriteString2(this.Id);
    writer.WriteLong(this.Content.length);
    for (const argument of this.Content) writer.WriteString2(argument.Id);
    this.Pr.Write_ToBinary(writer);
    this.CtrPrp.Write_ToBinary(writer);
    writer.WriteLong(this.GetReviewType());
    writer.WriteBool(!this.ReviewInfo);
    this.ReviewInfo?.Write_ToBinary(writer);
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    Object.assign(this, { Id: reader.GetString2() });
    this.Content = [];
    for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--) {
      // A place in the list has a meaning: one that is not known stays empty.
      const argument = g_oTableId.Get_ById<CMathContent>(reader.GetString2()) ?? new CMathContent();
      this.adoptArgument(argument);
      this.Content.push(argument);
    }
    this.Pr.Read_FromBinary(reader);
    this.CtrPrp = new CTextPr();
    this.CtrPrp.Read_FromBinary(reader);
    this.Pr.ctrPr.SetRPr(this.CtrPrp);
    reader.GetLong();
    this.ReviewInfo = reader.GetBool() ? undefined : ReviewInfo.fromBinary(reader);
    this.fillContent();
  }

  GetReviewType(): number {
    return this.ReviewInfo?.getType() ?? reviewtype_Common;
  }

  GetReviewInfo(): ReviewInfo | undefined {
    return this.ReviewInfo;
  }
}
addMethods(CMathBase, groups);
