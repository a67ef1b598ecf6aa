/*
 * Passes paragraph and text formatting commands down to the block elements they are meant for, and
 * reads back the formatting those elements share. Most setters hand a callback to commandElements,
 * which picks the elements and runs it on them through withAll. Selected list labels and frames
 * take paths of their own. For reading, the calculated getters merge the values of the elements
 * with commonOf, while the direct getters look at the first target element or at the level of the
 * selected label.
 */
import { methodsOf } from '../../common/base/methods.ts';
import type { CDocumentShd, PlainShd } from '../../common/formatting/CDocumentShd.ts';
import type { CFramePr } from '../../common/formatting/paragraph/CFramePr.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { CParaTabs } from '../../common/formatting/paragraph/CParaTabs.ts';
import type { ParaSpacing } from '../../common/formatting/paragraph/ParaSpacing.ts';
import { CTextFormattingPasteData } from '../../common/formatting/text/CTextFormattingPasteData.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { FontSize_IncreaseDecreaseValue } from '../../common/formatting/text/fontSizeSteps.ts';
import { ParaTextPr } from '../../common/formatting/text/ParaTextPr.ts';
import type { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { BlockContainer } from '../document/documentServices.ts';
import type { ParagraphBorders } from '../document/elementFormatting.ts';
import { docpostype_Content, selectionflag_Common } from '../document/elementTypes.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { Fields, Indents } from '../paragraph/paragraphFormatting.ts';
import type { kwe_CStyle } from '../styles/kwe_CStyle.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';
import { withoutReachedEnd } from './reachedEnd.ts';

type Element = CDocumentContentElementBase;

/**
 * Formatting commands. Each is for all of the content when its owner says so, for the drawing that the cursor is in, for
 * the selected elements, or for the one with the cursor.
 */
export const contentFormatting = methodsOf<CDocumentContentBase>()({
  /** Gives a command to whom it is for. Selected drawings have had theirs from the document. */
  commandElements(command: (element: Element) => void): unknown {
    // In a drawing the command is dropped here unless ApplyToAll is set. A negative ContentPos
    // gives false, every other way out undefined.
    if (this.isInDrawing() && !this.ApplyToAll) return undefined;
    if (this.CurPos.ContentPos < 0) return false;
    for (const element of this.getFormattedElements()) this.withAll(element, () => command(element));
    return undefined;
  },

  // ApplyToAll takes the whole list as it stands; only targets from the cursor or selection pass
  // through withoutReachedEnd.
  getMeantElements(): readonly Element[] {
    return this.ApplyToAll ? this.Content : withoutReachedEnd(this.getTargetElements());
  },

  /** Among others, a locked control keeps the look of its text. */
  getFormattedElements(): readonly Element[] {
    const elements = this.getMeantElements();
    // A control that is the only target does get the command. The targets are counted before
    // withoutReachedEnd, so a selection of two counts as several even if one of them falls away
    // there.
    if (this.getTargetElements().length < 2) return elements;
    return elements.filter((one) => !(one.IsBlockLevelSdt() && (one as CBlockLevelSdt).isLookKept()));
  },

  SetParagraphAlign(alignment?: number | null): unknown {
    return this.commandElements((one) => one.SetParagraphAlign(alignment));
  },
  SetParagraphSpacing(spacing: Fields<ParaSpacing>): unknown {
    return this.commandElements((one) => one.SetParagraphSpacing(spacing));
  },
  SetParagraphIndent(indents: Indents): unknown {
    return this.commandElements((one) => one.SetParagraphIndent(indents));
  },
  SetParagraphTabs(tabs?: CParaTabs | null): unknown {
    return this.commandElements((one) => one.SetParagraphTabs(tabs));
  },
  SetParagraphContextualSpacing(isOn?: boolean | null): unknown {
    return this.commandElements((one) => one.SetParagraphContextualSpacing(isOn));
  },
  SetParagraphKeepLines(isOn?: boolean | null): unknown {
    return this.commandElements((one) => one.SetParagraphKeepLines(isOn));
  },
  SetParagraphKeepNext(isOn?: boolean | null): unknown {
    return this.commandElements((one) => one.SetParagraphKeepNext(isOn));
  },
  SetParagraphWidowControl(isOn?: boolean | null): unknown {
    return this.commandElements((one) => one.SetParagraphWidowControl(isOn));
  },
  /** At the cursor, the box that the paragraph shares with its neighbours is meant. */
  SetParagraphBorders(borders?: ParagraphBorders | null): unknown {
    // With ApplyToAll, a selection or a drawing, the elements are chosen as for other commands.
    // The same happens if there is no current paragraph or it gives no box.
    const isSelected = this.ApplyToAll || this.Selection.Use || this.isInDrawing();
    const boxed = isSelected ? null : this.GetCurrentParagraph(true)?.getParagraphsInBox();
    if (boxed) {
      for (const paragraph of boxed) paragraph.SetParagraphBorders(borders);
      return undefined;
    }
    return this.commandElements((one) => one.SetParagraphBorders(borders));
  },
  SetParagraphPr(paraPr?: CParaPr | null): void {
    this.commandElements((one) => one.SetParagraphPr(paraPr));
  },
  SetParagraphBidi(isRtl: boolean): void {
    this.commandElements((one) => one.SetParagraphBidi(isRtl));
  },

  /** Tabs have no size of their own in a drawing: the text around it takes the new one. */
  SetParagraphDefaultTabSize(size?: number | null): unknown {
    // Goes past commandElements, whose test for drawings would stop it, and so works on the target
    // elements directly.
    if (this.CurPos.ContentPos < 0) return false;
    for (const element of this.getTargetElements())
      this.withAll(element, () => element.SetParagraphDefaultTabSize(size));
    return undefined;
  },

  SetParagraphStyle(name: string): unknown {
    // A selection of list labels is given up first, so that the style goes to the paragraphs and
    // not to their labels.
    if (!this.ApplyToAll && !this.isInDrawing()) this.RemoveNumberingSelection();
    return this.commandElements((one) => one.SetParagraphStyle(name));
  },

  /** Where text can be shaded by itself, a selection inside a paragraph is. */
  SetParagraphShd(shd?: PlainShd | CDocumentShd | null): unknown {
    // Shades text only if the selection lies in one paragraph and leaves out its end mark. Three
    // selected words get a text property; once the mark is selected too, the paragraph itself is
    // shaded.
    const { Use, Flag } = this.Selection;
    const element = this.getSingleElement();
    const isText =
      this.LogicDocument?.UseTextShd === true && Use && Flag === selectionflag_Common && element?.IsParagraph();
    if (isText && !this.ApplyToAll && !this.isInDrawing() && !element?.Selection_CheckParaEnd()) {
      this.AddToParagraph(new ParaTextPr({ Shd: shd }));
      return undefined;
    }
    return this.commandElements((one) => one.SetParagraphShd(shd));
  },

  /** Only the text of the document itself breaks into pages by command. */
  SetParagraphPageBreakBefore(isOn?: boolean | null): unknown {
    // Headers, footers and the like have another top content than the LogicDocument, and cells are
    // ruled out by IsInTable. In all these cases the command does nothing.
    const isMain = this.GetTopDocumentContent() === this.LogicDocument && !this.IsInTable();
    if (this.CurPos.Type !== docpostype_Content || !isMain) return undefined;
    return this.commandElements((one) => one.SetParagraphPageBreakBefore(isOn));
  },

  /** Whether the content lies in a cell, however deep. */
  IsInTable(): boolean {
    // Asks this content and every object on the path that leads to it, so a control inside a cell
    // counts too. Objects without the method answer undefined, which some takes as no.
    const holders: object[] = [this, ...this.GetDocumentPositionFromObject().map(({ Class }) => Class)];
    return holders.some((holder) => (holder as Partial<BlockContainer>).IsTableCellContent?.());
  },

  IncreaseDecreaseFontSize(isIncrease: boolean): unknown {
    // With labels selected, GetCalculatedTextPr reads the label of the current paragraph, and the
    // next size up or down from it is set. Without a known size nothing changes.
    if (this.IsNumberingSelection() && !this.ApplyToAll) {
      const size = this.GetCalculatedTextPr()?.FontSize;
      if (size !== undefined)
        this.AddToParagraph(new ParaTextPr({ FontSize: FontSize_IncreaseDecreaseValue(isIncrease, size) }), true);
      return undefined;
    }
    return this.commandElements((one) => one.IncreaseDecreaseFontSize(isIncrease));
  },

  IncreaseDecreaseIndent(isIncrease: boolean): unknown {
    // With labels selected, only the current element gets the command, and its own result is
    // returned.
    if (this.IsNumberingSelection()) return this.getCurrentElement()?.IncreaseDecreaseIndent(isIncrease);
    return this.commandElements((one) => one.IncreaseDecreaseIndent(isIncrease));
  },

  ClearParagraphFormatting(isClearParaPr?: boolean, isClearTextPr?: boolean): void {
    if (this.IsNumberingSelection() && !this.ApplyToAll) return;
    // Only an explicit false spares a kind of formatting; a flag left out counts as true. Calling
    // without arguments clears both.
    const flags = [isClearParaPr !== false, isClearTextPr !== false] as const;
    this.commandElements((one) => one.ClearParagraphFormatting(...flags));
  },

  PasteFormatting(data?: CTextFormattingPasteData | null): void {
    if (this.IsNumberingSelection() && !this.ApplyToAll) return;
    this.commandElements((one) => one.PasteFormatting(data));
  },

  // Levels of lists in drawings

  Can_IncreaseParagraphLevel(isIncrease: boolean): boolean {
    // One element that refuses is enough for false: if two of three paragraphs could change level,
    // none may.
    if (this.CurPos.ContentPos < 0 && !this.ApplyToAll) return false;
    return this.getMeantElements().every((element) =>
      this.withAll(element, () => element.Can_IncreaseLevel(isIncrease)),
    );
  },

  Increase_ParagraphLevel(isIncrease: boolean): void {
    // All elements are asked before the first is changed, so a selection is never moved halfway.
    // With ApplyToAll, the recalculation is left to the caller.
    if (!this.Can_IncreaseParagraphLevel(isIncrease)) return;
    for (const element of this.getMeantElements()) this.withAll(element, () => element.Increase_Level(isIncrease));
    if (!this.ApplyToAll) this.LogicDocument?.Recalculate?.();
  },

  // Frames

  /** All paragraphs of one frame change together. Behind a drop cap, the drop cap is meant. */
  SetParagraphFramePr(frame: Fields<CFramePr> | null, isDeleting = false): void {
    if (this.isInDrawing()) return;
    const [first, ...others] = this.getTargetElements();
    const frameOf = (element?: Element): CFramePr | null => (element?.IsParagraph() ? element.GetFramePr() : null);
    let owner: Element | null | undefined = first;
    // With a selection, the first element must have a frame and the following ones an equal one,
    // except that the last is not compared. With four selected, the second and third are held
    // against the first; one difference and nothing changes.
    if (this.Selection.Use) {
      const own = frameOf(first);
      if (!own || !others.slice(0, -1).every((element) => frameOf(element)?.Is_Equal(own))) return;
    } else if (first?.IsParagraph() && !frameOf(first)) {
      // At the cursor, a paragraph without a frame stands for the drop cap right before it. If
      // there is none, the owner is null and the command ends without effect, so this never puts a
      // frame on a plain paragraph.
      const previous = first.Get_DocumentPrev() as Element | null;
      owner = previous && frameOf(previous)?.DropCap !== undefined ? previous : null;
    }
    if (!owner?.IsParagraph()) return;
    // The owner is just one paragraph of the frame; the change goes to all that make it up, as
    // otherwise the frame would fall apart into unequal ones.
    for (const paragraph of (owner as Paragraph).Internal_Get_FrameParagraphs())
      paragraph.Set_FramePr(frame, isDeleting);
  },

  // What the formatting is

  GetCalculatedParaPr(): CParaPr | null {
    // Each element gives a copy, so the merged result is not the object that the element itself
    // holds.
    return this.commonOf((element) => element.GetCalculatedParaPr()?.Copy() ?? null);
  },

  GetCalculatedTextPr(): CTextPr | null {
    const label = this.getSelectedLabels()?.CurPara;
    // The label of the current paragraph comes first when labels are selected. If it has no text
    // properties, the elements are compared as usual.
    return label?.GetNumberingTextPr() ?? this.commonOf((element) => element.GetCalculatedTextPr());
  },

  commonOf<Pr extends { Compare(other: Pr): Pr }>(read: (element: Element) => Pr | null): Pr | null {
    let common: Pr | null = null;
    // Folds the values from left to right and skips elements that have none. For A, null, B, the
    // result is A, still A, then A.Compare(B). It stays null only if no element gives a value.
    for (const element of this.getMeantElements()) {
      const own = this.withAll(element, () => read(element));
      common = common && own ? common.Compare(own) : (common ?? own);
    }
    return common;
  },

  GetDirectTextPr(): CTextPr | null {
    // Reads the first target alone and merges nothing, so a mixed selection reports the formatting
    // of its start.
    const first = this.getTargetElements()[0];
    if (this.IsNumberingSelection() && !this.ApplyToAll) return this.getLabelLevel()?.GetTextPr() ?? null;
    return first ? this.withAll(first, () => first.GetDirectTextPr()) : null;
  },

  GetDirectParaPr(isCopy?: boolean): CParaPr | null {
    // While the cursor is in something other than the content itself, such as a drawing, there are
    // no direct paragraph properties to give.
    if (this.CurPos.Type !== docpostype_Content) return null;
    if (this.IsNumberingSelection()) return this.getLabelLevel()?.GetParaPr() ?? null;
    return this.getTargetElements()[0]?.GetDirectParaPr(isCopy) ?? null;
  },

  getLabelLevel(): ReturnType<Paragraph['getNumberingLevel']> {
    // Null when no labels are selected, when they have no current paragraph, or when that
    // paragraph has no level.
    const paragraph = this.getSelectedLabels()?.CurPara;
    return paragraph?.getNumberingLevel(paragraph.GetNumPr()) ?? null;
  },

  GetStyleFromFormatting(): kwe_CStyle | null {
    // In a selection over several paragraphs, the first one decides.
    return this.GetCurrentParagraph(false, null, { FirstInSelection: true })?.GetStyleFromFormatting() ?? null;
  },

  GetFormattingPasteData(isCalculated = false): CTextFormattingPasteData {
    // The calculated form holds what all meant elements have in common; the other form holds only
    // what is set directly at the start of the selection.
    if (isCalculated) return new CTextFormattingPasteData(this.GetCalculatedTextPr(), this.GetCalculatedParaPr());
    const paragraph = this.GetCurrentParagraph(false, null, { FirstInSelection: true });
    // Compared with false on purpose: without a paragraph the value is undefined, and the direct
    // text properties are read instead.
    const isOfDrawing = paragraph?.bFromDocument === false;
    const textPr = isOfDrawing ? paragraph.getPaintedTextPr() : this.GetDirectTextPr();
    return new CTextFormattingPasteData(textPr, this.GetDirectParaPr());
  },
});
