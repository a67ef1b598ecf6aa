/*
 * Checks what inOwnWords() gives for exact texts, for patterns with a part filled in, and for
 * texts or languages without a translation.
 */
import { expect, test } from 'vitest';
import { inOwnWords } from './ownWords.ts';

// "constructor" must not find what objects inherit.
test.each([
  ['Cancel', 'ru-RU', 'Отмена'],
  ['This version cannot open .abc files.', 'ru', 'Эта версия не открывает файлы .abc.'],
  [
    'The data of the chart could not be opened: The file is damaged and cannot be opened.',
    'ru',
    'Не удалось открыть данные диаграммы: Файл повреждён, открыть его нельзя.',
  ],
  ['a footer ends early', 'ru', 'прочитано не до конца: нижний колонтитул'],
  ['constructor', 'ru', 'constructor'],
  ['Cancel', 'de', 'Cancel'],
])('%s reads in %s as %s', (text, language, own) => {
  expect(inOwnWords(text, language)).toBe(own);
});
