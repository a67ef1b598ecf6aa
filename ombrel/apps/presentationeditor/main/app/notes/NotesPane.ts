/*
 * Lays the notes text out at the pane's width, paints it on a canvas and turns mouse, touch and
 * keys into calls on the presentation. Both update() and updateSoon() lead to #paint(), which
 * draws the text, then the selection, the caret and the carets of others. The input handlers paint
 * nothing themselves; what they change is seen with the next update. The engine measures in
 * millimetres and the page in pixels, so g_dKoef_mm_to_pix converts between them throughout.
 */
import '../../resources/notes.css';
import { g_dKoef_mm_to_pix } from '#pravik/common/base/units.ts';
import { Blinking } from '#pravik/common/view/carets/Blinking.ts';
import { ForeignCarets } from '#pravik/common/view/carets/ForeignCarets.ts';
import { nextFrame } from '#pravik/common/view/frames.ts';
import {
  check_MouseDownEvent,
  check_MouseMoveEvent,
  check_MouseUpEvent,
  global_mouseEvent,
} from '#pravik/common/view/pointer/mouse.ts';
import { MobileTouchContextMenuType } from '#pravik/common/view/touch/types.ts';
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import { SlidePlaces } from '#pravik/slide/api/SlidePlaces.ts';
import type { CDocumentContent } from '#pravik/word/content/CDocumentContent.ts';
import { paintPage } from '#pravik/word/view/PagePictures.ts';
import { selectionColor } from '#pravik/word/view/paintOverlay.ts';
import { element, html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { notesTexts as t } from './texts.ts';

/** A finger that is so near to the caret, in pixels, means it. */
const nearness = 20;
/** What follows from the work on slides can wait so long. */
const pauseMs = 250;

/** The notes of the current slide below it: a text like those on slides, in lines as broad as the pane. */
export class NotesPane {
  readonly el = element(html`<section class="notes-pane" aria-label="${t.capNotes}">
    <p class="notes-prompt">${t.textPrompt}</p>
    <div class="notes-text" role="button" tabindex="0" data-hint="0" data-hint-direction="top"><canvas></canvas><i class="notes-caret" hidden></i></div>
  </section>`);
  readonly #text = this.el.querySelector<HTMLElement>('.notes-text')!;
  readonly #canvas = this.el.querySelector('canvas')!;
  readonly #caret = this.el.querySelector<HTMLElement>('.notes-caret')!;
  readonly #blinking = new Blinking(this.#caret);
  readonly #prompt = this.el.querySelector<HTMLElement>('.notes-prompt')!;
  #isPending = false;
  /** Where the caret was seen last. */
  #caretPlace = '';

  constructor(
    private readonly api: kwe_slides_api,
    parent: HTMLElement,
  ) {
    parent.append(this.el);
    this.#listen();
    // Lines break at the width of this box, so a new size needs a new layout and not just a
    // stretched picture.
    new ResizeObserver(() => this.update()).observe(this.#text);
  }

  /** Shows the notes as they are, with the next picture of the screen. */
  update(): void {
    // Several calls before the next frame give one painting. A hidden pane ignores the call, so
    // whoever reveals it must do so first and update afterwards.
    if (this.#isPending || this.el.hidden) return;
    this.#isPending = true;
    nextFrame(() => {
      this.#isPending = false;
      this.#paint();
    });
  }

  #timer = 0;
  /** The same after a pause. */
  updateSoon(): void {
    // Each call starts the wait again: calls at 0, 100 and 200 ms lead to one update at about 450
    // ms.
    clearTimeout(this.#timer);
    this.#timer = window.setTimeout(() => this.update(), pauseMs);
  }

  #paint(): void {
    const { presentation } = this.api;
    const slide = presentation?.Slides[presentation.CurPage];
    const { clientWidth } = this.#text;
    // The width is 0 while the box isn't laid out, which would leave the lines no room.
    if (!presentation || !slide || !clientWidth) return;
    const width = clientWidth / g_dKoef_mm_to_pix;
    presentation.notesWidth = width;
    const shape = presentation.getNotesShape(slide);
    const text = shape?.getDocContent();
    if (!shape || !text) return;
    // Who doesn't see the picture hears what it shows, and can go there.
    this.#text.setAttribute('aria-label', [t.capNotes, presentation.getNotesText(slide)].filter(Boolean).join(': '));
    // laidWidth is the width that the lines were last broken for; only another one calls for
    // recalcText(), while recalculate() runs with each painting.
    if (shape.laidWidth !== width) shape.recalcText();
    shape.recalculate();
    // Keeps the canvas from getting no height when the text reports 0.
    const height = Math.max(text.GetSummaryHeight(), 1);
    const canvas = this.#canvas;
    // The bitmap counts device pixels, the style CSS pixels: a box 600 wide at a ratio of 1.5 gets
    // a bitmap 900 wide. Setting the size also wipes the canvas, so this must come before any
    // drawing.
    canvas.width = Math.round(clientWidth * devicePixelRatio);
    canvas.height = Math.round(height * g_dKoef_mm_to_pix * devicePixelRatio);
    canvas.style.height = `${height * g_dKoef_mm_to_pix}px`;
    paintPage(canvas, { Width: width, Height: height }, (graphics) => text.Draw(0, graphics));
    const isEntered = presentation.targetContent === text;
    this.#prompt.hidden = isEntered || !text.IsEmpty() || this.api.isViewMode === true;
    // Goes on the same canvas as the text, so it has to follow paintPage().
    if (isEntered) this.#paintSelection(text);
    this.#placeCaret(isEntered);
    this.#placeOthers(text);
  }

  #carets: ForeignCarets | null = null;
  /** Who else is in these notes. */
  #placeOthers(text: CDocumentContent): void {
    const { sharing } = this.api;
    if (!(sharing?.places instanceof SlidePlaces)) return;
    const view = { cornerOf: () => ({ left: 0, top: 0 }), scale: () => g_dKoef_mm_to_pix };
    // Made once and kept, so later paintings reuse the same carets. The view puts the origin at
    // the text's own corner.
    this.#carets ??= new ForeignCarets(this.#text, view, (member) => sharing.findPerson(member));
    sharing.places.showInNotes(this.#carets, text);
  }

  #paintSelection(text: CDocumentContent): void {
    const context = this.#canvas.getContext('2d')!;
    const scale = g_dKoef_mm_to_pix * devicePixelRatio;
    // Collects the rectangles that drawing the selection yields, in millimetres, instead of
    // painting them elsewhere.
    const parts = this.api.WordControl.m_oDrawingDocument.partsOf(() => text.DrawSelectionOnPage(0));
    // Replaces any transform that is still set rather than adding to it, so the millimetres land
    // on the text below.
    context.setTransform(scale, 0, 0, scale, 0, 0);
    // One path with one fill colours overlapping parts a single time.
    context.beginPath();
    for (const { x, y, w, h } of parts) context.rect(x, y, w, h);
    context.fillStyle = selectionColor;
    context.fill();
  }

  #placeCaret(isEntered: boolean): void {
    const { place, isShown } = this.api.WordControl.caret;
    const caret = this.#caret;
    caret.hidden = !isEntered || !isShown || !place;
    // A hidden caret counts as the place '', so one that comes back at its old spot is treated as
    // moved.
    const now = caret.hidden ? '' : `${place!.X} ${place!.Y} ${place!.Height}`;
    // Without this, each repainting would restart the blinking and scroll the notes back to the
    // caret while somebody reads elsewhere.
    if (now === this.#caretPlace) return;
    this.#caretPlace = now;
    if (!place || caret.hidden) return;
    const inPixels = (length: number): string => `${length * g_dKoef_mm_to_pix}px`;
    Object.assign(caret.style, { left: inPixels(place.X), top: inPixels(place.Y), height: inPixels(place.Height) });
    // Keyboards show their windows beside the text input.
    const { X, Y } = this.api.WordControl.toView(0, this.#canvas.getBoundingClientRect().top);
    this.api.WordControl.moveInputTo(X + place.X * g_dKoef_mm_to_pix, Y + place.Y * g_dKoef_mm_to_pix);
    this.#blinking.restart();
    caret.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }

  // The pointer: a finger scrolls the notes, and taps into them

  #listen(): void {
    const { el } = this;
    const isTouch = (event: PointerEvent): boolean => event.pointerType === 'touch';
    el.addEventListener('pointerdown', (event) => {
      // Touch is left to the browser for scrolling; a tap arrives later as a click.
      if (isTouch(event)) return;
      // A drag goes on outside the pane, and the capture tells pointermove that the press began
      // here.
      el.setPointerCapture(event.pointerId);
      this.#press(event);
    });
    el.addEventListener('pointermove', (event) => {
      if (isTouch(event) || !el.hasPointerCapture(event.pointerId)) return;
      check_MouseMoveEvent(event);
      this.api.presentation?.dragOverNotes(global_mouseEvent, ...this.#toText(event));
    });
    el.addEventListener('pointerup', (event) => {
      if (!isTouch(event)) this.#release(event);
    });
    el.addEventListener('click', (event) => {
      if (isTouch(event as PointerEvent)) this.#tap(event as PointerEvent);
      else if (event.detail === 0) this.#enter();
    });
    this.#text.addEventListener('keydown', (event) => {
      if (event.key !== 'Enter' && event.key !== ' ') return;
      // Keeps the space key from scrolling.
      event.preventDefault();
      this.#enter();
    });
    // The text input keeps the focus.
    el.addEventListener('mousedown', (event) => event.preventDefault());
  }

  /** By keys. */
  #enter(): void {
    NotificationCenter.trigger('edit:complete');
    this.api.presentation?.enterNotes();
  }

  /** A tap on the caret, or one that selects, asks for the commands. */
  #tap(event: PointerEvent): void {
    const { clientX: x, clientY: y } = event;
    // Measured before #press(), which can move the caret under the finger. With a caret at x 100
    // from y 40 to 60, taps between x 80 and 120 and y 20 and 80 are near enough.
    const caret = this.#caret.getBoundingClientRect();
    const isOnCaret = Math.abs(caret.x - x) < nearness && y > caret.top - nearness && y < caret.bottom + nearness;
    this.#press(event);
    this.#release(event);
    const { presentation } = this.api;
    const isSelected = presentation?.IsSelectionUse() && !presentation.IsSelectionEmpty();
    const { Select, Target } = MobileTouchContextMenuType;
    const box = { left: x, right: x, top: y, bottom: y };
    // A selection goes before the caret when both apply.
    if (isSelected || isOnCaret) this.api.sendEvent('kwe_onShowPopMenu', x, y, isSelected ? Select : Target, box);
  }

  #press(event: PointerEvent): void {
    this.api.kwe_enableKeyEvents(true);
    // Has to come before pressNotes(), which is handed the shared global_mouseEvent.
    check_MouseDownEvent(event, true);
    this.api.presentation?.pressNotes(global_mouseEvent, ...this.#toText(event));
  }

  #release(event: PointerEvent): void {
    check_MouseUpEvent(event);
    this.api.presentation?.releaseNotes();
  }

  /** A point of the window in the text, in millimetres. */
  #toText({ clientX, clientY }: PointerEvent): [x: number, y: number] {
    // Asked for anew with each event, since scrolling moves the canvas. A drag beyond its edge
    // gives values below 0 or past the text.
    const { left, top } = this.#canvas.getBoundingClientRect();
    return [(clientX - left) / g_dKoef_mm_to_pix, (clientY - top) / g_dKoef_mm_to_pix];
  }
}
