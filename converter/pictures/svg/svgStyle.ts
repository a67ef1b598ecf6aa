/*
 * Works out which style applies to each SVG element and turns CSS texts into numbers. A style
 * sheet becomes a list of rules sorted once by weight; for an element, the properties of its
 * surroundings, its attributes, the fitting rules and its own style text are laid over each other
 * in that order. The result is a flat map of strings, which serves as the outer style for the
 * children, so elements must be visited from the root down. Colours, lengths and number lists stay
 * text until a caller passes them to the readers at the end, which take missing or odd input
 * without throwing.
 */
import { mapPrstColor } from '#pravik/common/format/colors/presetColors.ts';
import { allNodes, type SvgNode, textOf } from './SvgNode.ts';

/** Properties by name, as CSS writes them. */
export type Style = Readonly<Record<string, string>>;

/** What an element takes over from the one around it. */
const inherited = /^(fill|stroke|font|text|color$|clip-rule|visibility|letter-spacing|xml:space)/;

/**
 * Keys are in lower case because readColor lowers its text before it looks here.
 */
const namedColors = new Map(Object.entries(mapPrstColor).map(([name, color]) => [name.toLowerCase(), color]));

/**
 * What is left of one selector. An empty name or id and an empty class list mean that this part is
 * not asked for.
 */
interface Rule {
  name: string;
  id: string;
  classes: readonly string[];
  weight: number;
  declarations: Style;
}

export function readDeclarations(text: string): Style {
  const style: Record<string, string> = {};
  for (const declaration of text.split(';')) {
    const colon = declaration.indexOf(':');
    if (colon < 0) continue;
    // The priority mark is cut off so that the value reads like any other.
    const value = declaration.slice(colon + 1).replace(/\s*!important\s*$/, '');
    style[declaration.slice(0, colon).trim().toLowerCase()] = value.trim();
  }
  return style;
}

