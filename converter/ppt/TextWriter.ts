import { g_oLcidIdToNameMap } from '#pravik/common/numbers/cultureTable.ts';
import { type OfficeRecord, rgb } from '../escher/index.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { emuOf, Rec, TextKind } from './codes.ts';
import type { Run, TextBlock } from './textBlocks.ts';
import {
  type CharacterStyle,
  type LevelStyle,
  levelCount,
  type Numbering,
  type ParagraphStyle,
  type TextStyles,
} from './textStyles.ts';

/** What the page of a text puts in the place of fields. */
export interface FieldTexts {
  number?: number;
  date?: string;
  /** How a date is written that is always that of today. */
  dateFormat?: number;
  header?: string;
  footer?: string;
}

const schemeNames = ['bg1', 'tx1', 'bg2', 'tx2', 'accent1', 'accent2', 'hlink', 'folHlink'];

/** A colour of the eight that a presentation has. */
export const schemeColor = (index: number): XmlElement => xml('a:schemeClr', { val: schemeNames[index] ?? 'tx1' });

function textColor(value: number): XmlElement | undefined {
  const kind = value >>> 24;
  if (kind < schemeNames.length) return schemeColor(kind);
  return kind === 0xfe ? rgb(value & 0xff, (value >> 8) & 0xff, (value >> 16) & 0xff) : undefined;
}

const aligns = ['l', 'ctr', 'r', 'just', 'dist', 'thaiDist', 'justLow'];
const fontAligns = ['base', 't', 'ctr', 'b'];
const tabKinds = ['l', 'ctr', 'r', 'dec'];
const numberSchemes = (
  'alphaLcPeriod alphaUcPeriod arabicParenR arabicPeriod romanLcParenBoth romanLcParenR romanLcPeriod romanUcPeriod ' +
  'alphaLcParenBoth alphaLcParenR alphaUcParenBoth alphaUcParenR arabicParenBoth arabicPlain romanUcParenBoth ' +
  'romanUcParenR ea1ChsPlain ea1ChsPeriod circleNumDbPlain circleNumWdWhitePlain circleNumWdBlackPlain ea1ChtPlain ' +
  'ea1ChtPeriod arabic1Minus arabic2Minus hebrew2Minus ea1JpnKorPlain ea1JpnKorPeriod arabicDbPlain arabicDbPeriod ' +
  'thaiAlphaPeriod thaiAlphaParenR thaiAlphaParenBoth thaiNumPeriod thaiNumParenR thaiNumParenBoth hindiAlphaPeriod ' +
  'hindiNumPeriod ea1JpnChsDbPeriod hindiNumParenR hindiAlpha1Period'
).split(' ');

const isSymbol = (code: number): boolean => code >= 0xf000 && code <= 0xf0ff;

/** A distance between lines: a share of the line, or below zero a length. */
function spacing(name: string, value: number | undefined): XmlElement | undefined {
  if (value === undefined) return undefined;
  const isShare = value >= 0;
  const content = isShare
    ? xml('a:spcPct', { val: value * 1000 })
    : xml('a:spcPts', { val: Math.round((-value * 7200) / 576) });
  return xml(name, {}, content);
}

const flag = (value: boolean | undefined): number | undefined => (value === undefined ? undefined : Number(value));

/** Writes texts in the styles of one master. */
export class TextWriter {
  readonly styles: TextStyles;
  private readonly fonts: readonly string[];
  readonly link: (action: OfficeRecord) => XmlElement | undefined;

  /** @param bulletPicture how the page refers to one of the pictures that stand before paragraphs */
  constructor(
    styles: TextStyles,
    fonts: readonly string[],
    link: TextWriter['link'],
    private readonly bulletPicture: (place: number) => readonly [attribute: string, id: string] | undefined,
  ) {
    this.styles = styles;
    this.fonts = fonts;
    this.link = link;
  }

  private font(name: string, index: number | undefined): XmlElement | undefined {
    const typeface = index === undefined ? undefined : this.fonts[index];
    return typeface ? xml(name, { typeface }) : undefined;
  }

  private characters(name: string, style: CharacterStyle, isSymbols = false, link?: XmlElement): XmlElement {
    const color = style.color === undefined ? undefined : textColor(style.color);
    const latin = isSymbols ? (style.symbolFont ?? style.font) : style.font;
    return xml(
      name,
      {
        lang: style.language && g_oLcidIdToNameMap[style.language],
        sz: style.size ? Math.min(Math.max(style.size, 1), 4000) * 100 : undefined,
        b: flag(style.bold),
        i: flag(style.italic),
        u: style.underline === undefined ? undefined : style.underline ? 'sng' : 'none',
        baseline: style.position === undefined ? undefined : style.position * 1000,
      },
      color && xml('a:solidFill', {}, color),
      style.shadow
        ? xml(
            'a:effectLst',
            {},
            xml('a:outerShdw', { dist: 25_400, dir: 2_700_000, algn: 'tl' }, xml('a:srgbClr', { val: '808080' })),
          )
        : undefined,
      this.font('a:latin', latin),
      this.font('a:ea', style.eastFont),
      this.font('a:cs', latin),
      this.font('a:sym', style.symbolFont),
      link,
    );
  }

