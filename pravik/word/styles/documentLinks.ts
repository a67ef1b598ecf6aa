import { type OpenTextDocument, private_GetWordLogicDocument } from '../../common/formatting/openDocument.ts';
import type { ParagraphSelector } from '../../common/history/layout/RecalcData.ts';
import type { CNumbering } from '../numbering/CNumbering.ts';
import type { CStyles } from './CStyles.ts';

/** A paragraph, as far as its style is concerned. */
export interface StyledParagraph {
  readonly Pr: { readonly PStyle?: string | undefined };
  Refresh_RecalcData(change: { Type: number }): void;
  Recalc_CompiledPr(): void;
  Recalc_RunsCompiledPr(): void;
  Style_Remove(): void;
  SetPStyle(styleId: string): void;
  /** Visits the runs until an answer is true. */
  CheckRunContent(check: (run: StyledRun) => boolean): boolean;
}

/** A run, as far as its character style is concerned. */
export interface StyledRun {
  readonly Pr: { readonly RStyle?: string | undefined };
  Set_RStyle(styleId: string | null): void;
}

export interface StyledTable {
  readonly TableStyle: string | null;
  Set_TableStyle2(styleId: string): void;
}

/** The open text document, as far as its styles ask for it. */
export interface StyledDocument extends OpenTextDocument {
  IsDocumentEditor(): boolean;
  GetStyles(): CStyles | null;
  GetNumbering(): CNumbering | null;
  /** Those of headers, footers and notes, too. */
  getParagraphsOfAllTexts(selector: ParagraphSelector): readonly StyledParagraph[];
  GetAllParagraphsByStyle(styleIds: readonly string[]): readonly StyledParagraph[];
  Add_ChangedStyle(styleIds: string | readonly string[]): void;
  GetAllTables(): readonly StyledTable[];
  /** Shows the styles anew in the editor's panel. */
  UpdateStylePanel?(): void;
  TurnOffHistory(): void;
  TurnOnHistory(): void;
}

export const currentStyledDocument = (): StyledDocument | null =>
  private_GetWordLogicDocument() as StyledDocument | null;
