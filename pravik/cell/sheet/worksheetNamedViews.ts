import { methodsOf } from '../../common/base/methods.ts';
import { translateManager } from '../../common/base/translateManager.ts';
import { changeBelongings } from '../belongings/followers.ts';
import { AutoFilter, FilterColumn } from '../tables/AutoFilter.ts';
import { idOfTable } from '../tables/copyTable.ts';
import { applyFilter, filtersOf } from '../tables/filterRows.ts';
import { CT_NamedSheetView, CT_NsvFilter, guidOf } from '../tables/NamedSheetView.ts';
import type { Worksheet } from './Worksheet.ts';

/** Views of the sheet with filters of their own. Which of them is shown is nobody else's business: no file says it. */
export const worksheetNamedViews = methodsOf<Worksheet>()({
  getActiveNamedSheetViewId(): string | null {
    return this.activeNamedSheetView;
  },
  getNamedSheetViewById(id: string | null): CT_NamedSheetView | null {
    return this.aNamedSheetViews.find((view) => view.Id === id) ?? null;
  },
  getIndexNamedSheetViewByName(name: string): number {
    return this.aNamedSheetViews.findIndex((view) => view.name.toLowerCase() === name.toLowerCase());
  },
  getNamedSheetViewByName(name: string): CT_NamedSheetView | null {
    return this.aNamedSheetViews[this.getIndexNamedSheetViewByName(name)] ?? null;
  },
  getIdNamedSheetViewByName(name: string): string | null {
    return this.getNamedSheetViewByName(name)?.Id ?? null;
  },

  /** The filters of a view for those that are called so: of a view with an id, or with a name, or of the active one. */
  getNvsFilterByTableName(
    val: string | null,
    opt_name: string | null = null,
    viewId: string | null = null,
  ): CT_NsvFilter | null | undefined {
    const id = viewId ?? (opt_name ? this.getIdNamedSheetViewByName(opt_name) : this.getActiveNamedSheetViewId());
    return id === null ? undefined : (this.getNamedSheetViewById(id)?.getNsvFiltersByTableId(val) ?? null);
  },

  changeNamedSheetViews(views: readonly CT_NamedSheetView[], addToHistory = true): void {
    const change = (): void => {
      this.aNamedSheetViews = views;
    };
    if (addToHistory) changeBelongings(this, change);
    else change();
  },

  generateNamedSheetViewName(): string {
    let number = this.aNamedSheetViews.length + 1;
    const nameOf = (): string => `${translateManager.getValue('View')}${number}`;
    while (this.getNamedSheetViewByName(nameOf())) number++;
    return nameOf();
  },

  /** Views find filters by names. One that has none yet gets the same for everybody. */
  withFilterName(filter: AutoFilter): AutoFilter {
    if (filter.uid) return filter;
    const table = this.TableParts.find((one) => one.AutoFilter === filter);
    const uid = guidOf(`${this.getId()} ${table ? idOfTable(table) || table.DisplayName : ''}`);
    return Object.assign(filter.clone(), { uid });
  },

  /** Adds a view, which begins with the filters that the sheet has. One that is a copy has its own. */
  addNamedSheetView(sheetView: CT_NamedSheetView | null = null, isDuplicate = false): CT_NamedSheetView {
    const view = sheetView ?? Object.assign(new CT_NamedSheetView(), { name: this.generateNamedSheetViewName() });
    changeBelongings(this, () => {
      if (!isDuplicate) {
        for (const table of this.TableParts)
          if (table.AutoFilter)
            view.nsvFilters.push(CT_NsvFilter.of(this.withFilterName(table.AutoFilter), idOfTable(table) || null));
        if (this.AutoFilter) view.nsvFilters.push(CT_NsvFilter.of(this.withFilterName(this.AutoFilter), null));
      }
      this.insertNamedSheetView(view, false);
    });
    return view;
  },
  insertNamedSheetView(view: CT_NamedSheetView, addToHistory: boolean): void {
    this.changeNamedSheetViews([...this.aNamedSheetViews, view], addToHistory);
  },
  deleteNamedSheetViews(arr: readonly CT_NamedSheetView[], doNotAddHistory = false): void {
    const gone = new Set(arr.map(({ name }) => this.getNamedSheetViewByName(name)));
    const left = this.aNamedSheetViews.filter((view) => !gone.has(view));
    if (gone.has(this.getNamedSheetViewById(this.activeNamedSheetView))) this.setActiveNamedSheetView(null);
    if (left.length < this.aNamedSheetViews.length) this.changeNamedSheetViews(left, !doNotAddHistory);
  },

  /** Shows the rows that a view lets through; null for those that everybody sees. */
  setActiveNamedSheetView(id: string | null): void {
    this.activeNamedSheetView = this.getNamedSheetViewById(id) ? id : null;
    this.shownColumnFilters = null;
    this.showNamedSheetView();
  },
  /**
   * Hides and shows rows as the active view wants it, after whatever has changed the view or its cells. Where the view is the
   * same, rows that are seen stay so until somebody filters again: they may have been written in just now.
   */
  showNamedSheetView(): void {
    const view = this.getNamedSheetViewById(this.activeNamedSheetView);
    if (!view) this.activeNamedSheetView = null;
    this.followNamedSheetView();
    const filters = view?.columnFilters ?? null;
    const isSame =
      filters?.length === this.shownColumnFilters?.length &&
      filters?.every((one, place) => one === this.shownColumnFilters?.[place]);
    if (view) for (const placed of filtersOf(this)) applyFilter(this, placed, !isSame);
    this.shownColumnFilters = filters;
    this.hiddenManager.initPostOpen();
    this.workbook.dependencyFormulas.onRowsShown();
    this.workbook.sortDependency();
  },
  /** Says which rows the active view decides on. */
  followNamedSheetView(): void {
    const parts = this.activeNamedSheetView ? filtersOf(this).map(({ rows }) => [rows.r1, rows.r2] as const) : [];
    this.viewFilter = parts.length ? (row) => parts.some(([first, last]) => row >= first && row <= last) : null;
  },

  /** Sorted rows stay seen or hidden in the active view where they come to: another may have sorted others than it shows. */
  sortViewedRows(from: readonly number[], to: readonly number[]): void {
    if (!this.viewFilter) return;
    const areHidden = from.map((row) => this.getRowHidden(row));
    for (const [place, row] of to.entries()) {
      const isHidden = areHidden[place]!;
      if (isHidden === this.getRowHidden(row) || !this.isRowInViewFilter(row)) continue;
      this._getRow(row, (record) => record.setHidden(isHidden));
    }
  },

  /** What the active view shows of the cells with a filter; null without such a view. */
  getFilterOfView(own: AutoFilter): AutoFilter | null {
    const view = this.getNamedSheetViewById(this.activeNamedSheetView);
    if (!view) return null;
    const { uid } = this.withFilterName(own);
    const shown = view.getNsvFiltersByTableId(uid)?.autoFilter.FilterColumns ?? [];
    // Which columns have buttons is the same for everybody.
    const others = (own.FilterColumns ?? []).flatMap(({ ColId, ShowButton }) =>
      ShowButton === null || shown.some((column) => column.ColId === ColId)
        ? []
        : Object.assign(new FilterColumn(), { ColId, ShowButton }),
    );
    return Object.assign(new AutoFilter(), { Ref: own.Ref, uid, FilterColumns: [...shown, ...others] });
  },
  /** Lets the active view show something else of them. */
  setFilterOfView(changed: AutoFilter): void {
    const view = this.getNamedSheetViewById(this.activeNamedSheetView)!;
    const known = view.getNsvFiltersByTableId(changed.uid) ?? CT_NsvFilter.of(changed, null);
    const next = view.with(known.with(changed));
    this.shownColumnFilters = next.columnFilters;
    this.changeNamedSheetViews(this.aNamedSheetViews.map((one) => (one === view ? next : one)));
  },
});
