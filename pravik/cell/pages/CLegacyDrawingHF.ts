import {
  c_oSer_LegacyDrawingHF as T,
  c_oSerWorksheetsTypes as W,
} from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { closeItem, items } from '../../common/base/memory/itemFraming.ts';
import { type KeptItems, keptOf } from '../../common/base/records/keptItems.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { createImage } from '../../common/shapes/objects/createImage.ts';
import { changeItems, readText, writeText } from '../belongings/itemBytes.ts';
import { readObject, writeObject } from '../binary/drawingItems.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Box } from '../view/SheetMetrics.ts';

/** A picture that is to stand in a header or footer; its size is in millimetres. */
export interface HeaderPicture {
  readonly src: string;
  readonly width: number;
  readonly height: number;
}

/** A picture as the sheet keeps it. */
class CLegacyDrawingHFDrawing {
  /** The names of the files that it shows. */
  readonly pictures: Record<string, boolean> = {};
  readonly graphicObject: ReturnType<typeof readObject>;

  constructor(
    /** The section that it stands in: "LH", "CF", "RHFIRST", "LFEVEN". */
    readonly id: string,
    readonly record: Uint8Array,
  ) {
    this.graphicObject = ExecuteNoHistory(() => readObject(record, this.pictures), null, []);
  }

  get size(): { w: number; h: number } {
    const { extX, extY } = this.graphicObject?.spPr?.xfrm ?? {};
    return { w: extX ?? 0, h: extY ?? 0 };
  }

  draw(graphics: CGraphicsBase, { x, y, w, h }: Box): void {
    const { graphicObject: picture } = this;
    if (!picture) return;
    const own = this.size;
    const place = (at: Box): void =>
      ExecuteNoHistory(() => picture.setTransformParams(at.x, at.y, at.w, at.h, 0, false, false), null, []);
    place({ x, y, w, h });
    picture.recalcTransform();
    picture.recalculate();
    picture.draw(graphics);
    place({ x: 0, y: 0, ...own });
  }
}

/** The pictures in the headers and footers of a sheet, which keeps them in bytes. */
export class CLegacyDrawingHF {
  readonly drawings: readonly CLegacyDrawingHFDrawing[];

  constructor(list: Uint8Array | undefined) {
    const drawings: CLegacyDrawingHFDrawing[] = [];
    const read = (bytes: Uint8Array, wanted: number, take: (value: Uint8Array) => void): void =>
      void changeItems(bytes, items, (item, value) => {
        if (item === wanted) take(value);
        return value;
      });
    read(list ?? new Uint8Array(), T.Drawings, (all) =>
      read(all, T.Drawing, (one) => {
        let id = '';
        read(one, T.DrawingId, (value) => {
          id = readText(value);
        });
        read(one, T.DrawingShape, (value) => drawings.push(new CLegacyDrawingHFDrawing(id, value.slice())));
      }),
    );
    this.drawings = drawings;
  }

  getDrawingById(id: string): CLegacyDrawingHFDrawing | null {
    return this.drawings.find((one) => one.id.toUpperCase() === id) ?? null;
  }

  /** The list with other pictures in some of the sections, and none in others; null for an empty one. */
  withPictures(added: Readonly<Record<string, HeaderPicture>>, removed: readonly string[]): Uint8Array | null {
    const left = this.drawings.filter(({ id }) => !removed.includes(id.toUpperCase()));
    const records = new Map(left.map(({ id, record }) => [id, record]));
    for (const [id, { src, width, height }] of Object.entries(added))
      records.set(id, ExecuteNoHistory(() => writeObject(createImage(src, 0, 0, width, height)), null, []).slice());
    if (records.size === 0) return null;
    const memory = new CMemory(true);
    memory.Init(4096);
    const all = items.open(memory, T.Drawings);
    for (const [id, record] of records) {
      const one = items.open(memory, T.Drawing);
      items.bytes(memory, T.DrawingId, writeText(id));
      items.bytes(memory, T.DrawingShape, record);
      closeItem(memory, one);
    }
    closeItem(memory, all);
    return memory.GetDataUint8().slice();
  }
}

const known = new WeakMap<Uint8Array, CLegacyDrawingHF>();
const none = new CLegacyDrawingHF(undefined);

export function headerPicturesOf(ws: Worksheet): CLegacyDrawingHF {
  const list = keptOf(ws).find(({ item }) => item === W.LegacyDrawingHF)?.bytes;
  if (!list) return none;
  const pictures = known.get(list) ?? new CLegacyDrawingHF(list);
  known.set(list, pictures);
  return pictures;
}

/** What a sheet keeps, with other pictures in some sections of its headers and footers, and without those of others. */
export function withHeaderPictures(
  ws: Worksheet,
  added: Readonly<Record<string, HeaderPicture>>,
  removed: readonly string[] = [],
): KeptItems {
  const pictures = headerPicturesOf(ws);
  if (!Object.keys(added).length && !removed.some((id) => pictures.getDrawingById(id))) return keptOf(ws);
  const others = keptOf(ws).filter(({ item }) => item !== W.LegacyDrawingHF);
  const bytes = pictures.withPictures(added, removed);
  return bytes ? [...others, { item: W.LegacyDrawingHF, bytes }] : others;
}
