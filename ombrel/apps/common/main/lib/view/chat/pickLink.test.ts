/*
 * Compares the exact markup that `pickLink` makes of plain text, so escaping and link borders are
 * both checked.
 */
import { expect, test } from 'vitest';
import { pickLink } from './pickLink.ts';

const link = (href: string, text = href): string =>
  `<a href="${href}" target="_blank" rel="noopener noreferrer">${text}</a>`;

// Closing punctuation stays outside the link, and a quotation mark ends an address, so what
// follows it cannot become an attribute.
test.each([
  ['a <b>bold</b> "word"', 'a &lt;b&gt;bold&lt;/b&gt; &quot;word&quot;'],
  ['see https://example.com/a?b=1&c=2.', `see ${link('https://example.com/a?b=1&amp;c=2')}.`],
  ['(www.example.com)', `(${link('https://www.example.com', 'www.example.com')})`],
  ['ask ann.lee@example.com!', `ask ${link('mailto:ann.lee@example.com', 'ann.lee@example.com')}!`],
  ['javascript:alert(1)', 'javascript:alert(1)'],
  ['https://a.example/"onclick="x', `${link('https://a.example/')}&quot;onclick=&quot;x`],
])('%s', (text, shown) => expect(pickLink(text).text).toBe(shown));
