import { kwe_CHandlersList } from '../../common/base/kwe_CHandlersList.ts';
import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import type { KeptItems } from '../../common/base/records/keptItems.ts';
import type { EditorApi } from '../../common/base/services.ts';
import { CustomXmlManager } from '../../common/customxml/CustomXmlManager.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { FontScheme } from '../../common/format/theme/FontScheme.ts';
import { DocumentInformation } from '../../common/properties/DocumentInformation.ts';
import type { CCustomFunctionEngine } from '../customFunctions/CCustomFunctionEngine.ts';
import type { ExternalReference } from '../external/ExternalReference.ts';
import { type WorkbookLink, workbookLinks } from '../external/workbookLinks.ts';
import type { CMetadata } from '../metadata/CMetadata.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import {
  type CellFormula,
  type FormulaGraph,
  formulaEngine,
  type OpenDefName,
  StoredNames,
} from '../sheet/cells/formulaServices.ts';
import type { HeldCells } from '../sheet/cells/HeldCells.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { workbookSlicers } from '../slicers/workbookSlicers.ts';
import { CSharedStrings } from '../strings/CSharedStrings.ts';
import { CCellStyles } from '../styles/CCellStyles.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import { FileStyles } from '../styles/FileStyles.ts';
import type { Font } from '../styles/Font.ts';
import { StyleManager } from '../styles/StyleManager.ts';
import { CTableStyles } from '../tables/CTableStyles.ts';
import { CCalcPr } from './CCalcPr.ts';
import type { kwe_CFindOptions } from './findOptions.ts';
import { IndexedTable } from './IndexedTable.ts';
import { workbookCopy } from './workbookCopy.ts';
import { workbookProperties } from './workbookProperties.ts';
import { workbookSearch } from './workbookSearch.ts';
import { workbookSheets } from './workbookSheets.ts';

/** What the workbook says of itself. */
export class WorkbookPr {
  Date1904: boolean | null = null;
  DateCompatibility: boolean | null = null;
  HidePivotFieldList: boolean | null = null;
  ShowPivotChartFilter: boolean | null = null;
  UpdateLinks: number | null = null;
  CodeName: string | null = null;
  AutoCompressPictures: boolean | null = null;

  setDate1904(value: boolean | null): void {
    this.Date1904 = value;
  }
}

/** What the workbook is protected against. */
export class CWorkbookProtection {
  workbookPassword: string | null = null;
  workbookAlgorithmName: number | null = null;
  workbookHashValue: string | null = null;
  workbookSaltValue: string | null = null;
  workbookSpinCount: number | null = null;
  lockStructure: boolean | null = null;
  lockWindows: boolean | null = null;
  lockRevision: boolean | null = null;
}

/** The width of a digit in the usual font at its usual size, until a view measures it. */
const usualDigitWidth = 7;

const groups = [
  workbookSheets,
  workbookCopy,
  workbookProperties,
  workbookSearch,
  workbookLinks,
  workbookSlicers,
] as const;

export interface Workbook extends MethodsIn<typeof groups> {}

/** A spreadsheet document. */
export class Workbook {
  readonly oApi: EditorApi | null;
  /** Who hears of changes: the view and the interface. */
  handlers: kwe_CHandlersList | null;
  /** What every sheet tells of its tables. */
  readonly wsHandlers = new kwe_CHandlersList();

  aWorksheets: Worksheet[] = [];
  readonly aWorksheetsById = new Map<string, Worksheet>();
  nActive: number | null = null;

