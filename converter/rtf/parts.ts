import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { language, paragraphProperties, type Tables, textProperties } from './properties.ts';
import type { Formatting, State } from './state.ts';

export interface NamedStyle {
  readonly kind: 'paragraph' | 'character';
  readonly number: number;
  readonly state: State;
  name: string;
}

const numberKinds: Readonly<Record<string, string>> = {
  ...{ dec: 'decimal', ar: 'decimal', ucrm: 'upperRoman', ruc: 'upperRoman', lcrm: 'lowerRoman', rlc: 'lowerRoman' },
  ...{ ucltr: 'upperLetter', auc: 'upperLetter', lcltr: 'lowerLetter', alc: 'lowerLetter', chi: 'chicago' },
};

/** How notes are numbered: the words for endnotes begin with another letter. */
function noteElements(d: Formatting): XmlElement[] {
  return (['footnote', 'endnote'] as const).flatMap((kind) => {
    const word = kind === 'footnote' ? 'ftn' : 'aftn';
    const format = Object.entries(numberKinds).find(([end]) => d[`${word}n${end}`])?.[1];
    const start = d[`${word}start`];
    const restart = d[`${word}rstpg`] ? 'eachPage' : d[`${word}restart`] ? 'eachSect' : undefined;
    if (!format && !restart && (start ?? 1) === 1) return [];
    return xml(
      `w:${kind}Pr`,
      {},
      format ? xml('w:numFmt', { 'w:val': format }) : undefined,
      start === undefined ? undefined : xml('w:numStart', { 'w:val': start }),
      restart ? xml('w:numRestart', { 'w:val': restart }) : undefined,
    );
  });
}

const places = { vertalc: 'center', vertalb: 'bottom', vertalj: 'both' };

/** @param widths those of columns that differ, each with the room behind it */
function columnsElement(s: Formatting, widths: readonly Column[]): XmlElement | undefined {
  const count = s['cols'] ?? 1;
  if (count < 2) return undefined;
  const isEqual = widths.length !== count || widths.some(({ width }) => !width);
  return xml(
    'w:cols',
    { 'w:num': count, 'w:space': s['colsx'] ?? 720, 'w:sep': s['linebetcol'], 'w:equalWidth': isEqual ? undefined : 0 },
    isEqual ? [] : widths.map(({ width, space }) => xml('w:col', { 'w:w': width, 'w:space': space || undefined })),
  );
}

export interface Column {
  width: number;
  space: number;
}

/** The pages of a section, by its own words and those of the document. */
export function sectionElement(
  d: Formatting,
  s: Formatting,
  references: readonly XmlElement[],
  widths: readonly Column[],
): XmlElement {
  const numbers = Object.entries(numberKinds).find(([end]) => s[`pgn${end}`])?.[1];
  const place = Object.entries(places).find(([word]) => s[word])?.[1];
  const newLines = s['lineppage'] ? 'newPage' : s['linerestart'] ? 'newSection' : 'continuous';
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
    noteElements(d),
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
      'w:gutter': s['guttersxn'] ?? d['gutter'] ?? 0,
    }),
    s['linemod']
      ? xml('w:lnNumType', {
          'w:countBy': s['linemod'],
          'w:start': s['linestarts'] === undefined ? undefined : s['linestarts'] - 1,
          'w:distance': s['linex'] || undefined,
          'w:restart': newLines,
        })
      : undefined,
    s['pgnrestart'] === undefined && !numbers
      ? undefined
      : xml('w:pgNumType', {
          'w:fmt': numbers,
          'w:start': s['pgnrestart'] === undefined ? undefined : (s['pgnstarts'] ?? 1),
        }),
    columnsElement(s, widths),
    place ? xml('w:vAlign', { 'w:val': place }) : undefined,
    s['titlepg'] === undefined ? undefined : xml('w:titlePg'),
    s['rtlsect'] ? xml('w:bidi') : undefined,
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
