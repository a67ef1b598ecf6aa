/*
 * Feeds short runs of list paragraphs to one `ListValues` and compares the joined numbers with a
 * line of text. A case may first change the list through `prepare`, and its steps name the level
 * of each paragraph in document order.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { c_oKweMultiLevelNumbering as lists } from '../../common/base/codes/numberingFormats.ts';
import { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import { closeTestDocument, openTestDocument } from '../styles/testing/document.ts';
import type { CNum } from './CNum.ts';
import { ListValues } from './ListValues.ts';

let opened: ReturnType<typeof openTestDocument>;
beforeEach(() => {
  opened = openTestDocument(false);
});
afterEach(closeTestDocument);

/**
 * A number is a level of the first list; 'again' is a paragraph at level 0 of the second list.
 */
type Step = number | 'again';

// With `Restart` 1 on level 2, a paragraph of level 1 leaves its counter alone, hence 1.2.2, while
// one of level 0 clears it, hence 2.1.1.
test.each<[string, (num: CNum) => void, readonly Step[], string]>([
  ['one level', () => {}, [0, 0, 0], '1 2 3'],
  ['a lower level begins anew behind a higher one', () => {}, [0, 1, 1, 0, 1], '1 1.1 1.2 2 2.1'],
  ['a level goes on', (num) => num.SetLvlRestart(1, false), [0, 1, 1, 0, 1], '1 1.1 1.2 2 2.3'],
  ['the first paragraph stands deep', () => {}, [2], '1.1.1'],
  ['a level above that is never counted is no 0', (num) => num.SetLvlStart(0, 0), [1, 0], '1.1 2'],
  ['a level that is left out counts once', () => {}, [0, 2, 0, 2], '1 1.1.1 2 2.1.1'],
  [
    'only some levels let a level begin anew',
    (num) => num.EditLvl(2, (level) => Object.assign(level, { Restart: 1 })),
    [0, 1, 2, 1, 2, 0, 2],
    '1 1.1 1.1.1 1.2 1.2.2 2 2.1.1',
  ],
  ['a list by the same definition begins with its own number, once', () => {}, [0, 0, 'again', 'again'], '1 2 10 11'],
])('%s', (_name, prepare, steps, expected) => {
  const num = opened.numbering.CreateNum();
  num.CreateDefault(lists.Numbered);
  prepare(num);
  const again = num.CreateRestarted(0, 10)!;
  // The counter remembers earlier paragraphs, so each case needs a new one and its steps must run
  // in order.
  const counter = new ListValues(opened.numbering);
  const values = steps.map((step) =>
    counter.next(step === 'again' ? new NumPr(again.Id, 0) : new NumPr(num.Id, step))!.join('.'),
  );
  expect(values.join(' ')).toBe(expected);
});
