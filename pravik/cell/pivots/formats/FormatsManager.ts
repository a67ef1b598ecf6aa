/*
 * Decides which formats noted in a pivot table apply to a cell, judged by what the cell is about
 * and not by its address. PivotArea reads one area description and answers whether a cell belongs
 * to it. FormatsManager files the areas by item when it is built, then gathers the matching ones
 * for a cell and merges their formats in the order of the list. withFormatting finally lays the
 * result over the format that the cell has already.
 */
import type { XmlNode } from '../../../common/customxml/XmlTree.ts';
import type { Range } from '../../base/Range.ts';
import { g_oRangeCache } from '../../base/rangeCache.ts';
import type { CellXfs } from '../../styles/CellXfs.ts';
import { g_StyleCache } from '../../styles/StyleCache.ts';
import { type CT_pivotTableDefinition, dataPlace, subtotalKinds, valuesField } from '../CT_pivotTableDefinition.ts';
import { c_oKweItemType } from '../cache/itemTypes.ts';
import type { CellSubject, LineSubject } from '../cellSubjects.ts';
import { childOf, childrenOf } from '../records.ts';

const { Data, Grand, Blank } = c_oKweItemType;

interface Reference {
  readonly field: number;
  /** The places of items; none stands for all. */
  readonly items: ReadonlySet<number>;
  readonly isOfSubtotals: boolean;
}

/**
 * A missing attribute counts as the usual value, which differs between attributes; a present one
 * is on only as 1 or true.
 */
const isOn = (node: XmlNode, name: string, usual = false): boolean => {
  const text = node.getAttribute(name);
  return text === null ? usual : text === '1' || text === 'true';
};
const numberOf = (node: XmlNode, name: string): number | null => {
  const text = node.getAttribute(name);
  return text === null ? null : Number(text);
};
/**
 * Both ways of writing the values field become dataPlace, so later checks compare with one number.
 * A missing field stays null.
 */
const placeOf = (field: number | null): number | null => (field === valuesField || field === -2 ? dataPlace : field);

/** A part of a report, told by what stands there. */
export class PivotArea {
  readonly references: readonly Reference[];
  private readonly field: number | null;
  private readonly type: string;
  private readonly hasLabels: boolean;
  private readonly hasValues: boolean;
  private readonly isGrandRow: boolean;
  private readonly isGrandCol: boolean;
  /** It ends with the lines that it names. Else it has all below them, too. */
  private readonly isOutline: boolean;
  private readonly offset: Range | null;
  private readonly isOfValueNames: boolean;

  constructor(node: XmlNode) {
    this.field = placeOf(numberOf(node, 'field'));
    this.type = node.getAttribute('type') ?? 'normal';
    // As dataOnly is on unless written otherwise, an area reaches labels only where it is switched
    // off.
    this.hasLabels = !isOn(node, 'dataOnly', true);
    this.hasValues = !isOn(node, 'labelOnly');
    this.isGrandRow = isOn(node, 'grandRow');
    this.isGrandCol = isOn(node, 'grandCol');
    this.isOutline = isOn(node, 'outline', true);
    this.isOfValueNames = node.getAttribute('axis') === 'axisValues';
    const offset = node.getAttribute('offset');
    this.offset = offset === null ? null : g_oRangeCache.getKweRange(offset);
    this.references = childrenOf(childOf(node, 'references'), 'reference').map((one) => ({
      field: placeOf(numberOf(one, 'field')) ?? dataPlace,
      items: new Set(childrenOf(one, 'x').map((x) => numberOf(x, 'v') ?? 0)),
      isOfSubtotals: ['defaultSubtotal', ...Object.keys(subtotalKinds)].some((name) => isOn(one, name)),
    }));
  }

  /** Whether a line is one of those that the area names on its axis. */
  private hasLine(line: LineSubject | null, isGrand: boolean): boolean {
    // An area for grand totals takes nothing but a grand total line, and a cell without a line on
    // this axis never fits.
    if (line === null || isGrand) return line?.type === Grand;
    // Only references to fields of this line count. If there are none, the area doesn't limit this
    // axis, and even its grand total passes.
    const own = this.references.filter(({ field }) => field !== dataPlace && line.items.has(field));
    if (own.length === 0) return true;
    if (line.type === Grand || line.type === Blank) return false;
    // References to subtotals take only subtotal lines, and the others only lines with data.
    if (own.some(({ isOfSubtotals }) => isOfSubtotals) !== (line.type !== Data)) return false;
    // An outline has the sums of outer items in their own lines.
    const levels = [...line.items.keys()].filter((field) => field !== dataPlace);
    // Take a line with Region and Product and an area that names Region: last is 0 and the
    // innermost level is 1, so an outline area leaves the line out, while one without outline
    // takes it. A line with Region alone fits both.
    const last = Math.max(...own.map(({ field }) => levels.indexOf(field)));
    return !this.isOutline || last === levels.length - 1;
  }

