/*
 * Checks the first three date texts of a language with the clock held at 2 January 2027.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { referencesApi } from './referencesApi.ts';

afterEach(() => void vi.useRealTimers());

// Thai forms begin with the Buddhist year, 2027 + 543 = 2570.
it.each([
  [0x041e, ['2/1/2570', '2/1/2027', 'วันเสาร์ที่ 2 มกราคม  2570']],
  [0x0439, ['2/1/2027', 'शनिवार, 2 जनवरी 2027', '2 जनवरी 2027']],
])('dates have the forms of language %i', (language, expected) => {
  vi.useFakeTimers({ now: new Date(2027, 0, 2, 12) });
  const forms = referencesApi.kwe_getDateTimeForms.call(null as never, language);
  expect(forms.slice(0, 3).map(({ text }) => text)).toEqual(expected);
});
