import { c_oKweRelativeFromH, c_oKweRelativeFromV } from '../../common/base/codes/binary/documentDrawings.ts';
import { hdrftr_Footer, hdrftr_Header } from '../../common/base/codes/binary/documentProperties.ts';
import {
  historydescription_Document_AddLetter,
  historydescription_Document_EnterButton,
  historydescription_Document_SetHyperlink,
  historydescription_Presentation_AddDrawing,
} from '../../common/base/codes/historyDescriptions.ts';
import { break_Page } from '../../common/base/codes/paraItems.ts';
import {
  argument,
  flag,
  ifGiven,
  list,
  oneOf,
  options,
  text,
  whole,
  wrapped,
  written,
} from '../../common/builder/arguments.ts';
import { addWrapperMethods, methodFor, Wrapper } from '../../common/builder/wrapper.ts';
import { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { CRFonts } from '../../common/formatting/text/CRFonts.ts';
import { createShape } from '../../common/shapes/create/createShape.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { c_oKweChangeTextCaseType as Case } from '../../common/text/textCase.ts';
import type { CDocument } from '../document/CDocument.ts';
import { docpostype_Content } from '../document/elementTypes.ts';
import type { ListDescription } from '../numbering/listDescriptions.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CRunBreak } from '../run/elements/CRunBreak.ts';
import { mostCells } from '../table/tableStructure.ts';
import { GetApiDrawing } from './drawingClasses.ts';
import { drawingKey, drawingsByKeys } from './drawingKeys.ts';
import { emus, size } from './drawingMethods.ts';
import { ApiDrawing, ApiSection, ApiStyle, holderOf, private_GetLogicDocument } from './frame.ts';
import { linkArguments, linkSettings } from './links.ts';
import { shapePreset } from './newDrawings.ts';
import { ApiParaPr } from './paraPr.ts';
import { giveSelectionBack } from './personsSelection.ts';
import { positionOf } from './range.ts';
import { sectionBreaks } from './section.ts';
import { cursorPlace, movedBy, runPlaceAt, signs, type TextPlace, textPlaceOf, totalOf } from './textPlaces.ts';
import { settersOfText } from './textPr.ts';
import { asRecorded, setParaPr } from './values.ts';

/** The person's cursor with what is selected. Scripts do there what people do, and leave it where that ends. */
export class ApiCursor extends Wrapper {}

/** The document, with the cursor where the person or this script has put it. */
export function documentAtCursor(): CDocument {
  const document = private_GetLogicDocument();
  giveSelectionBack(document);
  return document;
}

const breaks = new RegExp(`([${Object.values(signs).join('')}])`);

function type(document: CDocument, part: string): boolean {
  if (part === signs.paragraph)
    return document.edit(historydescription_Document_EnterButton, () => void document.onTarget('AddNewParagraph'));
  if (part === signs.page) return document.addAtCursor(new CRunBreak(break_Page));
  const letters = part === signs.line ? '\n' : part;
  return document.edit(historydescription_Document_AddLetter, () => void document.onTarget('EnterText', letters));
}

/** Puts the cursor elsewhere in its text, and selects what lies between on request. */
function moveTo(isSelecting: boolean, find: (from: TextPlace, paragraphs: CDocument) => TextPlace | null): boolean {
  const document = documentAtCursor();
  const at = cursorPlace(document);
  const from = at && textPlaceOf(at.content, at.head);
  const to = from && find(from, document);
  const place = to && runPlaceAt(at.content, to);
  if (!place) return false;
  if (isSelecting) {
    at.content.SetSelectionByContentPositions(positionOf(at.anchor), positionOf(place));
    return true;
  }
  document.RemoveSelection();
  place.run.SetThisElementCurrentInParagraph();
  place.run.GetParagraph()!.Document_SetThisElementCurrent(false);
  place.run.State.ContentPos = place.index;
  return true;
}

type TableCommand = Parameters<CDocument['EditTable']>[0];
/** What scripts may do with the table at the cursor. */
const tableCommands = Object.fromEntries(
  (
    [
      'AddTableRow',
      'AddTableColumn',
      'MergeTableCells',
      'SplitTableCells',
      'SplitTable',
      'DistributeTableCells',
      'RemoveTableRow',
      'RemoveTableColumn',
      'RemoveTableCells',
      'RemoveTable',
    ] as const
  ).map((name) => [name, name]),
);

const cases: Readonly<Record<string, Case>> = {
  sentence: Case.SentenceCase,
  lower: Case.LowerCase,
  upper: Case.UpperCase,
  capitalize: Case.CapitalizeWords,
  toggle: Case.ToggleCase,
};
export const wordOfCase = (kind: unknown): string | undefined =>
  Object.keys(cases).find((word) => cases[word] === kind);

const optionOrNone = argument(
  'boolean | number',
  (value) => (typeof value === 'boolean' || (Number.isInteger(value) && Number(value) <= 63) ? value : undefined),
  undefined as unknown,
);

export const drawingsOfText = (document: CDocument): readonly CGraphicObjectBase[] =>
  document.GetAllDrawingObjects().flatMap(({ GraphicObj }) => GraphicObj ?? []);

const side = whole(-1, 1, 0);
const paragraphAtCursor = (): Paragraph | null => documentAtCursor().GetCurrentParagraph(true);

const cursor = methodFor<ApiCursor>();
const refused = { refused: false };

addWrapperMethods('ApiCursor', ApiCursor, 'cursor', {
  /** A new line in the text begins a new paragraph. */
  EnterText: cursor(
    [written()],
    (_own, value) => {
      const document = documentAtCursor();
      const drawings = document.getGraphicController(document.CurPage);
      if (drawings?.hasDrawings()) drawings.startEditTextCurrentShape();
      return value
        .split(breaks)
        .filter(Boolean)
        .every((part) => type(document, part));
    },
    refused,
  ),
  /** Removes what is selected; else so many letters behind the cursor, or before it where the number is negative. */
  Remove: cursor([ifGiven(whole(undefined, undefined, -1))], (_own, count) => {
    const document = documentAtCursor();
    const drawings = document.getGraphicController(document.CurPage);
    if (drawings?.hasDrawings()) return drawings.removePart() || drawings.remove();
    // No text has more to remove than its letters.
    const most = Math.min(Math.abs(count), totalOf(document.getTargetContent()));
    const times = document.IsSelectionUse() ? 1 : most;
    for (let done = 0; done < times; done++) if (!document.removeAtCursor(Math.sign(count), false)) return false;
    return true;
  }),
  /** The word with the cursor; of it what stands before the cursor (-1) or behind it (1). */
  GetCurrentWord: cursor([side], (_own, part) => paragraphAtCursor()?.GetCurrentWord(part) ?? ''),
  ReplaceCurrentWord: cursor(
    [side, written()],
    (_own, part, next) => documentAtCursor().ReplaceCurrentWord(part, next),
    refused,
  ),
  GetCurrentSentence: cursor([side], (_own, part) => paragraphAtCursor()?.GetCurrentSentence(part) ?? ''),
  ReplaceCurrentSentence: cursor(
    [side, written()],
    (_own, part, next) => documentAtCursor().ReplaceCurrentSentence(part, next),
    refused,
  ),
  Move: cursor([whole(), flag(false)], (_own, letters, isSelecting) =>
    moveTo(isSelecting, (from, document) => movedBy(document.getTargetContent(), from, letters)),
  ),
  /** Goes so many paragraphs on, or back, to a letter of that one. */
  MoveToParagraph: cursor([whole(), whole(0, undefined, 0), flag(false)], (_own, step, letter, isSelecting) =>
    moveTo(isSelecting, ({ paragraph }) => ({ paragraph: paragraph + step, letter })),
  ),

  ...settersOfText<ApiCursor>((own, { FontFamily, ...values }) => {
    const chosen = FontFamily?.Name ? { RFonts: CRFonts.chosen(FontFamily.Name) } : values;
    return documentAtCursor().FormatText(chosen) ? own : null;
  }),
  ClearFormatting: cursor([], () => documentAtCursor().ClearFormatting()),
  /** Formats the selected paragraphs, each of which keeps what a script doesn't set. */
  GetParaPr: cursor([], () => {
    const document = documentAtCursor();
    return new ApiParaPr(new CParaPr(), {
      set: (given) =>
        document.FormatParagraphs(() => {
          for (const paragraph of document.getSelectedParagraphs()) {
            const paraPr = paragraph.Pr.Copy();
            paraPr.Merge(given);
            setParaPr(paragraph, paraPr);
          }
        }),
      getCompiled() {
        const shown = document.onTarget('GetCalculatedParaPr');
        return shown && asRecorded(shown, shown.Bidi === true);
      },
    });
  }),
  SetStyle: cursor(
    [wrapped([ApiStyle])],
    (_own, { Style }) => {
      if (Style.Name) documentAtCursor().ApplyStyle(Style.Name);
      return Boolean(Style.Name);
    },
    refused,
  ),
  /** Makes a list of the selected paragraphs, or none: "bullet", "number" and "remove", with its levels if given. */
  SetList: cursor([options()], (_own, description) => {
    documentAtCursor().SetList(description as unknown as ListDescription);
    return true;
  }),

  SetListLevel: cursor([whole(0, 8)], (_own, level) => {
    documentAtCursor().SetListLevel(level);
    return true;
  }),

  AddTable: cursor(
    [whole(1, 63), whole(1, 32_767)],
    (_own, columns, rows) => columns * rows <= mostCells && documentAtCursor().AddTable(columns, rows),
    refused,
  ),
  ChangeTable: cursor(
    [oneOf<string>(tableCommands), optionOrNone, optionOrNone],
    (_own, name, ...values) => {
      const document = documentAtCursor();
      // People have a new table before them, as wide as its place is, when they change it.
      if (document.getTargetContent().getCurrentTable()?.WidthRange === 0) document.RecalculateAllAtOnce();
      return document.EditTable(name as TableCommand, ...(values as unknown as []));
    },
    refused,
  ),
  /** On from the last cell there is a new row. */
  MoveToCell: cursor([flag(true)], (_own, isNext) => documentAtCursor().onTabKey(!isNext)),
  AddHyperlink: cursor([text(''), ...linkArguments], (_own, shown, ...given) => {
    const settings = linkSettings(...given);
    if (!settings) return false;
    settings.put_Text(shown || null);
    const document = documentAtCursor();
    return document.edit(
      historydescription_Document_SetHyperlink,
      () => void document.onTarget('AddHyperlink', settings),
    );
  }),

  /** Writes the selected letters, or the word with the cursor, in another case. */
  ChangeTextCase: cursor([oneOf<Case>(cases)], (_own, kind) => documentAtCursor().ChangeTextCase(kind), refused),

  /** A new shape, or text box, on the current page. It is selected then. */
  AddShape: cursor(
    [shapePreset(), emus, emus, size, size],
    (_own, preset, x, y, width, height) => {
      const document = documentAtCursor();
      const drawings = document.getGraphicController(document.CurPage);
      if (!drawings) return false;
      const { drawingObjects: surface } = drawings;
      const shape = createShape(preset, { x, y, width, height }, surface.hasWordShapes);
      const isAdded = drawings.changeDrawings(historydescription_Presentation_AddDrawing, () =>
        surface.replaceDrawings([], [shape]),
      );
      if (!isAdded || !surface.hasDrawing(shape)) return false;
      drawings.selectAlone(shape, document.CurPage);
      return true;
    },
    refused,
  ),

  /** A drawing that stands nowhere yet, as a letter of the text. It is selected then. */
  AddDrawing: cursor(
    [wrapped([ApiDrawing])],
    (_own, { Drawing }) => {
      const holder = holderOf(Drawing);
      if (!holder || Drawing.group || holder.Get_Run()?.Content.includes(holder)) return false;
      const isAdded = documentAtCursor().addAtCursor(holder, historydescription_Presentation_AddDrawing);
      if (isAdded) holder.SelectAsDrawing();
      return isAdded;
    },
    refused,
  ),
  /** Refers to a new note, which has the cursor then. */
  AddNote: cursor(
    [oneOf<'AddFootnote' | 'AddEndnote'>({ footnote: 'AddFootnote', endnote: 'AddEndnote' })],
    (_own, command) => documentAtCursor()[command]() !== null,
    refused,
  ),

  /** Goes to the start of what stands above or below the text on this page. Where there is nothing yet, it is made. */
  MoveToHeader: cursor(
    [oneOf<number>({ header: hdrftr_Header, footer: hdrftr_Footer })],
    (_own, type) => {
      const document = documentAtCursor();
      const isThere = document.IsDocumentEditor() && document.enterHdrFtr(type, document.CurPage);
      if (isThere) document.getTargetContent().MoveCursorToStartPos(false);
      return isThere;
    },
    refused,
  ),

  /** The drawings with these names. Without any, the text has the cursor again. */
  SelectDrawings: cursor([list([])], (_own, names) => {
    const document = documentAtCursor();
    const found = drawingsByKeys(names, drawingsOfText(document));
    const pageOf = (drawing: CGraphicObjectBase): number => holderOf(drawing)!.GetPageNum();
    const controller = document.getGraphicController(found[0] ? pageOf(found[0]) : document.CurPage);
    controller?.resetSelection();
    for (const one of found) controller?.selectObject(one, pageOf(one));
    if (!found.length && document.targetContent) document.enterContent(document, docpostype_Content);
    return found.length > 0;
  }),
  /** What is selected of drawings. */
  GetDrawings: cursor([], () => {
    const document = documentAtCursor();
    return (document.getGraphicController(document.CurPage)?.selectedObjects ?? []).map(GetApiDrawing);
  }),
  /** A new section begins behind the cursor. */
  AddSectionBreak: cursor(
    [oneOf<number>(sectionBreaks)],
    (_own, kind) => {
      const document = documentAtCursor();
      return document.IsDocumentEditor() && document.AddSectionBreak(kind);
    },
    refused,
  ),
  /** The pages around the cursor, or those of the selected paragraphs alone; a presentation has none. */
  GetSection: cursor([flag(false)], (_own, isPart) => {
    const document = documentAtCursor();
    if (!document.IsDocumentEditor()) return null;
    return new ApiSection((isPart && document.partSelection()[0]) || document.GetCurrentSectPr());
  }),
  /** Puts a drawing that stands beside the text to another place of its page. */
  PlaceDrawing: cursor(
    [drawingKey, emus, emus],
    (_own, name, x, y) => {
      const [drawing] = drawingsByKeys([name], drawingsOfText(documentAtCursor()));
      const holder = drawing && holderOf(drawing);
      if (!holder || holder.Is_Inline()) return false;
      holder.Set_PositionH(c_oKweRelativeFromH.Page, false, x);
      holder.Set_PositionV(c_oKweRelativeFromV.Page, false, y);
      return true;
    },
    refused,
  ),
});
