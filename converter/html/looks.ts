/*
 * Holds fixed data about elements, keyed by names in small letters as readHtml gives them.
 */
import type { Style } from '../pictures/svg/svgStyle.ts';

/**
 * Several entries below hold this very object, not a copy, so changing it in place would change
 * them all.
 */
const bold = { 'font-weight': 'bold' };
const italic = { 'font-style': 'italic' };
const even = { 'font-family': 'monospace' };
const underlined = { 'text-decoration': 'underline' };
const struck = { 'text-decoration': 'line-through' };
/** What elements look like by themselves. */
export const looks: Readonly<Record<string, Style | undefined>> = {
  ...{ b: bold, strong: bold, i: italic, em: italic, cite: italic, var: italic, address: italic },
  ...{ u: underlined, ins: underlined, s: struck, strike: struck, del: struck },
  ...{ code: even, kbd: even, samp: even, tt: even, pre: { ...even, 'text-space': 'pre' } },
  ...{
    h1: { ...bold, 'font-size': '2em' },
    h2: { ...bold, 'font-size': '1.5em' },
    h3: { ...bold, 'font-size': '1.17em' },
  },
  ...{ h4: bold, h5: { ...bold, 'font-size': '0.83em' }, h6: { ...bold, 'font-size': '0.67em' } },
  ...{ small: { 'font-size': '0.83em' }, big: { 'font-size': '1.2em' }, mark: { 'text-back': '#ffff00' } },
  ...{ sub: { 'text-place': 'subscript' }, sup: { 'text-place': 'superscript' }, center: { 'text-align': 'center' } },
  ...{ th: { ...bold, 'text-align': 'center' }, a: { color: '#0000ff', ...underlined } },
};
/**
 * readHtml leaves these in its tree, raw script and style text included, so this set is what tells
 * them apart.
 */
export const unseen = new Set(['head', 'style', 'script', 'title', 'template', 'noscript', 'svg', 'xml']);
/**
 * Differs from the blocks in readHtml that end an open p: body, center, dd, dt, figcaption, figure
 * and li are here too, and hr is not.
 */
export const blockNames = new Set(
  'address article aside blockquote body center dd div dl dt fieldset figcaption figure footer form h1 h2 h3 h4 h5 h6 header li main nav ol p pre section table ul'.split(
    ' ',
  ),
);
