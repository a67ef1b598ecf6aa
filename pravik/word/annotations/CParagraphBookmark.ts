import { historyitem_type_ParagraphBookmark } from '../../common/base/codes/objectTypes.ts';
import { para_Bookmark } from '../../common/base/codes/paraItems.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import type { CParagraphRecalculateStateAlign } from '../paragraph/layout/CParagraphRecalculateStateAlign.ts';
import type { CopyOptions } from '../run/copyOptions.ts';
import { moveCursorToItem } from './moveCursorToItem.ts';

/** The start or the end of a bookmark. The two have the same id. */
export class CParagraphBookmark extends CParagraphContentBase {
  readonly Type = para_Bookmark;
  Start: boolean;
  BookmarkId: string;
  BookmarkName: string;
  /** The mark has its other end. */
  Use = true;
  /** Where it was last laid out, on which page of its paragraph. */
  private page = 0;
  X = 0;
  Y = 0;

  constructor(isStart = true, bookmarkId = '', bookmarkName = '') {
    super();
    this.Start = isStart;
    this.BookmarkId = bookmarkId;
    this.BookmarkName = bookmarkName;
    this.register();
  }

  IsStart(): boolean {
    return this.Start;
  }
  IsUse(): boolean {
    return this.Use;
  }
  SetUse(isUse: boolean): void {
    this.Use = isUse;
  }
  GetBookmarkId(): string {
    return this.BookmarkId;
  }
  GetBookmarkName(): string {
    return this.BookmarkName;
  }
  GetPage(): number {
    return this.GetDestinationXY().PageNum;
  }
  GetXY(): { X: number; Y: number } {
    return { X: this.X, Y: this.Y };
  }

  /** Where a link to the bookmark leads in a printed document: to the text, even if a page break stands before that. */
  GetDestinationXY(): { X: number; Y: number; PageNum: number } {
    const { Paragraph: paragraph, X } = this;
    let { page, Y } = this;
    while (paragraph?.IsEmptyPage(page, true) && paragraph.Pages[page + 1]) Y = paragraph.Pages[++page]!.Y;
    return { X, Y, PageNum: paragraph?.GetAbsolutePage(page) ?? 0 };
  }

  override Copy(_isSelected?: boolean, options: CopyOptions = {}): CParagraphBookmark | null {
    return options.SkipBookmarks ? null : new CParagraphBookmark(this.Start, this.BookmarkId, this.BookmarkName);
  }

  override Recalculate_Range_Spaces(
    state: CParagraphRecalculateStateAlign,
    line: number,
    _range: number,
    page: number,
  ): void {
    const { Paragraph: paragraph } = this;
    const record = paragraph?.Lines[line];
    if (!record) return;
    this.page = page;
    this.X = state.X;
    this.Y = paragraph!.Pages[page]!.Y + record.Y - record.Metrics.Ascent;
  }

  GoToBookmark(): void {
    moveCursorToItem(this);
  }

  /** A name is never changed in place: a new mark takes the place of this one. */
  ChangeBookmarkName(name: string): CParagraphBookmark | null {
    if (!this.Paragraph?.Get_PosByElement(this)) return null;
    const renamed = new CParagraphBookmark(this.Start, this.BookmarkId, name);
    this.replaceBy(renamed);
    return renamed;
  }

  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(historyitem_type_ParagraphBookmark);
    writer.WriteString2(this.Id);
    writer.WriteBool(this.Start);
    writer.WriteString2(this.BookmarkId);
    writer.WriteString2(this.BookmarkName);
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    Object.assign(this, { Id: reader.GetString2() });
    this.Start = reader.GetBool();
    this.BookmarkId = reader.GetString2();
    this.BookmarkName = reader.GetString2();
  }
}
registerObjectClass(historyitem_type_ParagraphBookmark, () => new CParagraphBookmark());
