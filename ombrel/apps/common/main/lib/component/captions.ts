// The captions of large buttons: two lines under the icon, shortened where they are too long.
import { Themes } from '../controller/Themes.ts';
import { html, type Markup, raw } from '../core/markup.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';

const lineLimit = 156;
/** With an arrow beside the caption there is less room. */
const lineLimitWithArrow = 146;
const arrowWidth = 10;

let context: CanvasRenderingContext2D | null = null;
// Asking the page for its font makes it work out all styles: once is enough for a whole toolbar.
NotificationCenter.on('uitheme:changed', () => (context = null));

/** The width of a text in the interface's font, in whole pixels. */
export function getWidthOfCaption(text: string): number {
  if (!context) {
    context = document.createElement('canvas').getContext('2d')!;
    const { size, name } = Themes.getThemeProps('font')!;
    context.font = `${size} ${name}`;
  }
  return Math.ceil(context.measureText(text).width);
}

/** A text that is narrower than a width, with its end cut off where it must be. */
export function getShortText(text: string, width: number, measure = getWidthOfCaption): string {
  if (measure(text) < width) return text;
  const characters = Array.from(text);
  let fits = 0;
  let over = characters.length;
  while (over - fits > 1) {
    const middle = (fits + over) >> 1;
    if (measure(`${characters.slice(0, middle).join('')}…`) < width) fits = middle;
    else over = middle;
  }
  return `${characters.slice(0, fits).join('').trimEnd()}…`;
}

/** Breaks a caption in two lines; "<br>" stands between them. */
export function breakCaption(caption: string, hasMenu: boolean, isSplit: boolean, measure = getWidthOfCaption): string {
  const hasArrow = hasMenu || isSplit;
  const short = (text: string, width: number): string => getShortText(text, width, measure);
  const words = caption.split(' ');
  const ampersand = words.indexOf('&');
  // No line begins with the ampersand.
  if (ampersand > 0) words.splice(ampersand - 1, 2, `${words[ampersand - 1]} &`);
  const [first = '', second = '', ...rest] = words;
  if (words.length < 2) return short(caption, lineLimit) + (hasArrow ? '<br>' : '');
  const limit = hasArrow ? lineLimitWithArrow : lineLimit;
  if (words.length === 2) return `${short(first, hasMenu ? limit + arrowWidth : limit)}<br>${short(second, limit)}`;
  const start = `${first} ${second}`;
  const end = rest.join(' ');
  const startWidth = measure(start);
  const isEndShort = 2 * (measure(end) + (hasMenu ? arrowWidth : 0)) < startWidth;
  return startWidth < limit && !isEndShort
    ? `${start}<br>${short(end, limit)}`
    : `${first}<br>${short(`${second} ${end}`, limit)}`;
}

/** A caption as markup: breaks count, everything else is text. */
export const captionMarkup = (caption: string): Markup =>
  html`${caption.split(/<br\s*\/?>/i).map((line, index) => (index > 0 ? html`${raw('<br>')}${line}` : line))}`;

/** The caption of a large button with a menu: the arrow ends its last line, and is that of a single word. */
export const templateBtnCaption = (caption: string): Markup =>
  html`${captionMarkup(caption)}<i class="caret ${caption.endsWith('<br>') && 'caret-line'}" aria-hidden="true"></i>`;
