/*
 * Turns the text properties of an OpenDocument style into the elements that describe a
 * WordprocessingML run. `runProperties` reads the properties once and fills a fixed list, in which
 * small helpers give undefined for what the style leaves open, so that inherited formatting stays
 * in force. `scriptProperties` then gives what differs for letters of one script, and `setSize`
 * corrects the size in a list that is already built.
 */
import { named } from '#pravik/common/base/named.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { languageOf } from '../base/language.ts';
import { borderLine, hexColor, inTwips, points, share } from '../base/measures.ts';
import type { Properties, StyleSheet } from '../base/StyleSheet.ts';
import type { Script } from '../base/scripts.ts';
import { borderElement, shade } from './paragraphProperties.ts';

const underlines: Readonly<Record<string, string>> = named({
  none: 'none',
  dotted: 'dotted',
  dash: 'dash',
  'long-dash': 'dashLong',
  'dot-dash': 'dotDash',
  'dot-dot-dash': 'dotDotDash',
  wave: 'wave',
});
/**
 * The keys are values that `underlines` gives, plus the fallback `single`, and not the names in
 * the file. As `none` has no entry, a bold width can't bring back a line that is switched off.
 */
const heavyUnderlines: Readonly<Record<string, string>> = named({
  single: 'thick',
  dotted: 'dottedHeavy',
  dash: 'dashedHeavy',
  dashLong: 'dashLongHeavy',
  dotDash: 'dashDotHeavy',
  dotDotDash: 'dashDotDotHeavy',
  wave: 'wavyHeavy',
});

/**
 * The type is asked first, then double lines, then gaps at spaces, and the width last, since w:u
 * has room for one value. So `long-dash` with width `bold` becomes `dashLong` and then
 * `dashLongHeavy`, while a double dotted line becomes plain `double`.
 */
function underline(properties: Properties): XmlElement | undefined {
  const style = properties.get('style:text-underline-style');
  const type = properties.get('style:text-underline-type');
  if (style === undefined && type === undefined) return undefined;
  if (type === 'none') return xml('w:u', { 'w:val': 'none' });
  // Styles that the table lacks, `solid` among them, and a type without a style count as a single
  // line.
  let val = underlines[style ?? ''] ?? 'single';
  if (type === 'double' && val !== 'none') val = val === 'wave' ? 'wavyDouble' : 'double';
  else if (val === 'single' && properties.get('style:text-underline-mode') === 'skip-white-space') val = 'words';
  else if (/bold|thick/.test(properties.get('style:text-underline-width') ?? '')) val = heavyUnderlines[val] ?? val;
  return xml('w:u', { 'w:val': val, 'w:color': hexColor(properties.get('style:text-underline-color')) });
}

/**
 * Tells three cases apart: no value writes nothing and lets the parent style decide, an "on" value
 * writes the bare element, and an "off" value writes an explicit 0, which cancels what a parent
 * style switched on.
 */
const toggle = (name: string, value: string | undefined, isOn: (value: string) => boolean): XmlElement | undefined =>
  value === undefined ? undefined : xml(name, isOn(value) ? {} : { 'w:val': '0' });

/**
 * A word such as `normal` parses to NaN, and NaN >= 600 is false, so it counts as not bold; `600`
 * does, `500` does not.
 */
const isBold = (weight: string): boolean => weight === 'bold' || Number.parseInt(weight, 10) >= 600;
const isSlanted = (style: string): boolean => style !== 'normal';

