/*
 * Carries the column settings of a section to the interface and back as a plain record. fromSectPr
 * fills it from a section; the getters and setters then work on the record alone, so a change
 * reaches the section only once the whole record is handed to it, as to SetColumnProps of SectPr.
 * TotalWidth has a getter but no setter.
 */
import type { SectPr } from './SectPr.ts';

/** A column as the interface sees it. */
export class CDocumentColumnProps {
  constructor(
    public W = 0,
    public Space = 0,
  ) {}

  get_W(): number {
    return this.W;
  }
  put_W(width: number): void {
    this.W = width;
  }
  get_Space(): number {
    return this.Space;
  }
  put_Space(space: number): void {
    this.Space = space;
  }
}

/** The columns of a section as the interface sees them. */
export class CDocumentColumnsProps {
  EqualWidth = true;
  Num = 1;
  Space = 0;
  Sep = false;
  Cols: CDocumentColumnProps[] = [];
  /** The width that the columns share. */
  TotalWidth = 0;

  fromSectPr(section: SectPr): void {
    const { EqualWidth, Num, Space, Sep, Cols } = section.Columns;
    this.EqualWidth = EqualWidth;
    this.Num = Num;
    this.Space = Space;
    this.Sep = Sep;
    // New column objects, so that put_W or put_Space on one of them leaves the columns of the
    // section as they are.
    this.Cols = Cols.map((column) => new CDocumentColumnProps(column.W, column.Space));
    this.TotalWidth = section.GetContentFrameWidth();
  }

  get_EqualWidth(): boolean {
    return this.EqualWidth;
  }
  put_EqualWidth(isEqual: boolean): void {
    this.EqualWidth = isEqual;
  }
  get_Num(): number {
    return this.Num;
  }
  put_Num(count: number): void {
    this.Num = count;
  }
  get_Space(): number {
    return this.Space;
  }
  put_Space(space: number): void {
    this.Space = space;
  }
  get_Sep(): boolean {
    return this.Sep;
  }
  put_Sep(hasLine: boolean): void {
    this.Sep = hasLine;
  }
  get_ColsCount(): number {
    return this.Cols.length;
  }
  get_Col(index: number): CDocumentColumnProps | undefined {
    return this.Cols[index];
  }
  /**
   * An index beyond the end leaves gaps that get_ColsCount counts: index 2 in an empty list gives
   * a count of 3, and get_Col(0) is undefined.
   */
  put_Col(index: number, width: number, space: number): void {
    this.Cols[index] = new CDocumentColumnProps(width, space);
  }
  put_ColByValue(width: number, space: number): void {
    this.Cols.push(new CDocumentColumnProps(width, space));
  }
  get_TotalWidth(): number {
    return this.TotalWidth;
  }
}
