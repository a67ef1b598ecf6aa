import { para_Bookmark, para_Comment, para_PermEnd, para_PermStart } from '../../common/base/codes/paraItems.ts';
import { editor } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import { emptyRunOf, isShownRun, markPlaceholder } from '../forms/trackedText.ts';
import type { ParaMath } from '../math/ParaMath.ts';
import type { CParagraphContentBase, ParagraphItemParent } from '../paragraph/items/CParagraphContentBase.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CContentControlPr } from './CContentControlPr.ts';
import type { CInlineLevelSdt } from './CInlineLevelSdt.ts';
import type { CSdtPr } from './CSdtPr.ts';
import { newEquation } from './newEquation.ts';
import { promptOf } from './placeholders.ts';

const annotations: readonly number[] = [para_Bookmark, para_Comment, para_PermStart, para_PermEnd];

/** What a control within a paragraph holds: a text, or while there is none the placeholder. */
export const inlineSdtContent = methodsOf<CInlineLevelSdt>()({
  SetPr(given?: CSdtPr | null): void {
    if (given) this.setDescription(given);
  },

  OnChangePr(): void {
    this.Recalc_RunsCompiledPr();
    this.Paragraph?.OnContentChange();
    this.Refresh_RecalcData();
  },

  getFirstRun(): ParaRun | null {
    let first: ParaRun | null = null;
    this.CheckRunContent((run) => {
      first = run;
      return true;
    });
    return first;
  },

  makeSingleRun(): ParaRun {
    return this.MakeSingleRunElement(true);
  },

  GetInnerText(): string {
    let text = '';
    this.CheckRunContent((run) => {
      if (isShownRun(run)) text += run.textOfPart(0, run.Content.length);
      return false;
    });
    return text;
  },

  SetInnerText(text: string): void {
    if (!text) {
      this.private_ReplaceContentWithPlaceHolder(false);
      return;
    }
    this.editWhole(() => {
      this.private_ReplacePlaceHolderWithContent();
      emptyRunOf(this).AddText(text);
    });
  },

  GetAllDrawingObjects(into: ParaDrawing[] = []): ParaDrawing[] {
    this.CheckRunContent((run) => {
      for (const element of run.Content) if (element.IsDrawing()) into.push(element as ParaDrawing);
      return false;
    });
    return into;
  },

  /** Marks of comments and the like that lie inside. */
  GetAllAnnotationMarks(): CParagraphContentBase[] {
    return this.Content.filter(({ Type }) => annotations.includes(Type));
  },

  // The placeholder

  private_FillPlaceholderContent(): void {
    const source = promptOf(this)?.GetFirstParagraph();
    this.RemoveFromContent(0, this.Content.length);
    const items = source?.Content.flatMap((item) => item.Copy(false) ?? []) ?? [];
    for (const item of items.filter((one) => !one.IsEmpty())) this.AddToContent(this.Content.length, item);
    if (this.Content.length === 0) this.AddToContent(0, this.Paragraph!.createRun());
  },

  /** The control is filled from now on: an empty run waits for the text. */
  private_ReplacePlaceHolderWithContent(): void {
    if (!this.IsPlaceHolder() || !this.Paragraph) return;
    this.SetShowingPlcHdr(false);
    const isSelected = this.IsSelectionUse();
    this.RemoveSelection();
    const marks = this.GetAllAnnotationMarks();
    this.RemoveFromContent(0, this.Content.length);
    if (this.IsContentControlEquation()) this.ReplacePlaceholderEquation();
    else {
      const run = this.Paragraph.createRun();
      run.Set_Pr(this.GetDefaultTextPr().Copy());
      this.AddToContent(0, run);
    }
    for (const mark of marks) this.AddToContent(this.Content.length, mark);
    this.MoveCursorToStartPos();
    if (isSelected) this.SelectAll();
    this.endTemporary();
  },

  /** An empty equation is all that the control holds. */
  ReplacePlaceholderEquation(): ParaMath {
    const textPr = this.GetDefaultTextPr();
    this.RemoveSelection();
    this.RemoveFromContent(0, this.Content.length);
    const equation = newEquation();
    this.AddToContent(0, equation);
    equation.Apply_TextPr(textPr.Copy(), undefined, true);
    return equation;
  },

  private_ReplaceContentWithPlaceHolder(isSelect = true, isForceUpdate = false): void {
    if (!this.Paragraph || (this.IsPlaceHolder() && !isForceUpdate)) return;
    if (this.IsPlaceHolder()) {
      this.private_FillPlaceholderContent();
      return;
    }
    this.SetShowingPlcHdr(true);
    this.private_FillPlaceholderContent();
    this.MoveCursorToStartPos();
    if (isSelect) this.SelectContentControl();
  },

  RemoveContentControlWrapper(): void {
    const { Parent: parent } = this;
    const index = this.GetPosInParent();
    if (!parent || index < 0) return;
    const items = [...this.Content];
    const isCurrent = this.Paragraph?.GetClassesByPos(this.Paragraph.Get_ParaContentPos()).includes(this) ?? false;
    const current = items[this.State.ContentPos];
    this.RemoveFromContent(0, items.length);
    parent.RemoveFromContent(index, 1, true);
    for (const [offset, item] of items.entries()) parent.AddToContent(index + offset, item, true);
    if (isCurrent && current) this.Paragraph?.SetCurrentItem(current);
  },

  // Typing and deleting inside

  prepareForTyping(): boolean {
    if (!this.isOpen()) return false;
    this.followWrittenDay();
    this.private_ReplacePlaceHolderWithContent();
    this.endTemporary();
    return true;
  },

  handleRemoval(isOnAddText: boolean): boolean {
    // What takes no typing keeps its prompt.
    if (!this.IsPlaceHolder() || (isOnAddText && !this.isOpen())) {
      if (this.CanBeEdited()) this.followWrittenDay();
      return !this.isOpen() && !this.isSelectedFromOutside();
    }
    if (isOnAddText) {
      // Nothing of the new content is selected: the text goes on in it.
      this.RemoveSelection();
      this.private_ReplacePlaceHolderWithContent();
      // What is selected need not be where the cursor was last.
      this.MoveCursorToContentControl(true);
    } else if (this.CanBeDeleted() && !this.GetLogicDocument()?.IsFillingFormMode?.()) {
      if (!markPlaceholder(this)) this.removeWithContent();
      else {
        this.Paragraph?.RemoveSelection();
        this.MoveCursorOutsideElement(true);
      }
    }
    return true;
  },

  /** The selection holds more than the control, which then goes with the rest of it. */
  isSelectedFromOutside(): boolean {
    return this.Paragraph?.Selection.Use === true && this.IsSelectedAll() && this.CanBeDeleted();
  },

  onTextRemoved(): void {
    if (this.IsPlaceHolder() || !this.CanBeEdited()) return;
    if (this.IsContentControlTemporary()) this.endTemporary();
    else if (this.IsEmpty()) this.private_ReplaceContentWithPlaceHolder(false);
  },

  /**
   * A copy that was added goes with its text, and so does what was removed with the text around it, or can only go as a
   * whole. Any other control is empty again, and says what belongs into it.
   */
  onTextSettled(isAccepted: boolean, isRemoved: boolean): void {
    const isWhole = isRemoved || this.IsSolid() || this.IsPlaceHolder();
    const isGone = isAccepted ? isWhole && this.CanBeDeleted() : this.Pr.Id === undefined;
    if (isGone) this.Parent?.RemoveFromContent(this.GetPosInParent(), 1, true);
    else this.onTextRemoved();
  },

  /** The text is marked as removed, and the control is to go with it. Files say so of controls that end with their first edit. */
  leaveWithText(): void {
    const { Temporary, Lock } = this.Pr;
    this.leaving ??= { Temporary, Lock };
    if (!this.IsPlaceHolder()) this.SetContentControlTemporary(true);
    if (!this.CanBeDeleted()) this.SetContentControlLock(undefined);
  },
  onTextKept(): void {
    if (!this.leaving) return;
    const { Temporary, Lock } = this.leaving;
    this.leaving = null;
    this.SetContentControlTemporary(Temporary);
    this.SetContentControlLock(Lock);
  },

  IsInDocument(): boolean {
    let item: ParagraphItemParent | null = this;
    for (; item && 'GetPosInParent' in item; item = (item as unknown as CInlineLevelSdt).Parent)
      if ((item as unknown as CInlineLevelSdt).GetPosInParent() < 0) return false;
    return this.Paragraph?.IsUseInDocument() === true;
  },

  /** Takes the control out of the text; the cursor stays where it was. */
  removeWithContent(): void {
    const { Parent: parent, Paragraph: paragraph } = this;
    if (!parent || !paragraph || this.GetPosInParent() < 0) return;
    paragraph.RemoveSelection();
    // That may put a run before the control.
    this.MoveCursorOutsideElement(true);
    parent.RemoveFromContent(this.GetPosInParent(), 1, true);
    paragraph.Correct_Content();
  },

  MoveCursorOutsideForm(isBefore: boolean): void {
    this.GetLogicDocument()?.RemoveSelection?.();
    this.MoveCursorOutsideElement(isBefore);
  },

  // Formatting

  /** What the control shows as one thing is formatted as one. */
  isFormattedWhole(): boolean {
    return (
      this.IsPlaceHolder() ||
      this.IsDropDownList() ||
      this.IsComboBox() ||
      this.IsCheckBox() ||
      this.IsDatePicker() ||
      this.IsTextForm()
    );
  },

  takeFormatting(textPr: CTextPr | null | undefined, isIncrease?: boolean): boolean {
    const isWhole = this.isFormattedWhole();
    if (isWhole) this.Apply_TextPr(textPr, isIncrease, true);
    else if (this.IsSelectionUse() && this.IsSelectedAll()) this.rememberFormatting(textPr, isIncrease);
    return isWhole;
  },

  /** What formats all of the control holds for what is typed into it later. */
  rememberFormatting(textPr: CTextPr | null | undefined, isIncrease?: boolean): void {
    const next = this.GetDefaultTextPr().Copy();
    const compiled = isIncrease === undefined ? null : this.Get_CompiledTextPr();
    if (textPr) next.Merge(textPr);
    else if (compiled) {
      next.FontSize = compiled.GetIncDecFontSize(isIncrease!);
      next.FontSizeCS = compiled.GetIncDecFontSizeCS(isIncrease!);
    }
    this.SetDefaultTextPr(next);
  },

  Apply_TextPr(textPr: CTextPr | null | undefined, isIncrease?: boolean, isApplyToAll = false): void {
    const isWhole = isApplyToAll || this.isFormattedWhole();
    if (isWhole || this.IsSelectedAll()) this.rememberFormatting(textPr, isIncrease);
    this.CheckRunContent((run) => {
      if (isWhole || run.IsSelectionUse()) run.Apply_TextPr(textPr, isIncrease);
      return false;
    });
  },

  // The interface

  GetContentControlPr(): CContentControlPr {
    return CContentControlPr.of(this);
  },

  Document_UpdateInterfaceState(): void {
    editor?.sync_ContentControlCallback?.(this.GetContentControlPr());
  },
});
