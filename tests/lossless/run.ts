import { readFileSync, writeFileSync } from 'node:fs';
import { loadFontEngine } from '#fontengine/index.ts';
import { useFontPack } from '../fontPack.ts';
import { findLosses, type Loss, lossesBeyond } from './compare.ts';
import { edits } from './edits.ts';
import { readParts } from './parts.ts';

// Measures one file for scripts/lossless.mjs, which reads the losses from the last line.

const [path = '', edit = '', isReversed = '', output] = process.argv.slice(2);
/** Templates, shows and files with macros are read like the usual ones. */
const kinds = { docx: /\.do[ct][xm]$/i, xlsx: /\.xl[st][xm]$/i, pptx: /\.(pp[ts]|pot)[xm]$/i };
const kind = Object.entries(kinds).find(([, names]) => names.test(path))?.[0] ?? '';
await loadFontEngine();
await useFontPack();
const file = new Uint8Array(readFileSync(path));

function measure(name: string): Loss[] | null {
  const expected = readParts(file);
  const saved = edits[name]?.[kind]?.(file, expected);
  if (!saved) return null;
  if (output && name === edit) writeFileSync(output, saved);
  const [before, after] = [expected, readParts(saved)];
  return isReversed ? findLosses(after, before) : findLosses(before, after);
}

let losses = measure(edit);
// An edit that copies tells only what the smallest one leaves alone.
if (losses && edit !== 'letter') losses = lossesBeyond(losses, measure('letter') ?? []);
console.log(`\n${JSON.stringify(losses)}`);
