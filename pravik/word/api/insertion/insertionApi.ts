import type { DrawingSize } from '../../../common/api/diagramApi.ts';
import { c_oKweError } from '../../../common/base/codes/editorNotices.ts';
import {
  historydescription_Document_AddEquation,
  historydescription_Document_AddPageNumber,
  historydescription_Document_SetHyperlink,
} from '../../../common/base/codes/historyDescriptions.ts';
import { changestype_HdrFtr } from '../../../common/base/codes/lockChecks.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CChartSpace } from '../../../common/charts/model/CChartSpace.ts';
import { newChart, newChartSize } from '../../../common/charts/presets/newChart.ts';
import { ShowImageFileDialog } from '../../../common/images/uploadImages.ts';
import { CHyperlinkProperty } from '../../../common/interaction/CHyperlinkProperty.ts';
import type { NewOleObject } from '../../../common/shapes/create/createOleObject.ts';
import type { CGraphicObjectBase } from '../../../common/shapes/objects/CGraphicObjectBase.ts';
import type { COleObject } from '../../../common/shapes/objects/COleObject.ts';
import { PasteProcessor } from '../../../exchange/clipboard/PasteProcessor.ts';
import type { CDocument } from '../../document/CDocument.ts';
import type { HyperlinkSettings } from '../../fields/hyperlinkSettings.ts';
import type { LinkTarget } from '../../fields/LinkTarget.ts';
import { ParaHyperlink } from '../../fields/ParaHyperlink.ts';
import { mathFontName } from '../../math/layout/mathFont.ts';
import type { CMathMenuBase } from '../../math/menu/CMathMenuBase.ts';
import { noBreakHyphen } from '../../run/elements/CRunText.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';
import { drawEquations, type EquationPicture } from './equationPictures.ts';

