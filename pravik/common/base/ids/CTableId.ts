/** The registry by which change records and co-authors name model objects. */
export class CTableId {
  /** While true nothing is registered: temporary objects leave no trace. */
  m_bTurnOff = false;
  private readonly objects = new Map<string, object>();

  Add(object: object, id: string): void {
    if (!this.m_bTurnOff) this.objects.set(id, object);
  }

  Get_ById<T extends object = object>(id: string): T | null {
    return (this.objects.get(id) as T | undefined) ?? null;
  }

  GetById<T extends object = object>(id: string): T | null {
    return this.Get_ById<T>(id);
  }

  Delete(id: string): void {
    this.objects.delete(id);
  }

  /** The id under which changes of the table itself are logged. */
  Get_Id(): string {
    return 'TableId';
  }

  GetId(): string {
    return this.Get_Id();
  }
}
