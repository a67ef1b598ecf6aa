import { formulaEngine } from '../cells/formulaServices.ts';
import type { RangeDataElement } from '../ranges/RangeDataManager.ts';
import type { Worksheet } from '../Worksheet.ts';
import { Hyperlink } from './Hyperlink.ts';

type Link = RangeDataElement<Hyperlink>;

/** The link that a cell's formula makes. */
export function linkOfFormula(ws: Worksheet, row: number, col: number): Hyperlink | null {
  let formula = '';
  ws._getCellNoEmpty(row, col, (cell) => {
    if (cell?.isFormula()) formula = cell.getFormula();
  });
  const address = /\bHYPERLINK\(/i.test(formula) ? formulaEngine.linkOf?.(formula, ws, row, col) : null;
  return address ? Object.assign(new Hyperlink(), { Hyperlink: address }) : null;
}

/** The link that a cell has itself. One of any part of merged cells is that of them all. */
export function ownLinkOf({ hyperlinkManager, mergeManager }: Worksheet, row: number, col: number): Link | null {
  const merged = mergeManager.getByCell(row, col)?.bbox;
  return hyperlinkManager.getByCell(row, col) ?? (merged ? hyperlinkManager.getAny(merged) : null);
}

/** The link of a cell, which it has itself or from its formula. */
export const linkOfCell = (ws: Worksheet, row: number, col: number): Hyperlink | null =>
  ownLinkOf(ws, row, col)?.data ?? linkOfFormula(ws, row, col);
