/*
 * Reads the table of styles and writes it as the styles part of the result. The constructor reads
 * the header and then the styles one after another, and their places in the list are the numbers
 * by which text and other styles refer to them. For text, id gives the name to refer to and isOn
 * tells what a style and its bases switch on. The method toXml writes the defaults, the latent
 * styles and each style of a known kind, with the parts of tables found by regionsOf.
 */
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Bytes } from './Bytes.ts';
import { builtInNames, latentStyles } from './builtInStyles.ts';
import { type CharacterContext, readCharacterFormat, switchValue } from './characterFormat.ts';
import { readParagraphFormat } from './paragraphFormat.ts';
import { eachProperty, lastProperty } from './sprms.ts';
import { readRowFormat, tableStyleProperties } from './tableFormat.ts';

/**
 * The number that stands for no style in a reference to another one.
 */
const noStyle = 0xfff;
const kinds: Readonly<Record<number, string>> = { 1: 'paragraph', 2: 'character', 3: 'table', 4: 'numbering' };

/** What a style changes: each kind has some of these lists. */
interface Changes {
  table?: Bytes;
  paragraph?: Bytes;
  characters?: Bytes;
}
/**
 * The lists of a style follow one another in just this order, so it decides how readStyle takes
 * the bytes apart.
 */
const parts: Readonly<Record<number, readonly (keyof Changes)[]>> = {
  1: ['paragraph', 'characters'],
  2: ['characters'],
  3: ['table', 'paragraph', 'characters'],
  4: ['paragraph'],
};

interface Style {
  id: string;
  name: string;
  kind: number;
  base: number;
  next: number;
  link: number;
  flags: number;
  /** Its place among others in the lists that people see. */
  priority: number;
  changes: Changes;
}

/** Under these codes the lists have lists within them, for the parts of a table that a style formats apart. */
const regionCodes: Readonly<Record<keyof Changes, number>> = { table: 54890, paragraph: 50790, characters: 51845 };
/**
 * A part is named by a single bit, and its place here is the number of that bit.
 */
const regions = [
  ...['firstRow', 'lastRow', 'firstCol', 'lastCol', 'band1Vert', 'band2Vert', 'band1Horz', 'band2Horz'],
  ...['neCell', 'nwCell', 'seCell', 'swCell'],
];

/** What a style says of the parts of a table, by the names of these. */
function regionsOf(changes: Changes): Map<string, Changes> {
  const found = new Map<string, Changes>();
  for (const part of ['table', 'paragraph', 'characters'] as const) {
    const list = changes[part];
    if (!list) continue;
    eachProperty(list, (code, value) => {
      // For 4 the logarithm is 2, which is firstCol. Zero or several bits at once give no whole
      // place in the list, and the entry is skipped.
      const region = regions[Math.log2(value.u16(0))];
      if (code !== regionCodes[part] || !region) return;
      // The three lists may each speak of the same part, so what was found before is kept. The
      // first two bytes name the part and the rest is its own list.
      found.set(region, { ...found.get(region), [part]: value.part(2) });
    });
  }
  return found;
}

/** What a style says of itself: the bit of each. */
const Flag = { followsText: 1, hidden: 2, semiHidden: 0x100, untilUsed: 0x800, quick: 0x1000 } as const;

export class Styles {
  /**
   * An empty place stays in the list as undefined, since leaving it out would shift the numbers of
   * the styles after it.
   */
  private readonly styles: (Style | undefined)[] = [];
  private readonly standardFonts: readonly number[];
  private readonly latent: XmlElement | undefined;
  /**
   * Answers of isOn by style and code, so that chains of bases are not walked again for every
   * stretch of text.
   */
  private readonly switched = new Map<number, boolean>();

  constructor(table: Bytes, log: (line: string) => void) {
    const header = table.part(2, table.u16(0));
    const baseSize = header.u16(2);
    this.standardFonts = [12, 14, 16, 18].map((at) => header.u16(at));
    this.latent = latentStyles(header);
    const ids = new Set<string>();
    let at = 2 + header.length;
    for (let i = 0; i < header.u16(0) && at < table.length; i++) {
      const size = table.u16(at);
      this.styles.push(size ? this.readStyle(table.part(at + 2, size), baseSize, i, ids) : undefined);
      // Styles begin at even distances: one of 35 bytes takes 2 + 35 + 1 = 38 with its length and
      // a filling byte.
      at += 2 + size + (size & 1);
    }
    // Every document has the style of plain text.
    if (table.length > 0 && (!this.styles[0] || at > table.length)) log('the styles are damaged');
  }

  id(style: number): string | undefined {
    return this.styles[style]?.id;
  }

  /** Whether a style, with those that it is based on, switches a property on. */
  isOn(style: number, code: number, depth = 0): boolean {
    // Codes take the lower 16 bits, so style 2 with code 5 has the key 131077 and no other pair
    // shares it.
    const key = style * 0x10000 + code;
    const known = this.switched.get(key);
    if (known !== undefined) return known;
    const found = this.styles[style];
    // A base that does not exist ends the chain with off. The depth ends it too where styles are
    // based on each other in a circle.
    if (!found || depth > 20) return false;
    const beneath = (): boolean => this.isOn(found.base, code, depth + 1);
    const value = found.changes.characters && lastProperty(found.changes.characters, code);
    // The style's own word counts first, and false is a word as well. Only if it says nothing, or
    // its value refers to what lies beneath, is the base asked.
    const isOn = (value && switchValue(value.u8(0), beneath)) ?? beneath();
    this.switched.set(key, isOn);
    return isOn;
  }

