import type { EditorApiBase } from '#pravik/common/api/EditorApiBase.ts';
import { localStorage } from '../core/localStorage.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { texts } from '../util/Locale.ts';

const t = texts('Common.Controllers.ScreenReader', { textDocument: 'Text of the document' });

const settingName = (): string => `${localStorage.getPrefix()}settings-screen-reader`;

/** Whether the person has the editor tell a screen reader what happens. */
export const isScreenReaderUsed = (): boolean => localStorage.getBool(settingName());

export function setScreenReaderUsed(isUsed: boolean): void {
  localStorage.setBool(settingName(), isUsed);
  NotificationCenter.trigger('screenreader:turn', isUsed);
}

/** The engine follows the setting. */
export function followScreenReader(api: Pick<EditorApiBase, 'kwe_setScreenReader'>): void {
  api.kwe_setScreenReader(isScreenReaderUsed());
  NotificationCenter.on('screenreader:turn', (isUsed: boolean) => api.kwe_setScreenReader(isUsed));
  document.getElementById('area_id')?.setAttribute('aria-label', t.textDocument);
}
