/*
 * Turns the words and settings gathered for one RTF drawing into a VML element, a v:group or a
 * v:shape. A Shape starts empty from newShape, and drawShape reads it once it has been filled.
 * drawShape first lets takeOlder translate the older dp words into settings, changing the shape's
 * own map, so that the later steps read mostly one vocabulary. It then decides between text in a
 * box and letters drawn as art, works out place and style, and returns null when there is nothing
 * to draw.
 */
import { named } from '#pravik/common/base/named.ts';
import { orderBehindText } from '../docx/vml.ts';
import { artFormOf } from '../escher/shapeTypes.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';

/** A drawing that stands beside the text, as the words and the settings of its group describe it. */
export interface Shape {
  /** Places are twips. */
  readonly look: Record<string, number>;
  /**
   * Values stay strings and are parsed where they are used, so an absent setting can be told from
   * one that is 0. takeOlder adds entries here.
   */
  readonly settings: Map<string, string>;
  /** The id of its picture among the links of the part. */
  picture: string | null;
  /**
   * Null lets drawShape fall back to the letters in gtextUNICODE. An empty list counts as text and
   * still gives a text box.
   */
  text: XmlElement[] | null;
  /** The shapes of a group. */
  readonly members: XmlElement[];
}

/**
 * Every call makes a new map and new lists, which matters because drawShape writes into the
 * settings of the shape it is given.
 */
export const newShape = (): Shape => ({ look: {}, settings: new Map(), picture: null, text: null, members: [] });

const emuPerPoint = 12_700;
const twipsPerPoint = 20;
/** Sizes of letters have their fractions in the lower half. */
const fixedPoint = 65_536;
const picture = 75;
const textBox = 202;
/**
 * The place in the list is the value of shpwr. Place 3 has no word and is also the default, so a
 * drawing without shpwr gets no type of wrapping.
 */
const wraps = [undefined, 'topAndBottom', 'square', undefined, 'tight', 'through'];
const wrapSides = [undefined, 'left', 'right', 'largest'];
const acrossWords = [undefined, 'left', 'center', 'right', 'inside', 'outside'];
const downWords = [undefined, 'top', 'center', 'bottom', 'inside', 'outside'];
/**
 * The lookups fall back to places 0, 1 and 2 when posrelh or posrelv is absent, so the order must
 * stay as it is here and in downBases.
 */
const acrossBases = ['margin', 'page', 'text', 'char'];
const downBases = ['margin', 'page', 'text', 'line'];
const dashes = [
  undefined,
  ...'shortdash shortdot shortdashdot shortdashdotdot dot dash longdash dashdot longdashdot longdashdotdot'.split(' '),
];
const arrows = [undefined, 'block', 'classic', 'diamond', 'oval', 'open'];
/**
 * Eight names, the first without a number: adjustValue, adjust2Value, up to adjust8Value. Their
 * order is the order in adj, where a missing one leaves an empty place: adjust2Value of 5400 alone
 * gives ",5400,,,,,,".
 */
const adjustNames = ['adjustValue', ...Array.from({ length: 7 }, (_, index) => `adjust${index + 2}Value`)];
const textPlaces = ['top', 'middle', 'bottom'];
/**
 * Left, top, right, bottom is the order that inset needs. The usual values are in EMU: 91440 /
 * 12700 is 7.2pt and 45720 / 12700 is 3.6pt.
 */
const insets = [
  ['dxTextLeft', 91_440],
  ['dyTextTop', 45_720],
  ['dxTextRight', 91_440],
  ['dyTextBottom', 45_720],
] as const;

/** A colour among the settings as six digits; its number has them in another order. */
export function colorOf({ settings }: Shape, name: string): string | undefined {
  const value = Number.parseInt(settings.get(name) ?? '', 10);
  if (Number.isNaN(value)) return undefined;
  // The lowest byte is red, so it is written first: 255 gives "ff0000" and 16711680 gives
  // "0000ff".
  return [value, value >> 8, value >> 16].map((part) => (part & 255).toString(16).padStart(2, '0')).join('');
}

/** The kinds of older drawings. */
const olderKinds: Readonly<Record<string, number>> = named({
  dpline: 20,
  dproundr: 2,
  dprect: 1,
  dpellipse: 3,
  dptxbx: 202,
});