  private bullet(own: ParagraphStyle, all: ParagraphStyle, numbering: Numbering | undefined): XmlElement[] {
    if (own.hasBullet === false && !numbering) return [xml('a:buNone')];
    if (!all.hasBullet && !numbering) return [];
    const parts: (XmlElement | undefined)[] = [];
    const color = all.bulletHasColor && all.bulletColor !== undefined ? textColor(all.bulletColor) : undefined;
    if (own.bulletHasColor !== undefined || own.bulletColor !== undefined || own.hasBullet) {
      parts.push(color ? xml('a:buClr', {}, color) : xml('a:buClrTx'));
    }
    if (own.bulletHasSize !== undefined || own.bulletSize !== undefined || own.hasBullet) {
      const size = all.bulletHasSize ? (all.bulletSize ?? 100) : 100;
      const share = Math.min(Math.max(size, 25), 400) * 1000;
      parts.push(size < 0 ? xml('a:buSzPts', { val: -size * 100 }) : xml('a:buSzPct', { val: share }));
    }
    if (own.bulletHasFont !== undefined || own.bulletFont !== undefined || own.hasBullet) {
      parts.push((all.bulletHasFont ? this.font('a:buFont', all.bulletFont) : undefined) ?? xml('a:buFontTx'));
    }
    const picture = numbering?.picture === undefined ? undefined : this.bulletPicture(numbering.picture);
    if (picture) parts.push(xml('a:buBlip', {}, xml('a:blip', { [picture[0]]: picture[1] })));
    else if (numbering && numbering.picture === undefined) {
      const startAt = numbering.start > 1 ? numbering.start : undefined;
      parts.push(xml('a:buAutoNum', { type: numberSchemes[numbering.scheme] ?? 'arabicPeriod', startAt }));
    } else if (own.bulletChar !== undefined || own.hasBullet) {
      parts.push(xml('a:buChar', { char: String.fromCharCode(all.bulletChar || 0x2022) }));
    }
    return parts.filter((part) => part !== undefined);
  }

  /** What a paragraph says itself, in the light of all that holds for it. */
  private paragraph(
    name: string,
    own: ParagraphStyle,
    all: ParagraphStyle,
    more: { level?: number; numbering?: Numbering | undefined; characters?: XmlElement },
  ): XmlElement {
    const isMoved = own.leftMargin !== undefined || own.indent !== undefined;
    const left = all.leftMargin ?? 0;
    return xml(
      name,
      {
        marL: isMoved ? emuOf(Math.max(left, 0)) : undefined,
        lvl: more.level || undefined,
        indent: isMoved ? emuOf((all.indent ?? 0) - left) : undefined,
        algn: aligns[own.align ?? -1],
        defTabSz: own.defaultTab ? emuOf(own.defaultTab) : undefined,
        rtl: flag(own.isRightToLeft),
        fontAlgn: fontAligns[own.fontAlign ?? -1],
      },
      spacing('a:lnSpc', own.lineSpacing),
      spacing('a:spcBef', own.spaceBefore),
      spacing('a:spcAft', own.spaceAfter),
      this.bullet(own, all, more.numbering),
      own.tabs?.length
        ? xml(
            'a:tabLst',
            {},
            own.tabs.map(([at, kind]) => xml('a:tab', { pos: emuOf(at), algn: tabKinds[kind] ?? 'l' })),
          )
        : undefined,
      more.characters,
    );
  }

  /** The levels of a kind of text, as a master or a list of styles has them. */
  levels(styleOf: (level: number) => LevelStyle, kind: number): XmlElement[] {
    return Array.from({ length: levelCount }, (_, level) => {
      const { paragraph, characters } = styleOf(level);
      const name = `a:lvl${level + 1}pPr`;
      const all = this.styles.level(kind, level).paragraph;
      const numbering = this.styles.numbering(kind, level);
      return this.paragraph(name, paragraph, all, { numbering, characters: this.characters('a:defRPr', characters) });
    });
  }

  fullLevels(kind: number): XmlElement[] {
    return this.levels((level) => this.styles.level(kind, level), kind);
  }

  /** The styles that a text needs beside those it has from its placeholder, or as a text of no special kind. */
  listStyle(kind: number, isPlaceholder: boolean): XmlElement {
    const isPlain = isPlaceholder ? !this.styles.isDerived(kind) : kind === TextKind.other;
    if (isPlain) return xml('a:lstStyle');
    const levels = isPlaceholder
      ? this.levels((level) => this.styles.differences(kind, level), kind)
      : this.fullLevels(kind);
    return xml('a:lstStyle', {}, levels);
  }

