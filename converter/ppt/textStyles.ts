/*
 * Decodes the styles of paragraphs and letters and works out how each level of a kind of text
 * looks. Most structures begin with a mask that says which fields follow, so one read too many or
 * too few shifts everything behind it. Fields that the mask leaves out stay absent from the style,
 * and merging relies on that to let the lower style show through. TextStyles reads the records of
 * a master once, when it is made, and merges a derived kind with its base only when asked.
 */
import type { LittleReader, OfficeRecord } from '../escher/index.ts';
import { Rec, TextKind } from './codes.ts';

/**
 * An absent field means that nothing is said, which differs from false or 0: these replace the
 * value of a base.
 */
export interface ParagraphStyle {
  hasBullet?: boolean;
  bulletHasFont?: boolean;
  bulletHasColor?: boolean;
  bulletHasSize?: boolean;
  bulletChar?: number;
  bulletFont?: number;
  bulletSize?: number;
  bulletColor?: number;
  align?: number;
  lineSpacing?: number;
  spaceBefore?: number;
  spaceAfter?: number;
  leftMargin?: number;
  indent?: number;
  defaultTab?: number;
  tabs?: readonly (readonly [place: number, kind: number])[];
  fontAlign?: number;
  isRightToLeft?: boolean;
}

export interface CharacterStyle {
  bold?: boolean;
  italic?: boolean;
  underline?: boolean;
  shadow?: boolean;
  emboss?: boolean;
  /** Which of the text's numberings the paragraph has. */
  numbering?: number;
  font?: number;
  eastFont?: number;
  symbolFont?: number;
  size?: number;
  color?: number;
  position?: number;
  /** By its number. */
  language?: number | undefined;
}

export interface LevelStyle {
  paragraph: ParagraphStyle;
  characters: CharacterStyle;
}

/** What stands before a paragraph in the place of a letter: numbers, or a picture by its place among all of these. */
export interface Numbering {
  readonly scheme: number;
  readonly start: number;
  readonly picture?: number;
}

/**
 * Stands for no picture, both when it is stored and when the mask has no picture.
 */
const noPicture = 0xffff;

/** Reads what later versions have added to the style of paragraphs and letters. */
export function readNumbering(reader: LittleReader): Numbering | undefined {
  // Bit 25 is read before bit 24, as the fields aren't stored in the order of their bits. With
  // only bit 23 set and a 3 behind the mask, the result is picture 3 with the default scheme 3 and
  // start 1.
  const mask = reader.u32();
  const has = (bit: number): boolean => ((mask >>> bit) & 1) === 1;
  const picture = has(23) ? reader.u16() : noPicture;
  const isNumbered = has(25) ? reader.u16() > 0 : false;
  const numbering = has(24) ? { scheme: reader.u16(), start: reader.u16() } : { scheme: 3, start: 1 };
  // A second mask, for letters; its one field is passed over so that the reader ends behind the
  // entry.
  if ((reader.u32() >>> 20) & 1) reader.skip(4);
  // Numbers win over a picture where an entry has both.
  if (isNumbered) return numbering;
  return picture === noPicture ? undefined : { ...numbering, picture };
}

/**
 * Bounds the list, since the stored count could be as high as 65535.
 */
const maxTabs = 64;

function readTabs(reader: LittleReader): [number, number][] {
  const count = Math.min(reader.u16(), maxTabs);
  return Array.from({ length: count }, () => [reader.i16(), reader.u16()]);
}

