/** What a row or a column of a pivot table shows. */
export const c_oKweItemType = {
  Data: 0,
  Default: 1,
  Sum: 2,
  CountA: 3,
  Avg: 4,
  Max: 5,
  Min: 6,
  Product: 7,
  Count: 8,
  StdDev: 9,
  StdDevP: 10,
  Var: 11,
  VarP: 12,
  Grand: 13,
  Blank: 14,
} as const;
export type c_oKweItemType = (typeof c_oKweItemType)[keyof typeof c_oKweItemType];

const textOf = (name: string): string => name[0]!.toLowerCase() + name.slice(1);
const names = new Map<number, string>(Object.entries(c_oKweItemType).map(([name, type]) => [type, textOf(name)]));
const types = new Map([...names].map(([type, name]) => [name, type]));

/** -1 for a text that is none of a type. */
export const FromXml_ST_ItemType = (text: string): number => types.get(text) ?? -1;
export const ToXml_ST_ItemType = (type: number): string => names.get(type) ?? '';
