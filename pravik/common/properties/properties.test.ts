/*
 * Checks the document properties by sending them through a real write and read, and through undo,
 * redo and the exchange of changes. A small in-memory Writer stands in for the program's own
 * writer and lays out records as a type byte, a four-byte length and the content. Tests that need
 * a history open a document first and make a point before they change anything. The last tests
 * feed damaged and very deep input, and look for stale facts in the raw bytes.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { c_oVariantTypes as types } from '../base/codes/binary/variantTypes.ts';
import { setHistory } from '../base/globals.ts';
import { CMemory } from '../base/memory/CMemory.ts';
import { FileStream } from '../base/memory/FT_Stream2.ts';
import { keepItem } from '../base/records/keptItems.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart, type PptyWriter } from '../format/base/ppty.ts';
import { CCollaborativeChanges } from '../history/coediting/CCollaborativeChanges.ts';
import { openDocument } from '../history/testing/boxes.ts';
import { CApp } from './CApp.ts';
import { CCore } from './CCore.ts';
import { CCustomProperties } from './CCustomProperties.ts';
import { CVariant, CVariantVector, type VariantValue } from './CVariant.ts';
import { DocumentInformation } from './DocumentInformation.ts';
import type { StreamWriter } from './streamTable.ts';

// The history is global and the clock may be faked, so both are put back before the next test
// runs.
afterEach(() => {
  setHistory(null);
  vi.useRealTimers();
});

/** Writes presentation records into a memory. */
class Writer extends CMemory implements StreamWriter {
  /**
   * Positions of the lengths still to be filled in, innermost record last.
   */
  private readonly open: number[] = [];
  /**
   * Makes a writer of numbered attributes. For null or undefined not even the number is written,
   * so the attribute is simply absent when read; false and 0 are written.
   */
  private attribute<T>(write: (value: T) => void): PptyWriter['_WriteString2'] {
    return (index, value) => {
      if (value === null || value === undefined) return;
      this.WriteByte(index);
      write(value as T);
    };
  }
  /**
   * The length is not known yet, so its place is remembered and four bytes are left free for
   * EndRecord.
   */
  StartRecord(type: number): void {
    this.WriteByte(type);
    this.open.push(this.pos);
    this.Skip(4);
  }
  /**
   * Goes back to the free bytes, fills in the length and returns to the end. The length counts the
   * content alone: with its place at 1 and the end at 15 it is 15 - 1 - 4 = 10.
   */
  EndRecord(): void {
    const { pos } = this;
    this.Seek(this.open.pop()!);
    this.WriteLong(pos - this.pos - 4);
    this.Seek(pos);
  }
  _WriteString2 = this.attribute<string>((value) => this.WriteString2(value));
  _WriteBool2 = this.attribute<boolean>((value) => this.WriteBool(value)) as unknown as PptyWriter['_WriteBool2'];
  _WriteInt2 = this.attribute<number>((value) => this.WriteLong(value)) as unknown as PptyWriter['_WriteInt2'];
  /**
   * Signed and unsigned numbers take the same four bytes; only the reading side tells them apart.
   */
  _WriteUInt2 = this._WriteInt2;
  _WriteUChar2 = this.attribute<number>((value) => this.WriteByte(value)) as unknown as PptyWriter['_WriteUChar2'];
  _WriteDoubleReal2 = this.attribute<number>((value) =>
    this.WriteDouble(value),
  ) as unknown as PptyWriter['_WriteDoubleReal2'];

  /** A reader at the length of the record that was written. */
  reader(from = 1): { stream: FileStream } {
    // Starting at 1 passes over the type byte. Custom properties are read from 0, because their
    // fromStream skips that byte itself.
    const stream = new FileStream(this.GetData());
    stream.Seek2(from);
    return { stream };
  }
}

const written = (record: { toStream(writer: Writer): void }): Writer => {
  const writer = new Writer();
  record.toStream(writer);
  return writer;
};

