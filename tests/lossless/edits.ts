import { XmlElement } from '#converter/xml/XmlElement.ts';
import { WaitingChanges } from '#pravik/common/api/WaitingChanges.ts';
import {
  historydescription_Document_Cut,
  historydescription_Presentation_AddDrawing,
} from '#pravik/common/base/codes/historyDescriptions.ts';
import { textsOf } from '#pravik/common/shapes/objects/text/drawingTexts.ts';
import { PasteProcessor } from '#pravik/exchange/clipboard/PasteProcessor.ts';
import type { CPresentation } from '#pravik/slide/model/CPresentation.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';
import { docpostype_DrawingObjects } from '#pravik/word/document/elementTypes.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import { moveCells } from './movedCells.ts';
import { linked, type Part, readParts } from './parts.ts';
import { throughDocument, throughPresentation, throughWorkbook } from './roads.ts';

/**
 * Opens a file, edits it and gives what is saved. The file as it was read becomes what is expected afterwards: what the
 * edit copies stands there twice. Nothing where the file has no place for the edit.
 */
type Edit = (file: Uint8Array, expected: Part) => Uint8Array | null;

// Places

const textOf = (element: XmlElement): string =>
  element.name === 'w:t' ? element.text : element.children.map(textOf).join('');

const copyOf = (element: XmlElement, isKept: (name: string) => boolean = () => true): XmlElement => {
  const copy = new XmlElement(element.name);
  copy.attributes.push(...element.attributes);
  copy.text = element.text;
  copy.children = element.children.filter(({ name }) => isKept(name)).map((child) => copyOf(child, isKept));
  return copy;
};

/** A run with several words in a paragraph of runs alone. */
interface TextPlace {
  readonly paragraph: XmlElement;
  readonly run: XmlElement;
  readonly text: string;
}

const hasOnly = ({ children }: XmlElement, names: RegExp): boolean => children.every(({ name }) => names.test(name));

function* textPlaces(element: XmlElement): Generator<TextPlace> {
  if (element.name === 'w:p' && hasOnly(element, /^w:(pPr|r)$/)) {
    const runs = element.all('w:r');
    if (!runs.every((run) => hasOnly(run, /^w:(rPr|t)$/) && !run.child('w:rPr')?.child('w:b'))) return;
    // Runs that were joined are several in the document.
    for (const run of runs)
      if (run.all('w:t').length === 1 && /\w{3} \w{3}/.test(textOf(run)))
        yield { paragraph: element, run, text: textOf(run) };
  } else if (!/^w:(ins|del|moveFrom|moveTo|txbxContent)$/.test(element.name))
    for (const child of element.children) yield* textPlaces(child);
}

/** The place whose formatting says most, of those that are found by their text. */
function findText(root: XmlElement): TextPlace | undefined {
  const places = [...textPlaces(root)];
  const all = textOf(root);
  const own = places.filter(({ text }) => all.indexOf(text) === all.lastIndexOf(text));
  const weight = ({ run, paragraph }: TextPlace): number =>
    (run.child('w:rPr')?.children.length ?? 0) + (paragraph.child('w:pPr')?.children.length ?? 0);
  return own.sort((one, other) => weight(other) - weight(one))[0];
}

/** Puts the cursor into the run with a text. */
function moveTo(document: CDocument, text: string, offset: number): void {
  for (const paragraph of document.GetAllParagraphs({ All: true }) as Paragraph[]) {
    const isFound = paragraph.CheckRunContent(
      (run, _from, _to, path) => {
        if (run.GetText() !== text) return false;
        const place = path!.Copy();
        place.Add(offset);
        paragraph.Set_ParaContentPos(place);
        return true;
      },
      null,
      null,
      true,
    );
    if (!isFound) continue;
    paragraph.Document_SetThisElementCurrent(false);
    return;
  }
  throw new Error(`The document has no run "${text}"`);
}

function select(document: CDocument, text: string, from: number, to: number): void {
  moveTo(document, text, from);
  const start = document.GetContentPosition();
  moveTo(document, text, to);
  document.SetSelectionByContentPositions(start, document.GetContentPosition());
}

