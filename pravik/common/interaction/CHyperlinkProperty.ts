import type { HyperlinkSettings } from '../../word/fields/hyperlinkSettings.ts';

/** A link as the interface shows it and changes it. */
export class CHyperlinkProperty implements HyperlinkSettings {
  private text: string | null = null;
  private value: string | null;
  private toolTip: string | null;
  private bookmark: string | null;
  private heading: object | null = null;
  private link: object | null = null;

  constructor(from: { Value?: string; ToolTip?: string; Anchor?: string } = {}) {
    this.value = from.Value ?? '';
    this.toolTip = from.ToolTip ?? '';
    this.bookmark = from.Anchor || null;
  }

  get_Value(): string | null {
    return this.value;
  }
  put_Value(value: string | null): void {
    this.value = value;
  }
  get_ToolTip(): string | null {
    return this.toolTip;
  }
  put_ToolTip(toolTip: string | null): void {
    this.toolTip = toolTip;
  }
  /** Null where the link holds more than text. */
  get_Text(): string | null {
    return this.text;
  }
  put_Text(text: string | null): void {
    this.text = text;
  }
  get_Bookmark(): string | null {
    return this.bookmark;
  }
  put_Bookmark(name: string | null): void {
    this.bookmark = name;
  }
  /** The heading that the link leads to, a paragraph. */
  get_Heading(): object | null {
    return this.heading;
  }
  put_Heading(heading: object | null): void {
    this.heading = heading;
  }
  /** The link itself, or the field that acts as one. */
  get_InternalHyperlink(): object | null {
    return this.link;
  }
  put_InternalHyperlink(link: object | null): void {
    this.link = link;
  }
}
