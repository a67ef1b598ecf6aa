import { lazy } from '../../common/base/lazy.ts';

const segmenter = lazy(() => new Intl.Segmenter(undefined, { granularity: 'grapheme' }));

/** How many signs a text has, as people count them. */
export const countSigns = (text: string): number => [...segmenter().segment(text)].length;

/** How much of a text each of its signs takes. */
export const signLengths = (text: string): number[] =>
  Array.from(segmenter().segment(text), ({ segment }) => segment.length);

/** The beginning of a text, with no more signs than that. */
export function firstSigns(text: string, count: number): string {
  if (text.length <= count) return text;
  let left = count;
  for (const { index } of segmenter().segment(text)) if (left-- === 0) return text.slice(0, index);
  return text;
}
