/*
 * Keeps the comments of a document in three forms: a map by id that decides which comments exist,
 * a list in the order of the text, and the rectangles in which commented text was last drawn.
 * Adding and removing record a change, alter the map, and then have the document ask for the
 * comment's new place; undo and redo take the same path through the map. Methods that reorder the
 * list return the places that changed, so that a caller can pass on just those. Questions about a
 * point or an area of a page are answered from the rectangles, with the ids resolved through the
 * map at that moment.
 */
import { historyitem_Comments_Add, historyitem_Comments_Remove } from '../../common/base/codes/historyItems.ts';
import { g_oIdCounter, g_oTableId, History } from '../../common/base/globals.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { CChangesBase, registerChange } from '../../common/history/changes/CChangesBase.ts';
import { CompareDocumentPositions } from '../sections/CompareDocumentPositions.ts';
import type { CComment } from './CComment.ts';
import type { CCommentData } from './CCommentData.ts';

/** Maps points of a page into text that is drawn under a transform. */
export interface PointTransform {
  TransformPointX(x: number, y: number): number;
  TransformPointY(x: number, y: number): number;
}

/** A piece of commented text on a page. */
export class CCommentDrawingRect {
  /**
   * InvertTransform brings a point of the page into the coordinates of X, Y, W and H; without one
   * they are coordinates of the page. Several comments can share one rectangle, hence the list of
   * ids.
   */
  constructor(
    readonly X: number,
    readonly Y: number,
    readonly W: number,
    readonly H: number,
    readonly CommentId: readonly string[],
    readonly InvertTransform: PointTransform | null | undefined,
  ) {}
}

/** New places by the ids of comments: -1 for one that is gone. */
export type ChangedPositions = Record<string, number>;

/** The document, as far as its comments ask it. */
interface CommentedDocument {
  UpdateCommentPosition(comment: CComment): void;
  /** What the comment says is new. */
  onCommentChanged(comment: CComment): void;
}

/**
 * Adding and removing are one change run in opposite directions: isAdd tells which way Redo goes,
 * and Undo goes the other.
 */
abstract class CommentListChange extends CChangesBase<CComments> {
  protected abstract readonly isAdd: boolean;

  constructor(
    comments: CComments,
    public CommentId = '',
    public Comment: CComment | null = null,
  ) {
    super(comments);
  }

  private apply(isAdd: boolean): void {
    const { CommentId: id, Comment: comment, Class: comments } = this;
    if (!comment) return;
    if (isAdd) comments.m_arrCommentsById[id] = comment;
    else delete comments.m_arrCommentsById[id];
    // Comes after the map has changed, since CComments.UpdateCommentPosition looks there to tell a
    // comment to be placed from one to be taken out.
    comments.LogicDocument?.UpdateCommentPosition(comment);
  }
  Undo(): void {
    this.apply(!this.isAdd);
  }
  Redo(): void {
    this.apply(this.isAdd);
  }
  override isDone(): boolean {
    // An addition is done when the id is in the map, a removal when it is not.
    return (this.Class.Get_ById(this.CommentId) !== null) === this.isAdd;
  }
  WriteToBinary(writer: CMemory): void {
    writer.WriteString2(this.CommentId);
  }
  ReadFromBinary(reader: FT_Stream2): void {
    this.CommentId = reader.GetString2();
    // Just the id travels. The comment has to be in g_oTableId by now, for apply does nothing
    // without it.
    this.Comment = g_oTableId.Get_ById<CComment>(this.CommentId);
  }
  Copy(): this {
    // Builds the same subclass as this one, so subclasses must keep these three constructor
    // parameters in this order.
    return new (this.constructor as new (...args: unknown[]) => this)(this.Class, this.CommentId, this.Comment);
  }
}

export class CChangesCommentsAdd extends CommentListChange {
  protected readonly isAdd = true;
  CreateReverseChange(): CommentListChange {
    return new CChangesCommentsRemove(this.Class, this.CommentId, this.Comment);
  }
}
export class CChangesCommentsRemove extends CommentListChange {
  protected readonly isAdd = false;
  CreateReverseChange(): CommentListChange {
    return new CChangesCommentsAdd(this.Class, this.CommentId, this.Comment);
  }
}
registerChange(historyitem_Comments_Add, CChangesCommentsAdd);
registerChange(historyitem_Comments_Remove, CChangesCommentsRemove);

