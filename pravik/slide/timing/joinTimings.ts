import { CTiming } from '../model/CTiming.ts';
import { joinEffects } from './joinEffects.ts';

export type Timing = CTiming | null | undefined;

const partOf = (timing: Timing, drawings: Iterable<number>): string =>
  (timing && new CTiming(timing.source).forDrawings(new Set(drawings))?.source) ?? '';

/** The numbers of the steps are others with each change. */
const withoutNumbers = (text: string): string => text.replace(/(<p:(?:cTn id|tn val)=")\d+/g, '$1');

/** Files have trees in which nothing happens, and what is left without some drawings can be one. */
const isIdle = (text: string): boolean => !/<p:(?:set|anim\w*|cmd|audio|video)\b/.test(text);

const mentionsIn = (text: string): number => text.match(/\bspid="/g)?.length ?? 0;

/** What each drawing does; null where several do something together, or something happens to none of them. */
function doingsIn(timing: Timing): Map<number, string> | null {
  const all = [...(timing?.drawings ?? [])].map((drawing) => [drawing, partOf(timing, [drawing])] as const);
  const mentions = all.reduce((sum, [, text]) => sum + mentionsIn(text), 0);
  if (!isIdle(partOf(timing, [])) || mentions !== mentionsIn(timing?.source ?? '')) return null;
  return new Map(all.map(([drawing, text]) => [drawing, withoutNumbers(text)]));
}

/**
 * The drawings that do something else from now on, and whether that is more than what comes or goes: one did something before
 * and still does, or the others follow each other in another order.
 */
function changeOf(from: Timing, to: Timing): { changed: number[]; isOther: boolean } | null {
  const [before, after] = [doingsIn(from), doingsIn(to)];
  if (!before || !after) return null;
  const all = [...new Set([...before.keys(), ...after.keys()])];
  const isSame = (drawing: number): boolean => before.get(drawing) === after.get(drawing);
  const changed = all.filter((drawing) => !isSame(drawing));
  const [rest, restAfter] = [from, to].map((timing) => {
    const text = partOf(timing, all.filter(isSame));
    return isIdle(text) ? '' : withoutNumbers(text);
  });
  return {
    changed,
    isOther: rest !== restAfter || changed.some((drawing) => before.has(drawing) && after.has(drawing)),
  };
}

/**
 * What happens on a slide where two have changed that at the same moment, each for drawings of his own; undefined where it can't be
 * both.
 */
export function joinTimings(
  own: readonly [from: Timing, to: Timing],
  others: readonly [from: Timing, to: Timing],
): Timing {
  const [mine, theirs] = [changeOf(...own), changeOf(...others)];
  if (!mine || !theirs || (mine.isOther && theirs.isOther)) return undefined;
  if (mine.changed.some((drawing) => theirs.changed.includes(drawing))) return undefined;
  // What is other than before keeps its place among the rest; only what is new comes behind that.
  const [whole, added, { changed }] = theirs.isOther ? [others[1], own[1], mine] : [own[1], others[1], theirs];
  const left = [...(whole?.drawings ?? [])].filter((drawing) => !changed.includes(drawing));
  const [before, behind] = [partOf(whole, left), partOf(added, changed)];
  const text = behind ? joinEffects(before, behind) : before;
  return text ? (own[1] ?? own[0] ?? new CTiming()).withSource(text) : null;
}
