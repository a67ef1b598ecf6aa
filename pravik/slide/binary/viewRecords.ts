/*
 * Describes the records for the view settings of a presentation: the grid spacing and the slide
 * view with its guides. Guides and slide views are read into plain stored shapes and converted to
 * the model's classes, and back again for writing.
 */
import type { Keeping, KeptItems } from '../../common/base/records/keptItems.ts';
import {
  arrayOf,
  byte,
  child,
  converted,
  DrawingRecord,
  emu,
  flag,
  int32,
  kept,
} from '../../common/shapes/binary/DrawingRecord.ts';
import { CSlideGuide, SlideView, ViewProperties } from '../guides/ViewProperties.ts';

// How a presentation is shown to those who edit it.

const [horizontal, vertical] = [0, 1];

class StoredGuide {
  orient: number | null = null;
  pos = 0;
}
/**
 * Only 0 counts as horizontal, so a guide whose orientation is missing becomes vertical and is
 * written as 1.
 */
const guide = converted(
  new DrawingRecord<StoredGuide>(() => new StoredGuide(), [byte(0, 'orient'), int32(1, 'pos')]),
  ({ pos, orient }) => new CSlideGuide(pos, orient === horizontal),
  (value) => Object.assign(new StoredGuide(), { pos: value.pos, orient: value.isHorizontal() ? horizontal : vertical }),
);

/**
 * Has the guides one level deeper than `SlideView`, as the file does, and room for what is kept
 * unread.
 */
class StoredSlideView implements Keeping {
  snapToGrid: boolean | null = null;
  showGuides: boolean | null = null;
  guides: { list: CSlideGuide[] } | null = null;
  kept: KeptItems | undefined;
}
const guides = new DrawingRecord<{ list: CSlideGuide[] }>(() => ({ list: [] }), null, [
  child(0, 'list', arrayOf(guide)),
]);

/**
 * `rest` carries the flags and `kept` across in both directions. Missing guides become an empty
 * list, and writing copies the list rather than sharing it.
 */
const slideView = converted<StoredSlideView, SlideView>(
  new DrawingRecord<StoredSlideView>(
    () => new StoredSlideView(),
    [flag(0, 'snapToGrid'), kept('flag', 1), flag(2, 'showGuides')],
    [child(0, 'guides', guides)],
  ),
  ({ guides: stored, ...rest }) => Object.assign(new SlideView(), rest, { guides: stored?.list ?? [] }),
  ({ guides: list, ...rest }) => Object.assign(new StoredSlideView(), rest, { guides: { list: [...list] } }),
);

const slides = new DrawingRecord<ViewProperties['slides']>(() => ({ view: null }), null, [child(0, 'view', slideView)]);
const spacing = new DrawingRecord<{ cx: number; cy: number }>(() => ({ cx: 0, cy: 0 }), [emu(0, 'cx'), emu(1, 'cy')]);

export const viewProperties = new DrawingRecord<ViewProperties>(() => new ViewProperties(), null, [
  child(0, 'slides', slides),
  child(1, 'spacing', spacing),
]);
