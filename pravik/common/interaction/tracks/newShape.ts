import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import { createShape, isStraight, type Place, presetOf } from '../../shapes/create/createShape.ts';
import { fGetDefaultShapeExtents } from '../../shapes/create/defaultExtents.ts';
import { CreateGeometry } from '../../shapes/geometry/presets.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import { frameMatrix } from '../../shapes/objects/objectFrame.ts';
import type { DrawingSurface } from '../DrawingSurface.ts';
import type { PointerState } from '../hits/DrawingHit.ts';
import type { CAutoshapeTrack } from '../overlay/CAutoshapeTrack.ts';
import { NewDrawingTrack } from './NewDrawingTrack.ts';
import { OverlayObject } from './OverlayObject.ts';

/** With the shift key held, lines turn in steps. */
const lineStep = Math.PI / 12;

function onStep(dx: number, dy: number): [number, number] {
  const angle = Math.round(Math.atan2(dy, dx) / lineStep) * lineStep;
  const length = Math.hypot(dx, dy);
  const clean = (value: number): number => (Math.abs(value) < 1e-9 ? 0 : value);
  return [clean(length * Math.cos(angle)), clean(length * Math.sin(angle))];
}

/** A shape that is drawn out from one corner to the other; a line goes from end to end. */
export class NewShapeTrack extends NewDrawingTrack {
  private dx = 0;
  private dy = 0;
  private readonly isLine: boolean;
  private readonly preview: OverlayObject;

  constructor(
    readonly preset: string,
    private startX: number,
    private startY: number,
    surface: DrawingSurface,
  ) {
    super(surface);
    this.isLine = isStraight(preset);
    const { brush, pen } = this.lookOf(() => this.getShape());
    const geometry = ExecuteNoHistory(() => CreateGeometry(presetOf(preset).preset), null, []);
    this.preview = new OverlayObject(geometry, 0, 0, brush, pen, this.transform);
  }

  protected get box(): Place {
    const { startX, startY, dx, dy, isLine } = this;
    return {
      x: startX + Math.min(0, dx),
      y: startY + Math.min(0, dy),
      width: Math.abs(dx),
      height: Math.abs(dy),
      flipH: isLine && dx < 0,
      flipV: isLine && dy < 0,
    };
  }

  get transform() {
    const { x, y, width: extX, height: extY, flipH = false, flipV = false } = this.box;
    return frameMatrix({ x, y, extX, extY, rot: 0, flipH, flipV });
  }

  /** Takes the other corner. */
  track({ ShiftKey }: Pick<PointerState, 'ShiftKey'>, x: number, y: number): void {
    const way = [x - this.startX, y - this.startY] as const;
    if (!ShiftKey) this.setWay(...way);
    else this.setWay(...(this.isLine ? onStep(...way) : this.inProportion(...way)));
  }

  private inProportion(dx: number, dy: number): [number, number] {
    const { x: width, y: height } = fGetDefaultShapeExtents(this.preset);
    const factor = Math.max(Math.abs(dx) / width, Math.abs(dy) / height);
    return [Math.sign(dx || 1) * factor * width, Math.sign(dy || 1) * factor * height];
  }

  /** Nobody has said how large it should be: it gets the usual size, and stays on the page. */
  takeUsualSize(): void {
    const { x: width, y: height } = fGetDefaultShapeExtents(this.preset);
    const page = this.surface.getSize?.();
    if (page) {
      this.startX = Math.max(0, Math.min(this.startX, page.width - width));
      this.startY = Math.max(0, Math.min(this.startY, page.height - height));
    }
    this.setWay(width, height);
  }

  private setWay(dx: number, dy: number): void {
    this.dx = dx;
    this.dy = dy;
    this.preview.TransformMatrix = this.transform;
    this.preview.resize(Math.abs(dx), Math.abs(dy));
  }

  draw(painter: CAutoshapeTrack): void {
    this.preview.draw(painter.Graphics);
  }

  getShape(): CShape {
    return createShape(this.preset, this.box, this.surface.hasWordShapes);
  }
}
