import { type FontFacts, readFontFacts } from './font-facts.ts';

/** A font file of the user's computer, handed over with a document. */
export interface UserFont {
  family: string;
  style?: string;
  data: Uint8Array | ArrayBuffer;
}

export const fontSlots = ['Regular', 'Bold', 'Italic', 'BoldItalic'] as const;
export type FontSlot = (typeof fontSlots)[number];

export interface LocalFontFamily {
  name: string;
  styles: Map<FontSlot, Uint8Array>;
  infos: Map<FontSlot, FontFacts>;
}

export interface LocalFonts {
  families: LocalFontFamily[];
  /** For each family whether its files may go into a PDF. */
  embeddable: boolean[];
  /** What was left out, and why. */
  skipped: string[];
}

export interface FontNeeds {
  /** The document holds Vietnamese text: a font without its letters would spoil it. */
  vietnamese?: boolean;
}

const otherWeight = /semi|demi|light|thin|black|heavy|medium|condensed|narrow|extra|ultra/i;
const restrictedLicence = 0x0002;

const slotOf = (bold: boolean, italic: boolean): FontSlot =>
  bold ? (italic ? 'BoldItalic' : 'Bold') : italic ? 'Italic' : 'Regular';

/** The slot that a style name asks for; nothing for a weight or width that has none. */
export function slotOfStyle(style: string): FontSlot | undefined {
  return otherWeight.test(style) ? undefined : slotOf(/bold/i.test(style), /italic|oblique/i.test(style));
}

/** Sorts the user's font files into families, and leaves out what cannot be used. */
export function prepareLocalFonts(fonts: readonly UserFont[], needs: FontNeeds): LocalFonts {
  const families = new Map<string, LocalFontFamily>();
  const skipped: string[] = [];
  for (const { family, style, data } of fonts) {
    const name = family.trim();
    const bytes = data instanceof Uint8Array ? data : new Uint8Array(data);
    const facts = readFontFacts(bytes);
    if (name === '' || !facts) {
      skipped.push(`${name || '?'}: not a font file`);
      continue;
    }
    if (facts.collection) {
      skipped.push(`${name}: font collection (.ttc) is not supported`);
      continue;
    }
    const slot = style === undefined ? slotOf(facts.bold, facts.italic) : slotOfStyle(style);
    if (!slot) {
      skipped.push(`${name} ${style}: other weight`);
      continue;
    }
    const key = name.toLowerCase();
    const known = families.get(key) ?? { name, styles: new Map(), infos: new Map() };
    families.set(key, known);
    if (known.styles.has(slot)) continue;
    known.styles.set(slot, bytes);
    known.infos.set(slot, facts);
  }
  const kept = [...families.values()].filter(({ name, infos }) => {
    const isKept = !needs.vietnamese || [...infos.values()].every((facts) => facts.vietnamese);
    if (!isKept) skipped.push(`${name}: lacks Vietnamese letters, the pack font stays`);
    return isKept;
  });
  return {
    families: kept,
    embeddable: kept.map(({ infos }) => [...infos.values()].every(({ fsType }) => (fsType & restrictedLicence) === 0)),
    skipped,
  };
}

/** The families that have one of the files, and may not go into a PDF. */
export const withheldFonts = (
  { families, embeddable }: LocalFonts,
  files: ReadonlySet<Uint8Array | undefined>,
): string[] =>
  families
    .filter(({ styles }, index) => !embeddable[index] && [...styles.values()].some((file) => files.has(file)))
    .map(({ name }) => name);
