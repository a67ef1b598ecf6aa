/*
 * Builds the streams of a small macro project in the form that vbaModules.ts reads, as a folder
 * that can be written to a compound file.
 */
import type { CompoundFolder } from '../writeCompoundFile.ts';

export const bytesOf = (text: string): Uint8Array => new TextEncoder().encode(text);

/** Packs a text with nothing but letters. */
export function pack(content: Uint8Array): Uint8Array {
  const out = [1];
  for (let at = 0; at < content.length; at += 4000) {
    const piece: number[] = [];
    // A zero before each eight bytes says that none of them is a reference.
    for (let i = at; i < Math.min(at + 4000, content.length); i += 8)
      piece.push(0, ...content.subarray(i, Math.min(i + 8, at + 4000)));
    out.push((piece.length - 1) & 255, 0xb0 | ((piece.length - 1) >> 8), ...piece);
  }
  return Uint8Array.from(out);
}

/**
 * The length is put into the lowest of its four bytes, so content must be shorter than 256 bytes.
 */
export const entry = (kind: number, content: readonly number[] | Uint8Array): number[] => [
  ...[kind, 0, content.length, 0, 0, 0],
  ...content,
];
/**
 * The entry 0x2b must come last: listModules adds a module to its result when it meets that one.
 */
export const moduleOf = (name: string, kind: number, offset: number): number[] => [
  ...entry(0x19, bytesOf(name)),
  ...entry(0x1a, bytesOf(name)),
  ...entry(0x31, [offset, 0, 0, 0]),
  ...entry(kind, []),
  ...entry(0x2b, []),
];

/** The folder of a project of one module. */
export const makeProject = (source: string): CompoundFolder => ({
  VBA: { dir: pack(Uint8Array.from(moduleOf('Main', 0x21, 0))), Main: pack(bytesOf(source)) },
  PROJECT: bytesOf('ID'),
});
