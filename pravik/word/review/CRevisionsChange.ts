/*
 * Holds one tracked change: its kind, value, author, place in the document and place on the
 * screen. Many fields can be reached through two sets of accessors, which read and write the same
 * state. A change with SimpleChanges is a complex one and passes questions of validity and hits on
 * to its parts, whereas its kind and weight come from its own Type. For drawing, SetInternalPos
 * notes whether the place in the document has shifted, IsPositionChanged reports it, and put_XY
 * settles it with new screen coordinates.
 */
import {
  c_oKweRevisionsChangeType as kinds,
  c_oKweRevisionsMove as moves,
} from '../../common/base/codes/textFormatting.ts';
import type { BlockElement } from '../document/documentServices.ts';
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';

/** Where a change begins or ends: a place in a paragraph, or a row of a table. */
export type ChangePlace = CParagraphContentPos | number | null;

/** Of several changes at one place the heaviest is the one that is meant. */
const weights: Readonly<Record<number, number>> = {
  [kinds.MoveMark]: 100,
  [kinds.MoveMarkRemove]: 100,
  [kinds.TextAdd]: 90,
  [kinds.TextRem]: 90,
  [kinds.TextPr]: 80,
  [kinds.ParaPr]: 70,
  [kinds.ParaAdd]: 60,
  [kinds.ParaRem]: 60,
  [kinds.RowsAdd]: 50,
  [kinds.RowsRem]: 50,
  [kinds.TablePr]: 40,
  [kinds.SectionPr]: 30,
};

/**
 * Added and removed paragraphs are not among these; IsParagraphContentChange asks for them.
 */
const textChanges: readonly number[] = [kinds.TextAdd, kinds.TextRem, kinds.TextPr, kinds.MoveMark];

/** A tracked change as the list of changes shows it. One side of a move is made of several. */
export class CRevisionsChange {
  Type: number = kinds.Unknown;
  /** Where it is shown on the screen. */
  X = 0;
  Y = 0;
  /**
   * What this holds depends on Type: a list of strings and object codes for added or removed text,
   * the changed properties for TextPr, the mark itself for MoveMark, and the earlier setup for
   * SectionPr.
   */
  Value: unknown = '';
  MoveType: number = moves.NoMove;
  MoveId = '';
  MoveDown = false;
  UserName = '';
  UserId = '';
  DateTime: number | string = '';
  Element: BlockElement | null = null;
  StartPos: ChangePlace = null;
  EndPos: ChangePlace = null;
  /**
   * Being filled is what makes a change complex; there is no separate flag.
   */
  SimpleChanges: CRevisionsChange[] = [];
  private anchor = { x: 0, y: 0, page: 0 };
  private isMoved = false;

  get_Type(): number {
    return this.Type;
  }
  GetType(): number {
    return this.Type;
  }
  put_Type(type: number): void {
    this.Type = type;
  }
  SetType(type: number): void {
    this.Type = type;
  }
  get_X(): number {
    return this.X;
  }
  get_Y(): number {
    return this.Y;
  }
  /**
   * New screen coordinates answer the last shift, so the flag is cleared here and nowhere else.
   */
  put_XY(x: number, y: number): void {
    this.X = x;
    this.Y = y;
    this.isMoved = false;
  }
  get_Value(): unknown {
    return this.Value;
  }
  GetValue(): unknown {
    return this.Value;
  }
  put_Value(value: unknown): void {
    this.Value = value;
  }
  SetValue(value: unknown): void {
    this.Value = value;
  }
  get_UserId(): string {
    return this.UserId;
  }
  GetUserId(): string {
    return this.UserId;
  }
  put_UserId(id: string): void {
    this.UserId = id;
  }
  SetUserId(id: string): void {
    this.UserId = id;
  }
  get_UserName(): string {
    return this.UserName;
  }
  put_UserName(name: string): void {
    this.UserName = name;
  }
  SetUserName(name: string): void {
    this.UserName = name;
  }
  get_DateTime(): number | string {
    return this.DateTime;
  }
  put_DateTime(time: number | string): void {
    this.DateTime = time;
  }
  SetDateTime(time: number | string): void {
    this.DateTime = time;
  }
  /**
   * Gives back Element, whatever kind of block that is.
   */
  get_Paragraph(): BlockElement | null {
    return this.Element;
  }
  GetElement(): BlockElement | null {
    return this.Element;
  }
  put_Paragraph(element: BlockElement): void {
    this.Element = element;
  }
  SetElement(element: BlockElement): void {
    this.Element = element;
  }
  get_StartPos(): ChangePlace {
    return this.StartPos;
  }
  GetStartPos(): ChangePlace {
    return this.StartPos;
  }
  put_StartPos(place: ChangePlace): void {
    this.StartPos = place;
  }
  get_EndPos(): ChangePlace {
    return this.EndPos;
  }
  GetEndPos(): ChangePlace {
    return this.EndPos;
  }
  put_EndPos(place: ChangePlace): void {
    this.EndPos = place;
  }
  get_MoveType(): number {
    return this.MoveType;
  }
  GetMoveType(): number {
    return this.MoveType;
  }
  SetMoveType(type: number): void {
    this.MoveType = type;
  }
  GetMoveId(): string {
    return this.MoveId;
  }
  SetMoveId(id: string): void {
    this.MoveId = id;
  }
  IsMovedDown(): boolean {
    return this.MoveDown;
  }
  SetMovedDown(isDown: boolean): void {
    this.MoveDown = isDown;
  }

