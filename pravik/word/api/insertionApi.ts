import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import {
  historydescription_Document_AddEquation,
  historydescription_Document_AddPageNumber,
  historydescription_Document_SetHyperlink,
} from '../../common/base/codes/historyDescriptions.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { PasteProcessor } from '../../common/clipboard/PasteProcessor.ts';
import { ShowImageFileDialog } from '../../common/images/uploadImages.ts';
import type { HyperlinkSettings } from '../fields/hyperlinkSettings.ts';
import { CHyperlinkProperty } from '../interface/CHyperlinkProperty.ts';
import { mathFontName } from '../math/layout/mathFont.ts';
import type { CMathMenuBase } from '../math/menu/CMathMenuBase.ts';
import type { kwe_docs_api } from './kwe_docs_api.ts';

/** What commands put into the text at the cursor. */
export const insertionApi = methodsOf<kwe_docs_api>()({
  can_AddHyperlink(): boolean {
    return this.logicDocument?.onTarget('CanAddHyperlink') ?? false;
  },
  /** The link at the cursor, or a new one for the selected text. */
  getHyperlinkSettings(): CHyperlinkProperty {
    const current = this.logicDocument?.onTarget('IsCursorInHyperlink');
    if (current) return current.GetHyperlinkPr();
    const settings = new CHyperlinkProperty();
    // A drawing has no text to show.
    settings.put_Text(this.getGraphicController()?.hasDrawings() ? null : this.kwe_GetSelectedText());
    return settings;
  },
  add_Hyperlink(settings: HyperlinkSettings): void {
    this.logicDocument?.edit(
      historydescription_Document_SetHyperlink,
      () => void this.logicDocument?.onTarget('AddHyperlink', settings),
    );
  },
  change_Hyperlink(settings: HyperlinkSettings): void {
    this.logicDocument?.edit(historydescription_Document_SetHyperlink, () =>
      this.logicDocument?.onTarget('ModifyHyperlink', settings),
    );
  },
  remove_Hyperlink(): void {
    this.logicDocument?.edit(historydescription_Document_SetHyperlink, () =>
      this.logicDocument?.onTarget('RemoveHyperlink'),
    );
  },

  /** Numbers the pages in their headers or footers; with -1 for the place the number comes at the cursor. */
  put_PageNum(place: number, align: number): void {
    this.logicDocument?.edit(historydescription_Document_AddPageNumber, () =>
      this.logicDocument?.Document_AddPageNum(place, align),
    );
  },

  /** An equation comes once its font has. */
  kwe_AddMath(): void {
    this.runWithFonts([mathFontName], () =>
      this.logicDocument?.edit(historydescription_Document_AddEquation, () => this.logicDocument?.AddParaMath()),
    );
  },

  /** The element of the equation at the cursor. */
  kwe_getMathProps(): CMathMenuBase | null {
    return this.logicDocument?.GetCurrentMath()?.Get_MenuProps() ?? null;
  },
  kwe_SetMathProps(properties: CMathMenuBase): void {
    this.logicDocument?.Set_MathProps(properties);
  },

  /** Lets the user pick pictures, and puts them at the cursor. */
  kwe_addImage(): void {
    const { logicDocument: document } = this;
    if (!document) return;
    ShowImageFileDialog(null, null, null, null, null, null, (error, files) => {
      if (error !== c_oKweError.ID.No) this.sendEvent('kwe_onError', error, c_oKweError.Level.NoCritical);
      else new PasteProcessor(this, document).pastePictures(files);
    });
  },
});
