/*
 * Records a rectangle for each range of a line that a control's text takes up, and answers from
 * these where the control lies, whether a point hits it and what its outline is. Layout fills
 * `Bounds`, a shift moves the entries and a reset empties them; each of these steps also drops the
 * cached outline. Entries carry pages counted within the paragraph, which are turned into absolute
 * ones when a question needs them. The cursor and selection methods work on paths into the
 * paragraph instead, and treat a placeholder or a single picture as one thing.
 */
import { methodsOf } from '../../common/base/methods.ts';
import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import { CPolygon, type OutlinePath, type PageRect } from '../../common/graphics/CPolygon.ts';
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import type { EmptyOptions } from '../paragraph/items/CParagraphContentBase.ts';
import { CParagraphContentWithParagraphLikeContent as Base } from '../paragraph/items/CParagraphContentWithParagraphLikeContent.ts';
import { containerLayout } from '../paragraph/items/containerLayout.ts';
import { containerSelection } from '../paragraph/items/containerSelection.ts';
import type { CParagraphRecalculateStateAlign } from '../paragraph/layout/CParagraphRecalculateStateAlign.ts';
import type { CInlineLevelSdt } from './CInlineLevelSdt.ts';

/** Where the text of a control lies in one range of a line. */
export interface RangeBounds {
  X: number;
  Y: number;
  W: number;
  H: number;
  /** The page of the paragraph. */
  PageInternal: number;
  /**
   * Ascent plus descent of the line's text, or the same as H where the line has no metrics.
   */
  TextLineH: number;
}

/**
 * One rectangle for the whole control on a single page. Page is absolute, and Transform has not
 * been applied to the numbers.
 */
export interface ControlRect {
  X: number;
  Y: number;
  W: number;
  H: number;
  Page: number;
  Transform: CMatrix | null;
  Invalid?: boolean;
}

const least = 0.001;
const keyOf = (line: number, range: number): number => ((line << 16) & 0xffff0000) | (range & 0xffff);

