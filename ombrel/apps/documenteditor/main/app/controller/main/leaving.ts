/*
 * Keeps the page's title and the host informed of unsaved changes, and holds saving back while the
 * person decides about leaving. The methods run with Main as `this` and share its `_state` and
 * `api`. updateWindowTitle compares the engine's answer with the one remembered. The two ways of
 * leaving, a request to close and the unloading of the page, stop saving first and let it go on
 * once the answer is known.
 */
import { methodsOf } from '#pravik/common/base/methods.ts';
import { warning } from '../../../../../common/main/lib/component/messageBoxes.ts';
import { Gateway } from '../../../../../common/main/lib/core/Gateway.ts';
import { localStorage } from '../../../../../common/main/lib/core/localStorage.ts';
import { setup } from '../../setup.ts';
import type { Main } from '../Main.ts';
import { mainTexts as t } from './texts.ts';

/**
 * Handed to setTimeout, so in milliseconds; the two below are only stored in `_state.unloadTimer`.
 */
const resumeMs = 500;
const pausedTime = 1000;
const leftTime = 10_000;

/** What becomes of changes when the document, or the page, is closed. */
export const mainLeaving = methodsOf<Main>()({
  /** The page's title, and the word to the host about changes. */
  updateWindowTitle(force = false): void {
    const isModified = this.api?.isDocumentModified() ?? false;
    const { _state: state } = this;
    // Without `force` an unchanged state ends here. With it the title is built again, but the host
    // still hears only of a real change.
    if (isModified === state.isDocModified && !force) return;
    const application = this.getApplication();
    const caption = application.getController('Viewport')?.header.getDocumentCaption();
    const editorTitle = setup.titleText?.() ?? t.defaultTitleText;
    const title = caption ? `${caption} - ${editorTitle}` : editorTitle;
    if (isModified) clearTimeout(state.timerCaption);
    const shown = isModified ? `* ${title}` : title;
    if (document.title !== shown) document.title = shown;
    if (this._isDocReady && isModified !== state.isDocModified) Gateway.setDocumentModified(isModified);
    if (isModified && (!state.fastCoauth || state.usersCount < 2))
      application.getController('Statusbar')?.setStatusCaption('', true);
    state.isDocModified = isModified;
  },

  onRequestClose(): void {
    const { api } = this;
    if (!api?.isDocumentModified()) {
      Gateway.requestClose();
      return;
    }
    api.kwe_stopSaving();
    warning({
      closable: false,
      width: 500,
      title: t.notcriticalErrorTitle,
      msg: t.leavePageTextOnClose,
      buttons: ['ok', 'cancel'],
      primary: 'ok',
      callback: (result) => {
        const isLeaving = result === 'ok';
        // Undoing has to come before saving goes on, or the changes that were given up could still
        // be saved.
        if (isLeaving) api.kwe_undoAllChanges();
        api.kwe_continueSaving();
        if (isLeaving) Gateway.requestClose();
      },
    });
  },

  /** What it answers, the browser asks before the page goes. Who stays has the changes saved after all. */
  onBeforeUnload(): string | undefined {
    localStorage.save();
    if (!this.api?.isDocumentModified()) {
      this._state.unloadTimer = leftTime;
      return undefined;
    }
    this.api.kwe_stopSaving();
    this._state.unloadTimer = pausedTime;
    // The browser's question holds timers up, so this runs only for a person who stays.
    this.continueSavingTimer = setTimeout(() => {
      this.api?.kwe_continueSaving();
      this._state.unloadTimer = 0;
    }, resumeMs);
    return t.leavePageText;
  },
});
