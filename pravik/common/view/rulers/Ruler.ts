import type { CDocument } from '../../../word/document/CDocument.ts';
import type { LogicDocument } from '../../../word/document/documentServices.ts';
import type { CEditorPage } from '../../../word/view/CEditorPage.ts';
import { KweBrowser } from '../../base/browser.ts';
import { History } from '../../base/globals.ts';
import { GlobalSkin } from '../../base/skin.ts';
import { g_dKoef_mm_to_pix } from '../../base/units.ts';
import { surfacesAge } from '../../fonts/surfaces.ts';
import type { CTableMarkup } from '../../graphics/CTableMarkup.ts';
import { c_oKweDocumentUnits, type DocumentUnits, RULER_OBJECT_TYPE_PARAGRAPH } from './rulerCodes.ts';
import { scales, ticksOf } from './rulerScale.ts';

/** What a ruler asks of the editor's page. */
export type RulerOwner = Pick<
  CEditorPage,
  'm_nZoomValue' | 'm_nTabsType' | 'm_oLogicDocument' | 'm_oDrawingDocument' | 'OnUpdateOverlay'
>;

/** The pointer has to go so many pixels before anything is dragged. */
const dragDistance = 2;
/** How high the scale is, in millimetres. */
export const bandSize = 3.4;
/** No text becomes narrower, no page lower, by dragging. */
export const leastRoom = 10;

/** Whether a press has become a drag. */
class SimpleChanges {
  IsSimple = true;
  private start: readonly [number, number] | null = null;

  begin(x: number, y: number): void {
    this.start = [x, y];
  }
  follow(x: number, y: number): void {
    if (this.start && Math.hypot(x - this.start[0], y - this.start[1]) >= dragDistance) this.IsSimple = false;
  }
  Clear(): void {
    this.IsSimple = true;
    this.start = null;
  }
}

/** A part of the page along the ruler, in millimetres. */
export interface Span {
  readonly from: number;
  readonly to: number;
}

/** A point on a ruler: millimetres along the page and across the ruler, and where it is in the window. */
export interface RulerPoint {
  readonly along: number;
  readonly across: number;
  readonly X: number;
  readonly Y: number;
}

/**
 * A scale along one side of the page, with what stands there. Its background is painted only when what it shows changes,
 * and copied to where the page is seen.
 */
export abstract class Ruler {
  readonly m_oPage = { width_mm: 210, height_mm: 297 };
  m_dZoom = 1;
  m_oCanvas: HTMLCanvasElement | null = null;
  Units: DocumentUnits = c_oKweDocumentUnits.Millimeter;
  CurrentObjectType: number = RULER_OBJECT_TYPE_PARAGRAPH;
  IsCanMoveMargins = true;
  m_oTableMarkup: CTableMarkup | null = null;
  DragType = 0;
  DragTablePos = -1;
  /** How far the dragged line can go. */
  protected limits: Span = { from: 0, to: 0 };
  readonly SimpleChanges = new SimpleChanges();
  /** What the background was painted from. */
  private painted = '';
  /** The last command has changed something. */
  hasChanged = false;

  constructor(readonly m_oWordControl: RulerOwner) {}

  /** The size of the page along the ruler. */
  abstract get length(): number;
  protected abstract readonly isVertical: boolean;
  /** Where the scale begins, in canvas pixels from the edge. */
  protected abstract readonly bandStart: number;
  /** Where text stands. */
  protected abstract areas(): readonly Span[];
  /** Lines between cells or columns. */
  protected abstract lines(): readonly number[];
  /** Where the scale counts from. */
  protected abstract get origin(): number;

  abstract CheckCanvas(): number;
  abstract CheckMouseType(x: number, y: number): number;
  /** Follows a drag. */
  protected abstract drag(point: RulerPoint): void;
  /** Writes what was dragged into the document. */
  protected abstract drop(): void;

