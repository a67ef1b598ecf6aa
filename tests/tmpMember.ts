/*
 * Opens a docx as one participant of a shared session, hands its changes to another participant,
 * and shows where the two documents differ. The constructor reads the file, lays it out, and wraps
 * the id table so that failed lookups are noted. After an edit such as `copyElement`, `send`
 * carries the changes across and lets both sides apply them; `describe` then compares the XML of
 * both and adds the failed lookups of the other one. Editor, history and id table are state of the
 * module, so the order in the constructor matters.
 */
import { createRequire } from 'node:module'; const require = createRequire(import.meta.url);
import { docxToBinary } from '#converter/docx/index.ts';
import { binaryToDocx } from '#converter/docx/index.ts';
import { History, resetIds, setEditor, setHistory, g_oTableId } from '#pravik/common/base/globals.ts';
import { CHistory } from '#pravik/common/history/CHistory.ts';
import { CCollaborativeEditing } from '#pravik/common/history/coediting/CollaborativeEditing.ts';
import '#pravik/common/index.ts';
import '#pravik/word/index.ts';
import { BinaryFileReader } from '#pravik/word/binary/BinaryFileReader.ts';
import { BinaryFileWriter } from '#pravik/word/binary/BinaryFileWriter.ts';
import { CDocument } from '#pravik/word/document/CDocument.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { useFontPack } from './fontPack.ts';

/**
 * Claims to have nothing and drops what it is given: media of the file are not kept.
 */
const store = { has: () => false, write: () => undefined };
export class TmpMember {
  document: CDocument; history: CHistory; shared: CCollaborativeEditing; sent: any[] = []; index = 0;
  misses: string[] = []; // MISS
  constructor(readonly name: string, file: Uint8Array) {
    // Has to come before the document is made, since its parts take their ids as they arise.
    resetIds();
    this.document = new CDocument();
    this.history = new CHistory(this.document);
    new BinaryFileReader(this.document).Read(docxToBinary(file, store, () => undefined));
    setEditor({ WordControl: { m_oLogicDocument: this.document, m_oDrawingDocument: this.document.DrawingDocument }, sendEvent() {} } as never);
    this.document.RecalculateAllAtOnce(true);
    // Set after reading and layout, so that this history is not the current one while the file is
    // opened.
    setHistory(this.history);
    const table = g_oTableId as any; const get = table.Get_ById.bind(table); const misses = this.misses;
    // Notes an id that finds nothing, together with the fourth line of the stack: after the
    // message, this function and its caller comes the caller's caller. An empty id counts as no
    // lookup, and the result is passed on unchanged.
    table.Get_ById = (id: string) => { const one = get(id); if (!one && id) misses.push(id + ' ' + new Error().stack!.split('\n')[3]!.trim().slice(0, 70)); return one; };
    const trace = (x: string) => process.env.TRACE && name === 'b' && require('node:fs').appendFileSync('/tmp/traceb.txt', x + '\n');
    const create = table.Read_Class_FromBinary.bind(table);
    table.Read_Class_FromBinary = (r: any) => { const at = r.cur; const one = create(r); if (!one) { misses.push('UNKNOWN TYPE at'); } trace(one?.constructor?.name + ' ' + one?.Get_Id?.()); return one; };
    // Messages wait in `sent` until `send` fetches them; nothing goes out by itself.
    this.shared = new CCollaborativeEditing(this.history, this.document, (message) => this.sent.push(message));
    this.shared.receive({ type: 'session', member: name, participants: [], index: 0, hasChat: false, hasVersions: false });
  }
  copyElement(i: number): string {
    const { document } = this;
    document.StartAction(0);
    const one = document.Content[i]!;
    const copy = (one as any).Copy(document);
    // The copy goes before the last element, so the document still ends with the same one.
    document.Internal_Content_Add(document.Content.length - 1, copy);
    document.Recalculate();
    document.FinalizeAction();
    return `${(one as any).GetType()} ${(one as any).GetText?.()?.slice(0, 30)}`;
  }
  /**
   * Latin-1 gives one character for one byte, so equal strings mean equal bytes.
   */
  get binary(): string { return Buffer.from(new BinaryFileWriter(this.document).GetResult()).toString('latin1'); }
  get xml(): string {
    const out = binaryToDocx(new BinaryFileWriter(this.document).GetResult(), () => undefined, () => undefined);
    const zip = ZipArchive.open(out)!;
    // Sorted by name, so the order within the archive makes no difference. The name before each
    // text shows in which part a difference lies.
    return [...(zip as any).files].filter((x: string) => /xml$|rels$/.test(x)).sort().map((x: string) => `<<${x}>>` + new TextDecoder().decode(zip.getFile(x)!)).join('\n');
  }
  describe(o: TmpMember): string {
    // The lookups that failed on the other side, each once and 12 at the most, since one lost
    // object may be asked for many times.
    const m = [...new Set(o.misses)].slice(0, 12).join('\n    '); return this.describe2(o) + '\n    MISS ' + m;
  }
  describe2(o: TmpMember): string {
    try {
    const [x, y] = [this.xml, o.xml]; let at = 0;
    // Stops at the first character that differs. With a difference at 1000, both sides are shown
    // from 850 to 1200.
    while (x[at] === y[at] && at < x.length) at++;
    if (at === x.length) return 'same xml';
    return `\n   A: ${x.slice(Math.max(0, at - 150), at + 200)}\n   B: ${y.slice(Math.max(0, at - 150), at + 200)}`;
    } catch (e) { return String((e as Error).stack).slice(0,400); }
  }
  send(o: TmpMember): void {
    this.shared.Send_Changes();
    if (process.env.TRACE) { const { appendFileSync } = require('node:fs'); const items = this.history.Points.at(-1)!.Items; appendFileSync('/tmp/trace.txt', items.map((i: any) => `${i.Data.constructor.name} ${i.Data.Type?.toString(16)} ${i.Data.Class?.constructor?.name}:${i.Data.Class?.Get_Id?.()} ${(i.Data.Items ?? [i.Data.Object]).map((x: any) => x?.constructor?.name + ':' + x?.Get_Id?.())} ${i.Binary.Len}`).join('\n') + '\n====\n'); }
    // `splice(0)` empties the queue while handing it over, so no message goes out twice. Messages
    // of other types are dropped.
    for (const m of this.sent.splice(0)) if (m.type === 'saveChanges') {
      // Both sides count alike: after index 3, the sender hears that his changes are saved as 4,
      // and the other receives them as 4.
      this.index++; o.index = this.index;
      this.shared.receive({ type: 'unSaveLock', index: this.index, time: 0 });
      o.shared.receive({ type: 'saveChanges', index: this.index, time: 0, member: this.name, changes: m.changes, releaseLocks: [] });
    }
    // Receiving and applying are separate steps; both sides apply once the whole queue has been
    // handed over.
    this.shared.Apply_Changes(); o.shared.Apply_Changes();
  }
}
export { useFontPack, History, g_oTableId };
