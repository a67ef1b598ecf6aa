import { KweBrowser } from '../../base/browser.ts';
import type { EditorKeyEvent } from './types.ts';

const [backspace, pageEnd, home, left, up, right, down] = [8, 35, 36, 37, 38, 39, 40];
const ends: Readonly<Record<number, number | undefined>> = {
  [left]: home,
  [right]: pageEnd,
  [up]: home,
  [down]: pageEnd,
};

/**
 * What a key that moves the cursor means, and whether it goes far: by words and paragraphs, or to the ends of the text. On a
 * Mac, Option goes by words, and Command with an arrow to the ends.
 */
export function cursorKeyOf(
  { keyCode, ctrlKey, altKey, metaKey }: EditorKeyEvent,
  isMac = KweBrowser.isMacOs,
): { code: number; isFar: boolean } {
  const end = isMac && metaKey ? ends[keyCode] : undefined;
  if (end !== undefined) return { code: end, isFar: keyCode === up || keyCode === down };
  const isByOption = isMac && altKey && (Object.hasOwn(ends, keyCode) || keyCode === backspace);
  return { code: keyCode, isFar: Boolean(ctrlKey || metaKey || isByOption) };
}