test('core properties change as one, and a cleared title stays cleared when it is redone', () => {
  const { history } = openDocument();
  history.Create_NewPoint(0);
  const core = new CCore();
  const created = new Date(Date.UTC(2024, 4, 17, 8, 30));
  core.setProps({ title: 'Report', created, revision: '7' });
  history.Create_NewPoint(0);
  // Only the subject is given, so setProps clears the title and the date as well; redoing must
  // clear them again.
  core.setProps({ subject: 'x' });
  history.Undo();
  expect(core).toMatchObject({ title: 'Report', created, subject: null });
  history.Redo();
  expect(core).toMatchObject({ title: null, created: null, subject: 'x' });
  expect(core.kwe_getSubject()).toBe('x');
  // Copying runs without history, so the second point still holds just the one change made by
  // setProps.
  const copy = core.copy();
  expect([copy.subject, history.Points[1]!.Items.length]).toEqual(['x', 1]);

  // Plays the first point to another document as co-editing would. That point also holds what
  // creating the object recorded, so the setProps change is the second one received.
  const converter = new CCollaborativeChanges();
  const sent = history.Points[0]!.Items.map(({ Binary }) => converter.ToBase64(Binary.Pos, Binary.Len));
  const other = openDocument();
  const received = sent.map((change) => converter.Apply_Data(change)?.Class);
  expect(received[1]).toBeInstanceOf(CCore);
  expect(received[1]).toMatchObject({ Id: core.Id, title: 'Report', created, revision: '7', version: null });
  // Changes that come from somebody else must not become steps that this user can undo.
  expect(other.history.Points).toEqual([]);
});

// Number.parseInt reads leading digits only: '12b' counts as 12 and becomes 13, while a missing or
// unreadable revision counts as 0 and becomes 1.
test.each([
  ['7', '8'],
  [null, '1'],
  ['abc', '1'],
  ['12b', '13'],
])('revision %s is saved as %s, with the time and the user of the save', (revision, saved) => {
  // The 999 milliseconds show that the saved time is cut to the second, not rounded up to
  // 08:30:16.
  vi.useFakeTimers({ now: Date.UTC(2024, 4, 17, 8, 30, 15, 999) });
  const core = new CCore();
  const created = new Date(0);
  core.setProps({ revision, created, modified: created, lastModifiedBy: 'old', category: 'c', version: 'v' });
  const writer = new Writer();
  core.toStream(writer, { DocInfo: { get_UserName: () => 'Ann' } });
  // Text is stored in two-byte units, so the first byte is dropped to make the pairs line up
  // before searching for the old user.
  expect(new TextDecoder('utf-16le').decode(writer.GetData().slice(1))).not.toContain('old');
  const read = new CCore();
  read.fromStream(writer.reader());
  const modified = new Date(Date.UTC(2024, 4, 17, 8, 30, 15));
  expect(read).toMatchObject({
    revision: saved,
    created,
    modified,
    lastModifiedBy: 'Ann',
    category: 'c',
    version: 'v',
  });
});

test('application properties: defaults of a presentation, merging, saving', () => {
  const app = new CApp();
  app.createDefaultPresentationEditor(3, 1);
  expect(app.TitlesOfParts.map(({ title }) => title)).toEqual(['Theme 1', 'Slide 1', 'Slide 2', 'Slide 3']);
  expect(app.HeadingPairs.map((pair) => pair.getValue())).toEqual(['Theme', 1, 'Slide Titles', 3]);
  const other = Object.assign(new CApp(), { Slides: 9, Company: 'Co', DocSecurity: 4 });
  // Slides is marked local, so it stays 3 although the other record says 9; Company and
  // DocSecurity were not set and are taken over.
  app.merge(other);
  expect(app).toMatchObject({ Slides: 3, Company: 'Co', MMClips: 2, DocSecurity: 4 });
  const read = new CApp();
  read.fromStream(written(app).reader());
  // A false ScaleCrop has to come back as false, not as missing.
  expect(read).toMatchObject({ Company: 'Co', ScaleCrop: false, DocSecurity: 4, Slides: 3 });
});

const date = new Date(Date.UTC(2024, 4, 17, 8, 30));
// The less plain rows: 4,000,000,000 does not fit a signed 32-bit number, an invalid date is
// stored as no date, and vtBstr has no field, so its value is dropped and shown as null.
test.each<[keyof typeof types, VariantValue, VariantValue | null]>([
  ['vtI4', -5, -5],
  ['vtUi4', 4_000_000_000, 4_000_000_000],
  ['vtR8', 0.25, 0.25],
  ['vtLpwstr', 'text', 'text'],
  ['vtBool', false, false],
  ['vtFiletime', date, date],
  ['vtFiletime', new Date(Number.NaN), null],
  ['vtBstr', 'hidden', null],
])('a value of type %s keeps its value', (type, value, expected) => {
  const variant = CVariant.of(types[type], value);
  expect(variant.getValue()).toEqual(expected);
  // A variant writes only its body, so the test frames it; the record type 0 is never looked at,
  // as the reader starts behind it.
  const writer = new Writer();
  writer.StartRecord(0);
  variant.toStream(writer);
  writer.EndRecord();
  const read = new CVariant();
  read.fromStream(writer.reader());
  expect(read.getValue()).toEqual(expected);
});

