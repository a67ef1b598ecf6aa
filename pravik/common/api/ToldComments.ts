import type { kwe_CCommentData } from './kwe_CCommentData.ts';

/** What the interface knows of comments. Edits, undo and redo all change them: it hears of the differences. */
export class ToldComments {
  private readonly known = new Map<string, string>();

  /** Takes all comments in their order. */
  tell(records: readonly kwe_CCommentData[], send: (event: string, ...data: unknown[]) => void): void {
    const { known } = this;
    const isFirst = known.size === 0;
    const ids = new Set(records.map((record) => record.kwe_getId()));
    for (const id of known.keys())
      if (!ids.has(id)) {
        known.delete(id);
        send('kwe_onRemoveComment', id);
      }
    if (isFirst) send('kwe_onAddComments', records);
    for (const record of records) {
      const id = record.kwe_getId();
      const [before, now] = [known.get(id), JSON.stringify(record)];
      known.set(id, now);
      if (isFirst || before === now) continue;
      send(before === undefined ? 'kwe_onAddComment' : 'kwe_onChangeCommentData', id, record);
    }
    const positions = Object.fromEntries(records.map((record, index) => [record.kwe_getId(), index]));
    send('kwe_onChangeCommentLogicalPosition', positions);
  }
}
