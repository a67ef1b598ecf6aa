// SHA-512 for passwords, which are hashed a hundred thousand times: the browser's own takes as long to be asked as to answer.

const blockSize = 128;
const wordBits = 64n;

/** The whole part of a root: of the second or third degree. */
function rootOf(value: bigint, degree: bigint): bigint {
  // A value of b bits is below 2^b, so this start lies above the root and Newton's steps fall
  // towards it: 2 << 128 has 130 bits, which gives 2^66 for a root near 2^64.5.
  let root = 1n << (BigInt(value.toString(2).length) / degree + 1n);
  for (;;) {
    const next = ((degree - 1n) * root + value / root ** (degree - 1n)) / degree;
    // The first step that falls no further shows that the whole part is reached.
    if (next >= root) return root;
    root = next;
  }
}

/** The first 64 bits behind the point of the roots of the first primes, as pairs of 32. */
function constants(count: number, degree: bigint): Int32Array {
  const pairs = new Int32Array(2 * count);
  for (let place = 0, prime = 2; place < count; prime++) {
    let isPrime = true;
    for (let part = 2; part * part <= prime; part++) if (prime % part === 0) isPrime = false;
    if (!isPrime) continue;
    // Shifting by 64 bits per degree multiplies the root by 2^64, and `asUintN` drops the whole
    // part: for the prime 2, 1.41421… leaves 0.41421… times 2^64, whose high half is 0x6a09e667.
    const bits = BigInt.asUintN(64, rootOf(BigInt(prime) << (wordBits * degree), degree));
    pairs[2 * place] = Number(bits >> 32n) | 0;
    pairs[2 * place + 1] = Number(bits & 0xffff_ffffn) | 0;
    place++;
  }
  return pairs;
}

const roundCount = 80;
let start: Int32Array | null = null;
let rounds: Int32Array | null = null;
/**
 * Shared by all calls: the caller fills the first 32 slots for each block, and `mix` overwrites
 * the others before reading them.
 */
const words = new Int32Array(2 * roundCount);

/**
 * Halves are stored signed. Read as unsigned, a few of them add up exactly in a double, and the
 * carry is the sum divided by 2^32: 0xffffffff + 2 gives carry 1 and low half 1.
 */
const low = (value: number): number => value >>> 0;

type Eight = [number, number, number, number, number, number, number, number];