/** The rules of a style sheet. Of a selector with several steps, the last one decides. */
function readRules(text: string): Rule[] {
  const rules: Rule[] = [];
  const plain = text.replace(/\/\*.*?\*\//gs, '');
  // Matches a selector list and the braces after it; comments are gone by now, so a brace within
  // one cannot split a rule.
  for (const [, selectors, body] of plain.matchAll(/([^{}]+)\{([^{}]*)\}/g)) {
    const declarations = readDeclarations(body!);
    for (const selector of selectors!.split(',')) {
      const last = selector
        .trim()
        .split(/[\s>+~]+/)
        .at(-1)!;
      const name = /^[A-Za-z][\w-]*/.exec(last)?.[0] ?? '';
      const id = /#([\w-]+)/.exec(last)?.[1] ?? '';
      const classes = [...last.matchAll(/\.([\w-]+)/g)].map((match) => match[1]!);
      // A last step with no name, id or class, such as a bare attribute test, would fit every
      // element, so only a real star may pass.
      if (last !== '*' && !name && !id && classes.length === 0) continue;
      // An id counts 100, a class 10 and a name 1: "rect.a.b" weighs 21 and "#x" weighs 100.
      rules.push({ name, id, classes, weight: (id ? 100 : 0) + classes.length * 10 + (name ? 1 : 0), declarations });
    }
  }
  // The sort is stable, so of two rules with equal weight the one further down the sheet stays
  // later and wins.
  return rules.sort((first, second) => first.weight - second.weight);
}

/** The styles of a picture: its sheets, its elements' attributes and what they take over. */
export class Styles {
  private readonly rules: readonly Rule[];

  constructor(root: SvgNode) {
    const sheets = [...allNodes(root)].filter(({ name }) => name === 'style');
    this.rules = readRules(sheets.map(textOf).join('\n'));
  }

  /**
   * Later layers overwrite earlier ones: attributes, then rules from light to heavy, then the
   * style text. The outer style is only read, never changed.
   */
  of({ name, attributes }: SvgNode, outer: Style): Style {
    const style: Record<string, string> = {};
    for (const [property, value] of Object.entries(outer)) if (inherited.test(property)) style[property] = value;
    const own: Record<string, string> = { ...attributes };
    const classes = attributes['class']?.split(/\s+/) ?? [];
    for (const rule of this.rules) {
      const fits =
        (!rule.name || rule.name === name) &&
        (!rule.id || rule.id === attributes['id']) &&
        rule.classes.every((wanted) => classes.includes(wanted));
      if (fits) Object.assign(own, rule.declarations);
    }
    if (attributes['style']) Object.assign(own, readDeclarations(attributes['style']));
    // A value of "inherit" is skipped, which leaves what came from outside: with an outer fill of
    // red, an own fill of "inherit" stays red.
    for (const [property, value] of Object.entries(own)) if (value !== 'inherit') style[property] = value;
    return style;
  }
}

export interface Rgba {
  color: number;
  alpha: number;
}

function hueColor(hue: number, saturation: number, lightness: number): number {
  const channel = (shift: number): number => {
    // For hue 0, saturation 1 and lightness 0.5, k is 0, 8 and 4 for the three channels; part
    // becomes -0.5, 0.5 and 0.5, which gives 255, 0, 0.
    const k = (shift + hue / 30) % 12;
    const part = saturation * Math.min(lightness, 1 - lightness) * Math.max(-1, Math.min(k - 3, 9 - k, 1));
    return Math.round(255 * (lightness - part));
  };
  return (channel(0) << 16) | (channel(8) << 8) | channel(4);
}

/** A colour as CSS writes it; nothing for none, or for what is no colour. */
export function readColor(text: string): Rgba | undefined {
  const value = text.trim().toLowerCase();
  if (value === 'none' || value === 'transparent') return undefined;
  const digits = /^#([0-9a-f]{3,8})$/.exec(value)?.[1];
  if (digits) {
    const isShort = digits.length <= 4;
    // Short forms double each digit: "f80" becomes "ff8800", and "f808" also gets an alpha of 0x88
    // / 255. Five digits are neither form and end in undefined.
    const long = isShort ? digits.replace(/./g, '$&$&') : digits;
    if (long.length < 6) return undefined;
    const alpha = long.length >= 8 ? Number.parseInt(long.slice(6, 8), 16) / 255 : 1;
    return { color: Number.parseInt(long.slice(0, 6), 16), alpha };
  }
  const parts = /^(rgb|hsl)a?\(([^)]*)\)$/.exec(value);
  if (parts) {
    const items = parts[2]!.split(/[\s,/]+/).filter(Boolean);
    // What is no number counts as 0 and keeps its place, so the items after it do not move up.
    const numbers = items.map((item) => Number.parseFloat(item) || 0);
    const alpha = items[3] === undefined ? 1 : items[3].endsWith('%') ? numbers[3]! / 100 : numbers[3]!;
    if (parts[1] === 'hsl') return { color: hueColor(numbers[0]!, numbers[1]! / 100, numbers[2]! / 100), alpha };
    // A percentage counts from 255, so "20%" gives 51; the result is held within 0 to 255, or it
    // would spill into the next channel's bits.
    const channel = (i: number): number =>
      Math.max(0, Math.min(255, Math.round(items[i]?.endsWith('%') ? numbers[i]! * 2.55 : (numbers[i] ?? 0))));
    return { color: (channel(0) << 16) | (channel(1) << 8) | channel(2), alpha };
  }
  const named = namedColors.get(value);
  // Compared with undefined, as a colour may well have the number 0.
  return named === undefined ? undefined : { color: named, alpha: 1 };
}

const unitSizes: Readonly<Record<string, number>> = {
  px: 1,
  pt: 4 / 3,
  pc: 16,
  in: 96,
  cm: 96 / 2.54,
  mm: 9.6 / 2.54,
  q: 2.4 / 2.54,
};

/** A length in pixels. `whole` is what a percentage counts from. */
export function readLength(text: string | undefined, whole = 0, fontSize = 16): number | undefined {
  // An exponent needs digits after its "e", so in "2em" the letters are left for the unit. Text
  // that does not begin with a number gives undefined, and the caller picks its own default.
  const [, number, unit] = /^\s*([-+]?(?:\d+\.?\d*|\.\d+)(?:[eE][-+]?\d+)?)\s*([A-Za-z%]*)/.exec(text ?? '') ?? [];
  if (number === undefined) return undefined;
  const value = Number(number);
  if (unit === '%') return (value / 100) * whole;
  if (unit === 'em' || unit === 'rem') return value * fontSize;
  if (unit === 'ex') return (value * fontSize) / 2;
  // No unit, or an unknown one, counts as pixels; "12pt" gives 16.
  return value * (unitSizes[unit!.toLowerCase()] ?? 1);
}

/**
 * Numbers need no separators: "10-5.5.5" reads as 10, -5.5 and 0.5.
 */
export const readNumbers = (text: string | undefined): number[] =>
  (text?.match(/[-+]?(?:\d+\.?\d*|\.\d+)(?:[eE][-+]?\d+)?/g) ?? []).map(Number);
