/*
 * Keeps the frame, the pages and the columns that one part of a block element takes up, together
 * with its section properties, and hands them out through getters. Only the end page can change
 * after the part is made.
 */
import type { SectPr } from '../sections/SectPr.ts';
import type { ContentFrame } from './documentServices.ts';

/** The part of a block element that lies in one section. */
export class DocumentElementSection {
  constructor(
    readonly x: number,
    readonly y: number,
    readonly xLimit: number,
    readonly yLimit: number,
    /** The page of the parent on which the part begins. */
    readonly parentStartPage: number,
    readonly startPage: number,
    public endPage: number,
    readonly sectPr: SectPr | null = null,
    readonly startColumn = 0,
    readonly columnCount = 1,
    readonly index = 0,
  ) {}

  GetParentStartPage(): number {
    return this.parentStartPage;
  }
  GetStartPage(): number {
    return this.startPage;
  }
  GetEndPage(): number {
    return this.endPage;
  }
  GetPageCount(): number {
    // Both ends count: pages 2 to 4 make 3. An end page before the start page means that nothing
    // is laid out, and gives 0 instead of a negative count.
    return Math.max(0, this.endPage - this.startPage + 1);
  }
  GetColumnCount(): number {
    return this.columnCount;
  }
  GetStartColumn(): number {
    return this.startColumn;
  }
  GetSectPr(): SectPr | null {
    return this.sectPr;
  }
  GetIndex(): number {
    return this.index;
  }
  GetContentFrame(): ContentFrame {
    return { X: this.x, Y: this.y, XLimit: this.xLimit, YLimit: this.yLimit };
  }
}
