/*
 * Turns presses, drags, wheel turns and hovering over slicers and timelines into scrolling or into
 * calls of `SlicerActions`. A press picks a `Use`, a set of callbacks that holds what was true at
 * that moment; later moves go to it, and a release or cancel ends it. Scroll, hover and dragged
 * choice are written straight into the drawing's `state`, followed by a request to paint. Choices
 * reach the workbook through the actions alone, mostly on release, so a cancelled press leaves
 * them as they were.
 */
import { editor } from '../../common/base/globals.ts';
import type { UsePhase } from '../../common/interaction/DrawingSurface.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import { type Box, mmPerPixel } from '../view/SheetMetrics.ts';
import type { WorkbookView } from '../view/WorkbookView.ts';
import { CSlicer } from './CSlicer.ts';
import { CTimelineView } from './CTimelineView.ts';
import type { ShownSlicer } from './drawSlicer.ts';
import { daysOfUnits, levelNames, type ShownTimeline, unitsOf, unitWidth } from './drawTimeline.ts';
import type { Days } from './timelineDays.ts';
import type { TimeLevel } from './timelineRecords.ts';

/** What slicers and timelines do. */
export interface SlicerActions {
  /** Shows some values alone, by their places; all of them where none is named. */
  kwe_chooseInSlicer(name: string, places: readonly number[]): void;
  /** Shows some days alone; null shows all. */
  kwe_chooseDays(name: string, days: Days | null): void;
  kwe_setTimeLevel(name: string, level: TimeLevel): void;
}

/**
 * In the frame's own coordinates, as `pointIn` gives them, not those of the sheet.
 */
type Point = readonly [x: number, y: number];
/**
 * The right and bottom sides are outside, so a point on the line between two touching boxes
 * belongs to one of them.
 */
const isIn = ({ x, y, w, h }: Box, [px, py]: Point): boolean => px >= x && px < x + w && py >= y && py < y + h;
/** Icons are small: what is around them counts, too. */
const around = (box: Box): Box => ({ x: box.x - 0.6, y: 0, w: box.w + 1.2, h: box.y * 2 + box.h });

/** In millimetres: a finger that travels further scrolls. */
const restingDistance = 2;
/**
 * How far from an end of the chosen days a press still takes hold of it; a finger gets more room
 * than a mouse.
 */
const [mouseGrip, fingerGrip] = [1.2, 3.2];

/** What goes on from a press on: each move says where the pointer is. */
interface Use {
  move?(at: Point): void;
  release?(at: Point): void;
  cancel?(): void;
}

/** People press, drag and scroll slicers and timelines. */
export class SlicerPointer {
  /**
   * Empty between presses, so that a move without a press does nothing.
   */
  private current: Use = {};
  /** The value from which a press with the shift key reaches. */
  private readonly anchors = new WeakMap<CSlicer, number>();
  /**
   * Kept so that the old slicer can lose its highlight when the pointer goes to another drawing or
   * away.
   */
  private hovered: CSlicer | null = null;

  constructor(
    private readonly view: WorkbookView,
    private readonly actions: SlicerActions,
  ) {}

  use(drawing: CGraphicObjectBase, phase: UsePhase, event: CMouseEventHandler, x: number, y: number): void {
    if (!(drawing instanceof CSlicer || drawing instanceof CTimelineView)) return;
    const at = drawing.pointIn(x, y);
    const { current } = this;
    if (phase === 'press') {
      // Dropped first, so that a press on a drawing with nothing to show leaves no earlier use
      // behind.
      this.current = {};
      const { shown } = drawing;
      if (!shown) return;
      this.current =
        drawing instanceof CSlicer
          ? this.pressSlicer(drawing, shown as ShownSlicer, event, at)
          : this.pressTimeline(drawing, shown as ShownTimeline, event, at);
    } else if (phase === 'move') current.move?.(at);
    else {
      // Emptied before the callback runs; the local `current` still holds the use that is ending.
      this.current = {};
      if (phase === 'release') current.release?.(at);
      else current.cancel?.();
    }
    this.view.requestPaint();
  }

