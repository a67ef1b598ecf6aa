/*
 * Turns an error number of the engine into the sentence that the user reads. refusalText asks
 * chartRefusal first, and only if that has no answer does it look the number up in refusals, which
 * leads to a key of the texts. A number without an entry gets errorCommand. The text then passes
 * through strings.format, which puts what the caller gave as cells in the place of {0}. A new
 * error therefore needs three things here: its text, its constant and its entry in refusals.
 */
import { c_oKweError } from '#pravik/common/base/codes/editorNotices.ts';
import { chartRefusal } from '../../../common/main/lib/util/chartRefusals.ts';
import { texts } from '../../../common/main/lib/util/Locale.ts';
import { strings } from '../../../common/main/lib/util/strings.ts';

/**
 * Not all of these tell of a refusal. Texts such as errorGrown, errorStrayed or errorCovered
 * describe a change that has taken place and can be undone, while errorCommand says that the
 * workbook is as it was. A number that reports a finished change thus needs its own entry in
 * refusals, or the fallback would tell the user something false. In errorResult and errorCode the
 * apostrophe right before {0} belongs to the example: for 3/4 the user reads '3/4, just as it is
 * to be typed. The 8,192 in errorLength is written out and follows no constant.
 */
const t = texts('SSE.Controllers.Main', {
  errorCommand: 'That did not work. The workbook is as it was before.',
  errorArray: 'This cell belongs to a formula that fills several cells. Select them all to change them.',
  errorFormulaOfSeveral:
    'One formula fills several of these cells. That works neither in a table nor where rows are sorted or duplicates removed. Write a formula into each row instead, or leave its cells out.',
  errorTable: 'This would tear a table apart. Select whole rows or columns of it.',
  errorTableHeader: 'A table keeps its header and at least one row. To remove it, select all of it.',
  errorTableMerged: 'The cells of a table can’t be merged.',
  errorSeries: 'There is no number to go on from, or no room to go on.',
  errorPlace: 'The cells that the link leads to are not there.',
  errorProtected: 'The cells are protected. To change them, end the protection of the sheet (Review tab).',
  errorWorkbook: 'The list of sheets is protected. To change it, end the protection of the workbook (Review tab).',
  errorPeople:
    'These cells are there for certain people alone. Others can’t change them, or go on with what they may not see.',
  errorFull: 'There is no room: cells at the end of the sheet would be lost.',
  errorMerged: 'This would change only a part of merged cells. Separate them first.',
  errorHidden:
    'A filter hides rows among these cells, and a total of them would lose some. Show all rows first, move the cells without their total, or select the whole list with its headings.',
  errorSeveral:
    'Ranges can only be copied together when they have the same rows or the same columns. Only one can be cut.',
  errorTooMany: 'These are more cells than can be filled at once. Select fewer.',
  errorBrackets: 'The brackets of the formula don’t match.',
  errorOperand: 'A value is missing in the formula.',
  errorArguments: 'A function in the formula has too few or too many values.',
  errorLength: 'The formula is too long: there is room for 8,192 characters.',
  errorCycle:
    'These cells use their own results, so that 0 stands there: {0}. Change the formula or, on the Formulas tab, let formulas use their own results (Iteration).',
  errorEndless: 'These formulas take too long. Their cells keep the values that they had: {0}.',
  errorReplaced:
    'These formulas have errors since their text was replaced: {0}. What they ask for may still have its former name.',
  errorSheetGone:
    'These formulas had some of the deleted cells, and have errors without them: {0}. Undo brings them back.',
  errorGrown: 'These formulas take in the new cells now: {0}. Undo takes that back.',
  errorShort: 'These formulas leave out the new entry: {0}. To include it, change the cell addresses in them.',
  errorAsText:
    'The cell has the format “Text”: totals don’t count this number. To change that, choose another format and type it again.',
  errorTextsInTotal:
    'The numbers in these cells are texts, which totals don’t count: {0}. To change that, type them again as plain numbers. For a whole column without letters, choose Text to columns on the Data tab.',
  errorCurrencies:
    'This total adds up amounts in several currencies as if they were one: {0}. To correct it, convert them first, or add up each currency by itself.',
  errorResult:
    "What you typed is a time or a day now. To keep it as you typed it, type it again with an apostrophe (') before it: '{0}",
  errorAmount: 'What you typed is a text, a day or a time now. If you mean an amount, write it like this: {0}.',
  errorDay: 'What you typed is a text now. If you mean a day, write it like this: {0}.',
  errorZeros:
    "An entry is a number now, without some of its zeros or its plus. To keep them, type it with an apostrophe (') before it.",
  errorCode:
    "What you typed is another number or a day now. To keep it as you typed it, type it again with an apostrophe (') before it: '{0}",
  errorRulesLeft:
    'Some rules of the pasted cells, for colours or for what may be typed, could not come along: they need something that is not in this workbook.',
  errorThousand:
    '“{0}” is less than a thousand now: here, a comma stands before decimals. If you mean thousands, write them without it.',
  errorSpanTorn:
    'These formulas read the same cells on several sheets, and on this one other cells stand there now: {0}. Change the other sheets in the same way, too, and then check the formulas.',
  errorMiscounting:
    'These formulas find a column or a row by its number, and another one has this number now: {0}. Correct the numbers in the formulas.',
  errorStrayed:
    'These formulas have the values of other rows now: {0}. The names beside them are as before. Undo brings back the former order.',
  errorDisordered:
    'These formulas may find wrong values now: {0}. They need the list in its former order. Undo brings that back.',
  errorCovered: 'What was pasted has replaced these cells, which are out of sight: {0}. Undo brings them back.',
  errorValuesLeft:
    'Pictures in cells and linked data can’t come from another workbook. These cells say “#VALUE!” instead: {0}.',
  errorFillingGone:
    'The formula in {0} has gone with the deleted cells. The other ones that it filled are empty now. Undo brings it back.',
  errorWaiting:
    'This workbook works out some formulas only when somebody asks for it. These are out of date: {0}. Press F9, or choose Calculate on the Formulas tab.',
  errorElsewhere:
    'These formulas come from another workbook. They read the cells of this one now, and have other results: {0}. To have the former ones, paste the values alone.',
  errorLeft: 'These cells keep the values that they had, as something that their formulas need is not here: {0}.',
  errorName: 'These cells don’t exist, and no name is written like that.',
  errorChart: 'Select cells with numbers for the chart.',
  errorPivotCell: 'This is a part of a pivot table. Only its labels can be changed by typing.',
  errorPivotPlace: 'A pivot table can’t cover a table, or another pivot table.',
  errorPivotSource:
    'The pivot table can’t be worked out here: its source isn’t in this workbook, is empty, or it uses something unknown. It stays as it is.',
  errorPivotFields:
    'No column of the source is called so any more, and the pivot table is without it: {0}. If you have renamed the column, add it to the pivot table again.',
  errorPivotMoved:
    'The pivot table has other rows or columns than before, so that these formulas read other cells of it: {0}. Check what they are meant to read.',
  errorPivotColumn: 'Each column of the source needs a name in the first row.',
  errorThousands: 'Write numbers in formulas with a comma before their decimals and no points: 1250, or 1,25.',
  errorFormula: "This is no formula. To write it as a text, put an apostrophe (') before it.",
});

