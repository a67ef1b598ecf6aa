/*
 * Checks which texts a path leads to in one small tree. Positions count within each parent, so
 * //name[1] gives a, b and c: each is the first name of its own parent.
 */
import { expect, test } from 'vitest';
import { findPlaces, parsePath } from './findPlace.ts';
import { XmlTree } from './XmlTree.ts';

test.each([
  ['/card/name', ['b']],
  ['//name', ['a', 'b', 'c']],
  ['//name[1]', ['a', 'b', 'c']],
  ['/card//part[2]/name', ['c']],
  ['//part//name/text()', ['a', 'c']],
  ['//other', []],
])('%s leads to its places in the order of the data', (path, texts) => {
  const { root } = XmlTree.parse('<card><part><name>a</name></part><name>b</name><part><name>c</name></part></card>')!;
  const steps = parsePath(path, () => undefined)!;
  expect(findPlaces(root, steps).map((place) => place.getText())).toEqual(texts);
});
