/*
 * Turns chosen cells of a pivot report into pivotArea nodes that name them by fields and items
 * instead of by position. areasOf asks CellSubjects what each cell is, then sends value cells
 * through chooseLines and valueAreas, labels through labelAreas, and header and field cells
 * straight to area. Value cells are first gathered by column, and columns with the same rows are
 * joined, so that one set of rows can be crossed with one set of columns. On each axis,
 * chooseLines shortens such a set to as few descriptions as its grouping allows. The caller gets
 * values first, then labels, then the other cells.
 */
import type { XmlNode } from '../../../common/customxml/XmlTree.ts';
import { type CT_pivotTableDefinition, dataPlace, valuesField } from '../CT_pivotTableDefinition.ts';
import { c_oKweItemType } from '../cache/itemTypes.ts';
import { type CellSubject, CellSubjects, type LineSubject } from '../cellSubjects.ts';
import { labelColumns } from '../layout/layoutPivot.ts';
import { makeNode } from '../records.ts';

// Cells of a report that somebody has formatted, as files name them: by what stands there.

const { Data, Grand, Blank } = c_oKweItemType;

/** Some lines of an axis: all, the one with the totals, or items of one field below the same outer ones. */
interface LineChoice {
  readonly isGrand: boolean;
  readonly fields: readonly {
    /**
     * Several items occur just in the innermost field that is not the values; the other fields of
     * a choice carry one item each.
     */
    readonly field: number;
    readonly items: readonly number[];
    readonly isSubtotal: boolean;
  }[];
}
/**
 * Without fields and without the total mark, nothing is narrowed, which is how a whole axis is
 * expressed.
 */
const allLines: LineChoice = { isGrand: false, fields: [] };

/** Says with few words which lines are meant. */
function chooseLines(lines: readonly LineSubject[], chosen: readonly number[]): LineChoice[] {
  const isMeant = new Set(chosen);
  // Blank lines are passed over, so choosing every other line still counts as the whole axis. An
  // axis with no lines at all gives the same answer.
  if (lines.every(({ type }, at) => type === Blank || isMeant.has(at))) return [allLines];
  const groups = new Map<string, { line: LineSubject; items: number[] }>();
  for (const at of chosen) {
    const line = lines[at]!;
    if (line.type === Blank) continue;
    const path = [...line.items].filter(([field]) => field !== dataPlace);
    // Lines share a group when they agree in type, outer items, depth and data field, and differ
    // at most in their innermost item. If field 0 has item 2 and field 1 has items 0 and 3 on two
    // chosen lines, both get one key and become field 0 with [2] and field 1 with [0, 3].
    const key = `${line.type} ${path.slice(0, -1).join(' ')} ${path.length} ${line.items.get(dataPlace)}`;
    const group = groups.get(key) ?? { line, items: [] };
    groups.set(key, group);
    // A line that names no field besides the values, as a grand total may, has no innermost item
    // to collect.
    if (path.length > 0) group.items.push(path.at(-1)![1]);
  }
  return [...groups.values()].map(({ line, items }) => {
    // The place of the values was left out for grouping but is kept here, so the area still tells
    // which data field is meant. It keeps its single item, since last skips it.
    const path = [...line.items];
    const last = path.findLastIndex(([field]) => field !== dataPlace);
    return {
      isGrand: line.type === Grand,
      fields: path.map(([field, item], at) => ({
        field,
        items: at === last ? [...new Set(items)] : [item],
        isSubtotal: at === last && line.type !== Data && line.type !== Grand,
      })),
    };
  });
}

/**
 * Inside the report the values have the marker dataPlace as their field; in the node that becomes
 * valuesField.
 */
const reference = (field: number, items: readonly number[], isSubtotal = false): XmlNode =>
  makeNode(
    'reference',
    {
      field: field === dataPlace ? valuesField : field,
      count: items.length,
      selected: 0,
      defaultSubtotal: isSubtotal ? 1 : null,
    },
    items.map((v) => makeNode('x', { v })),
  );

function area(attributes: Readonly<Record<string, string | number | null>>, references: readonly XmlNode[]): XmlNode {
  const list = references.length > 0 ? [makeNode('references', { count: references.length }, references)] : [];
  return makeNode('pivotArea', { ...attributes, fieldPosition: 0 }, list);
}

function valueAreas(rows: readonly LineChoice[], cols: readonly LineChoice[]): XmlNode[] {
  // Each choice of rows is crossed with each choice of columns: two for the rows and three for the
  // columns make six areas.
  return rows.flatMap((row) =>
    cols.map((col) => {
      const fields = [...row.fields, ...col.fields];
      // Also true when there are no fields at all, so an area that names no item of an ordinary
      // field gets outline 0.
      const isWhole = fields.every(({ field }) => field === dataPlace);
      return area(
        {
          grandRow: row.isGrand ? 1 : null,
          grandCol: col.isGrand ? 1 : null,
          outline: isWhole ? 0 : null,
          collapsedLevelsAreSubtotals: 1,
        },
        fields.map(({ field, items, isSubtotal }) => reference(field, items, isSubtotal)),
      );
    }),
  );
}

