import { GraphicObjectType } from '../../common/base/codes/binary/presentationBinary.ts';
import {
  c_oSer_DrawingClientDataType as ClientDataItem,
  c_oSer_DrawingExtType as ExtItem,
  c_oSer_DrawingFromToType as PlaceItem,
  c_oSer_DrawingPosType as PosItem,
  c_oSer_DrawingType as T,
} from '../../common/base/codes/binary/spreadsheetDrawings.ts';
import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { closeItem, type Framing, items, properties } from '../../common/base/memory/itemFraming.ts';
import { type KeptItems, keepItem, keptOf } from '../../common/base/records/keptItems.ts';
import { pptx_content_loader } from '../../common/shapes/binary/pptx_content_loader.ts';
import { pptx_content_writer } from '../../common/shapes/binary/pptx_content_writer.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { AnchorCell } from '../../common/shapes/objects/sheetAnchor.ts';
import type { ItemField } from '../../word/binary/ItemList.ts';
import { readText } from '../belongings/itemBytes.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

// The drawings of a sheet, each in a record of its own. The sheet keeps these records in bytes, and the drawings that people
// see are made from them: what nobody changes goes back into the file as it came, and so does all that no model knows.

/** What a record says besides the drawing itself. Lengths are millimetres. */
export interface AnchorRecord {
  from: AnchorCell | null;
  to: AnchorCell | null;
  ext: { cx: number; cy: number } | null;
  pos: { X: number; Y: number } | null;
  editAs: number | null;
  clientData: { fLocksWithSheet: boolean | null; fPrintsWithSheet: boolean | null } | null;
  /** The drawing as it is written. */
  object: Uint8Array | null;
}

function readNumbers<Name extends string>(
  bytes: Uint8Array,
  numbers: Readonly<Record<string, number>>,
  fields: Record<Name, string>,
): Record<Name, number> {
  const stream = new FT_Stream2(bytes);
  const found = Object.fromEntries(Object.keys(fields).map((name) => [name, 0])) as Record<Name, number>;
  properties.read(stream, bytes.length, (item, size) => {
    for (const name of Object.keys(fields) as Name[])
      if (numbers[fields[name]] === item) found[name] = size === 4 ? stream.GetLong() : stream.GetDoubleLE();
  });
  return found;
}

const cellFields = { col: 'Col', colOff: 'ColOff', row: 'Row', rowOff: 'RowOff' } as const;

function readClientData(bytes: Uint8Array): NonNullable<AnchorRecord['clientData']> {
  const data: NonNullable<AnchorRecord['clientData']> = { fLocksWithSheet: null, fPrintsWithSheet: null };
  const stream = new FT_Stream2(bytes);
  properties.read(stream, bytes.length, (item) => {
    if (item === ClientDataItem.fLocksWithSheet) data.fLocksWithSheet = stream.GetBool();
    else if (item === ClientDataItem.fPrintsWithSheet) data.fPrintsWithSheet = stream.GetBool();
  });
  return data;
}

type Part = readonly [item: number, bytes: Uint8Array];

/** The items of a record, with those that only pass through. */
function partsOf(record: Uint8Array): Part[] {
  const parts: Part[] = [];
  const stream = new FT_Stream2(record);
  const take = (item: number, size: number): void => {
    parts.push([item, record.subarray(stream.cur, stream.cur + size)]);
  };
  items.read(stream, record.length, take, take);
  return parts;
}

export function readAnchor(record: Uint8Array): AnchorRecord {
  const anchor: AnchorRecord = {
    from: null,
    to: null,
    ext: null,
    pos: null,
    editAs: null,
    clientData: null,
    object: null,
  };
  for (const [item, bytes] of partsOf(record)) {
    if (item === T.From) anchor.from = readNumbers(bytes, PlaceItem, cellFields);
    else if (item === T.To) anchor.to = readNumbers(bytes, PlaceItem, cellFields);
    else if (item === T.Ext) anchor.ext = readNumbers(bytes, ExtItem, { cx: 'Cx', cy: 'Cy' });
    else if (item === T.Pos) anchor.pos = readNumbers(bytes, PosItem, { X: 'X', Y: 'Y' });
    else if (item === T.EditAs) anchor.editAs = bytes[0] ?? null;
    else if (item === T.ClientData) anchor.clientData = readClientData(bytes);
    else if (item === T.pptxDrawing) anchor.object = bytes;
  }
  return anchor;
}

