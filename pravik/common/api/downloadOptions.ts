import { FORMAT } from '../base/codes/fileFormats.ts';

// Records with which pages ask for a document in another form.

export const c_oKweFileType = { PDF: FORMAT.pdf, DOCX: FORMAT.docx, DOCY: FORMAT.docy } as const;
export const c_oKwePrintType = { ActiveSheets: 0, EntireWorkbook: 1, Selection: 2 } as const;

/** What of a document is printed, and on which paper. */
export class kwe_CAdjustPrint {
  /** Which cells of a workbook. */
  printType: number = c_oKwePrintType.ActiveSheets;
  /** The pages, from 0 on; null for all. */
  pages: readonly number[] | null = null;
  /** Both sides of the paper in millimetres; null for the pages' own sizes. */
  paper: readonly [number, number] | null = null;
  /** Whether the paper lies across; null where it turns with each page. */
  isLandscape: boolean | null = null;

  kwe_getPrintType(): number {
    return this.printType;
  }
  kwe_setPrintType(type: number): void {
    this.printType = type;
  }
}

export class kwe_CDownloadOptions {
  fileType: number;
  advancedOptions: unknown = null;
  /** Ends the work when nobody waits for it any more. */
  signal: AbortSignal | null = null;

  constructor(fileType: number = c_oKweFileType.DOCX) {
    this.fileType = fileType;
  }

  kwe_getFileType(): number {
    return this.fileType;
  }
  /** How the document is printed, if somebody has chosen. */
  get print(): kwe_CAdjustPrint | null {
    return this.advancedOptions instanceof kwe_CAdjustPrint ? this.advancedOptions : null;
  }
  kwe_getAdvancedOptions(): unknown {
    return this.advancedOptions;
  }
  kwe_setAdvancedOptions(options: unknown): void {
    this.advancedOptions = options;
  }
}
