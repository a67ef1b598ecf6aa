/*
 * Types and deletes letters in a small run under a clock that moves only when told, and checks
 * which of the many points count as one undo step. The helpers open a point for each key press,
 * record a change in it and apply that change, so the run's text shows what the history holds or
 * has taken back. Later cases cover compositions and the questions that automatic corrections ask.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  historydescription_Document_AddLetter,
  historydescription_Document_AutoCorrectCommon,
  historydescription_Document_BackSpaceButton,
  historydescription_Document_CompositeInput,
  historydescription_Document_CompositeInputReplace,
} from '../base/codes/historyDescriptions.ts';
import { historyitem_ParaRun_AddItem, historyitem_ParaRun_RemoveItem } from '../base/codes/historyItems.ts';
import { setHistory } from '../base/globals.ts';
import type { CHistory } from './CHistory.ts';
import { CChangesContentBase } from './changes/CChangesContentBase.ts';
import { openDocument } from './testing/boxes.ts';

interface Letter {
  letter: string;
  Get_Id(): string;
  IsSpace(): boolean;
  GetCodePoint(): number;
}

const makeLetter = (letter: string): Letter => ({
  letter,
  Get_Id: () => letter,
  IsSpace: () => letter === ' ',
  GetCodePoint: () => letter.codePointAt(0)!,
});

class Run {
  letters: Letter[] = [];

  Get_Id(): string {
    return 'run';
  }

  get text(): string {
    return this.letters.map(({ letter }) => letter).join('');
  }
}

class RunChange extends CChangesContentBase<Run, Letter> {
  declare Type: number;

  constructor(changed: Run, position: number, letters: Letter[], isAdd = true) {
    super(changed, position, letters, isAdd);
    this.Type = isAdd ? historyitem_ParaRun_AddItem : historyitem_ParaRun_RemoveItem;
  }

  /**
   * Hands out the live array and not a copy, since redo and undo have to change the very letters
   * that `text` joins.
   */
  protected private_GetChangedArray(): Letter[] {
    return this.Class.letters;
  }
}

let history: CHistory;
let run: Run;
beforeEach(() => {
  // The clock must be faked before any point is made: pauses are measured between the times of
  // points.
  vi.useFakeTimers();
  ({ history } = openDocument());
  run = new Run();
});
afterEach(() => {
  vi.useRealTimers();
  setHistory(null);
});

/**
 * One point for each letter, 150 ms apart and so well under the 2000 ms that would split a step.
 * Without `at`, the text goes to the end of the run as it is at the call.
 */
function type(text: string, at = run.letters.length, description = historydescription_Document_AddLetter): void {
  for (const letter of text) {
    vi.advanceTimersByTime(150);
    history.Create_NewPoint(description);
    const change = new RunChange(run, at++, [makeLetter(letter)]);
    history.Add(change);
    change.Redo();
  }
}

function backspace(): void {
  vi.advanceTimersByTime(150);
  history.Create_NewPoint(historydescription_Document_BackSpaceButton);
  // Needs a letter in the run. From "abcd" the positions are 3, 2 and 1: each removal ends where
  // the one before it began, which lets them join.
  const change = new RunChange(run, run.letters.length - 1, [run.letters.at(-1)!], false);
  history.Add(change);
  change.Redo();
}

/** The texts that one undo after the other shows. */
function undoSteps(): string[] {
  const steps: string[] = [];
  while (history.Undo()) steps.push(run.text);
  return steps;
}

const wait = (): void => void vi.advanceTimersByTime(5000);
const save = (): void => history.Set_SavedIndex(history.Index);

// The edits are functions because the table is built before `beforeEach` has made a run. In "to be
// or" the second space still belongs to "be", but a letter behind a space starts a new step, which
// gives three steps.
test.each<[string, (() => void)[], string[]]>([
  ['word by word', [() => type('to be  or')], ['to be  ', 'to ', '']],
  ['after a pause', [() => type('some'), wait, () => type('thing')], ['some', '']],
  ['after a move of the cursor', [() => type('end'), () => type('be', 0)], ['end', '']],
  ['after a save', [() => type('sa'), save, () => type('ved')], ['sa', '']],
  ['after deletions, which are one step', [() => type('abcd'), backspace, backspace, backspace], ['abcd', '']],
])('typing is undone %s', (_, edits, steps) => {
  for (const edit of edits) edit();
  expect(undoSteps()).toEqual(steps);
});

test('a composition is undone as a whole, or taken back while it is under way', () => {
  type('a');
  type('n', 1, historydescription_Document_CompositeInput);
  type('ih', 2, historydescription_Document_CompositeInputReplace);
  // The three changes are "n", "i" and "h": the walk back passes the replacing points and ends
  // with the one that opened the composition. The second call finds the plain "a" there and gives
  // null.
  expect(history.UndoCompositeInput()).toHaveLength(3);
  expect([run.text, history.Can_Redo()]).toEqual(['a', true]);
  expect(history.UndoCompositeInput()).toBeNull();
  history.Redo();
  expect(undoSteps()).toEqual(['a', '']);
});

test('corrections ask what was typed just now', () => {
  type('ab');
  expect(history.checkAsYouTypeEnterText(run, 2)).toBe(true);
  expect(history.checkAsYouTypeEnterText(run, 2, 0x62)).toBe(true);
  expect(history.checkAsYouTypeEnterText(run, 2, 0x61)).toBe(false);
  expect(history.checkAsYouTypeEnterText(run, 1)).toBe(false);
  type(' ');
  const [a, b] = run.letters;
  // The space is met first and taken as what set off the correction, so counting starts with "b".
  // "a" is therefore out of reach with a count of 1 and found with 2. "b" is 150 ms older than the
  // space: within 500, but not within 100.
  expect(history.CheckAsYouTypeAutoCorrect(b!, 1, 500)).toBe(true);
  expect(history.CheckAsYouTypeAutoCorrect(a!, 1)).toBe(false);
  expect(history.CheckAsYouTypeAutoCorrect(a!, 2)).toBe(true);
  expect(history.CheckAsYouTypeAutoCorrect(b!, 1, 100)).toBe(false);
  // A correction's own point is stepped over, so "b" is still the last letter before the space.
  history.Create_NewPoint(historydescription_Document_AutoCorrectCommon);
  expect(history.private_IsPointDoAutoCorrect(history.Index)).toBe(true);
  expect(history.CheckAsYouTypeAutoCorrect(b!, 1, 500)).toBe(true);
});
