/*
 * Checks how a line is cut into pieces of one direction, and that a new comment's paragraph and
 * runs carry these directions as w:bidi and w:rtl.
 */
import { expect, it } from 'vitest';
import { xml } from '../xml/XmlElement.ts';
import { spreadComments } from './comments.ts';
import { directedText } from './textDirections.ts';

// In the expected pieces a leading "<" marks one that runs from the right. Thus "1.2" in a line
// from the right is a single such piece.
it.each([
  [true, 'סך 1,500 ש"ח (USD) עד 5/11.', ['<סך 1,500 ש"ח (', 'USD', '<) עד 5/11.']],
  [true, 'ABC, DEF 12.', ['ABC, DEF 12', '<.']],
  [true, '1.2', ['<1.2']],
  [false, 'The word (كتاب) 5 means', ['The word (', '<كتاب', ') 5 means']],
  [false, 'plain – text', ['plain – text']],
])('signs and numbers run as their neighbours do (from the right: %s): %s', (isRtl, line, expected) => {
  expect(directedText(line, isRtl).map((part) => (part.isRtl ? '<' : '') + part.text)).toEqual(expected);
});

// The bracket before the B and the signs after it go with the Hebrew text, so one text becomes
// three runs.
it('says of a new comment how it runs', () => {
  const { comments } = spreadComments(xml('w:comments', {}, xml('w:comment', { text: 'ראו (B).' })));
  const paragraph = comments.children[0]!.child('w:p')!;
  expect(paragraph.child('w:pPr')?.children.map(({ name }) => name)).toEqual(['w:bidi']);
  expect(paragraph.all('w:r').map((run) => [run.child('w:t')?.text, run.find('w:rPr', 'w:rtl') !== undefined])).toEqual(
    [
      ['ראו (', true],
      ['B', false],
      [').', true],
    ],
  );
});
