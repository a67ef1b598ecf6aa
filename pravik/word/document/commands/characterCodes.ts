import { historydescription_Document_AddLetter } from '../../../common/base/codes/historyDescriptions.ts';
import type { CDocument } from '../CDocument.ts';

// Characters that no key has are typed by their codes, as lists of characters tell them: "20ac" or "U+20AC" for "€".

const mostDigits = 6;
const sign = 'U+';
const lastCharacter = 0x10ffff;

/** Neither a half of a pair nor what controls a machine, and no code that is still free. */
const isCharacter = (codePoint: number): boolean =>
  codePoint <= lastCharacter && /[^\p{Cc}\p{Cs}\p{Cn}\p{Co}]/u.test(String.fromCodePoint(codePoint));

/** The code that a text ends with, as it is written there, and its character. */
function codeAtEnd(text: string): { readonly written: string; readonly codePoint: number } | null {
  for (let length = Math.min(mostDigits, text.length); length > 1; length--) {
    const digits = text.slice(-length);
    // A number may stand before a code, which is filled up to four digits.
    const isCode = /^[\da-f]+$/i.test(digits) && !(length > 4 && digits.startsWith('0'));
    const codePoint = isCode ? Number.parseInt(digits, 16) : 0;
    if (!isCharacter(codePoint)) continue;
    const isSigned = text.slice(0, -length).toUpperCase().endsWith(sign);
    return { written: text.slice(isSigned ? -length - sign.length : -length), codePoint };
  }
  return null;
}

/**
 * Turns the code before the cursor, or at the end of what is selected, into its character, and any other character into
 * its code.
 */
export function switchCharacterCode(document: CDocument): void {
  const isSelected = document.IsSelectionUse();
  const text = isSelected
    ? (document.GetSelectedText(false, { Numbering: false }) ?? '').replace(/[\r\n]+$/, '')
    : document.getTextBeforeCursor(sign.length + mostDigits);
  const last = [...text].at(-1)?.codePointAt(0) ?? 0;
  if (!isCharacter(last)) return;
  if (isSelected) document.MoveCursorRight();
  // The end of the paragraph was selected, too.
  if (isSelected && !document.getTextBeforeCursor(1)) document.MoveCursorLeft();
  const code = codeAtEnd(text);
  const digits = last.toString(16).toUpperCase().padStart(4, '0');
  const next = code ? [code.codePoint] : Array.from(digits, (digit) => digit.charCodeAt(0));
  document.edit(historydescription_Document_AddLetter, () => document.replaceTyped(code?.written.length ?? 1, next));
}
