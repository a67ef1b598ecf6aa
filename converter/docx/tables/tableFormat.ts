/*
 * Translates the formatting of tables, rows and cells between WordprocessingML elements and the
 * items of the binary, in both directions. Encoding reads from the element and writes to memory;
 * decoding reads the stream and adds to the element it is given. Small lists such as the one for
 * widths are nested in the larger ones. At each level the plain formatting is one array that
 * serves twice: in the exported list, and in the list for the state before a tracked change.
 */
import { c_oSerRevision } from '#pravik/common/base/codes/binary/documentBinary.ts';
import {
  c_oSerProp_cellPrType as Cell,
  c_oSerMarginsType,
  c_oSerWidthType,
  c_oSer_tblpPrType2 as Float,
  c_oSerPaddingType as Padding,
  c_oSerProp_rowPrType as Row,
  c_oSerProp_tblPrType as T,
} from '#pravik/common/base/codes/binary/documentProperties.ts';
import {
  tbllayout_AutoFit,
  tbllayout_Fixed,
  tblwidth_Auto,
  tblwidth_Mm,
  tblwidth_Nil,
  tblwidth_Pct,
  vmerge_Continue,
  vmerge_Restart,
} from '#pravik/common/base/codes/textFormatting.ts';
import { closeItem, items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, type Field, group, List, placeOf, value } from '../../binary/List.ts';
import { choice, countUpTo, long, onOff, type Scalar, text, twips } from '../../xml/scalars.ts';
import { XmlElement } from '../../xml/XmlElement.ts';
import { aroundIt } from './around.ts';
import { borders, shading } from './colors.ts';
import { alignments, anchors, lineRules, textDirections, xAligns, yAligns } from './paragraph.ts';
import { plainRevision, revision } from './revisions.ts';
import { verticalAlignments } from './section.ts';

/** A width in twips or, with a kind that says so, in fiftieths of a percent; some write the percent sign itself. */
const widthValue: Scalar<number> = {
  width: 'long',
  // A value that ends in a percent sign becomes fiftieths: "50%" gives 50 * 50 = 2500 and "12.5%"
  // gives 625. Without a number before the sign the result is NaN, which `|| 0` turns into 0.
  // Decoding writes the bare number, so the kind has to tell its unit.
  encode: (word) => (word.endsWith('%') ? Math.round(Number.parseFloat(word) * 50) || 0 : twips.encode(word)),
  decode: String,
};
const widthKinds = choice({ auto: tblwidth_Auto, dxa: tblwidth_Mm, nil: tblwidth_Nil, pct: tblwidth_Pct });

const widthKind = attribute('w:type', c_oSerWidthType.Type, widthKinds);

/**
 * Serves the widths of tables and cells, cell margins, cell spacing, indents and the gaps of rows,
 * so a change here reaches all of them.
 */
const width = new List(properties, [
  {
    ...widthKind,
    // The kind is corrected before it is written, so the order of the two statements matters:
    // w:w="50%" is encoded as 2500, and with a kind left at dxa that would mean 2500 twips. The
    // source element itself is changed. Only encoding is replaced; decoding stays that of
    // widthKind.
    encode(out, framing, from) {
      // The percent sign says enough, whatever else is written.
      if (from.get('w:w')?.endsWith('%') && from.get('w:type') !== 'pct') from.set('w:type', 'pct');
      widthKind.encode(out, framing, from);
    },
  },
  attribute('w:w', c_oSerWidthType.WDocx, widthValue),
]);

/**
 * Left and start share one code, as do right and end, so either spelling lands in the same item.
 */
const cellMargins = new List(items, [
  group('w:top', c_oSerMarginsType.top, width),
  group(['w:left', 'w:start'], c_oSerMarginsType.left, width),
  group('w:bottom', c_oSerMarginsType.bottom, width),
  group(['w:right', 'w:end'], c_oSerMarginsType.right, width),
]);

const paddings = new List(properties, [
  attribute('w:leftFromText', Padding.leftTwips, twips),
  attribute('w:rightFromText', Padding.rightTwips, twips),
  attribute('w:topFromText', Padding.topTwips, twips),
  attribute('w:bottomFromText', Padding.bottomTwips, twips),
]);

