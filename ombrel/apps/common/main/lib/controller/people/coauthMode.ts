import { c_oKweCollaborativeMarksShowType, type MarksShowType } from '#pravik/common/base/codes/editorNotices.ts';
import type { FrameApi } from '../../core/engine.ts';
import { localStorage } from '../../core/localStorage.ts';
import { InternalSettings } from '../../util/InternalSettings.ts';

// How changes go from one to the other: at once, or when people save. It stays as somebody wants it on this device.

const { All, None, LastChanges } = c_oKweCollaborativeMarksShowType;
const marksByName: Readonly<Record<string, MarksShowType>> = { all: All, none: None };

const keyOf = (name: string): string => `${localStorage.getPrefix()}settings-${name}`;

export const isFastMode = (): boolean => localStorage.getItem(keyOf('coauthmode')) !== '0';

const marksKey = (): string => keyOf(`showchanges-${isFastMode() ? 'fast' : 'strict'}`);

/** Whose letters are marked: "all", "none" or "last". */
export const shownMarks = (): string => localStorage.getItem(marksKey()) ?? (isFastMode() ? 'none' : 'last');

export function chooseMarks(api: FrameApi, marks: string): void {
  localStorage.setItem(marksKey(), marks);
  api.SetCollaborativeMarksShowType(marksByName[marks] ?? LastChanges);
}

function keep(name: string, value: number): void {
  localStorage.setItem(keyOf(name), value);
  InternalSettings.set(keyOf(name), value);
}

/** `isAutoSaved` is what the host wants for those who have chosen nothing. */
export function applyMode(api: FrameApi, isAutoSaved: boolean): void {
  const isFast = isFastMode();
  api.kwe_SetFastCollaborative(isFast);
  api.SetCollaborativeMarksShowType(marksByName[shownMarks()] ?? LastChanges);
  const stored = localStorage.getItem(keyOf('autosave'));
  const autosave = isFast ? 1 : stored === null ? Number(isAutoSaved) : Number.parseInt(stored, 10);
  keep('autosave', autosave);
  api.kwe_setAutoSaveGap(autosave);
}

export function chooseMode(api: FrameApi, isFast: boolean, isAutoSaved: boolean): void {
  keep('coauthmode', Number(isFast));
  applyMode(api, isAutoSaved);
}
