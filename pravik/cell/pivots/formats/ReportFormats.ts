import { align_Left } from '../../../common/base/codes/textFormatting.ts';
import type { Range } from '../../base/Range.ts';
import { asDuration } from '../../calculation/formatKinds.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import { Align } from '../../styles/Align.ts';
import { CellXfs } from '../../styles/CellXfs.ts';
import { Num } from '../../styles/Num.ts';
import { g_StyleCache } from '../../styles/StyleCache.ts';
import { type AxisItem, type CT_pivotTableDefinition, type DataField, dataPlace } from '../CT_pivotTableDefinition.ts';
import type { CT_PivotCacheDefinition } from '../cache/CT_PivotCacheDefinition.ts';
import { CacheDate, type CacheValue } from '../cache/cacheValues.ts';
import { CellSubjects } from '../cellSubjects.ts';
import { labelColumns, type PivotLayout } from '../layout/layoutPivot.ts';
import { hours, type ReportCell, tellsDate, timeFormatOf } from '../layout/reportCells.ts';
import { type FormatsManager, withFormatting } from './FormatsManager.ts';

// Formats belong to what stands in the cells of a report, not to their places: a refreshed one may have more rows, or others.

/** What the rows or the columns of a report are about: each its very items, and a kind, which it shares with others. */
class Lines {
  private readonly kinds = new Map<number, string>();
  private paths: readonly string[] | null = null;

  constructor(
    private readonly items: readonly AxisItem[],
    private readonly axis: readonly number[],
    private readonly table: CT_pivotTableDefinition,
  ) {}

  /** How a line is called that sums up in a way, and shows one of the values. */
  private named(t: number, i: number, rest: string | number): string {
    return `${t}|${this.table.dataFields[i]?.name ?? i}|${rest}`;
  }

  kindAt(at: number): string | undefined {
    const item = this.items[at];
    if (!item) return undefined;
    const { t, r, i, x } = item;
    const depth = r + x.length;
    const key = (i * 256 + depth) * 16 + t;
    let kind = this.kinds.get(key);
    if (kind === undefined) {
      kind = this.named(t, i, depth);
      this.kinds.set(key, kind);
    }
    return kind;
  }

  /** Few reports have formats of single items, for which somebody asks for these. */
  pathAt(at: number): string | undefined {
    this.paths ??= this.readPaths();
    return this.paths[at];
  }
  private readPaths(): string[] {
    const { axis, table } = this;
    let path: string[] = [];
    return this.items.map(({ t, r, i, x }) => {
      const own = x.map((place, at) => {
        const field = axis[r + at] ?? dataPlace;
        if (field === dataPlace) return `d${table.dataFields[place]?.name ?? place}`;
        return `${table.fields[field]?.items[place]?.x ?? place}`;
      });
      path = r > 0 ? [...path.slice(0, r), ...own] : own;
      return this.named(t, i, path.join());
    });
  }
}

/** The cells of a report, by their columns and rows, as far as they are beside or above the values. */
class Places {
  private readonly kinds = new Map<string, Map<string, string>>();

  constructor(
    private readonly rows: Lines,
    private readonly cols: Lines,
    /** The first row with labels of columns: above, cells have nothing to do with what stands below them. */
    private readonly headers: number,
  ) {}

  exactAt(row: number, col: number): string {
    const across = row < this.headers ? undefined : this.cols.pathAt(col);
    return `${this.rows.pathAt(row) ?? `h${row}`}/${across ?? `l${col}`}`;
  }

  kindAt(row: number, col: number): string {
    const down = this.rows.kindAt(row) ?? `h${row}`;
    const across = (row < this.headers ? undefined : this.cols.kindAt(col)) ?? `l${col}`;
    // The same text for all cells of a kind is found faster than new ones.
    let known = this.kinds.get(down);
    if (!known) {
      known = new Map();
      this.kinds.set(down, known);
    }
    let kind = known.get(across);
    if (kind === undefined) {
      kind = `${down}/${across}`;
      known.set(across, kind);
    }
    return kind;
  }
}

/** How the cells of a report looked until now. */
export class ReportFormats {
  private readonly byItem = new Map<string, CellXfs | null>();
  private readonly byKind = new Map<string, CellXfs | null>();
  /** Kinds of which all cells so far have a format of their own, which others don't take over. */
  private readonly special = new Set<string>();