  protected get ratio(): number {
    return KweBrowser.retinaPixelRatio;
  }
  /** Canvas pixels for a millimetre of the page. */
  protected get scale(): number {
    return g_dKoef_mm_to_pix * this.m_dZoom * this.ratio;
  }

  /** Takes a canvas of another size where the present one doesn't fit. */
  protected fitCanvas(width: number, height: number): void {
    const { m_oCanvas: canvas } = this;
    const size = [Math.trunc(width), Math.trunc(height)] as const;
    if (canvas && canvas.width === size[0] && canvas.height === size[1]) return;
    this.m_oCanvas = document.createElement('canvas');
    [this.m_oCanvas.width, this.m_oCanvas.height] = size;
    this.painted = '';
  }

  /** Paints the background where it has changed; answers whether it did. */
  CreateBackground(): boolean {
    this.CheckCanvas();
    const { origin, Units } = this;
    const { RulerLight, RulerDark, RulerMark, RulerOutline } = GlobalSkin;
    const key = [
      this.areas(),
      this.lines(),
      this.length,
      origin,
      Units,
      RulerLight,
      RulerDark,
      RulerMark,
      RulerOutline,
      surfacesAge,
    ];
    const wanted = JSON.stringify(key);
    if (wanted === this.painted) return false;
    this.painted = wanted;
    this.paint(this.m_oCanvas!.getContext('2d')!);
    return true;
  }

  private paint(context: CanvasRenderingContext2D): void {
    const { ratio, scale, length, bandStart: start } = this;
    const edge = 5 * Math.round(ratio);
    const band = Math.round(bandSize * g_dKoef_mm_to_pix * ratio);
    const dot = Math.round(ratio);
    const place = (millimetres: number): number => edge + Math.trunc(millimetres * scale);
    const box = (from: number, to: number): [number, number, number, number] =>
      this.isVertical ? [start, from, band, to - from] : [from, start, to - from, band];
    context.clearRect(0, 0, context.canvas.width, context.canvas.height);
    context.fillStyle = GlobalSkin.RulerDark;
    context.fillRect(...box(place(0), place(length)));
    context.fillStyle = GlobalSkin.RulerLight;
    for (const { from, to } of this.areas()) context.fillRect(...box(place(from), place(to)));
    context.strokeStyle = GlobalSkin.RulerOutline;
    context.lineWidth = dot;
    const [x, y, width, height] = box(place(0), place(length));
    context.strokeRect(x + dot / 2, y + dot / 2, width - dot, height - dot);

    context.fillStyle = GlobalSkin.RulerMark;
    context.font = `${Math.round(9 * ratio)}px Arial, sans-serif`;
    const { step } = scales[this.Units];
    const zero = place(this.origin);
    const counts = [
      [step * scale, (length - this.origin) / step],
      [-step * scale, this.origin / step],
    ] as const;
    for (const [way, count] of counts)
      for (const [at, tick] of ticksOf(this.Units, zero, way, Math.ceil(count) - 1)) {
        if (typeof tick === 'number') this.writeNumber(context, tick, at, start + band);
        else {
          const size = Math.round((tick === 'long' ? 5 : 3) * ratio);
          const from = Math.round(start + (band - size) / 2);
          context.fillRect(...(this.isVertical ? ([from, at, size, dot] as const) : ([at, from, dot, size] as const)));
        }
      }
    for (const line of this.lines()) this.paintLine(context, place(line), start, band);
  }

  /** Numbers on the vertical ruler are read from below. */
  private writeNumber(context: CanvasRenderingContext2D, value: number, at: number, end: number): void {
    const text = String(value);
    const half = context.measureText(text).width / 2;
    const baseline = end - Math.round(3 * this.ratio);
    if (!this.isVertical) {
      context.fillText(text, at - half, baseline);
      return;
    }
    context.save();
    context.translate(baseline, at + half);
    context.rotate(-Math.PI / 2);
    context.fillText(text, 0, 0);
    context.restore();
  }

