/*
 * Reads lists of coded letter properties into run properties for the XML and into facts that the
 * caller needs beside them, such as location, symbol and review marks. readCharacterFormat walks
 * the lists in order and applyAll sends each code either to the switches, which are plain on and
 * off flags, or to its rule, which writes to Properties or to the shared State. If a change of
 * look was noted, the lists are walked a second time for the look before it. Later entries work on
 * what earlier ones left, so order matters.
 */
import { textOrder } from '../docx/propertyOrder.ts';
import type { XmlElement } from '../xml/XmlElement.ts';
import type { Bytes } from './Bytes.ts';
import { Properties } from './Properties.ts';
import { beforeChange, eachProperty, type TakeProperty } from './sprms.ts';
import { readTime } from './tables.ts';
import {
  type Attributes,
  colorAt,
  highlights,
  languageOf,
  longBorder,
  longShading,
  paletteColor,
  shortBorder,
  shortShading,
  underlines,
} from './values.ts';

/**
 * Fonts and authors are looked up by the numbers that the properties store, so both lists must
 * keep the order of the document.
 */
export interface CharacterContext {
  readonly fonts: readonly string[];
  readonly authors: readonly string[];
  styleId(style: number): string | undefined;
  /** Whether the styles beneath switch a property on that can be turned around. */
  isOn(code: number): boolean;
}

interface Review {
  author?: string;
  date?: string;
}

export interface CharacterFormat {
  readonly properties: XmlElement | undefined;
  /** Where the data of a picture or of a form field lie. */
  readonly location?: number;
  readonly holdsFormData: boolean;
  readonly isObject: boolean;
  /** A letter that stands for something else. */
  readonly isSign: boolean;
  readonly symbol?: { font: string | undefined; letter: string };
  /** Below which things beside the text a line goes on that was broken here. */
  readonly clears?: string | undefined;
  /** For the numbers of a list: the picture that stands in their place, by its place among all of these. */
  readonly pictureBullet?: number;
  readonly inserted?: Attributes;
  readonly deleted?: Attributes;
  /** Who gave the letters another look, and the one before. */
  readonly reformatted?: { readonly about: Attributes; readonly before: XmlElement | undefined };
}

const switches: Readonly<Record<number, string>> = {
  2101: 'w:b',
  2102: 'w:i',
  2103: 'w:strike',
  2104: 'w:outline',
  2105: 'w:shadow',
  2106: 'w:smallCaps',
  2107: 'w:caps',
  2108: 'w:vanish',
  2132: 'w:imprint',
  2136: 'w:emboss',
  2138: 'w:rtl',
  2152: 'w:snapToGrid',
  2140: 'w:bCs',
  2141: 'w:iCs',
  2065: 'w:webHidden',
  2072: 'w:specVanish',
  2165: 'w:noProof',
  2178: 'w:cs',
  10835: 'w:dstrike',
};

/** Parts the properties before a change from those after it. */
const wall = 10883;
/**
 * The stored byte is the index into these lists, so their order must not change: 2 in heights
 * gives "subscript". A byte beyond the end gives undefined.
 */
const effects = ['none', 'lights', 'blinkBackground', 'sparkle', 'antsBlack', 'antsRed', 'shimmer'];
const emphases = ['none', 'dot', 'comma', 'circle', 'underDot'];
const clearings = [undefined, 'left', 'right', 'all'];
const brackets = [undefined, 'round', 'square', 'angle', 'curly'];
const heights = ['baseline', 'superscript', 'subscript'];

/**
 * Holds what is gathered while the lists are read. The first part has the names of CharacterFormat
 * without readonly, so that it can be spread into the result; the rest needs work first or is left
 * out.
 */
type State = {
  -readonly [Key in 'location' | 'holdsFormData' | 'isObject' | 'isSign' | 'symbol' | 'clears']: CharacterFormat[Key];
} & {
  isInserted: boolean;
  isDeleted: boolean;
  insertion: Review;
  deletion: Review;
  reformat?: Review;
  isPicture: boolean;
  picture: number;
};

type Apply = (to: Properties, value: Bytes, context: CharacterContext, state: State) => void;

const font =
  (...attributes: readonly string[]): Apply =>
  (to, value, { fonts }) => {
    // A number without a font in the list sets nothing, so a name set earlier stays.
    const name = fonts[value.u16(0)];
    if (name) for (const attribute of attributes) to.set('w:rFonts', { [attribute]: name });
  };
