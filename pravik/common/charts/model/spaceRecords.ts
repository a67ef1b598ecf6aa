/*
 * Builds the record classes for a chart's pivot, protection, print and linked-workbook settings.
 * Each class comes from `chartObject`, which is given a type code, an entry of `chartChanges` and
 * a table of fields. The field table also brings the setters, so `dLbl` is written through
 * `setDLbl` and `fileKey` through `setFileKey`. The methods written by hand only translate between
 * these setters and the forms that callers use. When the module loads, the classes are handed to
 * `registerParts`.
 */
import { chartChanges } from '../../base/codes/chartChanges.ts';
import {
  historyitem_type_ChartExternalReference,
  historyitem_type_HeaderFooterChart,
  historyitem_type_PageMarginsChart,
  historyitem_type_PageSetup,
  historyitem_type_PivotFmt,
  historyitem_type_PivotSource,
  historyitem_type_PrintSettings,
  historyitem_type_Protection,
} from '../../base/codes/objectTypes.ts';
import { bool, double, long, text } from '../../base/records/kinds.ts';
import { ownedObject } from '../../format/base/recordedFields.ts';
import type { CSpPr } from '../../format/shape/CSpPr.ts';
import type { CTextBody } from '../../shapes/objects/text/CTextBody.ts';
import { chartObject, registerParts } from './chartObject.ts';
import type { CMarker } from './formats.ts';
import type { CDLbl } from './texts.ts';

// What a chart carries along beside what is seen.

/** The pivot table that the chart shows. */
export class CPivotSource extends chartObject(historyitem_type_PivotSource, chartChanges.pivotSource, {
  name: text,
  fmtId: long,
}) {}

/** How a series looks whenever the pivot table brings it up. */
export class CPivotFmt extends chartObject(historyitem_type_PivotFmt, chartChanges.pivotFmt, {
  idx: long,
  spPr: ownedObject<CSpPr>(),
  txPr: ownedObject<CTextBody>(),
  marker: ownedObject<CMarker>(),
  dLbl: ownedObject<CDLbl>(),
}) {
  /**
   * Passes the label, or null, straight on to the setter that the field table brings.
   */
  setLbl(label: CDLbl | null): void {
    this.setDLbl(label);
  }
}

/**
 * The flags are only stored; nothing in this class enforces them.
 */
export class CProtection extends chartObject(historyitem_type_Protection, chartChanges.protection, {
  chartObject: bool,
  data: bool,
  formatting: bool,
  selection: bool,
  userInterface: bool,
}) {}

/**
 * Texts and flags are independent fields: setting `evenHeader` does not switch `differentOddEven`
 * on, so a caller sets both.
 */
export class CHeaderFooterChart extends chartObject(historyitem_type_HeaderFooterChart, chartChanges.headerFooter, {
  oddHeader: text,
  oddFooter: text,
  evenHeader: text,
  evenFooter: text,
  firstHeader: text,
  firstFooter: text,
  alignWithMargins: bool,
  differentOddEven: bool,
  differentFirst: bool,
}) {}

export class CPageMarginsChart extends chartObject(historyitem_type_PageMarginsChart, chartChanges.pageMargins, {
  l: double,
  r: double,
  t: double,
  b: double,
  header: double,
  footer: double,
}) {}

/**
 * `firstPageNumber` and `useFirstPageNumb` are set separately; neither setter is tied to the other
 * here.
 */
export class CPageSetup extends chartObject(historyitem_type_PageSetup, chartChanges.pageSetup, {
  blackAndWhite: bool,
  copies: long,
  draft: bool,
  firstPageNumber: long,
  horizontalDpi: long,
  orientation: long,
  paperHeight: double,
  paperSize: long,
  paperWidth: double,
  useFirstPageNumb: bool,
  verticalDpi: long,
}) {}

export class CPrintSettings extends chartObject(historyitem_type_PrintSettings, chartChanges.printSettings, {
  headerFooter: ownedObject<CHeaderFooterChart>(),
  pageMargins: ownedObject<CPageMarginsChart>(),
  pageSetup: ownedObject<CPageSetup>(),
}) {}

/** The document of a portal by which a linked workbook is found again. */
export interface PortalData {
  readonly fileKey: string;
  readonly instanceId: string;
}

/** The workbook of the chart's data, where that lies elsewhere. */
export class CChartExternalReference extends chartObject(
  historyitem_type_ChartExternalReference,
  chartChanges.externalReference,
  { path: text, fileKey: text, instanceId: text },
) {
  /**
   * Each read builds a new object, so changes go through `setReferenceData`.
   */
  get referenceData(): PortalData | null {
    const { fileKey, instanceId } = this;
    // One filled half is enough: `fileKey` 'k1' with a null `instanceId` gives 'k1' and ''. If
    // both are null or empty, the answer is null.
    return fileKey || instanceId ? { fileKey: fileKey ?? '', instanceId: instanceId ?? '' } : null;
  }

  /**
   * Null clears both halves. `path` stays as it is.
   */
  setReferenceData(data: PortalData | null): void {
    this.setFileKey(data?.fileKey ?? null);
    this.setInstanceId(data?.instanceId ?? null);
  }
}

// A record class added above belongs in this list too.
registerParts(
  CPivotSource,
  CPivotFmt,
  CProtection,
  CHeaderFooterChart,
  CPageMarginsChart,
  CPageSetup,
  CPrintSettings,
  CChartExternalReference,
);
