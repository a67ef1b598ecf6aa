/*
 * Holds the field tables by which the settings of a worksheet pass between XML and binary items:
 * columns, views, margins, page setup, headers, breaks, links and protection. Most tables only
 * pair a name with a number and a converter, and each exported list is used for itself. The
 * exceptions carry their own code: a fitted column also sets a second attribute, a link goes
 * through the relationships of the part, and lengths change their unit. Lengths are millimetres in
 * the stream, whatever unit the file had.
 */
import { st_pagesetuporientation } from '#pravik/common/base/codes/binary/chartBinary.ts';
import {
  c_oSer_RowColBreaks as Breaks,
  c_nMaxHyperlinkLength,
  c_oSer_PageMargins,
  c_oSer_PageSetup,
  c_oSer_Pane,
  c_oSer_PrintOptions,
  c_oSer_Selection,
  c_oSer_SheetView,
  c_oSerCellWatch,
  c_oSerHyperlinkTypes,
  c_oSerProtectedRangeTypes,
  c_oSerSheetFormatPrTypes,
  c_oSerSheetProtection,
  c_oSerUserProtectedRange,
  c_oSerUserProtectedRangeDesc,
  c_oSerWorksheetColTypes,
  EActivePane,
  c_oSer_HeaderFooter as HeaderFooter,
  PrintedComments,
  PrintedErrors,
  PrintedPageOrder,
  c_oSer_SheetPr as SheetPr,
  SheetViewKind,
} from '#pravik/common/base/codes/binary/spreadsheetSheet.ts';
import { HashAlgorithm } from '#pravik/common/base/codes/binary/spreadsheetWorkbook.ts';
import { items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, type Field, group, List } from '../../binary/List.ts';
import { byte, choice, double, onOff, type Scalar, text, unsigned } from '../../xml/scalars.ts';
import { XmlElement } from '../../xml/XmlElement.ts';
import { escapedText } from '../strings.ts';
import { color } from './colors.ts';
import { attributesOf } from './fields.ts';

// What a sheet says of itself besides its cells: columns, views, print, protection.

const bestFit = attribute('bestFit', c_oSerWorksheetColTypes.BestFit, onOff);
/** Other programs give columns the width that fits them only where it counts as chosen. */
const fittedColumn: Field = {
  ...bestFit,
  decode(input, item, length, into) {
    // This has to run first, since the next line reads the attribute that it sets.
    bestFit.decode(input, item, length, into);
    // A stream that marks a column as fitted thus gives two attributes, bestFit and customWidth.
    // When the flag is off or missing, customWidth is left alone. The other direction needs
    // nothing of the kind, so encode stays that of bestFit.
    if (into.get('bestFit') === '1') into.set('customWidth', '1');
  },
};

/**
 * One entry describes all columns from min to max, both included, so a format for columns 2 to 5
 * is a single entry and not four.
 */
export const columns = new List(properties, [
  attribute('min', c_oSerWorksheetColTypes.Min, unsigned),
  attribute('max', c_oSerWorksheetColTypes.Max, unsigned),
  attribute('width', c_oSerWorksheetColTypes.Width, double),
  attribute('style', c_oSerWorksheetColTypes.Style, unsigned),
  attribute('hidden', c_oSerWorksheetColTypes.Hidden, onOff),
  fittedColumn,
  attribute('customWidth', c_oSerWorksheetColTypes.CustomWidth, onOff),
  attribute('outlineLevel', c_oSerWorksheetColTypes.OutLevel, unsigned),
  attribute('collapsed', c_oSerWorksheetColTypes.Collapsed, onOff),
]);

export const sheetFormat = new List(
  properties,
  attributesOf(c_oSerSheetFormatPrTypes, {
    BaseColWidth: unsigned,
    DefaultColWidth: double,
    DefaultRowHeight: double,
    CustomHeight: onOff,
    ZeroHeight: onOff,
    OutlineLevelRow: unsigned,
    OutlineLevelCol: unsigned,
  }),
);

