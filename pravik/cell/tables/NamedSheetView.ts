import { newGuid } from '../../common/base/ids/newGuid.ts';
import type { Range } from '../base/Range.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import { AutoFilter, type ColumnFilter, FilterColumn } from './AutoFilter.ts';

// Views of a sheet that people name. Each has filters of its own, for whoever looks at it. A view is never changed but replaced.

/** The same for the same text. */
export function guidOf(text: string): string {
  const parts = [1, 2, 3, 4].map((seed) => {
    let hash = Math.imul(seed, 0x9e3779b1);
    for (const letter of text) hash = Math.imul(hash ^ letter.codePointAt(0)!, 0x01000193 + 2 * seed);
    return (hash >>> 0).toString(16).padStart(8, '0');
  });
  const [, ...groups] = /^(.{8})(.{4})(.{4})(.{4})(.{12})$/.exec(parts.join(''))!;
  return `{${groups.join('-').toUpperCase()}}`;
}

/** What a view shows of a column. */
export class CT_ColumnFilter {
  id: string | null = null;
  /** The look that a filter by color looks for. */
  dxf: CellXfs | null = null;
  filter = new FilterColumn();
}

/** The filters of a view for a table, or for the cells that the sheet filters itself. */
export class CT_NsvFilter {
  /** What the filter of the sheet or table is called. */
  filterId: string | null = null;
  ref: Range | null = null;
  tableId: number | null = null;
  columnsFilter: CT_ColumnFilter[] = [];

  /** The same as the filter that it stands for. */
  static of(filter: AutoFilter, tableId: number | null): CT_NsvFilter {
    filter.uid ??= newGuid();
    const own = Object.assign(new CT_NsvFilter(), { filterId: filter.uid, tableId });
    return own.with(filter);
  }

  get autoFilter(): AutoFilter {
    const FilterColumns = this.columnsFilter.map(({ filter }) => filter);
    return Object.assign(new AutoFilter(), { Ref: this.ref, FilterColumns });
  }

  with({ Ref, FilterColumns }: AutoFilter): CT_NsvFilter {
    const columnsFilter = (FilterColumns ?? []).flatMap((filter) => {
      const known = this.columnsFilter.find((column) => column.filter === filter);
      if (known || !filter.filter) return known ?? [];
      return Object.assign(new CT_ColumnFilter(), { id: newGuid(), filter });
    });
    return Object.assign(new CT_NsvFilter(), this, { ref: Ref?.clone() ?? null, columnsFilter });
  }
}

export class CT_NamedSheetView {
  name = '';
  Id = newGuid();
  nsvFilters: CT_NsvFilter[] = [];

  Get_Id(): string {
    return this.Id;
  }

  getNsvFiltersByTableId(filterId: string | null): CT_NsvFilter | null {
    return this.nsvFilters.find((one) => one.filterId === filterId) ?? null;
  }

  /** What decides which rows are seen. */
  get columnFilters(): readonly (ColumnFilter | null)[] {
    return this.nsvFilters.flatMap(({ columnsFilter }) => columnsFilter.map(({ filter }) => filter.filter));
  }

  /** The same view with other filters in the place of those for the same cells. */
  with(changed: CT_NsvFilter): CT_NamedSheetView {
    const isKnown = this.nsvFilters.some(({ filterId }) => filterId === changed.filterId);
    const replaced = this.nsvFilters.map((one) => (one.filterId === changed.filterId ? changed : one));
    const nsvFilters = isKnown ? replaced : [...replaced, changed];
    return Object.assign(new CT_NamedSheetView(), this, { nsvFilters });
  }

  /** The same view of cells that are elsewhere now. Filters whose cells are gone go with them. */
  movedBy(move: (range: Range) => boolean): CT_NamedSheetView {
    const nsvFilters = this.nsvFilters.flatMap((one) => {
      const moved = one.ref && one.autoFilter.movedBy(move);
      if (!moved) return [];
      // Columns that stay beside each other keep what a file says of them.
      const columnsFilter = one.columnsFilter.flatMap((column) => {
        const filter = moved.FilterColumns?.find((next) => next.filter === column.filter.filter);
        return filter ? Object.assign(new CT_ColumnFilter(), column, { filter }) : [];
      });
      return Object.assign(new CT_NsvFilter(), one, { ref: moved.Ref, columnsFilter });
    });
    return Object.assign(new CT_NamedSheetView(), this, { nsvFilters });
  }
}
