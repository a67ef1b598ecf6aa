import type { NameSource } from '../dependencies/readingsOf.ts';
import { ownerOfNames } from '../external/linkTexts.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { functionOf } from './functionTable.ts';
import { chainOf, type Node, parseFormula } from './parse.ts';

/** Functions that may give several values, or cells. */
const givesMany = new Set(
  [
    'FILTER SORT SORTBY UNIQUE SEQUENCE RANDARRAY TRANSPOSE MMULT MINVERSE MUNIT FREQUENCY MODE.MULT LINEST LOGEST TREND',
    'GROWTH TEXTSPLIT TOCOL TOROW WRAPCOLS WRAPROWS TAKE DROP CHOOSECOLS CHOOSEROWS EXPAND HSTACK VSTACK MAP BYROW BYCOL',
    'SCAN MAKEARRAY REDUCE INDEX OFFSET INDIRECT XLOOKUP ANCHORARRAY',
  ]
    .join(' ')
    .split(' '),
);
/** Functions that answer for each of several values or cells. */
const places = new Set(['ROW', 'COLUMN']);
const takesMany = new Set([...places, 'LET']);
/** Of these, one of the arguments becomes the result. */
const choices = new Set(['IF', 'IFS', 'IFERROR', 'IFNA', 'CHOOSE', 'SWITCH']);
/** Where a function takes one value and is given many, it answers for each. */
const takesOne: Readonly<Record<string, readonly number[]>> = {
  ...{ VLOOKUP: [0, 2], HLOOKUP: [0, 2], MATCH: [0], XMATCH: [0] },
};
const mostDepth = 8;

/**
 * Whether a typed formula has to work on all values of what it names: its result may fill several cells, or something within
 * works on many values at once. Other programs have to be told, they would take one value of many.
 */
export function isDynamicFormula(text: string, ws: Worksheet, nameOf: NameSource): boolean {
  let isSpreading = false;
  let isTurning = false;
  const spread = (args: readonly (Node | null)[], depth: number): boolean => {
    const isMany = args.map((arg) => isManyValued(arg, depth)).includes(true);
    isSpreading ||= isMany;
    return isMany;
  };
  const isManyValued = (node: Node | null, depth: number): boolean => {
    switch (node?.kind) {
      case 'range':
        return !node.range.isOneCell();
      case 'array':
        return node.rows.length > 1 || node.rows[0]!.length > 1;
      case 'table':
        return !/^\[?(?:@|#This Row)/i.test(node.parts);
      case 'name': {
        const named = depth < mostDepth ? nameOf(node.name, ownerOfNames(node.sheet, ws)) : undefined;
        const inner = named === undefined ? null : parseFormula(named);
        return inner ? isManyValued(inner, depth + 1) : ws.workbook.getTableByName(node.name) !== null;
      }
      case 'sign':
        return spread([node.value], depth);
      case 'pair':
        if (node.sign !== ':' && node.sign !== ' ') {
          const { start, links } = chainOf(node);
          return spread([start, ...links.map(({ second }) => second)], depth);
        }
        return true;
      case 'call': {
        const entry = functionOf(node.name);
        if (!entry) return false;
        if (choices.has(node.name)) {
          const [condition = null, ...rest] = node.args;
          const isMany = rest.map((arg) => isManyValued(arg, depth)).includes(true);
          return spread([condition], depth) || isMany;
        }
        if ('scalars' in entry || ('lazy' in entry && entry.isForEach)) return spread(node.args, depth);
        // Some functions work on all values by themselves.
        const before = isSpreading;
        const isMany = node.args.map((arg) => isManyValued(arg, depth));
        if ('isArray' in entry && entry.isArray) isSpreading = before;
        const takes = (place: number): boolean =>
          takesOne[node.name]?.includes(place) || ('takesOne' in entry && entry.takesOne?.(place) === true);
        const given = isMany.some((many, place) => many && takes(place));
        isSpreading ||= given;
        // Where cells are is told of each only where the formula works on many.
        isSpreading ||= places.has(node.name) && isMany.includes(true);
        // Other programs turn cells only where the formula works on many, whatever stands around.
        isTurning ||= node.name === 'TRANSPOSE' && isMany.includes(true);
        const isGivingMany = givesMany.has(node.name) || ('givesMany' in entry && entry.givesMany === true);
        return given || isGivingMany || (takesMany.has(node.name) && isMany.includes(true));
      }
      case 'apply':
        return true;
      default:
        return false;
    }
  };
  const node = parseFormula(text);
  return isManyValued(node, 0) || isSpreading || isTurning;
}
