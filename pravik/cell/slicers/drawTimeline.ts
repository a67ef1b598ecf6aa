/*
 * Turns days into numbered units of a level and back, lays out a timeline in its frame and paints
 * it. The numbers of units run on without a break across years, so a position on the line is
 * simply the unit less the first one, times unitWidth. partsOfTimeline gives the boxes and the
 * range of units, and drawTimeline walks through the units that are in sight and asks namesOf for
 * their labels. Units being dragged take the place of the kept selection while they are there.
 */
import { translateManager } from '../../common/base/translateManager.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { g_oDefaultCultureInfo } from '../../common/numbers/culture.ts';
import { plate, stroke } from '../controls/drawControl.ts';
import { dateOf } from '../pivots/cache/cacheValues.ts';
import type { Box } from '../view/SheetMetrics.ts';
import { headerHeight, headerIcon } from './drawSlicer.ts';
import { inkOf, paintBox, paintClearIcon, paintLine, paintText, type TextLook } from './paintParts.ts';
import { type Days, dayOf } from './timelineDays.ts';
import { TimeLevel } from './timelineRecords.ts';
import type { TimelineLook, TimelinePart } from './timelineStyles.ts';

/** A timeline as it is painted. Lengths are millimetres of its frame. */
export interface ShownTimeline {
  readonly caption: string;
  readonly hasHeader: boolean;
  readonly hasLabel: boolean;
  readonly hasLevel: boolean;
  readonly hasBar: boolean;
  readonly level: TimeLevel;
  /** The days that there are; the last one is no longer one of them. */
  readonly bounds: Days | null;
  /** The chosen days; null for all. */
  readonly selection: Days | null;
  readonly look: TimelineLook;
  readonly isUsable: boolean;
}
/** What of it isn't kept. */
export interface TimelineState {
  scroll: number;
  /** Units that are being chosen. */
  dragged: { readonly first: number; readonly last: number } | null;
}

// Units are counted from a beginning of all, each level by itself

export function unitOf(day: number, level: TimeLevel): number {
  // May 2024 is month 2024 * 12 + 4 = 24292 and quarter 2024 * 4 + 1 = 8097. The date is read in
  // UTC, so the local time zone can't move a day into another unit.
  if (level === TimeLevel.days) return Math.floor(day);
  const date = dateOf(day);
  const [year, month] = [date.getUTCFullYear(), date.getUTCMonth()];
  if (level === TimeLevel.years) return year;
  return level === TimeLevel.quarters ? year * 4 + Math.floor(month / 3) : year * 12 + month;
}
/** The first day of a unit. */
export function startOf(unit: number, level: TimeLevel): number {
  if (level === TimeLevel.days) return unit;
  if (level === TimeLevel.years) return dayOf(unit, 0);
  // The way back from unitOf: quarter 8097 gives year 2024 and 8097 % 4 = 1, times 3 is month 3
  // counted from 0, which is April.
  const size = level === TimeLevel.quarters ? 4 : 12;
  return dayOf(Math.floor(unit / size), (unit % size) * (12 / size));
}
/**
 * Both ends belong to the result. The last day is the one before the next unit starts, which
 * spares any table of month lengths and works over the end of a year.
 */
export const daysOfUnits = (first: number, last: number, level: TimeLevel): Days => ({
  first: startOf(first, level),
  last: startOf(last + 1, level) - 1,
});

const margin = 1.8;
const lineHeight = 5;
const blockHeight = 6;
/**
 * Units have this width at each level, so pointer positions can be turned into units by division.
 */
export const unitWidth = 9.5;
const barHeight = 2.2;
const grip = 1.4;

export interface TimelineParts {
  readonly clear: Box | null;
  readonly level: Box | null;
  /** Where the units stand, with their names. */
  readonly room: Box;
  readonly blocks: Box;
  /** The first unit of all, and how many there are. */
  readonly first: number;
  readonly count: number;
  /**
   * The largest scroll that has an effect, 0 where the units fit.
   */
  readonly furthest: number;
  readonly bar: { readonly track: Box; readonly thumb: Box } | null;
}

