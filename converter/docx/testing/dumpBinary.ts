/*
 * Describes the nesting of a text document's binary so that a test can dump it as readable text.
 * Each shape joins a table of codes with its framing, the shapes of nested items and the names
 * whose content is text. The shapes build up from borders and run properties over paragraphs and
 * tables to the main table, which is handed to dumpTables with the bytes. Where shapes contain
 * each other or are declared further down, a function stands in for the shape, since reading such
 * a constant while the module loads would throw.
 */
import * as B from '#pravik/common/base/codes/binary/documentBinary.ts';
import { c_oSerSdt } from '#pravik/common/base/codes/binary/documentControls.ts';
import * as D from '#pravik/common/base/codes/binary/documentDrawings.ts';
import * as E from '#pravik/common/base/codes/binary/documentEquations.ts';
import * as P from '#pravik/common/base/codes/binary/documentProperties.ts';
import { items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import { dumpTables, type Shape, shape } from '../../binary/testing/dumpItems.ts';

// The lists of a text document's binary.

const theme = shape(P.c_oSer_ColorThemeType, properties);
const border = shape(P.c_oSerBorderType, properties, { ColorTheme: theme });
/**
 * Gives every name in the table of sides the same border shape, so a side added to the codes is
 * covered without a change here.
 */
const sides = Object.fromEntries(Object.keys(P.c_oSerBordersType).map((side) => [side, border]));
const borders = shape(P.c_oSerBordersType, properties, sides);
const shading = shape(P.c_oSerShdType, properties, { ColorTheme: theme, FillTheme: theme });
const revisionTexts = ['Author', 'Date', 'UserId'];

/**
 * The change of a run's properties is itself a revision, which holds run properties again. This
 * side of the circle is a function because `revision` is declared below.
 */
const rPr: Shape = shape(
  P.c_oSerProp_rPrType,
  properties,
  { ColorTheme: theme, UnderlineColorTheme: theme, Border: border, Shd: shading, rPrChange: () => revision },
  [
    'RStyle',
    'Lang',
    'LangEA',
    'LangBidi',
    ...Object.keys(P.c_oSerProp_rPrType).filter((name) => /^Font(A|H|C|E)/.test(name)),
  ],
);

/**
 * One shape for all tracked changes: content that was inserted or removed as well as former
 * properties of runs, paragraphs and tables. Only `rPr` can be named directly, being declared
 * above.
 */
const revision: Shape = shape(
  B.c_oSerRevision,
  items,
  { Content: () => paragraphContent, rPr, pPr: () => pPr, tblPr: () => tblPr },
  revisionTexts,
);

const group = (names: Shape['names']): Shape => shape(names, properties);
/**
 * Numbering, tabs, spacing and indents have no table of their own: their nested items take codes
 * from the same table as the paragraph's properties.
 */
const pPr: Shape = shape(
  P.c_oSerProp_pPrType,
  properties,
  {
    FramePr: group(P.c_oSerFramePrType),
    NumPr: group(P.c_oSerProp_pPrType),
    pBdr: borders,
    Shd: shading,
    Tab: shape(P.c_oSerProp_pPrType, items, { Tab_Item: group(P.c_oSerProp_pPrType) }),
    Spacing: group(P.c_oSerProp_pPrType),
    Ind: group(P.c_oSerProp_pPrType),
    pPr_rPr: rPr,
    SectPr: () => sectPr,
    pPrChange: revision,
  },
  ['PStyle', 'CnfStyle'],
);

const references = shape(P.c_oSerProp_secPrType, items);
/**
 * Framing changes between levels: the section is a list of items, while its settings, page size
 * and margins hold properties. A wrong framing here would misread the lengths that follow.
 */
const sectPr: Shape = shape(P.c_oSerProp_secPrType, items, {
  headers: references,
  footers: references,
  setting: group(P.c_oSerProp_secPrSettingsType),
  pgSz: group(P.c_oSer_pgSzType),
  pgMar: group(P.c_oSer_pgMarType),
  pageNumType: shape(P.c_oSerProp_secPrPageNumType, items),
  cols: shape(P.c_oSerProp_Columns, items, { Column: shape(P.c_oSerProp_Columns, items) }),
  docGrid: shape(P.c_oSerDocGrid, items),
});

const numbered = group(D.c_oSerExtent);
const drawing = shape(D.c_oSerImageType2, properties, {
  Extent: numbered,
  PositionH: group(D.c_oSerPosHV),
  PositionV: group(D.c_oSerPosHV),
  DocPr: shape(D.c_oSerDocPr, items, {}, ['Name', 'Title', 'Descr']),
  WrapSquare: group(D.c_oSerWrapSquare),
  EffectExtent: group(D.c_oSerEffectExtent),
});

/**
 * Serves both a reference inside a run and an entry in the tables of footnotes and endnotes. Its
 * content is blocks, which can hold runs with notes again, hence the function.
 */
const note = shape(B.c_oSerNotes, items, { NoteContent: () => blocks });
const runContent = shape(
  B.c_oSerRunType,
  items,
  {
    Break: shape(B.c_oSerBreak, items),
    FldChar: shape(B.c_oSer_FldSimpleType, items),
    FootnoteReference: note,
    EndnoteReference: note,
    Sym: shape(B.c_oSerSym, items, {}, ['Font']),
    pptxDrawing: drawing,
  },
  ['Text', 'InstrText'],
);
/**
 * The run and its content draw on the same table of codes, but at two levels: this one has the
 * properties and the content, the inner one the text, breaks and drawings.
 */
const run = shape(B.c_oSerRunType, items, { rPr, Content: runContent });

const leaf = shape(E.c_oSer_OMathBottomNodesValType, properties);
const leaves = shape(
  E.c_oSer_OMathBottomNodesType,
  items,
  Object.fromEntries(Object.keys(E.c_oSer_OMathBottomNodesType).map((name) => [name, leaf])),
);
/**
 * Names ending in "Pr" hold leaves with values; all others are taken as further equation content.
 * RPr ends in "Pr" too, but holds the formatting of text, so its entry must come after the spread
 * to replace the generated one.
 */
const equation: Shape = shape(
  E.c_oSer_OMathContentType,
  items,
  {
    ...Object.fromEntries(
      Object.keys(E.c_oSer_OMathContentType).map((name) => [name, name.endsWith('Pr') ? leaves : () => equation]),
    ),
    RPr: rPr,
  },
  ['MText'],
);

const mark = shape(B.c_oSerBookmark, items, {}, ['BookmarkId', 'BookmarkName']);
const tracked = { Ins: revision, Del: revision, MoveFrom: revision, MoveTo: revision };
/**
 * Takes a function because what a content control holds depends on where it stands: paragraph
 * content within a paragraph, blocks between paragraphs.
 */
const control = (content: () => Shape): Shape =>
  shape(c_oSerSdt, items, { Pr: () => shape(c_oSerSdt, items, {}, ['Alias', 'Tag']), Content: content });
const paragraphContent: Shape = shape(B.c_oSerParType, items, {
  Run: run,
  ...tracked,
  BookmarkStart: mark,
  BookmarkEnd: mark,
  Hyperlink: () =>
    shape(B.c_oSer_HyperlinkType, items, { Content: () => paragraphContent }, ['Link', 'Anchor', 'Tooltip']),
  OMath: equation,
  OMathPara: equation,
  Sdt: control(() => paragraphContent),
});
const paragraph = shape(B.c_oSerParType, items, { pPr, Content: paragraphContent });

const width = group(P.c_oSerWidthType);
const tblPr: Shape = shape(
  P.c_oSerProp_tblPrType,
  items,
  { TableW: width, TableInd: width, TableBorders: borders, Shd: shading },
  ['Style'],
);
const cellPr = shape(P.c_oSerProp_cellPrType, properties, { TableCellW: width, CellBorders: borders, Shd: shading });
/**
 * All levels of a table share one table of codes, so the shape refers to itself. The path runs
 * from Content over Row, Row_Content and Cell to Cell_Content, where blocks begin again and may
 * hold a nested table.
 */
const table: Shape = shape(P.c_oSerDocTableType, items, {
  tblPr,
  tblGrid: shape(P.c_oSerDocTableType, properties),
  Content: () => table,
  Row: () => table,
  Row_Pr: shape(P.c_oSerProp_rowPrType, properties),
  Row_Content: () => table,
  Cell: () => table,
  Cell_Pr: cellPr,
  Cell_Content: () => blocks,
});

/**
 * Declared after `table` and `paragraph`, which it names directly; cells and notes reach back to
 * it through functions.
 */
const blocks: Shape = shape(B.c_oSerParType, items, {
  Par: paragraph,
  Table: table,
  sectPr,
  BookmarkStart: mark,
  BookmarkEnd: mark,
  Sdt: control(() => blocks),
});

const headerEntry = shape(B.c_oSerHdrFtrTypes, items, { HdrFtr_Content: blocks });
const headerList = shape(B.c_oSerHdrFtrTypes, items, {
  HdrFtr_First: headerEntry,
  HdrFtr_Even: headerEntry,
  HdrFtr_Odd: headerEntry,
});
const notes = shape(B.c_oSerNotes, items, { Note: note });
const main = shape(B.c_oSerTableTypes, items, {
  Document: blocks,
  HdrFtr: shape(B.c_oSerHdrFtrTypes, items, { Header: headerList, Footer: headerList }),
  Footnotes: notes,
  Endnotes: notes,
});

/** The tables of the given names, or all of them. */
export const dumpBinary = (bytes: Uint8Array, ...tables: readonly (keyof typeof B.c_oSerTableTypes)[]): string =>
  dumpTables('DOCY', bytes, main, tables);