  protected paintLine(context: CanvasRenderingContext2D, at: number, start: number, band: number): void {
    const size = Math.round(3 * this.ratio);
    const from = Math.round(at - size / 2);
    context.fillStyle = GlobalSkin.RulerOutline;
    context.fillRect(
      ...(this.isVertical ? ([start, from, band, size] as const) : ([from, start, size, band] as const)),
    );
  }

  // The pointer

  get isBusy(): boolean {
    return this.DragType !== 0;
  }

  /** Whether a press takes hold of something. */
  OnMouseDown({ along, across, X, Y }: RulerPoint): boolean {
    if (!this.m_oWordControl.m_oLogicDocument?.canEnterText()) return false;
    this.DragType = this.grab(along, across);
    if (!this.isBusy) return false;
    this.SimpleChanges.begin(X, Y);
    this.m_oWordControl.m_oDrawingDocument.LockCursorType(this.cursor);
    return true;
  }
  /** What a press at a point takes hold of. */
  protected abstract grab(along: number, across: number): number;

  private get cursor(): string {
    return this.isVertical ? 'ns-resize' : 'ew-resize';
  }
  cursorAt({ along, across }: RulerPoint): string {
    const canDrag = this.m_oWordControl.m_oLogicDocument?.canEnterText() === true;
    return canDrag && this.findHandle(along, across) ? this.cursor : 'default';
  }
  /** What is there to be dragged at a point. */
  protected abstract findHandle(along: number, across: number): number;

  OnMouseMove(point: RulerPoint): void {
    if (!this.isBusy) return;
    this.SimpleChanges.follow(point.X, point.Y);
    if (!this.SimpleChanges.IsSimple) this.drag(point);
  }

  /** The pointer was let go of, wherever it is. */
  OnMouseUpExternal(): void {
    const { m_oDrawingDocument: view } = this.m_oWordControl;
    view.showRulerLine(null);
    this.m_oWordControl.OnUpdateOverlay();
    try {
      this.drop();
    } finally {
      this.DragTablePos = -1;
      this.DragType = 0;
      view.UnlockCursorType();
      this.SimpleChanges.Clear();
      this.m_oWordControl.m_oLogicDocument?.UpdateRulers();
    }
  }

  /** Shows on the page where something will be. */
  protected showLine(position: number): void {
    this.m_oWordControl.m_oDrawingDocument.showRulerLine({ isColumn: !this.isVertical, position });
  }

  protected within({ from, to }: Span, value: number): number {
    return Math.max(from, Math.min(to, value));
  }

  /** A co-author holds what would change. */
  protected isLocked(lock: number): boolean {
    const document: LogicDocument | null = this.m_oWordControl.m_oLogicDocument;
    return document?.Document_Is_SelectionLocked?.(lock) ?? false;
  }

  /** One step to undo. */
  protected change(lock: number, description: number, change: (document: CDocument) => void): void {
    const { m_oLogicDocument: document } = this.m_oWordControl;
    this.hasChanged = false;
    if (!document || this.isLocked(lock)) return;
    document.runAction(description, () => {
      change(document);
      document.Recalculate();
      document.UpdateUndoRedo();
      this.hasChanged = !History.Is_LastPointEmpty();
    });
    document.layTakenBack();
  }

  // Tables

  /** Takes hold of a line of the table, if that can be moved. */
  protected grabTableLine(index: number): boolean {
    const limits = this.m_oTableMarkup?.Table?.getRulerLimits(this.m_oTableMarkup, !this.isVertical, index);
    if (!limits) return false;
    this.limits = limits;
    this.DragTablePos = index;
    return true;
  }

  /** The table takes the markup as it was dragged. */
  protected applyTableMarkup(document: CDocument): void {
    const { m_oTableMarkup: markup } = this;
    if (!markup) return;
    markup.CorrectTo();
    markup.Table?.Update_TableMarkupFromRuler(markup, !this.isVertical, this.DragTablePos);
    this.m_oTableMarkup?.CorrectFrom();
    document.UpdateRulers();
  }
}
