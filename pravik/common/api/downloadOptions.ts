import { FORMAT } from '../base/codes/fileFormats.ts';

// Records with which pages ask for a document in another form.

export const c_oKweFileType = { PDF: FORMAT.pdf, DOCX: FORMAT.docx, DOCY: FORMAT.docy } as const;
export const c_oKwePrintType = { ActiveSheets: 0, EntireWorkbook: 1, Selection: 2 } as const;

export class kwe_CAdjustPrint {
  printType: number = c_oKwePrintType.ActiveSheets;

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
  kwe_getAdvancedOptions(): unknown {
    return this.advancedOptions;
  }
  kwe_setAdvancedOptions(options: unknown): void {
    this.advancedOptions = options;
  }
}