function bytesOf(write: (memory: CMemory) => void, size = 64): Uint8Array {
  const memory = new CMemory(true);
  memory.Init(size);
  write(memory);
  return memory.GetDataUint8();
}

const writeCell = ({ col, colOff, row, rowOff }: AnchorCell): Uint8Array =>
  bytesOf((memory) => {
    properties.long(memory, PlaceItem.Col, col);
    properties.double(memory, PlaceItem.ColOff, colOff);
    properties.long(memory, PlaceItem.Row, row);
    properties.double(memory, PlaceItem.RowOff, rowOff);
  });

const writePair = (first: number, one: number, second: number, other: number): Uint8Array =>
  bytesOf((memory) => {
    properties.double(memory, first, one);
    properties.double(memory, second, other);
  });

/** The parts of an anchor as they are written, in their order; those that it lacks are undefined. */
const written: Readonly<Record<number, (anchor: AnchorRecord) => Uint8Array | null>> = {
  [T.From]: ({ from }) => from && writeCell(from),
  [T.To]: ({ to }) => to && writeCell(to),
  [T.Ext]: ({ ext }) => ext && writePair(ExtItem.Cx, ext.cx, ExtItem.Cy, ext.cy),
  [T.Pos]: ({ pos }) => pos && writePair(PosItem.X, pos.X, PosItem.Y, pos.Y),
  [T.EditAs]: ({ editAs }) => (editAs === null ? null : Uint8Array.of(editAs)),
  [T.pptxDrawing]: ({ object }) => object,
};

const isSameAs = (one: object | null, other: object | null): boolean => JSON.stringify(one) === JSON.stringify(other);

/**
 * The record of a drawing with another anchor or another drawing in it. What says the same as before keeps its bytes, and so
 * does all that an anchor doesn't tell.
 */
export function writeAnchor(record: Uint8Array | null, anchor: AnchorRecord): Uint8Array {
  const before = record && readAnchor(record);
  const isSame: Readonly<Record<number, boolean>> = before
    ? {
        [T.From]: isSameAs(before.from, anchor.from),
        [T.To]: isSameAs(before.to, anchor.to),
        [T.Ext]: isSameAs(before.ext, anchor.ext),
        [T.Pos]: isSameAs(before.pos, anchor.pos),
        [T.EditAs]: before.editAs === anchor.editAs,
        [T.pptxDrawing]: before.object === anchor.object,
      }
    : {};
  const old = record ? partsOf(record) : [];
  const parts: Part[] = [];
  for (const [item, bytes] of old) {
    const next = isSame[item] === false ? written[item]!(anchor) : bytes;
    if (next) parts.push([item, next]);
  }
  const added = Object.keys(written)
    .map(Number)
    .filter((item) => !old.some(([one]) => one === item))
    .flatMap((item): Part[] => {
      const bytes = written[item]!(anchor);
      return bytes ? [[item, bytes]] : [];
    });
  return bytesOf((memory) => {
    for (const [item, bytes] of [...parts, ...added]) items.bytes(memory, item, bytes);
  }, 1024);
}

/** One drawing, as a sheet keeps it: a list that holds its record. */
export const listed = (record: Uint8Array): Uint8Array =>
  bytesOf((memory) => items.bytes(memory, SheetItem.Drawing, record), record.length + 8);

/** The record in such a list. */
export const recordIn = (list: Uint8Array): Uint8Array =>
  partsOf(list).find(([item]) => item === SheetItem.Drawing)?.[1] ?? list.subarray(0, 0);

/** A drawing as it stands in its record; `pictures` gets the names of those that it shows. */
export function readObject(bytes: Uint8Array, pictures: Record<string, boolean>): CGraphicObjectBase | null {
  const before = pptx_content_loader.ImageMapChecker;
  pptx_content_loader.ImageMapChecker = pictures;
  try {
    return pptx_content_loader.ReadGraphicObject(new FT_Stream2(bytes));
  } finally {
    pptx_content_loader.ImageMapChecker = before;
  }
}

