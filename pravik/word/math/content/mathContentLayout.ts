import { MATH_EQ_ARRAY } from '../../../common/base/codes/equations.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { CMathBaseText } from '../characters/CMathText.ts';
import type { CMathBase } from '../elements/CMathBase.ts';
import { type AmperWidths, type CInfoPoints, CMathPointInfo } from '../layout/alignmentPoints.ts';
import type { CMathArgSize } from '../layout/CMathArgSize.ts';
import { CMathGapsInfo } from '../layout/CMathGapsInfo.ts';
import {
  CMathBoundsMeasures,
  type CMathPosition,
  type CMathRecalculateInfo,
  type MathPositionInfo,
} from '../layout/records.ts';
import type { ParaMath } from '../ParaMath.ts';
import type { CMathContent, MathItem } from './CMathContent.ts';

const numberSign = 0x23;

/** A piece of an equation that no line parts. */
export interface LinePart {
  readonly width: number;
  readonly isOperator: boolean;
}

/**
 * How an argument is laid out. Most are measured whole and stand on one line; the outermost one, and those of wide
 * elements, fill the ranges of several lines.
 */
export const mathContentLayout = methodsOf<CMathContent>()({
  /** Tells all items where they belong and how large they are, and gives operators their room. */
  PreRecalc(
    parent: CMathBase | null,
    equation: ParaMath,
    argSize: CMathArgSize | null,
    info: CMathRecalculateInfo,
  ): void {
    this.ParaMath = equation;
    this.Paragraph = equation.Paragraph;
    if (parent) {
      this.bRoot = false;
      this.Parent = parent;
    }
    this.Compiled_ArgSz = this.ArgSize.Copy();
    if (argSize) this.Compiled_ArgSz.Merge(argSize);
    const gaps = new CMathGapsInfo(this.Compiled_ArgSz.value);
    for (const item of this.Content) {
      if (item.IsRun()) item.Math_PreRecalc(this, equation, this.Compiled_ArgSz, gaps);
      else item.PreRecalc(this, equation, this.Compiled_ArgSz, info, gaps);
    }
    gaps.finish();
  },

  /** Primes and nothing else. */
  isOfPrimes(): boolean {
    const isPrime = (code: number): boolean => code === 0x27 || (code >= 0x2032 && code <= 0x2034) || code === 0x2057;
    const filled = this.Content.filter((item) => !item.IsRun() || item.Content.length > 0);
    return (
      filled.length > 0 &&
      filled.every((item) => item.IsRun() && item.Content.every((element) => isPrime(element.GetCodePoint())))
    );
  },

  IsEqArray(): boolean {
    return !this.bRoot && (this.ParentElement as CMathBase | null)?.kind === MATH_EQ_ARRAY;
  },

  /** The segments of a row of an equation array, which its items fill while they are measured. */
  Get_WidthPoints(): AmperWidths | null {
    return this.IsEqArray() ? this.InfoPoints.ContentPoints : null;
  },

  /** Measures the argument as a whole, on one line. */
  recalculateAllSize(): void {
    const points = this.Get_WidthPoints();
    points?.SetDefault();
    this.bOneLine = true;
    this.protected_AddRange(0, 0);
    this.protected_FillRange(0, 0, 0, this.Content.length - 1);
    const metrics = new CMathBoundsMeasures();
    let width = 0;
    for (const item of this.Content) {
      item.Recalculate_Reset(this.StartRange, this.StartLine);
      if (item.IsRun()) item.Recalculate_Range_OneLine();
      else {
        item.recalculateAllSize();
        points?.UpdatePoint(item.size.width);
      }
      width += item.size.width;
      metrics.UpdateMetrics({ ascent: item.size.ascent, descent: item.size.height - item.size.ascent });
    }
    this.size.width = width;
    this.size.ascent = metrics.ascent;
    this.size.height = metrics.H;
    this.Bounds.Reset();
    this.Bounds.SetWidth(0, 0, width);
    this.Bounds.SetMetrics(0, 0, metrics);
  },

  /** What must stay together on a line, and the operators at which one may end. */
  lineParts(): LinePart[] {
    return this.Content.flatMap((item) => item.lineParts());
  },

  /** Aligns a row with the others of its array. */
  ApplyPoints(common: Pick<CInfoPoints, 'GWidths' | 'GPoints' | 'GMaxDimWidths'>): void {
    Object.assign(this.InfoPoints, common);
    const points = new CMathPointInfo(this.InfoPoints);
    let width = points.GetAlign();
    for (const item of this.Content) {
      if (item.IsRun()) item.ApplyPoints(points);
      width += item.size.width;
    }
    this.size.width = width;
    this.Bounds.SetWidth(0, 0, width);
  },

  /** The mark behind which the number of an equation stands, with the run that holds it. */
  numberMark(): { run: ParaRun; mark: CMathBaseText } | null {
    for (const item of this.Content.toReversed()) {
      if (!item.IsRun()) continue;
      const mark = item.mathCharacters().findLast(({ value, isText }) => value === numberSign && !isText);
      if (mark) return { run: item, mark };
    }
    return null;
  },

  /** How wide the equation of a row is, and its number; null without a number. */
  partsAtNumber(): { equation: number; number: number } | null {
    const found = this.numberMark();
    if (!found) return null;
    const { run, mark } = found;
    const behind = this.Content.slice(this.Content.indexOf(run) + 1);
    const characters = run.mathCharacters();
    const own = characters.slice(characters.indexOf(mark) + 1);
    const number = [...behind.map(({ size }) => size.width), ...own.map((one) => one.GetWidth())].reduce(
      (sum, width) => sum + width,
      0,
    );
    return { equation: this.size.width - number - mark.GetWidth(), number };
  },

  /** Gives the mark before the number so much room. */
  spreadAtNumber(width: number): void {
    const { run, mark } = this.numberMark()!;
    const more = width - mark.GetWidth();
    mark.spread = width;
    run.size.width += more;
    this.size.width += more;
    this.Bounds.SetWidth(0, 0, this.size.width);
  },

  /** Measures what a range of a line holds; gives its width. */
  measureRange(line: number, range: number, metrics: CMathBoundsMeasures): number {
    const own = new CMathBoundsMeasures();
    let width = 0;
    for (const item of this.mathItemsInRange(line, range))
      width += item.IsRun() ? item.measureMathRange(line, range, own) : item.measureRange(line, range, own);
    const [ownLine, ownRange] = [this.ownLine(line), this.ownRange(line, range)];
    this.Bounds.SetWidth(ownLine, ownRange, width);
    this.Bounds.SetMetrics(ownLine, ownRange, own);
    metrics.UpdateMetrics(own);
    return width;
  },

  mathItemsInRange(line: number, range: number): MathItem[] {
    return this.itemsInRange(line, range) as MathItem[];
  },

  UpdateOperators(line: number, range: number, isEmptyLeft: boolean, isEmptyRight: boolean): void {
    const items = this.mathItemsInRange(line, range);
    // An empty run at the edge has nothing to lose.
    const filled = items.filter((item) => !item.IsEmptyRange(line, range));
    for (const item of items)
      if (item.IsRun())
        item.UpdateOperators(line, range, isEmptyLeft && item === filled[0], isEmptyRight && item === filled.at(-1));
  },

  /** Places the items of a range side by side from a point on the baseline, which moves on behind them. */
  setPosition(position: CMathPosition, info: MathPositionInfo): void {
    const { CurLine, CurRange } = info;
    const start = { x: position.x, y: position.y };
    if (this.IsEqArray()) position.x += new CMathPointInfo(this.InfoPoints).GetAlign();
    this.pos.Set(start);
    this.Bounds.SetPos(this.ownLine(CurLine), this.ownRange(CurLine, CurRange), start);
    for (const item of this.mathItemsInRange(CurLine, CurRange)) {
      if (item.IsRun()) item.Math_SetPosition(position, info);
      else item.setPosition(position, info);
    }
  },

  Math_Is_End(line: number, range: number): boolean {
    const [, last] = this.getRangePos(line, range);
    return last >= this.Content.length - 1 && (this.Content.at(-1)?.Math_Is_End(line, range) ?? true);
  },

  Math_Set_EmptyRange(line: number, range: number): void {
    const own = this.ownLine(line);
    const ownRange = this.ownRange(line, range);
    const start = this.protected_AddRange(own, ownRange);
    this.protected_FillRange(own, ownRange, start, start);
  },

  // Places on the page

  GetWidth(line: number, range: number): number {
    return this.Bounds.find(this.ownLine(line), this.ownRange(line, range))?.W ?? 0;
  },

  GetLinePosition(line: number, range: number): { x: number; y: number } {
    return this.ParaMath?.GetLinePosition(line, range) ?? { x: 0, y: 0 };
  },

  Get_LineBound(line: number, range: number): { X: number; Y: number; W: number; H: number; ascent: number } | null {
    const bound = this.Bounds.find(this.ownLine(line), this.ownRange(line, range));
    if (!bound || !this.isShown()) return null;
    const { x, y } = this.GetLinePosition(line, range);
    return { X: x + bound.x, Y: y + bound.y - bound.ascent, W: bound.W, H: bound.H, ascent: bound.ascent };
  },
});
