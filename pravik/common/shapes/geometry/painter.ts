import type { CurveDrawer } from './arcs.ts';

/** What a path is traced into: a renderer, a shape painter or a bounds checker. */
export interface PathTracer extends CurveDrawer {
  _l(x: number, y: number): void;
  _c2(x1: number, y1: number, x2: number, y2: number): void;
  _z(): void;
}

/** The shape painter, as a path sees it. */
export interface PathPainter extends PathTracer {
  _s(): void;
  _e(): void;
  drawFillStroke(isFill: boolean, fillMode: string, isStroke: boolean): void;
  readonly bIsCheckBounds?: boolean;
  readonly bIsNoStrokeAttack?: boolean;
}
