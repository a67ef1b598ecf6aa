/*
 * Checks how macros are read from projects that are built here as compound files. The first test
 * goes through listing, unpacking and decoding to the XML, the second takes a project out of a
 * workbook, and the third gives input from which no module can be read.
 */
import { expect, test } from 'vitest';
import { CompoundFile } from './CompoundFile.ts';
import { macrosOf } from './olderMacros.ts';
import { bytesOf, entry, makeProject, moduleOf, pack } from './testing/makeProject.ts';
import { describeModules } from './vbaModules.ts';
import { writeCompoundFile } from './writeCompoundFile.ts';

/** Letters with references to those before them. */
const packed =
  '01 2f b0 00 23 61 61 61 62 63 64 65 82 66 00 70 61 67 68 69 6a 01 38 08 61 6b 6c 00 30 6d 6e 6f 70 06 71 02 70 04 10 72 73 74 75 76 10 77 78 79 7a 00 3c';
const repeated = Uint8Array.from(packed.split(' '), (digits) => Number.parseInt(digits, 16));

test('modules of other programs are read with their names, kinds and sources', () => {
  // Three modules are listed, but Empty has only an attribute line as its source and must be
  // missing from the result.
  const list = [
    // The version is longer than it says.
    ...[9, 0, 4, 0, 0, 0, 1, 0, 0, 0, 2, 0],
    ...entry(3, [0xe3, 4]),
    ...moduleOf('Main', 0x21, 3),
    ...moduleOf('Empty', 0x22, 0),
    ...moduleOf('Packed', 0x22, 0),
  ];
  // The entry 3 above gives code page 0x04e3, which is 1251; there the byte 0xcf is the letter П
  // that the result shows.
  const source = Uint8Array.from([
    ...bytesOf('Attribute VB_Name = "Main"\r\nSub A()\r\nMsgBox "<'),
    0xcf,
    ...bytesOf('>"'),
  ]);
  const folder = {
    VBA: {
      dir: pack(Uint8Array.from(list)),
      Main: Uint8Array.from([9, 9, 9, ...pack(source)]),
      Empty: pack(bytesOf('Attribute VB_Name = "Empty"\r\n')),
      Packed: repeated,
    },
  };
  const project = writeCompoundFile(folder);
  expect(describeModules(project)).toBe(
    '<Modules><Module Name="Main" Type="Procedural"><SourceCode>Attribute VB_Name = &quot;Main&quot;\r\nSub A()\r\nMsgBox &quot;&lt;П&gt;&quot;</SourceCode></Module>' +
      '<Module Name="Packed" Type="Class"><SourceCode>#aaabcdefaaaaghijaaaaaklaaamnopqaaaaaaaaaaaarstuvwxyzaaa</SourceCode></Module></Modules>',
  );
});

test('a document of the older formats has macros where its project says anything', () => {
  // The project lies in a folder of the workbook, and macrosOf makes that folder the root of a new
  // file. PROJECT is therefore read without a path below.
  const macrosIn = (source: string): Uint8Array | undefined => {
    const project = makeProject(source);
    return macrosOf(new CompoundFile(writeCompoundFile({ Workbook: new Uint8Array(9), _VBA_PROJECT_CUR: project })));
  };
  expect(new CompoundFile(macrosIn('Sub A()')!).read('PROJECT')).toEqual(bytesOf('ID'));
  expect(macrosIn('Attribute VB_Name = "Main"')).toBeUndefined();
});

test('what is no project, or a damaged one, has no modules', () => {
  expect(describeModules(bytesOf('nothing'))).toBe('');
  // The head 0xb000 promises a piece of one byte. That byte only tells the kinds of what follows,
  // so nothing is unpacked and the list is empty.
  expect(describeModules(writeCompoundFile({ VBA: { dir: Uint8Array.from([1, 0, 0xb0, 0xff, 0xff]) } }))).toBe('');
});
