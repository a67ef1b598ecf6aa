/*
 * Checks with a stubbed fetch that a Czech word gets its divisions once the patterns have arrived,
 * while Slovak, whose file cannot be fetched, leaves it whole with one warning.
 */
import { readFileSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { hyphenator } from './Hyphenator.ts';

const [czech, slovak] = [0x405, 0x41b];

test('words are divided by what lies beside the dictionaries, and stay whole where that is missing', async () => {
  vi.stubGlobal('location', { href: 'https://example.org/ombrel/' });
  const file = readFileSync(new URL('../../../../generated/languages/hyphens-cs.json', import.meta.url), 'utf8');
  const fetchFile = async ({ pathname }: URL): Promise<Response> => {
    if (pathname !== '/languages/hyphens-cs.json') throw new TypeError('Failed to fetch');
    return new Response(file);
  };
  vi.stubGlobal('fetch', fetchFile);
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const whenKnown = vi.fn();
  // These first calls only start the loading; whenKnown runs after both loads have ended, the
  // failed one too.
  for (const language of [czech, slovak]) hyphenator.getDivisions('demokracie', language, whenKnown);
  await vi.waitFor(() => expect(whenKnown).toHaveBeenCalled());
  // The Czech word divides as de-mo-kra-cie, after 2, 4 and 7 letters.
  expect([czech, slovak].map((language) => hyphenator.getDivisions('demokracie', language, whenKnown))).toEqual([
    [2, 4, 7],
    [],
  ]);
  expect(warn).toHaveBeenCalledOnce();
  vi.unstubAllGlobals();
});
