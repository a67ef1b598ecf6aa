/*
 * Works out where the parts of a slicer stand in its frame and paints them there. partsOfSlicer is
 * plain geometry: from the slicer, the scroll position and the size it gives boxes in millimetres,
 * with only those buttons that reach into the visible room. drawSlicer takes these boxes, picks a
 * format for each button through partOf and paints header, buttons and bar in that order. The
 * passing state is only read here, so whoever scrolls or hovers has to change it.
 */
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { plate } from '../controls/drawControl.ts';
import type { Box } from '../view/SheetMetrics.ts';
import { inkOf, paintBox, paintClearIcon, paintLine, paintSeveralIcon, paintText } from './paintParts.ts';
import type { SlicerButton } from './slicerFace.ts';
import type { SlicerLook, SlicerPart } from './slicerStyles.ts';

/** A slicer as it is painted. Lengths are millimetres of its frame. */
export interface ShownSlicer {
  readonly caption: string;
  readonly hasHeader: boolean;
  readonly columns: number;
  readonly rowHeight: number;
  readonly buttons: readonly SlicerButton[];
  readonly look: SlicerLook;
  /**
   * Where this is false, the header has no icons and no button looks hovered.
   */
  readonly isUsable: boolean;
}
/** What of it isn't kept. */
export interface PassingState {
  /** How far it is scrolled, in millimetres. */
  scroll: number;
  /** A press adds to what is chosen. */
  isMultiple: boolean;
  /** The place of the button under the pointer. */
  hovered: number | null;
}

const margin = 1.6;
const gap = 0.6;
export const headerHeight = 7.6;
const iconSize = 4.2;
const barWidth = 2.2;
const shortestThumb = 5;

export interface SlicerParts {
  readonly header: Box | null;
  readonly several: Box | null;
  readonly clear: Box | null;
  /** The room in which the buttons are seen. */
  readonly room: Box;
  readonly buttons: readonly { readonly box: Box; readonly button: SlicerButton }[];
  /** The bar beside the buttons, where there are more than fit. */
  readonly bar: { readonly track: Box; readonly thumb: Box } | null;
  /**
   * The largest scroll that has an effect, 0 where the buttons fit.
   */
  readonly furthest: number;
}

/** The icons in a header, the last at its end. */
export const headerIcon = (width: number, fromEnd: number): Box => ({
  x: width - margin - (fromEnd + 1) * (iconSize + 1.2) + 0.6,
  y: (headerHeight - iconSize) / 2,
  w: iconSize,
  h: iconSize,
});

/**
 * The scroll is clamped here, so a value left over from a longer list or a smaller frame does no
 * harm. There must be at least one column, as the count is a divisor.
 */
export function partsOfSlicer(
  { hasHeader, columns, rowHeight, buttons }: ShownSlicer,
  { scroll }: PassingState,
  { w, h }: Pick<Box, 'w' | 'h'>,
): SlicerParts {
  const top = hasHeader ? headerHeight + gap : margin;
  const room: Box = { x: margin, y: top, w: Math.max(0, w - 2 * margin), h: Math.max(0, h - top - margin) };
  const rows = Math.ceil(buttons.length / columns);
  const height = rows * (rowHeight + gap) - gap;
  // An overflow of no more than one gap doesn't bring up the bar, which would make the buttons
  // narrower.
  const isLong = height > room.h + gap;
  const inner = room.w - (isLong ? barWidth + gap : 0);
  const width = (inner - gap * (columns - 1)) / columns;
  const furthest = Math.max(0, height - room.h);
  const from = Math.min(Math.max(0, scroll), furthest);
  const line = rowHeight + gap;
  // With rows of 6, a gap of 0.6, two columns and a scroll of 14, two whole rows are past, so the
  // first button is 4. In a room of 30, the slice ends before 14, after the row that the lower
  // edge cuts.
  const first = Math.floor(from / line) * columns;
  const seen = buttons.slice(first, (Math.floor((from + room.h) / line) + 1) * columns);
  const placed = seen.map((button, at) => {
    // The first button seen begins a row, so its offset matters for the row but not for the
    // column.
    const [row, column] = [Math.floor((first + at) / columns), at % columns];
    return {
      button,
      box: { x: room.x + column * (width + gap), y: room.y - from + row * line, w: width, h: rowHeight },
    };
  });
  const track: Box = { x: room.x + inner + gap, y: room.y, w: barWidth, h: room.h };
  // The thumb takes the same share of the track as the room of the content: 30 of 60 gives 15.
  // Scrolled by 15 of at most 30, it stands 7.5 down. Long lists keep it at the shortest length,
  // or at the room's height if that is less.
  const size = Math.max(Math.min(shortestThumb, room.h), (room.h * room.h) / Math.max(height, 1));
  const thumb: Box = { ...track, y: track.y + (furthest ? (from / furthest) * (room.h - size) : 0), h: size };
  return {
    header: hasHeader ? { x: 0, y: 0, w, h: headerHeight } : null,
    several: hasHeader ? headerIcon(w, 1) : null,
    clear: hasHeader ? headerIcon(w, 0) : null,
    room,
    buttons: placed,
    bar: isLong ? { track, thumb } : null,
    furthest,
  };
}