const floating = new List(properties, [
  {
    items: [Float.Paddings],
    // The paddings are attributes of w:tblpPr itself, but the binary keeps them in an item of
    // their own. The same element is therefore handed on to their list while that item is open,
    // and decoding hands on the same `into`.
    encode(out, framing, from) {
      const mark = framing.open(out.memory, Float.Paddings);
      paddings.encode(out, from);
      closeItem(out.memory, mark);
    },
    decode: (input, _item, length, into) => paddings.decode(input, length, into),
  },
  attribute('w:vertAnchor', Float.VertAnchor, anchors),
  attribute('w:horzAnchor', Float.HorzAnchor, anchors),
  attribute('w:tblpX', Float.TblpXTwips, twips),
  attribute('w:tblpXSpec', Float.TblpXSpec, xAligns),
  attribute('w:tblpY', Float.TblpYTwips, twips),
  attribute('w:tblpYSpec', Float.TblpYSpec, yAligns),
]);

/**
 * Each mask is a bit of the word in w:val. Encoding and decoding both go through this table, which
 * keeps them in agreement.
 */
const lookFlags = [
  ['w:firstRow', 0x20],
  ['w:lastRow', 0x40],
  ['w:firstColumn', 0x80],
  ['w:lastColumn', 0x100],
  ['w:noHBand', 0x200],
  ['w:noVBand', 0x400],
] as const;

/** Which parts of a table its style formats apart: a word of flags, which newer files write out. */
const look: Field = {
  items: [T.Look],
  elements: ['w:tblLook'],
  encode({ memory }, framing, from) {
    let flags = Number.parseInt(from.get('w:val') ?? '0', 16) || 0;
    for (const [name, flag] of lookFlags) {
      const own = from.get(name);
      // A named attribute wins over its bit in w:val, whether it sets or clears it; a missing one
      // leaves the bit alone. "04A0" with w:firstRow="0" gives 0x4A0 & ~0x20 = 0x480.
      if (own !== undefined) flags = onOff.encode(own) ? flags | flag : flags & ~flag;
    }
    framing.long(memory, T.Look, flags);
  },
  decode({ stream }, _item, _length, into) {
    const flags = stream.GetLong();
    // Both forms are written: 0x4A0 becomes w:val="04A0", with firstRow, firstColumn and noVBand
    // at 1 and the other three at 0. Bits outside the table survive in w:val alone.
    const element = new XmlElement('w:tblLook', { 'w:val': flags.toString(16).toUpperCase().padStart(4, '0') });
    for (const [name, flag] of lookFlags) element.set(name, flags & flag ? 1 : 0);
    into.add(element);
  },
};

/**
 * Cell spans and the gaps before and after a row share this limit.
 */
const columnCount = countUpTo(63);

const tableFormatting: readonly Field[] = [
  value('w:tblStyle', T.Style, text),
  group('w:tblpPr', T.tblpPr2, floating),
  value('w:tblOverlap', T.Overlap, choice({ never: 0, overlap: 1 })),
  value('w:bidiVisual', T.BidiVisual, onOff),
  value('w:tblStyleRowBandSize', T.RowBandSize, long),
  value('w:tblStyleColBandSize', T.ColBandSize, long),
  group('w:tblW', T.TableW, width),
  value('w:jc', T.Jc, alignments),
  group('w:tblCellSpacing', T.TableCellSpacing, width),
  group('w:tblInd', T.TableInd, width),
  group('w:tblBorders', T.TableBorders, borders('top', 'left', 'bottom', 'right', 'insideH', 'insideV')),
  group('w:shd', T.Shd, shading),
  value('w:tblLayout', T.Layout, choice({ fixed: tbllayout_Fixed, autofit: tbllayout_AutoFit }), 'w:type'),
  group('w:tblCellMar', T.CellMar, cellMargins),
  look,
  value('w:tblCaption', T.tblCaption, text),
  value('w:tblDescription', T.tblDescription, text),
];
/**
 * The state before a change has no field for a further change, which ends the nesting.
 */
const tableBefore = new List(items, tableFormatting);

/**
 * `change` is the element that tracks a change, `name` the one inside it that holds the former
 * properties. Everything else is the same for a table and for the exceptions of a row.
 */
const tableList = (change: string, name: string): List =>
  new List(items, [
    ...tableFormatting,
    aroundIt(T.Around),
    group(change, T.tblPrChange, revision(group(name, c_oSerRevision.tblPr, tableBefore))),
  ]);

export const tableProperties = tableList('w:tblPrChange', 'w:tblPr');
/** What one row has of its own in the place of the table's. */
export const rowTableProperties = tableList('w:tblPrExChange', 'w:tblPrEx');

