/** Both in one, as pages that can be clicked take them: text files keep what stands behind the "#" of an address apart. */
export const addressOf = ({ Value, Anchor }: { readonly Value: string; readonly Anchor: string }): string =>
  !Anchor || Value.includes('#') ? Value : `${Value}#${Anchor}`;

/** Where a click on a text leads: to an address, or to a bookmark of the document. */
export class LinkTarget {
  constructor(
    readonly Value: string,
    readonly Anchor: string,
    readonly ToolTip: string,
  ) {}

  get url(): string {
    return addressOf(this);
  }
}