  readonly workbookFormulas: IndexedTable<CellFormula>;
  readonly dependencyFormulas: FormulaGraph;
  readonly sharedStrings: CSharedStrings;
  readonly CellStyles = new CCellStyles();
  readonly TableStyles = new CTableStyles();
  readonly oStyleManager = new StyleManager();
  theme: CTheme | null = null;
  /** How often the theme was changed since it was read: from the first time on, it is no longer that of the file. */
  themeChanges = 0;
  /** What the fonts of the theme were called under those that it had before: files may have other names for them. */
  readonly fontNames = new WeakMap<FontScheme, ReadonlyMap<Font, string | null>>();
  /** The last change of cells when the file had been read: later ones come from people and formulas. */
  lastRead = 0;
  /** Some formulas in the file had no results, and have them here alone. */
  isFileWithoutResults = false;
  workbookPr = new WorkbookPr();
  readonly calcPr = new CCalcPr();
  /** Functions of its own, once somebody has allowed them. */
  customFunctions: CCustomFunctionEngine | null = null;
  workbookProtection: CWorkbookProtection | null = null;
  showVerticalScroll: boolean | null = null;
  showHorizontalScroll: boolean | null = null;
  /** The formats that rules, tables and filters name by their places. */
  aDxfs: CellXfs[] = [];
  readonly fileStyles = new FileStyles();
  /** Tables of a file that go back into it as they came, by their numbers. */
  readonly keptTables = new Map<number, Uint8Array>();
  /** Defined names as they were read, until formulas take them over. */
  defNames: OpenDefName[] = [];

  /** Other workbooks that formulas read, and links to what is none. A change makes another list. */
  externalReferences: readonly WorkbookLink[] = [];
  /** Whose link this workbook stands for, with the cells that are known of another one. */
  linkOwner: { readonly workbook: Workbook; readonly reference: ExternalReference } | null = null;

  /** What stands behind the metadata numbers of cells. It is never changed in place. */
  metadata: CMetadata | null = null;
  /** What stood there before it got more for cells that are being made beside a sheet; null where all is recorded. */
  metadataBefore: { readonly metadata: CMetadata | null } | null = null;
  readonly information = new DocumentInformation();
  readonly customXml = new CustomXmlManager();
  /** What the file says besides, such as the data of pivot tables. */
  kept?: KeptItems | undefined;

  /** The objects that somebody works with for cells now. */
  readonly loadCells: Cell[] = [];
  /** The last search, and the cells that it has shown. */
  lastFindOptions: kwe_CFindOptions | null = null;
  readonly lastFindCells = new Set<string>();
  /** Where something comes that somebody has asked for. */
  readonly heldCells = new Set<HeldCells>();
  /** Cells on their way to another workbook: nothing is worked out, and formulas may name what is not there. */
  isPassing = false;
  /** They come from another editor, whose other cells are not here. */
  isFromElsewhere = false;
  /** The open workbook that they were copied from, if it is here. */
  copiedFrom: Workbook | null = null;
  /** The styles of the workbook that they come to. */
  stylesThere: CCellStyles | null = null;
  bUndoChanges = false;
  bRedoChanges = false;
  bCollaborativeChanges = false;
  /** Pixels: what widths of columns count in. */
  maxDigitWidth = usualDigitWidth;
  /**
   * Widths count in whole pixels of a digit, which the font seldom has. Columns are wider or narrower by as much as the
   * text is, so that it finds the room that it had where it was written.
   */
  digitStretch = 1;

  /** With a workbook of which it is a part, it has the texts and formulas of that, and works nothing out. */
  constructor(handlers: kwe_CHandlersList | null = null, api: EditorApi | null = null, whole: Workbook | null = null) {
    this.handlers = handlers;
    this.oApi = api;
    this.workbookFormulas = whole?.workbookFormulas ?? new IndexedTable();
    this.sharedStrings = whole?.sharedStrings ?? new CSharedStrings();
    this.dependencyFormulas = whole ? new StoredNames(this) : formulaEngine.createGraph(this);
  }

  /** Changes are made that were made before, here or by others: what followed from them is among them. */
  get isTold(): boolean {
    return this.bUndoChanges || this.bRedoChanges || this.bCollaborativeChanges;
  }

  /** The name of its file. */
  get title(): string | null {
    return this.oApi?.document?.title || null;
  }

  /** A workbook beside this one. */
  createOther(): Workbook {
    return new Workbook(null, this.oApi);
  }

  /** A place beside the workbook where cells are made that go into it as they are stored. */
  createPart(): Workbook {
    const part = new Workbook(null, this.oApi, this);
    part.isPassing = true;
    part.calcPr.fullPrecision = this.calcPr.fullPrecision;
    return part;
  }

  /** The data that the file carries beside its cells. */
  getCustomXmlManager(): CustomXmlManager {
    return this.customXml;
  }
}
addMethods(Workbook, groups);
