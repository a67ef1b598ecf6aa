/*
 * Compares or combines the open text document with another version, or inserts the text of one,
 * and shows the questions and findings that come with it. The functions become methods of
 * `ReviewChanges` and share its engine, its `compareSettings` and its `complete`. A choice from
 * the menu goes to `chooseOther`, which calls the engine, opens a dialog or asks for the host's
 * storage. A document from there carries its purpose in `c`, and `insertDocumentFromStorage` picks
 * the call of the engine by it. Questions hand the person's decision back through an `answer`
 * function.
 */
import { methodsOf } from '#pravik/common/base/methods.ts';
import { KweCommonWord } from '#pravik/common/base/namespaces.ts';
import { loadDialog } from '../../component/loadPart.ts';
import { warning } from '../../component/messageBoxes.ts';
import { quietNotice } from '../../component/quietNotice.ts';
import { Gateway } from '../../core/Gateway.ts';
import { localStorage } from '../../core/localStorage.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { texts } from '../../util/Locale.ts';
import { dateToLocaleTimeString } from '../../util/readDate.ts';
import type { StorageFile } from '../../view/SelectFileDlg.ts';
import type { ReviewChanges } from '../review/ReviewChanges.ts';

const t = texts('Common.Controllers.ReviewChanges', {
  textUrl: 'Address of the document',
  textTitleUrl: 'Document from an address',
  textTitleComparison: 'Comparison settings',
  textShow: 'Show changes by',
  textChar: 'Characters',
  textWord: 'Words',
  textSame: 'Nothing differs between the documents.',
  textClashes:
    'Both documents have replaced the same words. What each of them says there stands side by side now: please delete what is wrong before you accept the changes.',
  textClash: '“{0}” and “{1}”',
  textAcceptBeforeCompare:
    'To compare the documents, all tracked changes in them count as accepted. Do you want to go on?',
  textWhichIsNewerUndated: 'The open document was just changed. Which one is the newer version?',
  textWhichIsNewer:
    'The chosen file was last changed on {0}, before the open document. Which one is the newer version?',
  textOpenIsNewer: 'The open document',
  textOtherIsNewer: 'The chosen file',
});

/** How documents are compared, as the engine keeps it. */
export interface ComparisonSettings {
  /**
   * True compares whole words, false single characters.
   */
  getWords(): boolean;
  putWords(isByWords: boolean): void;
}

/** What becomes of a document from the host's storage. */
type Purpose = 'compare' | 'combine' | 'insert-text';
/**
 * Typed as `unknown` so that `includes` takes whatever string comes from outside, while
 * `satisfies` still checks the spelling of the entries.
 */
const purposes: readonly unknown[] = ['compare', 'combine', 'insert-text'] satisfies Purpose[];
export interface RequestedDocument extends StorageFile {
  c?: string;
}

const settingsOf = (isByWords: boolean): ComparisonSettings => {
  const settings = new KweCommonWord.ComparisonOptions();
  settings.putWords(isByWords);
  return settings;
};
/** A menu closes before the dialog of the browser opens. */
const menuTime = 1;

/** How many places a message names, and how many letters of each text. */
const shownClashes = 8;
const shownLetters = 60;
/**
 * Counts code points and not UTF-16 units, so that a cut never splits a surrogate pair. A text of
 * 60 stays whole; one of 61 becomes its first 60 and an ellipsis.
 */
const shortened = (text: string): string => {
  const letters = Array.from(text);
  return letters.length > shownLetters ? `${letters.slice(0, shownLetters).join('')}…` : text;
};

