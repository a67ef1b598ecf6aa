/** The code point at a place of a text; false in the middle of a character. */
export function fixedCharCodeAt(text: string, index = 0): number | false {
  const code = text.codePointAt(index) ?? Number.NaN;
  if (code >= 0xd800 && code <= 0xdbff)
    throw new Error('High surrogate without following low surrogate in fixedCharCodeAt()');
  return code >= 0xdc00 && code <= 0xdfff ? false : code;
}