const language =
  (attribute: string): Apply =>
  (to, value) => {
    const name = languageOf(value.u16(0));
    if (name) to.set('w:lang', { [attribute]: name });
  };
const short =
  (name: string): Apply =>
  (to, value) =>
    to.value(name, value.i16(0));
const word =
  (name: string, words: Readonly<Record<number, string>>): Apply =>
  (to, value) =>
    to.value(name, words[value.u8(0)]);

const noteReformat: Apply = (_to, value, { authors }, state) => {
  // The value is one byte for whether there was a change, two for the author and four for the
  // time, hence the offsets 0, 1 and 3. A zero in the first byte leaves an earlier note in place.
  if (value.u8(0)) state.reformat = { author: authors[value.u16(1)], date: readTime(value.u32(3)) };
};

const rules: Readonly<Record<number, Apply>> = {
  51799: noteReformat,
  51849: noteReformat,
  // Back to what the styles say
  10803: (to) => to.clear(),
  2048: (_to, value, _context, state) => {
    state.isDeleted = value.u8(0) !== 0;
  },
  2049: (_to, value, _context, state) => {
    state.isInserted = value.u8(0) !== 0;
  },
  // Author and date of an insertion come as separate properties and fill the same object, in
  // either order; whether the letters count as inserted is said by 2049 alone.
  18436: (_to, value, { authors }, { insertion }) => {
    insertion.author = authors[value.u16(0)];
  },
  26629: (_to, value, _context, { insertion }) => {
    insertion.date = readTime(value.u32(0));
  },
  18531: (_to, value, { authors }, { deletion }) => {
    deletion.author = authors[value.u16(0)];
  },
  26724: (_to, value, _context, { deletion }) => {
    deletion.date = readTime(value.u32(0));
  },
  27139: (_to, value, _context, state) => {
    state.location = value.u32(0);
  },
  2054: (_to, value, _context, state) => {
    state.holdsFormData = value.u8(0) !== 0;
  },
  2058: (_to, value, _context, state) => {
    state.isObject = value.u8(0) !== 0;
  },
  2133: (_to, value, _context, state) => {
    state.isSign = value.u8(0) !== 0;
  },
  27145: (_to, value, { fonts }, state) => {
    // Four hexadecimal digits in capitals: 183 becomes "00B7".
    const letter = value.u16(2).toString(16).padStart(4, '0').toUpperCase();
    state.symbol = { font: fonts[value.u16(0)], letter };
  },
  26759: (_to, value, _context, state) => {
    state.picture = value.u32(0);
  },
  18568: (_to, value, _context, state) => {
    // Only the lowest bit counts. The number of the picture comes with another property, so
    // neither of the two is enough alone.
    state.isPicture = (value.u16(0) & 1) !== 0;
  },
  10361: (_to, value, _context, state) => {
    state.clears = clearings[value.u8(0)];
  },
  // A width of zero or less passes undefined instead of attributes.
  51830: (to, value) =>
    to.replace('w:fitText', value.i32(0) > 0 ? { 'w:val': value.i32(0), 'w:id': value.i32(4) } : undefined),
  // Two lines in one, or letters across a column
  51832: (to, value) => {
    // Bit 1 sets letters across the column, bit 2 puts two lines in one, and bits 8 to 10 choose
    // the brackets. 0x102 gives w:combine 1 and, from (0x102 >> 8) & 7 = 1, "round". Without
    // either of the two lowest bits the other flags have no effect.
    const flags = value.u16(0);
    const isOn = (bit: number): 1 | undefined => (flags & bit ? 1 : undefined);
    to.replace(
      'w:eastAsianLayout',
      flags & 3
        ? {
            'w:id': value.i32(2),
            'w:combine': isOn(2),
            'w:combineBrackets': flags & 2 ? brackets[(flags >> 8) & 7] : undefined,
            'w:vert': isOn(1),
            'w:vertCompress': isOn(0x1000),
          }
        : undefined,
    );
  },
  10764: word('w:highlight', highlights),
  18992: (to, value, context) => to.value('w:rStyle', context.styleId(value.u16(0))),
  10804: word('w:em', emphases),
  10814: word('w:u', underlines),
  26743: (to, value) => {
    // The colour only joins an underline that is already there; one that comes before its w:u in
    // the list is ignored.
    if (to.get('w:u')) to.set('w:u', { 'w:color': colorAt(value, 0) });
  },
  34880: short('w:spacing'),
  // The colour by palette number and the full colour on the next line go to the same element, as
  // do the short and long forms of borders and shading further down.
  10818: (to, value) => to.value('w:color', paletteColor(value.u8(0))),
  26736: (to, value) => to.value('w:color', colorAt(value, 0)),
  19011: short('w:sz'),
  19041: short('w:szCs'),
  18501: short('w:position'),
  18507: short('w:kern'),
  18514: short('w:w'),
  10824: word('w:vertAlign', heights),
  19023: font('w:ascii'),
  19024: font('w:eastAsia'),
  19025: font('w:hAnsi'),
  19038: font('w:cs'),
  10351: (to, value) => {
    if (value.u8(0) === 1) to.set('w:rFonts', { 'w:hint': 'eastAsia' });
  },
  10329: word('w:effect', effects),
  26725: (to, value) => to.replace('w:bdr', shortBorder(value)),
  51826: (to, value) => to.replace('w:bdr', longBorder(value)),
  18534: (to, value) => to.replace('w:shd', shortShading(value.u16(0))),
  51825: (to, value) => to.replace('w:shd', longShading(value)),
  18541: language('w:val'),
  18547: language('w:val'),
  18542: language('w:eastAsia'),
  18548: language('w:eastAsia'),
  18527: language('w:bidi'),
};

