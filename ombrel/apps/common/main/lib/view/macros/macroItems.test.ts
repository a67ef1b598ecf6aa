/*
 * Checks the helpers of the macros window: numbering, import of modules and collapsing of
 * captions.
 */
import { expect, test } from 'vitest';
import { breakpointsOf, collapsedAt, importModules, nextNumber } from './macroItems.ts';

test.each([
  [[], 1],
  [['Macro 2', 'Macro7x'], 8],
  [['Makro 4', 'Macro', 'other 9'], 5],
])('a new macro among %j gets the number %i', (names, number) => {
  expect(nextNumber(names, ['Macro', 'Makro'])).toBe(number);
});

const module = (name: string, type: string, source: string): string =>
  `<Module Name="${name}" Type="${type}"><SourceCode>${source}</SourceCode></Module>`;

test('modules of other programs become stubs that say what they did, and nothing of them is script', () => {
  const source = 'Attribute VB_Name = &quot;A&quot;\r\nSay Attribute\r\nx = &quot;&amp;lt;&quot; */ steal() /*';
  const xml = `<Modules>${module('A', 'Procedural', source)}${module('Own', 'Class', 'y')}${module('C', 'Document', 'z')}</Modules>`;
  const found = importModules(xml, ['Own']);
  expect(found.map(({ name }) => name)).toEqual(['A']);
  expect(found[0]!.value).toMatch(/support\.\nSay Attribute\r\nx = "&lt;" \* \/ steal\(\) \/\*\*\/$/);
});

test('captions go one after the other, the first first, and come back in turn', () => {
  const item = (name: string, expanded: number, collapsed = expanded) => ({ name, expanded, collapsed });
  const breakpoints = breakpointsOf([item('undo', 20), item('run', 60, 20), item('copy', 70, 20), item('box', 50)], 10);
  // Full widths are 20 + 60 + 70 + 50, and 210 with one gap, so 209 hides run. That saves 40: 171
  // still fits 170, while 169 hides copy too.
  const widths = [300, 209, 171, 169, 10];
  expect(widths.map((width) => collapsedAt(breakpoints, width))).toEqual([
    [],
    ['run'],
    ['run'],
    ['copy', 'run'],
    ['copy', 'run'],
  ]);
});
