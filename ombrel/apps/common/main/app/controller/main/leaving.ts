import { methodsOf } from '#pravik/common/base/methods.ts';
import { isLeavingRefused, requestClose } from '../../../lib/controller/saving.ts';
import { Gateway } from '../../../lib/core/Gateway.ts';
import { localStorage } from '../../../lib/core/localStorage.ts';
import { setup } from '../../setup.ts';
import type { Main } from '../Main.ts';
import { mainTexts as t } from './texts.ts';

const pausedTime = 1000;
const leftTime = 10_000;

/** What becomes of changes when the document, or the page, is closed. */
export const mainLeaving = methodsOf<Main>()({
  /** The page's title, and the word to the host about changes. */
  updateWindowTitle(force = false): void {
    const isModified = this.api?.isDocumentModified() ?? false;
    const { _state: state } = this;
    if (isModified === state.isDocModified && !force) return;
    const application = this.getApplication();
    const header = application.getController('Viewport')?.header;
    const caption = header?.getDocumentCaption();
    const editorTitle = setup.titleText();
    const title = caption ? `${caption} - ${editorTitle}` : editorTitle;
    if (isModified) clearTimeout(state.timerCaption);
    const shown = isModified ? `* ${title}` : title;
    if (document.title !== shown) document.title = shown;
    if (this._isDocReady && isModified !== state.isDocModified) Gateway.setDocumentModified(isModified);
    if (isModified && (!state.fastCoauth || state.usersCount < 2))
      application.getController('Statusbar')?.setStatusCaption('', true);
    if (isModified !== state.isDocModified) header?.setDocumentChanged(isModified);
    state.isDocModified = isModified;
  },

  /** Asks about work that nobody has, and tells the host whether the document may go. */
  onRequestClose(): void {
    requestClose(this.api);
  },

  /** What it answers, the browser asks before the page goes. Who stays has the changes saved after all. */
  onBeforeUnload(): string | undefined {
    localStorage.save();
    const isRefused = isLeavingRefused(this.api, () => {
      this._state.unloadTimer = 0;
    });
    this._state.unloadTimer = isRefused ? pausedTime : leftTime;
    return isRefused ? t.leavePageText : undefined;
  },
});
