/*
 * Turns the cell styles of an OpenDocument spreadsheet into the style sheet of a SpreadsheetML
 * workbook. Small functions build font, fill, border, alignment and protection elements from style
 * properties, and the class gathers them in shared lists, so that a cell format mostly consists of
 * numbers pointing into those lists. Callers get such a number from format for a cell or from
 * difference for a condition, and both may add to the lists. The tree from root shows the lists as
 * they stand at that moment, so it has to be asked for after the last of those calls.
 */
import { named } from '#pravik/common/base/named.ts';
import { ElementPool } from '../../xml/ElementPool.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { type BorderLine, borderLine, hexColor, points } from '../base/measures.ts';
import type { OdfStyle, Properties, StyleSheet } from '../base/StyleSheet.ts';
import { lookOf, type Script } from '../base/scripts.ts';
import { formatCode } from './numberFormats.ts';

/**
 * The rgb attribute takes alpha first, so FF makes the color opaque: 336699 becomes FF336699.
 */
const rgb = (color: string): string => `FF${color}`;

/**
 * With isPart no size of 10 and no Arial are filled in, so a partial font doesn't override what it
 * doesn't mention. The name also decides the tag of the family: rFont inside rPr, name elsewhere.
 */
export function fontElement(
  properties: Properties,
  styles: StyleSheet,
  name = 'font',
  isPart = false,
  script: Script = '',
): XmlElement {
  const get = (key: string): string | undefined => properties.get(key);
  const flag = (key: string, isOn: boolean): XmlElement | undefined => (isOn ? xml(key) : undefined);
  const line = get('style:text-underline-style') ?? 'none';
  const underline =
    line === 'none' ? undefined : xml('u', get('style:text-underline-type') === 'double' ? { val: 'double' } : {});
  const color = hexColor(properties.textColor());
  const raised = (get('style:text-position') ?? '').split(' ')[0]!;
  // The first word is a keyword or a percentage: "super 58%" and "33% 58%" are raised, "sub 58%"
  // and "-33% 58%" lowered, and "0% 100%" matches neither, so nothing is written.
  const align = /^(super|[1-9])/.test(raised) ? 'superscript' : /^(sub|-)/.test(raised) ? 'subscript' : undefined;
  const { weight = '', style = '', size = isPart ? undefined : 10 } = lookOf(properties, script);
  const family = styles.font(properties) ?? (isPart ? undefined : 'Arial');
  // Numeric weights are bold from 600 on; an empty weight becomes 0 and a word becomes NaN, and
  // both fail that comparison. Sizes keep one decimal: 10.54 becomes 10.5.
  return xml(
    name,
    {},
    flag('b', weight === 'bold' || Number(weight) >= 600),
    flag('i', ['italic', 'oblique'].includes(style)),
    flag('outline', get('style:text-outline') === 'true'),
    flag('shadow', (get('fo:text-shadow') ?? 'none') !== 'none'),
    flag('strike', (get('style:text-line-through-style') ?? 'none') !== 'none'),
    color ? xml('color', { rgb: rgb(color) }) : undefined,
    size ? xml('sz', { val: Math.round(size * 10) / 10 }) : undefined,
    underline,
    align ? xml('vertAlign', { val: align }) : undefined,
    family ? xml(name === 'rPr' ? 'rFont' : 'name', { val: family }) : undefined,
  );
}

function fillElement(properties: Properties, isDifference = false): XmlElement | undefined {
  const color = hexColor(properties.get('fo:background-color'));
  if (!color) return undefined;
  // A solid fill takes its color from fgColor in a cell format, but from bgColor in a differential
  // one.
  const shade = xml(isDifference ? 'bgColor' : 'fgColor', { rgb: rgb(color) });
  return xml('fill', {}, xml('patternFill', { patternType: 'solid' }, shade));
}

function sideElement(name: string, line: BorderLine | undefined): XmlElement {
  if (!line || line.width === 0) return xml(name);
  // The limits belong to the class between them: 2.5 is thick, exactly 2 is medium, exactly 1.2
  // and 0.3 are thin, and 0.2 is hair.
  const weight = line.width > 2 ? 'thick' : line.width > 1.2 ? 'medium' : line.width < 0.3 ? 'hair' : 'thin';
  // Medium and thick lines share the heavier name: at a width of 1.5, dashDot becomes
  // mediumDashDot. Thin and hair lines keep the plain one.
  const ofDashes = (name: string): string =>
    /^(medium|thick)$/.test(weight) ? `medium${name[0]!.toUpperCase()}${name.slice(1)}` : name;
  const dashes = named({
    ...{ double: 'double', dotted: 'dotted', dashed: ofDashes('dashed'), 'fine-dashed': 'dashed' },
    ...{ 'dash-dot': ofDashes('dashDot'), 'dash-dot-dot': ofDashes('dashDotDot') },
  });
  // A style without an entry, such as solid, is told by its weight alone. Double, dotted and
  // fine-dashed lines have one name for all widths, so their width is lost.
  const style = dashes[line.style] ?? weight;
  return xml(name, { style }, xml('color', { rgb: rgb(line.color) }));
}

