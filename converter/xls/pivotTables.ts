/*
 * Reads the records of pivot tables and writes each table as one definition. A table record starts
 * a new PivotTable, and the handlers pass the records that follow to the newest one, where items
 * and further settings go to its last field. The order of records therefore carries meaning: row
 * lists come before column lists. Nothing is written until toXml, which joins the gathered fields,
 * lines, pages and values with the settings from the first record.
 */
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Cursor } from './Cursor.ts';
import { type Area, nameOfArea, readArea } from './places.ts';
import type { Handlers } from './RecordStream.ts';

const Kind = {
  table: 0xb0,
  field: 0xb1,
  item: 0xb2,
  fieldsOfAxis: 0xb4,
  lines: 0xb5,
  pages: 0xb6,
  value: 0xc5,
  furtherField: 0x100,
} as const;

const Axis = { row: 1, column: 2, page: 4, data: 8 } as const;
const axes: Readonly<Record<number, string>> = { 1: 'axisRow', 2: 'axisCol', 4: 'axisPage' };
/**
 * Stands in place of a length where there is no name, and in place of a data field where a field
 * is not sorted by one.
 */
const noName = 0xffff;
const allItems = 0x7ffd;
const noItem = 0x7fff;
/**
 * The place in this list is the number in the record; 0 is an ordinary item and needs no type.
 */
const itemKinds = [
  ...[
    undefined,
    'default',
    'sum',
    'countA',
    'avg',
    'max',
    'min',
    'product',
    'count',
    'stdDev',
    'stdDevP',
    'var',
    'varP',
  ],
  ...['grand', 'blank'],
];
/**
 * The order matches the bits of a field's subtotals from the second bit on; fieldToXml depends on
 * it.
 */
const subtotals = ['sum', 'countA', 'avg', 'max', 'min', 'product', 'count', 'stdDev', 'stdDevP', 'var', 'varP'];
const functions = [
  ...[undefined, 'count', 'average', 'max', 'min', 'product', 'countNums', 'stdDev', 'stdDevp', 'var', 'varp'],
];
const shownAs = [
  ...[undefined, 'difference', 'percent', 'percentDiff', 'runTotal', 'percentOfRow', 'percentOfCol', 'percentOfTotal'],
  'index',
];
/** The items before and after each. */
const besides: Readonly<Record<number, number>> = { 32763: 1_048_828, 32764: 1_048_829 };

/**
 * Undefined leaves the attribute out, so a field or item without its own name differs from one
 * whose name has length 0.
 */
const ownName = (body: Cursor): string | undefined => {
  const length = body.short();
  return length === noName ? undefined : body.letters(length).text;
};

interface Field {
  readonly axis: number;
  readonly name: string | undefined;
  readonly subtotals: number;
  readonly items: XmlElement[];
  more?: { readonly flags: number; readonly sortedBy: number; readonly format: number };
}

/** Gathers what a sheet says of one pivot table. */
export class PivotTable {
  readonly cache: number;
  readonly fields: Field[] = [];
  /**
   * One list for each record, rows before columns; toXml hands them out in that order.
   */
  readonly axisFields: number[][] = [];
  readonly pages: XmlElement[] = [];
  readonly values: XmlElement[] = [];
  /**
   * Undefined until addLines has filled it, which is how that method tells the first record from
   * the second.
   */
  private readonly lines: { rows?: XmlElement[]; columns?: XmlElement[] } = {};
  private readonly area: Area;
  private readonly heads: readonly [row: number, dataRow: number, dataColumn: number];
  private readonly dataAxis: number;
  private readonly dataPlace: number;
  /** How many fields stand beside the table, above it and on its pages. */
  private readonly counts: { readonly rows: number; readonly columns: number; readonly pages: number };
  private readonly lineCounts: { readonly rows: number; readonly columns: number };
  private readonly flags: number;
  private readonly name: string;
  private readonly dataName: string;

  constructor(body: Cursor) {
    this.area = readArea(body);
    this.heads = [body.short(), body.short(), body.short()];
    this.cache = body.short();
    body.skip(2);
    this.dataAxis = body.short();
    // Signed, because a negative place means that none is given; toXml then writes no
    // dataPosition.
    this.dataPlace = body.signedShort();
    body.skip(2);
    this.counts = { rows: body.short(), columns: body.short(), pages: body.short() };
    body.skip(2);
    this.lineCounts = { rows: body.short(), columns: body.short() };
    this.flags = body.short();
    body.skip(2);
    // Both lengths stand before both names, so they are read together first.
    const [nameLength, dataLength] = [body.short(), body.short()];
    this.name = body.letters(nameLength).text;
    this.dataName = body.letters(dataLength).text;
  }

  addField(body: Cursor): void {
    const axis = body.short();
    body.skip(2);
    // A set of bits: the lowest is the default subtotal, the others the functions in the list
    // above.
    const subtotals = body.short();
    body.skip(2);
    this.fields.push({ axis, subtotals, name: ownName(body), items: [] });
  }

