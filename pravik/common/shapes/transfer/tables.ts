/*
 * Carries tables between slides and text documents and lets a copied table keep its look once its
 * style is gone. Cells are handled as one flat list, row by row, and source and copy are paired by
 * index in it. Shading and borders are read as they come out on the source cell and written to the
 * copy as plain RGB values. Going to a text document reads the look from the copy itself, without
 * theme or colour map, so the table must already hold its own colours.
 */
import type { BlockContainer, BlockElement } from '../../../word/document/documentServices.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import type { CTable } from '../../../word/table/CTable.ts';
import type { CTableCell } from '../../../word/table/cell/CTableCell.ts';
import { border_None } from '../../base/codes/borders.ts';
import { c_oKweShd } from '../../base/codes/textFormatting.ts';
import type { ClrMap } from '../../format/colors/ClrMap.ts';
import { CreateSolidFillRGB } from '../../format/fills/createFill.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import { CDocumentBorder } from '../../formatting/CDocumentBorder.ts';
import type { CDocumentColor } from '../../formatting/CDocumentColor.ts';
import { CTableMargins } from '../../formatting/table/CTableMargins.ts';
import { SaveContentSourceFormatting } from './sourceFormatting.ts';
import { ConvertElementsToPPTX } from './toSlides.ts';
import { ConvertParagraphToWord } from './toWord.ts';

/**
 * Pairs the name under which a border is read with the number under which Set_Border takes it.
 */
const sides = [
  ['Top', 0],
  ['Right', 1],
  ['Bottom', 2],
  ['Left', 3],
] as const;

const cellsOf = ({ Content }: CTable): CTableCell[] => Content.flatMap((row) => row.Content);
/**
 * Looks only at the cell's own blocks: paragraphs of a table nested in it are not found.
 */
const paragraphsIn = ({ Content }: CTableCell): Paragraph[] =>
  Content.Content.filter((block) => block.IsParagraph()) as Paragraph[];

/** The colour behind the text of a cell; null for none. */
function groundOf(cell: CTableCell, theme?: CTheme | null, colorMap?: ClrMap | null): CDocumentColor | null {
  const shade = cell.Get_Shd();
  // Shading without a Unifill counts as seen; only a fill that says it is invisible rules it out.
  const isSeen = shade && !shade.IsNil() && shade.Unifill?.isVisible() !== false;
  const color = isSeen ? shade.GetSimpleColor(theme, colorMap) : null;
  return color && !color.Auto ? color : null;
}

/** A line that its fill leaves unseen is none. */
const kindOf = ({ Value, Unifill }: CDocumentBorder): CDocumentBorder['Value'] =>
  Unifill?.isVisible() === false ? border_None : Value;

function giveOwnCellLook(from: CTableCell, cell: CTableCell, theme: CTheme | null, colorMap: ClrMap | null): void {
  const color = groundOf(from, theme, colorMap);
  // Without a ground, the shading that the cell already has stays as it is.
  if (color) {
    const { r, g, b } = color;
    const Unifill = CreateSolidFillRGB(r, g, b);
    cell.Set_Shd({ Value: c_oKweShd.Clear, Color: { r, g, b }, Fill: { r, g, b }, Unifill });
  }
  const borders = from.Get_Borders();
  for (const [side, number] of sides) {
    const { Size, Space, Kind } = borders[side];
    const { r, g, b } = borders[side].Get_Color2(theme, colorMap);
    const look = { Value: kindOf(borders[side]), Size, Space, Kind, Unifill: CreateSolidFillRGB(r, g, b) };
    cell.Set_Border(Object.assign(new CDocumentBorder(), look), number);
  }
}

/** Gives a copy of a table as its own what the style of the other one and the theme give that. */
export function giveOwnTableLook(source: CTable, copy: CTable, theme: CTheme | null, colorMap: ClrMap | null): void {
  const sources = cellsOf(source);
  for (const [index, cell] of cellsOf(copy).entries()) {
    // Needs as many cells in the source, in the same order, as in the copy.
    const from = sources[index]!;
    giveOwnCellLook(from, cell, theme, colorMap);
    SaveContentSourceFormatting(paragraphsIn(from), paragraphsIn(cell), theme, colorMap);
  }
  // Comes after the loop, so that one table passed as both source and copy still has its style
  // while its cells are read.
  copy.Set_TableStyle(null);
}

/** A table of a slide that has its own look becomes one of a text document: colours are plain there. */
export function convertTableToWord(table: CTable, parent: BlockContainer | null): CTable {
  const copy = table.Copy(parent);
  copy.bPresentation = false;
  for (const cell of cellsOf(copy)) {
    const paragraphs = paragraphsIn(cell);
    cell.Content.bPresentation = false;
    cell.Content.TakeContent(paragraphs.map((paragraph) => ConvertParagraphToWord(paragraph, cell.Content)));
    const borders = cell.Get_Borders();
    for (const [side, number] of sides) {
      const { Size, Space, Kind } = borders[side];
      const look = { Value: kindOf(borders[side]), Size, Space, Kind, Color: borders[side].Get_Color2() };
      cell.Set_Border(Object.assign(new CDocumentBorder(), look), number);
    }
    const ground = groundOf(cell);
    // A null ground is passed on too, unlike in giveOwnCellLook, which then sets nothing.
    cell.Set_Shd(ground && { Value: c_oKweShd.Clear, Color: { r: 0, g: 0, b: 0, Auto: true }, Fill: ground });
  }
  return copy;
}

/** A table of a text document becomes one of a slide, with the look that its style gives it. */
export function convertTableToSlide(table: CTable): CTable {
  const copy = table.Copy(null);
  copy.bPresentation = true;
  const sources = table.rowsOfCopy().flatMap((row) => row.Content);
  for (const [index, cell] of cellsOf(copy).entries()) {
    const from = sources[index]!;
    const paragraphs: Paragraph[] = [];
    cell.Content.bPresentation = true;
    // The list is new for each cell, so numbering looks back no further than the cell's start.
    // Items 3 and 4 of one list opening a cell both get startAt 3: the first finds nothing before
    // it, the second counts on from it. The last argument keeps equations.
    ConvertElementsToPPTX(paragraphs, from.Content.Content as readonly BlockElement[], cell.Content, true);
    cell.Content.TakeContent(paragraphs);
    giveOwnCellLook(from, cell, from.Get_Theme(), from.Get_ColorMap());
    // Margins are taken as the source cell resolves them, including what its table gives.
    cell.Set_Margins(Object.assign(new CTableMargins(), from.GetMargins()));
  }
  copy.Set_TableStyle(null);
  return copy;
}
