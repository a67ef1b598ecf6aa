import { numbered } from './numbered.ts';

// The binary of a text document: its framing, its tables and what stands in the text. Each list of items has a family of
// numbers of its own.
//
// An item is a type byte, a 32-bit length and the value. A property item is a type byte, a byte that tells the length
// (below) and the value. The main table is a table body whose items are the tables; so is that of a glossary.

export const c_oSerConstants = { ReadOk: 0, ReadUnknown: 1 } as const;

/** How long the value of a property item is. A double is an IEEE-754 number of 8 bytes. */
export const c_oSerPropLenType = { Byte: 0, Long: 1, Double: 2, Variable: 3 } as const;

/** The version of documents whose binary travels in base64, and of those whose bytes stand behind the header as they are. */
export const c_nVersionBase64 = 1;
export const c_nVersionNoBase64 = 2;

export const c_oSerTableTypes = numbered(
  'Style',
  'Numbering',
  'Document',
  'Comments',
  'DocumentComments',
  'Footnotes',
  'Endnotes',
  'Glossary',
  'HdrFtr',
  'Other',
  'Settings',
  // Parts of the file that the editor keeps without reading them: items of `c_oSerPackagePart`.
  'PackageParts',
  // What the document says about itself: the records that presentations have in tables of the same names.
  'Core',
  'App',
  'CustomProperties',
  // The roles that fill in forms: items of `FormRoles`.
  'FormRoles',
  // Of copied text: the numbers that its paragraphs had in their lists.
  'ItemNumbers',
);

/** Block content and paragraph content. */
export const c_oSerParType = numbered(
  'Par',
  'pPr',
  'Content',
  'ParaID',
  'TextID',
  'Run',
  'Table',
  'Sdt',
  'sectPr',
  'Background',
  'JsaProject',
  'Hyperlink',
  'FldSimple',
  'BookmarkStart',
  'BookmarkEnd',
  'PermStart',
  'PermEnd',
  'CommentStart',
  'CommentEnd',
  'OMath',
  'OMathPara',
  // Paragraph content that is tracked: a revision record around it.
  'Ins',
  'Del',
  'MoveFrom',
  'MoveTo',
  'MoveFromRangeStart',
  'MoveFromRangeEnd',
  'MoveToRangeStart',
  'MoveToRangeEnd',
  // Of a glossary: its building blocks, items of `c_oSerGlossary`.
  'DocParts',
);

/** Runs and what they hold. Items without a word have no body. */
export const c_oSerRunType = numbered(
  'rPr',
  'Content',
  // Strings: text and the instruction of a field.
  'Text',
  'InstrText',
  'Tab',
  'Break',
  'NoBreakHyphen',
  'SoftHyphen',
  'Sym',
  'PTab',
  'PageNum',
  'FldChar',
  'FootnoteReference',
  'FootnoteRef',
  'EndnoteReference',
  'EndnoteRef',
  'Separator',
  'ContinuationSeparator',
  'AnnotationRef',
  // The id of a comment, 32 bits.
  'CommentReference',
  'pptxDrawing',
  'Object',
  'arPr',
  'ins',
  'del',
);

/** A break: what it ends (`break_…`) and from which floating objects it takes the text away (`break_Clear_…`). */
export const c_oSerBreak = numbered('Type', 'Clear');
/** A character of a symbol font: the font's name and the character's code, 32 bits. */
export const c_oSerSym = numbered('Font', 'Char');
/** A tab to a place of the line: bytes, numbers of the three lists below. */
export const c_oSerPTab = numbered('Alignment', 'RelativeTo', 'Leader');
export const PTabAlignment = numbered('left', 'center', 'right');
export const PTabRelativeTo = numbered('margin', 'indent');

/** A tracked change: who, when and what. `Content` is paragraph content, `rPr` … are the properties before the change. */
export const c_oSerRevision = numbered(
  'Id',
  'Author',
  'Date',
  'UserId',
  'Content',
  'ContentRun',
  'rPr',
  'pPr',
  'sectPr',
  'tblPr',
  'tblGridChange',
  'trPr',
  'tcPr',
  // How a cell was merged: the old and the new kind, bytes `vmerge_…`.
  'VMerge',
  'VMergeOrigin',
);

export const c_oSerMoveRange = numbered('Id', 'Name', 'Author', 'Date', 'UserId', 'ColFirst', 'ColLast');
export const c_oSerBookmark = numbered('BookmarkId', 'BookmarkName', 'ColFirst', 'ColLast', 'DisplacedByCustomXml');
export const c_oSerPermission = numbered('Id', 'ColFirst', 'ColLast', 'DisplacedByCustomXml', 'Ed', 'EdGroup');
export const DisplacedByCustomXml = numbered('next', 'prev');
export const EditorGroup = numbered(
  'none',
  'everyone',
  'administrators',
  'contributors',
  'editors',
  'owners',
  'current',
);

