/*
 * Checks with plain values how two configurations are merged, where the build's folder enters an
 * address, and what a WOPI host's data give.
 */
import { expect, test } from 'vitest';
import { extendAppPath } from './documents/addresses.ts';
import { extend } from './documents/config.ts';
import { getWopiFileUrl, getWopiFolder, mergeDeep, wopiErrorText } from './wopi/wopi.ts';

/**
 * JSON.parse makes __proto__ an own field, where an object literal would set the prototype, so the
 * merges do meet that name.
 */
const polluting = JSON.parse('{"__proto__":{"bad":1},"a":{"x":1,"y":{"z":2}},"b":[1],"c":"new"}');

test('defaults fill what is missing, a merged record wins; neither reaches the class of a record', () => {
  expect(extend({ a: { x: 0 }, c: 'own', b: 'text' }, polluting)).toEqual({
    a: { x: 0, y: { z: 2 } },
    b: 'text',
    c: 'own',
  });
  expect(mergeDeep({ a: { x: 0, y: '', w: 3 }, b: [2, 3] }, polluting)).toEqual({
    a: { x: 1, y: { z: 2 }, w: 3 },
    b: [1],
    c: 'new',
  });
  expect(mergeDeep({ a: 'text' }, { a: { x: 1 } })).toEqual({ a: 'text' });
  expect('bad' in {}).toBe(false);
});

// The second address already holds the folder, and in the third /ombrel/app stands at index 0,
// with no host before it: both stay.
test.each([
  ['https://x/ombrel/apps/', 'https://x/0.0.0-abc/ombrel/apps/'],
  ['https://x/0.0.0-abc/ombrel/apps/', 'https://x/0.0.0-abc/ombrel/apps/'],
  ['/ombrel/apps/', '/ombrel/apps/'],
])("the build's folder goes into %o", (path, expected) => {
  expect(extendAppPath({}, path, '/0.0.0-abc')).toBe(expected);
  expect(extendAppPath({ isLocalFile: true }, path, '/0.0.0-abc')).toBe(path);
  // Unless the build defines __BUILD_HASH__, the default segment still contains {{HASH}}, which
  // leaves the path alone.
  expect(extendAppPath({}, path)).toBe(path);
});

test('a WOPI host tells where a file is', () => {
  const auth = { wopiSrc: 'https://host/files/1', access_token: 't' };
  expect(getWopiFileUrl({ FileUrl: 'file', TemplateSource: 'template' }, auth)).toBe('file');
  expect(getWopiFileUrl({ TemplateSource: 'template' }, auth)).toBe('template');
  expect(getWopiFileUrl({}, auth)).toBe('https://host/files/1/contents?access_token=t');
  expect(getWopiFileUrl({})).toBeUndefined();
  // The folder is the part before the file name; the empty one before a leading slash doesn't
  // count.
  const titles = ['root/folder/file.docx', 'file.docx', '/file.docx'];
  expect(titles.map((title) => getWopiFolder({}, { title }))).toEqual(['folder', undefined, undefined]);
  expect(getWopiFolder({ BreadcrumbFolderName: 'Own' }, { title: 'a/b' })).toBe('Own');
  expect([wopiErrorText('404'), wopiErrorText(418)]).toEqual([
    'Resource not found or user unauthorized',
    'Sorry, editor could not be loaded. Please contact your administrator.',
  ]);
});
