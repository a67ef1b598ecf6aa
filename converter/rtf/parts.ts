import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { language, paragraphProperties, type Tables, textProperties } from './properties.ts';
import type { Formatting, State } from './state.ts';

export interface NamedStyle {
  readonly kind: 'paragraph' | 'character';
  readonly number: number;
  readonly state: State;
  name: string;
}

/** The pages of a section, by its own words and those of the document. */
export function sectionElement(d: Formatting, s: Formatting, references: readonly XmlElement[]): XmlElement {
  const isLandscape = s['lndscpsxn'] ?? d['landscape'];
  const kinds: Readonly<Record<string, string>> = {
    sbknone: 'continuous',
    sbkcol: 'nextColumn',
    sbkeven: 'evenPage',
    sbkodd: 'oddPage',
  };
  const kind = Object.keys(kinds).find((word) => s[word] !== undefined);
  return xml(
    'w:sectPr',
    {},
    references,
    kind ? xml('w:type', { 'w:val': kinds[kind] }) : undefined,
    xml('w:pgSz', {
      'w:w': s['pgwsxn'] ?? d['paperw'] ?? 12_240,
      'w:h': s['pghsxn'] ?? d['paperh'] ?? 15_840,
      'w:orient': isLandscape === undefined ? undefined : 'landscape',
    }),
    xml('w:pgMar', {
      'w:top': s['margtsxn'] ?? d['margt'] ?? 1440,
      'w:right': s['margrsxn'] ?? d['margr'] ?? 1800,
      'w:bottom': s['margbsxn'] ?? d['margb'] ?? 1440,
      'w:left': s['marglsxn'] ?? d['margl'] ?? 1800,
      'w:header': s['headery'] ?? 720,
      'w:footer': s['footery'] ?? 720,
      'w:gutter': 0,
    }),
    s['pgnrestart'] === undefined ? undefined : xml('w:pgNumType', { 'w:start': s['pgnstarts'] ?? 1 }),
    (s['cols'] ?? 1) > 1
      ? xml('w:cols', { 'w:num': s['cols'], 'w:space': s['colsx'] ?? 720, 'w:sep': s['linebetcol'] })
      : undefined,
    s['titlepg'] === undefined ? undefined : xml('w:titlePg'),
  );
}

export function stylesPart(named: readonly NamedStyle[], document: Formatting, tables: Tables): XmlElement {
  const font = tables.fonts.get(document['deff'] ?? 0)?.name ?? 'Times New Roman';
  const usual = xml(
    'w:rPr',
    {},
    xml('w:rFonts', { 'w:ascii': font, 'w:hAnsi': font, 'w:eastAsia': font, 'w:cs': font }),
    xml('w:sz', { 'w:val': 24 }),
    xml('w:szCs', { 'w:val': 24 }),
    language(document['deflang'], document['deflangfe'], document['adeflang']),
  );
  const seen = new Set<string>();
  const styles = named.flatMap(({ kind, number, name, state }) => {
    const id = `${kind === 'paragraph' ? 's' : 'c'}${number}`;
    if (!name || seen.has(id)) return [];
    seen.add(id);
    return xml(
      'w:style',
      { 'w:type': kind, 'w:default': kind === 'paragraph' && number === 0 ? 1 : undefined, 'w:styleId': id },
      xml('w:name', { 'w:val': name }),
      xml('w:qFormat'),
      kind === 'paragraph' ? paragraphProperties(state, tables) : undefined,
      textProperties(state.text, tables),
    );
  });
  if (!seen.has('s0'))
    styles.unshift(
      xml(
        'w:style',
        { 'w:type': 'paragraph', 'w:default': 1, 'w:styleId': 's0' },
        xml('w:name', { 'w:val': 'Normal' }),
      ),
    );
  return xml('w:styles', {}, xml('w:docDefaults', {}, xml('w:rPrDefault', {}, usual)), ...styles);
}
