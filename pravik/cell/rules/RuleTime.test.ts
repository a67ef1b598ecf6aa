/*
 * Checks on a fake clock when RuleTime answers null and when it asks for another drawing. Each
 * drawing runs its rules twice, so a single slow rule meets null in the second pass.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { CConditionalFormattingRule } from './CConditionalFormattingRule.ts';
import { RuleTime } from './RuleTime.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// 400 is over the 300 for one formula; 60 formulas of 50 pass the 2000 for a drawing after 41
// runs.
it.each([
  ['one formula that takes long', 1, 400],
  ['many formulas', 60, 50],
])('asks rules once more where the page was slow: %s', (_name, count, longest) => {
  const rules = Array.from({ length: count }, () => new CConditionalFormattingRule());
  let [clock, takes] = [0, longest];
  vi.spyOn(performance, 'now').mockImplementation(() => clock);
  let answers: unknown[] = [];
  const draw = vi.fn(() => {
    answers = [...rules, ...rules].map((rule) => time.run(rule, () => (clock += takes)));
  });
  const time = new RuleTime(draw);
  draw();
  expect(answers).toContain(null);
  takes = 1;
  vi.runAllTimers();
  expect([draw.mock.calls.length, answers.includes(null)]).toEqual([2, false]);
  // Nobody waits for those that take long again and again.
  takes = longest;
  draw();
  vi.runAllTimers();
  vi.runAllTimers();
  // The third drawing used up the chance, so the fourth asks for no fifth.
  expect([draw.mock.calls.length, answers.includes(null)]).toEqual([4, true]);
});
