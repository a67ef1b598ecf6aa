/*
 * Works out anew which cells are covered by the conditional formatting rules that a pivot table
 * notes. It tests the cells of the report against the areas of each noted rule, joins the hits
 * into rectangles and hands these to the sheet, with the priority to tell which rule is meant.
 */
import { Range } from '../../base/Range.ts';
import { setRuleRanges } from '../../rules/editRules.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import type { CT_pivotTableDefinition } from '../CT_pivotTableDefinition.ts';
import { CellSubjects } from '../cellSubjects.ts';
import { PivotArea } from '../formats/FormatsManager.ts';
import { labelColumns } from '../layout/layoutPivot.ts';
import { childOf, childrenOf } from '../records.ts';

/** The cells of a range that are wanted, in blocks as wide as they can be. */
function blocksOf({ r1, c1, r2, c2 }: Range, isWanted: (row: number, col: number) => boolean): Range[] {
  const blocks: Range[] = [];
  for (let col = c1; col <= c2; col++) {
    for (let row = r1; row <= r2; row++) {
      if (!isWanted(row, col)) continue;
      const first = row;
      // This moves the counter of the loop around it, so the search goes on behind the run.
      while (row < r2 && isWanted(row + 1, col)) row++;
      // A run widens a block only if that ends in the column before, with the same top and bottom.
      // Rows 3 to 5 in columns 2 and 3 give one block; rows 3 to 5 beside rows 3 to 6 give two.
      const beside = blocks.find((one) => one.c2 === col - 1 && one.r1 === first && one.r2 === row);
      if (beside) beside.c2 = col;
      else blocks.push(new Range(col, first, col, row));
    }
  }
  return blocks;
}

/** Rules that a report has for some of its parts hold for these, wherever they are now. */
export function followRules(ws: Worksheet, table: CT_pivotTableDefinition): void {
  const { range, location, rowItems, colItems, root } = table;
  const rules = childrenOf(childOf(root, 'conditionalFormats'), 'conditionalFormat');
  if (!range || rules.length === 0) return;
  const labelCols = labelColumns(table);
  const subjects = new CellSubjects(table, { ...location, rows: rowItems, cols: colItems, labelCols });
  for (const rule of rules) {
    const areas = childrenOf(childOf(rule, 'pivotAreas'), 'pivotArea').map((node) => new PivotArea(node));
    const blocks = blocksOf(range, (row, col) => {
      const cell = subjects.at(row - range.r1, col - range.c1);
      return areas.some((area) => area.has(cell));
    });
    setRuleRanges(ws, Number(rule.getAttribute('priority')), blocks);
  }
}
