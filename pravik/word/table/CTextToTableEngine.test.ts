import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { c_oKweTextToTableSeparator } from '../../common/base/codes/textFormatting.ts';
import { CTextToTableEngine } from './CTextToTableEngine.ts';

beforeAll(useFontPack);

const { Paragraph, Tab, Symbol: symbol } = c_oKweTextToTableSeparator;

test.each<[text: string[], found: string, type: number, columns: number, places: number]>([
  [['a\tb\tc', 'd\te'], 'tab', Tab, 3, 3],
  [['a;b', 'c;d;e;f'], 'semicolon', symbol, 4, 4],
  [['a b', 'c'], '', Paragraph, 1, 0],
])('%j is parted by its separators', (lines, found, type, columns, places) => {
  const document = doc([100, 100], ...lines.map((line) => p(line)));
  const engine = new CTextToTableEngine();
  const read = (): void => {
    for (const element of document.Content) element.CalculateTextToTable(engine);
  };
  engine.SetCheckSeparatorMode();
  read();
  expect([engine.HaveTab() && 'tab', engine.HaveSemicolon() && 'semicolon'].filter(Boolean).join()).toBe(found);
  engine.SetCalculateTableSizeMode(type, 59);
  read();
  engine.SetConvertMode(type, 59);
  read();
  expect([engine.MaxCols, engine.ParaPositions.length]).toEqual([columns, places]);
});