/** Older drawings say the same in words of their own. */
function takeOlder({ look, settings }: Shape): void {
  // The comparison is with undefined because a word present with the value 0 still names the kind.
  const kind = Object.keys(olderKinds).find((word) => look[word] !== undefined);
  if (kind === undefined) return;
  // Packs red into the lowest byte, the order that colorOf unpacks. Without a red part there is no
  // colour at all, while a missing green or blue counts as 0.
  const color = (start: string): number | undefined => {
    const [red, green, blue] = ['r', 'g', 'b'].map((letter) => look[`${start}${letter}`]);
    return red === undefined ? undefined : red | ((green ?? 0) << 8) | ((blue ?? 0) << 16);
  };
  const set = (name: string, value: number | undefined): void => {
    // A setting that is already there wins over the older word, so running this twice on one shape
    // changes nothing more.
    if (value !== undefined && !settings.has(name)) settings.set(name, String(value));
  };
  set('shapeType', olderKinds[kind]);
  set('lineColor', color('dplineco'));
  // Twips become EMU, the unit drawShape expects: 15 twips give 15 * 12700 / 20 = 9525, later
  // written as 0.75pt.
  set('lineWidth', look['dplinew'] === undefined ? undefined : (look['dplinew'] * emuPerPoint) / twipsPerPoint);
  set('fLine', look['dplinehollow'] ? 0 : 1);
  set('fillColor', color('dpfillfgc'));
  set('fFilled', kind === 'dpline' || look['dpfillpat'] === 0 ? 0 : 1);
  // A line goes from its first point to its second one.
  if (kind === 'dpline') {
    // A box has no direction, so a second point left of the first one is kept as a flip.
    set('fFlipH', look['dpptx2'] !== undefined && look['dpptx2'] < (look['dpptx'] ?? 0) ? 1 : 0);
    set('fFlipV', look['dppty2'] !== undefined && look['dppty2'] < (look['dppty'] ?? 0) ? 1 : 0);
  }
}

/** Some programs write the text of any shape as if it were its letters: only some kinds of shapes are letters. */
function writtenText(letters: string, { settings }: Shape): XmlElement[] {
  const font = settings.get('gtextFont');
  // A missing size gives NaN, which fails the test below and leaves w:sz out. A value of 2359296
  // is 36 points, written as 72 because w:sz counts half points.
  const size = Number(settings.get('gtextSize')) / fixedPoint;
  const look = xml(
    'w:rPr',
    {},
    font ? xml('w:rFonts', { 'w:ascii': font, 'w:hAnsi': font, 'w:cs': font }) : undefined,
    size > 0 ? xml('w:sz', { 'w:val': Math.round(2 * size) }) : undefined,
  );
  return letters
    .split(/\r\n?|\n/)
    .map((line) => xml('w:p', {}, xml('w:r', {}, look, xml('w:t', { 'xml:space': 'preserve' }, line))));
}

