import { Inflate } from 'fflate';
import { stored } from '#pravik/common/base/zip/unpackEntry.ts';
import { FontStyle } from '#pravik/common/fonts/loading/FontStyle.ts';
import type { NamedFace } from '#pravik/common/fonts/types.ts';
import { decodeXml } from '#pravik/common/xml/entities.ts';
import { type PackageEntry, packedContent, readContent, readEntries } from './package-entries.ts';

// The fonts that the first pages of a document are seen in, read off its file before anybody converts it: they come
// meanwhile. A guess is enough, for who needs another font asks for it later.

/** Packed bytes that hold the first pages. */
const packedStart = 2 ** 14;
/** More come when they are needed. */
const mostFaces = 8;

const { FontStyleRegular, FontStyleBold, FontStyleItalic } = FontStyle;
const decoder = new TextDecoder();

function readStart(bytes: Uint8Array, entry: PackageEntry): string {
  const packed = packedContent(bytes, entry).subarray(0, packedStart);
  if (entry.method === stored) return decoder.decode(packed);
  let text = '';
  new Inflate((part) => {
    text += decoder.decode(part);
  }).push(packed);
  return text;
}

type ReadPart = (name: string, isWhole?: boolean) => string;
/** A font as far as some formatting tells it. */
interface Look {
  name: string | undefined;
  style: number;
}

const attribute = (text: string, name: string): string | undefined =>
  new RegExp(`\\s${name}="([^"]+)"`).exec(text)?.[1];

/** The fonts of a theme for headings and for text. */
function fontsOfTheme(theme: string): { major: string | undefined; minor: string | undefined } {
  const find = (kind: string): string | undefined =>
    new RegExp(`<a:${kind}Font>\\s*<a:latin\\s[^>]*?typeface="([^"]+)"`).exec(theme)?.[1];
  return { major: find('major'), minor: find('minor') };
}

/** Whether a switch of some formatting is there and not off. */
const isOn = (text: string, name: string): boolean =>
  new RegExp(`<${name}(?:\\s+(?:w:)?val="(?:1|true|on)")?\\s*/>`).test(text);
const styleOf = (text: string, prefix = ''): number =>
  (isOn(text, `${prefix}b`) ? FontStyleBold : FontStyleRegular) + (isOn(text, `${prefix}i`) ? FontStyleItalic : 0);

function facesOfText(read: ReadPart): Look[] {
  const styles = read('word/styles.xml', true);
  const theme = fontsOfTheme(read('word/theme/theme1.xml', true));
  const lookOf = (text: string): Look => {
    const fonts = /<w:rFonts\b[^>]*>/.exec(text)?.[0] ?? '';
    const ofTheme = attribute(fonts, 'w:asciiTheme');
    return {
      name: ofTheme ? theme[ofTheme.startsWith('major') ? 'major' : 'minor'] : attribute(fonts, 'w:ascii'),
      style: styleOf(text, 'w:'),
    };
  };
  const usual = lookOf(/<w:rPrDefault>.*?<\/w:rPrDefault>/s.exec(styles)?.[0] ?? '');
  const known = new Map<string, string>();
  let first = '';
  for (const [text] of styles.matchAll(/<w:style\s.*?<\/w:style>/gs)) {
    const head = text.slice(0, text.indexOf('>'));
    const id = attribute(head, 'w:styleId') ?? '';
    known.set(id, text);
    if (attribute(head, 'w:type') === 'paragraph' && attribute(head, 'w:default')) first = id;
  }
  const lookOfStyle = (id: string, depth = 0): Look => {
    const text = known.get(id);
    if (!text || depth > known.size) return usual;
    const own = lookOf(text);
    const base = lookOfStyle(/<w:basedOn w:val="([^"]*)"/.exec(text)?.[1] ?? '', depth + 1);
    return { name: own.name ?? base.name, style: own.style | base.style };
  };
  const looks: Look[] = [];
  let ofParagraph = usual;
  const parts = /<w:p[ >]|<w:pStyle w:val="([^"]*)"|<w:rPr>(.*?)<\/w:rPr>/gs;
  for (const [, style, formatting] of read('word/document.xml').matchAll(parts)) {
    if (formatting === undefined) {
      ofParagraph = lookOfStyle(style ?? first);
      looks.push(ofParagraph);
    } else {
      const own = lookOf(formatting);
      looks.push({ name: own.name ?? ofParagraph.name, style: own.style | ofParagraph.style });
    }
  }
  return looks;
}

function facesOfSlides(read: ReadPart): Look[] {
  const { major, minor } = fontsOfTheme(read('ppt/theme/theme1.xml', true));
  const slide = read('ppt/slides/slide1.xml');
  const own = Array.from(slide.matchAll(/<a:latin\s[^>]*?typeface="([^"+]+)"/g), ([, name]) => name);
  const styles = [FontStyleRegular, ...(/\sb="1"/.test(slide) ? [FontStyleBold] : [])];
  return [minor, major, ...own].flatMap((name) => styles.map((style) => ({ name, style })));
}

function facesOfCells(read: ReadPart): Look[] {
  const styles = read('xl/styles.xml', true);
  const fonts = Array.from(
    /<fonts\b.*?<\/fonts>/s.exec(styles)?.[0].matchAll(/<font>.*?<\/font>/gs) ?? [],
    ([text]) => ({
      name: /<name\s+val="([^"]+)"/.exec(text)?.[1],
      style: styleOf(text),
    }),
  );
  const used = /<cellXfs\b.*?<\/cellXfs>/s.exec(styles)?.[0].matchAll(/\sfontId="(\d+)"/g) ?? [];
  return [0, ...Array.from(used, ([, index]) => Number(index))].flatMap((index) => fonts[index] ?? []);
}

const kinds = {
  'word/document.xml': facesOfText,
  'ppt/presentation.xml': facesOfSlides,
  'xl/workbook.xml': facesOfCells,
};

/** The faces that a document of the open standard needs first, as far as its file tells at a glance. */
export function findExpectedFonts(bytes: Uint8Array): NamedFace[] {
  try {
    const entries = new Map(readEntries(bytes)?.map((entry) => [entry.name, entry]));
    const find = Object.entries(kinds).find(([name]) => entries.has(name))?.[1];
    const read: ReadPart = (name, isWhole = false) => {
      const entry = entries.get(name);
      if (!entry) return '';
      return isWhole ? decoder.decode(readContent(bytes, entry)) : readStart(bytes, entry);
    };
    const faces = new Map<string, NamedFace>();
    for (const { name, style } of find?.(read) ?? [])
      if (name) faces.set(`${name}/${style}`, { name: decodeXml(name), style });
    return [...faces.values()].slice(0, mostFaces);
  } catch {
    // What a damaged file still holds is for the converter to find out.
    return [];
  }
}
