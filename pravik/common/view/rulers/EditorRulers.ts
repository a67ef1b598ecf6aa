/*
 * Puts two ruler canvases and a tab button around the element of the pages, and joins them to the
 * pointer and the view. Pointer events become points in page millimetres, which the ruler
 * concerned turns into drags and changes of the document. Each step that can alter the picture
 * ends in follow, which fits the canvases to the element, repaints what is out of date and copies
 * it to where the current page is seen. Presses are also remembered in pairs, so that a double
 * click can take back the tab stop set by its first press.
 */
import type { CEditorPage } from '../../../word/view/CEditorPage.ts';
import { KweBrowser } from '../../base/browser.ts';
import { tab_Left } from '../../base/codes/textFormatting.ts';
import { History } from '../../base/globals.ts';
import { GlobalSkin } from '../../base/skin.ts';
import { g_dKoef_mm_to_pix } from '../../base/units.ts';
import { surfacesAge } from '../../fonts/surfaces.ts';
import { check_KeyboardEvent2 } from '../pointer/keyboard.ts';
import { CVerRuler } from './CVerRuler.ts';
import { paintTab } from './horizontalMarks.ts';
import type { Ruler, RulerPoint } from './Ruler.ts';
import { type RulerMarks, RulerPair } from './RulerPair.ts';
import type { DocumentUnits } from './rulerCodes.ts';

export interface RulerSettings {
  readonly units: DocumentUnits;
  /** What the button between the rulers is for. */
  readonly tabsHint: string;
}

/** The room that the rulers take, in view pixels. */
const [above, beside] = [Math.trunc(8 * g_dKoef_mm_to_pix), Math.trunc(5 * g_dKoef_mm_to_pix)];

/** The rulers above the pages and beside them, and between them the button that says which tab stops a click sets. */
export class EditorRulers extends RulerPair {
  private readonly horizontal: HTMLCanvasElement;
  private readonly vertical: HTMLCanvasElement;
  private readonly button: HTMLButtonElement;
  /**
   * What the button was last painted from, so that it is painted again only after a change.
   */
  private buttonKey = '';
  /** Whether the last press has set a tab stop, and the one before. */
  private newTabs: [last: boolean, before: boolean] = [false, false];

  constructor(
    private readonly view: CEditorPage,
    private readonly element: HTMLElement,
    { units, tabsHint }: RulerSettings,
  ) {
    super(view);
    this.setUnits(units);
    // Parts are put in as siblings before the element. Without touch-action none, a finger on a
    // ruler would scroll the page and the browser would cancel the drag.
    const make = <Name extends 'canvas' | 'button'>(name: Name, id: string): HTMLElementTagNameMap[Name] => {
      const made = document.createElement(name);
      made.id = id;
      made.style.cssText = 'position:absolute;touch-action:none;user-select:none;-webkit-user-select:none';
      element.before(made);
      return made;
    };
    this.horizontal = make('canvas', 'id_hor_ruler');
    this.vertical = make('canvas', 'id_vert_ruler');
    for (const canvas of [this.horizontal, this.vertical]) canvas.setAttribute('aria-hidden', 'true');
    this.button = make('button', 'id_buttonTabs');
    // The default type would submit a form around the editor.
    this.button.type = 'button';
    this.button.title = tabsHint;
    this.button.setAttribute('aria-label', tabsHint);
    Object.assign(this.button.style, {
      ...{ left: '0', top: '0', width: `${beside}px`, height: `${above}px` },
      ...{ padding: '0', border: 'none', background: 'none', cursor: 'pointer' },
    });
    this.button.append(document.createElement('canvas'));
    Object.assign(this.horizontal.style, { left: `${beside}px`, top: '0' });
    Object.assign(this.vertical.style, { left: '0', top: `${above}px` });
    // The element gives up the room that the rulers take, so they lie beside the pages and not
    // over them.
    Object.assign(element.style, { margin: `${above}px 0 0 ${beside}px`, width: `calc(100% - ${beside}px)` });
    if (element.style.height) element.style.height = `calc(100% - ${above}px)`;

    this.listen(this.horizontal, this.m_oHorRuler);
    this.listen(this.vertical, this.m_oVerRuler);
    this.horizontal.addEventListener('dblclick', () => this.onDoubleClick());
    this.button.addEventListener('click', () => view.onButtonTabsClick());
    // The keys stay with the text.
    this.button.addEventListener('pointerdown', (event) => event.preventDefault());
    this.button.addEventListener('mousedown', (event) => event.preventDefault());
  }

