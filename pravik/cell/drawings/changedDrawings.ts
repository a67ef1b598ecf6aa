import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CDocumentContentBase } from '../../word/content/CDocumentContentBase.ts';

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

/** Something with all that it is a part of, up to a drawing. */
function* partsAround(thing: object): Generator<object> {
  let part: object | null | undefined = thing;
  for (let step = 0; part && step < mostSteps; step++) {
    yield part;
    if (part instanceof CGraphicObjectBase) return;
    const { parent, Parent, Paragraph } = part as Part;
    part = parent ?? Parent ?? Paragraph ?? (part as Part).GetParent?.() ?? (part as Part).GetParagraph?.();
  }
}

/** The drawing that something belongs to, and whether it stands in the text there. */
export function drawingWith(thing: object): { drawing: CGraphicObjectBase; isInText: boolean } | null {
  let isInText = false;
  for (const part of partsAround(thing))
    if (part instanceof CGraphicObjectBase) return { drawing: part, isInText };
    else isInText ||= part instanceof CDocumentContentBase;
  return null;
}

/** The drawings that some changes are about. */
export function drawingsOfChanges(changes: readonly CChangesBase[]): Set<CGraphicObjectBase> {
  const found = new Set<CGraphicObjectBase>();
  const seen = new Set<object>();
  for (const { Class: changed } of changes) {
    if (seen.has(changed)) continue;
    seen.add(changed);
    const drawing = drawingWith(changed)?.drawing;
    if (drawing) found.add(drawing.group?.getMainGroup() ?? drawing);
  }
  return found;
}
