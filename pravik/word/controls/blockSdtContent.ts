import { c_oKweSdtLockType } from '../../common/base/codes/binary/documentControls.ts';
import { para_TextPr } from '../../common/base/codes/paraItems.ts';
import { CollaborativeEditing, editor } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { ParaTextPr } from '../../common/formatting/text/ParaTextPr.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import { markPlaceholder, runBesideRemoved } from '../forms/trackedText.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { Addable } from '../paragraph/paragraphEditing.ts';
import { writtenText } from '../paragraph/textRecords.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CBlockLevelSdt } from './CBlockLevelSdt.ts';
import { CContentControlPr } from './CContentControlPr.ts';
import type { CSdtPr } from './CSdtPr.ts';
import { newEquation } from './newEquation.ts';
import { promptOf } from './placeholders.ts';

/** What a control around blocks holds, and what typing and deleting do to it. */
export const blockSdtContent = methodsOf<CBlockLevelSdt>()({
  SetPr(given?: CSdtPr | null): void {
    if (given && !this.IsBuiltInTableOfContents()) this.takeSettings(given);
  },

  takeSettings(given: CSdtPr): void {
    this.setDescription(given);
    if (given.BorderColor) this.setBorderColor(given.BorderColor.Copy());
    if (given.ShdColor) this.setShdColor(given.ShdColor.Copy());
  },

  OnChangePr(): void {
    this.Refresh_RecalcData2(0);
  },
  Refresh_RecalcData(): void {
    this.Refresh_RecalcData2(0);
  },

  IsEmpty(): boolean {
    return this.Content.IsEmpty();
  },

  getFirstRun(): ParaRun | null {
    const first = this.Content.Content[0];
    const run = first?.IsParagraph() ? (first as Paragraph).Content[0] : null;
    return run?.IsRun() && !run.IsParaEndRun() ? run : null;
  },

  makeSingleRun(): ParaRun {
    const { Content: content } = this;
    if (content.Content.length > 1) content.RemoveFromContent(1, content.Content.length - 1, false);
    if (!content.Content[0]?.IsParagraph()) content.ClearContent(true);
    return (content.Content[0] as Paragraph).MakeSingleRunParagraph(true);
  },

  getBlocks(): readonly CDocumentContentElementBase[] {
    return this.Content.Content;
  },

  GetInnerText(): string {
    return this.Content.GetText(writtenText).replace(/\n$/, '');
  },

  /** Puts a text in the place of all that the control holds, in the formatting of what was there first. */
  SetInnerText(text: string): void {
    const beside = runBesideRemoved(this);
    if (beside) {
      beside.AddText(text);
      return;
    }
    this.private_ReplacePlaceHolderWithContent(true);
    const first = this.GetFirstParagraph();
    const textPr = first?.GetFirstRunPr().Copy();
    const endPr = first?.TextPr.Value.Copy();
    const paraPr = first?.GetDirectParaPr(true);
    this.Content.ClearContent(false);
    const paragraph = this.Content.createParagraph();
    const run = paragraph.createRun();
    if (textPr) run.Set_Pr(textPr);
    run.AddText(text);
    paragraph.AddToContent(0, run);
    if (paraPr) paragraph.SetDirectParaPr(paraPr);
    if (endPr) paragraph.setMarkTextPr(endPr);
    this.Content.AddToContent(0, paragraph);
  },

  /** Leaves one empty paragraph, formatted for what is typed into it: it has the style of the first one. */
  ClearContentControl(): void {
    const [first] = this.Content.Content;
    const paragraph = this.Content.createParagraph();
    if (first?.IsParagraph()) paragraph.SetDirectParaPr((first as Paragraph).GetDirectParaPr(true));
    paragraph.setMarkTextPr(this.GetDefaultTextPr());
    this.Content.RemoveSelection();
    this.Content.AddToContent(0, paragraph, false);
    this.Content.RemoveFromContent(1, this.Content.Content.length - 1, false);
    this.Content.MoveCursorToStartPos(false);
  },

  // The placeholder

  private_FillPlaceholderContent(): void {
    const source = promptOf(this);
    this.ClearContentControl();
    if (!source) return;
    const blocks = source.Content.map((element) => element.Copy(this.Content));
    const [cleared] = this.Content.Content as Paragraph[];
    if (blocks[0]?.IsParagraph()) (blocks[0] as Paragraph).SetDirectParaPr(cleared!.GetDirectParaPr(true));
    for (const [index, block] of blocks.entries()) this.Content.AddToContent(index, block, false);
    this.Content.RemoveFromContent(blocks.length, 1, false);
    this.Content.MoveCursorToStartPos(false);
  },

  private_ReplacePlaceHolderWithContent(isSkipTemporaryCheck = false): void {
    if (!this.IsPlaceHolder()) return;
    this.SetShowingPlcHdr(false);
    this.ClearContentControl();
    if (this.IsContentControlEquation()) this.putEmptyEquation();
    if (!isSkipTemporaryCheck) this.endTemporary();
  },

  private_ReplaceContentWithPlaceHolder(isSelect = true, isForceUpdate = false): void {
    if (this.IsPlaceHolder() && !isForceUpdate) return;
    this.SetShowingPlcHdr(true);
    this.private_FillPlaceholderContent();
    if (isSelect) this.SelectContentControl();
  },

  putEmptyEquation(): void {
    const paragraph = this.Content.Content[0] as Paragraph;
    const equation = newEquation();
    paragraph.AddToContent(0, equation);
    equation.MoveCursorToStartPos();
    paragraph.SetCurrentItem(equation);
  },

  IsInDocument(): boolean {
    return this.IsUseInDocument();
  },

  removeWithContent(): void {
    this.RemoveThisFromParent(true);
  },

  /** What the control holds stays in its place. */
  RemoveContentControlWrapper(): void {
    const parent = this.Parent as CBlockLevelSdt['Content'] | null;
    if (!parent || this.Index < 0) return;
    const index = this.Index;
    const isCurrent = parent.CurPos.ContentPos === index;
    const { ContentPos } = this.Content.CurPos;
    const blocks = [...this.Content.Content];
    this.Content.Internal_Content_RemoveAll();
    parent.RemoveFromContent(index, 1, false);
    for (const [offset, block] of blocks.entries()) parent.AddToContent(index + offset, block, false);
    if (isCurrent) parent.CurPos.ContentPos = index + ContentPos;
  },

  // Typing and deleting

  Remove(
    direction = 1,
    isRemoveWholeElement = false,
    isOnlySelection = false,
    isOnAddText = false,
    isWord = false,
  ): boolean {
    const document = this.LogicDocument;
    // What takes no typing keeps its prompt.
    if (this.IsPlaceHolder() && (!isOnAddText || this.isOpen())) {
      if (!this.CanBeDeleted() && !isOnAddText) return true;
      if (!isOnAddText && document?.IsFillingFormMode?.()) return false;
      if (!isOnAddText && markPlaceholder(this)) return true;
      this.private_ReplacePlaceHolderWithContent();
      return isOnAddText;
    }
    if (!this.isOpen() && !this.isSelectedFromOutside()) return true;
    this.followWrittenDay();
    const isRemoved = this.Content.Remove(direction, isRemoveWholeElement, isOnlySelection, isOnAddText, isWord);
    if (isRemoved && this.IsContentControlTemporary()) {
      this.endTemporary();
      return isRemoved;
    }
    if (!this.IsEmpty() || isOnAddText || (isRemoveWholeElement && !isRemoved)) return isRemoved;
    this.private_ReplaceContentWithPlaceHolder(false);
    return true;
  },

  /** The selection holds more than the control, which then goes with the rest of it. */
  isSelectedFromOutside(): boolean {
    const parent = this.Parent as CBlockLevelSdt['Content'] | null;
    return parent !== null && parent.getSelectedElements().length > 1 && this.IsSelectedAll() && this.CanBeDeleted();
  },

  AddToParagraph(item: Addable): void {
    const isFormatting = item.Type === para_TextPr;
    if (!isFormatting && !this.isOpen()) return;
    if (!isFormatting) {
      this.followWrittenDay();
      this.editWhole(() => {
        this.private_ReplacePlaceHolderWithContent(true);
        this.Content.AddToParagraph(item);
      });
      return;
    }
    if (this.IsPlaceHolder()) this.rememberFormatting((item as ParaTextPr).Value);
    this.formatText((content) => content.AddToParagraph(item));
  },

  IncreaseDecreaseFontSize(isIncrease: boolean): void {
    const shown = this.IsPlaceHolder() ? this.getFirstRun()?.Get_CompiledPr(false) : null;
    if (shown) {
      const next = new CTextPr();
      next.FontSize = shown.GetIncDecFontSize(isIncrease);
      next.FontSizeCS = shown.GetIncDecFontSizeCS(isIncrease);
      this.rememberFormatting(next);
    }
    this.formatText((content) => content.IncreaseDecreaseFontSize(isIncrease));
  },

  /** What was chosen from a list has one look, and so has the placeholder. */
  formatText(command: (content: CBlockLevelSdt['Content']) => void): void {
    const isWhole = this.IsPlaceHolder() || this.IsComboBox() || this.IsDropDownList();
    if (isWhole) this.Content.SetApplyToAll(true);
    command(this.Content);
    if (isWhole) this.Content.SetApplyToAll(false);
  },

  rememberFormatting(textPr: CTextPr): void {
    const next = this.GetDefaultTextPr().Copy();
    next.Merge(textPr);
    this.SetDefaultTextPr(next);
  },

  /** Tells the running check whether the control's own lock forbids an edit. */
  CheckContentControlEditingLock(): void {
    const { Lock } = this.Pr;
    const isLocked = Lock === c_oKweSdtLockType.SdtContentLocked || Lock === c_oKweSdtLockType.ContentLocked;
    if (isLocked) CollaborativeEditing?.Add_CheckLock(true);
    else this.getSurroundingSdt()?.CheckContentControlEditingLock();
  },

  getSurroundingSdt(): CBlockLevelSdt | null {
    return this.getSurroundingControl() as CBlockLevelSdt | null;
  },

  RemoveThisFromParent(isUpdatePosition = false): void {
    const parent = this.Parent as CBlockLevelSdt['Content'] | null;
    const index = this.Index;
    if (!parent || index < 0) return;
    const at = parent.CurPos.ContentPos;
    const isLast = index === parent.Content.length - 1;
    parent.RemoveFromContent(index, 1);
    if (!isUpdatePosition || at !== index) return;
    if (isLast) parent.MoveCursorToEndPos(false);
    else parent.getCurrentElement()?.MoveCursorToStartPos(false);
  },

  // The interface

  GetContentControlPr(): CContentControlPr {
    return CContentControlPr.of(this);
  },
  Document_UpdateInterfaceState(): void {
    editor?.sync_ContentControlCallback?.(this.GetContentControlPr());
  },
});
