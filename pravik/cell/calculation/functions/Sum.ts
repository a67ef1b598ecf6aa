/** The share of all that was added which the rounding of amounts to binary digits can make up. */
const noise = 2 ** -52;

/** What an addition rounds away. */
export const lostBy = (total: number, value: number): number => {
  const next = total + value;
  return Math.abs(total) >= Math.abs(value) ? total - next + value : value - next + total;
};

/** A sum with what its additions rounded away. Of amounts that cancel each other out, nothing is left. */
export function exactSum(total: number, lost: number, size: number): number {
  const value = total + lost;
  // Beyond all numbers nothing is lost any more.
  if (Number.isNaN(value)) return total;
  return Number.isInteger(value) || Math.abs(value) > size * noise ? value : 0;
}

/** Adds numbers as people do it on paper. */
export class Sum {
  private total = 0;
  private lost = 0;
  private size = 0;

  add(value: number): this {
    this.lost += lostBy(this.total, value);
    this.total += value;
    this.size += Math.abs(value);
    return this;
  }

  copy(): Sum {
    return Object.assign(new Sum(), this);
  }

  /** This sum with another one. */
  with({ total, lost, size }: Sum): Sum {
    const sum = this.copy().add(total);
    sum.lost += lost;
    sum.size += size - Math.abs(total);
    return sum;
  }

  get value(): number {
    return exactSum(this.total, this.lost, this.size);
  }
}

export const sumOf = (numbers: readonly number[]): number =>
  numbers.reduce((sum, number) => sum.add(number), new Sum()).value;
