import { findReplacement } from '#pravik/common/fonts/selection/replacements.ts';
import { numberFormat } from '../doc/values.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { paragraphProperties, type Tables, textProperties } from './properties.ts';
import type { State } from './state.ts';

export interface ListLevel {
  /** How its numbers are written. */
  format: number;
  start: number;
  /** What stands between the label and the text. */
  follow: number;
  /** On which side of its place the label stands. */
  side: number;
  /** All its numbers are written with digits. */
  isPlain?: boolean;
  /** The picture in the place of its numbers. */
  picture?: number;
  /** It does not begin anew behind the levels around it. */
  goesOn?: boolean;
  /** The label: its length, then letters, of which those below 9 stand for the numbers of levels. */
  text: string;
  state: State;
}

/** What one use of a list has in place of a level of that list. */
export interface OwnLevel {
  start?: number;
  level?: ListLevel | undefined;
}

export interface ListTables {
  readonly lists: ReadonlyMap<number, readonly ListLevel[]>;
  /** The lists by the numbers with which paragraphs name them. */
  readonly overrides: ReadonlyMap<number, number>;
  /** Levels that a number of a list has for itself, and where they begin. */
  readonly ownLevels: ReadonlyMap<number, readonly OwnLevel[]>;
  /** The pictures that lists have in the place of numbers. */
  readonly bullets: readonly XmlElement[];
}

const sides = ['left', 'center', 'right'];
/** A tab is usual. */
const follows = [undefined, 'space', 'nothing'];

/** Signs of symbol fonts that nobody has, by their last eight bits. */
const signs: Readonly<Record<number, string>> = { 167: '▪', 183: '•', 216: '➢', 252: '✓', 111: 'o', 118: '❖' };
const isPrivate = (letter: string): boolean => letter >= '\ue000' && letter <= '\uf8ff';

/** The lists of a document; nothing where there are none. */
export function numberingPart(tables: Tables & ListTables): XmlElement | undefined {
  const { lists, overrides, ownLevels, bullets } = tables;
  if (!overrides.size) return undefined;
  const ids = [...lists.keys()];
  const levelElement = (own: ListLevel, level: number): XmlElement => {
    const { format, start, follow, side, text, state } = own;
    const font = tables.fonts.get(state.text['f'] ?? -1)?.name ?? '';
    const isKnown = findReplacement(font) !== undefined;
    const signOf = (letter: string): string =>
      isKnown || !isPrivate(letter) ? letter : (signs[letter.charCodeAt(0) & 255] ?? '•');
    const label = Array.from(text.replace(/;$/, '').slice(1), (letter) =>
      letter < '\u0009' ? `%${letter.charCodeAt(0) + 1}` : signOf(letter),
    ).join('');
    return xml(
      'w:lvl',
      { 'w:ilvl': level },
      xml('w:start', { 'w:val': start }),
      xml('w:numFmt', { 'w:val': numberFormat(format) }),
      own.goesOn ? xml('w:lvlRestart', { 'w:val': 0 }) : undefined,
      own.isPlain ? xml('w:isLgl') : undefined,
      follows[follow] ? xml('w:suff', { 'w:val': follows[follow] }) : undefined,
      xml('w:lvlText', { 'w:val': label }),
      own.picture !== undefined && bullets[own.picture] ? xml('w:lvlPicBulletId', { 'w:val': own.picture }) : undefined,
      xml('w:lvlJc', { 'w:val': sides[side] ?? 'left' }),
      paragraphProperties(state, tables),
      textProperties(state.text, tables),
    );
  };
  const abstracts = ids.map((id, index) =>
    xml('w:abstractNum', { 'w:abstractNumId': index }, lists.get(id)!.slice(0, 9).map(levelElement)),
  );
  const numbers = [...overrides].flatMap(([number, id]) => {
    const index = ids.indexOf(id);
    const own = (ownLevels.get(number) ?? []).flatMap(({ start, level }, at) =>
      start === undefined && !level
        ? []
        : xml(
            'w:lvlOverride',
            { 'w:ilvl': at },
            start === undefined ? undefined : xml('w:startOverride', { 'w:val': start }),
            level && levelElement(level, at),
          ),
    );
    if (index < 0) return [];
    return xml('w:num', { 'w:numId': number + 1 }, xml('w:abstractNumId', { 'w:val': index }), own);
  });
  const pictures = bullets.map((drawing, id) => xml('w:numPicBullet', { 'w:numPicBulletId': id }, drawing));
  return xml('w:numbering', {}, pictures, abstracts, numbers);
}
