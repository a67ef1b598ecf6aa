/*
 * Shows a scale beside the page and lets its lines be dragged. CurrentObjectType decides what
 * stands on the scale: page margins, the bounds of a header or footer, or table rows. A press goes
 * through CheckMouseType, which names the line that is held; each later move lands in drag, which
 * changes only the ruler's own values or the rows of the table markup. The document hears of it in
 * drop, as one action, when the pointer is let go. Painting has two steps: the base class paints a
 * background sized by CheckCanvas, and BlitToMain copies it to where the page is seen.
 */
import {
  historydescription_Document_SetDocumentMargin_Ver,
  historydescription_Document_SetHdrFtrBounds,
  historydescription_Document_SetTableMarkup_Ver,
} from '../../base/codes/historyDescriptions.ts';
import {
  changestype_Document_SectPr,
  changestype_HdrFtr,
  changestype_Table_Properties,
} from '../../base/codes/lockChecks.ts';
import { g_dKoef_mm_to_pix } from '../../base/units.ts';
import type { PointerInput } from '../pointer/events.ts';
import { check_MouseUpEvent } from '../pointer/mouse.ts';
import { leastRoom, Ruler, type RulerPoint, type Span } from './Ruler.ts';
import {
  RULER_OBJECT_TYPE_FOOTER,
  RULER_OBJECT_TYPE_HEADER,
  RULER_OBJECT_TYPE_PARAGRAPH,
  RULER_OBJECT_TYPE_TABLE,
} from './rulerCodes.ts';
import { RulerCorrectPosition } from './rulerScale.ts';

/** What is dragged. */
const MarginTop = 1;
/**
 * Codes start at 1, since a DragType of 0 means that nothing is held.
 */
const MarginBottom = 2;
const HeaderTop = 3;
const HeaderBottom = 4;
const TableLine = 5;

/** Where the scale begins and ends, in millimetres from the left edge. */
const [bandLeft, bandRight] = [0.8, 4.2];
/**
 * Millimetres across the canvas. Zoom doesn't enter into it, so only the length of the scale grows
 * with the page.
 */
const width = 5;
/** How near a line must be, and how far its reach goes outside of a table. */
const [reach, outerReach] = [1, 3];

/** The scale beside the page: its margins, the bounds of a header or footer, or the rows of a table. */
export class CVerRuler extends Ruler {
  m_dMarginTop = 20;
  m_dMarginBottom = 277;
  header_top = 0;
  header_bottom = 0;
  /**
   * BlitTop is the place of the last copy, in canvas pixels. BlitAttack asks for a new copy though
   * the place is the same, as after a repaint of the background.
   */
  readonly RepaintChecker = { BlitAttack: false, BlitTop: 0 };

  protected readonly isVertical = true;
  get length(): number {
    return this.m_oPage.height_mm;
  }
  protected get bandStart(): number {
    return Math.round(bandLeft * g_dKoef_mm_to_pix * this.ratio);
  }
  /**
   * Zero stands where the first area begins: at the top margin, the top of the header or footer,
   * or the top of the first row.
   */
  protected get origin(): number {
    return this.areas()[0]?.from ?? 0;
  }

  /**
   * These are the markup's own rows, not copies, so what dragRow changes here is what the table is
   * given at the end.
   */
  private get rows(): readonly { Y: number; H: number }[] {
    return this.CurrentObjectType === RULER_OBJECT_TYPE_TABLE ? (this.m_oTableMarkup?.Rows ?? []) : [];
  }

  /**
   * A table without markup or rows falls through to the page margins.
   */
  protected areas(): readonly Span[] {
    const { CurrentObjectType: type, rows } = this;
    if (rows.length) return rows.map(({ Y, H }) => ({ from: Y, to: Y + H }));
    return type === RULER_OBJECT_TYPE_HEADER || type === RULER_OBJECT_TYPE_FOOTER
      ? [{ from: this.header_top, to: this.header_bottom }]
      : [{ from: this.m_dMarginTop, to: this.m_dMarginBottom }];
  }

  /**
   * There is one line more than there are rows: rows at 20 and 30 with heights 10 and 15 give 20,
   * 30 and 45.
   */
  protected lines(): readonly number[] {
    const { rows } = this;
    const last = rows.at(-1);
    return last ? [...rows.map(({ Y }) => Y), last.Y + last.H] : [];
  }

  CheckCanvas(): number {
    // The zoom has to be set before the scale is read, as the scale is made from it: a zoom value
    // of 150 gives 1.5.
    this.m_dZoom = this.m_oWordControl.m_nZoomValue / 100;
    const { ratio } = this;
    const height = this.scale * this.length;
    const more = ratio > 1 ? Math.round(ratio) : 0;
    this.fitCanvas(width * g_dKoef_mm_to_pix * ratio, Math.round(10 * ratio) + height + more);
    return height;
  }

  /** Shows the ruler for a page that begins at a place of the view. */
  BlitToMain(_left: number, top: number, element: HTMLCanvasElement): void {
    const { RepaintChecker: last, m_oCanvas: canvas } = this;
    const place = Math.round(top * this.ratio);
    // Copying is skipped while the page stands still and the background is unchanged.
    if (!last.BlitAttack && place === last.BlitTop) return;
    last.BlitTop = place;
    last.BlitAttack = false;
    const context = element.getContext('2d')!;
    context.clearRect(0, 0, element.width, element.height);
    if (!canvas) return;
    const height = canvas.height - Math.round(10 * this.ratio);
    const size = [canvas.width, height] as const;
    // The copy starts below the blank edge of the background, so that the page's top lands on its
    // place: with a ratio of 1 and a top of 40, source row 5 goes to row 40.
    context.drawImage(canvas, 0, Math.round(5 * this.ratio), ...size, 0, place, ...size);
  }

