/*
 * Converts the styles part of a workbook between XML and binary items, and lends its fonts and
 * differential formats to other tables. Fonts, fills, borders and number formats are small lists
 * that serve two uses. In the tables of the styles part they are entries that a cell format refers
 * to by number; in a differential format they stand whole as children. As many references are
 * positions, the order of entries in a table has meaning and must survive the conversion. The root
 * list comes last, because it takes the others as they are built.
 */
import {
  c_oSerBorderTypes as Border,
  c_oSer_TableStyleElement,
  c_oSerAligmentTypes,
  c_oSerBorderPropTypes,
  c_oSerGradientType,
  c_oSerNumFmtTypes,
  c_oSerProtectionTypes,
  c_oSer_Dxf as Dxf,
  c_oSerFillTypes as Fill,
  c_oSerFontTypes as Font,
  SlicerElementAttribute,
  SlicerStyleChild,
  SlicerStylesChild,
  ST_slicerStyleType,
  c_oSer_CellStyle as Style,
  c_oSerStylesTypes as T,
  c_oSer_TableStyle as TableStyle,
  c_oSer_TableStyles as TableStyles,
  c_oSer_TimelineStyles as Timeline,
  tableStyleElements,
  timelineStyleElements,
  c_oSerXfsTypes as Xf,
} from '#pravik/common/base/codes/binary/spreadsheetStyles.ts';
import {
  c_oKweBorderStyles,
  c_oKwePatternType,
  c_oKweVAlign,
  EFontScheme,
  EUnderline,
  HorizontalAlignmentCode,
} from '#pravik/common/base/codes/cellFormatting.ts';
import {
  vertalign_Baseline,
  vertalign_SubScript,
  vertalign_SuperScript,
} from '#pravik/common/base/codes/textFormatting.ts';
import { items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, group, List } from '../../binary/List.ts';
import { Record, within } from '../../binary/Record.ts';
import type { Decoder } from '../../binary/state.ts';
import { keptElements } from '../../package/source.ts';
import { choice, double, long, onOff, type Scalar, text, unsigned } from '../../xml/scalars.ts';
import { XmlElement } from '../../xml/XmlElement.ts';
import { escapedText } from '../strings.ts';
import { color } from './colors.ts';
import { attributesOf, bracket, gathered, val } from './fields.ts';

// The formats of cells, and the styles made of them.

/** An element without a word has a meaning of its own. */
const wordOr = (words: { readonly [word: string]: number }, absent: number): Scalar => ({ ...choice(words), absent });

/**
 * An underline element without a value means a single line, which is what the second argument
 * says. The word none still has its own code, so underlining that is switched off differs from an
 * element without a word.
 */
const underline = wordOr(
  {
    single: EUnderline.underlineSingle,
    double: EUnderline.underlineDouble,
    singleAccounting: EUnderline.underlineSingleAccounting,
    doubleAccounting: EUnderline.underlineDoubleAccounting,
    none: EUnderline.underlineNone,
  },
  EUnderline.underlineSingle,
);
const scheme = choice({
  none: EFontScheme.fontschemeNone,
  major: EFontScheme.fontschemeMajor,
  minor: EFontScheme.fontschemeMinor,
});
/**
 * These codes are the ones that text formatting in general uses, not numbers of the spreadsheet
 * tables.
 */
const verticalAlign = choice({
  baseline: vertalign_Baseline,
  superscript: vertalign_SuperScript,
  subscript: vertalign_SubScript,
});

/** The font of a cell, or of a run of its text: files name the typeface otherwise there. */
const fontNamed = (name: string): List =>
  new List(properties, [
    val('b', Font.Bold, onOff),
    val('i', Font.Italic, onOff),
    val('strike', Font.Strike, onOff),
    val('u', Font.Underline, underline),
    val('vertAlign', Font.VertAlign, verticalAlign),
    val('sz', Font.Sz, double),
    color('color', Font.Color),
    val(name, Font.RFont, text),
    val('scheme', Font.Scheme, scheme),
  ]);
/**
 * Also the font of differential formats, so a change here reaches conditional formatting and table
 * styles.
 */
export const font = fontNamed('name');
/**
 * Differs from the font of a cell only in the element that holds the typeface. Both write it to
 * the same item, RFont, so the stream does not show which element it came from.
 */
export const runFont = fontNamed('rFont');

