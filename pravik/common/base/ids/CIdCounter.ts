/** The ids of what stands in the document from the start. */
export const documentSeries = '';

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

  /** How many objects each of the series below has. */
  private readonly series = new Map<string, number>();
  private current: string | null = null;

  /**
   * Runs what every editor does with the same document, though not at the same time: what it makes has the same ids with
   * everybody.
   */
  within<T>(series: string, make: () => T): T {
    const { current } = this;
    this.current = series;
    try {
      return make();
    } finally {
      this.current = current;
    }
  }

  /** What is made now stands in the document that everybody opens: nobody has to be told of it. */
  get isReading(): boolean {
    return this.m_bLoad || this.m_bRead || this.current === documentSeries;
  }

  Get_NewId(): string {
    if (this.current !== null) {
      const count = (this.series.get(this.current) ?? 0) + 1;
      this.series.set(this.current, count);
      return `${this.current}${count}`;
    }
    return this.m_bLoad ? String(++this.loaded) : `${this.userId}_${++this.edited}`;
  }
}
