import { c_oSerWorksheetsTypes as SheetItem } from '../../../common/base/codes/binary/spreadsheetSheet.ts';
import type { KeptItems } from '../../../common/base/records/keptItems.ts';
import type { XmlNode } from '../../../common/customxml/XmlTree.ts';
import type { Range } from '../../base/Range.ts';
import { withItem } from '../../belongings/keptLists.ts';
import { writePivotTables } from '../../binary/pivotItems.ts';
import type { CT_pivotTableDefinition } from '../CT_pivotTableDefinition.ts';
import { areasOf } from '../formats/formatAreas.ts';
import { pivotsIn } from '../pivotsOf.ts';
import { childOf, childrenOf, makeNode, placeList } from '../records.ts';

// Rules that somebody gives to parts of a report belong to what stands there. Pivot tables note these parts, with the priorities
// by which they know the rules of their sheet.

const notesOf = ({ root }: CT_pivotTableDefinition): XmlNode[] =>
  childrenOf(childOf(root, 'conditionalFormats'), 'conditionalFormat');
const priorityOf = (note: XmlNode): number => Number(note.getAttribute('priority'));

/** An area that names all items of a field is for those, too, that come later. */
function openEnded(area: XmlNode, { fields }: CT_pivotTableDefinition): XmlNode {
  for (const reference of childrenOf(childOf(area, 'references'), 'reference')) {
    const items = fields[Number(reference.getAttribute('field'))]?.items.filter(({ x, h }) => x !== null && !h);
    if (!items || items.length < 2 || childrenOf(reference, 'x').length < items.length) continue;
    reference.children = [];
    reference.putAttribute('count', '0');
  }
  return area;
}

const isWithin = ({ range }: CT_pivotTableDefinition, ranges: readonly Range[]): boolean =>
  range !== null && ranges.length > 0 && ranges.every((one) => range.containsRange(one));

export const isInReport = (kept: KeptItems, ranges: readonly Range[]): boolean =>
  pivotsIn(kept).some(({ table }) => isWithin(table, ranges));

function partsOf(table: CT_pivotTableDefinition, ranges: readonly Range[]): XmlNode[] {
  const { range } = table;
  if (!range || !isWithin(table, ranges)) return [];
  const cells = ranges.flatMap(({ r1, c1, r2, c2 }) =>
    Array.from({ length: (r2 - r1 + 1) * (c2 - c1 + 1) }, (_, at): [number, number] => {
      const width = c2 - c1 + 1;
      return [r1 - range.r1 + Math.floor(at / width), c1 - range.c1 + (at % width)];
    }),
  );
  return areasOf(table, cells).map((area) => openEnded(area, table));
}

/** What a sheet keeps, with other notes where there are any for pivot tables that change. */
function withNotes(
  kept: KeptItems,
  isChanged: (table: CT_pivotTableDefinition) => boolean,
  notes: (table: CT_pivotTableDefinition) => readonly XmlNode[],
): KeptItems {
  const pivots = pivotsIn(kept);
  if (!pivots.some(({ table }) => isChanged(table))) return kept;
  const next = pivots.map((pivot) => {
    if (!isChanged(pivot.table)) return pivot;
    const table = pivot.copy();
    placeList(table.root, 'conditionalFormats', notes(table), table.order);
    return pivot.with(table);
  });
  return withItem(kept, SheetItem.PivotTables, writePivotTables(next));
}

/** Rules of a sheet have got other priorities. Pivot tables forget one that has none. */
export const withRulesRenumbered = (kept: KeptItems, next: (priority: number) => number | null): KeptItems =>
  withNotes(
    kept,
    (table) => notesOf(table).some((note) => next(priorityOf(note)) !== priorityOf(note)),
    (table) =>
      notesOf(table).filter((note) => {
        const priority = next(priorityOf(note));
        if (priority !== null) note.putAttribute('priority', String(priority));
        return priority !== null;
      }),
  );

/** Somebody has settled for which cells a rule holds: the pivot table with all of them notes what these are. */
export const withRuleNoted = (kept: KeptItems, priority: number, ranges: readonly Range[]): KeptItems =>
  withNotes(
    kept,
    (table) => isWithin(table, ranges) || notesOf(table).some((note) => priorityOf(note) === priority),
    (table) => {
      const others = notesOf(table).filter((note) => priorityOf(note) !== priority);
      const parts = partsOf(table, ranges);
      const areas = makeNode('pivotAreas', { count: parts.length }, parts);
      return parts.length > 0 ? [...others, makeNode('conditionalFormat', { priority }, [areas])] : others;
    },
  );
