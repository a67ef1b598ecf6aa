// What the list of macros makes of names and of the modules of other programs.

/** The templates of what somebody begins. */
export const newMacro = '(function()\n{\n    \n})();';
export const newFunction =
  '(function()\n{\n\t/**\n\t * Function that returns the argument\n\t * @customfunction\n\t * @param {any} arg Any data.\n     * @returns {any} The argumet of the function.\n\t*/\n\tfunction myFunction(arg) {\n\t\t\n\t    return arg;\n\t}\n\tApi.AddCustomFunction(myFunction);\n})();';

/** The number for a new name: one more than the highest behind the given words. */
export function nextNumber(names: readonly string[], words: readonly string[]): number {
  const numbers = names.map((name) => {
    const word = words.find((one) => name.startsWith(one));
    const digits = word === undefined ? undefined : /^\s*(\d+)/.exec(name.slice(word.length))?.[1];
    return Number(digits ?? 0);
  });
  return Math.max(0, ...numbers) + 1;
}

const entities: Readonly<Record<string, string>> = { amp: '&', lt: '<', gt: '>', apos: "'", quot: '"' };
const decode = (text: string): string => text.replace(/&(amp|lt|gt|apos|quot);/g, (_, name: string) => entities[name]!);

const between = (text: string, start: string, end: string): string => {
  const from = text.indexOf(start);
  if (from < 0) return '';
  const rest = text.slice(from + start.length);
  const to = rest.indexOf(end);
  return to < 0 ? '' : rest.slice(0, to);
};

/** A module of another program's macros as a macro that says what the module did. */
const stubOf = (source: string): string =>
  `(function()\n{\n\t/* Enter your code here. */\n})();\n\n/*\nExecution of VBA commands does not support.\n${source.replaceAll('*/', '* /')}*/`;

/** The modules in the XML that tells them, but for those whose names are taken. */
export function importModules(xml: string, taken: readonly string[]): { name: string; value: string }[] {
  const parts = xml.split('<Module ').slice(1);
  return parts
    .filter((part) => part.includes('Type="Procedural"') || part.includes('Type="Class"'))
    .flatMap((part) => {
      const name = decode(between(part, 'Name="', '"'));
      if (taken.includes(name)) return [];
      const source = decode(between(part, '<SourceCode>', '</SourceCode>')).replace(/^Attribute [^\r]*\r\n/gm, '');
      return [{ name, value: stubOf(source) }];
    });
}

export interface Breakpoint {
  width: number;
  collapseItems: string[];
}

/** The widths of a header below which one caption after the other goes. */
export function breakpointsOf(
  items: readonly { name: string; expanded: number; collapsed: number }[],
  gap: number,
): Breakpoint[] {
  const breakpoints: Breakpoint[] = [];
  let width = items.reduce((sum, { expanded }) => sum + expanded, gap);
  for (const { name, expanded, collapsed } of items) {
    if (expanded === collapsed) continue;
    breakpoints.push({ width, collapseItems: [name, ...(breakpoints.at(-1)?.collapseItems ?? [])] });
    width -= expanded - collapsed;
  }
  return breakpoints;
}

/** What goes at a width. */
export const collapsedAt = (breakpoints: readonly Breakpoint[], width: number): readonly string[] =>
  breakpoints.findLast((one) => one.width > width)?.collapseItems ?? [];
