import { aStandartNumFormats } from '#pravik/cell/styles/standardNumFormats.ts';
import { elementToText, type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Cursor } from './Cursor.ts';
import type { ColorAttributes, Colors } from './colors.ts';
import { automaticColor, type CellFormat, type Font, type FormatColor, type Side } from './formats.ts';

const patterns = [
  ...['none', 'solid', 'mediumGray', 'darkGray', 'lightGray', 'darkHorizontal', 'darkVertical', 'darkDown', 'darkUp'],
  ...['darkGrid', 'darkTrellis', 'lightHorizontal', 'lightVertical', 'lightDown', 'lightUp', 'lightGrid'],
  ...['lightTrellis', 'gray125', 'gray0625'],
];
const lines = [
  ...['none', 'thin', 'medium', 'dashed', 'dotted', 'thick', 'double', 'hair', 'mediumDashed', 'dashDot'],
  ...['mediumDashDot', 'dashDotDot', 'mediumDashDotDot', 'slantDashDot'],
];
const horizontals = ['general', 'left', 'center', 'right', 'fill', 'justify', 'centerContinuous', 'distributed'];
const verticals = ['top', 'center', 'bottom', 'justify', 'distributed'];
const underlines: Readonly<Record<number, string | undefined>> = {
  1: 'single',
  2: 'double',
  33: 'singleAccounting',
  34: 'doubleAccounting',
};
const builtInStyles = [
  ...['Normal', 'RowLevel_', 'ColLevel_', 'Comma', 'Currency', 'Percent', 'Comma [0]', 'Currency [0]'],
  ...['Hyperlink', 'Followed Hyperlink'],
];

/** A list whose equal entries stand there once. */
class Entries {
  readonly elements: XmlElement[] = [];
  private readonly numbers = new Map<string, number>();

  add(element: XmlElement): number {
    const key = elementToText(element);
    const known = this.numbers.get(key);
    if (known !== undefined) return known;
    this.numbers.set(key, this.elements.length);
    return this.elements.push(element) - 1;
  }
}

const list = (name: string, children: readonly XmlElement[]): XmlElement | undefined =>
  children.length > 0 ? xml(name, { count: children.length }, children) : undefined;

const isSet = (value: boolean): 1 | undefined => (value ? 1 : undefined);

export interface NamedStyle {
  format: number;
  /** The number and the level of a style that every program has. */
  builtIn?: readonly [number: number, level: number];
  name?: string;
}

/** Makes the part of styles. Cells call their formats by the numbers that they had in the file. */
export class Styles {
  readonly fonts: Font[] = [];
  readonly numberFormats = new Map<number, string>();
  readonly formats: CellFormat[] = [];
  readonly named: NamedStyle[] = [];
  private readonly colors: Colors;
  private readonly fontEntries = new Entries();
  private readonly fills = new Entries();
  private readonly borders = new Entries();
  private readonly differences = new Entries();

  constructor(colors: Colors) {
    this.colors = colors;
  }

  /** Whether a cell or a format names what is not there. */
  hasLosses = false;

  /** The number of a cell's format: nothing for a cell without one. */
  formatOf(number: number): number | undefined {
    if (number >= this.formats.length && number > 0) this.hasLosses = true;
    return number > 0 && number < this.formats.length ? number : undefined;
  }

  /** No font has the number 4. */
  font(number: number): Font | undefined {
    return this.fonts[number > 4 ? number - 1 : number];
  }

  numberFormat(number: number): string | undefined {
    return this.numberFormats.get(number) ?? aStandartNumFormats[number];
  }

  readStyle(body: Cursor): void {
    const field = body.short();
    const format = field & 0xfff;
    if (field & 0x8000) this.named.push({ format, builtIn: [body.byte(), body.byte()] });
    else this.named.push({ format, name: body.text(body.form.isOld ? 1 : 2) });
  }

  private color(name: string, color: FormatColor): XmlElement {
    return xml(name, typeof color === 'number' ? this.colors.attributes(color) : color);
  }

  /** What a font says, for a cell or for a piece of a text. */
  fontParts(font: Font, nameElement: 'name' | 'rFont', own?: ColorAttributes): XmlElement[] {
    const color = own ?? font.color;
    const parts: (XmlElement | false)[] = [
      font.weight >= 600 && xml('b'),
      font.isItalic && xml('i'),
      font.isStruck && xml('strike'),
      font.isOutlined && xml('outline'),
      font.hasShadow && xml('shadow'),
      font.underline !== 0 && this.underline(font.underline),
      font.offset !== 0 && xml('vertAlign', { val: font.offset === 1 ? 'superscript' : 'subscript' }),
      xml('sz', { val: font.size / 20 }),
      color !== automaticColor && this.color('color', color),
      xml(nameElement, { val: font.name }),
      font.family !== 0 && xml('family', { val: font.family }),
      font.charset > 1 && xml('charset', { val: font.charset }),
    ];
    return parts.filter((part) => part !== false);
  }

  private side(name: string, { style, color }: Side): XmlElement {
    return style === 0 ? xml(name) : xml(name, { style: lines[style] ?? 'thin' }, this.color('color', color));
  }

