import { numbering_presentationnumfrmt_Char } from '../../../common/base/codes/bullets.ts';
import {
  c_oKweNumberingFormat as formats,
  c_oKweNumberingLevel as kinds,
  c_oKweMultiLevelNumbering as lists,
} from '../../../common/base/codes/numberingFormats.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { FontPickerByCharacter } from '../../../common/fonts/selection/FontPickerByCharacter.ts';
import type { CBullet } from '../../../common/format/bullets/CBullet.ts';
import { createBullet } from '../../../common/format/bullets/createBullet.ts';
import { getLvlTextOfScheme, schemeOfLabel } from '../../../common/formatting/paragraph/autoNumbering.ts';
import type { DrawingBullet } from '../../../common/formatting/paragraph/drawingBullet.ts';
import { NumPr } from '../../../common/formatting/paragraph/NumPr.ts';
import { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { bulletOf, slideLabelOf } from '../../../common/shapes/transfer/toSlides.ts';
import type { BlockElement } from '../../../word/document/documentServices.ts';
import type { CNum } from '../../../word/numbering/CNum.ts';
import { IntToNumberFormat } from '../../../word/numbering/formats/IntToNumberFormat.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import { signOfStyle } from '../listSigns.ts';
import type { PasteProcessor } from '../PasteProcessor.ts';
import type { NodePlace } from './htmlText.ts';

/** The list that a node stands in. */
export interface ListPlace {
  /** The level: 0 is that of the outermost list. */
  nLvl?: number;
  /** The node stands in an item of the list. */
  bNum?: boolean;
  /** That item: its first paragraph gets the label. */
  item?: { isLabelled: boolean };
  numType?: number;
  /** What stands before the items of a list on a slide, where that is more than its kind. */
  bullet?: CBullet | undefined;
  /** The first number of a list on a slide. */
  start?: number | undefined;
  list?: CNum | null;
}

/** A list whose labels came as text. */
export interface LabelledList {
  list: CNum;
  /** The number of the next item. */
  next: number;
  last: BlockElement | null;
}

const levelCount = 9;

const bullets = {
  disc: ['\u00b7', 'Symbol'],
  circle: ['o', 'Courier New'],
  square: ['\u00a7', 'Wingdings'],
} as const;
type BulletKind = keyof typeof bullets;

const numberedKinds: Readonly<Record<number, number | undefined>> = {
  [formats.Decimal]: kinds.DecimalDot_Right,
  [formats.LowerRoman]: kinds.LowerRomanDot_Right,
  [formats.UpperRoman]: kinds.UpperRomanDot_Right,
  [formats.LowerLetter]: kinds.LowerLetterDot_Left,
  [formats.UpperLetter]: kinds.UpperLetterDot_Left,
};

const formatOf: Readonly<Record<string, number | undefined>> = {
  'lower-alpha': formats.LowerLetter,
  'lower-latin': formats.LowerLetter,
  'upper-alpha': formats.UpperLetter,
  'upper-latin': formats.UpperLetter,
  'lower-roman': formats.LowerRoman,
  'upper-roman': formats.UpperRoman,
};

/** How far the text of slides stands behind its bullet, and each level behind the one above. */
const slideHanging = { bullet: 7.94, number: 14.3 };
const slideStep = 12.7;

/** The bullet of a level where the HTML names none. */
const usualBullet = (level: number): BulletKind => {
  if (level % 3 === 0) return 'disc';
  return level % 2 === 0 ? 'square' : 'circle';
};

/** The sign that a style asks for, with its font; none where that of the level will do. */
function signOf(style: string): readonly [sign: string, font: string] | undefined {
  const sign = signOfStyle(style);
  if (sign) return [sign, FontPickerByCharacter.getFontBySymbol(sign.codePointAt(0)!)];
  return style in bullets && style !== 'disc' ? bullets[style as BulletKind] : undefined;
}

/** Lists that HTML makes of its list elements. */
export const htmlLists = methodsOf<PasteProcessor>()({
  enterList(node: HTMLElement, outer: NodePlace): NodePlace {
    const name = node.nodeName.toLowerCase();
    if (name === 'li') {
      const bNum = outer.nLvl !== undefined && outer.numType !== undefined;
      return { ...outer, bNum, item: { isLabelled: false } };
    }
    if (name !== 'ul' && name !== 'ol') return outer;
    const isBullet = name === 'ul';
    const place: NodePlace = { ...outer, nLvl: Math.min((outer.nLvl ?? -1) + 1, levelCount - 1), bNum: false };
    const style = this.listStyleOf(node);
    // Menus and the like are lists for the browser only.
    if (style === 'none' && !outer.list) return { ...outer, numType: undefined };
    const first = node.querySelector(':scope > li');
    const start = Number.parseInt(first?.getAttribute('value') ?? node.getAttribute('start') ?? '', 10);
    if (this.isPresentation) {
      place.numType = this.slideListType(!isBullet, formatOf[style]);
      place.start = start > 1 ? start : undefined;
      const sign = signOf(style);
      place.bullet = isBullet && sign ? createBullet(place.numType, ...sign) : undefined;
      return place;
    }
    place.numType = isBullet ? formats.Bullet : (formatOf[style] ?? formats.Decimal);
    const look = isBullet ? style : String(place.numType);
    place.list = this.listFor(outer.list, place.nLvl!, look);
    if (isBullet) this._applyBulletPr(place.list, place.nLvl!, style, place.list !== outer.list);
    else this._setLvlByType(place.list, place.nLvl!, place.numType);
    if (!isBullet && start >= 0) place.list.SetLvlStart(place.nLvl!, start);
    return place;
  },

  /** Some programs say it of each item, and not of the list. */
  listStyleOf(list: HTMLElement): string {
    const item = Array.from(list.children).find(({ nodeName }) => /^li$/i.test(nodeName));
    const [own, ofItem] = [list, item].map((node) => (node && this._getComputedStyle(node)?.listStyleType) || '');
    return ofItem && ofItem !== 'none' ? ofItem : own!;
  },

  /** An inner list is a level of the outer one, unless that has had another look at this level. */
  listFor(outer: CNum | null | undefined, level: number, look: string): CNum {
    const levels = outer && this.listLevels.get(outer);
    if (levels && (levels[level] ?? look) === look) {
      levels[level] = look;
      return outer;
    }
    const list = this.numbering.CreateNum();
    const own: string[] = [];
    own[level] = look;
    this.listLevels.set(list, own);
    return list;
  },

  slideListType(isNumbered: boolean, format: number = formats.Decimal): number {
    return (isNumbered ? schemeOfLabel(format, '', '.') : undefined) ?? numbering_presentationnumfrmt_Char;
  },

  _applyBulletPr(list: CNum, level: number, asked: string, isNew: boolean): void {
    if (isNew) list.CreateDefault(lists.Bullet);
    const [text, font] = signOf(asked) ?? bullets[usualBullet(level)];
    const textPr = new CTextPr();
    textPr.RFonts.SetAll(font);
    this._setLvlByType(list, level, formats.Bullet, text, textPr);
  },

  /** Of a numbered list this level and those below it get the kind, of a list of bullets the one. */
  _setLvlByType(list: CNum, level: number, format: number, text?: string, textPr?: CTextPr): void {
    if (format === formats.Bullet) {
      list.SetLvlByType(level, kinds.Bullet, text, textPr);
      return;
    }
    const kind = numberedKinds[format];
    if (kind === undefined) return;
    for (let index = level; index < levelCount; index++) list.SetLvlByType(index, kind);
  },

  /** Makes a paragraph an item of a list that isn't one of HTML. */
  joinLevel(paragraph: Paragraph, list: CNum, level: number, place: NodePlace): void {
    if (!this.isPresentation) {
      paragraph.Pr.NumPr = new NumPr(list.Id, level);
      return;
    }
    const definition = list.GetLvl(level)!;
    const [numType, bullet] = [slideLabelOf(definition), bulletOf(definition)];
    this.joinList(paragraph, { ...place, nLvl: level, bNum: true, item: { isLabelled: false }, numType, bullet });
  },

  /** A label that a copy has as text, as lists of HTML have none like it, is that of a list again. */
  readLabel(node: HTMLElement, place: NodePlace): boolean {
    const [, at, kind, number, pattern = ''] =
      /^([0-8]) (\d{1,3}) (\d{1,5}) (.+)$/s.exec(node.dataset.itemLabel ?? '') ?? [];
    const [level, format, value] = [Number(at), Number(kind), Number(number)];
    const [before = '', after] = pattern.split(`%${level + 1}`);
    // Those with numbers of other levels stay text.
    const text = `${before}${IntToNumberFormat(value, format)}${after}`;
    if (after === undefined || this.oCurPar || text !== node.textContent?.trimEnd()) return false;
    const scheme = schemeOfLabel(format, before, after);
    const isOnSlides = scheme !== undefined && getLvlTextOfScheme(scheme, level) === pattern;
    if (this.isPresentation && !isOnSlides) return false;
    const key = `${level} ${format} ${pattern}`;
    const known = this.labelledLists.get(key);
    // On slides, other text in between ends a list.
    const isNext = known?.next === value && (!this.isPresentation || known.last === this.aContent.at(-1));
    const list = isNext ? known.list : this.numbering.CreateNum();
    if (!isNext) {
      list.SetLvlByFormat(level, format, pattern);
      list.SetLvlStart(level, value);
    }
    this._Decide_AddParagraph(node.parentElement!, place);
    this.joinLevel(this.oCurPar!, list, level, place);
    this.labelledLists.set(key, { list, next: value + 1, last: this.oCurPar });
    return true;
  },

  /** Makes a paragraph an item; the others of the item stand below its text. */
  joinList(paragraph: Paragraph, place: NodePlace): boolean {
    const { nLvl: level = 0, numType } = place;
    if (numType === undefined || (!place.list && !this.isPresentation)) return false;
    const isItem = place.bNum === true && place.item?.isLabelled === false;
    if (place.item) place.item.isLabelled = true;
    if (this.isPresentation) {
      const hanging = slideHanging[numType === numbering_presentationnumfrmt_Char ? 'bullet' : 'number'];
      Object.assign(paragraph.Pr.Ind, { Left: hanging + slideStep * level, FirstLine: isItem ? -hanging : 0 });
      paragraph.Pr.Lvl = level;
      if (!isItem) return true;
      const bullet = place.bullet?.createDuplicate() ?? createBullet(numType);
      if (place.start) bullet.bulletType!.startAt = place.start;
      paragraph.Pr.Bullet = bullet as unknown as DrawingBullet;
      return true;
    }
    const list = place.list!;
    if (isItem) paragraph.Pr.NumPr = new NumPr(list.Id, level);
    else paragraph.Pr.Ind.Left = list.GetLvl(level)?.ParaPr.Ind.Left;
    return true;
  },
});
