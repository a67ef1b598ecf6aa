import { expect, test } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { rtfToPackage } from './index.ts';
import { mail } from './testing/mail.ts';

const text = String.raw`{\rtf1\ansi{\fonttbl{\f0 Arial;}}{\colortbl;\red255;}{\stylesheet{\s0 Normal;}{\s1\b Heading;}}
{\*\listtable{\list{\listlevel\levelnfc0{\leveltext\'02\'00.;}{\levelnumbers\'01;}\li720}\listid7}}{\info{\title x}{\author y}}
\sectd{\header\pard top\par}\pard one {\b two}\par{\listtext\pard 1.\tab}\ls1 three{\footnote\pard four}\par
{\shp{\*\shpinst{\sp{\sn a}{\sv 1}}{\shptxt\pard five\par}}}\pard{\field{\*\fldinst PAGE}{\fldrslt six}}\par\pard seven\par}`;
const words = ['top', 'one', 'two', 'three', 'four', 'five', 'six', 'seven'];

/** What a file says of its damage, and the words that no part of it has. */
function read(file: string): { losses: string[]; missing: string[] } {
  const losses: string[] = [];
  const archive = ZipArchive.open(rtfToPackage(new TextEncoder().encode(file), (line) => losses.push(line)))!;
  const parts = archive.files.map((name) => new TextDecoder().decode(archive.getFile(name)!)).join('');
  return { losses, missing: words.filter((word) => !parts.includes(word)) };
}
const without = (file: string, ...places: number[]): string =>
  [...file].filter((_, at) => !places.includes(at)).join('');
const bracesOf = (file: string): number[] => [...file.matchAll(/(?<!\\)[{}]/g)].map(({ index }) => index);

const files = test.each([
  ['a text', text],
  ['a mail', mail],
]);

files('%s that is whole is left alone', (_what, file) => expect(read(file)).toEqual({ losses: [], missing: [] }));

test('what stands behind the end of a file is no text', () => {
  const behind = (rest: string): ReturnType<typeof read> => read(`${text.replace('seven', '')}${rest}`);
  expect(behind('\r\n 8$DM seven')).toEqual({ losses: [], missing: ['seven'] });
  expect(behind(' seven}')).toEqual({ losses: ['the text is damaged'], missing: [] });
});

files('%s loses no word with a brace', (_what, file) => {
  for (const place of bracesOf(file).slice(1)) {
    const { losses, missing } = read(without(file, place));
    expect({ place, isTold: losses.length > 0, missing }).toEqual({ place, isTold: true, missing: [] });
  }
});

files('%s that lacks two braces loses nothing without a word', (_what, file) => {
  const braces = bracesOf(file);
  let lost = 0;
  for (const [index, one] of braces.entries())
    for (const other of index === 0 ? [] : braces.slice(index + 1)) {
      const { losses, missing } = read(without(file, one, other));
      lost += missing.length;
      if (losses.length === 0) expect({ one, other, missing }).toEqual({ one, other, missing: [] });
    }
  // Hardly any, and these are told.
  expect(lost).toBeLessThan(4);
});