/**
 * Shared by the active pane of a split view and the pane of a selection, so that the two can be
 * compared by number.
 */
const panes = choice(EActivePane);
/**
 * State passes as plain text, so a word unknown here survives, whereas ActivePane takes only the
 * words of its table. The splits are doubles because they may be a distance and not a count of
 * cells.
 */
const pane = new List(
  items,
  attributesOf(c_oSer_Pane, { XSplit: double, YSplit: double, TopLeftCell: text, ActivePane: panes, State: text }),
);
/**
 * Sqref can hold several ranges separated by spaces, and ActiveCellId counts them from zero: 1
 * means that the active cell lies in the second range.
 */
const selection = new List(
  items,
  attributesOf(c_oSer_Selection, { Pane: panes, ActiveCell: text, ActiveCellId: unsigned, Sqref: text }),
);
/**
 * Selections are children beside the pane and not within it; the Pane word of a selection says
 * where it belongs.
 */
export const sheetView = new List(items, [
  ...attributesOf(c_oSer_SheetView, {
    WindowProtection: onOff,
    ShowFormulas: onOff,
    ShowGridLines: onOff,
    ShowRowColHeaders: onOff,
    ShowZeros: onOff,
    RightToLeft: onOff,
    TabSelected: onOff,
    ShowRuler: onOff,
    ShowOutlineSymbols: onOff,
    DefaultGridColor: onOff,
    ShowWhiteSpace: onOff,
    View: choice(SheetViewKind),
    TopLeftCell: text,
    ColorId: unsigned,
    ZoomScale: unsigned,
    ZoomScaleNormal: unsigned,
    ZoomScaleSheetLayoutView: unsigned,
    ZoomScalePageLayoutView: unsigned,
    WorkbookViewId: unsigned,
  }),
  group('pane', c_oSer_SheetView.Pane, pane),
  group('selection', c_oSer_SheetView.Selection, selection),
]);

/**
 * This list, the next one and the sheet properties around them take their numbers from one table,
 * SheetPr. An item therefore has to be looked up in the list of the group it stands in.
 */
const outline = new List(
  items,
  attributesOf(SheetPr, { ApplyStyles: onOff, SummaryBelow: onOff, SummaryRight: onOff, ShowOutlineSymbols: onOff }),
);
const pageSetUp = new List(items, attributesOf(SheetPr, { AutoPageBreaks: onOff, FitToPage: onOff }));
export const sheetProperties = new List(items, [
  ...attributesOf(SheetPr, {
    SyncHorizontal: onOff,
    SyncVertical: onOff,
    SyncRef: text,
    TransitionEvaluation: onOff,
    TransitionEntry: onOff,
    Published: onOff,
    CodeName: text,
    FilterMode: onOff,
    EnableFormatConditionsCalculation: onOff,
  }),
  color('tabColor', SheetPr.TabColor),
  group('outlinePr', SheetPr.OutlinePr, outline),
  group('pageSetUpPr', SheetPr.PageSetUpPr, pageSetUp),
]);

/** The address stands in a relationship, and the place there in an attribute. */
const address: Field = {
  items: [c_oSerHyperlinkTypes.Hyperlink],
  encode(out, framing, from) {
    // A link to a place within the workbook may have no r:id. Then nothing is written here, and
    // the Location field carries the place.
    const id = from.get('r:id');
    const target = id === undefined ? undefined : out.part.target(id);
    // An empty target is skipped like a missing one. A longer target than the limit is cut off at
    // its end, so the text in the stream can be shorter than the one in the relationship.
    if (target) framing.text(out.memory, c_oSerHyperlinkTypes.Hyperlink, target.slice(0, c_nMaxHyperlinkLength));
  },
  // The reverse way: the address becomes a relationship of the part, and the element keeps only
  // the id that link gives back.
  decode(input, _item, length, into) {
    const target = input.stream.GetString2LE(length);
    // The test also keeps an empty address from making a relationship.
    if (target) into.set('r:id', input.part.link(target));
  },
};
export const hyperlink = new List(items, [
  attribute('ref', c_oSerHyperlinkTypes.Ref, text),
  address,
  ...attributesOf(c_oSerHyperlinkTypes, { Location: escapedText, Tooltip: escapedText }),
]);

