import { lazy } from '../base/lazy.ts';

// Signs are letters as people count them: with their accents, and an emoji with all that it is made of.

const segmenter = lazy(() => new Intl.Segmenter(undefined, { granularity: 'grapheme' }));

export const signsOf = (text: string): string[] => Array.from(segmenter().segment(text), ({ segment }) => segment);

/** How many signs a text has. */
export const countSigns = (text: string): number => signsOf(text).length;

/** How much of a text each of its signs takes. */
export const signLengths = (text: string): number[] => signsOf(text).map(({ length }) => length);

/** The sign that a place in a text belongs to; nothing behind its end. */
export const signAt = (text: string, at: number): string => segmenter().segment(text).containing(at)?.segment ?? '';

/** Capitals alone tell no number from "12 OAK ST 4", and not every script has them. Banks have names in the numbers of accounts. */
const word = /[^\P{L}\p{Lu}]|(?<!\S)\p{L}{3,}(?!\S)/u;
const account = /^\s*[A-Z]{2}\d\d[\dA-Z\s]*$/;

/** What is too long for its place: a number says the same without its blanks. Those of other texts stay. */
export const packNumber = (text: string): string =>
  /\d/.test(text) && (account.test(text) || !word.test(text)) ? text.replace(/(?<=\d)\s+|\s+(?=\d)/g, '') : text;

/** The beginning of a text, with no more signs than that. */
export function firstSigns(text: string, count: number): string {
  if (text.length <= count) return text;
  let left = count;
  for (const { index } of segmenter().segment(text)) if (left-- === 0) return text.slice(0, index);
  return text;
}
