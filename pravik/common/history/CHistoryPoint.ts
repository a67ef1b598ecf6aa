import type { CChangesBase, ChangedObject } from './changes/CChangesBase.ts';

/** One recorded change. */
export interface CHistoryItem {
  /** The changed object; absent for a change that stays on this side. */
  Class: ChangedObject | null;
  Data: CChangesBase | null;
  /** Where the change stands in the log. */
  Binary: { Pos: number; Len: number };
  /** Whether the change needs layout. */
  NeedRecalc: boolean;
  /** The item of the spreadsheet's history that holds this one. */
  Item?: object;
}

/** From which item of a point on the lock check of a form that is filled is left out (−1) or made again (+1). */
export type FormLockMark = readonly [itemIndex: number, step: -1 | 1];

/** What an undo point knows beyond its changes. */
export interface PointAdditional {
  FormFillingLockCheck?: FormLockMark[];
  /** The form that the point filled. */
  FormFilling?: object;
  /** The point made room in the document up to where the user clicked. */
  ExtendDocumentToPos?: boolean;
}

/** What one undo takes back. */
export interface CHistoryPoint {
  /** The selection when the point opened. */
  State: unknown;
  Items: CHistoryItem[];
  /** When it opened, in milliseconds since 1970. */
  Time: number;
  Additional: PointAdditional;
  /** A step of a drag, which the next point replaces. */
  Temporary: boolean;
  /** The kind of command, a `historydescription_` number. */
  Description: number;
  /** Its changes were taken back, and not made again. */
  IsUndone?: boolean;
  /** The point that has taken over its changes. */
  JoinedTo?: CHistoryPoint;
}
