/*
 * Describes a worksheet as one list of fields through which its elements become binary items and
 * items become elements again. Most of the work lies in lists from neighbouring modules; defined
 * here are the cases where XML and binary differ in form: drawings, merged cells, the background
 * and phonetic settings. Rows are left out, and sheetData has just its place marked. Drawings
 * depend on state that the decoder gathers elsewhere, so their decoding works with a spreadsheet's
 * decoder alone.
 */
import { c_oSer_TablePart } from '#pravik/common/base/codes/binary/spreadsheetFilters.ts';
import {
  c_oSerControlTypes,
  c_oSerUserProtectedRange,
  c_oSerWorksheetsTypes as T,
} from '#pravik/common/base/codes/binary/spreadsheetSheet.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { type Field, group, List, placeOf } from '../../binary/List.ts';
import type { Body } from '../../binary/state.ts';
import { letters } from '../../drawingml/charts/members.ts';
import { ownPart } from '../../drawingml/charts/parts.ts';
import { keptElements } from '../../package/source.ts';
import { XmlElement } from '../../xml/XmlElement.ts';
import { extended } from '../extensions.ts';
import { withStandIns } from '../objects.ts';
import type { SpreadsheetDecoder } from '../state.ts';
import { comment } from './comments.ts';
import { control } from './controls.ts';
import { drawingAnchors, signatureLines } from './drawings.ts';
import { embeddedObject } from './embeddedObjects.ts';
import { autoFilter, sortState } from './filters.ts';
import { headerPictures } from './headerPictures.ts';
import { namedViews } from './namedViews.ts';
import { pivotTables } from './pivots.ts';
import { conditionalFormatting, dataValidations, sparklineGroups } from './rules.ts';
import {
  cellWatch,
  columns,
  headerAndFooter,
  hyperlink,
  pageBreaks,
  pageMargins,
  pageSetup,
  printOptions,
  protectedRange,
  sheetFormat,
  sheetProperties,
  sheetProtection,
  sheetView,
  userProtectedRange,
} from './sheet.ts';
import { slicers, timeline } from './slicers.ts';
import { tablePart } from './tableParts.ts';

// A sheet with all that belongs to it but its rows, which are too many for lists of elements.

/** Several of a kind within an element of their own. */
const listOf = (holder: string, holderItem: number, name: string, item: number, body: Body): Field =>
  group(holder, holderItem, new List(items, [group(name, item, body)], true));

/**
 * Kept apart from the body below so that decoding can first run this list and then change its
 * result.
 */
const anchors = new List(items, [drawingAnchors(T.Drawing)], true);
/** The drawings of a sheet. In a file, some stand there for controls. */
const drawings: Body = {
  encode: (out, from) => anchors.encode(out, from),
  decode(input, length, into) {
    anchors.decode(input, length, into);
    // Runs after the anchors are decoded, since withStandIns works on the finished children. The
    // cast is a precondition the type of Body does not express: another kind of decoder would have
    // no takeStandIns and fail here at run time.
    into.children = withStandIns(into.children, (input as SpreadsheetDecoder).takeStandIns());
  },
};

/**
 * A merged range is a single item whose whole content is the reference, with no list of attributes
 * inside: a mergeCell with the ref A1:C2 becomes one T.MergeCell item with the text A1:C2, and the
 * reverse.
 */
const mergedCells = new List(
  items,
  [
    {
      items: [T.MergeCell],
      elements: ['mergeCell'],
      // An element without a ref still gives an item, with empty text, so the number of items
      // equals the number of elements.
      encode: (out, framing, from) => framing.text(out.memory, T.MergeCell, from.get('ref') ?? ''),
      // The text has no length of its own and fills the item, so the item's length is what bounds
      // it. The void drops what add returns.
      decode: (input, _item, length, into) =>
        void into.add(new XmlElement('mergeCell', { ref: input.stream.GetString2LE(length) })),
    },
  ],
  true,
);

/** The picture behind the cells. */
const background: Field = {
  items: [T.Picture],
  elements: ['picture'],
  encode(out, framing, from) {
    // The relationship's id means nothing outside the file, so the binary gets the name that the
    // part gives for it. Without a name no item is written.
    const name = out.part.picture(from.get('r:id') ?? '');
    if (name) framing.text(out.memory, T.Picture, name);
  },
  decode(input, _item, length, into) {
    const [attributeName, id] = input.part.picture(input.stream.GetString2LE(length));
    // A sheet's picture element knows r:id alone, so the id found under r:embed is moved to that
    // attribute. For a result under another attribute, such as a linked picture, no element is
    // added and the sheet has no background.
    if (attributeName === 'r:embed') into.add(new XmlElement('picture', { 'r:id': id }));
  },
};

