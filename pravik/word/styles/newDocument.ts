import { builtInStyleKeys, getDefinitionByKey, isTableStyle } from './builtInStyles.ts';
import { CStyle } from './CStyle.ts';
import type { CStyles } from './CStyles.ts';
import { CTableStylePr } from './CTableStylePr.ts';
import { readFormatting } from './formattingTokens.ts';
import { defaultNames, usualNames } from './stylesRoles.ts';

/** The formatting that the paragraphs of a new document start from. */
export function formatNewDocument(): CTableStylePr {
  const format = new CTableStylePr();
  readFormatting(format, 'minor,size 22,after 200,line 276');
  return format;
}

/** What a new document has besides the styles that users see first and those of tables. */
const inUse =
  /^(?:DefaultParagraphFont|NoList|TableofFigures|Header|Footer|(?:Foot|End)note.*|Hyperlink|FollowedHyperlink|PlaceholderText|TOC.*|Caption)$/;

/**
 * Adds the built-in styles that a new document has, as far as the sheet has none of their names. Most of them are for
 * tables, and can come later.
 */
export function addNewDocumentStyles(styles: CStyles, hasTableStyles = true): void {
  const ids = new Map<string, string>();
  const made: [CStyle, string][] = [];
  // Programs differ in the capitals of these names.
  const present = new Map(Object.entries(styles.Style).map(([id, { Name }]) => [Name?.toLowerCase(), id]));
  // What all others start from may have another name.
  for (const name of defaultNames)
    if (styles.Get(styles.Default[name])) present.set(usualNames[name].toLowerCase(), styles.Default[name]!);
  for (const key of builtInStyleKeys()) {
    if (!hasTableStyles && isTableStyle(key)) continue;
    const plain = key.replace(/Char$/, '');
    const definition = getDefinitionByKey(key)!;
    const source = getDefinitionByKey(plain)!;
    if (!source.QFormat && !inUse.test(plain) && !source.TablePr) continue;
    const known = present.get(definition.Name.toLowerCase());
    if (known) {
      ids.set(key, known);
      continue;
    }
    const style = CStyle.fromObject(definition)!;
    ids.set(key, styles.Add(style));
    made.push([style, key]);
  }
  for (const [style, key] of made) {
    const { BasedOn, Next, Link } = getDefinitionByKey(key)!;
    if (BasedOn) style.SetBasedOn(ids.get(BasedOn));
    if (Next) style.SetNext(ids.get(Next));
    if (Link) style.SetLink(ids.get(Link));
  }
  styles.UpdateDefaultStyleLinks();
}
