import { numbered } from './numbered.ts';

// The workbook table of a spreadsheet's binary. Items and properties are told apart as in `spreadsheetStyles.ts`. Whatever a
// comment does not say has the width that its name suggests: flags and words of a list are bytes, counts and ids 32 bits,
// texts UTF-16.

/** The table. Lists stand in a container: `DefinedNames` holds `DefinedName` items, and so on. */
export const c_oSerWorkbookTypes = numbered(
  'WorkbookPr',
  // Properties of the first window; further ones are among the `Source` items.
  'WorkbookView',
  'DefinedNames',
  'DefinedName',
  'CalcPr',
  'FileSharing',
  'WorkbookProtection',
  'ExternalReferences',
  'ExternalReference',
  // What an external reference is: a list of `c_oSer_ExternalLinkTypes`, or the link as XML in UTF-16.
  'ExternalBook',
  'OleLink',
  'DdeLink',
  'ExternalFileId',
  'ExternalPortalName',
  'PivotCaches',
  'PivotCache',
  'SlicerCaches',
  'SlicerCache',
  'TimelineCaches',
  'TimelineCache',
  'Metadata',
  'RichValueData',
  'RichValueStructures',
  'RichValueTypesInfo',
  'OleSize',
  // The macros that the editor keeps with the document: their text in UTF-8.
  'JsaProject',
  // The project of other macros, as its part holds it.
  'VbaProject',
  // Comments of the workbook as a whole: `CommentData` items of `c_oSer_Comments`. Files have no place for them.
  'Comments',
  // Elements of the file that no item tells: XML in UTF-16, one element in each. They are to be written back as they are.
  'Source',
);

/** Properties. */
export const c_oSerWorkbookPrTypes = numbered(
  'Date1904',
  'DateCompatibility',
  'HidePivotFieldList',
  'ShowPivotChartFilter',
  'UpdateLinks',
  'CodeName',
  'AutoCompressPictures',
);
export const WorkbookLinksUpdate = numbered('userSet', 'never', 'always');

/** Properties. */
export const c_oSerWorkbookViewTypes = numbered('ActiveTab', 'ShowVerticalScroll', 'ShowHorizontalScroll');

/** `Ref` is a formula's text; `LocalSheetId` counts the sheets from 0 on. */
export const c_oSerDefinedNameTypes = numbered('Name', 'Ref', 'LocalSheetId', 'Hidden', 'Comment');

/** Items. The iterations' greatest change is a double. */
export const c_oSerCalcPrTypes = numbered(
  'CalcId',
  'CalcMode',
  'FullCalcOnLoad',
  'RefMode',
  'Iterate',
  'IterateCount',
  'IterateDelta',
  'FullPrecision',
  'CalcCompleted',
  'CalcOnSave',
  'ConcurrentCalc',
  'ConcurrentManualCount',
  'ForceFullCalc',
);
export const CalculationMode = numbered('manual', 'auto', 'autoNoTable');
export const ReferenceMode = numbered('A1', 'R1C1');

/** Properties. */
export const c_oSerFileSharing = numbered(
  'AlgorithmName',
  'SpinCount',
  'HashValue',
  'SaltValue',
  'Password',
  'UserName',
  'ReadOnly',
);

/** How the hash of a password was made: the byte `AlgorithmName` of every kind of protection in a spreadsheet. */
export const HashAlgorithm = {
  MD2: 1,
  MD4: 2,
  MD5: 3,
  'RIPEMD-128': 4,
  'RIPEMD-160': 5,
  'SHA-1': 6,
  'SHA-256': 7,
  'SHA-384': 8,
  'SHA-512': 9,
  WHIRLPOOL: 10,
} as const;

/** The same by the numbers that files of texts and presentations may have instead. */
export const olderAlgorithms: Readonly<Record<number, number | undefined>> = {
  4: HashAlgorithm['SHA-1'],
  12: HashAlgorithm['SHA-256'],
  13: HashAlgorithm['SHA-384'],
  14: HashAlgorithm['SHA-512'],
};

/** Properties. */
export const c_oSerWorkbookProtection = numbered(
  'LockStructure',
  'LockWindows',
  'LockRevision',
  'WorkbookPassword',
  'WorkbookAlgorithmName',
  'WorkbookHashValue',
  'WorkbookSaltValue',
  'WorkbookSpinCount',
  'RevisionsPassword',
  'RevisionsAlgorithmName',
  'RevisionsHashValue',
  'RevisionsSaltValue',
  'RevisionsSpinCount',
);

