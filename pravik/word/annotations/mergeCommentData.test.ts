/*
 * Turns short notations into comment data, merges them and compares the notation of the result, so
 * that a case is a row of strings.
 */
import { expect, test } from 'vitest';
import { CCommentData } from './CCommentData.ts';
import { mergeCommentData, withOtherAnswers } from './mergeCommentData.ts';

/** "Why?!(1:So,2:Because)": "!" stands behind a settled text, and the time before an answer. */
function read(text: string): CCommentData {
  // Any part may be missing, so the pattern matches every string and exec never gives null:
  // "Why?!(1:So)" splits into "Why?", "!" and "1:So".
  const [, words = '', settled, answers = ''] = /^([^!(]*)(!?)\(?([^)]*)/.exec(text)!;
  const data = Object.assign(new CCommentData(), { m_sText: words, m_bSolved: settled === '!' });
  // Splitting an empty string would give one empty answer.
  for (const answer of answers ? answers.split(',') : []) {
    const [time = '', said = ''] = answer.split(':');
    data.Add_Reply(Object.assign(new CCommentData(), { m_sText: said, m_sTime: time }));
  }
  return data;
}
function write({ m_sText, m_bSolved, m_aReplies }: CCommentData): string {
  const answers = m_aReplies.map((reply) => `${reply.m_sTime}:${reply.m_sText}`);
  return m_sText + (m_bSolved ? '!' : '') + (answers.length ? `(${answers})` : '');
}

test.each([
  ['both answer', 'Why?', 'Why?(1:So)', 'Why?(2:Oh)', 'Why?(2:Oh,1:So)'],
  ['one changes the text, the other settles it', 'Why?', 'Who?', 'Why?!', 'Who?!'],
  ['one answers, the other deletes an answer', 'Why?(1:So)', 'Why?(1:So,2:Oh)', 'Why?', 'Why?(2:Oh)'],
  ['an answer is changed and deleted', 'Why?(1:So)', 'Why?(1:Yes)', 'Why?', 'Why?(1:Yes)'],
  ['an answer is deleted and changed', 'Why?(1:So)', 'Why?', 'Why?(1:Yes)', 'Why?(1:Yes)'],
  ['answers of files have the same time', 'Why?(:a,:b)', 'Why?(:a,:c)', 'Why?(:a,:b,3:d)', 'Why?(:a,:c,3:d)'],
])('what two make of a comment at once is all there: %s', (_name, old, own, others, expected) => {
  // The others' version goes in as the change and one's own as the current state, so their answers
  // come first: 2:Oh before 1:So.
  expect(write(mergeCommentData(read(others), read(old), read(own)))).toBe(expected);
});

// 60001 and 60000 fall in the same minute, so they count as one answer, which keeps its own time.
// Null means that the other document adds nothing.
test.each([
  ['Why?(1:So,3:Oh)', 'Why?(1:So,2:Because)', 'Why?(1:So,2:Because,3:Oh)'],
  ['Why?(60001:So)', 'Why?!(60000:So)', 'Why?!(60001:So)'],
  ['Why?!(1:So)', 'Why?(1:So)', null],
])('"%s" and "%s" of another document are "%s"', (own, other, expected) => {
  const merged = withOtherAnswers(read(own), read(other));
  expect(merged && write(merged)).toBe(expected);
});
