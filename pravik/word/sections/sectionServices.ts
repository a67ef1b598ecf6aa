import type { ObjectWithId } from '../../common/base/services.ts';
import type { ParagraphOptions } from '../document/documentServices.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CDocumentSearch } from '../search/CDocumentSearch.ts';
import type { CTable } from '../table/CTable.ts';
import type { DocumentPosition } from './CompareDocumentPositions.ts';
import type { DocumentSections } from './DocumentSections.ts';
import type { FootnotePr } from './FootnotePr.ts';
import type { SectPr } from './SectPr.ts';

// What sections ask of the document, of its elements and of its headers and footers.

/** The text of a header or a footer. */
export interface HeaderFooterContent {
  GetElementsCount(): number;
  GetAllParagraphs(options: ParagraphOptions | undefined, into: Paragraph[]): Paragraph[];
  GetAllTables(options: object | undefined, into: CTable[]): CTable[];
  GetAllDrawingObjects(into: ParaDrawing[]): ParaDrawing[];
  UpdateBookmarks?(manager: object): void;
  Document_Get_AllFontNames(into: Record<string, unknown>): void;
  Document_CreateFontMap?(fonts: Record<string, unknown>): void;
  /** Whether the check holds for a run: it stops at the first one. */
  CheckRunContent(check: (run: object) => boolean): boolean;
  FindNextFillingForm?(isForward: boolean, isCurrent: boolean, isStart?: boolean): object | null;
  RestartSpellCheck?(): void;
  findText(engine: CDocumentSearch, kind: number): void;
}

export interface HeaderFooter extends ObjectWithId {
  readonly Content: HeaderFooterContent;
}

/** What an element of the document answers, whatever it is. */
export interface SectionElement {
  GetDocumentPositionFromObject(): DocumentPosition;
  GetAllSectPrParagraphs(into?: SectionParagraph[]): SectionParagraph[];
  GetFirstParagraph(): object | null;
  Get_DocumentNext(): SectionElement | null;
  Refresh_RecalcData2(page: number): void;
}

/** A paragraph that may end a section. */
export interface SectionParagraph extends SectionElement, ObjectWithId {
  Get_SectionPr(): SectPr | null | undefined;
  /** Its end is an addition of the person at work that nobody has accepted yet. */
  isAddedByUser?(): boolean;
}

/** The document that owns the sections. */
export interface SectionDocument extends ObjectWithId {
  readonly SectionsInfo: DocumentSections;
  readonly RecalcInfo: { Set_NeedRecalculateFromStart(isNeeded: boolean): void };
  GetFinalSectPr(): SectPr;
  GetAllSectPrParagraphs(): SectionParagraph[];
  GetFirstParagraph(): object | null;
  IsMirrorMargins(): boolean;
  isLeftHandPage(page: number): boolean;
  IsGutterAtTop(): boolean;
  /** The way in which the document is laid out. */
  readonly Layout?: { CheckSectPr(section: SectPr): SectPr };
  /** An element must be laid out again from a page of it on. */
  Refresh_RecalcData2(index: number, page: number): void;
  On_SectionChange(section: SectPr): void;
  IsTrackRevisions?(): boolean;
  /** A tracked change of a section was made or settled. */
  onSectionReviewed?(section: SectPr): void;
  /** What holds for the notes of a section that says nothing of its own. */
  readonly Footnotes?: { readonly FootnotePr?: FootnotePr } | null;
  readonly Endnotes?: { readonly EndnotePr?: FootnotePr } | null;
}
