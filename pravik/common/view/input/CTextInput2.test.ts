import { afterEach, expect, test, vi } from 'vitest';
import { KweBrowser } from '../../base/browser.ts';
import { setInputContext } from '../../base/globals.ts';
import { c_oEditorId, type EditorId } from '../../xml/XmlWriterContext.ts';
import { CTextInput2 } from './CTextInput2.ts';
import { _getDefaultKeyboardInput } from './keyboardElements.ts';
import type { TextInputApi } from './types.ts';

const { Word, Spreadsheet, Presentation } = c_oEditorId;
const flags = { isSafariMobile: KweBrowser.isSafariMobile, isAndroid: KweBrowser.isAndroid };

afterEach(() => {
  Object.assign(KweBrowser, flags);
  setInputContext(null);
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

function input(editorId: EditorId, more: Partial<TextInputApi> = {}) {
  const api = {
    editorId,
    isUseOldMobileVersion: () => false,
    getTextInputOffset: () => ({ X: 10, Y: 5 }),
    getTextBeforeCursor: () => '',
    getTextAfterCursor: () => '',
    isRestrictionView: () => false,
    isRestrictionForms: () => false,
    ...more,
  };
  const context = new CTextInput2(api as TextInputApi);
  const style = { left: '', top: '' };
  const area = { value: '', selectionEnd: 0, readOnly: false, scrollTop: 0, scrollHeight: 50 };
  Object.assign(context, { TargetId: 'cursor', HtmlDiv: { style }, HtmlArea: area });
  const cursor = { style: { left: '100px', top: '200px', height: '20px' } };
  vi.stubGlobal('document', { getElementById: (id: string) => (id === 'cursor' ? cursor : null) });
  setInputContext(context);
  return { context, style, area };
}

test.each([
  { editor: Word, isSafariMobile: false, left: '100px', top: '270px' },
  { editor: Presentation, isSafariMobile: false, left: '110px', top: '275px' },
  { editor: Spreadsheet, isSafariMobile: true, left: '-100px', top: '270px' },
  { editor: Word, isSafariMobile: true, left: '', top: '' },
])('editor $editor has the input at $left, $top', ({ editor, isSafariMobile, left, top }) => {
  KweBrowser.isSafariMobile = isSafariMobile;
  const { context, style } = input(editor);
  context.move(0, 0);
  expect(style).toEqual({ left, top });
});

test('of two moves soon after each other the last counts', () => {
  vi.useFakeTimers();
  const { context, style } = input(Word);
  const move = vi.spyOn(context, 'move');
  context.moveAccurate(1, 1);
  vi.advanceTimersByTime(10);
  context.moveAccurate(7, 3);
  vi.advanceTimersByTime(20);
  expect(move).toHaveBeenCalledOnce();
  expect(style).toEqual({ left: '7px', top: '73px' });
});

test.each<[EditorId, Partial<TextInputApi>, boolean]>([
  [Word, {}, false],
  [Word, { isViewMode: true }, true],
  [Word, { isRestrictionView: () => true }, false],
  [Spreadsheet, { isRestrictionView: () => true }, true],
  [Spreadsheet, { isRestrictionView: () => true, isRestrictionForms: () => true }, false],
])('editor %s, restricted by %o, is read-only: %s', (editor, api, isReadOnly) => {
  const { context, area } = input(editor, api);
  context.checkViewMode();
  context.setReadOnlyWrapper(false);
  expect(area.readOnly).toBe(isReadOnly);
});

test('a tap can leave the keyboard of a phone down', () => {
  vi.useFakeTimers();
  KweBrowser.isAndroid = true;
  const { context, area } = input(Word);
  context.preventVirtualKeyboard();
  expect(area.readOnly).toBe(true);
  vi.advanceTimersByTime(1);
  expect(area.readOnly).toBe(false);
});

test('menus and what can be focused in the interface keep the keyboard', () => {
  const element = (className: string, parentElement: unknown = null) => ({ className, parentElement }) as Element;
  const menu = element('dropdown-menu-wide');
  const item = element('item', element('list', menu));
  expect(
    [item, element('btn canfocused'), element('notcanfocused')].map((one) => _getDefaultKeyboardInput(one, 2)),
  ).toEqual(['true', 'true', null]);
  expect(_getDefaultKeyboardInput(item, 1)).toBeNull();
});