/** What commands put into the text at the cursor. */
export const insertionApi = methodsOf<kwe_docs_api>()({
  can_AddHyperlink(): boolean {
    return this.logicDocument?.onTarget('CanAddHyperlink') ?? false;
  },
  /** The link at the cursor, or a new one for the selected text. */
  getHyperlinkSettings(): CHyperlinkProperty {
    const current = this.logicDocument?.onTarget('IsCursorInHyperlink');
    if (current) return current.GetHyperlinkPr();
    const isDrawing = this.getGraphicController()?.hasDrawings();
    const ofField = isDrawing ? null : this.logicDocument?.getTargetContent().getSingleParagraph()?.getLinkSettings();
    if (ofField) return ofField;
    const settings = new CHyperlinkProperty();
    // A drawing has no text to show.
    settings.put_Text(isDrawing ? null : this.kwe_GetSelectedText());
    return settings;
  },
  linkBehindCursor(): ParaHyperlink | LinkTarget | null {
    const isDrawing = this.getGraphicController()?.hasDrawings();
    return (isDrawing ? null : this.logicDocument?.GetCurrentParagraph(true)?.linkBehindCursor()) ?? null;
  },
  kwe_canFollowLink(): boolean {
    return this.getHyperlinkSettings().get_InternalHyperlink() !== null || this.linkBehindCursor() !== null;
  },
  /** Goes where the link at the cursor leads, as a click does for who reads. */
  kwe_followCurrentLink(): void {
    const document = this.logicDocument;
    const settings = this.getHyperlinkSettings();
    const link = settings.get_InternalHyperlink();
    const next = link ? null : this.linkBehindCursor();
    if (next) document?.followLink(next);
    if (!document || !link) return;
    if (link instanceof ParaHyperlink) document.followLink(link);
    else document.followAddress(settings.get_Value() || `#${settings.get_Bookmark()}`);
  },
  add_Hyperlink(settings: HyperlinkSettings): void {
    const document = this.logicDocument;
    const add = (): void => {
      document!.bookmarkTarget(settings);
      document!.onTarget('AddHyperlink', settings);
    };
    document?.edit(historydescription_Document_SetHyperlink, add, settings);
  },
  change_Hyperlink(settings: HyperlinkSettings): void {
    const document = this.logicDocument;
    document?.edit(historydescription_Document_SetHyperlink, () => {
      document.bookmarkTarget(settings);
      document.onTarget('ModifyHyperlink', settings);
    });
  },
  remove_Hyperlink(): void {
    this.logicDocument?.edit(historydescription_Document_SetHyperlink, () =>
      this.logicDocument?.onTarget('RemoveHyperlink'),
    );
  },

  /** A symbol comes in its font, or in that of the text at the cursor. */
  kwe_insertSymbol(symbol: string, font?: string): void {
    const ofText = this.get_TextProps()?.get_TextPr().get_FontFamily()?.get_Name();
    const own = font === ofText ? undefined : font;
    if (!own && symbol === String.fromCodePoint(noBreakHyphen)) {
      this.kwe_AddNonBreakingHyphen();
      return;
    }
    this.runWithFonts(own ? [own] : [], () => this.logicDocument?.AddSymbol(symbol, own));
  },

  /** Numbers the pages in their headers or footers; with -1 for the place the number comes at the cursor. */
  put_PageNum(place: number, align: number): void {
    const add = (): void => this.logicDocument?.Document_AddPageNum(place, align);
    const options = place < 0 ? {} : { changeType: changestype_HdrFtr };
    this.logicDocument?.edit(historydescription_Document_AddPageNumber, add, undefined, options);
  },

  get equationTexts(): CDocument | null {
    return this.logicDocument;
  },
  /** An equation comes once its font has: an empty one, or a template by its number, which "kwe_onMathTypes" has told. */
  kwe_AddMath(type?: number): void {
    this.runWithFonts([mathFontName], () =>
      this.logicDocument?.edit(historydescription_Document_AddEquation, () => this.logicDocument?.AddParaMath(type)),
    );
  },
  /** Draws templates as soon as their font is there. */
  async kwe_drawEquations(
    types: readonly number[],
    show: (type: number, picture: EquationPicture) => void,
  ): Promise<void> {
    await new Promise<void>((resolve) => this.runWithFonts([mathFontName], resolve));
    await drawEquations(types, show);
  },

  /** The element of the equation at the cursor. */
  kwe_getMathProps(): CMathMenuBase | null {
    return this.logicDocument?.GetCurrentMath()?.Get_MenuProps() ?? null;
  },
  kwe_SetMathProps(properties: CMathMenuBase): void {
    this.logicDocument?.Set_MathProps(properties);
  },

  /** Puts the pictures of these addresses at the cursor. Who has asked hears of those that could not be had. */
  AddImageUrl(addresses: readonly string[]): void {
    const { logicDocument: document } = this;
    if (!document || addresses.length === 0) return;
    new PasteProcessor(this, document).insertPicturesLater(this.fetchPictures(addresses));
  },

  /** Puts an object of another program at the cursor, or onto the slide, behind the picture that shows it. */
  kwe_addOleObject(object: NewOleObject): void {
    const { logicDocument: document } = this;
    if (!document || this.isViewMode) return;
    if (!document.IsDocumentEditor()) document.AddOleObject(object);
    else document.addDrawingsInText(() => void document.onTarget('AddOleObject', object));
  },
  /** Puts a chart at the cursor, or onto the slide: its kind is one of `c_oKweChartTypeSettings`. */
  kwe_insertChart(type: number): void {
    if (!this.kwe_canInsertChart(type)) return;
    const { width, height } = this.fitNewDrawing(newChartSize);
    const make = (): CChartSpace | null => {
      const chart = newChart(type, { x: 0, y: 0, width, height });
      // Slides are read from afar: 9 points become 12 there.
      const steps = this.logicDocument?.IsDocumentEditor() ? 0 : 3;
      for (let step = 0; step < steps; step++) chart?.parts.changeFontSize(true);
      return chart;
    };
    this.placeNewDrawing(make, width, height);
  },
  /** In a text, no larger than there is room at the cursor. */
  fitNewDrawing({ width, height }: DrawingSize): DrawingSize {
    const { logicDocument: document } = this;
    const room = document?.IsDocumentEditor() ? document.getRoomForNewDrawing() : null;
    const scale = room ? Math.min(1, room.W / width, room.H / height) : 1;
    return { width: width * scale, height: height * scale };
  },
  isPlaceFromRight(): boolean {
    return this.logicDocument?.isPlaceFromRight ?? false;
  },
  placeNewDrawing(make: () => CGraphicObjectBase | null, width: number, height: number, onPlaced?: () => void): void {
    const { logicDocument: document } = this;
    if (!document || this.isViewMode) return;
    const font = document.Get_Theme()?.themeElements.fontScheme.checkFont('+mn-lt');
    // It is made within the step that puts it there.
    this.runWithFonts(font ? [font] : [], () => {
      if (document.IsDocumentEditor())
        document.addDrawingsInText(() => void document.onTarget('AddNewDrawing', make, width, height));
      else document.AddNewDrawing(make, width, height);
      onPlaced?.();
    });
  },
  /** Turns an old equation, or all of the document, into equations that can be edited. */
  kwe_ConvertEquationToMath(object: COleObject, isAll = false): void {
    if (!this.isViewMode)
      this.runWithFonts([mathFontName], () => this.logicDocument?.ConvertOldEquations(isAll ? null : object));
  },

  /** Lets the user pick pictures, and puts them at the cursor. */
  kwe_addImage(): void {
    const { logicDocument: document } = this;
    if (!document) return;
    const take = (error: number, files: File[]): void => {
      if (error !== c_oKweError.ID.No) this.tellPictureError(error);
      else new PasteProcessor(this, document).pastePictures(files);
    };
    ShowImageFileDialog(null, null, null, null, null, null, take, undefined, true);
  },
});
