import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import { lettersAlike } from '../../common/text/lettersAlike.ts';
import type { RunPart } from '../paragraph/paragraphEditing.ts';
import { searchCode } from './CSearchPatternEngine.ts';

/** Whether letters stand on the line, above it or below it, as the formatting of their run says. */
type Height = number | undefined;

const mostInOne = 0xffff;
/** One character for each element. */
const read = (elements: readonly CRunElementBase[]): string =>
  elements
    .map((element) => Math.min(Math.max(0, searchCode(element) ?? 0), mostInOne))
    .map((code) => String.fromCharCode(code))
    .join('');

/** How high the letters of a new text stand, which takes the place of another; null where all stand as the first one. */
export function heightsOf(replaced: readonly RunPart[], elements: readonly CRunElementBase[]): Height[] | null {
  const heights = replaced.flatMap(({ run, from, to }) => Array<Height>(to - from).fill(run.Pr.VertAlign));
  if (heights.every((height) => height === heights[0])) return null;
  const signs = replaced.flatMap(({ run, from, to }) => run.Content.slice(from, to));
  return lettersAlike(read(signs), read(elements)).map((place) => heights[place]);
}