  /** Follows a thumb; a press beside it brings it there. */
  private dragBar(
    { track, thumb }: { readonly track: Box; readonly thumb: Box },
    at: Point,
    isAcross: boolean,
    scroll: (share: number) => void,
  ): Use {
    const [from, room, size] = isAcross ? [track.x, track.w, thumb.w] : [track.y, track.h, thumb.h];
    const place = isAcross ? thumb.x : thumb.y;
    const along = at[isAcross ? 0 : 1];
    // Where in the thumb the press took hold. A press beside the thumb holds it by its middle,
    // which brings the middle under the pointer.
    const held = along >= place && along < place + size ? along - place : size / 2;
    const move = (point: Point): void =>
      scroll(Math.min(1, Math.max(0, (point[isAcross ? 0 : 1] - held - from) / Math.max(room - size, 0.01))));
    // Applied at once, so that a press beside the thumb works without a move. With a track of 40,
    // a thumb of 10 and a hold 4 into it, a pointer 19 along the track gives (19 - 4) / 30, a
    // share of a half. The least divisor of 0.01 covers a thumb as long as its track.
    move(at);
    return { move };
  }

  // Slicers

  private pressSlicer(slicer: CSlicer, shown: ShownSlicer, event: CMouseEventHandler, at: Point): Use {
    const { state, name } = slicer;
    const parts = slicer.partsOf(shown);
    // The order of these tests decides who gets a press where areas overlap: the bar, then
    // clearing, then the switch for several choices, then the buttons.
    if (parts.bar && isIn(parts.bar.track, at))
      return this.dragBar(parts.bar, at, false, (share) => {
        state.scroll = share * parts.furthest;
      });
    const { several, clear } = parts;
    if (clear && isIn(around(clear), at)) return { release: () => this.actions.kwe_chooseInSlicer(name, []) };
    if (several && isIn(around(several), at))
      return {
        release: () => {
          state.isMultiple = !state.isMultiple;
        },
      };
    // Lays the slicer out again at each call, because the scroll may have changed since the press.
    const buttonAt = (point: Point): number | null =>
      slicer.partsOf(shown).buttons.find(({ box }) => isIn(box, point))?.button.place ?? null;
    const first = buttonAt(at);
    if (first === null) return {};
    const { CtrlKey, ShiftKey, isFinger } = event;
    const start = state.scroll;
    let isScrolling = false;
    return {
      move(point) {
        // Once a finger has gone further than the resting distance, the use stays a scroll even if
        // the finger comes back. A mouse never scrolls this way: its drag reaches over buttons.
        isScrolling ||= isFinger && parts.furthest > 0 && Math.abs(point[1] - at[1]) > restingDistance;
        // Measured from the scroll at the press, not from the last move, so that clamping at an
        // end adds up no error.
        if (isScrolling) state.scroll = Math.min(parts.furthest, Math.max(0, start + at[1] - point[1]));
      },
      release: (point) => {
        const last = isScrolling ? null : buttonAt(point);
        // A finger that has slid a little onto a neighbour still means the button it pressed,
        // while a mouse reaches to the button where it lets go.
        if (last !== null) this.choose(slicer, shown, isFinger ? first : last, first, { CtrlKey, ShiftKey });
      },
    };
  }

  /** From one button to another, as in lists. */
  private choose(
    slicer: CSlicer,
    { buttons }: ShownSlicer,
    last: number,
    pressed: number,
    { CtrlKey, ShiftKey }: Pick<CMouseEventHandler, 'CtrlKey' | 'ShiftKey'>,
  ): void {
    const order = buttons.map(({ place }) => place);
    // With the shift key the reach begins at the last button pressed without it, or at this one if
    // there was none.
    const first = ShiftKey ? (this.anchors.get(slicer) ?? pressed) : pressed;
    if (!ShiftKey) this.anchors.set(slicer, pressed);
    // Places are not positions: the reach follows the order shown. With places 3, 1, 4, 2 in view,
    // going from 1 to 2 takes positions 1 to 3, so 1, 4 and 2. An anchor no longer listed has
    // position -1, and the reach then begins at the first button.
    const ends = [order.indexOf(first), order.indexOf(last)].sort((one, other) => one - other);
    const reached = order.slice(Math.max(0, ends[0]!), ends[1]! + 1);
    const chosen = new Set(buttons.flatMap(({ place, isChosen }) => (isChosen ? place : [])));
    if (!CtrlKey && !slicer.state.isMultiple) {
      this.actions.kwe_chooseInSlicer(slicer.name, reached);
      return;
    }
    // What the first button becomes, all of them do.
    const isAdded = !chosen.has(pressed);
    for (const place of reached)
      if (isAdded) chosen.add(place);
      else chosen.delete(place);
    // An emptied set goes out as an empty list, which shows all values.
    this.actions.kwe_chooseInSlicer(slicer.name, [...chosen]);
  }