  /** `formats` tells what was noted of the look of items. */
  constructor(ws: Worksheet, table: CT_pivotTableDefinition, range: Range, formats: FormatsManager) {
    const { firstHeaderRow, firstDataRow, firstDataCol } = table.location;
    const lines = { ...table.location, rows: table.rowItems, cols: table.colItems, labelCols: labelColumns(table) };
    const subjects = formats.isEmpty ? null : new CellSubjects(table, lines);
    const places = new Places(
      new Lines(table.rowItems, table.rowFields, table),
      new Lines(table.colItems, table.colFields, table),
      firstHeaderRow - firstDataRow,
    );
    for (let row = range.r1; row <= range.r2; row++)
      for (let col = range.c1; col <= range.c2; col++) {
        let xfs: CellXfs | null | undefined;
        ws._getCellNoEmpty(row, col, (cell) => {
          xfs = cell?.xfs;
        });
        if (xfs === undefined) continue;
        const place = [row - range.r1 - firstDataRow, col - range.c1 - firstDataCol] as const;
        const kind = places.kindAt(...place);
        const usual = this.byKind.get(kind);
        if (subjects) {
          this.byItem.set(places.exactAt(...place), xfs);
          const isSpecial = formats.getFormatting(subjects.at(row - range.r1, col - range.c1)) !== null;
          if (usual !== undefined && (isSpecial || !this.special.delete(kind))) continue;
          if (isSpecial) this.special.add(kind);
          this.byKind.set(kind, xfs);
        } else if (usual === undefined) this.byKind.set(kind, xfs);
        else if (usual !== xfs) this.byItem.set(places.exactAt(...place), xfs);
      }
  }

  /** The look of a cell, and whether that is its own, not that of its like. */
  find(
    places: Places,
    row: number,
    col: number,
  ): { readonly xfs: CellXfs | null | undefined; readonly isOwn: boolean } {
    const own = this.byItem.size > 0 ? this.byItem.get(places.exactAt(row, col)) : undefined;
    return own === undefined
      ? { xfs: this.byKind.get(places.kindAt(row, col)), isOwn: false }
      : { xfs: own, isOwn: true };
  }
}

/** The format that each cell of a report gets. */
export class NewFormats {
  private readonly places: Places;
  private readonly made = new Map<string, CellXfs>();
  private readonly subjects: CellSubjects | null;

  constructor(
    private readonly known: ReportFormats | null,
    private readonly table: CT_pivotTableDefinition,
    private readonly cache: CT_PivotCacheDefinition,
    private readonly layout: PivotLayout,
    private readonly numOf: (id: number) => Num,
    /** The table as it was. */
    private readonly before: CT_pivotTableDefinition | null,
    private readonly formats: FormatsManager,
  ) {
    this.subjects = formats.isEmpty ? null : new CellSubjects(table, layout);
    this.places = new Places(
      new Lines(layout.rows, table.rowFields, table),
      new Lines(layout.cols, table.colFields, table),
      layout.firstHeaderRow - layout.firstDataRow,
    );
  }

  at(row: number, col: number, cell: ReportCell | null): CellXfs | null {
    const { xfs, isOwn } = this.ofCell(row, col, cell);
    // What comes to the report, or comes back, looks as was noted for it.
    return isOwn || !this.subjects ? xfs : withFormatting(xfs, this.formats.getFormatting(this.subjects.at(row, col)));
  }

  private ofCell(row: number, col: number, cell: ReportCell | null): { xfs: CellXfs | null; isOwn: boolean } {
    const { firstDataRow, firstDataCol } = this.layout;
    const place = [row - firstDataRow, col - firstDataCol] as const;
    const data = cell?.part === 'value' ? this.dataAt(...place) : undefined;
    const { xfs: known = undefined, isOwn = false } =
      (data && this.isShownOtherwise(data) ? null : this.known?.find(this.places, ...place)) ?? {};
    if (known === undefined) return { xfs: this.make(...place, cell), isOwn: false };
    if (data && this.hasOtherFormat(data)) {
      const next = known?.withSameParts() ?? new CellXfs();
      next.num = data.numFmtId === null ? null : this.numOf(data.numFmtId);
      return { xfs: g_StyleCache.addXf(next), isOwn };
    }
    // Where texts stood there may be dates now.
    const id = cell ? this.timeFormat(cell, data) : null;
    if (!cell || id === null) return { xfs: known, isOwn };
    return { xfs: withTime(known, cell.value, () => this.numOf(id)), isOwn };
  }