export function readParagraphStyle(reader: LittleReader): ParagraphStyle {
  const mask = reader.u32();
  const has = (bit: number): boolean => ((mask >>> bit) & 1) === 1;
  const style: ParagraphStyle = {};
  // The four lowest bits share one word, which is there if any of them is set. Only bits in the
  // mask count: mask 1 with flags 3 sets hasBullet and says nothing of the font.
  if (mask & 15) {
    const flags = reader.u16();
    if (has(0)) style.hasBullet = (flags & 1) > 0;
    if (has(1)) style.bulletHasFont = (flags & 2) > 0;
    if (has(2)) style.bulletHasColor = (flags & 4) > 0;
    if (has(3)) style.bulletHasSize = (flags & 8) > 0;
  }
  // From here on the order is that of storage, not of the bits: 7 comes before 4, and 6 before 5.
  // Sorting these lines would give fields the values of others.
  if (has(7)) style.bulletChar = reader.u16();
  if (has(4)) style.bulletFont = reader.u16();
  if (has(6)) style.bulletSize = reader.i16();
  if (has(5)) style.bulletColor = reader.u32();
  if (has(11)) style.align = reader.u16();
  if (has(12)) style.lineSpacing = reader.i16();
  if (has(13)) style.spaceBefore = reader.i16();
  if (has(14)) style.spaceAfter = reader.i16();
  if (has(8)) style.leftMargin = reader.i16();
  if (has(10)) style.indent = reader.i16();
  if (has(15)) style.defaultTab = reader.i16();
  if (has(20)) style.tabs = readTabs(reader);
  if (has(16)) style.fontAlign = reader.u16();
  // Three bits share a single word, so it is skipped once however many of them are set.
  if (has(17) || has(18) || has(19)) reader.skip(2);
  if (has(21)) style.isRightToLeft = reader.u16() === 1;
  return style;
}

export function readCharacterStyle(reader: LittleReader): CharacterStyle {
  const mask = reader.u32();
  const has = (bit: number): boolean => ((mask >>> bit) & 1) === 1;
  const style: CharacterStyle = {};
  // Any of the lower sixteen bits brings the word of flags, even one that isn't used below.
  if (mask & 0xffff) {
    const flags = reader.u16();
    const flag = (bit: number): boolean => ((flags >> bit) & 1) === 1;
    if (has(0)) style.bold = flag(0);
    if (has(1)) style.italic = flag(1);
    if (has(2)) style.underline = flag(2);
    if (has(4)) style.shadow = flag(4);
    if (has(9)) style.emboss = flag(9);
    // Four bits of the flags form a number: flags of 0x0800 give numbering 2.
    if ((mask >> 10) & 15) style.numbering = (flags >> 10) & 15;
  }
  if (has(16)) style.font = reader.u16();
  if (has(21)) style.eastFont = reader.u16();
  // Unused, but it lies between two fonts and has to be passed over.
  if (has(22)) reader.skip(2);
  if (has(23)) style.symbolFont = reader.u16();
  if (has(17)) style.size = reader.u16();
  if (has(18)) style.color = reader.u32();
  if (has(19)) style.position = reader.i16();
  return style;
}

/** Margins and tabs that a text has for itself, by level. */
export function readRuler(record: OfficeRecord): ParagraphStyle[] {
  const reader = record.reader();
  const flags = reader.u32();
  const has = (bit: number): boolean => ((flags >>> bit) & 1) === 1;
  // The value of bit 1 is stored before that of bit 0, so it is skipped first.
  if (has(1)) reader.skip(2);
  const shared: ParagraphStyle = {};
  if (has(0)) shared.defaultTab = reader.i16();
  if (has(2)) shared.tabs = readTabs(reader);
  // There are five levels whatever the record says. Margin and indent alternate level by level:
  // bits 3 and 8 for the first, 7 and 12 for the last. A level without either keeps the shared
  // tabs.
  return Array.from({ length: 5 }, (_, level) => {
    const style = { ...shared };
    if (has(3 + level)) style.leftMargin = reader.i16();
    if (has(8 + level)) style.indent = reader.i16();
    return style;
  });
}

/**
 * Kinds that aren't listed here stand by themselves; the lookup in level ends at them.
 */
const baseOf: Readonly<Record<number, number>> = {
  [TextKind.centerTitle]: TextKind.title,
  [TextKind.centerBody]: TextKind.body,
  [TextKind.halfBody]: TextKind.body,
  [TextKind.quarterBody]: TextKind.body,
};

export const levelCount = 5;
/**
 * One object serves all callers that find no style, so it must not be changed.
 */
const emptyLevel: LevelStyle = { paragraph: {}, characters: {} };

/**
 * The own fields win. A key that is present but undefined would hide the base too, so the readers
 * set only what they have read.
 */
