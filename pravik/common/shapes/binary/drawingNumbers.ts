import { g_oTableId } from '../../base/globals.ts';
import { isRealNumber } from '../../format/base/comparison.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import { connectorEnds, isJoined } from '../connectors/connectionParams.ts';
import { CConnectionShape } from '../objects/CConnectionShape.ts';
import type { CGraphicObjectBase } from '../objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../objects/CGroupShape.ts';
import type { CShape } from '../objects/CShape.ts';
import { CKeptFrame } from './CKeptFrame.ts';

// Connectors and animations know the drawings around them by their numbers in the file.

/** All drawings that have numbers: what a frame shows that nobody edits has its own. */
export function* numbered(drawings: readonly CGraphicObjectBase[]): Generator<CGraphicObjectBase> {
  for (const drawing of drawings) {
    yield drawing;
    if (drawing instanceof CGroupShape && !(drawing instanceof CKeptFrame)) yield* numbered(drawing.spTree);
  }
}

export function numbersOf(drawings: readonly CGraphicObjectBase[]): Set<number> {
  const numbers = new Set<number>();
  for (const drawing of numbered(drawings)) {
    const number = drawing.getFormatId();
    if (number) numbers.add(number);
  }
  return numbers;
}

/** Some programs number at random, up to the last number that there is. From here on there may be none behind another. */
const random = 2 ** 30;

/** The number after which new ones are free. */
export function lastOf(numbers: Iterable<number>): number {
  let last = 0;
  for (const number of numbers) if (number > last && number < random) last = number;
  return last;
}

/**
 * Gives a drawing that comes to others numbers of its own, as a change that everybody gets: who saves a file would else
 * number it as nobody else does.
 */
export function numberAdded(
  added: CGraphicObjectBase,
  others: readonly CGraphicObjectBase[],
  next: () => number,
): void {
  const taken = numbersOf(others);
  const own = numbersOf([added]);
  const free = (): number => {
    for (;;) {
      const number = next();
      if (!own.has(number)) return number;
    }
  };
  for (const drawing of numbered([added])) {
    const number = drawing.getFormatId();
    if (!number || taken.has(number)) drawing.getCNvProps()?.setId(free());
    else taken.add(number);
  }
}

/** Copies get new numbers wherever they are added, though nothing there has theirs. */
export function forgetNumbers(copies: readonly CGraphicObjectBase[]): void {
  for (const drawing of numbered(copies)) drawing.getCNvProps()?.setId(0);
}

/** Gives each drawing without a number of its own a new one, and gives the last number that there is then. */
export function numberDrawings(drawings: readonly CGraphicObjectBase[], lastBefore: number): number {
  let last = Math.max(lastBefore, lastOf(numbersOf(drawings)));
  const taken = new Set<number>();
  for (const drawing of numbered(drawings)) {
    const number = drawing.getFormatId();
    const names = drawing.getCNvProps();
    if (number && !taken.has(number)) taken.add(number);
    else if (names) ExecuteNoHistory(() => names.setId(++last), null, []);
  }
  return last;
}

/** Each text that runs through several boxes has a number of its own. Everybody who has the document gives it the same. */
function numberLinked(drawings: readonly CGraphicObjectBase[]): void {
  const texts = new Set(
    Array.from(numbered(drawings)).flatMap((one) => ('linked' in one && (one as CShape).linked) || []),
  );
  let last = Math.max(0, ...Array.from(texts, ({ givenId }) => givenId ?? 0));
  const taken = new Set<number>();
  for (const text of texts) {
    const { givenId } = text;
    text.id = givenId === null || taken.has(givenId) ? ++last : givenId;
    taken.add(text.id);
  }
}

/** Files know what a connector joins by its number: where some join others, each drawing has one of its own. */
export function numberJoined(drawings: readonly CGraphicObjectBase[]): void {
  numberLinked(drawings);
  for (const drawing of numbered(drawings)) {
    if (!isJoined(drawing)) continue;
    numberDrawings(drawings, 0);
    return;
  }
}

/** What stands in a group is on the sheet of that. */
const sheetOf = (drawing: CGraphicObjectBase): CGraphicObjectBase['worksheet'] =>
  (drawing.group?.getMainGroup() ?? drawing).worksheet;

/** Connectors that were read by themselves find what they join among the drawings that are there now. */
export function joinConnectors(drawings: readonly CGraphicObjectBase[]): void {
  const all = [...numbered(drawings)];
  const ids = new Set(all.map(({ Id }) => Id));
  const open = all.filter((drawing): drawing is CConnectionShape => {
    const joints = drawing instanceof CConnectionShape ? drawing.nvSpPr?.nvUniSpPr : null;
    if (!joints) return false;
    for (const end of connectorEnds) {
      const id = joints[`${end}Id`] ?? '';
      const joined = g_oTableId.Get_ById(id) as CGraphicObjectBase | null;
      // Copies know what they join. Until they get numbers of their own, they have those of what they were made from.
      if (ids.has(id)) joints[`${end}IdFormat`] = undefined;
      // What others have changed on a sheet was read anew, and has the same number.
      else if (joined && sheetOf(joined) && sheetOf(joined) === sheetOf(drawing)) {
        const number = joined.getFormatId();
        if (number && all.some((one) => one.getFormatId() === number)) joints[`${end}IdFormat`] = number;
      }
    }
    return isRealNumber(joints.stCnxIdFormat) || isRealNumber(joints.endCnxIdFormat);
  });
  if (!open.length) return;
  const byNumber = new Map<number, CGraphicObjectBase>();
  for (const drawing of all) {
    const number = drawing.getFormatId();
    if (number && !byNumber.has(number)) byNumber.set(number, drawing);
  }
  ExecuteNoHistory(
    () => {
      for (const connector of open) connector.assignConnection(byNumber);
    },
    null,
    [],
  );
}