/**
 * Has a name of its own because the field below both spreads it and calls its encoding.
 */
const phonetic = keptElements(T.Source, 'phoneticPr');
/** How readings of texts look. The fonts of a saved file have other numbers, of which the first is always there. */
const phoneticSettings: Field = {
  ...phonetic,
  encode(out, framing, from) {
    // Must come before the element is encoded, as it changes the element itself: a fontId of 12
    // becomes 0. Where the attribute is absent it stays absent.
    if (from.get('fontId')) from.set('fontId', 0);
    phonetic.encode(out, framing, from);
  },
};

/**
 * The elements follow the order the schema demands of a worksheet, so a new one belongs at its
 * place there and not at the end. After them come collections that the sheet's own XML does not
 * hold, such as comments and slicers. Where ownPart has a last argument, it names the sheet's
 * element that refers to the part: tablePart stands in the sheet, while table is the root of the
 * part itself.
 */
export const worksheet = new List(items, [
  group('sheetPr', T.SheetPr, sheetProperties),
  placeOf('dimension'),
  listOf('sheetViews', T.SheetViews, 'sheetView', T.SheetView, sheetView),
  group('sheetFormatPr', T.SheetFormatPr, sheetFormat),
  listOf('cols', T.Cols, 'col', T.Col, columns),
  placeOf('sheetData'),
  keptElements(T.Source, 'sheetCalcPr'),
  group('sheetProtection', T.SheetProtection, sheetProtection),
  listOf('protectedRanges', T.ProtectedRanges, 'protectedRange', T.ProtectedRange, protectedRange),
  keptElements(T.Source, 'scenarios'),
  group('autoFilter', T.AutoFilter, autoFilter),
  group('sortState', T.SortState, sortState),
  keptElements(T.Source, 'dataConsolidate', 'customSheetViews'),
  group('mergeCells', T.MergeCells, mergedCells),
  phoneticSettings,
  group('conditionalFormatting', T.ConditionalFormatting, conditionalFormatting),
  group('dataValidations', T.DataValidations, dataValidations),
  listOf('hyperlinks', T.Hyperlinks, 'hyperlink', T.Hyperlink, hyperlink),
  group('printOptions', T.PrintOptions, printOptions),
  group('pageMargins', T.PageMargins, pageMargins),
  group('pageSetup', T.PageSetup, pageSetup),
  group('headerFooter', T.HeaderFooter, headerAndFooter),
  group('rowBreaks', T.RowBreaks, pageBreaks),
  group('colBreaks', T.ColBreaks, pageBreaks),
  keptElements(T.Source, 'customProperties'),
  listOf('cellWatches', T.CellWatches, 'cellWatch', T.CellWatch, cellWatch),
  keptElements(T.Source, 'ignoredErrors', 'smartTags'),
  ownPart(T.Drawings, Types.drawings, 'xdr:wsDr', drawings, 'drawing'),
  letters('legacyDrawing', T.LegacyDrawing),
  signatureLines,
  headerPictures,
  background,
  group('oleObjects', T.OleObjects, new List(items, [embeddedObject(T.Drawing)], true)),
  keptElements(T.Source, 'controls'),
  keptElements(T.Source, 'webPublishItems'),
  group(
    'tableParts',
    T.TableParts,
    new List(
      items,
      [ownPart(c_oSer_TablePart.Table, Types.tableDefinition, 'table', extended(tablePart), 'tablePart')],
      true,
    ),
  ),
  pivotTables,
  group('x14:sparklineGroups', T.SparklineGroups, sparklineGroups),
  listOf(
    'pv:userProtectedRanges',
    T.UserProtectedRanges,
    'pv:range',
    c_oSerUserProtectedRange.UserProtectedRange,
    userProtectedRange,
  ),
  keptElements(T.Source, 'ext', 'singleXmlCells'),
  // What a sheet has in further parts is brought together first: see the reader and the writer of sheets.
  listOf('formControls', T.Controls, 'control', c_oSerControlTypes.Control, control),
  listOf('comments', T.Comments, 'comment', T.Comment, comment),
  listOf('slicers', T.Slicers, 'x14:slicers', T.Slicer, slicers),
  listOf('timelines', T.TimelinesList, 'x15:timeline', T.Timelines, timeline),
  group('namedViews', T.NamedViews, namedViews),
]);
