import { SmartArtChild } from '../base/codes/binary/diagramBinary.ts';
import { FileStream } from '../base/memory/FT_Stream2.ts';
import { CSpPr } from '../format/shape/CSpPr.ts';
import { ExecuteNoHistory } from '../history/ExecuteNoHistory.ts';
import { BinaryPPTYLoader } from '../shapes/binary/BinaryPPTYLoader.ts';
import { CBinaryFileWriter } from '../shapes/binary/CBinaryFileWriter.ts';
import type { CBuilderImages } from '../shapes/binary/CBuilderImages.ts';
import { type RecordForm, readChildRecords, recordEnd } from '../shapes/binary/DrawingRecord.ts';
import { readDiagramPoints, readDiagramShapes, writeGraphicObject } from '../shapes/binary/objectRecords.ts';
import type { CGraphicObjectBase } from '../shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../shapes/objects/CGroupShape.ts';
import { type ColorsDef, colorsDef } from './model/ColorsDef.ts';
import { type DataModel, diagramData } from './model/DataModel.ts';
import { type LayoutDef, layoutDef } from './model/LayoutDef.ts';
import { mendConnections } from './model/mendConnections.ts';
import { type StyleDef, styleDef } from './model/StyleDef.ts';

/** What a diagram is made of: what it shows, and the definitions by which that becomes shapes. */
export interface DiagramParts {
  dataModel: DataModel | null;
  colorsDef: ColorsDef | null;
  layoutDef: LayoutDef | null;
  styleDef: StyleDef | null;
}

const forms: Readonly<Record<number, readonly [keyof DiagramParts, RecordForm<object>]>> = {
  [SmartArtChild.Data]: ['dataModel', diagramData],
  [SmartArtChild.Colors]: ['colorsDef', colorsDef],
  [SmartArtChild.Layout]: ['layoutDef', layoutDef],
  [SmartArtChild.Style]: ['styleDef', styleDef],
} as never;

/** Reads the record of a diagram. What can't be read is missing. Pictures from elsewhere are added to the list. */
export function readParts(record: Uint8Array, pictures?: CBuilderImages[]): DiagramParts {
  const parts: DiagramParts = { dataModel: null, colorsDef: null, layoutDef: null, styleDef: null };
  const reader = new BinaryPPTYLoader();
  reader.stream = new FileStream(record);
  if (pictures) {
    reader.Start_UseFullUrl();
    reader.RebuildImages = pictures;
  }
  const read = (): void =>
    readChildRecords(reader, record.length, (type) => {
      const [name, form] = forms[type] ?? [];
      if (name) Object.assign(parts, { [name]: form!.read(reader) });
      return name !== undefined;
    });
  ExecuteNoHistory(read, null, []);
  const { dataModel } = parts;
  if (dataModel) ExecuteNoHistory(() => mendConnections(dataModel), null, []);
  return parts;
}

const dot = 46;
/** The first letters behind the dot in the names of pictures. */
const endings = new Set(['png', 'jpg', 'jpe', 'gif', 'bmp', 'svg', 'wmf', 'emf', 'tif', 'web']);
/** Whether something in it may name a picture. */
function mayHavePictures(record: Uint8Array): boolean {
  for (let at = record.indexOf(dot); at >= 0 && at + 6 < record.length; at = record.indexOf(dot, at + 1))
    if (endings.has(String.fromCharCode(record[at + 2]!, record[at + 4]!, record[at + 6]!))) return true;
  return false;
}

/** Notes the pictures that the data name, whether shapes show them or not. Most diagrams have none, and aren't read for that. */
export function notePictures(record: Uint8Array, found: Record<string, boolean>): void {
  for (const { type, bytes } of recordsOf(record)) {
    if (type !== SmartArtChild.Data || !mayHavePictures(bytes)) continue;
    const reader = new BinaryPPTYLoader();
    reader.stream = new FileStream(bytes);
    reader.stream.Skip2(1);
    reader.ImageMapChecker = found;
    ExecuteNoHistory(() => diagramData.read(reader), null, []);
  }
}

/** The shapes that a record holds. */
export function readMembers(record: Uint8Array): CGraphicObjectBase[] {
  const reader = new BinaryPPTYLoader();
  reader.stream = new FileStream(record);
  return reader.readApart(() => readDiagramShapes(reader, record.length));
}

/** The points of the data that its shapes stand for, as these lie above each other. */
export function readMemberPoints(record: Uint8Array): string[] {
  const reader = new BinaryPPTYLoader();
  reader.stream = new FileStream(record);
  return readDiagramPoints(reader, record.length);
}

/** A place in the record of a diagram: its type with its length and content. */
export function* recordsOf(record: Uint8Array): Generator<{ type: number; bytes: Uint8Array }> {
  const stream = new FileStream(record);
  while (stream.cur < record.length) {
    const start = stream.cur;
    const type = stream.GetUChar();
    const end = recordEnd(stream);
    yield { type, bytes: record.slice(start, end) };
    stream.Seek2(end);
  }
}

/** The shapes as a group. Its frame is that of the diagram, which alone says how large it is. */
function drawingOf(members: CGraphicObjectBase[]): CGroupShape {
  const group = new CGroupShape();
  group.setSpPr(new CSpPr());
  group.spTree = members;
  return group;
}

/**
 * Writes the record of a diagram anew: the shapes, and the parts that are given. The others stay as they are in the old
 * record. Pictures can get other names on their way.
 */
export function writeParts(
  old: Uint8Array | undefined,
  changed: Partial<DiagramParts>,
  members: CGraphicObjectBase[],
  nameOf?: (picture: string) => string,
): Uint8Array {
  const writer = new CBinaryFileWriter();
  if (nameOf) writer.prepareRasterImageIdForWrite = nameOf;
  const write = (): void => {
    writer.WriteRecord1(SmartArtChild.Drawing, members, () => {
      writer.StartRecord(0);
      writeGraphicObject(writer, drawingOf(members));
      writer.EndRecord();
    });
    const isWritten = (type: number): boolean =>
      type === SmartArtChild.Drawing || !!changed[forms[type]?.[0] ?? 'dataModel'];
    for (const [type, [name, form]] of Object.entries(forms))
      if (changed[name]) writer.WriteRecord1(Number(type), changed[name], (part) => form.write(writer, part));
    for (const { type, bytes } of old ? recordsOf(old) : [])
      if (type === SmartArtChild.Drawing || forms[type] ? !isWritten(type) : true) writer.WriteBuffer(bytes);
  };
  ExecuteNoHistory(write, null, []);
  return writer.GetData().slice(0, writer.pos);
}

/** Data as everybody else gets them: files hold places, sizes and angles in whole steps. */
export const asSaved = (dataModel: DataModel): DataModel =>
  readParts(writeParts(undefined, { dataModel }, [])).dataModel!;
