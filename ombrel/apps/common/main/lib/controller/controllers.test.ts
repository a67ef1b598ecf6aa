/*
 * Checks the helpers beside it that work without an engine: letters for key hints, the order and
 * names of shortcuts, and the list of recent files of the desktop host.
 */
import { describe, expect, test } from 'vitest';
import { CKweShortcut, type ShortcutKeys } from '#pravik/common/shortcuts/CKweShortcut.ts';
import { matchFileFormat, parseFileFormat, parseRecents } from './desktopFiles.ts';
import { getLetters, lettersOf } from './hintLetters.ts';
import { compareShortcuts, shortcutKeys } from './shortcutKeys.ts';

const alphabet = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'];

describe('hint letters', () => {
  test('one free letter begins the texts of two letters', () => {
    const letters = getLetters(alphabet, new Set(), 30)!;
    expect([letters[0], letters[1], letters[25], ...letters.slice(26)]).toEqual([
      'AA',
      'B',
      'Z',
      'AB',
      'AC',
      'AD',
      'AE',
    ]);
    // One letter gives up its place to begin pairs: 25 single letters and 26 pairs make 51,
    // however many are asked for.
    expect(getLetters(alphabet, new Set(), 90)).toHaveLength(51);
    // With A taken, B is the first free letter and begins the pairs. With no letter free there is
    // no result at all.
    expect(getLetters(alphabet, new Set(['A']), 3)![1]).toBe('BA');
    expect(getLetters(alphabet, new Set(alphabet), 3)).toBeUndefined();
  });

  test.each([
    ['pt-BR', 'pt'],
    ['ru', 'ru'],
    ['xx_YY', 'en'],
  ])('%s uses the alphabet of %s', (lang, code) => {
    expect(lettersOf({ en: ['A'], pt: ['A'], ru: ['А'] }, lang)[0]).toBe(code);
  });
});

describe('shortcuts on display', () => {
  const item = (keys: ShortcutKeys, isLocked = false) => ({
    keys: [],
    isCustom: false,
    kweShortcut: new CKweShortcut(1, keys, isLocked),
  });
  const K = 75;

  test('locked ones first, then by the weight of their modifiers', () => {
    const items = [
      item({ keyCode: K, alt: true }),
      item({ keyCode: K, ctrl: true, shift: true }),
      item({ keyCode: K, ctrl: true }),
      item({ keyCode: K }),
      item({ keyCode: K, alt: true }, true),
    ];
    const names = items.sort(compareShortcuts).map(({ kweShortcut }) => shortcutKeys(kweShortcut, false).join('+'));
    // Alt outweighs Ctrl and Shift together, so the unlocked Alt+K comes last, while the locked
    // one leads despite its modifier.
    expect(names).toEqual(['Alt+K', 'K', 'Ctrl+K', 'Ctrl+Shift+K', 'Alt+K']);
  });

  test('a Mac has signs for its keys', () => {
    const { kweShortcut } = item({ keyCode: 83, command: true, shift: true });
    expect([shortcutKeys(kweShortcut, true), shortcutKeys(kweShortcut, false)]).toEqual([
      ['⌘', '⇧', 'S'],
      ['Meta', 'Shift', 'S'],
    ]);
  });
});

test('recent files are those that the editor opens', () => {
  const docx = 0x101;
  expect([parseFileFormat(docx), matchFileFormat(docx, 'DE'), matchFileFormat(docx, 'PE')]).toEqual([
    'docx',
    true,
    false,
  ]);
  // The second path has no extension and is dropped in both runs. The third splits at backslashes
  // only for Windows; elsewhere all of it is the title, and the folder is empty.
  const paths = ['/home/a &amp; b/x.docx', '/home/none', 'C:\\dir\\y.docx', '/a/&#60;b&#62;.docx'];
  const list = paths.map((path, id) => ({ id, type: docx, path }));
  const shown = (isWindows: boolean): string[][] =>
    parseRecents(list, 'DE', isWindows).map(({ folder = '', title }) => [folder, title]);
  expect(shown(false)).toEqual([
    ['/home/a & b', 'x.docx'],
    ['', 'C:\\dir\\y.docx'],
    ['/a', '<b>.docx'],
  ]);
  expect(shown(true)[1]).toEqual(['C:\\dir', 'y.docx']);
});
