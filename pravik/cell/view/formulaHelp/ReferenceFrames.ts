/*
 * Paints frames over the cells that a typed formula names, and turns the drag of a frame into a
 * new range for the `change` callback. `show` brings in the references and the caret, and `paint`
 * draws those of the present sheet. A mouse comes in through `take`, `follow` and `release`,
 * fingers through the callbacks of the grips; both set `held` and end in the same `drag`. Each
 * step of a drag is measured from the range of the held reference, so `show` has to deliver the
 * changed reference before the next step.
 */
import { type GripPlace, SelectionGrips } from '../../../common/view/handles/SelectionGrips.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../../base/limits.ts';
import { Range } from '../../base/Range.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import type { GridMark } from '../GridMark.ts';
import { HeldCorner } from '../HeldCorner.ts';
import type { Box } from '../SheetMetrics.ts';
import type { Hit } from '../viewPlaces.ts';
import type { WorkbookView } from '../WorkbookView.ts';
import type { FormulaPart } from './formulaParts.ts';

/** Cells that the formula which is typed names. */
export interface TypedReference {
  /**
   * Its start tells which reference is which when `show` gets new ones, as the end shifts when the
   * text of the range grows.
   */
  readonly part: FormulaPart;
  readonly sheet: Worksheet;
  readonly range: Range;
  /**
   * Has to be a hex colour of six digits, since `paint` appends two more for the opacity.
   */
  readonly color: string;
  /** Names and tables can't be changed by moving their frames. */
  readonly isFixed: boolean;
}

/** How the frame of a reference is held: by its border, or by a corner, with its cell and the one in the opposite corner. */
interface Hold {
  readonly reference: TypedReference;
  /**
   * The cell that stays where it is while a corner is dragged; null where the whole frame moves.
   */
  readonly opposite: Range | null;
  readonly corner?: { readonly place: GripPlace; readonly cell: Range };
}

const cornerSize = 7;
const grip = 4;
const cellAt = (col: number, row: number): Range => new Range(col, row, col, row);
const within = (value: number, most: number): number => Math.min(Math.max(value, 0), most);

/** Frames around the cells that a formula names, each in the colour that it has in the text. Dragging one changes the text. */
export class ReferenceFrames implements GridMark {
  private references: readonly TypedReference[] = [];
  /**
   * `start` is the cell from which a move of the whole frame is measured; it is null for corners.
   */
  private held: (Hold & { readonly start: Range | null }) | null = null;
  private readonly grips: SelectionGrips;
  private readonly corner: HeldCorner;
  /** The one at the caret, which fingers can change. */
  private present: TypedReference | null = null;

  /**
   * `change` runs during the drag, whenever the range becomes another one; `onReleased` runs once
   * a hold ends.
   */
  constructor(
    private readonly view: WorkbookView,
    private readonly change: (reference: TypedReference, range: Range) => void,
    private readonly onReleased?: () => void,
  ) {
    this.corner = new HeldCorner(view);
    this.grips = new SelectionGrips(view.grid, {
      take: (end, event) => {
        event.stopPropagation();
        const reference = this.present;
        if (!reference) return;
        const { c1, r1, c2, r2 } = reference.range;
        const [first, last] = [cellAt(c1, r1), cellAt(c2, r2)];
        // End 1 is the grip at the first cell, so the last cell stays; with the other grip it is
        // the reverse.
        this.held = { reference, opposite: end === 1 ? last : first, start: null };
        this.corner.take(event, this.gripsOf(reference)[end - 1]!, end === 1 ? first : last);
      },
      drag: (event) => {
        event.stopPropagation();
        const cells = this.corner.hitAt(event)?.range;
        if (cells) this.drag(cells);
      },
      release: () => this.release(),
    });
  }

