import { align_Center } from '../../base/codes/textFormatting.ts';
import type { ClrMap } from '../../format/colors/ClrMap.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import { CTextPr } from '../../formatting/text/CTextPr.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { CMatrix, global_MatrixTransformer } from '../../graphics/CMatrix.ts';
import type { CTextBody } from '../../shapes/objects/text/CTextBody.ts';
import { type DrawingTextStyles, oneStyle } from '../../shapes/objects/text/textStyles.ts';
import { getFirstStrongDirection } from '../../text/getFirstStrongDirection.ts';
import { DIRECTION_FLAG } from '../../text/KweBidi.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { CreateTextBodyFromString } from '../model/textBodies.ts';
import { CChartText } from '../model/texts.ts';

const endlessHeight = 20_000;
const slack = 0.05;
const cutSign = '…';

/** The formatting that is laid down in the default text of a part of a chart. */
export const formattingOf = (body: CTextBody | null | undefined): CTextPr | undefined =>
  body?.content.GetFirstParagraph()?.Pr.DefaultRunPr;

/** How the texts of one part of a chart look: they all stand in it, and share what is compiled. */
export class ChartTextStyle {
  readonly textPr: CTextPr;
  private readonly space: CChartSpace;
  private styles: DrawingTextStyles | null = null;
  private mirrored: ChartTextStyle | null = null;
  private isFromRight = false;
  private align = align_Center;

  constructor(space: CChartSpace, ...layers: (CTextPr | null | undefined)[]) {
    this.space = space;
    this.textPr = new CTextPr();
    for (const layer of layers) if (layer) this.textPr.Merge(layer);
  }

  /** The same with more on top. */
  with(...layers: (CTextPr | null | undefined)[]): ChartTextStyle {
    if (!layers.some(Boolean)) return this;
    const style = new ChartTextStyle(this.space, this.textPr, ...layers);
    style.align = this.align;
    return style;
  }

  /** The same with lines that begin or end below each other. */
  aligned(align: number): ChartTextStyle {
    if (align === this.align) return this;
    const style = new ChartTextStyle(this.space, this.textPr);
    style.align = align;
    return style;
  }

  /** The same for texts that are written from the right. */
  get fromRight(): ChartTextStyle {
    if (!this.mirrored) {
      this.mirrored = new ChartTextStyle(this.space, this.textPr);
      this.mirrored.align = this.align;
      this.mirrored.isFromRight = true;
    }
    return this.mirrored;
  }

  getStyles(): DrawingTextStyles {
    this.styles ??= oneStyle((style) => {
      style.TextPr.Merge(this.textPr);
      style.ParaPr.Jc = this.align;
      if (this.isFromRight) style.ParaPr.Bidi = true;
    });
    return this.styles;
  }
  Get_Theme(): CTheme | null {
    return this.space.Get_Theme();
  }
  Get_ColorMap(): ClrMap | null {
    return this.space.Get_ColorMap();
  }
}

/** Where nothing says otherwise, the first strong letter gives a text its direction. */
const isFromRight = ({ content }: CTextBody): boolean =>
  getFirstStrongDirection(content.GetText()) === DIRECTION_FLAG.RTL;

/** A text of a chart: laid out once, then put into its place. */
export class ChartText {
  /** The size of the text before it is turned. */
  w = 0;
  h = 0;
  /** The width of the longest word. */
  minWidth = 0;
  /** The width and the height that the text has while nothing breaks it. */
  maxWidth = 0;
  lineHeight = 0;
  /** The width that it was given last. */
  private room = Infinity;
  /** By what is left of it: charts are laid out in several rounds. */
  private readonly shortened = new Map<string, ChartText>();
  readonly txBody: CTextBody;
  private cx = 0;
  private cy = 0;
  /** Clockwise, in radians. */
  private angle = 0;

  constructor(
    private readonly style: ChartTextStyle,
    source: string | CTextBody,
  ) {
    const own = typeof source === 'string' ? CreateTextBodyFromString(source, null, style) : source;
    const look = isFromRight(own) ? style.fromRight : style;
    if (own.parent instanceof CChartText) {
      // People write in the very text that is drawn: the cursor has its places.
      own.parent.look = look;
      own.dropCompiledText();
      this.txBody = own;
    } else {
      this.txBody = typeof source === 'string' ? own : own.createDuplicate();
      this.txBody.setParent(look);
    }
    this.measure();
  }

