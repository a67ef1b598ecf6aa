// What the engine tells the interface: errors, and actions that take a while. Append, never renumber.

/** Errors, and how grave they are. */
export const c_oKweError = {
  ID: {
    /** The editor itself did not come: the document may open at the next try. */
    NotLoaded: -1,
    No: 0,
    Unknown: 1,
    UplImageExt: 2,
    UplImageUrl: 3,
    // Cells that change as a whole only: of a formula that fills several, and of a table.
    PartOfArray: 4,
    PartOfTable: 5,
    TableHeader: 6,
    SheetIsFull: 7,
    // A typed formula can't be read: its brackets don't match, a value is missing, a function has too few or many, or else.
    FrmlParenthesesCorrectCount: 8,
    FrmlOperandExpected: 9,
    FrmlWrongCountArgument: 10,
    ErrorInFormula: 11,
    /** Cells would come over a part of merged ones. */
    PastInMergeAreaError: 12,
    /** A series has nothing to go on with. */
    CannotFillRange: 13,
    MustIntegerOrDecimalNumber: 14,
    /** A link leads to cells that there aren't. */
    LinkPlaceMissing: 15,
    /** Cells, or the list of sheets, are protected against changes. */
    ProtectedSheet: 16,
    ProtectedWorkbook: 17,
    /** A document to compare with, or to take text from: it can't be had, or not be read. */
    OtherDocumentAddress: 18,
    OtherDocumentFile: 19,
    /** Formulas use their own results. */
    FrmlCycle: 20,
    /** Cells are there for certain people alone. */
    UserProtectedRange: 21,
    /** A text names no cells, and can be the name of none. */
    InvalidName: 22,
    /** Cells have nothing that a chart could show. */
    NoChartData: 23,
    /** The cells of sparklines: none are named, the places aren't one row or column, or they are more or fewer than the data. */
    DataRangeError: 24,
    SingleColumnOrRowError: 25,
    LocationOrDataRangeError: 26,
    /** Formulas that take too long keep the values that they had. */
    FrmlEndless: 28,
    /** A chart of two kinds has one series alone. */
    ComboSeriesError: 29,
    /** A chart of prices has other series than the first, the highest, the lowest and the last ones. */
    StockChartError: 30,
    /** A chart has more series, or one of them more points, than files can have. */
    MaxDataSeriesError: 31,
    MaxDataPointsError: 32,
    /** What somebody writes for a part of a series: nothing, cells of a sheet that isn't there, or a block in place of a line. */
    NoValues: 33,
    InvalidReference: 34,
    NoSingleRowCol: 35,
    /** A formula is longer than files can have it. */
    FrmlMaxLength: 39,
    /** A text does not have the format of its form. */
    TextFormWrongFormat: 40,
    /** The place is protected, and open to others or to nobody. */
    EditProtectedRange: 41,
    /** Pivot tables: cells of a report change with it alone, and one can't cover another or a table. */
    LockedCellPivot: 42,
    PivotOverlap: 43,
    /** The source of a pivot table isn't in the workbook, has no rows, or a column without a name. */
    PivotSource: 44,
    PivotWithoutColumnName: 45,
    /** A film or a sound that slides can't have, or none that reaches the others who have them open. */
    MediaFile: 46,
    MediaSize: 47,
    /** Ranges that don’t share their rows or columns can’t be copied together. */
    SeveralRanges: 48,
    /** Cells of a table can't become one. */
    MergedInTable: 49,
    /** Something took a while, and where it was meant to go is no longer in the document. */
    PlaceGone: 50,
    /** More cells than anybody fills at once. */
    TooManyCells: 51,
    /** Pivot tables have lost fields: their sources don't have columns of these names any more. */
    PivotFieldsGone: 52,
    /** Formulas whose text was replaced ask for sheets, names or functions that are not there. */
    FrmlReplaced: 53,
    /** A content control is locked, or keeps what it holds. */
    LockedControl: 54,
    /** Formulas of other sheets have lost their cells with a sheet that was deleted. */
    FrmlSheetGone: 55,
    /** Formulas have taken in new cells by themselves. */
    FrmlGrown: 56,
    /** Formulas keep the values that they had, without what they need: cells of another workbook, or unknown functions. */
    FrmlLeft: 57,
    /** A picture of pasted text stays behind: the clipboard has its name alone. */
    PictureStaysBehind: 58,
    /** A change is none of those that somebody can reject, though changes are tracked. */
    NotTracked: 59,
    /** References tell the number of a paragraph or a caption that has gone. They keep it. */
    NumberGone: 60,
    /** A pivot table has more lines than before, or fewer: formulas that name its cells read others now. */
    PivotCellsMoved: 61,
    /** Copied fields have the keys of others: what is filled in there is filled in here. */
    FieldsShared: 62,
    /** Nobody here can bring some fields of other programs up to date. They keep their results. */
    FieldsLeft: 63,
    /** A filter hides some rows of a block that would be moved, or of its new place. */
    MovedAmongHidden: 64,
    /** Pictures in cells and linked data stay in the workbook from which the cells were copied. */
    ValuesLeft: 65,
    /** Formulas read a place on several sheets, and other cells have come there on one of them. */
    FrmlSpanTorn: 66,
    /** Numbers beside a typed one count in totals; this one is a text, as the format of its cell says. */
    NumberAsText: 67,
    /** Typed digits, such as a telephone number, are a number now, without some of their zeros or their plus. */
    ZerosGone: 68,
    /** A number comes right behind or above cells that formulas read together: they don't count it. */
    FrmlShort: 69,
    /** A typed result, such as 3:1 or 2-1, is a time or a day now. */
    ResultGone: 70,
    /** One formula fills several cells of what would be sorted or become a table. */
    FormulaOfSeveral: 71,
    /** Formulas are out of date, as the workbook works them out only when somebody asks for it. */
    FrmlWaiting: 72,
    /** Formulas went with removed cells, and others that they had filled are empty now. */
    FrmlFillingGone: 73,
    /** A field of a form has taken only a part of what was pasted. */
    FormTextCut: 74,
    /** Formulas find a column or a row by its number, and another one has this number now. */
    FrmlMiscounting: 75,
    /** Among the cells of a new total, some have amounts that are texts: it doesn't count them. */
    TextsInTotal: 76,
    /** Where thousands have points, nobody knows whether 1.250 in a formula is a thousand and some. */
    FrmlThousands: 77,
    /** A form is not sent: what checks its answers could not be loaded. */
    FormUnchecked: 78,
    /** Among amounts, what was typed is a text, a day or a time, such as 4.80 where people write 4,80. */
    AmountGone: 79,
    /** A table of contents or a reference names other pages than those that are printed. */
    ContentsOld: 80,
    /** Of several copied slides, the first one came as a picture, and the others stay behind. */
    SlidesLeft: 81,
    /** Formulas of another workbook read the cells of this one now, and have other results. */
    FrmlElsewhere: 82,
    /** Among days, what was typed is a text, such as 6.12.26 where people write 06/12/2026. */
    DayGone: 83,
    /** References or tables of contents say something else than the text does now. */
    ReferencesOld: 84,
    /** Whoever is in the list meets a condition by which a letter leaves recipients out. */
    NoRecipients: 85,
    /** Drawings came or went in the show, and their group does not, or the other way round. */
    AnimationsLeft: 86,
    /** References say that what they lead to is not in the document. */
    ReferencesLost: 87,
    /** A section has gone into the next one, which has another paper: its text stands on that now. */
    OtherPaper: 88,
    /** A typed code, such as 12E5 or 12/5, is another number or a day now. */
    CodeGone: 89,
    /** References that came with other text tell numbers of places that are not in this document. */
    NumberElsewhere: 90,
    /** Formulas found the nearest value of some cells in order. These were sorted in another way. */
    FrmlDisordered: 91,
    /** Formulas of other sheets stand beside the names of rows that they read no more: these were sorted. */
    FrmlStrayed: 92,
    /** Out of sight, pasted cells have come over others that had something. */
    CoveredUnseen: 93,
    /** Another picture is in the place of one that had an alternative text. */
    AlternativeTextGone: 94,
    /** Links led to slides that did not come along when something was pasted from another presentation. */
    SlideLinksGone: 95,
    /** Pasted into a box or a note, shapes have left their text alone there. */
    ShapesLeft: 96,
    /** A new total adds up amounts in several currencies. */
    CurrenciesInTotal: 97,
    /** A comma stands before decimals here: 12,500 is 12.5 now, and may be meant as a thousand and more. */
    ThousandGone: 98,
    /** Colours or checks of pasted cells stay in their workbook: their rules need something that this one doesn't have. */
    RulesLeft: 99,
    /** A typed number meant an entry of a list that has another one now. References beside it have followed. */
    TypedNumberOld: 100,
  },
  Level: { NoCritical: 0, Critical: 1 },
} as const;

