import { styletype_Paragraph } from '../../common/base/codes/binary/documentProperties.ts';
import {
  historydescription_Document_AddElementToOutline,
  historydescription_Document_ChangeOutlineLevel,
} from '../../common/base/codes/historyDescriptions.ts';
import { editor } from '../../common/base/globals.ts';
import type { PageDestination } from '../../common/graphics/print/headings.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { OutlineEntry as Heading } from '../paragraph/paragraphFields.ts';
import { CompareDocumentPositions, type DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import type { CDocument } from './CDocument.ts';
import { docpostype_Content } from './elementTypes.ts';

export interface OutlineEntry {
  /** Null for what stands before the first heading. */
  Paragraph: Paragraph | null;
  /** 0 for the topmost headings. */
  Lvl: number;
}

const deepestLevel = 8;
const outlineOptions = {
  SkipEmptyParagraphs: false,
  SkipTables: true,
  SkipDrawings: true,
  OutlineStart: 1,
  OutlineEnd: 9,
};
/** Changes while a text is typed are gathered for so long. */
const updateMs = 500;

/** The headings of the document in their order, as the interface shows them beside the text. */
export class CDocumentOutline {
  Use = false;
  Elements: OutlineEntry[] = [];
  readonly ParagraphsToUpdate = new Map<string, Paragraph>();
  /** The entry that holds the cursor, as the interface was told last. */
  CurPos = -1;
  private timer: ReturnType<typeof setTimeout> | null = null;

  constructor(readonly LogicDocument: CDocument) {}

  IsUse(): boolean {
    return this.Use;
  }

  SetUse(isUse: boolean): void {
    if (isUse === this.Use) return;
    this.Use = isUse;
    if (isUse) this.UpdateAll();
  }

  /** A paragraph may have entered the outline, left it, or have another text. */
  CheckParagraph(paragraph: Paragraph): void {
    if (!this.Use) return;
    const isKnown = this.Elements.some(({ Paragraph: known }) => known === paragraph);
    if (!isKnown && paragraph.GetOutlineLvl() === undefined) return;
    this.ParagraphsToUpdate.set(paragraph.Id, paragraph);
    this.timer ??= setTimeout(() => this.UpdateAll(), updateMs);
  }

  UpdateAll(): void {
    if (this.timer !== null) clearTimeout(this.timer);
    this.timer = null;
    if (!this.Use) return;
    this.ParagraphsToUpdate.clear();
    const entries: Heading[] = [];
    this.LogicDocument.GetOutlineParagraphs(entries, outlineOptions);
    this.Elements = entries;
    const first = this.Elements[0]?.Paragraph;
    if (first && first !== this.LogicDocument.Content[0]) this.Elements.unshift({ Paragraph: null, Lvl: 0 });
    this.CurPos = -1;
    editor?.sync_OnDocumentOutlineUpdate?.(this);
    this.LogicDocument.UpdateDocumentOutlinePosition();
  }

  GetElementsCount(): number {
    return this.Elements.length;
  }
  GetLevel(index: number): number {
    return this.Elements[index]?.Lvl ?? -1;
  }
  GetText(index: number): string {
    const paragraph = this.Elements[index]?.Paragraph;
    // A PDF has no hidden text on its pages, and none beside them.
    const textOf = (WithRemoved: boolean): string =>
      paragraph?.GetText({ TabSymbol: ' ', WithRemoved, SkipHidden: true }).trim() ?? '';
    // One that somebody has removed is still there to be rejected.
    return textOf(false) || textOf(true);
  }
  GetDestinationXY(index: number): PageDestination | null {
    const paragraph = this.Elements[index]?.Paragraph;
    if (!paragraph) return this.Elements[index] ? { X: 0, Y: 0, PageNum: 0 } : null;
    const page = paragraph.getFirstTextPage();
    const bounds = paragraph.GetPageBounds(page);
    return { X: bounds.Left, Y: bounds.Top, PageNum: paragraph.GetAbsolutePage(page) };
  }

  /** The first entry after a group: one and all that lie below it. */
  private_GetNextSiblingOrHigher(index: number): number {
    const level = this.GetLevel(index);
    const next = this.Elements.findIndex(({ Lvl }, place) => place > index && Lvl <= level);
    return next < 0 ? this.Elements.length : next;
  }

  GoTo(index: number): -1 | undefined {
    const entry = this.Elements[index];
    const { LogicDocument: document } = this;
    if (!entry) return -1;
    document.RemoveSelection();
    document.enterContent(document, docpostype_Content);
    if (entry.Paragraph) {
      entry.Paragraph.MoveCursorToStartPos(false);
      entry.Paragraph.SkipPageColumnBreaks();
      entry.Paragraph.Document_SetThisElementCurrent(true);
    } else document.MoveCursorToStartOfDocument();
    document.UpdateSelection();
    document.UpdateInterface();
    document.ScrollToTarget();
    return undefined;
  }

  // Levels

  Promote(index: number): void {
    this.private_PromoteDemote(index, true);
  }
  Demote(index: number): void {
    this.private_PromoteDemote(index, false);
  }

  private_PromoteDemote(index: number, isPromote: boolean): void {
    const entry = this.Elements[index];
    const { LogicDocument: document } = this;
    const canMove = (level: number): boolean => (isPromote ? level > 0 : level < deepestLevel);
    if (!entry?.Paragraph || !canMove(entry.Lvl)) return;
    const group = this.Elements.slice(index, this.private_GetNextSiblingOrHigher(index));
    const styles = group.map(({ Lvl }, place) => this.styleNear(index + place, Lvl + (isPromote ? -1 : 1)));
    const change = (): void => {
      for (const [place, { Paragraph: paragraph, Lvl }] of group.entries()) {
        if (!paragraph || !canMove(Lvl)) continue;
        paragraph.SetParagraphStyleById(styles[place]);
        // A level of its own would hold against that of the style.
        paragraph.SetOutlineLvl(undefined);
      }
    };
    const elements = group.flatMap(({ Paragraph: paragraph }) => paragraph ?? []);
    document.edit(historydescription_Document_ChangeOutlineLevel, change, undefined, { elements });
    this.UpdateAll();
  }

  /**
   * Documents may have styles of their own for headings, which number them and bring them into the contents: another heading
   * is like the nearest one of its level.
   */
  private styleNear(index: number, level: number): string | null | undefined {
    const { Styles } = this.LogicDocument;
    let nearest: string | null = null;
    let least = Number.POSITIVE_INFINITY;
    for (const [place, { Paragraph: paragraph, Lvl }] of this.Elements.entries()) {
      const distance = Math.abs(place - index);
      const style = Lvl === level && distance < least ? paragraph?.Style_Get() : null;
      if (!style || Styles?.Get_Pr(style, styletype_Paragraph).ParaPr.OutlineLvl !== level) continue;
      nearest = style;
      least = distance;
    }
    return nearest ?? Styles?.GetDefaultHeading(level);
  }

  // New headings

  InsertHeader(index: number, isBefore: boolean): void {
    const entry = this.Elements[index];
    if (!entry) return;
    const place = isBefore ? index : this.private_GetNextSiblingOrHigher(index);
    this.insertAt(place, this.styleNear(index, entry.Lvl));
  }
  InsertSubHeader(index: number): void {
    const entry = this.Elements[index];
    if (!entry || entry.Lvl >= deepestLevel) return;
    this.insertAt(this.private_GetNextSiblingOrHigher(index), this.styleNear(index, entry.Lvl + 1));
  }

  /** The place among the document's own elements that lies just before an entry. */
  private_GetPositionForInsertHeaderBefore(index: number): number {
    const entry = this.Elements[index];
    if (!entry) return this.LogicDocument.Content.length;
    return entry.Paragraph ? this.topIndexOf(entry.Paragraph) : 0;
  }

  private insertAt(index: number, style: string | null | undefined): void {
    const { LogicDocument: document } = this;
    const position = this.private_GetPositionForInsertHeaderBefore(index);
    const add = (): void => {
      const paragraph = document.createParagraph();
      paragraph.SetParagraphStyleById(style);
      document.Internal_Content_Add(position, paragraph);
      document.RemoveSelection();
      document.enterContent(document, docpostype_Content);
      paragraph.MoveCursorToStartPos(false);
      paragraph.Document_SetThisElementCurrent(true);
    };
    const beside = document.Content[position] ?? document.Content.at(-1)!;
    document.edit(historydescription_Document_AddElementToOutline, add, undefined, { elements: [beside] });
    this.UpdateAll();
  }

  // The text of an entry

  private positionOf(paragraph: Paragraph): DocumentPosition {
    return paragraph.GetDocumentPositionFromObject();
  }

  /** The place of a paragraph's outermost holder in the document. */
  private topIndexOf(paragraph: Paragraph): number {
    return this.positionOf(paragraph)[0]?.Position ?? paragraph.Index;
  }

  SelectContent(index: number): void {
    const entry = this.Elements[index];
    const { LogicDocument: document } = this;
    if (!entry) return;
    const next = this.Elements[this.private_GetNextSiblingOrHigher(index)]?.Paragraph;
    const start = entry.Paragraph ? this.topIndexOf(entry.Paragraph) : 0;
    const end = next ? this.topIndexOf(next) - 1 : document.Content.length - 1;
    this.GoTo(index);
    document.SelectRange(start, this.isEndOfOthers(start, end) ? end - 1 : Math.max(start, end));
    document.UpdateSelection();
    document.UpdateInterface();
  }

  /** Whether a stretch ends with an empty line that ends the pages of text before it, too: they stay as they are without it. */
  private isEndOfOthers(start: number, end: number): boolean {
    const { Content, SectionsInfo: sections } = this.LogicDocument;
    const last = end > start && Content[end]!.IsParagraph() ? (Content[end] as Paragraph) : null;
    if (!last?.Get_SectionPr() || !last.IsEmpty()) return false;
    const before = sections.GetEndParagraph(sections.GetIndexByElement(last) - 1) as Paragraph | null;
    return (before ? this.topIndexOf(before) + 1 : 0) < start;
  }

  // The cursor

  UpdateCurrentPosition(position: DocumentPosition | null): void {
    if (!this.Use) return;
    if (!position) {
      editor?.sync_OnDocumentOutlineCurrentPosition?.(null);
      return;
    }
    const behind = this.Elements.findIndex(
      ({ Paragraph: paragraph }) => paragraph && CompareDocumentPositions(this.positionOf(paragraph), position) > 0,
    );
    const current = (behind < 0 ? this.Elements.length : behind) - 1;
    if (current === this.CurPos) return;
    this.CurPos = current;
    editor?.sync_OnDocumentOutlineCurrentPosition?.(current);
  }

  private_GetParagraphPosition(paragraph: Paragraph): number {
    const own = this.positionOf(paragraph);
    const found = this.Elements.findIndex(({ Paragraph: other }) =>
      other ? CompareDocumentPositions(this.positionOf(other), own) >= 0 : this.topIndexOf(paragraph) === 0,
    );
    return found < 0 ? this.Elements.length : found;
  }
}
