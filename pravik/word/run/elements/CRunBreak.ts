/*
 * A break takes no room in the line, yet has a visible mark whose width is kept apart in
 * WidthVisible. Measuring gives that mark the width of a pilcrow, and Update_String then stretches
 * it for page and column breaks, so it has to come after Measure. Drawing uses whatever width was
 * set last, and does nothing unless marks are shown.
 */
import { fontslot_ASCII } from '../../../common/base/codes/fontSlots.ts';
import {
  break_Clear_None,
  break_Column,
  break_Line,
  break_Page,
  para_NewLine,
} from '../../../common/base/codes/paraItems.ts';
import type { CMemory } from '../../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../../common/base/memory/FT_Stream2.ts';
import type { CTextMeasurer } from '../../../common/fonts/CTextMeasurer.ts';
import { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { TYPE } from '../../../common/text/KweBidi.ts';
import type { ParagraphContentDrawState } from '../../paragraph/drawing/ParagraphContentDrawState.ts';
import { pilcrow } from './CRunParagraphMark.ts';
import { drawMarkLine } from './drawMarkLine.ts';

/** An arrow down and to the left. Few fonts have one, and those are large. */
function drawReturnArrow(graphics: CGraphicsBase, x: number, y: number, width: number): void {
  // All parts scale with the width: at width 10 the shaft runs from x + 9 to x + 1, 4 above y, and
  // the head reaches 2.5 to each side.
  const [left, right, line, tip] = [x + width * 0.1, x + width * 0.9, y - width * 0.4, width * 0.25];
  graphics.p_width(width * 100);
  graphics._s();
  // The stroke comes down on the right, turns left along the shaft, and a second stroke makes the
  // head.
  graphics._m(right, line - width * 0.7);
  graphics._l(right, line);
  graphics._l(left, line);
  graphics._m(left + tip, line - tip);
  graphics._l(left, line);
  graphics._l(left + tip, line + tip);
  graphics.ds();
  graphics._e();
}

/** Ends the line, the column or the page. */
export class CRunBreak extends CRunElementBase {
  BreakType: number;
  /** After a line break: from which floating objects the text keeps away. */
  Clear: number;
  Flags: {
    /** The break goes on at the top of the next page although nothing follows it there. */
    NewLine: boolean;
    /** The break was a cell's end in a spreadsheet. */
    sameCell?: boolean;
  } = { NewLine: true };
  Width = 0;
  WidthVisible = 0;

  constructor(breakType = break_Line, clear = break_Clear_None) {
    super();
    this.BreakType = breakType;
    this.Clear = clear;
  }

  get Type(): number {
    return para_NewLine;
  }

  override IsBreak(): boolean {
    return true;
  }
  override IsLineBreak(): boolean {
    return this.BreakType === break_Line;
  }
  override IsPageBreak(): boolean {
    return this.BreakType === break_Page;
  }
  override IsColumnBreak(): boolean {
    return this.BreakType === break_Column;
  }

  override getBidiType(): number {
    return TYPE.S;
  }

  override GetFontSlot(): number {
    return fontslot_ASCII;
  }

  /**
   * Layout gets zero whatever the mark measures; the mark's own width is given by GetWidthVisible.
   */
  override GetWidth(): number {
    return 0;
  }

  override GetWidthVisible(): number {
    return this.WidthVisible;
  }

  override SetWidthVisible(width: number): void {
    this.WidthVisible = width;
  }

  /**
   * Measuring again puts the mark of a page or column break back to the pilcrow's width until
   * Update_String is called.
   */
  override Measure(measurer: CTextMeasurer, textPr: CTextPr): void {
    measurer.SetFontSlot(fontslot_ASCII, textPr.getFontCoef());
    this.WidthVisible = measurer.MeasureCode(pilcrow).Width;
  }

  /** The mark of a page or column break fills the rest of its line. */
  Update_String(width: number): void {
    // A line break keeps its measured width. For the others a negative rest, in a line that is
    // already overfull, becomes 0.
    if (!this.IsLineBreak()) this.WidthVisible = Math.max(0, width);
  }

  override Draw(x: number, y: number, graphics: CGraphicsBase, state: ParagraphContentDrawState): void {
    if (!state.showsMarks()) return;
    if (this.IsLineBreak()) drawReturnArrow(graphics, x, y, this.WidthVisible);
    else drawMarkLine(graphics, x, y, this.WidthVisible, this.IsPageBreak() ? 'Page Break' : 'Column Break');
  }

  /**
   * Flags are not taken along: the copy starts with NewLine true and without sameCell.
   */
  override Copy(): CRunBreak {
    return new CRunBreak(this.BreakType, this.Clear);
  }

  /**
   * Clear and Flags do not count, so two line breaks that differ only in Clear are equal.
   */
  override IsEqual(other: CRunElementBase): boolean {
    return other instanceof CRunBreak && other.BreakType === this.BreakType;
  }

  /**
   * The order of the three values must match Read_FromBinary. The sameCell flag is not written, so
   * a break that has been read back lacks it.
   */
  override Write_ToBinary(writer: CMemory): void {
    super.Write_ToBinary(writer);
    writer.WriteLong(this.BreakType);
    writer.WriteLong(this.Clear);
    writer.WriteBool(this.Flags.NewLine);
  }

  /**
   * Reading starts at the break type, so whatever the base class wrote must have been consumed
   * before.
   */
  override Read_FromBinary(reader: FT_Stream2): void {
    this.BreakType = reader.GetLong();
    this.Clear = reader.GetLong();
    this.Flags = { NewLine: reader.GetBool() };
  }
}
