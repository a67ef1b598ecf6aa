import { g_dKoef_pix_to_mm, g_dKoef_pt_to_mm } from '../../../common/base/units.ts';

// Values of style sheets.

const units: Readonly<Record<string, number | undefined>> = {
  px: g_dKoef_pix_to_mm,
  pt: g_dKoef_pt_to_mm,
  pc: 12 * g_dKoef_pt_to_mm,
  in: 25.4,
  cm: 10,
  mm: 1,
};

const length = /^\s*([+-]?(?:\d+\.?\d*|\.\d+))(px|pt|pc|in|cm|mm)\b/i;

/** A length in millimetres; undefined for what is none. */
export function valueToMm(value: string | null | undefined): number | undefined {
  const [, number, unit] = length.exec(value ?? '') ?? [];
  const factor = units[unit?.toLowerCase() ?? ''];
  return factor === undefined ? undefined : Number(number) * factor;
}

export interface CssColor {
  r: number;
  g: number;
  b: number;
}

/** A computed colour; null for one that cannot be seen. */
export function _ParseColor(value: string | null | undefined): CssColor | null {
  const text = value?.trim() ?? '';
  // What browsers answer for nearly every element that has no ground of its own.
  if (text === '' || text === 'rgba(0, 0, 0, 0)') return null;
  const hex = /^#([\da-f]{6})$/i.exec(text)?.[1];
  if (hex) {
    const number = Number.parseInt(hex, 16);
    return { r: number >> 16, g: (number >> 8) & 255, b: number & 255 };
  }
  const parts = /^rgba?\(([^)]*)\)$/i
    .exec(text)?.[1]
    ?.split(/[\s,/]+/)
    .filter(Boolean);
  if (!parts || parts.length < 3) return null;
  const [r, g, b, alpha = 1] = parts.map(Number) as [number, number, number, number?];
  return alpha > 0 && [r, g, b].every(Number.isFinite) ? { r, g, b } : null;
}

/** The properties of office programs that pasted HTML is read by. */
const known = new Set([
  'mso-list',
  'mso-tab-count',
  'mso-column-break-before',
  'mso-data-placement',
  'mso-element',
  'mso-special-character',
  'mso-comment-author',
  'mso-comment-reference',
  'mso-break-type',
  'mso-style-name',
  'mso-hide',
  'mso-outline-level',
  'mso-rotate',
  'mso-spacerun',
]);

export type CssProperties = Record<string, string>;

/** Takes those of a style attribute: browsers forget what they do not know. */
export function _parseCss(text: string | null | undefined, into: CssProperties): void {
  for (const piece of text?.split(';') ?? []) {
    const [name, value] = piece.split(':').map((part) => part.trim());
    if (name && value !== undefined && known.has(name.toLowerCase())) into[name.toLowerCase()] = value;
  }
}

export const ownCss = (node: Element): CssProperties => {
  const css: CssProperties = {};
  _parseCss(node.getAttribute('style'), css);
  return css;
};

const genericFonts: Readonly<Record<string, string | undefined>> = {
  serif: 'Times New Roman',
  'sans-serif': 'Arial',
  monospace: 'Courier New',
  cursive: 'Comic Sans MS',
  'system-ui': 'Arial',
  '-apple-system': 'Arial',
  blinkmacsystemfont: 'Arial',
  'ui-sans-serif': 'Arial',
  'ui-serif': 'Times New Roman',
  'ui-monospace': 'Courier New',
};

/** The first font of a list, a usual one for a kind of fonts. */
export function fontOf(families: string): string | null {
  const name =
    families
      .split(',')[0]
      ?.trim()
      .replace(/^["']|["']$/g, '') ?? '';
  return (genericFonts[name.toLowerCase()] ?? name) || null;
}

/** Whether an element, or one around it, says itself how it looks. */
export function isSaid(node: Element, name: string): boolean {
  for (let one = node.closest('[style]'); one; one = one.parentElement?.closest('[style]') ?? null)
    if ((one as HTMLElement).style?.getPropertyValue(name)) return true;
  return false;
}
