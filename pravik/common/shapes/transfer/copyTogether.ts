import type { CGraphicObjectBase } from '../objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../objects/CGroupShape.ts';

type Pair = readonly [source: CGraphicObjectBase, copy: CGraphicObjectBase];

function pairsOf(sources: readonly CGraphicObjectBase[], copies: readonly CGraphicObjectBase[]): Pair[] {
  return sources.flatMap((source, index): Pair[] => {
    const copy = copies[index];
    if (!copy) return [];
    const isGroup = source instanceof CGroupShape && copy instanceof CGroupShape;
    return [[source, copy], ...(isGroup ? pairsOf(source.spTree, copy.spTree) : [])];
  });
}

/** Copies drawings that belong together: connectors between them join the copies, and let go of what stayed behind. */
export function copyTogether(
  drawings: readonly CGraphicObjectBase[],
  copyOf: (drawing: CGraphicObjectBase) => CGraphicObjectBase,
): CGraphicObjectBase[] {
  const copies = drawings.map(copyOf);
  const pairs = pairsOf(drawings, copies);
  for (const [source, copy] of pairs) {
    const number = source.getFormatId();
    if (number !== null) copy.getCNvProps()?.setId(number);
    const properties = copy.getUniNvProps();
    const joints = source.getUniNvProps()?.nvUniSpPr?.copy();
    if (!properties || !joints) continue;
    for (const end of ['stCnx', 'endCnx'] as const) {
      const id = joints[`${end}Id`];
      const joined = id ? pairs.find(([{ Id }]) => Id === id) : undefined;
      joints[`${end}Id`] = joined?.[1].Id;
      joints[`${end}IdFormat`] = joined?.[0].getFormatId() ?? undefined;
      if (!joined) joints[`${end}Idx`] = undefined;
    }
    properties.setUniSpPr(joints);
  }
  return copies;
}

/** Lets drawings do in shows what others do, each with what it holds. */
export function animateLike(drawings: readonly CGraphicObjectBase[], sources: readonly CGraphicObjectBase[]): void {
  const timing = sources[0]?.parent?.getTimingOf?.(sources);
  for (const [source, drawing] of pairsOf(sources, drawings)) {
    const number = source.getFormatId();
    drawing.animation = source.animation ?? (timing && number ? { timing, number } : null);
  }
}

/** The same for drawings that leave the others: what they do in shows comes along. */
export function copyElsewhere(...args: Parameters<typeof copyTogether>): CGraphicObjectBase[] {
  const [drawings] = args;
  const copies = copyTogether(...args);
  animateLike(copies, drawings);
  return copies;
}
