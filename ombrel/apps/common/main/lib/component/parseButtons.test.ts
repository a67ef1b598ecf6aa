/*
 * Checks which buttons parseButtons makes from the options of a window and which of them get the
 * class "primary", for plain names as well as records.
 */
import { expect, test } from 'vitest';
import { parseButtons, type WindowOptions } from './Window.ts';

/**
 * Puts value and classes in one string, so a button without classes leaves a space after its
 * colon, as in "cancel: ".
 */
const classesOf = (options: WindowOptions): string[] =>
  parseButtons(options).map(({ value, cls }) => `${value}: ${cls}`);

test.each<[string, WindowOptions, string[]]>([
  ['"ok" is the one that Enter presses', { buttons: ['ok', 'cancel'] }, ['ok: primary', 'cancel: ']],
  ['without "ok" there is none', { buttons: ['yes', 'no'] }, ['yes: ', 'no: ']],
  ['several can be', { buttons: ['yes', 'no'], primary: ['yes', 'no'] }, ['yes: primary', 'no: primary']],
  [
    'records are judged by their value',
    {
      buttons: [
        { value: '1', caption: 'Add' },
        { value: '0', cls: 'wide' },
      ],
      primary: '1',
    },
    ['1: auto primary', '0: auto wide'],
  ],
  ['a record without a value gives no button', { buttons: [{ caption: 'Nothing' }, null, 'ok'] }, ['ok: primary']],
])('of the buttons of a window, %s', (_, options, expected) => {
  expect(classesOf(options)).toEqual(expected);
});