/**
 * The codes become plain constants so that they can serve as computed keys in refusals. The
 * numbers are the keys, so two codes with the same number would share one entry, and the later one
 * would win. Here are the refusals that concern tables, formulas over several cells, merged cells
 * and a full sheet. PartOfArray is about changing a cell within such a formula, whereas
 * FormulaOfSeveral below is about a command that can't work with one.
 */
const { PartOfArray, PartOfTable, TableHeader, MergedInTable, SheetIsFull, PastInMergeAreaError } = c_oKweError.ID;
/**
 * The three kinds of protection have separate texts because the way out differs. ProtectedSheet
 * points to the protection of the sheet, ProtectedWorkbook to that of the workbook, and
 * UserProtectedRange names no way out, as its cells are kept for certain people. CannotFillRange
 * leads to errorSeries, which covers both a missing number to start from and missing room.
 */
const { CannotFillRange, FormulaOfSeveral, LinkPlaceMissing, ProtectedSheet, ProtectedWorkbook, UserProtectedRange } =
  c_oKweError.ID;
/**
 * These are about how a formula is written. The first three name what is wrong with it: brackets,
 * a missing value, the count of values. ErrorInFormula is the general case, and its text offers
 * the apostrophe for those who meant no formula at all. FrmlMaxLength and FrmlThousands in the
 * next group are of this kind, too.
 */
const { FrmlParenthesesCorrectCount, FrmlOperandExpected, FrmlWrongCountArgument, ErrorInFormula } = c_oKweError.ID;
/**
 * Except for FrmlThousands, FrmlMaxLength, InvalidName and NoChartData, the texts of this group
 * contain {0}, so whoever reports these errors has to pass the cells along. For FrmlCycle and “A1,
 * B2” the user reads “These cells use their own results, so that 0 stands there: A1, B2.” and then
 * the advice. FrmlFillingGone has {0} in the middle of a sentence about a single formula, so one
 * address fits there and a list does not. NoChartData gets its text from here only if chartRefusal
 * returns nothing for it.
 */
