import { c_oSer_HyperlinkType } from '../../common/base/codes/binary/documentBinary.ts';
import {
  historyitem_Hyperlink_AddItem,
  historyitem_Hyperlink_RemoveItem,
  historyitem_Hyperlink_Value,
} from '../../common/base/codes/historyItems.ts';
import { historyitem_type_Hyperlink } from '../../common/base/codes/objectTypes.ts';
import { para_Hyperlink } from '../../common/base/codes/paraItems.ts';
import { History } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { isSameKept, type KeptItems } from '../../common/base/records/keptItems.ts';
import { text } from '../../common/base/records/kinds.ts';
import { registerChange } from '../../common/history/changes/CChangesBase.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import { CHyperlinkProperty } from '../../common/interaction/CHyperlinkProperty.ts';
import type { ParagraphContentDrawState } from '../paragraph/drawing/ParagraphContentDrawState.ts';
import type { ParagraphHighlightDrawState } from '../paragraph/drawing/ParagraphHighlightDrawState.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import { CParagraphContentWithParagraphLikeContent } from '../paragraph/items/CParagraphContentWithParagraphLikeContent.ts';
import { type ContainerChangeClass, ContainerContentChange } from '../paragraph/items/containerChanges.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { addressOf, LinkTarget } from './LinkTarget.ts';

export class CChangesHyperlinkAddItem extends ContainerContentChange {}
export class CChangesHyperlinkRemoveItem extends ContainerContentChange {}
registerChange(historyitem_Hyperlink_AddItem, CChangesHyperlinkAddItem);
registerChange(historyitem_Hyperlink_RemoveItem, CChangesHyperlinkRemoveItem);
const CChangesHyperlinkValue = propertyChange(
  historyitem_Hyperlink_Value,
  text,
  (link: ParaHyperlink, value) => {
    link.Value = value ?? '';
  },
  { noLayout: true },
);

/** Text that leads to an address, or to a bookmark of the document. */
export class ParaHyperlink extends CParagraphContentWithParagraphLikeContent {
  readonly Type = para_Hyperlink;
  Value = '';
  ToolTip = '';
  Anchor = '';
  /** Whether programs remember that it was followed. */
  History = true;
  /** On slides links have the colour of the theme, but for those whose text keeps its own. */
  isOwnColored = false;
  /** What the file says of the link besides. */
  kept: KeptItems | undefined = undefined;
  /** Its text is typed anew: all that is typed at its end belongs to it, and not only the rest of a word. */
  isRenamed = false;

  constructor() {
    super();
    this.register();
  }

  createLike(): ParaHyperlink {
    const link = new ParaHyperlink();
    link.Value = this.Value;
    link.ToolTip = this.ToolTip;
    link.Anchor = this.Anchor;
    link.History = this.History;
    link.isOwnColored = this.isOwnColored;
    link.kept = this.kept;
    return link;
  }

  /** Gives it another target. A place in the old one is none there. */
  leadTo(target: { readonly Value: string; readonly Anchor: string }): void {
    const { url } = this;
    Object.assign(this, target);
    if (this.url !== url) this.kept = this.kept?.filter(({ item }) => item !== c_oSer_HyperlinkType.DocLocation);
  }

  /** Null for a link to a place in the document. */
  getAddress(): string | null {
    return this.Anchor ? null : this.Value;
  }
  /** The same for a link that stands in the text already. */
  setAddress(address: string): void {
    if (address === this.Value) return;
    History.Add(new CChangesHyperlinkValue(this, this.Value, address));
    this.Value = address;
  }

  /** Whether both are links to the same place, and nothing else tells them apart. */
  isLike({ Value, ToolTip, Anchor, History, kept }: ParaHyperlink): boolean {
    const isSame = Value === this.Value && ToolTip === this.ToolTip && Anchor === this.Anchor;
    return isSame && History === this.History && isSameKept(kept, this.kept);
  }