  // Timelines

  private pressTimeline(timeline: CTimelineView, shown: ShownTimeline, event: CMouseEventHandler, at: Point): Use {
    const { state, name } = timeline;
    const { level, selection } = shown;
    const parts = timeline.partsOf(shown);
    const scrollTo = (place: number): void => {
      state.scroll = Math.min(parts.furthest, Math.max(0, place));
    };
    if (parts.bar && isIn(parts.bar.track, at))
      return this.dragBar(parts.bar, at, true, (share) => scrollTo(share * parts.furthest));
    if (parts.clear && isIn(around(parts.clear), at)) return { release: () => this.actions.kwe_chooseDays(name, null) };
    if (parts.level && isIn(parts.level, at)) return { release: () => this.openLevels(timeline, parts.level!, level) };
    if (!isIn(parts.room, at)) return {};
    // The stored scroll may lie beyond the furthest place, so the drag starts from where the bar
    // can really be.
    const start = Math.min(state.scroll, parts.furthest);
    // Inside the room but off the blocks, dragging pulls the bar along: the pointer going left
    // scrolls on.
    if (!isIn(parts.blocks, at)) return { move: (point) => scrollTo(start + at[0] - point[0]) };
    // Reads the scroll anew, since a drag may change it. Scrolled by 2.5 units, a point 1 unit
    // into the room falls in the fourth block, `parts.first` + 3. Points outside give the first or
    // last unit.
    const unitAt = ([x]: Point): number => {
      const place = Math.floor((x - parts.room.x + Math.min(state.scroll, parts.furthest)) / unitWidth);
      return parts.first + Math.min(parts.count - 1, Math.max(0, place));
    };
    const known = unitsOf(selection, level);
    const pressed = unitAt(at);
    // Takes the boundary at which a unit begins, so the right end of a choice is asked for as its
    // last unit plus 1.
    const isNear = (edge: number): boolean => {
      const x = parts.room.x + (edge - parts.first) * unitWidth - start;
      return Math.abs(x - at[0]) <= (event.isFinger ? fingerGrip : mouseGrip);
    };
    // The end of the choice that stays, while the other one is dragged.
    let fixed = pressed;
    // With units 5 to 8 chosen, taking the right end keeps 5: dragging to 10 gives 5 to 10, and to
    // 3 gives 3 to 5.
    if (known && isNear(known.last + 1)) fixed = known.first;
    else if (known && isNear(known.first)) fixed = known.last;
    else if (known && event.ShiftKey) fixed = pressed < known.first ? known.last : known.first;
    // The grip reaches into the next unit. With 5 to 8 chosen, a press just past the end lies in
    // 9, yet 5 to 8 stays in view until the pointer moves.
    const isEdge = fixed !== pressed || (known !== null && known.first === known.last && known.first === pressed);
    const show = (unit: number): void => {
      state.dragged = { first: Math.min(fixed, unit), last: Math.max(fixed, unit) };
    };
    show(isEdge && known ? (fixed === known.first ? known.last : known.first) : pressed);
    return {
      move(point) {
        // Beside its edge, the rest comes into sight.
        const beside = point[0] < parts.room.x ? -1 : point[0] > parts.room.x + parts.room.w ? 1 : 0;
        // A quarter of a unit for each move event, so the pointer has to keep moving. This comes
        // before `show`, because `unitAt` reads the new scroll.
        if (beside) scrollTo(state.scroll + (beside * unitWidth) / 4);
        show(unitAt(point));
      },
      release: () => {
        const { dragged } = state;
        // Cleared before the action, so that the next painting relies on the selection in the
        // cache again.
        state.dragged = null;
        if (dragged) this.actions.kwe_chooseDays(name, daysOfUnits(dragged.first, dragged.last, level));
      },
      cancel() {
        state.dragged = null;
      },
    };
  }

