import { text_fit_Auto } from '../../common/base/codes/binary/presentationBinary.ts';
import { historydescription_Document_FormatText } from '../../common/base/codes/historyDescriptions.ts';
import { phType_dt, phType_ftr, phType_hdr } from '../../common/base/codes/placeholders.ts';
import { search_Common } from '../../common/base/codes/searchKinds.ts';
import { align_Left, align_Right } from '../../common/base/codes/textFormatting.ts';
import { editor, History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { type TextStep, type TextStepCode, textStepOf } from '../../common/history/textSteps.ts';
import { changeConnected } from '../../common/interaction/connectors/connectedDrawings.ts';
import type { CSearchSettings } from '../../common/search/CSearchSettings.ts';
import { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import { drawingOfText, textsOf } from '../../common/shapes/objects/text/drawingTexts.ts';
import { titleTextsOf } from '../../common/shapes/objects/text/titleTexts.ts';
import type { CCommentData } from '../../word/annotations/CCommentData.ts';
import type { CDocumentContentBase } from '../../word/content/CDocumentContentBase.ts';
import { hasNoLetters } from '../../word/content/drawingEditor.ts';
import { CDocument } from '../../word/document/CDocument.ts';
import type { CDocumentContentElementBase } from '../../word/document/CDocumentContentElementBase.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { CDocumentSearch } from '../../word/search/CDocumentSearch.ts';
import type { CTable } from '../../word/table/CTable.ts';
import { followParagraphs } from '../timing/paragraphEffects.ts';
import type { CPresentation } from './CPresentation.ts';
import { bodyOf } from './presentationNotes.ts';
import type { Slide } from './Slide.ts';

const { prototype: base } = CDocument;

function* changedShapes(drawings: readonly CGraphicObjectBase[]): Generator<CShape> {
  for (const drawing of drawings) {
    if (drawing instanceof CGroupShape) yield* changedShapes(drawing.spTree);
    else if (drawing instanceof CShape && drawing.bCheckAutoFitFlag) yield drawing;
  }
}

/** These say themselves what they change. */
const footers: readonly (number | null)[] = [phType_dt, phType_ftr, phType_hdr];
const wholeTableCommands = new Set<string>(['DistributeTableCells', 'MergeTableCells']);

/** The texts of drawings as a whole: they are formatted without a cursor in them, and come to fit their shapes. */
export const presentationTexts = methodsOf<CPresentation>()({
  /** Notes are written beside their slide, where drawings may be selected. */
  getSelectedTexts(): CDocumentContentBase[] {
    return this.targetContent ? [] : base.getSelectedTexts.call(this);
  },

  /** What layouts and masters say shows through: nobody writes it here. */
  RequestSpellCheck(paragraph: Paragraph): void {
    const text = paragraph.Parent?.GetTopDocumentContent() as CDocumentContentBase | null | undefined;
    if (text && drawingOfText(text)?.getParentObjects().slide) base.RequestSpellCheck.call(this, paragraph);
  },

  /** Notes are those of the slides. */
  getCountedElements(isWithNotes: boolean): CDocumentContentElementBase[] {
    const drawings = this.Slides.flatMap(({ cSld, notes }) => [
      ...cSld.spTree,
      ...((isWithNotes && notes?.cSld.spTree) || []),
    ]);
    return [...textsOf(drawings, true)].flatMap(({ Content }) => Content);
  },

  Search(settings: CSearchSettings, isDrawing = true): CDocumentSearch {
    const { SearchEngine: engine } = this;
    if (engine.Compare(settings)) return engine;
    engine.Clear();
    engine.Set(settings);
    for (const { cSld, notes } of this.Slides) {
      for (const text of [...textsOf(cSld.spTree, true), ...titleTextsOf(cSld.spTree)])
        text.findText(engine, search_Common);
      bodyOf(notes)?.getDocContent()?.findText(engine, search_Common);
    }
    if (isDrawing) this.Redraw(-1, -1);
    return engine;
  },

  getCommentsData(): CCommentData[] {
    return this.placedComments().map(({ comment }) => comment.Data);
  },

  getDescribedDrawings(): CGraphicObjectBase[] {
    return this.Slides.flatMap(({ cSld }) => cSld.spTree);
  },

  /** What layouts and masters write on slides, or will write on new ones. Their prompts are nobody's words. */
  getTextsBehindSlides(): CDocumentContentBase[] {
    const layers = this.slideMasters.flatMap((master) => [master, ...master.sldLayoutLst]);
    const drawings = layers.flatMap(({ cSld }) => cSld.spTree);
    const isPrompt = (drawing: CGraphicObjectBase): boolean =>
      drawing.isPlaceholder() && !footers.includes(drawing.getPlaceholderType());
    return [...textsOf(drawings.filter((drawing) => !isPrompt(drawing)))];
  },

  /** What pages of notes have beside the notes themselves, such as tables: it is printed with them. */
  getTextsBesideNotes(): CDocumentContentBase[] {
    return this.Slides.flatMap(({ notes }) => {
      const body = bodyOf(notes);
      return [...textsOf(notes?.cSld.spTree.filter((drawing) => drawing !== body) ?? [])];
    });
  },

  /** Nobody can go to what shows through slides, but it would say the old words beside the new ones. */
  ReplaceSearchElement(
    text: string,
    isAll: boolean,
    ...others: [id?: string | null, isInterfaceEvent?: boolean]
  ): boolean {
    const { SearchEngine: engine } = this;
    const unseen = isAll ? [...this.getTextsBehindSlides(), ...this.getTextsBesideNotes()] : [];
    for (const one of unseen) one.findText(engine, search_Common);
    const isReplaced = base.ReplaceSearchElement.call(this, text, isAll, ...others);
    if (isAll && !isReplaced) engine.Clear();
    return isReplaced;
  },

  getParagraphsWithEquations(): Paragraph[] {
    return this.getCountedElements(true).flatMap((element) => element.GetAllParagraphs({ All: true }));
  },

  hasTextOrDrawing(): boolean {
    return this.targetContent !== null || this.getGraphicController(this.CurPage)?.hasDrawings() === true;
  },

  /** The presentation has no text of its own: without a cursor or a drawing, no paragraph is meant. */
  getSelectedParagraphs(): Paragraph[] {
    return this.hasTextOrDrawing() ? base.getSelectedParagraphs.call(this) : [];
  },

  /** Without a text or a drawing, what a new text will look like. */
  getShownTextPr(): CTextPr | null {
    if (this.hasTextOrDrawing()) return base.getShownTextPr.call(this);
    const textPr = new CTextPr();
    textPr.InitDefault();
    textPr.RFonts.SetAll('+mn-lt');
    textPr.Merge(this.defaultTextStyle?.levels[0]?.DefaultRunPr ?? new CTextPr());
    textPr.ReplaceThemeFonts(this.Get_Theme().themeElements.fontScheme);
    textPr.FontFamily = textPr.RFonts.Ascii;
    return textPr;
  },

  /** Commands for a table are given to its cells, also where its frame is selected. */
  enterSelectedTable(): CTable | null {
    const [frame] = this.targetContent ? [] : (this.getGraphicController(this.CurPage)?.getSelectedArray() ?? []);
    if (!(frame instanceof CGraphicFrame) || !frame.graphicObject) return null;
    this.enterTextOfDrawing(frame.getDocContent()!, this.CurPage);
    return frame.graphicObject;
  },

  /** All cells are meant then, but one row or column comes or goes at a time. */
  EditTable(...command: Parameters<typeof base.EditTable>): boolean {
    const table = this.enterSelectedTable();
    if (wholeTableCommands.has(command[0])) table?.SelectAll();
    return base.EditTable.apply(this, command);
  },

  /** A table that goes takes along its frame, which shows nothing else. */
  dropFrameOfTable(): void {
    const frame = this.targetContent && drawingOfText(this.targetContent);
    if (!(frame instanceof CGraphicFrame) || frame.isTable()) return;
    this.leaveText();
    this.Slides[this.CurPage]?.removeDrawing(frame);
  },

  /** What is meant for drawings needs no cursor in a text. */
  edit(description: TextStepCode, change: () => void, data?: unknown): boolean {
    const hasDrawings = this.getGraphicController(this.CurPage)?.hasDrawings() === true;
    const step: TextStep = textStepOf(description);
    if (!this.targetContent && !hasDrawings && step.isForDrawings) return false;
    if (hasNoLetters(this, step)) return false;
    const isForDrawings = step.isAnywhere || (hasDrawings && step.isForDrawings);
    if (this.targetContent || editor?.isViewMode || !isForDrawings) {
      const run = (): void => {
        change();
        this.dropFrameOfTable();
      };
      return base.edit.call(this, description, run, data);
    }
    this.runAction(
      description,
      () => {
        change();
        this.Recalculate();
        this.UpdateInterface();
        this.UpdateUndoRedo();
      },
      data,
    );
    return true;
  },

  SwitchAlignment(alignment: number): boolean {
    const { Jc, Bidi } = this.onTarget('GetCalculatedParaPr') ?? {};
    const start = Bidi ? align_Right : align_Left;
    return this.AlignParagraphs(Jc === alignment ? start : alignment);
  },

  /** What a command has done to texts concerns their shapes: that belongs to the same step. */
  private_CheckAdditionalOnFinalize(): void {
    base.private_CheckAdditionalOnFinalize.call(this);
    followParagraphs(History.GetLastChanges?.(this.Action.PointsCount) ?? []);
    this.keepNotes();
    this.gatherChanges();
    this.keepFrames();
    for (const { cSld, graphicObjects } of this.Slides) {
      const shapes = [...changedShapes(cSld.spTree)];
      const fit = (): void => {
        for (const shape of shapes) shape.checkExtentsByDocContent();
      };
      if (shapes.length) changeConnected(graphicObjects, fit, shapes);
    }
  },

  /** Changes what stands on slides: lines go on to lead to what they join. */
  changeOnSlides(slides: readonly Slide[], change: () => void): void {
    slides.reduce(
      (inner, { graphicObjects, cSld }) =>
        () =>
          changeConnected(graphicObjects, inner, cSld.spTree),
      change,
    )();
  },

  /** Lets the drawings learn from the history what was changed in them since the last time. */
  gatherChanges(): void {
    History.Get_RecalcData?.();
    History.Reset_RecalcIndex?.();
  },

  /** Texts came or changed together with their frames: what the file says of both still holds, though a frame may be larger. */
  keepFrames(): void {
    for (const { cSld } of this.framed)
      for (const shape of changedShapes(cSld.spTree))
        if (shape.getBodyPr().textFit?.type === text_fit_Auto) shape.bCheckAutoFitFlag = false;
    this.framed = [];
  },

  refitTexts(): void {
    for (const { cSld } of this.Slides) for (const shape of changedShapes(cSld.spTree)) shape.refitText();
  },

  /** Letters that cannot become smaller any more would not take the size that somebody asks for. */
  FormatText(values: Partial<CTextPr>): boolean {
    const texts = this.targetContent ? [this.targetContent] : this.getSelectedTexts();
    const shapes = 'FontSize' in values ? texts.map(drawingOfText) : [];
    const format = (): void => {
      for (const shape of shapes) if (shape instanceof CShape) shape.checkResetAutoFit(true);
      base.FormatText.call(this, values);
    };
    return this.edit(historydescription_Document_FormatText, format, values);
  },
});
