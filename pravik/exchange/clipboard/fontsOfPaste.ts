/*
 * Collects font names for pasted blocks into one set, from runs, paragraphs, drawings, lists and
 * styles. Formatting goes through one helper that reads every font slot, while drawings and lists
 * write their names as keys of plain records that are then merged into the set. Theme references
 * are resolved by the font scheme of the receiving document, so the result depends on where the
 * text goes.
 */
import { fontSlots } from '../../common/formatting/text/CRFonts.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { paragraphsOf, runsOf } from '../../word/content/walk.ts';
import type { CDocument } from '../../word/document/CDocument.ts';
import type { BlockElement } from '../../word/document/documentServices.ts';
import type { CNumbering } from '../../word/numbering/CNumbering.ts';
import type { CStyle } from '../../word/styles/CStyle.ts';

/**
 * A narrow view of a drawing: both members are optional, so kinds that can't write fonts are
 * passed over and groups are entered through their tree.
 */
interface Writer {
  getAllFonts?(names: Record<string, unknown>): void;
  readonly spTree?: readonly CGraphicObjectBase[];
}

/** Charts write without paragraphs. */
function addFontsOfCharts(drawings: readonly CGraphicObjectBase[], names: Record<string, unknown>): void {
  for (const drawing of drawings as readonly Writer[]) {
    drawing.getAllFonts?.(names);
    if (drawing.spTree) addFontsOfCharts(drawing.spTree, names);
  }
}

/**
 * What may come along with the blocks. Each part can be left out.
 */
interface Companions {
  readonly styles?: ReadonlyMap<string, CStyle>;
  readonly numbering?: CNumbering;
  readonly drawings?: readonly CGraphicObjectBase[];
}

/** The fonts that text needs here: its own, those of the styles that it will be in, and those of its drawings. */
export function fontsOfPaste(
  blocks: readonly BlockElement[],
  document: CDocument,
  { styles, numbering, drawings = [] }: Companions = {},
): Set<string> {
  const names = new Set<string>();
  const { fontScheme } = document.Get_Theme().themeElements;
  const add = ({ RFonts }: CTextPr): void => {
    for (const [slot, theme] of fontSlots) {
      // A theme reference wins over a named font in the same slot, and an empty slot adds nothing.
      const key = RFonts[theme] || RFonts[slot]?.Name;
      if (key) names.add(fontScheme.checkFont(key));
    }
  };
  for (const { Pr } of runsOf(blocks)) add(Pr);
  // Paragraphs of drawings give their runs a look, and have a label of their own.
  const bullets: Record<string, unknown> = {};
  for (const { Pr } of paragraphsOf(blocks)) {
    if (Pr.DefaultRunPr) add(Pr.DefaultRunPr);
    Pr.Bullet?.Get_AllFontNames?.(bullets);
  }
  for (const name of Object.keys(bullets)) names.add(name);
  const holders = blocks.flatMap((block) => block.GetAllDrawingObjects());
  // Drawings handed over separately and those held in the text are treated alike from here on.
  const shown = [...drawings, ...holders.flatMap(({ GraphicObj }) => GraphicObj ?? [])];
  // What names no font on a drawing is in that of the theme.
  const written: Record<string, unknown> = shown.length ? { '+mn-lt': true } : {};
  for (const holder of holders) holder.GetAllFontNames(written);
  addFontsOfCharts(shown, written);
  for (const name of Object.keys(written)) names.add(fontScheme.checkFont(name));
  const { Styles: sheet } = document;
  // Without a style sheet, the fonts of lists and styles are left out.
  if (!sheet) return names;
  const used = new Set(paragraphsOf(blocks).flatMap(({ Pr }) => Pr.PStyle ?? []));
  const labels: Record<string, unknown> = {};
  numbering?.GetAllFontNames(labels);
  for (const name of Object.keys(labels)) names.add(fontScheme.checkFont(name));
  for (const style of styles?.values() ?? []) {
    add(style.TextPr);
    // A style that arrives under a name the document already has may give way to that one, so the
    // fonts of both are gathered.
    const known = style.Name && sheet.GetStyleIdByName(style.Name);
    if (known) used.add(known);
  }
  for (const id of used) {
    const style = sheet.Get(id);
    // Ids the sheet doesn't know are skipped.
    if (style) add(sheet.Get_Pr(id, style.Type).TextPr);
  }
  return names;
}
