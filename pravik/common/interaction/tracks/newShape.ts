/*
 * Draws out a new shape under the pointer. A move becomes a signed way (`dx`, `dy`) from the
 * start, and box, transform and preview follow from it. Boxed shapes keep one preview and resize
 * it, while a line is routed anew at each step and gets a new preview with the outline of its
 * route. `getShape` builds the shape from the same box or route. Until `track` or `takeUsualSize`
 * has run, the way is zero and there is no route.
 */
import { text_fit_No } from '../../base/codes/binary/presentationBinary.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import { fCalculateConnectionInfo, setJoint } from '../../shapes/connectors/connectionParams.ts';
import { type ConnectorRoute, outlineOf, routeConnector } from '../../shapes/connectors/routeConnector.ts';
import {
  createShape,
  giveGround,
  isStraight,
  isTextBoxPreset,
  type Place,
  presetOf,
} from '../../shapes/create/createShape.ts';
import { fGetDefaultShapeExtents } from '../../shapes/create/defaultExtents.ts';
import { CreateGeometry } from '../../shapes/geometry/presets.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import { frameMatrix } from '../../shapes/objects/objectFrame.ts';
import type { JoinedPlace } from '../connectors/SiteFinder.ts';
import type { DrawingSurface } from '../DrawingSurface.ts';
import type { PointerState } from '../hits/DrawingHit.ts';
import type { CAutoshapeTrack } from '../overlay/CAutoshapeTrack.ts';
import { NewDrawingTrack } from './NewDrawingTrack.ts';
import { OverlayObject } from './OverlayObject.ts';

/** With the shift key held, lines turn in steps. */
const lineStep = Math.PI / 12;

/**
 * Turns the way to the nearest multiple of 15 degrees and keeps its length: (10, 2) lies at about
 * 11.3 degrees, goes to 15, and becomes about (9.85, 2.64).
 */
function onStep(dx: number, dy: number): [number, number] {
  const angle = Math.round(Math.atan2(dy, dx) / lineStep) * lineStep;
  const length = Math.hypot(dx, dy);
  // The cosine of a right angle comes out as some 6e-17; left so, an upright line would have a
  // tiny width, and a tiny negative value would even flip it.
  const clean = (value: number): number => (Math.abs(value) < 1e-9 ? 0 : value);
  return [clean(length * Math.cos(angle)), clean(length * Math.sin(angle))];
}

/** A shape that is drawn out from one corner to the other; a line goes from end to end. */
export class NewShapeTrack extends NewDrawingTrack {
  /**
   * Signed: negative when the pointer is left of the start, or above it for `dy`. The box needs
   * the sign to find its corner and the flips.
   */
  private dx = 0;
  private dy = 0;
  /** The drag began at the middle. */
  private isAroundStart = false;
  private readonly isLine: boolean;
  private preview: OverlayObject;
  private end: JoinedPlace | null = null;
  /** Of a line, the way between its ends. */
  private route: ConnectorRoute | null = null;

  constructor(
    readonly preset: string,
    private startX: number,
    private startY: number,
    surface: DrawingSurface,
    /** What a line begins at. */
    private readonly start: JoinedPlace | null = null,
  ) {
    super(surface);
    this.isLine = isStraight(preset);
    // The callback reads the way, the route and `isLine`, so these must be set by now.
    const { brush, pen } = this.lookOf(() => this.getShape());
    const geometry = ExecuteNoHistory(() => CreateGeometry(presetOf(preset).preset), null, []);
    this.preview = new OverlayObject(geometry, 0, 0, brush, pen, this.transform);
  }

  /**
   * Width and height are never negative. From (50, 40) with the way (-20, 10), the box starts at
   * (30, 40) and measures 20 by 10; a line is also flipped horizontally, since it has a direction.
   * Around the start, the same way gives (30, 30) and 40 by 20.
   */
  protected get box(): Place {
    const { startX, startY, dx, dy, isLine, isAroundStart } = this;
    const [width, height] = [Math.abs(dx), Math.abs(dy)];
    if (isAroundStart) return { x: startX - width, y: startY - height, width: 2 * width, height: 2 * height };
    return {
      x: startX + Math.min(0, dx),
      y: startY + Math.min(0, dy),
      width,
      height,
      flipH: isLine && dx < 0,
      flipV: isLine && dy < 0,
    };
  }

