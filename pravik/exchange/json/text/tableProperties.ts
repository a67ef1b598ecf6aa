/*
 * Maps the formatting of tables, rows and cells to JSON and back. Small codecs for widths,
 * heights, margins and borders come first; they go into lists of rows that tie a JSON key to a
 * field and a codec, and node makes a two-way codec of such a list. The codecs refer to one
 * another, since a tracked change holds earlier properties of the same kind and a table row can
 * carry table properties as an exception. Style ids pass through the writer, which collects the
 * styles, or the reader, which looks them up.
 */
import {
  align_Center,
  align_Left,
  align_Right,
  linerule_AtLeast,
  linerule_Auto,
  linerule_Exact,
  tbllayout_AutoFit,
  tbllayout_Fixed,
  tblwidth_Auto,
  tblwidth_Mm,
  tblwidth_Nil,
  tblwidth_Pct,
  textdirection_BTLR,
  textdirection_LRTB,
  textdirection_LRTBV,
  textdirection_TBLRV,
  textdirection_TBRL,
  textdirection_TBRLV,
  vertalignjc_Bottom,
  vertalignjc_Center,
  vertalignjc_Top,
  vmerge_Continue,
  vmerge_Restart,
} from '../../../common/base/codes/textFormatting.ts';
import { CTableCellBorders, CTableCellPr } from '../../../common/formatting/table/CTableCellPr.ts';
import { CTableLook } from '../../../common/formatting/table/CTableLook.ts';
import { CTableMargins } from '../../../common/formatting/table/CTableMargins.ts';
import { CTableMeasurement } from '../../../common/formatting/table/CTableMeasurement.ts';
import { CTableDistance, CTableOwnPr, CTablePosition } from '../../../common/formatting/table/CTableOwnPr.ts';
import { CTableBorders, CTablePr } from '../../../common/formatting/table/CTablePr.ts';
import { CTableRowHeight } from '../../../common/formatting/table/CTableRowHeight.ts';
import { CTableRowPr } from '../../../common/formatting/table/CTableRowPr.ts';
import {
  type Codec,
  exactTwips,
  flag,
  isObject,
  later,
  type NodeCodec,
  node,
  number,
  type Row,
  rowsOf,
  text,
  twips,
  words,
} from '../base/node.ts';
import { borderNode, shadingNode } from './looks.ts';
import { alignments } from './paragraphProperties.ts';
import { reviewInfo } from './reviews.ts';
import { tableStyleId } from './styleIds.ts';
import { unlessEmpty } from './textProperties.ts';

const kinds = words({ auto: tblwidth_Auto, dxa: tblwidth_Mm, nil: tblwidth_Nil, pct: tblwidth_Pct });

/** A width with its unit. */
const widthIn = (length: Codec<number>): Codec<CTableMeasurement> => ({
  write({ Type, W }, writer) {
    const type = kinds.write(Type, writer);
    // A unit without a word leaves out the whole width, not just its type.
    if (type === undefined) return undefined;
    // W is converted only when it is a length. A percentage passes as it is, and for auto and nil
    // the number gives way to 0.
    return { type, w: Type === tblwidth_Mm ? length.write(W, writer) : Type === tblwidth_Pct ? W : 0 };
  },
  read(json, reader) {
    if (!isObject(json)) return undefined;
    // An unknown or missing word counts as auto. Then unit is null and the number is ignored, so {
    // type: 'auto', w: 500 } gives 0 while { type: 'pct', w: 50 } keeps 50.
    const type = kinds.read(json['type'], reader) ?? tblwidth_Auto;
    const unit = type === tblwidth_Mm ? length : type === tblwidth_Pct ? number : null;
    return new CTableMeasurement(type, unit?.read(json['w'], reader) ?? 0);
  },
});
export const widthNode = widthIn(twips);
const exactWidth = widthIn(exactTwips);

const heights = words({ atLeast: linerule_AtLeast, auto: linerule_Auto, exact: linerule_Exact });
const height: Codec<CTableRowHeight> = {
  write({ Value, HRule }, writer) {
    const hRule = heights.write(HRule, writer);
    return hRule === undefined ? undefined : { val: twips.write(Value, writer), hRule };
  },
  read(json, reader) {
    const rule = isObject(json) ? heights.read(json['hRule'], reader) : undefined;
    // Without a known rule there is no height at all, even if val is given.
    if (rule === undefined) return undefined;
    // An auto height loses its number here although writing puts it out: { val: 300, hRule: 'auto'
    // } is read as 0. The cast holds because rule is defined only when json is an object.
    const value = rule === linerule_Auto ? 0 : (twips.read((json as { val?: unknown }).val, reader) ?? 0);
    return new CTableRowHeight(value, rule);
  },
};

