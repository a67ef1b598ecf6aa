import { named } from '#pravik/common/base/named.ts';
import { XmlElement, xml } from '../../xml/XmlElement.ts';
import { twips } from '../base/measures.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import { Properties, type StyleSheet } from '../base/StyleSheet.ts';
import { indent } from './paragraphProperties.ts';
import { runProperties } from './runProperties.ts';

const formats: Readonly<Record<string, string>> = named({
  '1': 'decimal',
  a: 'lowerLetter',
  A: 'upperLetter',
  i: 'lowerRoman',
  I: 'upperRoman',
});
/** Numbers of other scripts, which files show by the first ones: "一, 二, 三, ...". */
const scriptFormats: Readonly<Record<string, string>> = named({
  ...{
    一: 'chineseCounting',
    '壹, 贰': 'chineseLegalSimplified',
    壹: 'ideographLegalTraditional',
    壱: 'japaneseLegal',
  },
  ...{ 甲: 'ideographTraditional', 子: 'ideographZodiac', '①': 'decimalEnclosedCircle', '１': 'decimalFullWidth' },
  ...{ ア: 'aiueoFullWidth', イ: 'irohaFullWidth', ｱ: 'aiueo', ｲ: 'iroha' },
  ...{ 가: 'ganada', ㄱ: 'chosung', 일: 'koreanDigital', 하나: 'koreanCounting' },
  ...{
    'أ, ب, ج': 'arabicAbjad',
    أ: 'arabicAlpha',
    א: 'hebrew1',
    ก: 'thaiLetters',
    А: 'russianUpper',
    а: 'russianLower',
  },
  ...{ '01': 'decimalZero', '1st': 'ordinal', One: 'cardinalText', First: 'ordinalText' },
});

export const numberFormat = (format: string | undefined): string | undefined =>
  format
    ? (formats[format] ?? Object.entries(scriptFormats).find(([start]) => format.startsWith(start))?.[1] ?? 'decimal')
    : undefined;

/** Levels that the target knows. */
export const levelCount = 9;

/** Where the text of a level begins, and its label before that, in twips. */
export function levelIndent(level: OdfElement | undefined): { left: number; first: number; isAdded: boolean } {
  const properties = level?.child('style:list-level-properties');
  const label = properties?.child('style:list-level-label-alignment');
  if (label && properties?.get('text:list-level-position-and-space-mode') === 'label-alignment') {
    const left = twips(label.get('fo:margin-left')) ?? 0;
    return { left, first: twips(label.get('fo:text-indent')) ?? 0, isAdded: false };
  }
  const width = twips(properties?.get('text:min-label-width')) ?? 0;
  return { left: (twips(properties?.get('text:space-before')) ?? 0) + width, first: -width, isAdded: true };
}

function labelText(level: OdfElement, number: number): string {
  // Bullets stand alone: many files give them the dot that follows numbers, and no program shows it.
  const bullet = level.get('text:bullet-char');
  if (bullet !== undefined) return bullet;
  if (level.name === 'text:list-level-style-image') return '•';
  if (!numberFormat(level.get('style:num-format'))) {
    return `${level.get('style:num-prefix') ?? ''}${level.get('style:num-suffix') ?? ''}`;
  }
  const form = level.get('loext:num-list-format');
  if (form) return form.replace(/%(\d+)%/g, '%$1');
  const shown = level.count('text:display-levels', 1, number);
  const numbers = Array.from({ length: shown }, (_, at) => `%${number - shown + 1 + at}`);
  return `${level.get('style:num-prefix') ?? ''}${numbers.join('.')}${level.get('style:num-suffix') ?? ''}`;
}

const alignments: Readonly<Record<string, string>> = named({ center: 'center', end: 'right', right: 'right' });

/** @param picture the number of the picture that it has in place of a label */
function levelElement(level: OdfElement, styles: StyleSheet, picture: number | undefined): XmlElement {
  const number = level.count('text:level', 1, levelCount);
  const properties = level.child('style:list-level-properties');
  const label = properties?.child('style:list-level-label-alignment');
  const { left, first } = levelIndent(level);
  const isNumber = numberFormat(level.get('style:num-format'));
  const isLabel = level.get('text:bullet-char') !== undefined || level.name === 'text:list-level-style-image';
  const format = isLabel ? 'bullet' : (isNumber ?? 'none');
  const stop = twips(label?.get('text:list-tab-stop-position'));
  const own = level.child('style:text-properties');
  const letters = new Properties(own ? [own] : []).over(
    styles.gather(styles.chain('text', level.get('text:style-name')), 'text'),
  );
  // Where the label has no room of its own, the text follows at a small distance.
  const suffix = label?.get('text:label-followed-by') ?? (label || first ? 'listtab' : 'space');
  return xml(
    'w:lvl',
    { 'w:ilvl': number - 1 },
    xml('w:start', { 'w:val': level.count('text:start-value', 0, 32_767, 1) }),
    xml('w:numFmt', { 'w:val': format }),
    suffix === 'listtab' ? undefined : xml('w:suff', { 'w:val': suffix === 'space' ? 'space' : 'nothing' }),
    xml('w:lvlText', { 'w:val': labelText(level, number) }),
    picture === undefined ? undefined : xml('w:lvlPicBulletId', { 'w:val': picture }),
    xml('w:lvlJc', { 'w:val': alignments[properties?.get('fo:text-align') ?? ''] ?? 'left' }),
    xml(
      'w:pPr',
      {},
      stop ? xml('w:tabs', {}, xml('w:tab', { 'w:val': 'num', 'w:pos': stop })) : undefined,
      indent(left, undefined, first),
    ),
    xml('w:rPr', {}, runProperties(letters, styles)),
  );
}