  get transform() {
    // A route has its own size, turn and flips, which the box does not know.
    if (this.route) return frameMatrix(this.route.frame);
    const { x, y, width: extX, height: extY, flipH = false, flipV = false } = this.box;
    return frameMatrix({ x, y, extX, extY, rot: 0, flipH, flipV });
  }

  /** Takes the other corner. */
  track(
    { ShiftKey, CtrlKey }: Pick<PointerState, 'ShiftKey' | 'CtrlKey'>,
    x: number,
    y: number,
    end: JoinedPlace | null = null,
  ): void {
    this.end = end;
    this.isAroundStart = CtrlKey && !this.isLine;
    const way = [x - this.startX, y - this.startY] as const;
    // A joined end overrules the shift key: stepping or scaling would move the way off the place
    // that was given.
    if (!ShiftKey || end) this.setWay(...way);
    else this.setWay(...(this.isLine ? onStep(...way) : this.inProportion(...way)));
  }

  /**
   * The larger factor wins, so that the box reaches the pointer on both axes. With usual extents
   * of 40 by 20, the way (-30, 30) gives factors 0.75 and 1.5, hence (-60, 30). A zero counts as
   * positive, or that side would collapse.
   */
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
      // On a page 200 wide, a shape of width 50 started at 180 moves to 150. One wider than the
      // page starts at 0, because the outer maximum has the last word.
      this.startX = Math.max(0, Math.min(this.startX, page.width - width));
      this.startY = Math.max(0, Math.min(this.startY, page.height - height));
    }
    this.setWay(width, height);
  }

  private setWay(dx: number, dy: number): void {
    this.dx = dx;
    this.dy = dy;
    // Comes before the transform is read, as that depends on the route.
    if (this.isLine) this.findRoute();
    this.preview.TransformMatrix = this.transform;
    // `findRoute` has already made a preview of the right size.
    if (this.route) return;
    const { width, height } = this.box;
    this.preview.resize(width, height);
  }

  private findRoute(): void {
    const { startX, startY, start, end, preview } = this;
    const [from, to] = [
      { x: startX, y: startY },
      { x: startX + this.dx, y: startY + this.dy },
    ];
    // A joined end brings its own place; a free one gets a place worked out from where the
    // opposite end lies.
    const route = routeConnector(
      start?.place ?? fCalculateConnectionInfo(to, from.x, from.y),
      end?.place ?? fCalculateConnectionInfo(from, to.x, to.y),
      presetOf(this.preset).preset,
    );
    const { extX, extY } = route.frame;
    const outline = ExecuteNoHistory(() => outlineOf(route), null, []);
    // Must be set before the next line, where `transform` takes the frame from it.
    this.route = route;
    this.preview = new OverlayObject(outline, extX, extY, preview.brush, preview.pen, this.transform);
  }

  draw(painter: CAutoshapeTrack): void {
    this.preview.draw(painter.Graphics);
  }

  getShape(): CShape {
    const shape = createShape(this.preset, this.box, this.surface.hasWordShapes);
    if (this.surface.hasTextsBelow && isTextBoxPreset(this.preset)) giveGround(shape);
    const { route, start, end } = this;
    if (shape.bWordShape && isTextBoxPreset(this.preset)) {
      shape.setTextFit(text_fit_No);
      shape.setDrawnSize({ extX: this.box.width, extY: this.box.height });
    }
    // Boxed shapes end here, and so does a line that has not been given a way yet.
    if (!route) return shape;
    const { x, y, extX, extY, rot, flipH, flipV } = route.frame;
    shape.setTransformParams(x, y, extX, extY, rot, flipH, flipV);
    shape.spPr!.setGeometry(outlineOf(route));
    if (start) setJoint(shape, 'stCnx', start.joint);
    if (end) setJoint(shape, 'endCnx', end.joint);
    return shape;
  }
}
