import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';

// Damage as it happens on the way, and as somebody makes it on purpose: the same numbers always give the same damage.

/** Numbers from 0 up to 1, the same row for each start. */
export function randomFrom(start: number): () => number {
  let state = start >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4_294_967_296;
  };
}

/** Numbers at the edge of what fields hold, or far beyond it. */
const extremes = [
  0, 1, -1, 63, 255, 256, 32_767, 32_768, 65_535, 1_048_577, 2_147_483_647, -2_147_483_648, 4_294_967_295,
];

class Damage {
  constructor(private readonly random: () => number) {}

  below(limit: number): number {
    return Math.floor(this.random() * limit);
  }

  private one<Item>(items: readonly Item[]): Item {
    return items[this.below(items.length)]!;
  }

  /** Bytes that change, fields that hold too much, stretches that are gone, double or swapped, and an early end. */
  bytes(whole: Uint8Array): Uint8Array {
    const { length } = whole;
    if (length < 4) return whole;
    const at = this.below(length);
    const size = 1 + this.below(Math.min(length - at, this.one([4, 64, 2048])));
    const changed = whole.slice();
    const view = new DataView(changed.buffer);
    switch (this.below(8)) {
      case 0:
        return whole.slice(0, at);
      case 1:
        return joined(whole.subarray(0, at), whole.subarray(at + size));
      case 2:
        return joined(whole.subarray(0, at + size), whole.subarray(at));
      case 3:
        changed.copyWithin(this.below(length), at, at + size);
        return changed;
      case 4:
        view.setUint32(Math.min(at, length - 4) & ~1, this.one(extremes), true);
        return changed;
      case 5:
        view.setUint16(Math.min(at, length - 2) & ~1, this.one(extremes), true);
        return changed;
      default:
        for (let i = 0; i <= this.below(4); i++) changed[this.below(length)] = this.below(256);
        return changed;
    }
  }

  /** The same for what a part says: its elements, attributes and numbers. */
  text(whole: string): string {
    const pieces = whole.split(/(?=<)/);
    const at = this.below(pieces.length);
    const count = 1 + this.below(this.one([1, 4, 30]));
    const replaceOne = (pattern: RegExp, by: (found: string) => string): string => {
      const found = [...whole.matchAll(pattern)];
      if (found.length === 0) return whole;
      const { index, 0: text } = this.one(found);
      return whole.slice(0, index) + by(text) + whole.slice(index + text.length);
    };
    switch (this.below(8)) {
      case 0:
        return whole.slice(0, this.below(whole.length));
      case 1:
        return pieces.toSpliced(at, count).join('');
      case 2:
        return pieces.toSpliced(at, 0, ...pieces.slice(at, at + count)).join('');
      case 3:
        return pieces.toSpliced(at, 0, ...pieces.slice(this.below(pieces.length)).slice(0, count)).join('');
      case 4:
        return replaceOne(/ [\w:]+="[^"]*"/g, () => '');
      case 5:
        return replaceOne(/"[^"]*"/g, () => this.one([...whole.matchAll(/"[^"]*"/g)])[0]);
      default:
        return replaceOne(/(?<=["=\s>])-?\d+(\.\d+)?(?=["\s<%a-z])/g, () => String(this.one(extremes)));
    }
  }

  /** One tag that stands there twice, or not at all, has another name or lacks a quote. */
  tag(whole: string): string {
    const tags = [...whole.matchAll(/<\/?[\w:]+[^<>]*>/g)];
    if (tags.length === 0) return whole;
    const { index, 0: tag } = this.one(tags);
    const damaged = [tag + tag];
    if (tag.includes('"')) damaged.push(tag.replace(/"(?=[^"]*$)/, ''));
    // An element that is gone as a whole leaves no trace.
    if (!tag.endsWith('/>')) damaged.push('', tag.replace(/\w(?=[\s>])/, '$&x'));
    return whole.slice(0, index) + this.one(damaged) + whole.slice(index + tag.length);
  }

  /** One brace of rich text that stands there twice, or not at all. */
  brace(whole: Uint8Array): Uint8Array | null {
    const text = new TextDecoder('latin1').decode(whole);
    const braces = [...text.matchAll(/\\.|[{}]/gs)].filter(({ 0: sign, index }) => sign.length === 1 && index > 0);
    if (!text.startsWith('{\\rtf') || braces.length === 0) return null;
    const { index } = this.one(braces);
    const isDoubled = this.below(2);
    return joined(whole.subarray(0, index + isDoubled), whole.subarray(index + 1 - isDoubled));
  }

  file(whole: Uint8Array, isText: boolean): Uint8Array {
    const archive = this.below(8) > 0 ? ZipArchive.open(whole) : null;
    if (!archive && isPage(whole) && this.below(8) > 0) return rewritten(whole, (text) => this.text(text));
    if (!archive) return isText && this.below(2) ? controlWords(this, whole) : this.bytes(whole);
    const name = this.one(archive.files);
    const part = unpacked(archive, name);
    if (!part) return this.bytes(whole);
    archive.addFile(
      name,
      this.below(10) > 0 && isMarkup.test(name) ? rewritten(part, (text) => this.text(text)) : this.bytes(part),
    );
    return archive.save();
  }
}

const isMarkup = /\.(xml|rels|vml)$/;
/** Web pages and workbooks of plain XML are one text. */
const isPage = (file: Uint8Array): boolean => file[0] === '<'.charCodeAt(0);
const rewritten = (part: Uint8Array, rewrite: (text: string) => string): Uint8Array =>
  new TextEncoder().encode(rewrite(new TextDecoder().decode(part)));

/** Changes the number of a control word in rich text. */
function controlWords(damage: Damage, whole: Uint8Array): Uint8Array {
  const text = new TextDecoder('latin1').decode(whole);
  const words = [...text.matchAll(/\\[a-z]+-?\d*/g)];
  if (words.length === 0) return whole;
  const { index, 0: word } = words[damage.below(words.length)]!;
  const number = extremes[damage.below(extremes.length)];
  const changed = text.slice(0, index) + word.replace(/-?\d*$/, String(number)) + text.slice(index + word.length);
  return Uint8Array.from(changed, (letter) => letter.charCodeAt(0));
}

/** Nothing for a part that is damaged already. */
function unpacked(archive: ZipArchive, name: string): Uint8Array | null {
  try {
    return archive.getFile(name);
  } catch {
    return null;
  }
}

function joined(first: Uint8Array, second: Uint8Array): Uint8Array {
  const whole = new Uint8Array(first.length + second.length);
  whole.set(first);
  whole.set(second, first.length);
  return whole;
}

/** A file with one to four damages. */
export function damageFile(file: Uint8Array, random: () => number, isText = false): Uint8Array {
  const damage = new Damage(random);
  let damaged = file;
  for (let i = damage.below(4); i >= 0; i--) damaged = damage.file(damaged, isText);
  return damaged;
}

/** A package or a page with one damaged tag, or rich text with one damaged brace; nothing for a file of another kind. */
export function damageTag(file: Uint8Array, random: () => number): Uint8Array | null {
  const damage = new Damage(random);
  const archive = ZipArchive.open(file);
  if (!archive) return isPage(file) ? rewritten(file, (text) => damage.tag(text)) : damage.brace(file);
  const names = archive.files.filter((name) => isMarkup.test(name));
  if (names.length === 0) return null;
  const name = names[damage.below(names.length)]!;
  archive.addFile(
    name,
    rewritten(archive.getFile(name)!, (text) => damage.tag(text)),
  );
  return archive.save();
}
