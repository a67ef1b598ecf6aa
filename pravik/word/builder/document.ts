/*
 * Adds to ApiDocument the methods that concern a whole document: styles, numbering, sections,
 * search, bookmarks, statistics, tables of contents, equations, comments, controls and forms. They
 * work on the Document that the wrapper holds, and hand styles, sections, ranges and controls back
 * in Api classes rather than as the editor's own objects. GetRangeBySelect, GetBookmarkRange,
 * AddMathEquation and AddComment depend on the live selection, so they call giveSelectionBack
 * before they read or change it. Input that can't be used gives null, false or an empty list, in
 * some cases with a logged message.
 */
import { c_oKweMultiLevelNumbering as lists } from '../../common/base/codes/numberingFormats.ts';
import { anything, called, flag, oneOf, options, text, writtenText } from '../../common/builder/arguments.ts';
import { colorOrNone, givenColor } from '../../common/builder/color.ts';
import { logError } from '../../common/builder/run.ts';
import { addWrapperMethods, methodFor } from '../../common/builder/wrapper.ts';
import type { CComment } from '../annotations/CComment.ts';
import type { CCommentData } from '../annotations/CCommentData.ts';
import { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { CDocument } from '../document/CDocument.ts';
import { CDocumentStatistics } from '../document/statistics.ts';
import type { CComplexField } from '../fields/CComplexField.ts';
import { SectPr } from '../sections/SectPr.ts';
import { ApiComment, commentArguments, private_CreateCommentData } from './comments.ts';
import {
  ApiDocument,
  ApiParagraph,
  ApiSection,
  private_GetLogicDocument,
  ToApiContentControl,
  ToApiForm,
} from './frame.ts';
import { documentToJson } from './json.ts';
import { ApiNumbering } from './numbering.ts';
import { foundRanges, isInDocument, searchArguments, searchSettings } from './paragraph.ts';
import { ApiParaPr } from './paraPr.ts';
import { giveSelectionBack } from './personsSelection.ts';
import { ApiRange } from './range.ts';
import { allSections, continueSection } from './section.ts';
import { documentServices } from './services.ts';
import { createStyle, findStyle, styleTypes } from './style.ts';
import { ApiTextPr } from './textPr.ts';
import { inputType, styleNamed } from './values.ts';

/** Signs that people can't type, by the codes for them in replacements. */
const codes: readonly (readonly [sign: string, code: string])[] = [
  ['\t', '^t'],
  ['\v', '^l'],
  ['\f', '^m'],
  ['\u000e', '^n'],
  ['\u001e', '^~'],
];
/**
 * The codes are put in one after the other over the whole text: a tab between "a" and "b" gives
 * "a^tb". SearchAndReplace needs this for its replacement text; what it searches for goes without
 * it.
 */
const withCodes = (value: string): string => codes.reduce((coded, [sign, code]) => coded.replaceAll(sign, code), value);

/**
 * The keys are the words a script passes, the values the names of methods. GetDefaultStyle calls
 * the one it gets on Styles, so a value here must name a method there that takes no arguments.
 */
const defaultStyles = {
  paragraph: 'Get_Default_Paragraph',
  table: 'Get_Default_Table',
  run: 'GetDefaultCharacter',
  numbering: 'Get_Default_Numbering',
} as const;

/** What is selected, as a range. The person's own selection counts, not what a command has selected for itself. */
function rangeOfSelection(): ApiRange | null {
  // Reads the selection as it is now and doesn't bring back the person's own; callers do that
  // beforehand.
  const content = private_GetLogicDocument().getTargetContent();
  if (!content.IsSelectionUse()) return null;
  const [first, last] = [content.GetContentPosition(true, true), content.GetContentPosition(true, false)];
  // Needed where the selection lies within one element. Without a paragraph to ask, it counts as
  // made forwards.
  const direction = content.GetCurrentParagraph(false, null, { FirstInSelection: true })?.GetSelectDirection() ?? 1;
  const { StartPos, EndPos } = content.Selection;
  // Equal indexes say nothing of the direction, so the paragraph decides then. Different ones do:
  // a selection drawn from element 5 up to element 2 is backward, and its two ends are swapped so
  // that the range still runs from the earlier to the later.
  const isForward = StartPos === EndPos ? direction > 0 : StartPos < EndPos;
  // An end needs a position at least two entries deep; if either is shallower, there is no range.
  return first.length > 1 && last.length > 1 ? new ApiRange(isForward ? first : last, isForward ? last : first) : null;
}

/**
 * A null comment marks a reply: it gets IsAnswer true and goes without QuoteText and IsSolved. A
 * missing time gives an empty Date, and a UTC time that isn't a number gives 0.
 */
function reportOf(data: CCommentData, comment: CComment | null): Record<string, unknown> {
  const entry = {
    IsAnswer: !comment,
    CommentMessage: data.GetText(),
    // The author's own clock, whatever zone this is.
    Date: data.m_sTime ? new Date(Number(data.m_sTime)).toLocaleString(undefined, { timeZone: 'UTC' }) : '',
    DateUTC: Number.parseInt(data.m_sQVTime, 10) || 0,
  };
  return comment ? { ...entry, QuoteText: comment.GetQuoteText() ?? '', IsSolved: data.IsSolved() } : entry;
}

/** Brings tables of contents up to date, one after the other; false at the first place for one that has none. */
function updateTables(document: CDocument, tables: readonly object[], isOnlyPages: boolean): boolean {
  // Collects the fields that were updated, for the second pass over the page numbers.
  const fields: CComplexField[] = [];
  for (const table of tables) {
    // A table of contents comes either inside a block control, which is asked for its field, or as
    // the field itself.
    const field = table instanceof CBlockLevelSdt ? table.GetInnerTableOfContents() : (table as CComplexField);
    // Stops here, but the tables before this one stay updated.
    if (!field) return false;
    document.UpdateTablesOfContents(isOnlyPages, field);
    fields.push(field);
  }
  // A table that has grown moves the pages that those before it tell.
  if (!isOnlyPages && fields.length > 1) for (const field of fields) document.UpdateTablesOfContents(true, field);
  // An empty list gets here too, so a document without such tables counts as done.
  return true;
}

/**
 * Within this module the name stands for the maker of typed methods and hides the browser's global
 * document.
 */
const document = methodFor<ApiDocument>();
const replacement = options('{ searchString: string; replaceString: string | number; matchCase?: boolean }');
/**
 * Shared by the two lookups by tag. Both answer an empty tag with an empty list, so controls that
 * have no tag are not found that way, and both compare the whole tag with its case.
 */
const tag = text('');

addWrapperMethods('ApiDocument', ApiDocument, 'document', {
  ToJSON: document(
    [
      called('hasTextPr', flag(false)),
      called('hasParaPr', flag(false)),
      called('hasTheme', flag(false)),
      called('hasSection', flag(false)),
      called('hasNumbering', flag(false)),
      called('hasStyles', flag(false)),
    ],
    (_own, ...parts) => documentToJson(...parts),
  ),
  CreateStyle: document([text(), oneOf<number>(styleTypes, styleTypes.paragraph)], (_own, name, type) =>
    createStyle(name, type),
  ),
  GetStyle: document([text()], (_own, name) => styleNamed(findStyle(name)?.Id)),
  GetDefaultStyle: document([oneOf(defaultStyles)], ({ Document: { Styles } }, name) => styleNamed(Styles?.[name]())),
  /** The formatting that all text starts from. */
  GetDefaultTextPr: document(
    [],
    ({ Document: { Styles } }) =>
      new ApiTextPr(Styles!.Default.TextPr.Copy(), { set: (textPr) => Styles!.Set_DefaultTextPr(textPr.Copy()) }),
  ),
  GetDefaultParaPr: document(
    [],
    ({ Document: { Styles } }) =>
      new ApiParaPr(Styles!.Default.ParaPr.Copy(), { set: (paraPr) => Styles!.Set_DefaultParaPr(paraPr.Copy()) }),
  ),
  CreateNumbering: document(
    [oneOf<number>({ bullet: lists.Bullet, numbered: lists.Numbered })],
    ({ Document }, kind) => {
      const num = Document.GetNumbering().CreateNum();
      num.CreateDefault(kind);
      return new ApiNumbering(num);
    },
  ),
  GetSections: document([], allSections),
  CreateSection: document([anything()], ({ Document }, given) => {
    // Anything but a paragraph becomes null and is logged, as is a paragraph outside the document.
    // One that already ends a section is refused without a message.
    const end = given instanceof ApiParagraph ? given.Paragraph : null;
    if (!end) logError('Parameter is invalid.');
    else if (!isInDocument(end)) logError('Paragraph must be in a document.');
    if (!end || !isInDocument(end) || end.Get_SectionPr()) return null;
    // The section is looked up before the paragraph gets settings of its own, while it still
    // belongs to the old one. The new section ends with this paragraph and the old one goes on
    // behind it. Its settings are a copy, so that changing one section leaves the other alone.
    const old = Document.SectionsInfo.GetSectPrByElement(end);
    const made = new SectPr(Document);
    made.Copy(old);
    continueSection(old, made.Type);
    end.Set_SectionPr(made);
    return new ApiSection(made);
  }),
  SearchAndReplace: document([replacement], ({ Document }, given) => {
    const { searchString, matchCase } = given;
    // A number is accepted here as well as text; undefined means that the value can't be written
    // and refuses the call.
    const replaceString = writtenText(given['replaceString']);
    if (typeof searchString !== 'string' || replaceString === undefined || !searchString) {
      logError('SearchAndReplace needs an object with searchString and replaceString; nothing is done');
      return false;
    }
    const { SearchEngine: engine } = Document;
    // Drops the results of an earlier search, so that these can't be counted or replaced with the
    // new ones.
    engine.Clear();
    // Case matters unless the script passes false: leaving matchCase out is the same as true.
    const { Count } = Document.Search(searchSettings(searchString, matchCase !== false));
    // Finding nothing counts as success, and nothing is replaced then.
    return Count === 0 || Document.ReplaceSearchElement(withCodes(replaceString), true, null, false);
  }),
  Search: document(
    searchArguments,
    ({ Document }, sought, isMatchCase) => {
      // Runs before the check for empty text, so an empty search still clears the results of the
      // last one.
      Document.SearchEngine.Clear();
      if (!sought) return [];
      return [...Document.Search(searchSettings(sought, isMatchCase)).GetElementsMap()].flatMap(foundRanges);
    },
    { refused: [] },
  ),
  GetRangeBySelect: document([], ({ Document }) => {
    giveSelectionBack(Document);
    return rangeOfSelection();
  }),
  GetBookmarkRange: document([text()], ({ Document }, name) => {
    const { BookmarksManager: manager } = Document;
    if (!manager.HaveBookmark(name) || manager.IsHiddenBookmark(name) || manager.IsInternalUseBookmark(name))
      return null;
    // The order matters: the person's selection comes back first, so that it is what gets saved.
    // The bookmark is then selected, read as a range while it is the live selection, and the saved
    // state is loaded again.
    giveSelectionBack(Document);
    const state = Document.SaveDocumentState(false);
    Document.GoToBookmark(name, true);
    const range = rangeOfSelection();
    Document.LoadDocumentState(state);
    return range;
  }),
  GetStatistics: document([], ({ Document }) => {
    // People may be waiting for a count of their own.
    const statistics = new CDocumentStatistics(Document);
    // Pages are counted from the layout, which therefore has to be up to date first.
    Document.RecalculateAllAtOnce();
    // Every paragraph adds to the same statistics object, those nested in an element included.
    for (const element of Document.getCountedElements(false))
      for (const one of element.GetAllParagraphs({ All: true })) one.CollectDocumentStatistics(statistics);
    return {
      PageCount: Document.Pages.length,
      WordsCount: statistics.Words,
      ParagraphCount: statistics.Paragraphs,
      SymbolsCount: statistics.SymbolsWOSpaces,
      SymbolsWSCount: statistics.SymbolsWhSpaces,
    };
  }),
  ForceRecalculate: document([], ({ Document }) => {
    Document.RecalculateAllAtOnce();
    return true;
  }),
  UpdateAllTOC: document([flag(false)], ({ Document }, isOnlyPages) => {
    // The tables tell page numbers, so the layout is brought up to date before they are.
    Document.RecalculateAllAtOnce();
    return updateTables(Document, Document.GetAllTablesOfContentsInDoc(), isOnlyPages);
  }),
  UpdateAllTOF: document([flag(false)], ({ Document }, isOnlyPages) =>
    updateTables(Document, Document.tablesOfContents(false), isOnlyPages),
  ),
  AddMathEquation: document([text(''), text('unicode')], ({ Document }, value, form) => {
    giveSelectionBack(Document);
    // The equation takes the place of what is selected.
    if (Document.IsSelectionUse()) Document.onTarget('Remove', 1, false, true, true);
    // That of an earlier call has the cursor: the new one stands behind it.
    Document.GetCurrentMath()?.MoveCursorOutsideElement(false);
    // From here on the current equation is the new one, which is why it is asked for again before
    // the text is converted.
    Document.insertEquation();
    const equation = Document.GetCurrentMath();
    equation?.ConvertView(false, inputType(form), value);
    return equation !== null;
  }),

  ...documentServices,

  // Comments, review, controls and forms

  GetCommentsReport: document([], ({ Document }) => {
    // Without a prototype, an author called "constructor" gets a list like anyone else; on a plain
    // object the inherited member would be found and push would fail.
    const report: Record<string, object[]> = Object.create(null);
    const add = (data: CCommentData, comment: CComment | null): void => {
      report[data.m_sUserName] ??= [];
      report[data.m_sUserName]!.push(reportOf(data, comment));
      // Replies are filed under their own author. If A comments and B answers, A's list gets the
      // comment and B's the answer.
      for (const reply of data.m_aReplies) add(reply, null);
    };
    for (const comment of Object.values(Document.Comments.GetAllComments())) add(comment.GetData(), comment);
    return report;
  }),
  AddComment: document(commentArguments, ({ Document }, ...said) => {
    // Has to come before CanAddComment, so that its answer and the new comment concern the same
    // selection.
    giveSelectionBack(Document);
    return new ApiComment(Document.AddComment(private_CreateCommentData(...said), !Document.CanAddComment()));
  }),
  GetContentControlsByTag: document([tag], ({ Document }, sought) =>
    sought
      ? Document.GetAllContentControls()
          .filter((control) => control.GetTag() === sought)
          .flatMap((control) => ToApiContentControl(control) ?? [])
      : [],
  ),
  GetFormsByTag: document([tag], ({ Document }, sought) =>
    sought
      ? Document.GetAllContentControls()
          .filter((control) => control.IsForm() && control.GetTag() === sought)
          .flatMap((control) => ToApiForm(control as CInlineLevelSdt) ?? [])
      : [],
  ),
  GetFormsByKey: document([text('')], ({ Document: { FormsManager: manager } }, key) => {
    if (!key) return [];
    const isRadio = (form: CInlineLevelSdt): boolean => form.IsRadioButton();
    const forms = manager.GetAllFormsByKey(key) as CInlineLevelSdt[];
    // The key is tried as that of a radio group just where no form at all has it. The length is
    // taken before filtering: a key held by one text field and two radio buttons gives the text
    // field, and one held by radio buttons alone gives an empty list.
    const found = forms.length
      ? forms.filter((form) => !isRadio(form))
      : (manager.GetRadioButtons(key) as CInlineLevelSdt[]);
    return found.flatMap((form) => ToApiForm(form) ?? []);
  }),
  SetFormsHighlight: document(colorOrNone, ({ Document }, ...given) => {
    // Turning the highlight off is told by an undefined red value; green and blue are passed on
    // all the same.
    const { r, g, b, flag: isOff } = givenColor(...given);
    Document.SetSpecialFormsHighlight(isOff ? undefined : r, g, b);
    return true;
  }),
  SetControlsHighlight: document(colorOrNone, ({ Document }, ...given) => {
    const { r, g, b, flag: isOff } = givenColor(...given);
    // Here showing and colour are set apart: turning the highlight off leaves the colour as it
    // was.
    Document.SetSdtGlobalShowHighlight(!isOff);
    if (!isOff) Document.SetSdtGlobalColor(r, g, b);
    return true;
  }),
});