  toXml(context: Omit<CharacterContext, 'isOn'>): XmlElement {
    const { fonts } = context;
    // The header gives numbers in the list of fonts. A missing complex font is replaced by the
    // first one below.
    const [ascii, eastAsia, other, complex] = this.standardFonts.map((index) => fonts[index]);
    const standard = xml(
      'w:rPr',
      {},
      xml('w:rFonts', { 'w:ascii': ascii, 'w:eastAsia': eastAsia, 'w:hAnsi': other, 'w:cs': complex || ascii }),
      xml('w:sz', { 'w:val': 20 }),
      xml('w:szCs', { 'w:val': 20 }),
    );
    const defaults = xml('w:docDefaults', {}, xml('w:rPrDefault', {}, standard), xml('w:pPrDefault'));
    return xml(
      'w:styles',
      {},
      defaults,
      this.latent,
      this.styles.map((style, index) => this.styleToXml(style, index, context)),
    );
  }

  private readStyle(bytes: Bytes, baseSize: number, index: number, ids: Set<string>): Style {
    // Some fields share two bytes: 0x0011 at place 2 means kind 1 in the lower four bits and base
    // 1 in the upper twelve.
    const code = bytes.u16(0) & 0xfff;
    const kind = bytes.u16(2) & 15;
    const length = bytes.u16(baseSize);
    // The name may be followed by others after commas, of which none is kept. A built-in style
    // takes its name from its code, whatever the file calls it.
    const ownName = bytes.letters(baseSize + 2, length).split(',')[0]!;
    const name = builtInNames[code] ?? (ownName || `Style ${index}`);
    // Only letters and digits remain and the first is made large: "heading 1" becomes "Heading1".
    // If nothing remains, the number serves.
    let id = name.replace(/[^\p{L}\p{N}]/gu, '') || `Style${index}`;
    id = id[0]!.toUpperCase() + id.slice(1);
    // Two names can shrink to the same id, as "My Style" and "MyStyle" do. The later one gets its
    // number added, as in "MyStyle_7".
    if (ids.has(id)) id += `_${index}`;
    ids.add(id);
    const changes: Changes = {};
    // After the fixed part come the length, the letters of two bytes and two closing bytes. With a
    // fixed part of 18 and 6 letters, the lists begin at 34.
    let at = baseSize + 2 + length * 2 + 2;
    for (const part of parts[kind] ?? []) {
      at += at & 1;
      const size = bytes.u16(at);
      // The list of a paragraph begins with the number of the style itself.
      changes[part] = part === 'paragraph' ? bytes.part(at + 4, size - 2) : bytes.part(at + 2, size);
      at += 2 + size;
    }
    // Link and priority lie at the end of the fixed part. Where that part is too short to hold
    // them, they are 0 instead of bytes of the name.
    return {
      id,
      name,
      kind,
      base: bytes.u16(2) >> 4,
      next: bytes.u16(4) >> 4,
      link: baseSize >= 12 ? bytes.u16(10) & 0xfff : 0,
      flags: bytes.u16(8),
      priority: baseSize >= 18 ? bytes.u16(16) >> 4 : 0,
      changes,
    };
  }

  private styleToXml(
    style: Style | undefined,
    index: number,
    context: Omit<CharacterContext, 'isOn'>,
  ): XmlElement | undefined {
    const type = style && kinds[style.kind];
    // An unknown kind is not written, though its number still counts in the list.
    if (!type) return undefined;
    const isDefault = ['Normal', 'Default Paragraph Font', 'Normal Table', 'No List'].includes(style.name);
    const reference = (name: string, to: number): XmlElement | undefined => {
      // A reference to the style itself, to none or to an empty place is left out, as it would
      // lead nowhere.
      const id = to !== index && to !== noStyle ? this.id(to) : undefined;
      return id ? xml(name, { 'w:val': id }) : undefined;
    };
    const flag = (name: string, bit: number): XmlElement | undefined => (style.flags & bit ? xml(name) : undefined);
    const isQuick = /^(heading \d|Normal|Title|Subtitle|caption)$/.test(style.name);
    // Asks the base and not the style itself: its own switches are just being read and relate to
    // what lies beneath them.
    const isOn = (code: number): boolean => this.isOn(style.base, code);
    // Used for the whole style and again for each part of a table. The order of paragraph,
    // characters and table is that of the standard.
    const look = ({ paragraph, characters, table }: Changes): (XmlElement | undefined)[] => [
      paragraph && readParagraphFormat(undefined, (take) => eachProperty(paragraph, take)).properties,
      characters && readCharacterFormat([characters], { ...context, isOn }).properties,
      ...(table ? tableStyleProperties(readRowFormat((take) => eachProperty(table, take))) : []),
    ];
    // The children stand in the order that the standard demands, so a new one has to go into its
    // proper place and not simply to the end.
    return xml(
      'w:style',
      { 'w:type': type, 'w:default': isDefault ? 1 : undefined, 'w:styleId': style.id },
      xml('w:name', { 'w:val': style.name }),
      reference('w:basedOn', style.base),
      style.kind === 1 ? reference('w:next', style.next) : undefined,
      style.link ? reference('w:link', style.link) : undefined,
      flag('w:autoRedefine', Flag.followsText),
      flag('w:hidden', Flag.hidden),
      style.priority ? xml('w:uiPriority', { 'w:val': style.priority }) : undefined,
      flag('w:semiHidden', Flag.semiHidden),
      flag('w:unhideWhenUsed', Flag.untilUsed),
      isQuick ? xml('w:qFormat') : flag('w:qFormat', Flag.quick),
      look(style.changes),
      style.kind === 3
        ? Array.from(regionsOf(style.changes), ([region, changes]) =>
            xml('w:tblStylePr', { 'w:type': region }, look(changes)),
          )
        : undefined,
    );
  }
}
