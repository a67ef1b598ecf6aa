/*
 * Joins what a comment says to the stretch of text it covers. The text holds two marks, and the
 * comment knows them by id: each question about its place looks the marks up anew in g_oTableId
 * and counts them while a paragraph still holds them. Marks report themselves through takeMark
 * when they enter a paragraph; CheckMarks later mends a comment that has lost one end, or tells
 * that both are gone. The setters of the data and of the type put a change into History before
 * they assign the field, and the change classes set the same fields when a change is applied.
 */
import {
  historyitem_Comment_Data,
  historyitem_Comment_RangeEnd,
  historyitem_Comment_RangeStart,
  historyitem_Comment_TypeInfo,
} from '../../common/base/codes/historyItems.ts';
import { historyitem_type_Comment } from '../../common/base/codes/objectTypes.ts';
import { CollaborativeEditing, editor, g_oIdCounter, g_oTableId, History } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { nested, text } from '../../common/base/records/kinds.ts';
import { readFields, recordCode, writeFields } from '../../common/base/records/record.ts';
import type { ObjectWithId } from '../../common/base/services.ts';
import { isOfCurrentUser } from '../../common/formatting/ReviewInfo.ts';
import { registerChange } from '../../common/history/changes/CChangesBase.ts';
import { CChangesBaseProperty, type Maybe, propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import { CChangesMerged } from '../../common/history/changes/CChangesMerged.ts';
import { CLock, c_oKweLockTypes } from '../../common/history/coediting/CLock.ts';
import type { DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import { CCommentData } from './CCommentData.ts';
import type { CComments } from './CComments.ts';
import { mergeCommentData } from './mergeCommentData.ts';
import { selectBetweenItems } from './moveCursorToItem.ts';
import { ParaComment } from './ParaComment.ts';
import { placeOfItem, textBetween } from './textPlaces.ts';

export const comment_type_Common = 1;
export const comment_type_HdrFtr = 2;

/** What the comment belongs to: the text, or a header or footer. */
export interface CommentTypeInfo {
  Type: number;
  Data: ObjectWithId | null;
}

/** Where the text of a comment begins: the top and the height of its line, on a page of the document. */
export interface CommentStart {
  X: number;
  Y: number;
  H: number;
  PageNum: number;
}

/**
 * The id follows for a header or footer alone. readTypeInfo has to make the same choice from Type,
 * or everything read after it would shift.
 */
function writeTypeInfo(writer: CMemory, { Type, Data }: CommentTypeInfo): void {
  writer.WriteLong(Type);
  if (Type === comment_type_HdrFtr) writer.WriteString2(Data?.Get_Id() ?? '');
}

function readTypeInfo(reader: FT_Stream2): CommentTypeInfo {
  const Type = reader.GetLong();
  // Data is looked up at once, so the object it names has to be in g_oTableId before this is read.
  return { Type, Data: Type === comment_type_HdrFtr ? g_oTableId.Get_ById<ObjectWithId>(reader.GetString2()) : null };
}

export class CChangesCommentTypeInfo extends CChangesBaseProperty<CComment, CommentTypeInfo> {
  protected readonly kind = {
    // A shallow copy: Data stays the same object, which is why isEqual can compare it by identity.
    copy: (value: CommentTypeInfo) => ({ ...value }),
    isEqual: (one: CommentTypeInfo, other: CommentTypeInfo) => one.Type === other.Type && one.Data === other.Data,
    write: writeTypeInfo,
    read: readTypeInfo,
  };

  protected private_SetValue(value: Maybe<CommentTypeInfo>): void {
    // A change without a value leaves the type alone, since the field may not be empty.
    if (value) this.Class.m_oTypeInfo = value;
  }

  /** There is always a type: it needs no flags. */
  override WriteToBinary(writer: CMemory): void {
    // New goes first and Old second. ReadFromBinary relies on this order, as nothing in the stream
    // tells the two apart.
    writeTypeInfo(writer, this.New!);
    writeTypeInfo(writer, this.Old!);
  }
  override ReadFromBinary(reader: FT_Stream2): void {
    this.New = readTypeInfo(reader);
    this.Old = readTypeInfo(reader);
  }
}
registerChange(historyitem_Comment_TypeInfo, CChangesCommentTypeInfo);

const commentData = nested(() => CCommentData);
class CChangesCommentData extends CChangesMerged<CComment, CCommentData> {
  protected readonly kind = commentData;

  protected getValue(): CCommentData {
    return this.Class.Data;
  }
  protected setValue(data: CCommentData): void {
    this.Class.Data = data;
    // The document hears of new data here, when a change sets them. Set_Data assigns the field
    // itself and does not pass this way.
    this.Class.Parent?.LogicDocument?.onCommentChanged(this.Class);
  }
  protected merge(data: CCommentData, old: CCommentData, now: CCommentData): CCommentData {
    return mergeCommentData(data, old, now);
  }
}
registerChange(historyitem_Comment_Data, CChangesCommentData);
const CChangesCommentRangeStart = propertyChange(
  historyitem_Comment_RangeStart,
  text,
  (comment: CComment, id) => {
    // A missing id becomes null, the value by which IsQuoted knows that an end is lacking.
    comment.RangeStart = id ?? null;
  },
  { noLayout: true },
);
const CChangesCommentRangeEnd = propertyChange(
  historyitem_Comment_RangeEnd,
  text,
  (comment: CComment, id) => {
    comment.RangeEnd = id ?? null;
  },
  { noLayout: true },
);

/**
 * Write_ToBinary2 and Read_FromBinary2 share this one record, so that both sides agree on the
 * fields.
 */
const marks = recordCode({ RangeStart: text, RangeEnd: text, Reference: text });

/** A comment on a stretch of text, or on the document as a whole. */
export class CComment {
  Id: string = g_oIdCounter.Get_NewId();
  Parent: CComments | null;
  Data: CCommentData;
  m_oTypeInfo: CommentTypeInfo = { Type: comment_type_Common, Data: null };
  /** The ids of its marks in the text, and of what refers to it there. */
  RangeStart: string | null = null;
  RangeEnd: string | null = null;
  Reference: string | null = null;
  /** Its place among the comments of the document. */
  Position = -1;
  /**
   * Filled by the start mark when that is laid out or its saved layout is loaded; zeros until
   * then.
   */
  m_oStartInfo: CommentStart = { X: 0, Y: 0, H: 0, PageNum: 0 };
  Lock = new CLock();

  constructor(parent: CComments | null = null, data = new CCommentData()) {
    this.Parent = parent;
    this.Data = data;
    // Outside of loading and reading, a new comment starts with a lock of one's own and is handed
    // on to be unlocked later. One that comes from a file or a stream gets no such lock here.
    if (!g_oIdCounter.m_bLoad && !g_oIdCounter.m_bRead) {
      this.Lock.Set_Type(c_oKweLockTypes.kLockTypeMine, false);
      CollaborativeEditing?.Add_Unlock2(this);
    }
    g_oTableId.Add(this, this.Id);
  }

  Get_Id(): string {
    return this.Id;
  }
  GetId(): string {
    return this.Id;
  }

  /** The copy is a comment of its own. */
  Copy(): CComment {
    // A durable id names one comment, so the copy and its answers get fresh ones, though just
    // where the original had one. Marks and type are not taken over: the copy covers no text until
    // marks report to it through takeMark.
    const data = this.Data.Copy();
    for (const one of [data, ...data.m_aReplies]) if (one.m_nDurableId !== undefined) one.takeDurableId();
    return new CComment(this.Parent, data);
  }

  GetData(): CCommentData {
    return this.Data;
  }
  Set_Data(data: CCommentData): void {
    History.Add(new CChangesCommentData(this, this.Data, data, [this.Data, data]));
    this.Data = data;
  }
  SetTypeInfo(Type: number, Data: ObjectWithId | null = null): void {
    const info = { Type, Data };
    History.Add(new CChangesCommentTypeInfo(this, this.m_oTypeInfo, info));
    this.m_oTypeInfo = info;
  }
  IsSolved(): boolean {
    return this.Data.IsSolved();
  }
  GetUserId(): string {
    return this.Data.m_sUserId;
  }
  GetUserName(): string {
    return this.Data.m_sUserName;
  }
  IsCurrentUser(): boolean {
    return isOfCurrentUser({ UserId: this.GetUserId(), UserName: this.GetUserName() });
  }

  // In the text

  GetRangeStart(): string | null {
    return this.RangeStart;
  }
  GetRangeEnd(): string | null {
    return this.RangeEnd;
  }
  /** A mark has come into the text. A copy of one that is there already marks nothing. */
  takeMark(mark: ParaComment): void {
    // Say the start mark a has been copied as b. While a stands in a paragraph, RangeStart remains
    // a; once a is gone, or where no start was known, the next start mark to arrive is taken.
    // Nothing goes into History from here.
    const name = mark.IsCommentStart() ? 'RangeStart' : 'RangeEnd';
    if (!this.markOf(this[name])) this[name] = mark.Id;
  }
  Set_StartInfo(PageNum: number, X: number, Y: number, H: number): void {
    this.m_oStartInfo = { X, Y, H, PageNum };
  }

  /**
   * The mark with this id, provided its paragraph still has a place for it. Being found in
   * g_oTableId is not enough, since that alone does not show that the mark stands in the text.
   */
  private markOf(id: string | null): ParaComment | null {
    const mark = id ? g_oTableId.Get_ById<ParaComment>(id) : null;
    return mark?.GetParagraph()?.Get_PosByElement(mark) ? mark : null;
  }

  /**
   * Stricter than markOf: the paragraph itself must also be part of the document, as a removed
   * paragraph may still hold its marks.
   */
  private isMarkInUse(id: string | null): boolean {
    return this.markOf(id)?.GetParagraph()?.IsUseInDocument() === true;
  }

  /**
   * Whether its text is still there. Where the paragraph with one end of it has gone, the comment reaches to the edge of
   * the paragraph with the other.
   */
  CheckMarks(): boolean {
    if (!this.IsQuoted()) return true;
    const hasStart = this.isMarkInUse(this.RangeStart);
    const hasEnd = this.isMarkInUse(this.RangeEnd);
    // Both ends in use give true, both gone give false. Past this line exactly one end is left,
    // and its mark and paragraph cannot be null, because isMarkInUse has just gone through them.
    if (hasStart === hasEnd) return hasStart;
    const paragraph = this.markOf(hasStart ? this.RangeStart : this.RangeEnd)!.GetParagraph()!;
    // Makes the end that is missing. If the start is left, the new mark is an end and goes before
    // the last item: at index 3 in a paragraph of 4. If the end is left, the new mark is a start
    // at index 0.
    const mark = new ParaComment(!hasStart, this.Id);
    // The last run holds the paragraph's end.
    paragraph.AddToContent(hasStart ? paragraph.Content.length - 1 : 0, mark);
    const Change = hasStart ? CChangesCommentRangeEnd : CChangesCommentRangeStart;
    const name = hasStart ? 'RangeEnd' : 'RangeStart';
    History.Add(new Change(this, this[name], mark.Id));
    // Assigned outright, because takeMark would keep the old id for as long as the removed
    // paragraph still holds the old mark.
    this[name] = mark.Id;
    return true;
  }

  /** The text that is commented: as it was when the comment was made or, where nobody noted that, as it is. */
  GetQuoteText(): string | null {
    if (!this.IsQuoted()) return null;
    const known = this.Data.GetQuoteText();
    // Compared with undefined, so that a noted quote still counts when it is empty.
    if (known !== undefined) return known;
    const [start, end] = [placeOfItem(this.markOf(this.RangeStart)), placeOfItem(this.markOf(this.RangeEnd))];
    // The second attempt is made when the first finds nothing. A mark that is missing gives an
    // empty quote, not null.
    return start && end ? textBetween(start, end) || textBetween(start, end, true) : '';
  }

  /** The comment covers text. */
  IsQuoted(): boolean {
    // Asks for the ids, not for the marks: a comment whose marks have gone still counts as quoted,
    // and that is what lets CheckMarks report it.
    return this.RangeStart !== null && this.RangeEnd !== null;
  }

  GetDocumentPosition(): DocumentPosition | null {
    // Rests on the start mark alone, and is null once no paragraph holds that mark.
    return this.markOf(this.RangeStart)?.GetDocumentPositionFromObject() ?? null;
  }

  /** Tells whether the place has changed. */
  SetPosition(position: number): boolean {
    if (this.Position === position) return false;
    this.Position = position;
    return true;
  }
  GetPosition(): number {
    return this.Position;
  }

  MoveCursorToStart(): void {
    this.markOf(this.RangeStart)?.MoveCursorToMark();
  }

  /** Whoever goes to a comment stands there, right behind the text before it. */
  beginsAtCursor(): boolean {
    const mark = this.markOf(this.RangeStart);
    const paragraph = mark?.GetParagraph();
    if (!mark || !paragraph?.IsThisElementCurrent() || paragraph.Selection.Use) return false;
    const [cursor, start] = [paragraph.Get_ParaContentPos(), paragraph.Get_PosByElement(mark)!];
    // The cursor may stand before the mark as long as nothing lies between them: every part on the
    // way must be empty, its from equal to its to. A cursor behind the mark does not count.
    return cursor.Compare(start) <= 0 && paragraph.partsBetween(cursor, start).every(({ from, to }) => from === to);
  }

  SelectCommentText(): boolean {
    return selectBetweenItems(this.markOf(this.RangeStart), this.markOf(this.RangeEnd));
  }

  RemoveMarks(): void {
    for (const id of [this.RangeStart, this.RangeEnd]) {
      const mark = this.markOf(id);
      const paragraph = mark?.GetParagraph();
      if (!mark || !paragraph) continue;
      // The comment itself is on its way out already.
      const { DeleteCommentOnRemove } = paragraph;
      paragraph.DeleteCommentOnRemove = false;
      // The index is read right before the removal, because taking out the first mark shifts the
      // second: with marks at 2 and 4 of one parent, the end is at 3 by its turn. The ids stay in
      // the comment, so marks that come back are found again.
      mark.Parent!.RemoveFromContent(mark.GetPosInParent(), 1);
      paragraph.DeleteCommentOnRemove = DeleteCommentOnRemove;
    }
  }

  // Co-editing

  Write_ToBinary2(writer: CMemory): void {
    // Read_FromBinary2 starts at the id, so this code must already have been read when it is
    // called.
    writer.WriteLong(historyitem_type_Comment);
    writer.WriteString2(this.Id);
    this.Data.Write_ToBinary2(writer);
    writeTypeInfo(writer, this.m_oTypeInfo);
    const { RangeStart, RangeEnd, Reference } = this;
    writeFields(marks, writer, {
      RangeStart: RangeStart || null,
      RangeEnd: RangeEnd || null,
      Reference: Reference || null,
    });
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    this.Id = reader.GetString2();
    this.Data = new CCommentData();
    this.Data.Read_FromBinary2(reader);
    this.m_oTypeInfo = readTypeInfo(reader);
    readFields(marks, reader, this);
    // The stream does not carry the parent. It is the list of the open document, or what it was
    // before if there is none.
    const document = editor?.WordControl?.m_oLogicDocument as { Comments?: CComments } | null | undefined;
    if (document?.Comments) this.Parent = document.Comments;
  }
}
registerObjectClass(historyitem_type_Comment, () => new CComment());
