import { historyitem_Paragraph_Numbering } from '../../common/base/codes/historyItems.ts';
import { editor } from '../../common/base/globals.ts';
import type { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import type { CStyle } from '../styles/CStyle.ts';
import type { CNumbering } from './CNumbering.ts';

/** A paragraph, as far as its list is concerned. */
export interface ListParagraph {
  RecalcCompiledPr(): void;
  Refresh_RecalcData(change: { Type: number }): void;
  GetNumPr(): NumPr | null;
}

/** The open document, as far as lists ask for it. */
export interface ListDocument {
  IsDocumentEditor(): boolean;
  GetNumbering(): CNumbering;
  GetStyles(): { Get(styleId: string): CStyle | null } | null;
  GetAllParagraphsByNumbering(numPr: NumPr | readonly NumPr[]): readonly ListParagraph[];
  /** The paragraphs of each text in the order in which they are counted. */
  getListTexts(): readonly (readonly ListParagraph[])[];
  Add_ChangedStyle(styleId: string): void;
}

/** The document that is open, or null. */
export const currentDocument = (): ListDocument | null =>
  (editor?.WordControl?.m_oLogicDocument as unknown as ListDocument | undefined) ?? null;

/** The text document that is open; texts of slides and sheets keep no account of lists. */
export function currentTextDocument(): ListDocument | null {
  const document = currentDocument();
  return document?.IsDocumentEditor() ? document : null;
}

/** Lets the paragraphs of these lists be laid out again. */
export function refreshParagraphs(numPr: readonly NumPr[]): void {
  for (const paragraph of currentDocument()?.GetAllParagraphsByNumbering(numPr) ?? [])
    paragraph.Refresh_RecalcData({ Type: historyitem_Paragraph_Numbering });
}
