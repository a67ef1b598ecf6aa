/*
 * Shows where others are in the workbook, and tells them where this user is. Selections travel as
 * JSON text: one method writes it, and another checks what comes in before a mark is kept for that
 * member. New places are just stored and a paint of the overlay is asked for; painting then puts
 * each mark where its cells, drawing or cursor are now. Things that others hold have marks of
 * their own, which are brought up to date at each paint.
 */
import { CollaborativeEditing } from '../../common/base/globals.ts';
import { toFrame } from '../../common/shapes/objects/objectBounds.ts';
import { type FindPerson, nameMarks, PersonMark } from '../../common/view/carets/PersonMark.ts';
import type { SharedPlaces } from '../../common/view/carets/SharedPlaces.ts';
import type { CaretRecord } from '../../word/paragraph/caret/paragraphCaret.ts';
import { Range } from '../base/Range.ts';
import { cellsNamed, drawingNamed } from '../coediting/heldThings.ts';
import type { DrawingBase } from '../drawings/DrawingBase.ts';
import { type DrawingPlace, findDrawingPlace, placeInDrawings } from '../drawings/drawingPlaces.ts';
import type { GridMark } from './GridMark.ts';
import { make } from './make.ts';
import { type Box, mmPerPixel } from './SheetMetrics.ts';
import type { WorkbookView } from './WorkbookView.ts';

interface Place {
  readonly sheet: string;
  readonly range: Range;
  /** What is selected instead of the cells. */
  readonly drawing: DrawingPlace | null;
}

/**
 * In pixels at any zoom, unlike the height of the cursor.
 */
const caretWidth = 2;

const isIndex = (value: unknown): value is number => Number.isSafeInteger(value) && (value as number) >= 0;

/**
 * Nothing in the text is taken on trust, as it was written by somebody else's editor. If sheet or
 * cells don't have the expected form, there is no place at all.
 */
function readPlace(text: string): Place | null {
  let place: { sheet?: unknown; cells?: unknown; drawing?: unknown } | null;
  try {
    place = JSON.parse(text);
  } catch {
    // Somebody has another version of the editor: there is nothing to show of him.
    return null;
  }
  // The text "null" is valid JSON and gives null, which can't be taken apart; the empty object
  // lets it fail the next check instead.
  const { sheet, cells, drawing } = place ?? {};
  if (typeof sheet !== 'string' || !Array.isArray(cells) || cells.length !== 4 || !cells.every(isIndex)) return null;
  const [c1, r1, c2, r2] = cells as [number, number, number, number];
  // One number names a drawing, four name a cursor in its text. Anything else is dropped, and the
  // cells are still shown.
  const isPlace = Array.isArray(drawing) && drawing.every(isIndex) && (drawing.length === 1 || drawing.length === 4);
  const own = isPlace ? (drawing as unknown as DrawingPlace) : null;
  // Corners in the wrong order are refused: 3, 0, 1, 0 has its first column after its last.
  return c1 <= c2 && r1 <= r2 ? { sheet, range: new Range(c1, r1, c2, r2), drawing: own } : null;
}

/** The cells and drawings that others have selected, each framed in their colour, and their cursors in texts. */
export class ForeignRanges implements GridMark, SharedPlaces {
  /**
   * One mark for each member, by the same key with which places are shown and visited.
   */
  private readonly marks = new Map<string, { place: Place; mark: PersonMark; isCaret: boolean }>();
  /** The frames end where the cells do. */
  private readonly box: HTMLElement;

  constructor(
    private readonly view: WorkbookView,
    private readonly findPerson: FindPerson,
  ) {
    this.box = make('div', 'position:absolute;overflow:hidden;pointer-events:none', view.grid);
    view.addMark(this);
    // The marks are asked for through a function, because both maps change after this.
    nameMarks(view.grid, () => [...[...this.marks.values()].map(({ mark }) => mark), ...this.held.values()]);
  }

  own(): string | null {
    const { sheet } = this.view;
    if (!sheet) return null;
    const { c1, r1, c2, r2 } = this.view.selectedRange;
    // JSON.stringify leaves out a key that is undefined, so a selection of cells alone is sent
    // without a drawing.
    const drawing = placeInDrawings(this.view.objectRender) ?? undefined;
    return JSON.stringify({ sheet: sheet.getId(), cells: [c1, r1, c2, r2], drawing });
  }

  /**
   * Takes up the cells of a place as the selection here, but not its drawing. A sheet that is
   * hidden or gone leaves everything as it is.
   */
  goOnAt(text: string): void {
    const { view } = this;
    const place = readPlace(text);
    const sheet = place && view.workbook?.getWorksheetById(place.sheet);
    if (!sheet || sheet.getHidden()) return;
    if (sheet !== view.sheet) view.showSheet(sheet.getIndex());
    view.select(place.range);
  }

  /**
   * Null or an unreadable text removes the member's mark.
   */
  show(member: string, text: string | null): void {
    const place = text === null ? null : readPlace(text);
    const known = this.marks.get(member);
    const isCaret = place?.drawing?.length === 4;
    // A mark is made either as a frame or as a cursor. When a member goes from cells into a text,
    // the old one has to go, so that the next step makes one of the other kind.
    if (known && (!place || known.isCaret !== isCaret)) {
      known.mark.remove();
      this.marks.delete(member);
    }
    if (place) {
      const mark = this.marks.get(member)?.mark ?? new PersonMark(this.box, () => this.findPerson(member), !isCaret);
      this.marks.set(member, { place, mark, isCaret });
      mark.showMove();
    }
    this.view.requestOverlay();
  }