  /** What can be dragged at a point. */
  CheckMouseType(x: number, y: number): number {
    // Takes millimetres, x across the ruler and y down the page; 0 means that nothing can be
    // dragged.
    if (!this.IsCanMoveMargins || x < bandLeft || x > bandRight) return 0;
    const isNear = (place: number): boolean => Math.abs(y - place) < reach;
    switch (this.CurrentObjectType) {
      case RULER_OBJECT_TYPE_PARAGRAPH:
        return isNear(this.m_dMarginTop) ? MarginTop : isNear(this.m_dMarginBottom) ? MarginBottom : 0;
      case RULER_OBJECT_TYPE_HEADER:
        return isNear(this.header_top) ? HeaderTop : isNear(this.header_bottom) ? HeaderBottom : 0;
      case RULER_OBJECT_TYPE_FOOTER:
        return isNear(this.header_top) ? HeaderTop : 0;
      default: {
        const { rows } = this;
        // A line is caught from just above the end of the row before it, so a gap between rows
        // belongs to the lower row. With rows from 20 to 30 and 32 to 45, the lines answer between
        // 17 and 21, 29 and 33, and 44 and 48.
        const index = this.lines().findIndex((line, row) => {
          const before = rows[row - 1];
          const from = before ? before.Y + before.H - reach : line - outerReach;
          return y > from && y < line + (row === rows.length ? outerReach : reach);
        });
        if (index < 0) return 0;
        // Set by mere hovering too. A drag keeps its line because the cursor isn't looked up while
        // the ruler is busy.
        this.DragTablePos = index;
        return TableLine;
      }
    }
  }

  /**
   * A table line counts only if the table gives limits for it; asking also stores them for drag.
   */
  protected findHandle(along: number, across: number): number {
    const type = this.CheckMouseType(across, along);
    return type !== TableLine || this.grabTableLine(this.DragTablePos) ? type : 0;
  }
  protected grab(along: number, across: number): number {
    return this.findHandle(along, across);
  }

  protected drag({ along }: RulerPoint): void {
    const { DragType: type, length } = this;
    const margin = type === MarginTop || type === MarginBottom ? 0 : this.origin;
    const position = RulerCorrectPosition(this, along, margin);
    // The limits keep 10 mm between the margins: with margins at 20 and 277 on a page of 297, the
    // top one can go from 0 to 267, the bottom one from 30 to 297.
    const limits: Readonly<Record<number, Span>> = {
      [MarginTop]: { from: 0, to: this.m_dMarginBottom - leastRoom },
      [MarginBottom]: { from: this.m_dMarginTop + leastRoom, to: length },
      [HeaderTop]: { from: 0, to: this.header_bottom },
      [HeaderBottom]: { from: this.header_top, to: length - leastRoom },
      [TableLine]: this.limits,
    };
    const place = this.within(limits[type]!, position);
    if (type === MarginTop) this.m_dMarginTop = place;
    else if (type === MarginBottom) this.m_dMarginBottom = place;
    else if (type === HeaderTop) this.header_top = place;
    else if (type === HeaderBottom) this.header_bottom = place;
    else this.dragRow(place);
    this.showLine(place);
  }

  /** The rows below go along. */
  private dragRow(place: number): void {
    const { rows, DragTablePos: index } = this;
    const shift = place - this.lines()[index]!;
    if (index > 0) rows[index - 1]!.H += shift;
    for (const row of rows.slice(index)) row.Y += shift;
  }

  OnMouseUp(_left: number, _top: number, event: PointerInput): void {
    check_MouseUpEvent(event);
    this.OnMouseUpExternal();
  }

  protected drop(): void {
    // A pointer that stayed within two pixels of the press was a click, which must not leave a
    // step to undo.
    if (this.SimpleChanges.IsSimple) return;
    const { DragType: type } = this;
    if (type === MarginTop || type === MarginBottom) this.SetMarginProperties();
    else if (type === TableLine) this.SetTableProperties();
    else this.SetHeaderProperties();
  }

  SetMarginProperties(): void {
    // Both margins are sent, though only one was dragged.
    const { m_dMarginTop: Top, m_dMarginBottom: Bottom } = this;
    this.change(changestype_Document_SectPr, historydescription_Document_SetDocumentMargin_Ver, (document) =>
      document.SetDocumentMargin({ Top, Bottom }, true),
    );
  }

  /** A header that is moved leaves the text below it its margin, though a high one pushes that down. */
  SetHeaderProperties(): void {
    const { DragType: type, header_top: top, header_bottom: bottom } = this;
    // The bound that was not dragged goes as null: dragging the top sends the top and null.
    this.change(changestype_HdrFtr, historydescription_Document_SetHdrFtrBounds, (document) =>
      document.Document_SetHdrFtrBounds(type === HeaderBottom ? null : top, type === HeaderTop ? null : bottom),
    );
  }

  SetTableProperties(): void {
    this.change(changestype_Table_Properties, historydescription_Document_SetTableMarkup_Ver, (document) =>
      this.applyTableMarkup(document),
    );
  }
}
