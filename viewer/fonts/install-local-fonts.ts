import { Base64 } from '#pravik/common/base/codecs/Base64.ts';
import { ownBytes } from '../bytes.ts';
import { type FontRecord, readRecords, recordFor, writeRecords } from './font-records.ts';
import type { LocalFonts } from './local-fonts.ts';

/** What the font-list script has put on the page of an editor that is loading. */
export interface FontListPage {
  /** The font-selection list, as base64 text. */
  g_fonts_selection_bin: string;
}

export interface InstalledFonts {
  /** The names of the families. */
  installed: string[];
  /** Their files by their addresses, which are to be revoked with the document. */
  files: Map<string, Uint8Array>;
  /** The font-selection list that has them. */
  list: string;
}

/**
 * Puts the user's fonts into the font list of an editor. A family that the pack has itself is left out; one that the pack
 * only stands in for comes before its stand-in.
 */
export function installLocalFonts(page: FontListPage, { families }: LocalFonts): InstalledFonts {
  const { records, tail } = readRecords(Base64.decode(page.g_fonts_selection_bin));
  const template = records[0];
  if (!template) throw new Error('the font list is empty');
  const pack = new Set(records.map(({ name }) => name.toLowerCase()));
  const missing = families.filter(({ name }) => !pack.has(name.toLowerCase()));
  const files = new Map<string, Uint8Array>();
  const added = missing.flatMap(({ name, styles, infos }) =>
    [...styles].map(([slot, bytes]): FontRecord => {
      const url = URL.createObjectURL(new Blob([ownBytes(bytes)], { type: 'font/ttf' }));
      files.set(url, bytes);
      return { name, names: [], rest: recordFor(template.rest, url, infos.get(slot)!) };
    }),
  );
  page.g_fonts_selection_bin = Base64.encode(writeRecords([...added, ...records], tail));
  const list = page.g_fonts_selection_bin;
  return { installed: missing.map(({ name }) => name), files, list };
}