/** Null says that there is none, whatever the style has. */
const spacing = { writesNull: true };

/**
 * Called once with only the class given, so that the calls below can name a key, a field and a
 * codec without repeating it.
 */
const row = rowsOf<CTableRowPr>();
/**
 * PrChange needs this very codec and TableException needs tableProperties, which is declared
 * further down. Neither constant has a value while the list is being built, and touching it then
 * would throw, so later takes a function that fetches it on use.
 */
export const rowProperties: NodeCodec<CTableRowPr> = node<CTableRowPr>(
  () => new CTableRowPr(),
  [
    row('cantSplit', 'CantSplit', flag),
    row('gridAfter', 'GridAfter', number),
    row('gridBefore', 'GridBefore', number),
    row('jc', 'Jc', words({ start: align_Left, center: align_Center, end: align_Right }) as Codec<number>),
    {
      ...row('tblCellSpacing', 'TableCellSpacing', twips, spacing),
      // Only the writing is replaced; reading stays that of the spread row. A spacing of 0 goes
      // out as 0 without conversion, and undefined comes out as null just as null does.
      write: ({ TableCellSpacing: space }, writer) => (space ? twips.write(space, writer) : (space ?? null)),
    },
    row('tblHeader', 'TableHeader', flag),
    row('trHeight', 'Height', height),
    row('trPrChange', 'PrChange', later(() => rowProperties) as Codec<CTableRowPr>),
    row('wAfter', 'WAfter', widthNode),
    row('wBefore', 'WBefore', widthNode),
    row(
      'tblPrEx',
      'TableException',
      later(() => tableProperties),
    ),
    row('reviewInfo', 'ReviewInfo', reviewInfo),
  ],
  { type: 'tableRowPr' },
);

const margin = rowsOf<CTableMargins>();
/**
 * The unit is a parameter because cells of drawings pass exactWidth, while tables and cells of
 * documents pass widthNode.
 */
const marginsOf = (width: Codec<CTableMeasurement>): NodeCodec<CTableMargins> =>
  node(
    () => new CTableMargins(),
    (['Top', 'Left', 'Bottom', 'Right'] as const).map((name) => margin(name.toLowerCase(), name, width)),
  );
const side = rowsOf<CTableBorders>();
/**
 * Only the first letter is lowered, so that InsideH gives insideH and not insideh.
 */
const borders = node(
  () => new CTableBorders(),
  (['Top', 'Left', 'Bottom', 'Right', 'InsideH', 'InsideV'] as const).map((name) =>
    side(name[0]!.toLowerCase() + name.slice(1), name, borderNode),
  ),
);
const table = rowsOf<CTablePr>();
/**
 * Borders and margins are wrapped in unlessEmpty, so a table that sets none of them writes no
 * empty object under their keys. Own and PrChange are fetched late for the same reason as in
 * rowProperties: ownProperties stands at the end of the file, and tableProperties is still being
 * made.
 */
export const tableProperties: NodeCodec<CTablePr> = node<CTablePr>(
  () => new CTablePr(),
  [
    table('tblStyleColBandSize', 'TableStyleColBandSize', number),
    table('tblStyleRowBandSize', 'TableStyleRowBandSize', number),
    table('jc', 'Jc', alignments as Codec<number>),
    unlessEmpty(table('tblBorders', 'TableBorders', borders)),
    unlessEmpty(table('tblCellMar', 'TableCellMar', marginsOf(widthNode))),
    table('tblCellSpacing', 'TableCellSpacing', twips, spacing),
    table('tblInd', 'TableInd', twips),
    table('tblW', 'TableW', widthNode),
    table('tblLayout', 'TableLayout', words({ fixed: tbllayout_Fixed, autofit: tbllayout_AutoFit }) as Codec<number>),
    table('shd', 'Shd', shadingNode),
    table('tblDescription', 'TableDescription', text),
    table('tblCaption', 'TableCaption', text),
    table('bidiVisual', 'BidiVisual', flag),
    table(
      'own',
      'Own',
      later(() => ownProperties),
    ),
    table('tblPrChange', 'PrChange', later(() => tableProperties) as Codec<CTablePr>),
    table('reviewInfo', 'ReviewInfo', reviewInfo),
  ],
);

