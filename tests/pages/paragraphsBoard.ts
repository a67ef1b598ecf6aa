/*
 * Fills one column with sample paragraphs and draws them on a single canvas page. Each entry of
 * the example list is a function that adds text with its own formatting to a shared TextFlow. The
 * board runs them in order, names a rectangle for text to avoid, adds a last long paragraph, then
 * lays out and draws. Fonts are awaited first, since layout measures text. Lengths are in
 * millimetres; the page size and the height left on the document body are in pixels.
 */
import { border_Single } from '#pravik/common/base/codes/borders.ts';
import { break_Line } from '#pravik/common/base/codes/paraItems.ts';
import * as codes from '#pravik/common/base/codes/textFormatting.ts';
import { g_fontManager } from '#pravik/common/base/globals.ts';
import { CDocumentBorder } from '#pravik/common/formatting/CDocumentBorder.ts';
import { CDocumentColor } from '#pravik/common/formatting/CDocumentColor.ts';
import { CDocumentShd } from '#pravik/common/formatting/CDocumentShd.ts';
import { CParaTab, CParaTabs } from '#pravik/common/formatting/paragraph/CParaTabs.ts';
import type { CTextPr } from '#pravik/common/formatting/text/CTextPr.ts';
import type { CGraphicsBase } from '#pravik/common/graphics/CGraphicsBase.ts';
import { CGraphics } from '#pravik/common/graphics/canvas/CGraphics.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import { CRunBreak } from '#pravik/word/run/elements/CRunBreak.ts';
import { TextFlow } from '../textFlow.ts';
import { useFonts } from './fonts.ts';

/**
 * Millimetres in one pixel at 96 to the inch, so a length in millimetres divided by it gives
 * pixels.
 */
const mm = 25.4 / 96;
const lorem =
  'Paragraphs break into lines where words end, and their spaces grow until both edges are straight. Numbers such as 3.14 stay whole, “quotes” keep to their words, and very-long-compounds may break behind a hyphen.';

const shading = (r: number, g: number, b: number): CDocumentShd =>
  Object.assign(new CDocumentShd(), { Value: codes.c_oKweShd.Clear, Color: new CDocumentColor(r, g, b) });

const border = (r: number, g: number, b: number, size: number): CDocumentBorder =>
  Object.assign(new CDocumentBorder(), {
    Value: border_Single,
    Color: new CDocumentColor(r, g, b),
    Size: size,
    Space: 1,
  });

/** Adds runs of a text, each with formatting of its own. */
function addRuns(
  paragraph: Paragraph,
  runs: readonly (readonly [text: string, change?: (pr: CTextPr) => void])[],
): void {
  // The runs take positions 0, 1, 2 and so on, so they keep the order of the list and stand before
  // whatever the paragraph already held.
  runs.forEach(([text, change], index) => {
    const run = paragraph.createRun();
    run.AddText(text);
    change?.(run.Pr);
    paragraph.AddToContent(index, run);
  });
}

/**
 * Takes the position first, while CParaTab wants the kind of tab first.
 */
const tab = (position: number, value: number, leader: number = codes.c_oKweTabLeader.None): CParaTab =>
  new CParaTab(value, position, leader);

