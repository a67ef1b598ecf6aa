import type { LogicDocument } from '../../../word/document/documentServices.ts';
import type { CaretRecord } from '../../../word/paragraph/caret/paragraphCaret.ts';
import type { ClrMap } from '../../format/colors/ClrMap.ts';
import type { ColorMapHolder } from '../../format/colors/colorKinds.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import type { CDocumentColor } from '../../formatting/CDocumentColor.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import type { CMatrix } from '../../graphics/CMatrix.ts';
import type { HitCanvas } from '../geometry/hit.ts';
import type { CGraphicObjectBase } from './CGraphicObjectBase.ts';
import type { MediaSettings } from './CMediaData.ts';

// What drawings ask of the world around them.

/** What the colours and styles of a drawing are taken from. */
export interface ParentObjects {
  theme: CTheme | null;
  slide: ColorMapHolder | null;
  layout: ColorMapHolder | null;
  master: ColorMapHolder | null;
  /** In text documents, where none of the three is there. */
  colorMap?: ClrMap | null;
}

/** A layout, a master or a notes master: drawings of slides take from its placeholders what they leave open. */
export interface PlaceholderSource {
  getMatchingShape(
    type: number | null,
    index: string | null,
    isSingleBody: boolean,
    info?: object,
  ): CGraphicObjectBase | null;
}

/** What a drawing stands on: the holder in a text, a slide, a layout, a master, a page of notes, a chart. */
export interface DrawingContainer {
  /** A `TYPE_KIND`. */
  readonly kind?: number;
  readonly num?: number | null;
  readonly Layout?: (PlaceholderSource & { readonly Master?: PlaceholderSource | null }) | null;
  readonly Master?: PlaceholderSource | null;
  readonly backgroundFill?: CUniFill | null;
  /** How broad the lines of its texts are, wherever these stand: notes are read and written beside their page. */
  readonly textWidth?: number | null;
  getObjectType?(): number;
  getParentObjects?(): ParentObjects;
  /** The transform of the text that holds the drawing, when it lies in the text of another one. */
  Get_ParentTextTransform?(): CMatrix | null;
  addToRecalculate?(): void;
  /** How a film or a sound on it is played. */
  getMediaSettings?(picture: CGraphicObjectBase): MediaSettings;
  /** What drawings on it do in shows, as the timing of a slide on which nothing else happens. */
  getTimingOf?(drawings: readonly CGraphicObjectBase[]): string;
  /** What an empty placeholder on it asks for. */
  promptOf?(drawing: CGraphicObjectBase): string | null;
}

/** What copies that are on their way to another place did together where they come from. */
export interface CopiedAnimation {
  readonly timing: string;
  /** By this number it speaks of the drawing. */
  readonly number: number;
}

/** The view that shows the document. */
export interface DrawingView {
  readonly CanvasHitContext: HitCanvas | null;
  GetMMPerDot(pixels: number): number;
  readonly m_oLogicDocument?: LogicDocument | null;
  /** Moves the caret of a text to its place. */
  UpdateTarget?(caret: CaretRecord, color?: CDocumentColor | null): void;
  OnRepaintPage?(page: number): void;
  AddPageSelection?(page: number, x: number, y: number, w: number, h: number, matrix?: CMatrix | null): void;
}

/** What selects drawings: the controller, or within a group its outermost group. */
export interface DrawingSelector {
  selectedObjects: CGraphicObjectBase[];
  selection: {
    textSelection: CGraphicObjectBase | null;
    groupSelection?: CGraphicObjectBase | null;
  };
  resetSelection?(isKeepingContent?: boolean): void;
  selectObject(object: CGraphicObjectBase, page: number): void;
  onChangeDrawingsSelection?(): void;
}

/** A renderer, with what only some of them offer. */
export interface DrawingRenderer extends CGraphicsBase {
  DrawLockObjectRect?(lockType: number, x: number, y: number, w: number, h: number): void;
  reset?(): void;
}

/** How a drawing is copied. */
export class CCopyObjectProperties {
  drawingDocument: object | null = null;
  /** How the text in the drawing is copied. */
  contentCopyPr: object | null = null;
  /** The copies by the ids of their originals. */
  idMap: Record<string, string> | null = null;
  /** False leaves out the rendered picture of the drawing. */
  cacheImage = true;
  bSaveSourceFormatting = false;
}