const cellSide = rowsOf<CTableCellBorders>();
/**
 * The diagonals are listed apart because their keys can't be derived from the names of their
 * fields.
 */
const cellBorders = node(
  () => new CTableCellBorders(),
  [
    ...(['Top', 'Left', 'Bottom', 'Right'] as const).map((name) => cellSide(name.toLowerCase(), name, borderNode)),
    cellSide('tl2br', 'FallingDiagonal', borderNode),
    cellSide('tr2bl', 'RisingDiagonal', borderNode),
  ],
);
/**
 * Serves both directions: hMerge is stored with the same vmerge codes as vMerge.
 */
const merges = words({ restart: vmerge_Restart, continue: vmerge_Continue }) as Codec<number>;
const cell = rowsOf<CTableCellPr>();
/**
 * The width given here reaches only the margins; TableCellW goes through widthNode in either case.
 * The margins may be written as null, so they are not wrapped in unlessEmpty, which would turn
 * that null into undefined.
 */
const cellRows = (width: Codec<CTableMeasurement>): readonly Row<CTableCellPr>[] => [
  cell('gridSpan', 'GridSpan', number),
  cell('shd', 'Shd', shadingNode),
  cell('tcMar', 'TableCellMar', marginsOf(width), { writesNull: true }),
  unlessEmpty(cell('tcBorders', 'TableCellBorders', cellBorders)),
  cell('tcW', 'TableCellW', widthNode),
  cell(
    'vAlign',
    'VAlign',
    words({ top: vertalignjc_Top, center: vertalignjc_Center, bottom: vertalignjc_Bottom }) as Codec<number>,
  ),
  cell('vMerge', 'VMerge', merges),
  cell('hMerge', 'HMerge', merges),
  cell(
    'textDirection',
    'TextDirection',
    words({
      lrTb: textdirection_LRTB,
      tbRl: textdirection_TBRL,
      btLr: textdirection_BTLR,
      lrTbV: textdirection_LRTBV,
      tbRlV: textdirection_TBRLV,
      tbLrV: textdirection_TBLRV,
    }) as Codec<number>,
  ),
  cell('noWrap', 'NoWrap', flag),
  cell('tcPrChange', 'PrChange', later(() => cellProperties) as Codec<CTableCellPr>),
  cell('reviewInfo', 'ReviewInfo', reviewInfo),
];
export const cellProperties: NodeCodec<CTableCellPr> = node(() => new CTableCellPr(), cellRows(widthNode));
/**
 * Differs from cellProperties only in the codec for the lengths of the margins. Former properties
 * under tcPrChange go through cellProperties here too.
 */
export const drawingCellProperties = node(() => new CTableCellPr(), cellRows(exactWidth));

const look = rowsOf<CTableLook>();
/** Which parts the style formats apart. */
export const lookRows: readonly Row<CTableLook>[] = [
  look('firstRow', 'FirstRow', flag),
  look('firstCol', 'FirstCol', flag),
  look('lastRow', 'LastRow', flag),
  look('lastCol', 'LastCol', flag),
  look('bandRow', 'BandHor', flag),
  look('bandCol', 'BandVer', flag),
];
/**
 * Built from the exported rows, so a flag added to lookRows also appears here.
 */
export const lookNode = node(() => new CTableLook(), lookRows);

const position = rowsOf<CTablePosition>();
/**
 * Value goes out as a bare number, without the conversion that lengths of widths get.
 */
const positionNode = node(
  () => new CTablePosition(),
  [
    position('relativeFrom', 'RelativeFrom', number),
    position('isAlign', 'Align', flag),
    position('value', 'Value', number),
  ],
);
const distance = rowsOf<CTableDistance>();
/**
 * The style is kept by its id, which reads as undefined unless the reader has already restored
 * that style.
 */
const former = rowsOf<CTableOwnPr>();
/** What a table itself was like before a tracked change of its formatting. */
const ownProperties = node(
  () => new CTableOwnPr(),
  [
    former('tblStyle', 'Style', tableStyleId),
    former('tblLook', 'Look', lookNode),
    former('positionH', 'PositionH', positionNode),
    former('positionV', 'PositionV', positionNode),
    former(
      'distance',
      'Distance',
      node(
        () => new CTableDistance(),
        (['L', 'T', 'R', 'B'] as const).map((side) => distance(side, side, number)),
      ),
    ),
  ],
);
