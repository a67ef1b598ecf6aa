import { c_oKweRelativeFromH, c_oKweRelativeFromV } from '../../common/base/codes/binary/documentDrawings.ts';
import { checkNormalRotate } from '../../common/format/shape/rotation.ts';
import { shareAcross, shareDown } from './alignedShare.ts';
import type { CParagraphLayout } from './CParagraphLayout.ts';

/** A part of the page from which a rule counts, along one axis. */
interface Area {
  /** Offsets count from here. */
  readonly base: number;
  /** Alignments and percentages take this part. Where it has no extent, an aligned drawing begins at its start. */
  readonly start: number;
  readonly end: number;
  readonly isScaled?: boolean;
}

const from = (start: number, end = start, isScaled = false): Area => ({ base: start, start, end, isScaled });

const nowhere = from(0);

/** The tops and bottoms of pages: inside a table cell all of them mean the cell. */
const marginsDown: readonly number[] = [
  c_oKweRelativeFromV.BottomMargin,
  c_oKweRelativeFromV.InsideMargin,
  c_oKweRelativeFromV.OutsideMargin,
  c_oKweRelativeFromV.TopMargin,
];

const scaleOf = ({ isScaled }: Area, scaleFactor: number): number => (isScaled ? scaleFactor : 1);

type Effects = Readonly<Record<'L' | 'T' | 'R' | 'B', number | undefined>>;

/** Turns the rules by which a floating drawing is placed into a place on the page, and back. */
export class CAnchorPosition {
  ScaleFactor = 1;
  /** The frame of the drawing, before it is turned, begins here. */
  CalcX = 0;
  CalcY = 0;
  /** How far the text around an inline drawing is raised. */
  YOffset = 0;
  W = 0;
  H = 0;
  X = 0;
  Y = 0;
  PageNum = 0;
  isLeftHand = false;
  LastItemW = 0;
  ColumnStartX = 0;
  ColumnEndX = 0;
  Left_Margin = 0;
  Right_Margin = 0;
  Top_Margin = 0;
  Bottom_Margin = 0;
  Margin_H = 0;
  Margin_V = 0;
  LineTop = 0;
  ParagraphTop = 0;
  Page_W = 0;
  Page_H = 0;
  Page_X = 0;
  Page_Y = 0;
  Rot: number | undefined;
  EffectExtentL: number | undefined;
  EffectExtentT: number | undefined;
  EffectExtentR: number | undefined;
  EffectExtentB: number | undefined;

  Set(
    width: number,
    height: number,
    rotation: number | undefined,
    effects: Effects,
    yOffset: number,
    layout: CParagraphLayout,
    limits: { X: number; Y: number; XLimit: number; YLimit: number },
  ): void {
    // The page of the limits, further down, takes the place of that of the layout.
    Object.assign(this, layout);
    this.W = width;
    this.H = height;
    this.Rot = rotation;
    this.EffectExtentL = effects.L;
    this.EffectExtentT = effects.T;
    this.EffectExtentR = effects.R;
    this.EffectExtentB = effects.B;
    this.YOffset = yOffset;
    this.Page_W = limits.XLimit - limits.X;
    this.Page_H = limits.YLimit - limits.Y;
    this.Page_X = limits.X;
    this.Page_Y = limits.Y;
  }

  /** A header or footer has grown: text begins and ends elsewhere on the page now. */
  Update_PositionYHeaderFooter(top: number, bottom: number): void {
    this.Margin_V = top;
    this.Top_Margin = top;
    this.Bottom_Margin = this.Page_H - bottom;
  }

