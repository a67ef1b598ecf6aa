/*
 * Runs findRegion over a table of embedder settings and browser languages, from the obsolete
 * `location`, which wins over everything, to an empty result where neither language tag names a
 * region.
 */
import { expect, test } from 'vitest';
import { findRegion, type RegionSettings } from './findRegion.ts';

test.each<[RegionSettings, browser: string, region: string]>([
  [{ location: 'us' }, 'de-DE', 'us'],
  [{ region: 'fr-CA', lang: 'de-DE' }, 'de-DE', 'CA'],
  [{ region: 'US' }, 'de-DE', ''],
  [{ region: 1033 }, 'de-DE', 'US'],
  [{ region: '1033' }, 'de-DE', 'US'],
  [{ lang: 'en' }, 'en-US', 'US'],
  [{ lang: 'de-DE' }, 'en-US', 'DE'],
  [{}, 'en', ''],
])('%j is the region of somebody with a browser in %s', async (settings, browser, region) => {
  expect(await findRegion(settings, browser)).toBe(region);
});
