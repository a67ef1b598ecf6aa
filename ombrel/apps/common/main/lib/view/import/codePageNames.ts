/*
 * Turns the number of a code page into a name for the list of encodings. Names made of a script or
 * region and a kind are looked up first, then the Unicode ones, and a number found in neither
 * table is shown as it is.
 */
import { texts } from '../../util/Locale.ts';

const t = texts('Common.Views.OpenDialog.Encodings', {
  western: 'Western European',
  central: 'Central European',
  cyrillic: 'Cyrillic',
  greek: 'Greek',
  turkish: 'Turkish',
  hebrew: 'Hebrew',
  arabic: 'Arabic',
  baltic: 'Baltic',
  vietnamese: 'Vietnamese',
  thai: 'Thai',
  japanese: 'Japanese',
  simplified: 'Chinese (simplified)',
  traditional: 'Chinese (traditional)',
  korean: 'Korean',
});

/**
 * The first part is a key into the translated texts above, so a new region needs an entry there
 * too. The second is shown untranslated.
 */
const names: Readonly<Record<number, readonly [region: keyof typeof t, kind: string] | undefined>> = {
  1252: ['western', 'Windows'],
  1250: ['central', 'Windows'],
  1251: ['cyrillic', 'Windows'],
  1253: ['greek', 'Windows'],
  1254: ['turkish', 'Windows'],
  1255: ['hebrew', 'Windows'],
  1256: ['arabic', 'Windows'],
  1257: ['baltic', 'Windows'],
  1258: ['vietnamese', 'Windows'],
  874: ['thai', 'Windows'],
  932: ['japanese', 'Shift-JIS'],
  936: ['simplified', 'GB18030'],
  949: ['korean', 'EUC-KR'],
  950: ['traditional', 'Big5'],
  51932: ['japanese', 'EUC-JP'],
  50220: ['japanese', 'ISO-2022-JP'],
  850: ['western', 'DOS'],
  852: ['central', 'DOS'],
  866: ['cyrillic', 'DOS'],
  20866: ['cyrillic', 'KOI8-R'],
  21866: ['cyrillic', 'KOI8-U'],
  28592: ['central', 'ISO'],
  28595: ['cyrillic', 'ISO'],
  28597: ['greek', 'ISO'],
  28605: ['western', 'ISO'],
  10000: ['western', 'Macintosh'],
  10007: ['cyrillic', 'Macintosh'],
};
const unicode: Readonly<Record<number, string | undefined>> = {
  65001: 'Unicode (UTF-8)',
  1200: 'Unicode (UTF-16 LE)',
  1201: 'Unicode (UTF-16 BE)',
};

/** What people call an encoding. */
export function codePageName(codePage: number): string {
  // The empty array leaves region undefined for an unlisted number. So 1251 gives "Cyrillic ·
  // Windows" in the default texts, 65001 gives "Unicode (UTF-8)" and 12345 gives "12345".
  const [region, kind] = names[codePage] ?? [];
  return region ? `${t[region]} · ${kind}` : (unicode[codePage] ?? String(codePage));
}