const borderStyles = choice({
  none: c_oKweBorderStyles.None,
  thin: c_oKweBorderStyles.Thin,
  medium: c_oKweBorderStyles.Medium,
  dashed: c_oKweBorderStyles.Dashed,
  dotted: c_oKweBorderStyles.Dotted,
  thick: c_oKweBorderStyles.Thick,
  double: c_oKweBorderStyles.Double,
  hair: c_oKweBorderStyles.Hair,
  mediumDashed: c_oKweBorderStyles.MediumDashed,
  dashDot: c_oKweBorderStyles.DashDot,
  mediumDashDot: c_oKweBorderStyles.MediumDashDot,
  dashDotDot: c_oKweBorderStyles.DashDotDot,
  mediumDashDotDot: c_oKweBorderStyles.MediumDashDotDot,
  slantDashDot: c_oKweBorderStyles.SlantDashDot,
});
/**
 * The style is an attribute of the side, and its colour is a child element. All sides, including
 * the diagonal and the inner ones, share this list.
 */
const side = new List(properties, [
  attribute('style', c_oSerBorderPropTypes.Style, borderStyles),
  color('color', c_oSerBorderPropTypes.Color),
]);
/** Both forms of the standard have names of their own for the sides at the ends of a line. */
const sides = [
  group(['left', 'start'], Border.Start, side),
  group(['right', 'end'], Border.End, side),
  group('top', Border.Top, side),
  group('bottom', Border.Bottom, side),
  group('diagonal', Border.Diagonal, side),
  group('vertical', Border.Vertical, side),
  group('horizontal', Border.Horizontal, side),
];
/**
 * There is only one diagonal side for both directions; the two flags say whether it is drawn
 * upwards, downwards or both.
 */
const border = new List(items, [...attributesOf(Border, { DiagonalUp: onOff, DiagonalDown: onOff }), ...sides]);

const patterns = choice({
  none: c_oKwePatternType.None,
  solid: c_oKwePatternType.Solid,
  mediumGray: c_oKwePatternType.MediumGray,
  darkGray: c_oKwePatternType.DarkGray,
  lightGray: c_oKwePatternType.LightGray,
  darkHorizontal: c_oKwePatternType.DarkHorizontal,
  darkVertical: c_oKwePatternType.DarkVertical,
  darkDown: c_oKwePatternType.DarkDown,
  darkUp: c_oKwePatternType.DarkUp,
  darkGrid: c_oKwePatternType.DarkGrid,
  darkTrellis: c_oKwePatternType.DarkTrellis,
  lightHorizontal: c_oKwePatternType.LightHorizontal,
  lightVertical: c_oKwePatternType.LightVertical,
  lightDown: c_oKwePatternType.LightDown,
  lightUp: c_oKwePatternType.LightUp,
  lightGrid: c_oKwePatternType.LightGrid,
  lightTrellis: c_oKwePatternType.LightTrellis,
  gray125: c_oKwePatternType.Gray125,
  gray0625: c_oKwePatternType.Gray0625,
});
/**
 * In the format of a cell, a solid pattern shows fgColor and not bgColor. The colours are passed
 * on under their own numbers and never swapped here.
 */
const patternFill = new List(items, [
  attribute('patternType', Fill.PatternType, patterns),
  color('fgColor', Fill.PatternFgColor),
  color('bgColor', Fill.PatternBgColor),
]);
/**
 * The position runs from 0 at the start of the gradient to 1 at its end, so a simple change
 * between two colours has stops at 0 and 1.
 */
const gradientStop = new List(items, [
  attribute('position', Fill.GradientStopPosition, double),
  color('color', Fill.GradientStopColor),
]);
/**
 * Holds the fields of both kinds of gradient: degree turns a linear one, and the four sides place
 * the inner box of one that follows a path. Numbers for the fill, the pattern, the gradient and
 * the stops all come from the Fill table.
 */
const gradientFill = new List(items, [
  attribute('type', Fill.GradientType, choice(c_oSerGradientType)),
  attribute('degree', Fill.GradientDegree, double),
  attribute('left', Fill.GradientLeft, double),
  attribute('right', Fill.GradientRight, double),
  attribute('top', Fill.GradientTop, double),
  attribute('bottom', Fill.GradientBottom, double),
  group('stop', Fill.GradientStop, gradientStop),
]);
/** A fill names its kind even where it says no more. */
class FillList extends List {
  override decode(input: Decoder, length: number, into: XmlElement): void {
    // The children must be read before they are counted. In the reverse order the element would
    // still be empty, and each fill would get an extra patternFill.
    super.decode(input, length, into);
    // An item without content becomes a fill with a bare patternFill. Dropping the fill instead
    // would shift the later ones, and a FillId of 3 would then mean another fill.
    if (into.children.length === 0) into.add(new XmlElement('patternFill'));
  }
}
/**
 * Has to be a FillList and not a plain List, both for the table of fills and for differential
 * formats. Only reading from the stream differs; encode is inherited.
 */