/** The empty cells before and after those of a row: two elements in one group. */
const gap = (item: number, count: [string, number], size: [string, number]): Field => {
  // In the file the two elements stand side by side among the row's properties; in the binary
  // their codes lie inside the item of the gap.
  const list = new List(properties, [value(count[0], count[1], columnCount), group(size[0], size[1], width)]);
  return {
    items: [item],
    encode(out, framing, from) {
      // Without this check a row that has no gap would still get an empty item. One of the two
      // elements is enough to write it.
      if (!from.child(count[0]) && !from.child(size[0])) return;
      const mark = framing.open(out.memory, item);
      list.encode(out, from);
      closeItem(out.memory, mark);
    },
    decode: (input, _item, length, into) => list.decode(input, length, into),
  };
};

const rowFormatting: readonly Field[] = [
  value('w:cnfStyle', Row.CnfStyle, text),
  value('w:divId', Row.DivId, long),
  placeOf('w:gridBefore', 'w:gridAfter', 'w:wBefore', 'w:wAfter'),
  gap(Row.Before, ['w:gridBefore', Row.GridBefore], ['w:wBefore', Row.WBefore]),
  gap(Row.After, ['w:gridAfter', Row.GridAfter], ['w:wAfter', Row.WAfter]),
  value('w:cantSplit', Row.CantSplit, onOff),
  group(
    'w:trHeight',
    Row.Height,
    new List(properties, [
      attribute('w:val', Row.Height_ValueTwips, twips),
      attribute('w:hRule', Row.Height_Rule, lineRules),
    ]),
  ),
  value('w:tblHeader', Row.TableHeader, onOff),
  group('w:tblCellSpacing', Row.TableCellSpacing, width),
  value('w:jc', Row.Jc, alignments),
  value('w:hidden', Row.Hidden, onOff),
];
const rowBefore = new List(properties, rowFormatting);

export const rowProperties = new List(properties, [
  ...rowFormatting,
  aroundIt(Row.Around),
  group('w:ins', Row.Ins, plainRevision),
  group('w:del', Row.Del, plainRevision),
  group('w:trPrChange', Row.trPrChange, revision(group('w:trPr', c_oSerRevision.trPr, rowBefore))),
]);

/** A cell that is merged without a word goes on with the one before it. */
const merge: Scalar<number> = {
  ...choice({ continue: vmerge_Continue, restart: vmerge_Restart }),
  absent: vmerge_Continue,
};
/**
 * The annotation spells the same two states in its own way, and unlike `merge` it sets no value
 * for a missing word.
 */
const annotatedMerge = choice({ cont: vmerge_Continue, rest: vmerge_Restart });

const cellFormatting: readonly Field[] = [
  value('w:cnfStyle', Cell.CnfStyle, text),
  group('w:tcW', Cell.TableCellW, width),
  value('w:gridSpan', Cell.GridSpan, columnCount),
  value('w:hMerge', Cell.HMerge, merge),
  value('w:vMerge', Cell.VMerge, merge),
  group(
    'w:tcBorders',
    Cell.CellBorders,
    borders('top', 'left', 'bottom', 'right', 'insideH', 'insideV', 'tl2br', 'tr2bl'),
  ),
  group('w:shd', Cell.Shd, shading),
  value('w:noWrap', Cell.NoWrap, onOff),
  group('w:tcMar', Cell.CellMar, cellMargins),
  value('w:textDirection', Cell.TextDirection, textDirections),
  value('w:tcFitText', Cell.FitText, onOff),
  value('w:vAlign', Cell.VAlign, verticalAlignments),
  value('w:hideMark', Cell.HideMark, onOff),
];
/**
 * These belong to the earlier state of a cell as well, whereas the earlier state of a row leaves
 * its insertion and deletion out. Hence an array that both lists spread.
 */
const cellChanges: readonly Field[] = [
  group('w:cellIns', Cell.CellIns, plainRevision),
  group('w:cellDel', Cell.CellDel, plainRevision),
  group(
    'w:cellMerge',
    Cell.CellMerge,
    revision(
      attribute('w:vMerge', c_oSerRevision.VMerge, annotatedMerge),
      attribute('w:vMergeOrig', c_oSerRevision.VMergeOrigin, annotatedMerge),
    ),
  ),
];
const cellBefore = new List(properties, [...cellFormatting, ...cellChanges]);

export const cellProperties = new List(properties, [
  ...cellFormatting,
  aroundIt(Cell.Around),
  ...cellChanges,
  group('w:tcPrChange', Cell.tcPrChange, revision(group('w:tcPr', c_oSerRevision.tcPr, cellBefore))),
]);
