import { CParaPr } from './paragraph/CParaPr.ts';
import { CTableCellPr } from './table/CTableCellPr.ts';
import { CTablePr } from './table/CTablePr.ts';
import { CTableRowPr } from './table/CTableRowPr.ts';
import { CTextPr } from './text/CTextPr.ts';

// What content is formatted with before its styles are known. The style sheet sets these records anew for the document's
// compatibility mode; nobody else changes them.

function initialized<T extends { InitDefault(): void }>(record: T): T {
  record.InitDefault();
  return record;
}

export const g_oDocumentDefaultTextPr = initialized(new CTextPr());
export const g_oDocumentDefaultParaPr = initialized(new CParaPr());
export const g_oDocumentDefaultTablePr = initialized(new CTablePr());
export const g_oDocumentDefaultTableRowPr = initialized(new CTableRowPr());
export const g_oDocumentDefaultTableCellPr = initialized(new CTableCellPr());
