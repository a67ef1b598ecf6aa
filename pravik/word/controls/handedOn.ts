/*
 * Builds one object of forwarding methods out of a list of names. Each method takes the `Content`
 * of whatever object it is called on, calls the method of the same name there with the same
 * arguments and returns its result unchanged. The list drives both the methods and their type, so
 * a name added to it is forwarded and typed at once.
 */
import type { CDocumentContent } from '../content/CDocumentContent.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';

/** What a control around blocks answers just as the text in it does. */
const names = [
  // The cursor
  'MoveCursorToStartPos',
  'MoveCursorToEndPos',
  'MoveCursorToXY',
  'MoveCursorLeft',
  'MoveCursorRight',
  'MoveCursorUp',
  'MoveCursorDown',
  'MoveCursorUpToLastRow',
  'MoveCursorDownToFirstRow',
  'MoveCursorToStartOfLine',
  'MoveCursorToEndOfLine',
  'MoveCursorToCell',
  'MoveCursorLeftWithSelectionFromEnd',
  'MoveCursorRightWithSelectionFromStart',
  'IsCursorAtBegin',
  'IsCursorAtEnd',
  'GetCursorPosXY',
  'CanUpdateTarget',
  'RecalculateCurPos',
  'Get_NearestPos',
  'IsTableBorder',
  'paragraphAt',
  // The selection
  'IsSelectionUse',
  'SetSelectionUse',
  'IsSelectionEmpty',
  'RemoveSelection',
  'SelectAll',
  'StartSelectionFromCurPos',
  'SetSelectionToBeginEnd',
  'Selection_SetEnd',
  'CheckPosInSelection',
  'GetSelectionBounds',
  'getSelectionRects',
  'GetSelectedText',
  'GetSelectionState',
  'SetSelectionState',
  'GetContentPosition',
  'SetContentPosition',
  'GetCurrentParagraph',
  // The text
  'GetText',
  'GetAllParagraphs',
  'GetAllTables',
  'GetAllTablesOnPage',
  'GetAllDrawingObjects',
  'GetAllSectPrParagraphs',
  'CompareDrawingsLogicPositions',
  'FindParagraph',
  'CheckRunContent',
  'Document_CreateFontMap',
  'Document_Get_AllFontNames',
  'RecalculateMinMaxContentWidth',
  'PreDelete',
  'AddNewParagraph',
  'SetApplyToAll',
  'IncreaseDecreaseIndent',
  // Tracked changes
  'AcceptRevisionChanges',
  'RejectRevisionChanges',
  'CollectSelectedReviewChanges',
  'GetRevisionsChangeElement',
  // The layout
  'Get_PageBounds',
  'GetContentBounds',
  'IsEmptyPage',
  'Shift',
  'SaveRecalculateObject',
  'LoadRecalculateObject',
] as const;

/**
 * `as const` keeps the names as literals, so this is a union of them and not plain `string`.
 */
type Name = (typeof names)[number];
/**
 * `Pick` accepts only keys of the element class, so a misspelt name in the list fails to compile
 * here.
 */
type HandedOn = Pick<CDocumentContentElementBase, Name>;

/** The text answers as an element does. */
const answerOf = (content: CDocumentContent): HandedOn => content;

/** Methods that hand the call on to the text. */
export const handedOn = Object.fromEntries(
  names.map((name) => [
    name,
    function (this: { Content: CDocumentContent }, ...args: never[]): unknown {
      // `Content` is read at each call, so a control given another text answers from the new one.
      // That needs `function`: an arrow would not get the control as `this`.
      const answer = answerOf(this.Content);
      // The lookup loses its receiver, which `apply` puts back as the text itself, not the
      // control.
      return (answer[name] as (...args: never[]) => unknown).apply(answer, args);
    },
  ]),
) as unknown as HandedOn;
