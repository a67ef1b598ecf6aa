import { numbered } from './numbered.ts';

// The binary of a text document: content controls and forms.

export const c_oSerSdt = numbered(
  'Pr',
  'EndPr',
  'Content',
  'RPr',
  'Alias',
  'Tag',
  'Id',
  'Label',
  'Lock',
  'Placeholder',
  'Temporary',
  'ShowingPlcHdr',
  'TabIndex',
  'DataBinding',
  'PrefixMappings',
  'StoreItemID',
  'XPath',
  'StoreItemCheckSum',
  'Appearance',
  'Color',
  'ColorTheme',
  'BorderColor',
  'ShdColor',
  // Kinds of controls. Those without a word have no body.
  'Equation',
  'Picture',
  'RichText',
  'Text',
  'TextMultiLine',
  'Citation',
  'Bibliography',
  'Group',
  'RepeatingSection',
  'RepeatingSectionItem',
  'SectionTitle',
  'DoNotAllowInsertDeleteSection',
  'ComboBox',
  'DropDownList',
  'SdtListItem',
  'DisplayText',
  'Value',
  'LastValue',
  'Date',
  'FullDate',
  'Calendar',
  'DateFormat',
  'Lid',
  'StoreMappedDataAs',
  'DocPartObj',
  'DocPartList',
  'DocPartCategory',
  'DocPartGallery',
  'DocPartUnique',
  'Checkbox',
  'CheckboxChecked',
  'CheckboxCheckedFont',
  'CheckboxCheckedVal',
  'CheckboxUncheckedFont',
  'CheckboxUncheckedVal',
  'CheckboxGroupKey',
  // Forms.
  'FormPr',
  'FormPrKey',
  'FormPrLabel',
  'FormPrHelpText',
  'FormPrRequired',
  'FormPrBorder',
  'FormPrShd',
  'FormPrRoleName',
  'VelformMaster',
  'ComplexFormPr',
  'ComplexFormPrType',
  'TextFormPr',
  'TextFormPrComb',
  'TextFormPrCombWidth',
  'TextFormPrCombSym',
  'TextFormPrCombFont',
  'TextFormPrCombWRule',
  'TextFormPrMaxCharacters',
  'TextFormPrCombBorder',
  'TextFormPrAutoFit',
  'TextFormPrMultiLine',
  'TextFormPrFormat',
  'TextFormPrFormatType',
  'TextFormPrFormatVal',
  'TextFormPrFormatSymbols',
  'PictureFormPr',
  'PictureFormPrScaleFlag',
  'PictureFormPrLockProportions',
  'PictureFormPrRespectBorders',
  'PictureFormPrShiftX',
  'PictureFormPrShiftY',
  'PictureFormPrSignature',
  // In a data binding: formatted text stands there as a document of its own.
  'RichData',
  // The control holds something else by now: whoever writes the file brings the data up to date.
  'DataIsOlder',
);

/** What may be typed into a text form. */
export const TextFormFormatType = { None: 0, Digit: 1, Letter: 2, Mask: 3, RegExp: 4 } as const;
/** How the stored width of the cells of a comb is meant. */
export const CombFormWidthRule = { Auto: 0, AtLeast: 1, Exact: 2 } as const;
/** When the picture of a form is scaled to its frame. */
export const c_oKwePictureFormScaleFlag = { Always: 0, Never: 1, Bigger: 2, Small: 3 } as const;
/** What forms within a form make up together. */
export const ComplexFormType = { Custom: 0, Telephone: 1, Email: 2, LabeledCheckBox: 3 } as const;

/** The table of those who fill in the forms of a document. */
export const FormRoles = numbered('Role', 'Name', 'Color');

/** What a control does not let people do. */
export const c_oKweSdtLockType = numbered('ContentLocked', 'SdtContentLocked', 'SdtLocked', 'Unlocked');
export const c_oKweSdtAppearance = { Frame: 1, Hidden: 2, Tags: 3 } as const;
/** Around blocks, or within a paragraph. */
export const c_oKweSdtLevelType = numbered('Block', 'Inline');
/** What a control is to those who fill it. */
export const c_oKweContentControlSpecificType = {
  None: 0,
  CheckBox: 1,
  Picture: 2,
  ComboBox: 3,
  DropDownList: 4,
  DateTime: 5,
  TOC: 6,
  Signature: 7,
  Complex: 8,
} as const;
/** The building blocks that empty controls show unless they have some of their own. */
export const c_oKweDefaultPlaceholderName = {
  Text: 'DefaultPlaceholder_TEXT',
  List: 'DefaultPlaceholder_LIST',
  DateTime: 'DefaultPlaceholder_DATE',
  Equation: 'DefaultPlaceholder_EQUATION',
  TextForm: 'DefaultPlaceholder_TEXTFORM',
  TextVelform: 'DefaultPlaceholder_FORM_TEXT',
  ListVelform: 'DefaultPlaceholder_FORM_LIST',
  DateVelform: 'DefaultPlaceholder_FORM_DATE',
  SignatureVelform: 'DefaultPlaceholder_FORM_SIGNATURE',
} as const;
export const c_oKweCalendarType = numbered(
  'gregorian',
  'gregorianArabic',
  'gregorianMeFrench',
  'gregorianUs',
  'gregorianXlitEnglish',
  'gregorianXlitFrench',
  'hebrew',
  'hijri',
  'japan',
  'korea',
  'none',
  'saka',
  'taiwan',
  'thai',
  'umalqura',
);
export const DateStorage = numbered('text', 'date', 'dateTime');

/** The galleries that building blocks stand in. */
export const c_oKweDocPartGallery = numbered(
  'any',
  'autoTxt',
  'bib',
  'coverPg',
  'custAutoTxt',
  'custBib',
  'custCoverPg',
  'custEq',
  'custFtrs',
  'custHdrs',
  'custom1',
  'custom2',
  'custom3',
  'custom4',
  'custom5',
  'custPgNum',
  'custPgNumB',
  'custPgNumMargins',
  'custPgNumT',
  'custQuickParts',
  'custTblOfContents',
  'custTbls',
  'custTxtBox',
  'custWatermarks',
  'default',
  'docParts',
  'eq',
  'ftrs',
  'hdrs',
  'pgNum',
  'pgNumB',
  'pgNumMargins',
  'pgNumT',
  'placeholder',
  'tblOfContents',
  'tbls',
  'txtBox',
  'watermarks',
);
/** What a building block is for. */
export const c_oKweDocPartType = {
  None: 0,
  Normal: 1,
  AutoExp: 2,
  Toolbar: 4,
  Speller: 8,
  FormFld: 16,
  BBPlcHolder: 32,
} as const;
export const c_oKweDocPartBehavior = { Content: 1, P: 2, Pg: 4 } as const;