function borderElement(properties: Properties): XmlElement {
  const side = (name: string): XmlElement => sideElement(name, borderLine(properties.side('fo:border', name)));
  const falling = borderLine(properties.get('style:diagonal-tl-br'));
  const rising = borderLine(properties.get('style:diagonal-bl-tr'));
  // One element describes the diagonals of both directions, so two different lines can't both keep
  // their look: the falling one wins if it has a width. The flags below still tell which
  // directions are drawn.
  const slanted = falling?.width ? falling : rising;
  return xml(
    'border',
    { diagonalUp: rising?.width ? 1 : undefined, diagonalDown: falling?.width ? 1 : undefined },
    [side('left'), side('right'), side('top'), side('bottom')],
    slanted?.width ? sideElement('diagonal', slanted) : undefined,
  );
}

const horizontal: Readonly<Record<string, string>> = named({
  start: 'left',
  end: 'right',
  left: 'left',
  right: 'right',
  center: 'center',
  justify: 'justify',
});
const readingOrders: Readonly<Record<string, number>> = named({ 'lr-tb': 1, lr: 1, 'rl-tb': 2, rl: 2 });
/**
 * There is no entry for bottom, as that is what the target format assumes without the attribute.
 */
const vertical: Readonly<Record<string, string>> = named({ top: 'top', middle: 'center', justify: 'justify' });

function alignment(cell: Properties, paragraph: Properties, hasLines = false): XmlElement | undefined {
  const isGiven = cell.get('style:text-align-source') !== 'value-type';
  // Repeated content goes before any alignment. Where the kind of value decides, the attribute
  // stays away, so that numbers and texts take their usual sides.
  const align =
    cell.get('style:repeat-content') === 'true'
      ? 'fill'
      : isGiven
        ? horizontal[paragraph.get('fo:text-align') ?? '']
        : undefined;
  const turn = Math.round(Number.parseFloat(cell.get('style:rotation-angle') ?? '0')) || 0;
  // The target counts 0 to 90 for upward turns and 91 to 180 for downward ones. So 30 stays 30,
  // while 330 becomes -30 here and 120 below, and 270 becomes -90 and then 180. Upward turns
  // beyond 90 are held at 90.
  const turned = turn > 180 ? turn - 360 : turn;
  // One step of indent stands for 10 points, up to 250 steps: a margin of 25 points gives 3. It is
  // written for left and right alignment alone.
  const indent = Math.min(Math.round((points(paragraph.side('fo:margin', 'left')) ?? 0) / 10), 250);
  const attributes = {
    horizontal: align,
    vertical: vertical[cell.get('style:vertical-align') ?? ''],
    textRotation:
      cell.get('style:direction') === 'ttb'
        ? 255
        : turned < 0
          ? Math.min(90 - turned, 180)
          : Math.min(turned, 90) || undefined,
    wrapText: hasLines || cell.get('fo:wrap-option') === 'wrap' ? 1 : undefined,
    indent: (align === 'left' || align === 'right') && indent > 0 ? indent : undefined,
    shrinkToFit: cell.get('style:shrink-to-fit') === 'true' ? 1 : undefined,
    readingOrder: readingOrders[cell.get('style:writing-mode') ?? paragraph.get('style:writing-mode') ?? ''],
  };
  return Object.values(attributes).some((value) => value !== undefined) ? xml('alignment', attributes) : undefined;
}

/** What a protected sheet keeps people from. */
function protection(cell: Properties): XmlElement | undefined {
  const kinds = (cell.get('style:cell-protect') ?? 'protected').split(/\s+/);
  const isHidden = kinds.includes('hidden-and-protected') || kinds.includes('formula-hidden');
  const isLocked = kinds.includes('protected') || kinds.includes('hidden-and-protected');
  // Cells are locked by default in the target too, so plain protection needs no element. With
  // "formula-hidden" alone the cell is unlocked and hidden; with "protected formula-hidden" just
  // the hidden attribute is written.
  if (isLocked && !isHidden) return undefined;
  return xml('protection', { locked: isLocked ? undefined : 0, hidden: isHidden ? 1 : undefined });
}

