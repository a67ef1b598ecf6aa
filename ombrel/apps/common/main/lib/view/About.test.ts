import { expect, test } from 'vitest';
import { renderRow } from './About.ts';

test.each([
  ['text', ' \n ', null],
  ['link', 'https://example.com/team/', /href="https:\/\/example\.com\/team\/"[^>]*>example\.com\/team</],
  ['link', 'javascript:alert(1)', /href="https:\/\/javascript:alert\(1\)"/],
  ['phone', '+1 (2) 3', /<span dir="ltr">\+1 \(2\) 3<\/span>/],
  ['email', 'a@b.c"><b>', /href="mailto:a@b\.c&quot;&gt;&lt;b&gt;"/],
] as const)('a row of the kind %s with %j', (type, value, shown) => {
  const row = renderRow(type, '', value);
  if (shown) expect(row?.text).toMatch(shown);
  else expect(row).toBeNull();
});
