/*
 * Checks that sections follow their slides when slides are removed, added or moved: it builds a
 * presentation with the sections 123 and 456, hands arrangeSections a new order and reads back
 * what each section lists.
 */
import { expect, test } from 'vitest';
import { XmlElement } from '../xml/XmlElement.ts';
import { readXml } from '../xml/XmlTreeReader.ts';
import { arrangeSections } from './sections.ts';

// A bar parts the two sections. For 234156 only 1 has moved, so its leaving costs 1, while 4
// leaving would cost 6, the number of slides; hence 23|4156.
test.each([
  ['as they were', '123456', '123|456'],
  ['without one that is gone', '13456', '13|456'],
  ['with a new one behind the last of a section', '1237456', '1237|456'],
  ['with one that has gone to the front', '512346', '5123|46'],
  ['with one that has gone to the end', '134562', '13|4562'],
  ['with one that has gone behind the first of the next one', '234156', '23|4156'],
  ['with two that have gone there', '345126', '3|45126'],
  ['with all of one gone', '456', '|456'],
])('sections go with the slides: %s', (_name, order, expected) => {
  const section = (slides: string): string =>
    `<p14:section><p14:sldIdLst>${[...slides].map((id) => `<p14:sldId id="${id}"/>`).join('')}</p14:sldIdLst></p14:section>`;
  const root = readXml(
    `<p:presentation><p:extLst><p:ext><p14:sectionLst>${section('123')}${section('456')}</p14:sectionLst></p:ext></p:extLst></p:presentation>`,
  )!;
  arrangeSections(
    root,
    [...order].map((id) => new XmlElement('p:sldId', { id })),
  );
  // Down through p:extLst and p:ext to p14:sectionLst.
  const list = root.children[0]!.children[0]!.children[0]!;
  expect(
    list.children.map(({ children }) => children[0]!.children.map((one) => one.get('id')).join('')).join('|'),
  ).toBe(expected);
});
