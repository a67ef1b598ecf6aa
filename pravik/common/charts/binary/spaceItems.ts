/*
 * Reads and writes the chart space, the outermost record, with all that it holds: the chart, its
 * walls and view, print settings, protection, pivot data, styles and the workbook behind it. Small
 * forms are declared first and gathered in chartSpace at the end. Most are plain lists of members.
 * Pairs of take and give are written by hand where several items fill one part of the model, as
 * with the workbook and its reference, or where a record also holds something told elsewhere, as
 * with the looks and the frame.
 */
import { c_oserct, st_dispblanksas, st_pagesetuporientation } from '../../base/codes/binary/chartBinary.ts';
import { checkOOXMLSignature } from '../../base/zip/checkOOXMLSignature.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import { partSpPr } from '../../shapes/binary/shapeRecords.ts';
import { clrMap, theme } from '../../shapes/binary/themeRecords.ts';
import { CChart } from '../model/CChart.ts';
import { CChartSpace } from '../model/CChartSpace.ts';
import { CChartWall, CView3d } from '../model/formats.ts';
import {
  CChartExternalReference,
  CHeaderFooterChart,
  CPageMarginsChart,
  CPageSetup,
  CPivotFmt,
  CPivotSource,
  CPrintSettings,
  CProtection,
} from '../model/spaceRecords.ts';
import { dLbl, isPlain, legend, marker, pictureOptions, spPr, title, txPr } from './formatItems.ts';
import {
  bareDouble,
  bareFlag,
  bareLong,
  bareOneOf,
  buffer,
  count,
  each,
  field,
  flag,
  type ItemField,
  type ItemForm,
  letters,
  listOf,
  oneOf,
  record,
  whole,
  word,
  writeItem,
} from './ItemForm.ts';
import { plotArea } from './plotItems.ts';
import { chartColors, chartStyle } from './styleItems.ts';
import { userShapes } from './userShapeItems.ts';

// The chart, and all that it carries along.

const T = c_oserct;

export const view3D = listOf(() => new CView3d(), T.view3d, {
  rotX: whole,
  hPercent: whole,
  rotY: whole,
  depthPercent: whole,
  rAngAx: flag,
  perspective: whole,
});
export const surface = listOf(() => new CChartWall(), T.surface, { thickness: whole, spPr, pictureOptions });

export const pivotFmt = listOf(() => new CPivotFmt(), T.pivotfmt, {
  idx: count,
  spPr,
  txPr,
  marker,
  dLbl: {
    take: field<CPivotFmt, 'dLbl'>('dLbl', dLbl).take,
    // A label without a point says nothing.
    give(writer, item, { dLbl: label }) {
      // An idx of 0 is a point like others; only null keeps the label from being written.
      if (label && label.idx !== null) writeItem(writer, item, dLbl, label);
    },
  },
});
/**
 * The formats are read into the chart itself, through readInto, as the model has no object for
 * their list.
 */
const pivotFmts = listOf(
  () => new CChart(),
  T.pivotfmts,
  {
    pivotFmt: each(
      (chart) => chart.pivotFmts,
      pivotFmt,
      (into, format) => into.addPivotFmt(format),
    ),
  },
  1,
);

/**
 * The floor and both walls share one form, since they differ only in the member that holds them.
 */
export const chart = listOf(() => new CChart(), T.chart, {
  title,
  autoTitleDeleted: flag,
  pivotFmts: {
    take: (input, length, into) => void pivotFmts.readInto(input, length, into),
    give(writer, item, from) {
      if (from.pivotFmts.length) writeItem(writer, item, pivotFmts, from);
    },
  },
  view3D,
  floor: surface,
  sideWall: surface,
  backWall: surface,
  plotArea,
  legend,
  plotVisOnly: flag,
  dispBlanksAs: oneOf(st_dispblanksas),
  showDLblsOverMax: flag,
});

// How it is printed

export const headerFooter = listOf(() => new CHeaderFooterChart(), T.headerfooter, {
  oddHeader: letters,
  oddFooter: letters,
  evenHeader: letters,
  evenFooter: letters,
  firstHeader: letters,
  firstFooter: letters,
  alignWithMargins: bareFlag,
  differentOddEven: bareFlag,
  differentFirst: bareFlag,
});
export const pageMargins = listOf(() => new CPageMarginsChart(), T.pagemargins, {
  l: bareDouble,
  r: bareDouble,
  t: bareDouble,
  b: bareDouble,
  header: bareDouble,
  footer: bareDouble,
});
/**
 * The item useFirstPageNumber goes to a member with a shorter name, useFirstPageNumb.
 */