  // The place in the document from which that on the screen follows

  SetInternalPos(x: number, y: number, page: number): void {
    const { anchor } = this;
    // Once set, the flag stays until put_XY, even if a later call brings the old place back. On a
    // new change (10, 20, 0) sets it, since the anchor starts at zeros; after put_XY the same
    // place again leaves it false, and (10, 35, 0) sets it once more.
    this.isMoved ||= anchor.x !== x || anchor.y !== y || anchor.page !== page;
    this.anchor = { x, y, page };
  }
  put_InternalPos(x: number, y: number, page: number): void {
    this.SetInternalPos(x, y, page);
  }
  GetInternalPosX(): number {
    return this.anchor.x;
  }
  GetInternalPosY(): number {
    return this.anchor.y;
  }
  GetInternalPosPageNum(): number {
    return this.anchor.page;
  }
  IsPositionChanged(): boolean {
    return this.isMoved;
  }

  // Kinds

  IsComplexChange(): boolean {
    return this.SimpleChanges.length > 0;
  }
  GetSimpleChanges(): CRevisionsChange[] {
    return this.SimpleChanges;
  }
  /**
   * Replaces the whole list and keeps the given array itself. An empty one makes the change a
   * simple one again.
   */
  SetSimpleChanges(changes: CRevisionsChange[]): void {
    this.SimpleChanges = changes;
  }
  IsTextChange(): boolean {
    return textChanges.includes(this.Type);
  }
  /** Text on a side of a move, without its marks. */
  IsMovedText(): boolean {
    return this.MoveType !== moves.NoMove && (this.Type === kinds.TextAdd || this.Type === kinds.TextRem);
  }
  IsParaPrChange(): boolean {
    return this.Type === kinds.ParaPr;
  }
  IsParagraphContentChange(): boolean {
    return this.Type === kinds.ParaAdd || this.Type === kinds.ParaRem;
  }
  /** Of the section that ends with the paragraph. */
  IsSectionChange(): boolean {
    return this.Type === kinds.SectionPr;
  }
  /**
   * The type has to be asked as well, because a mark can have a MoveType of NoMove.
   */
  IsMove(): boolean {
    return this.Type === kinds.MoveMark || this.MoveType !== moves.NoMove;
  }
  /**
   * For a mark the answer comes from the mark in Value, and its MoveType is not looked at. False
   * can mean the other side of a move or no move at all, so IsMove has to be asked to tell these
   * apart.
   */
  IsMoveFrom(): boolean {
    const mark = this.Value as { IsFrom?(): boolean } | null;
    return this.Type === kinds.MoveMark ? (mark?.IsFrom?.() ?? false) : this.MoveType === moves.MoveFrom;
  }
  /**
   * One part that is no longer in the document makes a complex change invalid, and its own Element
   * is not asked. A simple change without an element is invalid.
   */
  IsValid(): boolean {
    if (this.IsComplexChange()) return this.SimpleChanges.every((change) => change.IsValid());
    return this.Element?.IsUseInDocument() ?? false;
  }
  /**
   * A kind without an entry in the table weighs 0, so it loses to those listed: a move mark with
   * 100 wins over added text with 90.
   */
  GetWeight(): number {
    return weights[this.Type] ?? 0;
  }

  /**
   * A position is tested as a stretch of no length. For a complex change a hit on one part is
   * enough.
   */
  CheckHitByParagraphContentPos(paragraph: BlockElement, position: CParagraphContentPos): boolean {
    if (this.IsComplexChange())
      return this.SimpleChanges.some((change) => change.CheckHitByParagraphContentPos(paragraph, position));
    return this.Element === paragraph && this.overlaps(position, position);
  }

  /** Whether the change and a stretch of its paragraph touch. */
  overlaps(start: CParagraphContentPos, end: CParagraphContentPos): boolean {
    const { StartPos, EndPos } = this;
    // Rows of a table are numbers and cannot be compared with positions in a paragraph, so such a
    // change touches nothing here, and neither does one that lacks a place.
    if (!StartPos || !EndPos || typeof StartPos === 'number' || typeof EndPos === 'number') return false;
    // Both ends count as inside. With a change from 3 to 7, a stretch from 7 to 9 touches it, as 7
    // <= 7 and 9 >= 3, but one from 8 to 9 does not. Two changes that meet at a position are
    // therefore both hit there.
    return start.Compare(EndPos) <= 0 && end.Compare(StartPos) >= 0;
  }
}