/** Another workbook: its address and what is known of its cells. The sheet names are `SheetName` items. */
export const c_oSer_ExternalLinkTypes = numbered(
  'Id',
  'SheetNames',
  'SheetName',
  'DefinedNames',
  'DefinedName',
  'DefinedNameName',
  'DefinedNameRefersTo',
  'DefinedNameSheetId',
  'SheetDataSet',
  'SheetData',
  'SheetDataSheetId',
  'SheetDataRefreshError',
  'SheetDataRow',
  'SheetDataRowR',
  'SheetDataRowCell',
  'SheetDataRowCellRef',
  // A byte: `ECellTypeType`.
  'SheetDataRowCellType',
  'SheetDataRowCellValue',
  'ValueMetadata',
  // From where the address leads, where that is not the folder of the workbook: the last word of the relationship's kind.
  'PathKind',
);

// What stands behind the numbers `CellMetadata` and `ValueMetadata` of cells.

/** The lists of the workbook's metadata. The strings are `MetadataString` items. */
export const c_oSer_Metadata = numbered(
  'MetadataTypes',
  'MetadataStrings',
  'MetadataString',
  'MdxMetadata',
  'Mdx',
  'CellMetadata',
  'ValueMetadata',
  // One item for each kind.
  'FutureMetadata',
);
export const c_oSer_MetadataType = numbered(
  'MetadataType',
  'Name',
  'MinSupportedVersion',
  'GhostRow',
  'GhostCol',
  'Edit',
  'Delete',
  'Copy',
  'PasteAll',
  'PasteFormulas',
  'PasteValues',
  'PasteFormats',
  'PasteComments',
  'PasteDataValidation',
  'PasteBorders',
  'PasteColWidths',
  'PasteNumberFormats',
  'Merge',
  'SplitFirst',
  'SplitAll',
  'RowColShift',
  'ClearAll',
  'ClearFormats',
  'ClearContents',
  'ClearComments',
  'Assign',
  'Coerce',
  'CellMeta',
);
export const c_oSer_MetadataBlock = numbered('MetadataRecord', 'MetadataRecordType', 'MetadataRecordValue');
export const c_oSer_MdxMetadata = numbered(
  'NameIndex',
  'FunctionTag',
  'MdxTuple',
  'MdxSet',
  'MdxKPI',
  'MdxMemeberProp',
);
export const MdxFunction = numbered('m', 'v', 's', 'c', 'r', 'p', 'k');
export const c_oSer_MetadataMdxTuple = numbered(
  'IndexCount',
  'StringIndex',
  'CultureCurrency',
  'NumFmtIndex',
  'BackColor',
  'ForeColor',
  'Italic',
  'Bold',
  'Underline',
  'Strike',
  'MetadataStringIndex',
);
export const c_oSer_MetadataMdxSet = numbered('Count', 'Index', 'SortOrder', 'MetadataStringIndex');
export const MdxSetOrder = numbered('u', 'a', 'd', 'aa', 'ad', 'na', 'nd');
export const c_oSer_MetadataStringIndex = numbered('StringIsSet', 'IndexValue');
export const c_oSer_MetadataMdxKPI = numbered('NameIndex', 'Index', 'Property');
export const MdxKPIProperty = numbered('v', 'g', 's', 't', 'w', 'm');
export const c_oSer_MetadataMemberProperty = numbered('NameIndex', 'Index');
export const c_oSer_FutureMetadataBlock = numbered(
  'Name',
  'FutureMetadataBlock',
  'RichValueBlock',
  'DynamicArrayProperties',
  'DynamicArray',
  'CollapsedArray',
);

/** A value of several fields. A fallback holds `FallbackType` (a byte: `RichValueFallbackType`) and `FallbackContent`. */
export const c_oSer_RichValue = numbered(
  'RichValue',
  'StructureIdx',
  'Value',
  'Fallback',
  'FallbackType',
  'FallbackContent',
);
export const RichValueFallbackType = numbered('d', 'b', 'e', 's');
/** `ValueKey` holds properties: the field's name and its kind as a byte (`RichValueKeyType`). */
export const c_oSer_RichStructures = numbered('Structure', 'Type', 'ValueKey', 'KeyName', 'KeyType');
export const RichValueKeyType = numbered('d', 'i', 'b', 'e', 's', 'r', 'a', 'spb');
/** The properties in `ReservedKeyFlags` are `FlagName` and `FlagValue`. */
export const c_oSer_RichValueTypesInfo = numbered(
  'Global',
  'Types',
  'Type',
  'Name',
  'KeyFlags',
  'ReservedKey',
  'ReservedKeyName',
  'ReservedKeyFlags',
  'FlagName',
  'FlagValue',
);
