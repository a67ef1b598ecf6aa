import { named } from '#pravik/common/base/named.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { hexColor } from '../base/measures.ts';
import { OdfElement } from '../base/OdfElement.ts';
import type { OdfPackage } from '../base/OdfPackage.ts';
import { Properties } from '../base/StyleSheet.ts';

/** What programs fill in when they print. */
const fields: Readonly<Record<string, string>> = named({
  'text:page-number': '&P',
  'text:page-count': '&N',
  'text:sheet-name': '&A',
  'text:date': '&D',
  'text:time': '&T',
  'text:file-name': '&F',
});

/** The look of letters, as codes before them. */
function lookOf(properties: Properties, pack: OdfPackage): string {
  const isBold = properties.get('fo:font-weight') === 'bold';
  const isItalic = properties.get('fo:font-style') === 'italic';
  const font = pack.masterStyles.font(properties);
  const size = properties.fontSize();
  const color = hexColor(properties.textColor());
  const style = [isBold ? 'Bold' : '', isItalic ? 'Italic' : ''].join(' ').trim() || 'Regular';
  return [
    font || isBold || isItalic ? `&"${font?.replaceAll('"', '') ?? '-'},${style}"` : '',
    size ? `&${Math.round(size)}` : '',
    color && color !== '000000' ? `&K${color}` : '',
  ].join('');
}

function codesOf(region: OdfElement, pack: OdfPackage): string {
  let codes = '';
  let look = '';
  const add = (text: string, properties: Properties): void => {
    if (!text) return;
    const own = lookOf(properties, pack);
    if (own !== look) codes += own || '&"-,Regular"';
    // Digits would belong to the size before them.
    if (/&\d+$/.test(codes) && /^\d/.test(text)) codes += ' ';
    codes += text;
    look = own;
  };
  const walk = (node: OdfElement, properties: Properties): void => {
    for (const part of node.content) {
      if (!(part instanceof OdfElement)) add(part.replace(/\s+/g, ' ').replaceAll('&', '&&'), properties);
      else if (part.name === 'text:s') add(' '.repeat(part.count('text:c', 1, 1000)), properties);
      else if (part.name === 'text:tab') add(' ', properties);
      else if (part.name === 'text:line-break') add('\n', properties);
      else if (fields[part.name]) add(fields[part.name]!, properties);
      else {
        const own = pack.masterStyles.properties('text', part.get('text:style-name'), 'text');
        walk(part, own.over(properties));
      }
    }
  };
  region.all('text:p').forEach((paragraph, index) => {
    if (index > 0) codes += '\n';
    walk(paragraph, Properties.none);
  });
  return codes;
}

/** What stands above or below a page, in its three parts. */
function bandOf(band: OdfElement, pack: OdfPackage): string {
  const regions = ['left', 'center', 'right'].map((side) => band.child(`style:region-${side}`));
  const parts = regions.some(Boolean) ? regions : [undefined, band, undefined];
  return parts
    .map((part, index) => {
      const codes = part ? codesOf(part, pack) : '';
      return codes ? `&${'LCR'[index]}${codes}` : '';
    })
    .join('');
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
    return { hasOwn: bands.some(([, band]) => band), parts };
  };
  const [usual, even, first] = [pagesOf('odd', ''), pagesOf('even', '-left'), pagesOf('first', '-first')];
  const parts = [...usual.parts, ...even.parts, ...first.parts];
  if (parts.length === 0) return undefined;
  const kinds = { differentOddEven: even.hasOwn ? 1 : undefined, differentFirst: first.hasOwn ? 1 : undefined };
  return xml('headerFooter', kinds, parts);
}