/** Mixes a block of sixteen pairs at the beginning of `words` into a state of eight. */
function mix(state: Int32Array, keys: Int32Array): void {
  for (let at = 32; at < 2 * roundCount; at += 2) {
    const [h15, l15, h2, l2] = [words[at - 30]!, words[at - 29]!, words[at - 4]!, words[at - 3]!];
    const h0 = ((h15 >>> 1) | (l15 << 31)) ^ ((h15 >>> 8) | (l15 << 24)) ^ (h15 >>> 7);
    const l0 = ((l15 >>> 1) | (h15 << 31)) ^ ((l15 >>> 8) | (h15 << 24)) ^ ((l15 >>> 7) | (h15 << 25));
    // A rotation by more than 32 swaps the halves: 61 becomes 29 with high and low exchanged. The
    // last term is a plain shift, so nothing wraps into the high half.
    const h1 = ((h2 >>> 19) | (l2 << 13)) ^ ((l2 >>> 29) | (h2 << 3)) ^ (h2 >>> 6);
    const l1 = ((l2 >>> 19) | (h2 << 13)) ^ ((h2 >>> 29) | (l2 << 3)) ^ ((l2 >>> 6) | (h2 << 26));
    const sum = low(l0) + low(l1) + low(words[at - 13]!) + low(words[at - 31]!);
    words[at] = (h0 + h1 + words[at - 14]! + words[at - 32]! + Math.floor(sum / 0x1_0000_0000)) | 0;
    words[at + 1] = sum | 0;
  }
  let [ah, al, bh, bl, ch, cl, dh, dl] = state as unknown as Eight;
  let [eh, el, fh, fl, gh, gl, hh, hl] = state.subarray(8) as unknown as Eight;
  for (let at = 0; at < 2 * roundCount; at += 2) {
    const s1h = ((eh >>> 14) | (el << 18)) ^ ((eh >>> 18) | (el << 14)) ^ ((el >>> 9) | (eh << 23));
    const s1l = ((el >>> 14) | (eh << 18)) ^ ((el >>> 18) | (eh << 14)) ^ ((eh >>> 9) | (el << 23));
    const t1 = low(hl) + low(s1l) + low((el & fl) ^ (~el & gl)) + low(keys[at + 1]!) + low(words[at + 1]!);
    const t1h = (hh + s1h + ((eh & fh) ^ (~eh & gh)) + keys[at]! + words[at]! + Math.floor(t1 / 0x1_0000_0000)) | 0;
    const t1l = t1 | 0;
    const s0h = ((ah >>> 28) | (al << 4)) ^ ((al >>> 2) | (ah << 30)) ^ ((al >>> 7) | (ah << 25));
    const s0l = ((al >>> 28) | (ah << 4)) ^ ((ah >>> 2) | (al << 30)) ^ ((ah >>> 7) | (al << 25));
    const t2 = low(s0l) + low((al & bl) ^ (al & cl) ^ (bl & cl));
    const t2h = (s0h + ((ah & bh) ^ (ah & ch) ^ (bh & ch)) + Math.floor(t2 / 0x1_0000_0000)) | 0;
    // The old e must reach f before it is overwritten, and d must still be the old one when t1 is
    // added to it, so a to d move only afterwards.
    [hh, hl, gh, gl, fh, fl] = [gh, gl, fh, fl, eh, el];
    const e = low(dl) + low(t1l);
    eh = (dh + t1h + Math.floor(e / 0x1_0000_0000)) | 0;
    el = e | 0;
    [dh, dl, ch, cl, bh, bl] = [ch, cl, bh, bl, ah, al];
    const a = low(t1l) + low(t2 | 0);
    ah = (t1h + t2h + Math.floor(a / 0x1_0000_0000)) | 0;
    al = a | 0;
  }
  const mixed = [ah, al, bh, bl, ch, cl, dh, dl, eh, el, fh, fl, gh, gl, hh, hl];
  for (let at = 0; at < 16; at += 2) {
    const sum = low(state[at + 1]!) + low(mixed[at + 1]!);
    state[at] = (state[at]! + mixed[at]! + Math.floor(sum / 0x1_0000_0000)) | 0;
    state[at + 1] = sum | 0;
  }
}

export function sha512(message: Uint8Array): Uint8Array {
  start ??= constants(8, 2n);
  rounds ??= constants(roundCount, 3n);
  // The least padding is 17 bytes: the 0x80 mark and a length field of 16.
  const length = Math.ceil((message.length + 17) / blockSize) * blockSize;
  const padded = new Uint8Array(length);
  padded.set(message);
  padded[message.length] = 0x80;
  const view = new DataView(padded.buffer);
  // The length counts bits: 0x2000_0000 bytes are 2^32 bits, so the high half is 1 and the shift
  // leaves 0 for the low one.
  view.setUint32(length - 8, Math.floor(message.length / 0x2000_0000));
  view.setUint32(length - 4, message.length << 3);
  // A copy, since `mix` adds each block into its state and `start` must serve the next call.
  const state = start.slice();
  for (let block = 0; block < length; block += blockSize) {
    for (let word = 0; word < 32; word++) words[word] = view.getInt32(block + 4 * word);
    mix(state, rounds);
  }
  const hash = new DataView(new ArrayBuffer(64));
  for (const [place, word] of state.entries()) hash.setInt32(4 * place, word);
  return new Uint8Array(hash.buffer);
}