const fill = new FillList(items, [
  group('patternFill', Fill.Pattern, patternFill),
  group('gradientFill', Fill.Gradient, gradientFill),
]);

/**
 * A cell format finds its number format by this numFmtId and not by position. The built-in formats
 * have ids without any entry, so an id that is not found in the table need not be an error.
 */
const numberFormat = new List(properties, [
  attribute('numFmtId', c_oSerNumFmtTypes.NumFmtId, unsigned),
  attribute('formatCode', c_oSerNumFmtTypes.FormatCode, escapedText),
]);

/**
 * The words are written out because the names of the codes do not always match them:
 * centerContinuous is AcrossSelection here, and in the vertical list justify is Just and
 * distributed is Dist.
 */
const horizontal = choice({
  center: HorizontalAlignmentCode.Center,
  centerContinuous: HorizontalAlignmentCode.AcrossSelection,
  distributed: HorizontalAlignmentCode.Distributed,
  fill: HorizontalAlignmentCode.Fill,
  general: HorizontalAlignmentCode.General,
  justify: HorizontalAlignmentCode.Justify,
  left: HorizontalAlignmentCode.Left,
  right: HorizontalAlignmentCode.Right,
});
const vertical = choice({
  top: c_oKweVAlign.Top,
  center: c_oKweVAlign.Center,
  bottom: c_oKweVAlign.Bottom,
  justify: c_oKweVAlign.Just,
  distributed: c_oKweVAlign.Dist,
});
/**
 * The numbers here are read as long and not as unsigned, which leaves room for a negative
 * RelativeIndent.
 */
const alignment = new List(
  properties,
  attributesOf(c_oSerAligmentTypes, {
    Horizontal: horizontal,
    Vertical: vertical,
    TextRotation: long,
    WrapText: onOff,
    Indent: long,
    RelativeIndent: long,
    JustifyLastLine: onOff,
    ShrinkToFit: onOff,
    ReadingOrder: long,
  }),
);
/**
 * Both flags take effect only once the sheet itself is protected, so a locked cell on an
 * unprotected sheet can still be changed.
 */
const protection = new List(properties, attributesOf(c_oSerProtectionTypes, { Locked: onOff, Hidden: onOff }));

/**
 * FontId, FillId and BorderId are positions counted from zero: a FontId of 2 is the third font of
 * its table. The list serves the formats of styles and those of cells. In the latter, XfId is the
 * position of the style's format in cellStyleXfs. The Apply flags are passed on as given and not
 * derived from the ids.
 */
const cellFormat = new List(properties, [
  ...attributesOf(Xf, {
    NumFmtId: unsigned,
    FontId: unsigned,
    FillId: unsigned,
    BorderId: unsigned,
    XfId: unsigned,
    QuotePrefix: onOff,
    PivotButton: onOff,
    ApplyNumberFormat: onOff,
    ApplyFont: onOff,
    ApplyFill: onOff,
    ApplyBorder: onOff,
    ApplyAlignment: onOff,
    ApplyProtection: onOff,
  }),
  group('alignment', Xf.Aligment, alignment),
  group('protection', Xf.Protection, protection),
]);

/**
 * XfId is the position in cellStyleXfs of the format that the style stands for, so the style
 * itself holds no font or fill.
 */
const cellStyle = new List(
  items,
  attributesOf(Style, {
    Name: escapedText,
    XfId: unsigned,
    BuiltinId: unsigned,
    ILevel: unsigned,
    Hidden: onOff,
    CustomBuiltin: onOff,
  }),
);

/** What a rule, a table or a filter changes in the format of a cell. */
export const differentialFormat = new List(items, [
  group('font', Dxf.Font, font),
  group('numFmt', Dxf.NumFmt, numberFormat),
  group('fill', Dxf.Fill, fill),
  group('alignment', Dxf.Alignment, alignment),
  group('border', Dxf.Border, border),
  group('protection', Dxf.Protection, protection),
]);

/**
 * The dxfId is a position in the table of differential formats, so removing an entry there changes
 * the look of each later one.
 */
