/*
 * Keeps one space and the different widths that layout gives it. SetMetrics must come before
 * SetWidth, which reads the font size that SetMetrics packs into Flags. After that Width is what
 * layout counts, WidthOrigin is what condensing starts from and returns to, and WidthEn is an
 * alternative that TakeEnWidth puts in force. Widths are stored as fixed numbers and the getters
 * divide them by TEXTWIDTH_DIVIDER. Draw paints the grapheme if there is one, and otherwise a sign
 * while marks are shown.
 */
import { fontslot_ASCII } from '../../../common/base/codes/fontSlots.ts';
import { para_Space } from '../../../common/base/codes/paraItems.ts';
import { g_oTextMeasurer, IsCheckSymbols } from '../../../common/base/globals.ts';
import type { CMemory } from '../../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../../common/base/memory/FT_Stream2.ts';
import { DrawGrapheme, NO_GRAPHEME } from '../../../common/fonts/graphemes.ts';
import { FontPickerByCharacter } from '../../../common/fonts/selection/FontPickerByCharacter.ts';
import { CRunElementBase, TEXTWIDTH_DIVIDER, toFixedWidth } from '../../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { TYPE } from '../../../common/text/KweBidi.ts';
import type { ParagraphContentDrawState } from '../../paragraph/drawing/ParagraphContentDrawState.ts';
import * as autocorrect from './autocorrectFlags.ts';
import { DrawGapsBackground } from './combGaps.ts';

const enSpace = 0x2002;
const emSpace = 0x2003;
const fourPerEmSpace = 0x2005;

/** What is drawn for a space while formatting marks are shown: the narrow dot stands in most of them. */
const markOf = (codePoint: number): number =>
  codePoint === emSpace || codePoint === enSpace ? 0xb0 : codePoint === fourPerEmSpace ? 0x7c : 0xb7;

/** A space character. Layout may widen it to justify a line or condense it to fit a word. */
export class CRunSpace extends CRunElementBase {
  Value: number;
  Flags = 0;
  Width = 0;
  WidthVisible = 0;
  WidthOrigin = 0;
  WidthEn = 0;
  Grapheme = NO_GRAPHEME;
  /** Centres the formatting mark of a wide space. */
  declare SpaceGap?: number;

  constructor(codePoint = 0x20) {
    super();
    this.Value = codePoint;
    if (IsCheckSymbols) FontPickerByCharacter.noteCharacter(codePoint);
  }

  get Type(): number {
    return para_Space;
  }

  override IsSpace(): boolean {
    return true;
  }

  override GetCodePoint(): number {
    return this.Value;
  }

  override getBidiType(): number {
    return TYPE.WS;
  }

  SetGrapheme(grapheme: number): void {
    this.Grapheme = grapheme;
  }

  SetMetrics(fontSize: number, _slot: number | undefined, textPr: CTextPr): void {
    const size = fontSize * this.GetFontCoef(textPr);
    // The upper 16 bits hold the size in 1/64 units, the lower 16 stay as they were. A size of
    // 10.5 is stored as 672, and GetFontSize gives 672 / 64 = 10.5 back.
    this.Flags = (this.Flags & 0xffff) | (Math.min(0xffff, (size * 64) | 0) << 16);
  }

  GetFontSize(): number {
    return (this.Flags >>> 16) / 64;
  }

  GetFontCoef(textPr: CTextPr): number {
    return textPr.getFontCoef();
  }

