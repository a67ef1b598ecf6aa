/*
 * Builds a document of sample tables, lays it out and draws its pages side by side on a grey
 * ground. Each call of table gives a function that makes the table once its parent is known, so
 * the samples can be declared up front and handed to doc or put in a cell. The board then adds
 * styles, margins and spacing, compiles the properties again and recalculates the document. The
 * number of pages is known only after that, so the canvas is made last. Lengths are in millimetres
 * until they are divided by mm.
 */
import { border_Single } from '#pravik/common/base/codes/borders.ts';
import {
  align_Center,
  align_Right,
  c_oKweShd,
  linerule_AtLeast,
  linerule_Exact,
  tbllayout_Fixed,
  tblwidth_Pct,
  textdirection_BTLR,
  textdirection_TBRL,
  vertalignjc_Bottom,
  vertalignjc_Center,
} from '#pravik/common/base/codes/textFormatting.ts';
import { g_fontManager } from '#pravik/common/base/globals.ts';
import { CDocumentBorder } from '#pravik/common/formatting/CDocumentBorder.ts';
import { CDocumentColor } from '#pravik/common/formatting/CDocumentColor.ts';
import { CTableLook } from '#pravik/common/formatting/table/CTableLook.ts';
import type { CGraphicsBase } from '#pravik/common/graphics/CGraphicsBase.ts';
import { CGraphics } from '#pravik/common/graphics/canvas/CGraphics.ts';
import type { BlockContainer } from '#pravik/word/document/documentServices.ts';
import { CStyles } from '#pravik/word/styles/CStyles.ts';
import type { CTable } from '#pravik/word/table/CTable.ts';
import type { CTableCell } from '#pravik/word/table/cell/CTableCell.ts';
import { type CellText, table, wide } from '../tables.ts';
import { doc, p } from '../wordDocument.ts';
import { useFonts } from './fonts.ts';

const mm = 25.4 / 96;
const pageWidth = 135;
const pageHeight = 225;
const gap = 5;

const line = (size: number, r = 0, g = 0, b = 0): CDocumentBorder =>
  Object.assign(new CDocumentBorder(), { Value: border_Single, Size: size, Color: new CDocumentColor(r, g, b) });

/** Lines around the table and between its cells. */
function grid(made: CTable, outer: CDocumentBorder, inner = outer): void {
  for (const side of ['Left', 'Right', 'Top', 'Bottom'] as const) made.setTableBorder(side, outer);
  for (const side of ['InsideH', 'InsideV'] as const) made.setTableBorder(side, inner);
}

const fill = (cell: CTableCell, r: number, g: number, b: number): void =>
  cell.Set_Shd({ Value: c_oKweShd.Clear, Fill: { r, g, b } });

/**
 * Gives a function of the cell, so it can stand beside a cell's text in a table or be called
 * directly. Without valign the vertical alignment stays as it is.
 */
const aligned =
  (jc: number, valign?: number) =>
  (cell: CTableCell): void => {
    for (const paragraph of cell.Content.GetAllParagraphs()) paragraph.Pr.Jc = jc;
    if (valign !== undefined) cell.Set_VAlign(valign);
  };

/**
 * The columns add up to 120 mm, within the 123 mm that margins of 6 leave on a page of 135. A '^'
 * continues the cell above it, so "Fruit" runs down three rows.
 */
