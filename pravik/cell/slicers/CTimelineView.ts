/*
 * Draws a timeline on a sheet and tells which of its points are controls. `shown` goes from the
 * frame's name to the timeline record, from there to its cache, and gathers level, bounds,
 * selection and look into one description. Painting and `partsOf` combine that with `state`, which
 * holds the scroll place and a choice still being dragged. Reading `shown` may also set the
 * scroll, so it has to come before `partsOf`. Loading the module registers the class for new and
 * stored drawings.
 */
import { GraphicFrameChild } from '../../common/base/codes/binary/presentationBinary.ts';
import { historyitem_type_TimelineSlicerView } from '../../common/base/codes/objectTypes.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { keptFrame, registerFrameKind } from '../../common/shapes/binary/objectRecords.ts';
import { serialOf } from '../pivots/cache/cacheValues.ts';
import { isFixed } from '../pivots/refreshPivots.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Box } from '../view/SheetMetrics.ts';
import { headerHeight } from './drawSlicer.ts';
import {
  drawTimeline,
  partsOfTimeline,
  type ShownTimeline,
  type TimelineParts,
  type TimelineState,
  unitOf,
  unitWidth,
} from './drawTimeline.ts';
import { FilterFrame } from './FilterFrame.ts';
import { filteredPivots, pivotCacheFor } from './pivotLinks.ts';
import { timelineCachesOf, timelinesOf } from './slicersOf.ts';
import { daysOf } from './timelineDays.ts';
import { type CTimeline, type CTimelineCacheDefinition, TimeLevel } from './timelineRecords.ts';
import { timelineStylesOf } from './timelineStyles.ts';

/**
 * Both steps must succeed: a timeline whose cache is not in the workbook counts as absent.
 */
function timelineNamed(ws: Worksheet, name: string): { timeline: CTimeline; cache: CTimelineCacheDefinition } | null {
  const timeline = timelinesOf(ws).find((one) => one.name === name);
  const cache = timeline && timelineCachesOf(ws.workbook).find((one) => one.name === timeline.cache);
  return cache ? { timeline, cache } : null;
}

/** The frame itself is for taking hold of the drawing. */
const edge = 0.8;
/**
 * A missing level, or one outside years to days, is read as months.
 */
const levelOf = (level: number | null): TimeLevel =>
  level !== null && level >= TimeLevel.years && level <= TimeLevel.days ? (level as TimeLevel) : TimeLevel.months;

/** A timeline among the drawings of a sheet: a bar of years, months or days, some of which pivot tables show. */
export class CTimelineView extends FilterFrame {
  protected readonly children = [GraphicFrameChild.TimeSlicer];
  /**
   * A negative scroll asks `shown` to place the bar; `dragged` is null unless a choice is being
   * made.
   */
  readonly state: TimelineState = { scroll: -1, dragged: null };

  override getObjectType(): number {
    return historyitem_type_TimelineSlicerView;
  }
  override getTypeName(): string {
    return 'Timeline';
  }

  get shown(): ShownTimeline | null {
    const { sheet, state } = this;
    const own = sheet && timelineNamed(sheet, this.name);
    if (!own) return null;
    const { timeline, cache } = own;
    const { workbook } = sheet;
    const [level, pivotCache] = [levelOf(timeline.level), pivotCacheFor(workbook, cache)];
    const [bounds, selection] = [daysOf(cache.state?.bounds ?? null), daysOf(cache.state?.selection ?? null)];
    // Runs once for each negative scroll, and waits until there are bounds to measure from. The
    // stored position goes first, then the start of the selection, then the start of the bounds.
    if (state.scroll < 0 && bounds) {
      const first = timeline.scrollPosition
        ? Math.floor(serialOf(timeline.scrollPosition))
        : (selection?.first ?? bounds.first);
      // Counted in whole units of the level: a first day 3 units after the unit where the bounds
      // begin gives 3 times `unitWidth`. A day before the bounds gives 0.
      state.scroll = Math.max(0, unitOf(first, level) - unitOf(bounds.first, level)) * unitWidth;
    }
    // Without a pivot cache it is not usable, and one fixed pivot table among those filtered is
    // enough to make it so. With a cache but no filtered tables, `every` holds and it stays
    // usable.
    return {
      caption: timeline.caption ?? timeline.name,
      hasHeader: timeline.showHeader !== false,
      hasLabel: timeline.showSelectionLabel !== false,
      hasLevel: timeline.showTimeLevel !== false,
      hasBar: timeline.showHorizontalScrollbar !== false,
      level,
      bounds,
      selection,
      look: timelineStylesOf(workbook).get(timeline.style),
      isUsable:
        pivotCache !== null && filteredPivots(workbook, cache).every(({ pivot }) => !isFixed(pivot.table, pivotCache)),
    };
  }

  protected paint(graphics: CGraphicsBase, size: Box): boolean {
    const { shown } = this;
    if (shown) drawTimeline(graphics, shown, this.state, size);
    return shown !== null;
  }

  override hasButtonAt(x: number, y: number): boolean {
    const [left, top] = this.pointIn(x, y);
    const isWithin = left > edge && top > 0 && left < this.extX - edge && top < this.extY - edge;
    const { shown } = isWithin ? this : { shown: null };
    if (!shown) return false;
    const { clear, level, room, bar } = this.partsOf(shown);
    const isIn = (box: Box | null | undefined): boolean =>
      !!box && left >= box.x && left < box.x + box.w && top >= box.y && top < box.y + box.h;
    // Asked before `isUsable`, so the bar still scrolls where the choice cannot be changed.
    if (isIn(bar?.track)) return true;
    // Without a selection there is nothing to clear, and the icon's place does not count as a
    // button.
    const isOnClear = clear !== null && shown.selection !== null && top < headerHeight && left >= clear.x - 0.6;
    return shown.isUsable && (isOnClear || isIn(level) || isIn(room));
  }

  partsOf(shown: ShownTimeline): TimelineParts {
    return partsOfTimeline(shown, this.state, { w: this.extX, h: this.extY });
  }
}

registerObjectClass(historyitem_type_TimelineSlicerView, () => new CTimelineView());
registerFrameKind({
  child: GraphicFrameChild.TimeSlicer,
  objectType: historyitem_type_TimelineSlicerView,
  form: keptFrame(() => new CTimelineView()),
});
