import { methodsOf } from '../../common/base/methods.ts';
import type { kwe_docs_api } from './kwe_docs_api.ts';

/** Tools for the text, and the ways to look at it. */
export const toolsApi = methodsOf<kwe_docs_api>()({
  /** Lets the text flow in the width of the window, or brings its pages back: "kwe_onReadingView" (is on). */
  kwe_SetReadingView(isOn: boolean): void {
    const { reading } = this.WordControl;
    if (reading.isOn === isOn) return;
    if (isOn) this.logicDocument?.EndHdrFtrEditing(true);
    reading.turn(isOn);
    this.sendEvent('kwe_onReadingView', isOn);
    this.updateSpelling();
  },
  kwe_IsReadingView(): boolean {
    return this.WordControl.reading.isOn;
  },
});