const invoice = table(
  [22, 50, 24, 24],
  [
    [
      [
        'Invoice',
        (cell) => {
          // The row has a single cell, which has to span all four columns.
          cell.SetGridSpan(4);
          fill(cell, 31, 78, 121);
          aligned(align_Center)(cell);
          for (const paragraph of cell.Content.GetAllParagraphs())
            paragraph.CheckRunContent((run) => {
              // White, to be read on the dark fill. Colour and weight belong to the runs, so each
              // one is changed and not the paragraph.
              run.Pr.Color = new CDocumentColor(255, 255, 255);
              run.Pr.Bold = true;
              return false;
            });
        },
      ],
    ],
    [
      ['Fruit', aligned(align_Center, vertalignjc_Center)],
      'Apples, of the sour kind that keeps over the winter',
      ['12', aligned(align_Right)],
      ['3.50', aligned(align_Right, vertalignjc_Bottom)],
    ],
    ['^', 'Pears', ['7', aligned(align_Right)], ['12.25', aligned(align_Right)]],
    ['^', 'Plums', ['30', aligned(align_Right)], ['4.00', aligned(align_Right)]],
    [
      wide('Total', 2),
      ['49', aligned(align_Right)],
      [
        '19.75',
        (cell) => {
          aligned(align_Right)(cell);
          fill(cell, 255, 230, 153);
          // All four sides get a border of the cell's own, thicker than the grid around it.
          for (const side of [0, 1, 2, 3] as const) cell.Set_Border(line(0.8, 192, 0, 0), side);
        },
      ],
    ],
  ],
  (made) => {
    made.Set_TableLayout(tbllayout_Fixed);
    grid(made, line(0.5, 31, 78, 121), line(0.18, 127, 127, 127));
  },
);

/** No widths at all: the columns fit their texts. */
const fitted = table(
  [0, 0, 0],
  [
    ['No', 'What the column holds', 'Remark'],
    ['1', 'A text that is far longer than those of its neighbours, and so gets most of the room', 'short'],
    ['2', 'Little', 'A remark of some length'],
  ],
  (made) => grid(made, line(0.18)),
);

const styled = table(
  [40, 27, 27, 27],
  [
    ['Region', 'Spring', 'Summer', 'Autumn'],
    ['North', '12', '14', '9'],
    ['South', '20', '25', '18'],
    ['West', '7', '8', '11'],
    ['All', '39', '47', '38'],
  ],
  (made) => {
    // Only tells which parts of a table style apply. The style itself is given in tablesBoard,
    // where the collection of styles exists.
    made.Set_TableLook(new CTableLook(true, true, false, true, true, false));
  },
);

const turned =
  (direction: number) =>
  (cell: CTableCell): void => {
    cell.Set_TextDirection(direction);
    cell.Set_VAlign(vertalignjc_Center);
    // Called without a vertical alignment, so the one set on the line before is kept.
    aligned(align_Center)(cell);
  };

const inner = table(
  [15, 15],
  [
    ['a', 'b'],
    ['c', 'd'],
  ],
  (made) => grid(made, line(0.35, 112, 48, 160)),
);

const mixed = table(
  [10, 10, 55, 45],
  [
    [
      ['upwards', turned(textdirection_BTLR)],
      ['downwards', turned(textdirection_TBRL)],
      [
        'A table in a cell:',
        (cell) => {
          // The new table has the cell's content as its parent and goes to position 1, behind the
          // paragraph with the cell's text.
          cell.Content.Internal_Content_Add(1, inner(cell.Content as BlockContainer), true);
        },
      ],
      ['Exactly 22 mm high, so that what does not fit is cut off. '.repeat(4), (cell) => fill(cell, 226, 239, 218)],
    ],
  ],
  (made) => {
    made.Set_TableLayout(tbllayout_Fixed);
    // An exact height does not grow with the text, so the sentence repeated four times is cut off
    // at 22 mm.
    made.Content[0]!.Set_Height(22, linerule_Exact);
    grid(made, line(0.35));
  },
);

const spaced = table(
  [40, 40, 40],
  [
    ['With spacing', 'between', 'the cells'],
    ['each has', 'borders', 'of its own'],
  ],
  (made) => {
    made.Set_TableCellSpacing(1.2);
    made.Set_TableW(tblwidth_Pct, 80);
    made.Set_TableAlign(align_Center);
    made.Set_TableShd(c_oKweShd.Clear, 221, 235, 247);
    grid(made, line(0.7, 46, 117, 182), line(0.25, 46, 117, 182));
    // The cells are white over the shaded table, so the table's colour shows only in the spacing
    // around them.
    for (const cell of made.allCells()) fill(cell, 255, 255, 255);
  },
);

