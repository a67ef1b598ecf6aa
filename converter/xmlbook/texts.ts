import { named } from '#pravik/common/base/named.ts';
import { decodeXml, encodeXml } from '#pravik/common/xml/entities.ts';

// In workbooks of plain XML, a text with looks of its own is a piece of a web page.

/** What a piece of a text says of its font, by the names that styles have for it. */
export type FontChange = Readonly<Record<string, string>>;

export interface Piece {
  readonly text: string;
  readonly look: FontChange;
}

const dataTag = /<(\/?)(?:\w+:)?Data\b[^<>]*>/g;
const ofPage = /\sxmlns="http:\/\/www\.w3\.org\/TR\/REC-html40"/;
const piece = /<(\/?)(?:\w+:)?(\w+)\b([^<>]*)>|[^<]+/g;

/** The names under which such a text says that it is one. */
export const isPage = 'isPage';

/** The workbook with each of these texts as one text, for who reads elements. */
export function withPagesAsTexts(book: string): string {
  let written = '';
  let from = 0;
  let isInPage = false;
  for (const { 0: tag, 1: closes, index } of book.matchAll(dataTag)) {
    if (isInPage && closes) written += encodeXml(book.slice(from, index));
    else if (!isInPage && !closes && !tag.endsWith('/>') && ofPage.test(tag))
      written += book.slice(from, index) + tag.replace(ofPage, ` ${isPage}="1"`);
    else continue;
    isInPage = !closes;
    from = closes ? index : index + tag.length;
  }
  return written + book.slice(from);
}

const looks = named<FontChange>({
  b: { 'ss:Bold': '1' },
  i: { 'ss:Italic': '1' },
  u: { 'ss:Underline': 'Single' },
  s: { 'ss:StrikeThrough': '1' },
  sub: { 'ss:VerticalAlign': 'Subscript' },
  sup: { 'ss:VerticalAlign': 'Superscript' },
});
const fontNames = { Face: 'ss:FontName', Size: 'ss:Size', Color: 'ss:Color' };

function lookOf(name: string, attributes: string): FontChange {
  if (name !== 'font') return looks[name] ?? {};
  const given = Object.entries(fontNames).flatMap(([attribute, own]) => {
    const value = new RegExp(`\\b${attribute}="([^"]*)"`, 'i').exec(attributes)?.[1];
    return value ? [[own, decodeXml(value)]] : [];
  });
  return Object.fromEntries(given);
}

export function piecesOf(page: string): Piece[] {
  const around: FontChange[] = [{}];
  const pieces: Piece[] = [];
  for (const [text, closes, name, attributes = ''] of page.matchAll(piece)) {
    const look = around.at(-1)!;
    if (name === undefined) pieces.push({ text: decodeXml(text), look });
    else if (closes) {
      if (around.length > 1) around.pop();
    } else if (name.toLowerCase() === 'br') pieces.push({ text: '\n', look });
    else if (!attributes.endsWith('/')) around.push({ ...look, ...lookOf(name.toLowerCase(), attributes) });
  }
  return pieces;
}
