/*
 * Checks three helpers of the list and link dialogs without opening any dialog: the memory of
 * recently used number formats, the translation of a label pattern to label parts and back, and
 * the completion of a typed address.
 */
import { expect, test } from 'vitest';
import { completeAddress } from '../../../../../common/main/lib/util/completeAddress.ts';
import { labelOf, patternOf } from './labelPattern.ts';
import { RecentFormats } from './RecentFormats.ts';

test('kinds of numbers that are not offered anyway are remembered, the newest first', () => {
  const recent = new RecentFormats([1, 2]);
  for (const format of [null, 1, 7, 8, 7, 9, 10, 11, 12]) recent.checkRecentNum(format);
  // A second instance reads what the first one stored. After 7, 8, 7 the order is 7, 8; the next
  // four push 8 out of the five places.
  expect(new RecentFormats([1, 2]).recentNumTypes).toEqual([12, 11, 10, 9, 7]);
});

test.each([
  ['%1.%2)', 1, 2],
  ['§ %3 𝌆', 1, 0],
  ['100%', 0, 0],
])('the label %s of level %i has the numbers of its own level and of higher ones', (pattern, level, numbers) => {
  const label = labelOf(pattern, level);
  expect(patternOf(label)).toBe(pattern);
  expect(label.filter(({ Value }) => typeof Value === 'number').length).toBe(numbers);
});

// An empty result means that the address is refused. An escape such as %20 is not escaped again,
// while a bare # becomes %23.
test.each([
  [' www.example.com/a b', ''],
  ['example.com', 'http://example.com'],
  ['ann@example.com', 'mailto:ann@example.com'],
  ['C:\\My files\\a#1.docx', 'file:///C:/My%20files/a%231.docx'],
  ['\\\\server\\a.docx', 'file://server/a.docx'],
  ['/home/ann/a b.docx', 'file:///home/ann/a%20b.docx'],
  ['agenda.docx', 'agenda.docx'],
  ['agenda%20of day#2.docx', 'agenda%20of%20day%232.docx'],
  ['..\\Day 1\\agenda v1.2.pdf', '../Day%201/agenda%20v1.2.pdf'],
  ['example.com/agenda.pdf', 'http://example.com/agenda.pdf'],
  ['javascript:alert(1)', ''],
])('the address %s is kept as %s', (typed, address) => {
  expect(completeAddress(typed)).toBe(address);
});