/** The open document beside another version of it. */
export const compareDocuments = methodsOf<ReviewChanges>()({
  getCompareSettings(): ComparisonSettings {
    // Storage is read only while the field is empty. A missing entry or "0" parses to 0 and means
    // words, "1" means characters. Text that is no number gives NaN, which means words too.
    this.compareSettings ??= settingsOf(!Number.parseInt(localStorage.getItem('de-compare-char') ?? '0', 10));
    return this.compareSettings;
  },

  onCompareClick(item: string): void {
    this.chooseOther(item, 'compare');
  },
  onCombineClick(item: string): void {
    this.chooseOther(item, 'combine');
  },

  // The dialogs for an address and for settings load asynchronously, so the `complete` at the end
  // runs before they appear; their handlers call it again after an answer. Without an engine,
  // `complete` is all that happens.
  chooseOther(item: string, purpose: 'compare' | 'combine'): void {
    const { api } = this;
    if (api) {
      const settings = this.getCompareSettings();
      // Completes the name of the engine's method: "combine" leads to `kwe_MergeDocumentFile` or
      // `kwe_MergeDocumentUrl`.
      const name = purpose === 'compare' ? 'Compare' : 'Merge';
      if (item === 'file') setTimeout(() => api[`kwe_${name}DocumentFile`](settings), menuTime);
      else if (item === 'url')
        void this.askAddress((address) => api[`kwe_${name}DocumentUrl`](address, this.getCompareSettings()));
      else if (item === 'storage') NotificationCenter.trigger('storage:document-load', purpose);
      else if (item === 'settings') void this.onCompareSettings();
    }
    this.complete();
  },

  async askAddress(use: (address: string) => void): Promise<void> {
    const part = await loadDialog(() => import('../../view/settings/ImageFromUrlDialog.ts'));
    if (!part) return;
    new part.ImageFromUrlDialog({
      title: t.textTitleUrl,
      label: t.textUrl,
      handler: (result, typed) => {
        if (result !== 'ok') return;
        // Spaces are dropped inside the address as well as around it. If nothing is left, `use` is
        // not called, but `complete` still is.
        const address = typed.replace(/ /g, '');
        if (address) use(address);
        this.complete();
      },
    }).show();
  },

  async onCompareSettings(): Promise<void> {
    const part = await loadDialog(() => import('../../view/OptionsDialog.ts'));
    if (!part) return;
    const isByWords = this.compareSettings?.getWords() ?? true;
    new part.OptionsDialog<boolean>({
      title: t.textTitleComparison,
      label: t.textShow,
      items: [
        { caption: t.textChar, value: false, checked: !isByWords },
        { caption: t.textWord, value: true, checked: isByWords },
      ],
      handler: (dialog, result) => {
        // A new object replaces the old one, and later comparisons take it from this field.
        // Nothing is written to `localStorage` here.
        if (result === 'ok') this.compareSettings = settingsOf(dialog.getSettings());
        this.complete();
      },
    }).show();
  },

  // Documents from the host's storage

  openDocumentFromStorage(purpose: string): void {
    // The first way that is available wins. The newer request takes the purpose along; the older
    // one has no room for it, which is why `setRevisedFile` fills in "compare". The dialog with
    // the host's own page comes last.
    const { canRequestSelectDocument, canRequestCompareFile, fileChoiceUrl } = this.appConfig;
    if (canRequestSelectDocument) Gateway.requestSelectDocument(purpose);
    else if (canRequestCompareFile) {
      console.log(
        "Obsolete: The 'onRequestCompareFile' event is deprecated. Please use 'onRequestSelectDocument' event instead.",
      );
      Gateway.requestCompareFile();
    } else if (fileChoiceUrl) void this.showStorage(fileChoiceUrl, purpose);
  },

  async showStorage(address: string, purpose: string): Promise<void> {
    const part = await loadDialog(() => import('../../view/SelectFileDlg.ts'));
    if (!part) return;
    // The address is a template: the extension is left empty, and the type becomes
    // `DocumentsOnly`. Each `replace` fills only the first occurrence of its placeholder.
    const fileChoiceUrl = address.replace('{fileExt}', '').replace('{documentType}', 'DocumentsOnly');
    const dialog = new part.SelectFileDlg({ fileChoiceUrl });
    // The purpose is added to a copy of the file. Without a file, undefined is passed on, and
    // `insertDocumentFromStorage` ignores it.
    dialog.on('selectfile', (_dialog: object, file?: StorageFile) =>
      this.setRequestedDocument(file && { ...file, c: purpose }),
    );
    dialog.show();
  },

  /** What the host, or its page, has chosen. */
  setRequestedDocument(data: RequestedDocument | undefined): void {
    NotificationCenter.trigger('storage:document-insert', data);
  },
  /** The older answer names a document to compare with, and no purpose. */
  setRevisedFile(data: RequestedDocument | undefined): void {
    this.setRequestedDocument(data && { ...data, c: 'compare' });
  },

  insertDocumentFromStorage(data: RequestedDocument | undefined): void {
    // Drops documents without an address or with a purpose that is not listed. The last branch
    // below relies on this: only "insert-text" can be left there.
    if (!data?.url || !purposes.includes(data.c)) return;
    const { api } = this;
    const { url, token } = data;
    const settings = this.getCompareSettings();
    if (data.c === 'compare') api?.kwe_CompareDocumentUrl(url, settings, token);
    else if (data.c === 'combine') api?.kwe_MergeDocumentUrl(url, settings, token);
    else api?.kwe_insertTextFromUrl(url, token);
  },

  onDocumentsAreSame(): void {
    quietNotice(t.textSame, document.querySelector<HTMLElement>(this.sdkViewName)!);
  },

  onDocumentsClash(clashes: readonly (readonly [own: string, other: string])[]): void {
    // Both texts are filled in by one pass with a function, so a "{1}" or "$&" inside a document's
    // own text stays as it is. Nine clashes give eight lines and an ellipsis.
    const lines = clashes
      .slice(0, shownClashes)
      .map((pair) => t.textClash.replace(/\{([01])\}/g, (_place, index: string) => shortened(pair[Number(index)]!)));
    if (clashes.length > shownClashes) lines.push('…');
    warning({ width: 550, msg: [t.textClashes, ...lines].join('\n'), callback: () => this.complete() });
  },

  /** Accepted, the changes lead to the newer version. */
  onCompareWithOlder(modified: Date | null, answer: (newer: 'open' | 'other' | null) => void): void {
    const day = modified && dateToLocaleTimeString(modified, this.appConfig.lang);
    warning({
      width: 550,
      msg: day ? t.textWhichIsNewer.replace('{0}', day) : t.textWhichIsNewerUndated,
      buttons: [
        { value: 'open', caption: t.textOpenIsNewer, primary: true },
        { value: 'other', caption: t.textOtherIsNewer },
        'cancel',
      ],
      callback: (result: string) => {
        // The timer lets `complete` run first, and only then does the engine learn the answer. A
        // result that names neither version, such as "cancel", becomes null.
        setTimeout(() => answer(result === 'open' || result === 'other' ? result : null));
        this.complete();
      },
    });
  },

  onAcceptChangesBeforeCompare(answer: (isAccepted: boolean) => void): void {
    warning({
      width: 550,
      msg: t.textAcceptBeforeCompare,
      buttons: ['yes', 'no'],
      primary: 'yes',
      callback: (result: string) => {
        // Only "yes" accepts; other results answer false. As above, the answer waits until
        // `complete` has run.
        setTimeout(() => answer(result === 'yes'));
        this.complete();
      },
    });
  },
});
