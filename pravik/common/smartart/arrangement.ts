import { hasLightText, withDarkText } from '../format/shape/defaultStyles.ts';
import type { CGraphicObjectBase } from '../shapes/objects/CGraphicObjectBase.ts';
import type { CShape } from '../shapes/objects/CShape.ts';
import type { DiagramTexts } from './DiagramTexts.ts';
import { SmartArtAlgorithm } from './layout/SmartArtAlgorithm.ts';
import type { DiagramParts } from './parts.ts';

// Which shape lies above which follows from the layout, until people bring one forward: the data have no place for that,
// so it is seen from the shapes as they lie.

type Members = readonly CGraphicObjectBase[];
const idsOf = (members: Members): string[] => members.flatMap((member) => (member as CShape).modelId ?? []);

/** The points of the shapes as their layout puts them above each other. */
function usualOrder({ dataModel, layoutDef }: DiagramParts, width: number, height: number): string[] {
  if (!dataModel || !layoutDef) return [];
  const driver = new SmartArtAlgorithm(dataModel, layoutDef);
  driver.startFromBegin(width, height);
  return driver.getShadowShapes().flatMap(({ node }) => node.point?.getModelId() ?? []);
}

/** Puts those whose points are named into the order of these; the others keep their places. */
export function inOrderOf(members: CGraphicObjectBase[], ids: readonly string[]): CGraphicObjectBase[] {
  const places = new Map(ids.map((id, place) => [id, place]));
  const placeOf = (member: CGraphicObjectBase): number | undefined => places.get((member as CShape).modelId ?? '');
  const named = members.filter((member) => placeOf(member) !== undefined);
  named.sort((one, other) => placeOf(one)! - placeOf(other)!);
  return members.map((member) => (placeOf(member) === undefined ? member : named.shift()!));
}

/** Lets new shapes lie as people have arranged the old ones; gives them as they are where nobody has. */
export function keepArrangement(
  members: CGraphicObjectBase[],
  old: Members,
  parts: DiagramParts,
  size: { readonly width: number; readonly height: number },
): CGraphicObjectBase[] {
  const kept = new Set(idsOf(members));
  const now = idsOf(old).filter((id) => kept.has(id));
  if (now.length < 2) return members;
  const there = new Set(now);
  const usual = usualOrder(parts, size.width, size.height).filter((id) => there.has(id));
  const isUsual = usual.length === now.length && usual.every((id, place) => id === now[place]);
  return isUsual || !usual.length ? members : inOrderOf(members, now);
}

/**
 * Lets new shapes be called as the old ones are, and lead where those do: in another layout, as those of the same items.
 * Letters that became dark when their shape lost its fill stay so. Shapes that come back have the colours that they had.
 */
export function keepNames(
  members: Members,
  texts: DiagramTexts,
  former: { readonly members: Members; readonly texts: DiagramTexts | null },
  comeBack: ReadonlySet<CGraphicObjectBase>,
): void {
  const known = new Map(former.members.map((member) => [(member as CShape).modelId, member]));
  const bySubject = new Map(
    former.members.flatMap((member) =>
      (former.texts?.subjectsOf(member as CShape) ?? []).map((subject) => [subject, member] as const),
    ),
  );
  for (const member of members as readonly CShape[]) {
    const [subject] = texts.subjectsOf(member).filter((one) => bySubject.has(one));
    const old = (member.modelId && known.get(member.modelId)) || (subject !== undefined && bySubject.get(subject));
    if (!old) continue;
    const names = old.getCNvProps();
    if (names) member.getCNvProps()?.setFromOther(names);
    if (comeBack.has(member)) continue;
    const isDark = !hasLightText((old as CShape).style);
    if (isDark && texts.hasLostFill(member) && hasLightText(member.style)) member.setStyle(withDarkText(member.style));
  }
}
