import { controlsOf, keepPlace, SheetControl } from '../controls/SheetControl.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { DrawingBase } from './DrawingBase.ts';
import { setDrawings } from './sheetDrawings.ts';

// A sheet keeps its drawings and its controls apart. A control says how many of both lie beneath it.

const known = new WeakMap<readonly SheetControl[], readonly DrawingBase[]>();

/** The drawings and the controls of a sheet, the lowest first: the same list for as long as these are the same. */
export function layersOf(ws: Worksheet): readonly DrawingBase[] {
  const [drawings, controls] = [ws.Drawings, controlsOf(ws)];
  if (!controls.length) return drawings;
  const before = known.get(controls);
  if (before) return before;
  const placeOf = ({ values }: SheetControl): number => values.place ?? Number.POSITIVE_INFINITY;
  // Those that lie above all have no difference, and stay in their order.
  const waiting = controls.toSorted((one, other) => placeOf(one) - placeOf(other) || 0);
  const layers: DrawingBase[] = [];
  let next = 0;
  let count = 0;
  for (const drawing of drawings) {
    for (; next < waiting.length && placeOf(waiting[next]!) <= count; count++) layers.push(waiting[next++]!);
    layers.push(drawing);
    count++;
  }
  layers.push(...waiting.slice(next));
  known.set(controls, layers);
  return layers;
}

/**
 * Puts drawings onto a sheet in place of those that it has, and its controls among them, as a part of the step that is under
 * way. `onKept` hears of each control that is another one from then on.
 */
export function setLayers(
  ws: Worksheet,
  layers: readonly DrawingBase[],
  onKept: (control: SheetControl, next: SheetControl) => void,
): void {
  setDrawings(
    ws,
    layers.filter((one) => !(one instanceof SheetControl)),
  );
  const now = layersOf(ws);
  if (layers.every((one, at) => one === now[at])) return;
  for (const [place, one] of layers.entries())
    if (one instanceof SheetControl && one.values.place !== place) onKept(one, keepPlace(one, place));
}
