import { inOrder } from '../docx/propertyOrder.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Bytes } from './Bytes.ts';
import { Properties } from './Properties.ts';
import { beforeChange, eachProperty, type TakeProperty } from './sprms.ts';
import { readTime } from './tables.ts';
import { type Attributes, longBorder, numberFormat, shortBorder, textDirections } from './values.ts';

const order = inOrder(
  'footnotePr endnotePr type pgSz pgMar paperSrc pgBorders lnNumType pgNumType cols formProt vAlign noEndnote titlePg ' +
    'textDirection bidi ' +
    'rtlGutter docGrid',
);

/** Parts the properties before a change from those after it. */
const wall = 12_857;

/** Who changed a section, and how it was before. */
export interface SectionChange {
  readonly author: number;
  readonly date: string | undefined;
  readonly before: XmlElement;
}

interface Section {
  change?: Omit<SectionChange, 'before'>;
  to: Properties;
  columns: { widths: Map<number, number>; gaps: Map<number, number>; isEven: boolean };
  borders: Record<string, Attributes | undefined>;
  page: Attributes;
  restarts: boolean;
  firstNumber: number;
}

type Apply = (section: Section, value: Bytes) => void;

const length =
  (name: string, attribute: string): Apply =>
  ({ to }, value) =>
    to.set(name, { [attribute]: value.u16(0) });
const signed =
  (name: string, attribute: string): Apply =>
  ({ to }, value) =>
    to.set(name, { [attribute]: value.i16(0) });
const flag =
  (name: string): Apply =>
  ({ to }, value) =>
    to.flag(name, value.u8(0) !== 0);
const word =
  (name: string, words: readonly string[]): Apply =>
  ({ to }, value) =>
    to.value(name, words[value.u8(0)]);
const border =
  (side: string, read: typeof shortBorder): Apply =>
  ({ borders }, value) => {
    borders[side] = read(value);
  };
const note =
  (name: string, child: string, say: (value: Bytes) => string | number | undefined): Apply =>
  ({ to }, value) => {
    const said = say(value);
    if (said === undefined) return;
    const element = to.obtain(name);
    element.obtain(child).set('w:val', said);
    const places = ['w:pos', 'w:numFmt', 'w:numStart', 'w:numRestart'];
    element.children.sort((a, b) => places.indexOf(a.name) - places.indexOf(b.name));
  };
const restarts = ['continuous', 'eachSect', 'eachPage'];
const column =
  (list: 'widths' | 'gaps'): Apply =>
  ({ columns }, value) => {
    columns[list].set(value.u8(0), value.u16(1));
  };
const firstNumber: Apply = (section, value) => {
  section.firstNumber = value.u16(0);
};

const noteChange: Apply = (section, value) => {
  if (value.u8(0)) section.change = { author: value.u16(1), date: readTime(value.u32(3)) };
};