/** Whether the interface only shows an action, or keeps the user from working meanwhile. */
export const c_oKweAsyncActionType = { Information: 0, BlockInteraction: 1 } as const;

export const c_oKweAsyncAction = {
  Open: 0,
  Save: 1,
  Print: 2,
  LoadImage: 12,
  UploadImage: 13,
  Paste: 50,
  Layout: 51,
  CheckForm: 52,
} as const;

/** What the pointer is over, and which part of a document somebody else holds. */
export const c_oKweMouseMoveDataTypes = {
  Common: 0,
  Hyperlink: 1,
  LockedObject: 2,
  Placeholder: 3,
  Footnote: 4,
  Comment: 5,
  Form: 6,
} as const;
export const c_oKweMouseMoveLockedObjectType = { Common: 0, Header: 1, Footer: 2 } as const;

/** What the engine asks the user before it goes on. */
export const c_oKweConfirm = {
  ConfirmReplaceRange: 0,
  ConfirmMaxChangesSize: 2,
  ConfirmSortOthers: 3,
  ConfirmEditSigned: 4,
} as const;

/** What cells are asked for: a place for data, so far. */
export const c_oKweSelectionDialogType = { Chart: 1 } as const;

/** What the selection can be in. */
export const c_oKweTypeSelectElement = {
  Paragraph: 0,
  Table: 1,
  Image: 2,
  Header: 3,
  Hyperlink: 4,
  SpellCheck: 5,
  Shape: 6,
  Chart: 7,
  Slide: 8,
  PivotTable: 9,
  Slicer: 10,
  Cells: 11,
} as const;

/** Whose changes are marked in the text: those of all since it was opened, those that came last, or nobody's. */
export const c_oKweCollaborativeMarksShowType = { All: 0, None: 1, LastChanges: 2 } as const;
export type MarksShowType = (typeof c_oKweCollaborativeMarksShowType)[keyof typeof c_oKweCollaborativeMarksShowType];
