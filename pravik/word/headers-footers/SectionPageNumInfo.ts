/** What a page says of the headers and footers that it shows. */
export class SectionPageNumInfo {
  constructor(
    /** The number of the first page of the section. */
    readonly FirstPage: number,
    /** The number of this page. */
    readonly CurPage: number,
    readonly bFirst: boolean,
    readonly bEven: boolean,
    readonly PageNum: number,
    /** The page has no place in the document yet. */
    readonly Invalid = false,
  ) {}

  Compare(other: SectionPageNumInfo | null | undefined): boolean {
    return (
      other?.CurPage === this.CurPage &&
      other.bFirst === this.bFirst &&
      other.bEven === this.bEven &&
      other.PageNum === this.PageNum
    );
  }
}
