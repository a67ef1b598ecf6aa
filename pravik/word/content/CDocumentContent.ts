/*
 * Holds block elements inside an owner and leaves to that owner what the content can't know by
 * itself: its place in the document, its styles, its theme and what kind of text it is. Such
 * questions climb through optional methods of `Parent` and end in a plain fallback where nobody
 * answers. Copies are poured into a freshly made content, and the co-editing form names owner and
 * elements by ids that `g_oTableId` resolves. A shape whose text runs through several boxes gets
 * its own handling of pages, points and selection on top of the base class.
 */
import { historyitem_type_DocumentContent } from '../../common/base/codes/objectTypes.ts';
import { reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { g_oTableId } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import type { ClrMap } from '../../common/format/colors/ClrMap.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import { openLogicDocument } from '../../common/formatting/openDocument.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { LogicDocument, StyleSource, TopContent } from '../document/documentServices.ts';
import type { SelectionBounds, SelectionRect } from '../paragraph/caret/paragraphSelection.ts';
import { isTableToGo } from '../paragraph/joinedParagraphs.ts';
import type { CParagraphWholeEndInfo } from '../paragraph/layout/pageRecords.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { type CopyOptions, leavesRemoved } from '../run/copyOptions.ts';
import type { DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import { CChangesDocumentContentAddItem, CChangesDocumentContentRemoveItem } from './blockChanges.ts';
import { CDocumentContentBase } from './CDocumentContentBase.ts';
import type { ContentOwner } from './contentOwner.ts';
import { contentPages } from './contentPages.ts';
import { contentSavedLayout } from './contentSavedLayout.ts';

/**
 * The one list serves both the types below and the call of `addMethods` at the end, so a new group
 * of methods is entered here alone.
 */
const groups = [contentPages, contentSavedLayout] as const;

/**
 * Merges with the class of the same name: the added methods are known to the type checker though
 * the class body doesn't have them.
 */
export interface CDocumentContent extends MethodsIn<typeof groups> {}

/** The text of a table cell, a header or footer, a note, a content control or a shape. */
export class CDocumentContent extends CDocumentContentBase {
  readonly AddChange = CChangesDocumentContentAddItem;
  readonly RemoveChange = CChangesDocumentContentRemoveItem;
  Parent: ContentOwner | null;
  X: number;
  Y: number;
  XLimit: number;
  YLimit: number;
  /** The content may go on on the next page. */
  Split: boolean;
  /** Text does not flow around the objects inside. */
  TurnOffInnerWrap: boolean;
  /**
   * Page numbers passed to the methods count from this page of the owner: with a start of 2, page
   * 1 here is page 3 there.
   */
  StartPage = 0;
  StartColumn = 0;
  ClipInfo: ({ X0: number; X1: number; Y0: number; Y1: number } | null)[] = [];
  /** What the change log writes in place of the elements. */
  StartState: { Content: CDocumentContentElementBase[] } | null = null;

  constructor(
    parent: ContentOwner | null = null,
    x = 0,
    y = 0,
    xLimit = 0,
    yLimit = 0,
    isSplit = false,
    isInnerWrapOff = false,
    isPresentation = false,
    hasParagraph = true,
  ) {
    super();
    this.Parent = parent;
    this.X = x;
    this.Y = y;
    this.XLimit = xLimit;
    this.YLimit = yLimit;
    this.Split = isSplit;
    this.TurnOffInnerWrap = isInnerWrapOff;
    this.bPresentation = isPresentation;
    // Asked for once. Giving the content another `Parent` later doesn't change it;
    // `SetLogicDocument` does.
    this.LogicDocument = parent?.GetLogicDocument?.() ?? null;
    if (hasParagraph) {
      const first = this.createParagraph();
      // Set by hand, because the paragraph is pushed straight into `Content`.
      first.Index = 0;
      this.Content.push(first);
    }
    // From here on others can find the content by its id, as reading does with owners and
    // elements.
    g_oTableId.Add(this, this.Id);
  }

  override GetParent(): ContentOwner | null {
    return this.Parent;
  }

  SetLogicDocument(document: LogicDocument | null): void {
    this.LogicDocument = document;
  }

  /**
   * The flags and the elements are taken over, but not the place: position and limits start at 0.
   */
  Copy(parent: ContentOwner | null, options?: CopyOptions): CDocumentContent {
    const copy = new CDocumentContent(parent, 0, 0, 0, 0, this.Split, this.TurnOffInnerWrap, this.bPresentation);
    copy.fillWithCopies(this.Content, options);
    return copy;
  }

  /** Fills a text that has just been made; its empty paragraph becomes the first copy. */
  fillWithCopies(given: readonly CDocumentContentElementBase[], options?: CopyOptions): void {
    const isWithoutRemoved = leavesRemoved(options);
    const elements = isWithoutRemoved ? given.filter((element) => !isTableToGo(element)) : given;
    // If all that was given are tables to go, the empty paragraph stays, so that the copy isn't
    // left without an element.
    if (given.length && !elements.length) return;
    const own = this.Content[0] as Paragraph;
    const first = elements[0]?.IsParagraph() ? (elements[0] as Paragraph) : null;
    // The own paragraph can take the first copy only if both have the same `bFromDocument`.
    // Otherwise it is removed, and the loop below copies from index 0 instead of 1.
    const isLike = first?.bFromDocument === own.bFromDocument;
    if (first && isLike) {
      first.copyInto(own, options);
      this.private_RecalculateNumbering([own]);
    } else this.Internal_Content_RemoveAll();
    for (let index = isLike ? 1 : 0; index < elements.length; index++)
      this.Internal_Content_Add(index, elements[index]!.Copy(this, options), false);
    // Comes last, since a paragraph can be joined only with a next one that is already there, and
    // since each index must still mean the same element in both lists.
    if (isWithoutRemoved) this.joinCopies(elements);
  }

  /** What stands before a removed mark goes on in the next paragraph. */
  private joinCopies(elements: readonly CDocumentContentElementBase[]): void {
    // Goes backwards because a join moves what stands behind it. With removed marks at 0 and 1,
    // joining 1 first leaves index 0 right.
    for (let index = elements.length - 1; index >= 0; index--) {
      const element = elements[index]!;
      if (element.IsParagraph() && (element as Paragraph).GetReviewType() === reviewtype_Remove)
        this.RemoveParagraphForReview(index);
    }
  }

  /**
   * A table may stand last only in a block-level control; elsewhere something has to follow it.
   */
  canEndWith(element: CDocumentContentElementBase): boolean {
    return element.IsParagraph() || element.IsBlockLevelSdt() || this.IsBlockLevelSdtContent();
  }

  // What it stands in

  override GetAbsolutePage(page: number): number {
    // Without an owner the content's own count is taken for the absolute one.
    return this.Parent?.GetAbsolutePage(this.StartPage + page) ?? this.StartPage + page;
  }
  override GetAbsoluteColumn(page: number): number {
    return this.Parent?.GetAbsoluteColumn?.(this.StartPage + page) ?? 0;
  }
  GetAbsoluteSection(page: number): number {
    return this.Parent?.GetAbsoluteSection?.(this.StartPage + page) ?? 0;
  }
  /**
   * Where the owner names no content above, this one is the top.
   */
  GetTopDocumentContent(): TopContent | null {
    return this.Parent?.GetTopDocumentContent?.() ?? this;
  }
  Get_Theme(): CTheme | null {
    return this.Parent?.Get_Theme?.() ?? null;
  }
  Get_ColorMap(): ClrMap | null {
    return this.Parent?.Get_ColorMap?.() ?? null;
  }
  /**
   * The owner goes first, and the styles of the document stand in with no `lastId`. Callers must
   * expect null when there is neither.
   */
  Get_Styles(level?: number): { styles: StyleSource; lastId: string | null } | null {
    const own = this.Parent?.Get_Styles?.(level);
    if (own) return own;
    const styles = this.LogicDocument?.GetStyles();
    return styles ? { styles, lastId: null } : null;
  }
  Get_TableStyleForPara(): { TextPr?: CTextPr } | null {
    return this.Parent?.Get_TableStyleForPara?.() ?? null;
  }
  Get_ShapeStyleForPara(): unknown {
    return this.Parent?.Get_ShapeStyleForPara?.() ?? null;
  }
  Get_TextBackGroundColor(): CDocumentColor | undefined {
    return this.Parent?.Get_TextBackGroundColor?.();
  }
  Get_ParentTextTransform(page?: number): CMatrix | null {
    return this.Parent?.Get_ParentTextTransform?.(page) ?? null;
  }
  /** From the page into the text of a turned shape. */
  Get_ParentTextInvertTransform(): CMatrix | null {
    // Inverts a duplicate, so that the matrix which the owner gave out stays as it is.
    return this.Get_ParentTextTransform()?.CreateDublicate().Invert() ?? null;
  }
  /** Whether it runs through several boxes: they can lie on any pages, and several on one. */
  private get isLinked(): boolean {
    // Both conditions count: a table cell that goes on over pages is not linked, nor is a shape
    // with a single box.
    return this.Pages.length > 1 && this.IsDrawingShape();
  }
  override getPageOn(absolutePage: number): number {
    // With boxes on the absolute pages 4, 2 and 4, page 4 gives box 0 and page 2 gives box 1. Page
    // 3 finds none and is left to the base class.
    const page = this.isLinked ? this.Pages.findIndex((_, index) => this.GetAbsolutePage(index) === absolutePage) : -1;
    return page >= 0 ? page : super.getPageOn(absolutePage);
  }
  override clampPoint(x: number, y: number, page: number): { x: number; y: number; page: number } {
    // Several boxes may lie on the same page, so the one at the point is looked up instead of
    // trusting `page`. A page that doesn't exist is passed on unchanged.
    const isBox = this.isLinked && this.Pages[page];
    return super.clampPoint(x, y, isBox ? this.GetPageIndexByXYAndPageAbs(x, y, this.GetAbsolutePage(page)) : page);
  }
  /** Its boxes may be turned differently. */
  private turned(rect: SelectionRect): SelectionRect {
    // `getPageOn` gives the first box on the page; `clampPoint` then moves on to the box where the
    // rectangle is. Without that step a second box on the page would get the transform of the
    // first.
    const { page } = this.clampPoint(rect.X, rect.Y, this.getPageOn(rect.Page));
    return { ...rect, Transform: this.Get_ParentTextTransform(page) };
  }
  override getSelectionRects(page: number): SelectionRect[] {
    const rects = super.getSelectionRects(page);
    // Here `page` already names one box, so its transform needs no search.
    return this.isLinked ? rects.map((rect) => ({ ...rect, Transform: this.Get_ParentTextTransform(page) })) : rects;
  }
  override GetSelectionBounds(): SelectionBounds | null {
    const bounds = super.GetSelectionBounds();
    if (!bounds || !this.isLinked) return bounds;
    // The two ends are turned separately, as they may lie in different boxes.
    return { ...bounds, Start: this.turned(bounds.Start), End: this.turned(bounds.End) };
  }
  /** Whoever asks takes what lies on the page. */
  override DrawSelectionOnPage(page: number): void {
    if (this.isLinked) for (const own of this.Pages.keys()) super.DrawSelectionOnPage(own);
    else super.DrawSelectionOnPage(page);
  }
  /**
   * As in the checks that follow, an owner without the method means no.
   */
  IsTableCellContent(): boolean {
    return this.Parent?.IsCell?.() ?? false;
  }
  IsLastTableCellInRow(isSelection: boolean): boolean {
    return this.Parent?.IsLastTableCellInRow?.(isSelection) ?? false;
  }
  IsTableFirstRowOnNewPage(): boolean {
    return this.Parent?.IsTableFirstRowOnNewPage?.() ?? false;
  }
  /** Whether the control that holds the content is the first thing on its page. */
  IsBlockLevelSdtFirstOnNewPage(): boolean {
    return this.Parent?.isFirstOnPage?.(0) ?? false;
  }
  IsHdrFtr(): boolean {
    return this.Parent?.IsHdrFtr?.() ?? false;
  }
  getHdrFtrType(): 'header' | 'footer' | null {
    return this.Parent?.getHdrFtrType?.() ?? null;
  }
  IsFootnote(): boolean {
    return this.Parent?.IsFootnote?.() ?? false;
  }
  IsEndnote(): boolean {
    return this.Parent?.IsEndnote?.() ?? false;
  }
  IsDocument(): boolean {
    return false;
  }
  IsDrawingShape(): boolean {
    return this.Parent?.IsShape?.() ?? false;
  }
  /** Its lines are vertical, and letters that fill a square stand upright in them. */
  hasUprightLetters(): boolean {
    return this.Parent?.hasUprightLetters?.() ?? false;
  }
  IsBlockLevelSdtContent(): boolean {
    return this.Parent?.IsBlockLevelSdt?.() ?? false;
  }
  IsInFixedForm(): boolean {
    return this.Parent?.IsInFixedForm?.() ?? false;
  }

  override GetDocumentPositionFromObject(): DocumentPosition {
    return this.Parent?.GetDocumentPositionFromObject?.() ?? [];
  }

  /**
   * An id has to belong to a direct element; what is nested deeper isn't found here. The question
   * then goes up with the content's own id, and without an owner the answer is no.
   */
  IsUseInDocument(id?: string): boolean {
    if (id !== undefined && !this.Content.some((element) => element.Id === id)) return false;
    return this.Parent?.IsUseInDocument?.(this.Id) ?? false;
  }

  override getEndInfoBeforeContent(): CParagraphWholeEndInfo | null {
    return this.Parent?.GetPrevElementEndInfo?.() ?? null;
  }
  override getParagraphBeforeForLineNumbers(isNewSection: boolean): Paragraph | null {
    return this.Parent?.GetPrevParagraphForLineNumbers?.(true, isNewSection) ?? null;
  }

  // Changes

  override Refresh_RecalcData2(_index: number, page: number): void {
    // To the owner the content is one thing, so the index is dropped for 0. A page of -1 comes
    // from `Refresh_RecalcData` when there are no pages yet, and counts as the first.
    this.Parent?.Refresh_RecalcData2?.(0, this.StartPage + Math.max(0, page));
  }

  /** A change at the first element of a page may begin on the page before. */
  Refresh_RecalcData(change: { GetMinPos?(): number; Pos?: number }): void {
    const position = change.GetMinPos?.() ?? change.Pos ?? 0;
    let page = this.Pages.length - 1;
    // With pages that begin at elements 0, 5 and 9, a change at 5 goes back to page 0, since
    // element 5 may have begun there. A change at 6 stays on page 1.
    while (page > 0 && this.Pages[page]!.Pos >= position) page--;
    this.Refresh_RecalcData2(0, page);
  }

  // Co-editing

  /** What makes an object like this one from its co-editing form. */
  protected get objectType(): number {
    // A subclass has to give its own code here, or an object of this class would be made from its
    // data.
    return historyitem_type_DocumentContent;
  }

  /**
   * The order is a contract with `Read_FromBinary2`, which begins at the id: the type in front has
   * been read by then, to choose the class.
   */
  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(this.objectType);
    writer.WriteString2(this.Id);
    writer.WriteLong(this.StartPage);
    writer.WriteString2(this.Parent?.Get_Id?.() ?? '');
    writer.WriteBool(this.TurnOffInnerWrap);
    writer.WriteBool(this.Split);
    writer.WriteBool(this.bPresentation);
    const { Content } = this.StartState ?? this;
    writer.WriteLong(Content.length);
    for (const element of Content) writer.WriteString2(element.Id);
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    this.Id = reader.GetString2();
    this.StartPage = reader.GetLong();
    const parent = g_oTableId.Get_ById<ContentOwner>(reader.GetString2());
    // An owner with `SetDocumentContent` is left to take the content in itself; for others only
    // the link upwards is set. If the id finds nobody, `Parent` stays as it was.
    if (parent?.SetDocumentContent) parent.SetDocumentContent(this);
    else if (parent) this.Parent = parent;
    this.TurnOffInnerWrap = reader.GetBool();
    this.Split = reader.GetBool();
    this.bPresentation = reader.GetBool();
    // Drops the empty paragraph that the constructor has put in.
    this.Content = [];
    // The second condition ends the loop where the data ends, even if the count promises more. Ids
    // that find no element are skipped, so the content can be shorter than the count.
    for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--) {
      const element = g_oTableId.Get_ById<CDocumentContentElementBase>(reader.GetString2());
      if (element) this.Content.push(element);
    }
    // Every second element is enough, as each is linked to both sides: of five, 0, 2 and 4 cover
    // all four pairs of neighbours.
    for (let index = 0; index < this.Content.length; index += 2) this.linkAround(index);
    this.private_ReindexContent();
    // Has to wait until the owner is known: the constructor ran without one and found no document.
    this.LogicDocument = this.Parent?.GetLogicDocument?.() ?? openLogicDocument();
  }
}
addMethods(CDocumentContent, groups);
// Made without arguments, since owner, flags and elements come from `Read_FromBinary2`.
registerObjectClass(historyitem_type_DocumentContent, () => new CDocumentContent());
