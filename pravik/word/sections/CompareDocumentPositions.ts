/** A step on the way from the topmost content down to an object. */
export interface DocumentPositionStep {
  readonly Class: object;
  readonly Position: number;
  /** What stood there is gone. */
  readonly Deleted?: boolean;
}
export type DocumentPosition = readonly DocumentPositionStep[];

/**
 * Tells which of two places comes first: below 0 for the first one, above 0 for the second. A place and one inside it
 * count as the same. So do places of different contents, which have no order.
 */
export function CompareDocumentPositions(first: DocumentPosition, second: DocumentPosition): number {
  const depth = Math.min(first.length, second.length);
  for (let i = 0; i < depth; i++) {
    const [one, other] = [first[i]!, second[i]!];
    if (one.Class !== other.Class) return 0;
    if (one.Position !== other.Position) return one.Position - other.Position;
  }
  return 0;
}

export const isSamePlace = (one: DocumentPosition, other: DocumentPosition): boolean =>
  one.length === other.length &&
  one.every(({ Class, Position }, index) => Class === other[index]!.Class && Position === other[index]!.Position);
