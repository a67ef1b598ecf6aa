import type { OdfElement } from '../base/OdfElement.ts';

/** A row or a column of a table, or several equal ones, with what stands around it. */
export interface Line {
  readonly node: OdfElement;
  /** How deep it lies in groups. */
  readonly level: number;
  /** The line behind a closed group, which shows the sign that opens it. */
  readonly isBehindClosed: boolean;
  /** It stands on every page. */
  readonly isTitle: boolean;
}

const mostLevels = 7;

/** The rows or columns of a table, those in groups too. */
export function linesOf(table: OdfElement, kind: 'row' | 'column'): Line[] {
  const lines: Line[] = [];
  let isBehindClosed = false;
  const walk = (around: OdfElement, level: number, isTitle: boolean): void => {
    for (const node of around.children) {
      if (node.name === `table:table-${kind}`) {
        lines.push({ node, level, isBehindClosed, isTitle });
        isBehindClosed = false;
      } else if (node.name === `table:table-${kind}-group`) {
        walk(node, Math.min(level + 1, mostLevels), isTitle);
        isBehindClosed = node.get('table:display') === 'false';
      } else if (node.name === `table:table-header-${kind}s`) walk(node, level, true);
      else if (node.name === `table:table-${kind}s`) walk(node, level, isTitle);
    }
  };
  walk(table, 0, false);
  return lines;
}

/** Attributes of a line in groups. */
export const groupingOf = ({ level, isBehindClosed }: Line): Record<string, number | undefined> => ({
  outlineLevel: level || undefined,
  collapsed: isBehindClosed ? 1 : undefined,
});

/** The first and the last line that stand on every page. */
export function titlesOf(table: OdfElement, kind: 'row' | 'column'): [number, number] | undefined {
  let at = 1;
  let found: [number, number] | undefined;
  for (const { node, isTitle } of linesOf(table, kind)) {
    const next = at + node.count(`table:number-${kind}s-repeated`, 1, 1_048_576);
    if (isTitle) found = [found?.[0] ?? at, next - 1];
    at = next;
  }
  return found;
}
