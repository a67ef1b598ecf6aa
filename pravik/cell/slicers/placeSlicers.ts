import { UniNvPr } from '../../common/format/shape/nonVisual.ts';
import type { Box } from '../view/SheetMetrics.ts';
import { CSlicer } from './CSlicer.ts';
import { CTimelineView } from './CTimelineView.ts';
import type { FilterFrame } from './FilterFrame.ts';

// Lengths are millimetres.

const slicerSize = [50.8, 70.104] as const;
const timelineSize = [92.6, 38.1] as const;
/** How far each stands beside the one before. */
const step = 10;
/** From what they would cover otherwise. */
const gap = 3;

/** What would have to be seen of a sheet for new ones in the middle of it to cover nothing: so much further behind. */
export function viewBehind(count: number, isTimeline: boolean, seen: Box, taken: readonly Box[]): Box {
  // Sheets that begin at the right lie on the other side of their corner.
  const mirrored = (box: Box): Box => (seen.x < 0 ? { ...box, x: -box.x - box.w } : box);
  const [width, height] = isTimeline ? timelineSize : slicerSize;
  const start = (from: number, room: number, size: number): number =>
    Math.max(0, from + (room - size - step * count) / 2);
  const [rest, view] = [step * (count - 1), { ...mirrored(seen) }];
  const boxes = taken.map(mirrored);
  const y = start(view.y, view.h, height);
  for (;;) {
    const x = start(view.x, view.w, width);
    const covered = boxes.filter(
      (one) => one.x < x + width + rest && x < one.x + one.w && one.y < y + height + rest && y < one.y + one.h,
    );
    if (covered.length === 0) return mirrored(view);
    view.x += Math.max(...covered.map((one) => one.x + one.w)) + gap - x;
  }
}

/** Drawings for new slicers or timelines: a cascade in the middle of what is seen of the sheet. */
export function placeSlicers(names: readonly string[], isTimeline: boolean, seen: Box): FilterFrame[] {
  const [width, height] = isTimeline ? timelineSize : slicerSize;
  const centred = (from: number, room: number, size: number): number => from + (room - size - step * names.length) / 2;
  const left = centred(seen.x, seen.w, width);
  // Sheets that begin at the right lie on the other side of their corner.
  const x = seen.x < 0 ? Math.min(left, -width - step * names.length) : Math.max(0, left);
  const y = Math.max(0, centred(seen.y, seen.h, height));
  return names.map((name, at) => {
    const frame = isTimeline ? new CTimelineView() : new CSlicer();
    const about = new UniNvPr();
    about.cNvPr?.setName(name);
    frame.setBDeleted(false);
    frame.setNvGrpSpPr(about);
    frame.setName(name);
    frame.setTransformParams(x + at * step, y + at * step, width, height, 0, false, false);
    return frame;
  });
}