const rules: Readonly<Record<number, Apply>> = {
  53799: noteChange,
  53827: noteChange,
  12297: word('w:type', ['continuous', 'nextColumn', 'nextPage', 'evenPage', 'oddPage']),
  // Endnotes wait for a later section.
  12306: ({ to }, value) => {
    if (!value.u8(0)) to.set('w:noEndnote');
  },
  12298: flag('w:titlePg'),
  20491: ({ to }, value) => to.set('w:cols', { 'w:num': Math.min(value.u16(0), 44) + 1 }),
  36876: length('w:cols', 'w:space'),
  12293: ({ columns }, value) => {
    columns.isEven = value.u8(0) !== 0;
  },
  61955: column('widths'),
  61956: column('gaps'),
  // Whether a protected form may be changed here
  12294: ({ to }, value) => {
    if (value.u8(0)) to.set('w:formProt', { 'w:val': 0 });
  },
  12313: ({ to }, value) => to.set('w:cols', { 'w:sep': value.u8(0) }),
  12302: ({ to }, value) => to.set('w:pgNumType', { 'w:fmt': numberFormat(value.u8(0)) }),
  // Numbers that begin with that of the chapter
  12288: ({ to }, value) =>
    to.set('w:pgNumType', { 'w:chapSep': ['hyphen', 'period', 'colon', 'emDash', 'enDash'][value.u8(0)] }),
  12289: ({ to }, value) => to.set('w:pgNumType', { 'w:chapStyle': value.u8(0) || undefined }),
  12305: (section, value) => {
    section.restarts = value.u8(0) !== 0;
  },
  20508: firstNumber,
  28740: firstNumber,
  12307: ({ to }, value) =>
    to.set('w:lnNumType', { 'w:restart': ['newPage', 'newSection', 'continuous'][value.u8(0)] }),
  20501: length('w:lnNumType', 'w:countBy'),
  36886: length('w:lnNumType', 'w:distance'),
  20507: length('w:lnNumType', 'w:start'),
  45079: length('w:pgMar', 'w:header'),
  45080: length('w:pgMar', 'w:footer'),
  45089: length('w:pgMar', 'w:left'),
  45090: length('w:pgMar', 'w:right'),
  36899: signed('w:pgMar', 'w:top'),
  36900: signed('w:pgMar', 'w:bottom'),
  45093: length('w:pgMar', 'w:gutter'),
  20487: length('w:paperSrc', 'w:first'),
  20488: length('w:paperSrc', 'w:other'),
  12314: word('w:vAlign', ['top', 'center', 'both', 'bottom']),
  12317: ({ to }, value) => to.set('w:pgSz', { 'w:orient': value.u8(0) === 2 ? 'landscape' : 'portrait' }),
  20518: length('w:pgSz', 'w:code'),
  45087: length('w:pgSz', 'w:w'),
  45088: length('w:pgSz', 'w:h'),
  12840: flag('w:bidi'),
  12842: flag('w:rtlGutter'),
  28715: border('w:top', shortBorder),
  28716: border('w:left', shortBorder),
  28717: border('w:bottom', shortBorder),
  28718: border('w:right', shortBorder),
  53812: border('w:top', longBorder),
  53813: border('w:left', longBorder),
  53814: border('w:bottom', longBorder),
  53815: border('w:right', longBorder),
  21039: ({ page }, value) => {
    const code = value.u16(0);
    page['w:zOrder'] = (code >> 3) & 3 ? 'back' : undefined;
    page['w:display'] = ['allPages', 'firstPage', 'notFirstPage'][code & 7];
    page['w:offsetFrom'] = (code >> 5) & 7 ? 'page' : 'text';
  },
  36913: ({ to }, value) => to.set('w:docGrid', { 'w:linePitch': value.u16(0) }),
  28720: ({ to }, value) => to.set('w:docGrid', { 'w:charSpace': value.i32(0) }),
  20530: ({ to }, value) =>
    to.set('w:docGrid', { 'w:type': ['default', 'linesAndChars', 'lines', 'snapToChars'][value.u16(0)] }),
  20531: ({ to }, value) => to.value('w:textDirection', textDirections[value.u16(0)]),
  12347: note('w:footnotePr', 'w:pos', (value) => [undefined, 'pageBottom', 'beneathText'][value.u8(0)]),
  12348: note('w:footnotePr', 'w:numRestart', (value) => restarts[value.u8(0)]),
  12350: note('w:endnotePr', 'w:numRestart', (value) => restarts[value.u8(0)]),
  20543: note('w:footnotePr', 'w:numStart', (value) => Math.max(value.u16(0), 1)),
  20545: note('w:endnotePr', 'w:numStart', (value) => Math.max(value.u16(0), 1)),
  20544: note('w:footnotePr', 'w:numFmt', (value) => numberFormat(value.u16(0))),
  20546: note('w:endnotePr', 'w:numFmt', (value) => numberFormat(value.u16(0))),
};

/** The properties of a section from its list; what a list leaves out has the values of the format. */
export function readSection(list: Bytes): { properties: XmlElement; changed: SectionChange | undefined } {
  const each = (take: TakeProperty): void => eachProperty(list, take);
  const { properties, change } = read(each);
  const before = change && beforeChange(each, wall);
  return { properties, changed: before && { ...change, before: read(before).properties } };
}

function read(each: (take: TakeProperty) => void): { properties: XmlElement } & Pick<Section, 'change'> {
  const to = new Properties();
  to.set('w:pgSz', { 'w:w': 12240, 'w:h': 15840 });
  to.set('w:pgMar', {
    'w:top': 1440,
    'w:right': 1800,
    'w:bottom': 1440,
    'w:left': 1800,
    'w:header': 720,
    'w:footer': 720,
    'w:gutter': 0,
  });
  to.set('w:cols', { 'w:space': 720 });
  const columns = { widths: new Map<number, number>(), gaps: new Map<number, number>(), isEven: true };
  const section: Section = { to, columns, borders: {}, page: {}, restarts: false, firstNumber: 1 };
  each((code, value) => rules[code]?.(section, value));
  if (section.restarts) to.set('w:pgNumType', { 'w:start': section.firstNumber });
  if (!columns.isEven && columns.widths.size > 0) {
    const element = to.obtain('w:cols');
    element.set('w:equalWidth', 0);
    element.children = [...columns.widths].map(([index, width]) =>
      xml('w:col', { 'w:w': width, 'w:space': columns.gaps.get(index) ?? 0 }),
    );
  }
  const borders = ['w:top', 'w:left', 'w:bottom', 'w:right'].flatMap((side) =>
    section.borders[side] ? [xml(side, section.borders[side])] : [],
  );
  if (borders.length > 0) {
    to.set('w:pgBorders', section.page);
    to.obtain('w:pgBorders').children = borders;
  }
  // Numbered lines need a step: without one there are none.
  if (!Number(to.get('w:lnNumType')?.get('w:countBy'))) to.remove('w:lnNumType');
  return { properties: to.toXml('w:sectPr', order)!, ...(section.change && { change: section.change }) };
}