  SetWidth(advance: number, textPr: CTextPr, enAdvance: number): void {
    // Gaps were worked out for the former width, so they go when a new one comes; SetGaps has to
    // follow SetWidth.
    if (this.LGap !== undefined) this.forgetGaps();
    const size = this.GetFontSize();
    const spacing = textPr.Spacing ?? 0;
    // Negative letter spacing may exceed the advance: 0.25 * 12 - 4 is -1 and becomes 0.
    this.Width = toFixedWidth(Math.max(0, advance * size + spacing));
    this.WidthOrigin = this.Width;
    this.WidthVisible = this.Width;
    this.WidthEn = toFixedWidth(Math.max(0, enAdvance * size + 2 * spacing));
    if (this.Value === emSpace || this.Value === enSpace || this.Value === fourPerEmSpace) {
      g_oTextMeasurer.SetTextPr(textPr, null);
      g_oTextMeasurer.SetFontSlot(fontslot_ASCII, this.GetFontCoef(textPr));
      const mark = g_oTextMeasurer.MeasureCode(markOf(this.Value)).Width;
      // Letter spacing is left out here. An advance of 12 with a sign of 4 gives a gap of 4 on
      // each side; a sign wider than the space starts at its left edge.
      this.SpaceGap = Math.max(0, (advance * size - mark) / 2);
    } else if (this.SpaceGap !== undefined) this.SpaceGap = 0;
  }

  /** Makes it wider for good. */
  Widen(space: number): void {
    // All three widths move together, so a later ResetCondensedWidth keeps the widening. WidthEn
    // does not take part.
    this.Width = Math.max(0, this.Width + toFixedWidth(space));
    this.WidthOrigin = this.Width;
    this.WidthVisible = this.Width;
  }

  /** A space in a cell is as wide as that. */
  SetGaps(left: number, right: number, cellWidth: number): void {
    Object.assign(this, { LGap: left, RGap: right, CellW: cellWidth });
  }

  override GetWidth(): number {
    return this.Width / TEXTWIDTH_DIVIDER + (this.LGap === undefined ? 0 : this.LGap + this.RGap!);
  }

  /** As if no line had condensed it. */
  override GetWidthForColumns(): number {
    // Adds back what Width has lost against WidthOrigin, while gaps stay in. Condensed from 3 to
    // 2.4, the space counts 2.4 + 0.6 = 3.
    return this.GetWidth() + (this.WidthOrigin - this.Width) / TEXTWIDTH_DIVIDER;
  }

  TakeEnWidth(): void {
    // WidthOrigin stays, so ResetCondensedWidth takes this back as well.
    this.Width = this.WidthEn;
  }

  override GetWidthVisible(): number {
    return this.WidthVisible / TEXTWIDTH_DIVIDER;
  }

  override SetWidthVisible(width: number): void {
    this.WidthVisible = toFixedWidth(width);
  }

  /** The width before spaces were condensed. */
  GetOriginWidth(): number {
    return this.WidthOrigin / TEXTWIDTH_DIVIDER;
  }

  /** Takes a share of the space's own width, to make room for a word. */
  SetCondensedWidth(factor: number): void {
    // Reckons from WidthOrigin and not from Width, so a second call with 0.75 gives 75% again and
    // not 56%. WidthVisible is left alone.
    this.Width = (this.WidthOrigin * factor) | 0;
  }

  ResetCondensedWidth(): void {
    this.Width = this.WidthOrigin;
  }

  override Draw(
    x: number,
    y: number,
    graphics: CGraphicsBase,
    state: ParagraphContentDrawState,
    textPr: CTextPr,
  ): void {
    let left = x;
    if (this.LGap !== undefined) {
      DrawGapsBackground(this, x, y, graphics, state, textPr);
      left += this.LGap;
    }
    graphics.CheckSpaceDraw?.(this);
    if (this.Grapheme !== NO_GRAPHEME) DrawGrapheme(this.Grapheme, graphics, left, y, this.GetFontSize());
    else if (state.showsMarks()) {
      graphics.SetFontSlot(fontslot_ASCII, this.GetFontCoef(textPr));
      graphics.FillTextCode(left + (this.SpaceGap ?? 0), y, markOf(this.Value));
    }
  }

  override GetAutoCorrectFlags(): number {
    return autocorrect.AUTOCORRECT_FLAGS_ALL;
  }

  override Copy(): CRunSpace {
    // Metrics, widths and grapheme are not carried over; the copy has to be measured before it has
    // a width.
    return new CRunSpace(this.Value);
  }

  override Write_ToBinary(writer: CMemory): void {
    super.Write_ToBinary(writer);
    writer.WriteLong(this.Value);
  }

  override Read_FromBinary(reader: FT_Stream2): void {
    this.Value = reader.GetLong();
  }
}
