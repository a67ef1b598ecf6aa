import { FramedSlicerAttribute } from '../../common/base/codes/binary/spreadsheetPivots.ts';
import { FileStream } from '../../common/base/memory/FT_Stream2.ts';
import { type Keeping, keptOf } from '../../common/base/records/keptItems.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { BinaryPPTYLoader } from '../../common/shapes/binary/BinaryPPTYLoader.ts';
import { CBinaryFileWriter } from '../../common/shapes/binary/CBinaryFileWriter.ts';
import { CKeptFrame } from '../../common/shapes/binary/CKeptFrame.ts';
import { DrawingRecord, keptChild, text } from '../../common/shapes/binary/DrawingRecord.ts';
import type { CCopyObjectProperties } from '../../common/shapes/objects/types.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Box } from '../view/SheetMetrics.ts';

class FramedName {
  name = '';
}
const framed = new DrawingRecord<FramedName>(() => new FramedName(), [text(FramedSlicerAttribute.Name, 'name')]);

/** A drawing by which people filter: it shows something that the sheet has a record of, and knows that by its name. */
export abstract class FilterFrame extends CKeptFrame {
  /** The records in which files name it. The first one is for new drawings. */
  protected abstract readonly children: readonly number[];
  private known: string | null = null;

  get name(): string {
    if (this.known === null) {
      const own = keptOf(this).find(({ item }) => this.children.some((child) => item === keptChild(child)));
      if (!own) return '';
      const reader = new BinaryPPTYLoader();
      const record = new Uint8Array(own.bytes.length + 4);
      new DataView(record.buffer).setUint32(0, own.bytes.length, true);
      record.set(own.bytes, 4);
      reader.stream = new FileStream(record);
      this.known = framed.read(reader).name;
    }
    return this.known;
  }
  /** Tells a new drawing what it shows. */
  setName(name: string): void {
    this.known = name;
    const writer = new CBinaryFileWriter();
    framed.write(writer, Object.assign(new FramedName(), { name }));
    (this as Keeping).kept = [{ item: keptChild(this.children[0]!), bytes: writer.GetDataUint8() }];
  }

  get sheet(): Worksheet | null {
    return this.getMainGroup().worksheet as Worksheet | null;
  }

  override copy(options?: CCopyObjectProperties): FilterFrame {
    const copy = new (this.constructor as new () => FilterFrame)();
    this.copy2(copy, options);
    return copy;
  }
  override canRotate(): boolean {
    return false;
  }

  /** Paints what there is to show; false where the sheet knows of nothing. */
  protected abstract paint(graphics: CGraphicsBase, size: Box): boolean;

  override draw(graphics: CGraphicsBase): void {
    const { transform, extX: w, extY: h } = this;
    graphics.SaveGrState();
    graphics.transform3(transform);
    const isShown = w > 0 && h > 0 && this.paint(graphics, { x: 0, y: 0, w, h });
    graphics.RestoreGrState();
    if (!isShown) super.draw(graphics);
  }

  /** A point of the sheet as one of the frame. */
  pointIn(x: number, y: number): readonly [x: number, y: number] {
    const { invertTransform: matrix } = this;
    return matrix ? [matrix.TransformPointX(x, y), matrix.TransformPointY(x, y)] : [-1, -1];
  }
}
