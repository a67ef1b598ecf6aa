import { c_oKweSectionBreakType } from '../../common/base/codes/binary/documentProperties.ts';
import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import type { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import type { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import type { CTableCellPr } from '../../common/formatting/table/CTableCellPr.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { CComments } from '../../word/annotations/CComments.ts';
import type { CDocumentContentBase } from '../../word/content/CDocumentContentBase.ts';
import type { CInlineLevelSdt } from '../../word/controls/CInlineLevelSdt.ts';
import type { CDocument } from '../../word/document/CDocument.ts';
import type { BlockElement } from '../../word/document/documentServices.ts';
import type { ParaHyperlink } from '../../word/fields/ParaHyperlink.ts';
import type { CNum } from '../../word/numbering/CNum.ts';
import { CNumbering } from '../../word/numbering/CNumbering.ts';
import { ListValues } from '../../word/numbering/ListValues.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import type { SectPr } from '../../word/sections/SectPr.ts';
import type { CTableRow } from '../../word/table/CTableRow.ts';
import type { CSelectedContent } from '../../word/transfer/CSelectedContent.ts';
import { conversions } from './conversions.ts';
import { htmlControls } from './html/htmlControls.ts';
import { htmlLists, type LabelledList } from './html/htmlLists.ts';
import { htmlLook } from './html/htmlLook.ts';
import { htmlMath } from './html/htmlMath.ts';
import { htmlMso, type MsoComment } from './html/htmlMso.ts';
import { htmlParagraph } from './html/htmlParagraph.ts';
import { htmlPictures, type PastedPicture } from './html/htmlPictures.ts';
import { htmlSections } from './html/htmlSections.ts';
import { htmlSource } from './html/htmlSource.ts';
import { htmlTables } from './html/htmlTables.ts';
import { htmlText } from './html/htmlText.ts';
import type { MsoStylesParser } from './html/msoStyles.ts';
import { insertion } from './insertion.ts';
import type { PreparingApi } from './pastePreparation.ts';
import { pasteSources } from './pasteSources.ts';
import type { CopyOrigin } from './slides/slideTarget.ts';

/** What pasting asks of an editor. */
export interface PasteApi extends PreparingApi {
  readonly logicDocument: CDocument | null;
  getGraphicController?(): { fillPicturePlace(url: string): boolean } | null;
  tellPictures<Pictures>(coming: Promise<Pictures>): Promise<Pictures>;
  tellPictureError(error: number): void;
}

const groups = [
  pasteSources,
  insertion,
  conversions,
  htmlSource,
  htmlText,
  htmlLook,
  htmlParagraph,
  htmlLists,
  htmlTables,
  htmlPictures,
  htmlMso,
  htmlSections,
  htmlMath,
  htmlControls,
] as const;

export interface PasteProcessor extends MethodsIn<typeof groups> {}

/** Carries out one paste. */
export class PasteProcessor {
  readonly apiEditor: PasteApi;
  readonly oLogicDocument: CDocument;
  /** The text that receives what is pasted. */
  readonly oDocument: CDocumentContentBase;
  /** What is pasted goes to this function, and not into the text. */
  readonly callback: ((content: CSelectedContent) => void) | null;

  /** What is pasted comes onto a sheet: charts show the cells of its workbook. */
  readonly isOfSheet: boolean = false;

  /** The text came with the styles of another document: it can look as it did there. */
  hasOwnStyles = false;
  /** The same for drawings. */
  hasOwnLook = false;
  /** It is text alone, which runs as if it were typed. */
  isPlainText = false;
  /** It is several paragraphs, of which the last came with its end: text behind the cursor goes on in a line of its own. */
  endsLine = false;
  /** What was cut in this document, when it is that which is pasted. */
  cut: CSelectedContent | null = null;
  /** The text was copied in this document. */
  isOwnText = false;
  /** The rows of a table that were copied as a whole on a slide. */
  rows: readonly CTableRow[] = [];
  /** Where pasted drawings stood. */
  origin: CopyOrigin = 'elsewhere';
  /** The same text as programs without any formatting get it, where that has the labels of its lists. */
  plainText = '';
  /** Counts the lists whose labels become text. */
  readonly listValues: ListValues;
  /** The last label of a slide's text at each level. */
  readonly slideLabels: ({ look: string; number: number } | undefined)[] = [];

  // HTML: the text that is being made of it

  /** The text that the next paragraph belongs to: that of a cell, of a note, or the target. */
  owner: CDocumentContentBase;
  aContent: BlockElement[] = [];
  /** Those that end with an element of their own, such as a paragraph of a page, and not with words behind it. */
  readonly closedBlocks = new Set<BlockElement>();
  oCurPar: Paragraph | null = null;
  oCurRun: ParaRun | null = null;
  oCur_rPr = new CTextPr();
  /** The link that the text belongs to, and the element for it in the current paragraph. */
  openLink: { Value: string; Anchor: string; ToolTip: string } | null = null;
  curLink: ParaHyperlink | null = null;
  curControl: CInlineLevelSdt | null = null;
  /** A blank would be the second one, or the first of its line. */
  isBehindBlank = true;
  /** Goes up with all that comes into the text. */
  addedCount = 0;
  bIsPlainText = false;
  /** How text looks where it is pasted. */
  placeLook: CTextPr | null = null;
  hasStyleSheets = false;
  /** There is nothing but a table: a slide takes it as one. */
  isTableAlone = false;
  /** The room in the cell that is being read; 0 outside of tables. */
  dMaxWidth = 0;
  readonly defaultImgWidth = 50;
  readonly defaultImgHeight = 50;
  readonly oBorderCache: Record<string, CDocumentBorder | undefined> = {};
  readonly looks = new WeakMap<Element, CTextPr>();
  /** The rows of large tables that are still to be read. */
  readonly openRows: (() => void)[] = [];
  readonly cellLooks = new Map<string, CTableCellPr>();
  readonly pictures: PastedPicture[] = [];
  /** Some have an address that leads nowhere from here, as those within a mail. */
  hasLostPictures = false;

  // What comes along with it

  readonly numbering = new CNumbering();
  /** How each level of a list looks. */
  readonly listLevels = new Map<CNum, string[]>();
  readonly msoLists = new Map<string, CNum>();
  readonly labelledLists = new Map<string, LabelledList>();
  readonly comments: CComments;
  readonly msoComments: Record<string, MsoComment | undefined> = {};
  msoStyles: MsoStylesParser | null = null;
  aMsoHeadStylesStr: string[] = [];
  /** The sections that are over, by their names, the one that is read, and how that has begun. */
  readonly oMsoSections: Record<string, SectPr> = {};
  curMsoSection = '';
  msoBreakType: number = c_oKweSectionBreakType.NextPage;

  /** The list of all pasted items: none so far, one, or null for several. */
  pasteList: NumPr | null | undefined = undefined;
  maxTableCell = 0;

  constructor(api: PasteApi, document: CDocument, callback: ((content: CSelectedContent) => void) | null = null) {
    this.apiEditor = api;
    this.oLogicDocument = document;
    this.oDocument = document.getTargetContent();
    this.owner = this.oDocument;
    this.callback = callback;
    this.listValues = new ListValues(document.Numbering);
    this.comments = new CComments(document);
  }

  get doNotInsertInDoc(): boolean {
    return this.callback !== null;
  }
  /** Without a cursor in a text, tables stand beside that which is pasted. */
  get takesTables(): boolean {
    return !this.isPresentation || this.isTableAlone || this.oDocument === this.oLogicDocument;
  }
  /** Text of drawings takes less than that of documents. */
  get isPresentation(): boolean {
    return this.oDocument.bPresentation === true || !this.oLogicDocument.IsDocumentEditor();
  }
}
addMethods(PasteProcessor, groups);
