/*
 * Checks, without a real engine, when typing leads to a search and which text a search begins
 * with; a stubbed api notes down what it is asked.
 */
import { expect, test, vi } from 'vitest';
import type { CSearchSettings } from '#pravik/common/search/CSearchSettings.ts';
import { Search, type SearchedApi } from './Search.ts';

test('a search begins when the typing has rested, with the text that is there then', () => {
  vi.useFakeTimers();
  vi.stubGlobal('matchMedia', () => ({ matches: true }));
  const search = new Search({} as never);
  const sought: string[] = [];
  search.api = {
    // push returns the new length, so each search reports a result. That also marks the results as
    // highlighted, and going back to the same text then returns before the empty application is
    // asked for anything.
    kwe_findText: ({ Text }: CSearchSettings) => sought.push(Text) > 0,
    kwe_endFindText: () => sought.push(''),
  } as Partial<SearchedApi> as SearchedApi;
  const type = (...texts: string[]): void => {
    for (const text of texts) search.onInputSearchChange(text);
    vi.advanceTimersByTime(500);
  };
  type('a', 'ab');
  // Both texts come within one rest, and the second is the one already sought, so the timer stops
  // and nothing is added.
  type('abc', 'ab');
  type('', 'ab');
  expect(sought).toEqual(['ab']);
  type('abc');
  type('');
  // The keyboard on the screen puts a space behind the word.
  type('कमी ');
  expect(sought).toEqual(['ab', 'abc', '', 'कमी']);
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test.each([
  ['a word', 'ferry ', 'ferry'],
  ['nothing', '', 'harbour'],
  ['several paragraphs', 'ferry\r\nisland\r\n', 'harbour'],
])(
  'with %s selected, a search begins with what can be found, or with what was sought last',
  (_what, text, expected) => {
    const search = new Search({} as never);
    search.searchText = 'harbour';
    search.api = { kwe_GetSelectedText: () => text } as Partial<SearchedApi> as SearchedApi;
    expect(search.getFirstText()).toBe(expected);
  },
);