/** All comments of a document. */
export class CComments {
  readonly Id: string = g_oIdCounter.Get_NewId();
  readonly LogicDocument: CommentedDocument | null;
  /** Comments are shown; so are those that are settled. */
  m_bUse = false;
  m_bUseSolved = false;
  m_arrCommentsById: Record<string, CComment> = {};
  /**
   * May name a comment that has since been removed: Get_Current then gives null, while
   * Get_CurrentId still gives the id.
   */
  m_sCurrent: string | null = null;
  /** Those on text in the order of the text, then the others. */
  m_arrComments: CComment[] = [];
  /** The commented pieces of text, as each page was last drawn. */
  Pages: CCommentDrawingRect[][] = [];

  constructor(document: CommentedDocument | null = null) {
    this.LogicDocument = document;
    g_oTableId.Add(this, this.Id);
  }

  Get_Id(): string {
    return this.Id;
  }

  Set_Use(isUse: boolean): void {
    this.m_bUse = isUse;
  }
  Is_Use(): boolean {
    return this.m_bUse;
  }
  isUse(): boolean {
    return this.m_bUse;
  }
  SetUseSolved(isUse: boolean): void {
    this.m_bUseSolved = isUse;
  }
  IsUseSolved(): boolean {
    return this.m_bUseSolved;
  }
  isUseSolved(): boolean {
    return this.m_bUseSolved;
  }

  Set_Current(id: string | null | undefined): void {
    this.m_sCurrent = id ?? null;
  }
  Get_Current(): CComment | null {
    return this.m_sCurrent === null ? null : this.Get_ById(this.m_sCurrent);
  }
  Get_CurrentId(): string | null {
    return this.m_sCurrent;
  }
  getCurrentCommentId(): string | -1 {
    return this.m_sCurrent ?? -1;
  }

  // The list

  Get_ById(id: string): CComment | null {
    // Asks for own keys, so that an id such as "constructor" does not find what every object
    // inherits.
    return Object.hasOwn(this.m_arrCommentsById, id) ? this.m_arrCommentsById[id]! : null;
  }
  GetById(id: string): CComment | null {
    return this.Get_ById(id);
  }
  GetAllComments(): Readonly<Record<string, CComment>> {
    return this.m_arrCommentsById;
  }

  Add(comment: CComment): void {
    History.Add(new CChangesCommentsAdd(this, comment.Id, comment));
    this.m_arrCommentsById[comment.Id] = comment;
    comment.Parent = this;
    this.LogicDocument?.UpdateCommentPosition(comment);
  }

  Remove_ById(id: string): boolean {
    const comment = this.Get_ById(id);
    if (!comment) return false;
    History.Add(new CChangesCommentsRemove(this, id, comment));
    // The comment leaves the map before its marks leave the text, so Get_ById no longer finds it
    // while they are being removed. The document is told last, when both are done.
    delete this.m_arrCommentsById[id];
    comment.RemoveMarks();
    this.LogicDocument?.UpdateCommentPosition(comment);
    return true;
  }

  /** Comments whose text has gone in a command, from these on: those are to go along. */
  CheckMarks(ids: Iterable<string>): string[] {
    // An id without a comment gives undefined, not false, and is left out. A comment that has lost
    // one end is mended on the way, so this call can alter the text.
    return [...ids].filter((id) => this.Get_ById(id)?.CheckMarks() === false);
  }

  Set_CommentData(id: string, data: CCommentData): void {
    this.Get_ById(id)?.Set_Data(data);
  }

  Check_MergeData(): void {
    this.UpdateAll();
  }
  Refresh_RecalcData(): void {}

  // The order

  GetCommentsPositionsCount(): number {
    return this.m_arrComments.length;
  }

  /** Puts all comments into their order anew. */
  UpdateAll(): ChangedPositions {
    // Each position is worked out once, before sorting, rather than at every comparison. It is
    // null for a comment on no text and also for one whose start mark is not found; both kinds go
    // to the end.
    const places = Object.values(this.m_arrCommentsById).map((comment) => ({
      comment,
      position: comment.IsQuoted() ? comment.GetDocumentPosition() : null,
    }));
    const quoted = places.filter(({ position }) => position !== null);
    quoted.sort((one, other) => CompareDocumentPositions(one.position!, other.position!));
    this.m_arrComments = [...quoted, ...places.filter(({ position }) => position === null)].map(
      ({ comment }) => comment,
    );
    return this.number({});
  }

  /**
   * Callers that update several comments can pass the same record each time and collect all the
   * moves in it.
   */
  UpdateCommentPosition(comment: CComment, changed: ChangedPositions = {}): ChangedPositions {
    return this.Get_ById(comment.Id)
      ? this.private_UpdateCommentPosition(comment, changed)
      : this.private_RemoveCommentPosition(comment, changed);
  }

