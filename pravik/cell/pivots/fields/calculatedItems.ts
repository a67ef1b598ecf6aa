import { formulaEngine } from '../../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import type { CT_pivotTableDefinition } from '../CT_pivotTableDefinition.ts';
import type { CT_PivotCacheDefinition } from '../cache/CT_PivotCacheDefinition.ts';
import type { CacheValue } from '../cache/cacheValues.ts';
import { readNames } from './calculatedFields.ts';

// Some items stand in no record: a formula works them out from other items of their field, in each cell of a report.

/** An item with its field: "Region[North]", or "Region[2]" and "Region[-1]" by its place in the report. */
const ofField = /(?:'((?:[^']|'')*)'|([\p{L}_\\][\p{L}\p{M}\p{N}_.\\]*))\s*\[\s*(?:'((?:[^']|'')*)'|([^\]']+))\s*\]/gu;
const placeInReport = /^([+-]?)\d+$/;

/** Places of items among the values of a field. */
interface ItemsOfField {
  readonly field: number;
  readonly items: readonly number[];
}

export interface ItemFormula {
  readonly field: number;
  /** The place of the item among the values of the field. */
  readonly item: number;
  /** Items of other fields beside which alone it holds. */
  readonly beside: readonly ItemsOfField[];
  /** With names of ours for the items. */
  readonly text: string;
  /** The items that it reads, by their places. */
  readonly sources: readonly number[];
}

const labelOf = (value: CacheValue | undefined): string | null =>
  typeof value === 'string' || typeof value === 'number' ? String(value).toLowerCase() : null;
const nameOf = (item: number): string => `_item${item}`;

/** The items of a field in the order in which a report shows them, with one in any case, by their places among the values. */
const shownItems = (table: CT_pivotTableDefinition, field: number, one: number): number[] =>
  (table.fields[field]?.items ?? []).flatMap(({ t, x, h }) => (t === null && x !== null && (!h || x === one) ? x : []));

function read(
  cache: CT_PivotCacheDefinition,
  table: CT_pivotTableDefinition,
  { field, items: [item = -1] }: ItemsOfField,
  formula: string,
): Pick<ItemFormula, 'text' | 'sources'> | null {
  const { name, shared } = cache.fields[field]!;
  const byPlace = (text: string): number | undefined => {
    const [, sign] = placeInReport.exec(text) ?? [];
    const shown = shownItems(table, field, item);
    return sign === undefined ? undefined : shown[sign ? shown.indexOf(item) + Number(text) : Number(text) - 1];
  };
  const plain = formula.replace(ofField, (token, quotedField?: string, word?: string, quoted?: string, own = '') => {
    if ((quotedField?.replaceAll("''", "'") ?? word)?.toLowerCase() !== name.toLowerCase()) return token;
    const text = quoted?.replaceAll("''", "'") ?? own.trim();
    const place = quoted === undefined ? byPlace(text) : undefined;
    return `'${(place === undefined ? text : String(shared[place])).replaceAll("'", "''")}'`;
  });
  return readNames(plain, nameOf, (label) => shared.findIndex((value) => labelOf(value) === label.toLowerCase()));
}

/** The formulas of items in the order in which they are worked out; null where one of them can't be. */
export function itemFormulasOf(
  cache: CT_PivotCacheDefinition,
  table: CT_pivotTableDefinition,
): readonly ItemFormula[] | null {
  const formulas: ItemFormula[] = [];
  for (const { formula, pivotArea } of cache.calculatedItems) {
    const references = pivotArea?.references ?? [];
    const isOwn = ({ field, items }: ItemsOfField): boolean =>
      cache.fields[field]?.formulaItems.has(items[0]!) ?? false;
    const own = references.find(isOwn) ?? references[0];
    const known = own && cache.fields[own.field] && formulaEngine.functionOf ? read(cache, table, own, formula) : null;
    if (!known || own?.items.length !== 1) return null;
    const beside = references.filter((one) => one !== own);
    formulas.push({ field: own.field, item: own.items[0]!, beside, ...known });
  }
  return formulas;
}

/** Works an item out from the values of others: a number, or the name of an error. */
export function itemFunction(
  { text, sources }: ItemFormula,
  ws: Worksheet,
): (values: readonly number[]) => number | string {
  return formulaEngine.functionOf!(text, sources.map(nameOf), ws);
}