test('custom properties are added, changed and removed with undo, and saved with all they hold', () => {
  const { history } = openDocument();
  history.Create_NewPoint(0);
  const custom = new CCustomProperties();
  custom.AddProperty('first', types.vtLpwstr, 'a');
  custom.AddProperty('second', types.vtI4, 2);
  history.Create_NewPoint(0);
  // The second property is changed before the first is removed, since removal moves the later ones
  // down by one index.
  custom.ModifyProperty(1, 'renamed', types.vtBool, true);
  custom.RemoveProperty(0);
  const shown = (properties: CCustomProperties): unknown[] =>
    properties.properties.map((property) => [property.pid, property.kwe_getName(), property.kwe_getValue()]);
  // Ids start at 2 and go one above the highest, so the second property got 3 and keeps it after
  // the first is gone.
  expect(shown(custom)).toEqual([[3, 'renamed', true]]);
  // One undo takes back both the change and the removal, because they belong to the same point.
  history.Undo();
  const both = [
    [2, 'first', 'a'],
    [3, 'second', 2],
  ];
  expect(shown(custom)).toEqual(both);

  // Set directly on the object, without history: this only prepares hidden content that the next
  // ModifyProperty must carry over.
  const vector = Object.assign(new CVariantVector(), { size: 1, variants: [CVariant.of(types.vtI2, 3)] });
  custom.properties[0]!.content!.vector = vector;
  // With its own value a property keeps what nobody sees of it.
  custom.properties[0]!.linkTarget = 'bookmark';
  // Same type and same value, so the copy keeps its content with the vector, and its link.
  custom.ModifyProperty(0, 'first', types.vtLpwstr, 'a');
  const read = new CCustomProperties();
  read.fromStream(written(custom).reader(0));
  expect(shown(read)).toEqual(both);
  expect(read.properties[0]!.content!.vector!.variants![0]!.getValue()).toBe(3);
  expect(read.properties[0]!.linkTarget).toBe('bookmark');
  // A new one is no longer that of a place in the text.
  custom.ModifyProperty(0, 'first', types.vtLpwstr, 'b');
  expect(custom.properties[0]!.linkTarget).toBeUndefined();
});

test('an unknown attribute ends its property, and endless nesting ends', () => {
  const writer = new Writer();
  // Builds the bytes by hand: the table's record, the list's record, the count 2, then one record
  // for each property.
  writer.StartRecord(0);
  writer.StartRecord(0);
  writer.WriteULong(2);
  for (const name of ['damaged', 'whole']) {
    writer.StartRecord(0);
    writer.WriteUChar(g_nodeAttributeStart);
    writer._WriteString2(2, name);
    // The table has no attribute 77, so its size is unknown and it cannot be stepped over. The
    // reader has to leave by the record's length, which keeps the name read before it and lets the
    // next property be read whole.
    if (name === 'damaged') writer._WriteInt2(77, 1);
    writer.WriteUChar(g_nodeAttributeEnd);
    writer.EndRecord();
  }
  writer.EndRecord();
  writer.EndRecord();
  const custom = new CCustomProperties();
  custom.fromStream(writer.reader(0));
  expect(custom.properties.map(({ name }) => name)).toEqual(['damaged', 'whole']);

  // Type 5 is a variant within a variant. Following 50,000 levels by recursion could exhaust the
  // call stack, so reading has to stop at some depth without throwing.
  const nested = new Writer();
  for (let i = 0; i < 50_000; i++) nested.StartRecord(5);
  for (let i = 0; i < 50_000; i++) nested.EndRecord();
  expect(() => new CVariant().fromStream(nested.reader())).not.toThrow();
});

test('after a change, a document neither lists nor counts what may be gone, and still says what wrote it', () => {
  const information = new DocumentInformation();
  // Written with the lowest byte first, this number is the bytes 70 61 67 65, which spell "page",
  // so a count can be searched for as text.
  Object.assign(information.App, { Application: 'Ours', Pages: 0x65676170 });
  // Plays the part of content that came with a file and that the table does not know, but that is
  // written back on saving.
  keepItem(information.App, 255, new TextEncoder().encode('Secret client'));
  const written = (): string => {
    const parts: string[] = [];
    // Latin-1 turns each byte into one character, and taking out the zeros turns two-byte text
    // into plain words.
    information.write({ Core: 1, App: 2, CustomProperties: 3 }, (_table, bytes) =>
      parts.push(Buffer.from(bytes).toString('latin1').replaceAll('\0', '')),
    );
    return parts.join();
  };
  const has = (): boolean[] => ['Ours', 'Secret client', 'page'].map((words) => written().includes(words));
  expect(has()).toEqual([true, true, true]);
  information.dropOldFacts();
  // The name of the program survives, while the page count and the kept content are gone.
  expect(has()).toEqual([true, false, false]);
});
