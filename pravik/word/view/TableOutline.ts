import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import type { CTableOutline } from '../../common/graphics/CTableOutline.ts';
import type { CTable } from '../table/CTable.ts';
import type { CEditorPage } from './CEditorPage.ts';

/** Sizes in pixels: what a finger needs, and a mouse. */
const [fingerSize, mouseSize] = [44, 20];
/** Between the outline and its handle. */
const gap = 2;
/** Who drags the corner across means no other height, and the other way round. */
const stray = 4;
const color = '#2a6fdb';

interface Box {
  left: number;
  top: number;
}

interface Places {
  outline: CTableOutline<CTable>;
  key: string;
  handle: Box | null;
  corner: Box | null;
}

function make(parent: HTMLElement, name: string, style: string, markup = ''): HTMLElement {
  const element = document.createElement('div');
  element.className = name;
  element.style.cssText = `position:absolute;display:none;${style}`;
  element.innerHTML = markup;
  parent.append(element);
  return element;
}

const sign = (path: string): string =>
  `<svg viewBox="0 0 20 20" style="width:20px;height:20px;pointer-events:none"><rect x="1.500" y="1.500" width="17" height="17" rx="3" fill="#fff" stroke="${color}"/><path d="${path}" fill="none" stroke="${color}" stroke-width="1.500"/></svg>`;
const handleStyle = 'z-index:11;touch-action:none;cursor:';

/** The outline of the table with the cursor: its handle selects the table, its corner makes it larger or smaller. */
export class TableOutline {
  TableOutline: CTableOutline<CTable> | null = null;
  private transform: CMatrix | null = null;
  private readonly frame: HTMLElement;
  private readonly handle: HTMLElement;
  private readonly corner: HTMLElement;
  private places: Places | null = null;
  /** Where the corner was taken, and how far it is now, in pixels. */
  private drag: { x: number; y: number; dx: number; dy: number } | null = null;

  constructor(
    private readonly view: CEditorPage,
    private readonly parent: HTMLElement,
  ) {
    this.frame = make(parent, 'table-outline', `z-index:1;pointer-events:none;border:1px solid ${color}`);
    this.handle = make(
      parent,
      'table-handle',
      `${handleStyle}pointer;align-items:flex-end;justify-content:flex-end`,
      sign('M5 10h10M10 5v10M5 5h10v10H5z'),
    );
    this.corner = make(
      parent,
      'table-corner',
      `${handleStyle}nwse-resize;align-items:flex-start;justify-content:flex-start`,
      sign('M6 10V6h4M10 14h4v-4M6.500 6.500l7 7'),
    );
    this.handle.addEventListener('click', () => this.select());
    this.handle.addEventListener('contextmenu', () => this.select());
    this.corner.addEventListener('pointerdown', (event) => {
      this.corner.setPointerCapture(event.pointerId);
      this.drag = { x: event.clientX, y: event.clientY, dx: 0, dy: 0 };
    });
    this.corner.addEventListener('pointermove', (event) => {
      if (!this.drag) return;
      this.drag.dx = event.clientX - this.drag.x;
      this.drag.dy = event.clientY - this.drag.y;
      this.follow();
    });
    this.corner.addEventListener('pointerup', () => this.resize());
    this.corner.addEventListener('pointercancel', () => {
      this.drag = null;
      this.follow();
    });
    // The text input keeps the focus.
    for (const element of [this.handle, this.corner])
      element.addEventListener('mousedown', (event) => event.preventDefault());
  }

  track(outline: CTableOutline<CTable> | null, transform: CMatrix | null = null): void {
    this.TableOutline = outline;
    this.transform = transform;
    if (!outline) this.drag = null;
    this.view.OnScroll();
  }

  private select(): void {
    const table = this.TableOutline?.Table;
    const { view } = this;
    if (!table) return;
    view.m_oLogicDocument?.selectTableAtCursor();
    if (!view.fingers.isFinger) return;
    view.MobileTouchManager.CheckSelectRects();
    view.MobileTouchManager.SendShowContextMenu();
  }

  private resize(): void {
    const { drag, TableOutline: outline, view } = this;
    this.drag = null;
    const [dx, dy] = [drag?.dx ?? 0, drag?.dy ?? 0].map((shift) => (Math.abs(shift) > stray ? shift : 0)) as [
      number,
      number,
    ];
    if (outline && (dx || dy)) outline.Table.resizeBy(dx / view.map.scale, dy / view.map.scale);
    this.follow();
  }