  private areaAcross(mode: number): Area {
    const pageEnd = this.Page_X + this.Page_W;
    const left = from(0, this.Left_Margin);
    const rightStart = this.Page_W - this.Right_Margin;
    const right = from(rightStart, pageEnd);
    switch (mode) {
      case c_oKweRelativeFromH.Character:
        return from(this.X - this.LastItemW);
      case c_oKweRelativeFromH.Column:
        return from(this.ColumnStartX, this.ColumnEndX, true);
      case c_oKweRelativeFromH.LeftMargin:
        return left;
      case c_oKweRelativeFromH.RightMargin:
        return right;
      case c_oKweRelativeFromH.InsideMargin:
        return { ...(this.isLeftHand ? right : left), base: 0 };
      case c_oKweRelativeFromH.OutsideMargin:
        return { ...(this.isLeftHand ? left : right), base: 0 };
      case c_oKweRelativeFromH.Margin:
        return from(this.Margin_H, rightStart, true);
      case c_oKweRelativeFromH.Page:
        return from(this.Page_X, pageEnd, true);
      default:
        return nowhere;
    }
  }

  private areaDown(mode: number, isInTable: boolean): Area {
    const pageEnd = this.Page_Y + this.Page_H;
    const bottomStart = this.Page_H - this.Bottom_Margin;
    switch (isInTable && marginsDown.includes(mode) ? c_oKweRelativeFromV.Margin : mode) {
      case c_oKweRelativeFromV.BottomMargin:
      case c_oKweRelativeFromV.InsideMargin:
      case c_oKweRelativeFromV.OutsideMargin:
        return from(bottomStart, pageEnd);
      case c_oKweRelativeFromV.Line:
        return from(this.LineTop, Math.max(this.LineTop, this.Y));
      case c_oKweRelativeFromV.Margin:
        return from(this.Margin_V, bottomStart, true);
      case c_oKweRelativeFromV.Page:
        return from(this.Page_Y, pageEnd, true);
      case c_oKweRelativeFromV.Paragraph:
        return from(this.ParagraphTop);
      case c_oKweRelativeFromV.TopMargin:
        return from(0, this.Top_Margin, true);
      default:
        return nowhere;
    }
  }

  /** How far a drawing turned by about a quarter reaches out of its frame across; down it is as much narrower. */
  private turnedReach(): number {
    return this.Rot === undefined || checkNormalRotate(this.Rot) ? 0 : (this.H - this.W) / 2;
  }

  Calculate_X(isInline: boolean, mode: number, isAlign: boolean, value: number, isPercent = false): void {
    const reach = this.turnedReach();
    if (isInline) {
      this.CalcX = this.X + (this.EffectExtentL ?? 0) + reach;
      return;
    }
    const share = isAlign ? shareAcross(value, this.isLeftHand) : null;
    this.CalcX = this.place(this.areaAcross(mode), this.W, reach, share, value, isPercent);
  }

  Calculate_Y(
    isInline: boolean,
    mode: number,
    isAlign: boolean,
    value: number,
    isPercent = false,
    isInTable = false,
  ): void {
    const reach = -this.turnedReach();
    if (isInline) {
      this.CalcY = this.Y - this.YOffset - (this.EffectExtentB ?? 0) - reach - this.H;
      return;
    }
    const share = isAlign ? shareDown(value, this.isLeftHand) : null;
    this.CalcY = this.place(this.areaDown(mode, isInTable), this.H, reach, share, value, isPercent);
  }

  /** Aligned, the drawing as it is seen lies in the area, with the given share of the free room before it. */
  private place(
    area: Area,
    size: number,
    reach: number,
    aligned: number | null,
    value: number,
    isPercent: boolean,
  ): number {
    const extent = area.end - area.start;
    if (aligned !== null) return area.start + reach + (extent > 0 ? aligned * (extent - size - 2 * reach) : 0);
    if (isPercent) return area.start + (extent * value) / 100;
    return area.base + value * scaleOf(area, this.ScaleFactor);
  }

  /** The offset with which a rule places the drawing where it is. */
  Calculate_X_Value(mode: number): number {
    return this.offsetFrom(this.areaAcross(mode), this.CalcX);
  }

  Calculate_Y_Value(mode: number, isInTable = false): number {
    return this.offsetFrom(this.areaDown(mode, isInTable), this.CalcY);
  }

  private offsetFrom(area: Area, place: number): number {
    return area === nowhere ? 0 : (place - area.base) / scaleOf(area, this.ScaleFactor);
  }
}
