import { c_oKweDefaultPlaceholderName } from '../../common/base/codes/binary/documentControls.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { removeTracked } from '../forms/trackedText.ts';
import type { CDocPart } from '../glossary/CDocPart.ts';
import type { ContentControl } from './ContentControl.ts';
import { showPlaceholderPicture } from './pictureContent.ts';
import { placeholderOf, promptOf } from './placeholders.ts';

const equationFont = 'Cambria Math';

/** What controls around blocks and controls within a paragraph do alike. */
export const CSdtBase = methodsOf<ContentControl>()({
  // The text of the empty control

  GetPlaceholderText(): string {
    return promptOf(this)?.GetText({ ParaSeparator: '' }) ?? '';
  },

  /** Gives the control a placeholder text of its own; those that controls share stay as they are. */
  SetPlaceholderText(text: string): CDocPart | null {
    if (!text) {
      this.SetPlaceholder(undefined);
      return null;
    }
    const glossary = this.GetLogicDocument()?.GetGlossaryDocument?.();
    if (!glossary || text === this.GetPlaceholderText()) return null;
    // It looks as the one does that it takes the place of.
    const known = promptOf(this);
    const part = known ? glossary.partOfControl(known, this) : glossary.CreateDocPart(glossary.GetNewName());
    if (part !== known) this.SetPlaceholder(part.GetDocPartName());

    part.RemoveSelection();
    part.MoveCursorToStartPos(false);
    const textPr = part.GetFirstParagraph()?.GetDirectTextPr();
    const paraPr = part.GetFirstParagraph()?.GetDirectParaPr(true);
    part.ClearContent(true);
    const paragraph = part.GetFirstParagraph()!;
    const run = paragraph.MakeSingleRunParagraph();
    if (paraPr) paragraph.SetDirectParaPr(paraPr);
    // A prompt is no text that somebody follows the changes of.
    const look = textPr?.Copy() ?? new CTextPr();
    look.Merge(this.GetDefaultTextPr());
    run.Set_Pr(look);
    run.AddText(text);
    if (this.IsPlaceHolder() && !this.IsPicture()) this.private_FillPlaceholderContent();
    return part;
  },

  /** The placeholder for a copy of the control: one of its own is copied along. */
  private_CopyPlaceholder(): string | undefined {
    const glossary = this.GetLogicDocument()?.GetGlossaryDocument?.();
    if (!glossary) return this.GetPlaceholder();
    const part = placeholderOf(this);
    if (!part) return undefined;
    if (glossary.IsDefaultDocPart(part)) return this.GetPlaceholder();
    return part.Copy(glossary.GetNewName()).GetDocPartName();
  },

  ReplacePlaceHolderWithContent(option?: boolean): void {
    this.private_ReplacePlaceHolderWithContent(option);
  },
  ReplaceContentWithPlaceHolder(isSelect?: boolean, isForceUpdate?: boolean): void {
    this.private_ReplaceContentWithPlaceHolder(isSelect, isForceUpdate);
  },

  /** Empties the control, as its kind understands it. */
  ClearContentControlExt(): void {
    const parts = this.GetAllSubForms();
    if (parts.length) for (const part of parts) part.ClearContentControlExt();
    else if (this.IsCheckBox()) this.SetCheckBoxChecked(false);
    else if (!this.IsPicture()) {
      if (removeTracked(this)) return;
      this.private_ReplaceContentWithPlaceHolder();
      this.setDay(null);
    } else if (!this.IsPlaceHolder()) this.private_UpdatePictureContent();
  },

  /** The control shows the picture that waits for another one. */
  private_UpdatePictureContent(width?: number, height?: number): void {
    if (this.IsPicture()) this.editWhole(() => showPlaceholderPicture(this, width, height));
  },

  // Controls that are there until somebody has filled them in

  /** Runs all that changes the content at once as one edit; a change of settings is none. */
  editWhole(change: () => void, isEdit = true): void {
    this.runningEdits++;
    try {
      change();
    } finally {
      this.runningEdits--;
    }
    if (isEdit) this.endTemporary();
  },

  /**
   * The first edit of its content is the end of a temporary control. What it holds stays. Where nothing but controls is
   * open, people could not write on without it.
   */
  endTemporary(): void {
    if (this.runningEdits > 0 || !this.IsContentControlTemporary() || this.IsPlaceHolder()) return;
    if (this.GetLogicDocument()?.CanEdit?.() !== false) this.RemoveContentControlWrapper();
  },

  /** The control waits for an equation, and goes once there is one. */
  ApplyContentControlEquationPr(): void {
    const textPr = this.GetDefaultTextPr().Copy();
    textPr.SetItalic(true);
    textPr.SetFontFamily(equationFont);
    this.SetDefaultTextPr(textPr);
    this.SetContentControlEquation(true);
    this.SetContentControlTemporary(true);
    this.SetPlaceholder(c_oKweDefaultPlaceholderName.Equation);
    if (this.IsPlaceHolder()) this.private_FillPlaceholderContent();
  },
});