const pageSetup = listOf(() => new CPageSetup(), T.pagesetup, {
  paperSize: bareLong,
  paperHeight: bareDouble,
  paperWidth: bareDouble,
  firstPageNumber: bareLong,
  orientation: bareOneOf(st_pagesetuporientation),
  blackAndWhite: bareFlag,
  draft: bareFlag,
  useFirstPageNumber: field('useFirstPageNumb', bareFlag),
  horizontalDpi: bareLong,
  verticalDpi: bareLong,
  copies: bareLong,
});
export const printSettings = listOf(() => new CPrintSettings(), T.printsettings, {
  headerFooter,
  pageMargins,
  pageSetup,
});

export const protection = listOf(() => new CProtection(), T.protection, {
  chartObject: flag,
  data: flag,
  formatting: flag,
  selection: flag,
  userInterface: flag,
});
export const pivotSource = listOf(() => new CPivotSource(), T.pivotsource, { name: letters, fmtId: count });

// The workbook

const workbook = (isOfPackages: boolean): ItemField<CChartSpace> => ({
  // Both workbook items fill the same member, whatever the bytes are. If a file had both, the
  // later one would stay.
  take: (input, length, into) => into.setXLSX(buffer.read(input, length)),
  give(writer, item, { XLSX }) {
    // The signature decides between the two items, so a workbook is written once: under XLSXZIP if
    // the check says true, under XLSX if false. An empty or absent one is written under neither.
    if (XLSX?.length && checkOOXMLSignature(XLSX) === isOfPackages) writeItem(writer, item, buffer, XLSX);
  },
});

/** Where the workbook lies is told in two items: an address, and the document of a portal. */
function referenceOf(space: CChartSpace): CChartExternalReference {
  // Either item may come first. The first one makes the reference, and the second finds it and
  // adds its part.
  if (!space.externalReference) space.setExternalReference(new CChartExternalReference());
  return space.externalReference!;
}
const portal = listOf(() => new CChartExternalReference(), T.externalReference, {
  fileKey: letters,
  instanceId: letters,
});

/** The members that both kinds of chart spaces begin with. */
export const workbookItems: Readonly<
  Record<'XLSX' | 'XLSXZIP' | 'XLSXEXTERNAL' | 'externalReference', ItemField<CChartSpace>>
> = {
  XLSXEXTERNAL: {
    take: (input, length, into) => referenceOf(into).setPath(letters.read(input, length)),
    give(writer, item, { externalReference }) {
      if (externalReference?.path) writeItem(writer, item, letters, externalReference.path);
    },
  },
  XLSXZIP: workbook(true),
  XLSX: workbook(false),
  externalReference: {
    // Reads into the shared reference, so that a path taken before is not lost with a new object.
    take: (input, length, into) => void portal.readInto(input, length, referenceOf(into)),
    give(writer, item, { externalReference }) {
      // This asks for the document data, and XLSXEXTERNAL asks for the path, so a reference may be
      // written as one item, both or neither.
      if (externalReference?.referenceData) writeItem(writer, item, portal, externalReference);
    },
  },
};

/** The looks of the whole. The frame of the drawing lies in the same record of the model, and is told elsewhere. */
export const spaceLooks: ItemField<CChartSpace> = {
  take({ reader }, _length, into) {
    if (!into.spPr) into.setSpPr(new CSpPr());
    const looks = into.spPr!;
    // The frame is remembered because the record read below goes into the same object and may
    // bring a frame along.
    const { xfrm } = looks;
    reader.stream.Skip2(1);
    partSpPr.readInto(reader, looks);
    // Puts the earlier frame back if it was replaced, even if that was null.
    if (looks.xfrm !== xfrm) looks.setXfrm(xfrm);
  },
  give(writer, item, { spPr: looks }) {
    // isPlain does not look at the frame, so a space that has a frame and no other looks writes
    // nothing here.
    if (!looks || isPlain(looks)) return;
    const { xfrm } = looks;
    // The frame is taken off while the looks are written, so that it does not get into this item,
    // and is put back right after. The model ends as it began.
    looks.xfrm = null;
    writeItem(writer, item, spPr, looks);
    looks.xfrm = xfrm;
  },
};
export const spaceStyles = {
  clrMapOvr: record(clrMap),
  styles: field<CChartSpace, 'chartStyle'>('chartStyle', chartStyle),
  colors: field<CChartSpace, 'chartColors'>('chartColors', chartColors),
};

/** A theme record brings its type along. */
const themeOverride: ItemForm<CTheme> = {
  read: ({ reader }) => theme.read(reader)!,
  write: (writer, value) => theme.write(writer, value),
};

/**
 * The member spPr uses spaceLooks and not the common spPr form, which would replace the whole
 * object and the frame with it. The spread maps are kept apart so that another kind of chart space
 * can share them.
 */
export const chartSpace = listOf(() => new CChartSpace(), T.chartspace, {
  ...workbookItems,
  date1904: flag,
  lang: word,
  roundedCorners: flag,
  style: whole,
  pivotSource,
  protection,
  chart,
  spPr: spaceLooks,
  txPr,
  printSettings,
  userShapes,
  ...spaceStyles,
  themeOverride,
});
