/*
 * Keeps, reads and paints the background of the pages. A new colour goes from `setPageColor`
 * through `edit` to `takeBackground`, which records a change; carrying it out stores the
 * background and drops the cached pages. Reading and painting both give nothing while the setting
 * `DisplayBackground` is off, even if a background is stored.
 */
import { historydescription_Document_SetPageColor } from '../../common/base/codes/historyDescriptions.ts';
import { historyitem_Document_Background } from '../../common/base/codes/historyItems.ts';
import { changestype_Document_SectPr } from '../../common/base/codes/lockChecks.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { nested } from '../../common/base/records/kinds.ts';
import type { kwe_CColor } from '../../common/format/interface/kwe_CColor.ts';
import { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { AddAndExecuteChange } from '../../common/history/AddAndExecuteChange.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import { fillPage } from '../../common/shapes/painter/fillPage.ts';
import type { CDocument } from './CDocument.ts';
import { textColor } from './commands/documentFormatting.ts';
import { DocumentBackground } from './DocumentBackground.ts';

/**
 * Assigns the background as a step of the history. A colour moves no text, hence `noLayout`.
 */
const CChangesDocumentBackground = propertyChange(
  historyitem_Document_Background,
  nested<DocumentBackground>(() => DocumentBackground),
  (document: CDocument, background) => {
    document.Background = background ?? null;
    // Cached pages still show the old colour.
    document.DrawingDocument?.ClearCachePages();
  },
  { noLayout: true },
);

const options = { changeType: changestype_Document_SectPr };

/** The colour of the paper, in the whole document. */
export const pageColor = methodsOf<CDocument>()({
  getPageColor(): CDocumentColor | null {
    return this.Settings.DisplayBackground ? (this.Background?.getColor(this) ?? null) : null;
  },

  setPageColor(color: kwe_CColor | null): void {
    // Without a colour this stays null, which takes the background away.
    const background = color && new DocumentBackground();
    // A colour of the theme is also said as a plain one.
    if (background) {
      background.Color = new CDocumentColor(color.r, color.g, color.b);
      background.Unifill = textColor(color).Unifill;
    }
    this.edit(historydescription_Document_SetPageColor, () => this.takeBackground(background), undefined, options);
  },
  takeBackground(background: DocumentBackground | null): void {
    // The old background is read before the change runs, so that the change can hold both.
    AddAndExecuteChange(new CChangesDocumentBackground(this, this.Background, background));
    this.SetDisplayBackground(background !== null);
  },

  // Covers the whole page, so it must come before anything else that is drawn there. The fill goes
  // over the plain colour and has to be second, or the opaque rectangle would hide it; where there
  // is no fill, the plain colour remains.
  drawPageColor({ Width, Height }: { readonly Width: number; readonly Height: number }, graphics: CGraphicsBase): void {
    const color = this.getPageColor();
    if (color) {
      graphics.b_color1(color.r, color.g, color.b, 255);
      graphics.TableRect(0, 0, Width, Height);
    }
    const fill = this.Settings.DisplayBackground ? this.Background?.getFill(this) : null;
    if (fill) fillPage(graphics, fill, Width, Height);
  },
});