  private_UpdateCommentPosition(comment: CComment, changed: ChangedPositions = {}): ChangedPositions {
    const list = this.m_arrComments;
    if (!comment.IsQuoted()) {
      // A comment on no text goes to the very end. With A, N, M in the list and N updated, the
      // list becomes A, M, N and the record gets M: 1 and N: 2. One that is last already is noted
      // too, even if its place is the same.
      if (list.at(-1) !== comment) {
        const known = list.indexOf(comment);
        if (known >= 0) list.splice(known, 1);
        list.push(comment);
        return this.number(changed);
      }
      changed[comment.Id] = list.length - 1;
      comment.SetPosition(list.length - 1);
      return changed;
    }
    const position = comment.GetDocumentPosition();
    // Without a start mark in the text there is nothing to compare, so the list stays as it was.
    if (!position) return changed;
    const others = list.filter((one) => one !== comment);
    // Finds the first comment that begins later or covers no text. With A, B, N, where N covers no
    // text, a comment between A and B gets index 1 and one after B gets index 2, before N. Quoted
    // comments without a position are stepped over, and one that begins at the same place stays
    // ahead.
    const next = others.findIndex((one) => {
      const other = one.IsQuoted() ? one.GetDocumentPosition() : null;
      return !one.IsQuoted() || (other !== null && CompareDocumentPositions(position, other) < 0);
    });
    others.splice(next < 0 ? others.length : next, 0, comment);
    this.m_arrComments = others;
    return this.number(changed);
  }

  private_RemoveCommentPosition(comment: CComment, changed: ChangedPositions = {}): ChangedPositions {
    this.m_arrComments = this.m_arrComments.filter((one) => one !== comment);
    // Those behind close up first. Removing B from A, B, C notes C: 1, and then B: -1.
    this.number(changed);
    comment.SetPosition(-1);
    changed[comment.Id] = -1;
    return changed;
  }

  /** Tells every comment its place, and notes those that have moved. */
  private number(changed: ChangedPositions): ChangedPositions {
    for (const [index, comment] of this.m_arrComments.entries())
      if (comment.SetPosition(index)) changed[comment.Id] = index;
    return changed;
  }

  // On the page

  Reset_Drawing(page: number): void {
    // Has to come before Add_DrawingRect for the page, which drops its rectangle when the page has
    // no list yet.
    this.Pages[page] = [];
  }

  Add_DrawingRect(
    X: number,
    Y: number,
    W: number,
    H: number,
    page: number,
    ids: readonly string[],
    invertTransform?: PointTransform | null,
  ): void {
    this.Pages[page]?.push(new CCommentDrawingRect(X, Y, W, H, ids, invertTransform));
  }

  private commentsOf(rect: CCommentDrawingRect | undefined): CComment[] {
    // Rectangles stay until the page is drawn again, so ids whose comments have gone meanwhile are
    // skipped.
    return rect?.CommentId.flatMap((id) => this.Get_ById(id) ?? []) ?? [];
  }

  /** The comments of the text under a point. */
  GetByXY(page: number, X: number, Y: number): CComment[] {
    // The first rectangle that holds the point decides, edges included: with X 10 and W 5, both 10
    // and 15 hit.
    const found = this.Pages[page]?.find((rect) => {
      const { x, y } = within(rect, X, Y);
      return x >= rect.X && x <= rect.X + rect.W && y >= rect.Y && y <= rect.Y + rect.H;
    });
    return this.commentsOf(found);
  }

  GetByRect(page: number, X: number, Y: number, W: number, H: number): CComment[] {
    const found = this.Pages[page]?.find((rect) => {
      const [one, other] = [within(rect, X, Y), within(rect, X + W, Y + H)];
      // A transform may swap the corners, so they are put in order first. From 20 to 12 against a
      // start of 10 and a size of 5 gives 12 < 15, an overlap. Edges that merely touch do not
      // count, and an area without width or height finds nothing.
      const overlaps = (from: number, to: number, start: number, size: number): boolean =>
        Math.max(Math.min(from, to), start) < Math.min(Math.max(from, to), start + size);
      return overlaps(one.x, other.x, rect.X, rect.W) && overlaps(one.y, other.y, rect.Y, rect.H);
    });
    return this.commentsOf(found);
  }
}

function within({ InvertTransform: t }: CCommentDrawingRect, X: number, Y: number): { x: number; y: number } {
  return t ? { x: t.TransformPointX(X, Y), y: t.TransformPointY(X, Y) } : { x: X, y: Y };
}
