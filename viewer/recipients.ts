import { editorApi } from './editor-frame.ts';
import { open } from './state.ts';

const isText = (value: unknown): boolean => typeof value === 'string' || typeof value === 'number';

/** Tells the open document whom its letters go to; gives the number of recipients. */
export function setRecipients(rows: unknown): number {
  const api = open.doc?.docType === 'word' ? editorApi() : null;
  if (!Array.isArray(rows) || !rows.every((row) => Array.isArray(row) && row.every(isText)))
    throw new Error('setRecipients needs rows of texts');
  // Nobody writes letters in a PDF file, which the same editor shows.
  if (!api?.kwe_SetMailMergeData || open.doc?.makeFile) throw new Error('no text document is open');
  api.kwe_SetMailMergeData(rows.map((row: unknown[]) => row.map(String)));
  return Math.max(0, rows.length - 1);
}
