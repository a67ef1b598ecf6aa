/*
 * Draws the built-in styles side by side in columns, to be looked at as a whole. A CStyles is
 * filled from the style definitions and shares one CNumbering with the lists; paragraph styles
 * come first, then list kinds and number formats, then table styles. The styles are compiled by
 * Get_Pr, and the drawing functions place text and lines by simple arithmetic instead of the real
 * layout. One theme and one colour map resolve theme fonts and colours throughout. Fonts must be
 * loaded before drawing, as heights and label widths are measured.
 */
import { styletype_Paragraph, styletype_Table } from '#pravik/common/base/codes/binary/documentProperties.ts';
import {
  c_oKweNumberingFormat as formats,
  c_oKweMultiLevelNumbering as lists,
} from '#pravik/common/base/codes/numberingFormats.ts';
import { align_Center, align_Left, align_Right } from '#pravik/common/base/codes/textFormatting.ts';
import { g_fontManager, g_oTextMeasurer } from '#pravik/common/base/globals.ts';

import { CTextFontInfo } from '#pravik/common/fonts/CTextFontInfo.ts';
import { GetDefaultColorMap } from '#pravik/common/format/colors/ClrMap.ts';
import { GenerateDefaultTheme } from '#pravik/common/format/theme/defaultTheme.ts';
import type { CDocumentBorder } from '#pravik/common/formatting/CDocumentBorder.ts';
import type { CParaPr } from '#pravik/common/formatting/paragraph/CParaPr.ts';
import { CTextPr } from '#pravik/common/formatting/text/CTextPr.ts';
import type { CGraphics } from '#pravik/common/graphics/canvas/CGraphics.ts';
import { CNumbering } from '#pravik/word/numbering/CNumbering.ts';
import { builtInStyleKeys, getDefinitionByKey } from '#pravik/word/styles/builtInStyles.ts';
import { CStyle } from '#pravik/word/styles/CStyle.ts';
import { CStyles } from '#pravik/word/styles/CStyles.ts';
import type { CompiledStyle } from '#pravik/word/styles/compileStyle.ts';
import type { StyledDocument } from '#pravik/word/styles/documentLinks.ts';
import { giveList } from '#pravik/word/styles/listStyles.ts';
import { useFonts } from './fonts.ts';
import { drawText } from './textBoard.ts';

const families = [
  'Calibri',
  'Cambria',
  'Tahoma',
  'Consolas',
  'Times New Roman',
  'Arial',
  'Courier New',
  'Symbol',
  'Wingdings',
];
const theme = GenerateDefaultTheme();
const colorMap = GetDefaultColorMap();

/** Every built-in style, those of older documents too, and the lists that some of them need. */
function allStyles(numbering: CNumbering): CStyles {
  const styles = new CStyles();
  // Set before the loop, because giveList is handed no numbering and has to reach it through the
  // styles. GetNumbering is all that this object answers.
  styles.LogicDocument = { GetNumbering: () => numbering } as unknown as StyledDocument;
  for (const key of builtInStyleKeys()) {
    const definition = getDefinitionByKey(key)!;
    // A name is taken once: a definition whose name the collection already holds is passed over.
    if (styles.GetStyleIdByName(definition.Name)) continue;
    const style = CStyle.fromObject(definition)!;
    styles.Add(style);
    const base = definition.BasedOn && getDefinitionByKey(definition.BasedOn)?.Name;
    // The base is found by name among the styles present so far, so it has to be there before the
    // style that builds on it.
    if (base) style.SetBasedOn(styles.GetStyleIdByName(base));
    giveList(styles, style);
  }
  return styles;
}

function setColor(graphics: CGraphics, { Unifill, Color }: CTextPr): void {
  // A Unifill may name a theme colour, so it is resolved against the theme and the map before its
  // RGB is read. It goes before Color, which must be set when there is no Unifill.
  Unifill?.check(theme, colorMap);
  const { R, G, B } = Unifill?.getRGBAColor() ?? { R: Color!.r, G: Color!.g, B: Color!.b };
  graphics.b_color1(R, G, B, 255);
  graphics.p_color(R, G, B, 255);
}

