import { c_oSer_FilterColumn } from '../../common/base/codes/binary/spreadsheetFilters.ts';
import { EIconSetType, iconSetNames } from '../../common/base/codes/binary/spreadsheetRules.ts';
import { type KeptItems, keptOf } from '../../common/base/records/keptItems.ts';
import { readText } from '../belongings/itemBytes.ts';
import { conditionalFormatsOf } from '../rules/ConditionalFormats.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { FilterColumn } from './AutoFilter.ts';

/** Shows the cells to which a rule gives one icon; without a number, those that have none. */
interface IconFilter {
  readonly set: number | undefined;
  readonly index: number | null;
}

const known = new WeakMap<KeptItems, IconFilter | null>();

function readFilter(kept: KeptItems): IconFilter | null {
  for (const { item, bytes } of kept) {
    // Newer icons stand among the extensions.
    const text = item === c_oSer_FilterColumn.Source ? readText(bytes) : '';
    const filter = /<(?:\w+:)?iconFilter\b[^>]*/.exec(text)?.[0];
    if (!filter) continue;
    const attribute = (name: string): string | undefined => new RegExp(`\\s${name}="([^"]*)"`).exec(filter)?.[1];
    const index = attribute('iconId');
    const set = (iconSetNames as Readonly<Record<string, number | undefined>>)[attribute('iconSet') ?? ''];
    return { set, index: index === undefined || set === EIconSetType.NoIcons ? null : Number(index) };
  }
  return null;
}

/** Whether a cell has the icon that its column's filter shows; null where this has none of that kind. */
export function hasWantedIcon(ws: Worksheet, row: number, col: number, column: FilterColumn): boolean | null {
  const kept = keptOf(column);
  let filter = known.get(kept);
  if (filter === undefined) {
    filter = readFilter(kept);
    known.set(kept, filter);
  }
  if (!filter) return null;
  const icon = conditionalFormatsOf(ws).marksAt(row, col)?.icon ?? null;
  return filter.index === null ? icon === null : icon?.set === filter.set && icon?.index === filter.index;
}