  private border(format: CellFormat): XmlElement {
    const attributes = {
      diagonalUp: isSet((format.diagonals & 2) !== 0),
      diagonalDown: isSet((format.diagonals & 1) !== 0),
    };
    const sides = (['left', 'right', 'top', 'bottom', 'diagonal'] as const).map((name) =>
      this.side(name, format[name]),
    );
    return xml('border', attributes, sides);
  }

  private fill({ pattern, foreground, background, gradient }: CellFormat): XmlElement {
    if (gradient) return xml('fill', {}, gradient);
    const patternType = patterns[pattern] ?? 'solid';
    if (pattern === 0) return xml('fill', {}, xml('patternFill', { patternType }));
    const colors = [this.color('fgColor', foreground), this.color('bgColor', background)];
    return xml('fill', {}, xml('patternFill', { patternType }, colors));
  }

  private format(format: CellFormat, xfId: number | undefined): XmlElement {
    const { font, numberFormat, horizontal, vertical, rotation, indent, readingOrder } = format;
    const ownFont = this.font(font) ?? this.fonts[0];
    if (!this.font(font)) this.hasLosses = true;
    const fontId = ownFont
      ? this.fontEntries.add(xml('font', {}, this.fontParts(ownFont, 'name', format.textColor)))
      : 0;
    const fillId = this.fills.add(this.fill(format));
    const borderId = this.borders.add(this.border(format));
    const alignment = xml('alignment', {
      horizontal: horizontal === 0 ? undefined : horizontals[horizontal],
      vertical: vertical === 2 ? undefined : verticals[vertical],
      textRotation: rotation || undefined,
      wrapText: isSet(format.isWrapped),
      indent: indent || undefined,
      shrinkToFit: isSet(format.isShrunk),
      readingOrder: readingOrder || undefined,
    });
    const protection = xml('protection', { locked: format.isLocked ? undefined : 0, hidden: isSet(format.isHidden) });
    const hasAlignment = alignment.attributes.length > 0;
    const hasProtection = protection.attributes.length > 0;
    return xml(
      'xf',
      {
        ...{ numFmtId: numberFormat, fontId, fillId, borderId, xfId },
        applyNumberFormat: isSet(numberFormat !== 0),
        applyFont: isSet(fontId !== 0),
        applyFill: isSet(fillId !== 0),
        applyBorder: isSet(borderId !== 0),
        applyAlignment: isSet(hasAlignment),
        applyProtection: isSet(hasProtection),
      },
      hasAlignment ? alignment : undefined,
      hasProtection ? protection : undefined,
    );
  }

  /** Keeps what a condition changes in a cell, and gives its number. */
  addDifference(difference: XmlElement): number {
    return this.differences.add(difference);
  }

  /** A border's side, a font or a fill of a condition names its colour like any other. */
  indexedColor(name: string, index: number): XmlElement {
    return this.color(name, index);
  }

  underline(kind: number): XmlElement {
    return xml('u', { val: kind ? (underlines[kind] ?? 'single') : 'none' });
  }

  lineName(style: number): string {
    return lines[style] ?? 'thin';
  }

  patternName(pattern: number): string {
    return patterns[pattern] ?? 'solid';
  }

  toXml(): XmlElement {
    const { fontEntries, fills, borders, formats } = this;
    const first = this.fonts[0];
    if (first) fontEntries.add(xml('font', {}, this.fontParts(first, 'name')));
    for (const patternType of ['none', 'gray125']) fills.add(xml('fill', {}, xml('patternFill', { patternType })));
    const noSides = ['left', 'right', 'top', 'bottom', 'diagonal'].map((name) => xml(name));
    borders.add(xml('border', {}, noSides));
    const styleNumbers = new Map<number, number>();
    const styleFormats: XmlElement[] = [];
    formats.forEach((format, index) => {
      if (format.isStyle) styleNumbers.set(index, styleFormats.push(this.format(format, undefined)) - 1);
    });
    const cellFormats = formats.map((format, index) =>
      this.format(format, styleNumbers.get(format.isStyle ? index : format.parent) ?? 0),
    );
    const numbers = [...this.numberFormats].map(([numFmtId, formatCode]) => xml('numFmt', { numFmtId, formatCode }));
    return xml(
      'styleSheet',
      {},
      list('numFmts', numbers),
      list('fonts', fontEntries.elements),
      list('fills', fills.elements),
      list('borders', borders.elements),
      list('cellStyleXfs', styleFormats),
      list('cellXfs', cellFormats),
      list('cellStyles', this.namedStyles(styleNumbers)),
      list('dxfs', this.differences.elements),
    );
  }

  private namedStyles(numbers: ReadonlyMap<number, number>): XmlElement[] {
    const names = new Set<string>();
    return this.named.flatMap(({ format, builtIn, name }) => {
      const xfId = numbers.get(format);
      const [builtinId, level = 0] = builtIn ?? [];
      const isLevel = builtinId === 1 || builtinId === 2;
      const ownName = name ?? `${builtInStyles[builtinId ?? 0] ?? `Style ${builtinId}`}${isLevel ? level + 1 : ''}`;
      if (xfId === undefined || names.has(ownName)) return [];
      names.add(ownName);
      return xml('cellStyle', { name: ownName, xfId, builtinId, iLevel: isLevel ? level : undefined });
    });
  }
}