const bodyOf = (file: Part): XmlElement => linked(file, 'officeDocument')!.root!;

/** An edit at a text, which leaves more of the elements around it. */
const atText =
  (edit: (document: CDocument, text: string) => void, copies: (place: TextPlace) => readonly XmlElement[]): Edit =>
  (file, expected) => {
    const body = bodyOf(expected);
    const place = findText(body);
    if (!place) return null;
    for (const copy of copies(place)) body.add(copy);
    return throughDocument(file, (document) => edit(document, place.text));
  };

/** A piece of a run that was cut: it looks like the whole. */
function pieceOf(run: XmlElement): XmlElement {
  const piece = copyOf(run, (name) => name !== 'w:t');
  piece.add(new XmlElement('w:t')).text = ' ';
  return piece;
}

/** Cuts what is selected, and pastes it at the same or at another place. */
function moveSelected(document: CDocument, goTo: () => void = () => undefined): void {
  const content = document.GetSelectedContent();
  document.edit(historydescription_Document_Cut, () => document.removeTaken());
  goTo();
  const api = {
    logicDocument: document,
    waitingChanges: new WaitingChanges(() => undefined),
    tellPictures: <Pictures>(coming: Promise<Pictures>) => coming,
    tellPictureError: () => undefined,
    pre_Paste: (_fonts: unknown, _images: unknown, go: () => void) => go(),
  };
  new PasteProcessor(api, document).insertAsOneStep(() => content);
}

/** Edits of all kinds, in a text, around it, in a table and at the end of the document. */
function editEverything(document: CDocument, text: string | undefined): void {
  if (text) {
    const word = text.search(/\w{3} /);
    select(document, text, word + 1, word + 2);
    document.FormatText({ Bold: true });
    document.SetParagraphAlign(2);
    document.AddNewParagraph();
    document.EnterText('§ ');
    document.MoveCursorToEndOfLine(false);
    document.removeAtCursor(1, false);
  }
  const first = document.Content.find((element) => element.IsTable())?.GetFirstParagraph() as Paragraph | undefined;
  if (first) {
    first.MoveCursorToStartPos(false);
    first.Document_SetThisElementCurrent(false);
    document.EditTable('AddTableRow', false);
    first.Document_SetThisElementCurrent(false);
    document.EditTable('RemoveTableRow');
  }
  document.SelectAll();
  document.FormatText({ Italic: true });
  document.SetParagraphAlign(2);
  moveSelected(document, () => document.MoveCursorToEndPos(false));
  document.AddNewParagraph();
  document.EnterText('§');
}

/** Puts the cursor into the first text on a slide. */
function enterText(presentation: CPresentation): void {
  const [text] = presentation.Slides.flatMap((slide) => [...textsOf(slide.cSld.spTree)]);
  if (!text) return;
  presentation.enterContent(text, docpostype_DrawingObjects);
  presentation.onTarget('MoveCursorToStartPos', false);
}