export const c_oSer_HyperlinkType = numbered(
  'Anchor',
  'Link',
  'Tooltip',
  'History',
  'Content',
  'DocLocation',
  'TgtFrame',
);

/** Simple fields and the characters of complex ones. */
export const c_oSer_FldSimpleType = numbered('Instr', 'Content', 'CharType', 'FFData', 'PrivateData', 'Dirty', 'Lock');
export const fldchartype_Begin = 0;
export const fldchartype_Separate = 1;
export const fldchartype_End = 2;

export const c_oSerFFData = numbered(
  'CalcOnExit',
  'CheckBox',
  'DDList',
  'Enabled',
  'EntryMacro',
  'ExitMacro',
  'HelpText',
  'Label',
  'Name',
  'StatusText',
  'TabIndex',
  'TextInput',
  'CBChecked',
  'CBDefault',
  'CBSize',
  'CBSizeAuto',
  'DLDefault',
  'DLResult',
  'DLListEntry',
  'TIDefault',
  'TIFormat',
  'TIMaxLength',
  'TIType',
  // Of a help or status text: where it comes from (0 its own, 1 a building block) and the text or name.
  'HTType',
  'HTVal',
);
export const TextInputType = numbered('regular', 'number', 'date', 'currentTime', 'currentDate', 'calculated');

export const c_oSerNotes = numbered(
  'Note',
  'NoteType',
  'NoteId',
  'NoteContent',
  'RefCustomMarkFollows',
  'RefId',
  'PrFmt',
  'PrRestart',
  'PrStart',
  'PrFntPos',
  'PrEndPos',
  'PrRef',
);
export const footnote_Separator = 1;
export const footnote_ContinuationSeparator = 2;
export const footnote_ContinuationNotice = 3;

export const c_oSerCommentsType = numbered(
  'Comment',
  'Id',
  'UserName',
  'Initials',
  'UserId',
  'ProviderId',
  'Date',
  'QVDate',
  'UserData',
  'QuoteText',
  'Text',
  'Solved',
  'DurableId',
  'Replies',
  // The comment as it was laid out: block content. `Text` is the same in plain letters.
  'Content',
);

export const c_oSerHdrFtrTypes = numbered(
  'Header',
  'Footer',
  'HdrFtr_First',
  'HdrFtr_Even',
  'HdrFtr_Odd',
  'HdrFtr_Content',
);

export const c_oSerOtherTableTypes = numbered('ImageMap', 'ImageMap_Src', 'DocxTheme');

/** `Relation` is the kind of relationship by which the part is reached, and `Owner` whose it is: a byte of `PartOwner`. */
export const c_oSerPackagePart = numbered('Part', 'Name', 'ContentType', 'Relation', 'Owner', 'Data');
/** Elements of the text or of other parts, the document as a whole, or the package. */
export const PartOwner = numbered('element', 'document', 'package');

export const c_oSerBackgroundType = numbered('Color', 'ColorTheme', 'pptxDrawing');

export const c_oSerGlossary = numbered(
  'DocPart',
  'DocPartPr',
  'DocPartBody',
  'Name',
  'Style',
  'Guid',
  'Description',
  'CategoryName',
  'CategoryGallery',
  'Types',
  'Type',
  'Behaviors',
  'Behavior',
);

/** Settings without a word are flags. */
export const c_oSer_SettingsType = numbered(
  // Which colours of the theme the words for colours stand for: a byte of `EThemeColor` for each, in a list of its own.
  'ClrSchemeMapping',
  'DefaultTabStopTwips',
  'MathPr',
  'TrackRevisions',
  'FootnotePr',
  'EndnotePr',
  'Compat',
  'EvenAndOddHeaders',
  'MirrorMargins',
  'GutterAtTop',
  'AlignBordersAndEdges',
  'BordersDoNotSurroundHeader',
  'BordersDoNotSurroundFooter',
  'AutoHyphenation',
  'ConsecutiveHyphenLimit',
  'HyphenationZoneTwips',
  'DoNotHyphenateCaps',
  'DecimalSymbol',
  'ListSeparator',
  'ThemeFontLang',
  'DocumentProtection',
  'WriteProtection',
  'CharacterSpacingControl',
  'NoPunctuationKerning',
  'StrictFirstAndLastChars',
  'NoLineBreaksAfter',
  'NoLineBreaksBefore',
  'BookFoldPrinting',
  'BookFoldRevPrinting',
  'BookFoldPrintingSheets',
  'PrintTwoOnOne',
  'DisplayBackgroundShape',
  'UpdateFields',
  'ZoomPercent',
  'DocVar',
  'DocVarName',
  'DocVarVal',
  'DefaultTableStyle',
  'ClickAndTypeStyle',
  'RemovePersonalInformation',
  'RemoveDateAndTime',
  'DoNotTrackMoves',
  'DoNotTrackFormatting',
  'LinkStyles',
  'FormsDesign',
  'EmbedTrueTypeFonts',
  'EmbedSystemFonts',
  'SaveSubsetFonts',
  'DoNotShadeFormData',
  'DrawingGridHorizontalSpacingTwips',
  'DrawingGridVerticalSpacingTwips',
  'DisplayHorizontalDrawingGridEvery',
  'DisplayVerticalDrawingGridEvery',
  'DoNotUseMarginsForDrawingGridOrigin',
  'AlwaysShowPlaceholderText',
  // A setting that programs keep and nobody here reads: its element as XML.
  'Source',
  // How forms and plain controls are marked on the screen: a colour by its digits, or a word for none.
  'FormsHighlight',
  'ControlsHighlight',
  'DoNotAutoCompressPictures',
  'DefaultImageDpi',
);