  show(references: readonly TypedReference[], caret: number): void {
    // An empty list after a filled one still goes on, so that the old frames are painted away.
    if (references.length === 0 && this.references.length === 0) return;
    this.references = references;
    // Both ends count: a part from 1 to 3 is present with the caret at 1, 2 or 3. Where two parts
    // touch, the earlier one wins.
    this.present = references.find(({ part, isFixed }) => !isFixed && part.start <= caret && caret <= part.end) ?? null;
    // What is held goes on with the text as it is now.
    const held = this.held && references.find(({ part }) => part.start === this.held!.reference.part.start);
    // With the old reference, the next step of a drag would begin at cells that the frame has
    // already left.
    if (this.held && held) this.held = { ...this.held, reference: held };
    this.view.requestPaint();
  }

  private get shown(): readonly TypedReference[] {
    return this.references.filter(({ sheet }) => sheet === this.view.sheet);
  }

  paint(context: CanvasRenderingContext2D): void {
    const { view } = this;
    // Comes before the early return, since the grips have to be updated even when no frame is
    // shown.
    this.placeGrips();
    if (this.shown.length === 0) return;
    view.paintInPanes(context, (boxOf) => {
      for (const { range, color, isFixed } of this.shown) {
        const box = boxOf(range);
        const { x, y, w, h } = box;
        context.fillStyle = `${color}1a`;
        context.fillRect(x, y, w, h);
        context.strokeStyle = color;
        context.lineWidth = 2;
        context.strokeRect(x, y, w - 1, h - 1);
        if (isFixed) continue;
        context.fillStyle = color;
        for (const [left, top] of this.corners(box))
          context.fillRect(left - cornerSize / 2, top - cornerSize / 2, cornerSize, cornerSize);
      }
    });
  }

  private placeGrips(): void {
    const { view, present } = this;
    const isShown = view.isTouch && present?.sheet === view.sheet;
    const [first, last] = isShown ? this.gripsOf(present) : [null, null];
    this.grips.place(first, last);
  }

  private gripsOf({ range: { c1, r1, c2, r2 } }: TypedReference): [GripPlace | null, GripPlace | null] {
    const gripAt = (cell: Range, corner: number): GripPlace | null => {
      const box = this.view.boxInView(cell);
      const [x, y] = (box && this.corners(box)[corner]) ?? [];
      return x === undefined || y === undefined ? null : { x, y };
    };
    // Corners 0 and 3 are the outer ones of the first and the last cell. Each cell is looked up by
    // itself, so one grip can be missing while the other stands.
    return [gripAt(cellAt(c1, r1), 0), gripAt(cellAt(c2, r2), 3)];
  }

  /** From the first cell on: a sheet may run from the right to the left. */
  private corners(box: Box): [x: number, y: number][] {
    // The order matters: the corners at n and 3 - n are opposite each other, on which `holdAt`
    // relies.
    const [start, end] = this.view.sidesOf(box);
    const [top, bottom] = [box.y, box.y + box.h];
    return [
      [start, top],
      [end, top],
      [start, bottom],
      [end, bottom],
    ];
  }

  /** How a frame is held at a point of the page. */
  private holdAt({ clientX, clientY }: Pick<MouseEvent, 'clientX' | 'clientY'>): Hold | null {
    const { view } = this;
    const { left, top } = view.grid.getBoundingClientRect();
    const [x, y] = [clientX - left, clientY - top];
    const pane = view.paneAt(x, y);
    // Later frames are painted over earlier ones, so they are tried first.
    for (const reference of pane ? this.shown.toReversed() : []) {
      if (reference.isFixed) continue;
      const box = view.boxInPane(reference.range, pane!);
      const { c1, r1, c2, r2 } = reference.range;
      // Corners are tested before the borders, because a point near a corner is near two borders
      // as well.
      const corner = this.corners(box).findIndex(
        ([atX, atY]) => Math.max(Math.abs(atX - x), Math.abs(atY - y)) <= grip + 1,
      );
      if (corner >= 0) {
        // In the order of `corners`. For B2:D5, corner 1 is D2, and 3 - 1 gives B5 as the cell
        // that stays.
        const cells = [cellAt(c1, r1), cellAt(c2, r1), cellAt(c1, r2), cellAt(c2, r2)];
        const [atX, atY] = this.corners(box)[corner]!;
        return { reference, opposite: cells[3 - corner]!, corner: { place: { x: atX, y: atY }, cell: cells[corner]! } };
      }
      const isNear = (at: number, size: number): boolean => Math.min(Math.abs(at), Math.abs(at - size)) <= grip;
      const isBeside = (at: number, size: number): boolean => at >= -grip && at <= size + grip;
      const [inX, inY] = [x - box.x, y - box.y];
      // Near the line of one side and within the length of that side. Points further inside hold
      // nothing, so the cells there can still be picked.
      if ((isNear(inX, box.w) && isBeside(inY, box.h)) || (isNear(inY, box.h) && isBeside(inX, box.w)))
        return { reference, opposite: null };
    }
    return null;
  }

