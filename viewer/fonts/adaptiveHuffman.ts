// Prefix codes that learn while they are read: the shorter a code, the more often its symbol has come.

/** Gives the bits of a block, the highest of each byte first. */
export class BitReader {
  private at = 0;
  private left = 0;
  private byte = 0;

  constructor(private readonly data: Uint8Array) {}

  bit(): number {
    if (this.left === 0) {
      if (this.at >= this.data.length) throw new Error('the packed font ends too early');
      this.byte = this.data[this.at++]!;
      this.left = 8;
    }
    return (this.byte >> --this.left) & 1;
  }

  value(bits: number): number {
    let value = 0;
    for (let i = 0; i < bits; i++) value = (value << 1) | this.bit();
    return value;
  }
}

const root = 1;

/**
 * The tree of codes. Nodes stand in the order of their weights, the heaviest first; the two below a node stand side by
 * side. A node that grows changes places with the first of those that weighed as much, so that this stays true.
 */
export class AdaptiveHuffman {
  private readonly up: Int32Array;
  /** The first of the two nodes below; 0 for a leaf. */
  private readonly down: Int32Array;
  private readonly weight: Int32Array;
  private readonly symbol: Int32Array;
  /** Where the leaf of a symbol stands. */
  private readonly leaf: Int32Array;

  constructor(
    private readonly bits: BitReader,
    count: number,
  ) {
    const size = 2 * count;
    this.up = new Int32Array(size);
    this.down = new Int32Array(size);
    this.weight = new Int32Array(size).fill(1);
    // There is no such node: the search for the first one of a weight ends there.
    this.weight[0] = -1;
    this.symbol = new Int32Array(size).fill(-1);
    this.leaf = new Int32Array(count);
    for (let node = 2; node < size; node++) this.up[node] = node >> 1;
    for (let node = root; node < count; node++) this.down[node] = 2 * node;
    for (let symbol = 0; symbol < count; symbol++) {
      this.leaf[symbol] = count + symbol;
      this.symbol[count + symbol] = symbol;
    }
    for (let node = count - 1; node >= root; node--)
      this.weight[node] = this.weight[2 * node]! + this.weight[2 * node + 1]!;
  }

  /** Counts a symbol, as often as a packer expects it. */
  expect(symbol: number, times = 1): void {
    for (let i = 0; i < times; i++) this.grow(this.leaf[symbol]!);
  }

  read(): number {
    let node = root;
    while (this.symbol[node]! < 0) node = this.down[node]! + this.bits.bit();
    const symbol = this.symbol[node]!;
    this.grow(node);
    return symbol;
  }

  private grow(start: number): void {
    const { weight, up } = this;
    let node = start;
    while (node !== root) {
      let first = node;
      while (weight[first - 1] === weight[node]) first--;
      if (first !== node) {
        this.swap(first, node);
        node = first;
      }
      weight[node]!++;
      node = up[node]!;
    }
    weight[root]!++;
  }

  /** What hangs from two places of one weight changes sides. */
  private swap(one: number, other: number): void {
    const { down, symbol } = this;
    const [downOfOne, symbolOfOne] = [down[one]!, symbol[one]!];
    down[one] = down[other]!;
    symbol[one] = symbol[other]!;
    down[other] = downOfOne;
    symbol[other] = symbolOfOne;
    this.follow(one);
    this.follow(other);
  }

  /** What hangs from a place finds it. */
  private follow(node: number): void {
    const symbol = this.symbol[node]!;
    const below = this.down[node]!;
    if (symbol >= 0) this.leaf[symbol] = node;
    else this.up[below] = this.up[below + 1] = node;
  }
}
