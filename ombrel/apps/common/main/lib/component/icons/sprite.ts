/*
 * Turns icon drawings into symbols of an inline svg and puts that svg into the page. injectIcons
 * merges the three icon sets once and passes them to addIcons, which drops the names that the page
 * draws itself. Each remaining entry goes through symbol, which asks shape for up to four paths:
 * fills first, outlines over them.
 */
import { element, html, type Markup } from '../../core/markup.ts';
import { commonIcons } from './common.ts';
import type { Drawing, Drawings } from './drawing.ts';
import { insertIcons } from './insert.ts';
import { textIcons } from './text.ts';

const accent = 'var(--icon-accent, currentColor)';

function shape(path: string | undefined, style: string): Markup | false {
  // An absent or empty path gives false in place of an element.
  return Boolean(path) && html`<path d="${path}" style="${style}"/>`;
}

function symbol([name, drawing]: [string, Drawing]): Markup {
  const {
    line,
    accent: accentLine,
    fill,
    accentFill,
    width = 1.2,
  } = typeof drawing === 'string' ? { line: drawing } : (drawing as Exclude<Drawing, string>);
  // The stroke keeps its width in pixels at whatever size the symbol is shown.
  const outline = `fill:none;stroke-width:${width}px;stroke-linecap:round;stroke-linejoin:round;vector-effect:non-scaling-stroke;`;
  return html`<symbol id="${name}" viewBox="0 0 20 20">${shape(fill, 'fill:currentColor')}${shape(
    accentFill,
    `fill:${accent}`,
  )}${shape(line, `${outline}stroke:currentColor`)}${shape(accentLine, `${outline}stroke:${accent}`)}</symbol>`;
}

/** The page's own icon; that of a theme only stands before it. */
const hasOwn = (name: string): boolean => document.querySelector(`symbol#${name}:not([data-sprite] *)`) !== null;

/** Puts icons into the page, where any part of it can show them. An icon that the page has already stays. */
export function addIcons(icons: Drawings): void {
  const missing = Object.entries(icons).filter(([name]) => !hasOwn(name));
  const sprite = element(html`<svg class="inlined-svg" aria-hidden="true">${missing.map(symbol)}</svg>`);
  const first = document.querySelector('.inlined-svg');
  // Of two elements with one id the first in the page is found, so symbols of an earlier sprite
  // win.
  if (first) first.after(sprite);
  else document.body.prepend(sprite);
}

let isReady = false;

export function injectIcons(): void {
  if (isReady) return;
  isReady = true;
  // A name in several sets gets the drawing of the last one spread.
  addIcons({ ...textIcons, ...insertIcons, ...commonIcons });
}
