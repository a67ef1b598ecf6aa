/*
 * Checks the decisions made before an editor loads: which browsers are turned away, which language
 * the slow connection text uses, which class a pixel ratio gets and where the entry page leads.
 * The functions tested take strings and numbers as arguments, so no real browser or frame is
 * needed.
 */
import { expect, test } from 'vitest';
import { browserOf, isRefused, isSupported, isWindowsXp } from './browsers.ts';
import { editorAddress } from './entry.ts';
import { pageLanguage, slowConnectionText } from './loading.ts';
import { classOfRatio, ratioOfClass } from './scaling.ts';

const explorer = (version: string): string => `Mozilla/5.0 (compatible; ${version}; Windows NT 6.1)`;

test('browsers that are too old are refused', () => {
  // MSIE 9.0 is below 10 and refused. The second agent is an Explorer too, but names no MSIE
  // version, so it passes.
  expect(
    [explorer('MSIE 9.0; Trident/5.0'), explorer('Trident/7.0'), 'Chrome/100'].map((agent) => isRefused(agent)),
  ).toEqual([true, false, false]);
  // The oldest version itself is not enough: 534.53 fails and 534.54 passes.
  expect([534.53, 534.54].map((version) => isSupported({ webkit: true }, version))).toEqual([false, true]);
  // This agent names WebKit 537.36 as well, but Chrome is looked for first, so the version is 120.
  const { families, version } = browserOf('Mozilla/5.0 AppleWebKit/537.36 Chrome/120.0.0 Safari/537.36');
  expect([families['chrome'], version, isSupported(families, version)]).toEqual([true, 120, true]);
  expect([49, 50].map((chrome) => isWindowsXp(`Windows NT 5.1 Chrome/${chrome}.0`))).toEqual([true, false]);
});

test('the page speaks of a slow connection in its language', () => {
  expect(slowConnectionText(pageLanguage('?lang=de-AT'))).toContain('Verbindung');
  // Portuguese gets the same text as an address that names no language.
  expect(slowConnectionText(pageLanguage('?lang=pt'))).toBe(slowConnectionText(pageLanguage('')));
});

test.each([
  [0.8, 'pixel-ratio__1'],
  [1.3, 'pixel-ratio__1_25'],
  [2, 'pixel-ratio__2'],
  [3, 'pixel-ratio__2_5'],
])('a screen of ratio %d has the class %s', (ratio, name) => {
  expect(classOfRatio(ratio)).toBe(name);
  expect(ratioOfClass('pixel-ratio__2_5')).toBe(2.25);
});

test.each([
  [true, true, 'documenteditor/forms/index.html'],
  [true, false, 'documenteditor/main/index_loader.html'],
  [false, true, 'documenteditor/embed/index_loader.html'],
  [false, false, 'pdfeditor/main/index_loader.html'],
])('the entry page leads a form (%s), embedded (%s), to %s', (isForm, isEmbedded, page) => {
  const address = editorAddress('https://h/apps/Common/index.html?a=b#c', isForm, { isEmbedded, postfix: '_loader' });
  // The query is kept and the part after # is dropped. An embedded form ignores the postfix, hence
  // index.html in the first row.
  expect(address).toBe(`https://h/apps/${page}?a=b&isForm=${isForm}`);
  expect(editorAddress('https://h/other.html', isForm, { isEmbedded, postfix: '' })).toBeUndefined();
});
