/*
 * Gives mendXml damaged, whole, cut-off and very large texts, and holds it to two things: the text
 * that comes back and the calls of the fault callback. The small helpers build the markup, so a
 * damaged text and its mended form differ only where a row changes them. The last test measures
 * time alone and ignores the results.
 */
import { expect, test, vi } from 'vitest';
import { mendXml } from './mendXml.ts';

const p = (text: string): string => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`;
const body = (...blocks: readonly string[]): string => `<w:document><w:body>${blocks.join('')}</w:body></w:document>`;
const row = '<w:tr><w:tc><w:p/></w:tc></w:tr>';

// Each row holds a title, the damaged text and the expected one. One expectation is a matcher
// instead of a string, which is why the result is compared with toEqual.
test.each([
  ['an end tag too many', body(p('a'), '</w:p>', p('b')), body(p('a'), p('b'))],
  ['a start tag too many', body('<w:p>', p('a'), p('b')), body(p('a'), p('b'))],
  ['a missing end tag', body(p('a').replace('</w:p>', ''), p('b')), body(p('a'), p('b'))],
  ['a missing start tag', body(p('a'), p('b').replace('<w:p>', '')), body(p('a'), p('b'))],
  ['a missing end in between', body(p('a').replace('</w:r>', ''), p('b')), body(p('a'), p('b'))],
  ['a missing start around letters', body(p('a').replace('<w:t>', ''), p('b')), body(p('a'), p('b'))],
  ['a start tag with another name', body(p('a').replace('<w:p>', '<w:px>'), p('b')), body(p('a'), p('b'))],
  ['the only end of its kind with another name', '<c><l><i>a</i></m><d/></c>', '<c><l><i>a</i></l><d/></c>'],
  ['an end tag with another name', body(p('a').replace('</w:p>', '</w:px>'), p('b')), body(p('a'), p('b'))],
  ['a table without its start', body(p('a'), `${row}${row}</w:tbl>`), body(p('a'), `<w:tbl>${row}${row}</w:tbl>`)],
  ['an end of the whole too early', body(p('a'), '</w:body></w:document>', p('b')), expect.stringContaining(p('b'))],
  [
    'a lost quote',
    body(p('a').replace('<w:p>', '<w:p w:x="1" w:y="2>'), p('b')),
    body(p('a').replace('<w:p>', '<w:p w:x="1" w:y="2">'), p('b')),
  ],
  [
    'a lost quote between others',
    '<r><Relationship Id="1 Type="a/b" Target="x.xml"/><b/></r>',
    '<r><Relationship Id="1" Type="a/b" Target="x.xml"/><b/></r>',
  ],
  ['a lost equals sign', '<a><b c"1" d="2"/><b/></a>', '<a><b d="2"/><b/></a>'],
  ['a sign that begins no tag', body(p('1 < 2')), body(p('1 &lt; 2'))],
])('%s costs nothing else', (_what, damaged, whole) => {
  const tell = vi.fn();
  expect(mendXml(damaged, tell)).toEqual(whole);
  // Mender reads the text twice but reports only after the second reading, so one call is right
  // even then.
  expect(tell).toHaveBeenCalledOnce();
});

test('a whole part stays as it is', () => {
  const tell = vi.fn();
  // The start tag within the comment makes isWhole give up, so Mender has to find this text
  // faultless too.
  const xml = `<?xml version="1.0"?><!-- <a> --><a b="x > y" c='"'><b/><![CDATA[</a>]]></a >`;
  expect(mendXml(xml, tell, undefined, true)).toBe(xml);
  expect(tell).not.toHaveBeenCalled();
});

test('a part that is cut off gets its ends only if asked', () => {
  const tell = vi.fn();
  // The last 35 characters are four whole end tags (6 + 6 + 9 + 13 = 34) and the final sign of the
  // one before, so the text stops within a tag.
  const xml = body(p('a'), p('b')).slice(0, -35);
  expect(mendXml(xml, tell)).toBe(xml);
  expect(tell.mock.calls).toEqual([['endsEarly']]);
  expect(mendXml(xml, tell, undefined, true)).toBe(body(p('a'), p('b')));
});

test('a hostile part is not looked at for ever', () => {
  const start = performance.now();
  // 20,000 open levels exceed the 4096 places of names, so Mender takes over; mostNested limits
  // its search among them, and mostFaults ends the reading.
  mendXml('<a><b>'.repeat(10_000) + '</c>'.repeat(10_000), () => undefined);
  mendXml(`<a>${'<b x="'.repeat(20_000)}`, () => undefined);
  // Mender shortens the long run of spaces to one before it looks for attributes.
  mendXml(`<a><b x=${' '.repeat(200_000)}"></a>`, () => undefined);
  mendXml(`<a><b ${'x=y '.repeat(50_000)}"></a>`, () => undefined);
  expect(performance.now() - start).toBeLessThan(5000);
});
