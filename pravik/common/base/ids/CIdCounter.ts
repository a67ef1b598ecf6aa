/** Gives model objects their ids. */
export class CIdCounter {
  /** A document is being opened: its objects are numbered alike on every co-author's side. */
  m_bLoad = false;
  /** A binary is being read: objects keep the ids that stand in it. */
  m_bRead = false;
  private userId = '';
  private loaded = 0;
  private edited = 0;

  /** Whose ids these are: co-authors make objects at the same time. */
  Set_UserId(userId: string): void {
    this.userId = userId;
  }

  Set_Load(isLoading: boolean): void {
    this.m_bLoad = isLoading;
  }

  Get_NewId(): string {
    return this.m_bLoad ? String(++this.loaded) : `${this.userId}_${++this.edited}`;
  }
}