/** Raised or lowered text, with the factor of its size where no plain raising is meant. */
function textPosition(properties: Properties): { align?: string; raise?: number } {
  // The value holds a place and a size: `super 58%` has height 1 and a size below 1, so it becomes
  // `superscript`.
  const [place = '', size = '100%'] = (properties.get('style:text-position') ?? '').split(/\s+/);
  if (place === '') return {};
  const height = place === 'super' ? 1 : place === 'sub' ? -1 : (share(place) ?? 0);
  // Height zero is written out as `baseline` instead of being left out, so that it undoes raising
  // from a parent style. A place that can't be read ends here too.
  if (height === 0) return { align: 'baseline' };
  if ((share(size) ?? 1) < 1 || Math.abs(height) === 1) return { align: height > 0 ? 'superscript' : 'subscript' };
  // w:position counts in half-points: `33% 100%` at 12 points gives 0.33 * 12 * 2, rounded to 8.
  // Without a known font size, 12 points are assumed.
  return { raise: Math.round(height * (properties.fontSize() ?? 12) * 2) };
}

/** Marks above or below each letter. */
function emphasisOf(written: string | undefined): string | undefined {
  if (!written) return undefined;
  const [mark = '', place] = written.split(/\s+/);
  const known = named({ none: 'none', accent: 'comma', circle: 'circle', disc: 'dot' });
  // Below the letters there is one mark to choose, `underDot`, whatever its shape in the file.
  // Elsewhere unknown shapes fall back to `dot`.
  return place === 'below' && mark !== 'none' ? 'underDot' : (known[mark] ?? 'dot');
}

/** The properties of a run, in the order of the schema. */
export function runProperties(properties: Properties, styles: StyleSheet): XmlElement[] {
  if (properties.isEmpty) return [];
  const get = (name: string): string | undefined => properties.get(name);
  const latin = styles.font(properties);
  const asian = styles.font(properties, '-asian');
  const complex = styles.font(properties, '-complex');
  const color = properties.textColor();
  // The type goes before the style, but a style of `none` still switches the line off in
  // `isStruck`, even beside a type of `single`.
  const strike = get('style:text-line-through-type') ?? get('style:text-line-through-style');
  const isStruck = (value: string): boolean => value !== 'none' && get('style:text-line-through-style') !== 'none';
  // Type `double` thus writes w:strike as off and w:dstrike as on, a single line writes w:strike
  // alone, and `none` writes both as off.
  const isSingle = strike !== undefined && isStruck(strike) && strike !== 'double';
  const relief = get('style:font-relief');
  const size = properties.fontSize();
  const complexSize = properties.fontSize('style:font-size-complex');
  const spacing = get('fo:letter-spacing');
  const scale = share(get('style:text-scale'));
  const background = get('fo:background-color');
  const languages = [languageOf(properties), languageOf(properties, '-asian'), languageOf(properties, '-complex')];
  const combined = get('style:text-combine');
  // A run has one border for all its sides, so the top one stands for the four.
  const frame = borderLine(properties.side('fo:border', 'top'));
  const emphasis = emphasisOf(get('style:text-emphasize'));
  const { align, raise } = textPosition(properties);
  // Sizes are in half-points, so 10.5 points give 21. Tiny sizes are kept at 1 or more, and a
  // missing size passes through as undefined.
  const halves = (points: number | undefined): number | undefined => points && Math.max(Math.round(points * 2), 1);
  const elements: (XmlElement | undefined)[] = [
    latin || asian || complex
      ? xml('w:rFonts', { 'w:ascii': latin, 'w:hAnsi': latin, 'w:eastAsia': asian, 'w:cs': complex })
      : undefined,
    toggle('w:b', get('fo:font-weight'), isBold),
    toggle('w:bCs', get('style:font-weight-complex'), isBold),
    toggle('w:i', get('fo:font-style'), isSlanted),
    toggle('w:iCs', get('style:font-style-complex'), isSlanted),
    toggle('w:caps', get('fo:text-transform'), (value) => value === 'uppercase'),
    toggle('w:smallCaps', get('fo:font-variant'), (value) => value === 'small-caps'),
    toggle('w:strike', strike, () => isSingle),
    // Other programs read that no double line goes through text as that none does at all; reliefs likewise.
    isSingle ? undefined : toggle('w:dstrike', strike, (value) => isStruck(value) && value === 'double'),
    toggle('w:outline', get('style:text-outline'), (value) => value === 'true'),
    toggle('w:shadow', get('fo:text-shadow'), (value) => value !== 'none'),
    toggle('w:emboss', relief, (value) => value === 'embossed'),
    relief === 'embossed' ? undefined : toggle('w:imprint', relief, (value) => value === 'engraved'),
    toggle('w:vanish', get('text:display'), (value) => value === 'none'),
    color && xml('w:color', { 'w:val': hexColor(color) ?? 'auto' }),
    spacing ? xml('w:spacing', { 'w:val': inTwips(points(spacing) ?? 0) }) : undefined,
    scale ? xml('w:w', { 'w:val': Math.round(scale * 100) }) : undefined,
    get('style:letter-kerning') === 'true' ? xml('w:kern', { 'w:val': 1 }) : undefined,
    raise === undefined ? undefined : xml('w:position', { 'w:val': raise }),
    size ? xml('w:sz', { 'w:val': halves(size) }) : undefined,
    complexSize ? xml('w:szCs', { 'w:val': halves(complexSize) }) : undefined,
    underline(properties),
    get('style:text-blinking') === 'true' ? xml('w:effect', { 'w:val': 'blinkBackground' }) : undefined,
    frame && borderElement('w:bdr', frame),
    background ? shade(hexColor(background) ?? 'auto') : undefined,
    align ? xml('w:vertAlign', { 'w:val': align }) : undefined,
    emphasis ? xml('w:em', { 'w:val': emphasis }) : undefined,
    languages.some(Boolean)
      ? xml('w:lang', { 'w:val': languages[0], 'w:eastAsia': languages[1], 'w:bidi': languages[2] })
      : undefined,
    combined === 'lines'
      ? xml('w:eastAsianLayout', {
          'w:combine': 1,
          'w:combineBrackets': get('style:text-combine-start-char') && 'round',
        })
      : Number(get('style:text-rotation-angle')) % 180
        ? xml('w:eastAsianLayout', { 'w:vert': 1 })
        : undefined,
  ].map((element) => element || undefined);
  // The map above has turned other empty results, such as an empty colour string, into undefined,
  // so this one test is enough.
  return elements.filter((element) => element !== undefined);
}