const tableStyleElement = new List(properties, [
  attribute('type', c_oSer_TableStyleElement.Type, choice(tableStyleElements)),
  attribute('size', c_oSer_TableStyleElement.Size, unsigned),
  attribute('dxfId', c_oSer_TableStyleElement.DxfId, unsigned),
]);
/**
 * The elements are direct children of the style in XML but have an item around them in the stream,
 * which gathered bridges. The table of styles below does the same one level up.
 */
const tableStyle = new List(items, [
  ...attributesOf(TableStyle, { Name: text, Pivot: onOff, Table: onOff }),
  ...gathered(
    TableStyle.Elements,
    new List(items, [group('tableStyleElement', TableStyle.Element, tableStyleElement)], true),
  ),
]);
/**
 * The defaults are names, not positions, and may name a built-in style that has no entry in this
 * table.
 */
const tableStyles = new List(items, [
  ...attributesOf(TableStyles, { DefaultTableStyle: text, DefaultPivotStyle: text }),
  ...gathered(
    TableStyles.TableStyles,
    new List(items, [group('tableStyle', TableStyles.TableStyle, tableStyle)], true),
  ),
]);

/**
 * Built of Record like the slicers themselves, while the styles of timelines further down are
 * built of List.
 */
const slicerElement = new Record([
  [SlicerElementAttribute.Type, 'type', choice(ST_slicerStyleType)],
  [SlicerElementAttribute.DxfId, 'dxfId', unsigned],
]);
const slicerStyle = new Record(
  [[0, 'name', text]],
  [bracket('x14:slicerStyleElements', 'x14:slicerStyleElement', SlicerStyleChild.Element, slicerElement)],
);
/**
 * Styles are direct children here, so group is enough; the elements within a style have a
 * container in XML and need bracket.
 */
const slicerStyles = new Record(
  [[0, 'defaultSlicerStyle', text]],
  [group('x14:slicerStyle', SlicerStylesChild.Style, slicerStyle)],
);

/**
 * The dxfId is read as long here, but as unsigned in slicer and table styles.
 */
const timelineElement = new List(properties, [
  attribute('type', Timeline.TimelineStyleElementType, choice(timelineStyleElements)),
  attribute('dxfId', Timeline.TimelineStyleElementDxfId, long),
]);
const timelineStyle = new List(items, [
  attribute('name', Timeline.TimelineStyleName, text),
  bracket('x15:timelineStyleElements', 'x15:timelineStyleElement', Timeline.TimelineStyle, timelineElement),
]);
const timelineStyles = new List(items, [
  attribute('defaultTimelineStyle', Timeline.DefaultTimelineStyle, text),
  group('x15:timelineStyle', Timeline.TimelineStyle, timelineStyle),
]);

/**
 * Builds a table with a single kind of entry, such as all fonts under one element. The same body
 * can serve several tables: xf entries fill both cellStyleXfs and cellXfs, and dxf entries fill
 * three tables, one of the standard and two of extensions. Those three are numbered apart, so a
 * position is valid only within its own table.
 */
const all = (name: string, item: number, body: List): List => new List(items, [group(name, item, body)], true);

/** The root of the styles part, with what extensions hold as children like others. */
export const stylesTable = new List(items, [
  group('numFmts', T.NumFmts, all('numFmt', T.NumFmt, numberFormat)),
  group('fonts', T.Fonts, all('font', T.Font, font)),
  group('fills', T.Fills, all('fill', T.Fill, fill)),
  group('borders', T.Borders, all('border', T.Border, border)),
  group('cellStyleXfs', T.CellStyleXfs, all('xf', T.Xfs, cellFormat)),
  group('cellXfs', T.CellXfs, all('xf', T.Xfs, cellFormat)),
  group('cellStyles', T.CellStyles, all('cellStyle', T.CellStyle, cellStyle)),
  group('dxfs', T.Dxfs, all('dxf', T.Dxf, differentialFormat)),
  group('tableStyles', T.TableStyles, tableStyles),
  keptElements(T.Source, 'colors'),
  group('x14:dxfs', T.ExtDxfs, all('dxf', T.Dxf, differentialFormat)),
  group('x14:slicerStyles', T.SlicerStyles, within(0, slicerStyles)),
  group('x15:dxfs', T.TimelineDxfs, all('dxf', T.Dxf, differentialFormat)),
  group('x15:timelineStyles', T.TimelineStyles, timelineStyles),
  keptElements(T.Source, 'ext'),
]);