  addItem(body: Cursor): void {
    const kind = body.short();
    const flags = body.short();
    // Signed so that a negative index shows as such; the index is written only for ordinary items
    // with one of 0 or more.
    const x = body.signedShort();
    this.fields.at(-1)?.items.push(
      xml('item', {
        n: ownName(body),
        t: itemKinds[kind],
        h: flags & 1 ? 1 : undefined,
        sd: flags & 2 ? 0 : undefined,
        m: flags & 0x10 ? 1 : undefined,
        x: kind === 0 && x >= 0 ? x : undefined,
      }),
    );
  }

  addFieldsOfAxis(body: Cursor): void {
    const list: number[] = [];
    // Negative entries are kept as they are, so the read has to be signed.
    while (body.left >= 2) list.push(body.signedShort());
    this.axisFields.push(list);
  }

  /** What each row shows, or each column: the items that differ from those of the one before. */
  addLines(body: Cursor): void {
    // The first record belongs to the rows if the table has row lines at all; otherwise, and for
    // any later record, to the columns.
    const isOfRows = this.lineCounts.rows > 0 && !this.lines.rows;
    const count = isOfRows ? this.counts.rows : this.counts.columns;
    const lines: XmlElement[] = [];
    // A line takes four shorts and one more for each field of its axis, so 12 bytes with two
    // fields. A shorter rest is ignored.
    while (body.left >= 8 + count * 2) {
      const [same, kind, last, flags] = [body.short(), body.short() & 0x7fff, body.short(), body.short()];
      // All places are read to keep the cursor in step, then cut to those from same up to last,
      // with at least one kept if there is one. With same 1 and last 3 the second and third stay;
      // with same 1 and last 1 only the second.
      const items = Array.from({ length: count }, () => body.short()).slice(same, Math.max(last, same + 1));
      // Item 0 is written without a value, as 0 is the default for it.
      const shown = items.filter((item) => item !== noItem).map((v) => xml('x', { v: v || undefined }));
      // The number of the data field lies in eight bits above the lowest: flags of 6 give 3.
      const i = (flags >> 1) & 255;
      lines.push(xml('i', { t: itemKinds[kind], r: same || undefined, i: i || undefined }, shown));
    }
    this.lines[isOfRows ? 'rows' : 'columns'] = lines;
  }

  addPages(body: Cursor): void {
    while (body.left >= 6) {
      const [fld, item] = [body.short(), body.short()];
      body.skip(2);
      // A page that shows all items gets no item attribute.
      this.pages.push(xml('pageField', { fld, item: item === allItems ? undefined : item, hier: -1 }));
    }
  }

  addValue(body: Cursor): void {
    // The record is read in this order, and the name comes after all six numbers although it is
    // written first.
    const [fld, kind, shown] = [body.short(), body.short(), body.short()];
    const [baseField, baseItem, format] = [body.short(), body.short(), body.short()];
    // Undefined for 0, the plain value; the base field and item then mean nothing and are written
    // as 0.
    const showDataAs = shownAs[shown];
    this.values.push(
      xml('dataField', {
        name: ownName(body),
        fld,
        subtotal: functions[kind],
        showDataAs,
        baseField: showDataAs ? baseField : 0,
        baseItem: showDataAs ? (besides[baseItem] ?? baseItem) : 0,
        numFmtId: format || undefined,
      }),
    );
  }

  private fieldToXml(field: Field): XmlElement {
    const { axis, name, items, subtotals: sums, more } = field;
    // A field without the further record counts as having no flags set, and so is unsorted.
    const flags = more?.flags ?? 0;
    // The data bit can stand beside an axis: 9 gives axisRow together with dataField. A field with
    // data alone has no axis, and its items are left out.
    const isOnAxis = axis & (Axis.row | Axis.column | Axis.page);
    const isSorted = (flags & 0x200) !== 0;
    // The first function has bit 2, the next 4, and so on: sums of 10 gives sumSubtotal and
    // avgSubtotal.
    const own = Object.fromEntries(
      subtotals.flatMap((kind, index) => (sums & (2 << index) ? [[`${kind}Subtotal`, 1]] : [])),
    );
    // Sorted, but with noName here, means by the field's own items, and needs no scope.
    const isSortedByData = isSorted && more !== undefined && more.sortedBy !== noName;
    return xml(
      'pivotField',
      {
        name,
        axis: axes[isOnAxis],
        dataField: axis & Axis.data ? 1 : undefined,
        numFmtId: more?.format || undefined,
        compact: 0,
        outline: flags & 0x20_0000 ? undefined : 0,
        subtotalTop: flags & 0x80_0000 ? undefined : 0,
        showAll: flags & 1 ? undefined : 0,
        insertBlankRow: flags & 0x40_0000 ? 1 : undefined,
        insertPageBreak: flags & 0x4000 ? 1 : undefined,
        sortType: isSorted ? (flags & 0x400 ? 'ascending' : 'descending') : undefined,
        defaultSubtotal: sums & 1 ? undefined : 0,
        ...own,
      },
      isOnAxis && items.length > 0 ? xml('items', { count: items.length }, items) : undefined,
      isSortedByData ? xml('autoSortScope', {}, sortedBy(more.sortedBy)) : undefined,
    );
  }

