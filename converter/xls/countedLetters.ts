import { decoderFor } from '../package/codePages.ts';
import type { Cursor, RichText } from './Cursor.ts';

// The texts of older files tell how many bytes they have. Some programs count the letters instead, and name a code page that
// lacks them: those of East Asia have two bytes each.

const eastAsianPages = [932, 936, 950, 949];

/** A text that has as many letters as were counted, and no broken one. */
function decodeCounted(bytes: Uint8Array, count: number): string | undefined {
  const texts = eastAsianPages.map((page) => decoderFor(page).decode(bytes));
  return texts.find((text) => text.length === count && !text.includes('\ufffd'));
}

/** The text at the end of a record; with runs, their number and two bytes for each stand behind it. */
export function lastText(body: Cursor, count: number, hasRuns = false): RichText {
  const { bytes, pos, left, form } = body;
  for (let length = count; form.isOld && length <= 2 * count; length++) {
    const rest = hasRuns ? 1 + 2 * (bytes[pos + length] ?? 0) : 0;
    if (length + rest !== left) continue;
    const text = length > count ? decodeCounted(bytes.subarray(pos, pos + length), count) : undefined;
    if (text === undefined) break;
    body.skip(length);
    return { text, runs: [] };
  }
  return body.letters(count);
}