  /** Texts that have no list of styles beside them say everything themselves. */
  paragraphs(block: TextBlock, fields: FieldTexts = {}, saysAll = false): XmlElement[] {
    const { text } = block;
    const cuts = this.cuts(block);
    const result: XmlElement[] = [];
    const find = runFinder(block.paragraphs);
    const characterRuns = runFinder(block.characters);
    let base: LevelStyle | undefined;
    const languageRuns = runFinder(block.languages);
    const charactersAt = (at: number): CharacterStyle => ({
      ...base?.characters,
      ...characterRuns(at)?.style,
      language: languageRuns(at)?.style || this.styles.language,
    });
    let cut = 0;
    let start = 0;
    while (start <= text.length) {
      const next = text.indexOf('\r', start);
      const end = next < 0 ? text.length : next;
      const run = find(start);
      const level = Math.min(run?.level ?? 0, levelCount - 1);
      const style = this.styles.level(block.kind, level);
      base = saysAll ? style : undefined;
      const own = { ...base?.paragraph, ...block.ruler[level], ...run?.style };
      const all = { ...style.paragraph, ...own };
      const first = charactersAt(start);
      // A paragraph that only says that it has something before it has what its level has.
      const isOfLevel = own.hasBullet && own.bulletChar === undefined;
      const numbering =
        block.numberings[first.numbering ?? 0] ?? (isOfLevel ? this.styles.numbering(block.kind, level) : undefined);
      const paragraph = xml('a:p', {}, this.paragraph('a:pPr', own, all, { level, numbering }));
      let at = start;
      while (at < end) {
        while (cut < cuts.length && cuts[cut]! <= at) cut++;
        const to = Math.min(cuts[cut] ?? end, end);
        paragraph.children.push(...this.run(block, at, to, charactersAt(at), fields));
        at = to;
      }
      paragraph.children.push(this.characters('a:endParaRPr', charactersAt(end)));
      result.push(paragraph);
      start = end + 1;
      // A mark at the very end closes the last paragraph and begins no other.
      if (next < 0) break;
    }
    return result;
  }

  /** Where letters begin that are written apart from those before them. */
  private cuts({ text, characters, languages, fields, links }: TextBlock): number[] {
    const cuts = new Set<number>([...characters, ...languages].map(({ end }) => end));
    for (const at of fields.keys()) cuts.add(at).add(at + 1);
    for (const { start, end } of links) cuts.add(start).add(end);
    for (let at = 0; at < text.length; at++) {
      const code = text.charCodeAt(at);
      if (code === 11) cuts.add(at).add(at + 1);
      else if (at > 0 && isSymbol(code) !== isSymbol(text.charCodeAt(at - 1))) cuts.add(at);
    }
    return [...cuts].sort((a, b) => a - b);
  }

  private run(block: TextBlock, from: number, to: number, style: CharacterStyle, fields: FieldTexts): XmlElement[] {
    const letters = block.text.slice(from, to);
    const link = block.links.find(({ start, end }) => start <= from && end >= to);
    const look = this.characters('a:rPr', style, isSymbol(letters.charCodeAt(0)), link && this.link(link.action));
    if (letters === '\v') return [xml('a:br', {}, look)];
    const field = block.fields.get(from);
    if (!field) return [xml('a:r', {}, look, xml('a:t', {}, letters))];
    return [fieldRun(field, look, fields)];
  }
}

const fieldId = '{B6F15528-21DE-4FAA-801E-634DDDAF4B2B}';

function fieldRun(field: OfficeRecord, look: XmlElement, texts: FieldTexts): XmlElement {
  const plain = (text: string): XmlElement => xml('a:r', {}, look, xml('a:t', {}, text));
  if (field.type === Rec.header) return plain(texts.header ?? '');
  if (field.type === Rec.footer) return plain(texts.footer ?? '');
  if (field.type === Rec.anyDate && texts.date !== undefined) return plain(texts.date);
  const format = field.type === Rec.date ? field.reader().skip(4).u8() : (texts.dateFormat ?? 0);
  const isNumber = field.type === Rec.slideNumber;
  const type = isNumber ? 'slidenum' : `datetime${Math.min(format, 12) + 1}`;
  return xml('a:fld', { id: fieldId, type }, look, xml('a:t', {}, isNumber ? String(texts.number ?? '‹#›') : ' '));
}

/** Finds the run of a place; the places asked for only grow. */
function runFinder<Style>(runs: readonly Run<Style>[]): (at: number) => Run<Style> | undefined {
  let index = 0;
  return (at) => {
    while (index < runs.length && runs[index]!.end <= at) index++;
    return runs[index] ?? runs.at(-1);
  };
}
