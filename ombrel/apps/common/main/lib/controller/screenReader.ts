import type { EditorApiBase } from '#pravik/common/api/EditorApiBase.ts';
import { localStorage } from '../core/localStorage.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { texts } from '../util/Locale.ts';

const t = texts('Common.Controllers.ScreenReader', {
  textDocument: 'Text of the document',
  textTurnOn: 'To hear the text, turn on the screen reader in the settings of the file menu.',
});

/** Who needs a screen reader needs it in texts, sheets and slides alike. */
const settingName = 'ui-screen-reader';

/** Each editor had a setting of its own before. */
const formerName = (): string => `${localStorage.getPrefix()}settings-screen-reader`;

/** Whether the person has the editors tell a screen reader what happens. */
export const isScreenReaderUsed = (): boolean => localStorage.getBool(settingName, localStorage.getBool(formerName()));

export function setScreenReaderUsed(isUsed: boolean): void {
  localStorage.setBool(settingName, isUsed);
  NotificationCenter.trigger('screenreader:turn', isUsed);
}

/** The engine follows the setting. */
export function followScreenReader(api: Pick<EditorApiBase, 'kwe_setScreenReader'>): void {
  api.kwe_setScreenReader(isScreenReaderUsed());
  // An editor that waits for its document hears of it from another one.
  window.addEventListener('storage', ({ key }) => {
    if (key === settingName) NotificationCenter.trigger('screenreader:turn', isScreenReaderUsed());
  });
  NotificationCenter.on('screenreader:turn', (isUsed: boolean) => api.kwe_setScreenReader(isUsed));
  document.getElementById('area_id')?.setAttribute('aria-label', t.textDocument);
  // Without the setting, the keys lead through the document in silence: who hears that must learn why.
  document.getElementById('editor_sdk')?.addEventListener('focusin', ({ target }) => {
    if (!(target instanceof HTMLTextAreaElement)) return;
    target.setAttribute('aria-description', isScreenReaderUsed() ? '' : t.textTurnOn);
  });
}
