import { crc32 } from '../../common/base/zip/crc32.ts';

// Copied HTML has the editors' own data in its first element. Web mails keep them there while people write on: what is copied
// in a mail may be more, or other words.

const ownData = / class="(?:(?:xsl|doc|ppt|pdf)Data|copiedData);[^"]*"/;
const letters = / data-letters="(\w+)"/;

/** The text of HTML, with its blanks. */
export const withoutTags = (html: string): string =>
  html.replace(/<!--.*?-->|<style\b.*?<\/style>|<(?:[^<>"']|"[^"]*"|'[^']*')*>/gis, '');

/** Plain text would not do: lists have their numbers there in some programs alone. */
function sumOf(html: string): string {
  const text = withoutTags(html)
    .replace(/[\s\p{Cc}]+|&nbsp;/gu, '')
    .replaceAll('&quot;', '"');
  return crc32(new TextEncoder().encode(text)).toString(36);
}

/** Lets HTML with own data say for which text they stand. */
export const withLetters = (html: string): string =>
  html.replace(ownData, (data) => ` data-letters="${sumOf(html)}"${data}`);

/** Takes own data out of HTML that has another text by now. */
export function withoutOldData(html: string): string {
  const sum = letters.exec(html)?.[1];
  return sum && sum !== sumOf(html) ? html.replace(ownData, '') : html;
}