  private dataAt(row: number, col: number): DataField | undefined {
    const { table, layout } = this;
    const item = table.rowFields.includes(dataPlace) ? layout.rows[row] : layout.cols[col];
    return table.dataFields[item?.i ?? 0];
  }
  /** A share looks otherwise than the sum that stood there, and hours otherwise than how many there are of them. */
  private isShownOtherwise(data: DataField): boolean {
    const fields = this.before?.dataFields;
    const old = fields?.find(({ name }) => name === data.name) ?? fields?.find(({ fld }) => fld === data.fld);
    return (
      old !== undefined && (old.showDataAs !== data.showDataAs || this.lengthFormat(old) !== this.lengthFormat(data))
    );
  }

  /** The format of times that are summed up, be they hours or those of a race; null for other values. */
  private lengthFormat({ fld, subtotal, showDataAs }: DataField): string | null {
    const field = this.cache.fields[fld];
    if (!['sum', 'average', 'min', 'max'].includes(subtotal) || showDataAs !== 'normal') return null;
    const ofRace = timeFormatOf(field, 0, this.numOf);
    if (ofRace !== null) return asDuration(this.numOf(ofRace).getFormat());
    return field?.isOfTimes ? hours : null;
  }

  private hasOtherFormat({ name, numFmtId }: DataField): boolean {
    const old = this.before?.dataFields.find((field) => field.name === name);
    return old !== undefined && old.numFmtId !== numFmtId;
  }

  /** The number of the format for a date, or for the label of a time. */
  private timeFormat({ part, value, field }: ReportCell, data: DataField | undefined): number | null {
    if (part === 'value' && !(value instanceof CacheDate)) return null;
    return timeFormatOf(this.cache.fields[field ?? data?.fld ?? -1], value, this.numOf);
  }

  private make(row: number, col: number, cell: ReportCell | null): CellXfs | null {
    if (!cell) return null;
    const { layout } = this;
    const item = layout.rows[row];
    const isButton = cell.part === 'corner' && row === -1;
    const data = this.dataAt(row, col);
    let id = cell.part === 'value' ? (data?.numFmtId ?? null) : null;
    if (cell.part === 'value' && id === null && data?.showDataAs.startsWith('percent')) id = percentFormat;
    id ??= this.timeFormat(cell, data);
    const length = cell.part === 'value' && id === null && data ? this.lengthFormat(data) : null;
    const isLabel = cell.part === 'label' && item !== undefined;
    const level = isLabel && item.r + item.x.length > 0 ? item.level : 0;
    const first = Math.max(0, layout.labelCols.indexOf(layout.labelCols[level] ?? 0));
    const indent = isLabel ? Math.max(0, level - first) : 0;
    const isPlain = id === null && length === null && !isLabel && !isButton && !(cell.part === 'header' && row < -1);
    if (isPlain) return null;
    const key = `${id}|${length}|${indent}|${isLabel}|${isButton}`;
    let xfs = this.made.get(key);
    if (!xfs) {
      xfs = new CellXfs();
      if (id !== null) xfs.num = this.numOf(id);
      else if (length !== null) xfs.num = new Num({ f: length });
      if (isLabel) {
        xfs.align = new Align();
        xfs.align.hor = align_Left;
        if (indent > 0) xfs.align.indent = indent;
      }
      if (isButton || (cell.part === 'header' && row < -1)) xfs.PivotButton = true;
      xfs = g_StyleCache.addXf(xfs);
      this.made.set(key, xfs);
    }
    return xfs;
  }
}

/** The look of a cell where a date or a time has come. */
export function withTime(xfs: CellXfs | null, value: CacheValue, format: () => Num): CellXfs {
  if (xfs && tellsDate(xfs.num, value)) return xfs;
  const dated = xfs?.withSameParts() ?? new CellXfs();
  dated.num = format();
  return g_StyleCache.addXf(dated);
}

const percentFormat = 10;
