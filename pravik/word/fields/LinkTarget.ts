/** Where a click on a text leads: to an address, or to a bookmark of the document. */
export class LinkTarget {
  constructor(
    readonly Value: string,
    readonly Anchor: string,
    readonly ToolTip: string,
  ) {}

  /** Both in one, as pages that can be clicked take them. */
  get url(): string {
    return this.Value || (this.Anchor && `#${this.Anchor}`);
  }
}