export function partsOfTimeline(
  { hasHeader, hasLabel, hasLevel, hasBar, bounds, level }: ShownTimeline,
  { scroll }: TimelineState,
  { w, h }: Pick<Box, 'w' | 'h'>,
): TimelineParts {
  let top = hasHeader ? headerHeight : margin;
  // The label and the level share one line, which takes up height if either is shown.
  const line = hasLabel || hasLevel ? { x: margin, y: top, w: w - 2 * margin, h: lineHeight } : null;
  if (line) top += lineHeight;
  // Two lines of names stand above the blocks: the longer period first, then the unit itself.
  const room = { x: margin, y: top, w: Math.max(0, w - 2 * margin), h: 2 * lineHeight + blockHeight };
  const blocks = { ...room, y: top + 2 * lineHeight, h: blockHeight };
  const first = bounds ? unitOf(bounds.first, level) : 0;
  // The end of the bounds is the day after the last one, so one is taken off. Otherwise bounds
  // from 1 January 2023 to 1 January 2024 would count two years instead of one. Bounds always give
  // at least one unit; without bounds there are none.
  const count = bounds ? Math.max(1, unitOf(bounds.last - 1, level) - first + 1) : 0;
  const width = count * unitWidth;
  const furthest = Math.max(0, width - room.w);
  const from = Math.min(Math.max(0, scroll), furthest);
  // In a low frame, the bar moves up to stay above the lower margin, even if it then covers part
  // of the blocks.
  const track = { x: room.x, y: Math.min(h - margin - barHeight, top + room.h + 1), w: room.w, h: barHeight };
  // With a room of 95 and 20 units, the width is 190 and the thumb is 95 * 95 / 190 = 47.5 long.
  // It keeps at least 8, or the whole room if that is narrower.
  const size = Math.max(Math.min(8, room.w), (room.w * room.w) / Math.max(width, 1));
  const thumb = { ...track, x: track.x + (furthest ? (from / furthest) * (room.w - size) : 0), w: size };
  return {
    clear: hasHeader ? headerIcon(w, 0) : null,
    level: hasLevel && line ? { ...line, x: line.x + line.w / 2, w: line.w / 2 } : null,
    room,
    blocks,
    first,
    count,
    furthest,
    bar: hasBar && furthest > 0 ? { track, thumb } : null,
  };
}

const quarter = (unit: number): string => `Q${(unit % 4) + 1}`;
const monthName = (month: number): string => g_oDefaultCultureInfo.AbbreviatedMonthNames[month]!;

/** What a unit is called, and what stands above the first one of a longer one. */
function namesOf(unit: number, level: TimeLevel): readonly [own: string, above: string, isFirst: boolean] {
  const date = dateOf(startOf(unit, level));
  const year = String(date.getUTCFullYear());
  // Years have nothing above them, and the empty text keeps drawTimeline from writing that line.
  switch (level) {
    case TimeLevel.years:
      return [year, '', false];
    case TimeLevel.quarters:
      return [quarter(unit), year, unit % 4 === 0];
    case TimeLevel.months:
      return [monthName(unit % 12), year, unit % 12 === 0];
    default: {
      const day = date.getUTCDate();
      return [String(day), `${monthName(date.getUTCMonth())} ${year}`, day === 1];
    }
  }
}

/** The chosen time in words. */
function nameOfDays(days: Days, level: TimeLevel): string {
  // The empty upper name of a year is filtered out, so that no blank is left behind it.
  const full = (day: number): string => {
    const [own, above] = namesOf(unitOf(day, level), level);
    return level === TimeLevel.days ? `${own} ${above}` : [own, above].filter(Boolean).join(' ');
  };
  const [from, to] = [full(days.first), full(days.last)];
  // A choice within one unit is named once: all of May 2024 at the level of months gives one name,
  // not a range.
  return from === to ? from : `${from} – ${to}`;
}

/**
 * The order has to match the numbers of TimeLevel, because drawTimeline picks a name with the
 * level as index.
 */
export const levelNames = (): readonly string[] =>
  ['Years', 'Quarters', 'Months', 'Days'].map((name) => translateManager.getValue(name));

