/** The cipher of older office files: what comes out is mixed into the bytes. */
export class Rc4 {
  private readonly state = Uint8Array.from({ length: 256 }, (_, index) => index);
  private i = 0;
  private j = 0;

  constructor(key: Uint8Array) {
    const { state } = this;
    for (let i = 0, j = 0; i < 256; i++) {
      const value = state[i]!;
      j = (j + value + key[i % key.length]!) & 255;
      state[i] = state[j]!;
      state[j] = value;
    }
  }

  private next(): number {
    const { state } = this;
    this.i = (this.i + 1) & 255;
    const value = state[this.i]!;
    this.j = (this.j + value) & 255;
    const other = state[this.j]!;
    state[this.i] = other;
    state[this.j] = value;
    return state[(value + other) & 255]!;
  }

  /** Encrypts what is plain, and the other way round. */
  apply(bytes: Uint8Array): void {
    for (let at = 0; at < bytes.length; at++) bytes[at]! ^= this.next();
  }

  skip(count: number): void {
    for (let left = count; left > 0; left--) this.next();
  }
}
