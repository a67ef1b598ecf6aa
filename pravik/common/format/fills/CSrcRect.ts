import { double, nested } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { formatRecord } from '../base/formatRecord.ts';

/** A part of a picture: its edges in per cent of the picture's width and height, counted from the left and the top. */
export class CSrcRect extends formatRecord({ l: double, t: double, r: double, b: double }) {
  constructor(l?: number, t?: number, r?: number, b?: number) {
    super();
    this.setLTRB(l, t, r, b);
  }

  setLTRB(l?: number, t?: number, r?: number, b?: number): void {
    this.l = l;
    this.t = t;
    this.r = r;
    this.b = b;
  }

  isEqual(other: CSrcRect | null | undefined): boolean {
    return this.IsIdentical(other as this);
  }

  createDublicate(): this {
    return this.createDuplicate();
  }

  /** Whether the whole picture is shown. */
  isFullRect(): boolean {
    return (this.l ?? 0) === 0 && (this.t ?? 0) === 0 && (this.r ?? 100) === 100 && (this.b ?? 100) === 100;
  }

  /** Crops a picture so that it fills a shape and keeps its proportions: the longer direction loses on both sides. */
  setValueForFitBlipFill(shapeWidth: number, shapeHeight: number, imageWidth: number, imageHeight: number): void {
    if (imageHeight / imageWidth > shapeHeight / shapeWidth) {
      const cut = ((1 - (imageWidth / shapeWidth) * (shapeHeight / imageHeight)) / 2) * 100;
      this.setLTRB(0, cut, 100, 100 - cut);
    } else {
      const cut = ((1 - (shapeWidth / imageWidth) * (imageHeight / shapeHeight)) / 2) * 100;
      this.setLTRB(cut, 0, 100 - cut, 100);
    }
  }
}

export const srcRect: FieldKind<CSrcRect> = nested<CSrcRect>(() => CSrcRect);
