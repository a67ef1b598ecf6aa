/*
 * Puts every edit to each kind of file that it is written for, and compares the parts of the file
 * before the edit with those of the saved one. The edit `letter` is the yardstick: its losses are
 * judged as they are, those of other edits together with what `letter` loses on the same kind. The
 * result has to agree with `knownLosses` in both directions. Two more tests give small handmade
 * files to the same comparison, to show what it reports and what it passes over.
 */
import { beforeAll, expect, it } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { makeXlsx } from '#converter/xlsx/testing/makeXlsx.ts';
import { useFontPack } from '../fontPack.ts';
import { findLosses, type Loss, lossesBeyond } from './compare.ts';
import { edits } from './edits.ts';
import { documentFile, presentationFile, workbookFile } from './fixtures.ts';
import { knownLosses } from './knownLosses.ts';
import { readParts } from './parts.ts';

// What authors put into files is still there after an edit and a save. `npm run lossless -- FOLDER` asks the same of real
// files.

beforeAll(useFontPack);

/**
 * Made once while the module loads, before `beforeAll` runs, and shared by all cases, so an edit
 * must leave its input as it is.
 */
const files = { docx: documentFile(), xlsx: workbookFile(), pptx: presentationFile() };
type Kind = keyof typeof files;

function measure(edit: string, kind: Kind): Loss[] {
  // The edit is given these parts too, and they are compared afterwards: an edit that changed them
  // would move the yardstick.
  const expected = readParts(files[kind]);
  const saved = edits[edit]![kind]!(files[kind], expected);
  // Without this, an edit that found nothing to do could not be told from a real save.
  if (!saved) throw new Error('The file has no place for the edit');
  return findLosses(expected, readParts(saved));
}

/**
 * The first item is both the title of the test and the key in `knownLosses`, such as `pptx,
 * paste`; a renamed edit needs its key renamed.
 */
const cases = Object.entries(edits).flatMap(([edit, kinds]) =>
  Object.keys(kinds).map((kind) => [`${kind}, ${edit}`, edit, kind as Kind] as const),
);

it.each(cases)('%s', (name, edit, kind) => {
  // Every kind that any edit covers needs the edit `letter` as well, or `measure` fails here.
  const losses = edit === 'letter' ? measure(edit, kind) : lossesBeyond(measure(edit, kind), measure('letter', kind));
  const found = losses.map(({ part, what }) => `${part}: ${what}`);
  const known = knownLosses[name] ?? [];
  expect(
    found.filter((loss) => !known.includes(loss)),
    'lost',
  ).toEqual([]);
  expect(
    known.filter((loss) => !found.includes(loss)),
    'no longer lost: take it off the list in knownLosses.ts',
  ).toEqual([]);
});

const lines = (first: Uint8Array, second: Uint8Array): string[] =>
  findLosses(readParts(first), readParts(second)).map(({ part, what, count }) => `${count} ${part}: ${what}`);
const run = (text: string, properties = ''): string => `<w:r><w:rPr>${properties}</w:rPr><w:t>${text}</w:t></w:r>`;

it('tells what is lost, and passes over what means the same', () => {
  const list = (number: number, kind: string): string =>
    `<w:abstractNum w:abstractNumId="${number}"><w:lvl w:ilvl="0"><w:numFmt w:val="${kind}"/></w:lvl></w:abstractNum><w:num w:numId="${number}"><w:abstractNumId w:val="${number}"/></w:num>`;
  const body = (number: number, runs: string): string =>
    `<w:p><w:pPr><w:numPr><w:numId w:val="${number}"/></w:numPr></w:pPr>${runs}</w:p>`;
  const before = makeDocx({
    body: body(5, run('one two', '<w:b w:val="true"/><w:noProof/>') + run(' three', '<w:i/>')),
    parts: { numbering: list(5, 'upperRoman'), header1: '<w:p/>' },
  });
  // The list has another number, `w:b` drops its value, and the first run is cut in two, with
  // `w:noProof` on only one half. None of this may count.
  const same = makeDocx({
    body: body(1, run('one', '<w:b/><w:noProof/>') + run(' two', '<w:b/>') + run(' three', '<w:i/>')),
    parts: { numbering: list(1, 'upperRoman'), header1: '<w:p/>' },
  });
  // Four real losses, one for each line expected below: the kind of numbering, `w:noProof`, the
  // word `two` and the header.
  const other = makeDocx({
    body: body(1, run('one', '<w:b/>') + run(' three', '<w:i/>')),
    parts: { numbering: list(1, 'decimal') },
  });
  expect(lines(before, same)).toEqual([]);
  expect(lines(before, other)).toEqual([
    '1 document: w:abstractNum/w:lvl/w:numFmt@w:val',
    '1 document: w:r/w:rPr/w:noProof',
    '1 document: w:p/w:t=',
    '1 document: part header',
  ]);
});

it('compares the formats of cells, wherever these stand in their lists', () => {
  const fonts = ['<font><b/></font>', '<font><i/></font>'];
  // `order` shuffles fonts and strings, and the cell follows. With `[1, 0]` the cell has format 1
  // and string 0, which is still `text`. Format 1 takes the font at `font`: `1` is the bold one
  // again, `0` the italic one, so only then is `font/b` lost.
  const file = (order: readonly number[], font: string): Uint8Array =>
    makeXlsx({
      sheet: `<row r="1"><c r="A1" s="${order[0]}" t="s"><v>${order[1]}</v></c></row>`,
      styles: `<fonts>${order.map((at) => fonts[at]).join('')}</fonts><cellXfs><xf fontId="0"/><xf fontId="${font}"/></cellXfs>`,
      strings: order.map((at) => `<si><t>${at ? 'text' : 'other'}</t></si>`).join(''),
    });
  expect(lines(file([0, 1], '1'), file([1, 0], '1'))).toEqual([]);
  expect(lines(file([0, 1], '1'), file([1, 0], '0'))).toEqual(['1 worksheet: font/b']);
});
