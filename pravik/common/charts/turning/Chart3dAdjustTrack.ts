/*
 * Follows a drag that turns a chart with depth and shows the turned chart before anything is
 * changed for good. Each move computes new angles from the view and the pointer position at the
 * start, then lays the chart out with them and keeps that layout as a preview for drawing. The
 * model gets its own view and layout back after each move. Only the end of the drag writes the new
 * view through the model's setter.
 */
import { historyitem_type_PieChart } from '../../base/codes/objectTypes.ts';
import { CBoundsController } from '../../graphics/CBoundsController.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import type { CAutoshapeTrack } from '../../interaction/overlay/CAutoshapeTrack.ts';
import type { DrawingTrack } from '../../interaction/tracks/DrawingTrack.ts';
import { toFrame } from '../../shapes/objects/objectBounds.ts';
import { getAbsoluteRectBoundsObject } from '../../shapes/objects/rectBounds.ts';
import type { CChartsDrawer } from '../drawing/CChartsDrawer.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import type { CView3d } from '../model/formats.ts';

const veil = [255, 255, 255, 240] as const;
const [quarter, full] = [90, 360];
const within = (value: number, min: number, max: number): number => Math.min(max, Math.max(min, value));

/** Turns a chart with depth: a drag by half of its size is a quarter of a turn. */
export class Chart3dAdjustTrack implements DrawingTrack {
  bIsTracked = false;
  /** From where the chart will be seen. */
  readonly view3D: CView3d;
  private readonly before: CView3d;
  private readonly start: readonly [x: number, y: number];
  /** The chart as it will look. */
  private preview: CChartsDrawer | null = null;

  constructor(
    readonly originalObject: CChartSpace,
    x: number,
    y: number,
  ) {
    // The chart must have a view already; the angles at the start are read from it on each move.
    this.before = originalObject.chart!.getView3d()!;
    // The working copy is made outside history, so that a drag leaves no steps behind before it
    // ends.
    this.view3D = ExecuteNoHistory(() => this.before.createDuplicate(), null, []);
    this.start = this.inChart(x, y);
  }

  /**
   * Pointer positions are taken into the chart's own frame, so that dragging along its width turns
   * it the same way when the chart itself is rotated on the page.
   */
  private inChart(x: number, y: number): readonly [x: number, y: number] {
    const { invertTransform } = this.originalObject;
    return invertTransform ? toFrame(invertTransform, x, y) : [x, y];
  }

  track(x: number, y: number): void {
    const { originalObject: space, before, start, view3D } = this;
    const [px, py] = this.inChart(x, y);
    // Counted from the start and not from the last move, so rounding doesn't add up. In a chart
    // 120 wide, 30 to the right is 45 degrees less: from 20 to -25.
    let rotY = (before.rotY ?? 0) - (quarter * (px - start[0])) / (space.extX / 2);
    // Axes at right angles are seen from one side only.
    if (before.rAngAx !== false) rotY = within(rotY, 0, quarter);
    const rotX = (before.rotX ?? 0) + (quarter * (py - start[1])) / (space.extY / 2);
    const isPie = space.chart!.plotArea?.charts[0]?.getObjectType() === historyitem_type_PieChart;
    // The remainder of a negative number is negative, hence the added full turn: -25 becomes 335.
    // The last remainder turns a value rounded up to 360 into 0.
    view3D.rotY = Math.round(((rotY % full) + full) % full) % full;
    // A pie can't be tipped to be seen from below; other charts go from -90 to 90.
    view3D.rotX = Math.round(within(rotX, isPie ? 0 : -quarter, quarter));
    this.bIsTracked = true;
    this.showView();
  }

  /** Lays the chart out as it is seen from there, and leaves it as it was. */
  private showView(): void {
    const { originalObject: space, view3D } = this;
    const { chart, chartObj } = space;
    const own = chart!.view3D;
    chart!.view3D = view3D;
    // Without this mark the layout might be taken as still valid, since the view is swapped
    // directly in its field and not through the setter.
    space.recalcInfo.recalculateChart = true;
    space.recalculate();
    this.preview = space.chartObj;
    // View and layout go back together; otherwise the model would show angles that no step of
    // history has recorded.
    chart!.view3D = own;
    space.chartObj = chartObj;
  }

  draw(painter: CAutoshapeTrack): void {
    const { originalObject: space } = this;
    if (!this.preview || painter.PageIndex !== space.selectStartPage) return;
    const { Graphics: graphics } = painter;
    const { globalAlpha } = graphics;
    graphics.SaveGrState();
    graphics.SetIntegerGrid(false);
    // The preview is drawn fully opaque, and the alpha found before is set again afterwards.
    graphics.put_GlobalAlpha(true, 1);
    if (!space.brush?.isVisible()) {
      // Through a chart without a ground, the one on the page would be seen.
      graphics.transform3(space.transform);
      graphics.b_color1(...veil);
      graphics._s();
      space.traceFrame(graphics);
      graphics.df();
      graphics._e();
    }
    this.preview.draw(graphics);
    graphics.put_GlobalAlpha(true, globalAlpha);
    graphics.RestoreGrState();
  }

  getBounds(): CBoundsController {
    const { originalObject: space } = this;
    const { minX, minY, maxX, maxY } = getAbsoluteRectBoundsObject(space);
    const scale = space.getScaleCoefficient();
    const bounds = new CBoundsController();
    bounds.CheckRect(minX, minY, maxX - minX, maxY - minY);
    const [posX, posY, extX, extY] = [space.x, space.y, space.extX, space.extY].map((value) => value / scale);
    return Object.assign(bounds, { posX, posY, extX, extY });
  }

  trackEnd(): void {
    const { originalObject: space, view3D, before, bIsTracked } = this;
    // A press without a move, or a drag that returns to the angles it began with, writes nothing.
    // The model gets a copy, so it doesn't share the view that this track goes on holding.
    if (bIsTracked && (view3D.rotX !== before.rotX || view3D.rotY !== before.rotY))
      space.chart!.setView3D(view3D.createDuplicate());
  }
}
