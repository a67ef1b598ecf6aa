import { texts } from '../../util/Locale.ts';
import type { ShapeGroup } from '../../util/shapeData.ts';

const t = texts('Common.define.shapesLines', {
  groupName: 'Lines',
  line: 'Line',
  lineWithArrow: 'Arrow',
  lineWithTwoArrows: 'Double arrow',
  bentConnector3: 'Bent line',
  bentConnector3WithArrow: 'Bent arrow',
  curvedConnector3: 'Curved line',
  curvedConnector3WithArrow: 'Curved arrow',
  spline: 'Curve from point to point',
  polyline2: 'Line from point to point',
  polyline1: 'Scribble',
});

/** Pictures of lines, 18 pixels wide and high: most have no outline before somebody draws them. */
export const lineOutlines: Readonly<Record<string, string | undefined>> = {
  line: 'M1 17L17 1',
  lineWithArrow: 'M1 17L17 1M10 1h7v7',
  lineWithTwoArrows: 'M1 17L17 1M10 1h7v7M1 10v7h7',
  bentConnector3: 'M1 2h8v14h8',
  bentConnector3WithArrow: 'M1 2h8v12h8M14 11l3 3-3 3',
  curvedConnector3: 'M1 2c8 0 8 0 8 7s0 7 8 7',
  curvedConnector3WithArrow: 'M1 2c8 0 8 0 8 6s0 6 8 6M14 11l3 3-3 3',
  spline: 'M1 14C4 2 8 2 9 9s5 8 8-4',
  polyline2: 'M1 16L5 3l6 9 6-10',
  polyline1: 'M1 12c1-8 5-10 6-5s-4 7-1 8 4-9 7-9-1 7 1 8 3-1 3-3',
};

/** Lines that people draw: a gallery that changes shapes has none of them. */
export const getLineGroup = (): ShapeGroup => ({
  name: t.groupName,
  shapes: Object.keys(lineOutlines).map((preset) => ({ preset, name: t[preset as keyof typeof t] })),
});
