/** Where a column begins and ends on the page. */
export class SectionLayoutColumnInfo {
  constructor(
    readonly X: number,
    readonly XLimit: number,
  ) {}
}

/** The frame of text on the pages of a section, with its columns. */
export class SectionLayoutInfo {
  readonly Columns: SectionLayoutColumnInfo[] = [];

  constructor(
    readonly X: number,
    readonly Y: number,
    readonly XLimit: number,
    readonly YLimit: number,
  ) {}
}
