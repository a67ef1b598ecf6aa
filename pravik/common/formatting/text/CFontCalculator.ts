import type { CParagraphContentPos } from '../../../word/paragraph/caret/CParagraphContentPos.ts';
import {
  fontslot_ASCII,
  fontslot_CS,
  fontslot_EastAsia,
  fontslot_HAnsi,
  fontslot_None,
  fontslot_Unknown,
} from '../../base/codes/fontSlots.ts';
import type { CTextPr } from './CTextPr.ts';
import { fontNamed } from './FontReference.ts';

/** A run, as far as its fonts are asked for. */
interface FontRun {
  getCompiledPr(): CTextPr;
  GetFontSlotInRange(start: number, end: number): number;
  GetFontSlotByPosition(position: number): number;
}

interface FontParagraph {
  /** False for a paragraph in a selected cell: all of it counts. */
  IsSelectionUse(): boolean;
  Get_ParaContentPos(isSelection: boolean, isStart?: boolean): CParagraphContentPos;
  CheckRunContent(
    check: (run: FontRun, start: number, end: number) => boolean,
    start?: CParagraphContentPos,
    end?: CParagraphContentPos,
  ): boolean;
  GetNumberingTextPr(): CTextPr;
  GetParaEndCompiledPr(): CTextPr;
}

/** The content of a document, a cell or a shape, with its selection. */
export interface FontContent {
  IsNumberingSelection(): boolean;
  IsSelectionUse(): boolean;
  IsSelectionEmpty(): boolean;
  GetSelectedParagraphs(): readonly FontParagraph[];
  GetCurrentParagraph(isIgnoreSelection?: boolean): FontParagraph | null | undefined;
}

/** Null: nothing decided it yet. Unset: the texts differ. */
type Result<T> = T | null | undefined;

/** What both have, or the value of the first text. */
const common = <T>(result: Result<T>, value: T | undefined): Result<T> =>
  result === null || result === value ? value : undefined;

const knownSlots = [fontslot_ASCII, fontslot_EastAsia, fontslot_HAnsi, fontslot_CS];

/**
 * Finds the font, the size, bold, italic and the language that the interface shows for a selection. Each text counts with
 * the slot that its characters use. Characters that every slot could take, such as spaces, decide only where there are no
 * others.
 */
export class CFontCalculator {
  Bold: Result<boolean> = null;
  Italic: Result<boolean> = null;
  FontSize: Result<number> = null;
  FontName: Result<string> = null;
  Lang: Result<number> = null;
  BoldUnknown: Result<boolean> = null;
  ItalicUnknown: Result<boolean> = null;
  FontSizeUnknown: Result<number> = null;
  FontNameUnknown: Result<string> = null;
  LangUnknown: Result<number> = null;

  Reset(): void {
    Object.assign(this, new CFontCalculator());
  }

  /** Gives the record what the selection of a content has, or the text at its cursor. */
  Calculate(content: FontContent, textPr: CTextPr): void {
    this.Reset();
    if (content.IsNumberingSelection()) this.HandleNumberingSelection(content);
    else if (content.IsSelectionUse() && !content.IsSelectionEmpty()) this.HandleRegularSelection(content);
    else this.HandleNoSelection(content);
    this.CheckResult();
    textPr.Bold = this.Bold ?? undefined;
    textPr.Italic = this.Italic ?? undefined;
    textPr.FontSize = this.FontSize ?? undefined;
    textPr.FontFamily = fontNamed(this.FontName ?? undefined);
    textPr.Lang.Val = this.Lang ?? undefined;
  }

  private HandleNumberingSelection(content: FontContent): void {
    const paragraph = content.GetCurrentParagraph(true);
    if (paragraph) this.addText(fontslot_Unknown, paragraph.GetNumberingTextPr());
  }

