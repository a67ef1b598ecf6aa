/*
 * Turns the name of a cell style, as files have it, into the caption for the interface. Numbered
 * names are taken apart by a pattern and put into a translated template, the other known ones are
 * looked up in a table, and the rest come back unchanged.
 */
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { strings } from '../../../../common/main/lib/util/strings.ts';

const t = texts('SSE.CellStyles', {
  textNormal: 'Normal',
  textNeutral: 'Neutral',
  textBad: 'Bad',
  textGood: 'Good',
  textInput: 'Input',
  textOutput: 'Output',
  textCalculation: 'Calculation',
  textCheckCell: 'Check Cell',
  textExplanatory: 'Explanatory Text',
  textNote: 'Note',
  textLinkedCell: 'Linked Cell',
  textWarning: 'Warning Text',
  textHeading: 'Heading {0}',
  textTitle: 'Title',
  textTotal: 'Total',
  textAccent: 'Accent{0}',
  textTint: '{0}% - Accent{1}',
  textComma: 'Comma',
  textCurrency: 'Currency',
  textPercent: 'Percent',
});

/** By the names under which files have them. */
const captions: Readonly<Record<string, (() => string) | undefined>> = {
  // Functions, so that a text is read when a caption is asked for and not when the module loads.
  Normal: () => t.textNormal,
  Neutral: () => t.textNeutral,
  Bad: () => t.textBad,
  Good: () => t.textGood,
  Input: () => t.textInput,
  Output: () => t.textOutput,
  Calculation: () => t.textCalculation,
  'Check Cell': () => t.textCheckCell,
  'Explanatory Text': () => t.textExplanatory,
  Note: () => t.textNote,
  'Linked Cell': () => t.textLinkedCell,
  'Warning Text': () => t.textWarning,
  Title: () => t.textTitle,
  Total: () => t.textTotal,
  Comma: () => t.textComma,
  'Comma [0]': () => `${t.textComma} [0]`,
  Currency: () => t.textCurrency,
  'Currency [0]': () => `${t.textCurrency} [0]`,
  Percent: () => t.textPercent,
};

/** How a style that every workbook has is called in the interface; others keep the names that people gave them. */
export function cellStyleCaption(name: string): string {
  // "20% - Accent1" gives tint 20 and number 1; "Heading 2" gives no tint and number 2. Tint is
  // tested first, since tinted names have a number too. Without a match the parts are undefined,
  // and the table decides.
  const [, tint, kind, number] = /^(?:(\d+)% - )?(Heading |Accent)(\d)$/.exec(name) ?? [];
  if (tint) return strings.format(t.textTint, tint, number);
  if (number) return strings.format(kind === 'Accent' ? t.textAccent : t.textHeading, number);
  return captions[name]?.() ?? name;
}