/** The drawing in the language of shapes that text documents of the same time have. */
export function drawShape(shape: Shape, isMember: boolean): XmlElement | null {
  // Must come before any setting is read, since it supplies the shape type, colours and flips of
  // older drawings.
  takeOlder(shape);
  const { look, settings, members } = shape;
  const number = (name: string): number | undefined => {
    const value = Number.parseInt(settings.get(name) ?? '', 10);
    return Number.isNaN(value) ? undefined : value;
  };
  // Only an explicit 0 writes 'f'; an absent setting leaves the attribute to its default.
  const isOff = (name: string): string | undefined => (number(name) === 0 ? 'f' : undefined);
  const color = (name: string): string | undefined => {
    const digits = colorOf(shape, name);
    return digits && `#${digits}`;
  };
  const letters = settings.get('gtextUNICODE');
  // Holds the letters themselves when the kind has an art form, and they become the string of
  // v:textpath. A shape without a type is looked up as a text box.
  const art = artFormOf(number('shapeType') ?? textBox) && letters;
  const text = shape.text ?? (letters && !art ? writtenText(letters, shape) : null);
  const isGroup = members.length > 0;
  // A shape type of 0 does not count as something to draw.
  if (!isGroup && !shape.picture && !text && !art && !number('shapeType')) return null;

  const left = look['shpleft'] ?? look['dpx'] ?? 0;
  const top = look['shptop'] ?? look['dpy'] ?? 0;
  // Newer words give the right edge, older ones the size: shpleft 1440 and shpright 4320 make 2880
  // twips, or 144pt.
  const width = look['shpright'] === undefined ? (look['dpxsize'] ?? 0) : look['shpright'] - left;
  const height = look['shpbottom'] === undefined ? (look['dpysize'] ?? 0) : look['shpbottom'] - top;
  const points = (twips: number): string => `${twips / twipsPerPoint}pt`;
  // Some programs name the letter for every shape: without the older word for it, a distance counts from the column.
  const isFromColumn = number('posrelh') === 3 && left !== 0 && look['shpbxcolumn'] === undefined;
  const across = isFromColumn ? 2 : number('posrelh');
  const isBehind = look['shpfblwtxt'] || number('fBehindDocument');
  // A member is placed in the coordinates of its group, so its numbers carry no unit; a drawing of
  // its own is placed in points.
  const style: Record<string, string | number | undefined> = isMember
    ? {
        left: number('relLeft') ?? 0,
        top: number('relTop') ?? 0,
        width: (number('relRight') ?? 0) - (number('relLeft') ?? 0),
        height: (number('relBottom') ?? 0) - (number('relTop') ?? 0),
      }
    : {
        position: 'absolute',
        'margin-left': points(left),
        'margin-top': points(top),
        width: points(width),
        height: points(height),
        'z-index': (look['shpz'] ?? 0) + 1 - (isBehind ? orderBehindText : 0),
        'mso-position-horizontal': acrossWords[number('posh') ?? 0],
        'mso-position-vertical': downWords[number('posv') ?? 0],
        'mso-position-horizontal-relative':
          acrossBases[across ?? (look['shpbxmargin'] ? 0 : look['shpbxpage'] ? 1 : 2)],
        'mso-position-vertical-relative':
          downBases[number('posrelv') ?? (look['shpbymargin'] ? 0 : look['shpbypage'] ? 1 : 2)],
      };
  // The unit fd is a 65536th of a degree, so 5898240 turns the shape by 90 degrees.
  style['rotation'] = number('rotation') ? `${number('rotation')}fd` : undefined;
  style['flip'] = `${number('fFlipH') ? 'x' : ''}${number('fFlipV') ? 'y' : ''}` || undefined;
  style['v-text-anchor'] = textPlaces[number('anchorText') ?? 0];
  const written = Object.entries(style).flatMap(([name, value]) => (value === undefined ? [] : `${name}:${value}`));
  const lineWidth = number('lineWidth');
  // The suffix f marks 65536ths, so a crop of 16384 cuts off a quarter. Zero leaves the attribute
  // out.
  const part = (name: string): string | undefined => (number(name) ? `${number(name)}f` : undefined);
  const next = number('hspNext');
  // A box of its own is its own next one.
  const nextBox = next && next !== look['shplid'] ? `mso-next-textbox:#${next}` : undefined;
  // Some programs write numbers below zero as very large ones.
  const adjusts = adjustNames.map((name) => (settings.has(name) ? Number(settings.get(name)) | 0 : ''));
  const stroke = {
    dashstyle: dashes[number('lineDashing') ?? 0],
    startarrow: arrows[number('lineStartArrowhead') ?? 0],
    endarrow: arrows[number('lineEndArrowhead') ?? 0],
  };
  const boxStyle = [number('fFitShapeToText') ? 'mso-fit-shape-to-text:t' : undefined, nextBox];
  return xml(
    isGroup ? 'v:group' : 'v:shape',
    {
      id: look['shplid'],
      style: written.join(';'),
      'o:spt': number('shapeType') ?? (shape.picture ? picture : textBox),
      alt: settings.get('wzDescription') || undefined,
      href: settings.get('pihlShape') || undefined,
      filled: isOff('fFilled'),
      fillcolor: color('fillColor'),
      stroked: isOff('fLine') ?? (number('fLine') ? 't' : undefined),
      strokecolor: color('lineColor'),
      strokeweight: lineWidth === undefined ? undefined : `${lineWidth / emuPerPoint}pt`,
      adj: adjusts.some((value) => value !== '') ? adjusts.join(',') : undefined,
      coordorigin: isGroup ? `${number('groupLeft') ?? 0},${number('groupTop') ?? 0}` : undefined,
      coordsize: isGroup
        ? `${(number('groupRight') ?? width) - (number('groupLeft') ?? 0)},${(number('groupBottom') ?? height) - (number('groupTop') ?? 0)}`
        : undefined,
    },
    Object.values(stroke).some(Boolean) ? xml('v:stroke', stroke) : undefined,
    shape.picture
      ? xml('v:imagedata', {
          'r:id': shape.picture,
          cropleft: part('cropFromLeft'),
          croptop: part('cropFromTop'),
          cropright: part('cropFromRight'),
          cropbottom: part('cropFromBottom'),
          gain: part('pictureContrast'),
          blacklevel: part('pictureBrightness'),
          grayscale: number('pictureGray') ? 't' : undefined,
          bilevel: number('pictureBiLevel') ? 't' : undefined,
        })
      : undefined,
    text || nextBox
      ? xml(
          'v:textbox',
          {
            inset: insets.map(([name, usual]) => `${(number(name) ?? usual) / emuPerPoint}pt`).join(','),
            style: boxStyle.filter(Boolean).join(';') || undefined,
          },
          xml('w:txbxContent', {}, text ?? []),
        )
      : undefined,
    art ? xml('v:textpath', { string: art, style: `font-family:"${settings.get('gtextFont') ?? ''}"` }) : undefined,
    members,
    isMember ? undefined : xml('w10:wrap', { type: wraps[look['shpwr'] ?? 3], side: wrapSides[look['shpwrk'] ?? 0] }),
  );
}
