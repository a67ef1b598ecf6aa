/*
 * Checks how the font name and colour of cells follow the workbook's theme through a change of
 * schemes, undo, redo and reopening. The first test compares short text descriptions of four
 * cells; the second reopens a workbook without applying any scheme.
 */
import { expect, test } from 'vitest';
import { EFontScheme } from '../../common/base/codes/cellFormatting.ts';
import { GenerateDefaultTheme } from '../../common/format/theme/defaultTheme.ts';
import { getColorSchemeByName } from '../../common/format/theme/userColorSchemes.ts';
import { g_oColorManager } from '../styles/colors.ts';
import { resetDefaultFormat } from '../styles/defaultFormat.ts';
import { Font } from '../styles/Font.ts';
import { makeWorkbook, reopen } from '../testing/workbooks.ts';
import type { Workbook } from './Workbook.ts';

const accent1 = 4;
/** Programs of Japan write the name that the font of the theme has there. */
const japanese = (): Font => Object.assign(new Font(), { fn: 'Gothic', scheme: EFontScheme.fontschemeMinor });

test('cells follow the colours and fonts of the theme, there and back, but for those with a font of their own', () => {
  const { workbook, ws, history } = makeWorkbook({ A1: 'themed', B1: 'own', C1: 'plain' });
  workbook.theme = GenerateDefaultTheme();
  resetDefaultFormat(workbook.theme);
  ws.getRange2('A1')!.setFontcolor(g_oColorManager.getThemeColor(accent1));
  ws.getRange2('B1')!.setFontname('Arial');
  // Gives a line per cell, such as "Arial own 0": font name, whether a scheme is set, and the
  // colour in hex. A font without a colour reads "undefined", as D1 does, since japanese() sets
  // none.
  const looks = (one: Workbook): unknown[] =>
    ['A1', 'B1', 'C1', 'D1'].map((name) => {
      const font = one.aWorksheets[0]!.getRange2(name)!.getFont();
      return `${font.getName()} ${font.getScheme() === EFontScheme.fontschemeNone ? 'own' : 'themed'} ${font.getColor()?.getRgb().toString(16)}`;
    });
  ws.getRange2('D1')!.setFont(japanese());
  const before = looks(workbook);
  // The changed scheme is a duplicate, so the theme still has its former fonts when
  // applyFontScheme gets the new ones.
  const fonts = workbook.theme.themeElements.fontScheme.createDuplicate();
  fonts.minorFont.setLatin('Georgia');
  workbook.applyFontScheme(fonts);
  workbook.applyColorScheme(getColorSchemeByName('Paper'));
  const after = ['Georgia themed a5b592', 'Arial own 0', 'Georgia themed 0', 'Georgia themed undefined'];
  expect(looks(workbook)).toEqual(after);
  // Two steps, one for each scheme applied. D1 got its font before the first description was
  // taken, so it has to keep it here.
  for (let step = 0; step < 2; step++) history.Undo();
  expect(looks(workbook)).toEqual(before);
  for (let step = 0; step < 2; step++) history.Redo();
  expect(looks(reopen(workbook))).toEqual(after);
});

test('a font of the theme keeps the name that the file gives it', () => {
  const { workbook, ws } = makeWorkbook({ A1: 'text' });
  workbook.theme = GenerateDefaultTheme();
  // The name differs from the theme's own, and no font scheme is applied afterwards, so reopening
  // must not put the theme's name in its place.
  ws.getRange2('A1')!.setFont(japanese());
  expect(reopen(workbook).getWorksheet(0)!.getRange2('A1')!.getFont().getName()).toBe('Gothic');
});