  remove(): void {
    // The listeners sit on these parts themselves, so nothing else has to be unhooked.
    for (const part of [this.horizontal, this.vertical, this.button]) part.remove();
    Object.assign(this.element.style, { margin: '', width: '100%', height: '100%' });
  }

  // Painting

  override showMarks(marks: RulerMarks | null): void {
    // The pair takes the marks first, as follow paints from them.
    super.showMarks(marks);
    this.follow();
  }

  /** Comes along with the page. */
  follow(): void {
    const { view, element, m_oVerRuler: vertical } = this;
    const ratio = KweBrowser.retinaPixelRatio;
    const isWider = this.resize(this.horizontal, element.clientWidth, above, ratio);
    const isHigher = this.resize(this.vertical, beside, element.clientHeight, ratio);
    // There is no corner when the page has no place in the view; the rulers are hidden then and
    // nothing is copied.
    const corner = view.cornerOf(this.page);
    const isShown = corner !== null;
    this.horizontal.style.visibility = this.vertical.style.visibility = isShown ? '' : 'hidden';
    if (corner) {
      // A new size wipes a canvas, while BlitToMain does nothing for an unchanged place unless it
      // is told to.
      if (isWider) this.m_oHorRuler.RepaintChecker.BlitAttack = true;
      this.m_oHorRuler.BlitToMain(corner.left, 0, this.horizontal);
      // CreateBackground has to stay on the left: after a true isHigher it would be skipped, and
      // an old background would be copied.
      if (vertical.CreateBackground() || isHigher) vertical.RepaintChecker.BlitAttack = true;
      vertical.BlitToMain(0, corner.top, this.vertical);
    }
    this.onButtonTabsDraw();
  }

  /**
   * Sizes come in view pixels and the bitmap gets them times the ratio: 800 at 1.5 makes 1200
   * pixels shown as 800px. An equal size is left alone, because even setting the same width clears
   * a canvas.
   */
  private resize(canvas: HTMLCanvasElement, width: number, height: number, ratio: number): boolean {
    const [w, h] = [Math.round(width * ratio), Math.round(height * ratio)];
    if (canvas.width === w && canvas.height === h) return false;
    canvas.width = w;
    canvas.height = h;
    canvas.style.width = `${width}px`;
    canvas.style.height = `${height}px`;
    return true;
  }

  onButtonTabsDraw(): void {
    const ratio = KweBrowser.retinaPixelRatio;
    const { m_nTabsType: type } = this.view;
    const key = [type, ratio, GlobalSkin.RulerMark, GlobalSkin.RulerOutline, surfacesAge].join();
    if (key === this.buttonKey) return;
    this.buttonKey = key;
    const canvas = this.button.firstElementChild as HTMLCanvasElement;
    // Makes resize see a difference, so the old mark is wiped though the size is the same.
    canvas.width = 0;
    this.resize(canvas, beside, above, ratio);
    const context = canvas.getContext('2d')!;
    const size = Math.round(13 * ratio);
    const [x, y] = [Math.round(3 * ratio), Math.round(8 * ratio)];
    context.fillStyle = GlobalSkin.RulerLight;
    context.fillRect(x, y, size, size);
    context.strokeStyle = GlobalSkin.RulerOutline;
    // Half a pixel in, a stroke one pixel wide covers whole pixels and stays sharp.
    context.strokeRect(x + 0.5, y + 0.5, size - 1, size - 1);
    context.strokeStyle = GlobalSkin.RulerMark;
    // The mark of a left tab starts 2 pixels further left than the others: with a ratio of 1 it is
    // painted at 8 and not at 10.
    paintTab(
      context,
      type,
      Math.round(x + size / 2 - (type === tab_Left ? 2 : 0) * ratio),
      y + Math.round(9 * ratio),
      ratio,
    );
  }

