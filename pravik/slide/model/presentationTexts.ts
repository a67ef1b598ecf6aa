import {
  historydescription_Document_ClearFormatting,
  historydescription_Document_EditTable,
  historydescription_Document_FormatParagraph,
  historydescription_Document_FormatText,
  historydescription_Document_PasteFormatting,
  historydescription_Document_ReplaceAll,
  historydescription_Document_ReplaceSingle,
  historydescription_Presentation_SetParagraphNumbering,
} from '../../common/base/codes/historyDescriptions.ts';
import { align_Left, vertalign_Baseline } from '../../common/base/codes/textFormatting.ts';
import { editor, History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import { drawingOfText, isTextFixed, textsOf } from '../../common/shapes/objects/drawingTexts.ts';
import type { CDocumentContentBase } from '../../word/content/CDocumentContentBase.ts';
import { CDocument } from '../../word/document/CDocument.ts';
import type { TextSwitch } from '../../word/document/documentFormatting.ts';
import { docpostype_Content, docpostype_DrawingObjects } from '../../word/document/elementTypes.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { CTextPr } from '../../word/properties/CTextPr.ts';
import type { CPresentation } from './CPresentation.ts';

const { prototype: base } = CDocument;

/** What can be done to texts as a whole. */
const formatting: readonly number[] = [
  historydescription_Document_ClearFormatting,
  historydescription_Document_FormatParagraph,
  historydescription_Document_FormatText,
  historydescription_Document_PasteFormatting,
  historydescription_Presentation_SetParagraphNumbering,
];

function* changedShapes(drawings: readonly CGraphicObjectBase[]): Generator<CShape> {
  for (const drawing of drawings) {
    if (drawing instanceof CGroupShape) yield* changedShapes(drawing.spTree);
    else if (drawing instanceof CShape && drawing.bCheckAutoFitFlag) yield drawing;
  }
}

/** These say themselves what they change. */
const independent: readonly number[] = [
  historydescription_Document_EditTable,
  historydescription_Document_ReplaceAll,
  historydescription_Document_ReplaceSingle,
];

/** The texts of drawings as a whole: they are formatted without a cursor in them, and come to fit their shapes. */
export const presentationTexts = methodsOf<CPresentation>()({
  /** Without a cursor, formatting is meant for all that the selected drawings say. */
  getSelectedTexts(): CDocumentContentBase[] {
    if (this.targetContent || editor?.isViewMode) return [];
    const selected = this.getGraphicController(this.CurPage)?.getSelectedArray() ?? [];
    return [...textsOf(selected)].filter((text) => !isTextFixed(text));
  },

  inWholeText<T>(text: CDocumentContentBase, run: () => T): T {
    this.takeCursor(text, docpostype_DrawingObjects);
    text.SelectAll();
    try {
      return run();
    } finally {
      text.RemoveSelection();
      this.takeCursor(this, docpostype_Content);
    }
  },

  edit(description: number, change: () => void, data?: unknown): boolean {
    const texts = formatting.includes(description) ? this.getSelectedTexts() : [];
    const isFree = !this.targetContent && independent.includes(description) && !editor?.isViewMode;
    if (!texts.length && !isFree) return base.edit.call(this, description, change, data);
    this.runAction(
      description,
      () => {
        if (isFree) change();
        for (const text of texts) this.inWholeText(text, change);
        this.Recalculate();
        this.UpdateInterface();
        this.UpdateUndoRedo();
      },
      data,
    );
    return true;
  },

  /** The first of the selected texts tells what holds for them. */
  askTexts<T>(ask: () => T): T {
    const [first] = this.getSelectedTexts();
    return first ? this.inWholeText(first, ask) : ask();
  },

  getFormatting(): ReturnType<CDocument['getFormatting']> {
    return this.askTexts(() => base.getFormatting.call(this));
  },

  getSelectedParagraphs(): Paragraph[] {
    return this.askTexts(() => base.getSelectedParagraphs.call(this));
  },

  SwitchText(name: TextSwitch): boolean {
    const isOn = this.askTexts(() => this.onTarget('GetCalculatedTextPr')?.[name] === true);
    return this.FormatText({ [name]: !isOn });
  },

  SwitchVertAlign(place: number): boolean {
    const isThere = this.askTexts(() => this.onTarget('GetCalculatedTextPr')?.VertAlign === place);
    return this.FormatText({ VertAlign: isThere ? vertalign_Baseline : place });
  },

  SwitchAlignment(alignment: number): boolean {
    const isSet = this.askTexts(() => this.onTarget('GetCalculatedParaPr')?.Jc === alignment);
    return this.AlignParagraphs(isSet ? align_Left : alignment);
  },

  /** What a command has done to texts concerns their shapes: that belongs to the same step. */
  private_CheckAdditionalOnFinalize(): void {
    base.private_CheckAdditionalOnFinalize.call(this);
    this.keepNotes();
    this.gatherChanges();
    for (const { cSld } of this.Slides)
      for (const shape of changedShapes(cSld.spTree)) shape.checkExtentsByDocContent();
  },

  /** Lets the drawings learn from the history what was changed in them since the last time. */
  gatherChanges(): void {
    History.Get_RecalcData?.();
    History.Reset_RecalcIndex?.();
  },

  refitTexts(): void {
    for (const { cSld } of this.Slides) for (const shape of changedShapes(cSld.spTree)) shape.refitText();
  },

  /** Letters that cannot become smaller any more would not take the size that somebody asks for. */
  FormatText(values: Partial<CTextPr>): boolean {
    const shape = this.targetContent && 'FontSize' in values ? drawingOfText(this.targetContent) : null;
    if (!(shape instanceof CShape)) return base.FormatText.call(this, values);
    return this.edit(historydescription_Document_FormatText, () => {
      shape.checkResetAutoFit(true);
      return base.FormatText.call(this, values);
    });
  },
});
