import type { CDocumentContentBase } from '../../word/content/CDocumentContentBase.ts';
import type { Contour } from '../shapes/create/contours.ts';
import type { CGraphicObjectBase } from '../shapes/objects/CGraphicObjectBase.ts';
import type { ParentObjects } from '../shapes/objects/types.ts';
import type { CMouseEventHandler } from '../view/pointer/mouse.ts';
import type { DrawingHit } from './hits/DrawingHit.ts';
import type { DrawingMarks } from './overlay/DrawingMarks.ts';

/** A line across the page, at a place in millimetres, that drawings are brought to. */
export interface PageGuide {
  readonly isHorizontal: boolean;
  readonly place: number;
}

export interface SnapLines {
  readonly guides: readonly PageGuide[];
  /** The way from one line of the grid to the next; null where drags don't stop there. */
  readonly grid: number | null;
}

/** What the pointer does on something that works by itself. */
export type UsePhase = 'press' | 'move' | 'release' | 'cancel';

/** What the drawings lie on: a slide, or the pages of a text document. */
export interface DrawingSurface {
  /** The drawings that the pointer can take, from below: those of the current page, unless another one is asked for. */
  getDrawingObjects(page?: number): readonly CGraphicObjectBase[];
  /** Whether a drawing is still there: one that was selected may have gone with a step that was undone. */
  hasDrawing(drawing: CGraphicObjectBase): boolean;
  removeDrawing(drawing: CGraphicObjectBase): void;
  /**
   * Puts drawings in the place of others, as a group in that of its members; without others, onto the current page. Their
   * frames count from the page.
   */
  replaceDrawings(old: readonly CGraphicObjectBase[], added: readonly CGraphicObjectBase[]): void;
  /** Gives the drawings of the current page another order, from below. */
  orderDrawings(ordered: readonly CGraphicObjectBase[]): void;
  /** What has an order there, where that is more than the pointer can take. */
  getLayers?(): readonly CGraphicObjectBase[];
  /** The size of the current page; a sheet has none. */
  getSize?(): { readonly width: number; readonly height: number };
  /** What is seen of a sheet. */
  getVisibleBox?(): { readonly x: number; readonly y: number; readonly w: number; readonly h: number };
  /** What of the page's own drags stop at. */
  getSnapping?(): SnapLines;
  /** Changes the drawings as one step to undo, and lays out what follows from that. */
  changeDrawings(description: number, change: () => void): void;
  canEdit(): boolean;
  /** Whether the text that drawings stand in keeps them as they are; people hear so. */
  areKept?(drawings: readonly CGraphicObjectBase[]): boolean;
  /** What is selected or dragged looks different now. */
  updateOverlay(): void;
  /** Paints the drawings again. */
  showDrawingObjects(): void;
  /** Lets a drawing work that does so by itself: from a press on one of its buttons on, it has the pointer. */
  useDrawing?(drawing: CGraphicObjectBase, phase: UsePhase, event: CMouseEventHandler, x: number, y: number): void;
  /** Tells the interface of what is selected. */
  sendGraphicObjectProps(): void;
  /** Other drawings are selected now, or none. */
  onSelectionChanged?(): void;

  /** The text with the cursor, wherever that is. */
  getTargetContent(): CDocumentContentBase | null;
  /** Takes the cursor into the text of a drawing; without one, out of it. */
  enterText(text: CDocumentContentBase | null, page: number): void;

  /** Puts the cursor into the text under a point, as a click does. */
  placeCursor(x: number, y: number, page: number): void;
  /** Goes where a drawing leads: an address, or a place in the document. */
  followLink(target: string): void;
  /** Runs the macro of a drawing. */
  runMacro?(name: string): void;
  /** Whether a drawing behind the text leaves a place to that. */
  isCovered?(drawing: CGraphicObjectBase, hit: DrawingHit, x: number, y: number, page: number): boolean;
  /** What gives new drawings their colours and lines. */
  getParentObjects?(): ParentObjects;
  /** Where the cursor is on the current page. */
  getCursorPlace?(): { readonly X: number; readonly Y: number } | null;
  /** Where shapes that nobody draws go in a sheet, by their width: to the active cell. */
  getPlaceOfShape?(width: number): { readonly x: number; readonly y: number };
  /** Brings the selected drawings in sight. */
  revealSelected?(): void;
  /** The texts in shapes are texts of the document. */
  readonly hasWordShapes?: boolean;
  /** Drawings lie over texts that aren't theirs: text boxes get a ground. */
  readonly hasTextsBelow?: boolean;
  /** On empty ground, the mouse draws a frame around what it selects. */
  readonly hasRubberBand?: boolean;
  /** What edits the outline that text follows around a drawing; null where text takes no notice of it. */
  makeWrapMarks?(drawing: CGraphicObjectBase): DrawingMarks | null;
  /** Lets a drawing of a slide move along a line in the show, as a part of the step that is under way. */
  addMotionPath?(drawing: CGraphicObjectBase, line: Contour): void;
  /** Lets a new button of a slide lead where its sign says. */
  linkButton?(drawing: CGraphicObjectBase): void;
  /** Whether a drawing that hangs from text would stand beside another text at a place. */
  isBesideOtherText?(drawing: CGraphicObjectBase, place: HangingPlace): boolean;
  /** Puts a drawing to a place on a page: into the letters there, or beside them. A floating one is given back. */
  moveInText?(drawing: CGraphicObjectBase, place: DropPlace): CGraphicObjectBase | null;
  /** Puts a copy there instead. */
  copyInText?(drawing: CGraphicObjectBase, place: DropPlace): CGraphicObjectBase | null;
  /** What the pointer looks like during a drag. */
  showCursor?(cursor: string): void;
}

/** The upper left corner of a drawing on a page. */
export interface HangingPlace {
  readonly page: number;
  readonly left: number;
  readonly top: number;
}

/** Where a drag ended: the pointer, and the upper left corner of what it dragged, on the page under the pointer. */
export interface DropPlace extends HangingPlace {
  readonly x: number;
  readonly y: number;
}
