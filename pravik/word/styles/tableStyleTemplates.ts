/*
 * Describes table styles as short strings, one for each part of a table, made of comma-separated
 * phrases such as `bold`, `fill`, `edge` and `lines`. The helpers only join text while the module
 * loads; nothing is interpreted here, and an `@` stays in the string until a colour is put in its
 * place. Templates are combined by spreading, so a key written later replaces an earlier one as a
 * whole: `Grid Table 7 Colorful` takes all of `openGrid` and then gives its own `table`, which
 * repeats the old one after a text colour.
 */
import type { ConditionalPart } from './conditionalParts.ts';

// The table styles that come in seven colours: that of the text, and the accents of the theme. `@` stands for the colour.

type Template = Partial<Record<ConditionalPart | 'table' | 'cells', string>>;

/**
 * Sides are joined by slashes into one word, so a list can be extended in place: `${box}/insideH`
 * is the outer four and the lines between rows.
 */
const all = 'top/left/bottom/right/insideH/insideV';
const box = 'top/left/bottom/right';
/**
 * Each of these three is a complete colour with `@` still in it, fit to end a phrase: `edge top 4
 * ${soft}` becomes `edge top 4 @ tint 153`.
 */
const light = '@ tint 102';
const soft = '@ tint 153';
const pale = '@ tint 51';

/**
 * Spread into a template, this sets both outer columns. A template that needs more than bold there
 * writes the two keys itself.
 */
const bold = { TableFirstCol: 'bold', TableLastCol: 'bold' } as const;
/**
 * Only the first band of each pair gets a fill; the second is left to what the table and its cells
 * say. `bands(pale)` gives `fill @ tint 51` for columns and rows alike.
 */
const bands = (color: string): Template => ({ TableBand1Vert: `fill ${color}`, TableBand1Horz: `fill ${color}` });
/**
 * Takes away the lines between the cells within a part, where those of the whole table would
 * otherwise run through it.
 */
const noInside = 'edge insideH none,edge insideV none';
/**
 * `join()` without an argument puts commas between the phrases: `noEdges('top', 'left')` gives
 * `edge top none,edge left none`. It must therefore get at least one side, or an empty phrase
 * would be left between commas.
 */
const noEdges = (...sides: string[]): string => sides.map((side) => `edge ${side} none`).join();

/**
 * The background fill gives the part a ground of its own, apart from the bands.
 */
const headings = 'bold,fill background1';

/** First and last row and column stand outside the grid. */
const openGrid: Template = {
  table: `lines ${all} 4 ${soft}`,
  TableFirstRow: `${headings},${noEdges('top', 'left', 'right')},${noInside}`,
  TableLastRow: `${headings},${noEdges('left', 'bottom', 'right')},${noInside}`,
  TableFirstCol: `align right,italic,fill background1,${noEdges('top', 'left', 'bottom')},${noInside}`,
  TableLastCol: `italic,fill background1,${noEdges('top', 'bottom', 'right')},${noInside}`,
  ...bands(pale),
  TableTRCell: `edge bottom 4 ${soft}`,
  TableTLCell: `edge bottom 4 ${soft}`,
  TableBRCell: `edge top 4 ${soft}`,
  TableBLCell: `edge top 4 ${soft}`,
};

/** Headings in large letters, set off by lines. */
const titled = (line: string): Template => ({
  TableFirstRow: `major,italic,size 26,fill background1,edge bottom 4 ${line}`,
  TableLastRow: `major,italic,size 26,fill background1,edge top 4 ${line}`,
  TableFirstCol: `align right,major,italic,size 26,fill background1,edge right 4 ${line}`,
  TableLastCol: `major,italic,size 26,fill background1,edge left 4 ${line}`,
  TableTRCell: noEdges('left'),
  TableTLCell: noEdges('right'),
  TableBRCell: noEdges('left'),
  TableBLCell: noEdges('right'),
});

/**
 * Lines in the background colour, which look like gaps between filled cells. `darkEdges('left',
 * 'right')` gives `edge left 4 background1,edge right 4 background1`.
 */
const darkEdges = (...sides: string[]): string => sides.map((side) => `edge ${side} 4 background1`).join();
/**
 * Turns the colours round: the text takes the background colour and the cell the full colour of
 * the style, with no tint.
 */
const onColor = 'bold,color background1,fill @';

