/** A table on a page of the document, for its track over the page. Lengths are millimetres. */
export class CTableOutline<Table = object> {
  constructor(
    readonly Table: Table,
    /** The page of the document. */
    readonly PageNum: number,
    readonly X: number,
    readonly Y: number,
    readonly W: number,
    readonly H: number,
  ) {}
}
