/** What the interface says of a link. */
export interface HyperlinkSettings {
  get_Value(): string | null | undefined;
  get_ToolTip(): string | null | undefined;
  /** A place in the document that the link leads to. */
  get_Bookmark(): string | null | undefined;
  /** The text that shows; null keeps what there is. */
  get_Text(): string | null | undefined;
}
