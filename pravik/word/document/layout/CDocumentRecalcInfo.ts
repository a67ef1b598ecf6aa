import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { BlockElement, RecalcInfo } from '../documentServices.ts';

/** A page can end before a line of an element, which keeps with another one where it is not that itself. */
export interface PageEnd {
  first: BlockElement;
  line: number;
  element: Paragraph;
}

/** What elements agree on while they are laid out, when one of them asks that an earlier one is laid out differently. */
export class CDocumentRecalcInfo implements RecalcInfo {
  WidowControlParagraph: Paragraph | null = null;
  WidowControlLine = -1;
  WidowControlReset = false;
  /** The first paragraph of those that must go on to the next page together, and the element that they keep with. */
  KeepNextParagraph: BlockElement | null = null;
  KeepNextEndParagraph: BlockElement | null = null;
  FrameRecalc = false;
  NeedRecalculateFromStart = false;
  Paused = false;
  IsRowAlone = false;
  TurnedLevels = 0;

  Can_RecalcObject(): boolean {
    return !this.Paused && !this.WidowControlParagraph && !this.KeepNextParagraph && !this.FrameRecalc;
  }

  Can_RecalcWidowControl(): boolean {
    return !this.Paused && this.WidowControlParagraph === null;
  }

  Set_WidowControl(paragraph: Paragraph, line: number): void {
    this.WidowControlParagraph = paragraph;
    this.WidowControlLine = line;
    this.WidowControlReset = false;
  }

  Check_WidowControl(paragraph: Paragraph, line: number): boolean {
    return this.WidowControlParagraph === paragraph && this.WidowControlLine === line;
  }

  Need_ResetWidowControl(): void {
    this.WidowControlReset = true;
  }

  Reset_WidowControl(): void {
    if (!this.WidowControlReset) return;
    this.WidowControlParagraph = null;
    this.WidowControlLine = -1;
    this.WidowControlReset = false;
  }

  Set_KeepNext(first: BlockElement, end: BlockElement): void {
    this.KeepNextParagraph = first;
    this.KeepNextEndParagraph = end;
  }

  /** Whether an element must begin on the next page. */
  Check_KeepNext(element: BlockElement): boolean {
    return this.KeepNextParagraph === element;
  }

  Check_KeepNextEnd(element: BlockElement): boolean {
    return this.KeepNextEndParagraph === element;
  }

  /** The page before is to end at a place, if nothing else is asked of it. */
  endPageAt({ first, line, element }: PageEnd): boolean {
    if (!this.Can_RecalcObject()) return false;
    if (line > 0) this.Set_WidowControl(element, line);
    else this.Set_KeepNext(first, element);
    return true;
  }

  Reset(): void {
    this.WidowControlParagraph = null;
    this.WidowControlLine = -1;
    this.WidowControlReset = false;
    this.KeepNextParagraph = null;
    this.KeepNextEndParagraph = null;
  }

  Set_NeedRecalculateFromStart(isNeeded: boolean): void {
    this.NeedRecalculateFromStart = isNeeded;
  }
}
