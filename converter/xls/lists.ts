import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { TargetLinks } from '../binary/state.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { type Area, nameOf, nameOfArea } from './places.ts';
import type { Handlers } from './RecordStream.ts';
import { readFeatureHead } from './sheetBelongings.ts';

// Cells that are a table, with heads that are the names of its columns.

const Kind = { list: 0x872, laterList: 0x878, look: 0x877 } as const;
const listFeature = 5;
const listSize = 64;
const hasFilter = 2;
const lastColumn = 255;
const Look = { style: 1, name: 2 } as const;

export interface ListTable {
  readonly id: number;
  readonly area: Area;
  readonly hasHeads: boolean;
  readonly hasTotals: boolean;
  readonly hasFilter: boolean;
  name: string;
  style?: XmlElement;
}

const readList: Handlers<{ readonly lists: ListTable[] }>[number] = ({ lists }, body) => {
  const { kind, areas } = readFeatureHead(body);
  const [area] = areas;
  if (kind !== listFeature || !area) return;
  body.skip(4);
  const id = body.long();
  const [hasHeads, hasTotals] = [body.long() > 0, body.long() > 0];
  body.skip(4);
  // Other editions may say more or less of a list.
  if (body.long() !== listSize) return;
  body.skip(4);
  const flags = body.long();
  body.skip(32);
  lists.push({ id, area, hasHeads, hasTotals, hasFilter: (flags & hasFilter) > 0, name: body.text() });
};

export const listRecords: Handlers<{ readonly lists: ListTable[] }> = {
  [Kind.list]: readList,
  [Kind.laterList]: readList,
  [Kind.look]: ({ lists }, body) => {
    body.skip(12);
    const kind = body.short();
    const id = body.long();
    const list = lists.find((one) => one.id === id);
    if (!list) return;
    if (kind === Look.name) list.name = body.text() || list.name;
    if (kind !== Look.style) return;
    const flags = body.short();
    const name = body.text();
    if (name)
      list.style = xml('tableStyleInfo', {
        name,
        showFirstColumn: flags & 1 ? 1 : 0,
        showLastColumn: flags & 2 ? 1 : 0,
        showRowStripes: flags & 4 ? 1 : 0,
        showColumnStripes: flags & 8 ? 1 : 0,
      });
  },
};

/** The numbers of tables are those of the whole workbook. */
export class ListWriter {
  private lastId = 0;
  private readonly names = new Set<string>();

  /** @param heads what stands above the columns, by the names of the cells */
  toXml(lists: readonly ListTable[], links: TargetLinks, heads: ReadonlyMap<string, string>): XmlElement | undefined {
    const parts = lists.flatMap(({ area, hasHeads, hasTotals, hasFilter: filters, name, style }) => {
      const { first, last } = area;
      if (first.column > last.column || first.row > last.row || last.column > lastColumn) return [];
      const columns = Array.from({ length: last.column - first.column + 1 }, (_, index) =>
        hasHeads ? (heads.get(nameOf({ row: first.row, column: first.column + index })) ?? '') : `Column${index + 1}`,
      );
      const displayName = name.replace(/[^\p{L}\p{M}\p{N}_.\\]/gu, '_');
      // Programs refuse tables whose columns cannot be told apart.
      const isSound = new Set(columns.map((one) => one.toLowerCase())).size === columns.length && !columns.includes('');
      if (!isSound || !displayName || this.names.has(displayName.toLowerCase())) return [];
      this.names.add(displayName.toLowerCase());
      const id = ++this.lastId;
      const filtered = { first, last: { ...last, row: last.row - (hasTotals ? 1 : 0) } };
      const table = xml(
        'table',
        {
          ...{ id, name: displayName, displayName, ref: nameOfArea(area) },
          headerRowCount: hasHeads ? undefined : 0,
          totalsRowCount: hasTotals ? 1 : undefined,
          totalsRowShown: hasTotals ? undefined : 0,
        },
        hasHeads && filters ? xml('autoFilter', { ref: nameOfArea(filtered) }) : undefined,
        xml(
          'tableColumns',
          { count: columns.length },
          columns.map((name, index) => xml('tableColumn', { id: index + 1, name })),
        ),
        style,
      );
      return [xml('tablePart', { 'r:id': links.add(Types.tableDefinition, () => table) })];
    });
    return parts.length > 0 ? xml('tableParts', { count: parts.length }, parts) : undefined;
  }
}
