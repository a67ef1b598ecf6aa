import { c_oKweClipboardDataFormat as formats } from '../../common/base/codes/clipboard.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import {
  historydescription_Document_AddEquation,
  historydescription_Document_SetHyperlink,
} from '../../common/base/codes/historyDescriptions.ts';
import { align_Left, vertalign_Baseline } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { kwe_CColor } from '../../common/format/interface/kwe_CColor.ts';
import { CRFonts } from '../../common/formatting/text/CRFonts.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { fontNamed } from '../../common/formatting/text/FontReference.ts';
import { ShowImageFileDialog } from '../../common/images/uploadImages.ts';
import type { CHyperlinkProperty } from '../../common/interaction/CHyperlinkProperty.ts';
import type { NewOleObject } from '../../common/shapes/create/createOleObject.ts';
import type { COleObject } from '../../common/shapes/objects/COleObject.ts';
import { CopyProcessor } from '../../exchange/clipboard/CopyProcessor.ts';
import { g_specialPasteHelper } from '../../exchange/clipboard/CSpecialPasteHelper.ts';
import { giveCopy } from '../../exchange/clipboard/giveCopy.ts';
import { _getClassBinaryFromHtml } from '../../exchange/clipboard/internalData.ts';
import type { PasteProcessor } from '../../exchange/clipboard/PasteProcessor.ts';
import { arePictures, type Copier, type CopySink, type PastedValue } from '../../exchange/clipboard/types.ts';
import { drawEquations, type EquationPicture } from '../../word/api/insertion/equationPictures.ts';
import { mathFontName } from '../../word/math/layout/mathFont.ts';
import type { CMathMenuBase } from '../../word/math/menu/CMathMenuBase.ts';
import {
  type CopiedControl,
  readCopied,
  SheetDrawingsCopier,
  SheetPasteProcessor,
} from '../controls/copiedControls.ts';
import type { SheetTexts } from '../drawings/SheetTexts.ts';
import type { CellLook } from './cellInfo.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';
import type { LinkSettings } from './linksApi.ts';

const isTableAlone = (body: HTMLElement): boolean =>
  body.querySelector('table') !== null && body.querySelector('img') === null;

/** What was copied of drawings or their text last, and the data by which it is known when it comes back. */
export interface CopiedDrawings {
  readonly data: string;
  readonly controls: readonly CopiedControl[];
  paste(processor: PasteProcessor): void;
}

