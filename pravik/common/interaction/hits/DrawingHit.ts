import type { CDocumentContentBase } from '../../../word/content/CDocumentContentBase.ts';
import type { CT_Hyperlink } from '../../format/CT_Hyperlink.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import type { CMouseEventHandler } from '../../view/pointer/mouse.ts';
import type { DrawingMarks } from '../overlay/DrawingMarks.ts';

/** What of a drawing lies under a point. */
export type HitPlace =
  /** A handle of the frame: `index` counts from the upper left corner clockwise, 8 turns the drawing. */
  | 'handle'
  /** A handle of the outline: `index` is its number, `isPolar` tells in which of the two lists. */
  | 'adjustment'
  /** The frame of what is selected. */
  | 'rim'
  | 'body'
  /** Something in the drawing that works by itself. */
  | 'button'
  | 'text'
  /** In a document for reading, or with the control key held: a click follows the link. */
  | 'link'
  /** Something that lies over the drawings and that `marks` know: `index` is theirs. */
  | 'point'
  | 'site'
  | 'chartPart'
  | 'guide';

/** What lies under a point: the press, the pointer, the context menu and all queries read it. */
export interface DrawingHit {
  /** The innermost drawing: the member, not its group. Null for marks that belong to none. */
  readonly drawing: CGraphicObjectBase | null;
  readonly place: HitPlace;
  readonly index: number;
  /** What the pointer looks like there. */
  readonly cursor: string;
  /** The text under the point. */
  readonly content: CDocumentContentBase | null;
  /** Where the drawing leads. */
  readonly link: CT_Hyperlink | null;
  /** The macro that a click runs. */
  readonly macro?: string;
  readonly isPolar?: boolean;
  /** The handle bends the text, not the outline. */
  readonly isWarp?: boolean;
  /** What takes the press. */
  readonly marks?: DrawingMarks;
}

/** What of the pointer decides how a point is meant. */
export type PointerState = Pick<CMouseEventHandler, 'ShiftKey' | 'CtrlKey' | 'ClickCount'>;

export const plainPointer: PointerState = { ShiftKey: false, CtrlKey: false, ClickCount: 1 };
