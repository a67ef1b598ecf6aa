// Icons are named by classes: "btn-bold" shows the symbol of that id, which a sprite in the page defines.
import { element, html, type Markup } from '../core/markup.ts';
import { injectIcons } from './icons/sprite.ts';

/** The symbol that a text of icon classes names. */
export function symbolOf(iconCls: string): string | undefined {
  const names = iconCls.split(/\s+/);
  const plain = names.indexOf('svgicon');
  return plain >= 0 ? names[plain + 1] : names.find((name) => name.startsWith('btn-'));
}

/** A picture and, where the classes name a symbol, the drawing that stands in its place. */
export function iconMarkup(iconCls: string | undefined, cls = 'icon'): Markup | false {
  if (!iconCls) return false;
  injectIcons();
  const symbol = symbolOf(iconCls);
  const drawing =
    symbol && html`<svg class="${cls}" aria-hidden="true"><use class="zoom-int" href="#${symbol}"/></svg>`;
  return html`<i class="${cls} ${iconCls}" aria-hidden="true">&nbsp;</i>${drawing}`;
}

/** Shows another symbol; false when the root has no drawing that could. */
export function setSymbol(root: HTMLElement, symbol: string): boolean {
  const use = root.querySelector('use');
  use?.setAttribute('href', symbol && `#${symbol}`);
  return use !== null;
}

/** Above the scale of 2 pictures blur: an element that has only one gets the drawing of its symbol. */
export function addDrawing(root: HTMLElement, iconCls: string, cls = 'icon'): void {
  if (root.querySelector(`svg.${cls}`)) return;
  injectIcons();
  const rtl = iconCls.includes('icon-rtl') && 'icon-rtl';
  const markup = html`<svg class="${cls} uni-scale ${rtl}" aria-hidden="true"><use href="#${symbolOf(iconCls) ?? 'null'}"/></svg>`;
  const drawing = element(markup);
  const picture = root.querySelector(`.${cls}`);
  if (picture) picture.after(drawing);
  else root.prepend(drawing);
}