  cursorAt(event: Pick<MouseEvent, 'clientX' | 'clientY'>): string | null {
    const hold = this.holdAt(event);
    return hold && (hold.opposite ? 'nwse-resize' : 'move');
  }

  /** Takes hold of the frame at a point of the page, if there is one. */
  take(event: MouseEvent): boolean {
    const hold = this.holdAt(event);
    // Where no cell is found at the point, `start` stays null and `drag` measures from the first
    // cell it gets.
    this.held = hold && { ...hold, start: hold.opposite ? null : (this.view.hitAt(event, true)?.cell ?? null) };
    if (hold?.corner) this.corner.take(event, hold.corner.place, hold.corner.cell, true);
    return hold !== null;
  }

  /** The mouse that holds a frame is over some cells. */
  follow(event: MouseEvent, { range, cell }: Hit): void {
    // A corner takes the whole range under it, but a moved frame needs the single cell, to count
    // steps.
    this.drag(this.held?.opposite ? (this.corner.hitAt(event)?.range ?? range) : cell);
  }

  /** What holds a frame is over other cells. */
  private drag(to: Range): void {
    const { held } = this;
    if (!held) return;
    const { reference, opposite } = held;
    const { range } = reference;
    const hasAllRows = range.r1 === 0 && range.r2 === gc_nMaxRow0;
    const hasAllColumns = range.c1 === 0 && range.c2 === gc_nMaxCol0;
    let next: Range;
    if (opposite) next = opposite.union(to);
    else {
      const from = held.start ?? to;
      // Shifts by the steps of the pointer and keeps the whole width on the sheet. With columns 2
      // to 4 held at column 3, a pointer at 5 gives 4; at 0 it would give -1, which becomes 0.
      const col = within(range.c1 + to.c1 - from.c1, gc_nMaxCol0 - range.getWidth() + 1);
      const row = within(range.r1 + to.r1 - from.r1, gc_nMaxRow0 - range.getHeight() + 1);
      next = new Range(col, row, col + range.getWidth() - 1, row + range.getHeight() - 1);
      // Moves on by as much as the frame did, not the pointer. In the case above, the frame goes
      // from 2 to 0 and `start` from 3 to 1, so the frame leaves the edge only when the pointer is
      // back beyond column 1.
      this.held = { ...held, start: cellAt(from.c1 + col - range.c1, from.r1 + row - range.r1) };
    }
    // Whole columns stay whole: dragging a corner would otherwise cut them down to the rows
    // between the two cells.
    if (hasAllRows) [next.r1, next.r2] = [0, gc_nMaxRow0];
    if (hasAllColumns) [next.c1, next.c2] = [0, gc_nMaxCol0];
    next.fixed = range.fixed;
    // The pointer often moves within the same cells; the text is then left alone.
    if (!next.isEqual(range)) this.change(reference, next);
  }

  release(): void {
    const wasHeld = this.held !== null;
    // Cleared before the callback, so that nothing counts as held while it runs, and a second
    // release does nothing.
    this.held = null;
    if (wasHeld) this.onReleased?.();
  }
}
