import { c_oKweBorderStyles } from '../../common/base/codes/cellFormatting.ts';
import { tableStyleElements } from '../../common/base/codes/spreadsheetStyles.ts';
import { Border, BorderProp } from '../styles/Border.ts';
import { CellXfs } from '../styles/CellXfs.ts';
import { type Color, g_oColorManager } from '../styles/colors.ts';
import { Fill } from '../styles/Fill.ts';
import { Font } from '../styles/Font.ts';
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

const sides: Readonly<Record<string, 'l' | 'r' | 't' | 'b' | 'ih' | 'iv'>> = {
  left: 'l',
  right: 'r',
  top: 't',
  bottom: 'b',
  horizontal: 'ih',
  vertical: 'iv',
};
const lines: Readonly<Record<string, number>> = {
  thin: c_oKweBorderStyles.Thin,
  medium: c_oKweBorderStyles.Medium,
  thick: c_oKweBorderStyles.Thick,
  double: c_oKweBorderStyles.Double,
};

/** Tints as files have them are steps of 1/32767. */
const tintSteps = 32_767;

function colorOf(text: string, accent: number): Color {
  const [, name, tint] = /^(\w+?)([+-]\d+)?$/.exec(text)!;
  const theme = name === 'accent' ? accent : Number(name);
  return g_oColorManager.getThemeColor(
    theme,
    tint ? Math.trunc((Number(tint) / 100) * tintSteps) / tintSteps : null,
  );
}

function formatOf(design: string, accent: number): CellXfs {
  const dxf = new CellXfs();
  for (const part of design.split(', ')) {
    const [what, ...values] = part.split(' ') as [string, ...string[]];
    if (what === 'bold' || what === 'color') {
      dxf.font ??= new Font();
      if (what === 'bold') dxf.font.b = true;
      else dxf.font.c = colorOf(values[0]!, accent);
    } else if (what === 'fill') {
      dxf.fill = new Fill();
      dxf.fill.fromColor(colorOf(values[0]!, accent));
    } else if (sides[what]) {
      dxf.border ??= new Border();
      const side = new BorderProp();
      side.setStyle(lines[values[0]!]!);
      side.c = colorOf(values[1]!, accent);
      dxf.border[sides[what]] = side;
    }
  }
  return dxf;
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
    style[slot] = { size: null, dxf: formatOf(element.slice(end + 2), preset.accent) };
  }
  return style;
}
