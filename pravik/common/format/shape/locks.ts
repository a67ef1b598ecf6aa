// What the user may not do with a drawing. Each lock takes two neighbouring bits of the drawing's lock word: the lower
// one, its mask, says that the lock is given, the one above holds its value.

const names = [
  'noGrp',
  'noUngrp',
  'noSelect',
  'noRot',
  'noChangeAspect',
  'noMove',
  'noResize',
  'noEditPoints',
  'noAdjustHandles',
  'noChangeArrowheads',
  'noChangeShapeType',
  'noDrilldown',
  'noTextEdit',
  'noCrop',
  'txBox',
] as const;
export type LockName = (typeof names)[number];

export const LOCKS_MASKS = Object.fromEntries(names.map((name, index) => [name, 1 << (index * 2)])) as Readonly<
  Record<LockName, number>
>;

/** The lock word with one lock given. */
export function fUpdateLocksValue(locks: number, mask: number, value: boolean): number {
  return value ? locks | mask | (mask << 1) : (locks | mask) & ~(mask << 1);
}
