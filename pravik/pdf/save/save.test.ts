/*
 * Checks the binary and page-order parts of saving without a whole document. Page steps are
 * compared as plain lists, while the record of blacked-out areas is read back field by field in
 * the order it was written. Changes of notes and fields make a round trip through memory, which
 * shows both their leading flags and the values that survive. The last test covers the sizes of
 * line ends.
 */
import { expect, test } from 'vitest';
import { LINE_END_TYPE } from '../../common/base/codes/pdf.ts';
import { PdfCommandType } from '../../common/base/codes/pdfChanges.ts';
import { CommandType } from '../../common/base/codes/printCommands.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import { CChangesPDFAnnotRC } from '../annotations/CChangesPDFAnnotRC.ts';
import { getFigureSize } from '../annotations/getFigureSize.ts';
import { CChangesPDFAnnotActions, CChangesPDFPushbuttonImage } from '../fields/fieldChanges.ts';
import { generateOperations } from './generateOperations.ts';
import { writePageRedactsInfo } from './writePageRedactsInfo.ts';

const { removePage, movePage, addPage } = PdfCommandType;

// In the first case page 1 goes, leaving 0, 2, 3; moving place 1 to 0 gives 2, 0, 3, and the new
// page enters at 1. In the second, both removals say 0 because the first one shifts the rest down.
// In the last, the repeated 1 counts as a copy and is added at the end.
test.each([
  [
    4,
    [2, undefined, 0, 3],
    [
      [removePage, 1],
      [movePage, 1, 0],
      [addPage, 1],
    ],
  ],
  [
    3,
    [2],
    [
      [removePage, 0],
      [removePage, 0],
    ],
  ],
  [3, [0, 1, 2], []],
  [
    2,
    [1, 0, 1],
    [
      [movePage, 1, 0],
      [addPage, 2],
    ],
  ],
])('%i pages become %j', (count, final, operations) => {
  const pages = final.map((originIndex) => ({ originIndex }));
  expect(generateOperations(count, pages)).toEqual(operations);
});

test('what is blacked out on a page stands in a record of its own length', () => {
  const page = { GetId: () => 'p' };
  const empty = new CMemory();
  writePageRedactsInfo(empty, page, []);
  // The length counts its own four bytes and the four of the number of areas, hence 8 even when
  // nothing is blacked out.
  expect([...empty.GetData()]).toEqual([CommandType.ctRedact, 8, 0, 0, 0, 0, 0, 0, 0]);
  const memory = new CMemory();
  const quads = Array.from({ length: 16 }, (_, index) => index);
  const binary = Uint8Array.of(9, 8, 7);
  writePageRedactsInfo(memory, page, [
    { pageId: 'p', redactId: 'r', quads, binary },
    { pageId: 'other', redactId: 's', quads, binary },
  ]);
  const stream = new FT_Stream2(memory.GetData());
  expect([stream.GetByte(), stream.GetLong()]).toEqual([CommandType.ctRedact, memory.GetData().length - 1]);
  // The entry of the other page is left out, so the count is 1; 16 numbers at 8 for each place
  // make 2.
  expect([stream.GetLong(), stream.GetString(), stream.GetLong()]).toEqual([1, 'r', 2]);
  expect(quads.map(() => stream.GetDouble())).toEqual(quads);
  // The 7 is the four bytes of the length itself and the three of the colour data.
  expect([stream.GetLong(), stream.GetLong(), ...stream.GetBuffer(3)]).toEqual([1, 7, 9, 8, 7]);
});

type Sent = Pick<CChangesBase, 'WriteToBinary' | 'ReadFromBinary'>;

/** What a change is after its way through the log, and the flags that it begins with. */
function sent<Change extends Sent>(change: Change, empty: Change): { flags: number; read: Change } {
  // The second argument is filled in place and must be of the same class as the first. The flags
  // are read through a fresh stream, since the other one has already moved on.
  const memory = new CMemory();
  change.WriteToBinary(memory);
  const bytes = memory.GetData();
  empty.ReadFromBinary(new FT_Stream2(bytes));
  return { flags: new FT_Stream2(bytes).GetLong(), read: empty };
}

test('changes of notes and fields travel with what they have', () => {
  const plain = { bold: true, italic: false, strikethrough: true, underlined: false, alignment: 1, size: 12 };
  const span = { ...plain, vertical: 2, actual: 'Arial', color: [0, 0.5, 1] as const, name: 'F', text: 'héllo' };
  // No owner is given, so making, writing and reading a change must work without one.
  const owner = null as never;
  const rich = sent(new CChangesPDFAnnotRC(owner, undefined, [span]), new CChangesPDFAnnotRC(owner));
  expect([rich.flags, rich.read.New, rich.read.Old]).toEqual([2, [span], undefined]);
  // A missing old value alone gave 2 above; with both values missing the flags are 3.
  expect(sent(new CChangesPDFAnnotRC(owner, null, null), new CChangesPDFAnnotRC(owner)).flags).toBe(3);
  const actions = sent(new CChangesPDFAnnotActions(owner, undefined, 'new', 6), new CChangesPDFAnnotActions(owner));
  expect([actions.flags, actions.read.TriggerType, actions.read.New, actions.read.Old]).toEqual([
    9,
    6,
    'new',
    undefined,
  ]);
  expect([actions.read.Color, actions.read.FromLoad]).toEqual([true, true]);
  const image = sent(
    new CChangesPDFPushbuttonImage(owner, 'old', 'new', 2, false),
    new CChangesPDFPushbuttonImage(owner),
  );
  expect([image.flags, image.read.APType, image.read.New, image.read.Old, image.read.Color]).toEqual([
    0,
    2,
    'new',
    'old',
    false,
  ]);
});

test('the figures at the ends of lines grow with them', () => {
  // With a width of 2 the results are 2, 12 and 16, and the code 99 gives 0 instead of an error.
  const sizes = [LINE_END_TYPE.none, LINE_END_TYPE.slash, LINE_END_TYPE.rOpenArrow, 99];
  expect(sizes.map((type) => getFigureSize(type, 2).width)).toEqual([2, 12, 16, 0]);
});