const merge = (base: LevelStyle, own: LevelStyle): LevelStyle => ({
  paragraph: { ...base.paragraph, ...own.paragraph },
  characters: { ...base.characters, ...own.characters },
});

/** The language of letters, among what else is known of them. */
export function readLanguage(reader: LittleReader): { style: number | undefined; level: number } {
  // Bit 6 is stored before bit 5. All fields but the language are passed over, so that the next
  // run begins in the right place; level 0 is only there to suit readRuns.
  const mask = reader.u32();
  const has = (bit: number): boolean => ((mask >>> bit) & 1) === 1;
  if (has(0)) reader.skip(2);
  const style = has(1) ? reader.u16() : undefined;
  if (has(2)) reader.skip(2);
  if (has(6)) reader.skip(2);
  if (has(5)) reader.skip(4);
  if (has(9)) reader.skip(reader.u32() * 4);
  return { style, level: 0 };
}

/** The styles that a master gives to the levels of each kind of text. */
export class TextStyles {
  /**
   * Keyed by the kind of text, which is the instance of the record, and then by level. A later
   * record of the same kind replaces the earlier list.
   */
  private readonly own = new Map<number, LevelStyle[]>();
  private readonly numberings = new Map<number, (Numbering | undefined)[]>();
  /** Of letters that say none. */
  language: number | undefined;

  constructor(records: readonly OfficeRecord[]) {
    for (const record of records) {
      if (record.type === Rec.masterStyle) this.read(record);
      else if (record.type === Rec.masterNumbering) this.readNumberings(record);
      else if (record.type === Rec.language) this.language = readLanguage(record.reader()).style;
    }
  }

  private readNumberings(record: OfficeRecord): void {
    const reader = record.reader();
    const list: (Numbering | undefined)[] = [];
    for (let i = Math.min(reader.u16(), levelCount); i > 0 && reader.left >= 8; i--) {
      // Kinds from centerBody on store the number of the level before each entry, held here to 4
      // at most; the others list their levels in turn. An undefined entry still lengthens the
      // list, so the next one gets the right place.
      const level = record.instance >= TextKind.centerBody ? Math.min(reader.u16(), levelCount - 1) : list.length;
      list[level] = readNumbering(reader);
    }
    this.numberings.set(record.instance, list);
  }

  /** The numbers or the picture that a level has beside its style. */
  numbering(kind: number, level: number): Numbering | undefined {
    return this.numberings.get(kind)?.[level];
  }

  private read(record: OfficeRecord): void {
    const reader = record.reader();
    const kind = record.instance;
    const count = Math.min(reader.u16(), levelCount);
    const levels: LevelStyle[] = [];
    for (let i = 0; i < count; i++) {
      // Derived kinds from centerBody on may skip levels, so their list can have gaps.
      const level = kind >= TextKind.centerBody ? Math.min(reader.u16(), levelCount - 1) : i;
      // The paragraph's style comes first in the record, and that of the letters follows directly.
      const own = { paragraph: readParagraphStyle(reader), characters: readCharacterStyle(reader) };
      // A level of the main kinds says only how it differs from the one above it.
      const above = kind in baseOf ? undefined : levels[level - 1];
      // Derived kinds are kept as they are read, because their base may come in a later record.
      levels[level] = above ? merge(above, own) : own;
    }
    this.own.set(kind, levels);
  }

  /** How a kind of text differs from the one that it is made after. */
  differences(kind: number, level: number): LevelStyle {
    // Leaves the base out, unlike level, so that only what the kind says itself is given.
    return this.own.get(kind)?.[level] ?? emptyLevel;
  }

  isDerived(kind: number): boolean {
    return kind in baseOf;
  }

  level(kind: number, level: number): LevelStyle {
    const base = baseOf[kind];
    const levels = this.own.get(kind);
    // A main kind with two levels answers for level 4 with its second one. A derived kind gives an
    // empty level instead, as its last one would wrongly cover the deeper levels of the base.
    const own = levels?.[level] ?? (base === undefined ? levels?.at(-1) : undefined) ?? emptyLevel;
    return base === undefined ? own : merge(this.level(base, level), own);
  }
}