  toXml(cacheId: number): XmlElement {
    const { area, heads, counts, flags, lines } = this;
    const list = (name: string, elements: readonly XmlElement[] = []): XmlElement | undefined =>
      elements.length > 0 ? xml(name, { count: elements.length }, elements) : undefined;
    // Takes the next list only if the axis has fields, so that a table without row fields gives
    // its first list to the columns.
    const fieldsOf = (count: number): XmlElement[] =>
      count > 0 ? (axisFields.shift() ?? []).map((x) => xml('field', { x })) : [];
    // A copy, because fieldsOf shifts lists off it; the table itself stays unchanged and can be
    // written again.
    const axisFields = [...this.axisFields];
    // Rows must be taken before columns, in the order of the records.
    const [rowFields, colFields] = [fieldsOf(counts.rows), fieldsOf(counts.columns)];
    const look = { compact: 0, compactData: 0, gridDropZones: 1, useAutoFormatting: flags & 8 ? 1 : undefined };
    // The heads are rows and columns of the sheet but are written relative to the area: an area
    // from row 3 with its head in row 4 gives 1, and anything before the area becomes 0.
    return xml(
      'pivotTableDefinition',
      {
        ...{ name: this.name || 'PivotTable', cacheId },
        dataOnRows: this.dataAxis === Axis.row ? 1 : undefined,
        dataPosition: this.dataPlace >= 0 && this.values.length > 1 ? this.dataPlace : undefined,
        dataCaption: this.dataName || 'Data',
        ...{ updatedVersion: 3, minRefreshableVersion: 3, createdVersion: 3, outline: 0, ...look },
        rowGrandTotals: flags & 1 ? undefined : 0,
        colGrandTotals: flags & 2 ? undefined : 0,
      },
      xml('location', {
        ref: nameOfArea(area),
        firstHeaderRow: Math.max(heads[0] - area.first.row, 0),
        firstDataRow: Math.max(heads[1] - area.first.row, 0),
        firstDataCol: Math.max(heads[2] - area.first.column, 0),
        rowPageCount: counts.pages || undefined,
        colPageCount: counts.pages > 0 ? 1 : undefined,
      }),
      list(
        'pivotFields',
        this.fields.map((field) => this.fieldToXml(field)),
      ),
      list('rowFields', rowFields),
      list('rowItems', lines.rows),
      list('colFields', colFields),
      list('colItems', lines.columns),
      list('pageFields', this.pages),
      list('dataFields', this.values),
      xml('pivotTableStyleInfo', { showRowHeaders: 1, showColHeaders: 1, showRowStripes: 0, showColStripes: 0 }),
    );
  }
}

/** By the sums of one of the data fields. */
const sortedBy = (value: number): XmlElement =>
  xml(
    'pivotArea',
    { dataOnly: 0, outline: 0, fieldPosition: 0 },
    xml(
      'references',
      { count: 1 },
      xml('reference', { field: 4_294_967_294, count: 1, selected: 0 }, xml('x', { v: value })),
    ),
  );

/**
 * Wraps a method so that it gets the newest table; records that come before any table are skipped.
 */
const ofLast =
  (take: (table: PivotTable, body: Cursor) => void) =>
  ({ pivots }: { readonly pivots: PivotTable[] }, body: Cursor): void => {
    const table = pivots.at(-1);
    if (table) take(table, body);
  };

export const pivotRecords: Handlers<{ readonly pivots: PivotTable[] }> = {
  [Kind.table]: ({ pivots }, body) => {
    // Tables of the old form are not taken, and while there is no table, ofLast skips the records
    // that belong to them.
    if (!body.form.isOld) pivots.push(new PivotTable(body));
  },
  [Kind.field]: ofLast((table, body) => table.addField(body)),
  [Kind.item]: ofLast((table, body) => table.addItem(body)),
  [Kind.furtherField]: ofLast((table, body) => {
    const field = table.fields.at(-1);
    // The flags and the sort field precede the format, which is read last and only if there is a
    // field to keep it.
    const flags = body.long();
    const sortedBy = body.short();
    body.skip(2);
    if (field) field.more = { flags, sortedBy, format: body.short() };
  }),
  [Kind.fieldsOfAxis]: ofLast((table, body) => table.addFieldsOfAxis(body)),
  [Kind.lines]: ofLast((table, body) => table.addLines(body)),
  [Kind.pages]: ofLast((table, body) => table.addPages(body)),
  [Kind.value]: ofLast((table, body) => table.addValue(body)),
};