  /**
   * The checks run from coarse to fine. An area of type all must answer before references and
   * offset are looked at, and buttons and headers are settled before the checks that need lines.
   */
  has(cell: CellSubject): boolean {
    const { part, field, row, col, data, offset } = cell;
    const { type } = this;
    if (part === 'value' ? !this.hasValues : !this.hasLabels) return false;
    if (type === 'all') return true;
    if (part === 'button' || type === 'button')
      return part === 'button' && type === 'button' && (this.field === null || this.field === field);
    if (part === 'header') return type === 'origin' || type === 'topRight' || type === 'topEnd' || this.isOfValueNames;
    if (type !== 'normal' && !(type === 'data' && part === 'value')) return false;
    if (this.offset && !this.offset.contains(offset[0], offset[1])) return false;
    for (const one of this.references) {
      // The place in the values field comes from the cell itself, other places from its row or
      // else its column. A cell that knows nothing of a named field is outside; a reference
      // without items accepts whatever place is found.
      const place = one.field === dataPlace ? data : (row?.items.get(one.field) ?? col?.items.get(one.field));
      if (place === undefined || (one.items.size > 0 && !one.items.has(place))) return false;
    }
    if (part === 'label') return this.hasLabel(cell);
    return this.hasLine(row, this.isGrandRow) && this.hasLine(col, this.isGrandCol);
  }

  /** Labels belong to the innermost field that the area names. */
  private hasLabel({ field, row, col }: CellSubject): boolean {
    const line = row ?? col;
    const isGrand = row ? this.isGrandRow : this.isGrandCol;
    if (!line) return false;
    // As soon as the area or the line is about a grand total, both must be, and on the same axis.
    if (this.isGrandRow || this.isGrandCol || line.type === Grand) return isGrand && line.type === Grand;
    if (this.references.length === 0) return !this.isOfValueNames || field === dataPlace;
    if (field === dataPlace) return this.references.some((one) => one.field === dataPlace);
    const levels = [...line.items.keys()];
    const named = this.references.filter((one) => one.field !== dataPlace);
    // Fields of the other axis give -1 and don't count. If an area names Region and Product, last
    // is 1 on a line with both, so the Product label fits and the Region label doesn't.
    const last = Math.max(-1, ...named.map((one) => levels.indexOf(one.field)));
    const isOfSubtotals = named.some((one) => one.isOfSubtotals);
    return levels[last] === field && isOfSubtotals === (line.type !== Data);
  }
}

interface Entry {
  /**
   * The position in the table's list of formats. It settles which format wins and identifies the
   * entry in the key of joined formats.
   */
  readonly rank: number;
  readonly area: PivotArea;
  readonly format: CellXfs;
}

/** The formats that parts of a report have, in whatever cells these stand. */
export class FormatsManager {
  /** Formats by an item that their area names, so that a cell asks few of them. */
  private readonly byItem = new Map<string, Entry[]>();
  private readonly others: Entry[] = [];
  private readonly joined = new Map<string, CellXfs>();

  constructor(table: CT_pivotTableDefinition, dxfs: readonly CellXfs[]) {
    for (const [rank, node] of childrenOf(childOf(table.root, 'formats'), 'format').entries()) {
      // A missing or unknown dxfId finds no format, and the entry is skipped. The ranks of those
      // behind it stay as they are.
      const format = dxfs[numberOf(node, 'dxfId') ?? -1];
      const area = childOf(node, 'pivotArea');
      if (format && area) this.add({ rank, format, area: new PivotArea(area) });
    }
  }

  private add(entry: Entry): void {
    // One reference with items is enough to file the entry, since has() checks the rest later.
    // References to the values field are passed over, because the lookup goes by the items of the
    // row and the column.
    const named = entry.area.references.find(({ field, items }) => field !== dataPlace && items.size > 0);
    if (!named) this.others.push(entry);
    for (const item of named?.items ?? []) {
      // For field 2 and item 5 the key is "2 5"; getFormatting must build it in the same way.
      const key = `${named!.field} ${item}`;
      const list = this.byItem.get(key);
      if (list) list.push(entry);
      else this.byItem.set(key, [entry]);
    }
  }

  get isEmpty(): boolean {
    return this.others.length === 0 && this.byItem.size === 0;
  }

  /** What the formats for a cell say together, of which the later ones decide; null where there are none. */
  getFormatting(cell: CellSubject): CellXfs | null {
    const found = this.others.filter(({ area }) => area.has(cell));
    if (this.byItem.size > 0)
      for (const line of [cell.row, cell.col])
        for (const [field, place] of line?.items ?? [])
          for (const entry of this.byItem.get(`${field} ${place}`) ?? []) if (entry.area.has(cell)) found.push(entry);
    if (found.length < 2) return found[0]?.format ?? null;
    // Entries without items were gathered first, whatever their rank, so the order of the list has
    // to be restored before merging.
    const sorted = found.sort((one, other) => one.rank - other.rank);
    // Ranks 2 and 7 give the key "2,7". Entries are added only during construction, so a joined
    // format stays valid for its key.
    const key = sorted.map(({ rank }) => rank).join();
    let format = this.joined.get(key);
    if (!format) {
      // The later format is the one that merges the earlier ones into itself, which lets it decide
      // where both say something.
      format = sorted.slice(1).reduce((all, one) => one.format.merge(all), sorted[0]!.format);
      this.joined.set(key, format);
    }
    return format;
  }
}

/** The format of a cell with what the formats of its part say. */
export function withFormatting(base: CellXfs | null, format: CellXfs | null): CellXfs | null {
  if (!format) return base;
  return g_StyleCache.addXf((base ? format.merge(base) : format).withSameParts());
}