export const writeObject = (object: CGraphicObjectBase): Uint8Array =>
  bytesOf((memory) => pptx_content_writer.WriteDrawing(memory, object), 4096);

/** Drawings that show other values than their lists say: how these are written now. Values are cells', and no changes of a sheet. */
const renewed = new WeakMap<Uint8Array, () => Uint8Array>();
export function renewList(list: Uint8Array, write: (() => Uint8Array) | null): void {
  if (write) renewed.set(list, write);
  else renewed.delete(list);
}
/** The drawing is kept in another list now. */
export function followList(from: Uint8Array | null, to: Uint8Array): void {
  const write = from && renewed.get(from);
  if (write) renewed.set(to, write);
}
export const withShownValues = (kept: KeptItems): KeptItems =>
  kept.map((one) => {
    const write = one.item === SheetItem.Drawings && renewed.get(one.bytes);
    return write ? { item: one.item, bytes: write() } : one;
  });

/** Whether a record holds an object of another program. Files have these in a list of their own. */
function isObject(record: Uint8Array): boolean {
  const source = partsOf(record).find(([item]) => item === T.Source)?.[1];
  if (source && readText(source.subarray(0, 2 * objectElement.length)) === objectElement) return true;
  const { object } = readAnchor(record);
  const inner = (bytes: Uint8Array): readonly [number, Uint8Array] => partsOf(bytes)[0] ?? [-1, bytes];
  return object !== null && inner(inner(inner(object)[1])[1])[0] === GraphicObjectType.Ole;
}
const objectElement = '<oleObject';

/** What a record of an object says of the drawings beneath it, and the record without that: the sheet has them in order. */
function takePlace(record: Uint8Array): [place: number | null, record: Uint8Array] {
  const parts = partsOf(record);
  const place = parts.find(([item]) => item === T.Place)?.[1];
  if (!place) return [null, record];
  const rest = bytesOf((memory) => {
    for (const [item, bytes] of parts) if (item !== T.Place) items.bytes(memory, item, bytes);
  }, record.length);
  return [new FT_Stream2(place).GetLong(), rest];
}
const withPlace = (list: Uint8Array, place: number): Uint8Array =>
  listed(
    bytesOf((memory) => {
      memory.WriteBuffer(recordIn(list));
      items.long(memory, T.Place, place);
    }, list.length + 16),
  );

/** Puts the last drawing above that many others. */
function lowerLast(ws: Worksheet, place: number): void {
  const kept = [...keptOf(ws)];
  const last = kept.pop()!;
  const above = kept.filter(({ item }) => item === SheetItem.Drawings)[place];
  kept.splice(above ? kept.indexOf(above) : kept.length, 0, last);
  ws.kept = kept;
}

/** The drawings of a sheet: lists in the file, of which the sheet keeps each drawing by itself. */
export const drawings: ItemField<Worksheet> = {
  items: [SheetItem.Drawings, SheetItem.OleObjects],
  read({ stream }, ws, _item, length) {
    const list = stream.data.slice(stream.cur, stream.cur + length);
    for (const [part, bytes] of partsOf(list)) {
      const [place, record] = takePlace(bytes);
      keepItem(
        ws,
        SheetItem.Drawings,
        bytesOf((memory) => items.bytes(memory, part, record), record.length + 8),
      );
      if (place !== null) lowerLast(ws, place);
    }
  },
  write({ memory }, framing: Framing, ws) {
    const own = withShownValues(keptOf(ws).filter(({ item }) => item === SheetItem.Drawings));
    const objects = own.filter(({ bytes }) => isObject(recordIn(bytes)));
    const others = own.filter((one) => !objects.includes(one));
    // Objects lie above all unless they say more.
    const isAmongOthers = others.length > 0 || keptOf(ws).some(({ item }) => item === SheetItem.Controls);
    for (const [item, list] of [
      [SheetItem.OleObjects, objects],
      [SheetItem.Drawings, others],
    ] as const) {
      if (!list.length) continue;
      const mark = framing.open(memory, item);
      for (const one of list)
        if (list === objects && isAmongOthers) memory.WriteBuffer(withPlace(one.bytes, own.indexOf(one)));
        else memory.WriteBuffer(one.bytes);
      closeItem(memory, mark);
    }
  },
};