/**
 * The ends are x1, y1, x2, y2. Equal heights make a horizontal line, anything else a vertical one
 * at x1; a missing or empty border draws nothing.
 */
function drawLine(graphics: CGraphics, border: CDocumentBorder | undefined, ...ends: number[]): void {
  if (!border || border.IsNone()) return;
  const { r, g, b } = border.Get_Color2(theme, colorMap);
  const [x1, y1, x2, y2] = ends as [number, number, number, number];
  graphics.p_color(r, g, b, 255);
  if (y1 === y2) graphics.drawHorLine(1, y1, x1, x2, border.Size ?? 0);
  else graphics.drawVerLine(1, x1, y1, y2, border.Size ?? 0);
}

/** Draws one line of a paragraph between two edges; gives the height that it takes. */
function drawParagraph(
  graphics: CGraphics,
  text: string,
  { ParaPr, TextPr }: { ParaPr: CParaPr; TextPr: CTextPr },
  numbering: CNumbering,
  left: number,
  right: number,
  top: number,
): number {
  // Works on a copy, since replacing the theme fonts would otherwise change the compiled style.
  const textPr = TextPr.Copy();
  textPr.ReplaceThemeFonts(theme.themeElements.fontScheme);
  const { Name, Style, Size } = textPr.GetFontInfo(1);
  const font = new CTextFontInfo(Name, Style, Size);
  g_oTextMeasurer.SetFontInternal(Name!, Size!, Style!);
  const height = g_oTextMeasurer.GetHeight();
  const { Before = 0, After = 0, Line = 1 } = ParaPr.Spacing;
  const { Left = 0, Right = 0, FirstLine = 0 } = ParaPr.Ind;
  const baseline = top + Before + height * Line + g_oTextMeasurer.GetDescender();
  // Small capitals are shown as full ones, because drawText knows a single size for the whole
  // text.
  const shown = textPr.Caps || textPr.SmallCaps ? text.toUpperCase() : text;
  setColor(graphics, textPr);
  const x = left + Left + FirstLine;
  const num = ParaPr.NumPr?.IsValid() ? numbering.GetNum(ParaPr.NumPr.NumId!) : null;
  if (num) {
    // Starts from TextPr and not from textPr, so its theme fonts are still unresolved, and Draw is
    // given the theme. The level's own formatting is merged last and wins.
    const label = TextPr.Copy();
    label.Merge(num.GetLvl(0)!.TextPr);
    num.Draw(x, baseline, graphics, 0, [1], label, theme);
  }
  // With Left 10 and FirstLine -5 a label stands at 5 and the text at 10; without a label the text
  // itself starts at 5.
  const width = drawText(graphics, shown, num ? left + Left : x, baseline, font);
  if (textPr.Underline) graphics.drawHorLine(1, baseline + 0.5, x, x + width, 0.2);
  const bottom = top + Before + height * Line;
  const { Top, Bottom, Left: leftBorder, Right: rightBorder } = ParaPr.Brd;
  // Borders begin at whichever lies further left, the indent or a hanging first line, so that a
  // label stays inside them.
  const [from, to] = [left + Math.min(Left, Left + FirstLine), right - Right];
  drawLine(graphics, Top, from, top + Before, to, top + Before);
  drawLine(graphics, Bottom, from, bottom, to, bottom);
  drawLine(graphics, leftBorder, from, top + Before, from, bottom);
  drawLine(graphics, rightBorder, to, top + Before, to, bottom);
  // After counts towards the height but lies outside the borders, which end at the bottom of the
  // line.
  return Before + height * Line + After;
}

const rowHeight = 4.2;
const columnWidth = 9.5;