  private measure(): void {
    const { Min, Max } = this.txBody.content.RecalculateMinMaxContentWidth();
    this.minWidth = Min;
    this.maxWidth = Max + slack;
    this.w = 0;
    this.fit(Infinity);
    this.lineHeight = this.h;
  }

  /** Lays the text out anew where it stands: somebody writes in it. Its middle stays. */
  follow(): void {
    const { room } = this;
    this.txBody.dropCompiledText();
    this.measure();
    this.fit(room);
  }

  /** Breaks the text into lines of a width at most. Words stay whole. */
  fit(width: number): this {
    this.room = width;
    const w = Math.min(this.maxWidth, Math.max(width, this.minWidth + slack));
    if (w === this.w) return this;
    this.w = w;
    this.txBody.content.RecalculateContent(w, endlessHeight, 0);
    this.h = this.txBody.content.GetSummaryHeight();
    return this;
  }

  /** The text in a room, by default of one line: what has no place in it is left out, and "…" says so. */
  within(width: number, height = this.lineHeight): ChartText {
    const hasRoom = (text: ChartText): boolean => {
      text.fit(width);
      return text.w <= width + 2 * slack && text.h <= height + slack;
    };
    if (hasRoom(this)) return this;
    const letters = [...this.txBody.content.GetText().trim().replace(/\s+/g, ' ')];
    const lines = Math.max(1, Math.floor((height + slack) / this.lineHeight));
    // A text without any width, or a room that nobody can measure, leaves no number to begin with.
    let count = Math.min(letters.length - 1, Math.ceil((letters.length * lines * width) / this.maxWidth)) || 0;
    for (;;) {
      const start = letters.slice(0, Math.max(0, count)).join('').trimEnd();
      const shorter = this.shortened.get(start) ?? new ChartText(this.style, `${start}${cutSign}`);
      this.shortened.set(start, shorter);
      // In a chart without any height, nobody can tell how high a room is.
      if (!(count > 0) || hasRoom(shorter)) return shorter;
      count = Math.min(count - 1, Math.floor(0.95 * count));
    }
  }

  /** The size of the room that the text takes when it is turned. */
  extent(angle = this.angle): { w: number; h: number } {
    const [c, s] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))];
    return { w: this.w * c + this.h * s, h: this.w * s + this.h * c };
  }

  /** Puts the middle of the text to a point. */
  centre(x: number, y: number, angle = 0): this {
    this.cx = x;
    this.cy = y;
    this.angle = angle;
    return this;
  }

  /** Puts the left upper corner of the room that the text takes to a point. */
  moveTo(x: number, y: number): this {
    const { w, h } = this.extent();
    return this.centre(x + w / 2, y + h / 2, this.angle);
  }

  get box(): { x: number; y: number; w: number; h: number } {
    const { w, h } = this.extent();
    return { x: this.cx - w / 2, y: this.cy - h / 2, w, h };
  }

  /** From the text to where the chart stands. */
  getMatrix(transform: CMatrix): CMatrix {
    const matrix = new CMatrix();
    global_MatrixTransformer.TranslateAppend(matrix, -this.w / 2, -this.h / 2);
    global_MatrixTransformer.RotateRadAppend(matrix, -this.angle);
    global_MatrixTransformer.TranslateAppend(matrix, this.cx, this.cy);
    global_MatrixTransformer.MultiplyAppend(matrix, transform);
    return matrix;
  }

  draw(graphics: CGraphicsBase, transform: CMatrix): void {
    const matrix = this.getMatrix(transform);
    graphics.SaveGrState();
    graphics.SetIntegerGrid(false);
    graphics.transform3(matrix, true);
    graphics.CheckUseFonts2?.(matrix);
    graphics.SetIntegerGrid(true);
    this.txBody.draw(graphics);
    graphics.UncheckUseFonts2?.();
    graphics.RestoreGrState();
  }
}
