/*
 * Checks how the number of a list paragraph is put together for references and captions. A helper
 * opens a document with one list of up to three levels, and the tests ask for the number of one
 * paragraph as seen from different places, then for numbers without their words.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument } from '../../../tests/openedDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { numberForCaptions, numberInContext } from './numberInContext.ts';

beforeAll(useFontPack);

const level = (index: number, format: string, text: string): string =>
  `<w:lvl w:ilvl="${index}"><w:start w:val="1"/><w:numFmt w:val="${format}"/><w:lvlText w:val="${text}"/></w:lvl>`;
const item = (depth: number): string =>
  `<w:p><w:pPr><w:numPr><w:ilvl w:val="${depth}"/><w:numId w:val="1"/></w:numPr></w:pPr><w:r><w:t>x</w:t></w:r></w:p>`;

/** Paragraphs on these levels of a list, and one behind it. */
function listOf(labels: readonly string[], ...depths: number[]): Paragraph[] {
  // There are three formats, so a list can have no more than three labels.
  const levels = labels.map((text, index) => level(index, ['decimal', 'lowerLetter', 'lowerRoman'][index]!, text));
  const numbering = `<w:abstractNum w:abstractNumId="0">${levels.join('')}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`;
  const document = openDocument(`${depths.map(item).join('')}<w:p/>`, '', undefined, { numbering });
  return document.Content as Paragraph[];
}

// The target is ii under 1 and a. Seen from iii it shares both upper levels and stays ii; from b
// it shares only 1, giving a.ii; from outside the list it needs all of 1.a.ii. In the last row the
// label names every level itself, so nothing is put in front.
test.each([
  [['%1.', '%2.', '%3.'], 'ii', '1.a.ii', 'ii', 'a.ii', '1.a.ii'],
  [['%1.', '(%2)', '(%3)'], '(ii)', '1(a)(ii)', '(ii)', '(a)(ii)', '1(a)(ii)'],
  [['%1.', '%1.%2.', '%1.%2.%3.'], '1.a.ii', '1.a.ii', '1.a.ii', '1.a.ii', '1.a.ii'],
])('a number of %j tells what the place of the reference leaves open', (labels, own, full, near, further, outside) => {
  // 1, a, i, ii, iii, b, and a paragraph behind the list
  const paragraphs = listOf(labels, 0, 1, 2, 2, 2, 1);
  const target = paragraphs[3]!;
  expect([
    numberInContext(target, 'own'),
    numberInContext(target, 'full'),
    ...[4, 5, 6].map((from) => numberInContext(target, 'relative', paragraphs[from]!)),
  ]).toEqual([own, full, near, further, outside]);
  // A given delimiter replaces the automatic point and stands between brackets, too: 1-(a)-(ii).
  if (own !== full) expect(numberInContext(target, 'full', null, '-').split('-')).toHaveLength(3);
});

test('captions, and references on demand, leave out the words of a number', () => {
  const paragraphs = listOf(['Chapter %1:', 'Part %1 - %2.'], 0, 1);
  // The paragraph behind the list has no number, and captions then fall back to 0.
  expect(paragraphs.map(numberForCaptions)).toEqual(['1', '1-a', '0']);
  const [, clause] = listOf(['Section %1.', '(%2)'], 0, 1);
  expect([false, true].map((isPlain) => numberInContext(clause!, 'full', null, '', isPlain))).toEqual([
    'Section 1(a)',
    '1(a)',
  ]);
});