/** A small table in a style: what a person sees in a gallery of table styles. */
function drawTable(graphics: CGraphics, style: CompiledStyle, x: number, y: number): void {
  const [rows, columns] = [5, 4];
  // The order is the precedence, as each part is merged over those before it: the top left cell
  // takes the first column and then the first row, so the row wins. Of the five rows, 1 and 3 are
  // banded, 2 has the plain table formatting, and 0 and 4 take the first and last row parts.
  const partsOf = (row: number, column: number) => [
    style.TableWholeTable,
    ...(row > 0 && row < rows - 1 && row % 2 === 1 ? [style.TableBand1Horz] : []),
    ...(column === 0 ? [style.TableFirstCol] : []),
    ...(row === 0 ? [style.TableFirstRow] : []),
    ...(row === rows - 1 ? [style.TableLastRow] : []),
  ];
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column < columns; column++) {
      const [left, top] = [x + column * columnWidth, y + row * rowHeight];
      // Copied for each cell, because merging changes the target and one cell's parts must not
      // reach the next.
      const cell = style.TableCellPr.Copy();
      const textPr = style.TextPr.Copy();
      const inside = style.TablePr.TableBorders.Copy();
      for (const part of partsOf(row, column)) {
        cell.Merge(part.TableCellPr);
        textPr.Merge(part.TextPr);
        inside.Merge(part.TablePr.TableBorders);
      }
      const fill = cell.Shd?.GetSimpleColor(theme, colorMap);
      // An automatic colour counts as no fill. The fill is painted before the text and the lines,
      // which it would otherwise cover.
      if (fill && !fill.Auto) {
        graphics.b_color1(fill.r, fill.g, fill.b, 255);
        graphics.rect(left, top, columnWidth, rowHeight);
        graphics.df();
      }
      textPr.ReplaceThemeFonts(theme.themeElements.fontScheme);
      setColor(graphics, textPr);
      const { Name, Style } = textPr.GetFontInfo(1);
      // The style gives the font and the colour, but the size is fixed at 7 points, about 2.5 mm,
      // to suit rows of 4.2 mm.
      drawText(graphics, 'Text', left + 1, top + 3, new CTextFontInfo(Name, Style, 7));
      const own = cell.TableCellBorders;
      const [right, bottom] = [left + columnWidth, top + rowHeight];
      // A border of the cell itself goes before that of the table, which is the outer one at the
      // edge and the inside one elsewhere.
      drawLine(graphics, own.Top ?? (row === 0 ? inside.Top : inside.InsideH), left, top, right, top);
      drawLine(graphics, own.Left ?? (column === 0 ? inside.Left : inside.InsideV), left, top, left, bottom);
      // Cells draw their top and left lines. Bottom and right are drawn only at the table's edge
      // or when the cell has its own, as the neighbour otherwise draws the shared line.
      if (own.Bottom || row === rows - 1) drawLine(graphics, own.Bottom ?? inside.Bottom, left, bottom, right, bottom);
      if (own.Right || column === columns - 1) drawLine(graphics, own.Right ?? inside.Right, right, top, right, bottom);
    }
  }
}

/** Levels of a list, each behind its label. */
function drawList(
  graphics: CGraphics,
  numbering: CNumbering,
  numId: string,
  x: number,
  y: number,
  levels: number,
): number {
  const num = numbering.GetNum(numId)!;
  const textPr = new CTextPr();
  textPr.InitDefault();
  textPr.RFonts.SetAll('Calibri', -1);
  textPr.FontSize = 10;
  let top = y;
  for (let index = 0; index < levels; index++) {
    const level = num.GetLvl(index)!;
    const label = textPr.Copy();
    label.Merge(level.TextPr);
    const { Left = 0, FirstLine = 0 } = level.ParaPr.Ind;
    // One number for each level down to this one, starting from 2: the third level gets 2, 3, 4,
    // so a label that repeats its parents shows different numbers.
    const values = Array.from({ length: index + 1 }, (_, i) => i + 2);
    graphics.b_color1(0, 0, 0, 255);
    const { Width } = num.Measure(g_oTextMeasurer, index, values, label, theme);
    // Draw starts at the label's left edge. A label 6 mm wide therefore moves back by 6 to end at
    // its position, or by 3 to be centred on it.
    const shift = level.Jc === align_Right ? Width : level.Jc === align_Center ? Width / 2 : 0;
    num.Draw(x + Left + FirstLine - shift, top, graphics, index, values, label, theme);
    drawText(
      graphics,
      `Level ${index + 1}`,
      x + Math.max(Left, Left + FirstLine + Width + 1),
      top,
      new CTextFontInfo('Calibri', 0, 10),
    );
    top += 4.6;
  }
  return top + 3;
}