  /** Stands where the table is now. */
  follow(): void {
    const { TableOutline: outline, transform, view } = this;
    const isSeen = outline !== null && !view.reading.isOn && view.map.pages[outline.PageNum] !== undefined;
    for (const element of [this.frame, this.handle, this.corner]) element.style.display = 'none';
    if (!isSeen) return;
    const { X, Y, W, H, PageNum } = outline;
    const at = (x: number, y: number): Box => {
      const [left, top] = transform
        ? [transform.TransformPointX(x, y), transform.TransformPointY(x, y)]
        : ([x, y] as const);
      const point = view.toWindow(left, top, PageNum);
      const { X: vx, Y: vy } = view.toView(point.X, point.Y);
      return { left: vx, top: vy };
    };
    const start = at(X, Y);
    const end = at(X + W, Y + H);
    const { dx = 0, dy = 0 } = this.drag ?? {};
    Object.assign(this.frame.style, {
      display: 'block',
      left: `${start.left}px`,
      top: `${start.top}px`,
      width: `${Math.max(0, end.left - start.left + dx)}px`,
      height: `${Math.max(0, end.top - start.top + dy)}px`,
      borderStyle: this.drag ? 'dashed' : 'solid',
      opacity: this.drag ? '1' : '0.35',
    });
    const isFinger = view.m_oApi.isMobileVersion === true || view.fingers.isFinger;
    const size = isFinger ? fingerSize : mouseSize;
    const places = this.placesFor(outline, start, end, size);
    const { handle } = places;
    this.place(this.handle, handle && { left: start.left + handle.left, top: start.top + handle.top }, size);
    const isLast = outline.Table.GetAbsolutePage(outline.Table.Pages.length - 1) === PageNum;
    // Who reads selects a table, and leaves it as large as it is.
    const corner = isLast && !view.m_oApi.isViewMode ? places.corner : null;
    this.place(this.corner, corner && { left: end.left + corner.left + dx, top: end.top + corner.top + dy }, size);
  }

  /** Where there is room, from the corners of the outline: looked for anew only when something has changed. */
  private placesFor(outline: CTableOutline<CTable>, start: Box, end: Box, size: number): Places {
    const key = [this.view.map.scale, start.left, end.left, size, this.parent.clientWidth].join();
    const { places: known } = this;
    // While later pages are laid out, the table is tracked anew again and again.
    const isWaiting = this.view.m_oLogicDocument?.isPageWaiting(Number.POSITIVE_INFINITY);
    const isKnown = isWaiting ? known?.outline.Table === outline.Table : known?.outline === outline;
    if (known && isKnown && known.key === key) return known;
    const from = (corner: Box, place: Box | null): Box | null =>
      place && { left: place.left - corner.left, top: place.top - corner.top };
    const right = { left: end.left, top: start.top + size };
    const handle = this.freePlace(start, size, -1) ?? this.freePlace(right, size, 1, true);
    this.places = { outline, key, handle: from(start, handle), corner: from(end, this.freePlace(end, size, 1)) };
    return this.places;
  }

  /**
   * The handle stands left above the table and the corner right below it: where there is text, beside the table; where
   * there is text as well, the handle goes to the right side, or nowhere. Where the margin is narrow, they reach over the
   * edge of the table a little.
   */
  private freePlace({ left, top }: Box, size: number, side: 1 | -1, isBeside = false): Box | null {
    const wanted = side < 0 ? left - size - gap : left + gap;
    const x = Math.max(0, Math.min(wanted, this.parent.clientWidth - size));
    if (Math.abs(x - wanted) > size / 2) return null;
    const outside = side < 0 ? top - size - gap : top + gap;
    const beside = side < 0 ? top : top - size;
    const heights = isBeside ? [beside] : [outside, beside];
    return heights.map((y) => ({ left: x, top: y })).find((place) => !this.isOverText(place, size)) ?? null;
  }

  private isOverText({ left, top }: Box, size: number): boolean {
    const { view } = this;
    const { left: x0, top: y0 } = this.parent.getBoundingClientRect();
    for (const dx of [1, size / 2, size - 1])
      for (const dy of [1, size / 2, size - 1]) {
        const { X, Y, Page } = view.toPage(x0 + left + dx, y0 + top + dy);
        if (view.m_oLogicDocument?.IsInText(X, Y, Page)) return true;
      }
    return false;
  }

  private place(element: HTMLElement, place: Box | null, size: number): void {
    if (!place) return;
    Object.assign(element.style, {
      display: 'flex',
      left: `${Math.round(place.left)}px`,
      top: `${Math.round(place.top)}px`,
      width: `${size}px`,
      height: `${size}px`,
    });
  }
}
