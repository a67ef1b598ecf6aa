import { History, setHistory } from '../../common/base/globals.ts';
import { addMethods, type MethodsBeyond } from '../../common/base/methods.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import { addKnownTableStyle, usualTableStyle } from '../../slide/binary/knownTableStyles.ts';
import { CPresentation } from '../../slide/model/CPresentation.ts';
import type { CPdfAnnot } from '../annotations/CPdfAnnot.ts';
import { copiedFields } from '../drawings/copiedFields.ts';
import { ActionsQueue } from '../fields/ActionsQueue.ts';
import type { CBaseField } from '../fields/CBaseField.ts';
import { FieldNames } from '../library/FieldNames.ts';
import type { PdfLibrary } from '../library/PdfWorker.ts';
import type { InfoKey, PdfLink, PdfPage, PdfPageNotes, PdfRemark } from '../library/types.ts';
import { CHtmlPage } from '../save/CHtmlPage.ts';
import type { AppliedRedact } from '../save/writePageRedactsInfo.ts';
import { FieldEditor } from '../view/FieldEditor.ts';
import { PdfPictures } from '../view/PdfPictures.ts';
import { PdfSearch } from '../view/PdfSearch.ts';
import { type PageLetters, PdfSelection } from '../view/PdfSelection.ts';
import { CPDFPage, ownFile } from './CPDFPage.ts';
import { pdfButtons } from './pdfButtons.ts';
import { pdfFields } from './pdfFields.ts';
import { pdfFilling } from './pdfFilling.ts';
import { pdfNewFields } from './pdfNewFields.ts';
import { pdfPages } from './pdfPages.ts';
import { pdfPointer } from './pdfPointer.ts';
import { pdfRedacts } from './pdfRedacts.ts';
import { type AddedRemark, type ChangedRemark, pdfRemarks, type ShownRemark } from './pdfRemarks.ts';
import { pdfTexts } from './pdfTexts.ts';

const groups = [
  ...[copiedFields, pdfButtons, pdfFields, pdfFilling, pdfNewFields],
  ...[pdfPages, pdfPointer, pdfRedacts, pdfRemarks, pdfTexts],
] as const;

export interface CPDFDoc extends MethodsBeyond<CPresentation, typeof groups> {}

/**
 * An open PDF file. Its pages are pictures that the library paints; people put drawings over them, as they do on slides,
 * fill in fields, black things out, and take pages away, move and add them. All else stays in the file as it came.
 */
export class CPDFDoc extends CPresentation {
  library: PdfLibrary | null = null;
  pictures: PdfPictures | null = null;
  pageCountOfFile = 0;
  hasForm = false;
  infoOfFile: Readonly<Partial<Record<InfoKey, string>>> = {};
  readonly fields: CBaseField[] = [];
  /** Figures that are notes. */
  readonly annots: CPdfAnnot[] = [];
  /** Those whose pictures are about to follow. */
  readonly changedAnnots = new Set<CPdfAnnot>();
  /** The pages whose fields are read, or are about to be, by file and page. */
  readonly loadedFields = new Map<string, Promise<void>>();
  readonly fieldNames = new FieldNames();
  areCalculationsTold = false;
  readonly actionsQueue = new ActionsQueue();
  readonly fieldEditor = new FieldEditor(this);
  /** Where people were last when they filled in. */
  lastField: CBaseField | null = null;
  /** The pointer is down on it. */
  pressedField: CBaseField | null = null;
  /** Where places of pages lead, by file and page. */
  readonly links = new Map<string, readonly PdfLink[]>();
  /** What is said about places of pages, by file and page. */
  readonly remarks = new Map<string, readonly PdfRemark[]>();
  /** What people add to that, and what they change of it. */
  addedRemarks: readonly AddedRemark[] = [];
  changedRemarks: readonly ChangedRemark[] = [];
  /** The one that somebody has pressed last. */
  pressedRemark: ShownRemark | null = null;
  pressedPdfLink: PdfLink | null = null;
  /** What is to be blacked out, and what is. */
  redactMarks: readonly AppliedRedact[] = [];
  appliedRedactsData: readonly AppliedRedact[] = [];
  /** The files that pages came from, by their numbers less one. */
  readonly otherFiles: Uint8Array[] = [];
  /** The texts of pages that somebody has searched or seen, and where their letters stand; null until that is known. */
  readonly texts = new Map<string, string>();
  /** What they say beside that. */
  readonly pageNotes = new Map<string, PdfPageNotes>();
  readonly letters = new Map<string, PageLetters | null>();
  readonly selection = new PdfSelection<CPDFPage>(this);
  readonly search = new PdfSearch(this);
  readonly Viewer = new CHtmlPage(this);

  constructor() {
    super();
    // The styles of tables are found by way of the theme.
    this.theme.presentation = this;
    // Pages differ in size: what is put onto one goes by that.
    const page = (): CPDFPage | undefined => this.pdfPages[this.CurPage];
    Object.defineProperties(this, {
      Width: { get: () => page()?.width ?? 210, set: () => undefined },
      Height: { get: () => page()?.height ?? 297, set: () => undefined },
    });
  }

  get pdfPages(): readonly CPDFPage[] {
    return this.Slides as CPDFPage[];
  }

  /** Reads the file. */
  async open(bytes: Uint8Array, library: PdfLibrary): Promise<void> {
    this.library = library;
    this.pictures = new PdfPictures(library, (source, isFirst) => this.showSource(source, isFirst));
    const { pages, hasForm, info } = await library.ask('open', [ownFile, bytes], [bytes.buffer as ArrayBuffer]);
    this.pageCountOfFile = pages.length;
    this.hasForm = hasForm;
    this.infoOfFile = info;
    const { Title: title, Author: creator, Subject: subject, Keywords: keywords } = info;
    Object.assign(this.information.Core, { title, creator, subject, keywords });
    this.Slides.push(...this.makePages(pages, ownFile));
    this.DefaultTableStyleId = addKnownTableStyle(this, usualTableStyle) ?? null;
  }

  /** What people have changed of what the file says about itself. */
  getChangedInfo(): [key: string, text: string][] {
    const { title, creator, subject, keywords } = this.information.Core;
    const now = { Title: title, Author: creator, Subject: subject, Keywords: keywords };
    return Object.entries(now)
      .map(([key, text]): [string, string] => [key, text ?? ''])
      .filter(([key, text]) => text !== (this.infoOfFile[key as InfoKey] ?? ''));
  }

  /** Makes pages of those of a file. */
  makePages(pages: readonly PdfPage[], file: number): CPDFPage[] {
    return pages.map(({ width, height }, index) => {
      const page = new CPDFPage();
      page.source = { file, index };
      page.width = width * g_dKoef_pt_to_mm;
      page.height = height * g_dKoef_pt_to_mm;
      page.presentation = this;
      return page;
    });
  }

  /** What somebody has the file of can't be taken back any more. */
  forgetSteps(): void {
    if (History.Have_Changes?.()) return;
    const history = new CHistory(this);
    history.Api = (History as CHistory).Api;
    history.UserSaveMode = true;
    setHistory(history);
    this.UpdateUndoRedo();
  }

  close(): void {
    this.fieldEditor.close(false);
    this.library?.end();
    this.pictures?.clear();
  }
}
addMethods(CPDFDoc, groups);
