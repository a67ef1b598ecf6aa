import { named } from '#pravik/common/base/named.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { border, language, paragraphProperties, some, type Tables, textProperties } from './properties.ts';
import { styleUpon } from './StyleDefaults.ts';
import type { Formatting, State } from './state.ts';
import type { RowDefinition } from './TableWriter.ts';

export interface NamedStyle {
  readonly kind: 'paragraph' | 'character' | 'table';
  readonly number: number;
  readonly state: State;
  /** What it says of its letters itself, without the usual font. */
  readonly said: Formatting;
  /** What it says of itself as a style. */
  readonly look: Record<string, number>;
  name: string;
  /** How rows look in a table of the style. */
  row?: RowDefinition;
}

const numberKinds: Readonly<Record<string, string>> = named({
  ...{ dec: 'decimal', ar: 'decimal', ucrm: 'upperRoman', ruc: 'upperRoman', lcrm: 'lowerRoman', rlc: 'lowerRoman' },
  ...{ ucltr: 'upperLetter', auc: 'upperLetter', lcltr: 'lowerLetter', alc: 'lowerLetter', chi: 'chicago' },
});

/** How notes are numbered: the words for endnotes, and those for one section, begin with other letters. */
function noteElements(d: Formatting, s: Formatting): XmlElement[] {
  return (['footnote', 'endnote'] as const).flatMap((kind) => {
    const usual = kind === 'footnote' ? 'ftn' : 'aftn';
    const isOwn = Object.keys(s).some((name) => name.startsWith(`s${usual}`));
    return notesOf(kind, isOwn ? s : d, isOwn ? `s${usual}` : usual);
  });
}

function notesOf(kind: string, d: Formatting, word: string): XmlElement[] {
  const format = Object.entries(numberKinds).find(([end]) => d[`${word}n${end}`])?.[1];
  const start = d[`${word}start`];
  const restart = d[`${word}rstpg`] ? 'eachPage' : d[`${word}restart`] ? 'eachSect' : undefined;
  const isBelowText = kind === 'footnote' && d['ftntj'];
  if (!format && !restart && !isBelowText && (start ?? 1) === 1) return [];
  return [
    xml(
      `w:${kind}Pr`,
      {},
      isBelowText ? xml('w:pos', { 'w:val': 'beneathText' }) : undefined,
      format ? xml('w:numFmt', { 'w:val': format }) : undefined,
      start === undefined ? undefined : xml('w:numStart', { 'w:val': start }),
      restart ? xml('w:numRestart', { 'w:val': restart }) : undefined,
    ),
  ];
}

const protections = { readprot: 'readOnly', formprot: 'forms', annotprot: 'comments', revprot: 'trackedChanges' };

/** Some programs name every layout rule of theirs: what they leave out holds, too. */
const namesRules = (d: Formatting): boolean => d['lytcalctblwd'] !== undefined;
const unless =
  (word: string) =>
  (d: Formatting): boolean =>
    namesRules(d) && !d[word];

/** The layout rules of older programs, in the order of the standard. */
const olderRules: readonly { readonly name: string; holds(d: Formatting): boolean }[] = [
  { name: 'noColumnBalance', holds: (d) => Boolean(d['nocolbal']) },
  { name: 'balanceSingleByteDoubleByteWidth', holds: unless('dntblnsbdb') },
  { name: 'ulTrailSpace', holds: unless('noultrlspc') },
  { name: 'doNotExpandShiftReturn', holds: unless('expshrtn') },
  { name: 'adjustLineHeightInTable', holds: unless('nolnhtadjtbl') },
  // Unless a file says otherwise, the space after a paragraph and that before the next one add up.
  { name: 'doNotUseHTMLParagraphAutoSpacing', holds: (d) => !d['htmautsp'] },
  { name: 'splitPgBreakAndParaMark', holds: (d) => Boolean(d['spltpgpar'] ?? namesRules(d)) },
];

