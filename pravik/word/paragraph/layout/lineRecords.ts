import { linerule_AtLeast, linerule_Auto, linerule_Exact } from '../../../common/base/codes/textFormatting.ts';
import { mmPerPoint } from '../../../common/base/units.ts';
import type { CParaPr } from '../../../common/formatting/paragraph/CParaPr.ts';
import type { ComplexFieldState } from '../../fields/ParagraphComplexFieldStack.ts';

export const paralineinfo_BreakPage = 0x0001;
export const paralineinfo_Empty = 0x0002;
export const paralineinfo_End = 0x0004;
export const paralineinfo_RangeY = 0x0008;
export const paralineinfo_BreakRealPage = 0x0010;
export const paralineinfo_BadLeftTab = 0x0020;
export const paralineinfo_Notes = 0x0040;
export const paralineinfo_TextOnLine = 0x0080;
export const paralineinfo_BreakLine = 0x0100;
export const paralineinfo_LongWord = 0x0200;
export const paralineinfo_AutoHyphen = 0x0400;

const precision = 0.001;
const point = mmPerPoint;

/** The heights of a line in millimetres. */
export class CParaLineMetrics {
  /** Over everything on the line, raised and lowered text included. */
  Ascent = 0;
  Descent = 0;
  /** Of the text alone, the fonts' own line gaps included in the ascent. */
  TextAscent = 0;
  TextAscent2 = 0;
  TextDescent = 0;
  /** What line spacing adds; may be negative. */
  LineGap = 0;

  Copy(): CParaLineMetrics {
    return Object.assign(new CParaLineMetrics(), this);
  }

  IsEqual(other: CParaLineMetrics): boolean {
    return (Object.keys(this) as (keyof CParaLineMetrics)[]).every(
      (name) => Math.abs((this[name] as number) - (other[name] as number)) < precision,
    );
  }

  /** The gap that the paragraph's line spacing gives; exact spacing forces the line into its height as well. */
  Recalculate_LineGap(ParaPr: CParaPr, TextAscent: number, TextDescent: number): number {
    const { LineRule, Line = 1 } = ParaPr.Spacing;
    switch (LineRule) {
      case linerule_Auto:
        return (TextAscent + TextDescent) * (Line - 1);
      case linerule_Exact:
        // Lines of hidden paragraphs are less than nothing.
        this.forceHeight(Line < 0 ? 0 : Math.max(point, Line));
        return 0;
      case linerule_AtLeast: {
        const height = this.Ascent + this.Descent;
        return Math.abs(TextAscent + TextDescent) < precision || height >= Line ? 0 : Line - height;
      }
      default:
        return 0;
    }
  }

  /**
   * Makes the line as high as the rows of a grid that it needs, with its text in their middle; gives the gap below it. The
   * distance of lines is one of text: beside a picture that is higher, it adds nothing.
   */
  fillRows({ Spacing }: CParaPr, pitch: number): number {
    const { LineRule, Line = 1 } = Spacing;
    const own = this.Ascent + this.Descent;
    const rowsOf = (part: number): number => Math.max(1, Math.ceil((part - precision) / pitch)) * pitch;
    const height = rowsOf(own);
    const text = Math.min(height, rowsOf(this.TextAscent + this.TextDescent));
    this.Ascent += (height - own) / 2;
    this.Descent += (height - own) / 2;
    return LineRule === linerule_AtLeast ? Math.max(0, Line - height) : Math.max(0, text * Line - height);
  }

  /** Takes from below and above the text first, and from the text itself only then. */
  private forceHeight(height: number): void {
    let excess = this.Ascent + this.Descent - height;
    if (excess <= 0) {
      this.Ascent -= excess;
      return;
    }
    const belowText = Math.max(0, Math.min(excess, this.Descent - this.TextDescent));
    this.Descent -= belowText;
    excess -= belowText;
    const aboveText = Math.max(0, Math.min(excess, this.Ascent - this.TextAscent));
    this.Ascent -= aboveText;
    excess -= aboveText;
    const text = this.TextAscent + this.TextDescent;
    if (excess > 0 && text > 0) {
      this.Ascent = (this.TextAscent * (text - excess)) / text;
      this.Descent = (this.TextDescent * (text - excess)) / text;
    }
  }
}

/** The part of a line between two objects that the text flows around. Positions are those of the page. */
export class CParaLineRange {
  X: number;
  XEnd: number;
  /** Where the content begins and ends once it is aligned. */
  XVisible = 0;
  XEndVisible = 0;
  /** The end before the layout of runs moved it. */
  XEndOrigin?: number;
  /** The paragraph's first and last item with content here. */
  StartPos = 0;
  EndPos = 0;
  W = 0;
  /** Widths of what follows the content: the paragraph mark, a break. */
  WEnd = 0;
  WBreak = 0;
  Spaces = 0;

  constructor(x: number, xEnd: number) {
    this.X = x;
    this.XEnd = xEnd;
    this.XVisible = x;
    this.XEndVisible = xEnd;
  }

  Shift(dx: number, _dy: number): void {
    this.X += dx;
    this.XEnd += dx;
    this.XVisible += dx;
    this.XEndVisible += dx;
    if (this.XEndOrigin) this.XEndOrigin += dx;
  }

  IsZeroRange(): boolean {
    return Math.abs(this.XEnd - this.X) < precision;
  }

  Copy(): CParaLineRange {
    const copy = new CParaLineRange(this.X, this.XEnd);
    copy.XVisible = this.XVisible;
    copy.XEndVisible = this.XEndVisible;
    copy.StartPos = this.StartPos;
    copy.EndPos = this.EndPos;
    copy.W = this.W;
    copy.Spaces = this.Spaces;
    if (this.XEndOrigin) copy.XEndOrigin = this.XEndOrigin;
    return copy;
  }
}

/** A laid-out line. Its heights count from the top of its page. */
export class CParaLine {
  /** The baseline. */
  Y = 0;
  Top = 0;
  Bottom = 0;
  Metrics = new CParaLineMetrics();
  Ranges: CParaLineRange[] = [];
  Info = 0;
  /** The complex fields open where the line begins. */
  CF: ComplexFieldState | null = null;

  Shift(dx: number, dy: number): void {
    for (const range of this.Ranges) range.Shift(dx, dy);
  }

  GetStartPos(): number {
    return this.Ranges[0]?.StartPos ?? 0;
  }

  GetEndPos(): number {
    return this.Ranges.at(-1)?.EndPos ?? 0;
  }

  Copy(): CParaLine {
    const copy = new CParaLine();
    copy.Y = this.Y;
    copy.Top = this.Top;
    copy.Bottom = this.Bottom;
    copy.Metrics = this.Metrics.Copy();
    copy.Ranges = this.Ranges.map((range) => range.Copy());
    copy.Info = this.Info;
    return copy;
  }
}
