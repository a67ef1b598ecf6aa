import { encodeBase64 } from '../../../common/base/codecs/Base64.ts';
import { para_Kept } from '../../../common/base/codes/paraItems.ts';
import { CMemory } from '../../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../../common/base/memory/FT_Stream2.ts';
import { g_dKoef_pt_to_mm } from '../../../common/base/units.ts';
import type { CTextMeasurer } from '../../../common/fonts/CTextMeasurer.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { GetFontSlotByTextPr } from '../../../common/formatting/text/GetFontSlotByTextPr.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import type { ParaRun } from '../ParaRun.ts';
import { ShownText } from './CRunPageNum.ts';
import type { LetterRow } from './LetterRow.ts';
import { guideInLookOfRun, lettersIn, type PhoneticGuide, phoneticGuideOf, placeInRoom } from './PhoneticGuide.ts';

/** How high the small letters are, as a share of their size. */
const ascent = 0.9;

/** Where the element stood in its file: in a run, between runs, or between paragraphs. */
export const KeptPlace = { run: 0, paragraph: 1, block: 2 } as const;

/** Stands beside the place where the look follows. */
const hasLook = 0x10;

function lookOf(textPr: CTextPr): string {
  const writer = new CMemory();
  textPr.Write_ToBinary(writer);
  return encodeBase64(writer.data, 0, writer.pos, true);
}

/** The letters of an element, but for those that tell how others are read. */
const lettersOf = (source: string): string => lettersIn(source.replace(/<w:rt>.*?<\/w:rt>/gs, ''));

/**
 * Content that nobody here models: a text with its reading above it, a text in another format. It is shown as its letters,
 * where it has any, with their reading, and is deleted, copied and undone like one letter.
 */
export class CRunKept extends ShownText {
  private guide: PhoneticGuide | null;
  /** The small letters of the guide, and how far their line stands above the text's. */
  private above: LetterRow | null = null;
  private raise = 0;
  /** How high it stands above the line of the text. */
  heightAbove = 0;
  private run: ParaRun | null = null;
  /** The look that its letters have in the file: that of their run when they came into it first. */
  private look: string | null = null;

  constructor(
    /** The element of the file. */
    public Source = '',
    /** A number of `KeptPlace`. */
    public Place: number = KeptPlace.run,
  ) {
    super(lettersOf(Source));
    this.guide = phoneticGuideOf(Source);
  }

  get Type(): number {
    return para_Kept;
  }

  override SetParent(run: ParaRun | null): void {
    this.run = run;
    if (run && this.guide) this.look ??= lookOf(run.Pr);
  }
  override GetRun(): ParaRun | null {
    return this.run;
  }

  /** The small letters that tell how the others are read. */
  getReading(): string {
    return this.guide?.text ?? '';
  }

  /** What goes into the file. */
  getSource(): string {
    const { run, guide, look, Source } = this;
    if (!run || !guide || look === lookOf(run.Pr)) return Source;
    return guideInLookOfRun(Source, guide, run.Get_CompiledPr(false).FontSize ?? guide.baseSize);
  }

  /** Lines may end beside it as beside its letters. */
  override GetCodePoint(): number {
    return this.text.codePointAt(0) ?? 0;
  }
  protected override slotOfLetter(code: number, textPr: CTextPr): number {
    return GetFontSlotByTextPr(code, textPr);
  }
  override GetFontSlot(textPr: CTextPr): number {
    return this.slotOfLetter(this.GetCodePoint(), textPr);
  }

  override Measure(measurer: CTextMeasurer, textPr: CTextPr): void {
    super.Measure(measurer, textPr);
    const { guide, row } = this;
    this.above = null;
    this.heightAbove = 0;
    if (!guide || row.size === 0) return;
    // Letters that have been given another size take their guide along.
    const scale = guide.baseSize ? row.size / guide.baseSize : 1;
    const isBeside = guide.place === 'rightVertical';
    // A column is no higher than the letters.
    const most = isBeside ? row.size / Array.from(guide.text).length : Number.POSITIVE_INFINITY;
    this.above = this.rowOf(guide.text, Math.min(guide.size * scale, most), measurer, textPr);
    this.raise = guide.raise * scale * g_dKoef_pt_to_mm;
    if (!isBeside) this.heightAbove = this.raise + ascent * this.above.size * g_dKoef_pt_to_mm;
    this.Width = isBeside ? row.width + this.above.size * g_dKoef_pt_to_mm : Math.max(row.width, this.above.width);
    this.WidthVisible = this.Width;
  }

  override Draw(x: number, y: number, graphics: CGraphicsBase): void {
    const { guide, above, row, Width } = this;
    if (!guide || !above) super.Draw(x, y, graphics);
    else if (guide.place === 'rightVertical') {
      row.draw(graphics, x, y);
      const spare = (row.size - above.size * above.count) * g_dKoef_pt_to_mm;
      above.drawColumn(graphics, x + row.width, y - spare / 2, above.size * g_dKoef_pt_to_mm);
    } else
      for (const [letters, line] of [
        [row, y],
        [above, y - this.raise],
      ] as const) {
        const { start, gap } = placeInRoom(guide.place, Width - letters.width, letters.count);
        letters.draw(graphics, x + start, line, gap);
      }
  }

  override Copy(): CRunKept {
    const copy = new CRunKept(this.Source, this.Place);
    copy.look = this.look;
    return copy;
  }

  override IsEqual(other: CRunKept): boolean {
    return this.Type === other.Type && this.Source === other.Source;
  }

  override Write_ToBinary(writer: CMemory): void {
    super.Write_ToBinary(writer);
    writer.WriteString2(this.Source);
    writer.WriteByte(this.look === null ? this.Place : this.Place | hasLook);
    if (this.look !== null) writer.WriteString2(this.look);
  }

  override Read_FromBinary(reader: FT_Stream2): void {
    this.Source = reader.GetString2();
    const place = reader.GetByte();
    this.Place = place & ~hasLook;
    this.look = place & hasLook ? reader.GetString2() : null;
    this.text = lettersOf(this.Source);
    this.guide = phoneticGuideOf(this.Source);
  }
}
