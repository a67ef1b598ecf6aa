import { given, nested } from '../../common/base/records/kinds.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import { wordRecord } from '../../common/base/records/wordRecord.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import { groupOf } from '../../common/formatting/groupOf.ts';
import { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { CTableCellPr } from '../../common/formatting/table/CTableCellPr.ts';
import { CTablePr } from '../../common/formatting/table/CTablePr.ts';
import { CTableRowPr } from '../../common/formatting/table/CTableRowPr.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';

/** What a table style does to one part of a table: the first row, every other column and the like. */
export class CTableStylePr extends wordRecord({
  TextPr: given(
    groupOf<CTextPr>(() => CTextPr),
    () => new CTextPr(),
  ),
  ParaPr: given(
    groupOf<CParaPr>(() => CParaPr),
    () => new CParaPr(),
  ),
  TablePr: given(
    groupOf<CTablePr>(() => CTablePr),
    () => new CTablePr(),
  ),
  TableRowPr: given(
    groupOf<CTableRowPr>(() => CTableRowPr),
    () => new CTableRowPr(),
  ),
  TableCellPr: given(
    groupOf<CTableCellPr>(() => CTableCellPr),
    () => new CTableCellPr(),
  ),
}) {
  /** In a table of a slide: takes what the formatting refers to from the theme. */
  Check_PresentationPr(theme: CTheme): void {
    this.TextPr.Check_PresentationPr(theme);
    this.TablePr.Check_PresentationPr(theme);
    this.TableCellPr.Check_PresentationPr(theme);
  }

  InitDefault(compatibilityMode?: number): void {
    for (const record of [this.TextPr, this.ParaPr, this.TablePr, this.TableRowPr, this.TableCellPr])
      record.InitDefault(compatibilityMode);
  }
}

export const tableStylePr: FieldKind<CTableStylePr> = nested<CTableStylePr>(() => CTableStylePr);

/** What paragraphs, rows and cells are formatted with while their table's style is not known. */
export const g_oDocumentDefaultTableStylePr = new CTableStylePr();
g_oDocumentDefaultTableStylePr.InitDefault();
