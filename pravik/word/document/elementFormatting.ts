/*
 * Passes formatting commands from a block element on to the paragraphs it covers, and reads
 * formatting back from them. Everything starts with GetCurrentParagraph, which fills a list; that
 * list is narrowed to the target paragraphs, and for most setters once more to those whose look
 * may change. Setters then call the method of the same name on each paragraph, while getters and
 * the level commands work on the wider target list. An empty list makes the setters do nothing.
 */
import { methodsOf } from '../../common/base/methods.ts';
import type { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import type { CDocumentShd, PlainShd } from '../../common/formatting/CDocumentShd.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { CParaTabs } from '../../common/formatting/paragraph/CParaTabs.ts';
import type { ParaSpacing } from '../../common/formatting/paragraph/ParaSpacing.ts';
import type { CTextFormattingPasteData } from '../../common/formatting/text/CTextFormattingPasteData.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { withoutReachedEnd } from '../content/reachedEnd.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { BorderSide, Fields, Indents } from '../paragraph/paragraphFormatting.ts';
import type { CDocumentContentElementBase } from './CDocumentContentElementBase.ts';
import { isLookKept } from './forms/findControl.ts';

/**
 * A side may be missing, null or undefined; the code here passes the record on as it is, so
 * telling these apart is left to the paragraph.
 */
export type ParagraphBorders = Partial<Record<BorderSide, CDocumentBorder | null | undefined>>;

/** Commands on paragraphs. An element that holds paragraphs hands them to those that are selected, or has the cursor. */
export const elementFormatting = methodsOf<CDocumentContentElementBase>()({
  getSelectedParagraphs(): Paragraph[] {
    const paragraphs: Paragraph[] = [];
    // The paragraphs come back through the array, and the returned one is ignored. An element that
    // leaves the array alone, as the default in elementCursor does, has no selected paragraphs.
    this.GetCurrentParagraph(false, paragraphs);
    return paragraphs;
  },

  /** The paragraphs that a command is for. */
  getTargetParagraphs(): readonly Paragraph[] {
    return withoutReachedEnd(this.getSelectedParagraphs());
  },

  /** Among others, a locked control keeps the look of its text. */
  getFormattedParagraphs(): Paragraph[] {
    // The filter builds a new array before a setter touches its first paragraph, so a change made
    // on the way can't alter which paragraphs are visited.
    return this.getTargetParagraphs().filter((paragraph) => !isLookKept(paragraph));
  },

  SetParagraphAlign(alignment?: number | null): void {
    for (const paragraph of this.getFormattedParagraphs()) paragraph.SetParagraphAlign(alignment);
  },
  SetParagraphIndent(indents: Indents): void {
    for (const paragraph of this.getFormattedParagraphs()) paragraph.SetParagraphIndent(indents);
  },
  SetParagraphSpacing(spacing: Fields<ParaSpacing>): void {
    for (const paragraph of this.getFormattedParagraphs()) paragraph.SetParagraphSpacing(spacing);
  },
  SetParagraphTabs(tabs?: CParaTabs | null): void {
    for (const paragraph of this.getFormattedParagraphs()) paragraph.SetParagraphTabs(tabs);
  },
  /** Of one paragraph, the selected words may be meant: the text that it stands in knows. */
  SetParagraphShd(shd?: PlainShd | CDocumentShd | null): void {
    const paragraphs = this.getFormattedParagraphs();
    const [first] = paragraphs;
    // On this path the paragraph's own SetParagraphShd isn't called from here: the parent decides
    // what gets the shading, and without a parent that has the method nothing happens. Several
    // paragraphs, or a single one without a selection in use, are shaded directly.
    if (paragraphs.length === 1 && first!.IsSelectionUse()) first!.Parent?.SetParagraphShd?.(shd);
    else for (const paragraph of paragraphs) paragraph.SetParagraphShd(shd);
  },
  SetParagraphStyle(name: string): void {
    for (const paragraph of this.getFormattedParagraphs()) paragraph.SetParagraphStyle(name);
  },
  SetParagraphContextualSpacing(isOn?: boolean | null): void {
    for (const paragraph of this.getFormattedParagraphs()) paragraph.SetParagraphContextualSpacing(isOn);
  },
  SetParagraphPageBreakBefore(isOn?: boolean | null): void {
    for (const paragraph of this.getFormattedParagraphs()) paragraph.SetParagraphPageBreakBefore(isOn);
  },
  SetParagraphKeepLines(isOn?: boolean | null): void {
    for (const paragraph of this.getFormattedParagraphs()) paragraph.SetParagraphKeepLines(isOn);
  },
  SetParagraphKeepNext(isOn?: boolean | null): void {
    for (const paragraph of this.getFormattedParagraphs()) paragraph.SetParagraphKeepNext(isOn);
  },
  SetParagraphWidowControl(isOn?: boolean | null): void {
    for (const paragraph of this.getFormattedParagraphs()) paragraph.SetParagraphWidowControl(isOn);
  },
  SetParagraphDefaultTabSize(size?: number | null): void {
    for (const paragraph of this.getFormattedParagraphs()) paragraph.SetParagraphDefaultTabSize(size);
  },
  SetParagraphBorders(borders?: ParagraphBorders | null): void {
    for (const paragraph of this.getFormattedParagraphs()) paragraph.SetParagraphBorders(borders);
  },
  SetParagraphPr(paraPr?: CParaPr | null): void {
    for (const paragraph of this.getFormattedParagraphs()) paragraph.SetParagraphPr(paraPr);
  },
  SetParagraphBidi(isRtl: boolean): void {
    for (const paragraph of this.getFormattedParagraphs()) paragraph.SetParagraphBidi(isRtl);
  },
  IncreaseDecreaseFontSize(isIncrease: boolean): void {
    for (const paragraph of this.getFormattedParagraphs()) paragraph.IncreaseDecreaseFontSize(isIncrease);
  },
  IncreaseDecreaseIndent(isIncrease: boolean): void {
    for (const paragraph of this.getFormattedParagraphs()) paragraph.IncreaseDecreaseIndent(isIncrease);
  },
  ClearParagraphFormatting(isClearParaPr?: boolean, isClearTextPr?: boolean): void {
    for (const paragraph of this.getFormattedParagraphs())
      paragraph.ClearParagraphFormatting(isClearParaPr, isClearTextPr);
  },
  PasteFormatting(data?: CTextFormattingPasteData | null): void {
    for (const paragraph of this.getFormattedParagraphs()) paragraph.PasteFormatting(data);
  },
  // One refusal is enough: if the second of three paragraphs can't change its level, the answer is
  // false and the third isn't asked. With no paragraphs the answer is true, as every gives for an
  // empty list.
  Can_IncreaseLevel(isIncrease: boolean): boolean {
    return this.getTargetParagraphs().every((paragraph) => paragraph.Can_IncreaseLevel(isIncrease));
  },
  // Paragraphs that keep their look are included here, just as in Can_IncreaseLevel, so both speak
  // of the same list. This method doesn't ask that one itself; a caller who wants all paragraphs
  // to move or none has to ask first.
  Increase_Level(isIncrease: boolean): void {
    for (const paragraph of this.getTargetParagraphs()) paragraph.Increase_Level(isIncrease);
  },

  // What they have in common

  GetCalculatedParaPr(): CParaPr | null {
    // For paragraphs A, B and C this gives A.Compare(B).Compare(C), so what Compare returns must
    // itself be comparable. A single paragraph gives its own properties without any comparing.
    // With none, the start value is null and the callback never runs, which is why common can be
    // taken as present there.
    const [first, ...others] = this.getTargetParagraphs();
    return others.reduce<CParaPr | null>(
      (common, paragraph) => common!.Compare(paragraph.GetCalculatedParaPr()!),
      first?.GetCalculatedParaPr() ?? null,
    );
  },
  GetCalculatedTextPr(): CTextPr | null {
    // Folded in the same way as the paragraph properties above, with null when there is no
    // paragraph.
    const [first, ...others] = this.getTargetParagraphs();
    return others.reduce<CTextPr | null>(
      (common, paragraph) => common!.Compare(paragraph.GetCalculatedTextPr()!),
      first?.GetCalculatedTextPr() ?? null,
    );
  },
  // Direct formatting isn't merged: the first target paragraph answers for all, even when the
  // others differ from it.
  GetDirectParaPr(isCopy?: boolean): CParaPr | null {
    return this.getTargetParagraphs()[0]?.GetDirectParaPr(isCopy) ?? null;
  },
  GetDirectTextPr(): CTextPr | null {
    return this.getTargetParagraphs()[0]?.GetDirectTextPr() ?? null;
  },
});
