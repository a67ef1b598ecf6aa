import { CellValueType } from '../../common/numbers/constants.ts';
import { getShortDateFormat } from '../../common/numbers/culture.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

/** Day, month and year, and no time. */
const wholeDay = /^(?=.*d)(?=.*m)(?=.*y)[^hs]+$/i;

/** A day that was typed below another one looks like it: between days that begin otherwise, it would be taken for another day. */
export function showLikeAbove(sheet: Worksheet, cell: Cell): void {
  const { nRow, nCol } = cell;
  if (nRow === 0 || cell.getNumFormatStr() !== getShortDateFormat()) return;
  const format = sheet
    .getCell3(nRow - 1, nCol)
    .ofFirstCell((above) =>
      above.getType() === CellValueType.Number && above.hasContent() ? above.getNumFormatStr() : '',
    );
  if (wholeDay.test(format)) cell.setNumFormat(format);
}
