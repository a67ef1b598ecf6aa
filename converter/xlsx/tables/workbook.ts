/*
 * Describes the workbook's part as one list of fields, in the order its elements take in XML.
 * Elements with lists of their own are converted item by item, while others are kept as source
 * under the shared number T.Source, so that number alone does not tell which element an item
 * holds. The sheets have just their place marked here. Two fields depart from the pattern: windows
 * folds two levels of XML into one item, and editorMacros moves bytes between an item and a part
 * without any element.
 */
import {
  CalculationMode,
  c_oSerCalcPrTypes,
  c_oSerDefinedNameTypes,
  c_oSerFileSharing,
  c_oSerWorkbookProtection,
  c_oSerWorkbookPrTypes,
  c_oSerWorkbookViewTypes,
  ReferenceMode,
  c_oSerWorkbookTypes as T,
  WorkbookLinksUpdate,
} from '#pravik/common/base/codes/binary/spreadsheetWorkbook.ts';
import { closeItem, items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import { type PartType, Types } from '#pravik/common/xml/package/partTypes.ts';
import { attribute, type Field, group, List, placeOf, value } from '../../binary/List.ts';
import type { Body } from '../../binary/state.ts';
import { ownPart } from '../../drawingml/charts/parts.ts';
import { readMacros } from '../../package/editorMacros.ts';
import { encodeSource, keptElements } from '../../package/source.ts';
import { choice, double, onOff, text, unsigned } from '../../xml/scalars.ts';
import { extended } from '../extensions.ts';
import { escapedText, readFormula } from '../strings.ts';
import { externalReference } from './externalBook.ts';
import { attributesOf, ownLetters } from './fields.ts';
import { metadata, richValueStructures, richValues, richValueTypes } from './metadata.ts';
import { pivotCaches } from './pivots.ts';
import { hashAlgorithm } from './sheet.ts';
import { slicerCache, timelineCache } from './slicers.ts';

// What a workbook says of itself.

const workbookProperties = new List(
  properties,
  attributesOf(c_oSerWorkbookPrTypes, {
    Date1904: onOff,
    DateCompatibility: onOff,
    UpdateLinks: choice(WorkbookLinksUpdate),
    CodeName: text,
    HidePivotFieldList: onOff,
    ShowPivotChartFilter: onOff,
    AutoCompressPictures: onOff,
  }),
);

/**
 * Used by both directions of the field for windows below. ActiveTab counts sheets from zero: 2
 * opens the third one.
 */
const workbookView = new List(
  properties,
  attributesOf(c_oSerWorkbookViewTypes, {
    ShowHorizontalScroll: onOff,
    ShowVerticalScroll: onOff,
    ActiveTab: unsigned,
  }),
);

/**
 * LocalSheetId is the sheet's position counted from zero, not its sheetId: 0 limits a name to the
 * first sheet, and a name without it holds for the whole workbook. What the name stands for is the
 * element's text and no attribute, hence the separate field for Ref.
 */
const definedName = new List(items, [
  ...attributesOf(c_oSerDefinedNameTypes, {
    Name: escapedText,
    Comment: escapedText,
    LocalSheetId: unsigned,
    Hidden: onOff,
  }),
  {
    ...ownLetters(c_oSerDefinedNameTypes.Ref),
    // The formula passes through readFormula on its way into the binary. Just this direction is
    // replaced: decoding is what ownLetters brings.
    encode: (out, framing, from) => framing.text(out.memory, c_oSerDefinedNameTypes.Ref, readFormula(from.text)),
  },
]);

/**
 * IterateCount and IterateDelta matter while Iterate is on: with 100 and 0.001, a circular
 * calculation ends after 100 rounds, or sooner once values change by less than 0.001. The delta is
 * a fraction and therefore the one double among these settings.
 */
const calculation = new List(
  items,
  attributesOf(c_oSerCalcPrTypes, {
    CalcId: unsigned,
    CalcMode: choice(CalculationMode),
    FullCalcOnLoad: onOff,
    RefMode: choice(ReferenceMode),
    Iterate: onOff,
    IterateCount: unsigned,
    IterateDelta: double,
    FullPrecision: onOff,
    CalcCompleted: onOff,
    CalcOnSave: onOff,
    ConcurrentCalc: onOff,
    ConcurrentManualCount: unsigned,
    ForceFullCalc: onOff,
  }),
);

/**
 * The attributes are named one by one because some codes differ from the XML: ReadOnly is
 * readOnlyRecommended there, and Password is reservationPassword. attributesOf receives no XML
 * names and so could not tell them.
 */
const fileSharing = new List(properties, [
  attribute('readOnlyRecommended', c_oSerFileSharing.ReadOnly, onOff),
  attribute('userName', c_oSerFileSharing.UserName, escapedText),
  attribute('reservationPassword', c_oSerFileSharing.Password, text),
  attribute('algorithmName', c_oSerFileSharing.AlgorithmName, hashAlgorithm),
  attribute('hashValue', c_oSerFileSharing.HashValue, text),
  attribute('saltValue', c_oSerFileSharing.SaltValue, text),
  attribute('spinCount', c_oSerFileSharing.SpinCount, unsigned),
]);

/**
 * Two generations of protection stand side by side: the short password values, and sets of
 * algorithm, hash, salt and spin count, one for the workbook and one for revisions. A password can
 * be checked against a hash only with the other three of its set, so a set has to be carried
 * whole. Of these just the algorithm's name is translated; hash and salt stay text.
 */
const workbookProtection = new List(
  properties,
  attributesOf(c_oSerWorkbookProtection, {
    WorkbookPassword: text,
    RevisionsPassword: text,
    LockStructure: onOff,
    LockWindows: onOff,
    LockRevision: onOff,
    RevisionsAlgorithmName: hashAlgorithm,
    RevisionsHashValue: text,
    RevisionsSaltValue: text,
    RevisionsSpinCount: unsigned,
    WorkbookAlgorithmName: hashAlgorithm,
    WorkbookHashValue: text,
    WorkbookSaltValue: text,
    WorkbookSpinCount: unsigned,
  }),
);

/** An editor has one window, the first: it passes on what it gets of further ones. */
const windows: Field = {
  items: [T.WorkbookView],
  elements: ['bookViews'],
  encode(out, framing, from) {
    // Of three views, the first becomes a T.WorkbookView item and the other two become T.Source
    // items. An element without children yields no view and no others, so nothing is written.
    const [view, ...others] = from.children;
    if (view) group('workbookView', T.WorkbookView, workbookView).encode(out, framing, view);
    // The part goes along with the element, as encodeSource needs both.
    for (const other of others) framing.text(out.memory, T.Source, encodeSource(out.part, other));
  },
  // The binary has no item for the holder, so bookViews is obtained from the parent before the
  // view is put into it.
  decode: (input, item, length, into) =>
    group('workbookView', T.WorkbookView, workbookView).decode(input, item, length, into.obtain('bookViews')),
};

/** The editor's macros have a part of their own. */
const editorMacros: Field = {
  items: [T.JsaProject],
  encode(out, framing) {
    const bytes = readMacros(out.part);
    // No macros means no item at all, not an empty one. Decoding likewise makes no part of an
    // empty item.
    if (!bytes) return;
    // The bytes go in raw between opening and closing. The mark ties the two calls together, and
    // closing has to come last because the item spans whatever was written since.
    const mark = framing.open(out.memory, T.JsaProject);
    out.memory.WriteBuffer(bytes);
    closeItem(out.memory, mark);
  },
  decode({ part, stream }, _item, length) {
    // Nothing is added to the workbook's element. The bytes are read inside the callback, so the
    // stream must still stand at the item's content when that runs.
    if (length > 0) part.add(Types.editorMacros, () => stream.GetBuffer(length));
  },
};

/** A part of which the cells of a file may need more than there is: until they are written, its root is a child. */
const valuePart = (item: number, type: PartType, root: string, body: Body): Field => ({
  ...ownPart(item, type, root, body),
  decode: group(root, item, body).decode,
});

/** The root of the workbook's part. What stands in further parts is brought together first. */
export const workbookTable = new List(items, [
  group('fileSharing', T.FileSharing, fileSharing),
  group('workbookPr', T.WorkbookPr, workbookProperties),
  group('workbookProtection', T.WorkbookProtection, workbookProtection),
  windows,
  placeOf('sheets'),
  keptElements(T.Source, 'functionGroups'),
  group('externalReferences', T.ExternalReferences, new List(items, [externalReference], true)),
  group('definedNames', T.DefinedNames, new List(items, [group('definedName', T.DefinedName, definedName)], true)),
  group('calcPr', T.CalcPr, calculation),
  value('oleSize', T.OleSize, text, 'ref'),
  keptElements(T.Source, 'customWorkbookViews'),
  pivotCaches,
  keptElements(T.Source, 'webPublishing', 'fileRecoveryPr', 'webPublishObjects'),
  keptElements(T.Source, 'ext'),
  group(
    'slicerCaches',
    T.SlicerCaches,
    new List(items, [group('x14:slicerCacheDefinition', T.SlicerCache, extended(slicerCache))], true),
  ),
  group(
    'timelineCaches',
    T.TimelineCaches,
    new List(items, [group('x15:timelineCacheDefinition', T.TimelineCache, timelineCache)], true),
  ),
  editorMacros,
  valuePart(T.Metadata, Types.sheetMetadata, 'metadata', metadata),
  valuePart(T.RichValueData, Types.richValues, 'xlrd:rvData', richValues),
  valuePart(T.RichValueStructures, Types.richValueStructures, 'xlrd:rvStructures', richValueStructures),
  ownPart(T.RichValueTypesInfo, Types.richValueTypes, 'xlrd2:rvTypesInfo', richValueTypes),
]);
