/*
 * Paints strips beside the headings with lines for the grouped rows and columns and square
 * buttons, and handles presses there. The groups are found once for each metrics object; the
 * deepest level gives the width of a strip, and from that follow the places of what stands in it.
 * Painting and pressing build the buttons anew from the same getter, so a press meets the sheet as
 * it is folded at that moment.
 */
import { isFolded, type OutlineGroup, outlineGroups } from '../sheet/lines/outline.ts';
import type { GridMark } from './GridMark.ts';
import type { SheetMetrics } from './SheetMetrics.ts';
import type { WorkbookView } from './WorkbookView.ts';

interface Outline {
  readonly groups: readonly OutlineGroup[];
  readonly depth: number;
}
interface OutlineButton {
  readonly isRows: boolean;
  /** The middle. */
  readonly x: number;
  readonly y: number;
  readonly sign: string;
  press(): void;
}

/** The room for the groups of a level. */
const lane = 15;
const radius = 5.5;
const lineColor = '#808080';

/** Lines beside the headings that show which rows and columns are grouped, with buttons that fold them. */
export class OutlineMark implements GridMark {
  /** Of the cells as they are now: the view measures them anew after each change. */
  private readonly known = new WeakMap<SheetMetrics, Readonly<Record<'rows' | 'columns', Outline>>>();

  constructor(private readonly view: WorkbookView) {}

  private outlineOf(isRows: boolean): Outline {
    const { metrics } = this.view;
    if (!metrics) return { groups: [], depth: 0 };
    let outlines = this.known.get(metrics);
    if (!outlines) {
      const find = (ofRows: boolean): Outline => {
        // The last group alone tells the depth, so `outlineGroups` has to put one of the deepest
        // level at the end.
        const groups = outlineGroups(metrics.sheet, ofRows);
        return { groups, depth: groups.at(-1)?.level ?? 0 };
      };
      outlines = { rows: find(true), columns: find(false) };
      this.known.set(metrics, outlines);
    }
    return isRows ? outlines.rows : outlines.columns;
  }

  /** The room that the groups of the rows take on the left, and those of the columns above. */
  roomFor(isRows: boolean): number {
    // There is one lane more than there are levels, because a depth of 2 has 3 level buttons: 3 *
    // 15 + 3 = 48 pixels. Without groups there is no strip.
    const { depth } = this.outlineOf(isRows);
    return depth ? (depth + 1) * lane + 3 : 0;
  }

  private get buttons(): OutlineButton[] {
    const { view } = this;
    return [true, false].flatMap((isRows) => {
      const { groups, depth } = this.outlineOf(isRows);
      if (!depth) return [];
      const other = this.roomFor(!isRows);
      // `along` has to be a place in the view already: `placeOnAxis` gives one, while the level
      // buttons of the columns put theirs through `sideways` first.
      const at = (across: number, along: number): { x: number; y: number } =>
        isRows ? { x: view.sideways(across), y: along } : { x: along, y: across };
      const start = isRows ? view.headerTop : view.headerWidth;
      const levels = Array.from({ length: depth + 1 }, (_, index) => ({
        isRows,
        ...at((index + 0.5) * lane + 2, isRows ? (other + start) / 2 : view.sideways((other + start) / 2)),
        sign: String(index + 1),
        press: () => view.showLevels(isRows, index + 1),
      }));
      const folds = groups.flatMap((group) => {
        // The button stands at the summary line, so a group whose summary has no place or no
        // extent in the view gets none.
        const place = view.placeOnAxis(isRows, group.summary, group.summary);
        if (!place || place.to <= place.from) return [];
        const isClosed = isFolded(view.sheet!, isRows, group);
        return {
          isRows,
          ...at((group.level - 0.5) * lane + 2, (place.from + place.to) / 2),
          sign: isClosed ? '+' : '−',
          press: () => view.foldGroup(isRows, group, !isClosed),
        };
      });
      return [...levels, ...folds];
    });
  }

  paint(context: CanvasRenderingContext2D): void {
    const { view } = this;
    const { clientWidth, clientHeight } = view.grid;
    for (const isRows of [true, false]) {
      const room = this.roomFor(isRows);
      if (!room) continue;
      context.fillStyle = '#f5f5f5';
      const width = isRows ? room : clientWidth;
      context.fillRect(view.sideways(0, width), 0, width, isRows ? clientHeight : room);
    }
    context.fillStyle = lineColor;
    for (const isRows of [true, false]) {
      for (const { first, last, level, summary } of this.outlineOf(isRows).groups) {
        const place = view.placeOnAxis(isRows, first, last);
        if (!place || place.to - place.from < 2) continue;
        // Level 1 lies at 9.5 and level 2 at 24.5, in the lanes of the level buttons 1 and 2.
        const across = (level - 0.5) * lane + 2;
        const length = place.to - place.from;
        // A hook at the end away from the button.
        const hook = summary > last ? place.from + 1 : place.to - 2;
        if (isRows) {
          context.fillRect(view.sideways(across, 1), place.from, 1, length);
          context.fillRect(view.sideways(across, 5), hook, 5, 1);
        } else {
          context.fillRect(place.from, across, length, 1);
          context.fillRect(hook, across, 1, 5);
        }
      }
    }
    context.font = '10px Arial, sans-serif';
    context.textAlign = 'center';
    context.textBaseline = 'middle';
    context.lineWidth = 1;
    for (const { x, y, sign } of this.buttons) {
      context.fillStyle = '#ffffff';
      context.strokeStyle = lineColor;
      context.fillRect(x - radius, y - radius, 2 * radius, 2 * radius);
      context.strokeRect(x - radius, y - radius, 2 * radius, 2 * radius);
      context.fillStyle = '#333333';
      context.fillText(sign, x, y + 0.5);
    }
  }

  press(x: number, y: number, reach: number): boolean {
    const [width, height] = [this.roomFor(true), this.roomFor(false)];
    // A press in either strip is answered with true, even if no button is near enough to be
    // pressed.
    if (this.view.sideways(x) >= width && y >= height) return false;
    const distance = (button: OutlineButton): number => Math.max(Math.abs(button.x - x), Math.abs(button.y - y));
    // Buttons of neighbouring lanes are 15 pixels apart, so a wide reach can cover several: the
    // nearest alone is pressed. With a reach of 0 a press counts up to 6.5 pixels from the middle,
    // across and along.
    const nearest = this.buttons.sort((one, other) => distance(one) - distance(other))[0];
    if (nearest && distance(nearest) <= radius + 1 + reach) nearest.press();
    return true;
  }
}
