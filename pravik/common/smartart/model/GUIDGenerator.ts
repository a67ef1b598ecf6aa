/** A hash of a text of four whole numbers of 32 bits. */
export function cyrb128(text: string): [number, number, number, number] {
  let [a, b, c, d] = [1779033703, 3144134277, 1013904242, 2773480762];
  for (let i = 0; i < text.length; i++) {
    const code = text.charCodeAt(i);
    a = b ^ Math.imul(a ^ code, 597399067);
    b = c ^ Math.imul(b ^ code, 2869860233);
    c = d ^ Math.imul(c ^ code, 951274213);
    d = a ^ Math.imul(d ^ code, 2716044179);
  }
  a = Math.imul(c ^ (a >>> 18), 597399067);
  b = Math.imul(d ^ (b >>> 22), 2869860233);
  c = Math.imul(a ^ (c >>> 17), 951274213);
  d = Math.imul(b ^ (d >>> 19), 2716044179);
  a ^= b ^ c ^ d;
  return [a >>> 0, (b ^ a) >>> 0, (c ^ a) >>> 0, (d ^ a) >>> 0];
}

const shape = /^(.{8})(.{4})(.{4})(.{4})(.{12})$/;

/** Ids that follow from a text: whoever lays the same diagram out finds the same ones. */
export class GUIDGenerator {
  private readonly seed: string;
  private count = 0;

  constructor(seed: string) {
    this.seed = cyrb128(seed).join();
  }

  next(): string {
    const words = cyrb128(`${this.seed} ${this.count++}`).map((word) => word.toString(16).padStart(8, '0'));
    return `{${words.join('').toUpperCase().replace(shape, '$1-$2-$3-$4-$5')}}`;
  }
}
