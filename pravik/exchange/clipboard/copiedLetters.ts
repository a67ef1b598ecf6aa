import { crc32 } from '../../common/base/zip/crc32.ts';

// Copied HTML has the editors' own data in its first element. Web mails keep them there while people write on: what is copied
// in a mail may be more, or other words.

const ownData = / class="(?:(?:xsl|doc|ppt|pdf)Data|copiedData);[^"]*"/;
const letters = / data-letters="(\w+)"/;

const sumOf = (text: string): string => crc32(new TextEncoder().encode(text.replace(/[\s\p{Cc}]+/gu, ''))).toString(36);

/** Lets HTML with own data say for which text they stand. */
export const withLetters = (html: string, text: string): string =>
  text.trim() ? html.replace(ownData, (data) => ` data-letters="${sumOf(text)}"${data}`) : html;

/** Takes own data out of HTML that came with another text. */
export function withoutOldData(html: string, text: string): string {
  const sum = letters.exec(html)?.[1];
  return sum && text && sum !== sumOf(text) ? html.replace(ownData, '') : html;
}
