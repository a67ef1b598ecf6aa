import { beforeAll, beforeEach, expect, test } from 'vitest';
import { documentOf, shown, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

const [up, down] = [38, 40];

test.each([
  ['one/tw^o/three', up, 'one/^two/three'],
  ['one/^two/three', up, '^one/two/three'],
  ['one/tw^o/three', down, 'one/two/^three'],
  ['one/two/thr^ee', down, 'one/two/three^'],
])('from %s, Ctrl and %i go by a paragraph', (before, keyCode, after) => {
  const document = documentOf(before);
  document.OnKeyDown({ keyCode, ctrlKey: true } as never);
  expect(shown(document)).toBe(after);
});

test.each([
  ['one/tw^o/three', [up], 'tw'],
  ['one/tw^o/three', [up, up], 'one|tw'],
  ['one/tw^o/three', [down], 'o|'],
  ['one/tw^o/three', [down, down, down], 'o|three'],
  ['one^/two/three', [down], '|'],
  ['one/^two/three', [down, up], ''],
  ['one/tw^o/three', [down, up], 'tw'],
])('from %s, Ctrl, Shift and %j select paragraphs', (before, keys, selected) => {
  const document = documentOf(before);
  for (const keyCode of keys) document.OnKeyDown({ keyCode, ctrlKey: true, shiftKey: true } as never);
  expect(document.GetSelectedText(false, { ParaSeparator: '|' }) ?? '').toBe(selected);
  expect(document.IsSelectionUse()).toBe(selected !== '');
});
