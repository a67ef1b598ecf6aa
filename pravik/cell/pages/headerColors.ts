import { type Color, g_oColorManager, RgbColor, ThemeColor } from '../styles/colors.ts';
import { usualHeaderColor } from './headerRuns.ts';

/** A colour as the code of a header says it: six digits, or the place in the theme with a tint in percent. */
export function headerColorCode(color: Color | null): string {
  if (!color) return usualHeaderColor;
  if (!(color instanceof ThemeColor)) return color.rgb.toString(16).padStart(6, '0');
  const tint = Math.round((color.tint ?? 0) * 100);
  const percent = String(Math.abs(tint)).padStart(3, '0');
  return `${String(color.theme ?? 1).padStart(2, '0')}${tint < 0 ? '-' : '+'}${percent}`;
}

/** The way back; null where a header has its usual colour. */
export function headerColorOf(code: string): Color | null {
  if (!code) return null;
  if (/^[\dA-F]{6}$/i.test(code)) return new RgbColor(Number.parseInt(code, 16));
  return g_oColorManager.getThemeColor(Number(code.slice(0, 2)), Number(code.slice(2)) / 100 || null);
}
