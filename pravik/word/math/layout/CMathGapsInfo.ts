import { mmPerPoint } from '../../../common/base/units.ts';
import { OperatorKind } from '../characters/operatorKinds.ts';

// The room around operators: it hangs on the operator and on what stands on its other side.

/** The coefficients of one side, by what the neighbour is: a sign, a product sign, a relation or anything else. */
type CGaps = readonly [sign: number, product: number, relation: number, other: number];
interface CGeneralObjectGaps {
  readonly left: CGaps;
  readonly right: CGaps;
}

export const CCoeffGaps: Readonly<Record<OperatorKind, CGeneralObjectGaps>> = {
  [OperatorKind.Sign]: { left: [0.52, 0.26, 0, 0.52], right: [0.49, 0, 0, 0.49] },
  [OperatorKind.Mult]: { left: [0, 0, 0, 0.46], right: [0, 0, 0, 0.49] },
  [OperatorKind.Equal]: { left: [0, 0, 0, 0.7], right: [0, 0, 0, 0.5] },
  [OperatorKind.Default]: { left: [0, 0, 0, 0], right: [0, 0, 0, 0] },
};

/** What a coefficient of 1 is for each point of font size. */
const perPoint = 0.16;
/** The room beside a function or a large operator, and behind a comma: a sixth of the font size. */
const thin = mmPerPoint / 6;
/** The room that letters have beside them, for what has none. */
const bearing = (0.08 * 25.4) / 72;

/** How an object behaves among its neighbours. */
export interface GapKind {
  readonly operator: OperatorKind;
  /** Stands apart from letters and numbers on the left, on the right. */
  readonly isApartLeft?: boolean;
  readonly isApartRight?: boolean;
  /** Ends in a line where letters have room of their own. */
  readonly isEdged?: boolean;
  /** A bracket that opens: what follows it begins anew. */
  readonly isOpening?: boolean;
  /** What numbers are written with: the comma in "0,75" separates nothing. */
  readonly numeral?: 'digit' | 'comma' | null;
}

export interface ObjectWithGaps {
  GapLeft: number;
  GapRight: number;
  /** A sign without a left side: it belongs to what follows. */
  isUnary?: boolean;
  getGapKind(): GapKind;
}

/** Walks over the objects of an argument and gives each the gaps that its neighbours call for. */
export class CMathGapsInfo {
  Current: ObjectWithGaps | null = null;
  private kind: GapKind | null = null;
  /** Whether a digit stands before the current object. */
  private isBehindDigit = false;
  /** Small scripts have no room to spare. */
  private readonly isClose: boolean;

  constructor(level: number) {
    this.isClose = level < 0;
  }

  setGaps(next: ObjectWithGaps, fontSize: number): void {
    const { Current: before, kind: known } = this;
    let kind = next.getGapKind();
    const isAtStart = !known || known.operator !== OperatorKind.Default || known.isOpening === true;
    if (kind.operator === OperatorKind.Sign) {
      next.isUnary = isAtStart;
      if (isAtStart) kind = { operator: OperatorKind.Default, isOpening: true };
    }
    next.GapLeft = 0;
    next.GapRight = 0;
    if (before && known && !this.isClose) {
      const own = CCoeffGaps[kind.operator].left[known.operator];
      const its = CCoeffGaps[known.operator].right[kind.operator];
      next.GapLeft = own * perPoint * fontSize;
      before.GapRight = its * perPoint * fontSize;
      const isBesideOperator = own > 0 || its > 0 || known.isOpening;
      const isInNumber = this.isBehindDigit && known.numeral === 'comma' && kind.numeral === 'digit';
      const isApart = (known.isApartRight && !isInNumber) || kind.isApartLeft;
      if (isApart && !isBesideOperator && kind.operator === OperatorKind.Default) next.GapLeft = thin * fontSize;
      if (kind.isEdged) next.GapLeft += bearing * fontSize;
      if (known.isEdged) before.GapRight += bearing * fontSize;
    }
    this.isBehindDigit = known?.numeral === 'digit';
    this.Current = next;
    this.kind = kind;
  }

  /** Nothing follows: the last object needs no room behind it. */
  finish(): void {
    if (this.Current) this.Current.GapRight = 0;
  }
}