/** Where a control lies on the page, and what the cursor and the selection do there. */
export const inlineSdtPlaces = methodsOf<CInlineLevelSdt>()({
  Recalculate_Range_Spaces(state: CParagraphRecalculateStateAlign, line: number, range: number, page: number): void {
    // Taken before the container moves `state.X` on: a start at 20 and an end at 55 give a width
    // of 35.
    const X = state.X;
    containerLayout.Recalculate_Range_Spaces.call(this, state, line, range, page);
    const { Y0, Y1 } = state;
    const TextLineH = this.Paragraph?.Lines[line]?.Metrics;
    // Keyed by the control's own line and range numbers, as GetRangeBounds looks them up. Laying
    // out a range again replaces its entry.
    this.Bounds.set(keyOf(this.ownLine(line), this.ownRange(line, range)), {
      X,
      Y: Y0,
      W: state.X - X,
      H: Y1 - Y0,
      PageInternal: page,
      TextLineH: TextLineH ? TextLineH.TextAscent + TextLineH.TextDescent : Y1 - Y0,
    });
    this.BoundsPaths = null;
    state.controls.push(this);
  },

  Recalculate_Reset(startRange: number, startLine: number): void {
    Base.prototype.Recalculate_Reset.call(this, startRange, startLine);
    // A control that became shorter would otherwise keep rectangles on lines it no longer reaches.
    this.Bounds.clear();
    this.BoundsPaths = null;
  },

  Shift_Range(dx: number, dy: number, line: number, range: number, page: number): void {
    containerLayout.Shift_Range.call(this, dx, dy, line, range, page);
    // This is the stored object itself, so changing it here moves the entry in the map.
    const bounds = this.GetRangeBounds(line, range);
    if (bounds) {
      bounds.X += dx;
      bounds.Y += dy;
    }
    this.BoundsPaths = null;
  },

  Get_ParentTextTransform(): CMatrix | null {
    return this.Paragraph?.Get_ParentTextTransform() ?? null;
  },

  /** Where the text of the control lies in a range of a line of the paragraph. */
  GetRangeBounds(line: number, range: number): RangeBounds | null {
    return this.Bounds.get(keyOf(this.ownLine(line), this.ownRange(line, range))) ?? null;
  },

  /** Line by line, and range by range within a line. */
  getBoundsInOrder(): RangeBounds[] {
    // A Map lists its entries by first insertion, so the order has to come from the keys.
    return [...this.Bounds].sort(([one], [other]) => one - other).map(([, bounds]) => bounds);
  },

  GetBoundingPolygon(shift = 0): readonly OutlinePath[] {
    const { Paragraph: paragraph } = this;
    if (!paragraph) return [];
    const startPage = paragraph.GetAbsoluteStartPage();
    // The paths hold for one start page and one shift. A paragraph that begins on another page
    // gets new ones even if its layout stayed the same.
    if (this.BoundsPaths && this.BoundsPathsStartPage === startPage && this.BoundsShift === shift)
      return this.BoundsPaths;
    const isHdrFtr = paragraph.Parent?.IsHdrFtr() ?? false;
    // Grouped by page, so that no polygon joins rectangles of different pages.
    const pages = new Map<number, PageRect[]>();
    for (const { X, Y, W, H, PageInternal } of this.getBoundsInOrder()) {
      const Page = paragraph.GetAbsolutePage(PageInternal);
      // A header has one layout, which each of its pages shows.
      if (isHdrFtr && Page !== startPage) continue;
      const rects = pages.get(PageInternal) ?? [];
      pages.set(PageInternal, rects);
      rects.push({ X, Y, W, H, Page });
    }
    const groups = [...pages.values()];
    const first = groups[0]?.[0];
    // Where no range has a visible width, the first is widened to 1 so that an empty control still
    // has an outline. These rectangles are copies; `Bounds` keeps the real width.
    if (first && !groups.some((rects) => rects.some(({ W }) => W > least))) first.W = 1;
    const paths = groups.flatMap((rects) => {
      const polygon = new CPolygon();
      polygon.fill(rects);
      return polygon.GetPaths(shift);
    });
    Object.assign(this, { BoundsPaths: paths, BoundsPathsStartPage: startPage, BoundsShift: shift });
    return paths;
  },

  GetBoundingPolygonFirstLineH(): number {
    return this.getBoundsInOrder().find(({ W }) => W > 0)?.TextLineH ?? 0;
  },

  // The first page with something visible decides. Ranges from 10 to 40 and from 5 to 25 on it
  // give X 5 and W 35; empty ranges on that page count too.
  GetBoundingRect(): ControlRect {
    const all = this.getBoundsInOrder();
    const visible = all.filter(({ W, H }) => W > least && H > least);
    if (!this.Paragraph || visible.length === 0)
      return { X: 0, Y: 0, W: 0, H: 0, Page: 0, Transform: null, Invalid: true };
    const page = Math.min(...visible.map(({ PageInternal }) => PageInternal));
    const here = all.filter(({ PageInternal }) => PageInternal === page);
    const X = Math.min(...here.map((one) => one.X));
    const Y = Math.min(...here.map((one) => one.Y));
    return {
      X,
      Y,
      W: Math.max(...here.map((one) => one.X + one.W)) - X,
      H: Math.max(...here.map((one) => one.Y + one.H)) - Y,
      Page: this.Paragraph.GetAbsolutePage(page),
      Transform: this.Paragraph.Get_ParentTextTransform(),
    };
  },

  /**
   * How far a point is from the text of the control, on a page of the paragraph; 0 within it. If asked, only its lines
   * count in which the point lies.
   */
  distanceFrom(x: number, y: number, page: number, isInLine = false): number {
    // Stays infinite when no range on the page qualifies, so such a control loses every comparison
    // for the nearest.
    let least = Number.POSITIVE_INFINITY;
    for (const { X, Y, W, H, PageInternal } of this.Bounds.values()) {
      if (PageInternal !== page) continue;
      // At most one of the differences is positive. With X 10 and W 30, a point at 45 is 5 aside
      // and one at 20 is 0; 5 aside and 12 across make a distance of 13.
      const aside = Math.max(X - x, 0, x - X - W);
      const across = Math.max(Y - y, 0, y - Y - H);
      if (!isInLine || across === 0) least = Math.min(least, Math.hypot(aside, across));
    }
    return least;
  },

  /** The bounds on an absolute page. */
  boundsOnPage(absolutePage: number): RangeBounds[] {
    const { Paragraph: paragraph } = this;
    return paragraph
      ? this.getBoundsInOrder().filter(({ PageInternal }) => paragraph.GetAbsolutePage(PageInternal) === absolutePage)
      : [];
  },

  CheckHitInContentControlByXY(x: number, y: number, absolutePage: number, isUseTransform = true): boolean {
    // The bounds are untransformed, so the point is brought back into the text's coordinates
    // first. Without a transform it is used as it is. Points on an edge count as hits.
    const transform = isUseTransform ? this.Paragraph?.Get_ParentTextInvertTransform() : null;
    const left = transform?.TransformPointX(x, y) ?? x;
    const top = transform?.TransformPointY(x, y) ?? y;
    return this.boundsOnPage(absolutePage).some(
      ({ X, Y, W, H }) => left >= X && left <= X + W && top >= Y && top <= Y + H,
    );
  },

  IntersectWithRect(
    x: number,
    y: number,
    width: number,
    height: number,
    absolutePage: number,
  ): { X: number; Y: number; W: number; H: number }[] {
    return this.boundsOnPage(absolutePage).flatMap((bounds) => {
      const X = Math.max(bounds.X, x);
      const Y = Math.max(bounds.Y, y);
      // Bounds from 10 to 40 and a rectangle from 30 to 80 share X 30, W 10. Those that merely
      // touch get 0 and are dropped below.
      const W = Math.min(bounds.X + bounds.W, x + width) - X;
      const H = Math.min(bounds.Y + bounds.H, y + height) - Y;
      return W > 0 && H > 0 ? [{ X, Y, W, H }] : [];
    });
  },

  // Cursor and selection

  /** A placeholder is selected as a whole. */
  Set_SelectionContentPos(
    start: CParagraphContentPos | null,
    end: CParagraphContentPos | null,
    level: number,
    startFlag: number,
    endFlag: number,
  ): void {
    // The given positions are ignored here; only the direction of the selection is kept, forwards
    // if there is no paragraph to ask.
    if (this.IsPlaceHolder()) this.SelectAll((this.Paragraph?.GetSelectDirection() ?? 1) > 0 ? 1 : -1);
    else containerSelection.Set_SelectionContentPos.call(this, start, end, level, startFlag, endFlag);
  },

  IsSelectedAll(options?: EmptyOptions): boolean {
    const drawings = this.IsPicture() ? this.GetAllDrawingObjects() : [];
    // Asked before `Selection.Use`, because a drawing can be selected while the text selection of
    // the control is off.
    if (drawings.length === 1 && drawings[0]!.GraphicObj?.selected) return true;
    if (!this.Selection.Use) return false;
    return this.IsPlaceHolder() || containerSelection.IsSelectedAll.call(this, options);
  },

  SelectContentControl(): void {
    const { Paragraph: paragraph } = this;
    const [drawing] = this.IsPicture() ? this.GetAllDrawingObjects() : [];
    if (drawing?.IsUseInDocument()) {
      drawing.SelectAsDrawing();
      return;
    }
    const start = paragraph?.Get_PosByElement(this);
    // Start and end need separate paths, since each is completed below the control's depth in its
    // own way.
    const end = start?.Copy();
    if (!paragraph || !start || !end) return;
    this.Get_StartPos(start, start.Depth);
    this.Get_EndPos(true, end, end.Depth);
    // The old selection goes only after both paths are known, so an early return leaves it
    // untouched.
    paragraph.RemoveSelection();
    // What takes the place of the selection is typed here.
    paragraph.Set_ParaContentPos(start, false, -1, -1, false);
    paragraph.selectRange(start, end);
    paragraph.Document_SetThisElementCurrent(false);
  },

  // Puts the cursor at the end of the content unless the beginning is asked for, and drops any
  // selection. Nothing happens when the paragraph has no path to the control.
  MoveCursorToContentControl(isBegin = false): void {
    const { Paragraph: paragraph } = this;
    const path = paragraph?.Get_PosByElement(this);
    if (!paragraph || !path) return;
    if (isBegin) this.Get_StartPos(path, path.Depth);
    else this.Get_EndPos(false, path, path.Depth);
    paragraph.RemoveSelection();
    paragraph.Set_ParaContentPos(path, false, -1, -1, false);
    paragraph.Document_SetThisElementCurrent(false);
  },
});