  GetValue(): string {
    return this.Value;
  }
  GetToolTip(): string {
    return this.ToolTip;
  }
  GetAnchor(): string {
    return this.Anchor;
  }
  get url(): string {
    return addressOf(this);
  }

  override contentChange(isAdd: boolean): ContainerChangeClass {
    return isAdd ? CChangesHyperlinkAddItem : CChangesHyperlinkRemoveItem;
  }

  /** A link inside a link gives its content to the outer one. */
  override AddToContent(position: number, item: CParagraphContentBase, isUpdatePositions?: boolean): void {
    if (!(item instanceof ParaHyperlink)) {
      super.AddToContent(position, item, isUpdatePositions);
      return;
    }
    const given = [...item.Content];
    item.RemoveFromContent(0, given.length);
    for (const [offset, one] of given.entries()) this.AddToContent(position + offset, one, isUpdatePositions);
  }

  override Add_ToContent(position: number, item: CParagraphContentBase, isUpdatePositions?: boolean): void {
    this.AddToContent(position, item, isUpdatePositions);
  }

  /** Formatting goes; what makes a link look like one stays. */
  Clear_TextPr(): void {
    const style = this.Paragraph?.Get_Styles()?.GetDefaultHyperlink();
    this.CheckRunContent((run) => {
      run.Clear_TextFormatting();
      if (style) run.Set_RStyle(style);
      return false;
    });
  }

  /** The link as the interface shows it. */
  GetHyperlinkPr(): CHyperlinkProperty {
    const { Paragraph: paragraph } = this;
    return ParaHyperlink.settingsOf(this, paragraph, paragraph?.textOfItem(this) ?? null);
  }

  /** The same for whatever is a link. */
  static settingsOf(
    link: LinkTarget | ParaHyperlink,
    paragraph: Paragraph | null,
    text: string | null,
  ): CHyperlinkProperty {
    const { Value, ToolTip } = link;
    const Anchor = Value ? '' : link.Anchor;
    const properties = new CHyperlinkProperty({ Value: Value && link.url, ToolTip, Anchor });
    properties.put_Text(text);
    properties.put_InternalHyperlink(link);
    const bookmarks = paragraph?.LogicDocument?.GetBookmarksManager?.();
    if (bookmarks?.IsHiddenBookmark(Anchor)) {
      const heading = bookmarks.GetBookmarkByName(Anchor)?.[0].GetParagraph();
      // Names that programs make are shown to nobody: they stand for headings, or for nothing.
      const isHeading = heading?.GetOutlineLvl() !== undefined;
      if (heading && (isHeading || bookmarks.GetNameForHeadingBookmark(heading) === Anchor))
        properties.put_Heading(heading);
      else properties.put_Bookmark(null);
    }
    return properties;
  }

  override Draw_HighLights(state: ParagraphHighlightDrawState): void {
    state.hyperlinks.push(new LinkTarget(this.Value, this.Anchor, this.ToolTip));
    super.Draw_HighLights(state);
    state.hyperlinks.pop();
  }

  override Draw_Elements(state: ParagraphContentDrawState): void {
    state.Hyperlink = true;
    super.Draw_Elements(state);
    state.Hyperlink = false;
  }

  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(historyitem_type_Hyperlink);
    writer.WriteString2(this.Id);
    writer.WriteString2(this.Value);
    writer.WriteString2(this.ToolTip);
    writer.WriteLong(this.Content.length);
    for (const item of this.Content) writer.WriteString2(item.Id);
    writer.WriteString2(this.Anchor);
    writer.WriteBool(this.History);
    writer.WriteBool(this.isOwnColored);
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    Object.assign(this, { Id: reader.GetString2() });
    this.Value = reader.GetString2();
    this.ToolTip = reader.GetString2();
    this.readItems(reader);
    this.Anchor = reader.GetString2();
    this.History = reader.GetBool();
    this.isOwnColored = reader.GetBool();
  }
}
registerObjectClass(historyitem_type_Hyperlink, () => new ParaHyperlink());
