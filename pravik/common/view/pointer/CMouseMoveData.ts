import { c_oKweMouseMoveDataTypes } from '../../base/codes/editorNotices.ts';
import type { PlaceholderButton } from '../../base/codes/placeholderButtons.ts';

/** What the interface is told of something under the pointer. Points are those of the window. */
export class CMouseMoveData {
  X_abs = 0;
  Y_abs = 0;
  /** One of `c_oKweMouseMoveDataTypes`. */
  Type: number = c_oKweMouseMoveDataTypes.Common;
  /** Of a link: where it leads to, and the hint that its author wrote. */
  Hyperlink: { readonly address: string; readonly tip: string } | null = null;
  /** Of a note, or what the author of a form says of it. */
  Text = '';
  /** Of commented text, with the answers. */
  Comments: readonly { readonly user: string; readonly text: string }[] = [];
  /** Of a button over a place that waits for its content: what it inserts. */
  PlaceholderType: PlaceholderButton | null = null;
  /** Of a part that somebody else holds. */
  UserId = '';
  HaveChanges = false;
  LockedObjectType = 0;
}
