import { CollaborativeEditing, editor } from '../../base/globals.ts';

/** Who holds an object while several people edit. */
export const c_oKweLockTypes = {
  kLockTypeNone: 1,
  kLockTypeMine: 2,
  kLockTypeOther: 3,
  /** Held by a co-author who has saved changes of it that are not here yet. */
  kLockTypeOtherChanged: 4,
} as const;

export type LockType = (typeof c_oKweLockTypes)[keyof typeof c_oKweLockTypes];

/** The co-editing lock that an object of the document carries. */
export class CLock {
  Type: LockType = c_oKweLockTypes.kLockTypeNone;
  UserId: string | null = null;

  Get_Type(): LockType {
    return this.Type;
  }

  /** The marks of locked objects are drawn again unless told otherwise. */
  Set_Type(type: LockType, isRedraw = true): void {
    if (type === c_oKweLockTypes.kLockTypeNone) this.UserId = null;
    this.Type = type;
    if (isRedraw) editor?.WordControl?.m_oLogicDocument?.Redraw?.(-1, -1);
  }

  Get_UserId(): string | null {
    return this.UserId;
  }

  Set_UserId(userId: string | null): void {
    this.UserId = userId;
  }

  /** Whether a co-author holds the object. */
  Is_Locked(): boolean {
    return this.Type === c_oKweLockTypes.kLockTypeOther || this.Have_Changes();
  }

  Have_Changes(): boolean {
    return this.Type === c_oKweLockTypes.kLockTypeOtherChanged;
  }

  /** Adds the object of this lock to the running lock check. */
  Check(id: string): void {
    const isMine = this.Type === c_oKweLockTypes.kLockTypeMine;
    CollaborativeEditing?.Add_CheckLock(isMine ? false : this.Is_Locked() || id);
  }
}
