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

const fontsElement = /<w:rFonts\b[^>]*>/;
const attribute = (name: string): RegExp => new RegExp(`\\s${name}\\s*=\\s*["']([^"']*)["']`);
const styleIdAttribute = attribute('w:styleId');
const typeAttribute = attribute('w:type');
const defaultAttribute = attribute('w:default');
const styleReference = {
  paragraph: /<w:pStyle\s[^>]*?w:val\s*=\s*["']([^"']*)/,
  run: /<w:rStyle\s[^>]*?w:val\s*=\s*["']([^"']*)/,
};
const ownFont = /\sw:(?:ascii|hAnsi|cs|eastAsia)\s*=/;
const legacyLatin = /<a:latin\s[^>]*?typeface\s*=\s*["'][^"']*\.Vn/;

const usesLegacyFont = (element: string): boolean =>
  (element.match(/<w:rFonts\b[^>]*>/g) ?? []).some((fonts) => fonts.includes('.Vn'));

export function vnStyles(stylesXml: string): LegacyFontStyles {
  const ids = new Set<string>();
  let defaultVn = false;
  editElements(stylesXml, 'w:docDefaults', (defaults) => {
    defaultVn ||= usesLegacyFont(defaults);
    return defaults;
  });
  editElements(stylesXml, 'w:style', (style) => {
    if (!usesLegacyFont(style)) return style;
    const tag = style.slice(0, style.indexOf('>'));
    const id = styleIdAttribute.exec(tag)?.[1];
    if (id) ids.add(id);
    if (defaultAttribute.exec(tag)?.[1] === '1' && typeAttribute.exec(tag)?.[1] === 'paragraph') defaultVn = true;
    return style;
  });
  return { ids, defaultVn };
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
  const isPresentation = partName.startsWith('ppt/');
  const textElement = isPresentation ? 'a:t' : 'w:t';
  const rewrite = (run: string): string => editElements(run, textElement, (element) => element.replaceAll(from, to));

  const fixRun = (run: string, defaultVn: boolean): string => {
    if (!run.includes(from)) return run;
    const fonts = fontsElement.exec(run)?.[0];
    if (fonts && ownFont.test(fonts)) return fonts.includes('.Vn') ? rewrite(run) : run;
    const style = styleReference.run.exec(run)?.[1];
    return (style !== undefined && styles.ids.has(style)) || defaultVn ? rewrite(run) : run;
  };

  const fixed = isPresentation
    ? editElements(text, 'a:r', (run) => (run.includes(from) && legacyLatin.test(run) ? rewrite(run) : run))
    : editElements(text, 'w:p', (paragraph) => {
        if (!paragraph.includes(from)) return paragraph;
        const style = styleReference.paragraph.exec(paragraph)?.[1];
        const defaultVn = style === undefined ? styles.defaultVn : styles.ids.has(style);
        return editElements(paragraph, 'w:r', (run) => fixRun(run, defaultVn));
      });
  return fixed === text ? undefined : fixed;
}
