import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { g_image_loader, g_oDocumentUrls } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { g_dKoef_pix_to_mm } from '../../common/base/units.ts';
import type { kwe_CColor } from '../../common/format/interface/kwe_CColor.ts';
import { ShowImageFileDialog, UploadImageFiles } from '../../common/images/uploadImages.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { changeBelongings } from '../belongings/followers.ts';
import { type PrintSettings, readPrintSettings, withPrintSettings } from '../binary/printItems.ts';
import { type HeaderPicture, withHeaderPictures } from '../pages/CLegacyDrawingHF.ts';
import { headerColorCode, headerColorOf } from '../pages/headerColors.ts';
import { headerPartsOf, headerSides } from '../pages/headerParts.ts';
import { readHeaderRuns } from '../pages/headerRuns.ts';
import { printRanges, setPrintName } from '../pages/printNames.ts';
import { CorrectKweColor } from '../styles/colors.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** How a sheet is printed: lengths are millimetres. */
export interface PageOptions extends Omit<PrintSettings, 'paper' | 'isAcrossFirst'> {
  /** The sheet is as small as it takes to have so many pages; else the scale counts. */
  readonly isFitted: boolean;
}

/** The sections of headers and footers that show a picture, as the sheet names them. */
function sectionsWithPicture(options: PageOptions): string[] {
  return (['odd', 'even', 'first'] as const).flatMap((kind) =>
    (['Header', 'Footer'] as const).flatMap((place) => {
      const parts = headerPartsOf(options[`${kind}${place}`]);
      const sides = headerSides.filter((side) => readHeaderRuns(parts[side]).some(({ code }) => code === 'G'));
      return sides.map((side) => `${side}${place[0]}${kind === 'odd' ? '' : kind.toUpperCase()}`);
    }),
  );
}

/** The pages that sheets are printed on. */
export const pagesApi = methodsOf<kwe_spreadsheet_api>()({
  kwe_getPageOptions(): PageOptions {
    const sheet = this.view.sheet!;
    return { ...readPrintSettings(sheet), isFitted: sheet.sheetPr?.FitToPage === true };
  },
  /** Pictures are for the sections of headers and footers that they are named by: "LH", "CF", "RHFIRST". */
  kwe_setPageOptions(options: Partial<PageOptions>, pictures: Readonly<Record<string, HeaderPicture>> = {}): void {
    const now = this.kwe_getPageOptions();
    // Who chooses a paper by its name wants the size that goes with it.
    const wanted = options.paperSize === undefined ? options : { paperWidth: null, paperHeight: null, ...options };
    // What the file leaves to each program's default stays so.
    const others = Object.entries(wanted).filter(([name, value]) => value !== now[name as keyof PageOptions]);
    if (others.length + Object.keys(pictures).length === 0) return;
    const { isFitted, ...changed }: Partial<PageOptions> = Object.fromEntries(others);
    const { sheet, editor } = this.view;
    // A chart that is a sheet has a page, too.
    if (!sheet || !this.canEdit() || !editor.close(true)) return;
    // Nobody expects a picture in the file that he has taken away.
    const shown = sectionsWithPicture({ ...now, ...changed });
    const removed = sectionsWithPicture(now).filter((section) => !shown.includes(section));
    const added = Object.fromEntries(Object.entries(pictures).filter(([section]) => shown.includes(section)));
    this.view.change(() => {
      changeBelongings(sheet, () => {
        sheet.kept = withPrintSettings(withHeaderPictures(sheet, added, removed), changed);
      });
      if (isFitted !== undefined) sheet.setFitToPage(isFitted);
    });
  },

  /** A colour as headers and footers write it. */
  kwe_getHeaderColorCode: (color: kwe_CColor | null): string => headerColorCode(CorrectKweColor(color)),
  /** The way back, as six digits; empty for the usual colour. */
  kwe_getHeaderColor: (code: string): string => headerColorOf(code)?.getRgb().toString(16).padStart(6, '0') ?? '',

  /** Lets people pick a picture for a header or footer. */
  kwe_pickHeaderPicture(take: (picture: HeaderPicture) => void): void {
    const nobody = [null, null, null, null, null, null] as const;
    const lengthOf = (pixels: number): number => Math.max(1, Math.trunc(pixels * g_dKoef_pix_to_mm));
    ShowImageFileDialog(...nobody, (error, files) => {
      if (error !== c_oKweError.ID.No) {
        this.tellPictureError(error);
        return;
      }
      UploadImageFiles(files.slice(0, 1), ...nobody, (_error, [url]) => {
        if (!url) return;
        g_image_loader.LoadImagesWithCallback([url], () => {
          const image = g_image_loader.map_image_index[url]?.ready;
          if (!image) this.tellPictureError(c_oKweError.ID.UplImageUrl);
          else
            take({
              src: g_oDocumentUrls.getImageLocal(url) ?? url,
              width: lengthOf(image.width),
              height: lengthOf(image.height),
            });
        });
      });
    });
  },

  /** Prints the selected cells alone, or together with those that were chosen before; nothing for the whole sheet. */
  kwe_setPrintArea(kind: 'set' | 'add' | 'clear'): void {
    this.changeSheet((sheet) => {
      const known = kind === 'add' ? printRanges(sheet, 'Print_Area') : [];
      setPrintName(sheet, 'Print_Area', kind === 'clear' ? [] : [...known, ...sheet.selectionRange.ranges]);
    });
  },
  /** The rows and columns that stand on each page: "1:2", "A:A". */
  kwe_getPrintTitles(): { rows: string; columns: string } {
    const titles = this.view.sheet ? printRanges(this.view.sheet, 'Print_Titles') : [];
    return {
      rows: titles.find(({ c1, c2 }) => c1 === 0 && c2 === gc_nMaxCol0)?.getName() ?? '',
      columns: titles.find(({ r1, r2 }) => r1 === 0 && r2 === gc_nMaxRow0)?.getName() ?? '',
    };
  },
  /** Rows or columns that a text names: "1:2", "1", or cells in them; null for other texts. */
  titleRange(text: string, isRows: boolean): Range | null {
    const named = text.trim();
    const range = this.ownRange(/^\$?(\d+|[A-Z]+)$/i.test(named) ? `${named}:${named}` : named);
    if (!range) return null;
    const { c1, r1, c2, r2 } = range;
    const isOther = isRows ? r1 === 0 && r2 === gc_nMaxRow0 : c1 === 0 && c2 === gc_nMaxCol0;
    if (isOther) return null;
    return isRows ? new Range(0, r1, gc_nMaxCol0, r2) : new Range(c1, 0, c2, gc_nMaxRow0);
  },
  kwe_setPrintTitles(rows: string, columns: string): void {
    const ranges = [this.titleRange(columns, false), this.titleRange(rows, true)].filter((range) => range !== null);
    this.changeSheet((sheet) => setPrintName(sheet, 'Print_Titles', ranges));
  },

  /** Begins a page at the active cell, goes on there, or takes all breaks away. */
  kwe_changeBreak(kind: 'insert' | 'remove' | 'reset'): void {
    const { r1, c1 } = this.view.activeCell;
    this.changeSheet((sheet) => {
      if (kind === 'reset') {
        sheet.resetAllPageBreaks();
        return;
      }
      const range = sheet.getPrintAreaRangeByRowCol(r1, c1);
      for (const isByColumn of [false, true]) {
        const at = isByColumn ? c1 : r1;
        sheet.changeRowColBreaks(at, kind === 'insert' ? at : null, range, isByColumn);
      }
    });
  },
});