const usualStyle = 'Default';
/** Where a document shows more decimals of its numbers, people don't miss the others. */
const fewDecimals = 4;
/** The numbers of the formats that values of a kind have by themselves. */
const usualFormats: Readonly<Record<string, number | undefined>> = named({ date: 14, time: 46, percentage: 10 });
/** Styles that both formats have from the start, and their numbers here. */
const builtIn: Readonly<Record<string, number>> = named({
  ...{ Good: 26, Bad: 27, Neutral: 28, Note: 10, Hyperlink: 8, 'Heading 1': 16, 'Heading 2': 17, 'Heading 3': 18 },
});

/** The formats of cells, each made of lists of fonts, fills, borders and number formats. */
export class CellStyles {
  private readonly styles: StyleSheet;
  private readonly fonts = new ElementPool();
  private readonly fills = new ElementPool();
  private readonly borders = new ElementPool();
  private readonly formats = new ElementPool();
  /** The styles that people see, by their names. */
  private readonly named = new Map<string, { readonly element: XmlElement; readonly place: number }>();
  /**
   * Unlike formats, these are not looked up again: each call of difference adds one.
   */
  private readonly differences: XmlElement[] = [];
  private readonly codes = new Map<string, number>();
  private readonly known = new Map<string, number>();

  /** How many decimals numbers without a format show at most. */
  private readonly mostDecimals: number;

  constructor(styles: StyleSheet) {
    this.styles = styles;
    const usual = styles.properties('table-cell', undefined, 'table-cell');
    const places = Number.parseInt(usual.get('style:decimal-places') ?? '', 10);
    // A missing number parses to NaN and fails both comparisons, so it means no limit, as 5
    // decimals or more do.
    this.mostDecimals = places >= 0 && places <= fewDecimals ? places : Infinity;
    // The target format reserves the first two fills for none and gray125, so they go in before
    // any other. A fillId of 0 then means no fill.
    this.fills.add(xml('fill', {}, xml('patternFill', { patternType: 'none' })));
    this.fills.add(xml('fill', {}, xml('patternFill', { patternType: 'gray125' })));
    // This needs mostDecimals and the two fills, so it comes last. It puts the font and border of
    // the usual style first in their lists, where the zeros in root point.
    this.format(usualStyle);
  }

  /**
   * The result 0 means the general format, and look takes it as the sign to go by the kind of
   * value instead.
   */
  private code(name: string | undefined, usual?: string): number {
    const code = formatCode(this.styles, name) ?? usual;
    if (!code) return 0;
    // Numbers below 164 belong to built-in formats. The first code gets 164, the next new one 165,
    // and a repeated code keeps its number.
    if (!this.codes.has(code)) this.codes.set(code, 164 + this.codes.size);
    return this.codes.get(code)!;
  }

  private look(
    name: string,
    xfId?: number,
    script?: Script,
    hasLines?: boolean,
    valueType = '',
    usual?: string,
  ): XmlElement {
    const { styles } = this;
    const letters = styles.properties('table-cell', name, 'text');
    const cell = styles.properties('table-cell', name, 'table-cell');
    // The format of the style itself goes first, then the rounding code, then the number for the
    // kind of value, and 0 if none applies.
    const numFmtId =
      this.code(styles.attribute('table-cell', name, 'style:data-style-name'), usual) || (usualFormats[valueType] ?? 0);
    const fill = fillElement(cell);
    const locked = protection(cell);
    const align = alignment(cell, styles.properties('table-cell', name, 'paragraph'), hasLines);
    return xml(
      'xf',
      {
        numFmtId,
        fontId: this.fonts.add(fontElement(letters, styles, 'font', false, script)),
        fillId: fill ? this.fills.add(fill) : 0,
        borderId: this.borders.add(borderElement(cell)),
        xfId,
        ...{ applyNumberFormat: 1, applyFont: 1, applyFill: 1, applyBorder: 1, applyAlignment: 1 },
        applyProtection: locked && 1,
      },
      align,
      locked,
    );
  }

  /** The place of the style that people know for a format: the usual one is the first. */
  private styleOf(name: string): number {
    const common = this.styles.chain('table-cell', name).find((style) => !style.isAutomatic);
    if (!common || common.name === usualStyle) return 0;
    let known = this.named.get(common.name);
    // Places start at 1 because root writes the Normal style ahead of these. A Map keeps the order
    // of insertion, so the third style gets 3 and is also written at index 3.
    if (!known) {
      known = { element: this.look(common.name), place: this.named.size + 1 };
      this.named.set(common.name, known);
    }
    return known.place;
  }