const entry = 'Lines of a row that does not fit go on on the next page, and the headings stand above them again. ';
/**
 * Index 0, 4 and 8 show their own number, 1 and 5 start a group, and the two rows after each of
 * these continue it. The text is repeated once, twice or three times in turn, so the rows differ
 * in height and a page can end inside one.
 */
const rows: CellText[][] = Array.from({ length: 9 }, (_, index) => [
  index % 4 === 1
    ? ['group', aligned(align_Center, vertalignjc_Center)]
    : index % 4 === 2 || index % 4 === 3
      ? '^'
      : `${index + 1}`,
  entry.repeat(1 + (index % 3)),
  ['x', aligned(align_Center)],
]);
const long = table([20, 80, 22], [['Key', 'Text', 'Mark'], ...rows], (made) => {
  made.Set_TableLayout(tbllayout_Fixed);
  // Marks the row as a heading, which is what repeats it on the next page.
  made.Content[0]!.SetHeader(true);
  made.Content[0]!.Set_Height(8, linerule_AtLeast);
  for (const cell of made.Content[0]!.Content) {
    fill(cell, 217, 217, 217);
    cell.Set_VAlign(vertalignjc_Center);
  }
  grid(made, line(0.35));
});

/** Tables with merged cells, borders, shading, vertical text and a table in a cell; the last one goes over two pages. */
export async function tablesBoard(page: (width: number, height: number) => CGraphicsBase): Promise<void> {
  await useFonts(['Times New Roman', 'Calibri', 'Arial'], entry);
  const styles = new CStyles();
  const document = doc(
    [pageWidth, pageHeight],
    invoice,
    p(''),
    fitted,
    p(''),
    styled,
    p(''),
    mixed,
    p(''),
    spaced,
    p(''),
    long,
    p('The end.'),
  );
  document.Styles = styles;
  // Position 4 is the styled table, since the empty paragraphs count too: invoice 0, fitted 2,
  // styled 4. Adding a block before it changes this number.
  (document.Content[4] as CTable).Set_TableStyle(styles.GetStyleIdByName('Grid Table 4 Accent 1'));
  document.SectPr.SetPageMargins(6, 6, 6, 6);
  // Must follow the choice of style, so that the compiled properties take it in before layout.
  for (const made of document.GetAllTables() as CTable[]) made.Recalc_CompiledPr2();
  for (const paragraph of document.GetAllParagraphs()) {
    paragraph.Pr.Spacing.After = 0;
    paragraph.Pr.Spacing.Line = 1;
    // Pr was changed directly, so the compiled properties of the paragraph and of its runs are
    // worked out again.
    paragraph.Recalc_CompiledPr();
    paragraph.Recalc_RunsCompiledPr();
  }
  document.RecalculateAllAtOnce(true);
  const pages = document.Pages.length;
  // Two pages need 2 * 140 + 5 = 285 mm by 235 mm, which gives 1077 by 888 pixels.
  const graphics = page(Math.round((pages * (pageWidth + gap) + gap) / mm), Math.round((pageHeight + 2 * gap) / mm));
  if (graphics instanceof CGraphics) graphics.m_oFontManager = g_fontManager;
  graphics.transform(1, 0, 0, 1, 0, 0);
  graphics.b_color1(160, 160, 160, 255);
  graphics.TableRect(0, 0, 1000, 1000);
  for (let index = 0; index < pages; index++) {
    const left = gap + index * (pageWidth + gap);
    graphics.b_color1(255, 255, 255, 255);
    graphics.TableRect(left, gap, pageWidth, pageHeight);
    const { Pos, EndPos } = document.Pages[index]!;
    // EndPos is included, hence the + 1. A table that goes over a page break lies in the range of
    // both pages and is drawn once for each.
    for (const element of document.Content.slice(Pos, EndPos + 1)) {
      // The element's own page, counted from where it starts: a table that begins on the first
      // page has its page 1 on the second.
      const own = element.GetElementPageIndex(index, 0, 1, 0);
      // Layout counts from the corner of the page and Draw takes no offset, so this part is first
      // moved to where its page lies on the canvas.
      element.Shift(own, left, gap);
      element.Draw(own, graphics);
    }
  }
}
