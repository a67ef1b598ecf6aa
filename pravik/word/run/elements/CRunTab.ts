/*
 * Represents a tab whose width comes from outside and not from its own measuring. Measure finds
 * only how wide the arrow is, while Width, WidthVisible and Leader are set by the code that lays
 * out the line. Draw works within WidthVisible: it fills it with leader signs and, while marks are
 * shown, centres the arrow in it. The pair for recalculation saves and restores those three
 * results, and a file gets only the kept items.
 */
import { fontslot_ASCII } from '../../../common/base/codes/fontSlots.ts';
import { para_Tab } from '../../../common/base/codes/paraItems.ts';
import { c_oKweTabLeader } from '../../../common/base/codes/textFormatting.ts';
import { g_oTextMeasurer } from '../../../common/base/globals.ts';
import type { CMemory } from '../../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../../common/base/memory/FT_Stream2.ts';
import { type KeptItems, keptOf, readKept, writeKept } from '../../../common/base/records/keptItems.ts';
import type { CTextMeasurer } from '../../../common/fonts/CTextMeasurer.ts';
import { DrawGrapheme, GetGraphemeWidth } from '../../../common/fonts/graphemes.ts';
import type { CTheme } from '../../../common/format/theme/CTheme.ts';
import { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { TYPE } from '../../../common/text/KweBidi.ts';
import type { ParagraphContentDrawState } from '../../paragraph/drawing/ParagraphContentDrawState.ts';

const arrow = 0x2192;
/**
 * A leader that has no entry, such as None, yields undefined, and Draw then leaves the way to the
 * stop empty. Heavy shares the sign of Underscore.
 */
const leaders: Readonly<Partial<Record<number, number>>> = {
  [c_oKweTabLeader.Dot]: 0x2e,
  [c_oKweTabLeader.Hyphen]: 0x2d,
  [c_oKweTabLeader.Underscore]: 0x5f,
  [c_oKweTabLeader.Heavy]: 0x5f,
  [c_oKweTabLeader.MiddleDot]: 0xb7,
};

/** A tab. Its width is what is left to its stop. */
export class CRunTab extends CRunElementBase {
  Width = 0;
  WidthVisible = 0;
  /** What fills the way to the stop: a `c_oKweTabLeader` number. */
  Leader: number = c_oKweTabLeader.None;
  /** Of a tab to a place of the line, whatever the stops: what the file says of that place. */
  kept: KeptItems | undefined = undefined;
  /** The width of the arrow that shows the tab. */
  private arrowWidth = 0;

  get Type(): number {
    return para_Tab;
  }

  override IsTab(): boolean {
    return true;
  }

  override getBidiType(): number {
    return TYPE.S;
  }

  override GetFontSlot(): number {
    return fontslot_ASCII;
  }

  override GetWidth(): number {
    return this.Width;
  }

  override GetWidthVisible(): number {
    return this.WidthVisible;
  }

  override SetWidthVisible(width: number): void {
    this.WidthVisible = width;
  }

  override Measure(measurer: CTextMeasurer, textPr: CTextPr, _theme: CTheme | null): void {
    measurer.SetFontSlot(fontslot_ASCII, textPr.getFontCoef());
    this.arrowWidth = measurer.MeasureCode(arrow).Width;
  }

  SetLeader(leader: number): void {
    this.Leader = leader;
  }

  override Draw(
    x: number,
    y: number,
    graphics: CGraphicsBase,
    state: ParagraphContentDrawState,
    textPr: CTextPr,
  ): void {
    if (this.WidthVisible <= 0.01) return;
    const leader = leaders[this.Leader];
    // The same slot and factor as in Measure, so that arrowWidth fits the arrow that is drawn
    // below.
    graphics.SetFontSlot(fontslot_ASCII, textPr.getFontCoef());
    if (leader) this.drawLeader(leader, x, y, graphics, textPr);
    if (!state.showsMarks()) return;
    // An arrow that is wider than the tab would stand in the text.
    if (this.arrowWidth <= this.WidthVisible)
      graphics.FillTextCode(x + (this.WidthVisible - this.arrowWidth) / 2, y, arrow);
  }

  /** Leaders of neighbouring lines stand above each other: they keep to a grid of the page. */
  private drawLeader(codePoint: number, x: number, y: number, graphics: CGraphicsBase, textPr: CTextPr): void {
    const { Name, Style, Size } = textPr.GetFontInfo(fontslot_ASCII);
    const size = Size * textPr.getFontCoef();
    const grapheme = g_oTextMeasurer.GetGraphemeByUnicode(codePoint, Name, Style);
    const step = GetGraphemeWidth(grapheme) * size;
    // Without a positive step there is no grid to count along, and a negative one would keep the
    // loop from ending.
    if (step <= 0) return;
    const end = x + this.WidthVisible;
    // Signs stand at multiples of the step and must fit whole. With x = 10, a step of 3 and a
    // width of 20 they stand at 12, 15 and so on to 27, the last ending at 30; a tab from x = 11
    // starts at 12 too. The 0.001 keeps a rounding error from dropping a sign at either end.
    for (let index = Math.ceil(x / step - 0.001); (index + 1) * step <= end + 0.001; index++)
      DrawGrapheme(grapheme, graphics, index * step, y, size);
  }

  override Copy(): CRunTab {
    const copy = new CRunTab();
    // Both tabs share one list, so it should be replaced and not changed in place. Widths and
    // leader start afresh.
    copy.kept = this.kept;
    return copy;
  }

  override Write_ToBinary(writer: CMemory): void {
    super.Write_ToBinary(writer);
    writeKept(writer, keptOf(this));
  }

  override Read_FromBinary(reader: FT_Stream2): void {
    const kept = readKept(reader);
    // An empty list leaves the field undefined, as in a tab that had nothing to keep.
    if (kept.length) this.kept = kept;
  }

  override SaveRecalculateObject(): unknown {
    // The width of the arrow stays out, since it depends on the font and not on the line.
    return { Width: this.Width, WidthVisible: this.WidthVisible, Leader: this.Leader };
  }

  override LoadRecalculateObject(state: object): void {
    Object.assign(this, state);
  }
}