const examples: ((flow: TextFlow) => void)[] = [
  (flow) => flow.add(lorem, ({ Pr }) => (Pr.Jc = codes.align_Justify)),
  (flow) =>
    flow.add(lorem, ({ Pr }) => {
      Pr.Jc = codes.align_Center;
      // With the automatic rule this is a factor of the normal line height, not a length.
      Pr.Spacing.Line = 1.5;
      Pr.Spacing.LineRule = codes.linerule_Auto;
      Pr.Spacing.Before = 3;
    }),
  (flow) => flow.add(lorem.slice(0, 120), ({ Pr }) => (Pr.Jc = codes.align_Right)),
  (flow) =>
    flow.add('', (paragraph) => {
      paragraph.Pr.Spacing.Before = 3;
      addRuns(paragraph, [
        ['Bold', (pr) => (pr.Bold = true)],
        [' and '],
        ['italic', (pr) => (pr.Italic = true)],
        [', '],
        ['underlined words', (pr) => (pr.Underline = true)],
        [', '],
        ['struck out', (pr) => (pr.Strikeout = true)],
        [', '],
        ['twice', (pr) => (pr.DStrikeout = true)],
        [', H'],
        ['2', (pr) => (pr.VertAlign = codes.vertalign_SubScript)],
        ['O and E=mc'],
        ['2', (pr) => (pr.VertAlign = codes.vertalign_SuperScript)],
        [', '],
        ['marked', (pr) => (pr.HighLight = new CDocumentColor(255, 255, 0))],
        [', '],
        ['shaded', (pr) => (pr.Shd = shading(198, 224, 180))],
        [', '],
        ['red', (pr) => (pr.Color = new CDocumentColor(192, 0, 0))],
        [', '],
        ['Small Caps', (pr) => (pr.SmallCaps = true)],
        [', '],
        ['large', (pr) => (pr.FontSize = 24)],
        [' and '],
        ['spaced', (pr) => (pr.Spacing = 1)],
        ['.'],
      ]);
    }),
  (flow) =>
    flow.add('Name\tAmount\tPrice\nApples\t12\t3.50\nPears\t7\t12.25', ({ Pr }) => {
      // A fresh list, so the paragraph has just these two stops: the text after the first tab is
      // centred on 60, and that after the second ends at 120 behind a row of dots.
      Pr.Tabs = new CParaTabs();
      Pr.Tabs.Add(tab(60, codes.tab_Center));
      Pr.Tabs.Add(tab(120, codes.tab_Right, codes.c_oKweTabLeader.Dot));
      Pr.Spacing.Before = 3;
    }),
  (flow) =>
    flow.add(lorem.slice(0, 150), ({ Pr }) => {
      Pr.Shd = shading(221, 235, 247);
      Pr.Brd.Top = border(46, 117, 182, 0.35);
      Pr.Brd.Bottom = border(46, 117, 182, 0.35);
      Pr.Brd.Left = border(46, 117, 182, 1);
      Pr.Brd.Right = border(46, 117, 182, 0.35);
      Pr.Ind.Left = 10;
      Pr.Ind.Right = 10;
      Pr.Spacing.Before = 4;
      Pr.Spacing.After = 4;
    }),
  (flow) =>
    flow.add('هذه فقرة من اليمين إلى اليسار، فيها 123 رقم وكلمة English في الوسط (بين قوسين).', ({ Pr }) => {
      Pr.Bidi = true;
    }),
  (flow) =>
    flow.add(
      '中文段落没有空格，所以可以在任何字之间换行，但是标点符号不能出现在行首。日本語の文章も同じように、行の終わりで折り返します。',
    ),
  (flow) =>
    flow.add(lorem, ({ Pr }) => {
      Pr.Ind.Left = 12;
      // A hanging indent: the first line starts at 12 - 12 = 0, the left edge of the column, and
      // the later ones at 12.
      Pr.Ind.FirstLine = -12;
      Pr.Spacing.Before = 3;
    }),
  (flow) =>
    flow.add('Line one', (paragraph) => {
      const run = paragraph.createRun();
      // The break comes first in the run and the text is added after it, so the new line starts
      // with "line two". The run itself goes to position 1, behind "Line one".
      run.AddToContent(0, new CRunBreak(break_Line));
      run.AddText(
        'line two after a break, with a word that is far too long: Donaudampfschifffahrtsgesellschaftskapitänsmützenabzeichenverleihungsurkunde.',
      );
      paragraph.AddToContent(1, run);
    }),
];

/** Paragraphs of every kind of formatting, and text that flows around an object. */
export async function paragraphsBoard(page: (width: number, height: number) => CGraphicsBase): Promise<void> {
  await useFonts(['Times New Roman', 'Calibri', 'Arial'], `${lorem}中文日本語العربية`);
  // 794 pixels are about 210 mm, so the column from 20 to 190 has a margin of 20 on both sides.
  const graphics = page(794, 640);
  if (graphics instanceof CGraphics) graphics.m_oFontManager = g_fontManager;
  graphics.transform(1, 0, 0, 1, 0, 0);
  // The lower limit is far below what the text needs. This keeps the paragraphs on page 0, the one
  // that is drawn and measured below.
  const flow = new TextFlow({ X: 20, Y: 12, XLimit: 190, YLimit: 1000 });
  for (const add of examples) add(flow);
  // Has to be known before layOut. Between 136 and 146 the column is left with 70 mm before the
  // obstacle and 65 mm behind it.
  flow.obstacles = [{ X0: 90, X1: 125, Y0: 136, Y1: 146 }];
  flow.add(`${lorem} ${lorem}`);
  flow.layOut();
  for (const paragraph of flow.Content) paragraph.Draw(0, graphics);
  graphics.b_color1(200, 200, 200, 255);
  for (const { X0, X1, Y0, Y1 } of flow.obstacles) {
    // Drawn smaller than the area kept free, by 2 mm at the sides and 1 mm above and below: 31 by
    // 8 mm, starting at 92, 137.
    graphics.rect(X0 + 2, Y0 + 1, X1 - X0 - 4, Y1 - Y0 - 2);
    graphics.df();
  }
  // Bounds exist only after layout. A bottom edge at 150 mm would be written as about 567 pixels.
  document.body.dataset['height'] = String(flow.Content.at(-1)!.Pages[0]!.Bounds.Bottom / mm);
}
