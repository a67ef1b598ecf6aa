/*
 * Checks that the diagram parts of a theme come through the presentation form unchanged. Writer
 * and Reader supply only the calls these records make, and store colours and format schemes in
 * their history form. The helper written frames a record as a reader expects it, and read fills a
 * fresh record from those bytes. Most checks then compare the two records, and one compares the
 * bytes themselves.
 */
import { expect, test } from 'vitest';
import { CMemory } from '../../base/memory/CMemory.ts';
import { FileStream } from '../../base/memory/FT_Stream2.ts';
import type { FormatRecord } from '../base/formatRecord.ts';
import type { PptyPartReader, PptyPartWriter } from '../base/pptyParts.ts';
import { CreateUniColorRGB, CUniColor } from '../colors/CUniColor.ts';
import { CFontProps, CLineStyle } from '../lines/themeStyles.ts';
import { CVarColor, CVariationClrScheme } from './ClrScheme.ts';
import { CFillProp, CThemeExt, CVariationStyleScheme } from './CThemeExt.ts';
import { FmtScheme } from './FmtScheme.ts';

/** Just enough of a presentation writer: colours and format schemes stand in it in their history form. */
class Writer implements Partial<PptyPartWriter> {
  readonly memory = new CMemory();
  /**
   * Records can lie inside one another, so the positions of the open ones form a stack and
   * EndRecord closes the innermost.
   */
  private readonly starts: number[] = [];

  StartRecord(type: number): void {
    this.memory.WriteByte(type);
    this.starts.push(this.memory.GetCurPosition());
    // Keeps four bytes free for the length, which is known only at the end of the record.
    this.memory.WriteULong(0);
  }

  EndRecord(): void {
    const start = this.starts.pop()!;
    const end = this.memory.GetCurPosition();
    this.memory.Seek(start);
    // The length leaves out its own four bytes. The writer then returns to the end, or the next
    // write would run over the content.
    this.memory.WriteULong(end - start - 4);
    this.memory.Seek(end);
  }

  WriteUChar(value: number): void {
    this.memory.WriteByte(value);
  }

  _WriteUInt2(index: number, value?: number | null): void {
    // A missing value leaves out the index as well, so a reader finds no trace of the attribute. 0
    // is a value and is written.
    if (value === undefined || value === null) return;
    this.memory.WriteByte(index);
    this.memory.WriteULong(value);
  }

  /**
   * Signed and unsigned numbers have the same four bytes, so one method serves both.
   */
  _WriteInt2 = this._WriteUInt2;

  WriteRecord1<T>(type: number, value: T, write: (value: T) => void): void {
    this.StartRecord(type);
    write(value);
    this.EndRecord();
  }

  WriteUniColor(color: CUniColor): void {
    color.Write_ToBinary(this.memory);
  }

  WriteFmtScheme(scheme: FmtScheme): void {
    scheme.Write_ToBinary(this.memory);
  }
}

class Reader implements Partial<PptyPartReader> {
  readonly stream: FileStream;

  constructor(data: Uint8Array) {
    this.stream = new FileStream(data);
  }

  private readPart<T extends FormatRecord>(part: T): T {
    // Passes over the length in front of the part. Read_FromBinary finds the end by itself, so the
    // length is not needed.
    this.stream.Skip2(4);
    part.Read_FromBinary(this.stream);
    return part;
  }

  ReadUniColor(): CUniColor {
    return this.readPart(new CUniColor());
  }

  ReadFmtScheme(scheme: FmtScheme): void {
    this.readPart(scheme);
  }
}

function written(record: FormatRecord): Uint8Array {
  const writer = new Writer();
  writer.StartRecord(0);
  record.toPPTY(writer as unknown as PptyPartWriter);
  writer.EndRecord();
  // The type byte is dropped, because fromPPTY starts at the length. EndRecord has to run before
  // this, or the length would still be 0.
  return writer.memory.GetData().slice(1);
}

function read<T extends FormatRecord>(record: T, data: Uint8Array): T {
  record.fromPPTY(new Reader(data) as unknown as PptyPartReader);
  return record;
}

test('a line style leaves out an empty sketch', () => {
  const style = new CLineStyle();
  // The top bit is set, so a number treated as signed on the way would come back negative.
  style.lineEx.pattern = 0xffff_fff0;
  // Its length, no attributes, and record 0 with one attribute.
  expect([...written(style)]).toEqual([14, 0, 0, 0, 0xfa, 0xfb, 0, 7, 0, 0, 0, 0xfa, 5, 0xf0, 0xff, 0xff, 0xff, 0xfb]);
  // With a value in it the sketch is no longer empty, so it is written and must come back.
  style.sketch.numPts = 3;
  expect(read(new CLineStyle(), written(style)).IsIdentical(style)).toBe(true);
});

test('the additions of diagrams survive the presentation form', () => {
  const ext = new CThemeExt();
  ext.themeSchemeSchemeEnum = 33;
  ext.fmtConnectorScheme = new FmtScheme();
  ext.fmtConnectorScheme.setName('connectors');
  // Two different patterns, so that a lost or swapped entry would be noticed.
  ext.fillStyles = [1, 5].map((pattern) => Object.assign(new CFillProp(), { pattern }));
  ext.lineStyles.fmtSchemeLineStyles.push(new CLineStyle());
  const font = new CFontProps();
  font.setStyle(2);
  font.fontPropsObject.setColor(CreateUniColorRGB(1, 2, 3));
  ext.fontStylesGroup.connectorFontStyles.push(font);
  ext.variationStyleSchemeLst.push(new CVariationStyleScheme());
  expect(read(new CThemeExt(), written(ext)).IsIdentical(ext)).toBe(true);

  const variation = new CVariationClrScheme();
  // The first entry has no colour. It must still be written, or the second would move into its
  // place.
  variation.varColor.push(new CVarColor(), Object.assign(new CVarColor(), { unicolor: CreateUniColorRGB(4, 5, 6) }));
  expect(read(new CVariationClrScheme(), written(variation)).IsIdentical(variation)).toBe(true);
});
