/*
 * Turns a short text into a row of graphemes that is measured and drawn as a single element.
 * Measure builds the row from the text and takes the width from it, so each change of text has to
 * be followed by measuring, which setText does. Page number and page count start as "1" and get
 * their real text later through SetValue or UpdatePageCount.
 */
import { fontslot_ASCII } from '../../../common/base/codes/fontSlots.ts';
import { para_PageCount, para_PageNum } from '../../../common/base/codes/paraItems.ts';
import type { CTextMeasurer } from '../../../common/fonts/CTextMeasurer.ts';
import type { CTheme } from '../../../common/format/theme/CTheme.ts';
import { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { TYPE } from '../../../common/text/KweBidi.ts';
import type { ParaRun } from '../ParaRun.ts';
import { LetterRow } from './LetterRow.ts';
import { widthOfUnknownNumber } from './numberWidth.ts';

/** An element that shows several letters as one. */
export abstract class ShownText extends CRunElementBase {
  /**
   * Stands in until the first Measure, so that drawing has a row without letters to work with.
   */
  protected row = new LetterRow([], 0);
  Width = 0;
  WidthVisible = 0;

  constructor(protected text: string) {
    super();
  }

  override getBidiType(): number {
    return TYPE.EN;
  }

  override GetFontSlot(_textPr: CTextPr): number {
    return fontslot_ASCII;
  }

  override GetWidth(): number {
    return this.Width;
  }

  override GetWidthVisible(): number {
    return this.WidthVisible;
  }

  /**
   * Changes only what is seen; Width stays, and the next Measure sets both to the row's width
   * again.
   */
  override SetWidthVisible(width: number): void {
    this.WidthVisible = width;
  }

  override Measure(measurer: CTextMeasurer, textPr: CTextPr, _theme?: CTheme | null, _run?: ParaRun): void {
    const { Size } = textPr.GetFontInfo(fontslot_ASCII);
    this.row = this.rowOf(this.text, Size * textPr.getFontCoef(), measurer, textPr, textPr.Spacing);
    this.Width = this.row.width;
    this.WidthVisible = this.Width;
  }

  /**
   * Subclasses override this to choose a font slot for each letter; rowOf asks it for every code
   * point.
   */
  protected slotOfLetter(_code: number, _textPr: CTextPr): number {
    return fontslot_ASCII;
  }

  protected rowOf(text: string, size: number, measurer: CTextMeasurer, textPr: CTextPr, spacing?: number): LetterRow {
    // Array.from walks code points, not UTF-16 units, so a surrogate pair gives one grapheme.
    const graphemes = Array.from(text, (letter) => {
      const code = letter.codePointAt(0)!;
      const { Name, Style } = textPr.GetFontInfo(this.slotOfLetter(code, textPr));
      return measurer.GetGraphemeByUnicode(code, Name, Style);
    });
    return new LetterRow(graphemes, size, spacing);
  }

  GetText(): string {
    return this.text;
  }

  /** Shows something else. */
  protected setText(text: string, measurer: CTextMeasurer, textPr: CTextPr): void {
    // The text must be set first, since Measure reads it to build the row.
    this.text = text;
    this.Measure(measurer, textPr);
  }

  override Draw(x: number, y: number, graphics: CGraphicsBase): void {
    this.row.draw(graphics, x, y);
  }

  /**
   * Keeping a reference to the row is enough: Measure replaces the row with a new one instead of
   * altering it.
   */
  override SaveRecalculateObject(): object {
    const { text, row, Width, WidthVisible } = this;
    return { text, row, Width, WidthVisible };
  }

  override LoadRecalculateObject(state: object): void {
    Object.assign(this, state);
  }
}

/** An element that shows a number which layout finds out. */
abstract class NumberElement extends ShownText {
  constructor() {
    super('1');
  }

  /**
   * Column widths are needed before the number is known, so they rest on the formatting alone and
   * not on the current text.
   */
  override GetWidthForColumns(textPr: CTextPr): number {
    return widthOfUnknownNumber(textPr);
  }
}

/** The number of the page it stands on. */
export class CRunPageNum extends NumberElement {
  get Type(): number {
    return para_PageNum;
  }

  SetValue(text: string, measurer: CTextMeasurer, textPr: CTextPr): void {
    this.setText(text, measurer, textPr);
  }

  /**
   * The copy shows "1" again and has zero width until it is measured or given a value.
   */
  override Copy(): CRunPageNum {
    return new CRunPageNum();
  }
}

/** How many pages the document has. */
export class CRunPagesCount extends NumberElement {
  get Type(): number {
    return para_PageCount;
  }

  UpdatePageCount(count: number, measurer: CTextMeasurer, textPr: CTextPr): void {
    this.setText(String(count), measurer, textPr);
  }

  override Copy(): CRunPagesCount {
    return new CRunPagesCount();
  }
}