/** What a document means by its words for colours: bytes of `EThemeColor`. */
export const c_oSerClrSchemeMapping = numbered(
  'Bg1',
  'T1',
  'Bg2',
  'T2',
  'Accent1',
  'Accent2',
  'Accent3',
  'Accent4',
  'Accent5',
  'Accent6',
  'Hyperlink',
  'FollowedHyperlink',
);
export const CharacterSpacing = numbered('doNotCompress', 'compressPunctuation', 'compressPunctuationAndJapaneseKana');
/** Letters that no line may begin or end with, in a language: two texts. */
export const c_oSerKinsoku = numbered('Lang', 'Val');

/** The two languages of a theme's fonts besides Latin ones, and the Latin one: language tags. */
export const c_oSerThemeFontLang = numbered('Val', 'EastAsia', 'Bidi');

/** Who may change what: a byte of `ProtectionEdit`, then the password's digest as files hold it. */
export const c_oSerProtection = numbered(
  'Edit',
  'Enforcement',
  'Formatting',
  'Recommended',
  'AlgorithmName',
  'HashValue',
  'SaltValue',
  'SpinCount',
  'CryptProviderType',
  'CryptAlgorithmClass',
  'CryptAlgorithmType',
  'CryptAlgorithmSid',
  'CryptSpinCount',
  'Hash',
  'Salt',
);
export const ProtectionEdit = numbered('none', 'readOnly', 'comments', 'trackedChanges', 'forms');

/** The flags of older programs' layout rules stand in words of 32 bits, in the order of `compatibilityFlags`. */
export const c_oSerCompat = numbered(
  'CompatSetting',
  'CompatName',
  'CompatUri',
  'CompatValue',
  'Flags1',
  'Flags2',
  'Flags3',
);
export const compatibilityUri = 'http://schemas.microsoft.com/office/word';
export const compatibilityFlags = [
  'useSingleBorderforContiguousCells',
  'wpJustification',
  'noTabHangInd',
  'noLeading',
  'spaceForUL',
  'noColumnBalance',
  'balanceSingleByteDoubleByteWidth',
  'noExtraLineSpacing',
  'doNotLeaveBackslashAlone',
  'ulTrailSpace',
  'doNotExpandShiftReturn',
  'spacingInWholePoints',
  'lineWrapLikeWord6',
  'printBodyTextBeforeHeader',
  'printColBlack',
  'wpSpaceWidth',
  'showBreaksInFrames',
  'subFontBySize',
  'suppressBottomSpacing',
  'suppressTopSpacing',
  'suppressSpacingAtTopOfPage',
  'suppressTopSpacingWP',
  'suppressSpBfAfterPgBrk',
  'swapBordersFacingPages',
  'convMailMergeEsc',
  'truncateFontHeightsLikeWP6',
  'mwSmallCaps',
  'usePrinterMetrics',
  'doNotSuppressParagraphBorders',
  'wrapTrailSpaces',
  'footnoteLayoutLikeWW8',
  'shapeLayoutLikeWW8',
  'alignTablesRowByRow',
  'forgetLastTabAlignment',
  'adjustLineHeightInTable',
  'autoSpaceLikeWord95',
  'noSpaceRaiseLower',
  'doNotUseHTMLParagraphAutoSpacing',
  'layoutRawTableWidth',
  'layoutTableRowsApart',
  'useWord97LineBreakRules',
  'doNotBreakWrappedTables',
  'doNotSnapToGridInCell',
  'selectFldWithFirstOrLastChar',
  'applyBreakingRules',
  'doNotWrapTextWithPunct',
  'doNotUseEastAsianBreakRules',
  'useWord2002TableStyleRules',
  'growAutofit',
  'useFELayout',
  'useNormalStyleForList',
  'doNotUseIndentAsNumberingTabStop',
  'useAltKinsokuLineBreakRules',
  'allowSpaceOfSameStyleInTable',
  'doNotSuppressIndentation',
  'doNotAutofitConstrainedTables',
  'autofitToFirstFixedWidthCell',
  'underlineTabInNumList',
  'displayHangulFixedWidth',
  'splitPgBreakAndParaMark',
  'doNotVertAlignCellWithSp',
  'doNotBreakConstrainedForcedTable',
  'doNotVertAlignInTxbx',
  'useAnsiKerningPairs',
  'cachedColBalance',
] as const;
