import { someToken, splitAtCommas, type Token } from './tokens.ts';

const words = (text: string): ReadonlySet<string> => new Set(text.trim().split(/\s+/));

export const globalKeywords = words('inherit initial unset revert revert-layer revert-rule');

export const overflowAliases = words('overflow-x overflow-y overflow-block overflow-inline');

/**
 * A widget stays in its box and leaves the conversation around it alone: it does not stick to the screen, has no areas
 * that catch the scrolling finger, and does not hide the pointer.
 */
export const refusedKeywords: ReadonlyMap<string, ReadonlySet<string>> = new Map([
  ['position', words('fixed sticky -webkit-sticky')],
  ['overflow', words('auto scroll overlay -webkit-paged-x -webkit-paged-y')],
  ['touch-action', words('none pan-x pan-left pan-right pan-up pan-down pinch-zoom')],
  ['cursor', words('none')],
]);

export const refusedTransforms = words(`
  matrix3d perspective rotate3d rotatex rotatey rotatez scale3d scalez translate3d translatez
`);

export const allowedFilters = words(`
  blur brightness contrast drop-shadow grayscale hue-rotate invert opacity saturate sepia
`);

const mathFunctions = words(`
  abs acos asin atan atan2 calc clamp cos exp hypot log max min mod pow progress rem round sibling-count sibling-index
  sign sin sqrt tan
`);

const references = words('attr env var');

/** Functions that load nothing. Those that may (`image-set`, `src`, `element`, `paint` and the like) are not here. */
const harmlessFunctions = new Set([
  ...mathFunctions,
  ...references,
  ...refusedTransforms,
  ...allowedFilters,
  ...words(`
    matrix rotate scale scalex scaley skew skewx skewy translate translatex translatey
    alpha color color-mix contrast-color dynamic-range-limit-mix hsl hsla hwb lab lch light-dark oklab oklch rgb rgba
    conic-gradient linear-gradient radial-gradient repeating-conic-gradient repeating-linear-gradient
    repeating-radial-gradient -webkit-linear-gradient -webkit-radial-gradient cross-fade -webkit-cross-fade
    circle ellipse inset path polygon ray rect shape superellipse xywh
    cubic-bezier linear steps scroll view
    calc-size fit-content minmax repeat
    annotation character-variant ornaments palette-mix styleset stylistic swash
    counter counters symbols type
  `),
]);

/**
 * The test that every value must pass: it loads nothing from outside, does not end its own declaration and does not
 * outrank the host's styles (`!important`).
 */
export function isHarmless(tokens: readonly Token[]): boolean {
  return !someToken(tokens, ({ kind, value }) => {
    if (kind === 'func') return !harmlessFunctions.has(value);
    if (kind === 'url') return !isSelfContained(value);
    return (kind === 'delim' && (value === ';' || value === '!')) || (kind === 'block' && value === '{');
  });
}

/**
 * An element of the same page, or a picture that the address itself holds. A picture with a fragment would be opened as
 * a document, which may load more.
 */
function isSelfContained(address: string): boolean {
  if (address.startsWith('#')) return true;
  return /^data:image\/(?:avif|bmp|gif|jpeg|jpg|png|svg\+xml|webp)[;,]/i.test(address) && !address.includes('#');
}

/** True when part of the value is known only where it is used. */
export function isDeferred(tokens: readonly Token[]): boolean {
  return someToken(tokens, (token) => token.kind === 'func' && references.has(token.value));
}

export function isNumber(token: Token): boolean {
  return token.kind === 'num' || (token.kind === 'func' && mathFunctions.has(token.value));
}

/** Each family is one string or a row of plain names. */
export function isFamilyList(tokens: readonly Token[]): boolean {
  return splitAtCommas(tokens).every(
    (family) =>
      (family.length === 1 && family[0]!.kind === 'string') ||
      (family.length > 0 && family.every((token) => token.kind === 'ident' && !isGlobal(token))),
  );
}

function isGlobal(token: Token): boolean {
  return globalKeywords.has(token.value.toLowerCase());
}

const fontKeywords = words(`
  normal italic oblique small-caps bold bolder lighter
  ultra-condensed extra-condensed condensed semi-condensed semi-expanded expanded extra-expanded ultra-expanded
  xx-small x-small small medium large x-large xx-large xxx-large smaller larger math
`);

/** In a `font` value, the first word that says nothing of style, weight, width or size begins the families. */
export function startsFamilies(token: Token): boolean {
  return token.kind === 'string' || (token.kind === 'ident' && !fontKeywords.has(token.value.toLowerCase()));
}
