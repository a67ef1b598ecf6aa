import { methodsOf } from '../../../common/base/methods.ts';
import { c_oKweUrlType, getUrlType } from '../../../common/base/urlTypes.ts';
import type { CMouseMoveData } from '../../../common/view/pointer/CMouseMoveData.ts';
import type { CDocumentOutline } from '../../document/CDocumentOutline.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';

/** Finding one's way through the document. */
export const navigationApi = methodsOf<kwe_docs_api>()({
  /** What is written there: the label of a list item is not. */
  kwe_GetSelectedText(): string {
    return this.logicDocument?.GetSelectedText(false, { Numbering: false }) ?? '';
  },

  /** Keeps the headings up to date for as long as they are shown: "kwe_onDocumentOutlineUpdate" (outline). */
  kwe_ShowDocumentOutline(): CDocumentOutline | null {
    this.logicDocument?.DocumentOutline.SetUse(true);
    return this.logicDocument?.DocumentOutline ?? null;
  },
  kwe_HideDocumentOutline(): void {
    this.logicDocument?.DocumentOutline.SetUse(false);
  },
  sync_OnDocumentOutlineUpdate(outline: object): void {
    this.sendEvent('kwe_onDocumentOutlineUpdate', outline);
  },
  /** Null while the cursor is not in the document's own text. */
  sync_OnDocumentOutlineCurrentPosition(index: number | null): void {
    this.sendEvent('kwe_onDocumentOutlineCurrentPosition', index);
  },

  // What lies under the pointer: it is told once, when that changes

  sync_MouseMoveStartCallback(): void {
    this.sendEvent('kwe_onMouseMoveStart');
  },
  sync_MouseMoveCallback(data: CMouseMoveData): void {
    this.sendEvent('kwe_onMouseMove', data);
  },
  sync_MouseMoveEndCallback(): void {
    this.sendEvent('kwe_onMouseMoveEnd');
  },

  /** The person may not edit any more: what happens from now on stays here. */
  kwe_coAuthoringDisconnect(): void {
    this.kwe_stopSaving();
    this.isViewMode = true;
    this.sendEvent('kwe_onCoAuthoringDisconnect');
  },

  /** The document is edited, reviewed (changes are suggestions), or only read. Others find it as it was. */
  kwe_setDocumentMode(mode: 'edit' | 'review' | 'view'): void {
    // A line that is being drawn stays: it comes while there is still something to change.
    if (mode === 'view') this.kwe_setDrawingTool(null);
    this.isViewMode = mode === 'view';
    if (mode !== 'view') this.kwe_SetLocalTrackRevisions(mode === 'review');
    this.updateSpelling();
  },

  /** A `c_oKweUrlType` number. */
  kwe_getUrlType(url: string): number {
    return url ? getUrlType(url) : c_oKweUrlType.Invalid;
  },
});