/** What a file says of the whole document, in the order of the standard. */
export function settingElements(d: Formatting): XmlElement[] {
  const protection = Object.entries(protections).find(([word]) => d[word])?.[1];
  return [
    d['margmirror'] ? xml('w:mirrorMargins') : undefined,
    d['gutterprl'] ? xml('w:gutterAtTop') : undefined,
    d['revisions'] ? xml('w:trackRevisions') : undefined,
    protection
      ? xml('w:documentProtection', { 'w:edit': protection, 'w:enforcement': d['enforceprot'] === 0 ? 0 : 1 })
      : undefined,
    xml('w:defaultTabStop', { 'w:val': d['deftab'] ?? 720 }),
    d['hyphauto'] ? xml('w:autoHyphenation') : undefined,
    d['hyphconsec'] ? xml('w:consecutiveHyphenLimit', { 'w:val': d['hyphconsec'] }) : undefined,
    d['hyphhotz'] ? xml('w:hyphenationZone', { 'w:val': d['hyphhotz'] }) : undefined,
    d['hyphcaps'] === 0 ? xml('w:doNotHyphenateCaps') : undefined,
    d['facingp'] ? xml('w:evenAndOddHeaders') : undefined,
    some(
      xml(
        'w:compat',
        {},
        olderRules.map((rule) => (rule.holds(d) ? xml(`w:${rule.name}`) : undefined)),
      ),
    ),
  ].filter((element) => element !== undefined);
}

const shownOn = ['allPages', 'firstPage', 'notFirstPage', 'allPages'];

/** The borders around the pages of a section. */
export function pageBorders(
  s: Formatting,
  borders: Readonly<Record<string, Formatting>>,
  tables: Tables,
): XmlElement | undefined {
  const sides = ['top', 'left', 'bottom', 'right'].flatMap(
    (side) => border(`w:${side}`, borders[`pgbrdr${side[0]}`], tables) ?? [],
  );
  if (sides.length === 0) return undefined;
  const options = s['pgbrdropt'] ?? 0;
  const look = {
    'w:zOrder': options & 8 ? 'back' : undefined,
    'w:display': shownOn[options & 7],
    'w:offsetFrom': options & 32 ? 'page' : 'text',
  };
  return xml('w:pgBorders', look, sides);
}

/** How letters go in a section. */
const flows = [undefined, 'tbRl', 'btLr', 'lrTbV', 'tbRlV'];
const separators = { pgnhnsp: 'period', pgnhnsc: 'colon', pgnhnsm: 'emDash', pgnhnsn: 'enDash' };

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
  frame: XmlElement | undefined,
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
    noteElements(d, s),
    kind ? xml('w:type', { 'w:val': kinds[kind] }) : undefined,
    xml('w:pgSz', {
      'w:w': s['pgwsxn'] ?? d['paperw'] ?? 12_240,
      'w:h': s['pghsxn'] ?? d['paperh'] ?? 15_840,
      'w:orient': isLandscape === undefined ? undefined : 'landscape',
      'w:code': s['psz'],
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
    s['binfsxn'] || s['binsxn'] ? xml('w:paperSrc', { 'w:first': s['binfsxn'], 'w:other': s['binsxn'] }) : undefined,
    frame,
    s['linemod']
      ? xml('w:lnNumType', {
          'w:countBy': s['linemod'],
          'w:start': s['linestarts'] === undefined ? undefined : s['linestarts'] - 1,
          'w:distance': s['linex'] || undefined,
          'w:restart': newLines,
        })
      : undefined,
    s['pgnrestart'] === undefined && !numbers && !s['pgnhn']
      ? undefined
      : xml('w:pgNumType', {
          'w:fmt': numbers,
          'w:start': s['pgnrestart'] === undefined ? undefined : (s['pgnstarts'] ?? 1),
          'w:chapStyle': s['pgnhn'] || undefined,
          'w:chapSep': s['pgnhn'] ? Object.entries(separators).find(([word]) => s[word])?.[1] : undefined,
        }),
    columnsElement(s, widths),
    s['sectunlocked'] ? xml('w:formProt', { 'w:val': 0 }) : undefined,
    place ? xml('w:vAlign', { 'w:val': place }) : undefined,
    s['titlepg'] === undefined ? undefined : xml('w:titlePg'),
    flows[s['stextflow'] ?? 0] ? xml('w:textDirection', { 'w:val': flows[s['stextflow']!] }) : undefined,
    s['rtlsect'] ? xml('w:bidi') : undefined,
    d['rtlgutter'] ? xml('w:rtlGutter') : undefined,
    s['sectlinegrid'] && (s['sectspecifyl'] || s['sectspecifycl'])
      ? xml('w:docGrid', { 'w:type': s['sectspecifyl'] ? 'lines' : 'linesAndChars', 'w:linePitch': s['sectlinegrid'] })
      : undefined,
  );
}

