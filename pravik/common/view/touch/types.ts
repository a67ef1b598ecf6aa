import type { CMatrix } from '../../graphics/CMatrix.ts';
import type { EditorId } from '../../xml/XmlWriterContext.ts';
import type { PointerInput } from '../pointer/events.ts';

export const MobileTouchMode = { None: 0, Scroll: 1, Zoom: 2, Select: 3, FlowObj: 4, Column: 5 } as const;
export type MobileTouchMode = (typeof MobileTouchMode)[keyof typeof MobileTouchMode];

/** What a context menu would be for. */
export const MobileTouchContextMenuType = { None: 0, Target: 1, Select: 2, Object: 3 } as const;
export type MobileTouchContextMenuType = (typeof MobileTouchContextMenuType)[keyof typeof MobileTouchContextMenuType];

/** A touch event with its list of contacts, or a pointer event of one contact. */
export interface ContactEvent extends PointerInput {
  readonly type?: string;
  readonly timeStamp?: number;
  readonly cancelable?: boolean;
  readonly pointerType?: string;
  readonly pointerId?: number;
  readonly touches?: ArrayLike<PointerInput>;
  readonly changedTouches?: ArrayLike<PointerInput>;
  preventDefault?(): void;
  stopPropagation?(): void;
}

/** A place in view pixels. */
export interface ViewPoint {
  X: number;
  Y: number;
}

/** A place in millimetres on a page. */
export interface PagePoint extends ViewPoint {
  Page: number;
}

export interface SelectionRect extends PagePoint {
  /** Negative for a piece that begins at its right side, as text that runs to the left does. */
  W: number;
  H: number;
  /** From where it lies to the page, if that is not the same for all of the selection. */
  Transform?: CMatrix | null;
}

export interface SelectionRects {
  Start?: SelectionRect | null;
  End?: SelectionRect | null;
  Type?: number;
}

