/*
 * Wraps fills and outlines for scripts, and gives other factories the argument kinds that accept
 * them. A stroke is built from a fill, so `createStroke` takes an `ApiFill` and puts a duplicate
 * of its model into the line.
 */
import { c_oKweFill } from '../base/codes/drawing.ts';
import type { CUniFill } from '../format/fills/CUniFill.ts';
import { CreateNoFillUniFill } from '../format/fills/createFill.ts';
import { CLn } from '../format/lines/CLn.ts';
import { wrapped } from './arguments.ts';
import { addWrapperMethods, methodFor, Wrapper } from './wrapper.ts';

/** What fills a drawing. */
export class ApiFill extends Wrapper {
  constructor(readonly UniFill: CUniFill) {
    super();
  }
}

/** What a drawing is outlined with. */
export class ApiStroke extends Wrapper {
  constructor(readonly Ln: CLn) {
    super();
  }
}

const kinds: Readonly<Record<number, string>> = {
  [c_oKweFill.FILL_TYPE_SOLID]: 'solid',
  [c_oKweFill.FILL_TYPE_GRAD]: 'gradient',
  [c_oKweFill.FILL_TYPE_PATT]: 'pattern',
  [c_oKweFill.FILL_TYPE_BLIP]: 'blip',
  [c_oKweFill.FILL_TYPE_NOFILL]: 'nofill',
};

const fill = methodFor<ApiFill>();
// With no fill inside, -1 is looked up, which no kind has, so the answer is null, as for any type
// outside `kinds`.
addWrapperMethods('ApiFill', ApiFill, 'fill', {
  GetType: fill([], ({ UniFill }) => kinds[UniFill.fill?.type ?? -1] ?? null),
});
addWrapperMethods('ApiStroke', ApiStroke, 'stroke', {});

export const createNoFill = (): ApiFill => new ApiFill(CreateNoFillUniFill());

/** A line of a width in EMU. */
export function createStroke(width: number, given: ApiFill): ApiStroke {
  // Negative widths become 0 and fractions are rounded: 12700.4 gives 12700. The duplicate lets
  // one fill serve several strokes without their lines holding the same object.
  const line = new CLn();
  line.setW(Math.max(0, Math.round(width)));
  line.setFill(given.UniFill.createDuplicate());
  return new ApiStroke(line);
}

export const fillOr = (usual: ApiFill | null = null) => wrapped([ApiFill], usual);
export const strokeOr = (usual: ApiStroke | null = null) => wrapped([ApiStroke], usual);