/** What letters of a script say besides, because they look otherwise than Latin ones, or go another way. */
export function scriptProperties(whole: Properties, script: Script): XmlElement[] {
  if (script === '-rightward') return [xml('w:rtl')];
  if (script === '-complex') return [xml('w:cs')];
  if (!script) return [];
  // Compares the script's own value with the Latin one, taking `normal` where that is missing, and
  // writes an element just where they differ. Bold Latin text with `normal` for the script gives
  // w:b with 0; if both are bold, nothing is written. This needs the properties of all styles
  // together, or an inherited Latin value would be missed.
  const flag = (element: string, name: string, isOn: (value: string) => boolean): XmlElement[] => {
    const own = whole.get(`style:${name}${script}`);
    if (own === undefined || isOn(own) === isOn(whole.get(`fo:${name}`) ?? 'normal')) return [];
    return [xml(element, isOn(own) ? {} : { 'w:val': 0 })];
  };
  // A size of 14 beside a Latin 12 gives w:sz 28, and an equal size gives nothing.
  const size = whole.fontSize(`style:font-size${script}`);
  return [
    ...flag('w:b', 'font-weight', isBold),
    ...flag('w:i', 'font-style', isSlanted),
    ...(size && size !== (whole.fontSize() ?? 12) ? [xml('w:sz', { 'w:val': Math.round(size * 2) })] : []),
  ];
}

/** Gives a run the size that comes of all styles, for one that is told as a part of another. */
export function setSize(elements: XmlElement[], whole: Properties): void {
  // Replaces the element in place, which keeps its position in the caller's list. A run without
  // w:sz gets none.
  const at = elements.findIndex(({ name }) => name === 'w:sz');
  if (at >= 0) elements[at] = xml('w:sz', { 'w:val': Math.round((whole.fontSize() ?? 12) * 2) });
}