/** Commands of cells are for drawings while these, or their text, are selected. */
export const drawingsApi = methodsOf<kwe_spreadsheet_api>()({
  /** What takes commands in place of the cells; null where these are meant. */
  get drawnTexts(): SheetTexts | null {
    const { objectRender } = this.view;
    return objectRender.isActive ? objectRender.texts : null;
  },

  // Formatting

  /** Formats the text of drawings; answers whether that is what is selected. */
  formatDrawnText(values: Partial<CTextPr>): boolean {
    const texts = this.drawnTexts;
    texts?.FormatText(values);
    return texts !== null;
  },
  setDrawnFont(name: string): boolean {
    const RFonts = new CRFonts();
    for (const slot of ['Ascii', 'HAnsi', 'CS'] as const) RFonts[slot] = fontNamed(name);
    return this.formatDrawnText({ RFonts });
  },
  /** Gives the text another colour, or the shape around it; null for the automatic colour, or for no fill. */
  colorDrawings(color: kwe_CColor | null, isText: boolean): boolean {
    const texts = this.drawnTexts;
    if (!texts) return false;
    const { controller } = texts.layer;
    if (isText) controller.setCellTextColor(color ?? new kwe_CColor(0, 0, 0));
    else controller.setCellBackgroundColor(color);
    return true;
  },
  alignDrawnText(align: number | null): boolean {
    const texts = this.drawnTexts;
    texts?.AlignParagraphs(align ?? align_Left);
    return texts !== null;
  },
  lookOfDrawnText(cell: CellLook): CellLook {
    const controller = this.drawnTexts?.layer.controller;
    if (!controller) return cell;
    // Charts say so once they are laid out.
    controller.layOutSelected();
    const textPr = controller.getParagraphTextPr();
    const paraPr = controller.getParagraphParaPr();
    return {
      ...cell,
      hasLetters: textPr !== null,
      hasParagraphs: paraPr !== null,
      fontName: textPr?.FontFamily?.Name ?? textPr?.RFonts?.Ascii?.Name ?? '',
      fontSize: textPr?.FontSize ?? 0,
      isBold: textPr?.Bold === true,
      isItalic: textPr?.Italic === true,
      isUnderlined: textPr?.Underline === true,
      isStruck: textPr?.Strikeout === true,
      baseline: textPr?.VertAlign ?? vertalign_Baseline,
      align: paraPr ? (paraPr.Jc ?? align_Left) : null,
      verticalAlign: controller.getCellVertAlign(),
      isWrapped: false,
      isShrunk: false,
      isFromRight: false,
      angle: controller.getCellAngle(),
    };
  },

  // Links

  /** The link of the text with the cursor, or else of the selected drawing. */
  drawnLink(): CHyperlinkProperty | null {
    return this.drawnTexts?.onTarget('IsCursorInHyperlink')?.GetHyperlinkPr() ?? null;
  },
  linkOfDrawing(): LinkSettings {
    const link = this.drawnLink();
    const address = link?.get_Value() ?? '';
    const isPlace = address.startsWith('#');
    return {
      address: isPlace ? '' : address,
      place: isPlace ? address.slice(1) : (link?.get_Bookmark() ?? ''),
      text: null,
      tip: link?.get_ToolTip() ?? '',
    };
  },
  /** Lets the selected drawing lead somewhere, or nowhere. Answers whether that is what is selected. */
  linkDrawing(address: string, place: string, tip: string): boolean {
    const controller = this.drawnTexts?.layer.controller;
    if (!controller) return false;
    const model = { Hyperlink: address, Tooltip: tip, getLocation: () => place };
    if (address || place) controller.insertHyperlink({ hyperlinkModel: model });
    else
      controller.changeDrawings(historydescription_Document_SetHyperlink, () =>
        controller.getTargetDocContent() ? controller.commandTexts('RemoveHyperlink') : controller.hyperlinkRemove(),
      );
    return true;
  },

  // New drawings

  /** Lets people pick pictures, which come to the active cell. */
  kwe_addImage(): void {
    if (!this.canEdit()) return;
    const take = (error: number, files: File[]): void => {
      if (error !== c_oKweError.ID.No) this.tellPictureError(error);
      else this.pasteProcessor().pastePictures(files);
    };
    ShowImageFileDialog(null, null, null, null, null, null, take, undefined, true);
  },
  /** The same for pictures by their addresses. Those that can't be had are told of once; the others come. */
  AddImageUrl(addresses: readonly string[]): void {
    if (!this.canEdit() || addresses.length === 0) return;
    this.pasteProcessor().insertPicturesLater(this.fetchPictures(addresses));
  },

  kwe_addOleObject(object: NewOleObject): void {
    if (this.canEdit() && !this.view.sheet?.isChart) this.view.objectRender.texts.AddOleObject(object);
  },

  get equationTexts(): SheetTexts | null {
    return this.view.objectRender.texts;
  },
  /** Puts an equation into the text of a drawing, or into a box at the active cell: an empty one, or a template by its number. */
  kwe_AddMath(type?: number): void {
    const { texts } = this.view.objectRender;
    if (!this.canEdit() || this.view.sheet?.isChart) return;
    this.withFonts([mathFontName], () =>
      texts.edit(historydescription_Document_AddEquation, () => texts.AddParaMath(type)),
    );
  },
  async kwe_drawEquations(
    types: readonly number[],
    show: (type: number, picture: EquationPicture) => void,
  ): Promise<void> {
    await new Promise<void>((resolve) => this.withFonts([mathFontName], resolve));
    await drawEquations(types, show);
  },
  /** The element of the equation at the cursor. */
  kwe_getMathProps(): CMathMenuBase | null {
    return this.drawnTexts?.GetCurrentMath()?.Get_MenuProps() ?? null;
  },
  kwe_SetMathProps(properties: CMathMenuBase): void {
    this.drawnTexts?.Set_MathProps(properties);
  },

  /** Turns an old equation, or all of the sheet, into equations that can be edited. */
  kwe_ConvertEquationToMath(object: COleObject, isAll = false): void {
    this.withFonts([mathFontName], () => this.view.objectRender.texts.ConvertOldEquations(isAll ? null : object));
  },

  /** Scrolls as little as it takes to see what is selected. */
  kwe_showSelection(): void {
    const range = this.view.objectRender.getSelectedDrawingsRange();
    if (range || this.view.sheet) this.view.reveal(range ?? this.view.activeCell);
  },

  // The clipboard

  pasteProcessor(): PasteProcessor {
    return new SheetPasteProcessor(this);
  },

  /** What of drawings is selected: their text, or they themselves. */
  getDrawingsCopier(): Copier | null {
    const texts = this.drawnTexts;
    if (!texts) return null;
    const { layer, targetContent } = texts;
    if (!targetContent)
      return Object.assign(new SheetDrawingsCopier(texts, layer.controller), {
        selectedControls: layer.selectedControls,
      });
    return texts.IsSelectionUse() && !texts.IsSelectionEmpty() ? new CopyProcessor(texts) : null;
  },
  copyDrawings(sink: CopySink, kinds: number): boolean {
    const copier = this.getDrawingsCopier();
    this.removeCopied = copier && (() => copier.remove());
    if (!copier) return false;
    const data = giveCopy(copier, sink, kinds);
    const controls = copier instanceof SheetDrawingsCopier ? copier.controls : [];
    this.copiedDrawings = { data, controls, paste: copier.getAgain() };
    return true;
  },

  /** Pastes pictures and drawings, and whatever comes while the text of a drawing is written. Answers whether it was that. */
  pasteToDrawings(kind: number, data: PastedValue, plain?: string | null): boolean {
    const { specialPasteStart, specialPasteData } = g_specialPasteHelper;
    if (!specialPasteStart) specialPasteData.repeat = () => this.pasteToDrawings(kind, data, plain);
    if (arePictures(data)) {
      this.pasteProcessor().pastePictures([data].flat());
      return true;
    }
    const isHtml = kind === formats.HtmlElement;
    const payloads =
      kind === formats.Text
        ? null
        : _getClassBinaryFromHtml(isHtml ? (data as HTMLElement) : null, isHtml ? null : (data as string | Uint8Array));
    const { base64FromPresentation: ofSlides = null, base64FromWord: ofText = null } = payloads ?? {};
    const isInText = this.view.objectRender.texts.targetContent !== null;
    const found = ofSlides === null ? null : readCopied(ofSlides);
    if (found?.hasSeveralSlides) this.tellPictureError(c_oKweError.ID.SlidesLeft);
    // A table of a slide becomes cells.
    const isTable = isHtml && isTableAlone(data as HTMLElement);
    if (found && (isInText || found.hasDrawings) && !(isTable && !isInText)) {
      const { copiedDrawings } = this;
      if (copiedDrawings?.data.endsWith(ofSlides!))
        copiedDrawings.paste(new SheetPasteProcessor(this, copiedDrawings.controls));
      else new SheetPasteProcessor(this, found.controls).pasteSlideData(ofSlides!);
      return true;
    }
    const processor = this.pasteProcessor();
    // The text of a document is for cells.
    if (ofText !== null && processor.pasteDocumentOnSlide(ofText, !isInText)) return true;
    if (!isInText) return false;
    if (!(isHtml && processor.pasteHtml(data as HTMLElement)))
      processor.pasteText(plain || (kind === formats.Text ? String(data) : ''));
    return true;
  },
});