  goTo(member: string): void {
    const { place, mark } = this.marks.get(member) ?? {};
    const sheet = place && this.view.workbook?.getWorksheetById(place.sheet);
    if (!sheet || sheet.getHidden()) return;
    if (sheet !== this.view.sheet) this.view.showSheet(sheet.getIndex());
    // If the drawing has gone since, the cells that were sent along are revealed instead.
    const found = place.drawing && findDrawingPlace(sheet, place.drawing);
    this.view.reveal(found ? found.drawing.cells : place.range);
    mark?.showName();
  }

  paint(): void {
    const { view } = this;
    const { x, y, w, h } = view.cellArea;
    // The marks are children of this box, so it has to lie exactly over the cell area for the
    // places below to fit.
    Object.assign(this.box.style, { left: `${x}px`, top: `${y}px`, width: `${w}px`, height: `${h}px` });
    // Turns a box of the view into one inside the clipping element, with its left and top edges 1
    // pixel further out. With the cell area at 40, 20, a box at 100, 60 of 80 by 20 gets left 59,
    // top 39, width 81 and height 21.
    const frameBox = (mark: PersonMark, box: Box | null): void =>
      mark.place(box && { left: box.x - x - 1, top: box.y - y - 1, width: box.w + 1, height: box.h + 1 });
    const frame = (mark: PersonMark, sheet: string, range: Range): void =>
      frameBox(mark, sheet === view.sheet?.getId() ? view.seenBox(range) : null);
    for (const { place, mark, isCaret } of this.marks.values()) {
      const sheet = place.sheet === view.sheet?.getId() ? view.sheet : null;
      const found = sheet && place.drawing && findDrawingPlace(sheet, place.drawing);
      // A cursor whose text isn't found gets no place, while a missing drawing falls back to the
      // frame around the cells.
      if (isCaret) this.placeCaret(mark, found?.caret ?? null);
      else if (found) frameBox(mark, this.boxOfDrawing(found.drawing));
      else frame(mark, place.sheet, place.range);
    }
    // Has to come before the loop: it leaves only names that can be read as cells or as a drawing,
    // and boxOfNamed relies on that.
    this.followHeld();
    for (const [name, mark] of this.held) {
      const cells = cellsNamed(name);
      if (cells) frame(mark, cells.sheetId, cells.range);
      else frameBox(mark, this.boxOfNamed(name));
    }
  }

  private placeCaret(mark: PersonMark, caret: CaretRecord | null): void {
    if (!caret) {
      mark.place(null);
      return;
    }
    const { X, Y, Height, Transform: matrix } = caret;
    const { objectRender, zoom, cellArea: area } = this.view;
    // The caret is given in the coordinates of its text; the matrix, if there is one, leads from
    // there to those of the sheet.
    const [x, y] = matrix ? toFrame(matrix, X, Y) : [X, Y];
    const origin = objectRender.originAt(x, y);
    const scale = zoom / mmPerPixel;
    const box = origin && {
      left: origin.left + x * scale - area.x,
      top: origin.top + y * scale - area.y,
      width: caretWidth,
      height: Height * scale,
    };
    // CSS wants the matrix by columns, hence shy before shx. The shift stays 0, since the point
    // above has already been moved.
    mark.place(box, matrix ? `matrix(${matrix.sx},${matrix.shy},${matrix.shx},${matrix.sy},0,0)` : '');
  }

  /** Where a drawing is that somebody holds; null for one of another sheet, or one that has gone. */
  private boxOfNamed(name: string): Box | null {
    const { sheet } = this.view;
    const { number, sheetId } = drawingNamed(name)!;
    const found = sheet?.getId() === sheetId ? findDrawingPlace(sheet, [number]) : null;
    return found && this.boxOfDrawing(found.drawing);
  }
  private boxOfDrawing(drawing: DrawingBase): Box | null {
    const { metrics, objectRender, zoom } = this.view;
    if (!metrics) return null;
    const { x, y, w, h } = drawing.boxIn(metrics);
    // One of its corners may be out of sight.
    const origin = objectRender.originAt(x, y) ?? objectRender.originAt(x + w, y + h);
    const scale = zoom / mmPerPixel;
    return origin && { x: origin.left + x * scale, y: origin.top + y * scale, w: w * scale, h: h * scale };
  }

  /** What others hold until they save. */
  private readonly held = new Map<string, PersonMark>();
  /**
   * Compares the names held now with the marks there are. With marks for A and B, and B and C held
   * now, the mark of A is removed, that of B stays and C gets a new one.
   */
  private followHeld(): void {
    const members = new Map<string, string>();
    for (const [member, names] of CollaborativeEditing?.heldByOthers?.() ?? [])
      for (const name of names) if (cellsNamed(name) ?? drawingNamed(name)) members.set(name, member);
    for (const [name, mark] of this.held) {
      // Deleting tells whether the name is still held, and at once takes it off the list, so that
      // only new names are left for the loop below.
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
