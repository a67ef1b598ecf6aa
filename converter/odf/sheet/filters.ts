/*
 * Turns the filter of a cell range into an autoFilter element. Each condition becomes a list of
 * values, a rank or a comparison, where a star stands for other text. The results are gathered by
 * column in a map, those of the same kind are merged, and the columns are written in rising order.
 * A condition with an operator that cannot be told drops out, so the element can end up without
 * columns.
 */
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import { operators } from './conditions.ts';

const partOfText = /^(!|does-not-)?(begin|end|contain)s?(-with)?$/;
const ranks = /^(top|bottom) (values|percent)$/;

/** What one condition lets through; nothing for one that cannot be told. */
function conditionElement(node: OdfElement): XmlElement | undefined {
  const operator = node.get('table:operator') ?? '=';
  const value = node.get('table:value') ?? '';
  const items = node.all('table:filter-set-item').map((item) => item.get('table:value') ?? '');
  if (operator === '=' || items.length > 0) {
    const values = items.length > 0 ? items : [value];
    const shown = values.filter(Boolean).map((val) => xml('filter', { val }));
    // Empty values are not written as filters but turn on blank: "a" and "" leave one of two, so
    // blank is 1.
    return xml('filters', { blank: shown.length < values.length ? 1 : undefined }, shown);
  }
  const rank = ranks.exec(operator);
  if (rank)
    return xml('top10', {
      top: rank[1] === 'top' ? undefined : 0,
      percent: rank[2] === 'percent' ? 1 : undefined,
      val: Number(value) || 10,
    });
  if (operator === 'empty') return xml('filters', { blank: 1 });
  const custom = (name: string | undefined, val: string): XmlElement =>
    xml('customFilters', {}, xml('customFilter', { operator: name === 'equal' ? undefined : name, val }));
  if (operator === '!empty') return custom('notEqual', ' ');
  // "begins-with" and "ab" give equal "ab*", "does-not-contain" gives notEqual "*ab*": a star
  // stands wherever other text may be.
  const [isPart, without, place] = partOfText.exec(operator) ?? [];
  if (isPart)
    return custom(
      without ? 'notEqual' : 'equal',
      `${place === 'begin' ? '' : '*'}${value}${place === 'end' ? '' : '*'}`,
    );
  return operators[operator] ? custom(operators[operator], value) : undefined;
}

/** The filter of a range, with what it lets through. */
export function filterElement(range: OdfElement, ref: string): XmlElement {
  const columns = new Map<number, XmlElement>();
  const isAlternative = range.child('table:filter')?.child('table:filter-or') !== undefined;
  for (const node of range.child('table:filter')?.descendants('table:filter-condition') ?? []) {
    const condition = conditionElement(node);
    const colId = node.count('table:field-number', 0, 16_383);
    const known = columns.get(colId);
    if (!condition) continue;
    // Two conditions for one column stand in one list.
    if (known?.name === condition.name) {
      for (const child of condition.children) known.add(child);
      // Comparisons in one list count as alternatives unless this is set: above 3 and below 9
      // would otherwise let every number through.
      if (known.name === 'customFilters' && !isAlternative) known.set('and', 1);
    } else if (!known) columns.set(colId, condition);
  }
  const written = [...columns].sort(([first], [second]) => first - second);
  return xml(
    'autoFilter',
    { ref },
    written.map(([colId, condition]) => xml('filterColumn', { colId }, condition)),
  );
}
