import type { ParagraphContentDrawState } from '../../../word/paragraph/drawing/ParagraphContentDrawState.ts';
import type { CopyOptions } from '../../../word/run/copyOptions.ts';
import type { ParaRun } from '../../../word/run/ParaRun.ts';
import { fontslot_None } from '../../base/codes/fontSlots.ts';
import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import type { CTextMeasurer } from '../../fonts/CTextMeasurer.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { TYPE } from '../../text/KweBidi.ts';
import type { CTextPr } from './CTextPr.ts';
import { GetFontSlotByTextPr } from './GetFontSlotByTextPr.ts';

/** Widths are kept as whole numbers: millimetres times this. */
export const TEXTWIDTH_DIVIDER = 16384;

export const toFixedWidth = (width: number): number => (width * TEXTWIDTH_DIVIDER) | 0;

/** The empty cells of a form that gives each character a cell of its own. */
export interface CombGaps {
  /** Room before and behind the character in its cell. */
  LGap: number;
  RGap: number;
  CellW: number;
  /** The empty cells that follow, and what is drawn in each. */
  RGapCount: number;
  RGapCharCode: number;
  RGapCharWidth: number;
  RGapShift: number;
  RGapFontSlot: number;
  RGapFont: string | undefined;
}

export const gapFields: readonly (keyof CombGaps)[] = [
  'LGap',
  'RGap',
  'CellW',
  'RGapCount',
  'RGapCharCode',
  'RGapCharWidth',
  'RGapShift',
  'RGapFontSlot',
  'RGapFont',
];

/** What a run holds: a character, a space, a tab, a picture, a field's character and so on. */
export abstract class CRunElementBase implements Partial<CombGaps> {
  declare LGap?: number;
  declare RGap?: number;
  declare CellW?: number;
  declare RGapCount?: number;
  declare RGapCharCode?: number;
  declare RGapCharWidth?: number;
  declare RGapShift?: number;
  declare RGapFontSlot?: number;
  declare RGapFont?: string | undefined;

  /** One of the `para_` numbers. */
  abstract get Type(): number;
  abstract Copy(options?: CopyOptions): CRunElementBase;
  abstract Draw(
    x: number,
    y: number,
    graphics: CGraphicsBase,
    state: ParagraphContentDrawState,
    textPr: CTextPr,
    grapheme?: number,
  ): void;

  Get_Type(): number {
    return this.Type;
  }

  /** The element stands in no cell any longer. */
  protected forgetGaps(): void {
    for (const field of gapFields) delete this[field];
  }

  IsText(): boolean {
    return false;
  }
  IsSpace(): boolean {
    return false;
  }
  IsNBSP(): boolean {
    return false;
  }
  IsDigit(): boolean {
    return false;
  }
  IsPunctuation(): boolean {
    return false;
  }
  IsSentenceEndMark(): boolean {
    return false;
  }
  IsNumber(): boolean {
    return false;
  }
  IsPdfText(): boolean {
    return false;
  }
  IsMathText(): boolean {
    return false;
  }
  IsDrawing(): boolean {
    return false;
  }
  IsInline(): boolean {
    return true;
  }
  IsTab(): boolean {
    return false;
  }
  IsBreak(): boolean {
    return false;
  }
  IsLineBreak(): boolean {
    return false;
  }
  IsPageBreak(): boolean {
    return false;
  }
  IsColumnBreak(): boolean {
    return false;
  }
  IsParaEnd(): boolean {
    return false;
  }
  IsFieldChar(): boolean {
    return false;
  }
  /** The run whose look it has. */
  getLookRun(run: ParaRun): ParaRun {
    return run;
  }
  /** A footnote's or endnote's reference, or the mark in the note. */
  IsReference(): boolean {
    return false;
  }
  IsCombiningMark(): boolean {
    return false;
  }
  IsLigature(): boolean {
    return false;
  }
  IsLigatureContinue(): boolean {
    return false;
  }
  /** A word ends behind it. */
  IsSpaceAfter(): boolean {
    return false;
  }
  isHyphenAfter(): boolean {
    return false;
  }
  IsPlaceholder(): boolean {
    return false;
  }

  GetCodePoint(): number {
    return 0;
  }

  GetFontSlot(textPr: CTextPr): number {
    const codePoint = this.GetCodePoint();
    return codePoint ? GetFontSlotByTextPr(codePoint, textPr) : fontslot_None;
  }

  getBidiType(): number {
    return TYPE.ON;
  }

  /** The width of the content, in millimetres. */
  GetWidth(_textPr?: CTextPr): number {
    return 0;
  }

  /** The width that layout gave it on its line. */
  GetWidthVisible(): number {
    return this.GetWidth();
  }

  SetWidthVisible(_width: number, _textPr?: CTextPr): void {}

  /** The width that it takes in its line: nothing for what floats. */
  GetInlineWidth(): number {
    return this.GetWidth();
  }

  /** What the columns of a table, which come before its text, know of the width. */
  GetWidthForColumns(_textPr: CTextPr): number {
    return this.GetInlineWidth();
  }

  /** Measures what the shaper does not. */
  Measure(_measurer: CTextMeasurer, _textPr: CTextPr, _theme: CTheme | null, _run: ParaRun): void {}

  /** Whether layout may need to know this element's state again. */
  SaveRecalculateObject(): unknown {
    return null;
  }
  LoadRecalculateObject(_state: unknown): void {}

  /** Called before it leaves the document. */
  PreDelete(): void {}

  /** Learns its run, where it has a use for it. */
  SetParent?(run: ParaRun | null): void;

  GetRun(): ParaRun | null {
    return null;
  }

  GetInRunPos(): number {
    return this.GetRun()?.Content.indexOf(this) ?? -1;
  }

  GetAutoCorrectFlags(): number {
    return 0;
  }

  IsEqual(other: CRunElementBase): boolean {
    return this.Type === other.Type && this.GetCodePoint() === other.GetCodePoint();
  }

  Write_ToBinary(writer: CMemory): void {
    writer.WriteLong(this.Type);
  }

  /** Reads what `Write_ToBinary` wrote behind the type. */
  Read_FromBinary(_reader: FT_Stream2): void {}
}
