/*
 * Makes compound files whose table of chains and directory can't be reached, and checks that
 * salvageCompound still gets files from them that the converters can read. The streams come from
 * the builders for texts and slides, and cutOff puts them behind a useless head. What is salvaged
 * goes through docToPackage or pptToPackage, and partOf takes one part of the resulting archive as
 * text.
 */
import { expect, test } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { docToPackage } from '../doc/index.ts';
import { streams, textAt } from '../doc/testing/makeDoc.ts';
import { pptToPackage } from '../ppt/index.ts';
import { makePpt } from '../ppt/testing/makePpt.ts';
import { CompoundFile } from './CompoundFile.ts';
import { salvageCompound } from './salvageCompound.ts';
import { writeCompoundFile } from './writeCompoundFile.ts';

const partOf = (file: Uint8Array, name: string): string =>
  new TextDecoder().decode(ZipArchive.open(file)!.getFile(name)!);
/** Some streams behind the head of a file whose list of them is lost. */
function cutOff(...contents: readonly Uint8Array[]): Uint8Array {
  const head = writeCompoundFile({}).slice(0, 512);
  // Both are places of sector numbers in the header; 9999 lies far behind the end of these files.
  const [tableOfChains, directory] = [76, 48];
  for (const at of [tableOfChains, directory]) new DataView(head.buffer).setUint32(at, 9999, true);
  const sectors = contents.map((content, index) => {
    // Beginnings are looked for only at multiples of 512 bytes, so each content but the last is
    // filled up to whole sectors.
    if (index === contents.length - 1) return content;
    const whole = new Uint8Array(Math.ceil(content.length / 512) * 512);
    whole.set(content);
    return whole;
  });
  return Uint8Array.from(Buffer.concat([head, ...sectors]));
}

test.each([
  ['with the looks of its letters', true, /<w:b\/>.*one long text/s],
  ['without the list of its pieces', false, /^(?!.*<w:b\/>).*one long text/s],
])('a text that was cut off is read %s', (_name, hasTables, expected) => {
  const text = 'one long text\r';
  const { main, table } = streams({ text: [text], letters: [[text.length, [0x35, 8, 1]]] });
  const view = new DataView(main.buffer, main.byteOffset);
  // Where the table is missing, the new list of pieces is made from these two numbers.
  view.setUint32(24, textAt, true);
  view.setUint32(28, textAt + text.length, true);
  const file = salvageCompound(cutOff(main, ...(hasTables ? [table] : [])))!;
  expect(
    partOf(
      docToPackage(file, () => undefined),
      'word/document.xml',
    ),
  ).toMatch(expected);
  // The salvaged file lists WordDocument again, so a second run has nothing to do.
  expect(salvageCompound(file)).toBeUndefined();
});

test('slides that were cut off are found without their numbers', () => {
  const stream = new CompoundFile(makePpt()).read('PowerPoint Document')!;
  const file = salvageCompound(cutOff(stream.subarray(0, stream.length - 60)))!;
  const show = pptToPackage(file, () => undefined);
  expect(partOf(show, 'ppt/slides/slide1.xml')).toContain('Bold');
});