/**
 * The name of a number format, the label text in which %1 is the number, and whether the label
 * runs from right to left.
 */
const scripts: readonly (readonly [keyof typeof formats, string, boolean?])[] = [
  ['OrdinalText', '%1:'],
  ['LowerRoman', '(%1)'],
  ['ChineseCountingThousand', '第%1条'],
  ['DecimalEnclosedCircle', '%1'],
  ['KoreanLegal', '%1.'],
  ['ThaiLetters', '%1.'],
  ['HindiVowels', '%1)'],
  ['Hebrew1', '(%1)', true],
  ['ArabicAlpha', '%1-', true],
];

/** Draws a line in each built-in paragraph style, then lists, then the table styles in their first colours. */
export function drawStyles(graphics: CGraphics): void {
  const numbering = new CNumbering();
  const styles = allStyles(numbering);
  const paragraphs = Object.values(styles.Style).filter(({ Type }) => Type === styletype_Paragraph);
  const [top, pageBottom, width] = [6, 285, 88];
  let [x, y] = [6, top];
  for (const { Id, Name } of paragraphs) {
    const pair = styles.Get_Pr(Id, styletype_Paragraph);
    y += drawParagraph(graphics, Name!, pair, numbering, x, x + width - 8, y);
    // Tested after drawing, so the style that crosses the bottom still stands in this column and
    // the next one starts at the top.
    if (y < pageBottom) continue;
    x += width;
    y = top;
  }
  x += width;
  y = top + 4;
  for (const kind of Object.values(lists)) {
    const num = numbering.CreateNum();
    num.CreateDefault(kind);
    y = drawList(graphics, numbering, num.Id, x, y, kind === lists.MultiLevel_Chapter ? 1 : 5);
  }
  const num = numbering.CreateNum();
  const textPr = new CTextPr();
  textPr.InitDefault();
  textPr.FontSize = 12;
  scripts.forEach(([format, text, isRtl], i) => {
    // Level 0 of the same list is overwritten for each format, so the label has to be drawn before
    // the next one is set. There are three to a row: entry 4 stands at x + 26, y + 6.
    num.SetLvlByFormat(0, formats[format], text, align_Left);
    graphics.b_color1(0, 0, 0, 255);
    num.Draw(x + (i % 3) * 26, y + Math.floor(i / 3) * 6, graphics, 0, [12], textPr, theme, isRtl);
  });
  x += width;
  y = top;
  for (const { Id, Name, Type } of Object.values(styles.Style)) {
    // Leaves out the variants named Accent 2 to 6; Accent 1 and the styles without an accent
    // remain.
    if (Type !== styletype_Table || /Accent [2-6]/.test(Name!)) continue;
    graphics.b_color1(90, 90, 90, 255);
    drawText(graphics, Name!, x, y + 2, new CTextFontInfo('Calibri', 0, 7));
    drawTable(graphics, styles.Get_Pr(Id, styletype_Table), x, y + 3);
    y += rowHeight * 5 + 6.5;
    // Here the room for five more rows, 21 mm, is tested ahead, so a new column starts before a
    // table that would reach too far down.
    if (y + rowHeight * 5 < pageBottom) continue;
    x += columnWidth * 4 + 4;
    y = top;
  }
}

/** The built-in styles: what a new document looks like. */
export async function stylesBoard(makePage: (width: number, height: number) => CGraphics): Promise<void> {
  const labels = 'Twelfth第十二条⑫열둘ฏऐ(יב)س-';
  // The labels hold characters that appear in no style name, such as the twelve in the number
  // formats, so they are passed along with the font families.
  await useFonts(families, labels);
  const graphics = makePage(2040, 1100);
  graphics.m_oFontManager = g_fontManager;
  graphics.transform(1, 0, 0, 1, 0, 0);
  drawStyles(graphics);
}
