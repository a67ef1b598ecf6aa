import {
  DRAWING_ARRAY_TYPE_BEFORE,
  DRAWING_ARRAY_TYPE_BEHIND,
  DRAWING_ARRAY_TYPE_INLINE,
} from '../../common/base/codes/binary/documentDrawings.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { BlockContainer, FloatLayer } from '../document/documentServices.ts';
import type { PageEnd } from '../document/layout/CDocumentRecalcInfo.ts';
import type { WrapObstacle } from '../paragraph/layout/CParagraphRecalculateStateWrap.ts';
import type { DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import type { CFlowBase, FloatingTable } from './CFlowBase.ts';
import { DrawingRoom } from './DrawingRoom.ts';
import type { DrawingRegistry, ParaDrawing } from './ParaDrawing.ts';
import { joinWrapBands, type WrapBand } from './wrapBands.ts';

interface PlacedDrawing {
  drawing: ParaDrawing;
  content: BlockContainer | null;
  x: number;
  y: number;
  /** Text above its anchor, or in an earlier column, flows around it: it stays in place while the page is laid out again. */
  isEarly: boolean;
  /** How often the page was laid out again for it. */
  rounds: number;
  /** The paragraph of its anchor is looking for its own place, as if the drawing were not there. */
  isOpen: boolean;
  /** It has no room below its anchor, and stands higher for that: there the page can end instead. */
  end: PageEnd | null;
}

interface PlacedFlow {
  flow: CFlowBase;
  content: BlockContainer | null;
}

/** What a drawing or a frame hangs from. */
interface Anchor {
  GetDocumentPositionFromObject(): DocumentPosition;
}

/** The topmost element that it stands in, by its place in the text. */
const placeOf = (anchor: Partial<Anchor> | null | undefined): number =>
  anchor?.GetDocumentPositionFromObject?.()[0]?.Position ?? Infinity;

/** What takes room from the lines of a page: where it stands, and the topmost element that it hangs from. */
interface TakenRoom {
  key: string;
  place: number;
  top: number;
  bottom: number;
}

/** What floats on a page. */
class FloatPage {
  drawings: PlacedDrawing[] = [];
  flows: PlacedFlow[] = [];
  /**
   * The drawings for which the page was laid out again, on whichever page they have ended: where its lines stand depends on
   * how long they were on the way.
   */
  displacing: ParaDrawing[] = [];
}

/** A drawing whose anchor it moves itself would never come to rest. */
const mostRounds = 3;
const near = 0.01;
/** What moves less than this with a letter stays where it is, however many letters come. */
const atRest = 1e-4;

/** The topmost text that a content belongs to. */
const topOf = (content: BlockContainer | null): unknown => content?.GetTopDocumentContent() ?? content;

/** From where to where text gives way to a drawing. Outlines may reach beyond what they go around. */
function roomOf(drawing: ParaDrawing): { top: number; bottom: number } {
  const { Top, Bottom } = drawing.Get_Bounds();
  const { top, bottom } = drawing.wrappingPolygon;
  return { top: Math.min(Top, top ?? Top), bottom: Math.max(Bottom, bottom ?? Bottom) };
}

function takenRooms({ drawings, flows }: FloatPage, content: BlockContainer): TakenRoom[] {
  const rooms: TakenRoom[] = [];
  for (const { drawing, content: owner, x, y } of drawings) {
    if (!drawing.Use_TextWrap() || topOf(owner) !== content) continue;
    const room = roomOf(drawing);
    const [top, bottom] = [room.top + y - drawing.Y, room.bottom + y - drawing.Y];
    rooms.push({
      key: roomKey(drawing.Id, x, top, bottom),
      place: placeOf(drawing.Get_ParentParagraph()),
      top,
      bottom,
    });
  }
  for (const { flow, content: owner } of flows) {
    if (topOf(owner) !== content) continue;
    const { Id, X, Y, H, W, Distance } = flow;
    const [top, bottom] = [Y - (Distance.T ?? 0), Y + H + (Distance.B ?? 0)];
    const place = placeOf(flow.Table as Partial<Anchor>);
    rooms.push({ key: roomKey(Id, X, top, bottom, W), place, top, bottom });
  }
  return rooms;
}

/** Whether text from an element on has had a part in where the lines of a page stand. */
const isDisplacedFrom = ({ displacing }: FloatPage, start: number): boolean =>
  displacing.some((drawing) => placeOf(drawing.Get_ParentParagraph()) >= start);

const roomKey = (id: string, ...lengths: number[]): string =>
  [id, ...lengths.map((length) => Math.round(length / near))].join(' ');

/** Whether what floats in one content concerns the lines of another: headers and footers concern the whole page. */
function concerns(owner: BlockContainer | null, asking: BlockContainer | null): boolean {
  if (owner === asking) return true;
  return asking?.IsDocument() === true && owner?.IsHdrFtr() === true && !owner.IsTableCellContent();
}

/**
 * The drawings of a text document, and what else floats on its pages. Layout tells where each stands, and asks which
 * parts of a line they take; what is not in the text is painted from here, behind it and before it.
 */
export class CGraphicObjects implements FloatLayer, DrawingRegistry {
  /** Every drawing in the document, by its id. */
  readonly drawings = new Map<string, ParaDrawing>();
  private readonly pages: FloatPage[] = [];
  /** The page on which a drawing was placed last. */
  private readonly places = new Map<string, number>();

  private pageAt(page: number): FloatPage {
    this.pages[page] ??= new FloatPage();
    return this.pages[page];
  }

  addGraphicObject(drawing: ParaDrawing): void {
    this.drawings.set(drawing.Id, drawing);
  }

  // Layout

  /** Keeps a drawing on its page; tells what text must be laid out again to make room for it. */
  placeDrawing(drawing: ParaDrawing, content: BlockContainer | null, textTop: number, line = 0): DrawingRoom {
    const left = content?.IsDocument() ? this.findLeftBehind(drawing) : null;
    if (left?.end && content?.GetLogicDocument()?.RecalcInfo.endPageAt(left.end)) {
      this.removeById(drawing.PageNum - 1, drawing.Id);
      this.places.delete(drawing.Id);
      return DrawingRoom.PageBefore;
    }
    if (left) {
      left.isOpen = false;
      drawing.PageNum--;
      drawing.moveTo(left.x, left.y);
      return DrawingRoom.Settled;
    }
    const page = this.pageAt(drawing.PageNum);
    const known = page.drawings.find((placed) => placed.drawing === drawing);
    // Text above that gives way takes the anchor along, and the drawing with it: it stays where it has got its room.
    const isSettled = known?.isEarly && (known.rounds >= mostRounds || content?.isRestless?.(drawing.PageNum));
    if (isSettled) drawing.moveTo(known.x, known.y);
    const { X: x, Y: y } = drawing;
    const isMoved = !known || Math.abs(known.x - x) > near || Math.abs(known.y - y) > near;
    const isOpen = known?.isOpen ?? false;
    const placed = known ?? { drawing, content, x, y, isEarly: false, rounds: 0, isOpen, end: null };
    if (!known) page.drawings.push(placed);
    // A header stands on many pages, all other text on one.
    const before = this.places.get(drawing.Id);
    if (before !== undefined && before !== drawing.PageNum && !content?.IsHdrFtr()) this.removeById(before, drawing.Id);
    this.places.set(drawing.Id, drawing.PageNum);
    Object.assign(placed, { content, x, y, isOpen: false });
    if (!(isMoved || isOpen) || !drawing.Use_TextWrap()) return DrawingRoom.Settled;
    if (!isMoved) return DrawingRoom.Paragraph;
    const isAbove = roomOf(drawing).top < textTop - near || Boolean(content?.findColumnBeside?.(drawing));
    if (!isAbove || !content?.IsDocument() || placed.rounds >= mostRounds) return DrawingRoom.Paragraph;
    // Turned, or moved up from the foot of the page, a drawing covers text above though nobody has put it there.
    const isPutAbove = drawing.ShiftY >= -near && y < textTop - near;
    if (placed.rounds === 0 && !isPutAbove) placed.end = drawing.Get_ParentParagraph()!.findEndBefore(line);
    placed.rounds++;
    placed.isEarly = true;
    if (!page.displacing.includes(drawing)) page.displacing.push(drawing);
    return DrawingRoom.Page;
  }

  /** Text above has given way to a drawing, and its anchor has gone to the next page for that: it stays. */
  private findLeftBehind({ Id, PageNum }: ParaDrawing): PlacedDrawing | null {
    const before = PageNum - 1;
    if (this.places.get(Id) !== before) return null;
    return this.pages[before]?.drawings.find(({ drawing, isEarly }) => isEarly && drawing.Id === Id) ?? null;
  }

  /**
   * A paragraph begins to be laid out on a page: the drawings that it holds follow it, not it them. Those that it has
   * placed in an earlier column stay.
   */
  openDrawings(index: number, paragraph: object, before: readonly ParaDrawing[] = []): void {
    for (const placed of this.pages[index]?.drawings ?? [])
      if (placed.drawing.Get_ParentParagraph() === paragraph && !before.includes(placed.drawing)) placed.isOpen = true;
  }

  /** Text flows around the drawing where it stands: it stays there while its paragraph makes room for it. */
  isAtRest(drawing: ParaDrawing, index: number): boolean {
    const placed = this.pages[index]?.drawings.find((one) => one.drawing === drawing);
    return placed !== undefined && !placed.isOpen && drawing.Use_TextWrap();
  }

  getEarlyDrawings(index: number): ParaDrawing[] {
    return (this.pages[index]?.drawings ?? []).filter(({ isEarly }) => isEarly).map(({ drawing }) => drawing);
  }

  getDisplacingDrawings(index: number): readonly ParaDrawing[] {
    return this.pages[index]?.displacing ?? [];
  }

  removeById(index: number, id: string): void {
    const page = this.pages[index];
    if (page) page.drawings = page.drawings.filter(({ drawing }) => drawing.Id !== id);
  }

  updateFloatTable(flow: CFlowBase): void {
    const page = this.pageAt(flow.PageNum + flow.PageController);
    const { Parent: content = null } = flow.Table as { readonly Parent?: BlockContainer | null };
    page.flows = page.flows.filter(({ flow: { Id } }) => Id !== flow.Id);
    page.flows.push({ flow, content });
  }

  /**
   * A content is laid out on a page, perhaps only from an element on, in a later column: what it holds there is placed
   * again. What text above its anchor flows around stays while the page is tried once more, if it hangs from an element
   * that may not have been laid out yet.
   */
  resetDrawingArrays(index: number, content: BlockContainer, start = 0, waiting = Infinity): void {
    const page = this.pages[index];
    if (!page) return;
    const isOwn = (owner: BlockContainer | null, anchor: Partial<Anchor> | null | undefined): boolean =>
      (owner === content || topOf(owner) === content) && (start === 0 || placeOf(anchor) >= start);
    page.drawings = page.drawings.filter(
      ({ drawing, content: owner, isEarly }) =>
        !isOwn(owner, drawing.Get_ParentParagraph()) ||
        (isEarly && drawing.PageNum === index && placeOf(drawing.Get_ParentParagraph()) >= waiting),
    );
    page.flows = page.flows.filter(({ flow, content: owner }) => !isOwn(owner, flow.Table as Partial<Anchor>));
    if (content.IsDocument() && start === 0 && waiting === Infinity) page.displacing = [];
  }

  /** What the pages hold now, to be put back where the text turns out to stay as it was. */
  keepPages(): FloatPage[] {
    return this.pages.map(({ drawings, flows, displacing }) =>
      Object.assign(new FloatPage(), {
        drawings: drawings.map((placed) => ({ ...placed })),
        flows: [...flows],
        displacing: [...displacing],
      }),
    );
  }

  /** From an element of the text on, a page holds what it held. */
  putBack(index: number, kept: object | undefined, start: number): void {
    if (!(kept instanceof FloatPage)) return;
    const page = this.pageAt(index);
    // What hangs from a table that the layout has come through in part may stand on another page now.
    const isMissing = ({ drawing }: PlacedDrawing): boolean =>
      this.places.get(drawing.Id) === index &&
      placeOf(drawing.Get_ParentParagraph()) >= start &&
      !page.drawings.some((placed) => placed.drawing === drawing);
    page.drawings.push(...kept.drawings.filter(isMissing));
    const isFlowMissing = ({ flow }: PlacedFlow): boolean =>
      ((flow.Table as Partial<FloatingTable>).GetAbsoluteStartPage?.() ?? flow.PageNum) === flow.PageNum &&
      placeOf(flow.Table as Partial<Anchor>) >= start &&
      !page.flows.some((placed) => placed.flow.Id === flow.Id);
    page.flows.push(...kept.flows.filter(isFlowMissing));
  }

  /**
   * Whether what floats beside the text of a page from an element at a height on stood there when the page was kept, too.
   * What hangs from later elements comes to stand where it stood, if it takes no room above or in earlier columns. Text in
   * later columns begins further up, at their top.
   */
  isAsBefore(
    index: number,
    kept: object | undefined,
    content: BlockContainer,
    start: number,
    y: number,
    top = y,
  ): boolean {
    const pages = [this.pages[index], kept].map((page) => (page instanceof FloatPage ? page : new FloatPage()));
    if (pages.some((page) => isDisplacedFrom(page, start))) return false;
    const [now, old] = pages.map((page) => takenRooms(page, content)) as [TakenRoom[], TakenRoom[]];
    const isIn = (rooms: readonly TakenRoom[], { key }: TakenRoom): boolean => rooms.some((room) => room.key === key);
    // Text flows around a frame that it only touches.
    const isAbove = ({ bottom }: TakenRoom): boolean => bottom < top - near;
    return (
      now.every((room) => isAbove(room) || isIn(old, room)) &&
      old.every((room) => (room.place < start ? isAbove(room) : room.top >= y) || isIn(now, room))
    );
  }

  layBeside(index: number, lay: () => boolean): boolean {
    const page = this.pageAt(index);
    const before = page.drawings.map((placed) => ({ ...placed }));
    const displacing = [...page.displacing];
    const places = before.map(({ drawing: { Id } }) => [Id, this.places.get(Id) ?? index] as const);
    const isSame = ({ drawing, x, y }: PlacedDrawing, at: number): boolean => {
      const now = page.drawings[at];
      return now?.drawing === drawing && Math.abs(now.x - x) < atRest && Math.abs(now.y - y) < atRest;
    };
    const isDisplaced = (): boolean => page.displacing.length > displacing.length;
    if (lay() && !isDisplaced() && page.drawings.length === before.length && before.every(isSame)) return true;
    Object.assign(page, { drawings: before, displacing });
    for (const [id, place] of places) this.places.set(id, place);
    return false;
  }

  isFree(index: number, content: BlockContainer, start = 0, bottom = Infinity): boolean {
    const page = this.pages[index];
    if (!page) return true;
    if (content.IsDocument())
      return (
        !isDisplacedFrom(page, start - 1) &&
        takenRooms(page, content).every(({ place, top }) => start > 0 && (place < start || top > bottom + near))
      );
    const isInWay = ({ content: owner }: { content: BlockContainer | null }): boolean => concerns(owner, content);
    return (
      !page.flows.some(isInWay) && !page.drawings.some((placed) => placed.drawing.Use_TextWrap() && isInWay(placed))
    );
  }

  /** Takes what floats in the header and the footer of a page. */
  mergeDrawings(
    index: number,
    headerDrawings: readonly ParaDrawing[] = [],
    headerTables: readonly CFlowBase[] = [],
    footerDrawings: readonly ParaDrawing[] = [],
    footerTables: readonly CFlowBase[] = [],
  ): void {
    const page = this.pageAt(index);
    page.drawings = page.drawings.filter(({ content, drawing }) => !content?.IsHdrFtr() || drawing.Is_Inline());
    page.flows = page.flows.filter(({ content }) => !content?.IsHdrFtr());
    for (const drawing of [...headerDrawings, ...footerDrawings]) {
      const { X: x, Y: y } = drawing;
      page.drawings.push({
        drawing,
        content: drawing.GetDocumentContent(),
        x,
        y,
        isEarly: false,
        rounds: 0,
        isOpen: false,
        end: null,
      });
    }
    for (const flow of [...headerTables, ...footerTables]) {
      const { Parent: content = null } = flow.Table as { readonly Parent?: BlockContainer | null };
      page.flows.push({ flow, content });
    }
  }

  isBare(index: number): boolean {
    const page = this.pages[index];
    return !page || (page.drawings.length === 0 && page.flows.length === 0);
  }

  CheckRange(
    x0: number,
    y0: number,
    x1: number,
    y1: number,
    lineY0: number,
    lineY1: number,
    xLeft: number,
    xRight: number,
    index: number,
    into: WrapObstacle[],
    content: BlockContainer | null,
    isMathWrap = false,
  ): WrapObstacle[] {
    const page = this.pages[index];
    if (!page) return into;
    const bands: WrapBand[] = [];
    const line = [x0, y0, x1, y1, lineY0, lineY1, xLeft, xRight, bands, isMathWrap] as const;
    for (const { drawing, content: owner, isOpen } of page.drawings)
      if (!isOpen && drawing.Use_TextWrap() && concerns(owner, content)) drawing.getArrayWrapIntervals(...line);
    for (const { flow, content: owner } of page.flows)
      if (concerns(owner, content)) flow.getArrayWrapIntervals(...line);
    into.push(...joinWrapBands(bands, x0, x1));
    return into;
  }

  // Painting

  /** What floats on a layer of a page, from below. */
  private layerOf(index: number, layer: number, isHdrFtr: boolean): ParaDrawing[] {
    const placed = this.pages[index]?.drawings ?? [];
    return placed
      .filter(
        ({ drawing, content }) =>
          drawing.getDrawingArrayType() === layer &&
          (content?.IsHdrFtr() ?? false) === isHdrFtr &&
          (isHdrFtr || drawing.PageNum === index),
      )
      .map(({ drawing }) => drawing)
      .sort((first, second) => first.RelativeHeight - second.RelativeHeight);
  }

  private paint(index: number, layer: number, isHdrFtr: boolean, graphics: CGraphicsBase): void {
    for (const drawing of this.layerOf(index, layer, isHdrFtr)) drawing.draw(graphics);
  }

  drawBehindDoc(page: number, graphics: CGraphicsBase): void {
    this.paint(page, DRAWING_ARRAY_TYPE_BEHIND, false, graphics);
  }
  drawBeforeObjects(page: number, graphics: CGraphicsBase): void {
    this.paint(page, DRAWING_ARRAY_TYPE_BEFORE, false, graphics);
  }
  drawBehindDocHdrFtr(page: number, graphics: CGraphicsBase): void {
    this.paint(page, DRAWING_ARRAY_TYPE_BEHIND, true, graphics);
  }
  drawBeforeObjectsHdrFtr(page: number, graphics: CGraphicsBase): void {
    this.paint(page, DRAWING_ARRAY_TYPE_BEFORE, true, graphics);
  }

  /** The drawings of a page, or of its header and footer, from below. */
  getDrawingsOnPage(index: number, isHdrFtr = false): CGraphicObjectBase[] {
    return [DRAWING_ARRAY_TYPE_BEHIND, DRAWING_ARRAY_TYPE_INLINE, DRAWING_ARRAY_TYPE_BEFORE]
      .flatMap((layer) => this.layerOf(index, layer, isHdrFtr))
      .flatMap(({ GraphicObj }) => GraphicObj ?? []);
  }

  /** The layer of the drawing under a point, the upper ones first; −1 without one. */
  IsInDrawingObject(x: number, y: number, index: number, content?: BlockContainer | null): number {
    const placed = this.pages[index]?.drawings ?? [];
    const isAsked = (owner: BlockContainer | null): boolean => !content || topOf(owner) === topOf(content);
    for (const layer of [DRAWING_ARRAY_TYPE_BEFORE, DRAWING_ARRAY_TYPE_INLINE, DRAWING_ARRAY_TYPE_BEHIND]) {
      const isHit = placed.some(
        ({ drawing, content: owner }) =>
          drawing.getDrawingArrayType() === layer && isAsked(owner) && drawing.isPointInObject(x, y, index),
      );
      if (isHit) return layer;
    }
    return -1;
  }
}