const millimetresPerInch = 25.4;
/**
 * Twelve significant digits are enough for any length on paper and drop the noise of binary
 * fractions. A margin of 0.7 inches becomes 17.78 millimetres, and dividing by 25.4 gives 0.7
 * again, so a file does not drift when it is converted repeatedly.
 */
const rounded = (value: number): number => Number(value.toPrecision(12));

/** Files have inches there. */
const inches: Scalar<number> = {
  width: 'double',
  encode(value) {
    const number = double.encode(value);
    // Without this test a value that double cannot read would turn into NaN by the multiplication,
    // and NaN would be written as a margin.
    return number === undefined ? undefined : rounded((number as number) * millimetresPerInch);
  },
  decode: (value) => String(rounded(value / millimetresPerInch)),
};
export const pageMargins = new List(
  properties,
  attributesOf(c_oSer_PageMargins, {
    Left: inches,
    Right: inches,
    Top: inches,
    Bottom: inches,
    Header: inches,
    Footer: inches,
  }),
);

export const printOptions = new List(
  properties,
  attributesOf(c_oSer_PrintOptions, {
    HorizontalCentered: onOff,
    VerticalCentered: onOff,
    Headings: onOff,
    GridLines: onOff,
    GridLinesSet: onOff,
  }),
);

/**
 * Factors to millimetres: 72 points or 6 picas make an inch, so 72pt is 25.4. Picas have two
 * spellings, pc and pi, with the same factor.
 */
const millimetresPerUnit: Readonly<Record<string, number>> = {
  mm: 1,
  cm: 10,
  in: millimetresPerInch,
  pt: millimetresPerInch / 72,
  pc: millimetresPerInch / 6,
  pi: millimetresPerInch / 6,
};
/** A length with its unit behind it. */
const measure: Scalar<number> = {
  width: 'double',
  // The parser reads the number at the front and ignores what follows, and the last two characters
  // pick the factor: "21cm" gives 21 × 10 = 210, and "8.5in" gives 215.9. A bare "210" ends in
  // "10", which is no unit, so it counts as millimetres.
  encode(value) {
    const number = Number.parseFloat(value) * (millimetresPerUnit[value.trim().slice(-2)] ?? 1);
    // Zero, negative and unreadable sizes give undefined. NaN already fails the first comparison;
    // the second one is there for infinity.
    return number > 0 && Number.isFinite(number) ? rounded(number) : undefined;
  },
  // The unit of the file is not remembered, so "8.5in" comes back as "215.9mm", the same length in
  // another unit.
  decode: (value) => `${rounded(value)}mm`,
};
export const pageSetup = new List(
  properties,
  attributesOf(c_oSer_PageSetup, {
    PaperSize: unsigned,
    PaperHeight: measure,
    PaperWidth: measure,
    Scale: unsigned,
    FirstPageNumber: unsigned,
    FitToWidth: unsigned,
    FitToHeight: unsigned,
    PageOrder: choice(PrintedPageOrder),
    Orientation: choice(st_pagesetuporientation),
    UsePrinterDefaults: onOff,
    BlackAndWhite: onOff,
    Draft: onOff,
    CellComments: choice(PrintedComments),
    UseFirstPageNumber: onOff,
    Errors: choice(PrintedErrors),
    HorizontalDpi: unsigned,
    VerticalDpi: unsigned,
    Copies: unsigned,
  }),
);

