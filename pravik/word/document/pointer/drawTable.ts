import { historydescription_Document_EditTable } from '../../../common/base/codes/historyDescriptions.ts';
import { editor } from '../../../common/base/globals.ts';
import { g_mouse_button_right } from '../../../common/view/pointer/events.ts';
import type { CMouseEventHandler } from '../../../common/view/pointer/mouse.ts';
import type { CTable } from '../../table/CTable.ts';
import type { TableOnPage } from '../../table/tablePositions.ts';
import type { CDocument } from '../CDocument.ts';
import type { PointerMode } from './pointerModes.ts';

export type TableTool = 'pen' | 'eraser';

/** A hand that draws strays so far from a straight line, and moves so little in a click, in pixels. */
const [stray, click] = [10, 3];
/** A line is so many times longer than it is wide. */
const slender = 4;
/** What is drawn where there is no table yet is at least so large, in millimetres. */
const leastTable = 5;

const penCursor = `url("data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' width='24' height='24'%3E%3Cpath d='M3 21l1.5-6L16 3.5 20.5 8 9 19.5z' fill='%23fff' stroke='%23000' stroke-width='1.3'/%3E%3Cpath d='M3 21l.8-3.2 2.4 2.4z'/%3E%3C/svg%3E") 3 21, crosshair`;
const eraserCursor = `url("data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' width='24' height='24'%3E%3Cpath d='M3 16L14 5l7 7-9 9H8z' fill='%23fff' stroke='%23000' stroke-width='1.3'/%3E%3Cpath d='M8.500 10.500l7 7L12 21H8l-5-5z' fill='%23e88'/%3E%3C/svg%3E") 6 19, crosshair`;

/** Whether a point lies in a table, on a page of it. */
function holds({ Table, Page }: TableOnPage, x: number, y: number): boolean {
  const { Left, Top, Right, Bottom } = Table.GetPageBounds(Page);
  return x >= Left && x <= Right && y >= Top && y <= Bottom;
}

const isWithin = (value: number, from: number, to: number): boolean => value > from && value < to;

/** The pen that draws tables and lines into them, and the eraser. In hand, it takes every press of the pointer. */
export class DrawTableMode implements PointerMode {
  /** The eraser is in hand. */
  Erase = false;
  /** A figure is being drawn. */
  Start = false;
  /** Of the document, where the figure began. */
  Page = 0;
  StartX = 0;
  StartY = 0;
  EndX = 0;
  EndY = 0;
  /** Each table before those in its cells. */
  TablesOnPage: readonly TableOnPage[] = [];
  Table: CTable | null = null;
  /** Pages of the table, −1 without one. */
  TablePageStart = -1;
  TablePageEnd = -1;
  /** Where the figure began, as the page counts: the text may be turned. */
  private origin = { x: 0, y: 0 };

  constructor(private readonly document: CDocument) {}

  get isResting(): boolean {
    return !this.Start;
  }

  get tool(): TableTool | null {
    if (this.document.pointerMode !== this) return null;
    return this.Erase ? 'eraser' : 'pen';
  }

  /** Takes a tool into the hand, or puts it away. */
  take(tool: TableTool | null): void {
    const { document } = this;
    if (tool === this.tool || (tool && !document.canEnterText())) return;
    document.pointerMode?.cancel();
    if (!tool) return;
    this.Erase = tool === 'eraser';
    document.pointerMode = this;
    document.UpdateCursorType();
    document.DrawingDocument?.SetCursorType(this.cursor);
    this.tell();
  }

  private get cursor(): string {
    return this.Erase ? eraserCursor : penCursor;
  }

  private tell(): void {
    editor?.sendEvent('kwe_onTableDrawModeChanged', this.tool);
  }

  cancel(): void {
    this.drop();
    this.document.pointerMode = null;
    this.document.DrawingDocument?.SetCursorType('text');
    this.tell();
  }

  /** Leaves a figure that has begun; the tool stays in the hand. */
  drop(): void {
    this.Start = false;
    this.document.DrawingDocument?.showFigure(null);
  }

  down(event: CMouseEventHandler, x: number, y: number, page: number): void {
    if (event.Button === g_mouse_button_right) return;
    const { document } = this;
    document.CurPage = page;
    document.leaveDrawings();
    document.enterTextAt(x, y, page, false);
    const [left, top] = document.toTarget(x, y);
    Object.assign(this, { Start: true, Page: page, StartX: left, StartY: top, EndX: left, EndY: top });
    this.origin = { x, y };
    this.TablesOnPage = document.getTargetContent().GetAllTablesOnPage(page);
  }

  move(_event: CMouseEventHandler, x: number, y: number, page: number): void {
    const view = this.document.DrawingDocument;
    view?.SetCursorType(this.cursor);
    if (!this.Start) return;
    this.follow(x, y, page);
    const { StartX, StartY, EndX, EndY, origin } = this;
    const transform = this.document.getTargetTransform();
    const end = transform
      ? { x: transform.TransformPointX(EndX, EndY), y: transform.TransformPointY(EndX, EndY) }
      : { x: EndX, y: EndY };
    const isLine = !this.Erase && (StartX === EndX || StartY === EndY);
    view?.showFigure({
      page: this.Page,
      x0: origin.x,
      y0: origin.y,
      x1: end.x,
      y1: end.y,
      isLine,
      isErasing: this.Erase,
    });
  }