  /**
   * @param script that of the text in the cell
   * @param hasLines whether the text has several lines: here they are seen in cells that may break lines alone
   * @param valueType that of the value: a date is seen as one also where no format says so
   * @param value a number, which may have more decimals than the document shows
   */
  format(name: string, script: Script = '', hasLines = false, valueType = '', value = 0): number {
    const usual = this.isRounded(value) ? (0).toFixed(this.mostDecimals) : undefined;
    // The key has to hold whatever changes the result of look, or cells would share a wrong
    // format. The value itself is left out: with two decimals, 3.14159 and 2.71828 both add just
    // 0.00.
    const key = `${name}${script}${hasLines ? '\n' : ''}${usual ?? usualFormats[valueType] ?? ''}`;
    const known = this.known.get(key);
    if (known !== undefined) return known;
    const place = this.formats.add(this.look(name, this.styleOf(name), script, hasLines, valueType, usual));
    this.known.set(key, place);
    return place;
  }

  /** A number that would round to nothing is seen as it is. */
  private isRounded(value: number): boolean {
    // An unlimited count has to leave here, since toFixed throws a RangeError for Infinity.
    if (Number.isInteger(value) || this.mostDecimals === Infinity) return false;
    // With two decimals 3.14159 becomes 3.14 and counts as rounded, 2.5 stays equal and doesn't,
    // and 0.001 becomes 0 and keeps its digits.
    const shown = Number(value.toFixed(this.mostDecimals));
    return shown !== value && shown !== 0;
  }

  /** What a condition changes about a cell. Some name the style as people see it. */
  difference(name: string): number {
    const { styles } = this;
    const isShown = ({ node }: OdfStyle): boolean => node.get('style:display-name') === name;
    const own = styles.style('table-cell', name) ?? styles.commonStyles('table-cell').find(isShown);
    // Without the usual style, just what the condition itself brings is left.
    const chain = styles.chain('table-cell', own?.name ?? name).filter((style) => style.name !== usualStyle);
    const letters = styles.gather(chain, 'text');
    const cell = styles.gather(chain, 'table-cell');
    const code = formatCode(styles, chain[0]?.node.get('style:data-style-name'));
    // borderElement returns an element even when no side is given, so without this check every
    // condition would carry a border.
    const hasBorder = ['left', 'right', 'top', 'bottom'].some((side) => cell.side('fo:border', side));
    const font = letters.isEmpty ? undefined : fontElement(letters, styles, 'font', true);
    return (
      this.differences.push(
        xml(
          'dxf',
          {},
          font && font.children.length > 0 ? font : undefined,
          code
            ? xml('numFmt', { numFmtId: this.code(chain[0]?.node.get('style:data-style-name')), formatCode: code })
            : undefined,
          fillElement(cell, true),
          hasBorder ? borderElement(cell) : undefined,
        ),
      ) - 1
    );
  }

  root(): XmlElement {
    // Styles that no cell uses are added too, unless they hold conditions. This can add fonts,
    // fills, borders and codes, so it must run before the lists are written.
    for (const { name, node } of this.styles.commonStyles('table-cell'))
      if (!node.child('style:map')) this.styleOf(name);
    /** The last number behind each name: no two styles have one name, whatever their capitals. */
    const taken = new Map([['normal', 1]]);
    const named = [...this.named].map(([name, { place: xfId }]) => {
      const shown = this.styles.style('table-cell', name)?.node.get('style:display-name') ?? name;
      const key = shown.toLowerCase();
      let own = shown;
      let last = taken.get(key) ?? 1;
      // Normal is taken from the start, so a style shown as "normal" becomes "normal 2". Of
      // "Total", "total" and "TOTAL", the later ones become "total 2" and "TOTAL 3".
      while (taken.has(own.toLowerCase())) own = `${shown} ${++last}`;
      taken.set(own.toLowerCase(), 1).set(key, last);
      // The final name counts, capitals included: "Good" gets 26, but "Good 2" gets no number.
      const builtinId = builtIn[own];
      return xml('cellStyle', { name: own, xfId, builtinId, customBuiltin: builtinId && 1 });
    });
    const codes = [...this.codes].map(([formatCode, numFmtId]) => xml('numFmt', { numFmtId, formatCode }));
    // The schema fixes the order of these children. The plain xf at the head of cellStyleXfs
    // belongs to Normal, hence the count of one more than the named styles.
    return xml(
      'styleSheet',
      {},
      codes.length > 0 ? xml('numFmts', { count: codes.length }, codes) : undefined,
      this.fonts.list('fonts'),
      this.fills.list('fills'),
      this.borders.list('borders'),
      xml(
        'cellStyleXfs',
        { count: named.length + 1 },
        xml('xf', { numFmtId: 0, fontId: 0, fillId: 0, borderId: 0 }),
        [...this.named.values()].map(({ element }) => element),
      ),
      this.formats.list('cellXfs'),
      xml(
        'cellStyles',
        { count: named.length + 1 },
        xml('cellStyle', { name: 'Normal', xfId: 0, builtinId: 0 }),
        named,
      ),
      xml('dxfs', { count: this.differences.length }, this.differences),
    );
  }
}
