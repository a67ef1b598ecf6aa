/*
 * Draws a sample table of five by five cells in a given style and look on a canvas that is never
 * put on the page, and returns the picture as a data URL. The style is read once, its parts are
 * checked against the theme, and CellStyles then works out the formatting of each of the 25
 * places. Painting goes from back to front: white paper, ground of the table, grounds of the cells
 * with a bar for their text, and borders last. Later layers cover earlier ones, so this order has
 * to stay.
 */
import { styletype_Table } from '../../../common/base/codes/binary/documentProperties.ts';
import { border_None } from '../../../common/base/codes/borders.ts';
import type { CDocumentBorder } from '../../../common/formatting/CDocumentBorder.ts';
import type { CDocumentColor } from '../../../common/formatting/CDocumentColor.ts';
import type { CDocumentShd } from '../../../common/formatting/CDocumentShd.ts';
import type { CTableLook } from '../../../common/formatting/table/CTableLook.ts';
import type { CDocument } from '../../document/CDocument.ts';
import type { CStyles } from '../../styles/CStyles.ts';
import { conditionalParts } from '../../styles/conditionalParts.ts';
import { CellStyles } from '../../table/cell/compileCell.ts';

/** The size of a preview in pixels, and how many of its own each of those has. */
const width = 72;
const height = 52;
const density = 2;
const count = 5;
const margin = 4;
/** The lines that stand for text are shorter than their cells by this on each side. */
const textInset = 3;

const css = ({ r, g, b }: CDocumentColor): string => `rgb(${r},${g},${b})`;

/** The colour of a cell; that of a slide may let the table show through. */
function groundOf(shading: CDocumentShd, document: CDocument): string | undefined {
  // No colour and an automatic one both give undefined, and paintGround then leaves visible what
  // was painted before.
  const color = shading.Get_Color(document);
  if (!color || color.Auto) return undefined;
  const { r, g, b } = color;
  // GetAlpha counts to 255 and CSS to 1: 255 gives 1, and 51 gives 0.2.
  return `rgb(${r} ${g} ${b} / ${shading.GetAlpha(document.Get_Theme(), document.Get_ColorMap()) / 255})`;
}

/** Draws a small table in a style, as the address of a picture. */
export function drawTableStyle(document: CDocument, styles: CStyles, styleId: string, look: CTableLook): string {
  const canvas = globalThis.document.createElement('canvas');
  canvas.width = width * density;
  canvas.height = height * density;
  const context = canvas.getContext('2d')!;
  // Setting the size of a canvas resets its context, so the scale comes after it. From here on
  // coordinates run to 72 by 52 while the bitmap has 144 by 104 pixels.
  context.scale(density, density);
  context.fillStyle = '#fff';
  context.fillRect(0, 0, width, height);
  const style = styles.Get_Pr(styleId, styletype_Table);
  const theme = document.getShownTheme();
  // Some styles take their lines and fills from the theme.
  for (const part of [style.TablePr, style.TextPr, style.TableCellPr, ...conditionalParts.map((name) => style[name])])
    part?.Check_PresentationPr(theme);
  const cells = new CellStyles(style, look);
  // A cell is (72 - 8) / 5 = 12.8 wide and (52 - 8) / 5 = 8.8 high.
  const [w, h] = [(width - 2 * margin) / count, (height - 2 * margin) / count];
  const { TableBorders: table, Shd: shading } = style.TablePr;
  const line = (border: CDocumentBorder | undefined, x0: number, y0: number, x1: number, y1: number): void => {
    if (!border || border.Value === border_None) return;
    context.strokeStyle = css(border.Get_Color(document));
    // Just two widths can be told apart at this size: a border of 0.5 is drawn 1.5 wide, one of
    // 0.25 or without a size 0.75.
    context.lineWidth = (border.Size ?? 0) > 0.4 ? 1.5 : 0.75;
    context.beginPath();
    context.moveTo(x0, y0);
    context.lineTo(x1, y1);
    context.stroke();
  };
  // Index 7 is row 1, cell 2, with its corner at x = 4 + 2 * 12.8 = 29.6 and y = 4 + 8.8 = 12.8.
  const places = Array.from({ length: count * count }, (_, index) => {
    const [row, cell] = [Math.floor(index / count), index % count];
    const place = { row, cell, rowCount: count, cellCount: count };
    const formatting = cells.Get({ ...place, isHeader: false, isHeaderAbove: false, isHeaderBelow: false });
    return { row, cell, x: margin + cell * w, y: margin + row * h, ...formatting };
  });
  const paintGround = (
    ground: CDocumentShd | undefined,
    x: number,
    y: number,
    size: readonly [number, number],
  ): void => {
    const fill = ground && groundOf(ground, document);
    if (!fill) return;
    context.fillStyle = fill;
    context.fillRect(x, y, ...size);
  };
  paintGround(shading, margin, margin, [width - 2 * margin, height - 2 * margin]);
  for (const { x, y, CellPr, TextPr } of places) {
    paintGround(CellPr.Shd, x, y, [w, h]);
    const { Unifill, Color } = TextPr;
    // The fill is checked against the theme and the colour map before its colour is read. It goes
    // before the plain colour, and text with neither, or with an automatic colour, is black.
    if (Unifill) Unifill.check(document.Get_Theme(), document.Get_ColorMap());
    const rgba = Unifill?.getRGBAColor();
    context.fillStyle = rgba ? `rgb(${rgba.R},${rgba.G},${rgba.B})` : Color && !Color.Auto ? css(Color) : '#000';
    context.fillRect(x + textInset, y + h / 2 - 0.5, w - 2 * textInset, TextPr.Bold ? 1.5 : 1);
  }
  // Borders have a pass of their own, since the ground of the next cell would otherwise cover half
  // of a line on the shared edge.
  for (const { row, cell, x, y, CellPr } of places) {
    const { Top, Right, Bottom, Left } = CellPr.TableCellBorders;
    const last = count - 1;
    // What the cell itself says goes first, even a border of none. Otherwise row 0 takes the top
    // border of the table and rows 1 to 4 its inner one.
    line(Top ?? (row ? table.InsideH : table.Top), x, y, x + w, y);
    line(Left ?? (cell ? table.InsideV : table.Left), x, y, x, y + h);
    // Inner edges come from the top and left of the cell behind them, so the table's bottom and
    // right borders are asked for in the last row and column alone.
    line(Bottom ?? (row === last ? table.Bottom : undefined), x, y + h, x + w, y + h);
    line(Right ?? (cell === last ? table.Right : undefined), x + w, y, x + w, y + h);
  }
  return canvas.toDataURL();
}