/** What a switch says: on, off, as the styles beneath, or the other way round. */
export function switchValue(value: number, isOnBeneath: () => boolean): boolean | undefined {
  // 0x80 gives undefined, on which applyAll removes the property so that the styles beneath
  // decide. 0x81 turns their answer round: bold letters in a bold style become plain. The styles
  // are asked only in that case, which is why the second parameter is a function.
  if (value === 0x80) return undefined;
  return value === 0x81 ? !isOnBeneath() : value !== 0;
}

const reviewOf = ({ author, date }: Review): Attributes => ({ 'w:author': author ?? '', 'w:date': date });

export function readCharacterFormat(lists: readonly Bytes[], context: CharacterContext): CharacterFormat {
  const to = new Properties();
  const state: State = {
    location: undefined,
    holdsFormData: false,
    isObject: false,
    isSign: false,
    symbol: undefined,
    clears: undefined,
    isInserted: false,
    isDeleted: false,
    insertion: {},
    deletion: {},
    isPicture: false,
    picture: 0,
  };
  // Can be run more than once, which the look before a change needs. Later lists come after
  // earlier ones and so have the last word.
  const each = (take: TakeProperty): void => {
    for (const list of lists) eachProperty(list, take);
  };
  applyAll(each, to, context, state);
  // picture starts at 0, which is also the number of the first picture, so isPicture decides
  // whether pictureBullet is given at all. Must follow applyAll, since rest copies the values as
  // they are now.
  const { isInserted, isDeleted, insertion, deletion, reformat, isPicture, picture, ...rest } = state;
  const before = reformat && beforeChange(each, wall);
  // The second applyAll gets a copy of the state, so that replaying old properties can't alter it.
  // The copy still shares the insertion and deletion objects, but inserted and deleted are worked
  // out above it.
  return {
    ...rest,
    ...(isPicture && { pictureBullet: picture }),
    properties: to.toXml('w:rPr', textOrder),
    inserted: isInserted ? reviewOf(insertion) : undefined,
    deleted: isDeleted ? reviewOf(deletion) : undefined,
    reformatted: before && {
      about: reviewOf(reformat),
      before: applyAll(before, new Properties(), context, { ...state }).toXml('w:rPr', textOrder),
    },
  };
}

function applyAll(
  each: (take: TakeProperty) => void,
  to: Properties,
  context: CharacterContext,
  state: State,
): Properties {
  // A code in switches never reaches rules, and one found in neither is skipped without an error.
  each((code, value) => {
    const name = switches[code];
    if (!name) return rules[code]?.(to, value, context, state);
    const isOn = switchValue(value.u8(0), () => context.isOn(code));
    if (isOn === undefined) to.remove(name);
    else to.flag(name, isOn);
  });
  return to;
}
