import type { CChangesBase } from '../changes/CChangesBase.ts';
import type { Place } from './CContentChanges.ts';

/** Everything behind one place goes to another one. */
export interface Cut {
  from: Place;
  to: Place;
  /** Where the text was cut off without what is to come back there; the place itself, where that is nothing. */
  end?: number;
}

/** A pair of such records stands around the changes that carry something from one container into another. */
export interface CutChange extends CChangesBase<object> {
  /** What the pair carries; null on the second one. */
  getCut(): Cut | null;
  setCut(cut: Cut): void;
}

export const asCut = (change: CChangesBase): CutChange | null =>
  'getCut' in change ? (change as unknown as CutChange) : null;

interface Held extends Partial<Record<'Parent' | 'parent' | 'Row' | 'Table' | 'Paragraph', Held | null>> {
  readonly Content?: unknown;
}

/** The object that holds another one. */
export const holderOf = ({ Parent, parent, Row, Table, Paragraph }: Held): Held | null =>
  Parent ?? parent ?? Row ?? Table ?? Paragraph ?? null;

/** What stands in a text, a table, a slide or a group; null for what has no list. */
function listOf(container: object): object[] | null {
  const { Content, cSld, spTree } = container as Record<'Content' | 'spTree', unknown> & {
    cSld?: { spTree: object[] };
  };
  const list = Content ?? cSld?.spTree ?? spTree;
  return Array.isArray(list) ? list : null;
}
export const contentOf = (container: object): object[] => listOf(container) ?? [];
export const isEmpty = (container: object): boolean => listOf(container)?.length === 0;