  private HandleRegularSelection(content: FontContent): void {
    for (const paragraph of content.GetSelectedParagraphs()) {
      const ends = paragraph.IsSelectionUse()
        ? [true, false].map((one) => paragraph.Get_ParaContentPos(true, one))
        : [];
      const [start, end] = ends.sort((first, last) => first.Compare(last));
      let hasText = false;
      paragraph.CheckRunContent(
        (run, from, to) => {
          const slot = run.GetFontSlotInRange(from, to);
          if (slot === fontslot_None) return false;
          hasText = true;
          this.addText(slot, run.getCompiledPr());
          // Once everything differs, the rest of a long selection can change nothing.
          return this.isSettled;
        },
        start,
        end,
      );
      if (this.isSettled) return;
      if (!hasText) this.addText(fontslot_Unknown, paragraph.GetParaEndCompiledPr());
    }
  }

  private get isSettled(): boolean {
    const { Bold, Italic, FontSize, FontName, Lang } = this;
    return [Bold, Italic, FontSize, FontName, Lang].every((value) => value === undefined);
  }

  private HandleNoSelection(content: FontContent): void {
    const paragraph = content.GetCurrentParagraph();
    if (!paragraph) return;
    const cursor = paragraph.Get_ParaContentPos(false);
    const isFound = paragraph.CheckRunContent(
      (run, position) => {
        this.addText(run.GetFontSlotByPosition(position) || fontslot_Unknown, run.getCompiledPr());
        return true;
      },
      cursor,
      cursor,
    );
    if (!isFound) this.addText(fontslot_Unknown, paragraph.GetParaEndCompiledPr());
  }

  private addText(slots: number, textPr: CTextPr): void {
    const known = this.CheckUnknownFontSlot(slots, textPr);
    for (const slot of knownSlots) {
      if (!(known & slot)) continue;
      const isComplex = slot === fontslot_CS;
      this.Bold = common(this.Bold, isComplex ? textPr.BoldCS : textPr.Bold);
      this.Italic = common(this.Italic, isComplex ? textPr.ItalicCS : textPr.Italic);
      this.FontSize = common(this.FontSize, isComplex ? textPr.FontSizeCS : textPr.FontSize);
      this.FontName = common(this.FontName, textPr.GetFontFamily(slot));
      const { Val, EastAsia, Bidi } = textPr.Lang;
      this.Lang = common(this.Lang, isComplex ? Bidi : slot === fontslot_EastAsia ? EastAsia : Val);
    }
  }

  /** Takes the text of a slot that its characters leave open as such, and tells which slots are left. */
  CheckUnknownFontSlot(slot: number, textPr: CTextPr): number {
    if (slot === fontslot_Unknown) {
      const isComplex = textPr.CS || textPr.RTL;
      this.CheckBoldUnknown(isComplex ? textPr.BoldCS : textPr.Bold);
      this.CheckItalicUnknown(isComplex ? textPr.ItalicCS : textPr.Italic);
      this.CheckFontSizeUnknown(isComplex ? textPr.FontSizeCS : textPr.FontSize);
      this.CheckFontNameUnknown(textPr.GetFontFamily(isComplex ? fontslot_CS : fontslot_ASCII));
      this.LangUnknown = common(this.LangUnknown, isComplex ? textPr.Lang.Bidi : textPr.Lang.Val);
      return fontslot_None;
    }
    return slot === (fontslot_Unknown | fontslot_CS) ? fontslot_CS : slot;
  }

  private CheckBoldUnknown(value: boolean | undefined): void {
    this.BoldUnknown = common(this.BoldUnknown, value);
  }

  private CheckItalicUnknown(value: boolean | undefined): void {
    this.ItalicUnknown = common(this.ItalicUnknown, value);
  }

  private CheckFontSizeUnknown(value: number | undefined): void {
    this.FontSizeUnknown = common(this.FontSizeUnknown, value);
  }

  private CheckFontNameUnknown(value: string | undefined): void {
    this.FontNameUnknown = common(this.FontNameUnknown, value);
  }

  /** Texts whose slot is open decide where no other text does. */
  CheckResult(): void {
    if (this.Bold === null) {
      this.Bold = this.BoldUnknown ?? undefined;
      this.Italic = this.ItalicUnknown ?? undefined;
      this.FontSize = this.FontSizeUnknown ?? undefined;
      this.FontName = this.FontNameUnknown ?? undefined;
    }
    if (this.Lang === null) this.Lang = this.LangUnknown || undefined;
  }
}