/** The edits by their names and the kinds of files that they are for. */
export const edits: Readonly<Record<string, Readonly<Record<string, Edit>>>> = {
  /** One more letter, or one more number in a cell that was empty. */
  letter: {
    docx: (file) => throughDocument(file, (document) => void document.EnterText('§ ')),
    pptx: (file) =>
      throughPresentation(file, (presentation) => {
        enterText(presentation);
        presentation.EnterText('§ ');
      }),
    xlsx: (file) =>
      throughWorkbook(file, (workbook) => {
        const sheet = workbook.aWorksheets[0]!;
        const row = sheet.getRowsCount() + 2;
        sheet.getRange3(row, 0, row, 0)._foreach((cell) => cell.setValue('1'));
      }),
  },

  /** Enter in the middle of a paragraph: both halves look like the whole. */
  enter: {
    docx: atText(
      (document, text) => {
        moveTo(document, text, text.indexOf(' '));
        document.AddNewParagraph();
      },
      ({ paragraph, run }) => {
        const half = copyOf(paragraph, (name) => !/^w:(r|sectPr|pageBreakBefore)$/.test(name));
        half.add(pieceOf(run));
        return [half];
      },
    ),
  },

  /** Half a word in bold: three pieces, of which one is bold. */
  bold: {
    docx: atText(
      (document, text) => {
        const word = text.search(/\w{3} /);
        select(document, text, word + 1, word + 2);
        document.FormatText({ Bold: true });
      },
      ({ run }) => [pieceOf(run), pieceOf(run)],
    ),
  },

  /** A text that is cut and pasted, with the end of its paragraph. */
  paste: {
    docx: atText(
      (document, text) => {
        select(document, text, 0, text.length);
        moveSelected(document);
      },
      () => [],
    ),
    /** Each drawing of the first slide gives its place to its copy. */
    pptx: (file) =>
      throughPresentation(file, (presentation) => {
        const slide = presentation.Slides[0];
        for (const drawing of [...(slide?.getDrawingObjects() ?? [])])
          slide!.changeDrawings(historydescription_Presentation_AddDrawing, () =>
            slide!.replaceDrawings([drawing], [drawing.createDuplicate()]),
          );
      }),
  },

  /** Edits of all kinds are tracked, saved, opened and rejected: that leaves nothing of them. */
  reject: {
    docx(file, expected) {
      const rejectAll = (document: CDocument): void => document.RejectAllRevisionChanges(true);
      const rejected = throughDocument(file, rejectAll);
      Object.assign(expected, readParts(rejected));
      const place = findText(bodyOf(expected));
      const edited = throughDocument(rejected, (document) => {
        const isTracked = document.TrackRevisions;
        document.TrackRevisions = true;
        editEverything(document, place?.text);
        document.TrackRevisions = isTracked;
      });
      return throughDocument(edited, rejectAll);
    },
  },

  /** A row added below one of a table: its cells look like those above. In a sheet it comes first, and all others move. */
  row: {
    xlsx: (file, expected) =>
      moveCells(expected)
        ? throughWorkbook(file, (workbook) => void workbook.aWorksheets[0]!.insertRowsBefore(0, 1))
        : null,
    docx(file, expected) {
      const body = bodyOf(expected);
      const find = (element: XmlElement): XmlElement[] => [
        ...(element.name === 'w:tr' ? [element] : []),
        ...element.children.flatMap(find),
      ];
      const all = textOf(body);
      const special = /^w:(tblHeader|vMerge|ins|del|sdt)$/;
      const row = find(body).find((one) => {
        const text = textOf(one.child('w:tc') ?? one);
        const hasSpecial = (element: XmlElement): boolean =>
          special.test(element.name) || element.children.some(hasSpecial);
        return (
          /\w{3}/.test(text) &&
          all.indexOf(text) === all.lastIndexOf(text) &&
          !hasSpecial(one) &&
          [...textPlaces(one)].length
        );
      });
      const place = row && [...textPlaces(row)][0];
      if (!place) return null;
      const copy = copyOf(
        row,
        (name) =>
          /^w:(tr|trPr|tc|tcPr)$/.test(name) || !/^w:(p|tbl|cnfStyle|(perm|bookmark|\w+Range)(Start|End))$/.test(name),
      );
      bodyOf(expected).add(copy);
      return throughDocument(file, (document) => {
        moveTo(document, place.text, 0);
        document.EditTable('AddTableRow', false);
      });
    },
  },

  /** The first slide once more, with its notes but without its comments. */
  slide: {
    pptx(file, expected) {
      const presentation = linked(expected, 'officeDocument')!;
      const first = [...presentation.links].find(([, { kind }]) => kind === 'slide')?.[1].part;
      if (!first) return null;
      const links = [...first.links].filter(([, { kind }]) => kind !== 'comments');
      const own = links.map(
        ([id, link]) => [id, link.kind === 'notesSlide' ? { ...link, part: { ...link.part! } } : link] as const,
      );
      const copy = { ...first, links: new Map(own) };
      const slides = [...presentation.links];
      slides.splice(slides.findIndex(([, { part }]) => part === first) + 1, 0, [
        'copy',
        { kind: 'slide', part: copy, address: '' },
      ]);
      Object.assign(presentation, { links: new Map(slides) });
      return throughPresentation(file, (one) => one.duplicateSlide(0));
    },
  },
};
