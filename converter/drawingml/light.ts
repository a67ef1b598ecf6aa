import { type XmlElement, xml } from '../xml/XmlElement.ts';

/** How a picture is lighter or paler than it is, from the factor between its shades and what is added to them, as drawings say it. */
export function lightOf(factor: number, added: number): XmlElement | undefined {
  const bright = Math.round(added * 100_000);
  const contrast = Math.round((factor <= 1 ? factor - 1 : 1 - 1 / factor) * 100_000);
  return bright || contrast ? xml('a:lum', { bright, contrast }) : undefined;
}

/** The way back. */
export function factorsOf(light: XmlElement | undefined): { readonly factor: number; readonly added: number } {
  const share = (name: string): number => Number(light?.get(name) ?? 0) / 100_000;
  const contrast = share('contrast');
  return { factor: contrast <= 0 ? 1 + contrast : 1 / Math.max(1 - contrast, 1e-3), added: share('bright') };
}
