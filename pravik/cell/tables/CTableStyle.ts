import { tableStyleElements } from '../../common/base/codes/binary/spreadsheetStyles.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import { formatOfText } from '../styles/formatText.ts';
import { g_StyleCache } from '../styles/StyleCache.ts';
import { presetTableStyles } from './presetTableStyles.ts';

export type TableStyleElementName = keyof typeof tableStyleElements;

/** What a style says of a part of tables. Stripes are `size` rows or columns wide. */
export interface TableStyleElement {
  size: number | null;
  dxf: CellXfs;
}

type ElementSlots = { [Name in TableStyleElementName]: TableStyleElement | null };

export interface CTableStyle extends ElementSlots {}

/** A style of tables, pivot tables or both, with a slot for each part that it can format. */
export class CTableStyle {
  name: string | null = null;
  pivot = true;
  table = true;
  displayName: string | null = null;

  constructor() {
    for (const name of Object.keys(tableStyleElements) as TableStyleElementName[]) (this as ElementSlots)[name] = null;
  }
}

/** Whether two styles say the same of all parts. */
export function isLikeStyle(one: CTableStyle, other: CTableStyle): boolean {
  const shared = (element: TableStyleElement): CellXfs => g_StyleCache.addXf(element.dxf.clone());
  return (Object.keys(tableStyleElements) as TableStyleElementName[]).every((slot) => {
    const [own, theirs] = [one[slot], other[slot]];
    if (!own || !theirs) return own === theirs;
    return (own.size ?? 1) === (theirs.size ?? 1) && (own.dxf === theirs.dxf || shared(own) === shared(theirs));
  });
}

/** Where the design of each offered style stands. */
let designs: Map<string, { design: string; accent: number }> | null = null;

function getDesigns(): Map<string, { design: string; accent: number }> {
  if (!designs) {
    designs = new Map();
    for (const [names, design] of presetTableStyles) {
      for (const entry of names.split(', ')) {
        const [name, accent] = entry.split(' ') as [string, string?];
        designs.set(name, { design, accent: Number(accent ?? 0) });
      }
    }
  }
  return designs;
}

export const presetStyleNames = (): string[] => [...getDesigns().keys()];

/** Makes one of the styles that every workbook offers. */
export function makePresetStyle(name: string): CTableStyle | null {
  const preset = getDesigns().get(name);
  if (!preset) return null;
  const style = new CTableStyle();
  style.name = name;
  style.displayName = name;
  style.table = name.startsWith('Table');
  style.pivot = !style.table;
  for (const element of preset.design.split('; ')) {
    const end = element.indexOf(': ');
    const slot = element.slice(0, end) as TableStyleElementName;
    style[slot] = { size: null, dxf: formatOfText(element.slice(end + 2), preset.accent) };
  }
  return style;
}
