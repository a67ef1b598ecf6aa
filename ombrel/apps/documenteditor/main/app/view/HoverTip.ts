import { c_oKweMouseMoveDataTypes } from '#pravik/common/base/codes/editorNotices.ts';
import { PlaceholderButtonType } from '#pravik/common/base/codes/placeholderButtons.ts';
import type { CMouseMoveData } from '#pravik/common/view/pointer/CMouseMoveData.ts';
import { element, html, type Markup } from '../../../../common/main/lib/core/markup.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import type { TextEditorApi } from '../engine.ts';

const t = texts('DE.Views.HoverTip', {
  textFollow: 'Ctrl + click to open the link',
  textPicture: 'Insert a picture',
  textTable: 'Insert a table',
  textChart: 'Insert a chart',
  textDiagram: 'Insert a diagram',
  textFilm: 'Insert a film',
  textSound: 'Insert a sound',
});

/** What the buttons of empty placeholders do, by the keys of their texts: the translations come after this. */
const buttons = {
  [PlaceholderButtonType.Image]: 'textPicture',
  [PlaceholderButtonType.ImageUrl]: 'textPicture',
  [PlaceholderButtonType.Table]: 'textTable',
  [PlaceholderButtonType.Chart]: 'textChart',
  [PlaceholderButtonType.SmartArt]: 'textDiagram',
  [PlaceholderButtonType.Video]: 'textFilm',
  [PlaceholderButtonType.Audio]: 'textSound',
} as const;

/** The pointer rests so long before a tip comes, in milliseconds. */
const delay = 400;
const [gap, edge] = [14, 6];

/** Says more of what lies under the pointer: where a link leads to, what a note or a comment says. */
export class HoverTip {
  readonly el = element(html`<div class="hover-tip" role="tooltip" hidden></div>`);
  private timer: ReturnType<typeof setTimeout> | undefined;
  private found: CMouseMoveData[] = [];

  constructor(parent: HTMLElement) {
    parent.append(this.el);
  }

  /** Listens to what lies under the pointer. */
  setApi(api: TextEditorApi): void {
    api.kwe_registerCallback('kwe_onMouseMoveStart', () => {
      this.hide();
      this.found = [];
    });
    api.kwe_registerCallback('kwe_onMouseMove', (data: CMouseMoveData) => this.found.push(data));
    api.kwe_registerCallback('kwe_onMouseMoveEnd', () => this.end(api.isViewMode, api.WordControl.fingers.isFinger));
    for (const name of ['pointerdown', 'wheel', 'keydown'])
      document.addEventListener(name, () => this.hide(), { capture: true, passive: true });
  }

  private end(isReading: boolean, isFinger: boolean): void {
    // Fingers have a bar with what can be done with a link, and comments come to a tap by themselves.
    const shown = isFinger
      ? this.found.filter(({ Hyperlink, Comments }) => !Hyperlink && !Comments.length)
      : this.found;
    const parts = shown.flatMap((data) => this.describe(data, isReading));
    const [first] = shown;
    if (!first || !parts.length) return;
    this.timer = setTimeout(() => this.show(parts, first), isFinger ? 0 : delay);
  }

  private hide(): void {
    clearTimeout(this.timer);
    this.el.hidden = true;
  }

  private describe({ Type, Hyperlink, Text, Comments, PlaceholderType }: CMouseMoveData, isReading: boolean): Markup[] {
    if (PlaceholderType !== null) return [html`<p>${t[buttons[PlaceholderType]]}</p>`];
    const isText = Type === c_oKweMouseMoveDataTypes.Footnote || Type === c_oKweMouseMoveDataTypes.Form;
    if (isText) return Text ? [html`<p>${Text}</p>`] : [];
    if (Type === c_oKweMouseMoveDataTypes.Comment)
      return Comments.map(({ user, text }) => html`<p><b>${user}</b>${text}</p>`);
    if (!Hyperlink) return [];
    // Places with such names were marked by programs.
    const text = Hyperlink.tip || (/^_/.test(Hyperlink.address) ? '' : Hyperlink.address);
    return [...(text ? [html`<p>${text}</p>`] : []), ...(isReading ? [] : [html`<small>${t.textFollow}</small>`])];
  }

  private show(parts: readonly Markup[], { X_abs: x, Y_abs: y }: CMouseMoveData): void {
    const { el } = this;
    el.replaceChildren(...parts.map((part) => element(part)));
    el.hidden = false;
    const { offsetWidth: width, offsetHeight: height } = el;
    const isBelow = y - gap - height < edge;
    el.style.left = `${Math.max(edge, Math.min(x, innerWidth - width - edge))}px`;
    el.style.top = `${isBelow ? y + 1.5 * gap : y - gap - height}px`;
  }
}
