/*
 * Calls `show` several times on one mark in each case and compares all the answers, since each of
 * them depends on the columns and the row that the earlier calls left in the mark.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { SpeechWorker } from '../../common/view/speech/CWorkerSpeech.ts';
import type { Range } from '../base/Range.ts';
import { makeWorkbook } from '../testing/workbooks.ts';
import { GrownMark } from './GrownMark.ts';
import type { WorkbookView } from './WorkbookView.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  // The cases share this flag, so it is set back after each.
  SpeechWorker.isEnabled = false;
});

// C9 after B9 is a new column in the same row, F2 after F1 a known column in a new row: both
// answer false.
it.each([
  ['the totals of a row that is filled in', ['B9', 'C9', 'D9'], [true, false, false]],
  ['those of the next rows, which have moved down', ['B9', 'C9', 'B10', 'C10'], [true, false, false, false]],
  ['others', ['B9', 'F3', 'H9'], [true, true, true]],
  ['those out of sight alone', ['B2', 'F9'], [false, true]],
  ['all where a screen reader tells of the sheet', ['B2', 'B2', 'F9'], [true, false, true], true],
  ['those that may have taken in something else', ['F1', 'F2'], [true, false], false, true],
])('tells once of %s', (_what, grown, expected, isSpoken = false, isUnsure = false) => {
  SpeechWorker.isEnabled = isSpoken;
  const { ws } = makeWorkbook({});
  const isInView = ({ r1 }: Range): boolean => r1 < 2;
  const mark = new GrownMark({ sheet: ws, isInView, requestOverlay: () => {} } as unknown as WorkbookView);
  expect(grown.map((name) => mark.show([{ ws, range: ws.getRange2(name)!.bbox, isUnsure }]))).toEqual(expected);
});
