import {
  DISTANCE_TO_TEXT_LEFTRIGHT,
  WRAPPING_TYPE_NONE,
  WRAPPING_TYPE_SQUARE,
  WRAPPING_TYPE_THROUGH,
  WRAPPING_TYPE_TIGHT,
  WRAPPING_TYPE_TOP_AND_BOTTOM,
} from '../../common/base/codes/binary/documentDrawings.ts';
import { wrap_None, wrap_NotBeside, wrap_Through, wrap_Tight } from '../../common/base/codes/textFormatting.ts';
import { CorrectMMToTwips, TwipsToMM } from '../../common/base/units.ts';
import { addBand, type WrapBand } from './wrapBands.ts';

/** How far text stays away on each side. */
export type DistanceFromText = Partial<Record<'T' | 'B' | 'L' | 'R', number | null>>;

/** What a floating table tells of itself. */
export interface FloatingTable {
  readonly PageNum: number;
  readonly Distance: DistanceFromText;
  Get_Id(): string;
  GetAbsoluteStartPage(): number;
  GetPageBounds(page: number): { Left: number; Top: number; Right: number; Bottom: number };
}

/** What a paragraph in a frame tells of itself. */
export interface FramedParagraph {
  readonly PageNum: number;
  readonly Pages: ArrayLike<unknown>;
  Get_Id(): string;
}

/** A floating table or a paragraph in a frame, as text sees it that flows around it. */
export abstract class CFlowBase {
  abstract readonly Table: FloatingTable | FramedParagraph;
  readonly Id: string;

  constructor(
    id: string,
    readonly PageNum: number,
    /** The page of the table that the record stands for. */
    readonly PageController: number,
    readonly Distance: DistanceFromText,
    readonly WrappingType: number,
    readonly X: number,
    readonly Y: number,
    readonly W: number,
    readonly H: number,
  ) {
    this.Id = id;
  }

  /** Adds the part of a line that the object takes. With `bMathWrap` any object takes it as a square one does. */
  getArrayWrapIntervals(
    x0: number,
    y0: number,
    x1: number,
    y1: number,
    Y0Sp: number,
    Y1Sp: number,
    LeftField: number,
    RightField: number,
    ret: WrapBand[],
    bMathWrap?: boolean,
  ): WrapBand[] {
    const { Distance, WrappingType } = this;
    const isOutline = WrappingType === WRAPPING_TYPE_THROUGH || WrappingType === WRAPPING_TYPE_TIGHT;
    const bottom = this.Y + this.H + (Distance.B ?? 0);
    if ((isOutline ? Y1Sp : y1) < this.Y - (Distance.T ?? 0) || (isOutline ? Y0Sp : y0) > bottom) return ret;
    const type = bMathWrap ? WRAPPING_TYPE_SQUARE : WrappingType;
    if (type === WRAPPING_TYPE_NONE) return ret;
    const left = this.X - (Distance.L ?? DISTANCE_TO_TEXT_LEFTRIGHT);
    const right = this.X + this.W + (Distance.R ?? DISTANCE_TO_TEXT_LEFTRIGHT);
    if (type !== WRAPPING_TYPE_TOP_AND_BOTTOM)
      addBand(ret, left, right, bottom, WrappingType, true, x0, x1, LeftField, RightField);
    else if (right >= LeftField && left <= RightField)
      ret.push({ X0: x0, X1: x1, Y1: bottom, typeLeft: type, typeRight: type, bFlowObject: true });
    return ret;
  }
}

/** A floating table on one of its pages. */
export class CFlowTable extends CFlowBase {
  constructor(
    readonly Table: FloatingTable,
    PageIndex: number,
  ) {
    const page = PageIndex - Table.PageNum;
    const { Left, Top, Right, Bottom } = Table.GetPageBounds(page);
    super(
      Table.Get_Id(),
      Table.GetAbsoluteStartPage(),
      page,
      Table.Distance,
      WRAPPING_TYPE_SQUARE,
      Left,
      CorrectMMToTwips(Top) + TwipsToMM(1),
      Right - Left,
      CorrectMMToTwips(Bottom - Top),
    );
  }
}

const frameWraps = new Map<number | null | undefined, number>([
  [wrap_None, WRAPPING_TYPE_NONE],
  [wrap_NotBeside, WRAPPING_TYPE_TOP_AND_BOTTOM],
  [wrap_Through, WRAPPING_TYPE_THROUGH],
  [wrap_Tight, WRAPPING_TYPE_TIGHT],
]);

/** A paragraph that stands in a frame. */
export class CFlowParagraph extends CFlowBase {
  readonly Table: FramedParagraph;

  constructor(
    readonly Paragraph: FramedParagraph,
    X: number,
    Y: number,
    W: number,
    H: number,
    Dx: number,
    Dy: number,
    /** The first paragraph of the frame and how many it has. */
    readonly StartIndex: number,
    readonly FlowCount: number,
    Wrap?: number | null,
  ) {
    super(
      Paragraph.Get_Id(),
      Paragraph.PageNum + Paragraph.Pages.length - 1,
      0,
      { T: Dy, B: Dy, L: Dx, R: Dx },
      frameWraps.get(Wrap) ?? WRAPPING_TYPE_SQUARE,
      X,
      Y,
      W,
      H,
    );
    this.Table = Paragraph;
  }
}
