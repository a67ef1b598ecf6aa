/*
 * Turns the named styles of a plain XML workbook into the numbered looks of a newer one. placeOf()
 * takes a style's id and gives the number that cells, rows and columns write; the first request
 * builds the look, later ones find it in a map. To build it, the style and its parents form a
 * chain, and a Part function answers for single attributes from that chain. The functions for
 * font, fill, border and alignment each make one element from such answers. Pieces of rich text
 * and conditional formats use the same class, for fonts within a cell and for differences.
 */
import { named } from '#pravik/common/base/named.ts';
import { readColor, readDeclarations } from '../pictures/svg/svgStyle.ts';
import { NewStyles } from '../xlsx/newStyles.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { isOn } from './SheetReader.ts';
import type { FontChange } from './texts.ts';

/** The formats that have names there. */
const formats: Readonly<Record<string, string>> = named({
  ...{ General: 'General', 'General Number': 'General', 'Long Date': 'd\\ mmmm\\ yyyy' },
  ...{ 'Medium Date': 'd-mmm-yy', 'Long Time': 'h:mm:ss AM/PM', 'Medium Time': 'h:mm AM/PM' },
  ...{ 'Short Time': 'h:mm', Currency: '"$"#,##0.00', 'Euro Currency': '[$€-2] #,##0.00', Fixed: '0.00' },
  ...{ Standard: '#,##0.00', Percent: '0.00%', Scientific: '0.00E+00', 'Yes/No': '"Yes";"Yes";"No"' },
  ...{ 'True/False': '"True";"True";"False"', 'On/Off': '"On";"On";"Off"' },
});
/**
 * Words that are not in these tables give undefined, and their attribute is then left out.
 */
const horizontal: Readonly<Record<string, string>> = named({
  ...{ Left: 'left', Center: 'center', Right: 'right', Fill: 'fill', Justify: 'justify' },
  ...{ CenterAcrossSelection: 'centerContinuous', Distributed: 'distributed' },
});
const vertical: Readonly<Record<string, string>> = named({
  ...{ Top: 'top', Center: 'center', Justify: 'justify', Distributed: 'distributed' },
});
const patterns: Readonly<Record<string, string>> = named({
  ...{ Solid: 'solid', Gray75: 'darkGray', Gray50: 'mediumGray', Gray25: 'lightGray', Gray125: 'gray125' },
  ...{ Gray0625: 'gray0625', HorzStripe: 'darkHorizontal', VertStripe: 'darkVertical', DiagStripe: 'darkUp' },
  ...{ ReverseDiagStripe: 'darkDown', DiagCross: 'darkGrid', ThickDiagCross: 'darkTrellis' },
  ...{ ThinHorzStripe: 'lightHorizontal', ThinVertStripe: 'lightVertical', ThinDiagStripe: 'lightUp' },
  ...{ ThinReverseDiagStripe: 'lightDown', ThinHorzCross: 'lightGrid', ThinDiagCross: 'lightTrellis' },
});
/** Lines by their kind; the second one is that of thick ones. */
const lines: Readonly<Record<string, readonly [thin: string, thick: string]>> = named({
  Dash: ['dashed', 'mediumDashed'],
  DashDot: ['dashDot', 'mediumDashDot'],
  DashDotDot: ['dashDotDot', 'mediumDashDotDot'],
  Dot: ['dotted', 'dotted'],
  Double: ['double', 'double'],
  SlantDashDot: ['slantDashDot', 'slantDashDot'],
});
/**
 * The index is the weight of an unbroken line, from 0 to 3.
 */
const solidLines = ['hair', 'thin', 'medium', 'thick'];

/** Programs know a few levels of styles at most. */
const mostParents = 10;

/**
 * Asks the chain of a style for one attribute of one of its parts, such as ss:Font.
 */
type Part = (name: string, attribute: string) => string | undefined;

/**
 * "#1a2b3c" becomes FF1A2B3C, where FF means opaque. Words such as "Automatic" give undefined, and
 * the caller decides what stands instead.
 */
const colorOf = (color: string | undefined): { rgb: string } | undefined =>
  /^#[\da-f]{6}$/i.test(color ?? '') ? { rgb: `FF${color!.slice(1).toUpperCase()}` } : undefined;