  // The pointer

  private pointOf(event: PointerEvent, ruler: Ruler): RulerPoint {
    check_KeyboardEvent2(event);
    const { clientX: X, clientY: Y } = event;
    // Along is counted from the page's corner and divided by the zoomed scale, so it can be
    // negative or beyond the page; a corner at 100, a pointer at 180 and a scale of 4 give 20 mm.
    // Across is counted from the canvas's edge without the zoom, as the band doesn't grow with the
    // page.
    const corner = this.view.toWindow(0, 0, this.page);
    const { scale } = this.view.map;
    const isUpright = ruler === this.m_oVerRuler;
    const { left, top } = (isUpright ? this.vertical : this.horizontal).getBoundingClientRect();
    return {
      along: (isUpright ? Y - corner.Y : X - corner.X) / scale,
      across: (isUpright ? X - left : Y - top) / g_dKoef_mm_to_pix,
      X,
      Y,
    };
  }

  private listen(canvas: HTMLCanvasElement, ruler: Ruler): void {
    canvas.addEventListener('mousedown', (event) => event.preventDefault());
    canvas.addEventListener('pointerdown', (event) => {
      // Only the main button drags.
      if (event.button !== 0) return;
      const isTaken = ruler.OnMouseDown(this.pointOf(event, ruler));
      // Taking hold of a line leaves IsSimple true until the pointer moves, so false at this
      // moment means that the press itself has made something new. Presses that take nothing are
      // noted too, to keep the pair in step with the clicks.
      this.newTabs = [isTaken && !ruler.SimpleChanges.IsSimple, this.newTabs[0]];
      if (!isTaken) return;
      // Moves and the release then arrive even from outside the canvas; otherwise the ruler could
      // stay busy after the button is up.
      canvas.setPointerCapture(event.pointerId);
      this.follow();
    });
    canvas.addEventListener('pointermove', (event) => {
      const point = this.pointOf(event, ruler);
      if (ruler.isBusy) {
        ruler.OnMouseMove(point);
        this.follow();
      } else canvas.style.cursor = ruler.cursorAt(point);
    });
    const end = (event: PointerEvent): void => {
      // A release without a hold must not reach the ruler, which would update the rulers and the
      // overlay for nothing.
      if (!ruler.isBusy) return;
      if (ruler instanceof CVerRuler) ruler.OnMouseUp(0, 0, event);
      else ruler.OnMouseUpExternal();
      this.follow();
    };
    canvas.addEventListener('pointerup', end);
    // A cancelled pointer ends like a released one: what was dragged so far is written.
    canvas.addEventListener('pointercancel', end);
  }

  /** Opens the settings of the paragraph. The tab stop that the first of the clicks has set was not meant. */
  private onDoubleClick(): void {
    const { m_oLogicDocument: document, m_oApi: api } = this.view;
    if (!document?.canEnterText() || !this.m_oHorRuler.hasMarks) return;
    // Both presses come before the double click. If the first set a tab stop and the second took
    // hold of it, newTabs is [false, true]. Without hasChanged, a stop that was never written, say
    // because of a lock, would cost the user an earlier edit.
    if (this.newTabs[1] && this.m_oHorRuler.hasChanged) {
      document.Document_Undo();
      // Otherwise the unwanted tab stop could be brought back by redo; the buttons are brought up
      // to date after both steps.
      History.ClearRedo?.();
      document.UpdateUndoRedo();
    }
    api.sendEvent('kwe_onParagraphSettings');
  }
}
