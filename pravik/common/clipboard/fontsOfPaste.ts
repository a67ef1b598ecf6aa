import type { CDocument } from '../../word/document/CDocument.ts';
import type { BlockElement } from '../../word/document/documentServices.ts';
import type { CNumbering } from '../../word/numbering/CNumbering.ts';
import type { CTextPr } from '../../word/properties/CTextPr.ts';
import type { CStyle } from '../../word/styles/CStyle.ts';
import { paragraphsOf, runsOf } from './walk.ts';

/** The fonts that text needs here: its own, and those of the styles that it will be in. */
export function fontsOfPaste(
  blocks: readonly BlockElement[],
  document: CDocument,
  { styles, numbering }: { readonly styles?: ReadonlyMap<string, CStyle>; readonly numbering?: CNumbering } = {},
): Set<string> {
  const names = new Set<string>();
  const { fontScheme } = document.Get_Theme().themeElements;
  const add = (textPr: CTextPr): void => {
    const own = textPr.Copy();
    own.ReplaceThemeFonts(fontScheme);
    const { Ascii, HAnsi, EastAsia, CS } = own.RFonts;
    for (const font of [Ascii, HAnsi, EastAsia, CS]) if (font?.Name) names.add(font.Name);
  };
  for (const { Pr } of runsOf(blocks)) add(Pr);
  // Paragraphs of drawings give their runs a look, and have a label of their own.
  const bullets: Record<string, unknown> = {};
  for (const { Pr } of paragraphsOf(blocks)) {
    if (Pr.DefaultRunPr) add(Pr.DefaultRunPr);
    Pr.Bullet?.Get_AllFontNames?.(bullets);
  }
  for (const name of Object.keys(bullets)) names.add(name);
  // Charts write without paragraphs: in the theme's font, unless they name one.
  const drawings = blocks.flatMap((block) => block.GetAllDrawingObjects());
  const written: Record<string, unknown> = drawings.length ? { '+mn-lt': true } : {};
  for (const drawing of drawings) drawing.GetAllFontNames(written);
  for (const name of Object.keys(written)) names.add(fontScheme.checkFont(name));
  const { Styles: sheet } = document;
  if (!sheet) return names;
  const used = new Set(paragraphsOf(blocks).flatMap(({ Pr }) => Pr.PStyle ?? []));
  const labels: Record<string, unknown> = {};
  numbering?.GetAllFontNames(labels);
  for (const name of Object.keys(labels)) names.add(fontScheme.checkFont(name));
  for (const style of styles?.values() ?? []) {
    add(style.TextPr);
    const known = style.Name && sheet.GetStyleIdByName(style.Name);
    if (known) used.add(known);
  }
  for (const id of used) {
    const style = sheet.Get(id);
    if (style) add(sheet.Get_Pr(id, style.Type).TextPr);
  }
  return names;
}
