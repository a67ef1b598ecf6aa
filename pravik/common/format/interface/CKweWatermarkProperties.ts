import type { kwe_CTextPr } from '../../../word/interface/textRecords.ts';
import { interfaceRecord } from '../../base/records/interfaceRecord.ts';
import { normalizeRotate } from '../shape/rotation.ts';

export const c_oKweWatermarkType = { None: 0, Text: 1, Image: 2 } as const;

/** Something to fill in: what stands for a size that follows from the page. */
export const automaticSize = -1;

const degree = Math.PI / 180;
const diagonal = -45 * degree;

/** The watermark of a text document, as the interface and scripts see it. */
export class CKweWatermarkProperties extends interfaceRecord({
  Type: c_oKweWatermarkType.None as number,
  Text: '',
  /** Its size is in points, or -1 for letters that fill the page. */
  TextPr: null as kwe_CTextPr | null,
  /** Of 255. */
  Opacity: 255,
  /** The picture by its name in the document. */
  ImageUrl: null as string | null,
  /** Of the picture's own size; -1 for a picture as wide as the text. */
  Scale: automaticSize,
}) {
  /** In radians, clockwise. */
  XfrmRot = 0;
  /** In EMU. */
  ImageWidth = 0;
  ImageHeight = 0;

  getXfrmRot(): number {
    return this.XfrmRot;
  }
  setXfrmRot(rotation: number): void {
    this.XfrmRot = rotation;
  }
  /** In degrees, clockwise. */
  put_Angle(angle: number): void {
    this.XfrmRot = normalizeRotate(angle * degree);
  }
  /** The letters rise from the lower left to the upper right. */
  put_IsDiagonal(isDiagonal: boolean): void {
    this.XfrmRot = isDiagonal ? normalizeRotate(diagonal) : 0;
  }
  get_IsDiagonal(): boolean {
    return Math.abs(Math.sin(2 * this.XfrmRot)) > 0.01;
  }
  put_ImageUrl2(name: string | null | undefined): void {
    this.ImageUrl = name ?? null;
  }
  put_ImageSize(width: number, height: number): void {
    this.ImageWidth = width;
    this.ImageHeight = height;
  }
}
