/*
 * Reads fonts from installed npm packages and hands them over as bytes with their length. Nothing
 * is read until an export is called.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { FontStream } from '../index.ts';

const packages = join(import.meta.dirname, '..', '..', 'node_modules');

const fontOf =
  (path: string): (() => FontStream) =>
  () => {
    // Every call reads the file again into its own array, so tests share no bytes.
    const data = new Uint8Array(readFileSync(join(packages, path)));
    return { data, size: data.length };
  };

/** Fonts for tests. This one has instructions for TrueType's interpreter. */
export const hintedFont = fontOf('dejavu-fonts-ttf/ttf/DejaVuSans.ttf');
export const postScriptFont = fontOf('source-serif-pro/OTF/SourceSerifPro-Regular.otf');
export const arabicFont = fontOf('@expo-google-fonts/amiri/400Regular/Amiri_400Regular.ttf');
export const mathFont = fontOf('@expo-google-fonts/stix-two-math/400Regular/STIXTwoMath_400Regular.ttf');
