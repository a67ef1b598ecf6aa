import { fontslot_ASCII } from '../../../common/base/codes/fontSlots.ts';
import { para_PageCount, para_PageNum } from '../../../common/base/codes/paraItems.ts';
import type { CTextMeasurer } from '../../../common/fonts/CTextMeasurer.ts';
import { DrawGrapheme, GetGraphemeWidth } from '../../../common/fonts/graphemes.ts';
import type { CTheme } from '../../../common/format/theme/CTheme.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { TYPE } from '../../../common/text/KweBidi.ts';
import type { ParagraphContentDrawState } from '../../paragraph/drawing/ParagraphContentDrawState.ts';
import type { CTextPr } from '../../properties/text/CTextPr.ts';
import type { ParaRun } from '../ParaRun.ts';
import { CRunElementBase } from './CRunElementBase.ts';
import { widthOfUnknownNumber } from './numberWidth.ts';

/** An element that shows several letters as one. */
export abstract class ShownText extends CRunElementBase {
  private graphemes: number[] = [];
  private size = 0;
  Width = 0;
  WidthVisible = 0;

  constructor(protected text: string) {
    super();
  }

  override getBidiType(): number {
    return TYPE.EN;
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

  override Measure(measurer: CTextMeasurer, textPr: CTextPr, _theme?: CTheme | null, _run?: ParaRun): void {
    const { Name, Style, Size } = textPr.GetFontInfo(fontslot_ASCII);
    this.size = Size * textPr.getFontCoef();
    this.graphemes = Array.from(this.text, (letter) =>
      measurer.GetGraphemeByUnicode(letter.codePointAt(0)!, Name, Style),
    );
    const spacing = textPr.Spacing ?? 0;
    const width = this.graphemes.reduce((sum, one) => sum + GetGraphemeWidth(one) * this.size + spacing, 0);
    this.Width = Math.max(0, width);
    this.WidthVisible = this.Width;
  }

  GetText(): string {
    return this.text;
  }

  /** Shows something else. */
  protected setText(text: string, measurer: CTextMeasurer, textPr: CTextPr): void {
    this.text = text;
    this.Measure(measurer, textPr);
  }

  override Draw(
    x: number,
    y: number,
    graphics: CGraphicsBase,
    _state: ParagraphContentDrawState,
    textPr: CTextPr,
  ): void {
    let left = x;
    for (const grapheme of this.graphemes) {
      DrawGrapheme(grapheme, graphics, left, y, this.size);
      left += GetGraphemeWidth(grapheme) * this.size + (textPr.Spacing ?? 0);
    }
  }

  override SaveRecalculateObject(): object {
    const { text, graphemes, size, Width, WidthVisible } = this;
    return { text, graphemes, size, Width, WidthVisible };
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
