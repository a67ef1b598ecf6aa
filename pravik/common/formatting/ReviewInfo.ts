import { c_oKweRevisionsMove, reviewtype_Add, reviewtype_Common } from '../base/codes/textFormatting.ts';
import { editor } from '../base/globals.ts';
import type { FT_Stream2 } from '../base/memory/FT_Stream2.ts';
import { byte, double, given, ownKind, text } from '../base/records/kinds.ts';
import { wordRecord } from '../base/records/wordRecord.ts';
import { getUserColorById } from '../base/userColors.ts';
import { CDocumentColor } from './CDocumentColor.ts';
import { ValueRecord } from './ValueRecord.ts';

const markTone = 1;

interface Person {
  readonly UserId: string;
  readonly UserName: string;
}

/** Files mostly tell the name alone. */
export const isSamePerson = (one: Person, other: Person): boolean =>
  one.UserId === other.UserId && (one.UserId !== '' || one.UserName === other.UserName);

/** Another person may have the same name: the account tells, where it is known. */
export const isOfCurrentUser = ({ UserId, UserName }: Person): boolean =>
  UserId ? UserId === (editor?.DocInfo?.get_UserId?.() ?? '') : UserName === (editor?.DocInfo?.get_UserName() ?? '');

/** Who made a tracked change, and when. */
export class ReviewInfo extends wordRecord(
  {
    /** What was done: a `reviewtype_` number. */
    Type: given(byte, () => reviewtype_Common as number),
    UserId: given(text, () => ''),
    UserName: given(text, () => ''),
    /** Milliseconds since 1970; 0 where the time is unknown. */
    DateTime: given(double, () => 0),
    /** Which end of a move the text is: a `c_oKweRevisionsMove` number. */
    MoveType: given(byte, () => c_oKweRevisionsMove.NoMove as number),
    /** What was done before, and by whom: text that was added may have been removed since. */
    PrevType: byte,
    PrevInfo: ownKind<ValueRecord>(),
  },
  ValueRecord,
) {
  declare PrevInfo: ReviewInfo | undefined;

  static createAdd(): ReviewInfo {
    const info = new ReviewInfo();
    info.Type = reviewtype_Add;
    return info;
  }

  /** A change that the current user makes now. */
  static now(): ReviewInfo {
    const info = new ReviewInfo();
    info.Update();
    return info;
  }

  static fromBinary(reader: FT_Stream2): ReviewInfo {
    const info = new ReviewInfo();
    info.Read_FromBinary(reader);
    return info;
  }

  /** Whether both tell of the same change; the time may be left out. */
  override IsEqual(other: this | null | undefined, withTime = true): boolean {
    if (withTime || !other) return this.Is_Equal(other);
    const timeless = other.Copy();
    timeless.DateTime = this.DateTime;
    return this.Is_Equal(timeless);
  }

  /** Makes it a change of the current user, made now. */
  Update(): void {
    this.UserId = editor?.DocInfo?.get_UserId?.() ?? '';
    this.UserName = editor?.DocInfo?.get_UserName() ?? '';
    this.DateTime = Date.now();
    this.kept = undefined;
  }

  IsCurrentUser(): boolean {
    return isOfCurrentUser(this);
  }

  GetUserId(): string {
    return this.UserId;
  }

  GetUserName(): string {
    return this.UserName;
  }

  GetDateTime(): number {
    return this.DateTime;
  }

  /** The colour in which changes of this user are marked. */
  GetColor(): CDocumentColor {
    const { r, g, b } = getUserColorById(this.UserId, this.UserName, markTone);
    return new CDocumentColor(r, g, b);
  }

  getType(): number {
    return this.Type;
  }

  setType(type: number): void {
    this.Type = type;
  }

  GetMoveType(): number {
    return this.MoveType;
  }

  SetMoveType(type: number): void {
    this.MoveType = type;
  }

  SetMove(type: number): void {
    this.MoveType = type;
  }

  IsMovedTo(): boolean {
    return this.MoveType === c_oKweRevisionsMove.MoveTo;
  }

  IsMovedFrom(): boolean {
    return this.MoveType === c_oKweRevisionsMove.MoveFrom;
  }

  /** Keeps what this is now as what was before; `type` says what that was. */
  SavePrev(type: number): void {
    this.PrevInfo = this.Copy();
    this.PrevInfo.Type = type;
    this.PrevType = type;
  }

  /** The addition of a text that was removed later. */
  GetPrevAdded(): ReviewInfo | null {
    let info: ReviewInfo | undefined = this;
    while (info && info.PrevType !== reviewtype_Add) info = info.PrevInfo;
    return info?.PrevInfo ?? null;
  }
}