  private openLevels(timeline: CTimelineView, { x, y, h }: Box, level: TimeLevel): void {
    const { view } = this;
    const matrix = timeline.transform;
    // The lower left corner of the level's box, turned from the frame's coordinates into the
    // sheet's, so that the menu opens beneath it.
    const [left, top] = [matrix.TransformPointX(x, y + h), matrix.TransformPointY(x, y + h)];
    const origin = view.objectRender.originAt(left, top) ?? { left: 0, top: 0 };
    const grid = view.grid.getBoundingClientRect();
    // Page pixels for each millimetre of the sheet at the present zoom.
    const scale = view.zoom / mmPerPixel;
    const choose = (chosen: number): void => {
      // A scroll counted in units of the old level means nothing in the new one; -1 makes `shown`
      // work it out again.
      timeline.state.scroll = -1;
      this.actions.kwe_setTimeLevel(timeline.name, chosen as TimeLevel);
    };
    const place = [grid.left + origin.left + left * scale, grid.top + origin.top + top * scale];
    // The page closes menus at each click that it hears of: this one is still to come.
    setTimeout(() => editor?.sendEvent('kwe_onShowControlList', ...place, levelNames(), [level], choose));
  }

  // Scrolling and hovering

  /** The slicer or timeline at a point of the page. */
  private drawingAt(event: MouseEvent): { drawing: CSlicer | CTimelineView; at: Point } | null {
    const { objectRender, sheet } = this.view;
    const isOne = (drawing: CGraphicObjectBase | null | undefined): drawing is CSlicer | CTimelineView =>
      drawing instanceof CSlicer || drawing instanceof CTimelineView;
    // Spares sheets without slicers or timelines a hit test at each pointer move and wheel turn.
    if (!sheet?.Drawings.some(({ graphicObject }) => isOne(graphicObject))) return null;
    const place = objectRender.pointer.placeAt(event);
    const drawing = place && objectRender.controller.hitTest(...place, 0)?.drawing;
    return place && isOne(drawing) ? { drawing, at: drawing.pointIn(...place) } : null;
  }

  /** Whether a finger is for the drawing from its press on: else it scrolls the sheet, unless it taps. */
  takesFinger(drawing: CGraphicObjectBase | null, x: number, y: number): boolean {
    if (!(drawing instanceof CSlicer || drawing instanceof CTimelineView)) return false;
    const at = drawing.pointIn(x, y);
    const { shown } = drawing;
    if (!shown) return false;
    // A timeline takes the finger from the top of its room down, whether or not it can scroll, as
    // dragging there also chooses days.
    if (drawing instanceof CTimelineView) return at[1] >= drawing.partsOf(shown as ShownTimeline).room.y;
    const { furthest, room } = drawing.partsOf(shown as ShownSlicer);
    // A slicer whose buttons all fit leaves the finger to the sheet.
    return furthest > 0 && at[1] >= room.y;
  }

  /** Answers whether something has scrolled. */
  wheel(event: WheelEvent): boolean {
    const { drawing, at } = this.drawingAt(event) ?? {};
    const shown = drawing?.shown;
    if (!drawing || !at || !shown) return false;
    const isSlicer = drawing instanceof CSlicer;
    const { furthest } = isSlicer ? drawing.partsOf(shown as ShownSlicer) : drawing.partsOf(shown as ShownTimeline);
    if (furthest <= 0) return false;
    // Pixels count as they are, while lines or pages count as 20 pixels each: 3 lines make 60
    // pixels, then turned into millimetres. Sideways turns count only where there is no vertical
    // one.
    const by = (event.deltaY || event.deltaX) * (event.deltaMode ? 20 : 1) * mmPerPixel;
    // Clamped first, so that a scroll left beyond the end does not pass for movement when compared
    // below.
    const before = Math.min(drawing.state.scroll, furthest);
    drawing.state.scroll = Math.min(furthest, Math.max(0, before + by));
    this.view.requestPaint();
    // At its end, the sheet goes on.
    return drawing.state.scroll !== before;
  }

  hover(event: PointerEvent | null): void {
    // Null, or a pointer other than a mouse, finds no drawing and so takes the highlight away.
    const { drawing, at } = (event?.pointerType === 'mouse' && this.drawingAt(event)) || {};
    const slicer = drawing instanceof CSlicer ? drawing : null;
    const shown = slicer?.shown;
    const place = (shown && slicer.partsOf(shown).buttons.find(({ box }) => isIn(box, at!))?.button.place) ?? null;
    const before = this.hovered;
    this.hovered = slicer;
    if (before && before !== slicer && before.state.hovered !== null) {
      before.state.hovered = null;
      this.view.requestPaint();
    }
    // Paints again only when another button, or none, comes under the pointer.
    if (!slicer || slicer.state.hovered === place) return;
    slicer.state.hovered = place;
    this.view.requestPaint();
  }
}
