import { global_keyboardEvent } from '../pointer/keyboard.ts';
import { c_oKweDocumentUnits, type DocumentUnits } from './rulerCodes.ts';

const inch = 25.4;

/** The ticks of a scale. */
interface Scale {
  /** From tick to tick, in millimetres. */
  readonly step: number;
  /** Every so many ticks there is a number instead. */
  readonly group: number;
  /** What the first number says. */
  readonly first: number;
  /** The tick of a group that is long; 0 for none. */
  readonly long: number;
  /** Short ticks that stand no further apart, in pixels, are left out. */
  readonly nearest: number;
  /** From one place to the next that a dragged mark snaps to, in millimetres. */
  readonly snap: number;
}

export const scales: Readonly<Record<DocumentUnits, Scale>> = {
  [c_oKweDocumentUnits.Millimeter]: { step: 2.5, group: 4, first: 1, long: 2, nearest: 7, snap: 2.5 },
  [c_oKweDocumentUnits.Inch]: { step: inch / 8, group: 8, first: 1, long: 4, nearest: 8, snap: inch / 16 },
  [c_oKweDocumentUnits.Point]: { step: inch / 12, group: 6, first: 36, long: 0, nearest: 5, snap: inch / 12 },
};

/** Brings a dragged mark onto the grid of the units, which begins at the margin. With Alt it stays where it is. */
export function RulerCorrectPosition(ruler: { readonly Units: DocumentUnits }, value: number, margin = 0): number {
  if (global_keyboardEvent.AltKey) return value;
  const { snap } = scales[ruler.Units];
  const half = value >= margin ? snap / 2 : -snap / 2;
  return margin + Math.trunc((value - margin + half) / snap) * snap;
}

/** What stands at a tick: a number, a long or a short line, or nothing. */
export type Tick = number | 'long' | 'short';

/** The ticks of a scale from its origin on; a negative step leads backwards. */
export function* ticksOf(units: DocumentUnits, origin: number, step: number, count: number): Generator<[number, Tick]> {
  const { group, first, long, nearest } = scales[units];
  for (let index = 1; index <= count; index++) {
    const place = Math.trunc(origin + index * step);
    const inGroup = index % group;
    if (inGroup === 0) yield [place, (index / group) * first];
    else if (inGroup === long) yield [place, 'long'];
    else if (Math.abs(step) > nearest) yield [place, 'short'];
  }
}