const {
  FrmlCycle,
  FrmlDisordered,
  FrmlEndless,
  FrmlThousands,
  FrmlGrown,
  FrmlElsewhere,
  FrmlLeft,
  FrmlMaxLength,
  FrmlMiscounting,
  FrmlReplaced,
  FrmlSheetGone,
  FrmlShort,
  FrmlSpanTorn,
  FrmlStrayed,
  FrmlWaiting,
  FrmlFillingGone,
  InvalidName,
  NoChartData,
} = c_oKweError.ID;
/**
 * What stands for {0} is not always a list of cells. AmountGone and DayGone need a spelling to
 * suggest, ResultGone, CodeGone and ThousandGone the entry as it was typed, and PivotFieldsGone
 * the names of columns. With ThousandGone and “1,250” the message begins: “1,250” is less than a
 * thousand now. CoveredUnseen, CurrenciesInTotal, PivotCellsMoved, TextsInTotal and ValuesLeft do
 * take cells. The texts of the others have no {0}, so nothing that is passed with them appears.
 */
const {
  AmountGone,
  CodeGone,
  CoveredUnseen,
  CurrenciesInTotal,
  DayGone,
  LockedCellPivot,
  MovedAmongHidden,
  NumberAsText,
  PivotCellsMoved,
  PivotFieldsGone,
  PivotOverlap,
  PivotSource,
  PivotWithoutColumnName,
  SeveralRanges,
  ResultGone,
  RulesLeft,
  TextsInTotal,
  ThousandGone,
  TooManyCells,
  ValuesLeft,
  ZerosGone,
} = c_oKweError.ID;

/** Why a command was refused. */
const refusals: Readonly<Record<number, keyof typeof t>> = {
  [PartOfArray]: 'errorArray',
  [FormulaOfSeveral]: 'errorFormulaOfSeveral',
  [PartOfTable]: 'errorTable',
  [TableHeader]: 'errorTableHeader',
  [MergedInTable]: 'errorTableMerged',
  [SheetIsFull]: 'errorFull',
  [CannotFillRange]: 'errorSeries',
  [ProtectedSheet]: 'errorProtected',
  [ProtectedWorkbook]: 'errorWorkbook',
  [UserProtectedRange]: 'errorPeople',
  [LinkPlaceMissing]: 'errorPlace',
  [PastInMergeAreaError]: 'errorMerged',
  [FrmlParenthesesCorrectCount]: 'errorBrackets',
  [FrmlOperandExpected]: 'errorOperand',
  [FrmlWrongCountArgument]: 'errorArguments',
  [FrmlMaxLength]: 'errorLength',
  [ErrorInFormula]: 'errorFormula',
  [FrmlThousands]: 'errorThousands',
  [FrmlCycle]: 'errorCycle',
  [FrmlEndless]: 'errorEndless',
  [FrmlReplaced]: 'errorReplaced',
  [FrmlSheetGone]: 'errorSheetGone',
  [FrmlSpanTorn]: 'errorSpanTorn',
  [FrmlMiscounting]: 'errorMiscounting',
  [FrmlDisordered]: 'errorDisordered',
  [FrmlStrayed]: 'errorStrayed',
  [FrmlGrown]: 'errorGrown',
  [FrmlShort]: 'errorShort',
  [FrmlFillingGone]: 'errorFillingGone',
  [FrmlWaiting]: 'errorWaiting',
  [FrmlLeft]: 'errorLeft',
  [FrmlElsewhere]: 'errorElsewhere',
  [InvalidName]: 'errorName',
  [NoChartData]: 'errorChart',
  [LockedCellPivot]: 'errorPivotCell',
  [MovedAmongHidden]: 'errorHidden',
  [NumberAsText]: 'errorAsText',
  [PivotFieldsGone]: 'errorPivotFields',
  [PivotCellsMoved]: 'errorPivotMoved',
  [PivotOverlap]: 'errorPivotPlace',
  [PivotSource]: 'errorPivotSource',
  [PivotWithoutColumnName]: 'errorPivotColumn',
  [SeveralRanges]: 'errorSeveral',
  [ResultGone]: 'errorResult',
  [RulesLeft]: 'errorRulesLeft',
  [AmountGone]: 'errorAmount',
  [CodeGone]: 'errorCode',
  [CoveredUnseen]: 'errorCovered',
  [CurrenciesInTotal]: 'errorCurrencies',
  [DayGone]: 'errorDay',
  [TextsInTotal]: 'errorTextsInTotal',
  [ThousandGone]: 'errorThousand',
  [TooManyCells]: 'errorTooMany',
  [ValuesLeft]: 'errorValuesLeft',
  [ZerosGone]: 'errorZeros',
};

/** Why the engine refused a command, by the number of the error. Some name the cells or fields that it is about. */
export const refusalText = (error: number, cells = ''): string =>
  chartRefusal(error) ?? strings.format(t[refusals[error] ?? 'errorCommand'], cells);