export function drawTimeline(graphics: CGraphicsBase, timeline: ShownTimeline, state: TimelineState, size: Box): void {
  const { look, caption, selection, level, isUsable, hasHeader, hasLabel } = timeline;
  const parts = partsOfTimeline(timeline, state, size);
  const isOnPaper = graphics.isPdf();
  paintBox(graphics, { ...size, x: 0, y: 0 }, look.wholeTable);
  if (hasHeader) {
    const end = parts.clear?.x ?? size.w - margin;
    paintText(graphics, caption, { x: margin, y: 0, w: end - margin, h: headerHeight }, look.headerRow);
    paintLine(graphics, headerHeight, margin, size.w - margin, look.headerRow);
    if (parts.clear && selection && isUsable && !isOnPaper)
      paintClearIcon(graphics, parts.clear, inkOf(look.headerRow));
  }
  const { room, blocks, first, count } = parts;
  const write = (text: string, box: Box, part: TimelinePart, size = 8, side?: TextLook['side']): void => {
    // A style may lack a part; the look of the whole table then serves. A font size in the style
    // goes before the one passed in.
    const format = look[part] ?? look.wholeTable;
    paintText(graphics, text, box, format, { size: look[part]?.font?.fs ?? size, ...(side && { side }) });
  };
  if (hasLabel && room.y >= lineHeight) {
    const text = selection ? nameOfDays(selection, level) : translateManager.getValue('All Periods');
    const width = parts.level ? room.w * 0.68 : room.w;
    write(text, { x: room.x, y: room.y - lineHeight, w: width, h: lineHeight }, 'selectionLabel');
  }
  if (parts.level) {
    // The 3 mm at the end are left for the small arrow that is drawn after the text.
    const box = { ...parts.level, w: parts.level.w - 3 };
    write(levelNames()[level]!, box, 'timeLevel', 8, 'right');
    const [x, y] = [box.x + box.w + 1.4, box.y + box.h / 2];
    if (!isOnPaper)
      stroke(graphics, inkOf(look.timeLevel ?? look.wholeTable), 0.25, [
        [x - 0.8, y - 0.4],
        [x, y + 0.4],
        [x + 0.8, y - 0.4],
      ]);
  }
  // The same clamping as in partsOfTimeline, so that the units and the thumb agree.
  const from = Math.min(Math.max(0, state.scroll), parts.furthest);
  const chosen = state.dragged ?? unitsOf(selection, level);
  graphics.SaveGrState();
  graphics.AddClipRect(room.x, room.y, room.w, Math.min(room.h, size.h - room.y));
  // Only units that reach into the room are painted, which matters at the level of days, where
  // there can be thousands.
  const start = Math.floor(from / unitWidth);
  const last = Math.min(count, Math.ceil((from + room.w) / unitWidth));
  for (let at = start; at < last; at++) {
    const unit = first + at;
    const x = room.x + at * unitWidth - from;
    const [own, above, isFirst] = namesOf(unit, level);
    // The leftmost unit also gets the upper name, so that the year can be read while its first
    // unit is scrolled out of sight.
    if (above && (isFirst || at === start)) {
      const left = Math.max(room.x, x);
      // If December is leftmost, its year is left out: the next year's name begins one unit
      // further on and the two would overlap.
      const isPushed = !isFirst && namesOf(unit + 1, level)[2];
      if (!isPushed) write(above, { x: left, y: room.y, w: 4 * unitWidth, h: lineHeight }, 'periodLabel1');
    }
    const label = { x, y: room.y + lineHeight, w: unitWidth, h: lineHeight };
    write(own, label, 'periodLabel2', 7.5, 'center');
    const isChosen = !chosen || (unit >= chosen.first && unit <= chosen.last);
    // The strip to the next block is painted from the middle of this one, before both blocks,
    // which then cover its ends. The last chosen unit and the last of all have no strip.
    const isJoined = isChosen && at + 1 < count && unit !== chosen?.last;
    if (isJoined && look.selectedTimeBlockSpace)
      paintBox(graphics, { ...blocks, x: x + unitWidth / 2, w: unitWidth }, look.selectedTimeBlockSpace);
    const block = { ...blocks, x: x + 0.2, w: unitWidth - 0.4 };
    paintBox(graphics, block, isChosen ? look.selectedTimeBlock : look.unselectedTimeBlock);
  }
  // A handle stands at each edge of the choice; the right one belongs to the start of the unit
  // after the last. With nothing chosen there are no handles.
  if (chosen && isUsable && !isOnPaper)
    for (const edge of [chosen.first, chosen.last + 1]) {
      const x = room.x + (edge - first) * unitWidth - from;
      const handle = { x: x - grip / 2, y: blocks.y - 0.4, w: grip, h: blocks.h + 0.8 };
      plate(graphics, handle, [255, 255, 255], [110, 110, 110], grip / 2);
    }
  // The clipping has to end here, since the bar normally stands below the clipped room.
  graphics.RestoreGrState();
  if (!parts.bar || isOnPaper) return;
  plate(graphics, parts.bar.track, [245, 245, 245], [245, 245, 245], barHeight / 2);
  plate(graphics, parts.bar.thumb, [190, 190, 190], [190, 190, 190], barHeight / 2);
}

/**
 * A unit that is chosen only in part counts as a whole: 10 to 20 May gives the month of May.
 */
export const unitsOf = (days: Days | null, level: TimeLevel): { first: number; last: number } | null =>
  days && { first: unitOf(days.first, level), last: unitOf(days.last, level) };