/** Labels of the same field below the same outer items are one area. */
function labelAreas(labels: readonly CellSubject[]): XmlNode[] {
  const areas = new Map<string, { path: [number, number][]; isSubtotal: boolean; items: Set<number> }>();
  const totals = new Map<string, XmlNode>();
  for (const { row, col, field } of labels) {
    const line = row ?? col!;
    const start = { dataOnly: 0, labelOnly: 1 };
    if (line.type === Grand) {
      const isRow = row !== null;
      // The key is just the axis, so however many total labels are chosen, there is one area for
      // the rows and one for the columns.
      totals.set(
        String(isRow),
        area({ ...start, grandRow: isRow ? 1 : null, grandCol: isRow ? null : 1, outline: 0 }, []),
      );
      continue;
    }
    // A label names the line only down to its own field. With items 2 of field 0 and 3 of field 1,
    // the label of field 0 has level 0 and the path stops after item 2. A field that the line
    // lacks gives -1, hence an empty path, and the cell is skipped below.
    const level = [...line.items.keys()].indexOf(field ?? dataPlace);
    const path = [...line.items].slice(0, level + 1);
    const own = path.pop();
    if (!own) continue;
    const isSubtotal = line.type !== Data;
    // The item itself stays out of the key, so that labels differing only in it fall together;
    // subtotal labels stay apart from ordinary ones.
    const key = `${isSubtotal} ${own[0]} ${path.join(' ')}`;
    const known = areas.get(key) ?? { path: [...path, own], isSubtotal, items: new Set<number>() };
    areas.set(key, known);
    known.items.add(own[1]);
  }
  const named = [...areas.values()].map(({ path, isSubtotal, items }) =>
    area(
      { dataOnly: 0, labelOnly: 1, outline: 0 },
      path.map(([field, item], at) =>
        at === path.length - 1 ? reference(field, [...items], isSubtotal) : reference(field, [item]),
      ),
    ),
  );
  return [...totals.values(), ...named];
}

/** The areas that some cells make up, which are given from the first one of the report on. */
export function areasOf(
  table: CT_pivotTableDefinition,
  cells: readonly (readonly [down: number, across: number])[],
): XmlNode[] {
  const { location, rowItems, colItems, rowFields } = table;
  const { firstDataRow, firstDataCol } = location;
  const subjects = new CellSubjects(table, {
    ...location,
    rows: rowItems,
    cols: colItems,
    labelCols: labelColumns(table),
  });
  // Value cells by column, both counted from the first data cell, because rowItems and colItems
  // are indexed that way.
  const rowsOfCol = new Map<number, number[]>();
  const labels: CellSubject[] = [];
  const others = new Map<string, XmlNode>();
  for (const [down, across] of cells) {
    const cell = subjects.at(down, across);
    if (cell.part === 'value') {
      const rows = rowsOfCol.get(across - firstDataCol) ?? [];
      rowsOfCol.set(across - firstDataCol, rows);
      rows.push(down - firstDataRow);
    } else if (cell.part === 'label') labels.push(cell);
    else if (cell.part === 'header')
      others.set('', area({ type: 'origin', dataOnly: 0, labelOnly: 1, outline: 0 }, []));
    else {
      // Field cells are keyed by their field, so several cells of one field leave a single area;
      // the header cells share the empty key in the same way.
      const axis = rowFields.includes(cell.field!) ? 'axisRow' : 'axisCol';
      const field = cell.field === dataPlace ? valuesField : cell.field;
      others.set(String(field), area({ field, type: 'button', dataOnly: 0, labelOnly: 1, outline: 0, axis }, []));
    }
  }
  // Columns in which the same rows are meant go together.
  const colsOfRows = new Map<string, { rows: number[]; cols: number[] }>();
  for (const [col, rows] of rowsOfCol) {
    // Sorting makes the key independent of the order in which cells came. Columns 0 and 2 with
    // rows 3, 1 and 1, 3 both get "1,3" and are described together.
    const key = rows.sort((one, other) => one - other).join();
    const known = colsOfRows.get(key) ?? { rows, cols: [] };
    colsOfRows.set(key, known);
    known.cols.push(col);
  }
  const values = [...colsOfRows.values()].flatMap(({ rows, cols }) =>
    valueAreas(chooseLines(subjects.rows, rows), chooseLines(subjects.cols, cols)),
  );
  return [...values, ...labelAreas(labels), ...others.values()];
}
