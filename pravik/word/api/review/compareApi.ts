/*
 * Compares or merges the open document with another one, or puts the text of that one at the
 * cursor. The other document is picked on the device or fetched from an address; either way it
 * becomes something with a name and a way to read its bytes. withOther has the viewer turn this
 * into a document and hands it to the work from otherDocuments.ts, which is loaded only then. A
 * failed download or an unreadable file is told by kwe_onError, not by a result.
 */
import { chooseFiles } from '../../../common/base/chooseFiles.ts';
import { c_oKweAsyncAction, c_oKweAsyncActionType, c_oKweError } from '../../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { type OtherDocument, viewerPage } from '../../../common/base/viewerPage.ts';
import type { ComparisonOptions } from '../../compare/ComparisonOptions.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';

const { OtherDocumentAddress, OtherDocumentFile } = c_oKweError.ID;
const openable = '.docx,.docm,.dotx,.doc,.odt,.rtf';

/** The person's choice among the files of the device. */
const chooseFile = (): Promise<File> =>
  new Promise((choose) => chooseFiles(openable, ([file]) => file && choose(file)));

/**
 * A picked File fits this as it is, and fetchOther builds the same two members from a response.
 */
type OtherFile = Pick<File, 'name' | 'arrayBuffer'>;

/** The open document beside another one. */
export const compareApi = methodsOf<kwe_docs_api>()({
  kwe_CompareDocumentFile(options: ComparisonOptions): void {
    void chooseFile().then((file) => this.compareWithFile(file, options, false));
  },
  /** Also brings the other document's own changes and comments. */
  kwe_MergeDocumentFile(options: ComparisonOptions): void {
    void chooseFile().then((file) => this.compareWithFile(file, options, true));
  },
  kwe_CompareDocumentUrl(address: string, options: ComparisonOptions, token?: string): void {
    // Without a file fetchOther has told the error already, so nothing more happens.
    void this.fetchOther(address, token).then((file) => file && this.compareWithFile(file, options, false));
  },
  kwe_MergeDocumentUrl(address: string, options: ComparisonOptions, token?: string): void {
    void this.fetchOther(address, token).then((file) => file && this.compareWithFile(file, options, true));
  },
  /** Puts the text of another document at the cursor. */
  kwe_insertTextFromUrl(address: string, token?: string): void {
    const read = async (): Promise<(() => void) | null> => {
      const file = await this.fetchOther(address, token);
      let insert: (() => void) | null = null;
      const prepare = async (other: OtherDocument): Promise<boolean> => {
        // Nothing is inserted yet: the function is kept for waitingChanges to call. Null answers
        // false below, which makes withOther tell the error.
        insert = await (await import('./otherDocuments.ts')).prepareOther(this, other);
        return insert !== null;
      };
      if (file) await this.withOther(file, prepare);
      return insert;
    };
    void this.waitingChanges.after(read(), (insert) => insert());
  },

  compareWithFile(file: OtherFile, options: ComparisonOptions, isCombining: boolean): Promise<void> {
    return this.withOther(file, async (other) => {
      const { compareWith } = await import('./otherDocuments.ts');
      return compareWith(this, other, options, isCombining);
    });
  },

  async fetchOther(address: string, token?: string): Promise<OtherFile | null> {
    try {
      const { href, protocol, pathname } = new URL(address, location.href);
      if (protocol !== 'http:' && protocol !== 'https:') throw new Error(`no address of a document: ${protocol}`);
      const response = await fetch(href, token ? { headers: { Authorization: `Bearer ${token}` } } : {});
      if (!response.ok) throw new Error(`${response.status}`);
      // The name is the last part of the path, decoded and without the query:
      // /files/My%20plan.docx?v=2 gives "My plan.docx". The body is read only when withOther asks
      // for it, so a failure there counts as one of the file, not of the address.
      return { name: decodeURIComponent(pathname.split('/').at(-1)!), arrayBuffer: () => response.arrayBuffer() };
    } catch (error) {
      console.error(error);
      this.sendEvent('kwe_onError', OtherDocumentAddress, c_oKweError.Level.NoCritical);
      return null;
    }
  },

  /** Has the viewer read the file. What goes wrong is told, and changes nothing. */
  async withOther(file: OtherFile, work: (other: OtherDocument) => boolean | Promise<boolean>): Promise<void> {
    const action = [c_oKweAsyncActionType.BlockInteraction, c_oKweAsyncAction.Open] as const;
    this.sendEvent('kwe_onStartAction', ...action);
    let other: OtherDocument | null | undefined;
    try {
      other = await viewerPage()?.readTextDocument?.(file.name, new Uint8Array(await file.arrayBuffer()));
    } catch (error) {
      console.error(error);
    }
    // A failed read gets here, too, because the catch goes on; otherwise the interface would stay
    // blocked. The work itself starts after this.
    this.sendEvent('kwe_onEndAction', ...action);
    // The password was not given.
    if (other === null) return;
    if (!other || !(await work(other))) this.sendEvent('kwe_onError', OtherDocumentFile, c_oKweError.Level.NoCritical);
  },
});
