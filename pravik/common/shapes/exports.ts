// What shapes add to the namespace KweFormat.

export { ClampColor, ClampColor2, CShapeColor } from './geometry/CShapeColor.ts';
export { cToRad } from './geometry/formulas.ts';
export { Geometry } from './geometry/Geometry.ts';
export { DIST_HIT_IN_LINE } from './geometry/hit.ts';
export { Path } from './geometry/Path.ts';
export { Path2 } from './geometry/Path2.ts';
export { CreateGeometry, CreatePrstTxWarpGeometry, getNumByTxPrst, getPrstByNumber } from './geometry/presets.ts';
export { CShapeDrawer } from './painter/CShapeDrawer.ts';
