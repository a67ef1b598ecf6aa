import type { Worksheet } from '../sheet/Worksheet.ts';
import { mmPerPixel } from './SheetMetrics.ts';
import type { Point } from './viewPlaces.ts';
import type { WorkbookView } from './WorkbookView.ts';

/** How large the cells are seen: as people choose, or as the sheet says. */
export class SheetZoom {
  /** That of the other sheets, while one that is a chart has its own. */
  private beside: number | null = null;
  /** That of the sheets whose file says nothing of it, while one with its own is shown. */
  private usual: number | null = null;

  constructor(private readonly view: WorkbookView) {}

  get percent(): number {
    return Math.round(this.view.zoom * 100);
  }
  setPercent(percent: number): void {
    this.changeBy(percent / 100 / this.view.zoom);
  }
  /** Zooms; what is at a point of the page stays there, or else what is at the corner of the view. */
  changeBy(factor: number, point?: Point): void {
    const { view } = this;
    const { scrollX, scrollY, zoom: before } = view;
    view.zoom = Math.min(5, Math.max(0.1, before * factor));
    view.room.resize();
    const { left, top } = view.grid.getBoundingClientRect();
    const x = point ? view.sideways(point.clientX - left) - view.headerWidth : 0;
    const y = point ? point.clientY - top - view.headerTop : 0;
    const change = view.zoom / before;
    view.scrollX = (scrollX + x) * change - x;
    view.scrollY = (scrollY + y) * change - y;
    view.editor.follow();
    view.requestPaint();
    view.listener.onZoom(this.percent);
  }

  /** Another sheet is about to be shown. */
  leaveSheet(): void {
    if (this.beside) this.setPercent(this.beside);
    this.beside = null;
  }
  /** It is shown now. On a narrow screen it keeps the zoom that people have chosen. */
  takeSheet(sheet: Worksheet): void {
    const isNarrow = this.view.grid.clientWidth < 600;
    if (!isNarrow) this.takeOwn(sheet.getSheetView().zoomScale);
    if (sheet.isChart) this.fitWholeSheet();
  }

  /** Some sheets have a zoom of their own; the others share the one that people choose. */
  private takeOwn(own: number | null): void {
    const { usual } = this;
    this.usual = own ? (usual ?? this.percent) : null;
    const wanted = own || usual;
    if (wanted) this.setPercent(wanted);
  }

  /** Where there is less room than a chart has on its sheet, all of it is seen. */
  private fitWholeSheet(): void {
    const { grid, metrics, zoom } = this.view;
    const [drawing] = metrics!.sheet.Drawings;
    if (!drawing || !grid.clientWidth || !grid.clientHeight) return;
    const { w, h } = drawing.boxIn(metrics!);
    const fitting = Math.min((grid.clientWidth * mmPerPixel) / w, (grid.clientHeight * mmPerPixel) / h);
    if (fitting >= zoom) return;
    this.beside = this.percent;
    this.setPercent(Math.floor(fitting * 100));
  }
}