  /** Takes the end of the figure. What is nearly straight is meant so. */
  private follow(x: number, y: number, page: number): void {
    const { document } = this;
    const view = document.DrawingDocument;
    const { X, Y } = view?.ConvertCoordsToAnotherPage(x, y, page, this.Page) ?? { X: x, Y: y };
    const [endX, endY] = document.toTarget(X, Y);
    const [across, down] = [Math.abs(endX - this.StartX), Math.abs(endY - this.StartY)];
    const [strayed, clicked] = [view?.GetMMPerDot(stray) ?? 0, view?.GetMMPerDot(click) ?? 0];
    const isClick = across <= clicked && down <= clicked;
    const isUpright = !this.Erase && across <= strayed && down > slender * across;
    const isFlat = !this.Erase && down <= strayed && across > slender * down;
    this.EndX = isClick || isUpright ? this.StartX : endX;
    this.EndY = isClick || isFlat ? this.StartY : endY;
  }

  up(_event: CMouseEventHandler, x: number, y: number, page: number): void {
    if (!this.Start) return;
    this.follow(x, y, page);
    this.drop();
    if (this.Erase) this.CheckSelectedTable();
    else this.Table = this.tableOfPen();
    this.UpdateTablePages();
    const { document, Table: table, origin, Page } = this;
    const { StartX, StartY, EndX, EndY, TablePageStart, TablePageEnd, Erase } = this;
    if (table)
      document.edit(historydescription_Document_EditTable, () =>
        table.DrawTableCells(StartX, StartY, EndX, EndY, TablePageStart, TablePageEnd, !Erase),
      );
    else if (!Erase && Math.abs(EndX - StartX) >= leastTable && Math.abs(EndY - StartY) >= leastTable) {
      this.drawTable();
      return;
    }
    document.placeCursor(origin.x, origin.y, Page);
  }

  /** The innermost table around the start. A line may begin beside the table that it goes through. */
  private tableOfPen(): CTable | null {
    const { StartX, StartY, EndX, EndY, TablesOnPage } = this;
    const points = [[StartX, StartY]];
    if (StartX === EndX || StartY === EndY) points.push([EndX, EndY], [(StartX + EndX) / 2, (StartY + EndY) / 2]);
    for (const [x, y] of points) {
      const found = TablesOnPage.findLast((one) => holds(one, x!, y!));
      if (found) return found.Table;
    }
    return null;
  }

  /** Where there is no table, a frame becomes one of a single cell. */
  private drawTable(): void {
    const { document, Page, StartX, StartY, EndX, EndY } = this;
    const [left, top] = [Math.min(StartX, EndX), Math.min(StartY, EndY)];
    const content = document.getTargetContent();
    const paragraph = content.paragraphAt(left, top, content === document ? Page : content.getPageOn(Page))?.Paragraph;
    if (paragraph)
      document.addDrawnTable(paragraph, { left, top, width: Math.abs(EndX - StartX), height: Math.abs(EndY - StartY) });
  }

  /** Finds the table's pages under both ends of the figure. */
  UpdateTablePages(): void {
    const pages = this.TablesOnPage.filter(({ Table }) => Table === this.Table);
    const pageAt = (x: number, y: number): number => (pages.find((one) => holds(one, x, y)) ?? pages[0])?.Page ?? -1;
    this.TablePageStart = pageAt(this.StartX, this.StartY);
    this.TablePageEnd = pageAt(this.EndX, this.EndY);
  }

  /** Finds the table that the eraser goes over: the first with a corner under it, else the last that it touches. */
  CheckSelectedTable(): void {
    if (!this.Erase) return;
    const [x0, x1] = [Math.min(this.StartX, this.EndX), Math.max(this.StartX, this.EndX)];
    const [y0, y1] = [Math.min(this.StartY, this.EndY), Math.max(this.StartY, this.EndY)];
    this.Table = null;
    for (const { Table, Page } of this.TablesOnPage) {
      const { Left, Top, Right, Bottom } = Table.GetPageBounds(Page);
      const hasCorner =
        (isWithin(Left, x0, x1) || isWithin(Right, x0, x1)) && (isWithin(Top, y0, y1) || isWithin(Bottom, y0, y1));
      if (hasCorner) {
        this.Table = Table;
        return;
      }
      const isInside =
        (isWithin(x0, Left, Right) || isWithin(x1, Left, Right)) &&
        (isWithin(y0, Top, Bottom) || isWithin(y1, Top, Bottom));
      const isAcross = Left < x0 && x1 < Right && y0 < Top && Bottom < y1;
      const isAlong = x0 < Left && Right < x1 && Top < y0 && y1 < Bottom;
      if (isInside || isAcross || isAlong) this.Table = Table;
    }
  }
}
