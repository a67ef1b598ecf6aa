/*
 * Turns the headers and footers of a page master into the code strings of a headerFooter element,
 * and measures how high their lines are. The content of each region is walked into runs of text
 * and fields, each with its look, and writeHeaderRuns makes one string of them. These strings are
 * joined by side, then gathered for odd, even and first pages. The height is read back from the
 * finished strings, so it depends on how sizes are written there.
 */
import {
  addText,
  type HeaderLook,
  type HeaderRun,
  plainLook,
  usualHeaderSize,
  writeHeaderRuns,
} from '#pravik/cell/pages/headerRuns.ts';
import { named } from '#pravik/common/base/named.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { hexColor } from '../base/measures.ts';
import { OdfElement } from '../base/OdfElement.ts';
import type { OdfPackage } from '../base/OdfPackage.ts';
import { Properties } from '../base/StyleSheet.ts';

/** What programs fill in when they print. */
const fields: Readonly<Record<string, string>> = named({
  'text:page-number': 'P',
  'text:page-count': 'N',
  'text:sheet-name': 'A',
  'text:date': 'D',
  'text:time': 'T',
  'text:file-name': 'F',
});

function lookOf(properties: Properties, pack: OdfPackage): HeaderLook {
  const get = (name: string): string => properties.get(`style:text-${name}`) ?? 'none';
  const size = properties.fontSize();
  const color = hexColor(properties.textColor());
  // Only the first word tells the direction: "super 58%" and "33% 58%" give 1, "sub 58%" and "-33%
  // 58%" give -1, "0% 100%" gives 0.
  const raised = get('position').split(' ')[0]!;
  return {
    name: pack.masterStyles.font(properties)?.replaceAll('"', '') ?? '',
    size: size ? Math.round(size) : null,
    isBold: properties.get('fo:font-weight') === 'bold',
    isItalic: properties.get('fo:font-style') === 'italic',
    isStruck: get('line-through-style') !== 'none',
    underline: get('underline-style') === 'none' ? 0 : get('underline-type') === 'double' ? 2 : 1,
    shift: /^(sub|-)/.test(raised) ? -1 : /^(super|0*[1-9])/.test(raised) ? 1 : 0,
    color: color && color !== '000000' ? color : '',
  };
}

function codesOf(region: OdfElement, pack: OdfPackage): string {
  const runs: HeaderRun[] = [];
  const walk = (node: OdfElement, properties: Properties): void => {
    const look = lookOf(properties, pack);
    const add = (text: string): void => addText(runs, text, look);
    for (const part of node.content) {
      // White space in the file counts as one space, line breaks included; further spaces come as
      // text:s elements.
      if (!(part instanceof OdfElement)) add(part.replace(/\s+/g, ' '));
      else if (part.name === 'text:s') add(' '.repeat(part.count('text:c', 1, 1000)));
      else if (part.name === 'text:tab') add(' ');
      else if (part.name === 'text:line-break') add('\n');
      else if (fields[part.name]) runs.push({ text: '', code: fields[part.name]!, look });
      else walk(part, pack.masterStyles.properties('text', part.get('text:style-name'), 'text').over(properties));
    }
  };
  region.all('text:p').forEach((paragraph, index) => {
    // The break between paragraphs takes the look of the run before it, so it brings no change of
    // look; plainLook serves when nothing came before.
    if (index > 0) addText(runs, '\n', runs.at(-1)?.look ?? plainLook);
    walk(paragraph, Properties.none);
  });
  return writeHeaderRuns(runs);
}

/** The three parts of what stands above or below a page. */
function partsOf(band: OdfElement, pack: OdfPackage): string[] {
  const regions = ['left', 'center', 'right'].map((side) => band.child(`style:region-${side}`));
  // A band without regions is one text, which goes to the center.
  const parts = regions.some(Boolean) ? regions : [undefined, band, undefined];
  return parts.map((part) => (part ? codesOf(part, pack) : ''));
}

const bandOf = (band: OdfElement, pack: OdfPackage): string =>
  partsOf(band, pack)
    .map((codes, index) => (codes ? `&${'LCR'[index]}${codes}` : ''))
    .join('');

/** How high the lines of a header or footer are, in points. One without words has the room of a line. */
export function heightOfLines(band: OdfElement, pack: OdfPackage): number {
  const heights = partsOf(band, pack).map((codes) => {
    let size = usualHeaderSize;
    let height = 0;
    for (const line of codes.split('\n')) {
      // Each match takes the sign after "&" too, so the "12" in "&&12" is text and no size. A line
      // without sizes keeps the last one: "&14One\nTwo" is 14 + 14 high, 32.2 with the factor
      // below.
      const sizes = Array.from(line.matchAll(/&(?:(\d+)|[\s\S])/g), ([, digits]) => Number(digits ?? 0)).filter(
        Boolean,
      );
      height += Math.max(...(sizes.length ? sizes : [size]));
      size = sizes.at(-1) ?? size;
    }
    return height;
  });
  return Math.max(...heights) * 1.15;
}

/** The headers and footers of a kind of page. */
export function headerElement(master: OdfElement, pack: OdfPackage): XmlElement | undefined {
  const shown = (name: string): OdfElement | undefined => {
    const band = master.child(`style:${name}`);
    return band?.get('style:display') === 'false' ? undefined : band;
  };
  const pagesOf = (kind: string, suffix: string): { hasOwn: boolean; parts: XmlElement[] } => {
    const bands = [
      [`${kind}Header`, shown(`header${suffix}`)],
      [`${kind}Footer`, shown(`footer${suffix}`)],
    ] as const;
    const parts = bands.flatMap(([name, band]) => {
      const codes = band ? bandOf(band, pack) : '';
      return codes ? [xml(name, {}, codes)] : [];
    });
    // A band that is there but has no words still counts as own: a blank first page must not show
    // the usual header.
    return { hasOwn: bands.some(([, band]) => band), parts };
  };
  const [usual, even, first] = [pagesOf('odd', ''), pagesOf('even', '-left'), pagesOf('first', '-first')];
  // The schema wants this order: odd, even, first, each with the header before the footer.
  const parts = [...usual.parts, ...even.parts, ...first.parts];
  if (parts.length === 0) return undefined;
  const kinds = { differentOddEven: even.hasOwn ? 1 : undefined, differentFirst: first.hasOwn ? 1 : undefined };
  return xml('headerFooter', kinds, parts);
}