function fontOf(part: Part, change: FontChange = {}): XmlElement {
  // What a piece of text changes goes before what the style says.
  const get = (name: string): string | undefined => change[name] ?? part('ss:Font', name);
  const color = colorOf(get('ss:Color'));
  const line = get('ss:Underline') ?? 'None';
  const place = get('ss:VerticalAlign');
  return xml(
    'font',
    {},
    isOn(get('ss:Bold')) ? xml('b') : undefined,
    isOn(get('ss:Italic')) ? xml('i') : undefined,
    isOn(get('ss:StrikeThrough')) ? xml('strike') : undefined,
    color && xml('color', color),
    xml('sz', { val: Number(get('ss:Size')) || 10 }),
    line === 'None' ? undefined : xml('u', line.startsWith('Double') ? { val: 'double' } : {}),
    place && place !== 'None' ? xml('vertAlign', { val: place.toLowerCase() }) : undefined,
    xml('name', { val: get('ss:FontName') ?? 'Arial' }),
  );
}

function fillOf(part: Part): XmlElement | undefined {
  // No pattern, or one that is not in the table, means no fill, even where a color is given.
  const patternType = patterns[part('ss:Interior', 'ss:Pattern') ?? ''];
  if (!patternType) return undefined;
  const [ground, ink] = ['ss:Color', 'ss:PatternColor'].map((name) => colorOf(part('ss:Interior', name)));
  const isSolid = patternType === 'solid';
  // In a solid fill the newer format takes the visible color from fgColor. In other patterns
  // fgColor is the color of the lines or dots, and the ground goes to bgColor.
  const front = isSolid ? ground : ink;
  return xml(
    'fill',
    {},
    xml(
      'patternFill',
      { patternType },
      front && xml('fgColor', front),
      ground && !isSolid ? xml('bgColor', ground) : undefined,
    ),
  );
}

function borderOf(given: XmlElement | undefined): XmlElement {
  // The sides stand in the order of the schema, and a side without a line is written as an empty
  // element.
  const sides = ['Left', 'Right', 'Top', 'Bottom'].map((position) => {
    const side = given?.children.find((one) => one.get('ss:Position') === position);
    const weight = Number(side?.get('ss:Weight') ?? 0);
    const kind = side?.get('ss:LineStyle') ?? 'None';
    const name = position.toLowerCase();
    if (kind === 'None') return xml(name);
    // Dash with weight 2 gives mediumDashed. Continuous is not in the table, so its weight picks
    // the line: 2 gives medium. Weights that the list does not have give thin.
    const style = lines[kind]?.[weight > 1 ? 1 : 0] ?? solidLines[weight] ?? 'thin';
    return xml(name, { style }, xml('color', colorOf(side?.get('ss:Color')) ?? { auto: 1 }));
  });
  return xml('border', {}, sides);
}

function alignmentOf(part: Part): XmlElement | undefined {
  const get = (name: string): string | undefined => part('ss:Alignment', name);
  const turn = Math.round(Number(get('ss:Rotate') ?? 0)) || 0;
  // Turns downwards are counted on from 90 in the newer format: -45 becomes 90 + 45 = 135, while
  // 45 stays. 255 stands for letters one below the other. No turn gives undefined.
  const attributes = {
    horizontal: horizontal[get('ss:Horizontal') ?? ''],
    vertical: vertical[get('ss:Vertical') ?? ''],
    textRotation: isOn(get('ss:VerticalText')) ? 255 : (turn < 0 ? 90 - turn : turn) || undefined,
    wrapText: isOn(get('ss:WrapText')) ? 1 : undefined,
    indent: Number(get('ss:Indent')) || undefined,
    shrinkToFit: isOn(get('ss:ShrinkToFit')) ? 1 : undefined,
  };
  // Without any setting there is no element at all.
  return Object.values(attributes).some((value) => value !== undefined) ? xml('alignment', attributes) : undefined;
}