/** The lists of the document: each style is a definition, and each list that counts anew an instance of it. */
export class Numbering {
  private readonly definitions = new Map<OdfElement, number>();
  private readonly first = new Map<OdfElement, number>();
  private readonly latest = new Map<OdfElement, number>();
  private readonly byId = new Map<string, number>();
  /** What the next item of a list is at its first level, by the instance. */
  private readonly next = new Map<number, number>();
  private readonly abstracts: XmlElement[] = [];
  private readonly instances: XmlElement[] = [];
  private readonly pictures: XmlElement[] = [];

  /** @param draw the drawing of a picture that stands for a label */
  constructor(private readonly draw: (level: OdfElement) => XmlElement | undefined) {}

  private pictureOf(level: OdfElement): number | undefined {
    const drawing = level.name === 'text:list-level-style-image' ? this.draw(level) : undefined;
    if (!drawing) return undefined;
    return this.pictures.push(xml('w:numPicBullet', { 'w:numPicBulletId': this.pictures.length }, drawing)) - 1;
  }

  get isEmpty(): boolean {
    return this.instances.length === 0;
  }

  /** The levels of a list by their numbers; of several with one number, the first counts. */
  private levels(style: OdfElement): Map<number, OdfElement> {
    const levels = new Map<number, OdfElement>();
    for (const level of style.children) {
      const number = level.count('text:level', 1, 10);
      if (/^text:(list-level-style-|outline-level-style)/.test(level.name) && !levels.has(number))
        levels.set(number, level);
    }
    return levels;
  }

  level(style: OdfElement, depth: number): OdfElement | undefined {
    return this.levels(style).get(depth + 1);
  }

  /** The number of the instance that a list belongs to. */
  instanceOf(style: OdfElement, list: OdfElement | undefined, styles: StyleSheet): number {
    const continued = list?.get('text:continue-list') ?? '';
    const latest = this.latest.get(style);
    let known = this.byId.get(continued);
    // All lists of a style count together there: one that others have followed goes on from a number of its own.
    if (known !== undefined && known !== latest) known = this.restart(style, styles, 0, this.next.get(known));
    if (!list || list.get('text:continue-numbering') === 'true') known ??= latest;
    const number = known ?? this.restart(style, styles);
    for (const id of [continued, list?.get('xml:id')]) if (id) this.byId.set(id, number);
    return number;
  }

  /** The number of the instance that paragraphs belong to by their style alone, at one level of it. */
  ofParagraphStyle(list: OdfElement, styles: StyleSheet, depth: number, id: string): number {
    const number = this.first.get(list) ?? this.restart(list, styles);
    // Lists may leave out levels.
    const level = this.abstracts[this.definitions.get(list)!]
      ?.all('w:lvl')
      .find((one) => one.get('w:ilvl') === String(depth));
    const place = level?.children.findIndex(({ name }) => name === 'w:numFmt') ?? -1;
    if (place >= 0 && !level!.child('w:pStyle')) level!.children.splice(place + 1, 0, xml('w:pStyle', { 'w:val': id }));
    return number;
  }

  /** A list that counts anew at one of its items. */
  beginAnew(style: OdfElement, styles: StyleSheet, depth: number, start: number, list: OdfElement): number {
    const number = this.restart(style, styles, depth, start);
    const id = list.get('xml:id');
    if (id) this.byId.set(id, number);
    return number;
  }

  nextOf(number: number): number {
    return this.next.get(number) ?? 1;
  }

  /** Counts an item of a list. */
  count(number: number): void {
    this.next.set(number, this.nextOf(number) + 1);
  }

  /** An instance that counts anew, from a number of its own at one level if wanted. */
  restart(style: OdfElement, styles: StyleSheet, depth?: number, start?: number): number {
    let definition = this.definitions.get(style);
    const isFirst = definition === undefined;
    const levels = [...this.levels(style)].filter(([number]) => number <= levelCount);
    if (definition === undefined) {
      definition = this.definitions.size;
      this.definitions.set(style, definition);
      const content = levels.map(([, level]) => levelElement(level, styles, this.pictureOf(level)));
      this.abstracts.push(
        xml(
          'w:abstractNum',
          { 'w:abstractNumId': definition },
          xml('w:multiLevelType', { 'w:val': 'multilevel' }),
          content,
        ),
      );
    }
    const number = this.instances.length + 1;
    const first = this.level(style, 0)?.count('text:start-value', 0, 32_767, 1) ?? 1;
    const goesOn = depth !== undefined && depth > 0 ? this.next.get(this.latest.get(style) ?? 0) : undefined;
    this.next.set(number, goesOn ?? (depth === 0 ? start : undefined) ?? first);
    const instance = xml('w:num', { 'w:numId': number }, xml('w:abstractNumId', { 'w:val': definition }));
    if (!isFirst || start !== undefined) {
      for (const [place, level] of levels) {
        const at = place - 1;
        // The levels around one that begins anew go on.
        if (depth !== undefined && at !== depth) continue;
        const from = at === depth ? start : level.count('text:start-value', 0, 32_767, 1);
        instance.add(xml('w:lvlOverride', { 'w:ilvl': at }, xml('w:startOverride', { 'w:val': from })));
      }
    }
    this.instances.push(instance);
    if (isFirst) this.first.set(style, number);
    this.latest.set(style, number);
    return number;
  }

  root(): XmlElement {
    const root = new XmlElement('w:numbering');
    root.children = this.pictures.concat(this.abstracts, this.instances);
    return root;
  }
}
