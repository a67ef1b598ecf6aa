import type { Paragraph } from '../paragraph/Paragraph.ts';

/** How much of the way to a numbered paragraph its number tells: the levels above are part of it, or known already. */
export type NumberContext = 'own' | 'relative' | 'full';

const endsInNumber = /[\p{L}\p{N}]$/u;
const beginsWithNumber = /^[\p{L}\p{N}]/u;

/** The points behind a number end its label, not what refers to it. */
const withoutPoints = (label: string): string => label.replace(/[\s.．]+$/u, '');

/** How many levels of the list both paragraphs have in common. */
function sharedLevels(paragraph: Paragraph, from: Paragraph | null): number {
  const [own, other] = [paragraph.getNumberingCounters() ?? [], from?.getNumberingCounters() ?? []];
  if (!from || from.GetNumPr()?.NumId !== paragraph.GetNumPr()?.NumId) return 0;
  let count = 0;
  while (count < own.length - 1 && own[count] === other[count]) count++;
  return count;
}

/** The number of a paragraph as somebody says it who refers to it from another one. */
export function numberInContext(
  paragraph: Paragraph,
  context: NumberContext,
  from: Paragraph | null = null,
  delimiter = '',
  isWithoutWords = false,
): string {
  const numPr = paragraph.GetNumPr();
  const counters = paragraph.getNumberingCounters();
  const num = numPr?.NumId ? paragraph.LogicDocument?.GetNumbering?.()?.GetNum(numPr.NumId) : null;
  if (!num || !counters) return '';
  const labelOf = (level: number): string => {
    const { Lang } = paragraph.GetNumberingTextPr();
    const label = isWithoutWords
      ? num.getTextWithoutWords(level, counters, Lang)
      : num.GetText(level, counters, false, Lang);
    return withoutPoints(label);
  };
  let number = labelOf(numPr!.Lvl ?? 0);
  if (context === 'own') return number;
  const known = context === 'relative' ? sharedLevels(paragraph, from) : 0;
  /** The highest level that a label names itself. */
  const highest = (level: number): number | undefined => {
    const levels = num.GetLvl(level)?.LvlText.flatMap(({ Value }) => (typeof Value === 'number' ? Value : [])) ?? [];
    return levels.length ? Math.min(...levels) : undefined;
  };
  let told = highest(numPr!.Lvl ?? 0) ?? 0;
  for (let level = told - 1; level >= known; level--) {
    const next = level < told ? highest(level) : undefined;
    if (next === undefined) continue;
    const above = labelOf(level);
    const isApart = endsInNumber.test(above) && beginsWithNumber.test(number);
    number = `${above}${delimiter || (isApart ? '.' : '')}${number}`;
    told = next;
  }
  return number;
}

/** The number that captions have from their chapter, whatever stands around it there. */
export function numberForCaptions(paragraph: Paragraph): string {
  const number = numberInContext(paragraph, 'own', null, '', true);
  return number.replace(/^[^\p{L}\p{N}]+|[^\p{L}\p{N}]+$/gu, '') || '0';
}