/**
 * An empty list counts as not filtered.
 */
export const isFiltered = (buttons: readonly SlicerButton[]): boolean => buttons.some(({ isChosen }) => !isChosen);

/** The part of a style that a button has. */
export function partOf({ isChosen, hasData }: SlicerButton, isHovered: boolean): SlicerPart {
  // The names are put together to match the keys of the look, such as
  // hoveredUnselectedItemWithNoData; "as const" lets the compiler check them.
  const state = `${isChosen ? 'selected' : 'unselected'}ItemWith${hasData ? 'Data' : 'NoData'}` as const;
  return isHovered ? `hovered${isChosen ? 'Selected' : 'Unselected'}ItemWith${hasData ? 'Data' : 'NoData'}` : state;
}

export function drawSlicer(graphics: CGraphicsBase, slicer: ShownSlicer, state: PassingState, size: Box): void {
  const { look, caption, buttons, isUsable } = slicer;
  const parts = partsOfSlicer(slicer, state, size);
  paintBox(graphics, { ...size, x: 0, y: 0 }, look.wholeTable);
  if (parts.header && parts.several && parts.clear) {
    // The caption stops before the icons, or runs to the margin where there are none.
    const end = isUsable ? parts.several.x - gap : size.w - margin;
    paintText(graphics, caption, { ...parts.header, x: margin, w: end - margin }, look.headerRow);
    paintLine(graphics, headerHeight, margin, size.w - margin, look.headerRow);
    // On paper, nobody presses anything.
    if (isUsable && !graphics.isPdf()) {
      const ink = inkOf(look.headerRow);
      if (state.isMultiple) paintBox(graphics, parts.several, look.selectedItemWithData);
      paintSeveralIcon(graphics, parts.several, ink);
      if (isFiltered(buttons)) paintClearIcon(graphics, parts.clear, ink);
    }
  }
  // Rows that are only partly scrolled into the room are cut at its edges, so they don't run into
  // the header.
  graphics.SaveGrState();
  graphics.AddClipRect(0, parts.room.y, size.w, parts.room.h);
  for (const { box, button } of parts.buttons) {
    // Compared with the button's own place, not with its index among the visible ones, which
    // changes with scrolling.
    const format = look[partOf(button, state.hovered === button.place && isUsable)];
    paintBox(graphics, box, format);
    paintText(graphics, button.text, { ...box, x: box.x + gap, w: box.w - 2 * gap }, format);
  }
  graphics.RestoreGrState();
  if (!parts.bar || graphics.isPdf()) return;
  plate(graphics, parts.bar.track, [245, 245, 245], [245, 245, 245], barWidth / 2);
  plate(graphics, parts.bar.thumb, [190, 190, 190], [190, 190, 190], barWidth / 2);
}
