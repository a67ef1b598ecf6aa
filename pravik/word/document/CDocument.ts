import { document_compatibility_mode_Current } from '../../common/base/codes/textFormatting.ts';
import { g_oTableId } from '../../common/base/globals.ts';
import { addMethods, type MethodsBeyond } from '../../common/base/methods.ts';
import type { ClrMap } from '../../common/format/colors/ClrMap.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import { GenerateDefaultTheme } from '../../common/format/theme/defaultTheme.ts';
import { CChangesDocumentAddItem, CChangesDocumentRemoveItem } from '../content/blockChanges.ts';
import { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import { DocumentSections } from '../sections/DocumentSections.ts';
import { SectPr } from '../sections/SectPr.ts';
import type { SectionDocument } from '../sections/sectionServices.ts';
import type { CDocumentContentElementBase } from './CDocumentContentElementBase.ts';
import { CDocumentRecalcInfo } from './CDocumentRecalcInfo.ts';
import { CDocumentRecalculateState } from './CDocumentRecalculateState.ts';
import { documentDrawing } from './documentDrawing.ts';
import { documentLayout } from './documentLayout.ts';
import { documentPages } from './documentPages.ts';
import type {
  DocumentLayoutSettings,
  FloatLayer,
  LogicDocument,
  PageFurniture,
  PageNotes,
  StyleSource,
} from './documentServices.ts';

const groups = [documentPages, documentLayout, documentDrawing] as const;

export interface CDocument extends MethodsBeyond<CDocumentContentBase, typeof groups> {}

/** Settings of a text document that layout follows. */
export class DocumentSettings implements DocumentLayoutSettings {
  AutoHyphenation = false;
  ConsecutiveHyphenLimit = 0;
  /** In twips. */
  HyphenationZone = 360;
  CompatibilityMode: number = document_compatibility_mode_Current;
  MirrorMargins = false;
  GutterAtTop = false;
  DefaultTab = 12.5;

  isAutoHyphenation(): boolean {
    return this.AutoHyphenation;
  }
  getConsecutiveHyphenLimit(): number {
    return this.ConsecutiveHyphenLimit;
  }
  getHyphenationZone(): number {
    return this.HyphenationZone;
  }
  getCompatibilityMode(): number {
    return this.CompatibilityMode;
  }
}

/** A text document. */
export class CDocument extends CDocumentContentBase implements LogicDocument, SectionDocument {
  readonly AddChange = CChangesDocumentAddItem;
  readonly RemoveChange = CChangesDocumentRemoveItem;
  readonly RecalcInfo = new CDocumentRecalcInfo();
  readonly FullRecalc = new CDocumentRecalculateState();
  readonly Settings = new DocumentSettings();
  readonly SectPr: SectPr;
  readonly SectionsInfo: DocumentSections;
  RecalcId = 0;
  NeedUpdateTarget = false;
  theme: CTheme = GenerateDefaultTheme();
  clrSchemeMap: ClrMap | null = null;
  Styles: StyleSource | null = null;
  /** Headers and footers, by page. */
  HdrFtr: PageFurniture | null = null;
  Footnotes: PageNotes | undefined = undefined;
  DrawingObjects: FloatLayer | null = null;
  TrackRevisions = false;

  constructor() {
    super();
    this.LogicDocument = this;
    this.SectPr = new SectPr(this);
    this.SectionsInfo = new DocumentSections(this);
    const first = this.createParagraph();
    first.Index = 0;
    this.Content.push(first);
    g_oTableId.Add(this, this.Id);
  }

  canEndWith(element: CDocumentContentElementBase): boolean {
    return element.IsParagraph();
  }

  // What the document is

  IsDocumentEditor(): boolean {
    return true;
  }
  IsTrackRevisions(): boolean {
    return this.TrackRevisions;
  }
  IsDocument(): boolean {
    return true;
  }
  IsTableCellContent(): boolean {
    return false;
  }
  IsLastTableCellInRow(): boolean {
    return false;
  }
  IsHdrFtr(): boolean {
    return false;
  }
  IsDrawingShape(): boolean {
    return false;
  }
  IsBlockLevelSdtContent(): boolean {
    return false;
  }
  IsUseInDocument(id?: string): boolean {
    return id === undefined || this.Content.some((element) => element.Id === id);
  }
  GetTopDocumentContent(): this {
    return this;
  }
  GetDocumentPositionFromObject(): DocumentPosition {
    return [];
  }

  // Formatting

  Get_Theme(): CTheme {
    return this.theme;
  }
  Get_ColorMap(): ClrMap | null {
    return this.clrSchemeMap;
  }
  GetStyles(): StyleSource | null {
    return this.Styles;
  }
  Get_Styles(): { styles: StyleSource; lastId: null } | null {
    return this.Styles ? { styles: this.Styles, lastId: null } : null;
  }
  Get_TableStyleForPara(): null {
    return null;
  }
  Get_ShapeStyleForPara(): null {
    return null;
  }
  Get_TextBackGroundColor(): undefined {}

  // Settings

  getDocumentSettings(): DocumentSettings {
    return this.Settings;
  }
  GetCompatibilityMode(): number {
    return this.Settings.CompatibilityMode;
  }
  GetDefaultTab(): number {
    return this.Settings.DefaultTab;
  }
  IsMirrorMargins(): boolean {
    return this.Settings.MirrorMargins;
  }
  IsGutterAtTop(): boolean {
    return this.Settings.GutterAtTop;
  }
  GetRecalcId(): number {
    return this.RecalcId;
  }

  // Sections

  GetFinalSectPr(): SectPr {
    return this.SectPr;
  }
  GetSections(): DocumentSections {
    return this.SectionsInfo;
  }
  On_SectionChange(_section: SectPr): void {
    this.SectionsInfo.SetNeedUpdate();
  }
  updateSectionsAfterAdd(_content: object, elements: readonly CDocumentContentElementBase[]): void {
    if (elements.some((element) => element.GetAllSectPrParagraphs().length)) this.SectionsInfo.UpdateOnAdd(elements);
  }
  updateSectionsBeforeRemove(
    _content: object,
    elements: readonly CDocumentContentElementBase[],
    isCarryOver: boolean,
  ): void {
    if (elements.some((element) => element.GetAllSectPrParagraphs().length))
      this.SectionsInfo.UpdateOnRemove(elements, isCarryOver);
  }
}
addMethods(CDocument, groups);
