import type { TextChoice } from '#converter/parameters.ts';
import { encodeBase64 } from '#pravik/common/base/codecs/Base64.ts';
import { decodeText, guessCodePage, isBinary } from '#pravik/common/textImport/codePages.ts';
import { cancelled } from './errors.ts';
import { isLongBlank } from './file-kind.ts';
import { hideNotice } from './notice.ts';
import { ownLanguage } from './ownWords.ts';
import type { StageEditor } from './StageEditor.ts';

/** So much of a file shows what is in it. */
const sampleSize = 0x10000;

/** Asks how a file of plain text is read. A text without columns leaves a question only where its encoding does. */
export async function chooseText(
  editor: StageEditor,
  title: string,
  ext: 'csv' | 'txt',
  bytes: Uint8Array,
  signal: AbortSignal,
): Promise<TextChoice> {
  const sample = bytes.subarray(0, sampleSize);
  const { codePage, isSure } = guessCodePage(sample, ownLanguage());
  if (isBinary(sample, codePage) || isLongBlank(bytes)) throw new Error('This file holds no text.');
  // Nothing is between columns where there is nothing.
  const isEmpty = bytes.length <= sampleSize && decodeText(sample, codePage).trim() === '';
  if (isEmpty || (ext === 'txt' && isSure)) return { codePage };
  hideNotice();
  const preview = encodeBase64(sample, 0, sample.length, false);
  const question = { title, type: ext.toUpperCase(), codePage, preview };
  const answer = await editor.ask('text:choose', question, signal);
  if (typeof answer !== 'object' || answer === null) throw cancelled();
  return answer as TextChoice;
}
