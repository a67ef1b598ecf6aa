import { CollaborativeEditing } from '../../common/base/globals.ts';
import { type FindPerson, nameMarks, PersonMark } from '../../common/view/carets/PersonMark.ts';
import type { SharedPlaces } from '../../common/view/carets/SharedPlaces.ts';
import { Range } from '../base/Range.ts';
import { cellsNamed, drawingNamed } from '../coediting/heldThings.ts';
import type { GridMark } from './GridMark.ts';
import { make } from './make.ts';
import { type Box, mmPerPixel } from './SheetMetrics.ts';
import type { WorkbookView } from './WorkbookView.ts';

interface Place {
  readonly sheet: string;
  readonly range: Range;
}

const isIndex = (value: unknown): value is number => Number.isSafeInteger(value) && (value as number) >= 0;

function readPlace(text: string): Place | null {
  let place: { sheet?: unknown; cells?: unknown } | null;
  try {
    place = JSON.parse(text);
  } catch {
    // Somebody has another version of the editor: there is nothing to show of him.
    return null;
  }
  const { sheet, cells } = place ?? {};
  if (typeof sheet !== 'string' || !Array.isArray(cells) || cells.length !== 4 || !cells.every(isIndex)) return null;
  const [c1, r1, c2, r2] = cells as [number, number, number, number];
  return c1 <= c2 && r1 <= r2 ? { sheet, range: new Range(c1, r1, c2, r2) } : null;
}

/** The cells that others have selected, each framed in their colour. */
export class ForeignRanges implements GridMark, SharedPlaces {
  private readonly marks = new Map<string, { place: Place; mark: PersonMark }>();
  /** The frames end where the cells do. */
  private readonly box: HTMLElement;

  constructor(
    private readonly view: WorkbookView,
    private readonly findPerson: FindPerson,
  ) {
    this.box = make('div', 'position:absolute;overflow:hidden;pointer-events:none', view.grid);
    view.addMark(this);
    nameMarks(view.grid, () => [...[...this.marks.values()].map(({ mark }) => mark), ...this.held.values()]);
  }

  own(): string | null {
    const { sheet } = this.view;
    if (!sheet) return null;
    const { c1, r1, c2, r2 } = this.view.selectedRange;
    return JSON.stringify({ sheet: sheet.getId(), cells: [c1, r1, c2, r2] });
  }

  show(member: string, text: string | null): void {
    const place = text === null ? null : readPlace(text);
    const known = this.marks.get(member);
    if (place) {
      const mark = known?.mark ?? new PersonMark(this.box, () => this.findPerson(member), true);
      this.marks.set(member, { place, mark });
      mark.showMove();
    } else {
      known?.mark.remove();
      this.marks.delete(member);
    }
    this.view.requestOverlay();
  }

  goTo(member: string): void {
    const { place, mark } = this.marks.get(member) ?? {};
    const sheet = place && this.view.workbook?.getWorksheetById(place.sheet);
    if (!sheet || sheet.getHidden()) return;
    if (sheet !== this.view.sheet) this.view.showSheet(sheet.getIndex());
    this.view.reveal(place.range);
    mark?.showName();
  }

  paint(): void {
    const { view } = this;
    const { x, y, w, h } = view.cellArea;
    Object.assign(this.box.style, { left: `${x}px`, top: `${y}px`, width: `${w}px`, height: `${h}px` });
    const frameBox = (mark: PersonMark, box: Box | null): void =>
      mark.place(box && { left: box.x - x - 1, top: box.y - y - 1, width: box.w + 1, height: box.h + 1 });
    const frame = (mark: PersonMark, sheet: string, range: Range): void =>
      frameBox(mark, sheet === view.sheet?.getId() ? view.boxInView(range) : null);
    for (const { place, mark } of this.marks.values()) frame(mark, place.sheet, place.range);
    this.followHeld();
    for (const [name, mark] of this.held) {
      const cells = cellsNamed(name);
      if (cells) frame(mark, cells.sheetId, cells.range);
      else frameBox(mark, this.boxOfDrawing(name));
    }
  }

  /** Where a drawing is in the view; null for one of another sheet, or one that has gone. */
  private boxOfDrawing(name: string): Box | null {
    const { sheet, metrics, objectRender, zoom } = this.view;
    const { number, sheetId } = drawingNamed(name)!;
    if (!metrics || sheet?.getId() !== sheetId) return null;
    const drawing = sheet.Drawings.find(({ graphicObject }) => graphicObject?.getFormatId() === number);
    if (!drawing?.isShown) return null;
    const { x, y, w, h } = drawing.boxIn(metrics);
    // One of its corners may be out of sight.
    const origin = objectRender.originAt(x, y) ?? objectRender.originAt(x + w, y + h);
    const scale = zoom / mmPerPixel;
    return origin && { x: origin.left + x * scale, y: origin.top + y * scale, w: w * scale, h: h * scale };
  }

  /** What others hold until they save. */
  private readonly held = new Map<string, PersonMark>();
  private followHeld(): void {
    const members = new Map<string, string>();
    for (const [member, names] of CollaborativeEditing?.heldByOthers?.() ?? [])
      for (const name of names) if (cellsNamed(name) ?? drawingNamed(name)) members.set(name, member);
    for (const [name, mark] of this.held) {
      if (members.delete(name)) continue;
      mark.remove();
      this.held.delete(name);
    }
    for (const [name, member] of members) {
      const mark = new PersonMark(this.box, () => this.findPerson(member), true);
      this.held.set(name, mark);
      mark.showMove();
    }
  }
}