/** What a condition changes in the look of cells, as CSS says it. */
function differenceOf(css: string): XmlElement {
  const style = readDeclarations(css);
  const colorIn = (text = ''): { rgb: string } | undefined => {
    // The color is a number, so zeros in front have to be put back: 255 is ff, then 0000FF, and
    // FF0000FF with its opacity.
    const found = readColor(text);
    return found && { rgb: `FF${found.color.toString(16).padStart(6, '0').toUpperCase()}` };
  };
  const weight = style['font-weight'];
  const slant = style['font-style'];
  // Within this function the name hides the table of border lines above.
  const lines = style['text-decoration'] ?? '';
  const [color, ground] = [colorIn(style['color']), colorIn(style['background'] ?? style['background-color'])];
  // A weight or slant that is given but plain is written as 0, which takes bold or italic away
  // from the cell. One that is not given leaves the cell's own. flatMap drops the entries that are
  // empty.
  const font = [
    weight && xml('b', { val: Number(weight) >= 600 || weight === 'bold' ? 1 : 0 }),
    slant && xml('i', { val: slant === 'italic' ? 1 : 0 }),
    lines.includes('line-through') && xml('strike'),
    color && xml('color', color),
    lines.includes('underline') && xml('u'),
  ].flatMap((one) => one || []);
  // Unlike in the fill of a cell, the color of a plain ground stands in bgColor here, as
  // differential formats have it.
  return xml('dxf', {}, [
    font.length > 0 ? xml('font', {}, font) : undefined,
    ground && xml('fill', {}, xml('patternFill', {}, xml('bgColor', ground))),
  ]);
}

/** The looks of cells in a workbook of plain XML, each made when a cell asks for it. */
export class XmlStyles extends NewStyles {
  private readonly given: ReadonlyMap<string, XmlElement>;
  /**
   * The numbers of the looks made so far, by the id of their style.
   */
  private readonly places = new Map<string, number>();

  constructor(styles: XmlElement | undefined) {
    super();
    this.given = new Map(styles?.children.map((style) => [style.get('ss:ID') ?? '', style]));
    // Default is made ahead of the looks that cells ask for. A workbook without styles gets one
    // too, from the fallbacks such as Arial in size 10.
    this.placeOf('Default');
  }

  placeOf(id = 'Default'): number {
    // An id that no style has gets an empty chain, and so a look of fallbacks only.
    const place = this.places.get(id) ?? this.add(id);
    this.places.set(id, place);
    return place;
  }

  /** A style, and those that it is made after. */
  private chain(id: string): XmlElement[] {
    const chain: XmlElement[] = [];
    let style = this.given.get(id);
    // Parents may form a ring, and Default comes after itself when it names no parent. A style
    // that is in the chain already ends it.
    while (style && !chain.includes(style) && chain.length < mostParents) {
      chain.push(style);
      style = this.given.get(style.get('ss:Parent') ?? 'Default');
    }
    return chain;
  }

  /** Who says anything of a part says all of it. */
  private partOf(chain: readonly XmlElement[]): Part {
    // The nearest style whose part has attributes answers for the whole part. If it has a font
    // with ss:Bold alone and Default has size 11, the size is undefined here and fontOf writes 10.
    return (name, attribute) =>
      chain
        .find((style) => (style.child(name)?.attributes.length ?? 0) > 0)
        ?.child(name)
        ?.get(attribute);
  }

  /** The font of a piece of a text, in a cell of a style. */
  fontWithin(id = 'Default', change: FontChange): XmlElement {
    // Runs of text have the same children as a font, but for the name, which is called rFont
    // there.
    const { children } = fontOf(this.partOf(this.chain(id)), change);
    return xml(
      'rPr',
      {},
      children.map((one) => (one.name === 'name' ? xml('rFont', { val: one.get('val') }) : one)),
    );
  }

  addDifference(css: string): number {
    return this.differences.add(differenceOf(css));
  }

  private add(id: string): number {
    const chain = this.chain(id);
    const part = this.partOf(chain);
    const fill = fillOf(part);
    // The nearest ss:Borders counts even when it is empty, so a style can take away the lines of
    // its parent.
    const borders = chain.map((style) => style.child('ss:Borders')).find(Boolean);
    const isFree = part('ss:Protection', 'ss:Protected') === '0';
    // A name from the table gives its code; other text is taken as the code itself.
    const format = part('ss:NumberFormat', 'ss:Format') ?? 'General';
    return this.looks.add(
      xml(
        'xf',
        {
          numFmtId: this.formatOf(formats[format] ?? format),
          fontId: this.fonts.add(fontOf(part)),
          fillId: fill ? this.fills.add(fill) : 0,
          borderId: this.borders.add(borderOf(borders)),
          xfId: 0,
          ...{ applyNumberFormat: 1, applyFont: 1, applyFill: 1, applyBorder: 1, applyAlignment: 1 },
          applyProtection: isFree ? 1 : undefined,
        },
        alignmentOf(part),
        isFree ? xml('protection', { locked: 0 }) : undefined,
      ),
    );
  }
}