/** By name; the priority in lists of styles goes up by one from each to the next. */
export const coloredTableStyles: Readonly<Record<string, Template>> = {
  'Grid Table 1 Light': {
    table: `lines ${all} 4 ${light}`,
    TableFirstRow: `bold,edge bottom 12 ${soft}`,
    TableLastRow: `bold,edge top 4 ${soft}`,
    ...bold,
  },
  'Grid Table 2': {
    table: `lines top/bottom/insideH/insideV 2 ${soft}`,
    TableFirstRow: `${headings},edge top none,edge bottom 12 ${soft},${noInside}`,
    TableLastRow: `${headings},edge top 4 ${soft},edge bottom none,${noInside}`,
    ...bold,
    ...bands(pale),
  },
  'Grid Table 3': openGrid,
  'Grid Table 4': {
    table: `lines ${all} 4 ${soft}`,
    TableFirstRow: `${onColor},edge top 4 @,edge left 4 @,edge bottom 4 @,edge right 4 @,${noInside}`,
    TableLastRow: 'bold,edge top 4 @',
    ...bold,
    ...bands(pale),
  },
  'Grid Table 5 Dark': {
    table: `lines ${all} 4 background1`,
    cells: `fill ${pale}`,
    TableFirstRow: `${onColor},${darkEdges('top', 'left', 'right')},${noInside}`,
    TableLastRow: `${onColor},${darkEdges('left', 'bottom', 'right')},${noInside}`,
    TableFirstCol: `${onColor},${darkEdges('top', 'left', 'bottom')},edge insideV none`,
    TableLastCol: `${onColor},${darkEdges('top', 'bottom', 'right')},edge insideV none`,
    ...bands(light),
  },
  'Grid Table 6 Colorful': {
    table: `color @ shade 191,lines ${all} 4 ${soft}`,
    TableFirstRow: `bold,edge bottom 12 ${soft}`,
    TableLastRow: `bold,edge top 4 ${soft}`,
    ...bold,
    ...bands(pale),
  },
  'Grid Table 7 Colorful': { ...openGrid, table: `color @ shade 191,${openGrid.table}` },
  'List Table 1 Light': {
    TableFirstRow: `bold,edge bottom 4 ${soft}`,
    TableLastRow: `bold,edge top 4 ${soft}`,
    ...bold,
    ...bands(pale),
  },
  'List Table 2': {
    table: `lines top/bottom/insideH 4 ${soft}`,
    TableFirstRow: 'bold',
    TableLastRow: 'bold',
    ...bold,
    ...bands(pale),
  },
  'List Table 3': {
    table: `lines ${box} 4 @`,
    TableFirstRow: onColor,
    TableLastRow: `${headings},edge top 4 @`,
    TableFirstCol: `${headings},edge right none`,
    TableLastCol: `${headings},edge left none`,
    TableBand1Vert: 'edge left 4 @,edge right 4 @',
    TableBand1Horz: 'edge top 4 @,edge bottom 4 @',
  },
  'List Table 4': {
    table: `lines ${box}/insideH 4 ${soft}`,
    TableFirstRow: `${onColor},edge top 4 @,edge left 4 @,edge bottom 4 @,edge right 4 @,edge insideH none`,
    TableLastRow: `bold,edge top 4 ${soft}`,
    ...bold,
    ...bands(pale),
  },
  'List Table 5 Dark': {
    table: `color background1,lines ${box} 24 @`,
    cells: 'fill @',
    TableFirstRow: 'bold,edge bottom 18 background1',
    TableLastRow: 'bold,edge top 4 background1',
    TableFirstCol: 'bold,edge right 4 background1',
    TableLastCol: 'bold,edge left 4 background1',
    TableBand1Vert: darkEdges('left', 'right'),
    TableBand1Horz: darkEdges('top', 'bottom'),
  },
  'List Table 6 Colorful': {
    table: 'color @ shade 191,lines top/bottom 4 @',
    TableFirstRow: 'bold,edge bottom 4 @',
    TableLastRow: 'bold,edge top 4 @',
    ...bold,
    ...bands(pale),
  },
  'List Table 7 Colorful': { table: 'color @ shade 191', ...titled('@'), ...bands(pale) },
};

/**
 * A fixed colour without `@`, like the one below. The plain styles pass these two to `titled` and
 * `bands`, which take their colour as an argument for this reason.
 */
const grey = 'text1 tint 128';
const paleGrey = 'background1 shade 242';

/**
 * No string here holds an `@`, so these styles don't vary with the accent colour. In `Plain Table
 * 2` both bands of columns have side lines, while of the rows only the first band has lines; its
 * top and bottom lines also part it from the rows beside it.
 */
export const plainTableStyles: Readonly<Record<string, Template>> = {
  'Plain Table 1': {
    table: `lines ${all} 4 background1 shade 191`,
    TableFirstRow: 'bold',
    TableLastRow: 'bold,edge top 4 background1 shade 191',
    ...bold,
    ...bands(paleGrey),
  },
  'Plain Table 2': {
    table: `lines top/bottom 4 ${grey}`,
    TableFirstRow: `bold,edge bottom 4 ${grey}`,
    TableLastRow: `bold,edge top 4 ${grey}`,
    ...bold,
    TableBand1Vert: `edge left 4 ${grey},edge right 4 ${grey}`,
    TableBand2Vert: `edge left 4 ${grey},edge right 4 ${grey}`,
    TableBand1Horz: `edge top 4 ${grey},edge bottom 4 ${grey}`,
  },
  'Plain Table 3': {
    TableFirstRow: `bold,caps,edge bottom 4 ${grey}`,
    TableLastRow: 'bold,caps,edge top none',
    TableFirstCol: `bold,caps,edge right 4 ${grey}`,
    TableLastCol: 'bold,caps,edge left none',
    ...bands(paleGrey),
    TableTRCell: noEdges('left'),
    TableTLCell: noEdges('right'),
  },
  'Plain Table 4': {
    TableFirstRow: 'bold',
    TableLastRow: 'bold',
    ...bold,
    ...bands(paleGrey),
  },
  'Plain Table 5': { ...titled(grey), ...bands(paleGrey) },
};
