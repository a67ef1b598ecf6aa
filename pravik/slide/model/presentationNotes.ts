import { phType_body, phType_sldImg } from '../../common/base/codes/placeholders.ts';
import { CollaborativeEditing, editor, g_oIdCounter } from '../../common/base/globals.ts';
import { partMark } from '../../common/base/ids/CTableId.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { Ph } from '../../common/format/shape/nonVisual.ts';
import { TextListStyle } from '../../common/format/text/TextListStyle.ts';
import { fntStyleInd_minor } from '../../common/format/theme/StyleRef.ts';
import { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { createPlainShape, type Place } from '../../common/shapes/create/createShape.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import { drawingOfText } from '../../common/shapes/objects/text/drawingTexts.ts';
import { g_mouse_button_right } from '../../common/view/pointer/events.ts';
import type { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import type { CDocumentContentBase } from '../../word/content/CDocumentContentBase.ts';
import { CDocument } from '../../word/document/CDocument.ts';
import { docpostype_DrawingObjects } from '../../word/document/elementTypes.ts';
import { unitOfClicks } from '../../word/document/pointer/documentPointer.ts';
import type { SelectionBounds } from '../../word/paragraph/caret/paragraphSelection.ts';
import { CNotes } from './CNotes.ts';
import { CNotesMaster } from './CNotesMaster.ts';
import type { CPresentation } from './CPresentation.ts';
import { notesPage, placeDrawings } from './presentationLayout.ts';
import type { Slide } from './Slide.ts';
import { createPlaceholder } from './slideCommands.ts';

const { prototype: base } = CDocument;

/** Where picture and text stand on a page of notes, in millimetres. */
const pictureOnPage: Place = { x: 19, y: 19, width: 152.5, height: 95 };
const textOnPage: Place = { x: 19, y: 122, width: 152.5, height: 100 };
const usualSize = 12;
const levels = 9;

/** A place of a master or a layout for what pages hold. */
export function createHolder(type: number, idx: string, name: string, place: Place): CShape {
  const shape = createPlainShape('rect', name, place);
  const holder = new Ph();
  holder.setType(type);
  holder.setIdx(idx);
  shape.getUniNvProps()!.nvPr!.setPh(holder);
  shape.createTextBody();
  return shape;
}

export function createMaster(presentation: CPresentation): CNotesMaster {
  const master = new CNotesMaster();
  master.presentation = presentation;
  master.setTheme(presentation.Get_Theme());
  master.setClMapOverride(presentation.slideMasters[0]?.clrMap?.createDuplicate() ?? null);
  const holders = [
    createHolder(phType_sldImg, '2', 'Slide Image', pictureOnPage),
    createHolder(phType_body, '3', 'Notes', textOnPage),
  ];
  for (const [index, holder] of holders.entries()) master.addToSpTreeToPos(index, holder);
  const style = new TextListStyle();
  for (let level = 0; level < levels; level++) {
    const paraPr = new CParaPr();
    paraPr.DefaultRunPr = Object.assign(new CTextPr(), { FontSize: usualSize });
    paraPr.DefaultRunPr.RFonts.SetFontStyle(fntStyleInd_minor);
    style.levels[level] = paraPr;
  }
  master.setNotesStyle(style);
  return master;
}

/** The shape on a page of notes that has their text. */
export const bodyOf = (notes: CNotes | null): CShape | null =>
  (notes?.cSld.spTree.find(
    (drawing) => drawing instanceof CShape && drawing.getPlaceholderType() === phType_body && drawing.txBody,
  ) as CShape | undefined) ?? null;

function notesOf(text: CDocumentContentBase): CNotes | null {
  const parent = drawingOfText(text)?.parent;
  return parent instanceof CNotes ? parent : null;
}

/** What the speaker notes beside a slide: a text that is shown and written outside of the pages. */
export const presentationNotes = methodsOf<CPresentation>()({
  /** The shape with the notes of a slide; a slide without any has an empty one ready. */
  getNotesShape(slide: Slide): CShape | null {
    const own = bodyOf(slide.notes);
    if (own) return own;
    if (CollaborativeEditing) return this.readyNotes(slide);
    const waiting = bodyOf(slide.emptyNotes);
    const text = waiting?.getDocContent();
    // Others may have taken away what was made of them: then a letter is left there that nobody has typed here.
    if (text && (text === this.targetContent || text.IsEmpty())) return waiting;
    slide.emptyNotes = ExecuteNoHistory(() => this.createNotes(slide.notes), this, [], true);
    placeDrawings(slide.emptyNotes.cSld.spTree, notesPage);
    return bodyOf(slide.emptyNotes);
  },

  /**
   * Whoever shares a presentation finds an empty page of notes at its slide, and nobody puts it there: each editor makes the same
   * one when it is needed. So people who begin the notes of a slide at once write in one text.
   */
  readyNotes(slide: Slide): CShape | null {
    const { notes: before } = slide;
    const text = `${slide.Id}${partMark}notes.`;
    const ready = ExecuteNoHistory(() => this.createNotes(before, text), this, [], true);
    placeDrawings(ready.cSld.spTree, notesPage);
    Object.assign(slide, { notes: ready, emptyNotes: ready, notesBefore: before });
    return bodyOf(ready);
  },

  getNotesText({ notes }: Slide): string {
    return bodyOf(notes)?.getDocContent()?.GetText().trim() ?? '';
  },

  /** A page after the notes master. What a page without a text has goes along. Its parts can have ids of a series. */
  createNotes(before: CNotes | null, series: string | null = null): CNotes {
    const master = before?.Master ?? this.notesMasters[0] ?? createMaster(this);
    const sources = (before ? [phType_body] : [phType_sldImg, phType_body]).map((type) => {
      const isWanted = (drawing: CGraphicObjectBase): boolean => drawing.getPlaceholderType() === type;
      // Some masters have no place for a text.
      return master.cSld.spTree.find(isWanted) ?? createMaster(this).cSld.spTree.find(isWanted)!;
    });
    const create = (): CNotes => {
      const notes = before?.createDuplicate() ?? new CNotes();
      notes.presentation = this;
      notes.Master = master;
      for (const source of sources) notes.addToSpTreeToPos(notes.cSld.spTree.length, createPlaceholder(source));
      return notes;
    };
    return series === null ? create() : g_oIdCounter.within(series, create);
  },

  /** Whether a text, by default that with the cursor, stands in notes. */
  isInNotes(given?: CDocumentContentBase | null): boolean {
    const text = given ?? this.targetContent;
    return text !== null && notesOf(text) !== null;
  },

  /** The place of the slide that a text notes something about. */
  slideWithNotes(text: CDocumentContentBase): number {
    return this.Slides.findIndex(({ notes }) => notes === notesOf(text));
  },

  /**
   * Notes belong to their slide from their first letter on. The empty ones were shown and no more: nobody else has them, so
   * a copy takes their place under the cursor. They wait, for an undo leads back to them.
   */
  keepNotes(): void {
    const text = this.targetContent;
    const notes = text && notesOf(text);
    const slide = notes && this.Slides.find(({ emptyNotes }) => emptyNotes === notes);
    if (!slide || bodyOf(slide.notes) || text.IsEmpty() || this.isComposing) return;
    const place = text.GetContentPosition(false, false).map(({ Position }) => Position);
    this.attachNotes(slide, notes.createDuplicate());
    const own = bodyOf(slide.notes)!.getDocContent()!;
    this.enterContent(own, docpostype_DrawingObjects);
    let Class: { Content?: object[] } = own;
    own.SetContentPosition(
      place.map((Position) => {
        const step = { Class, Position };
        Class = (Class.Content?.[Position] ?? {}) as typeof Class;
        return step;
      }),
      0,
      0,
    );
  },

  attachNotes(slide: Slide, notes: CNotes): void {
    const { Master: master } = notes;
    if (!master || !this.notesMasters.includes(master)) {
      if (!this.notesMasters.length) this.addNotesMaster(createMaster(this));
      notes.setMaster(this.notesMasters[0]!);
    }
    slide.setNotes(notes);
  },

  /** Leads into the notes of the current slide: by keys to their beginning. */
  enterNotes(): boolean {
    const slide = this.Slides[this.CurPage];
    const text = slide && this.getNotesShape(slide)?.getDocContent();
    if (!text) return false;
    editor?.sendEvent('kwe_onSlidePressed');
    if (text === this.targetContent) return true;
    this.getGraphicController(this.CurPage)?.resetSelectionState();
    this.enterContent(text, docpostype_DrawingObjects);
    text.MoveCursorToStartPos(false);
    this.UpdateSelection();
    this.UpdateInterface();
    return true;
  },

  /** A press on the notes of the current slide, at a point of their text. */
  pressNotes(event: CMouseEventHandler, x: number, y: number): void {
    if (!this.enterNotes()) return;
    const clicks = Math.min(event.ClickCount, unitOfClicks.length - 1);
    if (event.Button === g_mouse_button_right) {
      if (!this.CheckPosInSelection(x, y, notesPage)) this.MoveCursorToXY(x, y, false, true, notesPage);
    } else if (event.ShiftKey) {
      this.resumeUnit();
      this.MoveCursorToXY(x, y, true, true, notesPage);
    } else {
      this.selectionUnit = unitOfClicks[clicks]!;
      this.Selection_SetStart(x, y, notesPage, event);
      if (clicks > 1) this.Selection_SetEnd(x, y, notesPage, event);
    }
    this.UpdateSelection();
    this.UpdateInterface();
  },

  dragOverNotes(event: CMouseEventHandler, x: number, y: number): void {
    if (!this.isInNotes() || !this.targetContent!.Selection.Start) return;
    this.Selection_SetEnd(x, y, notesPage, event);
    this.UpdateSelection();
  },

  releaseNotes(): void {
    if (!this.isInNotes()) return;
    if (this.targetContent!.Selection.Start) this.stopSelection();
    this.releaseUnit();
    this.private_UpdateCursorXY(true, true);
    this.UpdateInterface();
    this.UpdateSelection();
    editor?.sendEvent('kwe_onSelectionEnd');
  },

  // What the pages show is no part of the notes, which show the cursor themselves

  ScrollToTarget(): void {
    if (!this.isInNotes()) base.ScrollToTarget.call(this);
  },

  DrawSelectionOnPage(page: number): void {
    if (!this.isInNotes()) base.DrawSelectionOnPage.call(this, page);
  },

  GetSelectionBounds(): SelectionBounds | null {
    return this.isInNotes() ? null : base.GetSelectionBounds.call(this);
  },

  /** Notes have no pages to turn. */
  moveByView(direction: number, isExtending: boolean): void {
    if (!this.isInNotes()) {
      base.moveByView.call(this, direction, isExtending);
      return;
    }
    this.onTarget(direction > 0 ? 'MoveCursorToEndPos' : 'MoveCursorToStartPos', isExtending);
    this.afterMove(true);
  },
});
