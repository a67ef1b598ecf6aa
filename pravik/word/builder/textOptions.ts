import { options } from '../../common/builder/arguments.ts';
import type { TextOptions } from '../paragraph/textRecords.ts';

/** What parts the pieces of a text from each other, where a script says nothing else. */
const usual = {
  Numbering: true,
  Math: true,
  TableCellSeparator: '\t',
  TableRowSeparator: '\r\n',
  ParaSeparator: '\r\n',
  TabSymbol: '\t',
  NewLineSeparator: '\r',
} as const;

export const textOptions = options(
  `{ ${Object.entries(usual)
    .map(([name, value]) => `${name}?: ${typeof value}`)
    .join('; ')} }`,
);

export function readTextOptions(given: Readonly<Record<string, unknown>>): TextOptions {
  const entries = Object.entries(usual).map(([name, value]) => [
    name,
    typeof given[name] === typeof value ? given[name] : value,
  ]);
  return Object.fromEntries(entries) as TextOptions;
}
