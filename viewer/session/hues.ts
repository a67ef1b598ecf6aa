import { hueOf } from '#pravik/common/base/userColors.ts';

/** Degrees between two colours that nobody takes for the same. */
const leastDistance = 40;

const distance = (one: number, other: number): number => {
  const between = Math.abs(one - other) % 360;
  return Math.min(between, 360 - between);
};

/** The wanted hue, or the one in the middle of the widest gap where somebody has nearly the same. */
function freeHue(taken: readonly number[], wanted: number): number {
  if (taken.every((hue) => distance(hue, wanted) >= leastDistance)) return wanted;
  const sorted = [...taken].sort((one, other) => one - other);
  const gaps = sorted.map((hue, index) => ({ hue, size: (sorted[index + 1] ?? sorted[0]! + 360) - hue }));
  const widest = gaps.reduce((best, gap) => (gap.size > best.size ? gap : best));
  return Math.round(widest.hue + widest.size / 2) % 360;
}

/**
 * The hues in which the people of a session show. Each keeps the own one unless somebody who is there has nearly the same.
 * They follow from the session's list alone, so that they are the same for all.
 */
export class Hues {
  private readonly members = new Map<string, { readonly person: string; readonly hue: number }>();

  join(member: string, { id, name }: { readonly id: string; readonly name: string }): void {
    const person = id || name;
    const present = [...this.members.values()];
    const same = present.find((one) => one.person === person);
    const taken = [...new Set(present.map(({ hue }) => hue))];
    this.members.set(member, { person, hue: same?.hue ?? freeHue(taken, hueOf(person)) });
  }
  leave(member: string): void {
    this.members.delete(member);
  }
  of(member: string): number | undefined {
    return this.members.get(member)?.hue;
  }
}