/** A child that is its letters, with characters that XML cannot hold. */
const lettersOf = (name: string, item: number): Field => ({
  items: [item],
  elements: [name],
  encode: (out, framing, from) => framing.text(out.memory, item, escapedText.encode(from.text) as string),
  decode(input, _item, length, into) {
    // Unlike an attribute, this field has to make its own element: into is the parent, and add
    // returns the new child whose text is set.
    into.add(new XmlElement(name)).text = input.stream.GetString2LE(length);
  },
});
export const headerAndFooter = new List(items, [
  ...attributesOf(HeaderFooter, {
    DifferentOddEven: onOff,
    DifferentFirst: onOff,
    ScaleWithDoc: onOff,
    AlignWithMargins: onOff,
  }),
  lettersOf('oddHeader', HeaderFooter.OddHeader),
  lettersOf('oddFooter', HeaderFooter.OddFooter),
  lettersOf('evenHeader', HeaderFooter.EvenHeader),
  lettersOf('evenFooter', HeaderFooter.EvenFooter),
  lettersOf('firstHeader', HeaderFooter.FirstHeader),
  lettersOf('firstFooter', HeaderFooter.FirstFooter),
]);

const pageBreak = new List(
  items,
  attributesOf(Breaks, { Id: unsigned, Min: unsigned, Max: unsigned, Man: onOff, Pt: onOff }),
);
/**
 * The two counts are fields of their own and are copied as they stand. Nothing here derives them
 * from the brk children, so code that adds or removes a break must also change the counts.
 */
export const pageBreaks = new List(items, [
  ...attributesOf(Breaks, { Count: unsigned, ManualBreakCount: unsigned }),
  group('brk', Breaks.Break, pageBreak),
]);

/** How a password was hashed. A name that is no usual one is lost, and with it the way to check the password. */
export const hashAlgorithm = choice(HashAlgorithm);

/**
 * Nothing is hashed or checked here: the values pass as they are. AlgorithmName, HashValue,
 * SaltValue and SpinCount belong together, as a password can be checked only with all four, while
 * Password is the older short form. For the actions, such as FormatCells or Sort, a flag that is
 * on forbids the action.
 */
export const sheetProtection = new List(
  properties,
  attributesOf(c_oSerSheetProtection, {
    Password: text,
    AlgorithmName: hashAlgorithm,
    HashValue: text,
    SaltValue: text,
    SpinCount: unsigned,
    Sheet: onOff,
    Objects: onOff,
    Scenarios: onOff,
    FormatCells: onOff,
    FormatColumns: onOff,
    FormatRows: onOff,
    InsertColumns: onOff,
    InsertRows: onOff,
    InsertHyperlinks: onOff,
    DeleteColumns: onOff,
    DeleteRows: onOff,
    SelectLockedCells: onOff,
    Sort: onOff,
    AutoFilter: onOff,
    PivotTables: onOff,
    SelectUnlockedCells: onOff,
  }),
);

/**
 * Has the same five password fields as the protection of the sheet, with the numbers of its own
 * table, so the two lists cannot stand in for each other.
 */
export const protectedRange = new List(properties, [
  ...attributesOf(c_oSerProtectedRangeTypes, {
    Password: text,
    AlgorithmName: hashAlgorithm,
    HashValue: text,
    SaltValue: text,
    SpinCount: unsigned,
    Name: escapedText,
    SecurityDescriptor: text,
  }),
  attribute('sqref', c_oSerProtectedRangeTypes.SqRef, text),
]);

export const cellWatch = new List(properties, attributesOf(c_oSerCellWatch, { R: text }));

/**
 * Serves both users and groups. Which of them an entry is depends only on the element and the
 * number under which it stands.
 */
const person = new List(
  properties,
  attributesOf(c_oSerUserProtectedRangeDesc, { Id: text, Name: escapedText, Type: byte }),
);
/** A range that some people may change: other programs know nothing of it. */
export const userProtectedRange = new List(items, [
  ...attributesOf(c_oSerUserProtectedRange, { Name: escapedText, Sqref: text, Text: escapedText, Type: byte }),
  group('pv:user', c_oSerUserProtectedRange.User, person),
  group('pv:group', c_oSerUserProtectedRange.UsersGroup, person),
]);
