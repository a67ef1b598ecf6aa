/** What the interface says of a link. */
export interface HyperlinkSettings {
  get_Value(): string | null | undefined;
  get_ToolTip(): string | null | undefined;
  /** A place in the document that the link leads to. */
  get_Bookmark(): string | null | undefined;
  /** The text that shows; null keeps what there is. */
  get_Text(): string | null | undefined;
  /** A heading that the link is to lead to, which may have no bookmark yet. */
  get_Heading?(): object | null;
  put_Bookmark?(name: string | null): void;
}
