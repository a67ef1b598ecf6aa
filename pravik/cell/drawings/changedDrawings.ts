import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';

/** Parts of drawings know what they are parts of, each in a way of its own. */
interface Part {
  readonly parent?: object | null;
  readonly Parent?: object | null;
  readonly Paragraph?: object | null;
  GetParagraph?(): object | null;
  GetParent?(): object | null;
}

/** No drawing goes deeper. */
const mostSteps = 200;

/** The drawing outside of groups that something belongs to. */
function drawingAround(thing: object): CGraphicObjectBase | null {
  let part: object | null | undefined = thing;
  for (let step = 0; part && step < mostSteps; step++) {
    if (part instanceof CGraphicObjectBase) return part.group?.getMainGroup() ?? part;
    const { parent, Parent, Paragraph } = part as Part;
    part = parent ?? Parent ?? Paragraph ?? (part as Part).GetParent?.() ?? (part as Part).GetParagraph?.();
  }
  return null;
}

/** The drawings that some changes are about. */
export function drawingsOfChanges(changes: readonly CChangesBase[]): Set<CGraphicObjectBase> {
  const found = new Set<CGraphicObjectBase>();
  const seen = new Set<object>();
  for (const { Class: changed } of changes) {
    if (seen.has(changed)) continue;
    seen.add(changed);
    const drawing = drawingAround(changed);
    if (drawing) found.add(drawing);
  }
  return found;
}
