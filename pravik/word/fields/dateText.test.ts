/*
 * Checks dateText on one fixed moment: years, months, days, weekdays and eras of Asia, quoted
 * text, backslashes and a twelve-hour clock.
 */
import { expect, it } from 'vitest';
import { dateText } from './dateText.ts';

/**
 * Month 11 is December, as months count from 0.
 */
const time = { year: 2026, month: 11, day: 25, hours: 15, minutes: 5, seconds: 0 };

it.each([
  ['EEEE年O月A日星期W', 2052, '二〇二六年十二月二十五日星期五'],
  ['ggge年M月d日(aaa)', 1041, '令和8年12月25日(金)'],
  ['ge.M.d', 1041, 'R8.12.25'],
  ["d MMMM 'bbbb' bbbb", 1033, '25 December bbbb 2569'],
  ["d.\\ MMMM\\ yyyy 'a\\b' \\d", 1031, '25. Dezember 2026 a\\b d'],
  ['yyyy年M月d日 h:mm AM/PM', 1033, '2026年12月25日 3:05 PM'],
])('%s in language %d is %s', (code, language, expected) => {
  expect(dateText(code, time, language)).toBe(expected);
});
