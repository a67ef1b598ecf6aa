// In the Vietnamese legacy fonts whose names begin with ".Vn" the letter u with horn stands at the place of the soft
// hyphen, which is never drawn. Text in these fonts is moved to a private character that shows the same letter.

export const SHY = '\u00ad';
export const SHY_ALIAS = '\uf0ad';

export interface LegacyFontStyles {
  /** The ids of the styles that use the legacy fonts. */
  ids: ReadonlySet<string>;
  /** Whether text without a paragraph style uses them. */
  defaultVn: boolean;
}

/**
 * The text with every element of a name passed through `edit`. An element goes from its opening tag to the first closing
 * one after it; empty elements are left alone.
 */
function editElements(text: string, name: string, edit: (element: string) => string): string {
  const opening = `<${name}`;
  const closing = `</${name}>`;
  let result = '';
  let from = 0;
  for (let at = text.indexOf(opening); at >= 0; at = text.indexOf(opening, at + 1)) {
    const after = text.charCodeAt(at + opening.length);
    // A longer name (w:pPr for w:p) is another element.
    if (after > 0x20 && after !== 0x3e) continue;
    const tagEnd = text.indexOf('>', at);
    if (tagEnd < 0 || text[tagEnd - 1] === '/') continue;
    const end = text.indexOf(closing, tagEnd);
    if (end < 0) break;
    result += text.slice(from, at) + edit(text.slice(at, end + closing.length));
    from = end + closing.length;
    at = from - 1;
  }
  return from === 0 ? text : result + text.slice(from);
}

const attribute = (name: string): RegExp => new RegExp(`\\s${name}\\s*=\\s*["']([^"']*)["']`);
const styleIdAttribute = attribute('w:styleId');
const typeAttribute = attribute('w:type');
const defaultAttribute = attribute('w:default');
const ownFont = /\sw:(?:ascii|hAnsi|cs|eastAsia)\s*=/;
const legacyLatin = /<a:latin\s[^>]*?typeface\s*=\s*["'][^"']*\.Vn/;

const usesLegacyFont = (element: string): boolean =>
  (element.match(/<w:rFonts\b[^>]*>/g) ?? []).some((fonts) => fonts.includes('.Vn'));

const basedOn = /<w:basedOn\s[^>]*?w:val\s*=\s*["']([^"']*)/;

/** Damaged files have styles that stand on each other. */
const mostBases = 50;

/** The styles that set text in the legacy fonts: by fonts of their own, or else by those of the style below them. */
export function vnStyles(stylesXml: string): LegacyFontStyles {
  const ids = new Set<string>();
  const bases = new Map<string, string>();
  let defaultVn = false;
  let defaultStyle: string | undefined;
  editElements(stylesXml, 'w:docDefaults', (defaults) => {
    defaultVn = usesLegacyFont(defaults);
    return defaults;
  });
  editElements(stylesXml, 'w:style', (style) => {
    const tag = style.slice(0, style.indexOf('>'));
    const id = styleIdAttribute.exec(tag)?.[1] ?? '';
    const base = basedOn.exec(style)?.[1];
    if (usesLegacyFont(style)) ids.add(id);
    else if (base && !(style.match(/<w:rFonts\b[^>]*>/g) ?? []).some((fonts) => ownFont.test(fonts)))
      bases.set(id, base);
    if (defaultAttribute.exec(tag)?.[1] === '1' && typeAttribute.exec(tag)?.[1] === 'paragraph') defaultStyle = id;
    return style;
  });
  for (const id of bases.keys()) {
    let base: string | undefined = id;
    for (let steps = mostBases; base !== undefined && !ids.has(base) && steps > 0; steps--) base = bases.get(base);
    if (base !== undefined && ids.has(base)) ids.add(id);
  }
  defaultVn ||= defaultStyle !== undefined && ids.has(defaultStyle);
  // A style without an id can only be the default one.
  ids.delete('');
  return { ids, defaultVn };
}

/** A paragraph that is open, and its run; a run can hold a text box with paragraphs of its own. */
interface OpenParagraph {
  /** Whether text without a font of its own is in a legacy font. */
  usesLegacyFont: boolean;
  hasStyle: boolean;
  run: { usesLegacyFont: boolean; hasFonts: boolean } | null;
}

const wordTags = /<(\/?)w:(p|r|t|pStyle|rStyle|rFonts)(?=[\s/>])([^>]*)>([^<]*)/g;
const valueAttribute = attribute('w:val');

function fixWordText(text: string, { ids, defaultVn }: LegacyFontStyles, from: string, to: string): string {
  // Soft hyphens are common, and these fonts are not.
  if (!defaultVn && ids.size === 0 && !text.includes('.Vn')) return text;
  const open: OpenParagraph[] = [];
  return text.replace(wordTags, (tag: string, closing: string, name: string, rest: string, content: string) => {
    const paragraph = open.at(-1);
    const run = paragraph?.run;
    if (name === 'p') {
      if (closing) open.pop();
      else if (!rest.endsWith('/')) open.push({ usesLegacyFont: defaultVn, hasStyle: false, run: null });
    } else if (name === 'r' && paragraph) {
      const isOpen = !closing && !rest.endsWith('/');
      paragraph.run = isOpen ? { usesLegacyFont: paragraph.usesLegacyFont, hasFonts: false } : null;
    } else if (name === 'pStyle' && paragraph && !paragraph.hasStyle) {
      // Only the first counts: what stands behind it is what the paragraph was before a change.
      paragraph.hasStyle = true;
      paragraph.usesLegacyFont = ids.has(valueAttribute.exec(rest)?.[1] ?? '');
    } else if (name === 'rStyle' && run && !run.hasFonts) {
      run.usesLegacyFont ||= ids.has(valueAttribute.exec(rest)?.[1] ?? '');
    } else if (name === 'rFonts' && run && !run.hasFonts) {
      run.hasFonts = true;
      if (ownFont.test(rest)) run.usesLegacyFont = rest.includes('.Vn');
    } else if (name === 't' && !closing && run?.usesLegacyFont && content.includes(from)) {
      return tag.slice(0, tag.length - content.length) + content.replaceAll(from, to);
    }
    return tag;
  });
}

/** The text of one part with the character rewritten in all runs that use a legacy font, or nothing when none does. */
export function fixTcvnText(
  text: string,
  partName: string,
  styles: LegacyFontStyles,
  from = SHY,
  to = SHY_ALIAS,
): string | undefined {
  if (!text.includes(from)) return undefined;
  const fixDrawnRun = (run: string): string =>
    run.includes(from) && legacyLatin.test(run)
      ? editElements(run, 'a:t', (element) => element.replaceAll(from, to))
      : run;
  const fixed = partName.startsWith('ppt/')
    ? editElements(text, 'a:r', fixDrawnRun)
    : fixWordText(text, styles, from, to);
  return fixed === text ? undefined : fixed;
}
