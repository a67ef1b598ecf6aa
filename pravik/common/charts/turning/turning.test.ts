/*
 * Checks how dragging turns a chart with depth, and that asking for its view records no change.
 * The helper builds a chart from markup, lays it out, drags from its middle and answers the two
 * angles, so a case needs only offsets and a result. The last test opens a history point after the
 * chart is built and looks at what that point holds.
 */
import { expect, test } from 'vitest';
import { useHistory } from '../../../../tests/editing.ts';
import { History } from '../../base/globals.ts';
import type { CHistory } from '../../history/CHistory.ts';
import { chartOf } from '../testing/chartFiles.ts';
import { Chart3dAdjustTrack } from './Chart3dAdjustTrack.ts';

const series = '<c:ser><c:idx val="0"/><c:order val="0"/></c:ser>';
const bars = `<c:bar3DChart><c:barDir val="col"/>${series}<c:axId val="1"/></c:bar3DChart>`;
const pie = `<c:pie3DChart>${series}</c:pie3DChart>`;

/** A chart of 100 by 50 mm that is seen from an angle of 20 and a height of 10 degrees. */
function turned(chart: string, hasRightAngles: boolean, dx: number, dy: number): number[] {
  const view = `<c:view3D><c:rotX val="10"/><c:rotY val="20"/><c:rAngAx val="${hasRightAngles ? 1 : 0}"/></c:view3D>`;
  const space = chartOf(`<c:chartSpace><c:chart>${view}<c:plotArea>${chart}</c:plotArea></c:chart></c:chartSpace>`);
  space.setTransformParams(0, 0, 100, 50, 0, false, false);
  space.recalculate();
  const track = new Chart3dAdjustTrack(space, 50, 25);
  track.track(50 + dx, 25 + dy);
  expect(space.chart!.view3D, 'before the release, the chart is as it was').toMatchObject({ rotX: 10, rotY: 20 });
  track.trackEnd();
  const { rotX, rotY } = space.chart!.view3D!;
  return [rotX!, rotY!];
}

// The full width or height stands for half a turn: 50 of 100 mm to the left adds 90 to rotY, 10 of
// 50 mm down adds 36 to rotX. 25 mm to the right gives 20 - 45 = -25, kept as 335. With right
// angles, -70 stops at 0 instead; 60 mm down would give 226 and stops at 90.
test.each<[string, string, boolean, number, number, number[]]>([
  ['to the left and down', bars, false, -50, 10, [46, 110]],
  ['past the whole turn', bars, false, 25, 0, [10, 335]],
  ['no further than from right above', bars, false, 0, 60, [90, 20]],
  ['with axes at right angles, from one side only', bars, true, 50, 0, [10, 0]],
  ['a pie is never seen from below', pie, false, 0, -40, [0, 20]],
])('a chart with depth turns: %s', (_name, chart, hasRightAngles, dx, dy, expected) => {
  expect(turned(chart, hasRightAngles, dx, dy)).toEqual(expected);
});

test('a chart with depth is seen without a change, which would take redo away', () => {
  const space = chartOf(
    `<c:chartSpace><c:chart><c:view3D><c:rotX val="10"/></c:view3D><c:plotArea>${bars}</c:plotArea></c:chart></c:chartSpace>`,
  );
  useHistory();
  const history = History as CHistory;
  history.Create_NewPoint(0);
  // The markup has no rotY, so the 0 is a default that has to be supplied without an item in the
  // history.
  expect(space.chart!.getView3d()).toMatchObject({ rotX: 10, rotY: 0 });
  expect(history.Points[0]!.Items).toEqual([]);
});
