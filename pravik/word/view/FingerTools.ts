import { KweBrowser } from '../../common/base/browser.ts';
import { Lens } from '../../common/view/handles/Lens.ts';
import { type GripPlace, SelectionGrips } from '../../common/view/handles/SelectionGrips.ts';
import type { SelectionRect, ViewPoint } from '../../common/view/touch/types.ts';
import type { CEditorPage } from './CEditorPage.ts';

/** The grips may reach over the selected text by so many pixels: beside a line there is little else to tap. */
const overlap = 10;

/** What fingers get over the pages: grips at the ends of the selected text, and a lens while one is dragged. */
export class FingerTools {
  /** The pointer that was used last was a finger. */
  isFinger = false;
  private readonly grips: SelectionGrips;
  private readonly lens: Lens;
  private lensPoint: ViewPoint | null = null;

  constructor(
    private readonly view: CEditorPage,
    parent: HTMLElement,
  ) {
    this.grips = new SelectionGrips(
      parent,
      {
        take: (end, event, isOnMark) => view.MobileTouchManager.takeGrip(end, event, isOnMark),
        drag: (event) => void view.MobileTouchManager.mainOnTouchMove(event),
        release: (event) => void view.MobileTouchManager.mainOnTouchEnd(event),
      },
      overlap,
    );
    this.lens = new Lens(parent);
  }

  /** Shows what lies at a point of the window; null ends it. */
  showLens(point: ViewPoint | null): void {
    this.lensPoint = point;
    if (!point) this.lens.hide();
    this.view.OnUpdateOverlay();
  }

  /** The pages have been painted: what lies over them follows. */
  follow(layers: readonly HTMLCanvasElement[]): void {
    const { lensPoint, view } = this;
    const { Start, End } = (this.isFinger && view.MobileTouchManager.delegate.GetSelectionRectsBounds()) || {};
    const isText = Start && End && (Start.W !== 0 || End.W !== 0);
    this.grips.place(isText ? this.placeOf(Start, 0) : null, isText ? this.placeOf(End, 1) : null);
    if (!lensPoint) return;
    const { X, Y } = view.toView(lensPoint.X, lensPoint.Y);
    this.lens.show(X, Y, layers, KweBrowser.retinaPixelRatio);
  }

  /** The edge at which a piece of the selection begins, or with `side` 1 the one where it ends. */
  private placeOf({ X, Y, W, H, Page, Transform }: SelectionRect, side: number): GripPlace {
    const matrix = Transform ?? this.view.m_oDrawingDocument.SelectionMatrix;
    const at = (left: number, top: number): ViewPoint => {
      const [x, y] = matrix
        ? [matrix.TransformPointX(left, top), matrix.TransformPointY(left, top)]
        : ([left, top] as const);
      const point = this.view.toWindow(x, y, Page);
      return this.view.toView(point.X, point.Y);
    };
    const top = at(X + W * side, Y);
    const bottom = at(X + W * side, Y + H);
    return { x: top.X, y: top.Y, height: Math.max(0, bottom.Y - top.Y) };
  }
}
