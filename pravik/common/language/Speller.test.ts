/*
 * Checks the speller against a real English dictionary and a tiny Russian one made in place, then
 * the choice of a dictionary for a language tag. `open` zips the given files and imports the
 * speller only when called, because the stubbed worker globals must exist before that module
 * loads.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { strToU8, zipSync } from 'fflate';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { findDictionary } from './Dictionaries.ts';
import type { Speller } from './Speller.ts';

// The program runs in workers alone.
beforeAll(() => {
  vi.stubGlobal('importScripts', () => {});
  vi.stubGlobal('self', { location: { href: 'http://page/worker.js' } });
});
afterAll(() => vi.unstubAllGlobals());

async function open(language: string, files: Record<string, Uint8Array>): Promise<Speller> {
  const { Speller } = await import('./Speller.ts');
  return Speller.open(language, zipSync(files));
}

test('a dictionary with endings tells right words from wrong ones, and what is meant', async () => {
  const folder = join(import.meta.dirname, '../../../node_modules/dictionary-en');
  const read = (name: string): Uint8Array => new Uint8Array(readFileSync(join(folder, name)));
  const english = await open('en', { 'index.aff': read('index.aff'), 'index.dic': read('index.dic') });
  // The typographic apostrophe is tried again as a straight one, the soft hyphen is taken out
  // first, and words without a Latin letter count as right.
  const words = ['letters', "don't", 'don\u2019t', 'let\u00adter', 'hello', 'recieve', 'dont', 'привет', '你好'];
  expect(words.filter((word) => !english.isRight(word))).toEqual(['recieve', 'dont']);
  // Beyond 90 characters the dictionary is not asked.
  expect(english.isRight('x'.repeat(5000))).toBe(true);
  expect(english.suggest('recieve')).toContain('receive');
  expect(english.suggest('did\u2019nt')).toContain('didn\u2019t');

  // Rule A adds "ы" to "стол". "letter" passes because it has no Cyrillic letter.
  const russian = await open('ru', {
    'index.aff': strToU8('SET UTF-8\nSFX A Y 1\nSFX A 0 ы .\n'),
    'index.dic': strToU8('1\nстол/A\n'),
  });
  expect(['столы', 'стул', 'letter'].map((word) => russian.isRight(word))).toEqual([true, false, true]);
});

test.each([
  ['en-US', 'en'],
  ['en-IE', 'en-GB'],
  ['de-AT', 'de-AT'],
  ['de-LU', 'de'],
  ['ja-JP', undefined],
])('the dictionary for %s is %s', (tag, found) => {
  const entries = ['en', 'en-GB', 'de', 'de-AT'].map((language) => ({
    language,
    alsoFor: language === 'en-GB' ? ['en-IE'] : [],
    file: '',
  }));
  expect(findDictionary(entries, tag)?.language).toBe(found);
});
