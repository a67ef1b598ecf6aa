import { align_Center, tblwidth_Mm } from '../../common/base/codes/textFormatting.ts';
import { CTableMargins } from '../../common/formatting/table/CTableMargins.ts';
import { CTableMeasurement } from '../../common/formatting/table/CTableMeasurement.ts';
import type { SectPr } from '../../word/sections/SectPr.ts';
import type { CTable } from '../../word/table/CTable.ts';

/** What printers leave white at the edges of a page. */
const pageMargin = 10;
/** So many columns have room for any word but addresses and the like, which may break. */
const fewColumns = 4;
/** The room beside the texts of cells: the least that keeps words apart, what suffices, and the usual one. */
const [tight, enough, usual] = [0.3, 0.6, 1.9];

/**
 * Tables have the widths of the page that they were made for. One that would end beside the paper here, or on the text of the
 * next column, gets as wide as its own column; one that only reaches into the margin stays as it is.
 */
export function keepOnPage(table: CTable, section: SectPr, room: number): void {
  if (!table.IsInline() || room <= 0) return;
  const { Top, Right, Bottom } = section.GetContentFrame(0);
  const beside = section.GetColumnCount() > 1 ? section.GetColumnSpace(0) : section.GetPageWidth() - Right;
  const { Jc, TableW } = table.Get_CompiledPr(false).TablePr;
  const most = room + (Jc === align_Center ? 2 : 1) * beside;
  // The columns of others go by the room that there is: nothing needs to be measured.
  if (!table.hasFixedColumns() && (TableW?.GetCalculatedValue(room) ?? 0) <= most) return;
  table.private_RecalculateGrid({ X: 0, Y: Top, XLimit: room, YLimit: Bottom });
  if (table.gridWidth() > most) table.resizeWidth(room);
}

/**
 * Nobody can read broken dates and sums. Where the words of a table need more room than its page has, the cells give it up
 * beside their texts; where that isn't enough, the table reaches into the margins of the page.
 */
export function giveWordsRoom(table: CTable, section: SectPr): void {
  const columns = table.TableGrid.length;
  if (columns <= fewColumns || section.GetColumnCount() > 1 || !table.IsInline() || table.hasFixedColumns()) return;
  const { Left, Right } = section.GetContentFrame(0);
  const room = Right - Left;
  const needed = (): number => {
    const { least } = table.joinNeeds(table.measureCells(room));
    return least.reduce((sum, width) => sum + Math.min(width, room / fewColumns), 0);
  };
  if (needed() <= room) return;
  const setSides = (width: number): void => {
    for (const cell of table.allCells()) {
      const side = new CTableMeasurement(tblwidth_Mm, width);
      cell.Pr.TableCellMar = Object.assign(new CTableMargins(), cell.GetMargins(), { Left: side, Right: side });
      cell.Recalc_CompiledPr();
    }
  };
  setSides(tight);
  const least = needed();
  const sides = 2 * columns;
  const fits = least + (enough - tight) * sides <= room;
  const widest = fits ? room : Math.max(room, room + 2 * (Math.min(Left, section.GetPageWidth() - Right) - pageMargin));
  setSides(Math.min(usual, tight + Math.max(0, widest - least) / sides));
  table.Pr.TableW = new CTableMeasurement(tblwidth_Mm, Math.min(needed(), widest));
  if (!fits) table.Pr.Jc = align_Center;
  table.Recalc_CompiledPr();
}
