import { CClipboardBase } from './CClipboardBase.ts';

/** The clipboard of the editor in this page. */
export const g_clipboardBase = new CClipboardBase();
