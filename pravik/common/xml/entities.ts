const characters: Record<string, string | undefined> = {
  quot: '"',
  amp: '&',
  lt: '<',
  gt: '>',
  plusmn: '±',
  laquo: '«',
  raquo: '»',
  micro: 'µ',
  nbsp: '\u00a0',
  copy: '©',
  sup2: '²',
  sup3: '³',
  para: '¶',
  reg: '®',
  deg: '°',
  apos: "'",
};

const ampersand = 0x26;
const semicolon = 0x3b;
/** No reference has more letters between its "&" and the ";" behind it. */
const longestReference = 11;

/** The character of a named entity; the reference as it was written for a name that nobody knows. */
export function entity2char(name: string): string {
  if (name === 'amp') return '&';
  const lower = name.toLowerCase();
  return (Object.hasOwn(characters, lower) && characters[lower]) || `&${name};`;
}

/** The character of a numeric reference, or the reference as written where its number is no character. */
function numericCharacter(reference: string): string {
  const isHex = reference[1] === 'x' || reference[1] === 'X';
  const digits = reference.slice(isHex ? 2 : 1);
  if (!(isHex ? /^[\da-f]+$/i : /^\d+$/).test(digits)) return `&${reference};`;
  const code = Number.parseInt(digits, isHex ? 16 : 10);
  return code > 0 && code <= 0x10ffff ? String.fromCodePoint(code) : `&${reference};`;
}

/** Text with its entity references resolved. Only the fixed names count: a document defines no entities of its own. */
export function decodeXml(text: string): string {
  let at = text.indexOf('&');
  if (at < 0) return text;
  let result = '';
  let from = 0;
  while (at >= 0) {
    let end = at + 1;
    while (end <= at + longestReference && text.charCodeAt(end) !== semicolon && text.charCodeAt(end) !== ampersand)
      end++;
    // Without a reference behind it, the ampersand stands for itself.
    if (text.charCodeAt(end) !== semicolon || end === at + 1) {
      at = text.indexOf('&', at + 1);
      continue;
    }
    const reference = text.slice(at + 1, end);
    result += text.slice(from, at) + (reference[0] === '#' ? numericCharacter(reference) : entity2char(reference));
    from = end + 1;
    at = text.indexOf('&', from);
  }
  return result + text.slice(from);
}

/** Plain text as it would stand in a document, so that decoding gives it back. */
export const encodeXml = (text: string): string => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');

/** The letters between two tags. A line end of two signs is one; who means both writes them as references. */
export const decodeLetters = (text: string): string =>
  decodeXml(text.includes('\r') ? text.replaceAll('\r\n', '\n') : text);