/** What the names of styles begin with in references, which are numbers. */
const styleLetters = { paragraph: 's', character: 'c', table: 't' } as const;
export const styleId = (kind: NamedStyle['kind'], number: number | undefined): string =>
  `${styleLetters[kind]}${number}`;
const usualTable = 'Normal Table';

/** How text looks of which neither it nor its style says anything. */
export function usualText(document: Formatting, tables: Tables): XmlElement {
  const font = tables.fonts.get(document['deff'] ?? 0)?.name ?? 'Times New Roman';
  return xml(
    'w:rPr',
    {},
    xml('w:rFonts', { 'w:ascii': font, 'w:hAnsi': font, 'w:eastAsia': font, 'w:cs': font }),
    xml('w:sz', { 'w:val': 24 }),
    xml('w:szCs', { 'w:val': 24 }),
    language(document['deflang'], document['deflangfe'], document['adeflang']),
  );
}

export function stylesPart(
  all: readonly NamedStyle[],
  usual: XmlElement,
  tables: Tables,
  tableLook: (row: RowDefinition) => XmlElement,
): XmlElement {
  const known = new Map<string, NamedStyle>();
  for (const style of all) {
    const id = styleId(style.kind, style.number);
    // Of several with one number, the first counts.
    if (style.name && !known.has(id)) known.set(id, style);
  }
  const other = (kind: NamedStyle['kind'], number: number | undefined): string | undefined =>
    known.has(styleId(kind, number)) ? styleId(kind, number) : undefined;
  const looks = new Map(
    Array.from(known, ([id, { kind, state, look }]) => [
      id,
      {
        base: other(kind, look['sbasedon']),
        own: {
          paragraph: kind === 'paragraph' ? paragraphProperties(state, tables) : undefined,
          // How text looks in a table, it says itself.
          text: kind === 'table' ? undefined : textProperties(state.text, tables),
        },
      },
    ]),
  );
  /** No style stands on itself, however long the way. */
  const baseOf = (id: string): string | undefined => {
    const base = looks.get(id)!.base;
    const passed = new Set<string>();
    for (let at = base; at && !passed.has(at); at = looks.get(at)?.base) passed.add(at);
    return passed.has(id) ? undefined : base;
  };
  const styles = Array.from(known, ([id, { kind, number, name, look, row }]) => {
    const next = kind === 'paragraph' && look['snext'] !== number ? other('paragraph', look['snext']) : undefined;
    const base = baseOf(id);
    const { own } = looks.get(id)!;
    const difference = base === undefined ? undefined : styleUpon(own, looks.get(base)!.own);
    const { paragraph, text } = difference ?? own;
    const isUsual = kind === 'paragraph' ? number === 0 : name === usualTable;
    const linked =
      kind === 'table' ? undefined : other(kind === 'paragraph' ? 'character' : 'paragraph', look['slink']);
    return xml(
      'w:style',
      { 'w:type': kind, 'w:default': isUsual ? 1 : undefined, 'w:styleId': id },
      xml('w:name', { 'w:val': name }),
      difference ? xml('w:basedOn', { 'w:val': base }) : undefined,
      next ? xml('w:next', { 'w:val': next }) : undefined,
      linked ? xml('w:link', { 'w:val': linked }) : undefined,
      look['sautoupd'] ? xml('w:autoRedefine') : undefined,
      look['spriority'] === undefined ? undefined : xml('w:uiPriority', { 'w:val': look['spriority'] }),
      look['ssemihidden'] ? xml('w:semiHidden') : undefined,
      look['sunhideused'] ? xml('w:unhideWhenUsed') : undefined,
      xml('w:qFormat'),
      paragraph,
      text,
      row && tableLook(row),
    );
  });
  if (!known.has('s0'))
    styles.unshift(
      xml(
        'w:style',
        { 'w:type': 'paragraph', 'w:default': 1, 'w:styleId': 's0' },
        xml('w:name', { 'w:val': 'Normal' }),
      ),
    );
  return xml('w:styles', {}, xml('w:docDefaults', {}, xml('w:rPrDefault', {}, usual)), ...styles);
}