/** A part of the window, in pixels. */
export interface ViewBox {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** Where the parts of the selection are, for the menu beside it. */
export interface ContextMenuInfo {
  targetPos?: PagePoint & { Height?: number };
  selectText?: { X1: number; Y1: number; Page1: number; X2: number; Y2: number; Page2: number };
  objectBounds?: { X: number; Y: number; R: number; B: number; Page: number };
}

/** What the touch scroller reports: the position as negative offsets in view pixels. */
export interface ScrollReport {
  x: number;
  y: number;
  /** The direction in which the finger scrolls: vertical, horizontal or both. */
  directionLocked: 'v' | 'h' | 'n';
  /** The document moves on by itself. */
  isAnimating: boolean;
}

/** A position in the text of a document. */
export interface NearestPosition {
  readonly Paragraph: object;
}

/** Adapts one editor to the touch manager. */
export interface TouchDelegate {
  readonly HtmlPage: TouchView;
  readonly DrawingDocument: { NeedScrollToTargetFlag?: boolean };
  readonly LogicDocument: { Document_UpdateSelectionState(): void } | null;
  ConvertCoordsFromCursor(x: number, y: number): PagePoint;
  ConvertCoordsToCursor(x: number, y: number, page: number): ViewPoint;
  GetSelectionTransform(): CMatrix | null;
  GetSelectionRectsBounds(): SelectionRects | null;
  /** Whether a drawing can be taken at a place; with the flag, only one that is selected. */
  GetObjectTrack(x: number, y: number, page: number, isSelected: boolean): boolean;
  /** Lets go of a drawing whose handles lie there, beside it: a tap is meant for what is below. False where none do. */
  LeaveHandles(x: number, y: number, page: number): boolean;
  /** Selects the drawing at a place with those that are selected already; false without one. */
  AddObject(x: number, y: number, page: number): boolean;
  /** In per cent. */
  GetZoom(): number;
  /** Zooms so that a place of the document comes to stand under a point of the window. */
  SetZoom(percent: number, point?: ViewPoint, place?: PagePoint | null): void;
  GetZoomFit(): number;
  GetContextMenuType(): MobileTouchContextMenuType;
  /** `Box` is what the menu is for: it stands beside that. */
  GetContextMenuPosition(): ViewPoint & { Mode: MobileTouchContextMenuType; Box: ViewBox };
  GetContextMenuInfo(info: ContextMenuInfo): void;
  Logic_GetNearestPos(x: number, y: number, page: number): NearestPosition | null;
  Logic_MoveCursorToNearestPos(position: NearestPosition): void;
  /** Whether a place lies in what is selected. */
  IsInSelection(x: number, y: number, page: number): boolean;
  /** Whether something at a place answers a tap: it is no tap on the selection then. */
  TakesTap?(x: number, y: number, page: number): boolean;
  /** Whether a place leads somewhere: a tap there asks what to do. */
  IsLink?(x: number, y: number, page: number): boolean;
  /** The tap was for something that takes no text: neither a menu nor the keyboard follows. */
  IsTapAnswered?(): boolean;
  /** A selection begins at a place, whatever else a press would take hold of there. */
  Logic_StartSelection(x: number, y: number, page: number): void;
  /** Scrolls for as long as something is dragged near the edge of the view; `move` drags it along. */
  FollowDrag(move: () => void): void;
  StopDrag(): void;
  /** Drawings that are being dragged stay where they were. */
  CancelDrag(): void;
  /** Takes hold of a line between columns; false without one. Moves in the text drag it until the release there. */
  GrabColumn?(x: number, y: number, page: number): boolean;
  /** The line stays where it was. */
  ReleaseColumn?(): void;
  /** Shows above the finger what lies at a point of the window; null ends it. */
  ShowLens(point: ViewPoint | null): void;
  /** A press, move and release in the text, wherever the contact is. */
  Logic_OnMouseDown(x: number, y: number, page: number): void;
  Logic_OnMouseMove(x: number, y: number, page: number): void;
  Logic_OnMouseUp(x: number, y: number, page: number): void;
  /** The editor's own mouse handlers. */
  Drawing_OnMouseDown(event: PointerInput): void;
  Drawing_OnMouseMove(event: PointerInput): void;
  Drawing_OnMouseUp(event: PointerInput): void;
  /** Where the document is scrolled to, and how far it goes. */
  GetScroll(): { x: number; y: number; maxX: number; maxY: number };
  ScrollTo(report: ScrollReport): void;
  IsNativeViewer?(): boolean;
}

/** One of the canvas scroll bars. */
export interface TouchScrollBar {
  readonly scrollVCurrentY: number;
  readonly scrollHCurrentX: number;
  readonly maxScrollY: number;
  readonly maxScrollX: number;
  scrollToY(position: number): void;
  scrollToX(position: number): void;
}

/** Shows the document in place of the editor's own pages. */
export interface DocumentRendererView {
  readonly m_oScrollVerApi: TouchScrollBar | null;
  readonly m_oScrollHorApi: TouchScrollBar | null;
  /** The zoom, as a factor, at which a page is as wide as the view. */
  calculateZoomToWidth(): number;
  /** The middle of the two fingers keeps its place while they zoom. */
  fixedZoomCenter: ViewPoint | null;
  Repaint(): void;
}

/** What is used of the editor's view. */
export interface TouchView {
  /** While set, pages are not painted anew: their pictures are moved and stretched. */
  NoneRepaintPages: boolean;
  m_bIsFullRepaint: boolean;
  OnScroll(): void;
  IsUpdateOverlayOnlyEndReturn: boolean;
  StartUpdateOverlay(): void;
  EndUpdateOverlay(): void;
  OnUpdateOverlay(): void;
  readonly m_oDrawingDocument?: { readonly m_oDocumentRenderer?: DocumentRendererView | null };
}

/** What the touch manager asks of the editor API object. */
export interface TouchApi {
  readonly editorId: EditorId;
  readonly isMobileVersion?: boolean;
  readonly isViewMode?: boolean;
  /** The pen or the eraser for tables is in hand. */
  isDrawTableMode?(): boolean;
  readonly isStartAddShape?: boolean;
  isInkDrawerOn(): boolean;
  canEnterText(): boolean;
  kwe_IsFocus(): boolean;
  kwe_enableKeyEvents(isEnabled: boolean, isFocused?: boolean): void;
  sendEvent(name: string, ...args: unknown[]): void;
}
